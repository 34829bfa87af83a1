#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

inline namespace VykDng
{

/// Gives the DNG layer the bytes of a file.
class dng_stream
{
public:
    virtual ~dng_stream() = default;

    std::uint64_t Length();

    // Throw when the file ends before the last byte, and allocate nothing then.
    void Read(std::uint64_t offset, void* data, std::size_t count);
    std::vector<std::uint8_t> Read(std::uint64_t offset, std::uint64_t count);

protected:
    // Throw dng_exception when they fail.
    virtual std::uint64_t DoGetLength() = 0;
    virtual void DoRead(void* data, std::uint32_t count, std::uint64_t offset) = 0;

private:
    void RequireInside(std::uint64_t offset, std::uint64_t count);

    bool hasLength_ = false;
    std::uint64_t length_ = 0;
};

}  // namespace VykDng
