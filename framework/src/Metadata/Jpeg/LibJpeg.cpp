/*
 * Connects libjpeg to streams and turns its fatal errors into return values. Open hangs a Reader
 * or Writer on the codec's err pointer; the object is error manager, stream adapter and buffer in
 * one, and the callbacks find it again through that pointer. While a call runs in RunGuarded,
 * OnError jumps back to it. SaveSegments installs a marker processor that appends segments to the
 * codec's list, and ReadHeader uses it before it reads the header. Close destroys the codec first
 * and then the adapter.
 */
#include "Metadata/Jpeg/LibJpeg.h"

#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Foundation/Log/FileLog.h"
#include "Platform/RunGuarded.h"

#include <algorithm>
#include <array>
#include <stdexcept>

#include <jerror.h>

namespace
{

constexpr std::size_t kBufferSize = 16 * 1024;

// The type must derive from jpeg_error_mgr, since libjpeg hands back only a pointer to that base,
// which is then cast down.
struct ErrorManager : jpeg_error_mgr
{
    std::jmp_buf* recovery = nullptr;
};

std::array<char, JMSG_LENGTH_MAX> FormatMessage(j_common_ptr codec)
{
    std::array<char, JMSG_LENGTH_MAX> text;
    codec->err->format_message(codec, text.data());
    return text;
}

// libjpeg requires that this handler does not return. Within RunGuarded it jumps to the innermost
// recovery point; outside there is none, so it throws.
[[noreturn]] void OnError(j_common_ptr codec)
{
    const std::array<char, JMSG_LENGTH_MAX> text = FormatMessage(codec);
    Vyk::LogWarningFmt("libjpeg: {}", text.data());
    if (codec->err->msg_code == JERR_OUT_OF_MEMORY) Vyk::FileLogScope::MissMemory();
    std::jmp_buf* recovery = static_cast<ErrorManager*>(codec->err)->recovery;
    if (!recovery) throw std::logic_error(text.data());
    std::longjmp(*recovery, 1);
}

/// Logs the first warning only: a damaged file can give thousands.
void OnMessage(j_common_ptr codec, int level)
{
    constexpr int kWarning = -1;
    if (level != kWarning || codec->err->num_warnings++ > 0) return;
    Vyk::LogToFramework(Vyk::LogLevel::Debug, "libjpeg: %s", FormatMessage(codec).data());
}

// jpeg_std_error fills in the whole table, so the own handlers must be set after it.
void StartErrors(ErrorManager& errors)
{
    jpeg_std_error(&errors);
    errors.error_exit = OnError;
    errors.emit_message = OnMessage;
}

struct Reader : ErrorManager
{
    explicit Reader(VYKStream& input) : stream(input)
    {
        StartErrors(*this);
        source.init_source = [](j_decompress_ptr) {};
        source.fill_input_buffer = Fill;
        source.skip_input_data = Skip;
        source.resync_to_restart = jpeg_resync_to_restart;
        source.term_source = [](j_decompress_ptr) {};
    }

    static Reader& Of(j_decompress_ptr codec) { return *static_cast<Reader*>(codec->err); }

    /// Zero bytes at the end of the stream and when it fails.
    std::size_t Read()
    {
        std::uint64_t count = 0;
        try
        {
            // Exceptions are caught here because they must not pass through the C code of libjpeg.
            // A failure then looks like the end of the stream.
            if (!stream.Read(buffer.data(), buffer.size(), count)) count = 0;
        }
        catch (const std::exception& error)
        {
            Vyk::LogErrorFmt("{}: {}", "ExifIO_LibJpeg", error.what());
            count = 0;
        }
        return count;
    }

    /// A stream that ends too early gets an end marker, so that the decoder stops.
    static boolean Fill(j_decompress_ptr codec)
    {
        Reader& reader = Of(codec);
        std::size_t count = reader.Read();
        if (count == 0)
        {
            // This is only a warning, so control comes back and the end marker is put into the
            // buffer.
            WARNMS(codec, JWRN_JPEG_EOF);
            reader.buffer[0] = 0xFF;
            reader.buffer[1] = JPEG_EOI;
            count = 2;
        }
        reader.source.next_input_byte = reader.buffer.data();
        reader.source.bytes_in_buffer = count;
        return TRUE;
    }

    // Each Fill supplies at least one byte, so the loop ends even when the stream does. With 10000
    // bytes in the buffer and full reads, a skip of 40000 takes steps of 10000, 16384 and 13616. A
    // negative count skips nothing.
    static void Skip(j_decompress_ptr codec, long count)
    {
        jpeg_source_mgr& source = Of(codec).source;
        for (std::size_t left = std::max(count, 0L); left > 0;)
        {
            if (source.bytes_in_buffer == 0) Fill(codec);
            const std::size_t step = std::min(left, source.bytes_in_buffer);
            source.next_input_byte += step;
            source.bytes_in_buffer -= step;
            left -= step;
        }
    }

    // Works like Skip but keeps the bytes. If the stream ends early, the rest is filled with
    // repeated end markers, two bytes for each Fill.
    static void ReadExactly(j_decompress_ptr codec, JOCTET* bytes, std::size_t count)
    {
        jpeg_source_mgr& source = Of(codec).source;
        while (count > 0)
        {
            if (source.bytes_in_buffer == 0) Fill(codec);
            const std::size_t step = std::min(count, source.bytes_in_buffer);
            bytes = std::copy_n(source.next_input_byte, step, bytes);
            source.next_input_byte += step;
            source.bytes_in_buffer -= step;
            count -= step;
        }
    }

    // Called by libjpeg when the marker has been read and its length has not. As Fill never
    // suspends, the whole segment can be read in one go, without state for a later resumption.
    static boolean SaveSegment(j_decompress_ptr codec)
    {
        std::array<JOCTET, 2> length;
        ReadExactly(codec, length.data(), length.size());
        const unsigned int size = length[0] << 8 | length[1];
        // The length counts its own two bytes: 00 10 means 16, which leaves 14 bytes of data. A
        // value below 2 would make the subtraction wrap around, so nothing is stored for it.
        if (size < length.size()) return TRUE;
        const unsigned int dataSize = size - length.size();
        // The header and the data share one block, with the data right behind the header. It comes
        // from the codec's image pool, so libjpeg frees it, and the list must not be used after
        // the codec is closed.
        auto* const segment = static_cast<jpeg_saved_marker_ptr>(codec->mem->alloc_large(
            reinterpret_cast<j_common_ptr>(codec), JPOOL_IMAGE, sizeof(jpeg_marker_struct) + dataSize));
        auto* const data = reinterpret_cast<JOCTET*>(segment + 1);
        *segment = {nullptr, static_cast<UINT8>(codec->unread_marker), dataSize, dataSize, data};
        ReadExactly(codec, data, dataSize);
        // Remembering the last element lets a segment be appended without a walk through the list.
        // The first one becomes the head, and the order of the file is kept.
        jpeg_saved_marker_ptr& last = Of(codec).lastSegment;
        (codec->marker_list ? last->next : codec->marker_list) = segment;
        last = segment;
        return TRUE;
    }

    VYKStream& stream;
    jpeg_source_mgr source{};
    std::array<JOCTET, kBufferSize> buffer;
    jpeg_saved_marker_ptr lastSegment = nullptr;  ///< of the codec's list
};

struct Writer : ErrorManager
{
    explicit Writer(VYKStream& output) : stream(output)
    {
        StartErrors(*this);
        destination.init_destination = [](j_compress_ptr codec) { Of(codec).Restart(); };
        // libjpeg calls this when the buffer is full and expects all of it to be written, whatever
        // free_in_buffer says at that moment.
        destination.empty_output_buffer = [](j_compress_ptr codec) -> boolean {
            Of(codec).Write(codec, kBufferSize);
            return TRUE;
        };
        // At the end only the used part is written: with 16000 of 16384 bytes free, that is 384.
        destination.term_destination = [](j_compress_ptr codec) {
            Of(codec).Write(codec, kBufferSize - Of(codec).destination.free_in_buffer);
        };
    }

    static Writer& Of(j_compress_ptr codec) { return *static_cast<Writer*>(codec->err); }

    void Restart()
    {
        destination.next_output_byte = buffer.data();
        destination.free_in_buffer = buffer.size();
    }

    // Turns an exception into false, so that the jump for the error starts in Write, after the
    // handler has been left and the exception destroyed.
    bool WriteToStream(std::size_t count)
    {
        try
        {
            return stream.WriteExactly(buffer.data(), count);
        }
        catch (const std::exception& error)
        {
            return Vyk::FailFmt("{}: {}", "ExifIO_LibJpeg", error.what());
        }
    }

    void Write(j_compress_ptr codec, std::size_t count)
    {
        if (!WriteToStream(count)) ERREXIT(codec, JERR_FILE_WRITE);
        Restart();
    }

    VYKStream& stream;
    jpeg_destination_mgr destination{};
    std::array<JOCTET, kBufferSize> buffer;
};

}  // namespace

// Calls may be nested: the outer recovery point is put back after success and failure alike. It
// must be, because the inner one lies on this function's stack and is gone after the return.
bool ExifIO_LibJpeg::RunGuarded(j_common_ptr codec, void (*body)(void*), void* context)
{
    auto& errors = *static_cast<ErrorManager*>(codec->err);
    std::jmp_buf* const outer = errors.recovery;
    std::jmp_buf recovery;
    errors.recovery = &recovery;
    const bool isDone = Vyk::RunGuarded(recovery, [&] { body(context); });
    errors.recovery = outer;
    return isDone;
}

bool ExifIO_LibJpeg::Open(jpeg_decompress_struct& decompressor, VYKStream& stream)
{
    auto* const reader = new Reader(stream);
    // The error manager must be in place before the codec is created, because creation itself can
    // report errors.
    decompressor.err = reader;
    const bool isCreated = RunGuarded(decompressor, [&] { jpeg_create_decompress(&decompressor); });
    // Creation clears the structure except for a few fields such as err, so the source can only be
    // set afterwards.
    decompressor.src = &reader->source;
    // After a failure everything is released here already, and the caller must not close the codec
    // again.
    if (!isCreated) Close(decompressor);
    return isCreated;
}

bool ExifIO_LibJpeg::Open(jpeg_compress_struct& compressor, VYKStream& stream)
{
    auto* const writer = new Writer(stream);
    compressor.err = writer;
    const bool isCreated = RunGuarded(compressor, [&] { jpeg_create_compress(&compressor); });
    compressor.dest = &writer->destination;
    if (!isCreated) Close(compressor);
    return isCreated;
}

void ExifIO_LibJpeg::Close(jpeg_decompress_struct& decompressor)
{
    jpeg_destroy_decompress(&decompressor);
    // The adapter is found through err, so it is deleted before that pointer is cleared, but after
    // libjpeg has finished with it.
    delete &Reader::Of(&decompressor);
    decompressor.err = nullptr;
}

void ExifIO_LibJpeg::Close(jpeg_compress_struct& compressor)
{
    jpeg_destroy_compress(&compressor);
    delete &Writer::Of(&compressor);
    compressor.err = nullptr;
}

void ExifIO_LibJpeg::SaveSegments(jpeg_decompress_struct& decompressor, int marker)
{
    jpeg_set_marker_processor(&decompressor, marker, Reader::SaveSegment);
}

bool ExifIO_LibJpeg::ReadHeader(jpeg_decompress_struct& decompressor, LoadType type)
{
    return RunGuarded(decompressor, [&] {
        // EXIF and XMP share the marker APP1, so it is kept for both load types. The processors
        // must be set before the header is read, as segments that have gone by are not offered
        // again.
        SaveSegments(decompressor, JPEG_APP0 + 1);
        if (type == LoadType::AllMetadata)
            for (const int marker : {JPEG_APP0 + 2, JPEG_APP0 + 5, JPEG_APP0 + 6, JPEG_APP0 + 13, JPEG_COM})
                SaveSegments(decompressor, marker);
        jpeg_read_header(&decompressor, TRUE);
    });
}
