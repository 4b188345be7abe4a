#include "platform/sound/spoken_word.h"

#include "platform/sound/spoken_kana.h"

#include <QStringList>

QString spokenWord(const QString &term, const QString &reading)
{
    // Words that Open JTalk misreads. Nobody has heard yet what Windows' voices make of them.
    static const QStringList misread =
        u"何 分 日本 日本人 静か 十 角 開く 暇 一日 辛い 二十歳 明後日 黄色 丈夫 一昨年 米 晴れる 辺 か月 歳 二分 九分 "
        u"あの方 空く 運動靴 この間 表 汚れる この頃 冷やす 毛 破れる 汚す 市場 都 十分 金 その上 抱く 冷ます 悪口 "
        u"怒り 潰れる 潜る 額 燃やす 柄 宝物 目覚まし時計 "
        u"生 町中 七五三 小文字 赤道 豚かつ 雄 目覚まし 熱々 船便 綿 注ぐ 年月 目下 空 見慣れる 風 行 今日 電池切れ "
        u"お手数 三角形 帰す 明日 父母 章 受取人 気味 美 農作物 位 和英 末 分別 投票所 管 街 鳩 正義 仮名 保育所 "
        u"印象付ける 高品質 蒸す 沿い 避ける 凸凹 爪切り 畳 白髪 搭乗口 取り皿 垂れ 世論 一途 盛り 厳か 強いて "
        u"愚か 摘む 密か 惚れる 重複 疎か 埋もれる 物心 無造作 割り当て 巧み 紛れる 細々 払拭 妬む 免れる 強いる "
        u"捻る 手当たり次第 鈍る 延々 頑な 達者 軽々 恐るべき 荘厳 高潮 １００均"_s.split(u' ');
    return misread.contains(term) && !reading.isEmpty() ? firstReading(reading) : term;
}
