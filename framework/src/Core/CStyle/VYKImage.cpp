/*
 * Joins pixel memory with EXIF properties, which an image either owns or borrows. Copies of an
 * image share its pixels; VYKImage_ClonePixels and VYKImage_Clone give the destination memory of
 * its own. The VYKImage_Create overload with width and height does the work for those that take a
 * size, an info or a model: it reuses fitting memory, or else destroys the image, allocates aside
 * and assigns the result.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Metadata/Query/ExifQueries.h>
#include <Vyk/PixelProcessing/Operations/PixelCopy.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"
#include "PixelProcessing/Buffers/Operands.h"

#include <ostream>

namespace
{

VYKExif CopyProperties(const VYKExif& exif)
{
    VYKExifLocal copy;
    VYKExif_Copy(&exif, &copy, true);
    return copy;
}

std::string DescribeRect(const Vyk::Rect* rect)
{
    if (!rect) return "none";
    return fmt::format("({}, {}) x ({}, {})", rect->GetX(), rect->GetY(), rect->GetWidth(),
                       rect->GetHeight());
}

}  // namespace

VYKImage::VYKImage() { VYKExif_Create(&exif_); }

VYKImage::VYKImage(int width, int height, Vyk::SampleType type, Vyk::SampleLayout layout,
                   std::uint64_t rowAlignment, int rowByteSize)
    : VYKMemoryImage(width, height, type, layout, rowAlignment, rowByteSize)
{
    VYKExif_Create(&exif_);
}

VYKImage::VYKImage(const Vyk::Size& size, Vyk::SampleType type, Vyk::SampleLayout layout,
                   std::uint64_t rowAlignment, int rowByteSize)
    : VYKImage(size.GetWidth(), size.GetHeight(), type, layout, rowAlignment, rowByteSize)
{
}

VYKImage::VYKImage(const VYKImage& other) : VYKMemoryImage(other) { CopyExif(other); }

VYKImage& VYKImage::operator=(const VYKImage& other)
{
    if (this == &other) return *this;
    VYKMemoryImage::operator=(other);
    CopyExif(other);
    return *this;
}

VYKImage::~VYKImage() = default;

void VYKImage::CopyExif(const VYKImage& other)
{
    // Owned properties are duplicated, so that a change in one image doesn't show in the other;
    // borrowed ones are taken as they are.
    exif_ = other.ownsExif_ ? CopyProperties(other.exif_) : other.exif_;
    ownsExif_ = other.ownsExif_;
}

bool VYKImage::Create(const Vyk::Rect* validRect, const std::string& allocationLabel)
{
    if (!AllocatePixelBuffer(validRect, allocationLabel)) return false;
    // Replaces EXIF that the image had before, unlike VYKImage_Create with a size, which keeps a
    // valid one.
    const VYKExifLocal exif;
    return SetExifPointer(&exif, true);
}

bool VYKImage::Destroy()
{
    ReleasePixelBuffer();
    // Drops the size and the virtual rectangle but keeps layout and row alignment. EXIF and the
    // multi-buffer setting stay too, and VYKImage_Create relies on that.
    VYKImageInfo::operator=({Vyk::Size(), Vyk::kSampleType8u, GetSampleLayout(), GetRowAlignment()});
    return true;
}

bool VYKImage::SetExifPointer(const VYKExif* exif, bool takeOwnership)
{
    if (!exif) return false;
    // Equal properties leave both exif_ and the ownership as they are, whatever takeOwnership
    // says.
    if (exif_.HasSameProperties(*exif)) return true;
    exif_ = *exif;
    ownsExif_ = takeOwnership;
    return true;
}

bool VYKImage::UnsetExifPointer(bool destroy)
{
    // False doesn't mean failure: borrowed or invalid EXIF is unset as well, there was just
    // nothing to destroy.
    const bool destroyed = destroy && ownsExif_ && exif_.IsValid();
    exif_ = VYKExif();
    ownsExif_ = false;
    return destroyed;
}

bool VYKImage::GetSubImage(VYKImage& output, int x, int y, int width, int height) const
{
    // The full copy brings the memory blocks and EXIF; the call below then changes only the buffer
    // part, so the view keeps its pixels alive. If nothing remains after clipping, the output
    // stays a copy of the whole image.
    output = *this;
    return GetClippedSubBuffer(&output, Vyk::Rect(x, y, width, height));
}

std::optional<VYKImage> VYKImage::GetVirtualFullResView(const Vyk::Rect& rect)
{
    if (!GetValidRect().Includes(rect) || ExceedsMemory(rect))
        return Vyk::FailFmt<std::nullopt>("{} ROI {} is not inside the valid rect {}", VYK_FUNCTION, rect,
                                          GetValidRect());
    std::optional<VYKImage> view(*this);
    view->SetRowByteSize(Vyk::GetRowStep(*this));
    // Size and plane addresses stay those of the whole image, so that coordinates still count from
    // its origin; only the valid rectangle shrinks.
    view->SetVirtualFullResRect(rect);
    return view;
}

const std::optional<VYKImage> VYKImage::GetVirtualFullResView(const Vyk::Rect& rect) const
{
    return const_cast<VYKImage*>(this)->GetVirtualFullResView(rect);
}

std::ostream& operator<<(std::ostream& stream, const VYKImage& image)
{
    return stream << *image.GetPixelData();
}

VYKImageLocal::~VYKImageLocal() = default;

bool VYKImageLocal::Reset(VYKImage& other)
{
    if (this == &other) return true;
    // The pixels change hands without being copied: both images share them for a moment, then the
    // other is emptied.
    VYKImage::operator=(other);
    other = VYKImage();
    return true;
}

bool VYKImageLocal::Reset(const VYKImageInfo& info, const Vyk::Rect* validRect)
{
    // Both may be this image's own.
    const VYKImageInfo wanted = info;
    // A missing rectangle becomes an invalid one, which AllocatePixelBuffer takes for the full
    // image.
    const Vyk::Rect rect = validRect ? *validRect : Vyk::Rect();
    Destroy();
    return VYKImage_Create(this, wanted.GetSize(), wanted.GetSampleType(), wanted.GetSampleLayout(), &rect,
                           "VYKImage::Reset::ImgInfo", wanted.GetRowAlignment());
}

bool VYKImage_Create(VYKImage* image, int width, int height, Vyk::SampleType type, Vyk::SampleLayout layout,
                     const Vyk::Rect* validRect, const std::string& allocationLabel,
                     std::optional<std::uint64_t> rowAlignment)
{
    if (!image) return false;
    const VYKImageInfo info(Vyk::Size(width, height), type, layout,
                            rowAlignment.value_or(VYKImageInfo::kDefaultRowAlignment));
    // Keeps the memory with whatever pixels are in it. The info has no virtual rectangle, so a
    // virtual image never matches and is allocated anew.
    if (!validRect && *image == info && image->HoldsDescribedPixels()) return true;

    const Vyk::Rect rect = validRect ? *validRect : Vyk::Rect();  // may be the image's own
    // The old memory goes first, so that both needn't exist at once; if the allocation then fails,
    // the image stays destroyed.
    image->Destroy();
    VYKMemoryImage created{VYKBuffer(info)};
    created.SetMultiBufferAllocation(image->GetMultiBufferAllocation());
    if (!created.AllocatePixelBuffer(&rect, allocationLabel))
        return Vyk::FailFmt(
            "{} Cannot create image of dimensions {} x {} - pixel format/size {} / {} - ROI {}", VYK_FUNCTION,
            width, height, layout, type, DescribeRect(validRect ? &rect : nullptr));
    image->VYKMemoryImage::operator=(created);
    if (image->GetExif().IsValid()) return true;
    const VYKExifLocal exif;
    return image->SetExifPointer(&exif, true);
}

bool VYKImage_Create(VYKImage* image, const Vyk::Size& size, Vyk::SampleType type, Vyk::SampleLayout layout,
                     const Vyk::Rect* validRect, const std::string& allocationLabel,
                     std::optional<std::uint64_t> rowAlignment)
{
    return VYKImage_Create(image, size.GetWidth(), size.GetHeight(), type, layout, validRect, allocationLabel,
                           rowAlignment);
}

// Takes no virtual rectangle from the info; a part is allocated only when validRect asks for it.
bool VYKImage_Create(VYKImage* image, const VYKImageInfo* info, const Vyk::Rect* validRect,
                     const std::string& allocationLabel)
{
    return info && VYKImage_Create(image, info->GetSize(), info->GetSampleType(), info->GetSampleLayout(),
                                   validRect, allocationLabel, info->GetRowAlignment());
}

bool VYKImage_Create(VYKImage* image, const std::string& allocationLabel)
{
    return image && image->Create(nullptr, allocationLabel);
}

// Gives the image the model's size, format and a duplicate of its EXIF, but none of its pixels.
bool VYKImage_Create(VYKImage* image, const VYKImage* model, const std::string& allocationLabel)
{
    const VYKImageInfo* info = model;
    if (!model || !VYKImage_Create(image, info, nullptr, allocationLabel)) return false;
    const VYKExif exif = CopyProperties(model->GetExif());
    return image->SetExifPointer(&exif, true);
}

bool VYKImage_Destroy(VYKImage* image) { return image && image->Destroy(); }

bool VYKImage_ClonePixels(const VYKImage* source, VYKImage* destination)
{
    if (!source || !destination) return false;
    if (source == destination) return true;
    // A destination that shares the source's memory needs its own.
    if (source->GetChannelBufferAddress(0) == destination->GetChannelBufferAddress(0))
        destination->ReleasePixelBuffer();
    // Has to precede the creation, which splits planes into blocks as the destination is set.
    // Without the release above, the creation could have reused the shared memory, and the pixels
    // would be copied onto themselves.
    destination->SetMultiBufferAllocation(source->GetMultiBufferAllocation());
    const Vyk::Rect* validRect = source->IsVirtualFullRes() ? &source->GetVirtualFullResRect() : nullptr;
    if (!VYKImage_Create(destination, source, validRect, "clonedNoExif")) return false;
    const auto from = source->GetPixelData();
    const auto to = destination->GetPixelData();
    return from && to && Vyk::ip_ipp::CopyPixelData(*from, *to);
}

bool VYKImage_Clone(const VYKImage* source, VYKImage* destination)
{
    if (!VYKImage_ClonePixels(source, destination)) return false;
    if (source == destination) return true;
    // Creation keeps valid EXIF of the destination, so the source's has to be set afterwards.
    const VYKExif exif = CopyProperties(source->GetExif());
    return destination->SetExifPointer(&exif, true);
}

bool VYKImage_IsRaw(const VYKImage* image) { return image && VYKExif_IsRaw(image->GetExif()); }

bool VYKImage_IsSRaw(const VYKImage* image) { return image && VYKExif_IsSRaw(&image->GetExif()); }

bool VYKImage_IsCRaw(const VYKImage* image) { return image && VYKExif_IsCRaw(&image->GetExif()); }
