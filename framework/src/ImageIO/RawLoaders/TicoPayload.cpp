/*
 * Recognizes a compressed payload by a marker near its start and decodes it into an image through
 * a table of library functions. Decoding builds a context, a format, options, a decoder and a
 * geometry in turn, and stops at the first step whose failure is checked. The payload is probed
 * and the output configuration validated before any sample memory is allocated. Samples go first
 * into a temporary buffer and from there row by row into the image.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/ImageIO/RawLoaders/TicoPayload.h>

#include "Foundation/Log/FrameworkLog.h"
#include "ImageIO/RawLoaders/RawRows.h"
#include "Platform/TicoDecoder.h"

#include <algorithm>
#include <string_view>
#include <thread>
#include <vector>

namespace
{

using Object = Vyk::TicoDecoder::Object;

/// Releases an object of the library at the end of the scope.
class Owner
{
public:
    // Accepts null, so a failed creation can be stored first and tested afterwards; the destructor
    // then releases nothing.
    Owner(const Vyk::TicoDecoder& tico, Object* object) : tico_(tico), object_(object) {}
    // A copy would release the same object a second time.
    Owner(const Owner&) = delete;
    Owner& operator=(const Owner&) = delete;
    ~Owner()
    {
        if (object_) tico_.release(object_);
    }
    // Lets an Owner be tested and passed to the library like the plain pointer; ownership stays
    // here.
    operator Object*() const { return object_; }

private:
    const Vyk::TicoDecoder& tico_;
    Object* object_;
};

bool Fail(const char* text) { return Vyk::FailFmt("DecodeIpxData: {}", text); }

bool Fail(const char* call, int code)
{
    return Vyk::FailFmt("DecodeIpxData: {} (error code {})", call, code);
}

/// One sample of 16 bits for each pixel, row after row.
void CopyDecodedBufferToImage(const std::vector<std::uint16_t>& samples, VYKImage& image)
{
    // The caller has to make sure that the buffer holds width * height samples. The index is
    // computed in std::size_t so that large images don't overflow int.
    for (int y = 0; y < image.GetHeight(); ++y)
        std::ranges::copy_n(&samples[std::size_t(y) * image.GetWidth()], image.GetWidth(),
                            Vyk::GetRawRow(image, y).data());
}

}  // namespace

bool IsIpxData(std::span<const std::uint8_t> data)
{
    constexpr std::size_t kHeaderSize = 32;
    if (data.size() < kHeaderSize) return Vyk::FailFmt("{}: Compressed data size is too small.", __func__);
    // The view has an explicit length, so zero bytes in the header don't end the search. The
    // marker may start anywhere as long as it fits completely into these 32 bytes.
    const std::string_view header(reinterpret_cast<const char*>(data.data()), kHeaderSize);
    return header.find("CONTACT_INTOPIX") != header.npos;
}

bool DecodeIpxData(std::span<const std::uint8_t> data, VYKImage& image)
{
    constexpr int kMono16 = 5;
    if (!Vyk::IsRawImage(image)) return Fail("The image must have a sample of 16 bits for each pixel.");
    const Vyk::TicoDecoder& tico = Vyk::GetTicoDecoder();
    // Owners are destroyed in reverse order of declaration, so the decoder is released before the
    // context it was created from. Keep this order when adding objects.
    const Owner context(tico, tico.createContextOptions());
    if (!context) return Fail("Failed to init ctx options.");
    // The standard allows hardware_concurrency to return 0 when the number is unknown; one thread
    // is used then.
    if (tico.setThreadCount(context, std::max(std::thread::hardware_concurrency(), 1U)) != 0)
        return Fail("Failed to set thread count.");
    const Owner format(tico, tico.createFormat());
    if (!format) return Fail("Failed to init image format cfg.");
    if (tico.setFormat(format, kMono16) != 0) return Fail("Failed to set image format.");
    const Owner options(tico, tico.createDecodeOptions());
    if (!options) return Fail("Failed to init image decode options.");
    tico.setDecodeOptions(options, 0, 0);
    const Owner decoder(tico, tico.createDecoder(context));
    if (!decoder) return Fail("Failed to init decoder.");
    const Owner geometry(tico, tico.createGeometry());
    if (!geometry) return Fail("Failed to init image geometry.");
    if (const int code = tico.probe(decoder, data.size(), data.data(), geometry))
        return Fail("ipxcpucodec_dec_probe2 failed", code);
    if (const int code = tico.validateOutput(decoder, format, options, geometry, geometry))
        return Fail("ipxcpucodec_dec_validate_output_config failed", code);

    const std::size_t size = tico.getOutputSize(geometry, format);
    const std::size_t expected = sizeof(std::uint16_t) * image.GetWidth() * image.GetHeight();
    // The copy below relies on this equality. An image of 4000 x 3000 needs exactly 24,000,000
    // bytes, that is 12,000,000 samples.
    if (size != expected)
        return Vyk::FailFmt("{}: Unexpected output buffer size (expected {}, observed {})", __func__,
                            expected, size);
    std::vector<std::uint16_t> samples(size / sizeof(std::uint16_t));
    if (const int code =
            tico.decode(decoder, options, format, data.size(), data.data(), size, samples.data(), 0, 0))
        return Fail("Failed to decode image", code);
    CopyDecodedBufferToImage(samples, image);
    return true;
}
