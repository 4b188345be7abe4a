#include "app/ui/game_ocr/vocabulary/game_words.h"

#include "app/ui/game_ocr/vocabulary/game_vocabulary_order.h"

#include <algorithm>

Records GameWords::rows(const QVariant &snapshot, const QVariant &order)
{
    const QList<GameVocabularyRow> rows = snapshot.value<GameVocabularySnapshot>().rows;
    return order.isValid() ? orderGameWords(rows, order.value<GameWordSorting>()) : rows;
}

bool GameWords::canAdd(const QVariant &snapshot, const QString &id)
{
    return std::ranges::any_of(snapshot.value<GameVocabularySnapshot>().rows, [&id](const GameVocabularyRow &row) {
        return row.id == id && (row.state == GameWordState::ready || row.state == GameWordState::saved);
    });
}

bool GameWords::hasFailed(const QVariant &snapshot)
{
    return std::ranges::any_of(snapshot.value<GameVocabularySnapshot>().rows,
                               [](const GameVocabularyRow &row) { return row.state == GameWordState::failed; });
}

GameWordAction GameWords::action(const QVariant &snapshot, const QString &kind, const QString &id,
                                 const QString &bookId)
{
    const auto shown = snapshot.value<GameVocabularySnapshot>();
    const auto known = fromName<GameWordActionKind>(kind);
    Q_ASSERT(known);
    return {.sequence = shown.sequence, .revision = shown.revision, .action = *known, .id = id, .bookId = bookId};
}
