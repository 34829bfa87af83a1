/*
 * Builds pixel data that owns its memory from number text or from an NPY file. The text parser
 * reports failure by returning null, the NPY parser by throwing. For NPY, the array dimensions are
 * taken as planes, height, width and samples per pixel; a borrowed view is laid over the loaded
 * bytes and then copied, because the array ends with the call.
 */
#include <Vyk/Core/Pixels/PixelDataImport.h>
#include <Vyk/PixelProcessing/Operations/PixelCopy.h>

#include "Foundation/Files/NpyHeader.h"
#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"

#include <algorithm>
#include <limits>
#include <locale>
#include <sstream>
#include <stdexcept>

namespace Vyk
{

namespace
{

// Several planes go only with one sample per pixel: 3 planes of 1 sample are planar RGB, 1 plane
// of 3 samples is interlaced RGB. Pairs not listed throw.
SampleLayout GetLayout(std::uint32_t planes, std::uint32_t samplesPerPixel)
{
    if (planes == 1 && samplesPerPixel == 1) return kSampleLayoutY;
    if (planes == 1 && samplesPerPixel == 2) return kSampleLayoutYA_Interlaced;
    if (planes == 1 && samplesPerPixel == 3) return kSampleLayoutRGB_Interlaced;
    if (planes == 1 && samplesPerPixel == 4) return kSampleLayoutRGBA_Interlaced;
    if (planes == 2 && samplesPerPixel == 1) return kSampleLayoutYA_Planar;
    if (planes == 3 && samplesPerPixel == 1) return kSampleLayoutRGB_Planar;
    if (planes == 4 && samplesPerPixel == 1) return kSampleLayoutRGBA_Planar;
    throw std::runtime_error("Unsupported SampleLayout found in NPY file");
}

}  // namespace

PixelData* ParseMatlabToPixelData(int width, int height, const char* text)
{
    std::string numbers(text);
    // A comma counts as a decimal sign, so "0,5" is read as 0.5 and numbers have to be separated
    // by white space. The classic locale below makes the point valid whatever the global locale
    // is.
    std::ranges::replace(numbers, ',', '.');
    std::istringstream stream(numbers);
    stream.imbue(std::locale::classic());

    std::unique_ptr<PixelData> result(new PixelData(kSampleType32f, kSampleLayoutY, width, height, ""));
    if (!result || result->IsInvalid()) return nullptr;
    float* samples = static_cast<float*>(result->Buffer(0));
    const std::size_t count = static_cast<std::size_t>(width) * static_cast<std::size_t>(height);
    // Rows of owned data follow each other without gaps, so all samples can be filled as one run,
    // row by row. Numbers beyond count are ignored.
    for (std::size_t i = 0; i < count; ++i)
    {
        if (stream >> samples[i]) continue;
        return FailFmt<nullptr>("{}: found {} numbers instead of {}", VYK_FUNCTION, i, count);
    }
    // The caller becomes the owner and has to delete the result.
    return result.release();
}

PixelData ParseNPYToPixelData_throws(const std::string& path)
{
    NPYElementType elementType;
    const NPYArray array = ReadNPYArray_throws(path, elementType);
    const auto [planes, height, width, samplesPerPixel] = array.dims;
    const SampleLayout layout = GetLayout(planes, samplesPerPixel);
    const SampleType type = GetSampleTypeOfNPYElement_throws(elementType);

    const std::uint64_t rowSize = std::uint64_t{width} * samplesPerPixel * elementType.itemSize;
    // Row size and height are both narrowed to int later, so larger values are refused here.
    if (std::max<std::uint64_t>(rowSize, height) > std::numeric_limits<int>::max())
        throw std::runtime_error("Unsupported size found in NPY file");
    std::array<const void*, 4> addresses{};
    // The planes lie one after another in the file: with 30 bytes per row and height 4, plane 2
    // starts at byte 240.
    for (std::uint32_t plane = 0; plane < planes; ++plane)
        addresses[plane] = array.data.data() + plane * rowSize * height;
    const auto view = PixelData::CreateNoOwnership(addresses.data(), static_cast<int>(planes), type, layout,
                                                   array.GetSize(), static_cast<int>(rowSize));

    PixelData result(type, layout, array.GetSize(), "");
    if (!view || !ip_ipp::CopyPixelData(*view, result))
        throw std::runtime_error("Vyk::CopyPixelData(*interpretedResult, result) ; condition failed.");
    return result;
}

}  // namespace Vyk
