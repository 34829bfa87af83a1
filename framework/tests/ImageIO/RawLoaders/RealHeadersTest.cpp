// Made sensor data behind the headers that cameras wrote: invented headers share our own mistakes.

#include <Vyk/Core/Image.h>
#include <Vyk/Foundation/Framework.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/ImageIO/LoadImage.h>

#include "ImageIO/RawLoaders/RealHeader.h"
#include "Support/Cr3File.h"
#include "Support/LogCapture.h"
#include "Support/RawFormats.h"
#include "Support/Samples.h"
#include "Support/TemporaryFolder.h"

#include <gtest/gtest.h>

using namespace std::string_literals;
using namespace VykTest;

namespace
{

class RealHeaders : public testing::Test
{
protected:
    // Runs before each test body, so a run without the sample folder ends here and no test tries
    // to read a header that is absent.
    void SetUp() override { VYK_SKIP_WITHOUT_SAMPLES(); }
};

std::string LittleEndian(std::size_t number)
{
    // Keeps the low 32 bits, the width of the size fields in these headers. The bytes come out in
    // the order of the host's memory, so the result relies on a little-endian host.
    const auto word = static_cast<std::uint32_t>(number);
    return {reinterpret_cast<const char*>(&word), sizeof(word)};
}

std::string BigEndian(std::size_t number) { return ReverseGroups(LittleEndian(number), 4); }

// Keeps the length of the file as long as the bytes fit before its end. A position behind the end,
// such as the npos of a failed search, makes replace throw std::out_of_range.
void Overwrite(std::string& file, std::size_t position, const std::string& bytes)
{
    file.replace(position, bytes.size(), bytes);
}

/// The sample with the data as its strip, whose former size is stored as these bytes.
std::string ReplaceStrip(const char* sample, std::size_t position, const std::string& oldSize,
                         const std::string& data, const std::string& size)
{
    // The first match of the old size is taken for its field, so the search has to run on the
    // header before data is appended. The resize then cuts the sample at the start of the strip,
    // or fills up with zeros if the sample is shorter, so that the data lands where the header
    // says.
    std::string file = ReadFile(Sample(sample));
    Overwrite(file, file.find(oldSize), size);
    file.resize(position);
    return file + data;
}

TEST_F(RealHeaders, Arw)
{
    // The last 90 columns are the camera's; differences of 0 follow.
    std::string file = ReadFile(Sample("arw/sony-dslr-a200-head.ARW"));
    // Three bytes hold the bits 011 eight times. The loop thus appends 40 million groups of three
    // bits, more than the 3880 * 2608 = 10119040 samples need.
    for (int i = 0; i < 5'000'000; ++i)
        file += "\x6D\xB6\xDB";
    ExpectLoadsLikeLibRaw(file, "photo.arw", {3880, 2608}, 12);
}

TEST_F(RealHeaders, Cr2)
{
    // The two slices must add up to the width: 2238 + 2238 = 4476.
    const std::string data = EncodeCr2(MakeMosaic(4476, 2954, 12), {.slices = {2238, 2238}, .precision = 12});
    ExpectLoadsLikeLibRaw(ReplaceStrip("cr2/canon-eos-5d-head.CR2", 2069947, LittleEndian(10771786), data,
                                       LittleEndian(data.size())),
                          "photo.cr2", {4476, 2954}, 12);
}

TEST_F(RealHeaders, Cr3)
{
    constexpr std::size_t kSampleEnd = 52502;
    const std::string made = MakeCr3(MakeMosaic(6288, 4056, 14), {.tileWidth = 3144});
    // Takes what follows the type of the first mdat box, up to the end of the made file.
    const std::string data = made.substr(made.find("mdat") + 4);
    std::string file = ReplaceStrip("cr3/canon-eos-m50-header.cr3", 0x567795, BigEndian(0x1ED4D00), data,
                                    BigEndian(data.size()));
    // The gap before the strip is filled with zeros, which are no valid boxes. A free box from
    // 52502 to the end of the file covers gap and strip, and its size counts its own eight bytes
    // of header.
    Overwrite(file, kSampleEnd, BigEndian(file.size() - kSampleEnd) + "free");
    ExpectLoadsLikeLibRaw(file, "photo.cr3", {6288, 4056}, 14);
}

TEST_F(RealHeaders, Mrw)
{
    std::string file = ReadFile(Sample("mrw/konica-minolta-dimage-a2-header.mrw"));
    file.resize(2580);
    ExpectLoadsLikeLibRaw(file + PackHighestBitFirst(MakeMosaic(3272, 2456, 12).samples, 12), "photo.mrw",
                          {3272, 2456}, 12, false);
}

TEST_F(RealHeaders, Orf)
{
    const std::string data = EncodeOlympus(MakeMosaic(4640, 3472, 12));
    std::string file = ReplaceStrip("orf/olympus-signature-iiro.orf", 0x162400, LittleEndian(0xCB80CA), data,
                                    LittleEndian(data.size()));
    // The sample ends before the values of its tags.
    Overwrite(file, 0x888, "OLYMPUS IMAGING CORP.");
    Overwrite(file, 0x8A0, "E-M1");
    // The suffix s keeps the zero bytes; a plain literal would end at the first of them.
    Overwrite(file, 0xC27, "\2\0\2\0\2\1\1\0"s);
    ExpectLoadsLikeLibRaw(file, "photo.orf", {4640, 3472}, 12);
}

TEST_F(RealHeaders, Pef)
{
    const std::string data = EncodeDifferences(MakeMosaic(6080, 4032, 14), {GetPefCodes()});
    ExpectLoadsLikeLibRaw(ReplaceStrip("pef/pentax-k-3-ii-head.pef", 159648, LittleEndian(28357031), data,
                                       LittleEndian(data.size())),
                          "photo.pef", {6080, 4032}, 14);
}

TEST_F(RealHeaders, OfUnsupportedCamerasAreRefused)
{
    const LogCapture log;
    const Vyk::ScopedFramework framework;
    const TemporaryFolder folder;
    for (const char* sample : {"3fr/hasselblad-h3d-header.3fr", "raf/fujifilm-finepix-s5pro-header.raf"})
    {
        const std::string path = folder.File(Sample(sample).filename());
        std::filesystem::copy_file(Sample(sample), path);
        // The copy takes over the permissions of the sample, and resizing a read-only file would
        // fail.
        std::filesystem::permissions(path, std::filesystem::perms::owner_write,
                                     std::filesystem::perm_options::add);
        // Zeros extend the header to 90 million bytes, so the refusal does not simply come from a
        // file as short as a header.
        std::filesystem::resize_file(path, 90'000'000);
        EXPECT_FALSE(Vyk::SharedPtr<Vyk::Image>(Vyk::LoadFullImage(path, {}, nullptr, nullptr))) << sample;
    }
}

}  // namespace
