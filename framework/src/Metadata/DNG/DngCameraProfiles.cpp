/*
 * Builds, parses and writes DNG camera profiles. The stream overload of LoadDCPProfile does the
 * checking, the path overloads open the file for it and add the path to the log, and Parse is the
 * one place where a dng_exception becomes a plain false. CreateDNGCameraProfile depends on a live
 * ScopedFramework and on a body that has DNG parameters.
 */
#include <Vyk/Cameras/CameraBodyProvider.h>
#include <Vyk/Cameras/Dng/BodyDngParameters.h>
#include <Vyk/Cameras/ICameraBody.h>
#include <Vyk/Foundation/Framework.h>
#include <Vyk/Foundation/Text/TextEncoding.h>
#include <Vyk/Foundation/Values/ByteArray.h>
#include <Vyk/Metadata/DNG/DngCameraProfiles.h>
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>
#include <Vyk/Platform/DngCameraProfile.h>

#include "BuildSettings.h"
#include "Foundation/Files/SafeFileWriter.h"
#include "Foundation/Log/FileLog.h"
#include "Metadata/DNG/DngFile.h"
#include "Metadata/DNG/DngProfileBytes.h"

namespace Vyk
{

namespace
{

constexpr std::uint32_t kBlackRenderNone = 1;
constexpr const char* kLoad = "Vyk::LoadDCPProfile";

// Returning nullptr_t lets a caller log the reason and give back an empty pointer in one return
// statement.
std::nullptr_t Refuse(const char* reason)
{
    LogInfoFmt(reason);
    return nullptr;
}

// Catches dng_exception alone; other exceptions pass through. Nothing resets the profile on
// failure, so after false its content should not be used.
bool Parse(VYKStream& stream, dng_camera_profile& profile)
{
    try
    {
        dng_vyk_stream dngStream(stream);
        profile.ParseExtended(dngStream);
        return true;
    }
    catch (const dng_exception&)
    {
        return false;
    }
}

}  // namespace

// The nine values fill the matrix row by row: index 5 lands in row 5 / 3 = 1, column 5 % 3 = 2.
dng_matrix Matrix3fToDNGMatrix(const std::array<float, 9>& columns)
{
    dng_matrix matrix(3, 3);
    for (std::size_t i = 0; i < columns.size(); ++i)
        matrix[i / 3][i % 3] = columns[i];
    return matrix;
}

std::shared_ptr<dng_camera_profile> CreateDNGCameraProfile(const std::array<float, 9>& colorMatrix,
                                                           const std::shared_ptr<const Exif>& exif,
                                                           unsigned int illuminant)
{
    if (!exif) return Refuse("No internal exif info");
    const BodyType type = GetBodyType(exif->GetInternalExif());
    ScopedFramework* const framework = ScopedFramework::GetInstance();
    const ICameraBody* const body =
        framework && HasBodyDNGParams(type)
            ? framework->GetCameraBodyProvider().GetCameraBody(*exif->GetInternalExif())
            : nullptr;
    // A missing framework, a body without DNG parameters and a provider that finds no body all end
    // here, so GetDNGParamsForBody below is reached only for a type that has parameters.
    if (!body) return Refuse("No DNG params found");

    auto profile = std::make_shared<dng_camera_profile>();
    profile->name = body->GetCameraBodyName();
    profile->illuminants[0] = {.lightSource = illuminant, .colorMatrix = Matrix3fToDNGMatrix(colorMatrix)};
    profile->copyright = VYK_PROFILE_COPYRIGHT;
    profile->uniqueCameraModelRestriction = GetDNGParamsForBody(type).UniqueCameraModel;
    profile->defaultBlackRender = kBlackRenderNone;
    return profile;
}

// The size is narrowed to int for ByteArray, so the serialized profile must stay below 2 GiB.
ByteArray SerializeDNGCameraProfile(const dng_camera_profile& profile)
{
    const std::string bytes = GetDcpBytes(profile);
    return ByteArray(bytes.data(), static_cast<int>(bytes.size()));
}

std::unique_ptr<dng_camera_profile> DeserializeByteArrayToDNGCameraProfile(const ByteArray& bytes)
{
    VYKStreamBuffer stream(bytes.Bytes(), static_cast<std::uint64_t>(bytes.Count()));
    auto profile = std::make_unique<dng_camera_profile>();
    // An empty array gives null without parsing. The move is needed because the operand of a
    // conditional expression is not moved implicitly.
    return bytes.Count() > 0 && Parse(stream, *profile) ? std::move(profile) : nullptr;
}

bool LoadDCPProfile(VYKStream& stream, dng_camera_profile& profile)
{
    // The order matters: the illuminants are looked at only after a successful parse. A profile
    // may be valid and still be refused here, for instance when its first colour matrix has four
    // rows.
    const char* const problem = !Parse(stream, profile)
                                    ? "Cannot parse from dcp file to camera profile object"
                                : !profile.IsValid() || profile.illuminants[0].colorMatrix.Rows() != 3
                                    ? "Loaded dcp camera profile is not valid"
                                    : nullptr;
    if (problem) LogErrorFmt("{} {}", kLoad, problem);
    return !problem;
}

bool LoadDCPProfile(const std::string& path, dng_camera_profile& profile)
{
    const FileLogScope log(path);
    VYKStreamFile stream(FromFileSystem(path), VYKStreamFile::kRead);
    if (stream.IsReady()) return LoadDCPProfile(stream, profile);
    return FailFmt("{} Error loading the dcp file {}", kLoad, path);
}

// The profile is filled locally and handed out only on success, so a caller cannot see a half-read
// one.
std::optional<dng_camera_profile> LoadDCPProfile(const std::string& path)
{
    if (path.empty()) return FailFmt<std::nullopt>("{} DCP profile is not provided", kLoad);
    dng_camera_profile profile;
    if (LoadDCPProfile(path, profile)) return profile;
    return FailFmt<std::nullopt>("{} Cannot load dcp profile from {}", kLoad, path);
}

bool SaveDNGCameraProfile(const dng_camera_profile& profile, const std::string& path)
{
    const auto save = [&] {
        // The bytes are complete before the writer is created, so a failure to serialize leaves
        // the path untouched. Commit comes last and is reached only when the whole write
        // succeeded; an exception counts as false.
        const std::string bytes = GetDcpBytes(profile);
        SafeFileWriter file(path);
        return file.IsOpen() && file.Write(bytes.data(), bytes.size()) && file.Commit();
    };
    return CallAndLogExceptions("Vyk::SaveDNGCameraProfile", save).value_or(false);
}

}  // namespace Vyk
