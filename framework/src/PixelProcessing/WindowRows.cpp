/*
 * Keeps a sliding set of float rows around one image row, extended on all sides by the reach of a
 * filter window. The constructor works out the source of each outer column and loads the first
 * window; each MoveDown then loads one new row. Load converts the samples and fills in what lies
 * outside the image. The PixelData is held by reference and must outlive the object.
 */
#include "PixelProcessing/WindowRows.h"

#include "Foundation/SampleDispatch.h"
#include "Foundation/Vectorized.h"
#include "PixelProcessing/PixelRows.h"
#include "PixelProcessing/SourceIndex.h"

#include <algorithm>

namespace Vyk
{

namespace
{

template <class T>
VYK_VECTORIZED void CopyAsFloats(const T* from, float* to, std::ptrdiff_t count)
{
    for (std::ptrdiff_t x = 0; x < count; ++x)
        to[x] = static_cast<float>(from[x]);
}

}  // namespace

WindowRows::WindowRows(const PixelData& pixels, int plane, const WindowReach& reach,
                       BordersManagementMode mode)
    : pixels_(pixels), plane_(plane), reach_(reach), mode_(mode), lastRow_(reach.bottom)
{
    const int width = pixels.Width();
    // Left columns come first, then right ones. With reach 2 and 1 and width 10, the columns
    // looked up are -2, -1 and 10.
    for (int x = -reach.left; x < reach.right; ++x)
        outerColumns_.push_back(SourceIndex(x < 0 ? x : width + x, {0, width - 1}, mode));

    const std::size_t length = static_cast<std::size_t>(reach.left) + width + reach.right + kSlack;
    rows_.resize(static_cast<std::size_t>(reach.top) + 1 + reach.bottom);
    // Must reach its final size before rows_ takes pointers into it. The slack after each row
    // keeps the zeros set here.
    samples_.resize(length * rows_.size());
    for (std::size_t i = 0; i < rows_.size(); ++i)
    {
        rows_[i] = &samples_[length * i];
        Load(static_cast<int>(i) - reach.top, rows_[i]);
    }
}

void WindowRows::MoveDown()
{
    // Only pointers move: the buffer of the old top row becomes the bottom one and is overwritten.
    // With reach 1 up and down, rows -1, 0, 1 become 0, 1, 2.
    std::rotate(rows_.begin(), rows_.begin() + 1, rows_.end());
    Load(++lastRow_, rows_.back());
}

void WindowRows::Load(int y, float* row) const
{
    const int width = pixels_.Width(), height = pixels_.Height();
    const bool isPadding = mode_ == BordersManagementMode::zeroPadding;
    if (isPadding && (y < 0 || y >= height))
    {
        std::fill_n(row, reach_.left + width + reach_.right, 0.0f);
        return;
    }
    float* const first = row + reach_.left;
    SwitchOnExplicitType<kSampleType8u, kSampleType16s, kSampleType32f>(pixels_.SampleType(), [&]<class T>() {
        CopyAsFloats(RowOf<T>(pixels_, plane_, SourceIndex(y, {0, height - 1}, mode_)).data(), first, width);
        return true;
    });
    // Runs after the copy, because outer columns take their values from the converted row.
    const auto outside = [&](int column) { return isPadding ? 0.0f : first[column]; };
    std::transform(outerColumns_.begin(), outerColumns_.begin() + reach_.left, row, outside);
    std::transform(outerColumns_.begin() + reach_.left, outerColumns_.end(), first + width, outside);
}

}  // namespace Vyk
