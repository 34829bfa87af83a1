/*
 * Feeds filters with the rows around a pixel, widened by what lies beyond the image. WideRows
 * converts one row and adds the outer columns; WindowRowsOf keeps as many rows as the window is
 * high and loads a single new one for each step down. WindowRows joins the two for float windows
 * over a plane. The pixels are held by reference, so they must outlive the reader and the window.
 */
#include "PixelProcessing/Filters/WindowRows.h"

#include "Foundation/Math/DivideUp.h"
#include "Foundation/Samples/SampleDispatch.h"
#include "Foundation/System/Vectorized.h"
#include "PixelProcessing/Operations/SourceIndex.h"
#include "PixelProcessing/PixelRows.h"

#include <algorithm>
#include <span>

namespace Vyk
{

namespace
{

template <class From, class To>
VYK_VECTORIZED void CopyAs(const From* from, To* to, std::ptrdiff_t count)
{
    for (std::ptrdiff_t x = 0; x < count; ++x)
        to[x] = static_cast<To>(from[x]);
}

/// Has the processor fetch samples from memory while it works on others.
template <class T>
void Prefetch(std::span<const T> samples)
{
    // One fetch per cache line is enough: every 16th float, every 64th byte.
    for (std::size_t i = 0; i < samples.size(); i += sizeof(CacheLine) / sizeof(T))
        __builtin_prefetch(&samples[i]);
}

}  // namespace

WideRows::WideRows(const PixelData& pixels, int plane, int left, int right, BordersManagementMode mode)
    : pixels_(pixels), plane_(plane), left_(left), isPadded_(mode == BordersManagementMode::zeroPadding)
{
    const int width = pixels.Width();
    // The left columns come first, then the right ones, and ReadAs splits the list at left_. With
    // left 2, right 1 and width 5, x runs over -2, -1, 0 and asks for columns -2, -1 and 5.
    for (int x = -left; x < right; ++x)
        outerColumns_.push_back(SourceIndex(x < 0 ? x : width + x, {0, width - 1}, mode));
}

std::size_t WideRows::GetLength() const { return pixels_.Width() + outerColumns_.size(); }

void WideRows::Read(int y, float* row) const
{
    const auto read = [&]<class T>() {
        ReadAs<T>(y, row);
        return true;
    };
    SwitchOnExplicitType<kSampleType8u, kSampleType16s, kSampleType16u, kSampleType32f>(pixels_.SampleType(),
                                                                                        read);
}

void WideRows::Read(int y, std::uint8_t* row) const { ReadAs<std::uint8_t>(y, row); }

template <class T, class Number>
void WideRows::ReadAs(int y, Number* row) const
{
    Number* const first = row + left_;
    // The middle must be copied first, since the outer columns are taken from it, already
    // converted.
    CopyAs(RowOf<T>(pixels_, plane_, y).data(), first, pixels_.Width());
    if (y + 1 < pixels_.Height()) Prefetch<T>(RowOf<T>(pixels_, plane_, y + 1));
    const auto outside = [&](int column) { return isPadded_ ? Number{0} : first[column]; };
    std::transform(outerColumns_.begin(), outerColumns_.begin() + left_, row, outside);
    std::transform(outerColumns_.begin() + left_, outerColumns_.end(), first + pixels_.Width(), outside);
}

template <class Number>
WindowRowsOf<Number>::WindowRowsOf(int height, std::size_t length, int top, int bottom,
                                   BordersManagementMode mode, Reader read)
    : height_(height), length_(length), mode_(mode), read_(std::move(read)), lastRow_(-top - 1)
{
    const std::size_t count = static_cast<std::size_t>(top) + 1 + bottom;
    // An odd number of lines keeps the rows from pushing each other out of the cache.
    const std::size_t stride = DivideUp((length + kSlack) * sizeof(Number), sizeof(CacheLine)) | 1;
    // Sized once, before rows_ takes pointers into it. For 64 floats the stride is (64 + 64) * 4 /
    // 64 = 8 lines, made odd as 9.
    lines_.resize(stride * count);
    for (std::size_t i = 0; i < count; ++i)
    {
        rows_.push_back(reinterpret_cast<Number*>(&lines_[i * stride]));
        // With top 2 and bottom 1, lastRow_ starts at -3 and rows -2 to 1 are loaded. The reader
        // is called here already, so it must be ready by then.
        Load(++lastRow_, rows_.back());
    }
}

template <class Number>
void WindowRowsOf<Number>::MoveDown()
{
    // Only pointers move: the memory of the row that leaves at the top takes the new one at the
    // bottom.
    std::rotate(rows_.begin(), rows_.begin() + 1, rows_.end());
    Load(++lastRow_, rows_.back());
}

template <class Number>
void WindowRowsOf<Number>::Load(int y, Number* row) const
{
    // Padding rows are zeroed without asking the reader.
    if (mode_ == BordersManagementMode::zeroPadding && (y < 0 || y >= height_))
        std::fill_n(row, length_, Number{0});
    else
        read_(SourceIndex(y, {0, height_ - 1}, mode_), row);
}

// The templates are defined only in this file, so another Number needs a line here to link.
template class WindowRowsOf<float>;
template class WindowRowsOf<std::uint8_t>;

WindowRows::WindowRows(const PixelData& pixels, int plane, const WindowReach& reach,
                       BordersManagementMode mode)
    : WindowRows(pixels.Height(), WideRows(pixels, plane, reach.left, reach.right, mode), reach, mode)
{
}

// The lambda keeps a copy of the WideRows, because the one passed in is a temporary that ends with
// the construction.
WindowRows::WindowRows(int height, const WideRows& rows, const WindowReach& reach, BordersManagementMode mode)
    : WindowRows(height, rows.GetLength(), reach.top, reach.bottom, mode,
                 [rows](int y, float* row) { rows.Read(y, row); })
{
}

}  // namespace Vyk
