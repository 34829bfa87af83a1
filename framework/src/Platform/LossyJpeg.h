#pragma once

#include <cstdint>
#include <memory>
#include <span>

namespace Vyk
{

/// Decodes a part of a raw image that is stored as an ordinary JPEG image. Every failure is a
/// std::runtime_error.
class LossyJpegDecoder
{
public:
    /// Reads the headers. The tables may stand in JPEG data of their own, else that is empty. Both must
    /// outlive the decoder.
    LossyJpegDecoder(std::span<const std::uint8_t> tables, std::span<const std::uint8_t> data);
    ~LossyJpegDecoder();

    int GetWidth() const;
    int GetHeight() const;
    int GetComponentCount() const;

    /// The samples of the next row, gray or RGB. The next call overwrites them.
    std::span<const std::uint8_t> ReadRow();

private:
    struct Impl;
    std::unique_ptr<Impl> impl_;
};

}  // namespace Vyk
