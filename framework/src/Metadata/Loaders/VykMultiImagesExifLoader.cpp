/*
 * Loads the metadata for a list of images from the first image it names. The list is a Lua text,
 * whose entries become full paths; the format of the first one selects a loader. Both load methods
 * hand their arguments on to that loader, with a stream of the image in place of the list's. An
 * empty list, a format without a loader or an image that can't be opened gives false.
 */
#include <Vyk/Foundation/Text/TextEncoding.h>
#include <Vyk/Foundation/Values/ValueArray.h>
#include <Vyk/ImageIO/FormatDetection.h>
#include <Vyk/Metadata/Loaders/VykMultiImagesExifLoader.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Foundation/Log/FileLog.h"
#include "Foundation/Lua/LuaText.h"
#include "Metadata/Loaders/ContainerText.h"

namespace
{

/// Runs load(loader, file) for the first image of the list.
template <class Load>
bool WithFirstImage(VYKStream& stream, const Load& load)
{
    const std::vector<std::string> paths = VYKExifLoader_VykMultiImages::GetImagesFullPath(stream);
    // GetImagesFullPath has logged the reason by then, so no message is added here.
    if (paths.empty()) return false;
    const Vyk::FileLogScope log(paths.front());
    const std::wstring path = Vyk::FromFileSystem(paths.front());
    const VYKImageFormats format = VYKImage_GetFileFormat(path);
    // Without this check a list that names itself would be loaded through itself again and again.
    if (format == VYK_FORMAT_VYKMULTIIMAGES)
        return Vyk::FailFmt("{}: The list names another list.", "VYKExifLoader_VykMultiImages::LoadExif");
    const auto exifFormat = VYKImageFormatsToVYKExifFormats(format);
    const auto loader = exifFormat ? GetVYKExifLoaderInstance(*exifFormat) : nullptr;
    VYKStreamFile image(path, VYKStreamFile::kRead);
    // Tested from left to right: the loader is dereferenced only when there is one, and called
    // only with a stream that is open.
    return loader && image.IsReady() && load(*loader, image);
}

}  // namespace

std::vector<std::string> VYKExifLoader_VykMultiImages::GetImagesFullPath(VYKStream& stream)
{
    constexpr const char* kFunction = "VYKExifLoader_VykMultiImages::GetImagesFullPath";
    const std::string text = ReadContainerText(stream);
    if (text.empty())
    {
        Vyk::LogErrorFmt("{}::{} : Invalid input stream", kFunction, __LINE__);
        return {};
    }
    std::vector<std::string> paths;
    const Vyk::Value images = Vyk::ReadLuaGlobal(text, "images");
    // Entries that are no strings are passed over: {"a.tif", 5, "b.tif"} gives two paths. Their
    // order must be kept, because the loading uses the first.
    if (images.Type() == Vyk::ValueType::ValueArray)
        for (const Vyk::Value& image : images.AsValueArray())
            if (image.Type() == Vyk::ValueType::String)
                paths.push_back(GetPathFromContainer(stream, image.AsString()));
    // Reached as well when the text has no array of that name. Callers take the empty result as
    // the failure.
    if (paths.empty()) Vyk::LogErrorFmt("{}::{} : Failed to find image path", kFunction, __LINE__);
    return paths;
}

bool VYKExifLoader_VykMultiImages::LoadExif(VYKExif& exif, VYKStream& stream, LoadMakernote loadMakernote,
                                            const std::vector<VYKPropertyID>* filters, const Testable* cancel)
{
    // Capturing by reference is enough, as WithFirstImage calls the lambda before it returns and
    // doesn't keep it.
    return WithFirstImage(stream, [&](VYKExifLoader& loader, VYKStream& image) {
        return loader.LoadExif(exif, image, loadMakernote, filters, cancel);
    });
}

bool VYKExifLoader_VykMultiImages::LoadBasicExif(VYKExif& exif, VYKStream& stream,
                                                 LoadMakernote loadMakernote, BodyType& body,
                                                 const std::vector<VYKPropertyID>* filters,
                                                 const Testable* cancel, bool& hasMakerNote)
{
    // The image's loader is what fills body and hasMakerNote. When the list fails before that,
    // they keep the values the caller gave them.
    return WithFirstImage(stream, [&](VYKExifLoader& loader, VYKStream& image) {
        return loader.LoadBasicExif(exif, image, loadMakernote, body, filters, cancel, hasMakerNote);
    });
}
