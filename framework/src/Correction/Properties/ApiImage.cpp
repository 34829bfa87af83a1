/*
 * Implements the API's image object around a wrapped VYKImage. Properties are read from and
 * written to that image's Exif store, and these calls fail or report nothing when the store is not
 * valid. Copies are new heap objects that pass to the caller, either with pixels or, for an image
 * that has none, with just the description and properties.
 */
#include <Vyk/Correction/Properties/ApiImage.h>
#include <Vyk/Metadata/Exif/TagSetters.h>

#include "Correction/EngineLog.h"
#include "Foundation/Log/FrameworkLog.h"
#include "Metadata/Exif/TagPaths.h"

VYKImageBase::~VYKImageBase() = default;

VYKImageBaseImpl::~VYKImageBaseImpl() = default;

VYKImageType VYKImageBaseImpl::GetVYKImageType() const
{
    // Other depths, such as 12 bits, are reported as unknown.
    switch (image_.GetChannelBitCount())
    {
        case 8: return kImageType8Bits;
        case 16: return kImageType16Bits;
        default: return kImageTypeUnknown;
    }
}

unsigned int VYKImageBaseImpl::GetChannelCount() const
{
    return static_cast<unsigned int>(image_.GetNbChannels());
}

bool VYKImageBaseImpl::IsRaw() const { return image_.GetExif().IsValid() && VYKImage_IsRaw(&image_); }

bool VYKImageBaseImpl::IsMakerNoteLoaded() const
{
    const VYKExif& exif = image_.GetExif();
    unsigned int isLoaded = 0;
    // An invalid store, a missing tag and a stored 0 all count as not loaded.
    return exif.IsValid() && exif.GetTagValueAs(Tags::kParsedIsMakerNoteLoaded, &isLoaded) && isLoaded != 0;
}

VYKImageBase* VYKImageBaseImpl::Clone() const
{
    // The buffer of channel 0 tells whether there are pixels. With them CopyImage does the whole
    // job; without them it would return null, so the memory image part and the properties are
    // copied separately below.
    if (image_.GetChannelBufferAddress(0)) return CopyImage();
    auto copy = std::make_unique<VYKImageBaseImpl>(VYKImage(), true);
    copy->image_.VYKMemoryImage::operator=(image_);
    CopyProperties(copy.get());
    return copy.release();
}

VYKImageBase* VYKImageBaseImpl::CopyImage() const
{
    if (!image_.GetChannelBufferAddress(0)) return nullptr;
    auto copy = std::make_unique<VYKImageBaseImpl>(VYKImage(), true);
    // If cloning fails, the unique_ptr frees the new object before null is returned.
    return VYKImage_Clone(&image_, &copy->image_) ? copy.release() : nullptr;
}

// The object must have been created with new and must not be used afterwards.
void VYKImageBaseImpl::Delete() { delete this; }

bool VYKImageBaseImpl::GetProperty(VYKPropertyID id, VYKImageProperty& property) const
{
    const VYKExif& exif = image_.GetExif();
    const VYKPropertyItem* item = nullptr;
    if (!exif.IsValid() || !VYKExif_GetPropertyItemReference(&exif, id, &item)) return false;
    // The item points into the store; VYKImageProperty copies its bytes, so the result stays valid
    // when the store changes.
    property = VYKImageProperty(*item);
    return true;
}

bool VYKImageBaseImpl::SetProperty(const VYKImageProperty& property)
{
    VYKExif& exif = image_.GetExif();
    if (exif.IsValid() && SetExifTag(exif, property.GetID(), property.GetSize(), property.GetValue(),
                                     property.GetType(), property.IsPrivate() ? kPrivateTag : kTiffTag))
        return true;
    LogEngine(VYKLog::ERROR_LEVEL, "%s: failed to set tag %s.", "VYKImageBaseImpl::SetProperty",
              property.GetID().ToString().c_str());
    return false;
}

unsigned int VYKImageBaseImpl::GetPropertyCount(bool skipPrivate) const
{
    const VYKExif& exif = image_.GetExif();
    std::uint32_t count = 0;
    return exif.IsValid() && VYKExif_GetPropertyItemsCount(&exif, &count, skipPrivate) ? count : 0;
}

// The caller's array needs one element for each enumerated tag, because the pointer moves on with
// every call and no length is passed in.
bool VYKImageBaseImpl::GetAllProperties(VYKImageProperty* properties) const
{
    if (!properties) return Vyk::FailFmt("{}: pProps is NULL.", "VYKImageBaseImpl::GetAllProperties");
    const VYKExif& exif = image_.GetExif();
    return exif.IsValid() &&
           exif.EnumerateTags(VYKExif::kAllTags, [&](const VYKPropertyID& id, const VYKExif&) {
               return GetProperty(id, *properties++);
           });
}

bool VYKImageBaseImpl::CopyProperties(VYKImageBase* target) const
{
    VYKImage* const image = target ? target->GetVYKImagePointer() : nullptr;
    // Unless it is forced, the copy takes stores with equally many tags for equal.
    return image && VYKExif_Copy(&image_.GetExif(), &image->GetExif(), true);
}

VYKImageBase* CopyAPIImage(const VYKImageBase* image) { return image ? image->CopyImage() : nullptr; }

bool CopyAPIImageProperties(VYKImageBase* target, const VYKImageBase* source)
{
    // Copying an image's properties onto itself succeeds without any work.
    return target && source && (target == source || source->CopyProperties(target));
}
