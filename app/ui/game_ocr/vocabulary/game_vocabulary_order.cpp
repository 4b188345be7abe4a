#include "app/ui/game_ocr/vocabulary/game_vocabulary_order.h"

#include "app/data/local/stores.h"
#include "app/domain/basics/kana_conversion.h"

#include <algorithm>

using namespace Qt::StringLiterals;

static const QString orderKey = u"game_ocr_word_order"_s;
static const QString unregisteredFirstKey = u"game_ocr_unregistered_first"_s;

static int groupOf(const GameVocabularyRow &row)
{
    if (row.state == GameWordState::missing || row.state == GameWordState::failed)
        return 2;
    return row.registered || row.state == GameWordState::saved ? 1 : 0;
}

QList<GameVocabularyRow> orderGameWords(const QList<GameVocabularyRow> &rows, const GameWordSorting &sorting)
{
    struct Place
    {
        int group;
        QString reading;
        qsizetype index;
        bool operator<(const Place &other) const
        {
            return std::tie(group, reading, index) < std::tie(other.group, other.reading, other.index);
        }
    };
    std::vector<Place> places;
    for (const GameVocabularyRow &row : rows) {
        const bool byReading = sorting.by == GameWordOrder::dictionary;
        places.push_back({.group = sorting.unregisteredFirst ? groupOf(row) : 0,
                          .reading = byReading ? toHiragana(row.reading.isEmpty() ? row.term : row.reading) : QString(),
                          .index = qsizetype(places.size())});
    }
    std::sort(places.begin(), places.end());
    QList<GameVocabularyRow> ordered;
    for (const Place &place : places)
        ordered << rows[place.index];
    return ordered;
}

GameWordSorting GameVocabularyOrderController::build()
{
    const auto store = ref.watch(preferenceStoreProvider);
    return {.by = fromName<GameWordOrder>(store->read<QString>(orderKey).value_or(QString()))
                      .value_or(GameWordOrder::dictionary),
            .unregisteredFirst = store->read<bool>(unregisteredFirstKey).value_or(true)};
}

Reply GameVocabularyOrderController::setOrder(const QString &order)
{
    const auto by = fromName<GameWordOrder>(order).value_or(GameWordOrder::dictionary);
    setState({.by = by, .unregisteredFirst = state().unregisteredFirst});
    return ref.read(preferenceStoreProvider)->write(orderKey, nameOf(by));
}

Reply GameVocabularyOrderController::setUnregisteredFirst(bool first)
{
    setState({.by = state().by, .unregisteredFirst = first});
    return ref.read(preferenceStoreProvider)->write(unregisteredFirstKey, first);
}

constinit const NotifierProvider<GameVocabularyOrderController> gameVocabularyOrderProvider;
