#pragma once

#include <Vyk/Foundation/Export.h>
#include <Vyk/Foundation/Samples/SampleFormat.h>

#include <memory>

class VYKImage;

namespace Vyk
{

class PixelData;

/// Converts pixels between sample types and between layouts with the same kind of channels; full scale stays
/// full scale. A smaller source goes into the target's top left corner.
VYK_API bool ConvertPixelData(const PixelData& source, PixelData& destination);

/// Widens the sample type and keeps the numbers as they are.
VYK_API bool CastPixelData(const PixelData& source, PixelData& destination);

/// The pixels in the given type: a view of the source when it has that type, else a converted copy.
VYK_API std::unique_ptr<const PixelData> PixelDataViewAs(const PixelData& source, SampleType type);
VYK_API std::unique_ptr<const PixelData> PixelDataViewAs(const VYKImage& source, SampleType type);

/// The same as an image, which shares the source's pixels when it has that type.
VYK_API std::unique_ptr<const VYKImage> VYKImageViewAs(const VYKImage& image, SampleType type);

}  // namespace Vyk
