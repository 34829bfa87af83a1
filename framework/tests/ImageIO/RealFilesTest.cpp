#include <Vyk/Core/Image.h>
#include <Vyk/Foundation/Framework.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/ImageIO/LoadImage.h>
#include <Vyk/Metadata/Model/Metadata.h>
#include <Vyk/Metadata/Model/UpdateBuilder.h>

#include "Support/LogCapture.h"
#include "Support/Samples.h"
#include "Support/TemporaryFolder.h"

#include <algorithm>
#include <set>

#include <gtest/gtest.h>

using namespace Vyk;
using namespace Vyk::Metadata;
namespace fs = std::filesystem;

namespace
{

/// Those that are cut short count too; LeicaM.jpg has lost the end of its maker note.
bool IsDamaged(const std::string& path)
{
    return std::ranges::any_of(std::array{"/damaged/", "-head", "-pruned", "-signature-", "/LeicaM.jpg"},
                               [&](const char* mark) { return path.find(mark) != std::string::npos; });
}

class RealFiles : public testing::Test
{
protected:
    void SetUp() override
    {
        if (VykTest::Sample("../cases").empty()) GTEST_SKIP() << "The real files are not present.";
    }

    std::string Copy(const std::string& name, const std::string& from = {}, const std::string& to = {}) const
    {
        std::string bytes = VykTest::ReadFile(VykTest::Sample(name));
        if (!from.empty()) bytes.replace(bytes.find(from), to.size(), to);
        const std::string path = folder_.File(fs::path(name).filename());
        VykTest::WriteFile(path, bytes);
        return path;
    }

    static std::optional<TagValue> Read(const std::string& path, TagId tag)
    {
        const auto metadata = Vyk::Metadata::Metadata::LoadMetadata(path, nullptr);
        return metadata ? metadata->GetTagItem(tag) : std::nullopt;
    }

    VykTest::LogCapture log_{LogLevel::Warning};
    const ScopedFramework framework_;
    const VykTest::TemporaryFolder folder_;
};

TEST_F(RealFiles, LoadWithoutFalseAlarms)
{
    using Load = Image* (*)(const std::string&);
    const Load loads[] = {
        [](const std::string& path) { return LoadFullImage(path, {}, nullptr, nullptr); },
        [](const std::string& path) { return LoadInfoImage(path, {}, nullptr, nullptr); },
        [](const std::string& path) { return LoadPreviewImage(path, nullptr, nullptr); },
        [](const std::string& path) { return LoadSmallImage(path, nullptr, nullptr); },
    };
    for (const char* folder : {"", "../cases/bodies"})
        for (const fs::path& path : VykTest::SamplesIn(folder))
            for (const Load load : loads)
            {
                if (IsDamaged(path)) continue;
                log_.Clear();
                const SharedPtr<Image> image(load(path));
                if (!image) continue;
                std::set<std::string> seen;
                for (const std::string& line : log_.Lines())
                    EXPECT_TRUE(!line.starts_with("ERROR") && seen.insert(line).second)
                        << path.filename() << ": " << line;
            }
}

TEST_F(RealFiles, TakeARatingAndKeepTheirTags)
{
    using namespace std::string_literals;
    const std::pair<std::string, TagId> files[] = {
        {Copy("../cases/odd/nikon-d60-padded-exif.jpg"), TagId::LensModel},
        {Copy("../cases/odd/fujifilm-x100s-padded-exif.jpg"), TagId::ShotDateTime},
        {Copy("../cases/odd/exif-signature-odd-byte.jpg"), TagId::ISO},
        {Copy("jpeg/apple/iphone-7-gps.jpg", "\x88\x25\0\x04"s, "\x88\x25\0\x09"s), TagId::GPSDegrees},
    };
    for (const auto& [path, tag] : files)
    {
        SCOPED_TRACE(path);
        const auto before = Read(path, tag);
        ASSERT_TRUE(before);
        EXPECT_EQ(VYKMetadataUpdate().UpdateTag(TagId::Rating, 4).Apply(path), MetadataUpdateStatus::Success);
        EXPECT_EQ(Read(path, TagId::Rating), TagValue(4));
        EXPECT_EQ(Read(path, tag), before);
        const std::string bytes = VykTest::ReadFile(path);
        EXPECT_EQ(bytes.find("Exif\0"s), bytes.rfind("Exif\0"s));
    }
}

TEST_F(RealFiles, TellNothingThatTheCameraDidNotKnow)
{
    EXPECT_FALSE(Read(Copy("../cases/odd/panasonic-tz60-no-gps-fix.jpg"), TagId::GPSDegrees));
    const auto lens = Read(Copy("jpeg/canon/powershot-s50.JPG"), TagId::LensModel);
    ASSERT_TRUE(lens);
    EXPECT_TRUE(std::get<std::string>(*lens).ends_with("mm"));
}

}  // namespace
