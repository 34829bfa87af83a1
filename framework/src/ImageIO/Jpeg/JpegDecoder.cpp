/*
 * Decodes a JPEG with libjpeg into an 8-bit image with a plane for each channel. Decoder hooks
 * into the codec to hear its warnings and to provide the memory for coefficients. Decode checks
 * the size, starts libjpeg, reads all scans of a multi-scan image and then fetches the pixels in
 * strips. MissingData judges by the warnings whether too much of the file is absent, and both
 * reading loops ask it. The steps rely on this order, since libjpeg allocates at the start and the
 * pixels need the last scan.
 */
#include "ImageIO/Jpeg/JpegDecoder.h"

#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Foundation/Threads/Cancellation.h>

#include "Foundation/Errors/ExceptionBarrier.h"
#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Memory/LargeMemory.h"
#include "ImageIO/SizeGuard.h"
#include "PixelProcessing/Buffers/Operands.h"
#include "PixelProcessing/Conversion/PixelShuffles.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <deque>
#include <functional>
#include <optional>
#include <span>
#include <vector>

#include <jerror.h>

using ExifIO_LibJpeg::RunGuarded;

namespace
{

/// Notes what the warnings of libjpeg tell about missing data, which it replaces by gray.
class MissingData
{
public:
    explicit MissingData(const jpeg_decompress_struct& codec) : codec_(codec) {}

    // Missing data in the last row of blocks is tolerated. With 10 rows, a warning at input row 8
    // counts, as 9 < 10, and one at row 9 does not.
    void OnWarning(int code)
    {
        const bool isEndOfFile = code == JWRN_JPEG_EOF;
        // GoesOnAtRestart also adds to the count of lost units, so it must run once for each such
        // warning and for no other.
        const bool isOutOfData = code == JWRN_HIT_MARKER && !GoesOnAtRestart();
        hasNoEndMarker_ = hasNoEndMarker_ || isEndOfFile;

        // The arithmetic decoder does not tell when it runs out of data.
        if ((codec_.arith_code ? isEndOfFile : isOutOfData) &&
            codec_.input_iMCU_row + 1 < codec_.total_iMCU_rows)
            endedEarly_ = true;
    }

    /// Whether the data ended before the last row of blocks.
    bool EndedEarly() const { return endedEarly_; }

    /// Whether scans are missing at the end of the file.
    bool LacksScans() const
    {
        const std::span components(codec_.comp_info, static_cast<std::size_t>(codec_.num_components));
        // Without the end marker, a component that no scan has brought has no quantization table
        // yet. One that still awaits refinement lacks precision.
        return hasNoEndMarker_ &&
               std::ranges::any_of(components, [this](const jpeg_component_info& component) {
                   return !component.quant_table || LacksPrecision(component.component_index);
               });
    }

private:
    bool LacksPrecision(int component) const
    {
        // libjpeg keeps this table for progressive images only.
        if (!codec_.coef_bits) return false;
        const std::span missingBits(codec_.coef_bits[component]);
        // Zero means full precision and -1 that the coefficient was never sent, which is legal. A
        // positive number is the count of low bits still to come.
        return std::ranges::any_of(missingBits, [](int bits) { return bits > 0; });
    }

    /// Whether only one interval is lost where the data stops at a marker. Half of the image may be.
    bool GoesOnAtRestart()
    {
        constexpr int kFirstSegmentMarker = 0xC0;
        const int marker = codec_.unread_marker;
        // libjpeg skips invalid markers below the first segment marker, and the mask accepts all
        // eight restart markers: 0xD3 & ~7 is 0xD0.
        const bool isPassed = marker < kFirstSegmentMarker || (marker & ~7) == JPEG_RST0;
        // Each warning counts as a whole interval. With 100 x 80 units in the scan and an interval
        // of 100, 40 warnings are accepted and the next one, at 4100 of 4000, is not. The count
        // goes on across scans.
        lostUnits_ += codec_.restart_interval;
        return codec_.restart_interval > 0 && isPassed &&
               lostUnits_ <= std::uint64_t{codec_.MCUs_per_row} * codec_.MCU_rows_in_scan / 2;
    }

    const jpeg_decompress_struct& codec_;
    std::uint64_t lostUnits_ = 0;
    bool endedEarly_ = false;
    bool hasNoEndMarker_ = false;
};

/// The coefficients of a component in several scans. libjpeg would take small pages for them, from the heap
/// of the host, and hold them to the end.
class Coefficients
{
public:
    // Width and height are in blocks of 64 coefficients.
    Coefficients(JDIMENSION width, JDIMENSION height) : numbers_(std::size_t{width} * height * DCTSIZE2)
    {
        // Scans add to what is stored, and coefficients that no scan sends must read as zero.
        Vyk::ClearMemory(numbers_.data(), numbers_.size() * sizeof(JCOEF));
        // One pointer for each row of blocks. They stay valid because the numbers are never
        // resized.
        for (std::size_t i = 0; i < numbers_.size(); i += std::size_t{width} * DCTSIZE2)
            rows_.push_back(reinterpret_cast<JBLOCKROW>(&numbers_[i]));
    }

    // The row pointers lie one after the other, so the address of the first serves for however
    // many rows libjpeg asks for.
    JBLOCKARRAY GetRows(JDIMENSION first) { return &rows_[first]; }

    // The rows before the end read as zero afterwards, so libjpeg must be done with them. The end
    // has to be the index of an existing row. Parts under 8 MB wait for a later call: with 1000
    // blocks in a row, at 128 bytes each, that is 66 rows.
    void ReleaseRows(JDIMENSION end)
    {
        constexpr std::size_t kSmallestPart = 8 * 1024 * 1024;
        const std::size_t size = sizeof(JBLOCK) * (rows_[end] - rows_[firstKept_]);
        if (size < kSmallestPart) return;
        Vyk::ClearMemory(rows_[firstKept_], size);
        firstKept_ = end;
    }

private:
    Vyk::LargeVector<JCOEF> numbers_;
    std::vector<JBLOCKROW> rows_;
    JDIMENSION firstKept_ = 0;
};

// The hooks are plain C functions and find their Decoder through client_data. It must therefore
// neither move nor be copied while they are in place.
class Decoder
{
public:
    Decoder(jpeg_decompress_struct& codec, const Testable* cancel)
        : codec_(codec),
          cancel_(cancel),
          logMessage_(codec.err->emit_message),
          memory_(*codec.mem),
          missingData_(codec)
    {
        // The old handler and the memory functions were saved by the initializers above, before
        // they are replaced here. The hooks must be set before jpeg_start_decompress, which
        // requests the arrays.
        codec.client_data = this;
        codec.err->emit_message = OnMessage;
        codec.mem->request_virt_barray = OnRequest;
        codec.mem->access_virt_barray = [](j_common_ptr, jvirt_barray_ptr array, JDIMENSION first, JDIMENSION,
                                           boolean) {
            // The handle that libjpeg passes back is the Coefficients object from OnRequest under
            // another type.
            return reinterpret_cast<Coefficients*>(array)->GetRows(first);
        };
    }
    Decoder(const Decoder&) = delete;
    Decoder& operator=(const Decoder&) = delete;
    ~Decoder()
    {
        // The codec outlives this object, so it gets back its own functions before the
        // coefficients are freed.
        codec_.err->emit_message = logMessage_;
        *codec_.mem = memory_;
    }

    bool Decode(VYKImage& image)
    {
        // Gives the output size that the memory check and the image need, before anything large is
        // allocated.
        if (!RunGuarded(codec_, [this] { jpeg_calc_output_dimensions(&codec_); }))
            return Fail("The image cannot be decoded.");
        const auto layout = GetJpegSampleLayout(codec_.out_color_space);
        if (!layout) return false;

        // Then the scans are read here, where the load can stop between them.
        codec_.buffered_image = jpeg_has_multiple_scans(&codec_);
        // Depends on buffered_image, which decides whether coefficients are counted, and has to
        // precede the start, which allocates them.
        if (!FitsIntoMemory(*layout)) return false;
        if (!RunGuarded(codec_, [this] { jpeg_start_decompress(&codec_); }))
            return Fail("Caught an error on jpeg_start_decompress.");
        if (!VYKImage_Create(&image, static_cast<int>(codec_.output_width),
                             static_cast<int>(codec_.output_height), Vyk::kSampleType8u, *layout, nullptr,
                             ""))
            return Fail("Couldn't create an image.");
        return (!codec_.buffered_image || ReadScans()) && ReadPixels(image);
    }

private:
    static bool Fail(const char* text) { return Vyk::FailFmt("DecodeJpegImage: {}", text); }

    static void OnMessage(j_common_ptr codec, int level)
    {
        // libjpeg uses this level for warnings about damaged data; trace messages have zero or
        // more.
        constexpr int kWarning = -1;
        auto& self = *static_cast<Decoder*>(codec->client_data);
        if (level == kWarning) self.missingData_.OnWarning(codec->err->msg_code);
        self.logMessage_(codec, level);
    }

    // The wish for cleared memory can be ignored, as Coefficients clears in any case.
    static jvirt_barray_ptr OnRequest(j_common_ptr codec, int, boolean, JDIMENSION width, JDIMENSION height,
                                      JDIMENSION)
    {
        auto& self = *static_cast<Decoder*>(codec->client_data);
        const auto add = [&] { self.coefficients_.emplace_back(width, height); };
        // A C++ exception must not run through the C code of libjpeg, so a failed allocation
        // becomes an error of its own kind. ERREXIT1 does not return.
        if (!Vyk::CallAndLogExceptions("DecodeJpegImage", add)) ERREXIT1(codec, JERR_OUT_OF_MEMORY, 0);
        return reinterpret_cast<jvirt_barray_ptr>(&self.coefficients_.back());
    }

    bool IsCancelled() const { return cancel_ && cancel_->Test(); }

    /// The coefficients of an image in several scans are kept until the last one is read.
    bool FitsIntoMemory(Vyk::SampleLayout layout) const
    {
        const std::span components(codec_.comp_info, static_cast<std::size_t>(codec_.num_components));
        // A progressive 4000 x 3000 image with halved colour needs 36,000,000 bytes for pixels and
        // 24,000,000 + 2 x 6,016,000 for coefficients, 72,032,000 in all. In a single scan only
        // the pixels count.
        std::uint64_t size = std::uint64_t{codec_.output_width} * codec_.output_height * components.size();
        for (const jpeg_component_info& component : components)
            if (codec_.buffered_image)
                size +=
                    std::uint64_t{component.width_in_blocks} * component.height_in_blocks * sizeof(JBLOCK);
        return Vyk::IsAcceptableImageSize(codec_.output_width, codec_.output_height, Vyk::kSampleType8u,
                                          layout) &&
               Vyk::IsAcceptableMemorySize(size);
    }

    /// How long the last scan took at least, in blocks that Huffman codes pass over. Refining scans look at
    /// each coefficient, and the arithmetic decoder decodes each.
    std::uint64_t GetScanWork() const
    {
        const std::uint64_t blocks =
            std::uint64_t{codec_.MCUs_per_row} * codec_.MCU_rows_in_scan * codec_.blocks_in_MCU;
        // A scan of coefficients 1 to 63 has 62 others. Its blocks count once in a first Huffman
        // scan, 1 + 62 / 20 = 4 times in a refining one and 1 + 62 / 7 = 9 times in arithmetic
        // code.
        const int others = codec_.progressive_mode ? codec_.Se - codec_.Ss : DCTSIZE2 - 1;
        return blocks * (1 + (codec_.arith_code ? others / 7 : codec_.Ah > 0 ? others / 20 : 0));
    }

    bool ReadScans()
    {
        constexpr int kMostScans = 500;
        // Five times that of 100 megapixels in the usual ten scans. Empty scans take time, too.
        constexpr std::uint64_t kUsualWork = 220'000'000;
        // Larger photographs need up to twelve for each block, and in arithmetic code thirty.
        const std::uint64_t blocks =
            std::uint64_t{codec_.image_width} * codec_.image_height * codec_.num_components / DCTSIZE2;
        // 24 megapixels in three components are 1,125,000 blocks, and 40 times that stays below
        // the usual work. The second term takes over above 5.5 million blocks, about 117
        // megapixels.
        const std::uint64_t mostWork = std::max(kUsualWork, 40 * blocks);
        std::uint64_t work = 0;
        int progress = JPEG_SUSPENDED;
        while (progress != JPEG_REACHED_EOI)
        {
            if (IsCancelled()) return false;
            // Each call reads only a small part, such as one row of blocks, so the tests around it
            // run often enough to stop within a scan.
            if (!RunGuarded(codec_, [&] { progress = jpeg_consume_input(&codec_); }))
                return Fail("Failed to read a scan.");
            if (missingData_.EndedEarly()) return Fail("The file ends too early.");
            // Counted right when the scan ends, while the codec still describes it. The next call
            // may read the header of another.
            if (progress == JPEG_SCAN_COMPLETED) work += GetScanWork();
            if (codec_.input_scan_number > kMostScans || work > mostWork)
                return Fail("There are too many scans.");
        }
        // Can be judged only now, when no further scan can supply what is missing.
        if (missingData_.LacksScans()) return Fail("The file ends before the last scan.");
        // Output starts from the last scan that was read, so a single pass gives the final
        // quality.
        return RunGuarded(codec_, [this] { jpeg_start_output(&codec_, codec_.input_scan_number); }) ||
               Fail("Failed to decode the scans.");
    }

    bool ReadPixels(VYKImage& image)
    {
        constexpr int kStripHeight = 16;
        const int channels = image.GetNbChannels();
        const auto rowSize = static_cast<std::size_t>(image.GetWidth()) * channels;
        // Gray rows are decoded straight into the plane and need no strip.
        std::vector<JSAMPLE> strip(channels > 1 ? kStripHeight * rowSize : 0);
        std::array<JSAMPROW, kStripHeight> rows;
        for (int y = 0; y < image.GetHeight(); y += kStripHeight)
        {
            if (IsCancelled()) return false;
            // The last strip may be shorter: a height of 100 gives six strips of 16 rows and one
            // of 4.
            const int count = std::min(kStripHeight, image.GetHeight() - y);
            for (int i = 0; i < count; ++i)
                rows[i] = channels > 1 ? strip.data() + i * rowSize
                                       : Vyk::GetPlane(image).GetPixel<JSAMPLE>(0, y + i);
            if (!ReadRows({rows.data(), static_cast<std::size_t>(count)}))
                return Fail("Failed to read image pixel data.");
            // An image in a single scan is read from the file only during output, so its missing
            // data shows up here.
            if (missingData_.EndedEarly()) return Fail("The file ends too early.");
            ReleasePassedRows();
            if (channels == 1) continue;
            // Applies to CMYK with an Adobe marker; other CMYK files keep their values. In a short
            // last strip the leftover rows are inverted too, but not used.
            if (IsInverted()) std::ranges::transform(strip, strip.begin(), std::bit_not<JSAMPLE>());
            for (int i = 0; i < count; ++i)
                SplitRow(rows[i], image, y + i);
        }
        return true;
    }

    bool ReadRows(std::span<JSAMPROW> rows)
    {
        return RunGuarded(codec_, [&] {
            // libjpeg may deliver fewer rows than asked for, so the span shrinks by what has
            // arrived until it is empty.
            while (!rows.empty())
                rows = rows.subspan(
                    jpeg_read_scanlines(&codec_, rows.data(), static_cast<JDIMENSION>(rows.size())));
        });
    }

    /// So that memory never holds all coefficients beside the whole image.
    void ReleasePassedRows()
    {
        constexpr JDIMENSION kSmoothedRows = 3;  // libjpeg may still look at them
        // The numbers are unsigned, and without this return the subtraction below would wrap
        // around.
        if (codec_.output_iMCU_row <= kSmoothedRows) return;
        // libjpeg requests one array for each component in their order, so both indexes agree. At
        // output row 10 a component with two block rows in each has (10 - 3) x 2 = 14 released.
        // For a single scan there are no arrays.
        for (std::size_t i = 0; i < coefficients_.size(); ++i)
            coefficients_[i].ReleaseRows((codec_.output_iMCU_row - kSmoothedRows) *
                                         codec_.comp_info[i].v_samp_factor);
    }

    /// Adobe's programs store where there is no ink.
    bool IsInverted() const { return codec_.out_color_space == JCS_CMYK && codec_.saw_Adobe_marker; }

    static void SplitRow(const JSAMPLE* pixels, VYKImage& image, int y)
    {
        const int channels = image.GetNbChannels();
        // Four is enough, as CMYK has the most channels of the layouts accepted here.
        std::array<std::byte*, 4> planes;
        for (int channel = 0; channel < channels; ++channel)
            planes[channel] = Vyk::GetPlane(image, channel).GetPixel<std::byte>(0, y);
        const Vyk::SplitFunction split = Vyk::GetSplitFunction(sizeof(JSAMPLE), channels);
        split(reinterpret_cast<const std::byte*>(pixels), planes.data(), image.GetWidth());
    }

    jpeg_decompress_struct& codec_;
    const Testable* cancel_;
    void (*logMessage_)(j_common_ptr, int);
    const jpeg_memory_mgr memory_;
    MissingData missingData_;
    // A deque, because libjpeg holds pointers to the elements and adding another must not move
    // them.
    std::deque<Coefficients> coefficients_;
};

}  // namespace

// Colour spaces such as YCCK give no layout, so the caller has to choose one of these three as
// output before decoding.
std::optional<Vyk::SampleLayout> GetJpegSampleLayout(J_COLOR_SPACE colorSpace)
{
    switch (colorSpace)
    {
        case JCS_GRAYSCALE: return Vyk::kSampleLayoutY;
        case JCS_RGB: return Vyk::kSampleLayoutRGB_Planar;
        case JCS_CMYK: return Vyk::kSampleLayoutCMYK_Planar;
        default: return Vyk::FailFmt<std::nullopt>("[JpegLoad] Undefined pixel format");
    }
}

// The header must have been read before. The Decoder is a temporary, so its hooks are gone again
// when this returns.
bool DecodeJpegImage(jpeg_decompress_struct& decompressor, const Testable* cancel, VYKImage& image)
{
    return Decoder(decompressor, cancel).Decode(image);
}
