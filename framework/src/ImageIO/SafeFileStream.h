#pragma once

#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "Metadata/SafeFileWriter.h"

#include <string>

class Testable;

namespace Vyk
{

/// Writes a file that takes the place of the old one only at Commit.
class SafeFileStream : public VYKStreamFile
{
public:
    /// Writing fails from the moment when the test, which may be null, tells to stop.
    explicit SafeFileStream(const std::wstring& path, const Testable* cancel = nullptr);

    bool Write(const void* buffer, std::uint64_t size, std::uint64_t& writtenCount) override;
    bool Commit();

private:
    SafeFileWriter writer_;
    const Testable* cancel_;
};

}  // namespace Vyk
