/*
 * Loads raw data that a Lua text describes. ParseTiffAndDeduceBody keeps the described images in
 * infos_, writes the listed EXIF tags to the store and finds the body from them.
 * CreateVYKExifPrivateTagGenerator gives the generator its own copy of infos_, so it must come
 * after the parsing. The generator then writes the description of the main image into the store
 * and makes a further store for each additional image.
 */
#include "Metadata/Loaders/VykBayerExifLoader.h"

#include <Vyk/Foundation/Values/ValueArray.h>
#include <Vyk/Metadata/Query/PrivateTags.h>
#include <Vyk/Metadata/Query/VykBayerSideData.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Lua/LuaText.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Loaders/ContainerText.h"

namespace
{

constexpr const char* kPathKey = "path";

/// Empty for a record without a path.
std::optional<VykBayerInfos::Image> ReadImage(const VYKStream& stream, const Vyk::Value& record)
{
    if (record.Type() != Vyk::ValueType::Dictionary) return std::nullopt;
    Vyk::Dictionary parameters = record.AsDictionary();
    const std::string path = parameters.GetValueForKey(kPathKey).AsCStr();
    if (path.empty()) return std::nullopt;
    // The path goes into a field of its own, so the dictionary keeps only the parameters, which
    // are later written as side data.
    parameters.RemoveValueForKey(kPathKey);
    return VykBayerInfos::Image{GetPathFromContainer(stream, path), parameters};
}

}  // namespace

unsigned int VykBayerInfos::Image::GetPrecision() const
{
    constexpr unsigned int kScaled = 15;
    // An image that doesn't give its bitsPerSample counts as 15 bits.
    return parameters.GetValueForKey("bitsPerSample", kScaled).AsUnsignedInt();
}

bool VYKExifPrivateTagGenerator_VykBayer::GeneratePrivateTags()
{
    const auto describe = [&](VYKExif& exif, const VykBayerInfos::Image& image) {
        return VykBayerSideData(image.parameters, infos_.folder).WriteTo(exif);
    };
    // The description need not tell everything.
    VYKExifPrivateTagGenerator::GeneratePrivateTags();
    // Written after the general tags, so that the description has the last word where both set the
    // same tag.
    if (!describe(exif_, infos_.image)) return false;
    // Without this a second call would append its stores to those of the first.
    additionalExifs_.clear();
    for (const VykBayerInfos::Image& image : infos_.additionalImages)
    {
        const auto exif = std::make_shared<VYKExifLocal>();
        // The copy is taken once the main store is complete, then the image's own description is
        // laid over it. The precision is set apart because GetPrecision of the generator knows
        // only the main image. A failure here fails the whole call but leaves the stores made so
        // far in the list.
        if (!VYKExif_Copy(&exif_, exif.get(), true) || !describe(*exif, image) ||
            !exif->SetTagValue(Tags::kVykPrecision, image.GetPrecision()))
            return false;
        additionalExifs_.push_back(exif);
    }
    return true;
}

RawType VYKExifPrivateTagGenerator_VykBayer::GetFormatRawType() const
{
    // One description format serves both kinds of mosaic, so the type depends on the tags in the
    // store: a layout tag means X-Trans, its absence a Bayer mosaic.
    return HasFujiXTransLayoutTag(exif_) ? kRawFujiXTrans : kRawVykBayer;
}

std::optional<std::uint32_t> VYKExifPrivateTagGenerator_VykBayer::GetBayerGrid() const
{
    // The description may name the grid itself.
    const auto grid = exif_.GetTagValueIfPresent<unsigned int>(Tags::kVykBayerGrid);
    // Without a named grid the layout is worked out from the colour filter array in the store.
    return grid ? grid : GetBayerGridFromCfaBuffer(exif_, true);
}

std::unique_ptr<VYKExifPrivateTagGenerator> VYKExifLoader_VykBayer::CreateVYKExifPrivateTagGenerator(
    VYKExif& exif, BodyType body, bool hasMakerNote) const
{
    return std::make_unique<VYKExifPrivateTagGenerator_VykBayer>(exif, infos_, body, hasMakerNote);
}

std::optional<VykBayerInfos> VYKExifLoader_VykBayer::ExtractImageInfos(VYKStream& stream)
{
    const Vyk::Dictionary globals =
        Vyk::ReadLuaGlobals(ReadContainerText(stream), {"image", "additionalImages", "exif"});
    const auto image = ReadImage(stream, globals.GetValueForKey("image"));
    // Only the main image is required. Additional images or EXIF tags that are absent or of the
    // wrong type leave their fields empty.
    if (!image)
        return Vyk::FailFmt<std::nullopt>("{}: The file names no image.",
                                          "VYKExifLoader_VykBayer::ExtractImageInfos");
    VykBayerInfos infos;
    infos.image = *image;
    infos.folder = VYKStreamFile::GetFolderPath(stream);
    const Vyk::Value additionalImages = globals.GetValueForKey("additionalImages");
    // Records without a path are skipped, so of three records with a bad second one two images
    // remain, and the third moves to index 1.
    if (additionalImages.Type() == Vyk::ValueType::ValueArray)
        for (const Vyk::Value& record : additionalImages.AsValueArray())
            if (const auto additional = ReadImage(stream, record))
                infos.additionalImages.push_back(*additional);
    const Vyk::Value exif = globals.GetValueForKey("exif");
    if (exif.Type() == Vyk::ValueType::Dictionary) infos.exif = exif.AsDictionary();
    return infos;
}

bool VYKExifLoader_VykBayer::ParseTiffAndDeduceBody(VYKStream& stream, VYKExif& exif, BodyType& body,
                                                    const std::vector<VYKPropertyID>*)
{
    const auto infos = ExtractImageInfos(stream);
    if (!infos) return false;
    infos_ = *infos;
    // Sorted order makes the tags go in the same way at each load. A key that is no tag path, or a
    // value the store refuses, costs that one tag and a warning; the load goes on.
    infos_.exif.Apply(Vyk::Dictionary::TraversalOrder::Sorted,
                      [&](const std::string& key, const Vyk::Value& value) {
                          VYKPropertyID path;
                          if (!path.FromString(key) || !exif.SetTagValue(path, value))
                              Vyk::LogWarningFmt("{}: The tag {} is left out.",
                                                 "VYKExifLoader_VykBayer::ParseTiffAndDeduceBody", key);
                          return true;
                      });
    // Comes last, since the body is found from the tags just written.
    return FindBody(exif, body);
}
