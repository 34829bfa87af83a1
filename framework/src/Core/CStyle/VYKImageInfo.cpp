/*
 * Describes an image without its pixels: size, sample format, row alignment and, for a virtual
 * one, the rectangle of the full size that really has pixels.
 */
#include <Vyk/Core/CStyle/VYKImageInfo.h>

#include <limits>

VYKImageInfo::~VYKImageInfo() = default;

void VYKImageInfo::SetVirtualFullResRect(const Vyk::Rect& rect)
{
    isVirtualFullRes_ = true;
    virtualFullResRect_ = rect;
}

Vyk::Rect VYKImageInfo::GetValidRect() const
{
    return isVirtualFullRes_ ? virtualFullResRect_ : Vyk::Rect::FromSize(size_);
}

// The limits are integers for float types too: 16f gets -32768, as 16s does. Unsigned and unlisted
// types get 0.
int VYKImageInfo::MinValue() const
{
    switch (type_)
    {
        case Vyk::kSampleType16s:
        case Vyk::kSampleType16x:
        case Vyk::kSampleType16f: return std::numeric_limits<std::int16_t>::min();
        case Vyk::kSampleType32s:
        case Vyk::kSampleType32f: return std::numeric_limits<std::int32_t>::min();
        default: return 0;
    }
}

// An unlisted type yields 0 here as well as in MinValue, so its range is empty.
int VYKImageInfo::MaxValue() const
{
    switch (type_)
    {
        case Vyk::kSampleType8u: return std::numeric_limits<std::uint8_t>::max();
        case Vyk::kSampleType16u: return std::numeric_limits<std::uint16_t>::max();
        case Vyk::kSampleType16s:
        case Vyk::kSampleType16x:
        case Vyk::kSampleType16f: return std::numeric_limits<std::int16_t>::max();
        case Vyk::kSampleType32s:
        case Vyk::kSampleType32f: return std::numeric_limits<std::int32_t>::max();
        default: return 0;
    }
}

bool operator==(const VYKImageInfo& left, const VYKImageInfo& right)
{
    // The rectangles count only when both images are virtual; otherwise GetValidRect doesn't use
    // them either.
    return left.type_ == right.type_ && left.layout_ == right.layout_ &&
           left.rowAlignment_ == right.rowAlignment_ && left.size_ == right.size_ &&
           left.isVirtualFullRes_ == right.isVirtualFullRes_ &&
           (!left.isVirtualFullRes_ || left.virtualFullResRect_ == right.virtualFullResRect_);
}
