#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>

struct cairo_path;

namespace Vyk
{

struct InstalledFont;

/// The shapes of a text that is laid out. The same ones are measured and drawn, without hinting. Throws
/// std::runtime_error for more than the libraries can count, and HResultError when they fail.
class TextOutline
{
public:
    /// Takes how much of each pixel is covered, from 0 to 255, from (x, y) to the right.
    using RowReceiver = std::function<void(int x, int y, std::span<const std::uint8_t> coverage)>;

    /// The text must be valid UTF-8 without null characters. The size is that of an em in pixels.
    TextOutline(const std::string& text, const InstalledFont& font, float fontSize);

    /// Of the ink, in pixels.
    float GetWidth() const { return width_; }
    float GetHeight() const { return height_; }

    /// Draws with the corner of the ink at (x, y) of an image. Pixels outside the ink's box are left out.
    void Fill(double x, double y, int imageWidth, int imageHeight, const RowReceiver& receive) const;

private:
    struct Piece;
    void FillPiece(double x, double y, const Piece& piece, const RowReceiver& receive) const;

    std::shared_ptr<cairo_path> path_;
    double left_ = 0;  ///< of the ink, in the path
    double top_ = 0;
    double scale_ = 1;  ///< from the path to pixels
    float width_ = 0;
    float height_ = 0;
};

}  // namespace Vyk
