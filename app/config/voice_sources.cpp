#include "app/config/voice_sources.h"

#include "app/config/env.h"

using namespace Qt::StringLiterals;

static bool isLocal() { return Env::flavor().name == AppFlavor::local; }

VoicevoxSources voicevoxSources()
{
    if (!isLocal())
        return {};
    return {Env::baseUrl() + "/voices/open_jtalk_dic_utf_8-1.11.tar.gz", Env::baseUrl() + "/voices/0.vvm"};
}

QList<VoiceFile> koreanVoiceFiles()
{
    QList<VoiceFile> files{{u"duration_predictor.int8.onnx"_s, 3'700'147},
                           {u"text_encoder.int8.onnx"_s, 36'416'150},
                           {u"vector_estimator.int8.onnx"_s, 78'400'833},
                           {u"vocoder.int8.onnx"_s, 25'991'073},
                           {u"unicode_indexer.json"_s, 277'676}};
    for (const QChar kind : u"FM"_s) {
        for (int number = 1; number <= 5; ++number)
            files.append({kind + QString::number(number) + u".json"_s, 292'046});
    }
    return files;
}
