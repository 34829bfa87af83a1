/*
 * Converts images between sample types and layouts, either into memory the caller provides or into
 * a new object. ConvertPixelData settles the simple cases first (a larger destination, equal
 * formats, overlapping memory), partly by calling itself with changed arguments, and leaves the
 * rest to ConvertChannels. CastPixelData is separate: it keeps the numbers as they are and accepts
 * only larger target types. The view functions build on ConvertPixelData and skip the conversion
 * when the type already fits.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/PixelProcessing/Conversion/PixelConversion.h>
#include <Vyk/PixelProcessing/Operations/PixelCopy.h>

#include "Foundation/Errors/Checks.h"
#include "Foundation/Samples/LayoutInfo.h"
#include "Foundation/Samples/SampleDispatch.h"
#include "PixelProcessing/Conversion/ChannelView.h"
#include "PixelProcessing/Conversion/SampleConversion.h"
#include "PixelProcessing/Overlap.h"
#include "PixelProcessing/PixelRows.h"

#include <algorithm>
#include <type_traits>

namespace Vyk
{

namespace
{

// True when the source fits into the destination and at least one side is shorter. 4x4 into 8x4
// qualifies; 8x2 into 4x4 does not, as it is too wide, and equal sizes do not either, which ends
// the recursion in ConvertPixelData.
bool IsSmaller(const PixelData& source, const PixelData& destination)
{
    return source.Width() <= destination.Width() && source.Height() <= destination.Height() &&
           (source.Width() < destination.Width() || source.Height() < destination.Height());
}

/// Gray becomes colour only by filling three planes of the same type.
bool IsGrayIntoPlanes(const PixelData& source, const PixelData& destination)
{
    return source.SampleType() == destination.SampleType() && source.SampleLayout() == kSampleLayoutY &&
           destination.SampleLayout() == kSampleLayoutRGB_Planar;
}

/// Plain numbers only, and always to a larger type.
template <class From, class To>
constexpr bool CanCast()
{
    // The size must really grow: 8u to 16s passes, while 16s to 16u or a 32-bit integer to float
    // is refused, as both have the same size.
    return std::is_arithmetic_v<From> && std::is_arithmetic_v<To> && sizeof(To) > sizeof(From);
}

template <class From, class To>
bool CastPlanes(const PixelData& source, PixelData& destination)
{
    if constexpr (CanCast<From, To>())
        for (int plane = 0; plane < source.NumBuffers(); ++plane)
            for (int y = 0; y < source.Height(); ++y)
                std::ranges::copy(RowOf<From>(source, plane, y), RowOf<To>(destination, plane, y).begin());
    // For a refused pair the loops are not even instantiated, the destination stays untouched and
    // the caller gets false.
    return CanCast<From, To>();
}

}  // namespace

// Returns false for unset or unknown types and layouts, for sizes that do not fit and for layouts
// of different families, gray into planes excepted.
bool ConvertPixelData(const PixelData& source, PixelData& destination)
{
    if (!source.SampleLayout() || !source.SampleType() || !destination.SampleLayout() ||
        !destination.SampleType())
        return false;

    if (IsSmaller(source, destination))
    {
        // Describes the top left part of the destination in the size of the source. It keeps the
        // destination's row stride, so each row starts where the full image has it, and pixels
        // outside this part keep their values.
        PixelData corner(PixelData::NoOwnerShipTag(), destination.Buffers(), destination.NumBuffers(),
                         destination.SampleType(), destination.SampleLayout(), source.Width(),
                         source.Height(), destination.RowStride());
        return ConvertPixelData(source, corner);
    }
    if (source.IsInvalid() || destination.IsInvalid())
        return FailFmt("{}: Input/Output are invalid ", VYK_FUNCTION);
    if (source.Width() != destination.Width() || source.Height() != destination.Height())
        return FailFmt("{}: Input/Output size are incompatible ", VYK_FUNCTION);
    if (source.SampleType() == destination.SampleType() &&
        source.SampleLayout() == destination.SampleLayout())
        return ip_ipp::CopyPixelData(source, destination);

    if (!IsKnownType(destination.SampleType()) || !IsKnownType(source.SampleType())) return false;
    const LayoutInfo* to = FindLayout(destination.SampleLayout());
    // A missing target layout leaves this null as well, so one test covers both.
    const LayoutInfo* from = to ? FindLayout(source.SampleLayout()) : nullptr;
    if (!from) return false;

    // Beyond this placement, writing the destination could destroy source pixels not yet read, so
    // the conversion starts again from a copy.
    if (GetPlacement(destination, source) > Placement::Exchanged)
        return WithCopy(source, [&](const PixelData& copy) { return ConvertPixelData(copy, destination); });

    SourceChannels channels = ViewChannels(source);
    // All three targets read the one gray channel, so a gray 90 becomes 90, 90, 90.
    if (IsGrayIntoPlanes(source, destination))
        channels.channels = {channels.channels[0], channels.channels[0], channels.channels[0], nullptr};
    else if (from->family != to->family)
        return false;
    ConvertChannels(channels, ViewChannels(destination), OpaqueSample(destination.SampleType()),
                    source.Width(), source.Height());
    return true;
}

// Widens samples without scaling: an 8u value of 200 is still 200 in 16s. Size, channels and
// buffers must agree, and equal types are simply copied.
bool CastPixelData(const PixelData& source, PixelData& destination)
{
    VYK_REQUIRE(false, (source.Size() == destination.Size()) && "Size must be matching");
    VYK_REQUIRE(false, (source.NumChannels() == destination.NumChannels()) && "Channels' number be matching");
    VYK_REQUIRE(false,
                (source.NumBuffers() == destination.NumBuffers()) && "Buffers' number must be matching");
    if (source.SampleType() == destination.SampleType()) return ip_ipp::CopyPixelData(source, destination);
    // Samples grow, so work in place would overtake itself: going from one byte to two, sample 1
    // is written to bytes 2 and 3, where samples 2 and 3 are still unread.
    if (!AreApart(destination, source))
        return WithCopy(source, [&](const PixelData& copy) { return CastPixelData(copy, destination); });

    const bool known = GetNumBitsOfSampleType(source.SampleType()) > 0 &&
                       GetNumBitsOfSampleType(destination.SampleType()) > 0;
    // The outer switch fixes the source type and the inner one the target type, so CastPlanes gets
    // both at compile time. Types without a known bit count never reach the switches.
    const bool done = known && SwitchOnType(source.SampleType(), [&]<class From>() {
                          return SwitchOnType(destination.SampleType(), [&]<class To>() {
                              return CastPlanes<From, To>(source, destination);
                          });
                      });
    if (!done)
        LogErrorFmt("{}: invalid cast given input sample types (src: {}, dst:{})", VYK_FUNCTION,
                    source.SampleType(), destination.SampleType());
    return done;
}

// Only a differing type costs an allocation and a conversion; the layout and size stay those of
// the source. Null means that the conversion failed.
std::unique_ptr<const PixelData> PixelDataViewAs(const PixelData& source, SampleType type)
{
    if (source.SampleType() == type) return source.View();

    auto converted = std::make_unique<PixelData>(type, source.SampleLayout(), source.Size(), "");
    if (converted && ConvertPixelData(source, *converted)) return converted;
    return FailFmt<nullptr>("{} - failed converting PixelData object", VYK_FUNCTION);
}

std::unique_ptr<const PixelData> PixelDataViewAs(const VYKImage& source, SampleType type)
{
    const std::unique_ptr<const PixelData> pixels = source.GetPixelData();
    return PixelDataViewAs(*pixels, type);
}

// Gives a copy of the image object when the type fits, otherwise a new image with the same size,
// layout and valid rect.
std::unique_ptr<const VYKImage> VYKImageViewAs(const VYKImage& image, SampleType type)
{
    if (image.GetSampleType() == type) return std::make_unique<VYKImage>(image);

    const Rect rect = image.GetValidRect();
    auto converted = std::make_unique<VYKImageLocal>();
    if (!VYKImage_Create(converted.get(), image.GetSize(), type, image.GetSampleLayout(), &rect, ""))
        return FailFmt<nullptr>("{} : failed to create input 16s image", VYK_FUNCTION);
    const std::unique_ptr<PixelData> target = converted->GetPixelData();
    // Only the valid rect is read from the source.
    const std::unique_ptr<const PixelData> source = image.GetSubPixelData(rect);
    if (target && source && ConvertPixelData(*source, *target)) return converted;
    return FailFmt<nullptr>("{} : failed to convert VYKImage", VYK_FUNCTION);
}

}  // namespace Vyk
