#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace tl
{
template <class T, class E>
class expected;  // <tl/expected.hpp>
}

/// A position in a sequence of bytes, with a stack of saved positions.
class VYK_API VYKStream
{
public:
    enum Whence : std::int32_t
    {
        kFromStart = 0,
        kFromCurrent = 1,
        kFromEnd = 2,
    };

    /// Carries nothing; the cause is logged where it is found.
    class IOException
    {
    };

    virtual ~VYKStream() = default;
    virtual bool IsReady() const = 0;

    /// True with a smaller count at the end of the data.
    virtual bool Read(void* buffer, std::uint64_t size, std::uint64_t& readCount) = 0;
    virtual bool Write(const void* buffer, std::uint64_t size, std::uint64_t& writtenCount) = 0;
    virtual bool Seek(std::int64_t offset, Whence origin) = 0;
    virtual bool Tell(std::uint64_t& position) const = 0;

    /// Saves the position, then moves. It stays saved when the move fails.
    bool PushOffset();
    bool PushOffset(std::int64_t offset, Whence origin);

    /// Returns to the position saved last.
    bool PopOffset();

    /// Fails when fewer bytes are there.
    bool ReadExactly(void* buffer, std::uint64_t size);
    bool WriteExactly(const void* buffer, std::uint64_t size);
    static tl::expected<void, IOException> WriteExactly(VYKStream& stream, const void* buffer,
                                                        std::uint64_t size);

    bool Size(std::uint64_t& size);

    /// Everything in the stream, which must stand at its start; empty on failure.
    static std::string ReadString(VYKStream& stream);

protected:
    VYKStream() = default;
    VYKStream(const VYKStream&) = default;
    VYKStream& operator=(const VYKStream&) = default;

private:
    std::vector<std::uint64_t> savedPositions_;
};

/// Reads the caller's memory in place. It must outlive the stream.
class VYK_API VYKStreamBuffer : public VYKStream
{
public:
    VYKStreamBuffer(const void* data, std::uint64_t size) : capacity_(size), size_(size), data_(data) {}
    VYKStreamBuffer(VYKStreamBuffer&& other) noexcept { TakeFields(other); }
    VYKStreamBuffer& operator=(VYKStreamBuffer&& other) noexcept;

    bool IsReady() const override { return data_ != nullptr; }
    bool Read(void* buffer, std::uint64_t size, std::uint64_t& readCount) override;
    bool Write(const void* buffer, std::uint64_t size, std::uint64_t& writtenCount) override;
    bool Seek(std::int64_t offset, Whence origin) override;
    bool Tell(std::uint64_t& position) const override;

    const void* GetBuffer() const { return data_; }

    /// Bytes of data.
    std::uint64_t GetSize() const { return size_; }

protected:
    VYKStreamBuffer() = default;

    std::uint64_t GetBufferSize() const { return capacity_; }
    std::uint64_t GetDataSize() const { return size_; }
    std::uint64_t GetOffset() const { return position_; }
    std::uint64_t NumberOfBytesBeforeEndOfData() const { return size_ - position_; }
    std::uint64_t NumberofBytesBeforeEndOfBuffer() const { return capacity_ - position_; }

    void SetConstantBuffer(const void* data, std::uint64_t capacity)
    {
        data_ = data;
        capacity_ = capacity;
    }
    void SetDataSize(std::uint64_t size) { size_ = size; }
    void SetOffset(std::uint64_t position) { position_ = position; }

    /// Where a seek from the start or the current position leads.
    std::int64_t TargetOf(std::int64_t offset, Whence origin) const;

private:
    void TakeFields(VYKStreamBuffer& other) noexcept;

    std::uint64_t capacity_ = 0;
    std::uint64_t size_ = 0;
    std::uint64_t position_ = 0;
    const void* data_ = nullptr;
};

/// Writes into memory of its own that grows, or into a block of the caller that does not.
class VYK_API VYKMutableStreamBuffer : public VYKStreamBuffer
{
public:
    VYKMutableStreamBuffer() = default;
    VYKMutableStreamBuffer(void* data, std::uint64_t size);
    VYKMutableStreamBuffer(VYKMutableStreamBuffer&& other) noexcept;
    VYKMutableStreamBuffer& operator=(VYKMutableStreamBuffer&& other) noexcept;

    bool Write(const void* buffer, std::uint64_t size, std::uint64_t& writtenCount) override;

    /// Past the end, the bytes between read as zeros.
    bool Seek(std::int64_t offset, Whence origin) override;

private:
    bool GrowTo(std::uint64_t end);

    std::byte* block_ = nullptr;
    std::shared_ptr<unsigned char> ownedBlock_;
    bool reallocatable_ = true;
};

/// Reads or writes a file on disk.
class VYK_API VYKStreamFile : public VYKStream
{
public:
    enum OpenMode : std::int32_t
    {
        kRead = 1,
        kWrite = 2,
    };

    VYKStreamFile() = default;
    VYKStreamFile(const std::wstring& path, OpenMode mode);
    VYKStreamFile(const VYKStreamFile&) = delete;
    VYKStreamFile& operator=(const VYKStreamFile&) = delete;
    ~VYKStreamFile() override;

    static tl::expected<std::unique_ptr<VYKStreamFile>, IOException> OpenFileStream(const std::wstring& path,
                                                                                    OpenMode mode);

    bool Open(const std::wstring& path, OpenMode mode);

    /// False when what was written did not all reach the file.
    bool Close();

    bool IsReady() const override { return file_ >= 0; }
    bool Read(void* buffer, std::uint64_t size, std::uint64_t& readCount) override;
    bool Write(const void* buffer, std::uint64_t size, std::uint64_t& writtenCount) override;
    bool Seek(std::int64_t offset, Whence origin) override;
    bool Tell(std::uint64_t& position) const override;

    /// Reads at any position without a move, on several threads at once. Fails when fewer bytes are there.
    virtual bool ReadExactlyAt(std::uint64_t position, void* buffer, std::uint64_t size);

    /// Lets the system copy bytes from the position on, which costs next to nothing on many file systems.
    /// Answers how many it did.
    std::uint64_t CopyTo(int file, std::uint64_t size);

    /// Folder of the file that the stream was opened on; empty for a stream over memory.
    static std::string GetFolderPath(const VYKStream& stream);

private:
    std::uint64_t WindowEnd() const { return windowStart_ + windowSize_; }
    bool FillWindow();
    bool Flush();

    int file_ = -1;
    OpenMode mode_ = kRead;
    std::wstring path_;
    std::uint64_t position_ = 0;

    // A part of the file: what was read last, or what is still to be written.
    std::unique_ptr<std::byte[]> window_;
    std::uint64_t windowStart_ = 0;
    std::uint64_t windowSize_ = 0;
};

/// Saves the position of a stream and restores it at the end of the scope.
class VYK_API StreamOffsetAutoPopper
{
public:
    explicit StreamOffsetAutoPopper(VYKStream& stream);

    /// Also moves the stream.
    StreamOffsetAutoPopper(VYKStream& stream, std::int64_t offset, VYKStream::Whence origin);
    StreamOffsetAutoPopper(const StreamOffsetAutoPopper&) = delete;
    StreamOffsetAutoPopper& operator=(const StreamOffsetAutoPopper&) = delete;
    ~StreamOffsetAutoPopper();

    /// True when the position could not be saved or the stream not moved.
    bool operator!() const { return !stream_; }

private:
    VYKStream* stream_ = nullptr;
};

/// Reads bits from the lowest of each byte upwards; the first bit read is the highest of the result.
class VYK_API VYKBitStream
{
public:
    explicit VYKBitStream(VYKStream& stream) : stream_(stream) {}

    /// 1 to 32 bits; empty when fewer are left.
    std::optional<int> ReadBits(unsigned int count);

    /// Position of the next byte that was not fetched yet.
    std::uint64_t GetCurrentOffset() const;

private:
    void FetchBits();

    VYKStream& stream_;
    std::uint64_t bits_ = 0;
    unsigned int bitCount_ = 0;
};
