#pragma once
#include <QHash>
#include <QString>

// Made by tools/particle_like_readings: the kanji that are read like a particle or an ending, "歯（は）",
// "飲（の）む".
inline const QHash<QString, QString> &particleLikeReadings()
{
    using namespace Qt::StringLiterals;
    static const QHash<QString, QString> readings{
        {u"は"_s,
         u"佩刃刎刷剥匍吐填履嵌延張恥愧慙捌掃接撥映晴果栄歯派爆爬生矧破禿穿篏羞羽翳耻脹腫葉覇貼跳這霽食馳齒"_s},
        {u"が"_s, u"勝懸掛換替画臥蛾賀雅駕"_s},
        {u"も"_s, u"以保喪守持揉摸模泄洩漏燃盛若萌藻裳"_s},
        {u"に"_s, u"丹二似弍弐憎煮荷貮貳迯逃"_s},
        {u"へ"_s, u"剥圧屁歴減瓮経"_s},
        {u"と"_s,
         u"停兎取問執堵富尖徒戸捕捷採摂撮敏斗梳止泊溶熔獲留疾盗研砥磨穫綴翔聆融解訪説賭跳途遂都鋭録鎔閉飛駐"_s},
        {u"で"_s, u"出"_s},
        {u"の"_s, u"乃之乗乘仰伸呑喫埜宣展延無箆篦載述退野除陳飮飲"_s},
        {u"から"_s, u"乾嗄搦殻涸漢空紮絡辛韓骸鹹"_s},
        {u"まで"_s, u"迄"_s},
        {u"だけ"_s, u"丈嶽"_s},
        {u"や"_s, u"八冶厭埜夜妬嫉嫌家屋已廃捌止殺演灼焚焼燬犯病痛痩瘠矢破箭罷行輻辞退遣野"_s},
        {u"か"_s, u"下且个交代仮佳価個借克兼刈加勝化可咬嗄嗅噛嚼変夏嫁家寡彼忰悴懸戈掛掻描換支斯日書替果枯架欠涸火狩"
                  u"猟画痂禍科箇縢缺翔舁花苅荷菓華藉蚊課買貸賭贏過避闕隠顆飼香駆駈鹿黴"_s},
        {u"ね"_s, u"値子寐寝拗捩捻根煉熱直睨練舐錬音"_s},
        {u"よ"_s, u"世予仍代余佳依倚克凭吉呼善喚四因夜好宜寄弥択招拠撚攀止由節縒縦能良訓詠読過選避酔除餘"_s},
        {u"な"_s, u"七並亡何作做儺凪名和哭啼嘗失如尚己慣成投撫汝泣漆為無熟狎猶甞生綯舐菜萎薙馴鳴"_s},
        {u"だ"_s, u"兌出垂堕建打抱朶立駄"_s},
        {u"たち"_s, u"質達館"_s},
        {u"など"_s, u"抔等"_s},
        {u"とも"_s, u"乏伴供侶倶共友朋灯点燈艫鞆"_s},
        {u"した"_s, u"下慕簧舌親"_s},
        {u"さん"_s, u"三参山惨散桟燦産算讃讚賛酸餐"_s},
    };
    return readings;
}

// Those that are read so before another kanji, "日（に）本（ほん）".
inline const QHash<QString, QString> &particleLikeReadingsInCompounds()
{
    using namespace Qt::StringLiterals;
    static const QHash<QString, QString> readings{
        {u"は"_s, u"刃初刷吐巴幅廃恥把排播早梯歯波派淡爬玻破端羽肺舶花葉薄裸覇跛輩"_s},
        {u"が"_s, u"伽俄合外峨我概牙瓦画臥芽蝦賀雅餓鵞"_s},
        {u"を"_s, u"乎"_s},
        {u"も"_s, u"喪摸文最木模母没猛藻裳"_s},
        {u"に"_s, u"丹二仁似尼日煮肉苦荷錦"_s},
        {u"へ"_s, u"下並併兵反屁平弊経舳部閉"_s},
        {u"と"_s, u"倒兎兜刀利十取吐唐図土堵塗外妬富屠年徒戸投斗時杜渡登盗砥肚討賭跡途都陶飛鳥"_s},
        {u"で"_s, u"出弟"_s},
        {u"の"_s, u"嚢暖納能農野"_s},
        {u"から"_s, u"乾唐幹殻空芥辛韓"_s},
        {u"や"_s, u"八冶夜家屋山弥揶椰矢耶薬谷野雇"_s},
        {u"か"_s, u"下介仮会佳価個加化可呵嘉回固夏夥家寡快怪搗改数斯書果架株歌気河海渦火片狩瑕瓜甲神禍科稼竃箇篝花苛"
                  u"荷菓華蚊蝸解訛課貨買迦過顆顔風香駕魁鹿"_s},
        {u"ね"_s, u"値寝捩捻根涅猫禰螺音"_s},
        {u"よ"_s, u"与世予余四夜宵寄幼弥横腰要輿邀預養"_s},
        {u"な"_s, u"中仲内南名奈納茄菜長馴"_s},
        {u"だ"_s, u"代兌唾堕大太妥惰懦打拿楕脱舵荼蛇陀題駄駝"_s},
        {u"たち"_s, u"断立"_s},
        {u"とも"_s, u"供共友"_s},
        {u"した"_s, u"下舌"_s},
        {u"さん"_s, u"三傘参山惨散桟燦珊産算簒芟蚕讃讚賛酸鑽"_s},
    };
    return readings;
}
