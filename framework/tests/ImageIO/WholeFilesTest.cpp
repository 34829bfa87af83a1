// Real headers of all structures that cameras write, with made pictures, and a table of what loaders answer.

#include <Vyk/Cameras/CameraBodyInfo.h>
#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Image.h>
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Foundation/FeatureToggles.h>
#include <Vyk/Foundation/Framework.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/ImageIO/LoadFunctions.h>
#include <Vyk/ImageIO/LoadImage.h>
#include <Vyk/ImageIO/PixelDataImage.h>
#include <Vyk/Metadata/Exif/Exif.h>
#include <Vyk/Metadata/Query/LoadSaveOptions.h>

#include "Support/LogCapture.h"
#include "Support/Samples.h"
#include "Support/TemporaryFolder.h"

#include <array>
#include <cstdlib>
#include <set>
#include <sstream>

#include <gtest/gtest.h>

using namespace Vyk;

namespace
{

// One line of the table: a file name relative to the list, then the answers in the very wording
// that the Describe functions produce, since they are compared as text. An empty camera cell is
// not compared.
struct Row
{
    std::string file, info, thumbnail, preview, full, camera;
};

std::vector<Row> ReadTable(const std::filesystem::path& list)
{
    std::istringstream lines(VykTest::ReadFile(list));
    std::vector<Row> rows;
    bool isAnswer = false;
    for (std::string line; std::getline(lines, line);)
    {
        // Any other heading of the second level ends the section. A deeper one starts with "###"
        // and leaves the flag as it is.
        if (line.starts_with("## ")) isAnswer = line == "## What a loader must answer";
        // The heading of the table and its ruler have no backtick after the first bar, so they
        // drop out here.
        if (!isAnswer || !line.starts_with("| `")) continue;
        std::vector<std::string> cells;
        // Without its first bar the line yields no empty cell at the front.
        std::istringstream text(line.substr(1));
        for (std::string cell; std::getline(text, cell, '|');)
        {
            // Blanks and backticks are trimmed from both ends, so " `a.dng` " becomes "a.dng". A
            // cell of nothing else has no beginning and becomes an empty text.
            const std::size_t begin = cell.find_first_not_of(" `");
            cells.push_back(begin == std::string::npos
                                ? ""
                                : cell.substr(begin, cell.find_last_not_of(" `") + 1 - begin));
        }
        // A bar at the very end of the line adds no cell, but a blank after it would add a
        // seventh, and the row would be dropped without a word.
        if (cells.size() == 6) rows.push_back({cells[0], cells[1], cells[2], cells[3], cells[4], cells[5]});
    }
    return rows;
}

std::string DescribeSize(std::uint32_t width, std::uint32_t height)
{
    return std::to_string(width) + "x" + std::to_string(height);
}

std::string DescribeSize(const Image& image) { return DescribeSize(image.Width(), image.Height()); }

// Copies a rectangle of one pixel into a buffer of the wanted type. Sample must be the C++ type
// that belongs to the sample type, as the buffer is read through a plain cast.
template <class Sample>
std::array<Sample, 3> ReadPixel(const Image& image, SampleType type, int x, int y)
{
    std::array<Sample, 3> samples{};
    PixelData pixel(type, kSampleLayoutRGB_Interlaced, 1, 1, "");
    EXPECT_TRUE(CopySubImageToPixelData(&image, Rect(x, y, 1, 1), pixel));
    std::copy_n(static_cast<const Sample*>(pixel.Buffer(0)), samples.size(), samples.begin());
    return samples;
}

// Gives texts such as "60x40, orientation 6; picture 30x20". Orientations 0 and 1 are left out,
// and the part about the picture comes on request.
std::string DescribeInfo(const Image& image, bool tellsPicture)
{
    std::string text = DescribeSize(image);
    const int orientation = image.GetExif()->GetValue("0:274").AsInt();
    if (orientation > 1) text += ", orientation " + std::to_string(orientation);
    std::uint32_t width = 0;
    std::uint32_t height = 0;
    if (tellsPicture && image.GetActualImageSize(width, height))
        text += "; picture " + DescribeSize(width, height);
    return text;
}

/// The pictures have a colour of their own, and a white mark where the camera's upper left corner is.
std::string DescribePicture(const Image* image)
{
    if (!image) return "none";
    constexpr std::pair<const char*, std::array<int, 3>> kColors[] = {
        {"red", {200, 40, 40}},    {"green", {40, 150, 60}},   {"blue", {40, 70, 200}},
        {"amber", {200, 150, 30}}, {"purple", {150, 60, 170}}, {"white", {255, 255, 255}}};
    const int right = static_cast<int>(image->Width()) - 1;
    const int bottom = static_cast<int>(image->Height()) - 1;
    const auto nameColor = [&](int x, int y) -> std::string {
        const auto pixel = ReadPixel<std::uint8_t>(*image, kSampleType8u, x, y);
        // The differences of the three channels are added up, so 205, 45, 35 is 15 away from red
        // and matches. The two closest colours, red and amber, are 120 apart, so no pixel can
        // match both.
        for (const auto& [name, color] : kColors)
            if (std::abs(pixel[0] - color[0]) + std::abs(pixel[1] - color[1]) +
                    std::abs(pixel[2] - color[2]) <
                30)
                return name;
        return "another colour";
    };
    // The colour is taken near the lower left corner, a twentieth inside, where the mark lies
    // neither upright nor after a quarter turn clockwise. In a picture of 160 by 120 that is the
    // pixel 7, 114.
    const std::string text = DescribeSize(*image) + " " + nameColor(right / 20, bottom - bottom / 20);
    if (nameColor(right / 20, bottom / 20) == "white") return text;
    // A quarter turn clockwise brings the upper left corner to the upper right. A mark in one of
    // the lower corners counts as missing.
    return text + (nameColor(right - right / 20, bottom / 20) == "white" ? ", turned" : ", without its mark");
}

// Lists the first channel of the upper left 2 by 2 pixels, row by row with a slash between the
// rows, as in "60x40: 1 2 / 3 4".
std::string DescribeSamples(const Image* image)
{
    if (!image) return "refused";
    std::ostringstream text;
    text << DescribeSize(*image) << (image->GetSampleLayout() == kSampleLayoutY ? ":" : " RGB:");
    for (int i = 0; i < 4; ++i)
        text << (i == 2 ? " / " : " ") << ReadPixel<std::int16_t>(*image, kSampleType16s, i % 2, i / 2)[0];
    return text.str();
}

/// Whether a load into four planes succeeds, and gives the same samples.
bool IsSplitLike(const Image* full, const std::string& path)
{
    VYKImageLocal split;
    if (!VYKImage_Load_FullOptions(split, path, ConvertYToRGB::No, SeparateChannels::Yes, ConvertTo16s::Yes,
                                   nullptr, nullptr))
        return false;
    // Sets that keep duplicates compare the values without regard to which plane holds which place
    // of the cell.
    std::multiset<int> cell;
    std::multiset<int> planes;
    // Without a full image both sets stay empty and agree; the result then just tells that the
    // split load succeeded, which the caller does not expect.
    for (int i = 0; full && i < 4; ++i)
    {
        cell.insert(ReadPixel<std::int16_t>(*full, kSampleType16s, i % 2, i / 2)[0]);
        planes.insert(*static_cast<const std::int16_t*>(split.GetChannelBufferAddress(i)));
    }
    EXPECT_EQ(planes, cell);
    return true;
}

// The function body is a try block as a whole, so an exception from creating the camera info or
// from any later step gives "throws" instead of half a text.
std::string DescribeCamera(const std::shared_ptr<const Exif>& exif, bool tellsCrop)
try
{
    const auto camera = CameraBodyInfo::Create(exif);
    std::ostringstream text;
    if (camera->cfaLayout) text << *camera->cfaLayout << "; ";
    const Rect& crop = camera->jpegCrop;
    if (tellsCrop)
        text << "crop " << crop.GetX() << "," << crop.GetY() << " "
             << DescribeSize(crop.GetWidth(), crop.GetHeight()) << "; ";
    const auto& black = camera->linearizationOffsets;
    text << "black " << black[0] << "," << black[1] << "," << black[2];
    // Without a mosaic layout the text ends after the black levels, and the colour info is not
    // touched.
    if (!camera->cfaLayout) return text.str();
    const auto& scales = camera->asShotColorInfo->whiteBalance.lambdaScales;
    text << "; scales " << scales[0] << "," << scales[1] << "," << scales[2];
    return text.str();
}
catch (const std::exception&)
{
    return "throws";
}

TEST(WholeFiles, AnswerWhatTheirTableTells)
{
    const std::filesystem::path list = VykTest::Sample("../whole/LIST.md");
    if (list.empty()) GTEST_SKIP() << "The whole files are not present.";
    const VykTest::LogCapture log(LogLevel::Error);
    const ScopedFramework framework;
    FeatureToggles::Enable(FeatureToggles::Key::SupportUncalibratedDNG);
    const std::vector<Row> rows = ReadTable(list);
    // If the heading of the section changed, the loop below would have no rows and the test would
    // pass without checking a file.
    EXPECT_GE(rows.size(), 25u);
    for (const Row& row : rows)
    {
        SCOPED_TRACE(row.file);
        const std::string path = list.parent_path() / row.file;
        const SharedPtr<const Image> info(LoadInfoImage(path, {}, nullptr, nullptr));
        const SharedPtr<const Image> thumbnail(LoadSmallImage(path, nullptr, nullptr));
        const SharedPtr<const Image> preview(LoadPreviewImage(path, nullptr, nullptr));
        const SharedPtr<const Image> full(LoadFullImage(path, {}, nullptr, nullptr));
        // The info image is dereferenced next, so the test cannot go on without it. The other
        // three may be null, which their descriptions tell as "none" or "refused".
        ASSERT_TRUE(info);
        // The row itself decides whether the size of the picture is asked for, so rows that do not
        // mention it still match. The crop of the camera is handled alike.
        EXPECT_EQ(DescribeInfo(*info, row.info.find("picture") != std::string::npos), row.info);
        EXPECT_EQ(DescribePicture(thumbnail.Get()), row.thumbnail);
        EXPECT_EQ(DescribePicture(preview.Get()), row.preview);
        EXPECT_EQ(DescribeSamples(full.Get()), row.full);
        // Loading into separate planes has to succeed exactly where the full image has a single
        // channel, and to be refused for RGB and for files without a full image.
        EXPECT_EQ(IsSplitLike(full.Get(), path), full && full->GetSampleLayout() == kSampleLayoutY);
        if (row.camera.empty() || !full) continue;
        // Words after "throws" in the table are remarks for the reader and are cut off before
        // comparing.
        const std::string camera = row.camera.starts_with("throws") ? "throws" : row.camera;
        EXPECT_EQ(DescribeCamera(full->GetExif(), camera.find("crop") != std::string::npos), camera);
    }
    FeatureToggles::Disable(FeatureToggles::Key::SupportUncalibratedDNG);
}

}  // namespace
