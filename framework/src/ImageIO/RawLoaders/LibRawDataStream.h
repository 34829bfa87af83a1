#pragma once

#include <climits>
#include <cstdint>
#include <mutex>
#include <set>

#include <libraw/libraw.h>

class Testable;
class VYKStream;

namespace Vyk
{

/// Lets LibRaw read a stream, which must outlive this object. LibRaw may do so from several threads.
///
/// LibRaw throws where it gets no data. In a parallel region nothing can catch that, and the process would
/// end: there it gets made-up data instead. Elsewhere some decoders go on, and leave samples as they were.
class LibRawDataStreamWrapper : public LibRaw_abstract_datastream
{
public:
    explicit LibRawDataStreamWrapper(VYKStream& stream) : stream_(stream) {}

    /// To be called before LibRaw decodes, on the same thread. Once the test says so, there is no more data.
    /// It may be null.
    void StartDecoding(const Testable* cancel);

    /// For what LibRaw finds wrong in the data.
    void OnDataError();

    /// Whether what LibRaw has decoded is worth nothing.
    bool HasMadeUpData() const;

    int valid() override;
    int read(void* buffer, std::size_t size, std::size_t count) override;
    int seek(INT64 offset, int whence) override;
    INT64 tell() override;
    INT64 size() override;
    int get_char() override;
    char* gets(char* buffer, int size) override;
    int scanf_one(const char* format, void* out) override;
    int eof() override;
    void* make_jas_stream() { return nullptr; }  // overrides nothing from LibRaw 0.21 on

private:
    void EndLoops();
    bool IsOpening() const { return outerLevel_ == INT_MAX; }
    bool IsInParallelRegion() const;
    int MakeUpData(void* buffer, std::size_t size, std::size_t count);

    VYKStream& stream_;
    const Testable* cancel_ = nullptr;
    int outerLevel_ = INT_MAX;  ///< of nested parallel regions
    int openingReads_ = 0;
    std::set<INT64> stripEnds_;
    int missedReads_ = 0;          ///< wholly behind the end
    std::uint64_t readBytes_ = 0;  ///< without reads that lacked much
    bool isAfterError_ = false;
    bool hasMadeUpData_ = false;
    std::recursive_mutex mutex_;
};

}  // namespace Vyk
