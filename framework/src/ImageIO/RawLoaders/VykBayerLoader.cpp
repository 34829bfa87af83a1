/*
 * Follows a description file to the mosaics it lists, a main one and possibly additional ones. The
 * infos are extracted from the stream first, then all paths are checked together before any pixels
 * are loaded. The main mosaic goes into the caller's image; each additional one becomes a new
 * image paired by index with metadata generated from the same stream. Errors in any of these steps
 * make the whole load fail.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>
#include <Vyk/PixelProcessing/Conversion/DepthConversion.h>

#include "Foundation/Log/FrameworkLog.h"
#include "ImageIO/RawLoaders/ListedImages.h"
#include "ImageIO/RawLoaders/RawLoaders.h"
#include "Metadata/Loaders/VykBayerExifLoader.h"

namespace
{

// The recorded precision decides who scales. With 8 or 15 bits the choice of conversion is passed
// on to the loader of the listed file; with 12 bits the file is loaded unconverted and then
// converted here once, using 12 as its precision.
bool LoadMosaic(VYKImage& image, const VykBayerInfos::Image& record, ConvertTo16s convertTo16s,
                const Testable* cancel)
{
    constexpr std::uint16_t kFewestBits = 9;
    constexpr std::uint16_t kScaledBits = 15;
    const auto bits = static_cast<std::uint16_t>(record.GetPrecision());
    if (bits < kFewestBits || bits == kScaledBits)
        return Vyk::LoadListedImage(image, record.path, convertTo16s, cancel);
    // Files that tell their precision themselves must not be scaled twice.
    return Vyk::LoadListedImage(image, record.path, ConvertTo16s::No, cancel) &&
           (ConvertBufferFromAnyTo16s(image, bits) ||
            Vyk::FailFmt("{} failed to convert image to 16s, bitsPerSample {}", __func__, bits));
}

// The main image comes first, followed by the additional ones in their listed order.
std::vector<std::string> ListPaths(const VykBayerInfos& infos)
{
    std::vector<std::string> paths{infos.image.path};
    for (const VykBayerInfos::Image& record : infos.additionalImages)
        paths.push_back(record.path);
    return paths;
}

/// The metadata of each additional image; empty, with a logged error, when it cannot be made.
std::vector<std::shared_ptr<VYKExif>> MakeAdditionalExifs(VYKStream& stream, const VykBayerInfos& infos)
{
    VYKExifLocal exif;
    // Extracting the infos has already read from this stream, so it has to be rewound before the
    // metadata is loaded from it.
    if (!stream.Seek(0, VYKStream::kFromStart) ||
        !VYKExifLoader_VykBayer().LoadExif(exif, stream, LoadMakernote::Yes, nullptr, nullptr))
    {
        Vyk::LogErrorFmt("{} : Failed to load exif from {}", __func__, infos.image.path);
        return {};
    }
    VYKExifPrivateTagGenerator_VykBayer generator(exif, infos, GetBodyType(&exif), false);
    if (generator.GeneratePrivateTags()) return generator.GetAdditionalExifs();
    Vyk::LogErrorFmt("{}: private tags generation failed.", __func__);
    return {};
}

}  // namespace

bool VYKImageLoader_VykBayer::LoadImageInfos(VYKExifLoader&, VYKImageInfo& info, VYKStream& stream)
{
    const auto infos = VYKExifLoader_VykBayer::ExtractImageInfos(stream);
    // Only the main image is described; additional ones don't affect the reported size.
    return infos && Vyk::LoadListedImageInfo(info, infos->image.path);
}

bool VYKImageLoader_VykBayer::OnLoadWithAdditionalImages(VYKImage& image, VYKStream& stream, const VYKExif&,
                                                         ConvertTo16s convertTo16s, const Testable* cancel,
                                                         AdditionalImages* additionalImages)
{
    const auto infos = VYKExifLoader_VykBayer::ExtractImageInfos(stream);
    if (!infos || !Vyk::AreAcceptableListedImages(ListPaths(*infos)) ||
        !LoadMosaic(image, infos->image, convertTo16s, cancel))
        return false;
    if (infos->additionalImages.empty()) return true;
    // Checked only after the main mosaic is loaded, so image is already filled when this fails. A
    // description without additional images accepts null.
    if (!additionalImages)
        return Vyk::FailFmt("{} : vykbayer image has additional images but o_additionalVYKImages is nullptr",
                            __func__);
    const auto exifs = MakeAdditionalExifs(stream, *infos);
    // Also catches the empty list returned on failure, because at least one additional image
    // exists at this point. The loop needs equal sizes, since it uses one index for both lists.
    if (exifs.size() != infos->additionalImages.size()) return false;
    for (std::size_t i = 0; i < exifs.size(); ++i)
    {
        const auto additional = std::make_shared<VYKImageLocal>();
        if (!LoadMosaic(*additional, infos->additionalImages[i], convertTo16s, cancel) ||
            !additional->SetExifPointer(exifs[i].get(), true))
            return Vyk::FailFmt("{} : Failed to load additional image {}", __func__, i);
        // Appended only once pixels and metadata are both in place. If a later image fails, the
        // earlier ones remain in the caller's list.
        additionalImages->push_back(additional);
    }
    return true;
}
