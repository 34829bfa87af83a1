/*
 * Adds to a DNG's ordinary tags what only this format holds: the default camera profile, the white
 * balance at capture and, for Leica and Panasonic bodies, the tags that Adobe's converter put in
 * the private data. The parsing step leaves white balance and Panasonic tags in members, and the
 * tag generator receives them from there, so parsing has to come before its creation. An Exif
 * block inside an embedded JPEG can stand in for a maker note that the DNG lacks.
 */
#include "Metadata/Loaders/DngExifLoader.h"

#include <Vyk/Metadata/DNG/DngColorSpec.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>
#include <Vyk/Platform/DngCameraProfile.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/DNG/DngFile.h"
#include "Metadata/Loaders/AdobePanoTags.h"
#include "Metadata/MakerNotes/MinoltaWhiteBalance.h"
#include "Metadata/MakerNotes/PrivateDataHeader.h"

#include <algorithm>
#include <cmath>

namespace
{

using Rational = Vyk::Rational_T<unsigned int>;
using WhiteBalance = VYKExifPrivateTagGenerator_DNG::WhiteBalance;

/// Minolta's cameras, and those that Sony took over, measure the white balance in another way.
bool HasMinoltaLevels(BodyType body)
{
    static constexpr BodyType kSonyBodies[] = {SonyA100, SonyA350, SonyA380, SonyA290, SonyA390};
    return IsBodyOfMaker(body, MakerType::Minolta) ||
           std::ranges::find(kSonyBodies, body) != std::end(kSonyBodies);
}

/// Files tell the raw colour of a neutral surface, or the colour of the light instead.
WhiteBalance ReadNeutral(const VYKExif& exif)
{
    std::array<Rational, 3> neutral;
    if (exif.GetTagValueAs(Vyk::kAsShotNeutralID, neutral)) return neutral;

    constexpr VYKPropertyID kAsShotWhiteXYID{0, 50729};
    std::array<float, 2> xy{};
    // Both coordinates must be positive and leave something for z = 1 - x - y. Written as a
    // negation, the test also turns away values that are not numbers.
    if (!exif.GetTagValueAs(kAsShotWhiteXYID, xy) || !(xy[0] > 0 && xy[1] > 0 && xy[0] + xy[1] < 1))
        return std::nullopt;
    const auto colors = Vyk::DNGColorSpec::Create(Vyk::DngPropertyID(exif));
    if (!colors) return std::nullopt;
    const Vyk::Vector2D_T<float> white{xy[0], xy[1]};
    // The camera's matrix depends on the light, so the temperature of the white point is found
    // first. The matrix for it then gives the raw colour of that white.
    const Vector3<float> raw = Vyk::ComputeInverseWhiteBalance(
        colors->ComputeXYZToCamera(Vyk::DNGTemperature(white).Temperature()), white);
    // Millionths keep the fraction in a rational: 0.5 becomes 500000/1000000.
    constexpr unsigned int kScale = 1000000;
    for (int i = 0; i < 3; ++i)
        neutral[i] = Rational(static_cast<unsigned int>(std::lround(raw[i] * kScale)), kScale);
    return neutral;
}

// For most bodies the neutral colour is returned as it was read. For those with Minolta levels it
// is turned into four levels first, and these are converted by the rules for the body.
WhiteBalance ReadDNGWhiteBalanceScales(const VYKExif& exif, BodyType body)
{
    const WhiteBalance found = ReadNeutral(exif);
    if (!found || !HasMinoltaLevels(body)) return found;
    const std::array<Rational, 3>& neutral = *found;

    constexpr unsigned int kScale = 256;
    std::array<Rational, 4> levels;
    for (std::size_t i = 0; i < levels.size(); ++i)
    {
        // Spreads three colours over four levels with green twice: i = 0, 1, 2, 3 picks 0, 1, 1,
        // 2.
        const Rational& colour = neutral[(i + 1) / 2];
        // A level is the inverse of the neutral colour, so a zero has none, and the whole white
        // balance is given up. A neutral of 1/2 gives 512/256, that is 2.
        if (colour.numerator == 0) return std::nullopt;
        levels[i] = Rational(colour.denominator * kScale / colour.numerator, kScale);
    }
    return MinoltaLevelsToWhiteBalanceScales(levels, body);
}

/// Null when the file has none.
std::shared_ptr<dng_camera_profile> ReadDefaultCameraProfile(VYKStream& stream)
{
    // Declared before the wrapper and so destroyed after it: the position is put back once the
    // wrapper is done with the stream, on each way out.
    const StreamOffsetAutoPopper returnHere(stream);
    Vyk::DNGHighLevelWrapper dng(stream);
    if (!dng.IsOpen()) return nullptr;
    const auto read = [](const dng_info& info, dng_stream& dngStream) {
        auto profile = std::make_shared<dng_camera_profile>();
        return info.GetDefaultProfile(dngStream, *profile) ? profile : nullptr;
    };
    // A wrapper that fails and a file without a profile both end as null.
    return dng.Execute(read).value_or(nullptr);
}

}  // namespace

std::unique_ptr<VYKExifPrivateTagGenerator> VYKExifLoader_DNG::CreateVYKExifPrivateTagGenerator(
    VYKExif& exif, BodyType body, bool hasMakerNote) const
{
    return std::make_unique<VYKExifPrivateTagGenerator_DNG>(exif, body, hasMakerNote, whiteBalance_,
                                                            panasonicTags_);
}

// True only if Adobe's block for Panasonic data was found and loaded, in which case panasonicTags_
// has a value.
bool VYKExifLoader_DNG::ReadPrivateData(const VYKExif& exif)
{
    constexpr const char* kFunction = "VYKExifLoader_DNG::ReadPrivateData";
    // Tags from an earlier call must not pass for those of this file.
    panasonicTags_.reset();
    const std::vector<signed char> bytes = exif.GetRawTagValue(Vyk::kDNGPrivateDataID);
    if (bytes.empty()) return false;
    VYKStreamBuffer stream(bytes.data(), bytes.size());
    PrivateDataHeader header;
    if (!header.Read(stream))
        return Vyk::FailFmt("{}::{}: Failed to read private data header.", kFunction, __LINE__);
    // Private data of another kind is nothing unusual, so it is not logged.
    if (!header.CheckIdentifier("Adobe", "Pano")) return false;
    panasonicTags_ = LoadAdobePanoTags(stream);
    if (!panasonicTags_) Vyk::LogErrorFmt("{}::{}: Failed to load Adobe Pano tags.", kFunction, __LINE__);
    return panasonicTags_.has_value();
}

bool VYKExifLoader_DNG::ParseSpecificFormatBinaryTags(VYKStream& stream, VYKExif& exif,
                                                      const std::vector<VYKPropertyID>*, BodyType body)
{
    exif.SetCameraProfile(ReadDefaultCameraProfile(stream));
    whiteBalance_ = ReadDNGWhiteBalanceScales(exif, body);
    if (!IsBodyOfMaker(body, MakerType::Leica) && !IsBodyOfMaker(body, MakerType::Panasonic)) return true;
    // The private data is read first, so that panasonicTags_ is filled even when there is a maker
    // note already. Past this line it surely has a value, which the next one needs.
    if (!ReadPrivateData(exif) || exif.HasTag(Vyk::kMakerNoteDirectory)) return true;
    const std::vector<std::uint8_t>& jpeg = panasonicTags_->embeddedJpeg;
    return LoadEmbeddedExifFromTag(exif, {jpeg.begin(), jpeg.end()}, body);
}
