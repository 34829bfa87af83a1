/*
 * Holds the life of a packet: creating, copying, loading from memory, EXIF or a file, saving to
 * the same places, and splitting for JPEG. All loads end in LoadFromBuffer_unlocked, which parses
 * into the toolkit object behind private_. One process-wide recursive lock guards that object and
 * the toolkit, and taking it for the first time starts the toolkit. Loading reports a LoadStatus,
 * while most saving methods return false and log the reason.
 */
#include <Vyk/Foundation/Files/FileSystem.h>
#include <Vyk/Foundation/Threads/ProgressBlock.h>
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/Xmp/XmpMeta.h>

#include "Foundation/Errors/ExceptionBarrier.h"
#include "Foundation/Files/SafeFileWriter.h"
#include "Foundation/Log/FileLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Foundation/Threads/Forks.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Xmp/CheckedPacket.h"
#include "Metadata/Xmp/XmpInternals.h"

#include <ostream>

namespace Vyk
{

namespace
{

// The toolkit reads a padding of 0 as its default amount, so the least padding has to be asked for
// as 1.
constexpr std::uint32_t kDefaultPadding = 0;
constexpr std::uint32_t kNoPadding = 1;

// The toolkit must be initialized before it accepts namespaces. Prefixes registered here are at
// hand before any packet is parsed or written.
void StartToolkit()
{
    SXMPMeta::Initialize();
    const std::pair<URI, const char*> namespaces[] = {
        {XmpNamespace::kMicrosoftPhoto, "MicrosoftPhoto"},
        {XmpNamespace::kPlusImageCreator, "plus"},
        {XmpNamespace::kMicrosoftPhotoLegacy, "MicrosoftPhoto"},
        {XmpNamespace::kLr, "lr"},
        {XmpNamespace::kVyk, "Vyk"},
        {XmpNamespace::kCrd, "crd"},
    };
    for (const auto& [uri, prefix] : namespaces)
        SXMPMeta::RegisterNamespace(uri.Text().data(), prefix);
}

std::recursive_mutex& StartedToolkitMutex()
{
    // Neither the mutex nor the toolkit ends before the process: a host may hold packets in static objects.
    static std::recursive_mutex& mutex = *[] {
        // The initializer of a local static runs once, even when several threads arrive together,
        // and the others wait for it. Nobody can hold the mutex before the toolkit has started.
        StartToolkit();
        return &LockOnFork(*new std::recursive_mutex);
    }();
    return mutex;
}

}  // namespace

XmpLock::XmpLock() : guard_(StartedToolkitMutex()) {}

XmpMeta::XmpMeta()
{
    // Comes before the toolkit object, because the first lock of the process is what starts the
    // toolkit.
    const XmpLock lock;
    private_ = std::make_unique<XmpMetaPrivate>();
}

XmpMeta::~XmpMeta()
{
    const XmpLock lock;
    // Releases the toolkit object while the lock is held. Left to the member's own destructor,
    // this would happen after the lock is gone.
    private_.reset();
}

std::shared_ptr<XmpMeta> XmpMeta::Clone() const
{
    const XmpLock lock;
    // The new packet first gets an empty toolkit object from its constructor, which takes the lock
    // again; the copy then replaces it.
    auto copy = std::make_shared<XmpMeta>();
    copy->private_ = std::make_unique<XmpMetaPrivate>(*private_);
    return copy;
}

std::unique_ptr<const XmpMeta> XmpMeta::CreateFromExifOrEmpty(const VYKExif& exif)
{
    auto packet = std::make_unique<XmpMeta>();
    const LoadStatusCode code = packet->LoadFromExif(&exif, nullptr).code;
    // Finding no packet is a normal outcome. After any other failure a fresh packet replaces the
    // one loaded into, which may hold part of the data.
    if (code != LoadStatusCode::NoData && code != LoadStatusCode::Success)
        packet = std::make_unique<XmpMeta>();
    return packet;
}

XmpMeta::LoadStatus XmpMeta::LoadFromBuffer(const char* buffer, unsigned int size, Progress* progress)
{
    return LoadFromBuffer_unlocked(buffer, size, progress);
}

// Takes the lock itself, for the parsing alone, so a caller need not hold it.
XmpMeta::LoadStatus XmpMeta::LoadFromBuffer_unlocked(const char* buffer, unsigned int size,
                                                     Progress* progress)
{
    ProgressBlock block(progress, VYK_FUNCTION, 1.0);
    const void* const address = buffer;
    const DebugVarBlock_T variables(block, "static_cast<const void*>(buffer), size", address, size);

    if (!buffer || size == 0) return block.NewStatusAndLog(LoadStatusCode::UnknownError, "Invalid buffer");
    // Other threads need not wait for the check.
    const CheckedPacket packet({buffer, size});
    try
    {
        const XmpLock lock;
        private_->Parse(packet);
        return block.NewStatus(LoadStatusCode::Success);
    }
    catch (const XMP_Error& error)
    {
        // An error of the toolkit becomes a status here and does not reach the caller as an
        // exception.
        return block.NewStatusAndLog(LoadStatusCode::ParsingError, error.GetErrMsg());
    }
}

XmpMeta::LoadStatus XmpMeta::LoadFromExif(const Exif& exif, Progress* progress)
{
    return LoadFromExif(exif.GetInternalExif(), progress);
}

XmpMeta::LoadStatus XmpMeta::LoadFromExif(const VYKExif* exif, Progress* progress)
{
    return LoadFromExif_unlocked(exif, progress);
}

XmpMeta::LoadStatus XmpMeta::LoadFromExif_unlocked(const VYKExif* exif, Progress* progress)
{
    ProgressBlock block(progress, VYK_FUNCTION, 1.0);
    const DebugVarBlock_T variables(block, "vykExif", exif);

    if (!exif) return block.NewStatusAndLog(LoadStatusCode::UnknownError, "Invalid exif");
    const VYKPropertyItem* item = nullptr;
    // The packet is parsed straight from the memory of the EXIF item, without a copy, so exif has
    // to stay unchanged until this returns.
    if (VYKExif_GetPropertyItemReference(exif, Tags::kXmpPacket, &item))
        return LoadFromBuffer_unlocked(reinterpret_cast<const char*>(item->value), item->size, &block);

    LogDebugFmt("{} - no XMP found in EXIF, leaving XmpMeta empty", VYK_FUNCTION);
    const XmpLock lock;
    // Without XMP in the EXIF data the packet is emptied, so that an object used before does not
    // keep its former properties.
    const bool erased = CallAndLogExceptions("SXMPMeta::Erase()", [this] { private_->Erase(); }).has_value();
    return block.NewStatus(erased ? LoadStatusCode::NoData : LoadStatusCode::UnknownError);
}

XmpMeta::LoadStatus XmpMeta::LoadFromXMPFile(const std::string& filename, Progress* progress)
{
    const FileLogScope log(filename);
    ProgressBlock block(progress, VYK_FUNCTION, 1.0);
    const DebugVarBlock_T variables(block, "filename", filename);

    std::string text;
    // The file is read before the lock is taken, so slow storage does not hold up other packets.
    if (!ReadFileIntoString(filename, text))
        return block.NewStatusAndLog(LoadStatusCode::IOError, "failed reading data from file");
    return LoadFromBuffer_unlocked(text.data(), static_cast<unsigned int>(text.size()), &block);
}

bool XmpMeta::SaveToExif(Exif& exif) const { return SaveToExif(exif.GetInternalExif()); }

bool XmpMeta::SaveToExif(VYKExif* exif) const
{
    // This way of saving always asks for padding; SaveToExifWithOptionalPadding lets the caller
    // choose.
    if (exif) return SaveToExifWithOptionalPadding(NeedXmpPadding::Yes, *exif);
    return FailFmt("{}: vykExif is NULL.", VYK_FUNCTION);
}

bool XmpMeta::SaveToExifWithOptionalPadding(NeedXmpPadding padding, VYKExif& exif) const
{
    const XmpLock lock;
    const std::string text =
        private_->SerializeToBuffer(0, padding == NeedXmpPadding::Yes ? kDefaultPadding : kNoPadding);
    if (exif.SetRawTagValue(Tags::kXmpPacket, kPropertyTypeByte, {text.begin(), text.end()})) return true;
    return FailFmt("{}: failed to set tag {}.", VYK_FUNCTION, Tags::kXmpPacket.ToString());
}

std::string XmpMeta::SaveToString() const
{
    const XmpLock lock;
    return private_->SerializeToBuffer(0, kDefaultPadding);
}

bool XmpMeta::SaveToXMPFile(const std::string& path) const
{
    const XmpLock lock;
    return SaveToXMPFile_unlocked(path);
}

// The caller must hold an XmpLock, as SaveToXMPFile and SaveToImageFile do.
bool XmpMeta::SaveToXMPFile_unlocked(const std::string& path) const
{
    // The text is complete before the writer is created, so an exception while serializing comes
    // before any file work.
    const std::string text = private_->SerializeToBuffer(0, kNoPadding);
    SafeFileWriter file(path);
    // Commit is reached only after a complete write.
    if (file.Write(text.data(), text.size()) && file.Commit()) return true;
    return FailFmt("{} - Error when writing file '{}': {}", VYK_FUNCTION, path, GetErrnoMessage());
}

// The result is empty when the toolkit raises an error, for example because the packet cannot be
// made small enough.
std::optional<XmpMeta::PackedXmpMetaForJPEG> XmpMeta::PackageForJPEG() const
{
    const XmpLock lock;
    return CallAndLogExceptions("SXMPUtils::PackageForJPEG", [this] {
        PackedXmpMetaForJPEG packed;
        SXMPUtils::PackageForJPEG(*private_, &packed.standardPacket, &packed.extendedPacket,
                                  &packed.extendedDigest);
        return packed;
    });
}

// Changes this packet and leaves the extended one as it is. One lock covers both, so there is no
// order of locking to keep.
bool XmpMeta::MergeFromJPEG(const XmpMeta& extended)
{
    const XmpLock lock;
    return CallAndLogExceptions("SXMPUtils::MergeFromJPEG",
                                [&] { SXMPUtils::MergeFromJPEG(private_.get(), *extended.private_); })
        .has_value();
}

std::ostream& operator<<(std::ostream& stream, XmpMeta::LoadStatusCode code)
{
    switch (code)
    {
        case XmpMeta::LoadStatusCode::NoData: return stream << "NoData";
        case XmpMeta::LoadStatusCode::Success: return stream << "Success";
        case XmpMeta::LoadStatusCode::IOError: return stream << "IOError";
        case XmpMeta::LoadStatusCode::ExifLoadingError: return stream << "ExifLoadingError";
        case XmpMeta::LoadStatusCode::ParsingError: return stream << "ParsingError";
        case XmpMeta::LoadStatusCode::UnknownError: return stream << "UnknownError";
    }
    // Reached for a number outside the enumeration; nothing is written then.
    return stream;
}

std::ostream& operator<<(std::ostream& stream, const XmpMeta& packet)
{
    return stream << packet.SaveToString();
}

}  // namespace Vyk
