#pragma once

#include <Vyk/Foundation/Values/Dictionary.h>

#include <cstdint>
#include <map>

class VYKExif;
enum BodyType : std::int32_t;
enum VYKImageFormats : std::int32_t;

namespace Vyk
{

// Keys of the options, which tell by true or false whether an entry holds for a kind of image.

inline constexpr const char* kCameraBodyBlacklistImageRaw = "kCameraBodyBlacklistImageRaw";
inline constexpr const char* kCameraBodyBlacklistImageJpeg = "kCameraBodyBlacklistImageJpeg";

enum class BlackListMode : std::int32_t
{
    ListedBodies = 0,
    AllBodies = 1,  ///< all but the exempted ones
};

/// The camera bodies whose images the host does not want to support. Threads may ask at the same time, but
/// not while the list changes.
class VYK_API CameraBodyBlackList
{
public:
    using Container = std::map<BodyType, Dictionary>;

    CameraBodyBlackList() = default;
    CameraBodyBlackList(const CameraBodyBlackList&) = delete;
    CameraBodyBlackList& operator=(const CameraBodyBlackList&) = delete;

    /// From now on removing a body exempts it.
    bool AddAllCameraBodies();

    /// Replaces earlier options of the body. False, with a logged error, without options.
    bool AddCameraBody(BodyType body, const Dictionary& options);

    bool RemoveAllCameraBodies();

    /// False for a body that is not listed.
    bool RemoveCameraBody(BodyType body);

    /// Only for the kinds of images that the options name.
    bool RemoveCameraBody(BodyType body, const Dictionary& options);

    bool IsListed(const VYKExif* exif, VYKImageFormats format) const;

private:
    Container listed_;
    Container exempted_;
    BlackListMode mode_ = BlackListMode::ListedBodies;
};

// The same for the list of the framework object. Without one they log an error and answer false.

VYK_API void AddAllCameraBodiesToBlackList();
VYK_API void AddCameraBodyToBlackList(BodyType body, const Dictionary& options);
VYK_API bool RemoveAllCameraBodiesFromBlackList();
VYK_API bool RemoveCameraBodyFromBlackList(BodyType body);
VYK_API bool RemoveCameraBodyFromBlackList(BodyType body, const Dictionary& options);

}  // namespace Vyk
