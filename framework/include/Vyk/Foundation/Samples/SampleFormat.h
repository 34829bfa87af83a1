#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstdint>
#include <iosfwd>
#include <string>

namespace Vyk
{

/// How one sample is stored. 0 is the empty value.
enum SampleType : std::int32_t
{
    kSampleTypeUnknown = 0,
    kSampleType8u = 1,
    kSampleType16s = 2,
    kSampleType16u = 3,
    kSampleType16x = 4,  ///< unsigned, 0x8000 is full scale
    kSampleType16f = 5,
    kSampleType32s = 6,
    kSampleType32f = 7,
};

/// Which channels an image has and whether they share a plane. 0 is the empty value.
enum SampleLayout : std::int32_t
{
    kSampleLayoutUnknown = 0,
    kSampleLayoutY = 1,
    kSampleLayoutYA_Planar = 2,
    kSampleLayoutRGB_Planar = 3,
    kSampleLayoutRGBA_Planar = 4,
    kSampleLayoutRGBG_Planar = 5,
    kSampleLayoutBGRA_Planar = 6,
    kSampleLayoutCMYK_Planar = 7,
    kSampleLayoutYA_Interlaced = 8,
    kSampleLayoutRGB_Interlaced = 9,
    kSampleLayoutBGR_Interlaced = 10,
    kSampleLayoutRGBA_Interlaced = 11,
    kSampleLayoutRGBG_Interlaced = 12,
    kSampleLayoutBGRA_Interlaced = 13,
    kSampleLayoutARGB_Interlaced = 14,
    kSampleLayoutCMYK_Interlaced = 15,
};

VYK_API std::string ToString(SampleType type);
VYK_API std::string ToString(SampleLayout layout);
VYK_API std::ostream& operator<<(std::ostream& stream, SampleType type);
VYK_API std::ostream& operator<<(std::ostream& stream, SampleLayout layout);

/// 8, 16 or 32; 0 for an unknown type.
VYK_API int GetNumBitsOfSampleType(SampleType type);

/// 0 for an unknown layout.
VYK_API int GetNumPlanesOfSampleLayout(SampleLayout layout);
VYK_API int GetNumChannelsOfSampleLayout(SampleLayout layout);

/// Whether each channel has a plane of its own.
constexpr bool IsPlanarSampleLayout(SampleLayout layout)
{
    return layout >= kSampleLayoutY && layout <= kSampleLayoutCMYK_Planar;
}

/// Whether several channels share a plane.
VYK_API bool IsInterlacedSampleLayout(SampleLayout layout);

VYK_API SampleType GetDefaultSampleType(int bitsPerSample);
VYK_API SampleLayout GetDefaultSampleLayout(int channels);

/// The same channels in another arrangement; kSampleLayoutUnknown, with a logged error, where there is none.
VYK_API SampleLayout GetPlanarSampleLayout(SampleLayout layout);
VYK_API SampleLayout GetInterlacedSampleLayout(SampleLayout layout);
VYK_API SampleLayout GetSampleLayoutWithoutAlpha(SampleLayout layout);

}  // namespace Vyk
