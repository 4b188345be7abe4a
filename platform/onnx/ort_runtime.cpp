#include "platform/onnx/ort_runtime.h"

#include <QFileInfo>

#include <filesystem>

struct OrtStatus;
struct OrtSessionOptions;
struct OrtValue;
struct OrtTensorTypeAndShapeInfo;
struct OrtRunOptions;

using PathCharacter = std::filesystem::path::value_type;

// An entry of the runtime's table of functions, which converts to a pointer to its function.
struct OrtEntry
{
    const void *const address;

    template <typename F>
    operator F *() const
    {
        return reinterpret_cast<F *>(const_cast<void *>(address));
    }
};

// The functions that we use, by their places in that table, which never change.
struct OrtFunctions
{
    template <typename... Arguments>
    using Fallible = OrtStatus *(*)(Arguments...);
    template <typename T>
    using Release = void (*)(T *);

    explicit OrtFunctions(const OrtEntry *table) : at(table) {}
    const OrtEntry *const at;

    const char *(*const getErrorMessage)(const OrtStatus *) = at[2];
    const Fallible<int, const char *, OrtEnv **> createEnv = at[3];
    const Fallible<const OrtEnv *, const PathCharacter *, const OrtSessionOptions *, OrtSession **> createSession =
        at[7];
    const Fallible<OrtSession *, const OrtRunOptions *, const char *const *, const OrtValue *const *, std::size_t,
                   const char *const *, std::size_t, OrtValue **>
        run = at[9];
    const Fallible<OrtSessionOptions **> createSessionOptions = at[10];
    const Fallible<OrtSessionOptions *> disableMemPattern = at[17];
    const Fallible<OrtSessionOptions *, int> setSessionGraphOptimizationLevel = at[23];
    const Fallible<OrtSessionOptions *, int> setIntraOpNumThreads = at[24];
    const Fallible<const OrtMemoryInfo *, void *, std::size_t, const std::int64_t *, std::size_t, int, OrtValue **>
        createTensorWithDataAsOrtValue = at[49];
    const Fallible<OrtValue *, void **> getTensorMutableData = at[51];
    const Fallible<const OrtTensorTypeAndShapeInfo *, int *> getTensorElementType = at[60];
    const Fallible<const OrtTensorTypeAndShapeInfo *, std::size_t *> getDimensionsCount = at[61];
    const Fallible<const OrtTensorTypeAndShapeInfo *, std::int64_t *, std::size_t> getDimensions = at[62];
    const Fallible<const OrtValue *, OrtTensorTypeAndShapeInfo **> getTensorTypeAndShape = at[65];
    const Fallible<int, int, OrtMemoryInfo **> createCpuMemoryInfo = at[69];
    const Release<OrtEnv> releaseEnv = at[92];
    const Release<OrtStatus> releaseStatus = at[93];
    const Release<OrtMemoryInfo> releaseMemoryInfo = at[94];
    const Release<OrtSession> releaseSession = at[95];
    const Release<OrtValue> releaseValue = at[96];
    const Release<OrtTensorTypeAndShapeInfo> releaseTensorTypeAndShapeInfo = at[99];
    const Release<OrtSessionOptions> releaseSessionOptions = at[100];

    void check(OrtStatus *status) const
    {
        if (!status)
            return;
        const std::string message = getErrorMessage(status);
        releaseStatus(status);
        throw OrtException(message);
    }

    // What `create` puts into its last argument, released by `release` in the end.
    template <typename T, typename... Parameters, typename... Arguments>
    std::shared_ptr<T> made(Release<T> release, Fallible<Parameters...> create, Arguments... arguments) const
    {
        T *object = nullptr;
        check(create(arguments..., &object));
        return {object, release};
    }
};

enum ElementType { floatElement = 1, int64Element = 7 };

static std::shared_ptr<const OrtFunctions> functionsOf(const ProgramLibrary &library)
{
    constexpr std::uint32_t apiVersion = 17;
    struct Base
    {
        const OrtEntry *(*getApi)(std::uint32_t);
    };
    const Base *(*const getBase)() = library.function("OrtGetApiBase");
    const OrtEntry *table = getBase()->getApi(apiVersion);
    if (!table)
        throw OrtException("runtime does not serve API 17");
    return std::make_shared<const OrtFunctions>(table);
}

OrtRuntime::OrtRuntime(const QString &libraryPath) : m_library(libraryPath), m_api(functionsOf(m_library))
{
    constexpr int errorsOnly = 3, arenaAllocator = 1, defaultMemory = 0;
    m_env = m_api->made(m_api->releaseEnv, m_api->createEnv, errorsOnly, "tamiro");
    m_memoryInfo = m_api->made(m_api->releaseMemoryInfo, m_api->createCpuMemoryInfo, arenaAllocator, defaultMemory);
}

OrtSessionHandle OrtRuntime::openSession(const QString &modelPath, int threads) const
{
    constexpr int allOptimisations = 99;
    const auto options = m_api->made(m_api->releaseSessionOptions, m_api->createSessionOptions);
    m_api->check(m_api->setIntraOpNumThreads(options.get(), threads));
    m_api->check(m_api->setSessionGraphOptimizationLevel(options.get(), allOptimisations));
    m_api->check(m_api->disableMemPattern(options.get())); // which takes 100 MB more for pictures
    const std::filesystem::path path = QFileInfo(modelPath).filesystemFilePath();
    return {*this, m_api->made(m_api->releaseSession, m_api->createSession, m_env.get(), path.c_str(), options.get())};
}

OrtInput::OrtInput(const char *name, Shape shape, std::span<const float> values)
    : m_name(name), m_shape(std::move(shape)), m_values(values.data()), m_bytes(values.size_bytes()),
      m_type(floatElement)
{}

OrtInput::OrtInput(const char *name, Shape shape, std::span<const std::int64_t> values)
    : m_name(name), m_shape(std::move(shape)), m_values(values.data()), m_bytes(values.size_bytes()),
      m_type(int64Element)
{}

static OrtFloatTensor floatsOf(const OrtFunctions &api, OrtValue *value)
{
    const auto info = api.made(api.releaseTensorTypeAndShapeInfo, api.getTensorTypeAndShape, value);
    int type = 0;
    api.check(api.getTensorElementType(info.get(), &type));
    if (type != floatElement)
        throw OrtException("the output holds no floats");
    std::size_t dimensions = 0;
    api.check(api.getDimensionsCount(info.get(), &dimensions));
    OrtFloatTensor tensor;
    tensor.shape.resize(dimensions);
    api.check(api.getDimensions(info.get(), tensor.shape.data(), dimensions));
    std::size_t count = 1;
    for (const std::int64_t dimension : tensor.shape)
        count *= static_cast<std::size_t>(dimension);
    void *data = nullptr;
    api.check(api.getTensorMutableData(value, &data));
    tensor.data.assign(static_cast<const float *>(data), static_cast<const float *>(data) + count);
    return tensor;
}

OrtFloatTensor OrtSessionHandle::run(const std::vector<OrtInput> &inputs, const char *output) const
{
    const OrtFunctions &api = *m_runtime.m_api;
    static float nothing; // a tensor needs an address even when it holds no value
    std::vector<const char *> names;
    std::vector<std::shared_ptr<OrtValue>> held;
    std::vector<const OrtValue *> values;
    for (const OrtInput &input : inputs) {
        void *data = input.m_bytes ? const_cast<void *>(input.m_values) : &nothing;
        held.push_back(api.made(api.releaseValue, api.createTensorWithDataAsOrtValue, m_runtime.m_memoryInfo.get(),
                                data, input.m_bytes, input.m_shape.data(), input.m_shape.size(), input.m_type));
        names.push_back(input.m_name);
        values.push_back(held.back().get());
    }
    const auto result = api.made(api.releaseValue, api.run, m_session.get(), nullptr, names.data(), values.data(),
                                 values.size(), &output, std::size_t{1});
    return floatsOf(api, result.get());
}
