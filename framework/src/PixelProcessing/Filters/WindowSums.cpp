#include "PixelProcessing/Filters/WindowSums.h"

#include <algorithm>
#include <vector>

namespace Vyk
{

namespace
{

/// Replaces each line by its sum with those that follow in its window. Windows are made of the end of one
/// stretch of lines and the beginning of the next, both summed up step by step.
void SumLines(double* lines, std::ptrdiff_t count, std::ptrdiff_t length, std::ptrdiff_t window)
{
    const auto add = [length](const double* from, double* to) {
        for (std::ptrdiff_t i = 0; i < length; ++i)
            to[i] += from[i];
    };
    std::vector<double> beginning(length);
    for (std::ptrdiff_t first = 0; first < count; first += window)
    {
        const std::ptrdiff_t end = std::min(first + window, count);
        for (std::ptrdiff_t line = end - 1; line > first; --line)
            add(lines + line * length, lines + (line - 1) * length);
        if (end == count) return;
        std::ranges::fill(beginning, 0.0);
        for (std::ptrdiff_t line = end; line < end + window - 1; ++line)
        {
            if (line < count) add(lines + line * length, beginning.data());
            add(beginning.data(), lines + (line - window + 1) * length);
        }
    }
}

}  // namespace

void SumWindows(double* samples, std::ptrdiff_t columns, std::ptrdiff_t rows, std::ptrdiff_t windowWidth,
                std::ptrdiff_t windowHeight)
{
    for (std::ptrdiff_t y = 0; y < rows; ++y)
        SumLines(samples + y * columns, columns, 1, windowWidth);
    SumLines(samples, rows, columns, windowHeight);
}

}  // namespace Vyk
