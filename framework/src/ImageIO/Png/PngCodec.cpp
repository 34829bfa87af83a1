/*
 * Decodes PNG streams into planar images and encodes 8-bit images as PNG, through libpng. Reader
 * and Writer own the libpng structs and a context with the stream and a jump buffer. libpng pulls
 * or pushes bytes through the Read and Write callbacks, and an error leaves by longjmp to the
 * guarded call that was running, which then reports false. For a Reader the order is fixed:
 * ReadHeader must succeed before GetImageInfo or ReadPixels, as these use what it set up. The
 * loader and saver methods at the end make one Reader or Writer for a call.
 */
#include "ImageIO/Png/PngCodec.h"

#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Foundation/Threads/Cancellation.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Foundation/Errors/ExceptionBarrier.h"
#include "Foundation/Log/FrameworkLog.h"
#include "ImageIO/InterlacedRows.h"
#include "ImageIO/SaveFlags.h"
#include "ImageIO/SaverImageCopy.h"
#include "ImageIO/SizeGuard.h"
#include "Metadata/Loaders/JpegExifSaver.h"
#include "Platform/RunGuarded.h"

#include <cstring>
#include <limits>
#include <optional>
#include <vector>

#include <png.h>

namespace
{

// libpng gets the address of this object as error pointer and as I/O pointer, so it must not move
// while the codec lives. Reader and Writer hold it as a member and therefore must not be copied.
struct PngIoContext
{
    explicit PngIoContext(VYKStream& file) : stream(file) {}

    VYKStream& stream;
    std::jmp_buf recovery;
};

PngIoContext& ContextOf(png_const_structrp codec)
{
    return *static_cast<PngIoContext*>(png_get_error_ptr(codec));
}

// libpng does not expect its error handler to return. The jump skips destructors on the way, so
// guarded code must not keep objects that need one across libpng calls.
[[noreturn]] void OnError(png_structp codec, png_const_charp message)
{
    Vyk::LogErrorFmt("(vyk_png_error) {}", message);
    std::longjmp(ContextOf(codec).recovery, 1);
}

// Passed explicitly, since a null handler would make libpng print warnings to stderr.
void IgnoreWarning(png_structp, png_const_charp) {}

/// Also when the stream throws.
template <class Function>
bool TryStream(Function&& function)
{
    // An exception must not cross the C frames of libpng. It ends here as false, and the callback
    // calls png_error only after this function has returned.
    return Vyk::CallAndLogExceptions("PngIoContext", function).value_or(false);
}

void Read(png_structp codec, png_bytep data, std::size_t size)
{
    if (!TryStream([&] { return ContextOf(codec).stream.ReadExactly(data, size); }))
        png_error(codec, "Read Error");
}

void Write(png_structp codec, png_bytep data, std::size_t size)
{
    if (!TryStream([&] { return ContextOf(codec).stream.WriteExactly(data, size); }))
        png_error(codec, "Write Error");
}

/// Decodes the PNG file at the position of the stream.
class Reader
{
public:
    explicit Reader(VYKStream& stream) : context_(stream) {}
    Reader(const Reader&) = delete;
    Reader& operator=(const Reader&) = delete;
    ~Reader() { png_destroy_read_struct(&codec_, &info_, nullptr); }

    /// After it, all samples have 8 or 16 bits, and transparent colours are an alpha channel.
    bool ReadHeader()
    {
        return Vyk::RunGuarded(
                   context_.recovery,
                   [this] {
                       codec_ =
                           png_create_read_struct(PNG_LIBPNG_VER_STRING, &context_, OnError, IgnoreWarning);
                       info_ = codec_ ? png_create_info_struct(codec_) : nullptr;
                       // Returns normally, without a jump; passCount_ is still 0 then, and the
                       // test at the end turns that into false.
                       if (!info_) return;
                       png_set_read_fn(codec_, &context_, Read);
                       // Rows are allocated below, before anybody can look at the size.
                       constexpr png_uint_32 kWidest = 1'000'000;
                       // A larger file makes png_read_info fail. The height limit also keeps the
                       // casts to int in GetImageInfo in range.
                       png_set_user_limits(codec_, kWidest, std::numeric_limits<int>::max());
                       constexpr int kAllButPixels = -1;
                       // Extra chunks are dropped, but the transparency chunk is still read, which
                       // png_set_expand needs to make an alpha channel.
                       png_set_keep_unknown_chunks(codec_, PNG_HANDLE_CHUNK_NEVER, nullptr, kAllButPixels);
                       png_read_info(codec_, info_);
                       png_set_expand(codec_);
                       // PNG stores 16-bit samples with the high byte first; swapped, the bytes 12
                       // 34 become 34 12, as a little-endian machine reads them. 8-bit samples
                       // stay as they are.
                       png_set_swap(codec_);
                       // Gives 7 for an interlaced file and 1 otherwise. It must precede
                       // png_read_update_info, which makes the row size and channel count reflect
                       // the settings above.
                       passCount_ = png_set_interlace_handling(codec_);
                       png_read_update_info(codec_, info_);
                   }) &&
               passCount_ > 0;
    }

    VYKImageInfo GetImageInfo() const
    {
        // The index is the channel count less one: a palette file with transparency is expanded to
        // 4 channels and takes entry 3, RGBA.
        static constexpr Vyk::SampleLayout kLayouts[] = {Vyk::kSampleLayoutY, Vyk::kSampleLayoutYA_Planar,
                                                         Vyk::kSampleLayoutRGB_Planar,
                                                         Vyk::kSampleLayoutRGBA_Planar};
        return {static_cast<int>(png_get_image_width(codec_, info_)),
                static_cast<int>(png_get_image_height(codec_, info_)),
                png_get_bit_depth(codec_, info_) == 16 ? Vyk::kSampleType16u : Vyk::kSampleType8u,
                kLayouts[png_get_channels(codec_, info_) - 1]};
    }

    /// An interlaced file gives whole rows only in its last pass. The image has the size of the file.
    bool ReadPixels(VYKImage& image, const Testable* cancel)
    {
        const std::size_t rowSize = png_get_rowbytes(codec_, info_);
        // Without interlacing the step is 0 and one row buffer is reused. An interlaced file needs
        // its rows kept, since a later pass adds pixels to what earlier ones left. With 100 rows
        // of 300 bytes, the buffer takes 300 bytes in the first case and 300 + 99 * 300 = 30000 in
        // the second.
        const std::size_t rowStep = passCount_ > 1 ? rowSize : 0;
        // Lives outside the guarded lambda, so an error jump does not skip its release.
        const auto rows =
            std::make_unique_for_overwrite<std::byte[]>(rowSize + (image.GetHeight() - 1) * rowStep);
        int y = 0;
        int pass = 0;
        const auto readRow = [&] {
            png_read_row(codec_, reinterpret_cast<png_bytep>(rows.get() + y * rowStep), nullptr);
        };
        for (; pass < passCount_; ++pass)
            for (y = 0; y < image.GetHeight(); ++y)
            {
                // Cancelling and a decoding error both give false; OnLoadRGB tells them apart by
                // testing cancel again.
                if ((cancel && cancel->Test()) || !Vyk::RunGuarded(context_.recovery, readRow)) return false;
                if (pass + 1 < passCount_) continue;
                SplitRows({rows.get() + y * rowStep, image.GetSampleType(), image.GetNbChannels(), 0}, image,
                          {0, y, image.GetWidth(), 1});
            }
        return true;
    }

private:
    PngIoContext context_;
    png_structp codec_ = nullptr;
    png_infop info_ = nullptr;
    int passCount_ = 0;
};

class Writer
{
public:
    explicit Writer(VYKStream& stream) : context_(stream) {}
    Writer(const Writer&) = delete;
    Writer& operator=(const Writer&) = delete;
    ~Writer() { png_destroy_write_struct(&codec_, &info_); }

    bool Write(const VYKImage& image, int colorType, const std::vector<signed char>& profile)
    {
        // One byte for a sample is enough, because Save lets only 8u images through. The buffer
        // stands outside the guarded lambda so that a jump does not leak it.
        std::vector<std::byte> row(static_cast<std::size_t>(image.GetWidth()) * image.GetNbColors());
        return Vyk::RunGuarded(context_.recovery, [&] {
            WriteHeader(image, colorType, profile);
            for (int y = 0; y < image.GetHeight(); ++y)
            {
                MergeRows(image, y, 1, Vyk::kSampleType8u, row.data());
                png_write_row(codec_, reinterpret_cast<png_bytep>(row.data()));
            }
            png_write_end(codec_, nullptr);
        });
    }

private:
    void WriteHeader(const VYKImage& image, int colorType, const std::vector<signed char>& profile)
    {
        codec_ = png_create_write_struct(PNG_LIBPNG_VER_STRING, &context_, OnError, IgnoreWarning);
        info_ = codec_ ? png_create_info_struct(codec_) : nullptr;
        if (!info_) OnError(codec_, "");
        png_set_write_fn(codec_, &context_, ::Write, nullptr);
        png_set_IHDR(codec_, info_, static_cast<png_uint_32>(image.GetWidth()),
                     static_cast<png_uint_32>(image.GetHeight()), 8, colorType, PNG_INTERLACE_NONE,
                     PNG_COMPRESSION_TYPE_DEFAULT, PNG_FILTER_TYPE_DEFAULT);
        // A profile that does not fit the image is left out. Newer versions of libpng would write it.
        png_set_benign_errors(codec_, 1);
        const char* const space = colorType & PNG_COLOR_MASK_COLOR ? "RGB " : "GRAY";
        // Bytes 16 to 19 of an ICC header name the colour space of its data, hence the minimum of
        // 20 bytes. An empty profile fails that test and no profile chunk is written.
        if (profile.size() >= 20 && std::memcmp(profile.data() + 16, space, 4) == 0)
            png_set_iCCP(codec_, info_, "ICC profile", PNG_COMPRESSION_TYPE_BASE,
                         reinterpret_cast<png_const_bytep>(profile.data()),
                         static_cast<png_uint_32>(profile.size()));
        png_write_info(codec_, info_);
    }

    PngIoContext context_;
    png_structp codec_ = nullptr;
    png_infop info_ = nullptr;
};

std::optional<int> GetColorType(Vyk::SampleLayout layout)
{
    switch (layout)
    {
        case Vyk::kSampleLayoutY: return PNG_COLOR_TYPE_GRAY;
        case Vyk::kSampleLayoutYA_Planar:
        case Vyk::kSampleLayoutYA_Interlaced: return PNG_COLOR_TYPE_GRAY_ALPHA;
        case Vyk::kSampleLayoutRGB_Planar:
        case Vyk::kSampleLayoutRGB_Interlaced: return PNG_COLOR_TYPE_RGB;
        case Vyk::kSampleLayoutRGBA_Planar:
        case Vyk::kSampleLayoutRGBA_Interlaced: return PNG_COLOR_TYPE_RGB_ALPHA;
        default: return std::nullopt;
    }
}

}  // namespace

bool VYKImageLoader_LibPNG::LoadImageInfos(VYKExifLoader&, VYKImageInfo& info, VYKStream& stream)
{
    Reader reader(stream);
    if (!reader.ReadHeader()) return false;
    info = reader.GetImageInfo();
    return true;
}

bool VYKImageLoader_LibPNG::OnLoadRGB(VYKImage& image, VYKStream& stream, const VYKExif&,
                                      const Testable* cancel)
{
    Reader reader(stream);
    if (!reader.ReadHeader()) return Vyk::FailFmt("VYKImageLoader_LibPNG - Failed to decode PNG file");
    const VYKImageInfo info = reader.GetImageInfo();
    // Checked before VYKImage_Create, because the size comes from the file header.
    if (!Vyk::IsAcceptableImageSize(info.GetWidth(), info.GetHeight(), info.GetSampleType(),
                                    info.GetSampleLayout()))
        return false;
    if (!VYKImage_Create(&image, &info, nullptr, ""))
        return Vyk::FailFmt("VYKImageLoader_LibPNG - Failed to create image");
    if (reader.ReadPixels(image, cancel)) return true;
    // A cancelled load gives false without logging an error here.
    return (!cancel || !cancel->Test()) && Vyk::FailFmt("VYKImageLoader_LibPNG - Failed to decode PNG file");
}

bool VYKImageSaver_LibPNG::Save(const VYKImage& image, VYKStream& stream, const unsigned int& flags)
{
    constexpr const char* kName = "VYKImageSaver_LibPNG::CompressPNG";
    if (image.GetSampleType() != Vyk::kSampleType8u)
        return Vyk::FailFmt("{}: only 8u sample type images are supported", kName);
    const std::optional<int> colorType = GetColorType(image.GetSampleLayout());
    if (!colorType) return Vyk::FailFmt("{}: unsupported sample layout", kName);
    std::vector<signed char> profile;
    VYKExifLocal unused;
    if (image.GetExif().IsValid() && !VYKExifSaver_LibJpeg::PrepareColorProfileForSave(
                                         GetColorProfileSave(flags), image.GetExif(), profile, unused))
        return false;
    // Has to outlive the write, for whole may point to it.
    VYKImageLocal copy;
    const VYKImage* const whole = Vyk::GetWholeImage(image, copy);
    return whole && Writer(stream).Write(*whole, *colorType, profile);
}
