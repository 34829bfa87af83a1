/*
 * Checks how the public calls of Image turn points, radii and metadata into answers, and how the
 * scale functions choose a reduction. AskedImage takes the place of a real image: its private
 * overrides store the rectangle they receive and return fixed marks, so a test calls a public
 * method and then reads the stored rectangle to see what was passed on. The last test builds an
 * AbstractImage from image information and Exif, and sets its answers beside those of
 * InvalidImage.
 */
#include <Vyk/Color/Profiles/ColorSpace.h>
#include <Vyk/Core/AbstractImage.h>
#include <Vyk/Core/Color.h>
#include <Vyk/Core/GPUContext.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Metadata/Exif/Exif.h>

#include "Core/InvalidImage.h"
#include "Support/LogCapture.h"

#include <gtest/gtest.h>

using namespace Vyk;

namespace
{

/// Remembers which rectangle it was asked about.
class AskedImage : public Image
{
public:
    AskedImage() = default;
    explicit AskedImage(const ColorSpace& colorSpace)
        : Image(std::shared_ptr<const Metadata::Metadata>(), colorSpace)
    {
    }

    // Mutable because the const overrides write it through Ask. It holds just the latest request,
    // so compare it before making the next one.
    mutable Rect asked;
    std::uint32_t width = 1000;

    std::uint32_t Width() const override { return width; }
    std::uint32_t Height() const override { return 500; }
    Vyk::SampleType GetSampleType() const override { return kSampleType8u; }
    Vyk::SampleLayout GetSampleLayout() const override { return kSampleLayoutY; }
    VYKImageInfo GetVYKImageInfo() const override { return {}; }

private:
    // The two colour overloads return different marks, 1 for CMYK and 2 for Color, so a test can
    // tell which one was reached.
    std::uint32_t GetAverageColorInRect(const Rect& rect, ColorCMYK&) const override { return Ask(rect, 1); }
    std::uint32_t GetAverageColorInRect(const Rect& rect, Color&) const override { return Ask(rect, 2); }
    bool GetAverageHueInRect(const Rect& rect, float&) const override { return Ask(rect, true); }
    std::optional<float> GetAverageGrayLevelInRect(const Rect& rect) const override
    {
        return Ask(rect, 4.0f);
    }
    std::optional<Point2D_T<float>> GetPositionFromGrayLevel(float level, Point2D_T<float> point,
                                                             float tolerance) const override
    {
        return Point2D_T<float>{point.x + level, point.y + tolerance};
    }
    std::optional<Point2D_T<float>> GetPositionFromHueValue(float, Point2D_T<float>, float) const override
    {
        return {};
    }

    template <class T>
    T Ask(const Rect& rect, T answer) const
    {
        asked = rect;
        return answer;
    }
};

}  // namespace

TEST(Image, MeasuresSquaresAroundPoints)
{
    const SharedPtr<AskedImage> image(new AskedImage);
    Color color = Color::sRGB_Black();
    ColorCMYK cmyk(ColorSpace::sRGBColorSpace(), 0, 0, 0, 0);
    float hue = 0;
    // Radius 0 measures a single pixel. The fractions are cut off, so (10.7, 5.2) becomes (10, 5).
    EXPECT_EQ(image->GetColorAtPoint(10.7f, 5.2f, 0, color), 2u);
    EXPECT_EQ(image->asked, Rect(10, 5, 1, 1));
    // -0.5 is cut towards zero and lands on pixel 0, where rounding down would give -1.
    EXPECT_EQ(image->GetColorAtPoint(-0.5f, 8, 0, cmyk), 1u);
    EXPECT_EQ(image->asked, Rect(0, 8, 1, 1));
    // The corner is 10 - 2.5 = 7.5, cut to 7, and the side is 2 * 2.5 + 1 = 6.
    EXPECT_EQ(image->GetGrayLevelAtPoint(10, 20, 2.5f), 4.0f);
    EXPECT_EQ(image->asked, Rect(7, 17, 6, 6));
    // A negative radius moves the corner inwards to 10 + 1 = 11. The side would be 2 * -1 + 1 = -1
    // and is expected as 0.
    EXPECT_TRUE(image->GetHueAtPoint(10, 20, -1, hue));
    EXPECT_EQ(image->asked, Rect(11, 21, 0, 0));
    EXPECT_EQ(image->GetPointFromGrayLevel(1, {2, 3}, 4), (Point2D_T<float>{3, 7}));
}

TEST(Image, CarriesMetadataAndColorSpace)
{
    const VykTest::LogCapture log;
    // The test owns this first reference and gives it back at the end, so the count can still be
    // read after the image is gone.
    const ColorSpace* const colorSpace = new ColorSpace;
    {
        const SharedPtr<AskedImage> image(new AskedImage(*colorSpace));
        std::uint32_t width = 0, height = 0;
        EXPECT_EQ(image->GetExif(), nullptr);
        // Without Exif the answer is false, yet the width still receives the image's own 1000.
        EXPECT_FALSE(image->GetActualImageSize(width, height));
        EXPECT_EQ(width, 1000u);

        // Setting the colour space that the image already has must not add a reference: one for
        // the test and one for the image make 2.
        image->SetColorSpace(*colorSpace);
        EXPECT_EQ(colorSpace->GetRefCount(), 2);

        Exif exif;
        exif.SetValue(Exif::kMetaDataMakerKey, "Maker");
        image->SetExif(exif);
        // A change after SetExif must not reach the image, so the image has to keep its own copy.
        exif.SetValue(Exif::kMetaDataMakerKey, "Other");
        EXPECT_STREQ(image->GetExif()->GetValue(Exif::kMetaDataMakerKey).AsCStr(), "Maker");
        EXPECT_TRUE(image->GetActualImageSize(width, height));
        EXPECT_EQ(height, 500u);

        exif.SetValue(Exif::kMetaDataVykRawTypeKey, 16u);  // raw, of a camera that nobody knows
        image->SetExif(exif);
        // Reset so that the 1000 below proves a new write even though the call returns false.
        width = height = 0;
        EXPECT_FALSE(image->GetActualImageSize(width, height));
        EXPECT_EQ(width, 1000u);

        // One more than a signed 32-bit integer can hold. Size is expected to give 0 for such a
        // width and to keep the height.
        image->width = 0x80000000u;
        EXPECT_EQ(image->Size(), Size(0, 500));
    }
    EXPECT_EQ(colorSpace->GetRefCount(), 1);
    colorSpace->Release();
}

TEST(Image, ChoosesReductions)
{
    // A scale counts halvings. 4000 x 3000 for a million pixels gives 1, since 2000 x 1500 is
    // still above the target and 1000 x 750 is below it. 2000 x 2000 stays at 0, because one
    // halving would land exactly on the million. For a target of 0 the search ends at 11, where
    // 1024 has been shifted down to 0.
    const struct
    {
        std::uint32_t scale, expected;
    } cases[] = {
        {FullScaleForImageSize({900, 600}), 0},
        {FullScaleForImageSize({901, 2000}), 1},
        {FullScaleForImageSize({4000, 3000}), 2},
        {LowScaleForImageSize({400, 400}), 0},
        {LowScaleForImageSize({1600, 1200}), 2},
        {RequiredScaleForTargetDimension({1024, 768}, 768), 0},
        {RequiredScaleForSmallerThanTargetDimension({1024, 768}, 1024), 1},
        {RequiredScaleForSmallerThanTargetDimension({1024, 768}, 0), 11},
        {RequiredScaleForTargetMaxDimension({4000, 3000}, 1000), 2},
        {RequiredScaleForTargetMaxDimension({1999, 10}, 1000), 0},
        {RequiredScaleForTargetMaxDimension({500, 10}, 1000), 0},
        {RequiredScaleForTargetImageSize({4000, 3000}, 1000000), 1},
        {RequiredScaleForTargetImageSize({2000, 2000}, 1000000), 0},
        {RequiredScaleForTargetImageSize({8000, 6000}, 1000000), 2},
    };
    for (const auto& c : cases)
        EXPECT_EQ(c.scale, c.expected) << &c - cases;
}

TEST(AbstractImage, KnowsWhatTheFileTells)
{
    const auto exif = std::make_shared<Exif>();
    exif->SetValue(Exif::kMetaDataMakerKey, "Maker");
    const VYKImageInfo info(4000, 3000, kSampleType16u, kSampleLayoutRGB_Interlaced);
    const SharedPtr<Image> image(new AbstractImage(info, exif));
    EXPECT_EQ(image->Size(), Size(4000, 3000));
    EXPECT_EQ(image->GetSampleType(), kSampleType16u);
    EXPECT_EQ(image->GetSampleLayout(), kSampleLayoutRGB_Interlaced);
    EXPECT_EQ(image->GetVYKImageInfo(), info);
    EXPECT_STREQ(image->GetExif()->GetValue(Exif::kMetaDataMakerKey).AsCStr(), "Maker");

    const SharedPtr<Image> invalid(new InvalidImage);
    // AbstractImage answers with level 0, where InvalidImage gives no value at all.
    EXPECT_EQ(image->GetGrayLevelAtPoint(1, 1, 0), 0.0f);
    EXPECT_EQ(invalid->GetGrayLevelAtPoint(1, 1, 0), std::nullopt);
    EXPECT_EQ(invalid->Size(), Size());
}
