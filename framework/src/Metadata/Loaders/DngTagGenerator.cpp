/*
 * Derives the private tags of a DNG image from its standard tags. SetRawTags drives the work: it
 * settles the image size, insists on a raw directory, finds the raw type and then runs the steps
 * in turn, stopping at the first failure. The steps read and write the same exif_, so scales or
 * black levels already there can decide whether those of the DNG tags are used. Several steps
 * dereference the raw directory without a test of their own and must stay behind that check. A
 * step also returns true when it has nothing to do.
 */
#include "Metadata/Loaders/DngTagGenerator.h"

#include <Vyk/Cameras/Dng/BodyDngParameters.h>
#include <Vyk/Foundation/Geometry/Rect.h>
#include <Vyk/Foundation/Values/ByteArray.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Foundation/Values/ValueArray.h>
#include <Vyk/Metadata/DNG/DngBlackLevels.h>
#include <Vyk/Metadata/DNG/DngGeometry.h>
#include <Vyk/Metadata/DNG/DngImageKind.h>
#include <Vyk/Metadata/MakerNotes/MakerNote.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Query/CfaLayouts.h>
#include <Vyk/Metadata/Query/PrivateTags.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/DNG/DngSampleGains.h"
#include "Metadata/DNG/DngXmpSettings.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Loaders/TiffExifLoader.h"
#include "Metadata/MakerNotes/CurrentMakerNoteParsers.h"

#include <algorithm>
#include <vector>

namespace
{

/// Logs when the step failed.
bool Check(bool isDone, const char* function, const char* text)
{
    if (!isDone) Vyk::LogErrorFmt("VYKExifPrivateTagGenerator_DNG::{}: {}", function, text);
    return isDone;
}

/// The 2 x 2 colours that the pattern of the file repeats, which may be larger.
std::optional<std::array<signed char, 4>> ReadBayerCell(const VYKExif& exif, const VYKPropertyID& directory)
{
    const VYKPropertyID tag = directory + TagNumber::kCfaPattern;
    std::array<std::uint16_t, 2> size{};
    if (!exif.GetTagValueAs(directory + TagNumber::kCfaRepeatPatternDim, size)) return std::nullopt;
    const auto [rows, columns] = size;
    // Sized by the count of values, as the conversion below fills exactly this range; bytes of
    // undefined type replace the vector instead.
    std::vector<signed char> sites(exif.GetTagValuesCount(tag));
    if (exif.GetTagType(tag) == kPropertyTypeUndefined)
        sites = exif.GetRawTagValue(tag);
    else if (!exif.GetTagValueAs(tag, sites.data(), sites.data() + sites.size()))
        return std::nullopt;
    // Has to come before the indexing below: with at least 2 rows and 2 columns and a matching
    // count, sites[columns + 1] exists.
    if (rows == 0 || columns == 0 || rows % 2 != 0 || columns % 2 != 0 ||
        sites.size() != std::size_t{rows} * columns)
        return std::nullopt;
    const std::array cell{sites[0], sites[1], sites[columns], sites[columns + 1]};
    // Each site must equal the cell site of the same row and column parity. With 4 columns, site 6
    // is row 1, column 2, so it is compared with cell[1 * 2 + 0], the lower left colour.
    for (std::size_t i = 0; i < sites.size(); ++i)
        if (sites[i] != cell[i / columns % 2 * 2 + i % columns % 2]) return std::nullopt;
    return cell;
}

/// The colours of the cell at the corner of the image.
std::optional<std::array<signed char, 4>> GetDNGBayerPattern(const Vyk::DngPropertyID& dng)
{
    const auto origin = Vyk::GetDNGPatternOrigin(dng);
    // Needs a raw directory, which SetRawTags has checked by then.
    auto cell = ReadBayerCell(dng.GetExif(), *dng.GetRawIFD());
    if (!origin || !cell) return std::nullopt;
    auto& colours = *cell;
    // An odd origin swaps the rows, then the columns; an even one changes nothing. Cell {0, 1, 1,
    // 2} with origin (1, 1) becomes {1, 2, 0, 1} and then {2, 1, 1, 0}. Comparing with 0 also
    // catches negative odd origins, whose remainder is -1.
    if (origin->y % 2 != 0) colours = {colours[2], colours[3], colours[0], colours[1]};
    if (origin->x % 2 != 0) colours = {colours[1], colours[0], colours[3], colours[2]};
    return cell;
}

}  // namespace

bool VYKExifPrivateTagGenerator_DNG::SetMakerNoteTags(VYKExif& destination) const
{
    return VYKMakerNote_SetTags(exif_, body_, destination, panasonicTags_);
}

bool VYKExifPrivateTagGenerator_DNG::SetRawTags()
{
    const auto check = [](bool isDone, const char* text) { return Check(isDone, "SetRawTags", text); };
    // Files without clear directories have a size too.
    if (!check(SetImageSize(dng_.GetRawIFD().value_or(VYKExifLoader_LibTiff::FindMainImageDir(exif_))),
               "Failed to set the image size.") ||
        !check(dng_.GetRawIFD().has_value(), "Couldn't find raw IFD"))
        return false;
    // The type is stored before the steps below, and it decides which pattern reader runs. Linear
    // images have no pattern and skip both.
    const auto type = GetDNGFormatType();
    if (!check(type.has_value(), "Unsupported DNG format type.") ||
        !check(SetRawFormatType(exif_, *type), "Failed to set raw format type.") ||
        !check(UpdateCropMargin(), "Failed to update crop margin"))
        return false;
    if (*type == kRawDNGBayer && !check(SetRawTagsBayer(), "Failed to set bayer raw tags.")) return false;
    if (*type == kRawDNGXtrans && !check(SetRawTagsXtrans(), "Failed to set xtrans raw tags.")) return false;
    return check(SetDngOpcodeListTag(exif_, dng_), "Failed to set DNG_OpcodeList tag") &&
           check(SetDNGWhiteBalanceScales(), "Failed to set DNG WB scales.") &&
           check(SetDNGBlackLevels(), "Failed to set DNG black levels.") &&
           check(SetFujiDynamicRange(), "Failed to set the dynamic range.") &&
           check(SetExtraRawTags(), "Failed to set additional raw tags.");
}

std::optional<RawType> VYKExifPrivateTagGenerator_DNG::GetDNGFormatType() const
{
    constexpr int kXtransSites = 36;
    const auto kind =
        exif_.GetTagValueIfPresent<int>(*dng_.GetRawIFD() + TagNumber::kPhotometricInterpretation);
    // A missing tag leaves the optional empty, which equals neither kind, so it ends in the
    // failure below.
    if (kind == Photometric::kLinearRaw) return kLinearDNG;
    std::array<std::uint16_t, 2> cell{};
    if (!Check(kind == Photometric::kMosaic, __func__, "Unexpected photometric interpretation.") ||
        !Check(exif_.GetTagValueAs(*dng_.GetRawIFD() + TagNumber::kCfaRepeatPatternDim, cell), __func__,
               "Failed to read RepeatPatternDim tag."))
        return std::nullopt;
    // 6 x 6 gives 36 and X-Trans; a 2 x 2 or 4 x 4 pattern counts as Bayer here, and ReadBayerCell
    // later rejects one that doesn't repeat a 2 x 2 cell.
    return cell[0] * cell[1] == kXtransSites ? kRawDNGXtrans : kRawDNGBayer;
}

bool VYKExifPrivateTagGenerator_DNG::UpdateCropMargin()
{
    // The margins are left alone for this body, for converter files that need a custom crop or
    // have no DNG crop, and for CFA images from elsewhere.
    if (body_ == SamsungNX500) return true;
    Vyk::Rect crop;
    if (IsImageFromDngConverter(dng_))
    {
        if (GetCurrentMakerNoteParsers().IsCustomDNGCropNeeded(exif_) || !Vyk::GetDNGCrop(dng_, crop))
            return true;
    }
    else if (Vyk::IsCFADngImage(dng_))
        return true;
    // The crop was read for converter files only; other images that get here pass the rectangle as
    // it was constructed.
    return SetDngCropMarginsToPrivateTag(crop, exif_, exif_);
}

bool VYKExifPrivateTagGenerator_DNG::SetPrecision()
{
    unsigned int bits = 0;
    // An unknown precision is a failure, so the tag isn't written from the initial 0.
    return Vyk::GetDNGNativePrecision(dng_, body_, bits) && exif_.SetTagValue(Tags::kVykPrecision, bits);
}

bool VYKExifPrivateTagGenerator_DNG::SetRawTagsBayer()
{
    const auto colours = GetDNGBayerPattern(dng_);
    return Check(colours.has_value(), __func__, "Failed to read Bayer pattern.") &&
           SetBayerInfoByGrid(exif_, BayerGridFromCfaBytes(*colours)) && SetPrecision();
}

bool VYKExifPrivateTagGenerator_DNG::SetRawTagsXtrans()
{
    std::array<std::uint8_t, 36> pattern{};
    const auto origin = Vyk::GetDNGPatternOrigin(dng_);
    if (!Check(origin && exif_.GetTagValueAs(*dng_.GetRawIFD() + TagNumber::kCfaPattern, pattern), __func__,
               "Failed to get xtrans pattern."))
        return false;
    // The shift must precede the reversal: reversing 36 sites turns site i into site 35 - i, which
    // flips both axes and so the direction of any later shift.
    pattern = Vyk::ShiftXtransPattern(pattern, {-origin->x, -origin->y});
    // The cameras begin with the last site.
    std::ranges::reverse(pattern);
    return exif_.SetTagValue(Tags::kVykXtransPattern, Vyk::ByteArray(pattern.data(), pattern.size())) &&
           SetPrecision();
}

bool VYKExifPrivateTagGenerator_DNG::SetDNGWhiteBalanceScales()
{
    // The scales of the maker note don't suit samples that were scaled already.
    const bool isKept = body_ != UncalibratedDNG && IsImageFromDngConverter(dng_) &&
                        exif_.HasTag(Tags::kVykWhiteBalanceScales) &&
                        Vyk::ReadSampleGains(exif_) == Vector3<float>(1, 1, 1);
    // Existing scales stay only if all the conditions hold. Without a white balance from the
    // constructor there is nothing to replace them with, and that is no failure.
    if (isKept || !whiteBalance_) return true;
    Vyk::ValueArray scales;
    for (const auto& scale : *whiteBalance_)
        scales.Append(scale);
    return exif_.SetTagValue(Tags::kVykWhiteBalanceScales, scales);
}

bool VYKExifPrivateTagGenerator_DNG::SetDNGBlackLevels()
{
    const bool hasLevels = exif_.HasTag(Tags::kVykXtransBlackLevels) || exif_.HasTag(Tags::kVykBlackLevels);
    // Existing levels of either kind win, except for linear images and uncalibrated bodies, whose
    // levels are read from the DNG tags.
    if (hasLevels && !Vyk::IsLinearDngImage(dng_) && body_ != UncalibratedDNG) return true;
    // Generic, because the two readers may return different types. Missing levels are only logged
    // and count as success, whereas a failed write makes SetRawTags fail.
    const auto save = [&](const auto& levels) {
        if (levels) return levels->SaveToPrivateTag(exif_);
        Vyk::LogWarningFmt("{}::{} : Failed to read DNG BlackLevels.",
                           "VYKExifPrivateTagGenerator_DNG::SetDNGBlackLevels", __LINE__);
        return true;
    };
    return Vyk::IsCFADngXtransImage(dng_) ? save(Vyk::GetDNGXtransBlackLevel(dng_))
                                          : save(Vyk::GetDNGBlackLevel(dng_));
}

/// What the camera underexposed by went with its maker note, but in files saved here the exposure includes
/// it.
bool VYKExifPrivateTagGenerator_DNG::SetFujiDynamicRange()
{
    // A range that is already set is kept, and only linear images with an Adobe white level are
    // examined.
    if (!IsBodyOfMaker(body_, MakerType::Fuji) || exif_.HasTag(Tags::kVykFujiDynamicRange) ||
        !Vyk::IsLinearDngImage(dng_) || !Vyk::ReadAdobeWhiteLevel(exif_))
        return true;
    const auto exposure = exif_.GetTagValueIfPresent<double>(Tags::kDngBaselineExposure).value_or(0);
    // The surplus over the usual exposure of the body is the part that stands for the dynamic
    // range.
    const double stops = exposure - Vyk::GetDNGParamsForBody(body_).GetBaselineExposure(exif_);
    // Rounds to whole stops: a surplus of 0.9 gives 200, 2.1 gives 400, and 0.3 or 2.6 sets
    // nothing. The negated form also turns away a NaN, for which both comparisons are false.
    if (!(stops > 0.5 && stops < 2.5)) return true;
    return exif_.SetTagValue(Tags::kVykFujiDynamicRange, stops < 1.5 ? 200U : 400U);
}
