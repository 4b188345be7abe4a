// Lies in the place of the ONNX Runtime when that could not be fetched: a runtime that serves no version of its API.
#include <cstdint>

struct Base
{
    const void *(*getApi)(std::uint32_t);
};

extern "C" const Base *OrtGetApiBase()
{
    static constexpr Base base{[](std::uint32_t) -> const void * { return nullptr; }};
    return &base;
}
