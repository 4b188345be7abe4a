// Stands in for the VOICEVOX core library, which can't be had here: the same functions, with a hum for each style
// instead of a voice. Tests steer it with two variables of the environment:
//   TAMIRO_VOICEVOX_FAILS=voicevox_synthesizer_tts   that function fails
//   TAMIRO_VOICEVOX_TAKES=3000                       so many milliseconds go by before a text has been spoken
#include <chrono>
#include <cmath>
#include <cstdint>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <numbers>
#include <string>
#include <thread>

namespace {

constexpr std::int32_t notFound = 1, unreadable = 2, told = 3;

constexpr int sampleRate = 24000;
constexpr double secondsOfCharacter = 0.1;
constexpr double hertzOfStyle(std::uint32_t style) { return 800 + 50.0 * style; }

const char *variable(const char *name)
{
    const char *value = std::getenv(name);
    return value ? value : "";
}
bool fails(const char *function) { return std::strcmp(variable("TAMIRO_VOICEVOX_FAILS"), function) == 0; }

struct Header
{
    char riff[4] = {'R', 'I', 'F', 'F'};
    std::uint32_t rest;
    char wave[8] = {'W', 'A', 'V', 'E', 'f', 'm', 't', ' '};
    std::uint32_t formatSize = 16;
    std::uint16_t plain = 1;
    std::uint16_t channels = 1;
    std::uint32_t rate = sampleRate;
    std::uint32_t bytesOfSecond = sampleRate * 2;
    std::uint16_t bytesOfSample = 2;
    std::uint16_t bitsOfSample = 16;
    char data[4] = {'d', 'a', 't', 'a'};
    std::uint32_t size;
};
static_assert(sizeof(Header) == 44);

int characters(const char *utf8)
{
    int count = 0;
    for (; *utf8; ++utf8)
        count += (*utf8 & 0xc0) != 0x80;
    return count;
}

int nothing; // what the handles point to: nobody may look into them

} // namespace

extern "C" {

struct LoadOptions
{
    const char *filename;
};
struct EightBytes
{
    std::uint64_t value;
};

LoadOptions voicevox_make_default_load_onnxruntime_options() { return {"libvoicevox_onnxruntime.so"}; }

std::int32_t voicevox_onnxruntime_load_once(LoadOptions options, void **runtime)
{
    if (fails(__func__))
        return told;
    *runtime = &nothing;
    return std::filesystem::exists(options.filename) ? 0 : notFound;
}

std::int32_t voicevox_open_jtalk_rc_new(const char *folder, void **analyser)
{
    if (fails(__func__))
        return told;
    *analyser = &nothing;
    return std::filesystem::exists(std::filesystem::path(folder) / "sys.dic") ? 0 : notFound;
}

EightBytes voicevox_make_default_initialize_options() { return {}; }

std::int32_t voicevox_synthesizer_new(void *runtime, void *analyser, EightBytes, void **synthesizer)
{
    *synthesizer = &nothing;
    return fails(__func__) || !runtime || !analyser ? told : 0;
}

std::int32_t voicevox_voice_model_file_open(const char *path, void **model)
{
    if (fails(__func__))
        return told;
    std::string first;
    std::getline(std::ifstream(path), first);
    *model = &nothing;
    return first == "Tamiro development voices" ? 0 : unreadable;
}

std::uint32_t voicevox_make_default_load_voice_model_options() { return 0; }

std::int32_t voicevox_synthesizer_load_voice_model(void *synthesizer, void *model, std::uint32_t)
{
    return fails(__func__) || !synthesizer || !model ? told : 0;
}

std::uint8_t voicevox_make_default_tts_options() { return 0; }

std::int32_t voicevox_synthesizer_tts(void *, const char *text, std::uint32_t style, std::uint8_t,
                                      std::uintptr_t *length, std::uint8_t **wav)
{
    if (fails(__func__))
        return told;
    std::this_thread::sleep_for(std::chrono::milliseconds(std::atoi(variable("TAMIRO_VOICEVOX_TAKES"))));
    const auto samples = static_cast<std::uint32_t>(characters(text) * secondsOfCharacter * sampleRate);
    const Header header{.rest = 36 + samples * 2, .size = samples * 2};
    *length = sizeof header + header.size;
    *wav = static_cast<std::uint8_t *>(std::malloc(*length));
    std::memcpy(*wav, &header, sizeof header);
    for (std::uint32_t at = 0; at < samples; ++at) {
        const double angle = 2 * std::numbers::pi * hertzOfStyle(style) * at / sampleRate;
        const auto sample = static_cast<std::int16_t>(10000 * std::sin(angle));
        std::memcpy(*wav + sizeof header + at * 2, &sample, 2);
    }
    return 0;
}

void voicevox_wav_free(std::uint8_t *wav) { std::free(wav); }

const char *voicevox_error_result_to_message(std::int32_t code)
{
    switch (code) {
    case notFound:
        return "ファイルが見つかりません";
    case unreadable:
        return "音声モデルを読めません";
    case told:
        return "わざと失敗しました";
    default:
        return "不明なエラー";
    }
}
}
