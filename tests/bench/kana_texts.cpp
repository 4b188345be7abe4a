#include "tests/bench/bench.h"
#include "tests/support/scan_room.h"

#include <QFile>

#include <cstdio>

// The example sentences of everyday words are there in kana, too: a scan should find the same words in both.
void benchKanaTexts()
{
    QFile file(QStringLiteral(QT_TESTCASE_SOURCEDIR "/../backend/seed/words.json"));
    if (!file.open(QIODevice::ReadOnly))
        return;
    ScanRoom room;
    const auto wordsOf = [&room](const nlohmann::json &text) {
        QSet<QString> found;
        for (const ExtractedWord &word : room.scan(QString::fromStdString(text)).words)
            found.insert(word.term);
        return found;
    };
    qsizetype words = 0, found = 0;
    for (const auto &word : nlohmann::json::parse(file.readAll().toStdString())) {
        for (const auto &example : word["examples"]) {
            const QSet<QString> wanted = wordsOf(example["ja"]);
            words += wanted.size();
            found += (wordsOf(example["reading"]) & wanted).size();
        }
    }
    std::printf("words found in text written in kana: %.0f %% of %lld (aim: 90)\n",
                100.0 * double(found) / double(words), words);
}
