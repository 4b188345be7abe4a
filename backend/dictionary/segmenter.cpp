#include "backend/dictionary/segmenter.h"
#include "backend/dictionary/japanese.h"

#include <QByteArray>
#include <QRegularExpression>
#include <QString>

#include <mecab.h>
#include <stdexcept>

static std::unique_ptr<MeCab::Model> modelWith(std::vector<std::string> options)
{
    options.insert(options.begin(), {"mecab", "-d", TAMIRO_MECAB_DICTIONARY});
    std::vector<char *> arguments;
    for (std::string &option : options)
        arguments.push_back(option.data());
    std::unique_ptr<MeCab::Model> model(MeCab::createModel(int(arguments.size()), arguments.data()));
    if (!model)
        throw std::runtime_error("MeCab cannot read " + options.back());
    return model;
}

Segmenter::Segmenter(const std::string &kanaWords) : m_model(modelWith({})), m_kanaModel(modelWith({"-u", kanaWords}))
{}

Segmenter::~Segmenter() = default;

static Morpheme morpheme(const MeCab::Node &node)
{
    // part, three details, kind and form of inflection, base form, reading, pronunciation; * for none. What
    // make_kana_words.py adds has its base in kanji behind them.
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
            .detail = feature(1, ""),
            .kanji = feature(9, "")};
}

// MeCab takes a wide blank for a mark that ends a phrase. In text in kana it stands between all words.
static std::string withNarrowBlanks(const std::string &text)
{
    return QString::fromStdString(text).replace(QChar(0x3000), QChar(' ')).toStdString();
}

std::vector<Morpheme> Segmenter::splitLine(const std::string &written, int offset) const
{
    const bool isInKana = isMostlyKana(written);
    const std::string text = isInKana ? withNarrowBlanks(written) : written;
    const MeCab::Model &model = isInKana ? *m_kanaModel : *m_model;
    const std::unique_ptr<MeCab::Tagger> tagger(model.createTagger());
    const std::unique_ptr<MeCab::Lattice> lattice(model.createLattice());
    lattice->set_sentence(text.data(), text.size());
    std::vector<Morpheme> words;
    if (!tagger->parse(lattice.get()))
        return words;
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

// To MeCab 人 is a counter in "2. 人に聞きます", as it is in 2人.
static qsizetype lengthOfLineNumber(const QString &line)
{
    static const QRegularExpression number(u"\\A\\s*([(（]?[0-9０-９]+[.)．）]|[①-⑳])(?![0-9０-９])"_s);
    return number.match(line).capturedLength();
}

// A page may have some lines in kana, and others for grown-ups.
std::vector<Morpheme> Segmenter::split(const std::string &text) const
{
    std::vector<Morpheme> words;
    int offset = 0;
    for (const QString &line : QString::fromStdString(text).split(QChar('\n'))) {
        const qsizetype number = lengthOfLineNumber(line);
        for (Morpheme &word : splitLine(line.sliced(number).toStdString(), offset + int(number)))
            words.push_back(std::move(word));
        offset += int(line.size()) + 1;
    }
    return words;
}
