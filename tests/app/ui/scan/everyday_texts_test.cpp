#include "tests/support/scan_room.h"

#include <QtTest>

// Each line is a sentence, and behind a bar the words that a learner should be offered. Words that are usually written
// in kana stand there in kana.
static const QString news = uR"(
政府は来年度の予算案を閣議で決定した。|政府 来年度 予算案 閣議 決定
台風の影響で、新幹線は午後から運転を見合わせている。|台風 影響 新幹線 午後 運転 見合わせる
市の発表によると、昨年の出生数は過去最低だった。|市 発表 昨年 出生数 過去 最低
大雨で川の水位が上がり、住民およそ二千人が避難した。|大雨 川 水位 上がる 住民 避難
日銀は金融政策の維持を全員一致で決めた。|日銀 金融政策 維持 全員一致 決める
警察は、男が車を盗んだとみて詳しい経緯を調べている。|警察 男 車 盗む 詳しい 経緯 調べる
円安が進み、輸入品の値上がりが家計を圧迫している。|円安 進む 輸入品 値上がり 家計 圧迫
首相は記者会見で、減税を検討していると述べた。|首相 記者会見 減税 検討 述べる
この冬一番の寒さとなり、各地で初雪が観測された。|冬 一番 寒さ 各地 初雪 観測
人手不足に悩む農家が、外国人の受け入れを増やしている。|人手不足 悩む 農家 外国人 受け入れ 増やす
新しい図書館が駅前に完成し、朝早くから列ができた。|新しい 図書館 駅前 完成 朝 列 できる
両国の外相が電話で会談し、協力を続けることで一致した。|両国 外相 電話 会談 協力 続ける 一致
震度五弱の地震があったが、津波の心配はないという。|震度 地震 津波 心配
選挙の投票率は、前回を三ポイント下回った。|選挙 投票率 前回 下回る
高校生が作ったアプリが、世界大会で金賞に輝いた。|高校生 作る 世界 大会 金賞 輝く
空港では、帰省する人たちの混雑がピークを迎えている。|空港 帰省 混雑 迎える
研究チームは、深海で新種の魚を見つけたと発表した。|深海 新種 魚 見つける 発表
電気料金の値上げをめぐり、議論が続いている。|電気 料金 値上げ 議論 続く
消防によると、けが人はいなかったということです。|消防 けが人
観光客の増加に伴い、ごみの持ち帰りを呼びかけている。|観光客 増加 伴う 持ち帰り 呼びかける)"_s;

static const QString songs = uR"(
君の声が聞こえる気がして、振り向いた。|君 声 聞こえる 気 振り向く
春の風に吹かれて、桜の花びらが舞い落ちる。|春 風 吹く 桜 花びら 舞い落ちる
もう二度と会えなくても、忘れはしないよ。|二度と 忘れる
夜空に浮かぶ月だけが、僕を見ていた。|夜空 浮かぶ 月 僕
涙の数だけ強くなれると信じている。|涙 数 強い 信じる
遠い夏の日、ふたりで歩いた帰り道。|遠い 夏 日 二人 歩く 帰り道
窓を打つ雨の音が、寂しさを連れてくる。|窓 打つ 雨 音 寂しさ
夢を追いかけて、ここまで走ってきた。|夢 追いかける 走る
そっと手をつないで、何も言わずに笑った。|そっと 手 つなぐ 笑う
明日が見えない夜も、君がいれば怖くない。|明日 見える 夜 君 怖い
街の灯りがひとつ、またひとつ消えてゆく。|街 灯り 一つ 消える
さよならの代わりに、この歌を贈るよ。|さよなら 代わりに 歌 贈る
胸の奥にしまった言葉が、今もあふれそうだ。|胸 奥 言葉 今 あふれる
冷たい指先を、そっと温めてくれた。|冷たい 指先 そっと 温める
変わらない景色の中で、僕らは大人になった。|変わる 景色 中 僕ら 大人
海の向こうへ、願いを乗せて船は行く。|海 向こう 願い 乗せる 船
泣きたいときは、思い切り泣けばいい。|泣く 思い切り
青い空を見上げて、深く息を吸い込んだ。|青い 空 見上げる 深い 息 吸い込む
あの頃に戻れるなら、素直に好きだと言いたい。|頃 戻る 素直 好き
止まらない時計の針が、別れの時を告げる。|止まる 時計 針 別れ 時 告げる)"_s;

static const QString recipes = uR"(
玉ねぎを薄切りにして、塩を少々ふる。|玉ねぎ 薄切り 塩 少々
鍋に水と昆布を入れ、弱火で十分ほど煮る。|鍋 水 昆布 入れる 弱火 十分 煮る
鶏肉は一口大に切り、しょうゆと酒に漬けておく。|鶏肉 一口 切る しょうゆ 酒 漬ける
フライパンに油を熱し、にんにくを炒める。|フライパン 油 にんにく 炒める
卵を割りほぐし、砂糖を加えてよく混ぜます。|卵 砂糖 加える 混ぜる
沸騰したら火を弱め、ふたをして煮込みます。|沸騰 火 弱める ふた 煮込む
皮をむいたじゃがいもを水にさらす。|皮 じゃがいも 水 さらす
小麦粉をまぶして、両面をこんがり焼く。|小麦粉 まぶす 両面 こんがり 焼く
ご飯を器に盛り、刻んだねぎを散らしたらできあがり。|ご飯 器 盛る 刻む ねぎ 散らす
ほうれん草はさっとゆでて、水気をしぼる。|ほうれん草 ゆでる 水気 しぼる
豆腐を手でちぎりながら加え、軽く温める。|豆腐 手 ちぎる 加える 軽い 温める
オーブンを百八十度に予熱しておきましょう。|予熱
大根は皮を厚めにむき、面取りをする。|大根 皮 厚め 面取り
冷めてから冷蔵庫で一晩寝かせると、味がしみます。|冷める 冷蔵庫 一晩 寝かせる 味 しみる
バターを溶かし、牛乳を少しずつ注ぐ。|溶かす 牛乳 少しずつ 注ぐ
仕上げに黒こしょうをふり、熱いうちに召し上がれ。|仕上げ 黒こしょう 熱い 召し上がる
えびは殻をむき、背わたを取り除く。|えび 殻 取り除く
生クリームを角が立つまで泡立てる。|生クリーム 角 立つ 泡立てる
みそは最後に溶き入れ、煮立たせないように注意する。|みそ 最後 煮立つ 注意
材料をすべて混ぜ合わせ、丸く形を整える。|材料 混ぜ合わせる 丸い 形 整える)"_s;

// Books for children and beginners put blanks between words, wide ones or narrow ones; old tales have none.
static const QString pictureBook = uR"(
あるひ、うさぎが　もりの　なかを　あるいて　いました。
おおきな　きの　したに、あかい　はなが　さいて　いました。
「おかあさんの　たんじょうびに　あげよう。」
とちゅうで、しろい　いぬに　あいました。
いぬは　わらって、うさぎと　いっしょに　あそびました。
よる、みんなで　ごはんを　たべました。つきと　ほしが　ひかって　います。
つぎの　あさ、ゆきが　ふって　いました。うさぎは　てぶくろと　ぼうしを　さがします。
「さむいから、まどを　しめて。」と　おとうさんが　いいました。
|日 うさぎ 森 中 歩く 木 下 赤い 花 咲く お母さん 誕生日 途中 白い 犬 会う 笑う 一緒 遊ぶ 夜 ごはん 食べる 月 星 光る 次 朝 雪 降る
手袋 帽子 探す 寒い 窓 閉める お父さん)"_s;

static const QString tale = uR"(
むかし、ちいさなむらに、びんぼうなおじいさんとおばあさんがすんでいました。
おじいさんはやまへきをきりに、おばあさんはかわへせんたくにいきました。
あるひ、おじいさんはわなにかかったつるをたすけました。
そのばん、うつくしいむすめがきました。「みちにまよってしまいました。」
むすめはまいにちはたらいて、りっぱなぬのをつくりました。
おじいさんはそれをまちでうって、こめとさかなをかいました。
ふたりはとてもよろこんで、むすめをだいじにしました。
しかし、はるのあさ、むすめはしろいとりになって、とおいそらへとんでいきました。
|昔 村 貧乏 おじいさん おばあさん 住む 山 川 洗濯 日 鶴 助ける 晩 美しい 娘 道 迷う 毎日 働く 立派 布 作る 町 売る 米 魚 買う
二人 喜ぶ 大事 春 朝 白い 鳥 遠い 空 飛ぶ)"_s;

static const QString firstLessons = uR"(
わたしは がくせいです。まいあさ ろくじに おきます。
あさごはんを たべて、でんしゃで がっこうへ いきます。さんじゅっぷん かかります。
せんせいは きょうしつで ほんを よんで います。
きのう、ゆうびんきょくで きってを かいました。ひゃくえんでした。
にちようびに ともだちと えいがを みました。おもしろかったです。
ちちは ぎんこうで はたらいて います。ははは りょうりが じょうずです。
この みせの くだものは やすくて、おいしいです。
すみません、びょういんは えきの ちかくですか。くすりを のんで ください。
|私 学生 毎朝 起きる 朝ご飯 食べる 電車 学校 先生 教室 本 読む 昨日 郵便局 切手 買う 日曜日 友達 映画 面白い 父 銀行 働く 母 料理
上手 店 果物 安い おいしい 病院 駅 薬 飲む)"_s;

class EverydayTextsTest : public QObject
{
    Q_OBJECT
    ScanRoom room;

    QStringList missing(const QString &text, const QString &wanted)
    {
        const QList<ExtractedWord> found = room.scan(text.trimmed()).words;
        QStringList missing = wanted.split(QRegularExpression(u"\\s+"_s), Qt::SkipEmptyParts);
        missing.removeIf([&found](const QString &word) {
            return std::ranges::any_of(found,
                                       [&word](const auto &each) { return each.term == word || each.reading == word; });
        });
        return missing;
    }

private Q_SLOTS:
    void findsWordsInSentences_data()
    {
        QTest::addColumn<QString>("sentences");
        QTest::addRow("news") << news;
        QTest::addRow("songs") << songs;
        QTest::addRow("recipes") << recipes;
    }
    void findsWordsInSentences()
    {
        QFETCH(QString, sentences);
        for (const QString &line : sentences.split(u'\n', Qt::SkipEmptyParts)) {
            const QStringList lost = missing(line.section(u'|', 0, 0), line.section(u'|', 1));
            QVERIFY2(lost.isEmpty(), qPrintable(line + u" lacks "_s + lost.join(u' ')));
        }
    }

    void findsWordsInKana_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addRow("a picture book") << pictureBook;
        QTest::addRow("an old tale") << tale;
        QTest::addRow("first lessons") << firstLessons;
    }
    void findsWordsInKana()
    {
        QFETCH(QString, text);
        const QStringList lost = missing(text.section(u'|', 0, 0), text.section(u'|', 1));
        QVERIFY2(lost.size() <= 2, qPrintable(lost.join(u' ')));
    }
};

QTEST_MAIN(EverydayTextsTest)
#include "everyday_texts_test.moc"
