/*
 * Checks whether pixel data suits an operation and answers with a bool, with messages for the log.
 * The comparison of sizes is the base: the checks of specifications and of channel numbers call it
 * first and stop if it fails. Pixel data and image infos share one test of type and layout. The
 * matrix check stands apart and looks at coefficients alone.
 */
#include <Vyk/Core/CStyle/VYKImageInfo.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Core/Pixels/PixelDataChecks.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Log/FunctionName.h"

#include <algorithm>
#include <cmath>

namespace Vyk
{

namespace
{

// An empty list sets no limit, so a caller can restrict the type and leave the layout open, or the
// reverse.
template <class T>
bool IsEnumInList(T value, std::initializer_list<T> list, const char* label, bool log)
{
    if (list.size() == 0 || std::ranges::find(list, value) != list.end()) return true;
    if (log) LogErrorFmt("{} : invalid {} {}.", "`anonymous-namespace'::IsEnumInList", label, value);
    return false;
}

bool CheckTypeAndLayout(SampleType type, SampleLayout layout, std::initializer_list<SampleType> types,
                        std::initializer_list<SampleLayout> layouts, bool log)
{
    // The layout is not looked at once the type has failed, so at most one of the two is logged.
    return IsEnumInList(type, types, "type", log) && IsEnumInList(layout, layouts, "layout", log);
}

}  // namespace

bool CheckPixelDataValidAndSameSizes(const PixelData& input, const PixelData& output, bool log)
{
    // Validity comes first, so that sizes are compared only between usable data. Types and layouts
    // may still differ when this returns true.
    if (input.IsInvalid() || output.IsInvalid())
    {
        if (log) LogErrorFmt("{}: One of the PixelData is invalid ", VYK_FUNCTION);
        return false;
    }
    if (input.Width() != output.Width())
    {
        if (log)
            LogErrorFmt("{}: input width {} differs from output Width {}", VYK_FUNCTION, input.Width(),
                        output.Width());
        return false;
    }
    if (input.Height() != output.Height())
    {
        if (log)
            LogErrorFmt("{}: input height {} differs from output height {}", VYK_FUNCTION, input.Height(),
                        output.Height());
        return false;
    }
    return true;
}

bool CheckPixelDataValidAndSameSpecs(const PixelData& input, const PixelData& output, bool log)
{
    if (!CheckPixelDataValidAndSameSizes(input, output, log)) return false;

    // The result does not depend on log, which only decides about the message.
    const auto same = [log](auto first, auto second) {
        if (first != second && log)
            LogErrorFmt("{}: input {} differs from output {}", "Vyk::CheckPixelDataValidAndSameSpecs", first,
                        second);
        return first == second;
    };
    return same(input.SampleType(), output.SampleType()) && same(input.SampleLayout(), output.SampleLayout());
}

bool CheckPixelDataSameSizesNumChannels(const PixelData& input, const PixelData& output, bool log)
{
    if (!CheckPixelDataValidAndSameSizes(input, output, true))
    {
        if (log) LogErrorFmt("{}: size mismatch", VYK_FUNCTION);
        return false;
    }
    // Only the numbers of channels count here: planar and interlaced RGB match, as both have
    // three.
    if (input.NumChannels() == output.NumChannels()) return true;
    return FailFmt("{}: image channels number mismatch ({} vs {})", VYK_FUNCTION, input.NumChannels(),
                   output.NumChannels());
}

bool CheckPixelDataTypesLayouts(const PixelData& pixelData, std::initializer_list<SampleType> types,
                                std::initializer_list<SampleLayout> layouts, bool log)
{
    return CheckTypeAndLayout(pixelData.SampleType(), pixelData.SampleLayout(), types, layouts, log);
}

bool CheckPixelDataTypesLayouts(const VYKImageInfo& info, std::initializer_list<SampleType> types,
                                std::initializer_list<SampleLayout> layouts, bool log)
{
    return CheckTypeAndLayout(info.GetSampleType(), info.GetSampleLayout(), types, layouts, log);
}

// A gray pixel (g, g, g) becomes g times the sum of each row, so it stays gray and equally bright
// if each sum is 1. The row 0.299, 0.587, 0.114 passes; a sum of 1.01 is off by more than 1/128,
// about 0.0078, and fails.
bool CheckMatrixPreservesGray(const Matrix33<float>& matrix)
{
    for (int row = 0; row < 3; ++row)
    {
        const float sum = matrix(row, 0) + matrix(row, 1) + matrix(row, 2);
        if (std::abs(sum - 1.0f) > 1.0f / 128) return false;
    }
    return true;
}

}  // namespace Vyk
