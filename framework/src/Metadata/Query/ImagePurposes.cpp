#include <Vyk/Foundation/FeatureToggles.h>
#include <Vyk/Foundation/Text/TextEncoding.h>
#include <Vyk/ImageIO/FormatDetection.h>
#include <Vyk/Metadata/Loaders/VykMultiImagesExifLoader.h>
#include <Vyk/Metadata/Query/ImageSupport.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Foundation/Log/FileLog.h"
#include "Metadata/Model/CameraRawFormats.h"

#include <initializer_list>
#include <iterator>
#include <ostream>

namespace Vyk
{

namespace
{

using enum FileFormat;

struct Purpose
{
    const char* name;
    std::initializer_list<FileFormat> formats;
    std::initializer_list<FileFormat> testFormats = {};  ///< only while a toggle is on
    bool hasCameraRaw = false;
};

/// In the order of LoadingType.
constexpr Purpose kLoadingTypes[] = {
    {"Raw ", {Dng, VykDng}, {VykBayer, Bmp, Cfa, Thm}, true},
    {"Rgb ", {Jpeg, Tiff}, {VykMultiImages, Png}},
    {"LinearDng ", {Dng}},
    {"Watermark ", {Jpeg, Tiff, Png}},
    {"HDR32float ", {Tiff}},
};

/// In the order of ExportType.
constexpr Purpose kExportTypes[] = {{"Jpeg", {Jpeg}}, {"Tiff", {Tiff}}, {"Dng", {Dng}}};

/// In the order of ImageFormatStatus.
constexpr const char* kStatusNames[] = {
    "SupportedImage",       "UnsupportedDimensions",  "UnsupportedPhotometric", "UnsupportedYA",
    "UnsupportedPixelSize", "UnsupportedInfoFormat",  "UnsupportedExifFormat",  "UnsupportedDNG",
    "UnsupportedException", "UnsupportedBlackListed", "UnsupportedSRaw",        "UnsupportedRaw",
    "UnsupportedExtension", "InvalidSampleLayout"};

/// Null for a value that the enumeration lacks.
template <class Row, std::size_t N, class Enum>
const Row* FindRow(const Row (&table)[N], Enum value)
{
    const auto index = static_cast<std::size_t>(value);
    return index < N ? &table[index] : nullptr;
}

template <std::size_t N, class Type>
std::unordered_set<FileFormat> ListFormats(const Purpose (&purposes)[N],
                                           const std::unordered_set<Type>& types)
{
    std::unordered_set<FileFormat> formats;
    for (const Type type : types)
    {
        const Purpose* purpose = FindRow(purposes, type);
        if (!purpose) continue;
        formats.insert(purpose->formats);
        if (purpose->hasCameraRaw) formats.merge(ListCameraRawFormats());
        if (purpose->testFormats.size() > 0 &&
            FeatureToggles::IsEnabled(FeatureToggles::Key::ActivatePrivateTestingFormat))
            formats.insert(purpose->testFormats);
    }
    return formats;
}

std::unordered_set<std::string> ListExtensions(const std::unordered_set<FileFormat>& formats)
{
    std::unordered_set<std::string> extensions;
    for (const FileFormat format : formats)
        extensions.merge(ListExtensionsForFileFormat(format));
    return extensions;
}

template <class Type>
std::ostream& PrintSet(std::ostream& stream, const char* name, const std::unordered_set<Type>& types)
{
    stream << name << "={ ";
    for (const Type type : types)
        stream << type;
    return stream << " }";
}

}  // namespace

std::ostream& operator<<(std::ostream& stream, ImageFormatStatus status)
{
    const char* const* name = FindRow(kStatusNames, status);
    return name ? stream << *name : stream;
}

std::ostream& operator<<(std::ostream& stream, LoadingType type)
{
    const Purpose* purpose = FindRow(kLoadingTypes, type);
    return purpose ? stream << purpose->name : stream;
}

std::ostream& operator<<(std::ostream& stream, ExportType type)
{
    const Purpose* purpose = FindRow(kExportTypes, type);
    return purpose ? stream << purpose->name : stream;
}

std::ostream& operator<<(std::ostream& stream, const std::unordered_set<LoadingType>& types)
{
    return PrintSet(stream, "loadingTypes", types);
}

std::ostream& operator<<(std::ostream& stream, const std::unordered_set<ExportType>& types)
{
    return PrintSet(stream, "exportType", types);
}

std::unordered_set<FileFormat> ListFileFormatForLoading(const std::unordered_set<LoadingType>& loadingTypes)
{
    return ListFormats(kLoadingTypes, loadingTypes);
}

std::unordered_set<FileFormat> ListFileFormatForExport(const std::unordered_set<ExportType>& exportTypes)
{
    return ListFormats(kExportTypes, exportTypes);
}

std::unordered_set<std::string> ListExtensionsForLoading(const std::unordered_set<LoadingType>& loadingTypes)
{
    return ListExtensions(ListFileFormatForLoading(loadingTypes));
}

std::unordered_set<std::string> ListExtensionsForExport(const std::unordered_set<ExportType>& exportTypes)
{
    return ListExtensions(ListFileFormatForExport(exportTypes));
}

FileFormat GetFileFormatFromPath(const std::string& path)
{
    return FileFormatFromVYKImageFormat(VYKImage_GetFileFormatFromExtension(FromFileSystem(path)));
}

std::vector<std::string> GetImageNamesForMultiimage(const std::string& path)
{
    if (GetFileFormatFromPath(path) != VykMultiImages) return {path};
    const FileLogScope log(path);
    VYKStreamFile stream(FromFileSystem(path), VYKStreamFile::kRead);
    return VYKExifLoader_VykMultiImages::GetImagesFullPath(stream);
}

}  // namespace Vyk
