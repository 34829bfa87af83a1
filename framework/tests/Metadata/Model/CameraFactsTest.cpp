/*
 * Writes a small JPEG with chosen tags to a temporary folder, loads it as metadata and compares
 * one tag. ReadTag covers that whole path and adds the make and model, so the tests show just
 * which tags decide and which one wins.
 */
#include <Vyk/Metadata/Model/Metadata.h>

#include "Support/LogCapture.h"
#include "Support/RawFiles.h"
#include "Support/TemporaryFolder.h"

#include <gtest/gtest.h>

using namespace Vyk::Metadata;

namespace
{

std::optional<TagValue> ReadTag(std::vector<VykTest::RawTag> tags, TagId tag)
{
    const VykTest::TemporaryFolder folder;
    tags.insert(tags.begin(), {{"0:271", "NIKON CORPORATION"}, {"0:272", "NIKON D90"}});
    VykTest::WriteFile(folder.File("photo.jpg"), VykTest::MakeJpeg(VykTest::MakeTiff(tags)));
    const auto metadata = Metadata::LoadMetadata(folder.File("photo.jpg"), nullptr);
    return metadata ? metadata->GetTagItem(tag) : std::nullopt;
}

}  // namespace

TEST(CameraFacts, TheWhiteBalanceIsManualWhenThePhotographerChose)
{
    const VykTest::LogCapture log;
    // In Exif a light source of 10 is cloudy weather and 21 is D65. The first gives a name of its
    // own, the second stays ManualTemp, and an automatic balance wins over it.
    const std::pair<std::vector<VykTest::RawTag>, const char*> cases[] = {
        {{{"E:41987", {0}}}, "Auto"},
        {{{"E:41987", {1}}}, "ManualTemp"},
        {{{"E:41987", {1}}, {"E:37384", {21}}}, "ManualTemp"},
        {{{"E:41987", {1}}, {"E:37384", {10}}}, "Cloudy"},
        {{{"E:41987", {0}}, {"E:37384", {21}}}, "Auto"},
    };
    for (const auto& [tags, name] : cases)
        EXPECT_EQ(ReadTag(tags, TagId::WhiteBalanceMode), TagValue(name));
}

TEST(CameraFacts, TheSerialNumberMayStandInTheMainDirectory)
{
    const VykTest::LogCapture log;
    // The blank at the end is cut. When both directories have a number, the one of the Exif
    // directory wins.
    EXPECT_EQ(ReadTag({{"0:42033", "2000042 "}}, TagId::SerialNumber), TagValue("2000042"));
    EXPECT_EQ(ReadTag({{"0:42033", "2000042"}, {"E:42033", "7"}}, TagId::SerialNumber), TagValue("7"));
}
