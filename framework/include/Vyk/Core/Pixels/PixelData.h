#pragma once

#include <Vyk/Foundation/Export.h>
#include <Vyk/Foundation/Geometry/Rect.h>
#include <Vyk/Foundation/Geometry/Size.h>
#include <Vyk/Foundation/Samples/SampleFormat.h>

#include <array>
#include <cstddef>
#include <cstdint>
#include <iosfwd>
#include <memory>
#include <new>
#include <string>

namespace Vyk
{

/// The pixels of one image: planes of samples that it owns or borrows. Construction never throws; the status
/// tells whether it succeeded.
class VYK_API PixelData
{
public:
    enum Status : std::int32_t
    {
        OK = 0,
        ERROR_UNDEFINED = 1,
        ERROR_INVALID_PARAMETERS = 2,
        ERROR_MEMORY_ALLOCATION_FAILED = 3,
    };

    /// Chooses the constructor that borrows its planes.
    struct NoOwnerShipTag
    {
    };

    /// Allocates planes without clearing them. The label names them in profiles.
    PixelData(Vyk::SampleType type, Vyk::SampleLayout layout, int width, int height,
              const std::string& allocationLabel);
    PixelData(Vyk::SampleType type, Vyk::SampleLayout layout, const Vyk::Size& size,
              const std::string& allocationLabel);

    PixelData(const NoOwnerShipTag&, void* const* planes, int planeCount, Vyk::SampleType type,
              Vyk::SampleLayout layout, int width, int height, int rowStride);

    /// The source stays a view of the same planes.
    PixelData(PixelData&& other) noexcept;
    PixelData& operator=(PixelData&& other) noexcept;
    ~PixelData();

    /// Null instead of an exception, which the factories below pass on.
    static void* operator new(std::size_t size) noexcept;
    static void* operator new(std::size_t size, const std::nothrow_t&) noexcept;
    static void operator delete(void* memory) noexcept;
    static void operator delete(void* memory, const std::nothrow_t&) noexcept;

    /// Views of planes that the caller keeps alive.
    static std::unique_ptr<PixelData> CreateNoOwnership(void* const* planes, int planeCount,
                                                        Vyk::SampleType type, Vyk::SampleLayout layout,
                                                        int width, int height, int rowStride);
    static std::unique_ptr<PixelData> CreateNoOwnership(void* const* planes, int planeCount,
                                                        Vyk::SampleType type, Vyk::SampleLayout layout,
                                                        const Vyk::Size& size, int rowStride);
    static std::unique_ptr<const PixelData> CreateNoOwnership(const void* const* planes, int planeCount,
                                                              Vyk::SampleType type, Vyk::SampleLayout layout,
                                                              int width, int height, int rowStride);
    static std::unique_ptr<const PixelData> CreateNoOwnership(const void* const* planes, int planeCount,
                                                              Vyk::SampleType type, Vyk::SampleLayout layout,
                                                              const Vyk::Size& size, int rowStride);

    Status GetStatus() const { return status_; }
    bool IsInvalid() const { return status_ != OK; }

    Vyk::SampleType SampleType() const { return type_; }
    Vyk::SampleLayout SampleLayout() const { return layout_; }
    int Width() const { return width_; }
    int Height() const { return height_; }
    Vyk::Size Size() const { return Vyk::Size(width_, height_); }
    int NumPixels() const { return Vyk::Details::LimitToInt(std::int64_t{width_} * height_); }
    int NumBitsPerSample() const { return GetNumBitsOfSampleType(type_); }
    int NumChannels() const { return GetNumChannelsOfSampleLayout(layout_); }

    /// Whether each channel has a plane of its own.
    bool IsPlanar() const { return IsPlanarSampleLayout(layout_); }

    int NumBuffers() const { return planeCount_; }
    void** Buffers() { return planeCount_ > 0 ? planes_.data() : nullptr; }
    const void* const* Buffers() const { return planeCount_ > 0 ? planes_.data() : nullptr; }

    /// The first byte of a plane, or null for a plane that the image does not have.
    void* Buffer(int index) { return index >= 0 && index < planeCount_ ? planes_[index] : nullptr; }
    const void* Buffer(int index) const { return ConstBuffer(index); }
    const void* ConstBuffer(int index) const
    {
        return index >= 0 && index < planeCount_ ? planes_[index] : nullptr;
    }

    /// Bytes from one row to the next, the same in all planes.
    int RowStride() const { return rowStride_; }
    int Stride() const { return rowStride_; }

    /// Bytes from one pixel to the next within a plane.
    int PixelStride() const { return NumBitsPerSample() / 8 * (IsPlanar() ? 1 : NumChannels()); }

    /// Views borrow the planes and must not outlive them.
    std::unique_ptr<PixelData> View();
    std::unique_ptr<const PixelData> View() const;

    /// One plane of a planar image, as a gray image.
    std::unique_ptr<PixelData> GetChannelView(int channel);
    std::unique_ptr<const PixelData> GetChannelView(int channel) const;

    /// The part of the image inside the rectangle; null when there is none.
    std::unique_ptr<PixelData> GetSubBuffer(const Rect& regionOfInterest);
    std::unique_ptr<const PixelData> GetSubBuffer(const Rect& regionOfInterest) const;

private:
    static constexpr int kMaxPlanes = 4;

    PixelData() = default;
    void Describe(int planeCount, Vyk::SampleType type, Vyk::SampleLayout layout, int width, int height,
                  int rowStride);
    void FreePlanes() noexcept;

    Status status_ = ERROR_UNDEFINED;
    std::array<void*, kMaxPlanes> planes_{};
    bool ownsPlanes_ = false;
    int planeCount_ = 0;
    Vyk::SampleType type_ = kSampleTypeUnknown;
    Vyk::SampleLayout layout_ = kSampleLayoutUnknown;
    int width_ = 0;
    int height_ = 0;
    int rowStride_ = 0;
    int allocationId_ = 0;  ///< of the profiler
};

/// Whether both show the same pixels of the same planes.
VYK_API bool ShareSameBuffers(const PixelData& first, const PixelData& second);

/// All samples as text, a line for each row.
VYK_API std::string ToString(const PixelData& pixelData);
VYK_API std::ostream& operator<<(std::ostream& stream, const PixelData& pixelData);
VYK_API std::ostream& operator<<(std::ostream& stream, PixelData::Status status);

}  // namespace Vyk
