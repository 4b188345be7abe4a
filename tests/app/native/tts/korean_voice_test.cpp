#include "app/native/tts/korean_text.h"
#include "app/native/tts/onnx_opset_patch.h"
#include "app/native/tts/supertonic_engine.h"
#include "app/native/tts/supertonic_synthesizer.h"
#include "platform/async/own_thread.h"
#include "platform/async/wait_for.h"

#include <QFile>
#include <QGuiApplication>
#include <QTemporaryDir>
#include <QTest>
#include <QtEndian>

#include <cmath>
#include <limits>
#include <nlohmann/json.hpp>

namespace {

QString packFolder() { return QCoreApplication::applicationDirPath() + u"/../backend/voices/packs"_s; }

QString runtimePath() { return programLibraryPath(u"voicevox_onnxruntime"_s); }

// The build goes on without the runtime when it can't be fetched.
bool hasRuntime()
{
    try {
        const OrtRuntime runtime(runtimePath());
        return true;
    } catch (const OrtException &) {
        return false;
    }
}
#define NEEDS_RUNTIME()                                                                                                \
    if (!hasRuntime())                                                                                                 \
    QSKIP("The ONNX Runtime could not be fetched")

QByteArray contents(const QString &path)
{
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

template <typename F>
QByteArray failureOf(F work)
{
    try {
        work();
        return "none";
    } catch (const std::exception &error) {
        return error.what();
    }
}

QByteArray failureOf(const Task<QByteArray> &task)
{
    return failureOf([&] { waitFor(task); });
}

// The encoding of ONNX models.
QByteArray field(int number, const QByteArray &bytes)
{
    return QByteArray(1, char(number << 3 | 2)) + char(bytes.size()) + bytes;
}
QByteArray field(int number, char value) { return QByteArray(1, char(number << 3)) + value; }

nlohmann::json zeros(std::vector<int> dims, std::size_t count)
{
    return {{"dims", std::move(dims)}, {"data", std::vector<int>(count)}};
}

} // namespace

class KoreanVoiceTest : public QObject
{
    Q_OBJECT

private Q_SLOTS:
    void textsArePrepared_data()
    {
        QTest::addColumn<QString>("text");
        QTest::addColumn<QString>("prepared");
        const auto row = [](const char *name, const QString &text, const QString &prepared) {
            QTest::newRow(name) << text << u"<ko>"_s + prepared + u"</ko>"_s;
        };
        row("nothing", u""_s, u"."_s);
        row("syllables", u"안가"_s, u"\u110b\u1161\u11ab\u1100\u1161."_s);
        row("last syllable", u"힣"_s, u"\u1112\u1175\u11c2."_s);
        row("beyond the syllables", u"\ud7a4"_s, u"\ud7a4."_s);
        row("space before a sign", u"a !"_s, u"a!"_s);
        row("at", u"a@b"_s, u"a at b."_s);
        row("for example", u"e.g.,b"_s, u"for example, b."_s);
        row("that is", u"i.e.,b"_s, u"that is, b."_s);
        row("white space", u" a \t  b\n"_s, u"a b."_s);
        row("emoji only", u"\U0001F600\U0001F1F0\U0001F1F7☀"_s, u"."_s);
        row("no emoji, but as far up", u"\U00020000"_s, u"\U00020000."_s);
        row("half a pair", QString(QChar(0xd83d)), QString(QChar(0xd83d)) + u'.');
        row("quotes", u"\"\"\"\"a''''"_s, u"\"a'"_s);
        row("typographic signs", u"“a”–b_c→d’s ©\\"_s, u"\"a\"-b c d's."_s);
        row("closing sign", u"가」"_s, u"\u1100\u1161」"_s);
    }
    void textsArePrepared()
    {
        QFETCH(const QString, text);
        QFETCH(const QString, prepared);
        QCOMPARE(preprocessText(text), prepared);
    }

    void unknownLettersAreLeftOut()
    {
        std::vector<int> indexer(u'p', -1);
        indexer[u'k'] = 5;
        indexer[u'o'] = 0;
        QCOMPARE(textToIds(u"x~한"_s, indexer), (std::vector<std::int64_t>{5, 0, 5, 0}));
    }

    void foreignOperatorSetsAreTakenOut_data()
    {
        QTest::addColumn<QByteArray>("model");
        QTest::addColumn<QByteArray>("result"); // or how it fails
        const QByteArray version("\x08\x08", 2), standard("\x42\x02\x10\x11", 4);
        const QByteArray named("\x42\x0b\x0a\x07"
                               "ai.onnx\x10\x11",
                               13);
        const QByteArray foreign("\x42\x05\x10\x01\x0a\x01z", 7);
        QTest::newRow("no imports") << version << version;
        QTest::newRow("one of each") << version + foreign + standard + foreign + named + version
                                     << version + standard + named + version;
        const QByteArray fixed("\x11\x01\x02\x03\x04\x05\x06\x07\x08\x15\x01\x02\x03\x04", 14);
        QTest::newRow("fixed sizes") << fixed << fixed;
        QTest::newRow("last field cut short") << version + standard.chopped(1) << QByteArray("truncated field");
        QTest::newRow("fixed size cut short") << QByteArray("\x11\x01") << QByteArray("truncated field");
        QTest::newRow("cut in a tag") << version + QByteArray("\xc2") << QByteArray("truncated varint");
        QTest::newRow("length beyond all")
            << QByteArray("\x3a\xff\xff\xff\xff\xff\xff\xff\xff\xff\x01") << QByteArray("truncated field");
        QTest::newRow("endless number") << QByteArray(11, '\xff') << QByteArray("varint too long");
        QTest::newRow("group") << QByteArray("\x43") << QByteArray("unsupported wire type 3");
        QTest::newRow("import with a fixed size")
            << QByteArray("\x42\x05\x15\x01\x02\x03\x04") << QByteArray("bad OperatorSetIdProto");
        QTest::newRow("import longer inside than outside")
            << QByteArray("\x42\x02\x0a\x09 123456789") << QByteArray("truncated field");
    }
    void foreignOperatorSetsAreTakenOut()
    {
        QFETCH(const QByteArray, model);
        QFETCH(const QByteArray, result);
        QByteArray patched;
        const QByteArray failure = failureOf([&] { patched = dropUnusedOpsetImports(model); });
        QCOMPARE(failure == "none" ? patched : failure, result);
    }

    void lengthFollowsThePrediction()
    {
        const SpeechLength second({1.0F}), half({0.5F});
        QCOMPARE(second.samples, 42000);
        QCOMPARE(second.frames, 14);
        QCOMPARE(half.samples, 21000);
        QCOMPARE(half.frames, 7);
        const float endless = std::numeric_limits<float>::infinity();
        for (const std::vector<float> &useless :
             {std::vector<float>{}, {0.0F}, {-1.0F}, {std::nanf("")}, {endless}, {1e30F}})
            QCOMPARE(failureOf([&] { SpeechLength{useless}; }), "the voice predicts no usable duration");
    }

    void samplesBecomeAWavFile()
    {
        const QByteArray empty = encodeWav16({});
        QCOMPARE(empty.size(), 44);
        QCOMPARE(qFromLittleEndian<quint32>(empty.constData() + 4), 36U);
        QCOMPARE(qFromLittleEndian<quint32>(empty.constData() + 40), 0U);

        const std::vector<float> samples{1.5F, -1.5F, 0.5F, -0.5F, std::nanf("")};
        const QByteArray wav = encodeWav16(samples);
        std::vector<int> written;
        for (std::size_t at = 0; at < samples.size(); ++at)
            written.push_back(qFromLittleEndian<qint16>(wav.constData() + 44 + at * 2));
        QCOMPARE(written, (std::vector{32767, -32767, 16384, -16384, 32767}));
    }

    void stylesOfAnotherShapeAreRefused()
    {
        const auto failure = [](nlohmann::json ttl, nlohmann::json dp) {
            return failureOf([&] { SupertonicStyle::fromJson({{"style_ttl", ttl}, {"style_dp", dp}}); });
        };
        const auto ttl = zeros({1, 50, 256}, 12800);
        QCOMPARE(failure(ttl, zeros({1, 8, 16}, 128)), "none");
        QCOMPARE(failure(ttl, zeros({1, 8, 15}, 120)), "style_dp dims [1, 8, 15], expected [1, 8, 16]");
        QCOMPARE(failure(ttl, zeros({1, 8, 16}, 127)), "style_dp has 127 values");
        QCOMPARE(failure(ttl, zeros({1, 8, 16}, 129)), "more than 128 values");
    }

    void voicesSpeakAtTheirPitch_data()
    {
        QTest::addColumn<QString>("voice");
        QTest::addColumn<int>("hertz");
        QTest::newRow("F1") << u"F1"_s << 400;
        QTest::newRow("M2") << u"M2"_s << 640;
    }
    void voicesSpeakAtTheirPitch()
    {
        NEEDS_RUNTIME();
        QFETCH(const QString, voice);
        QFETCH(const int, hertz);
        const auto engine = std::make_shared<SupertonicEngine>(packFolder());
        const QByteArray wav = waitFor(engine->synthesize(u"안녕하세요"_s, voice));
        const qsizetype count = (wav.size() - 44) / 2;
        // 12 letters and the nine of the two marks around them, and a full stop
        const double seconds = (voice[0] == u'F' ? 0.05 : 0.06) * 22;
        QVERIFY(std::abs(double(count) - seconds / 1.05 * 44100) <= 1);
        int risings = 0;
        const auto *samples = reinterpret_cast<const qint16 *>(wav.constData() + 44);
        for (qsizetype at = 1; at < count; ++at)
            risings += samples[at - 1] < 0 && samples[at] >= 0;
        QVERIFY(std::abs(risings * 44100.0 / double(count) - hertz) < 3);
    }

    void aMissingVoiceFailsAlone()
    {
        NEEDS_RUNTIME();
        const auto engine = std::make_shared<SupertonicEngine>(packFolder());
        QVERIFY(failureOf(engine->synthesize(u"네"_s, u"F9"_s)).contains("/F9.json: "));
        QVERIFY(waitFor(engine->synthesize(u"네"_s, u"F1"_s)).startsWith("RIFF"));
    }

    void aPackWithoutModelsCannotBeLoaded()
    {
        const QTemporaryDir folder;
        const auto engine = std::make_shared<SupertonicEngine>(folder.path());
        QVERIFY(failureOf(engine->synthesize(u"네"_s, u"F1"_s)).startsWith("supertonic load failed: "));
        QVERIFY(QFile::copy(packFolder() + u"/unicode_indexer.json"_s, folder.filePath(u"unicode_indexer.json"_s)));
        const auto other = std::make_shared<SupertonicEngine>(folder.path());
        QVERIFY(failureOf(other->synthesize(u"네"_s, u"F1"_s)).startsWith("supertonic load failed: OrtException: "));
    }

    void aRuntimeOfAnotherVersionIsRefused()
    {
        const QString other =
            QCoreApplication::applicationDirPath() + u"/../backend/voices/libonnxruntime_missing.so"_s;
        QCOMPARE(failureOf([&] { OrtRuntime{other}; }), "OrtException: runtime does not serve API 17");
        QVERIFY(failureOf([] { OrtRuntime{u"/no/library.so"_s}; }).contains("/no/library.so"));
    }

    void numbersOfAnotherKindAreRefused()
    {
        NEEDS_RUNTIME();
        constexpr char int64 = 7;
        const auto tensor = [](const QByteArray &name) { return field(1, name) + field(2, field(1, field(1, int64))); };
        const QByteArray node = field(1, "in") + field(2, "out") + field(4, "Identity");
        const QByteArray graph = field(1, node) + field(2, "g") + field(11, tensor("in")) + field(12, tensor("out"));
        const QTemporaryDir folder;
        QFile file(folder.filePath(u"모델.onnx"_s));
        QVERIFY(file.open(QIODevice::WriteOnly));
        file.write(field(1, char(8)) + field(7, graph) + field(8, field(2, char(17))));
        file.close();
        const OrtRuntime runtime(runtimePath());
        const OrtSessionHandle model = runtime.openSession(file.fileName(), 1);
        const std::vector<std::int64_t> number{1};
        QCOMPARE(failureOf([&] { model.run({OrtInput("in", {1}, number)}, "out"); }),
                 "OrtException: the output holds no floats");
    }

    void theVocoderRunsOncePatched()
    {
        NEEDS_RUNTIME();
        const OrtRuntime runtime(runtimePath());
        const QTemporaryDir folder;
        QFile file(folder.filePath(u"vocoder.onnx"_s));
        QVERIFY(file.open(QIODevice::WriteOnly));
        file.write(dropUnusedOpsetImports(contents(packFolder() + u"/vocoder.int8.onnx"_s)));
        file.close();
        const OrtSessionHandle vocoder = runtime.openSession(file.fileName(), 1);
        const std::vector<float> latent(144 * 2, 0.4F);
        const OrtFloatTensor wave = vocoder.run({OrtInput("latent", {1, 144, 2}, latent)}, "wav_tts");
        QCOMPARE(wave.shape, (OrtInput::Shape{1, 2 * 3072}));
        // What the runtime refuses reaches the caller in its words, and leaves the model usable.
        QVERIFY(failureOf([&] {
                    vocoder.run({OrtInput("latent", {1, 144, 3}, latent)}, "wav_tts");
                }).startsWith("OrtException: "));
        QVERIFY(failureOf([&] {
                    vocoder.run({OrtInput("latent", {1, 144, 2}, latent)}, "other");
                }).startsWith("OrtException: "));
        QCOMPARE(vocoder.run({OrtInput("latent", {1, 144, 1}, std::span(latent).first(144))}, "wav_tts").data.size(),
                 3072U);
    }
};

int main(int argc, char **argv)
{
    QGuiApplication application(argc, argv);
    KoreanVoiceTest test;
    return leaveProgram(QTest::qExec(&test, argc, argv));
}

#include "korean_voice_test.moc"
