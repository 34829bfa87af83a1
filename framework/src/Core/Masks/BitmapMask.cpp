/*
 * Gives a weight and a luma strength for a pixel from a single channel float bitmap, and builds
 * such masks from dictionaries. A factory first checks the type in the dictionary, then either
 * takes a ready mask stored there as a shared pointer or copies raw bytes into a new image and
 * wraps that. Both mask classes read their weights through ReadWeight, which answers 0 for a
 * bitmap or position it can't use. They differ in the strength: one derives it from the weight at
 * each call, the other reads a second bitmap that its constructor makes.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Masks/BitmapMask.h>
#include <Vyk/Core/Masks/SharedPointerCast.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Foundation/Values/ByteArray.h>
#include <Vyk/Foundation/Values/ValueArray.h>
#include <Vyk/PixelProcessing/Operations/PixelCopy.h>

#include "Core/Masks/LumaXStrength.h"
#include "Core/Masks/MaskType.h"
#include "Foundation/Errors/Checks.h"
#include "PixelProcessing/Buffers/Operands.h"

#include <cstring>

namespace Vyk
{

namespace
{

/// 0 where the bitmap has no pixels that are weights.
float ReadWeight(const VYKImage* bitmap, const Point2D_T<int>& position)
{
    // The tests run from left to right, so the null test has to stay first. The format must be
    // known before the pixel is read as a float.
    if (!bitmap || !bitmap->GetChannelBufferAddress(0) || bitmap->GetSampleType() != kSampleType32f ||
        bitmap->GetSampleLayout() != kSampleLayoutY || !bitmap->GetValidRect().Contains(position))
        return 0;
    // GetPlane works out the step each time, which takes longer than all the rest.
    const int rowSize = bitmap->GetRowByteSize();
    // With a step of 0 all rows would land on the first one, so a row size of 0 makes GetRowStep
    // work out the step instead.
    const SourcePlane plane{bitmap->GetChannelBufferAddress(0), rowSize != 0 ? rowSize : GetRowStep(*bitmap)};
    return *plane.GetPixel<float>(position.x, position.y);
}

// Makes a cleared bitmap with the size and valid rect of the given one. The image object is
// returned even when its creation fails, so the result is not null in either case.
std::shared_ptr<VYKImage> CreateStrengthBitmap(const VYKImage* m_data)
{
    VYK_CONDITION(m_data);
    VYK_CONDITION(m_data->GetSampleType() == kSampleType32f);
    VYK_CONDITION(m_data->GetSampleLayout() == kSampleLayoutY);
    const auto bitmap = std::make_shared<VYKImageLocal>();
    // ReadWeight tests a position against the valid rect of the bitmap it reads. Passing the rect
    // on lets weights and strengths be read at the same positions.
    const Rect validRect = m_data->GetValidRect();
    if (VYKImage_Create(bitmap.get(), m_data->GetSize(), kSampleType32f, kSampleLayoutY, &validRect, ""))
        ip_ipp::ClearPixelData(*bitmap->GetPixelData());
    return bitmap;
}

/// The "Bytes" of a dictionary as an image, or null with a logged error.
std::shared_ptr<VYKImage> ReadBytes(const Dictionary& dictionary, const Size& size)
{
    // The function name fills the first {} of a format, so each message below has to begin with
    // one, and its own arguments fill the rest.
    const auto fail = [](const char* format, const auto&... arguments) {
        return FailFmt<nullptr>(format, "Vyk::Utils::CreateFromByteArray", arguments...);
    };
    const Value& dimensions = dictionary["Dimensions"];
    if (dimensions.Type() != ValueType::ValueArray) return fail("{} can't extract the Dimensions parameter");
    const ValueArray& lengths = dimensions.AsValueArray();
    if (lengths.Count() != 2) return fail("{} got unexpected number of values for dimensions");
    // No ok flag is asked for, so the comparison with the size is what judges these two values.
    const int width = lengths[0].AsInt(), height = lengths[1].AsInt();
    // The last argument is the number of pixels and not a pair: a 4 by 3 image gives "expect 12".
    // It is multiplied in 64 bits because the product of two ints may not fit an int.
    if (Size(width, height) != size)
        return fail(
            "{} dimension mismatch between bitmap fetched from params dictionary and input image dimensions: "
            "got {} * {} expect {}",
            width, height, std::int64_t{size.GetWidth()} * size.GetHeight());

    const Value& content = dictionary["Bytes"];
    if (content.Type() != ValueType::ByteArray) return fail("{} can't extract the Bytes parameter");
    const ByteArray& bytes = content.AsByteArray();
    // The bytes have no padding between rows: 4 by 3 pixels need rows of 16 bytes and 48 bytes in
    // all. Refusing any other count keeps the copy below inside the array.
    const std::size_t rowSize = sizeof(float) * static_cast<std::size_t>(size.GetWidth());
    if (static_cast<std::size_t>(bytes.Count()) != rowSize * static_cast<std::size_t>(size.GetHeight()))
        return fail("{} got unexpected number of bytes compared to declared dimensions");

    auto bitmap = std::make_shared<VYKImageLocal>();
    if (!VYKImage_Create(bitmap.get(), size, kSampleType32f, kSampleLayoutY, nullptr, ""))
        return fail("{} - Unable to allocate image.");
    const TargetPlane plane{bitmap->GetChannelBufferAddress(0), bitmap->GetRowByteSize()};
    // The image may have longer rows than the bytes, so one copy of the whole block would not do.
    // In the 4 by 3 example, row 2 is taken from byte 32 on.
    for (int y = 0; y < size.GetHeight(); ++y)
        std::memcpy(plane.GetPixel<float>(0, y), bytes.begin() + rowSize * static_cast<std::size_t>(y),
                    rowSize);
    return bitmap;
}

// Both factories share this text; the blank and the two placeholders are parameters because their
// spelling differs between them.
std::string DescribeBitmap(const std::string& typeName, const std::string& maskKey, const char* blank,
                           const std::string& byteArray, const std::string& sharedPointer)
{
    return "{Type = \"" + typeName + "\"," + blank + "Dimensions = { <width>, <height> }," + blank +
           "Bytes = " + byteArray + "}\nwhere " + byteArray +
           " is expected to contain the byte representations of the buffer of a single channel float image "
           "of "
           "dimensions <width> x <height>. Or \n{Type = \"" +
           typeName + "\"," + blank + maskKey + " = <SharedPtr>,}\nwhere " + sharedPointer +
           " is a shared pointer to a " + maskKey + ".\n";
}

// Used for the lookup in Create and for the help text, so that the key users read about is the one
// that works.
constexpr const char* kMaskKey = "AbsoluteBitmapMask";
constexpr const char* kMaskWithStrengthKey = "AbsoluteBitmapMaskWithLumaXStrength";

}  // namespace

// The bitmap is shared with the caller and not copied, so later changes to its pixels show up in
// the weights.
AbsoluteBitmapMask::AbsoluteBitmapMask(std::shared_ptr<VYKImage> bitmap, const Region& validRegion,
                                       float referenceLuminance)
    : bitmap_(std::move(bitmap)), validRegion_(validRegion), referenceLuminance_(referenceLuminance)
{
}

float AbsoluteBitmapMask::ComputeWeight(const Point2D_T<int>& position) const
{
    return ReadWeight(bitmap_.get(), position);
}

// Outside the bitmap the weight is 0, and the strength is then whatever DeriveLumaXStrength makes
// of 0.
float AbsoluteBitmapMask::ComputeLumaXStrength(const Point2D_T<int>& position) const
{
    return DeriveLumaXStrength(ReadWeight(bitmap_.get(), position), referenceLuminance_);
}

// The strengths are made from bitmap_ because the parameter has been moved from by then. This
// needs bitmap_ to be declared before strengthBitmap_ in the class, as members are initialized in
// that order. The bitmap must meet the conditions of CreateStrengthBitmap.
AbsoluteBitmapMaskWithLumaXStrength::AbsoluteBitmapMaskWithLumaXStrength(std::shared_ptr<VYKImage> bitmap,
                                                                         const Region& validRegion)
    : bitmap_(std::move(bitmap)),
      validRegion_(validRegion),
      strengthBitmap_(CreateStrengthBitmap(bitmap_.get()))
{
}

float AbsoluteBitmapMaskWithLumaXStrength::ComputeWeight(const Point2D_T<int>& position) const
{
    return ReadWeight(bitmap_.get(), position);
}

float AbsoluteBitmapMaskWithLumaXStrength::ComputeLumaXStrength(const Point2D_T<int>& position) const
{
    return ReadWeight(strengthBitmap_.get(), position);
}

// The unnamed parameter is the scale, which has no effect here. The further arguments go to the
// mask's constructor after the bitmap and a region that covers the whole size.
template <class Mask, class... Arguments>
std::shared_ptr<Mask> Utils::CreateFromByteArray(const Dictionary& dictionary, const Size& size, unsigned int,
                                                 const Arguments&... arguments)
{
    const std::shared_ptr<VYKImage> bitmap = ReadBytes(dictionary, size);
    return bitmap ? std::make_shared<Mask>(bitmap, Rect::FromSize(size), arguments...) : nullptr;
}

template <class Mask>
std::shared_ptr<Mask> Utils::CreateFromImage(const Dictionary& dictionary, const std::string& key)
{
    auto mask = CastAsSharedPtr<Mask>(dictionary[key]);
    if (!mask) LogErrorFmt("{} - Unable to extract bitmap mask.", "Vyk::Utils::CreateFromImage");
    return mask;
}

// The template bodies are in this source file, so callers elsewhere can link only against the
// versions instantiated here. A new mask type or argument list needs its own line.
template VYK_API std::shared_ptr<AbsoluteBitmapMask> Utils::CreateFromByteArray(const Dictionary&,
                                                                                const Size&, unsigned int,
                                                                                const float&);
template VYK_API std::shared_ptr<AbsoluteBitmapMaskWithLumaXStrength> Utils::CreateFromByteArray(
    const Dictionary&, const Size&, unsigned int);
template VYK_API std::shared_ptr<AbsoluteBitmapMask> Utils::CreateFromImage(const Dictionary&,
                                                                            const std::string&);
template VYK_API std::shared_ptr<AbsoluteBitmapMaskWithLumaXStrength> Utils::CreateFromImage(
    const Dictionary&, const std::string&);

// A dictionary of another type gives null without a message from here. A valid mask entry wins
// over the bytes: if the cast fails, the result is null and the bytes are not tried. The size is
// not compared with a mask taken this way.
std::shared_ptr<MaskInterface> MaskBitmapFactory::Create(const Dictionary& dictionary, const Size& size,
                                                         unsigned int scale) const
{
    if (!IsMaskOfType(dictionary, GetTypeName())) return nullptr;
    if (dictionary[kMaskKey].IsValid())
        return Utils::CreateFromImage<AbsoluteBitmapMask>(dictionary, kMaskKey);
    // The last argument becomes the reference luminance.
    return Utils::CreateFromByteArray<AbsoluteBitmapMask>(dictionary, size, scale, 0.0f);
}

std::string MaskBitmapFactory::GetTypeName() const { return AbsoluteBitmapMask::GetTypeName(); }

std::string MaskBitmapFactory::GetSerializationHelpString() const
{
    return DescribeBitmap(GetTypeName(), kMaskKey, "", "ByteArray", "SharedPtr");
}

// Follows the same order as MaskBitmapFactory::Create, but passes no luminance, since this mask
// reads its strengths from a bitmap of its own.
std::shared_ptr<MaskInterface> MaskBitmapWithLumaXStrengthFactory::Create(const Dictionary& dictionary,
                                                                          const Size& size,
                                                                          unsigned int scale) const
{
    if (!IsMaskOfType(dictionary, GetTypeName())) return nullptr;
    if (dictionary[kMaskWithStrengthKey].IsValid())
        return Utils::CreateFromImage<AbsoluteBitmapMaskWithLumaXStrength>(dictionary, kMaskWithStrengthKey);
    return Utils::CreateFromByteArray<AbsoluteBitmapMaskWithLumaXStrength>(dictionary, size, scale);
}

std::string MaskBitmapWithLumaXStrengthFactory::GetTypeName() const
{
    return AbsoluteBitmapMaskWithLumaXStrength::GetTypeName();
}

std::string MaskBitmapWithLumaXStrengthFactory::GetSerializationHelpString() const
{
    return DescribeBitmap(GetTypeName(), kMaskWithStrengthKey, " ", "<ByteArray>", "<SharedPtr>");
}

}  // namespace Vyk
