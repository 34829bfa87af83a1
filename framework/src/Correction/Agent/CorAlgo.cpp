/*
 * Supplies default behaviour for correction algorithms and the memory for their results. The
 * defaults in CorAlgo keep the region and the image description as they are and allocate nothing.
 * CCorAlgoBase adds two kinds of output: a heap image handed to the caller and reused while it
 * fits, or an image lent by the allocator or by the object itself. Prepare runs Finish first, so
 * the pixels of an output lent by the object do not outlast the next Prepare.
 */
#include <Vyk/Correction/Agent/CorAlgo.h>
#include <Vyk/Correction/Agent/OutputImageAllocator.h>

#include <utility>

namespace
{

/// Whether the memory of the image serves for the description too.
bool CanReuse(const VYKImage& image, const VYKImageInfo& info)
{
    return image.HasMemoryBuffers() && image.GetSize() == info.GetSize() &&
           image.GetSampleLayout() == info.GetSampleLayout() &&
           image.GetChannelBitCount() == info.GetChannelBitCount();
}

}  // namespace

CorAlgo::~CorAlgo() = default;

bool CorAlgo::ComputeInputROI(const Vyk::Rect& outputROI, Vyk::Rect& inputROI, const VYKImageInfo&,
                              const VYKImageInfo&)
{
    if (!IsROISupported()) return false;
    inputROI = outputROI;
    return true;
}

bool CorAlgo::ComputeOutputInfos(const VYKImageInfo& input, VYKImageInfo& output) const
{
    output = input;
    return true;
}

bool CorAlgo::AllocateOutputImage(VYKImage*&, const VYKImageInfo&, const Vyk::Rect*, const Vyk::Rect*)
{
    return false;
}

CCorAlgoBase::~CCorAlgoBase() = default;

bool CCorAlgoBase::Prepare(CompositeModel&, const VYKImageInfo* info)
{
    Finish();
    ReadCursors();
    return info != nullptr;
}

bool CCorAlgoBase::Finish() { return DeallocateOutputImage(); }

bool CCorAlgoBase::AllocateOutputImage(VYKImage*& output, const VYKImageInfo& info,
                                       const Vyk::Rect* outputROI, const Vyk::Rect* inputROI)
{
    // The output region counts only for an algorithm that asks for it and does not work in place;
    // otherwise the input region decides.
    const Vyk::Rect* const rect = UseOutputROIForVFRAllocation() && !IsInPlace() ? outputROI : inputROI;
    // A virtual full resolution image must also include the wanted rectangle. Without a rectangle
    // such an image is replaced.
    if (output && CanReuse(*output, info) &&
        (!output->IsVirtualFullRes() || (rect && output->GetVirtualFullResRect().Includes(*rect))))
        return true;

    // The description and the rectangle may be the old image's, so only its pixels go first.
    const std::unique_ptr<VYKImage> old(std::exchange(output, nullptr));
    if (old) old->ReleasePixelBuffer();
    auto image = std::make_unique<VYKImage>();
    if (VYKImage_Create(image.get(), &info, IsVFRSupported() ? rect : nullptr, "")) output = image.release();
    return true;
}

bool CCorAlgoBase::AllocateOutputImage(const VYKImageInfo* info, VYKImage*& output)
{
    if (CorAlgoOutputImageAllocator* const allocator = GetOutputImageAllocator())
        return allocator->Allocate(info, output);
    // The object keeps ownership of this image and the next call refills it, so the caller must
    // not delete it.
    m_OutputImage.ReleasePixelBuffer();
    if (!VYKImage_Create(&m_OutputImage, info, nullptr, "")) return false;
    output = &m_OutputImage;
    return true;
}

bool CCorAlgoBase::DeallocateOutputImage() { return m_OutputImage.Destroy(); }
