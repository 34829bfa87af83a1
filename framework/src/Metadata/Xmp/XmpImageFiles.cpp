/*
 * Loads a packet from the EXIF data of an image file, and saves one to the sidecar beside an
 * image. Saving first decides by the file extension where the packet belongs, then finds the
 * existing sidecar or a free name, and writes a changed copy there. The packet being saved stays
 * as it is.
 */
#include <Vyk/Foundation/Files/FileSystem.h>
#include <Vyk/Foundation/Files/PathStrings.h>
#include <Vyk/Foundation/Text/TextEncoding.h>
#include <Vyk/Foundation/Threads/ProgressBlock.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/Model/FileFormats.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>
#include <Vyk/Metadata/Xmp/XmpMeta.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Metadata/Xmp/SidecarMerge.h"
#include "Metadata/Xmp/XmpInternals.h"

namespace Vyk
{

namespace
{

enum class XmpPlace
{
    Unknown,
    ImageFile,
    Sidecar,
};

// Decides by the extension alone, without opening the file. JPEG, TIFF and DNG carry the packet
// themselves; every other known format gets a sidecar.
XmpPlace WhereToSaveXMP(const std::string& path)
{
    const std::wstring extension = FromFileSystem(GetFileExtension(path));
    switch (FileFormatFromVYKImageFormat(VYKImage_GetFileFormatFromExtensionOnly(extension)))
    {
        case FileFormat::Unknown:
            return FailFmt<XmpPlace::Unknown>("{}: unknown file format at path: {}", "Vyk::WhereToSaveXMP",
                                              path);
        case FileFormat::Jpeg:
        case FileFormat::Tiff:
        case FileFormat::OtherDng:
        case FileFormat::Dng: return XmpPlace::ImageFile;
        default: return XmpPlace::Sidecar;
    }
}

}  // namespace

XmpMeta::LoadStatus XmpMeta::LoadFromImageFile(const std::string& path, Progress* progress)
{
    ProgressBlock block(progress, VYK_FUNCTION, 1.0);
    const DebugVarBlock_T variables(block, "filename", path);
    Exif exif;
    StatusTemplate<ExifStatusCode> status;
    if (exif.Load(path, ExifLoadingOptionsFull(), &status, nullptr)) return LoadFromExif(exif, &block);
    // Only a file that cannot be opened counts as an I/O error; other failures of the EXIF reader
    // get a code of their own.
    return block.NewStatusAndLog(status.code == ExifStatusCode::CannotOpenFile
                                     ? LoadStatusCode::IOError
                                     : LoadStatusCode::ExifLoadingError);
}

bool XmpMeta::SaveToImageFile(const std::string& path) const
{
    // Held until the file is written, because SaveToXMPFile_unlocked does not take the lock. Clone
    // takes it again, which the recursive mutex allows.
    const XmpLock lock;
    if (!IsExistingFile(path)) return FailFmt("{} - file {} does not exist", VYK_FUNCTION, path);
    const XmpPlace place = WhereToSaveXMP(path);
    if (place == XmpPlace::Unknown)
        LogErrorFmt("{}: unknown where to save XMP to, for file {}", VYK_FUNCTION, path);
    // This method writes sidecars only. For a format that carries its own packet it returns false
    // and writes nothing.
    if (place != XmpPlace::Sidecar) return false;

    XmpMeta oldPacket;
    std::optional<std::string> sidecar =
        LoadSidecarOfImage(path, VYK_FUNCTION + ": failed loading XMP side car file", oldPacket);
    // What the sidecar of a neighbour lists does not count.
    const RemovedProperties removed = sidecar ? GetRemovedProperties(oldPacket) : RemovedProperties();
    // An existing sidecar of this image is written again under its name; a new name is chosen only
    // when there is none.
    if (!sidecar) sidecar = ChooseNewSidecarPath(path);
    if (!sidecar) return FailFmt("{}: there is no free name for the sidecar of {}", VYK_FUNCTION, path);
    // The extension and the list of removed properties belong in the file, not in the caller's
    // packet, so they are set on a copy.
    const std::shared_ptr<XmpMeta> packet = Clone();
    // Otherwise it would belong to the raw file beside a PNG file.
    return packet->SetProperty(XmpNamespace::kPhotoshop, "SidecarForExtension", GetFileExtension(path)) &&
           SetRemovedProperties(removed, *packet) && packet->SaveToXMPFile_unlocked(*sidecar);
}

}  // namespace Vyk
