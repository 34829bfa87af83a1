/*
 * Checks the list of fonts, the measuring of text and its drawing, with a set of fonts that the
 * suite puts together itself. SetUpTestSuite links font files into a temporary folder and points
 * fontconfig to it, which has to happen before anything in the process uses fonts. Measure gives
 * the size of the ink, RenderAlpha draws a text and keeps its coverage, and FindInk finds the box
 * around that coverage, so measured and drawn sizes can be compared. The last test needs other
 * fonts and therefore runs in a child process.
 */
#include <Vyk/PixelProcessing/Drawing/FontCatalogue.h>
#include <Vyk/PixelProcessing/Drawing/TextRendering.h>

#include "Support/LogCapture.h"
#include "Support/PixelSamples.h"
#include "Support/TemporaryFolder.h"

#include <cmath>
#include <cstdlib>
#include <future>

#include <gmock/gmock.h>
#include <sys/stat.h>
#include <unistd.h>

using namespace Vyk;
using testing::StrEq;
using testing::ThrowsMessage;

namespace
{

const std::string kSans = "DejaVuSans";
// From the font file: the ink of "H" and the distance of lines, in ems.
constexpr double kWidthOfH = 1138 / 2048.0, kHeightOfH = 1493 / 2048.0, kLineDistance = 2384 / 2048.0;

// The configuration below removes this character from all fonts but Pictures.ttf, which is marked
// as having no outlines.
constexpr const char* kInPicturesOnly = "\U0001F600";
constexpr const char* kInNoFont = "\U0001F95D";

/// Six faces, whatever else is installed. One is there twice, one has lost its PostScript name, and one is
/// not for English. A further font has no outlines.
class Text : public testing::Test
{
protected:
    static void SetUpTestSuite()
    {
        // fontconfig reads its configuration once in a process.
        static const VykTest::TemporaryFolder folder;
        const std::filesystem::path installed = "/usr/share/fonts/truetype/dejavu",
                                    fonts = folder.File("fonts");
        // The folder lives as long as the process. If the suite is set up again, as when tests are
        // repeated, the links and the configuration are already there.
        if (!std::filesystem::create_directory(fonts)) return;
        for (const std::string family : {"DejaVuSans", "DejaVuSansMono", "DejaVuSerif"})
            for (const char* ending : {".ttf", "-Bold.ttf"})
                std::filesystem::create_symlink(installed / (family + ending), fonts / (family + ending));
        // The same face under a second file name, which must not be listed twice.
        std::filesystem::create_symlink(installed / "DejaVuSans.ttf", fonts / "Copy.ttf");
        std::filesystem::create_symlink(installed / "DejaVuSans.ttf", fonts / "Pictures.ttf");
        // The rules change what fontconfig finds while scanning, not the font files. They take the
        // PostScript name from DejaVuSerif-Bold, leave DejaVuSansMono with Urdu as its only
        // language, keep U+1F600 for Pictures.ttf alone and declare that font to be without
        // outlines. The cache lies in the temporary folder, so the altered entries stay out of the
        // caches of other programs.
        VykTest::WriteFile(folder.File("fonts.conf"), "<fontconfig><dir>" + fonts.string() +
                                                          "</dir><cachedir>" + folder.File("cache") +
                                                          R"(</cachedir>
            <match target="scan">
              <test name="postscriptname"><string>DejaVuSerif-Bold</string></test>
              <edit name="postscriptname" mode="delete_all"/>
            </match>
            <match target="scan">
              <test name="postscriptname"><string>DejaVuSansMono</string></test>
              <edit name="lang" mode="assign"><langset><string>ur</string></langset></edit>
            </match>
            <match target="scan">
              <test name="file" compare="not_eq"><string>)" +
                                                          fonts.string() + R"(/Pictures.ttf</string></test>
              <edit name="charset" mode="assign">
                <minus><name>charset</name><charset><int>0x1F600</int></charset></minus>
              </edit>
            </match>
            <match target="scan">
              <test name="file"><string>)" + fonts.string() +
                                                          R"(/Pictures.ttf</string></test>
              <edit name="outline" mode="assign"><bool>false</bool></edit>
            </match></fontconfig>)");
        setenv("FONTCONFIG_FILE", folder.File("fonts.conf").c_str(), true);
    }

    // A new capture for each test, so messages of earlier tests are not seen.
    VykTest::LogCapture log_;
};

Size Measure(const std::string& text, float size = 40, const std::string& font = kSans)
{
    return GetImageSizeForRenderingText_throws(text, font, size);
}

// Draws in white and keeps the fourth byte of each RGBA pixel. The result has one byte per pixel,
// row after row.
std::vector<std::uint8_t> RenderAlpha(const std::string& text, float size, const Vector2D_T<float>& offset,
                                      const Size& imageSize)
{
    const auto samples =
        VykTest::GetPixels<std::uint8_t>(RenderText_throws(text, kSans, size, {1, 1, 1}, offset, imageSize));
    std::vector<std::uint8_t> alpha;
    for (std::size_t i = 3; i < samples.size(); i += 4)
        alpha.push_back(samples[i]);
    return alpha;
}

// The first pixel with ink becomes the box and later ones extend it. Without any ink the box stays
// the empty Rect, which the tests use to show that nothing was drawn.
Rect FindInk(const std::vector<std::uint8_t>& alpha, int width)
{
    Rect ink;
    for (int i = 0; i < std::ssize(alpha); ++i)
    {
        const Rect pixel(i % width, i / width, 1, 1);
        if (alpha[i]) ink = ink.IsEmpty() ? pixel : ink.GetBoundingRectWith(pixel);
    }
    return ink;
}

// The whole message has to match, not just a part of it.
auto FailsWith(const char* message) { return ThrowsMessage<std::runtime_error>(StrEq(message)); }

}  // namespace

TEST_F(Text, ListsEachFaceOnceAndFindsItAgain)
{
    std::vector<std::string> listed;
    for (const FontFamily& family : ListAllFonts_throws())
        for (const FontFace& face : family.faces)
        {
            // Goes from the PostScript name to family and style and back, so the three functions
            // must agree on every listed face. The style has to be the English name.
            const auto [familyName, style] = GetFontFamilyAndStyle_throws(face.postScriptName);
            EXPECT_EQ(familyName, family.name);
            EXPECT_THAT(face.localizedNames, testing::Contains(testing::Pair("en", style)));
            EXPECT_EQ(GetPostScriptFontName_throws(familyName, style), face.postScriptName);
            listed.push_back(family.name + '/' + style + '/' + face.postScriptName);
        }
    // ElementsAre also checks the order. Of the six faces five remain: the copy is merged, and the
    // bold serif is dropped with a warning for lack of a PostScript name. The monospaced face
    // stays, although it does not claim to support English.
    EXPECT_THAT(listed, testing::ElementsAre(
                            "DejaVu Sans/Bold/DejaVuSans-Bold", "DejaVu Sans/Book/DejaVuSans",
                            "DejaVu Sans Mono/Bold/DejaVuSansMono-Bold",
                            "DejaVu Sans Mono/Book/DejaVuSansMono", "DejaVu Serif/Book/DejaVuSerif"));
    EXPECT_TRUE(log_.Contains("WARNING Discarding the font face Bold of the font family DejaVu Serif since"));
    EXPECT_TRUE(log_.Contains("WARNING The font face Bold of the font family DejaVu Serif does not have"));
}

TEST_F(Text, NamesWhatIsWrong)
{
    EXPECT_THAT([] { GetFontFamilyAndStyle_throws("dejavusans"); }, FailsWith("Unknown font (dejavusans)"));
    EXPECT_THAT([] { GetPostScriptFontName_throws("DejaVu", "Book"); },
                FailsWith("Unknown font family DejaVu"));
    EXPECT_THAT([] { GetPostScriptFontName_throws("DejaVu Sans", "Thin"); },
                FailsWith("Font family DejaVu Sans has no face Thin"));
    // The face missing from the list is still found by family and style, and fails only for its
    // lack of a PostScript name.
    EXPECT_THAT([] { GetPostScriptFontName_throws("DejaVu Serif", "Bold"); },
                FailsWith("FontFace has no PostScript name"));
    EXPECT_THAT([] { Measure("H", 40, ""); }, FailsWith("Unknown font ()"));
    EXPECT_THAT([] { Measure("", 0); },
                FailsWith(R"(!text.empty() && "Cannot render empty string" ; precondition failed.)"));
    // A comparison with NaN is false, so the check for a positive size catches it too.
    EXPECT_THAT([] { Measure("H", NAN); },
                FailsWith(R"(fontSize > 0 && "Invalid null or negative font size" ; precondition failed.)"));
    EXPECT_THAT(
        [] {
            RenderAlpha("H", 40, {}, {0, 5});
        },
        FailsWith("!pixelData.IsInvalid() ; condition failed."));
    // The size of the font counts here, not that of the image, which is only 5 by 5.
    EXPECT_THAT([] { RenderAlpha("H", 1e9f, {}, {5, 5}); }, FailsWith("The text is too large to be drawn"));
    // One letter with 50000 combining accents is far shorter in bytes than the 300000 letters, but
    // is refused as well.
    std::string accents = "H";
    for (int i = 0; i < 50000; ++i)
        accents += "\u0301";
    for (const std::string& text : {std::string(300000, 'H'), accents})
        EXPECT_THAT([&] { Measure(text); }, FailsWith("The text is too long to be laid out"));
}

TEST_F(Text, MeasuresTheInk)
{
    // Nothing may be printed to stderr while measuring. The last line of the test checks this.
    testing::internal::CaptureStderr();
    // Sizes are rounded up to whole pixels: 40 * 1138 / 2048 = 22.2 gives 23, and 40 * 1493 / 2048
    // = 29.2 gives 30.
    EXPECT_EQ(Measure("H"), Size(23, 30));
    EXPECT_EQ(Measure("  H \n"), Size(23, 30));
    // The second line adds 40 * 2384 / 2048 = 46.6 to the height of 29.2, and 75.7 gives 76.
    EXPECT_EQ(Measure("H\nH"), Size(23, 76));
    EXPECT_EQ(Measure("H\r\nH"), Size(23, 76));
    // Text without ink has size 0, whereas an empty string is refused.
    EXPECT_EQ(Measure("  "), Size(0, 0));
    // Ink of any size takes up at least one pixel.
    EXPECT_EQ(Measure("H", 0.001f), Size(1, 1));
    // A byte that is not valid UTF-8 counts as the replacement character U+FFFD.
    EXPECT_EQ(Measure("H\xFFH"), Measure("H\uFFFDH"));
    // The length is passed because the literal would otherwise end at the zero byte. That byte
    // takes no room in the text.
    EXPECT_EQ(Measure(std::string("H\0H", 3)), Measure("HH"));
    EXPECT_GT(Measure("H", 40, "DejaVuSans-Bold").GetWidth(), 23);
    EXPECT_LT(Measure("H", 40, "DejaVuSansMono").GetWidth(), 23);
    EXPECT_LT(Measure(".", 40, "DejaVuSansMono").GetWidth(),
              Measure(".", 40, "DejaVuSansMono-Bold").GetWidth());
    // Both characters must look equally missing, so a font without outlines is not used as a
    // substitute.
    EXPECT_EQ(Measure(kInPicturesOnly, 40, "DejaVuSansMono"), Measure(kInNoFont, 40, "DejaVuSansMono"));

    const Size huge = Measure("H\nH", 100000);
    EXPECT_NEAR(huge.GetWidth(), 100000 * kWidthOfH, 3);
    EXPECT_NEAR(huge.GetHeight(), 100000 * (kHeightOfH + kLineDistance), 3);
    // 4999 advances of 1540 / 2048 em and the ink of the last letter make about 150383 pixels. The
    // tolerance leaves room for small rounding in each advance.
    EXPECT_NEAR(Measure(std::string(5000, 'H')).GetWidth(), 40 * (4999 * 1540 / 2048.0 + kWidthOfH), 50);
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "");
}

TEST_F(Text, PutsTheInkAtTheOffset)
{
    // The offset places the ink, not the origin of the line, so the leading space does not move
    // the letter.
    EXPECT_EQ(FindInk(RenderAlpha(" H", 40, {5, 7}, {50, 50}), 50), Rect(5, 7, 23, 30));
    // The ink is cut at the image: 23 - 10 = 13 columns and 50 - 30 = 20 rows remain.
    EXPECT_EQ(FindInk(RenderAlpha("H", 40, {-10, 30}, {50, 50}), 50), Rect(0, 30, 13, 20));
    // 50 is the first column beyond the image, and -23 moves the whole width of the letter out.
    // Huge offsets and NaN draw nothing and are no error.
    for (const float away : {50.0f, -23.0f, 1e30f, NAN})
        EXPECT_EQ(FindInk(RenderAlpha("H", 40, {away, 0}, {50, 50}), 50), Rect()) << away;

    // Letters with curves, an accent and a descender, whose ink does not end at the baseline or at
    // the height of "H".
    const std::string curves = "jQ\u00C5\u00DF";
    EXPECT_EQ(FindInk(RenderAlpha(curves, 60, {3, 3}, {200, 100}), 200), Rect({3, 3}, Measure(curves, 60)));

    // A line that runs from right to left also starts at the left.
    const auto lines = RenderAlpha("HHHHHH\n\u05D0", 40, {}, {200, 80});
    // Skips the first 40 rows, which hold the whole first line, as its ink is 30 high. Set to the
    // right, the short second line would end near column 170.
    const Rect second = FindInk({lines.begin() + 200 * 40, lines.end()}, 200);
    EXPECT_TRUE(second.IsValid() && second.GetRight() < 30) << second;
}

TEST_F(Text, MultipliesTheColorByAlpha)
{
    // The components are limited to 0 and 1, so red equals alpha, green is half of it rounded up,
    // as in 255 to 128, and blue is 0.
    const PixelData image = RenderText_throws("H", kSans, 40, {2, 0.5f, -1}, {}, {23, 30});
    ASSERT_EQ(image.SampleLayout(), kSampleLayoutRGBA_Interlaced);
    // Rows without padding allow the loop below to walk through all samples in steps of 4.
    ASSERT_EQ(image.RowStride(), 4 * 23);
    const auto samples = VykTest::GetPixels<std::uint8_t>(image);
    // Sums the coverage as fractions of pixels, so soft edges count in part. The expected area is
    // about 278 pixels.
    double area = 0;
    for (auto pixel = samples.begin(); pixel != samples.end(); pixel += 4)
    {
        ASSERT_THAT(std::vector(pixel, pixel + 3), testing::ElementsAre(pixel[3], (pixel[3] + 1) / 2, 0));
        area += pixel[3] / 255.0;
    }
    // Two stems and a bar, from the font file.
    EXPECT_NEAR(area, (2 * 202 * 1493 + 734 * 170) * std::pow(40 / 2048.0, 2), 2);
}

TEST_F(Text, DrawsVeryLargeImagesWithoutSeams)
{
    // A row through the bar of the letter, and a column through its stem.
    constexpr int kLength = 40000;
    const std::vector<std::uint8_t> covered(kLength, 255);
    // The letter is about 55566 wide, so a row through its bar is covered over all 40000 columns.
    // The offset of -34000 puts that bar on the only row.
    EXPECT_TRUE(RenderAlpha("H", 100000, {0, -34000}, {kLength, 1}) == covered);
    EXPECT_TRUE(RenderAlpha("H", 100000, {-100, 0}, {1, kLength}) == covered);
    // The first row cuts the two stems. The right one starts near column 45703, outside the image,
    // so only the left one is seen, with 202 / 2048 of 100000 = 9863 columns.
    EXPECT_NEAR(FindInk(RenderAlpha("H", 100000, {}, {kLength, 1}), kLength).GetWidth(), 9863, 3);
}

TEST_F(Text, RendersOnSeveralThreads)
{
    const auto render = [] { return RenderAlpha("Threads", 20, {}, {90, 20}); };
    std::vector<std::future<std::vector<std::uint8_t>>> results;
    // launch::async makes each call run on a thread of its own. Without it the calls could be put
    // off until get() and run one after the other.
    for (int i = 0; i < 8; ++i)
        results.push_back(std::async(std::launch::async, render));
    for (auto& result : results)
        EXPECT_EQ(result.get(), render());
}

TEST(InstalledFonts, WithANamedPipeAmongThemAreRefused)
{
    // Runs in the child only. Expectations that fail there reach the parent through the exit code
    // alone.
    const auto list = [] {
        // Opening a named pipe for reading waits for a writer. If that happens, the signal ends
        // the child after 20 seconds and the test fails instead of hanging.
        alarm(20);
        const VykTest::TemporaryFolder folder;
        VykTest::WriteFile(folder.File("fonts.conf"),
                           "<fontconfig><dir>" + folder.Path().string() + "</dir></fontconfig>");
        setenv("FONTCONFIG_FILE", folder.File("fonts.conf").c_str(), 1);
        // Code 2 tells a failed setup from a failed expectation, which gives 1.
        if (mkfifo(folder.File("a.ttf").c_str(), 0600) != 0) std::exit(2);
        EXPECT_THROW(ListAllFonts_throws(), std::runtime_error);
        std::exit(testing::Test::HasFailure());
    };
    // In this style the child starts the test program anew, so fontconfig has not yet read the
    // configuration of the other tests.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    EXPECT_EXIT(list(), testing::ExitedWithCode(0), "");
}
