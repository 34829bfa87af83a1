/*
 * Opens a raw file through LibRaw and copies its undeveloped mosaic, margins included, into the
 * caller's image. Opening only parses the file, so the size queries work from then on, while
 * LoadBayer does the costly decoding. LibRaw reads through libRawStream, which also learns of data
 * errors, so the result of unpack() alone does not decide whether the samples count. The helpers
 * at the top pass on cancellation and keep OpenMP from asking for threads that it cannot get.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Foundation/Text/TextEncoding.h>
#include <Vyk/Foundation/Threads/Cancellation.h>
#include <Vyk/ImageIO/FormatDetection.h>
#include <Vyk/ImageIO/RawLoaders/LibRawProcessor.h>
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Model/FileFormats.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>
#include <Vyk/PixelProcessing/Operations/PixelCopy.h>

#include "Foundation/Errors/Checks.h"
#include "Foundation/Text/Utf8Locale.h"
#include "Foundation/Threads/CallerDuty.h"
#include "Foundation/Threads/Forks.h"
#include "ImageIO/RawLoaders/LibRawDataStream.h"
#include "ImageIO/RawLoaders/RawLoaders.h"

#include <latch>
#include <optional>
#include <thread>

#include <omp.h>

namespace Vyk
{

namespace
{

// LibRaw calls this while it works, and gives up with an error when the result is not 0.
int StopWhenCancelled(void* test, LibRaw_progress, int, int)
{
    if (!test || !static_cast<const Testable*>(test)->Test()) return 0;
    LogInfoFmt("{}: terminated by a user.", VYK_FUNCTION);
    return 1;
}

bool CanStartThreads(int count)
{
    // Declared before the threads, so that it is destroyed only after the vector has joined them.
    std::latch end(1);
    std::vector<std::jthread> threads;
    bool started = true;
    try
    {
        // The threads wait, so that they exist at the same time: with a count of 7, seven must
        // live beside the caller. A count of 0 or less starts none and succeeds.
        while (count-- > 0)
            threads.emplace_back([&end] { end.wait(); });
    }
    catch (const std::exception&)
    {
        started = false;
    }
    // Needed after a failure too: the threads that did start would otherwise wait for ever, and
    // joining them as well.
    end.count_down();
    return started;
}

/// OpenMP ends the process when it cannot start its threads, and waits for ever for those of a process from
/// which this one was forked. So LibRaw uses only one there.
class OpenMpGuard
{
public:
    OpenMpGuard()
    {
        // The calling thread belongs to the team, hence one thread fewer to try. A forked process
        // skips the trial.
        if (IsForkedProcess() || !CanStartThreads(usual_ - 1)) omp_set_num_threads(1);
    }
    OpenMpGuard(const OpenMpGuard&) = delete;
    ~OpenMpGuard() { omp_set_num_threads(usual_); }

private:
    const int usual_ = omp_get_max_threads();
};

}  // namespace

struct LibRawProcessor::Impl
{
    bool Open(VYKStream& stream)
    {
        source = &stream;
        libRawStream.emplace(stream);
        // By default LibRaw prints what is wrong with the data.
        const auto onDataError = [](void* libRawStream, const char*, auto) {  // int, later INT64
            static_cast<LibRawDataStreamWrapper*>(libRawStream)->OnDataError();
        };
        // Set before opening, since LibRaw can meet damaged data while it parses.
        libraw.set_dataerror_handler(onDataError, &*libRawStream);
        const ScopedUtf8Locale locale;  // LibRaw compares the names of makers as the host's language does
        return libraw.open_datastream(&*libRawStream) == LIBRAW_SUCCESS;
    }

    LibRaw libraw{0};
    VYKStreamFile file;  ///< for a processor that opens one itself
    // LoadBayer reads it again to find the format, so the stream must outlive the processor.
    VYKStream* source = nullptr;
    std::optional<LibRawDataStreamWrapper> libRawStream;
};

LibRawProcessor::LibRawProcessor(VYKStream& stream) : impl_(std::make_unique<Impl>())
{
    if (!impl_->Open(stream)) throw std::runtime_error("Failed opening stream");
}

LibRawProcessor::LibRawProcessor(const char* path) : impl_(std::make_unique<Impl>())
{
    if (!impl_->file.Open(FromFileSystem(path), VYKStreamFile::kRead) || !impl_->Open(impl_->file))
        throw std::runtime_error(std::string("Failed opening file ") + path);
}

LibRawProcessor::~LibRawProcessor() = default;

Size LibRawProcessor::GetRawSize() const
{
    const libraw_image_sizes_t& sizes = impl_->libraw.imgdata.sizes;
    return {sizes.raw_width, sizes.raw_height};
}

Size LibRawProcessor::GetContentSize() const
{
    const libraw_image_sizes_t& sizes = impl_->libraw.imgdata.sizes;
    return {sizes.width, sizes.height};
}

std::vector<Rect> LibRawProcessor::GetOPBs() const
{
    const libraw_image_sizes_t& sizes = impl_->libraw.imgdata.sizes;
    const Size raw = GetRawSize();
    // What the left margin and the content leave over: a raw width of 6000, a width of 5960 and a
    // left margin of 30 give 10, and that band begins at column 5990.
    const std::uint16_t right = sizes.raw_width - sizes.width - sizes.left_margin;
    const std::uint16_t bottom = sizes.raw_height - sizes.height - sizes.top_margin;
    std::vector<Rect> bands{{0, 0, sizes.left_margin, raw.GetHeight()},
                            {0, 0, raw.GetWidth(), sizes.top_margin},
                            {raw.GetWidth() - right, 0, right, raw.GetHeight()},
                            {0, raw.GetHeight() - bottom, raw.GetWidth(), bottom}};
    // A margin of 0 gives an empty band. The bands that remain overlap in the corners.
    std::erase_if(bands, [](const Rect& band) { return band.IsEmpty(); });
    return bands;
}

bool LibRawProcessor::LoadBayer(VYKImage& image, const Testable* hostTest)
{
    const CallerTest callerTest(hostTest);
    const Testable* const test = &callerTest;
    VYK_REQUIRE(false, image.GetSize() == GetRawSize());
    VYK_REQUIRE(false, image.GetSampleType() == kSampleType16s);
    VYK_REQUIRE(false, image.GetSampleLayout() == kSampleLayoutY);
    // Damaged data makes LibRaw throw in its parallel regions for this format, which would end the process.
    if (VYKImage_GetFileFormatFromContent(impl_->source) == VYK_FORMAT_CR3)
        return VYKImageLoader_CR3().OnLoadNativeChannels(image, *impl_->source, VYKExifLocal(),
                                                         ConvertTo16s::No, test);

    impl_->libraw.set_progress_handler(StopWhenCancelled, const_cast<Testable*>(test));
    constexpr int kSampleSize = 2;
    impl_->libRawStream->StartDecoding(test);
    const OpenMpGuard guard;
    const ScopedUtf8Locale locale;
    // unpack() can succeed on made-up data or after a late cancellation, so both are asked for
    // afterwards.
    if (impl_->libraw.unpack() != LIBRAW_SUCCESS || impl_->libRawStream->HasMadeUpData() ||
        (test && test->Test()))
        return FailFmt("{}: failed to unpack the stream.", VYK_FUNCTION);
    // LibRaw sets this only for data with one sample per pixel.
    const void* const samples = impl_->libraw.imgdata.rawdata.raw_image;
    if (!samples) return FailFmt("{}:{} : Image buffer is NULL.", VYK_FUNCTION, __LINE__);
    // Only wraps the buffer, which stays LibRaw's. Its rows are taken to follow each other without
    // padding: 6000 samples are 12000 bytes.
    const auto source = PixelData::CreateNoOwnership(&samples, 1, kSampleType16s, kSampleLayoutY,
                                                     image.GetSize(), image.GetWidth() * kSampleSize);
    return ip_ipp::CopyPixelData(*source, *image.GetPixelData());
}

}  // namespace Vyk
