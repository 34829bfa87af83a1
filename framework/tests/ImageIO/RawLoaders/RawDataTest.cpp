#include <Vyk/Core/CStyle/VYKImageInfo.h>
#include <Vyk/Foundation/Framework.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "ImageIO/RawLoaders/RawData.h"
#include "Support/TemporaryFolder.h"

#include <random>

#include <gtest/gtest.h>

TEST(RawData, ReadsLongStripsOnSeveralThreads)
{
    std::string content(9'000'001, '\0');
    std::minstd_rand random;
    for (char& byte : content)
        byte = static_cast<char>(random() >> 8);
    const VykTest::TemporaryFolder folder;
    VykTest::WriteFile(folder.File("strips"), content);

    const Vyk::ScopedFramework framework(4);
    VYKStreamFile stream(folder.Path().wstring() + L"/strips", VYKStreamFile::kRead);
    const Vyk::StripPosition strips[] = {{1'000'001, 6'000'000}, {7, 100}, {5, 2'097'153}};
    std::string expected;
    for (const auto& [offset, size] : strips)
        expected += content.substr(offset, size);
    const VYKImageInfo image(Vyk::Size(2000, 1500), Vyk::kSampleType16s, Vyk::kSampleLayoutY);
    const auto data = Vyk::ReadPixelData(stream, strips, image, nullptr);
    ASSERT_TRUE(data);
    const auto bytes = data->GetBytes();
    EXPECT_TRUE(std::string(bytes.begin(), bytes.end()) == expected);

    EXPECT_TRUE(Vyk::ReadRawData(stream, 1, 9'000'000));
    EXPECT_FALSE(Vyk::ReadRawData(stream, 2, 9'000'000));
}
