/*
 * Writes pixels and 3D lookup tables as NPY files with four dimensions. Both overloads copy their
 * data tightly packed into an NPYArray and pass it on with its element type. Pixels are ordered by
 * plane, row, column and channel, and errors are raised as exceptions.
 */
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Diagnostics/Dumps/DumpManager.h>
#include <Vyk/Foundation/Files/NpyArray.h>
#include <Vyk/Foundation/Math/Lut3DStorage.h>
#include <Vyk/PixelProcessing/Operations/PixelCopy.h>

#include "Foundation/Errors/Checks.h"

#include <array>
#include <cstring>
#include <stdexcept>

#include <fmt/ostream.h>

namespace Vyk
{

namespace
{

// The file needs the type of its elements. Types not listed throw before anything is allocated or
// written.
const std::type_info& GetElementType(SampleType type)
{
    switch (type)
    {
        case kSampleType8u: return typeid(unsigned char);
        case kSampleType16s: return typeid(short);
        case kSampleType16u: return typeid(unsigned short);
        case kSampleType32f: return typeid(float);
        default: throw std::runtime_error(fmt::format("DispatchOn : {} not in range.", fmt::streamed(type)));
    }
}

}  // namespace

void DumpManager::DumpNumpy(const PixelData& pixelData, const std::string& path)
{
    const std::type_info& elementType = GetElementType(pixelData.SampleType());
    const int planeCount = pixelData.NumBuffers();
    const int rowSize = pixelData.Width() * pixelData.PixelStride();
    // The leading size_t makes the product be computed in that type, so large planes don't
    // overflow int.
    const std::size_t planeSize = std::size_t{1} * rowSize * pixelData.Height();
    NPYArray array;
    // Three planes of 640 by 480 give {3, 480, 640, 1}; a single buffer with three interleaved
    // channels gives {1, 480, 640, 3}.
    array.dims = {static_cast<std::uint32_t>(planeCount), static_cast<std::uint32_t>(pixelData.Height()),
                  static_cast<std::uint32_t>(pixelData.Width()),
                  static_cast<std::uint32_t>(pixelData.IsPlanar() ? 1 : pixelData.NumChannels())};
    array.data.resize(planeSize * planeCount);

    std::array<void*, 4> planes{};
    // Each plane starts right behind the one before. The table of pointers has room for four
    // planes.
    for (int plane = 0; plane < planeCount; ++plane)
        planes[plane] = array.data.data() + plane * planeSize;
    // A view onto the bytes of the array, so that the copy below fills the array directly and
    // leaves out padding between the source rows.
    const auto view = PixelData::CreateNoOwnership(planes.data(), planeCount, pixelData.SampleType(),
                                                   pixelData.SampleLayout(), pixelData.Size(), rowSize);
    Require(view && ip_ipp::CopyPixelData(pixelData, *view),
            "Vyk::CopyPixelData(pixelData, *wrappedPixelData)");
    WriteNPYArray_throws(path, array, elementType);
}

void DumpManager::DumpNumpy(const Lut3D::Storage& lut, const std::string& path)
{
    const auto [first, second, third] = lut.GetShape();
    const std::vector<float>& samples = lut.GetData();
    NPYArray array;
    array.dims = {static_cast<std::uint32_t>(first), static_cast<std::uint32_t>(second),
                  static_cast<std::uint32_t>(third), static_cast<std::uint32_t>(lut.GetComponentsPerCell())};
    array.data.resize(samples.size() * sizeof(float));
    // An empty table is skipped, because memcpy must not get null pointers even for zero bytes.
    if (!samples.empty()) std::memcpy(array.data.data(), samples.data(), array.data.size());
    WriteNPYArray_throws(path, array, typeid(float));
}

}  // namespace Vyk
