/*
 * Loads damaged copies of the sample images and checks that the loader returns an image exactly
 * when its status says NoError.
 */
#include <Vyk/Core/CStyle/VYKTileImage.h>
#include <Vyk/Core/Image.h>
#include <Vyk/Foundation/Framework.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/ImageIO/ImageStatus.h>
#include <Vyk/ImageIO/LoadImage.h>

#include "Support/LogCapture.h"
#include "Support/Samples.h"
#include "Support/TemporaryFolder.h"

#include <algorithm>
#include <random>

#include <gtest/gtest.h>

using namespace Vyk;

namespace
{

/// Worth a run with the sanitizers.
TEST(DamagedImages, LoadOrTellWhyNot)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    constexpr std::size_t kLargestFile = 200'000;
    const VykTest::LogCapture log(LogLevel::Error);
    const ScopedFramework framework;
    const VykTest::TemporaryFolder folder;
    std::minstd_rand random;
    for (const std::filesystem::path& sample : VykTest::SamplesIn(""))
    {
        const std::string content = VykTest::ReadFile(sample);
        if (content.size() > kLargestFile) continue;
        const std::filesystem::path path = folder.Path() / sample.filename();
        for (std::size_t i = 0; i < 16; ++i)
        {
            // Odd rounds cut the file to i sixteenths of its size, even ones keep its length; then
            // up to i random bytes are overwritten. Round 3 keeps 3/16 and writes 3 bytes, round 0
            // leaves the file intact.
            std::string damaged = content.substr(0, i % 2 ? content.size() * i / 16 : content.size());
            // An empty remainder has no byte to change, and the modulo would divide by zero.
            for (std::size_t count = 0; count < i && !damaged.empty(); ++count)
                damaged[random() % damaged.size()] = static_cast<char>(random());
            VykTest::WriteFile(path, damaged);
            ImageStatus status;
            // Released at the end of the round, or the count of tile images below could not be
            // zero.
            const SharedPtr image(LoadFullImage(path, {}, &status, nullptr));
            EXPECT_EQ(static_cast<bool>(image), status.code == ImageStatusCode::NoError) << status;
        }
    }
    EXPECT_EQ(VYKTileImage::GetInstancesCount(), 0);
}

}  // namespace
