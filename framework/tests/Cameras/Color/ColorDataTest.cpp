/*
 * Checks the color data derived from an image and its camera body: white balance scales, color
 * matrices, the fidelity matrix and tone curves. A fake body supplies simple formulas, so the
 * expected numbers can be worked out by hand. ColorDataBase must be initialized once with metadata
 * and a body, and then puts its questions to that body. ColorRenderingData needs a running
 * framework instead, finds the body from make and model, and holds finished matrices and curves
 * that can be copied.
 */
#include <Vyk/Cameras/Color/ColorDataBase.h>
#include <Vyk/Cameras/Color/ColorRenderingData.h>
#include <Vyk/Cameras/CorrectionException.h>
#include <Vyk/Color/Luts/Lut.h>
#include <Vyk/Foundation/Framework.h>
#include <Vyk/Foundation/Math/MatrixOperations.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Foundation/Values/ValueArray.h>
#include <Vyk/Metadata/Exif/ExifStore.h>

#include "Support/EmptyCameraBody.h"
#include "Support/LogCapture.h"

#include <algorithm>

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::FloatNear;

namespace
{

/// Its scales have twice the level of those that the image records.
class FakeBody : public VykTest::EmptyCameraBody
{
public:
    // Last diagonal entry of the fidelity matrix. The other entries of its row are zero, so it is
    // also the sum of that row.
    float graySum = 1;
    // Level at index 0 of the tone curve. Anything above 2, the level at index 1, makes the curve
    // fall.
    std::uint16_t firstLevel = 0;

    // At 5000 the scales are 2, 2 and 0.0004. From 10000 on the call fails, though it has already
    // written the scales.
    bool GetWBLambdaScales(const VYKExif*, float temperature, float, float (&scales)[3]) const override
    {
        std::ranges::copy(std::array{temperature / 2500, 2.0F, 0.0004F}, scales);
        return temperature < 10000;
    }
    bool GetColorProfile2Matrix(Matrix& before, Matrix& after, bool* isFidelity, int, float temperature,
                                float, const VYKExif*) const override
    {
        Vyk::SetIdentityMatrix(before);
        Vyk::SetIdentityMatrix(after);
        before[0][0] = temperature / 1000;
        after[1][1] = 2;
        *isFidelity = false;
        return true;
    }
    bool GetColorProfile2MatrixFidelity(Matrix& before, Matrix&, bool*, int, float, float,
                                        const VYKExif*) const override
    {
        Vyk::SetIdentityMatrix(before);
        before[2][2] = graySum;
        return true;
    }
    bool GetEvbiasToFidelity(float* evBias) const override
    {
        *evBias = 0.5F;
        return true;
    }
    bool GetToneCurve(std::uint16_t* values, float) const override
    {
        // Doubles each index until it saturates: 16383 gives 32766, and from 16384 on the level
        // stays at 32767. The buffer must hold 32768 values.
        for (int i = 0; i < 32768; ++i)
            values[i] = static_cast<std::uint16_t>(std::min(2 * i, 32767));
        values[0] = firstLevel;
        return true;
    }
};

/// A developed image, whose scales are 1.
VYKExifLocal MakeExif()
{
    VYKExifLocal exif;
    exif.SetTagValue({9, 19}, 1U);
    return exif;
}

}  // namespace

TEST(ColorDataBase, StartsWithTheWhiteBalanceOfTheCamera)
{
    const VykTest::LogCapture log;
    const FakeBody body;
    const VYKExifLocal exif = MakeExif();
    const VYKExifLocal without;
    ColorDataBase colors;
    // The refused calls leave the object unused, so the later Init with valid arguments still
    // succeeds. After that success, a further Init is refused.
    EXPECT_FALSE(colors.Init(nullptr, &body));
    EXPECT_FALSE(colors.Init(&exif, nullptr)) << "there is no framework";
    EXPECT_FALSE(colors.Init(&without, &body));
    EXPECT_TRUE(log.Contains("Error getting whiteBalance AsShot"));
    ASSERT_TRUE(colors.Init(&exif, &body));
    EXPECT_FALSE(colors.Init(&exif, &body)) << "only once";
    EXPECT_EQ(colors.GetTemperature(), 5500);

    EXPECT_TRUE(colors.SetWBUser(exif, StringPresetID::Shade, 5000, 3));
    float scales[3];
    EXPECT_TRUE(colors.GetCustomWBScales(scales));
    // The body gives 2, 2, 0.0004 at 5000. The image records 1 for green where the body has 2, so
    // everything is halved.
    EXPECT_THAT(scales, ElementsAre(1, 1, FloatNear(0.0002F, 1e-7F)));
    EXPECT_TRUE(colors.GetWBScales(scales));
    // Here blue is raised from 0.0002 to 0.001, while the custom scales above keep the small
    // value.
    EXPECT_THAT(scales, ElementsAre(1, 1, 0.001F));
    EXPECT_FALSE(colors.SetWBUser(exif, StringPresetID::Shade, 12000, 3));
    EXPECT_EQ(colors.GetTemperature(), 5000) << "keeps the last";
}

TEST(ColorDataBase, AsksTheBody)
{
    const VykTest::LogCapture log;
    FakeBody body;
    const VYKExifLocal exif = MakeExif();
    ColorDataBase colors;
    EXPECT_THROW(colors.GetEvBiasToFidelityAndFidelityMatrix_throws(), std::runtime_error);
    ASSERT_TRUE(colors.Init(&exif, &body));

    float before[3][3], after[3][3];
    bool isFidelity = true;
    EXPECT_TRUE(colors.GetColorMatrixInverse(before, after, isFidelity));
    // Init took 5500 from the developed image, so the body's matrix starts with 5.5 and its
    // inverse with 1 / 5.5.
    EXPECT_FLOAT_EQ(before[0][0], 1 / 5.5F);
    EXPECT_EQ(after[1][1], 0.5F);

    // Changed after Init and still effective: the color data refers to the body rather than to a
    // snapshot, so the body must outlive it. A sum of 1.005 passes and 1.01 is refused.
    body.graySum = 1.005F;
    EXPECT_EQ(std::get<float>(colors.GetEvBiasToFidelityAndFidelityMatrix_throws()), 0.5F);
    body.graySum = 1.01F;
    EXPECT_THROW(colors.GetEvBiasToFidelityAndFidelityMatrix_throws(), Vyk::CorrectionException);

    Vyk::Lut lut;
    // The table must be given its sample type and size first; an unset one is refused.
    EXPECT_FALSE(colors.GetToneCurve(lut));
    lut.SetTo(Vyk::kSampleType16s, Vyk::kLutSize16s, Vyk::Lut::kLutInitNone);
    EXPECT_TRUE(colors.GetToneCurveInverseNoRegularization(lut));
    EXPECT_EQ(lut.BufferAs<std::int16_t>()[20000], 10000);
    body.firstLevel = 5;
    // The curve now starts 5, 2, 4, and a falling curve has no inverse.
    EXPECT_FALSE(colors.GetToneCurveInverseNoRegularization(lut)) << "the curve falls";
}

TEST(ColorRenderingData, GathersTheColorsOfAnImage)
{
    const VykTest::LogCapture log;
    const Vyk::ScopedFramework framework(1);
    VYKExifLocal exif = MakeExif();
    ColorRenderingData colors;
    EXPECT_FALSE(colors.Init(exif));
    EXPECT_TRUE(log.Contains("ColorRenderingData::Init: failed to initialize color data."));

    exif.SetTagValue({0, 271}, "NIKON CORPORATION");
    exif.SetTagValue({0, 272}, "NIKON D850");
    ASSERT_TRUE(colors.Init(exif));
    // Taken before Clear, to show that the copy keeps its own curves and matrices.
    const ColorRenderingData copy = colors;
    float product[3][3];
    EXPECT_TRUE(Vyk::MultiplyMatrix3x3(copy.BeforeTCMatrix(), copy.BeforeTCMatrixInverse(), product));
    EXPECT_NEAR(product[0][0], 1, 1e-5);
    EXPECT_NEAR(product[0][1], 0, 1e-5);
    colors.Clear();
    EXPECT_EQ(colors.ToneCurveSize(), 0);
    ASSERT_EQ(copy.ToneCurveInverseSize(), 32768);
    const int level = copy.ToneCurve().BufferAs<std::int16_t>()[1000];
    // Going through the curve and back must return to the starting index, here 1000.
    EXPECT_EQ(copy.ToneCurveInverse().BufferAs<std::int16_t>()[level], 1000);
}
