#include "Platform/Fonts/TextOutline.h"

#include "Platform/Fonts/InstalledFonts.h"
#include "Platform/Fonts/Owned.h"
#include "Platform/HResultError.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include <pango/pangocairo.h>
#include <pango/pangofc-decoder.h>
#include <pango/pangofc-fontmap.h>

namespace Vyk
{

namespace
{

/// Cairo has no surfaces beyond 32,767 pixels, and small ones need little memory.
constexpr int kPieceLength = 2048;
/// Cairo's positions end at twice as many pixels.
constexpr float kLargestInk = 1 << 22;

void Check(cairo_status_t status)
{
    constexpr auto kUnspecifiedFailure = static_cast<std::int32_t>(0x80004005);
    if (status == CAIRO_STATUS_NO_MEMORY) throw std::bad_alloc();
    if (status != CAIRO_STATUS_SUCCESS)
        throw HResultError(kUnspecifiedFailure, cairo_status_to_string(status));
}

[[noreturn]] void ThrowTooLong() { throw std::runtime_error("The text is too long to be laid out"); }

/// Pango's positions are integers that end at 2^21 pixels, and glyphs go wrong at huge sizes. So every text
/// is laid out as large as is safe, and its shapes are scaled.
int ChooseLayoutSize(const std::string& text)
{
    constexpr long kEmsOfACharacter = 8, kLargestSize = 1000;
    const long characters = std::max(g_utf8_strlen(text.c_str(), -1), 1L);
    const long size = std::min((1 << 21) / kEmsOfACharacter / characters, kLargestSize);
    if (size < 1) ThrowTooLong();
    return static_cast<int>(size);
}

void SetUp(PangoContext* context)
{
    const auto options = Own(cairo_font_options_create(), cairo_font_options_destroy);
    cairo_font_options_set_hint_style(options.get(), CAIRO_HINT_STYLE_NONE);
    cairo_font_options_set_hint_metrics(options.get(), CAIRO_HINT_METRICS_OFF);
    pango_cairo_context_set_font_options(context, options.get());
    pango_context_set_round_glyph_positions(context, false);
    // The result must not depend on the user's language.
    pango_context_set_language(context, pango_language_from_string("en-us"));
    pango_context_set_base_dir(context, PANGO_DIRECTION_LTR);
}

/// Leaves its font without characters.
PangoFcDecoder* MakeEmptyDecoder()
{
    const auto setUp = [](void* decoderClass, void*) {
        auto& methods = *static_cast<PangoFcDecoderClass*>(decoderClass);
        methods.get_charset = [](PangoFcDecoder*, PangoFcFont*) {
            static FcCharSet* const none = FcCharSetCreate();
            return none;
        };
        methods.get_glyph = [](PangoFcDecoder*, PangoFcFont*, guint32) -> PangoGlyph {
            return PANGO_GLYPH_EMPTY;
        };
    };
    const GType type = g_type_register_static_simple(PANGO_TYPE_FC_DECODER, "VykEmptyFontDecoder",
                                                     sizeof(PangoFcDecoderClass), setUp,
                                                     sizeof(PangoFcDecoder), nullptr, {});
    return static_cast<PangoFcDecoder*>(g_object_new(type, nullptr));
}

/// Characters that the font lacks come from others, but never from those that have only pictures.
PangoFcDecoder* FindDecoder(FcPattern* font, void*)
{
    // Pango adds references of its own.
    static PangoFcDecoder* const empty = MakeEmptyDecoder();
    FcBool hasOutlines = FcTrue;
    FcPatternGetBool(font, FC_OUTLINE, 0, &hasOutlines);
    return hasOutlines ? nullptr : empty;
}

/// Family and weight are not enough: fontconfig prefers a face for the text's language to one of the weight.
/// The PostScript name would also change which fonts fill in for missing characters.
void AddFile(FcPattern* wanted, void* file)
{
    FcPatternAddString(wanted, FC_FILE, static_cast<const FcChar8*>(file));
}

void AddTextToPath(const std::string& text, const InstalledFont& font, int size, cairo_t* cairo)
{
    // A font map of its own keeps a call apart from other threads, and from a host that uses Pango.
    const auto fontMap = Own(pango_cairo_font_map_new(), g_object_unref);
    auto* const fontconfigMap = reinterpret_cast<PangoFcFontMap*>(fontMap.get());
    std::string file = font.file;
    pango_fc_font_map_set_default_substitute(fontconfigMap, AddFile, file.data(), nullptr);
    pango_fc_font_map_add_decoder_find_func(fontconfigMap, FindDecoder, nullptr, nullptr);
    const auto context = Own(pango_font_map_create_context(fontMap.get()), g_object_unref);
    SetUp(context.get());
    const auto description =
        Own(pango_fc_font_description_from_pattern(font.pattern.get(), false), pango_font_description_free);
    pango_font_description_set_absolute_size(description.get(), size * PANGO_SCALE);

    const auto layout = Own(pango_layout_new(context.get()), g_object_unref);
    pango_layout_set_auto_dir(layout.get(), false);
    pango_layout_set_font_description(layout.get(), description.get());

    // Line by line, because the time for a layout can grow with the square of its length. Here it is a second
    // for 20,000 accents on one letter.
    double top = 0, workLeft = 4e8;
    for (std::string_view rest = text; !rest.empty();)
    {
        int end = 0, next = 0;
        pango_find_paragraph_boundary(rest.data(), static_cast<int>(rest.size()), &end, &next);
        workLeft -= std::pow(g_utf8_strlen(rest.data(), end), 2);
        if (workLeft < 0) ThrowTooLong();
        pango_layout_set_text(layout.get(), rest.data(), end);
        cairo_move_to(cairo, 0, top);
        pango_cairo_layout_path(cairo, layout.get());
        PangoRectangle box;
        pango_layout_get_extents(layout.get(), nullptr, &box);
        top += pango_units_to_double(box.height);
        rest.remove_prefix(next);
    }
}

/// The pixels that ink from a position on touches: the first and the one after the last.
std::pair<int, int> FindInkedPixels(double position, double inkLength, int imageLength)
{
    if (!(inkLength > 0 && position < imageLength && position + inkLength > 0)) return {0, 0};
    return {static_cast<int>(std::max(position, 0.0)),
            static_cast<int>(std::min<double>(std::ceil(position + inkLength), imageLength))};
}

}  // namespace

struct TextOutline::Piece
{
    int x, y, width, height;
};

TextOutline::TextOutline(const std::string& text, const InstalledFont& font, float fontSize)
{
    // Without bounds, so that no glyph is dropped.
    const auto surface =
        Own(cairo_recording_surface_create(CAIRO_CONTENT_ALPHA, nullptr), cairo_surface_destroy);
    const auto cairo = Own(cairo_create(surface.get()), cairo_destroy);
    const int layoutSize = ChooseLayoutSize(text);
    AddTextToPath(text, font, layoutSize, cairo.get());
    path_ = Own(cairo_copy_path(cairo.get()), cairo_path_destroy);
    Check(path_->status);

    double right = 0, bottom = 0;
    cairo_path_extents(cairo.get(), &left_, &top_, &right, &bottom);
    scale_ = double{fontSize} / layoutSize;
    width_ = static_cast<float>(right - left_) * static_cast<float>(scale_);
    height_ = static_cast<float>(bottom - top_) * static_cast<float>(scale_);
}

void TextOutline::Fill(double x, double y, int imageWidth, int imageHeight, const RowReceiver& receive) const
{
    if (std::max(width_, height_) > kLargestInk)
        throw std::runtime_error("The text is too large to be drawn");
    const auto [left, right] = FindInkedPixels(x, width_, imageWidth);
    const auto [top, bottom] = FindInkedPixels(y, height_, imageHeight);
    for (Piece piece{left, top, 0, 0}; piece.y < bottom; piece.y += piece.height)
    {
        piece.height = std::min(bottom - piece.y, kPieceLength);
        for (piece.x = left; piece.x < right; piece.x += piece.width)
        {
            piece.width = std::min(right - piece.x, kPieceLength);
            FillPiece(x, y, piece, receive);
        }
    }
}

void TextOutline::FillPiece(double x, double y, const Piece& piece, const RowReceiver& receive) const
{
    const auto surface =
        Own(cairo_image_surface_create(CAIRO_FORMAT_A8, piece.width, piece.height), cairo_surface_destroy);
    const auto cairo = Own(cairo_create(surface.get()), cairo_destroy);
    cairo_translate(cairo.get(), x - piece.x, y - piece.y);
    cairo_scale(cairo.get(), scale_, scale_);
    cairo_translate(cairo.get(), -left_, -top_);
    cairo_append_path(cairo.get(), path_.get());
    cairo_fill(cairo.get());
    Check(cairo_status(cairo.get()));

    cairo_surface_flush(surface.get());
    const std::uint8_t* const coverage = cairo_image_surface_get_data(surface.get());
    const int stride = cairo_image_surface_get_stride(surface.get());
    for (int row = 0; row < piece.height; ++row)
        receive(piece.x, piece.y + row, {coverage + row * stride, static_cast<std::size_t>(piece.width)});
}

}  // namespace Vyk
