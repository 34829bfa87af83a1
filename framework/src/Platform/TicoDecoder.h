#pragma once

#include <cstddef>

namespace Vyk
{

/// The calls of a library that decodes TICO data. Those that create an object return null on failure, the
/// others an error code, which is 0 on success.
struct TicoDecoder
{
    struct Object;

    Object* (*createContextOptions)() = nullptr;
    int (*setThreadCount)(Object* contextOptions, unsigned int count) = nullptr;
    Object* (*createFormat)() = nullptr;
    int (*setFormat)(Object* format, int number) = nullptr;
    Object* (*createDecodeOptions)() = nullptr;
    int (*setDecodeOptions)(Object* decodeOptions, int, int) = nullptr;
    Object* (*createDecoder)(Object* contextOptions) = nullptr;
    Object* (*createGeometry)() = nullptr;
    int (*probe)(Object* decoder, std::size_t size, const void* data, Object* geometry) = nullptr;
    int (*validateOutput)(Object* decoder, Object* format, Object* decodeOptions, Object* input,
                          Object* output) = nullptr;
    std::size_t (*getOutputSize)(Object* geometry, Object* format) = nullptr;
    int (*decode)(Object* decoder, Object* decodeOptions, Object* format, std::size_t size, const void* data,
                  std::size_t outputSize, void* output, int, int) = nullptr;
    void (*release)(Object* object) = nullptr;
};

/// There is no such library for this system, so the built-in calls fail at once. Tests set their own.
const TicoDecoder& GetTicoDecoder();
bool HasTicoDecoder();
void SetTicoDecoder(const TicoDecoder* decoder);

}  // namespace Vyk
