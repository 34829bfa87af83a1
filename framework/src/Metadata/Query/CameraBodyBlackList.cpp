#include <Vyk/Foundation/Framework.h>
#include <Vyk/Metadata/Model/FileFormats.h>
#include <Vyk/Metadata/Query/BodyTypes.h>
#include <Vyk/Metadata/Query/CameraBodyBlackList.h>
#include <Vyk/Metadata/Query/ExifQueries.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"

namespace Vyk
{

namespace
{

constexpr int kKindsOfImages = 2;

bool CoversImage(const Dictionary& options, const VYKExif& exif, VYKImageFormats format)
{
    if (format == VYK_FORMAT_JPEG) return options[kCameraBodyBlacklistImageJpeg].IsTrue();
    return VYKExif_IsLinear(exif) && options[kCameraBodyBlacklistImageRaw].IsTrue();
}

CameraBodyBlackList* GetFrameworkList(const std::string& function)
{
    if (ScopedFramework* framework = ScopedFramework::GetInstance())
        return &framework->GetCameraBodyBlackList();
    return FailFmt<nullptr>("{}: there is no framework object.", function);
}

}  // namespace

bool CameraBodyBlackList::AddAllCameraBodies()
{
    mode_ = BlackListMode::AllBodies;
    return true;
}

bool CameraBodyBlackList::AddCameraBody(BodyType body, const Dictionary& options)
{
    if (options.Empty() || options.Count() > kKindsOfImages)
        return FailFmt(
            "For blacklisting a camera body, from 1 to {} options must be specified. For camera Body ID {} "
            "it's {} actually.",
            kKindsOfImages, int{body}, options.Count());
    if (mode_ == BlackListMode::ListedBodies) listed_[body] = options;
    return true;
}

bool CameraBodyBlackList::RemoveAllCameraBodies()
{
    listed_.clear();
    exempted_.clear();
    mode_ = BlackListMode::ListedBodies;
    return true;
}

bool CameraBodyBlackList::RemoveCameraBody(BodyType body)
{
    return RemoveCameraBody(body,
                            {{kCameraBodyBlacklistImageJpeg, true}, {kCameraBodyBlacklistImageRaw, true}});
}

bool CameraBodyBlackList::RemoveCameraBody(BodyType body, const Dictionary& options)
{
    if (mode_ == BlackListMode::AllBodies)
    {
        exempted_[body].AddEntriesFromDictionary(options);
        return true;
    }
    const auto entry = listed_.find(body);
    if (entry == listed_.end()) return false;
    for (const std::string& key : options.GetKeys())
        entry->second.RemoveValueForKey(key);
    if (entry->second.Empty()) listed_.erase(entry);
    return true;
}

bool CameraBodyBlackList::IsListed(const VYKExif* exif, VYKImageFormats format) const
{
    if (!exif)
        return FailFmt("Checking if blacklisted: image Exif is invalid. Image format: {}.", int{format});
    const bool listsAll = mode_ == BlackListMode::AllBodies;
    const Container& container = listsAll ? exempted_ : listed_;
    const auto entry = container.find(GetBodyType(exif));
    const bool isCovered = entry != container.end() && CoversImage(entry->second, *exif, format);
    return isCovered != listsAll;
}

void AddAllCameraBodiesToBlackList()
{
    CameraBodyBlackList* list = GetFrameworkList(VYK_FUNCTION);
    if (list && list->AddAllCameraBodies()) LogInfoFmt("All camera bodies are blacklisted.");
}

void AddCameraBodyToBlackList(BodyType body, const Dictionary& options)
{
    if (CameraBodyBlackList* list = GetFrameworkList(VYK_FUNCTION)) list->AddCameraBody(body, options);
}

bool RemoveAllCameraBodiesFromBlackList()
{
    CameraBodyBlackList* list = GetFrameworkList(VYK_FUNCTION);
    if (!list) return false;
    const bool isRemoved = list->RemoveAllCameraBodies();
    LogInfoFmt("All camera bodies are removed from the black list");
    return isRemoved;
}

bool RemoveCameraBodyFromBlackList(BodyType body)
{
    CameraBodyBlackList* list = GetFrameworkList(VYK_FUNCTION);
    return list && list->RemoveCameraBody(body);
}

bool RemoveCameraBodyFromBlackList(BodyType body, const Dictionary& options)
{
    CameraBodyBlackList* list = GetFrameworkList(VYK_FUNCTION);
    return list && list->RemoveCameraBody(body, options);
}

}  // namespace Vyk
