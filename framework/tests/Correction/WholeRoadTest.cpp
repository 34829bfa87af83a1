/*
 * Follows a photograph from its metadata to the matching calibration module, on to the module's
 * models, and finally to corrected pixels. The fixture writes a module index and modules into a
 * temporary folder, and a context is created from the module that was found. Model values are
 * compared with Lensfun at a grid of points. Pixels are corrected by simple algorithms that a
 * CorAgent drives, once for the whole image and once in tiles on several threads, and both results
 * must be equal byte for byte.
 */
#include <Vyk/Core/Calibration/CafSelection.h>
#include <Vyk/Core/Calibration/CalibrationModuleContext.h>
#include <Vyk/Correction/Agent/CorAgent.h>
#include <Vyk/Correction/CorUserPref.h>
#include <Vyk/Correction/Functions/Function.h>
#include <Vyk/Correction/Models/CalDataFile.h>
#include <Vyk/Correction/Properties/ApiImageFiles.h>
#include <Vyk/Foundation/Framework.h>
#include <Vyk/Foundation/Threads/Progress.h>
#include <Vyk/Foundation/Threads/ThreadGraph.h>
#include <Vyk/ImageIO/LoadImage.h>

#include "Correction/LensfunOracle.h"
#include "Support/CalibrationIndex.h"
#include "Support/LogCapture.h"
#include "Support/Photograph.h"
#include "Support/Samples.h"
#include "Support/TemporaryFolder.h"

#include <cmath>

#include <gtest/gtest.h>

// What a host does, through exported headers only: from a photograph to its module, its values and its
// corrected pixels.

namespace
{

using namespace Vyk;
using namespace VykTest;

/// Of an image with 8 bits.
std::uint8_t& SampleAt(VYKImage& image, int x, int y, int color)
{
    // Works for interleaved and for planar images. With a step of 3, color 2 at x = 5 is byte 17
    // of a row in plane 0; with a step of 1 it is byte 5 in plane 2. The row offset is computed in
    // std::ptrdiff_t so that a large image does not overflow an int.
    const int step = image.GetNbInterlacingChannels();
    auto* const plane = static_cast<std::uint8_t*>(image.GetChannelBufferAddress(color / step));
    return plane[std::ptrdiff_t(y) * image.GetRowByteSize() + x * step + color % step];
}

// Right and bottom belong to the rectangle, so Rect(0, 0, 13, 9) visits the columns 0 to 12.
template <class Visit>
void ForEachPixel(const Rect& rect, Visit visit)
{
    for (int y = rect.GetTop(); y <= rect.GetBottom(); ++y)
        for (int x = rect.GetLeft(); x <= rect.GetRight(); ++x)
            visit(x, y);
}

/// What the models say of the centre of a pixel.
class RadialModel
{
public:
    // The kind of model decides which method makes sense: Source expects the factor of a
    // distortion model, Light that of a vignetting model.
    RadialModel(const CompositeModel& model, const CConversionPixelUniteCapteur& units)
        : factor_(model.CreateFunction(kRadialFactor)), units_(units)
    {
    }

    /// Where the lens has put it.
    Point2D_T<float> Source(int x, int y) const
    {
        const Point2D_T<float> point = OnSensor(x, y);
        // Scales the point about the origin of the sensor's coordinates by the factor found at its
        // own radius. Taking off 0.5 undoes the step to the pixel's centre in OnSensor, so a
        // factor of 1 leads back to x and y.
        const float scale = factor_->Eval(std::hypot(point.x, point.y));
        return {units_.GetPixelX(scale * point.x, scale * point.y) - 0.5f,
                units_.GetPixelY(scale * point.x, scale * point.y) - 0.5f};
    }

    /// How much of its light has arrived.
    float Light(int x, int y) const
    {
        const Point2D_T<float> point = OnSensor(x, y), corner = OnSensor(0, 0);
        // This function is asked with a relative radius, measured against the centre of pixel (0,
        // 0), which itself lies at 1.
        return factor_->Eval(std::hypot(point.x, point.y) / std::hypot(corner.x, corner.y));
    }

private:
    Point2D_T<float> OnSensor(int x, int y) const
    {
        return {units_.GetCapteurX(x + 0.5f, y + 0.5f), units_.GetCapteurY(x + 0.5f, y + 0.5f)};
    }

    std::unique_ptr<const Function> factor_;
    CConversionPixelUniteCapteur units_;
};

// Holds what both corrections share: the model, the output image and the walk over the region. A
// derived class only says how one pixel comes about. Prepare has to run before Correct, because
// the pixel methods use model_ without checking it.
class RadialAlgo : public CCorAlgoBase
{
public:
    ~RadialAlgo() override { delete output_; }
    bool IsVFRSupported() const override { return true; }

    bool Prepare(CompositeModel& model, const VYKImageInfo* info) override
    {
        model_.emplace(model, GetConversionPixelUniteCapteur());
        return CCorAlgoBase::Prepare(model, info);
    }

    bool Correct(VYKImage* input, VYKImage*& output, const Rect* region) override
    {
        // A null region means the whole image. The output may stay null here, so it is checked
        // before any pixel is written.
        AllocateOutputImage(output_, *input, region, region);
        if (!output_) return false;
        // Input and output are addressed with the same coordinates, whether the output covers a
        // tile or the frame.
        ForEachPixel(region ? *region : input->GetValidRect(),
                     [&](int x, int y) { CorrectPixel(*input, *output_, x, y); });
        // The caller gets the image to use, not to delete; the destructor of this class does that.
        output = output_;
        return true;
    }

protected:
    virtual void CorrectPixel(VYKImage& input, VYKImage& output, int x, int y) const = 0;

    std::optional<RadialModel> model_;

private:
    VYKImage* output_ = nullptr;
};

class VignettingAlgo : public RadialAlgo
{
    void CorrectPixel(VYKImage& input, VYKImage& output, int x, int y) const override
    {
        // Where half the light has arrived the gain is 2: 100 becomes 200, and 200 is held at 255
        // instead of wrapping. Each pixel depends on itself alone, so this class needs no input
        // region of its own.
        const float gain = 1 / model_->Light(x, y);
        for (int color = 0; color < 3; ++color)
            SampleAt(output, x, y, color) =
                std::uint8_t(std::min(SampleAt(input, x, y, color) * gain, 255.f));
    }
};

class DistortionAlgo : public RadialAlgo
{
    Rect Source(int x, int y, const VYKImageInfo& frame) const
    {
        // Picks the nearest pixel: 7.6 becomes int(8.1) = 8. Points outside the frame are clamped
        // to its edge and repeat the pixels there. The result is a rectangle of one pixel so that
        // ComputeInputROI can join such results.
        const Point2D_T<float> source = model_->Source(x, y);
        return {std::clamp(int(source.x + 0.5f), 0, frame.GetWidth() - 1),
                std::clamp(int(source.y + 0.5f), 0, frame.GetHeight() - 1), 1, 1};
    }

    bool ComputeInputROI(const Rect& output, Rect& input, const VYKImageInfo& frame,
                         const VYKImageInfo&) override
    {
        input = Source(output.GetX(), output.GetY(), frame);
        // Only the edge of the tile is evaluated. That is enough as long as the pixels inside it
        // have their sources within the bounds that the edge spans.
        ForEachPixel(output, [&](int x, int y) {
            if (x == output.GetLeft() || x == output.GetRight() || y == output.GetTop() ||
                y == output.GetBottom())
                input = input.GetBoundingRectWith(Source(x, y, frame));
        });
        return true;
    }

    void CorrectPixel(VYKImage& input, VYKImage& output, int x, int y) const override
    {
        // Clamps to the size of the input, where ComputeInputROI clamps to that of the frame. The
        // two have to agree, or a tile would read pixels it did not ask for.
        const Rect source = Source(x, y, input);
        for (int color = 0; color < 3; ++color)
            SampleAt(output, x, y, color) = SampleAt(input, source.GetX(), source.GetY(), color);
    }
};

// Each id other than kDistortion gets the vignetting algorithm, so a further kind of correction
// needs a case of its own.
CorAlgo* CreateAlgo(unsigned int id)
{
    if (id == kDistortion) return new DistortionAlgo;
    return new VignettingAlgo;
}

using Bytes = std::vector<std::uint8_t>;

// The frame is packed with three bytes per pixel: in an image 751 wide, color 1 at (10, 2) goes to
// 3 * (2 * 751 + 10) + 1 = 4537. The width is taken from the image passed in, so the output of a
// tile has to report the width of the whole frame.
void CopyRegion(VYKImageBase& image, const Rect& region, Bytes& frame)
{
    VYKImage& pixels = *image.GetVYKImagePointer();
    ForEachPixel(region, [&](int x, int y) {
        for (int color = 0; color < 3; ++color)
            frame[3 * (y * pixels.GetWidth() + x) + color] = SampleAt(pixels, x, y, color);
    });
}

Bytes BytesOf(VYKImageBase& image)
{
    Bytes frame(3 * image.GetWidth() * image.GetHeight());
    CopyRegion(image, Rect(0, 0, image.GetWidth(), image.GetHeight()), frame);
    return frame;
}

/// Every nth row of tiles, from the first one given.
void CorrectTiles(const CalDataStore& store, VYKImageBase& image, int firstRow, int nth, Bytes& frame)
{
    constexpr int kTile = 128;
    // Each call has its own agent, since an agent carries state from PrepareROI to Execute and
    // could not be shared between threads.
    CorAgent agent(CreateAlgo, false);
    ASSERT_TRUE(agent.SetProfile(&store));
    ASSERT_EQ(agent.Init(&image, nullptr), kCorrectionDone);
    ASSERT_EQ(agent.Prepare(&image, nullptr, nullptr, nullptr), kCorrectionDone);
    // Of four agents, the one that starts at row 1 takes the tiles at y = 128, 640 and so on. The
    // agents never meet in a tile, so they can write into one buffer without a lock.
    for (int y = firstRow * kTile; y < image.GetHeight(); y += nth * kTile)
        for (int x = 0; x < image.GetWidth(); x += kTile)
        {
            // The last tile of a row or column is cut at the edge: a width of 751 leaves 111 after
            // five tiles.
            const Rect tile(x, y, std::min(kTile, image.GetWidth() - x),
                            std::min(kTile, image.GetHeight() - y));
            Rect read;
            // Has to come before Execute, which is not told the tile itself.
            ASSERT_TRUE(agent.PrepareROI(&image, nullptr, &tile, read));
            VYKImageBase* output = nullptr;
            CorUserPref corrected;
            VYKColorSpace colorSpace{};
            ASSERT_EQ(agent.Execute(&image, &output, nullptr, &corrected, colorSpace), kCorrectionDone);
            CopyRegion(*APIImagePtr(output), tile, frame);
        }
}

void ExpectTilesToEqualTheWhole(const std::string& modulePath, const std::string& imagePath)
{
    const std::unique_ptr<const CalDataStore> store(LoadCalDataStore(modulePath.c_str()));
    VYKImageBase* loaded = nullptr;
    ASSERT_TRUE(store && LoadAPIImage(&loaded, imagePath.c_str()));
    const APIImagePtr image(loaded);
    // Kept to show at the end that neither way of correcting has touched the input.
    const Bytes original = BytesOf(*image);

    CorAgent agent(CreateAlgo, false);
    ASSERT_TRUE(agent.SetProfile(store.get()));
    VYKImageBase* output = nullptr;
    CorUserPref corrected;
    VYKColorSpace colorSpace{};
    ASSERT_EQ(agent.Correct(loaded, nullptr, &output, &corrected, colorSpace, nullptr, nullptr),
              kCorrectionDone);
    EXPECT_EQ(corrected.GetDefectTypesToCorrect() & (kDistortion | kVignetting), kDistortion | kVignetting);
    const Bytes whole = BytesOf(*APIImagePtr(output));
    // If nothing had been corrected, equal results would prove nothing.
    EXPECT_TRUE(whole != original);

    constexpr int kAgents = 4;
    // Starts out as zeros, so a tile that was left out would differ from the whole.
    Bytes tiled(whole.size());
    ThreadGraph graph;
    // Each task needs a name of its own to be added. i is captured by value because the loop
    // changes it before the graph runs; the rest is captured by reference and outlives Run.
    for (int i = 0; i < kAgents; ++i)
        graph.AddTaskIfNotExist(std::to_string(i),
                                [&, i](Progress&) { CorrectTiles(*store, *image, i, kAgents, tiled); });
    Progress progress;
    ASSERT_TRUE(graph.Run(progress, ""));
    EXPECT_TRUE(tiled == whole);
    EXPECT_TRUE(BytesOf(*image) == original);
}

/// Where a lens was measured. Lensfun has its own way between such places, so there the models must give
/// the weighted sum of what it says at the nearest ones.
struct Node
{
    float focal, aperture, distance;
    // The weights of one list have to add up to 1, because the sum is compared with a whole value.
    float weight = 1;
};

void ExpectValuesOfOracle(const CalibrationModuleContext& context, const LensfunOracle& oracle,
                          const std::vector<Node>& nodes)
{
    const CompositeModel& distortionModel =
        *context.GetModuleData(ProfileCorrection::DistortionAndChromaticAberration);
    const CConversionPixelUniteCapteur units = distortionModel.GetConversionPixelUniteCapteur(0, 0);
    const RadialModel distortion(distortionModel, units);
    const RadialModel vignetting(*context.GetModuleData(ProfileCorrection::Vignetting), units);
    const int width = int(units.GetPixelMaxX()), height = int(units.GetPixelMaxY());

    float worstShift = 0, worstLight = 0;
    ForEachPixel(Rect(0, 0, 13, 9), [&](int column, int row) {
        // Spreads 13 by 9 points from the first pixel to the last; at a width of 2401 they lie 200
        // apart. Multiplying before dividing makes the last column land exactly on width - 1.
        const int x = column * (width - 1) / 12, y = row * (height - 1) / 8;
        Point2D_T<float> shift = distortion.Source(x, y);
        float light = vignetting.Light(x, y);
        for (const auto& [focal, aperture, distance, weight] : nodes)
        {
            // A sample of 1 comes back as the bare factor that Lensfun applies to the light.
            float source[2] = {}, sample = 1;
            ASSERT_TRUE(oracle.Modifier(width, height, focal, aperture, distance, LF_MODIFY_DISTORTION)
                            ->ApplyGeometryDistortion(x, y, 1, 1, source));
            ASSERT_TRUE(oracle.Modifier(width, height, focal, aperture, distance, LF_MODIFY_VIGNETTING)
                            ->ApplyColorModification(&sample, x, y, 1, 1, LF_CR_1(INTENSITY), sizeof sample));
            // Takes the weighted oracle values away one by one, so what is left after the loop is
            // the error.
            shift = {shift.x - weight * source[0], shift.y - weight * source[1]};
            light -= weight * sample;
        }
        // std::max would drop a NaN and keep the old worst value, so a broken result has to be
        // caught here. A failed assertion leaves only the lambda, and the remaining points are
        // still visited.
        ASSERT_TRUE(std::isfinite(shift.x + shift.y + light));
        worstShift = std::max(worstShift, std::hypot(shift.x, shift.y));
        worstLight = std::max(worstLight, std::abs(light));
    });
    // The limit is a fifth of a pixel for the shift and 0.0002 for the share of light.
    EXPECT_LT(worstShift, 0.2f);
    EXPECT_LT(worstLight, 2e-4f);
}

class WholeRoadTest : public testing::Test
{
protected:
    /// Installs the module "C5a" among others that would load and validate as well.
    void Install(const LensfunOracle& oracle, IndexedModule row, float width, float height)
    {
        row.id = "C5a_002";
        // Each of the others misses in one respect: the body, the lens, a raw-only bridge entry or
        // the focal range. The right one stands last, so taking the first entry that loads would
        // fail.
        const std::vector<IndexedModule> rows = {
            {"C1a_001", "Canon350D", row.ranges, row.lensId, row.lensName},
            {"C2a_001", row.body, row.ranges, "1", "Another lens"},
            {.id = "C3a_001", .body = row.body, .bridge = true, .rawOnly = true},
            {"C4a_001", row.body, {100, 300, 4, 4}, row.lensId, row.lensName},
            row};
        WriteModuleIndex(folder.File("index.db"), rows);
        for (const IndexedModule& other : rows)
            ModuleWriter(other.id.substr(0, 3), {{width, height}}).Write(folder.File(other.id + ".caf"));
        // Replaces the plain C5a file written by the loop, so it has to come after it.
        ModuleWriter("C5a", {{width, height}})
            .SetLens(oracle.Data())
            .SetList(kFocalAmbiguities, {50, float(row.ranges[0]), float(row.ranges[1])})
            .SetList(kFocusRange, {0.4f, 1000})
            .Write(folder.File("C5a_002.caf"));
    }

    std::shared_ptr<CalibrationModuleContext> ContextFor(const Image& image) const
    {
        const SharedPtr<const CalibrationModule> module(
            LoadMatchingCafFile(image, folder.File("index.db"), folder.Path(), ValidateCaf::Validate));
        // A wrong choice of module gives null, just like none at all, so one assertion in the test
        // covers both.
        return module && module->GetModuleID() == "C5a" ? module->CreateContext(image, *image.GetExif())
                                                        : nullptr;
    }

    std::shared_ptr<CalibrationModuleContext> ContextFor(const std::string& path) const
    {
        const SharedPtr<Image> image(LoadInfoImage(path, ExifLoadingOptionsNoXmpSidecar(), nullptr, nullptr));
        return image ? ContextFor(*image) : nullptr;
    }

    // Declared first, so the framework is up before the other members and goes down after them.
    ScopedFramework framework{4};
    TemporaryFolder folder;
    LogCapture log{LogLevel::Error};
};

TEST_F(WholeRoadTest, AZoomLensFollowsTheChosenFocalLengthAndFocus)
{
    const LensfunOracle oracle(kNikonZoom);
    Install(oracle, {"", "NikonD70", {18, 70, 3.5, 4.5}, "48"}, 2401, 1601);
    Exif exif = ExifOfKitLens();
    exif.SetValue(Exif::kMetaDataVykFocalLengthKey, 50.0);
    const auto context = ContextFor(*ImageWith(exif, 2401, 1601));
    ASSERT_TRUE(context);
    ExpectValuesOfOracle(*context, oracle, {{50, 8, 1000}});

    // 19.5 lies a quarter of the way from 18 to 24, hence the weights 0.75 and 0.25. The other
    // cases lie at places where a single node is enough.
    const std::tuple<float, float, std::vector<Node>> cases[] = {
        {18, 0.4f, {{18, 8, 0.4f}}},
        {18, 1000, {{18, 8, 1000}}},
        {35, 2.37f, {{35, 8, 2.37f}}},
        {70, 0.79f, {{70, 8, 0.79f}}},
        {19.5f, 0.4f, {{18, 8, 0.4f, 0.75f}, {24, 8, 0.4f, 0.25f}}}};
    for (const auto& [focal, focus, nodes] : cases)
    {
        SCOPED_TRACE(testing::Message() << focal << " mm, " << focus << " m");
        // One context serves all cases, so values from an earlier choice must not linger. Both
        // settings are made before Update, and the models are compared after it.
        context->SetFocal(focal);
        context->SetFocus(focus);
        context->Update();
        ExpectValuesOfOracle(*context, oracle, nodes);
    }
}

TEST_F(WholeRoadTest, CorrectsAGeneratedPhotograph)
{
    const LensfunOracle oracle(kNikonZoom);
    // Without a lens id the module has to be found by the lens name, which the photograph carries
    // in E:42036. The image is 751 by 501, no multiple of the tile size, and gives four rows of
    // tiles, one for each agent.
    Install(oracle, {"", "NikonD70", {18, 70, 3.5, 4.5}, "", "Zoom 18-70mm"}, 751, 501);
    Exif exif = ExifOfKitLens();
    exif.SetValue(Exif::kMetaDataFocalLengthKey, 18.0);
    exif.SetValue("E:42036", "Zoom 18-70mm");
    const std::string photo = folder.File("photo.jpg");
    ASSERT_TRUE(ImageWith(exif, 751, 501)->SaveDeduceFormat(photo, {}, nullptr, nullptr));
    // Goes through the saved file, so the metadata has to survive being written and loaded again.
    const auto context = ContextFor(photo);
    ASSERT_TRUE(context) << testing::PrintToString(log.Lines());
    ExpectTilesToEqualTheWhole(context->GetProfile().GetPath(), photo);
}

// Also covers apertures between two nodes: f/16 lies (16 - 4) / (22 - 4) = 2/3 of the way from f/4
// to f/22, which gives the weights 1/3 and 2/3.
TEST_F(WholeRoadTest, CorrectsARealPhotograph)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    const std::string photo = Sample("jpeg/sony/slt-a57.JPG");
    const LensfunOracle oracle(kSonyPrime);
    Install(oracle, {"", "SonyA57", {50, 50, 1.8, 1.8}, "", "Sony DT 50mm F1.8 SAM (SAL50F18)"}, 2448, 1624);
    const auto context = ContextFor(photo);
    ASSERT_TRUE(context);
    // It was taken at f/16.
    ExpectValuesOfOracle(*context, oracle, {{50, 4, 1000, 1 / 3.f}, {50, 22, 1000, 2 / 3.f}});
    ExpectTilesToEqualTheWhole(context->GetProfile().GetPath(), photo);
}

}  // namespace
