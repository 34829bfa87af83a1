/*
 * Decodes a JPEG image row by row with libjpeg and turns the library's error callbacks into
 * exceptions. The constructor creates the codec, feeds it the tables, if given, and then the
 * image's headers; ReadRow starts the decompression on its first call and reuses one row buffer.
 * Calls that read or decode go through Impl::Run, which sets the point that the error callback
 * jumps to.
 */
#include "Platform/LossyJpeg.h"

#include "Platform/RunGuarded.h"

#include <cstdio>
#include <stdexcept>
#include <vector>

#include <jerror.h>
#include <jpeglib.h>

namespace Vyk
{

struct LossyJpegDecoder::Impl
{
    Impl()
    {
        // Both pointers are set before jpeg_create_decompress, which may already report an error;
        // it clears the rest of the struct but keeps these two.
        codec.err = jpeg_std_error(&errors);
        codec.client_data = this;
        // This callback must not return to libjpeg. The text is formatted before the jump, since
        // Run throws it afterwards.
        errors.error_exit = [](j_common_ptr common) {
            auto& impl = *static_cast<Impl*>(common->client_data);
            common->err->format_message(common, impl.message);
            std::longjmp(impl.recovery, 1);
        };
        // libjpeg only warns when the data ends early, and fills up the image. The flag lets Run
        // make an error of that; other messages are dropped.
        errors.emit_message = [](j_common_ptr common, int) {
            if (common->err->msg_code == JWRN_HIT_MARKER)
                static_cast<Impl*>(common->client_data)->isCutShort = true;
        };
    }
    // Does nothing when the creation failed early, since codec starts zeroed and then has no
    // memory manager.
    ~Impl() { jpeg_destroy_decompress(&codec); }
    Impl(const Impl&) = delete;

    template <class Body>
    void Run(Body&& body)
    {
        if (!RunGuarded(recovery, body)) throw std::runtime_error(message);
        // The flag is not reset, so each later Run throws too.
        if (isCutShort) throw std::runtime_error("The JPEG data is cut short.");
    }

    void ReadHeader(std::span<const std::uint8_t> data, bool requireImage)
    {
        Run([&] {
            jpeg_mem_src(&codec, data.data(), data.size());
            jpeg_read_header(&codec, requireImage);
        });
    }

    jpeg_decompress_struct codec{};
    jpeg_error_mgr errors;
    std::jmp_buf recovery;
    char message[JMSG_LENGTH_MAX] = {};
    bool isCutShort = false;
    std::vector<JSAMPLE> row;
};

LossyJpegDecoder::LossyJpegDecoder(std::span<const std::uint8_t> tables, std::span<const std::uint8_t> data)
    : impl_(std::make_unique<Impl>())
{
    impl_->Run([this] { jpeg_create_decompress(&impl_->codec); });
    // The codec keeps the tables it reads here for the image that follows. With true, libjpeg
    // would reject data without an image.
    if (!tables.empty()) impl_->ReadHeader(tables, false);
    impl_->ReadHeader(data, true);
    if (jpeg_has_multiple_scans(&impl_->codec))
        throw std::runtime_error("The JPEG data holds its image in several parts.");
}

LossyJpegDecoder::~LossyJpegDecoder() = default;

int LossyJpegDecoder::GetWidth() const { return static_cast<int>(impl_->codec.image_width); }
int LossyJpegDecoder::GetHeight() const { return static_cast<int>(impl_->codec.image_height); }
int LossyJpegDecoder::GetComponentCount() const { return impl_->codec.num_components; }

std::span<const std::uint8_t> LossyJpegDecoder::ReadRow()
{
    jpeg_decompress_struct& codec = impl_->codec;
    // An empty row means that decompression has not started. The output size is only known after
    // the start.
    if (impl_->row.empty())
    {
        impl_->Run([&] { jpeg_start_decompress(&codec); });
        impl_->row.resize(std::size_t{codec.output_width} *
                          static_cast<std::size_t>(codec.output_components));
    }
    JSAMPROW row = impl_->row.data();
    impl_->Run([&] {
        // Past the last row libjpeg would merely warn and deliver nothing, and the caller would
        // get the previous row again.
        if (codec.output_scanline == codec.output_height) ERREXIT(&codec, JERR_BAD_STATE);
        jpeg_read_scanlines(&codec, &row, 1);
    });
    return impl_->row;
}

}  // namespace Vyk
