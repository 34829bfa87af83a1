/*
 * Maps a drone body to what its files leave out, by means of a table that is built at compile
 * time. The Lens helpers and short constants keep each row compact. FindDjiParameters searches the
 * rows from the top and hands out a pointer into the table, so nothing is allocated or changed at
 * run time.
 */
#include "Metadata/MakerNotes/DjiParameters.h"

#include <Vyk/Metadata/Query/BodyTypes.h>

#include <algorithm>
#include <iterator>

namespace
{

using Rational = Vyk::Rational_T<unsigned int>;

struct Row
{
    BodyType body;
    DJIParserParameters parameters;
};

// Takes f-numbers in hundredths, so 280 and 380 become 280/100 and 380/100, that is f/2.8 and
// f/3.8.
constexpr LensInfo Lens(Rational shortest, Rational longest, unsigned int fNumber,
                        unsigned int fNumberAtLongest)
{
    return {shortest, longest, Rational(fNumber, 100), Rational(fNumberAtLongest, 100)};
}

// A lens that does not zoom has equal ends: Lens({355, 100}, 280) gives 3.55 mm and f/2.8 twice.
constexpr LensInfo Lens(Rational focalLength, unsigned int fNumber)
{
    return Lens(focalLength, focalLength, fNumber, fNumber);
}

constexpr std::uint32_t kExtra = DJIParserParameters::HasExtraDJILensInfo;
constexpr std::uint32_t kRecent = DJIParserParameters::HasDJIByteOrder | DJIParserParameters::HasDJIHeader;
constexpr std::uint32_t kExposure = DJIParserParameters::ShouldFixExposure;
constexpr std::uint32_t kZoom = DJIParserParameters::HasCommonTagsFocus;
constexpr std::uint32_t kLensId = DJIParserParameters::HasDJILensId;
constexpr std::uint32_t kFNumber = DJIParserParameters::SetFNumberMax;
constexpr std::uint32_t kAperture = DJIParserParameters::SetAperture;
constexpr std::uint32_t kNoCrop = DJIParserParameters::HasNoCrop;

constexpr Rational k24mm(240, 10);
constexpr Rational k70mm(7000, 100);
constexpr std::array kCrop3{3, 3, 3, 3};
constexpr std::array kCrop8{8, 8, 8, 8};
// The order is top, left, bottom, right, so the 104 belongs to the right side.
constexpr std::array kCropMavic3E{8, 8, 8, 104};

// The values are positional and follow the members of DJIParserParameters. A row with a crop but
// no focal length for the framework needs the empty braces between them to keep the crop in its
// place.
constexpr Row kRows[] = {
    {DJIPhantom4, {Lens({355, 100}, 280), 20, 300, kExtra | kExposure | kFNumber | kAperture}},
    {DJIPhantom4Pro, {Lens({880, 100}, 280), 24, 300, kExtra}},
    {DJIMavicPro, {Lens({473, 100}, 280), 24, 300, kExtra | kExposure | kFNumber | kAperture}},
    {DJIMavic2Pro, {Lens({280, 10}, 280), 28, 0, kRecent}},
    {DJIMavic2Zoom, {Lens(k24mm, {480, 10}, 280, 380), 24, 0, kRecent | kExposure}},
    {DJIMavicAir, {Lens(k24mm, 280), 24, 0, kRecent | kExposure | kFNumber, Rational(450, 100)}},
    {DJIMavicAir2, {Lens(k24mm, 280), 24, 0, kRecent | kExposure}},
    {DJIAir2S, {Lens({220, 10}, 280), 22, 0, kRecent | kExposure}},
    {DJIMini2, {Lens(k24mm, 280), 24, 0, kRecent | kExposure | kNoCrop}},
    {DJIMavic3, {Lens({1229, 100}, {2985, 100}, 280, 440), 12, 0, kRecent | kExposure | kZoom}},
    {DJIMini3Pro, {Lens(k24mm, 170), 24, 0, kRecent | kZoom | kLensId, Rational(2400, 100), kCrop3}},
    {DJIMavic3E, {Lens({1229, 100}, {2985, 100}, 280, 440), 12, 0, kRecent | kZoom, {}, kCropMavic3E}},
    {DJIMini3, {Lens(k24mm, 170), 24, 0, kRecent | kZoom, {}, kCrop8}},
    {DJIMavic3ProFC4370, {Lens({16600, 100}, 340), 12, 0, kRecent | kExposure | kZoom}},
    {DJIMavic3ProFC4382, {Lens(k70mm, 280), 12, 0, kRecent | kExposure | kZoom}},
    {DJIAir3FC8282, {Lens(k70mm, 280), 12, 0, kRecent | kExposure | kZoom}},
    {DJIAir3FC8284, {Lens(k70mm, 280), 12, 0, kRecent | kExposure | kZoom}},
    {DJIMini2SE, {Lens(k24mm, 280), 24, 0, kRecent | kExposure | kZoom | kNoCrop}},
    {DJIMini4Pro, {Lens(k24mm, 170), 24, 0, kRecent | kZoom | kLensId, Rational(2400, 100), kCrop3}},
};

}  // namespace

// The pointer stays valid for the whole run and must not be freed. A body without a row gives
// null.
const DJIParserParameters* FindDjiParameters(BodyType body)
{
    const Row* row = std::ranges::find(kRows, body, &Row::body);
    return row == std::end(kRows) ? nullptr : &row->parameters;
}
