#pragma once

#include "Platform/Dng/DngHost.h"

class Testable;
class VYKImage;

inline namespace VykDng
{
class dng_stream;
struct dng_ifd;
}  // namespace VykDng

/// Lets the DNG layer work on the execution pool, until the load is cancelled.
class dng_vyk_host : public dng_host
{
public:
    explicit dng_vyk_host(const Testable* cancel = nullptr) : cancel_(cancel) {}

    void PerformTasks(std::size_t count, const std::function<void(std::size_t)>& task) override;
    void SniffForAbort() override;

private:
    const Testable* cancel_;
};

/// Decodes an image of a DNG file into planes of 16 bits, which are created unless they are there. False,
/// with a logged error, when there can be no such image. Throws dng_exception, whose text it logs, for a
/// damaged file.
bool ReadStage1ImageFromSpecifiedIfd(dng_host& host, dng_stream& stream, const dng_ifd& ifd, VYKImage& image);
