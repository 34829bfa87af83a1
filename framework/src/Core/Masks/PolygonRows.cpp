/*
 * Finds the pixels of a polygon one row at a time by moving a line down over its edges. Edges wait
 * sorted by their top, become active when the row reaches them and are dropped below their bottom.
 * Each row joins the pixels on the edges with the interior between pairs of crossings.
 */
#include "Core/Masks/PolygonRows.h"

#include <algorithm>
#include <cmath>

namespace Vyk
{

PolygonRows::Edge::Edge(const cv::Point& a, const cv::Point& b)
    : start(a.x <= b.x ? a : b),
      width(std::abs(a.x - b.x)),
      height(std::abs(a.y - b.y)),
      top(std::min(a.y, b.y)),
      bottom(std::max(a.y, b.y))
{
}

/// The pixels on the edge itself belong to the polygon.
PolygonRows::Span PolygonRows::Edge::GetPixels(int y) const
{
    const double row = std::abs(y - start.y);
    if (height > width)
    {
        // A steep edge has one pixel per row, the nearest column; a tie goes to the left.
        const int x = start.x + static_cast<int>(std::ceil(row * width / height - 0.5));
        return {x, x + 1};
    }
    const auto getEnd = [&](double border) {
        // A flat edge covers the columns between its crossings with the borders half a row above
        // and below. With width 4 and height 2 the rows get the columns 0 to 1, 2 to 3 and 4. The
        // clamp keeps the ends within the edge.
        return static_cast<int>(std::floor(std::clamp(border * width / height, -1.0, width))) + 1;
    };
    if (height == 0) return {start.x, start.x + static_cast<int>(width) + 1};
    return {start.x + getEnd(row - 0.5), start.x + getEnd(row + 0.5)};
}

/// The first pixel at or behind the edge.
int PolygonRows::Edge::GetCrossing(int y) const
{
    return start.x + static_cast<int>(std::ceil(std::abs(y - start.y) * width / height));
}

PolygonRows::PolygonRows(const std::vector<cv::Point>& vertices)
{
    for (std::size_t i = 0; i < vertices.size(); ++i)
        edges_.emplace_back(vertices[i], vertices[(i + 1) % vertices.size()]);
    std::ranges::sort(edges_, {}, &Edge::top);
}

const std::vector<PolygonRows::Span>& PolygonRows::GetSpans(int y)
{
    // Edges are never taken up twice, so an earlier row cannot be asked for later. Repeating the
    // same row is fine.
    for (; begunCount_ < edges_.size() && edges_[begunCount_].top <= y; ++begunCount_)
        activeEdges_.push_back(edges_[begunCount_]);
    std::erase_if(activeEdges_, [y](const Edge& edge) { return edge.bottom < y; });

    spans_.clear();
    crossings_.clear();
    for (const Edge& edge : activeEdges_)
    {
        spans_.push_back(edge.GetPixels(y));
        // Leaving out the bottom row counts a vertex between two edges once where the outline
        // passes through, which keeps the crossings paired. It also excludes horizontal edges,
        // whose height of 0 would be a divisor.
        if (y < edge.bottom) crossings_.push_back(edge.GetCrossing(y));
    }
    std::ranges::sort(crossings_);
    for (std::size_t i = 1; i < crossings_.size(); i += 2)
        spans_.push_back({crossings_[i - 1], crossings_[i]});

    std::ranges::sort(spans_, {}, &Span::from);
    std::size_t count = 0;
    // Merges in place, as count never overtakes the span being read. Touching spans are joined
    // too: 2 to 5 and 5 to 8 become 2 to 8.
    for (const Span& span : spans_)
        if (count != 0 && span.from <= spans_[count - 1].to)
            spans_[count - 1].to = std::max(spans_[count - 1].to, span.to);
        else
            spans_[count++] = span;
    spans_.resize(count);
    return spans_;
}

}  // namespace Vyk
