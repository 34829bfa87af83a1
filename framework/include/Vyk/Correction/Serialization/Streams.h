#pragma once

#include <Vyk/Correction/VykException.h>
#include <Vyk/Foundation/Memory/SelfMovable.h>

#include <cstdint>
#include <fstream>
#include <limits>
#include <memory>
#include <sstream>
#include <string>

class Serializable;
class Serializer;

// The bytes of calibration files: fixed widths, little-endian, no padding. Every failure throws
// StreamException, and a value that could not be read stays as it was. One thread uses a stream at a time.

/// Bytes of any value.
class VYK_API MemoryDataObject
{
public:
    MemoryDataObject() = default;
    explicit MemoryDataObject(std::string bytes) : bytes_(std::move(bytes)) {}
    MemoryDataObject(const MemoryDataObject&) = default;
    MemoryDataObject(MemoryDataObject&&) = default;
    MemoryDataObject& operator=(const MemoryDataObject&) = default;
    MemoryDataObject& operator=(MemoryDataObject&&) = default;
    MemoryDataObject& operator=(std::string bytes);
    virtual ~MemoryDataObject();

    const char* GetData() const { return bytes_.data(); }
    char* GetData() { return bytes_.data(); }
    std::uint64_t GetSize() const { return bytes_.size(); }

    /// Cuts, or appends zeros.
    void SetSize(unsigned long long size) { bytes_.resize(size); }

private:
    Vyk::SelfMovable<std::string> bytes_;
};

class VYK_API InputStream
{
public:
    /// Borrows the stream.
    explicit InputStream(std::istream& stream);
    virtual ~InputStream();

    InputStream& operator>>(char& value);
    InputStream& operator>>(unsigned char& value);
    InputStream& operator>>(short& value);
    InputStream& operator>>(unsigned short& value);
    InputStream& operator>>(int& value);
    InputStream& operator>>(unsigned int& value);
    InputStream& operator>>(float& value);
    InputStream& operator>>(double& value);
    InputStream& operator>>(bool& value);
    InputStream& operator>>(std::string& text);
    InputStream& operator>>(MemoryDataObject& blob);

    /// Objects nest at most 200 deep.
    InputStream& operator>>(Serializable& object);

    void Skip(unsigned long long size);
    bool IsUsable() const { return !stream_->fail(); }

protected:
    /// For classes that own their stream, and attach it once it is constructed.
    InputStream();
    InputStream(InputStream&& other) noexcept;
    void Attach(std::istream& stream) { stream_ = &stream; }

private:
    friend class Serializer;

    template <class T>
    InputStream& ReadNumber(T& value);
    std::string ReadBytes(std::uint64_t size);
    void Read(char* bytes, std::size_t size);
    void Require(std::uint64_t size) const;

    std::istream* stream_ = nullptr;
    std::int16_t modelId_;
    std::unique_ptr<Serializer> serializer_;
    std::uint64_t position_ = 0;
    /// Where the body ends that is being read, if it is of another version.
    std::uint64_t end_ = std::numeric_limits<std::uint64_t>::max();
    int depth_ = 0;
};

class VYK_API OutputStream
{
public:
    /// Borrows the stream.
    explicit OutputStream(std::ostream& stream);
    virtual ~OutputStream();

    OutputStream& operator<<(char value);
    OutputStream& operator<<(unsigned char value);
    OutputStream& operator<<(short value);
    OutputStream& operator<<(unsigned short value);
    OutputStream& operator<<(int value);
    OutputStream& operator<<(unsigned int value);
    OutputStream& operator<<(float value);
    OutputStream& operator<<(double value);
    OutputStream& operator<<(bool value);
    OutputStream& operator<<(const std::string& text);
    OutputStream& operator<<(const MemoryDataObject& blob);
    OutputStream& operator<<(const Serializable& object);

    // The width of long differs between systems, and a pointer or a literal text would be written as a bool.
    OutputStream& operator<<(long) = delete;
    OutputStream& operator<<(unsigned long) = delete;
    OutputStream& operator<<(const void*) = delete;

    /// Hands buffered bytes on, so that a full disk shows.
    void Flush();
    bool IsUsable() const { return stream_->good(); }

protected:
    /// For classes that own their stream, and attach it once it is constructed.
    OutputStream();
    OutputStream(OutputStream&& other) noexcept;
    void Attach(std::ostream& stream) { stream_ = &stream; }

private:
    friend class Serializer;

    template <class T>
    OutputStream& WriteNumber(T value);
    OutputStream& WriteSized(const char* bytes, std::uint64_t size);
    void Check() const;

    std::ostream* stream_ = nullptr;
    std::int16_t modelId_;
    std::unique_ptr<Serializer> serializer_;
};

/// Not usable when the file cannot be opened.
class VYK_API InputFileStream : public InputStream
{
public:
    explicit InputFileStream(const char* path);
    explicit InputFileStream(std::string path);
    explicit InputFileStream(const std::wstring& path);
    InputFileStream(InputFileStream&& other);

    void CloseFile();

private:
    std::ifstream file_;
};

/// Reads its own copy of the bytes.
class VYK_API InputMemoryStream : public InputStream
{
public:
    /// Throws std::bad_alloc from 2 GiB on.
    explicit InputMemoryStream(const MemoryDataObject& blob);
    InputMemoryStream(InputMemoryStream&& other);

private:
    std::istringstream memory_;
};

/// Empties an existing file at once. Not usable when the file cannot be opened.
class VYK_API OutputFileStream : public OutputStream
{
public:
    explicit OutputFileStream(const char* path);
    explicit OutputFileStream(std::string path);
    OutputFileStream(OutputFileStream&& other);

    void CloseFile();

private:
    std::ofstream file_;
};

class VYK_API OutputMemoryStream : public OutputStream
{
public:
    OutputMemoryStream();
    OutputMemoryStream(OutputMemoryStream&& other);

    /// A copy of all that was written.
    MemoryDataObject GetMemoryDataObject() const;

private:
    std::ostringstream memory_;
};
