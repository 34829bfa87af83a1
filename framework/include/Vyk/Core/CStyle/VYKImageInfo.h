#pragma once

#include <Vyk/Foundation/Export.h>
#include <Vyk/Foundation/Geometry/Rect.h>
#include <Vyk/Foundation/Geometry/Size.h>
#include <Vyk/Foundation/Samples/SampleFormat.h>

#include <cstdint>

/// Size and sample format of an image. With a virtual full-resolution rectangle the image has the size and
/// coordinates of a larger one, but pixels only inside that rectangle. "Channels" here are planes.
class VYK_API VYKImageInfo
{
public:
    static constexpr std::uint64_t kDefaultRowAlignment = 32;

    VYKImageInfo() = default;
    VYKImageInfo(int width, int height, Vyk::SampleType type, Vyk::SampleLayout layout)
        : VYKImageInfo(Vyk::Size(width, height), type, layout)
    {
    }
    VYKImageInfo(const Vyk::Size& size, Vyk::SampleType type, Vyk::SampleLayout layout,
                 std::uint64_t rowAlignment = kDefaultRowAlignment)
        : type_(type), layout_(layout), rowAlignment_(rowAlignment), size_(size)
    {
    }
    VYKImageInfo(const VYKImageInfo&) = default;
    VYKImageInfo& operator=(const VYKImageInfo&) = default;
    virtual ~VYKImageInfo();

    int GetWidth() const { return size_.GetWidth(); }
    int GetHeight() const { return size_.GetHeight(); }
    const Vyk::Size& GetSize() const { return size_; }
    void SetSize(const Vyk::Size& size) { size_ = size; }

    Vyk::SampleType GetSampleType() const { return type_; }
    void SetSampleType(Vyk::SampleType type) { type_ = type; }
    Vyk::SampleLayout GetSampleLayout() const { return layout_; }
    void SetSampleLayout(Vyk::SampleLayout layout) { layout_ = layout; }

    /// In bytes, a power of two; 0 stands for the default.
    std::uint64_t GetRowAlignment() const { return rowAlignment_; }
    void SetRowAlignment(std::uint64_t rowAlignment) { rowAlignment_ = rowAlignment; }

    bool IsVirtualFullRes() const { return isVirtualFullRes_; }
    const Vyk::Rect& GetVirtualFullResRect() const { return virtualFullResRect_; }
    void SetVirtualFullResRect(const Vyk::Rect& rect);

    /// The part of the image that has pixels.
    Vyk::Rect GetValidRect() const;

    /// Bits of one sample.
    int GetChannelBitCount() const { return Vyk::GetNumBitsOfSampleType(type_); }

    /// Bytes of one pixel within one plane.
    int GetChannelSampleByteSize() const { return GetChannelBitCount() / 8 * GetNbInterlacingChannels(); }

    /// Bytes of one pixel in all planes.
    int GetPixelByteSize() const { return GetChannelBitCount() / 8 * GetNbColors(); }

    /// Number of planes.
    int GetNbChannels() const { return Vyk::GetNumPlanesOfSampleLayout(layout_); }

    /// Samples of one pixel within one plane.
    int GetNbInterlacingChannels() const { return GetNbChannels() > 1 ? 1 : GetNbColors(); }

    /// Samples of one pixel in all planes.
    int GetNbColors() const { return Vyk::GetNumChannelsOfSampleLayout(layout_); }

    /// The range of an integer of the sample's size; signed for all types but 8u and 16u.
    int MinValue() const;
    int MaxValue() const;

    VYK_API friend bool operator==(const VYKImageInfo& left, const VYKImageInfo& right);

private:
    Vyk::SampleType type_ = Vyk::kSampleType8u;
    Vyk::SampleLayout layout_ = Vyk::kSampleLayoutY;
    std::uint64_t rowAlignment_ = kDefaultRowAlignment;
    Vyk::Size size_;
    bool isVirtualFullRes_ = false;
    Vyk::Rect virtualFullResRect_;
};
