/*
 * Holds pixels as one buffer per plane, which it either allocates and frees itself or borrows from
 * a caller. Constructors start with an error status and reach OK through Describe, so bad
 * arguments or missing memory show in the status. Views, channel views and sub-buffers all go
 * through CreateNoOwnership and share the memory of their source, which has to outlive them.
 * ownsPlanes_ decides whether FreePlanes gives memory back.
 */
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Foundation/Profiling/Profiling.h>

#include "Foundation/Log/FileLog.h"
#include "Foundation/Log/FunctionName.h"
#include "Foundation/Memory/LargeMemory.h"

#include <algorithm>
#include <limits>
#include <ostream>
#include <stdexcept>
#include <utility>

namespace Vyk
{

namespace
{

/// What is wrong with the format or size of new pixel data, or null.
const char* FindFault(SampleType type, SampleLayout layout, int width, int height)
{
    if (width == 0) return "PixelData's width cannot be set to zero.";
    if (height == 0) return "PixelData's height cannot be set to zero.";
    if (width < 0 || height < 0) return "PixelData's width and height cannot be negative.";
    // A count of zero planes here, or of zero bits below, stands for a format that is not
    // supported.
    if (GetNumPlanesOfSampleLayout(layout) == 0) return "PixelData does not support this SampleLayout.";
    if (GetNumBitsOfSampleType(type) == 0) return "PixelData does not support this SampleType.";
    return nullptr;
}

bool CheckFormatAndSize(SampleType type, SampleLayout layout, int width, int height)
{
    const char* fault = FindFault(type, layout, width, height);
    if (!fault) return true;
    LogErrorFmt("{}", fault);
    return FailFmt("{} : Error while checking args", "Vyk::PixelData::PixelData");
}

// With a single plane a row holds the samples of all channels, with several planes just one sample
// per pixel. At width 10, three 8-bit channels need 30 bytes in one plane, or 10 bytes in each of
// three. The 64-bit result lets the constructor detect rows that do not fit an int.
std::int64_t MinimumRowSize(SampleType type, SampleLayout layout, int width)
{
    const int samples = GetNumPlanesOfSampleLayout(layout) == 1 ? GetNumChannelsOfSampleLayout(layout) : 1;
    return std::int64_t{width} * samples * (GetNumBitsOfSampleType(type) / 8);
}

bool CheckPlanes(void* const* planes, int planeCount, SampleLayout layout)
{
    // The count is compared first because the loop below reads that many pointers from the array.
    if (planeCount != GetNumPlanesOfSampleLayout(layout))
        return FailFmt(
            "PixelData's constructor got incoherent information between pixel types and the number of "
            "buffers.");
    if (!planes) return FailFmt("PixelData's constructor got a null pointer instead of an array of buffers.");
    for (int i = 0; i < planeCount; ++i)
    {
        if (planes[i]) continue;
        return FailFmt("PixelData's input array of buffers has a NULL pointer at index {}.", i);
    }
    return true;
}

}  // namespace

PixelData::PixelData(Vyk::SampleType type, Vyk::SampleLayout layout, int width, int height,
                     const std::string& allocationLabel)
    : PixelData()
{
    // This status stands for the early returns below, until Describe replaces it.
    status_ = ERROR_INVALID_PARAMETERS;
    if (!CheckFormatAndSize(type, layout, width, height)) return;
    const std::int64_t rowSize = MinimumRowSize(type, layout, width);
    if (rowSize > std::numeric_limits<int>::max())
    {
        LogErrorFmt("PixelData's rows cannot have {} bytes.", rowSize);
        return;
    }

    const int planeCount = GetNumPlanesOfSampleLayout(layout);
    const std::size_t planeSize = static_cast<std::size_t>(rowSize) * static_cast<std::size_t>(height);
    // Ownership, stride and height are set before the first allocation, because FreePlanes needs
    // them if a later plane fails and the earlier ones must be given back.
    ownsPlanes_ = true;
    Describe(planeCount, type, layout, width, height, static_cast<int>(rowSize));
    for (int i = 0; i < planeCount; ++i)
    {
        planes_[i] = TakeMemory(planeSize);
        if (planes_[i]) continue;
        FileLogScope::MissMemory();
        LogErrorFmt("PixelData couldn't allocate the buffer for channel #{}.", i);
        LogErrorFmt("{} : Error while allocating pixel buffers", "Vyk::PixelData::PixelData");
        *this = PixelData();
        // The assignment above frees the planes obtained so far and also copies the status of the
        // empty object, so the error has to be set after it.
        status_ = ERROR_MEMORY_ALLOCATION_FAILED;
        return;
    }
    // Recorded only once every plane exists. FreePlanes hands the id back when the memory goes.
    allocationId_ = RecordImageAllocation(Size(), type, layout, planeSize * planeCount, {allocationLabel});
}

PixelData::PixelData(Vyk::SampleType type, Vyk::SampleLayout layout, const Vyk::Size& size,
                     const std::string& allocationLabel)
    : PixelData(type, layout, size.GetWidth(), size.GetHeight(), allocationLabel)
{
}

// Stores the caller's plane addresses without copying samples. On bad arguments no address is
// taken and the status stays ERROR_INVALID_PARAMETERS.
PixelData::PixelData(const NoOwnerShipTag&, void* const* planes, int planeCount, Vyk::SampleType type,
                     Vyk::SampleLayout layout, int width, int height, int rowStride)
{
    status_ = ERROR_INVALID_PARAMETERS;
    if (!CheckFormatAndSize(type, layout, width, height) || !CheckPlanes(planes, planeCount, layout)) return;
    const std::int64_t rowSize = MinimumRowSize(type, layout, width);
    // A larger stride is fine: GetSubBuffer relies on it, as its narrower rows keep the stride of
    // the source.
    if (rowStride < rowSize)
    {
        LogErrorFmt("Stride can't be smaller than a buffer line of sample ({}<{})", rowStride, rowSize);
        return;
    }
    std::copy_n(planes, planeCount, planes_.begin());
    Describe(planeCount, type, layout, width, height, rowStride);
}

PixelData::PixelData(PixelData&& other) noexcept { *this = std::move(other); }

// Afterwards the source still has its addresses and description, but neither ownership nor the
// allocation id, so the planes are freed once.
PixelData& PixelData::operator=(PixelData&& other) noexcept
{
    if (this == &other) return *this;
    // Has to come before Describe, since the size of the old planes is computed from the old
    // stride and height.
    FreePlanes();
    planes_ = other.planes_;
    ownsPlanes_ = std::exchange(other.ownsPlanes_, false);
    Describe(other.planeCount_, other.type_, other.layout_, other.width_, other.height_, other.rowStride_);
    // Describe has just set OK, so the status of the source is copied after it; otherwise invalid
    // data would turn valid by a move.
    status_ = other.status_;
    allocationId_ = std::exchange(other.allocationId_, 0);
    return *this;
}

PixelData::~PixelData() { FreePlanes(); }

void PixelData::Describe(int planeCount, Vyk::SampleType type, Vyk::SampleLayout layout, int width,
                         int height, int rowStride)
{
    status_ = OK;
    planeCount_ = planeCount;
    type_ = type;
    layout_ = layout;
    width_ = width;
    height_ = height;
    rowStride_ = rowStride;
}

// Does nothing for borrowed planes. Clearing ownsPlanes_ makes a second call harmless to the
// memory already returned.
void PixelData::FreePlanes() noexcept
{
    if (!ownsPlanes_) return;
    // Owned planes have no gaps between rows, so this equals the size requested in the
    // constructor. The leading 64-bit factor keeps the product from being computed in int.
    const std::uint64_t planeSize = std::uint64_t{1} * rowStride_ * height_;
    for (void* plane : planes_)
        ReturnMemory(plane, planeSize);
    planes_ = {};
    ownsPlanes_ = false;
    RecordImageDeallocation(std::exchange(allocationId_, 0));
}

// Since these overloads are noexcept, a new expression yields null when memory for the object is
// missing, without running the constructor. Callers therefore test the pointer as well as the
// status.
void* PixelData::operator new(std::size_t size) noexcept { return ::operator new(size, std::nothrow); }
void* PixelData::operator new(std::size_t size, const std::nothrow_t&) noexcept
{
    return ::operator new(size, std::nothrow);
}
void PixelData::operator delete(void* memory) noexcept { ::operator delete(memory); }
void PixelData::operator delete(void* memory, const std::nothrow_t&) noexcept { ::operator delete(memory); }

// Bad arguments do not give null: the returned object then carries an error status, which the
// caller has to check. Null means that the object itself could not be allocated.
std::unique_ptr<PixelData> PixelData::CreateNoOwnership(void* const* planes, int planeCount,
                                                        Vyk::SampleType type, Vyk::SampleLayout layout,
                                                        int width, int height, int rowStride)
{
    return std::unique_ptr<PixelData>(
        new PixelData(NoOwnerShipTag(), planes, planeCount, type, layout, width, height, rowStride));
}

std::unique_ptr<PixelData> PixelData::CreateNoOwnership(void* const* planes, int planeCount,
                                                        Vyk::SampleType type, Vyk::SampleLayout layout,
                                                        const Vyk::Size& size, int rowStride)
{
    return CreateNoOwnership(planes, planeCount, type, layout, size.GetWidth(), size.GetHeight(), rowStride);
}

std::unique_ptr<const PixelData> PixelData::CreateNoOwnership(const void* const* planes, int planeCount,
                                                              Vyk::SampleType type, Vyk::SampleLayout layout,
                                                              int width, int height, int rowStride)
{
    // Const is cast away only to share the code above; the result points to const again.
    return CreateNoOwnership(const_cast<void* const*>(planes), planeCount, type, layout, width, height,
                             rowStride);
}

std::unique_ptr<const PixelData> PixelData::CreateNoOwnership(const void* const* planes, int planeCount,
                                                              Vyk::SampleType type, Vyk::SampleLayout layout,
                                                              const Vyk::Size& size, int rowStride)
{
    return CreateNoOwnership(planes, planeCount, type, layout, size.GetWidth(), size.GetHeight(), rowStride);
}

std::unique_ptr<PixelData> PixelData::View()
{
    return CreateNoOwnership(Buffers(), planeCount_, type_, layout_, Size(), rowStride_);
}

std::unique_ptr<const PixelData> PixelData::View() const { return const_cast<PixelData*>(this)->View(); }

// The view describes one plane as kSampleLayoutY. Channels that share a single plane are refused,
// because neighbouring samples there belong to different channels, which a row stride alone cannot
// express.
std::unique_ptr<PixelData> PixelData::GetChannelView(int channel)
{
    if (planeCount_ == 1 && NumChannels() > 1)
        return FailFmt<nullptr>("{} : Only support plannar.", VYK_FUNCTION);
    if (channel >= planeCount_)
        return FailFmt<nullptr>("{} : Index is bigger than the numbers of buffers [{}].", VYK_FUNCTION,
                                planeCount_);
    void* plane = Buffer(channel);
    return CreateNoOwnership(&plane, 1, type_, kSampleLayoutY, Size(), rowStride_);
}

std::unique_ptr<const PixelData> PixelData::GetChannelView(int channel) const
{
    return const_cast<PixelData*>(this)->GetChannelView(channel);
}

// The region is clipped to the data, so the result can be smaller than asked for: at width 100, a
// region from x = 90 with width 20 gives 10 columns. Samples are shared, and writing to the result
// changes the source.
std::unique_ptr<PixelData> PixelData::GetSubBuffer(const Rect& regionOfInterest)
{
    Rect rect = Rect::FromSize(Size());
    if (!rect.Clip(regionOfInterest)) return FailFmt<nullptr>("{} : invalid roi.", VYK_FUNCTION);
    // One offset serves all planes, as they share row stride and pixel stride. With a row stride
    // of 100 and a pixel stride of 1, the pixel (3, 2) lies at byte 203.
    const std::ptrdiff_t offset =
        std::ptrdiff_t{rect.GetY()} * rowStride_ + std::ptrdiff_t{rect.GetX()} * PixelStride();
    std::array<void*, kMaxPlanes> planes{};
    for (int i = 0; i < planeCount_; ++i)
        planes[i] = static_cast<std::byte*>(planes_[i]) + offset;
    return CreateNoOwnership(planes.data(), planeCount_, type_, layout_, rect.GetSize(), rowStride_);
}

std::unique_ptr<const PixelData> PixelData::GetSubBuffer(const Rect& regionOfInterest) const
{
    return const_cast<PixelData*>(this)->GetSubBuffer(regionOfInterest);
}

// Compares addresses and descriptions, not samples. Invalid data shares buffers with nothing, not
// even with itself.
bool ShareSameBuffers(const PixelData& first, const PixelData& second)
{
    const auto specification = [](const PixelData& data) {
        return std::tuple(data.GetStatus(), data.Width(), data.Height(), data.RowStride(), data.SampleType(),
                          data.SampleLayout(), data.NumBuffers());
    };
    // The specification includes the number of buffers, so std::equal runs only when both sides
    // have equally many addresses.
    return !first.IsInvalid() && specification(first) == specification(second) &&
           std::equal(first.Buffers(), first.Buffers() + first.NumBuffers(), second.Buffers());
}

std::ostream& operator<<(std::ostream& stream, PixelData::Status status)
{
    switch (status)
    {
        case PixelData::OK: return stream << "OK";
        case PixelData::ERROR_UNDEFINED: return stream << "ERROR_UNDEFINED";
        case PixelData::ERROR_INVALID_PARAMETERS: return stream << "ERROR_INVALID_PARAMETERS";
        case PixelData::ERROR_MEMORY_ALLOCATION_FAILED: return stream << "ERROR_MEMORY_ALLOCATION_FAILED";
    }
    // Reached only by a value outside the enumerators, such as one cast from an integer.
    throw std::runtime_error(
        fmt::format("{}: unknown status code {}", VYK_FUNCTION, static_cast<std::int32_t>(status)));
}

}  // namespace Vyk
