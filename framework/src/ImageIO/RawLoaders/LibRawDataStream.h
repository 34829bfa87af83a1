#pragma once

#include <mutex>

#include <libraw/libraw.h>

class Testable;
class VYKStream;

namespace Vyk
{

/// Lets LibRaw read a stream, which must outlive this object. LibRaw may do so from several threads.
class LibRawDataStreamWrapper : public LibRaw_abstract_datastream
{
public:
    explicit LibRawDataStreamWrapper(VYKStream& stream) : stream_(stream) {}

    /// Without data LibRaw soon gives up, whatever it is doing. The test may be null.
    void StopReadingWhen(const Testable* cancel) { cancel_ = cancel; }

    int valid() override;
    int read(void* buffer, std::size_t size, std::size_t count) override;
    int seek(INT64 offset, int whence) override;
    INT64 tell() override;
    INT64 size() override;
    int get_char() override;
    char* gets(char* buffer, int size) override;
    int scanf_one(const char* format, void* out) override;
    int eof() override;
    void* make_jas_stream() override { return nullptr; }

private:
    VYKStream& stream_;
    const Testable* cancel_ = nullptr;
    std::recursive_mutex mutex_;
};

}  // namespace Vyk
