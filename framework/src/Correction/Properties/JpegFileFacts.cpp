/*
 * Reads the comment and the quantization tables of a JPEG that the host has open as a FILE,
 * without taking pixels from it. JpegHeader feeds the file to libjpeg as a stream and closes the
 * codec in its destructor, so results are copied out before it goes. Files with several scans take
 * a second path: their table segments are gathered by hand into a small JPEG without an image,
 * which the same codec then reads. Both entry points may move the position of the file.
 */
#include <Vyk/Correction/Properties/ApiImageFiles.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Metadata/Jpeg/LibJpeg.h"

#include <algorithm>
#include <array>
#include <cstring>

using ExifIO_LibJpeg::RunGuarded;

namespace
{

/// The header of a JPEG file that the host opened.
class JpegHeader : private VYKStream
{
public:
    explicit JpegHeader(std::FILE* file) : file_(file)
    {
        // Files of other formats are expected here and must not make libjpeg complain.
        isOpen_ = file && Rewind() && std::fgetc(file) == 0xFF && std::fgetc(file) == 0xD8 && Rewind() &&
                  ExifIO_LibJpeg::Open(codec_, *this);
        isRead_ = isOpen_ && RunGuarded(codec_, [this] {
                      ExifIO_LibJpeg::SaveSegments(codec_, JPEG_COM);
                      jpeg_read_header(&codec_, TRUE);
                  });
    }
    JpegHeader(const JpegHeader&) = delete;
    JpegHeader& operator=(const JpegHeader&) = delete;
    ~JpegHeader() override
    {
        // A codec that opened but could not read the header must be closed too, so isOpen_ and
        // isRead_ are kept apart.
        if (isOpen_) ExifIO_LibJpeg::Close(codec_);
    }

    /// Null unless the header could be read.
    jpeg_decompress_struct* Codec() { return isRead_ ? &codec_ : nullptr; }

private:
    bool Rewind() { return std::fseek(file_, 0, SEEK_SET) == 0; }

    // libjpeg only reads on.
    bool IsReady() const override { return true; }
    bool Read(void* buffer, std::uint64_t size, std::uint64_t& readCount) override
    {
        readCount = std::fread(buffer, 1, size, file_);
        // The end of the file is no failure here; it shows as a short readCount.
        return !std::ferror(file_);
    }
    bool Write(const void*, std::uint64_t, std::uint64_t&) override { return false; }
    bool Seek(std::int64_t, Whence) override { return false; }
    bool Tell(std::uint64_t&) const override { return false; }

    std::FILE* file_;
    jpeg_decompress_struct codec_{};
    bool isOpen_ = false;
    bool isRead_ = false;
};

/// The file without its scans and all that is no table.
std::string ReadTablesOnly(std::FILE* file)
{
    constexpr int kFirstRestart = 0xD0, kEnd = 0xD9, kTables = 0xDB;
    std::string tables = "\xFF\xD8";
    std::rewind(file);
    for (int byte = 0; byte != EOF && byte != kEnd;)
    {
        while ((byte = std::fgetc(file)) != 0xFF && byte != EOF)
            ;
        while (byte == 0xFF)
            byte = std::fgetc(file);
        // Below 2 are EOF, the zero stuffed after an 0xFF in scan data, and marker 1. The loop
        // condition then stops at EOF or kEnd.
        if (byte < 2 || (byte >= kFirstRestart && byte <= kEnd)) continue;  // no segment follows
        // The size counts its own two bytes: 0x00 0x43 gives 67, so 65 bytes of data follow. EOF
        // in either byte makes the size negative, which ends the loop below.
        const int high = std::fgetc(file), low = std::fgetc(file), size = high << 8 | low;
        std::string data(std::max(size - 2, 0), '\0');
        // Reading each segment as a whole keeps the markers of an embedded thumbnail from being
        // taken for those of the file.
        if (size < 2 || std::fread(data.data(), 1, data.size(), file) != data.size()) break;
        if (byte == kTables)
            tables.append({'\xFF', '\xDB', static_cast<char>(high), static_cast<char>(low)}).append(data);
    }
    return tables + "\xFF\xD9";
}

/// Tables may also stand between the scans. To decode these would take memory for all coefficients.
bool ReadAllTables(jpeg_decompress_struct& codec, std::FILE* file)
{
    if (!jpeg_has_multiple_scans(&codec)) return RunGuarded(codec, [&] { jpeg_start_decompress(&codec); });
    const std::string tables = ReadTablesOnly(file);
    return RunGuarded(codec, [&] {
        // Aborting brings the codec back to its start state but keeps the tables read so far. The
        // source is cleared so that jpeg_mem_src makes its own instead of reusing the one made for
        // the stream.
        jpeg_abort_decompress(&codec);
        codec.src = nullptr;
        jpeg_mem_src(&codec, reinterpret_cast<const unsigned char*>(tables.data()), tables.size());
        // FALSE accepts data that ends without an image.
        jpeg_read_header(&codec, FALSE);
    });
}

}  // namespace

std::optional<std::string> ReadJpegComment(std::FILE* file)
{
    JpegHeader header(file);
    if (!header.Codec()) return std::nullopt;
    std::optional<std::string> comment;
    // The last comment that is not empty wins, cut at its first zero byte.
    for (const jpeg_marker_struct* marker = header.Codec()->marker_list; marker; marker = marker->next)
        if (marker->data_length > 0)
            comment.emplace(marker->data, std::find(marker->data, marker->data + marker->data_length, 0));
    return comment;
}

// Returns the number of tables found, or 0 with the buffer untouched. The buffer takes 4 rows of
// 64 values and one flag, 4 * 65 * 2 = 520 bytes; the row of an absent table is zero.
int ReadJpegQuantizationTables(std::FILE* file, void* tables)
{
    if (!tables) return 0;
    JpegHeader header(file);
    if (!header.Codec() || !ReadAllTables(*header.Codec(), file)) return 0;

    std::array<std::array<std::uint16_t, DCTSIZE2 + 1>, NUM_QUANT_TBLS> slots{};
    static_assert(sizeof(slots) == kJpegQuantizationTablesSize);
    int count = 0;
    for (std::size_t slot = 0; slot < slots.size(); ++slot)
    {
        const JQUANT_TBL* const table = header.Codec()->quant_tbl_ptrs[slot];
        if (!table) continue;
        std::ranges::copy(table->quantval, slots[slot].begin());
        slots[slot].back() = table->sent_table ? 1 : 0;
        ++count;
    }
    std::memcpy(tables, &slots, sizeof(slots));
    return count;
}
