/*
 * Reads and writes numbers, texts, byte blocks and framed objects in binary form over standard
 * streams. Input goes through InputStream::Read, which counts position_ and throws before it would
 * cross end_, the limit that the serializer narrows to the body of an object. Output goes through
 * WriteNumber and WriteSized, which check the stream after writing. Objects are handed to the
 * serializer, which comes back to these operators for their fields. The file and memory streams
 * hold their own standard stream and attach it to the base, so a move has to attach it anew.
 */
#include <Vyk/Correction/Serialization/Serializable.h>
#include <Vyk/Correction/Serialization/Streams.h>

#include "Foundation/Files/FileKind.h"
#include "Foundation/Files/SystemPath.h"

#include <algorithm>
#include <array>
#include <bit>

namespace
{

static_assert(std::endian::native == std::endian::little, "Numbers are stored as they lie in memory.");

constexpr SerializationModelId kModel = SerializationModelId::CompatAscDesc;
constexpr int kMaxDepth = 200;
constexpr std::uint64_t kChunkSize = 16384;

/// The first byte of a text that is stored complemented. Any other one begins a plain text.
constexpr char kComplemented = 0;

// CreateSerializer may return null, also when memory runs out. Throwing here means that no stream
// is constructed without a serializer.
std::unique_ptr<Serializer> NewSerializer()
{
    std::unique_ptr<Serializer> serializer(CreateSerializer(kModel));
    if (!serializer) throw StreamException(StreamException::CannotCreateSerializer);
    return serializer;
}

/// A stream that was moved from has none.
Serializer& Existing(const std::unique_ptr<Serializer>& serializer)
{
    if (!serializer) throw StreamException(StreamException::CannotCreateSerializer);
    return *serializer;
}

void Complement(std::string& text)
{
    for (char& byte : text)
        byte = static_cast<char>(~byte);
}

// Counts one level for the length of a call and steps back even when reading throws.
struct Nesting
{
    explicit Nesting(int& counter) : depth(++counter) {}
    ~Nesting() { --depth; }
    int& depth;
};

}  // namespace

MemoryDataObject::~MemoryDataObject() = default;

MemoryDataObject& MemoryDataObject::operator=(std::string bytes)
{
    bytes_ = std::move(bytes);
    return *this;
}

InputStream::InputStream() : modelId_(static_cast<std::int16_t>(kModel)), serializer_(NewSerializer()) {}
InputStream::InputStream(std::istream& stream) : InputStream() { Attach(stream); }
InputStream::InputStream(InputStream&&) noexcept = default;
InputStream::~InputStream() = default;

void InputStream::Require(std::uint64_t size) const
{
    // position_ stays at or below end_, so the subtraction cannot wrap, while the sum of position_
    // and size could.
    if (size > end_ - position_) throw StreamException(StreamException::InputUnexpectedEof);
}

void InputStream::Read(char* bytes, std::size_t size)
{
    Require(size);
    stream_->read(bytes, static_cast<std::streamsize>(size));
    // A read past the end sets the fail bit as well, so eof has to be tested first to report the
    // right error. position_ moves only after a full read.
    if (stream_->eof()) throw StreamException(StreamException::InputUnexpectedEof);
    if (!stream_->good()) throw StreamException(StreamException::InputCannotRead);
    position_ += size;
}

std::string InputStream::ReadBytes(std::uint64_t size)
{
    // The size may lie, so memory grows only with the bytes that arrive.
    Require(size);
    std::string bytes;
    while (bytes.size() < size)
    {
        const std::size_t done = bytes.size();
        // For 40000 bytes the buffer grows to 16384 and then to 40000. A larger size goes through
        // 16384, 49152 and 114688.
        bytes.resize(std::min(size, 2 * done + kChunkSize));
        Read(bytes.data() + done, bytes.size() - done);
    }
    return bytes;
}

void InputStream::Skip(unsigned long long size)
{
    std::array<char, kChunkSize> ignored;
    // Runs once even for size 0, so that a stream that has already failed still throws.
    do
    {
        const std::size_t chunk = std::min<std::uint64_t>(size, ignored.size());
        Read(ignored.data(), chunk);
        size -= chunk;
    } while (size > 0);
}

template <class T>
InputStream& InputStream::ReadNumber(T& value)
{
    std::array<char, sizeof(T)> bytes;
    Read(bytes.data(), bytes.size());
    value = std::bit_cast<T>(bytes);
    return *this;
}

InputStream& InputStream::operator>>(char& value) { return ReadNumber(value); }
InputStream& InputStream::operator>>(unsigned char& value) { return ReadNumber(value); }
InputStream& InputStream::operator>>(short& value) { return ReadNumber(value); }
InputStream& InputStream::operator>>(unsigned short& value) { return ReadNumber(value); }
InputStream& InputStream::operator>>(int& value) { return ReadNumber(value); }
InputStream& InputStream::operator>>(unsigned int& value) { return ReadNumber(value); }
InputStream& InputStream::operator>>(float& value) { return ReadNumber(value); }
InputStream& InputStream::operator>>(double& value) { return ReadNumber(value); }

InputStream& InputStream::operator>>(bool& value)
{
    // Every byte but 0 means true. The byte is not copied into the bool directly, because a bool
    // may hold no other pattern than those of true and false.
    char byte = 0;
    ReadNumber(byte);
    value = byte != 0;
    return *this;
}

InputStream& InputStream::operator>>(std::string& text)
{
    std::uint32_t size = 0;
    ReadNumber(size);
    text = ReadBytes(size);
    // The bytes 00 BE BD become "AB": the marker is removed and the rest complemented. A text
    // without the marker is taken as it is.
    if (text.starts_with(kComplemented)) Complement(text.erase(0, 1));
    return *this;
}

InputStream& InputStream::operator>>(MemoryDataObject& blob)
{
    std::uint32_t size = 0;
    ReadNumber(size);
    blob = ReadBytes(size);
    return *this;
}

InputStream& InputStream::operator>>(Serializable& object)
{
    const Nesting nesting(depth_);
    // Nested objects are read by recursion, so the limit keeps a deeply nested file from
    // exhausting the stack. Level 200 still passes and level 201 throws.
    if (depth_ > kMaxDepth) throw StreamException(StreamException::InputCannotRead);
    Existing(serializer_).ReadFrame(*this, object);
    return *this;
}

OutputStream::OutputStream() : modelId_(static_cast<std::int16_t>(kModel)), serializer_(NewSerializer()) {}
OutputStream::OutputStream(std::ostream& stream) : OutputStream() { Attach(stream); }
OutputStream::OutputStream(OutputStream&&) noexcept = default;
OutputStream::~OutputStream() = default;

void OutputStream::Check() const
{
    if (stream_->eof()) throw StreamException(StreamException::OutputUnexpectedEof);
    if (!stream_->good()) throw StreamException(StreamException::OutputCannotWrite);
}

void OutputStream::Flush()
{
    // Earlier writes may only have reached a buffer, so an error can show here for the first time.
    stream_->flush();
    Check();
}

template <class T>
OutputStream& OutputStream::WriteNumber(T value)
{
    stream_->write(reinterpret_cast<const char*>(&value), sizeof value);
    Check();
    return *this;
}

OutputStream& OutputStream::WriteSized(const char* bytes, std::uint64_t size)
{
    // The size is stored in 32 bits. It is checked before the first byte goes out, so a block that
    // is too large leaves nothing half written.
    if (size > std::numeric_limits<std::uint32_t>::max())
        throw StreamException(StreamException::OutputCannotWrite);
    WriteNumber(static_cast<std::uint32_t>(size));
    stream_->write(bytes, static_cast<std::streamsize>(size));
    Check();
    return *this;
}

OutputStream& OutputStream::operator<<(char value) { return WriteNumber(value); }
OutputStream& OutputStream::operator<<(unsigned char value) { return WriteNumber(value); }
OutputStream& OutputStream::operator<<(short value) { return WriteNumber(value); }
OutputStream& OutputStream::operator<<(unsigned short value) { return WriteNumber(value); }
OutputStream& OutputStream::operator<<(int value) { return WriteNumber(value); }
OutputStream& OutputStream::operator<<(unsigned int value) { return WriteNumber(value); }
OutputStream& OutputStream::operator<<(float value) { return WriteNumber(value); }
OutputStream& OutputStream::operator<<(double value) { return WriteNumber(value); }
// Stored as one byte, whatever size a bool has.
OutputStream& OutputStream::operator<<(bool value) { return WriteNumber<char>(value ? 1 : 0); }

OutputStream& OutputStream::operator<<(const std::string& text)
{
    std::string stored = text;
    Complement(stored);
    // "AB" is stored as size 3 and the bytes 00 BE BD. An empty text gets no marker and is stored
    // as size 0 alone.
    if (!stored.empty()) stored.insert(stored.begin(), kComplemented);
    return WriteSized(stored.data(), stored.size());
}

OutputStream& OutputStream::operator<<(const MemoryDataObject& blob)
{
    return WriteSized(blob.GetData(), blob.GetSize());
}

OutputStream& OutputStream::operator<<(const Serializable& object)
{
    Existing(serializer_).WriteFrame(*this, object);
    return *this;
}

// A null path is treated as an empty one, since a std::string must not be made from null.
InputFileStream::InputFileStream(const char* path) : InputFileStream(std::string(path ? path : "")) {}
InputFileStream::InputFileStream(const std::wstring& path) : InputFileStream(Vyk::SystemPath(path)) {}

InputFileStream::InputFileStream(std::string path) : file_(Vyk::OpenRegularFile(path)) { Attach(file_); }

InputFileStream::InputFileStream(InputFileStream&& other)
    : InputStream(std::move(other)), file_(std::move(other.file_))
{
    // The base took over a pointer to the file stream of the other object and has to be pointed at
    // this one's own. The other move constructors below do the same.
    Attach(file_);
}

void InputFileStream::CloseFile()
{
    // Closing a file that is not open would set the fail bit.
    if (file_.is_open()) file_.close();
}

InputMemoryStream::InputMemoryStream(const MemoryDataObject& blob)
{
    // More than 2147483647 bytes are refused. The blob is copied, so it need not outlive the
    // stream.
    if (blob.GetSize() > std::numeric_limits<std::int32_t>::max()) throw std::bad_alloc();
    memory_.str(std::string(blob.GetData(), blob.GetSize()));
    Attach(memory_);
}

InputMemoryStream::InputMemoryStream(InputMemoryStream&& other)
    : InputStream(std::move(other)), memory_(std::move(other.memory_))
{
    Attach(memory_);
}

OutputFileStream::OutputFileStream(const char* path) : OutputFileStream(std::string(path ? path : "")) {}

// Binary mode keeps the system from translating line ends within the stored bytes.
OutputFileStream::OutputFileStream(std::string path) : file_(Vyk::SystemPath(path), std::ios::binary)
{
    Attach(file_);
}

OutputFileStream::OutputFileStream(OutputFileStream&& other)
    : OutputStream(std::move(other)), file_(std::move(other.file_))
{
    Attach(file_);
}

void OutputFileStream::CloseFile()
{
    if (file_.is_open()) file_.close();
}

OutputMemoryStream::OutputMemoryStream() { Attach(memory_); }

OutputMemoryStream::OutputMemoryStream(OutputMemoryStream&& other)
    : OutputStream(std::move(other)), memory_(std::move(other.memory_))
{
    Attach(memory_);
}

// Returns a copy, so the stream can be written on afterwards. WriteFrame takes the finished body
// of an object from here.
MemoryDataObject OutputMemoryStream::GetMemoryDataObject() const { return MemoryDataObject(memory_.str()); }
