/*
 * Keeps the bytes of an ICC profile as one malloc block with its size, and moves them between
 * memory, streams and files. Copying and loading get their block from Allocate, and Destroy gives
 * it back with std::free. A load or copy that fails after its arguments were accepted leaves the
 * profile empty, so half of a profile is not kept. The color space that EXIF data names is checked
 * here too.
 */
#include <Vyk/Color/Profiles/IccProfile.h>
#include <Vyk/Foundation/Text/TextEncoding.h>
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Foundation/Files/SafeFileWriter.h"
#include "Foundation/Log/FileLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Metadata/Exif/TagPaths.h"

#include <cstdlib>
#include <cstring>
#include <limits>

namespace
{

bool HasBytes(const VYKICCProfile& profile) { return profile.data && profile.size != 0; }

/// Leaves the profile empty when there is no memory.
bool Allocate(VYKICCProfile& profile, std::uint64_t size)
{
    VYKICCProfile_Destroy(&profile);
    profile.data = std::malloc(size);
    if (profile.data) profile.size = size;
    return profile.data != nullptr;
}

bool CopyBytes(VYKICCProfile& profile, const void* data, std::uint64_t size)
{
    // Null or empty input also empties the target.
    if (!data || size == 0)
    {
        VYKICCProfile_Destroy(&profile);
        return false;
    }
    // A block of the same size is used again. The input may be that very block or overlap it,
    // hence memmove.
    if (profile.data && profile.size == size)
    {
        std::memmove(profile.data, data, size);
        return true;
    }
    // The bytes may be a part of those that the profile gives up.
    VYKICCProfile copy;
    if (Allocate(copy, size)) std::memcpy(copy.data, data, size);
    VYKICCProfile_Destroy(&profile);
    // Without memory the copy is empty here, so the target loses its old bytes as well.
    profile = copy;
    return copy.data != nullptr;
}

}  // namespace

bool VYKICCProfile_Copy(const VYKICCProfile* source, VYKICCProfile* target)
{
    return source && target && CopyBytes(*target, source->data, source->size);
}

bool VYKICCProfile_Destroy(VYKICCProfile* profile)
{
    if (!profile) return false;
    std::free(profile->data);
    return VYKICCProfile_Reset(profile);
}

// Forgets the block without freeing it; Destroy is the one that frees.
bool VYKICCProfile_Reset(VYKICCProfile* profile)
{
    if (!profile) return false;
    *profile = {};
    return true;
}

bool VYKICCProfile_Load(VYKICCProfile* profile, VYKStream* stream)
{
    if (!profile || !stream) return false;
    // Emptied before the stream is asked for anything, so old bytes do not survive a failed load.
    VYKICCProfile_Destroy(profile);
    std::uint64_t size = 0;
    // The header of a profile holds its size in 32 bits, so a larger stream is refused before
    // memory is requested.
    if (!stream->Size(size) || size == 0 || size > std::numeric_limits<std::uint32_t>::max()) return false;
    if (!Allocate(*profile, size)) return false;
    std::uint64_t readCount = 0;
    if (stream->Read(profile->data, size, readCount) && readCount == size) return true;
    VYKICCProfile_Destroy(profile);
    return false;
}

bool VYKICCProfile_Load(VYKICCProfile* profile, const char* path)
{
    // A null or empty path leaves the profile as it was, while a file that cannot be read empties
    // it.
    if (!profile || !path || !*path) return false;
    const Vyk::FileLogScope log(path);
    VYKStreamFile file(Vyk::FromFileSystem(path), VYKStreamFile::kRead);
    return VYKICCProfile_Load(profile, &file) ||
           Vyk::FailFmt("{}: Cannot read an ICC profile from {}", __func__, path);
}

bool VYKICCProfile_Save(const VYKICCProfile* profile, const char* path)
{
    // Checked before the writer exists, so an empty profile does not touch the path.
    if (!profile || !HasBytes(*profile) || !path || !*path) return false;
    Vyk::SafeFileWriter writer(Vyk::FromFileSystem(path));
    // Commit is reached only after the whole block was written.
    return writer.IsOpen() && writer.Write(profile->data, profile->size) && writer.Commit();
}

bool VYKICCProfile_Set(VYKICCProfile* profile, const void* data, std::uint64_t size, bool copy)
{
    if (!profile) return false;
    if (copy) return CopyBytes(*profile, data, size);
    // Without a copy the profile holds the caller's pointer, which Destroy later passes to
    // std::free, so it must come from malloc. Freeing is skipped when the profile already holds
    // that block.
    if (data != profile->data) VYKICCProfile_Destroy(profile);
    *profile = {size, const_cast<void*>(data)};
    return false;
}

std::optional<ExifColorSpace> GetExifColorspace(const VYKExif& exif)
{
    unsigned short value = 0;
    if (!exif.GetTagValueAs(Tags::kColorSpace, &value)) return {};
    // There is no default case: values that are not listed leave the switch and get logged.
    switch (const auto colorSpace = static_cast<ExifColorSpace>(value))
    {
        case ExifColorSpace::sRGB:
        case ExifColorSpace::AdobeRGB:
        case ExifColorSpace::WideGamutRGB:
        case ExifColorSpace::ICCProfile:
        case ExifColorSpace::Uncalibrated: return colorSpace;
    }
    // Some cameras write 0 for an unknown one.
    constexpr const char* kUnsupported = "{}:: Unsupported ColorSpace value found in exif {}";
    if (value == 0)
        Vyk::LogInfoFmt(kUnsupported, VYK_FUNCTION, value);
    else
        Vyk::LogWarningFmt(kUnsupported, VYK_FUNCTION, value);
    return {};
}
