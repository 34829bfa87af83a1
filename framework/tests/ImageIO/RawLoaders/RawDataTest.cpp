/*
 * Checks the reading of raw bytes from a file of nine million bytes, both as strips joined in
 * memory and straight into the rows of an image. The fixture writes random content to a temporary
 * folder and keeps a copy, against which the tests compare what was read. Both tests also ask for
 * more than the file holds, which must fail.
 */
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Foundation/Framework.h>
#include <Vyk/Metadata/Streams/ByteStreams.h>

#include "ImageIO/RawLoaders/RawData.h"
#include "ImageIO/RawLoaders/RawRows.h"
#include "Support/LogCapture.h"
#include "Support/TemporaryFolder.h"

#include <cstring>
#include <random>

#include <gtest/gtest.h>

namespace
{

/// Large files are read on several threads.
class LargeRawFile : public testing::Test
{
protected:
    LargeRawFile() : content_(9'000'001, '\0')
    {
        // The generator has its default seed, so the content is the same in each run.
        std::minstd_rand random;
        for (char& byte : content_)
            byte = static_cast<char>(random() >> 8);
        VykTest::WriteFile(folder_.File("file"), content_);
        // An ASSERT cannot be used here, because it returns from the function and a constructor
        // does not allow that.
        EXPECT_TRUE(stream_.Open(folder_.Path().wstring() + L"/file", VYKStreamFile::kRead));
    }

    std::string content_;
    VYKStreamFile stream_;

private:
    const VykTest::LogCapture log_;
    const Vyk::ScopedFramework framework_{4};
    const VykTest::TemporaryFolder folder_;
};

TEST_F(LargeRawFile, GivesItsStripsOneBehindTheOther)
{
    // The strips are out of order, overlap and have odd offsets. Together they hold 8,097,253
    // bytes, more than the 6,000,000 of the image below, and all of them are expected back.
    const Vyk::StripPosition strips[] = {{1'000'001, 6'000'000}, {7, 100}, {5, 2'097'153}};
    std::string expected;
    for (const auto& [offset, size] : strips)
        expected += content_.substr(offset, size);
    const VYKImageInfo image(Vyk::Size(2000, 1500), Vyk::kSampleType16s, Vyk::kSampleLayoutY);
    const auto data = Vyk::ReadPixelData(stream_, strips, image, nullptr);
    ASSERT_TRUE(data);
    const auto bytes = data->GetBytes();
    // Compared inside EXPECT_TRUE so that a failure does not print millions of bytes.
    EXPECT_TRUE(std::string(bytes.begin(), bytes.end()) == expected);

    // 1 + 9,000,000 is exactly the end of the file; starting one byte later would pass it.
    EXPECT_TRUE(Vyk::ReadRawData(stream_, 1, 9'000'000));
    EXPECT_FALSE(Vyk::ReadRawData(stream_, 2, 9'000'000));
}

TEST_F(LargeRawFile, FillsTheRowsOfAnImage)
{
    constexpr std::size_t kPosition = 33;
    VYKImageLocal image;
    ASSERT_TRUE(VYKImage_Create(&image, Vyk::Size(2001, 2000), Vyk::kSampleType16s, Vyk::kSampleLayoutY,
                                nullptr, ""));
    ASSERT_TRUE(Vyk::ReadRawRows(stream_, kPosition, image, nullptr));
    for (int y = 0; y < image.GetHeight(); ++y)
    {
        const auto row = Vyk::GetRawRow(image, y);
        ASSERT_EQ(std::memcmp(row.data(), &content_[kPosition + y * row.size_bytes()], row.size_bytes()), 0)
            << y;
    }
    // The image takes 2001 * 2000 * 2 = 8,004,000 bytes. They fit behind position 33 but not
    // behind 2,000,000.
    EXPECT_FALSE(Vyk::ReadRawRows(stream_, 2'000'000, image, nullptr));
}

}  // namespace
