#pragma once

#include <Vyk/Core/CStyle/VYKBuffer.h>
#include <Vyk/Foundation/Memory/MemoryBuffer.h>
#include <Vyk/Metadata/Exif/ExifStore.h>

#include <iosfwd>
#include <optional>
#include <string>
#include <vector>

/// A buffer that owns its memory. Copies share it.
class VYK_API VYKMemoryImage : public VYKBuffer
{
public:
    VYKMemoryImage() = default;
    VYKMemoryImage(int width, int height, Vyk::SampleType type, Vyk::SampleLayout layout,
                   std::uint64_t rowAlignment = 0, int rowByteSize = 0)
        : VYKBuffer(width, height, type, layout, rowAlignment, rowByteSize)
    {
    }
    explicit VYKMemoryImage(const VYKBuffer& buffer) : VYKBuffer(buffer) {}
    VYKMemoryImage(const VYKMemoryImage&) = default;
    VYKMemoryImage& operator=(const VYKMemoryImage&) = default;
    ~VYKMemoryImage() override;

    /// Replaces the memory by new one for the whole image. It is not cleared.
    bool AllocatePixelBuffer(const std::string& allocationLabel);

    /// The same, with memory for a rectangle of the image only.
    bool AllocatePixelBuffer(const Vyk::Rect* validRect, const std::string& allocationLabel);

    /// Keeps the description.
    void ReleasePixelBuffer();

    /// Whether each plane has a memory block of its own. A change moves the pixels.
    bool GetMultiBufferAllocation() const { return multiBufferAllocation_; }
    void SetMultiBufferAllocation(bool multiBufferAllocation);

    bool HasMemoryBuffers() const { return !memoryBlocks_.empty(); }

    /// Whether the memory still holds the image as it is described now. Of borrowed memory only the length of
    /// the rows is known.
    bool HoldsDescribedPixels() const;

    /// Whether pixels of the rectangle lie beyond the memory, as after a SetSize without Create. They are
    /// never read or written.
    bool ExceedsMemory(const Vyk::Rect& rect) const;

    /// Bytes of one memory block. Throws std::out_of_range.
    std::uint64_t GetAllocatedBufferSize(std::size_t block) const;

private:
    struct MemoryBlock
    {
        Vyk::MemoryBuffer buffer;
        std::uint64_t size;
        std::int64_t offset;  ///< of its first pixel from pixel (0, 0)
    };

    void AllocatePlanes(const Vyk::Rect& rect);

    bool multiBufferAllocation_ = true;
    std::vector<MemoryBlock> memoryBlocks_;
    std::shared_ptr<const void> allocationRecord_;  ///< reports the end of the memory to the profiler
};

/// An image in memory with its EXIF properties. Copies share the pixels, and the properties too unless the
/// source owns them.
class VYK_API VYKImage : public VYKMemoryImage
{
public:
    VYKImage();
    VYKImage(int width, int height, Vyk::SampleType type, Vyk::SampleLayout layout,
             std::uint64_t rowAlignment = 0, int rowByteSize = 0);
    VYKImage(const Vyk::Size& size, Vyk::SampleType type, Vyk::SampleLayout layout,
             std::uint64_t rowAlignment = 0, int rowByteSize = 0);
    VYKImage(const VYKImage& other);
    VYKImage& operator=(const VYKImage& other);
    ~VYKImage() override;

    /// Allocates pixels for the current description and starts with empty properties.
    bool Create(const Vyk::Rect* validRect, const std::string& allocationLabel);

    /// Releases the pixels and forgets the size and the rectangle.
    bool Destroy();

    VYKExif& GetExif() { return exif_; }
    const VYKExif& GetExif() const { return exif_; }
    bool OwnsExif() const { return ownsExif_; }

    /// Shares the properties of another store.
    bool SetExifPointer(const VYKExif* exif, bool takeOwnership);

    /// Leaves the image without properties. True when it destroyed some that it owned.
    bool UnsetExifPointer(bool destroy);

    /// Makes the output show a part of this image. It keeps the pixels alive.
    bool GetSubImage(VYKImage& output, int x, int y, int width, int height) const;

    /// The same image with pixels in the rectangle only; empty unless all of it has pixels.
    std::optional<VYKImage> GetVirtualFullResView(const Vyk::Rect& rect);
    const std::optional<VYKImage> GetVirtualFullResView(const Vyk::Rect& rect) const;

private:
    void CopyExif(const VYKImage& other);

    VYKExif exif_;
    bool ownsExif_ = true;
};

/// An image that can take over the content of another.
class VYK_API VYKImageLocal : public VYKImage
{
public:
    using VYKImage::VYKImage;
    ~VYKImageLocal() override;

    /// Takes the content of the other image, which is left empty.
    bool Reset(VYKImage& other);

    /// Starts anew with pixels for the description.
    bool Reset(const VYKImageInfo& info, const Vyk::Rect* validRect);
};

/// All samples as text, a line for each row.
VYK_API std::ostream& operator<<(std::ostream& stream, const VYKImage& image);

/// Allocates pixels, unless the image has them already, and keeps the properties. With a rectangle only that
/// part of the image gets memory.
VYK_API bool VYKImage_Create(VYKImage* image, int width, int height, Vyk::SampleType type,
                             Vyk::SampleLayout layout, const Vyk::Rect* validRect,
                             const std::string& allocationLabel,
                             std::optional<std::uint64_t> rowAlignment = std::nullopt);
VYK_API bool VYKImage_Create(VYKImage* image, const Vyk::Size& size, Vyk::SampleType type,
                             Vyk::SampleLayout layout, const Vyk::Rect* validRect,
                             const std::string& allocationLabel,
                             std::optional<std::uint64_t> rowAlignment = std::nullopt);
VYK_API bool VYKImage_Create(VYKImage* image, const VYKImageInfo* info, const Vyk::Rect* validRect,
                             const std::string& allocationLabel);

/// Allocates pixels for the image's own description.
VYK_API bool VYKImage_Create(VYKImage* image, const std::string& allocationLabel);

/// Allocates pixels like the model's and copies its properties, not its pixels.
VYK_API bool VYKImage_Create(VYKImage* image, const VYKImage* model, const std::string& allocationLabel);

VYK_API bool VYKImage_Destroy(VYKImage* image);

/// Copies pixels and properties.
VYK_API bool VYKImage_Clone(const VYKImage* source, VYKImage* destination);
VYK_API bool VYKImage_ClonePixels(const VYKImage* source, VYKImage* destination);

VYK_API bool VYKImage_IsRaw(const VYKImage* image);
VYK_API bool VYKImage_IsSRaw(const VYKImage* image);
VYK_API bool VYKImage_IsCRaw(const VYKImage* image);
