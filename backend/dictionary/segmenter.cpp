#include "backend/dictionary/segmenter.h"
#include "backend/dictionary/japanese.h"

#include <QByteArray>
#include <QString>

#include <mecab.h>
#include <stdexcept>

Segmenter::Segmenter() : m_model(MeCab::createModel("-d " TAMIRO_MECAB_DICTIONARY))
{
    if (!m_model)
        throw std::runtime_error("MeCab cannot read " TAMIRO_MECAB_DICTIONARY);
}

Segmenter::~Segmenter() = default;

static Morpheme morpheme(const MeCab::Node &node)
{
    // part, three details, kind and form of inflection, base form, reading, pronunciation; * for none
    const QList<QByteArray> features = QByteArray(node.feature).split(',');
    const auto feature = [&features](int place, const std::string &otherwise) {
        const QByteArray text = features.value(place);
        return text.isEmpty() || text == "*" ? otherwise : text.toStdString();
    };
    const std::string surface(node.surface, node.length);
    return {.surface = surface,
            .base = feature(6, surface),
            .reading = toHiragana(feature(7, surface)),
            .part = feature(0, ""),
            .detail = feature(1, "")};
}

std::vector<Morpheme> Segmenter::split(const std::string &text) const
{
    const std::unique_ptr<MeCab::Tagger> tagger(m_model->createTagger());
    const std::unique_ptr<MeCab::Lattice> lattice(m_model->createLattice());
    lattice->set_sentence(text.data(), text.size());
    std::vector<Morpheme> words;
    if (!tagger->parse(lattice.get()))
        return words;
    int offset = 0;
    for (const MeCab::Node *node = lattice->bos_node()->next; node && node->next; node = node->next) {
        const char *gap = node->surface - (node->rlength - node->length);
        offset += int(QString::fromUtf8(gap, node->surface - gap).size());
        Morpheme word = morpheme(*node);
        word.start = offset;
        word.end = offset += int(QString::fromStdString(word.surface).size());
        words.push_back(std::move(word));
    }
    return words;
}
