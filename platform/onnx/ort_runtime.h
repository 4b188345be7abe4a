#pragma once
#include "platform/desktop/program_library.h"

#include <cstdint>
#include <span>
#include <stdexcept>
#include <string>
#include <vector>

// A failure of the ONNX Runtime, with its message.
class OrtException : public std::runtime_error
{
public:
    explicit OrtException(const std::string &message) : runtime_error("OrtException: " + message) {}
};

// One input of a model, by its name there. The values stay the caller's, and must live until the model has run.
class OrtInput
{
public:
    using Shape = std::vector<std::int64_t>;
    OrtInput(const char *name, Shape shape, std::span<const float> values);
    OrtInput(const char *name, Shape shape, std::span<const std::int64_t> values);

private:
    friend class OrtSessionHandle;
    const char *m_name;
    Shape m_shape;
    const void *m_values;
    std::size_t m_bytes;
    int m_type;
};

struct OrtFloatTensor
{
    std::vector<float> data;
    OrtInput::Shape shape;
};

struct OrtFunctions;
struct OrtEnv;
struct OrtMemoryInfo;
struct OrtSession;

// A model, ready to run. Its runtime must outlive it.
class OrtSessionHandle
{
public:
    OrtFloatTensor run(const std::vector<OrtInput> &inputs, const char *output) const;

private:
    friend class OrtRuntime;
    OrtSessionHandle(const class OrtRuntime &runtime, std::shared_ptr<OrtSession> session)
        : m_runtime(runtime), m_session(std::move(session))
    {}
    const OrtRuntime &m_runtime;
    const std::shared_ptr<OrtSession> m_session;
};

// The ONNX Runtime in a library beside the program. Used, with its sessions, by one thread at a time.
class OrtRuntime
{
public:
    explicit OrtRuntime(const QString &libraryPath);
    OrtRuntime(const OrtRuntime &) = delete;

    OrtSessionHandle openSession(const QString &modelPath, int threads) const;

private:
    friend OrtSessionHandle;
    ProgramLibrary m_library;
    std::shared_ptr<const OrtFunctions> m_api;
    std::shared_ptr<OrtEnv> m_env;
    std::shared_ptr<OrtMemoryInfo> m_memoryInfo;
};
