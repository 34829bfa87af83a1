#pragma once

#include <Vyk/Core/CStyle/VYKImageInfo.h>

#include <array>
#include <memory>

namespace Vyk
{
class PixelData;
}

inline constexpr int uiVYKImageNbChannelsMax = 32;

/// An image description with the addresses of its planes, which somebody else owns. With a virtual
/// full-resolution rectangle, an address is where pixel (0, 0) of the larger image would be.
class VYK_API VYKBuffer : public VYKImageInfo
{
public:
    VYKBuffer() = default;
    explicit VYKBuffer(const VYKImageInfo& info) : VYKImageInfo(info) {}
    VYKBuffer(int width, int height, Vyk::SampleType type, Vyk::SampleLayout layout,
              std::uint64_t rowAlignment, int rowByteSize)
        : VYKImageInfo(Vyk::Size(width, height), type, layout, rowAlignment), rowByteSize_(rowByteSize)
    {
    }
    VYKBuffer(const VYKBuffer&) = default;
    VYKBuffer& operator=(const VYKBuffer&) = default;
    ~VYKBuffer() override;

    /// The index is below uiVYKImageNbChannelsMax.
    void* GetChannelBufferAddress(unsigned int index) { return planes_[index]; }
    const void* GetChannelBufferAddress(unsigned int index) const { return planes_[index]; }

    /// Ignores planes that the layout does not have.
    void SetChannelBufferAddress(void* address, unsigned int index);

    /// Bytes from one row to the next, the same in all planes.
    int GetRowByteSize() const { return rowByteSize_; }
    void SetRowByteSize(int rowByteSize) { rowByteSize_ = rowByteSize; }

    /// Makes the output show one plane; of an interlaced image, plane 0 is the whole image.
    void GetChannelBuffer(VYKBuffer& output, unsigned int channel) const;

    /// Makes the output show the part of the rectangle that lies in this image.
    bool GetClippedSubBuffer(VYKBuffer* output, const Vyk::Rect& rect) const;

    /// Views of all pixels there are.
    std::unique_ptr<Vyk::PixelData> GetPixelData();
    std::unique_ptr<const Vyk::PixelData> GetPixelData() const;

    /// Views of a rectangle; null unless all of it has pixels.
    std::unique_ptr<Vyk::PixelData> GetSubPixelData(const Vyk::Rect& rect);
    std::unique_ptr<const Vyk::PixelData> GetSubPixelData(const Vyk::Rect& rect) const;

private:
    bool GetSubBuffer(VYKBuffer* output, const Vyk::Rect& rect) const;

    std::array<void*, uiVYKImageNbChannelsMax> planes_{};
    int rowByteSize_ = 0;
};

/// Whether both show the same pixels of the same planes.
VYK_API bool ShareSameBuffers(const VYKBuffer& first, const VYKBuffer& second);

/// Make the output show pixels that stay with their owner.
VYK_API bool WrapToVYKBuffer(Vyk::PixelData& pixelData, VYKBuffer& output);
VYK_API bool WrapToVYKBuffer(const Vyk::PixelData& pixelData, VYKBuffer& output);
VYK_API bool WrapToVYKBuffer(float* data, int width, int height, VYKBuffer& output);
