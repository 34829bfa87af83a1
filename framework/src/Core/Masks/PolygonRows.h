#pragma once

#include <vector>

#include <opencv2/core.hpp>

namespace Vyk
{

/// The pixels of a polygon, row by row. They follow from the vertices alone, so that tiles fit together.
class PolygonRows
{
public:
    struct Span
    {
        int from;
        int to;  ///< behind the last pixel
    };

    explicit PolygonRows(const std::vector<cv::Point>& vertices);

    /// From left to right, with gaps between them. The rows must be asked for from top to bottom.
    const std::vector<Span>& GetSpans(int y);

private:
    struct Edge
    {
        Edge(const cv::Point& a, const cv::Point& b);

        Span GetPixels(int y) const;
        int GetCrossing(int y) const;

        cv::Point start;  ///< the left end
        double width;
        double height;
        int top;
        int bottom;
    };

    std::vector<Edge> edges_;  ///< by their top
    std::size_t begunCount_ = 0;
    std::vector<Edge> activeEdges_;
    std::vector<int> crossings_;
    std::vector<Span> spans_;
};

}  // namespace Vyk
