/*
 * Writes bare samples to files, with no header, so a reader must know size, type and layout.
 * Pixels go out plane by plane and row by row, optionally as floats or with a file for each plane.
 * Vectors of numbers are written as they stand, and vectors of pairs or complex numbers are split
 * into two halves first. Nothing is returned to the caller.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Diagnostics/Dumps/ImageDump.h>
#include <Vyk/Diagnostics/Dumps/RawDump.h>
#include <Vyk/PixelProcessing/Conversion/PixelConversion.h>

#include "Diagnostics/Dumps/DumpFlags.h"
#include "Foundation/Files/SafeFileWriter.h"
#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Samples/SampleDispatch.h"
#include "PixelProcessing/PixelRows.h"

namespace Vyk
{

namespace
{

constexpr const char* kName = "Vyk::DumpRaw";

// Writes `planeCount` planes from `firstPlane` on, one behind the other. Going row by row leaves
// out any padding between rows. A failed write returns before Commit, which is reached only once
// every row is written.
void WritePlanes(const PixelData& pixels, int firstPlane, int planeCount, const std::string& fileName)
{
    SafeFileWriter file(fileName);
    const std::size_t rowSize = std::size_t(pixels.Width()) * std::size_t(pixels.PixelStride());
    for (int plane = firstPlane; plane < firstPlane + planeCount; ++plane)
        for (int y = 0; y < pixels.Height(); ++y)
            if (!file.Write(RowOf<std::byte>(pixels, plane, y).data(), rowSize)) return;
    file.Commit();
}

void WriteNumbers(const std::vector<float>& numbers, const std::string& fileName)
{
    SafeFileWriter file(fileName);
    if (file.Write(numbers.data(), numbers.size() * sizeof(float))) file.Commit();
}

/// Writes the first parts of all elements, then the second ones.
template <class T, class First, class Second>
void WriteParts(const std::vector<T>* elements, const std::string& fileName, First first, Second second)
{
    if (!elements)
    {
        LogErrorFmt("{}: invalid pointer", kName);
        return;
    }
    std::vector<float> numbers;
    numbers.reserve(2 * elements->size());
    // The pairs (1,2) and (3,4) are written as 1, 3, 2, 4.
    std::ranges::transform(*elements, std::back_inserter(numbers), first);
    std::ranges::transform(*elements, std::back_inserter(numbers), second);
    WriteNumbers(numbers, fileName);
}

}  // namespace

void DumpRaw(const PixelData* pixels, const std::string& fileName, int flags)
{
    if (!pixels)
    {
        LogErrorFmt("{}: invalid pointer", kName);
        return;
    }
    // Unknown sample types end the dump without a message, before a view is asked for.
    if (!IsKnownType(pixels->SampleType())) return;
    // Without the flag the view is asked for in the type the pixels already have.
    const auto samples =
        PixelDataViewAs(*pixels, flags & kDumpFlagConvertTo32f ? kSampleType32f : pixels->SampleType());
    if (!samples) return;
    // All planes share one file unless the flag asks for a file each; those are then named like
    // the plane files of image dumps, such as "tone-buffer1.raw".
    if (!(flags & kDumpFlagFilePerPlane)) return WritePlanes(*samples, 0, samples->NumBuffers(), fileName);
    for (int plane = 0; plane < samples->NumBuffers(); ++plane)
        WritePlanes(*samples, plane, 1, GetPlaneDumpFileName(fileName, plane));
}

void DumpRaw(const VYKMemoryImage* image, const std::string& fileName, int flags)
{
    // A null image becomes null pixels, which the overload above logs.
    DumpRaw(image ? image->GetPixelData().get() : nullptr, fileName, flags);
}

// The flags have no effect on vectors, whose elements are floats already.
void DumpRaw(const std::vector<float>* values, const std::string& fileName, int)
{
    if (values)
        WriteNumbers(*values, fileName);
    else
        LogErrorFmt("{}: invalid pointer", kName);
}

void DumpRaw(const std::vector<std::pair<float, float>>* values, const std::string& fileName, int)
{
    WriteParts(values, fileName, &std::pair<float, float>::first, &std::pair<float, float>::second);
}

// All real parts come first, then all imaginary parts.
void DumpRaw(const std::vector<std::complex<float>>* values, const std::string& fileName, int)
{
    WriteParts(
        values, fileName, [](const auto& value) { return value.real(); },
        [](const auto& value) { return value.imag(); });
}

}  // namespace Vyk
