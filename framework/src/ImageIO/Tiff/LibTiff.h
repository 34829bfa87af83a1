#pragma once

#include <cstdint>
#include <memory>
#include <mutex>
#include <string>

#include <tiffio.h>

class Testable;
class VYKStream;

/// The file that libtiff sees: some bytes of ours, and behind them the stream from the origin on. It must
/// outlive the handle. Copies let several handles, each on its thread, read one stream.
struct TiffIOData
{
    explicit TiffIOData(VYKStream& input) : stream(input) {}

    VYKStream& stream;
    std::uint64_t origin = 0;
    std::string head;
    std::uint64_t position = 0;
    const Testable* cancel = nullptr;  ///< cuts a long read short
    bool discardsWrites = false;
    bool logsWarnings = true;
    std::shared_ptr<std::mutex> streamLock = std::make_shared<std::mutex>();
};

/// Closes the handle without writing a directory: the framework writes them itself.
struct TiffDeleter
{
    void operator()(TIFF* handle) const;
};
using TiffHandle = std::unique_ptr<TIFF, TiffDeleter>;

/// Opens the file with a mode of TIFFOpen. Null when libtiff refuses it.
TiffHandle GetTiffInstance(const char* mode, TiffIOData& data);
