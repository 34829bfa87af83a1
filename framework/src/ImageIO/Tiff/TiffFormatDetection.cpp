/*
 * Sorts files with a TIFF header into camera raw formats and plain TIFF. DetectTiffFormat loads
 * the Exif tags once and puts them through a chain of tests in which the first match wins, so
 * their order matters; plain TIFF is what is left at the end. Some tests need more than these tags
 * and go back to the stream or parse the maker note. No function here puts the stream back to
 * where it stood.
 */
#include "ImageIO/Tiff/TiffFormatDetection.h"

#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/DNG/DngImageKind.h>
#include <Vyk/Metadata/DNG/DngPropertyId.h>
#include <Vyk/Metadata/Loaders/ExifLoader.h>
#include <Vyk/Metadata/MakerNotes/MakerNote.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Query/ImageIfd.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Loaders/TifRawExifLoader.h"

#include <array>
#include <string_view>

using namespace std::string_view_literals;

namespace
{

// Rewinds first, so the caller's position in the stream doesn't matter. Maker notes are left out,
// which is why DetectNikonFormat parses them itself.
bool Load(VYKStream& stream, VYKExifFormats format, VYKExif& exif)
{
    const auto loader = GetVYKExifLoaderInstance(format);
    return loader && stream.Seek(0, VYKStream::kFromStart) &&
           loader->LoadExif(exif, stream, LoadMakernote::No, nullptr, nullptr);
}

/// Also the files of a camera that forgets to say so.
bool IsDng(const VYKExif& exif, const Vyk::DngPropertyID& dng, BodyType body)
{
    // Without the tag the colours count as a mosaic, so a LeicaM file that lacks it passes as DNG
    // too.
    const int colors =
        exif.GetTagValueIfPresent<int>(Tags::kPhotometricInterpretation).value_or(Photometric::kMosaic);
    return IsDngImage(dng) ||
           (body == LeicaM && (colors == Photometric::kMosaic || colors == Photometric::kLinearRaw));
}

VYKImageFormats DetectDngFormat(const VYKExif& exif, const Vyk::DngPropertyID& dng, BodyType body)
{
    // Support is asked first: a mosaic that is not supported becomes VYK_FORMAT_OTHER_DNG, not
    // VYK_FORMAT_DNG.
    if (!IsDNGDataFormatSupported(dng, body)) return VYK_FORMAT_OTHER_DNG;
    if (IsCFADngImage(dng)) return IsRavlenDngImage(exif, body) ? VYK_FORMAT_VYKDNG : VYK_FORMAT_DNG;
    return IsLinearDngImage(dng) ? VYK_FORMAT_DNG : VYK_FORMAT_OTHER_DNG;
}

/// A TIFF file with two images looks the same, but for the JPEG data where the camera puts its mosaic.
bool IsCanonTiffRaw(const VYKExif& exif, BodyType body, VYKStream& stream)
{
    std::array<int, 3> bits{};
    if (body != Canon1Ds || exif.HasTag({2}) || !exif.GetTagValueAs(Tags::kThumbnailBitsPerSample, bits) ||
        bits != std::array{16, 16, 16})
        return false;
    const TifRawCamera* const camera = FindTifRawCamera(exif);
    std::array<char, 2> start{};
    // Two bytes other than FF D8, read at the camera's position, rule the raw format out. With an
    // unknown camera or a failing read the answer stays true.
    return !camera || !stream.Seek(camera->position, VYKStream::kFromStart) ||
           !stream.ReadExactly(start.data(), start.size()) || start == std::array{'\xFF', '\xD8'};
}

/// The maker note tells what the camera was asked to write.
VYKImageFormats DetectNikonFormat(VYKExif& exif, BodyType body)
{
    VYKPropertyID directory;
    std::string quality;
    // The order counts: the quality is looked up after the maker note was parsed into exif, and an
    // image that is no mosaic skips the parse.
    const bool isRaw = GetMainImageIFD(exif, directory) &&
                       exif.GetTagValueIfPresent<int>(directory + TagNumber::kPhotometricInterpretation) ==
                           Photometric::kMosaic &&
                       VYKMakerNote_ParseBuffer(exif, body, nullptr, nullptr, nullptr) &&
                       exif.GetTagValueAs(Tags::Nikon::kQuality, &quality);
    if (isRaw && quality.starts_with("RAW")) return VYK_FORMAT_NEF;
    return isRaw && quality.starts_with("NRW") ? VYK_FORMAT_NRW : VYK_FORMAT_TIFF;
}

}  // namespace

VYKImageFormats DetectTiffFormat(VYKStream& stream)
{
    VYKExifLocal exif;
    if (!Load(stream, VYK_EXIF_FORMAT_TIFF, exif)) return VYK_FORMAT_UNKNOWN;
    const BodyType body = GetBodyType(&exif);
    const Vyk::DngPropertyID dng(exif);
    if (IsBodyOfMaker(body, MakerType::Hasselblad) && exif.HasTag(Vyk::kAsShotNeutralID) && !IsDngImage(dng))
        return VYK_FORMAT_3FR;
    // Has to come before the tests by maker: a DNG file whose make starts with NIKON would end up
    // in DetectNikonFormat.
    if (IsDng(exif, dng, body)) return DetectDngFormat(exif, dng, body);

    constexpr int kPentaxCompression = 65535;
    if (exif.GetTagValueIfPresent<int>(Tags::kCompression) == kPentaxCompression) return VYK_FORMAT_PEF;
    // DNG files have left the chain by now, so the private DNG tag doesn't mean DNG here.
    if (exif.HasTag(Tags::kSubIfds) && exif.HasTag(Vyk::kDNGPrivateDataID)) return VYK_FORMAT_ARW;
    if (IsCanonTiffRaw(exif, body, stream)) return VYK_FORMAT_TIFF_RAW;
    if (exif.GetTagValue(Tags::kMake).AsString().starts_with("NIKON")) return DetectNikonFormat(exif, body);
    return IsSrwImage(body, exif) ? VYK_FORMAT_SRW : VYK_FORMAT_TIFF;
}

const char* DescribeUnknownFormat(const std::wstring& path, const char* usual)
{
    VYKStreamFile stream(path, VYKStreamFile::kRead);
    std::array<char, 4> start{};
    std::uint64_t count = 0;
    const bool isRead = stream.IsReady() && stream.Read(start.data(), start.size(), count);
    const std::string_view text(start.data(), isRead ? count : 0);
    // BigTIFF has the version 43, which is '+': 2B 00 after II, 00 2B after MM. The sv suffix
    // keeps the zero byte in the literals. A file of fewer than four bytes gives a shorter text
    // and matches neither.
    const bool isBigTiff = text == "II+\0"sv || text == "MM\0+"sv;
    return isBigTiff ? "BigTIFF files are not supported" : usual;
}

VYKImageFormats DetectRw2Format(VYKStream& stream)
{
    VYKExifLocal exif;
    // A file that cannot be loaded counts as not Leica and gets VYK_FORMAT_RW2.
    const bool isLeica =
        Load(stream, VYK_EXIF_FORMAT_RW2, exif) && IsBodyOfMaker(GetBodyType(&exif), MakerType::Leica);
    return isLeica ? VYK_FORMAT_RWL : VYK_FORMAT_RW2;
}
