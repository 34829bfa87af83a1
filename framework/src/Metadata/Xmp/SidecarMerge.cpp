#include "Metadata/Xmp/SidecarMerge.h"

#include <Vyk/Foundation/Files/FileSystem.h>
#include <Vyk/Foundation/Files/PathStrings.h>
#include <Vyk/Foundation/Text/TextEncoding.h>
#include <Vyk/Foundation/Text/TextTools.h>
#include <Vyk/Metadata/Loaders/ExifLoader.h>
#include <Vyk/Metadata/Model/FileFormats.h>
#include <Vyk/Metadata/Xmp/SidecarPaths.h>
#include <Vyk/Metadata/Xmp/XmpMeta.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"

#include <algorithm>

using Vyk::FileFormat;

namespace
{

FileFormat FormatOfExtension(const std::wstring& extension)
{
    const VYKImageFormats format = VYKImage_GetFileFormatFromExtensionOnly(extension);
    return format == VYK_FORMAT_UNKNOWN ? FileFormat::Unknown : Vyk::FileFormatFromVYKImageFormat(format);
}

bool HoldsItsXmp(FileFormat format)
{
    return format == FileFormat::Jpeg || format == FileFormat::Tiff || format == FileFormat::Dng ||
           format == FileFormat::OtherDng;
}

bool IsCameraRaw(FileFormat format)
{
    return (format >= FileFormat::Cr2 && format <= FileFormat::Srw) || format == FileFormat::Rwl ||
           format == FileFormat::ThreeFr;
}

bool HasRawBeside(const std::string& imagePath)
{
    const std::wstring directory = Vyk::FromFileSystem(Vyk::GetFileDirectory(imagePath));
    const std::wstring stem = Vyk::FromFileSystem(Vyk::GetFileName(imagePath));
    std::vector<std::wstring> names;
    Vyk::ListFilesInDirectory(directory.empty() ? L"." : directory, names);
    return std::ranges::any_of(names, [&](const std::wstring& name) {
        return Vyk::GetFileName(name) == stem && IsCameraRaw(FormatOfExtension(Vyk::GetFileExtension(name)));
    });
}

bool Merge(const Vyk::XmpMeta& sidecar, VYKExif& exif)
{
    Vyk::XmpMeta packet;
    packet.LoadFromExif(&exif, nullptr);
    if (packet.MergeFromJPEG(sidecar) &&
        packet.SaveToExifWithOptionalPadding(Vyk::XmpMeta::NeedXmpPadding::No, exif))
        return true;
    return Vyk::FailFmt("{}: failed saving XMP to exif", "VYKExif_LoadXmpSidecarData");
}

}  // namespace

bool IsSidecarApplicable(const std::string& imagePath, const std::string& sidecarPath,
                         const Vyk::XmpMeta& sidecar, EditableFormat editable)
{
    const std::string extension = Vyk::GetFileExtension(imagePath);
    if (Vyk::GetFileName(sidecarPath) == Vyk::GetFileName(imagePath) + '.' + extension) return true;

    Vyk::Value owner;
    if (sidecar.GetProperty(Vyk::XmpNamespace::kPhotoshop, "SidecarForExtension", Vyk::ValueType::String,
                            owner))
        return Vyk::CompareStringNoCase(owner.AsCStr(), extension) == 0;
    return editable == EditableFormat::No || !HasRawBeside(imagePath);
}

std::optional<std::string> LoadSidecarOfImage(const std::string& imagePath, const std::string& message,
                                              Vyk::XmpMeta& sidecar)
{
    const FileFormat format = FormatOfExtension(Vyk::FromFileSystem(Vyk::GetFileExtension(imagePath)));
    const EditableFormat editable = HoldsItsXmp(format) ? EditableFormat::Yes : EditableFormat::No;
    for (const std::string& path : Vyk::XmpHelpers::ListSideCarsForImagePath(imagePath))
        if (sidecar.LoadFromXMPFile(path, nullptr).code != Vyk::XmpMeta::LoadStatusCode::Success)
            Vyk::LogErrorFmt("{} {}", message, path);
        else if (IsSidecarApplicable(imagePath, path, sidecar, editable))
            return path;
    return {};
}

bool VYKExif_LoadXmpSidecarData(VYKExif& exif, const std::string& imagePath)
{
    Vyk::XmpMeta sidecar;
    return LoadSidecarOfImage(imagePath, VYK_FUNCTION + ": failed loading XMP side car file", sidecar) &&
           Merge(sidecar, exif);
}
