#include "app/domain/scan/lookup_forms.h"

#include "app/domain/scan/characters.h"

#include <QHash>

#include <optional>

bool isLookupSafeTerm(const QString &term) { return term.size() <= 20 && std::ranges::any_of(term, isJapanese); }

const QList<GodanTeTaEnding> &godanTeTaEndings()
{
    static const QList<GodanTeTaEnding> endings{
        {u'く', u"いて"_s, u"いた"_s}, {u'ぐ', u"いで"_s, u"いだ"_s}, {u'す', u"して"_s, u"した"_s},
        {u'つ', u"って"_s, u"った"_s}, {u'ぬ', u"んで"_s, u"んだ"_s}, {u'ぶ', u"んで"_s, u"んだ"_s},
        {u'む', u"んで"_s, u"んだ"_s}, {u'う', u"って"_s, u"った"_s}, {u'る', u"って"_s, u"った"_s}};
    return endings;
}

static QStringList godanVerbs()
{
    return u"書く 聞く 歩く 働く 着く 開く 泣く 吹く 咲く 描く 引く 置く 続く 泳ぐ 急ぐ 脱ぐ 騒ぐ 注ぐ "
           "話す 出す 押す 貸す 返す 消す 探す 指す 直す 渡す 示す 残す 待つ 持つ 立つ 勝つ 打つ 育つ 死ぬ "
           "遊ぶ 呼ぶ 飛ぶ 学ぶ 並ぶ 選ぶ 喜ぶ 結ぶ 運ぶ 読む 飲む 休む 住む 進む 頼む 挟む 包む 噛む 組む 済む "
           "買う 会う 言う 思う 使う 歌う 笑う 払う 習う 洗う 吸う 違う "
           "取る 作る 売る 帰る 走る 切る 知る 入る 要る 減る 降る 乗る 渡る 残る 怒る"_s.split(u' ');
}

static QHash<QString, QString> buildTeTaBaseMap()
{
    QHash<QString, QString> bases;
    const auto addTeForm = [&bases](const QString &form, const QString &verb) {
        for (const QString &continuation : {u""_s, u"いる"_s, u"いた"_s, u"います"_s, u"いました"_s, u"ください"_s})
            bases.insert(form + continuation, verb);
    };
    const QList<std::tuple<QString, QStringList, QStringList>> irregular{
        {u"行く"_s, {u"行って"_s, u"いって"_s}, {u"行った"_s, u"いった"_s}},
        {u"来る"_s, {u"来て"_s, u"きて"_s}, {u"来た"_s, u"きた"_s}},
        {u"する"_s, {u"して"_s}, {u"した"_s}}};
    for (const auto &[verb, teForms, taForms] : irregular) {
        for (const QString &form : teForms)
            addTeForm(form, verb);
        for (const QString &form : taForms)
            bases.insert(form, verb);
    }
    for (const QString &verb : godanVerbs()) {
        const auto ending = std::ranges::find(godanTeTaEndings(), verb.back(), &GodanTeTaEnding::dictionary);
        addTeForm(verb.chopped(1) + ending->te, verb);
        bases.insert(verb.chopped(1) + ending->ta, verb);
    }
    return bases;
}

// The dictionary form that a usual te or ta form belongs to: 書く for 書いています.
static std::optional<QString> baseOfTeOrTa(const QString &text)
{
    static const QHash<QString, QString> teTaBaseMap = buildTeTaBaseMap();
    const auto found = teTaBaseMap.constFind(text);
    return found == teTaBaseMap.cend() ? std::nullopt : std::optional(*found);
}

// In the order in which they are tried: the more likely forms come first.
static const QStringList &inflectionEndings()
{
    static const QStringList endings =
        u"ませんでした ましょう ましても ませんで でしょう でした ました ません である だった だろう でしょ です ます "
        "くなかった くなくて なかった なくては なければ なくて なきゃ ない たかった たくない たくて やすい にくい "
        "がたい "
        "すぎる すぎた たがる がち がる たい たく そう させられる させられた られない られます られた させない "
        "させます "
        "させた られる させる れる せる れた せた ければ かった くない くて くなる くする てしまう ちゃう じゃう "
        "ています "
        "ていた ている ながら つつ って んで いて した して たら たり ても なら た て なさい ください おる よう ろ"_s
            .split(u' ');
    return endings;
}

// What verbs end in before ます, and what they end in in the dictionary.
static QChar dictionaryEndingOf(QChar stemEnding)
{
    static const QStringView stemEndings = u"きぎしじちにひびぴみりい", dictionaryEndings = u"くぐすずつぬふぶぷむるう";
    const qsizetype place = stemEndings.indexOf(stemEnding);
    return place < 0 ? QChar() : dictionaryEndings[place];
}

static bool mayBeStem(QStringView stem, qsizetype endingLength)
{
    return isSingleIdeograph(stem) || (stem.size() >= (endingLength == 1 ? 3 : 2) && holdsIdeograph(stem));
}

QStringList buildNormalizedLookupForms(const QString &term)
{
    const QString normalized = term.normalized(QString::NormalizationForm_KC);
    QStringList forms{normalized};
    const auto add = [&forms](const QString &form) {
        if (!forms.contains(form))
            forms.append(form);
    };
    if (const auto base = baseOfTeOrTa(normalized))
        add(*base);
    if (!holdsIdeograph(normalized))
        return forms;
    for (const QString &ending : inflectionEndings()) {
        const QString stem = normalized.chopped(normalized.endsWith(ending) ? ending.size() : 0);
        if (stem.size() == normalized.size() || !mayBeStem(stem, ending.size()))
            continue;
        add(stem);
        add(stem + u'る');
        add(stem + u'い');
        if (const QChar last = dictionaryEndingOf(stem.back()); !last.isNull())
            add(stem.chopped(1) + last);
    }
    return forms;
}
