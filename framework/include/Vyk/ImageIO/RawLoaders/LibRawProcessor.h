#pragma once

#include <Vyk/Foundation/Export.h>

#include <memory>
#include <vector>

class Testable;
class VYKImage;
class VYKStream;

namespace Vyk
{

class Rect;
class Size;

/// Decodes raw files with LibRaw.
class VYK_API LibRawProcessor
{
public:
    /// The stream must outlive the processor. Throws std::runtime_error for a file that LibRaw does not know.
    explicit LibRawProcessor(VYKStream& stream);
    explicit LibRawProcessor(const char* path);
    LibRawProcessor(const LibRawProcessor&) = delete;
    LibRawProcessor& operator=(const LibRawProcessor&) = delete;
    ~LibRawProcessor();

    /// Of the whole sensor.
    Size GetRawSize() const;

    /// Of the part that makes the photograph.
    Size GetContentSize() const;

    /// The masked bands of the sensor around that part. They overlap in its corners.
    std::vector<Rect> GetOPBs() const;

    /// Fills a Y image of 16s samples, which must have the raw size. The cancellation test may be null.
    bool LoadBayer(VYKImage& image, const Testable* test);

private:
    struct Impl;
    std::unique_ptr<Impl> impl_;
};

}  // namespace Vyk
