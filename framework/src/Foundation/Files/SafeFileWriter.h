#pragma once

#include <cstddef>
#include <cstdint>
#include <limits>
#include <string>

class VYKStream;

namespace Vyk
{

/// Writes a file so that a failure leaves the old one whole: the bytes go to a temporary file beside it,
/// which takes its place and its permissions at Commit. Where the file system allows it, that file has no
/// name until then, so that a process that is killed leaves nothing behind. Failures are logged.
class SafeFileWriter
{
public:
    /// Refuses a file that is write-protected.
    explicit SafeFileWriter(const std::string& path);
    explicit SafeFileWriter(const std::wstring& path);
    SafeFileWriter(const SafeFileWriter&) = delete;
    SafeFileWriter& operator=(const SafeFileWriter&) = delete;

    /// Without Commit the old file stays.
    ~SafeFileWriter();

    /// Whether its folder lets a new file take its place.
    static bool CanReplace(const std::string& path);

    bool IsOpen() const { return file_ >= 0; }

    /// For code that opens files itself and closes them before Commit. For a device, the device.
    const std::string& TemporaryPath() const { return temporary_; }

    bool Write(const void* data, std::size_t size);

    /// Writes over or behind what was written before; between are zeros.
    bool WriteAt(std::uint64_t position, const void* data, std::size_t size);

    /// Writes what the stream has from its position on, up to the size.
    bool WriteFrom(VYKStream& stream, std::uint64_t size = std::numeric_limits<std::uint64_t>::max());
    bool Commit();

private:
    bool Open();
    bool OpenUnnamed(unsigned int mode);
    bool GiveName();
    bool ReplacesTarget() const { return temporary_ != target_; }
    bool Fail(const char* action);
    void Discard();

    std::string target_;
    std::string temporary_;
    int file_ = -1;
    bool isUnnamed_ = false;
};

}  // namespace Vyk
