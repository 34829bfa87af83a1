/*
 * Exercises a single calibration module from opening its file to correcting with it. Constructing
 * a CalibrationModule reads the header, Load reads the rest, and only then can it validate images
 * and create a context. The context holds the user's choice of focal length and focus and passes
 * it to the correction models when Update is called. Most tests write a module with ModuleWriter,
 * load it through the fixture and compare its answers with the shared Exif, which they adjust
 * first.
 */
#include <Vyk/Core/Calibration/CalibrationModuleContext.h>
#include <Vyk/Correction/Functions/SimpleFunctions.h>
#include <Vyk/Correction/Models/CompositeModel.h>
#include <Vyk/Foundation/Errors/Exceptions.h>
#include <Vyk/Foundation/Framework.h>
#include <Vyk/ImageIO/LoadImage.h>

#include "Support/CalibrationFiles.h"
#include "Support/LogCapture.h"
#include "Support/Photograph.h"
#include "Support/Samples.h"
#include "Support/TemporaryFolder.h"

#include <climits>

#include <gmock/gmock.h>
#include <nlohmann/json.hpp>

namespace
{

using namespace Vyk;
using namespace VykTest;
using testing::ElementsAre;
using Module = SharedPtr<CalibrationModule>;

class CalibrationModuleTest : public testing::Test
{
protected:
    // Every call writes to the same path, so a later module replaces the file of an earlier one.
    // The check does not abort, and the module is returned even if loading failed.
    Module Load(const ModuleWriter& writer)
    {
        const Module module(new CalibrationModule(writer.Write(path)));
        EXPECT_TRUE(module->Load());
        return module;
    }

    // Uses the Exif of the fixture as it is now, so values must be set before the call.
    nlohmann::json Dump(const CalibrationModule& module)
    {
        EXPECT_TRUE(module.DumpCafInfoIntoFile(exif, folder.File("dump.json")));
        return nlohmann::json::parse(ReadFile(folder.File("dump.json")));
    }

    ScopedFramework framework{1};
    TemporaryFolder folder;
    std::string path = folder.File("module.caf");
    Exif exif = ExifOfKitLens();
    LogCapture log;
};

TEST_F(CalibrationModuleTest, KnowsItsHeaderAtOnceAndTheRestAfterLoad)
{
    // Nothing has been written to the path yet, and a module without a readable header cannot be
    // constructed.
    EXPECT_THROW(Module(new CalibrationModule(path)), Exception);

    const std::string bytes = ReadFile(ModuleWriter("C2a").Cancel("C1a").Write(path));
    // One byte short, the file still has its whole header, but Load must notice that the end is
    // missing.
    WriteFile(path, bytes.substr(0, bytes.size() - 1));
    const Module module(new CalibrationModule(path));
    std::vector<std::string> cancelled;
    module->GetCanceledModuleIDs(cancelled);
    EXPECT_THAT(cancelled, ElementsAre("C1a"));
    EXPECT_EQ(module->GetModuleID(), "C2a");
    EXPECT_EQ(module->GetProfileDescription(), "About C2a");
    EXPECT_EQ(module->GetHelp(), "Help for C2a");

    // After a failed Load the module stays usable as an object: queries answer with zero, false or
    // null and log the reason. Only a context built around it directly throws.
    EXPECT_FALSE(module->Load());
    EXPECT_FALSE(module->IsLoaded());
    EXPECT_EQ(module->GetNumberOfValidSizes(), 0);
    EXPECT_FALSE(module->ValidateImage(exif, *ImageWith(exif)));
    EXPECT_EQ(module->CreateContext(exif, 60, 40), nullptr);
    EXPECT_TRUE(log.Contains("Profile is not loaded."));
    EXPECT_TRUE(log.Contains("failed to create profile context (60x40)"));
    EXPECT_THROW(CalibrationModuleContext(*module, exif).Update(), InternalInconsistencyException);
    EXPECT_EQ(Dump(*module)["FNumber"]["CafValue"], nullptr);

    // The same object can try again once the file is complete. After that Load succeeds without
    // the file, so it does not read it a second time.
    WriteFile(path, bytes);
    EXPECT_TRUE(module->Load());
    std::filesystem::remove(path);
    EXPECT_TRUE(module->Load());
    EXPECT_EQ(module->GetNumberOfValidSizes(), 1);
}

TEST_F(CalibrationModuleTest, ValidatesSizeAndSoftware)
{
    const Module module = Load(ModuleWriter("C1a", {{60, 40}, {80, 40}}));
    // 70 is as far from 60 as from 80, and the smaller width wins. The distance from 60 to INT_MIN
    // does not fit an int, so the search must not compute it in one.
    for (const auto& [asked, closest] : {std::pair{70, 60}, {71, 80}, {INT_MIN, 60}, {INT_MAX, 80}})
    {
        int width = 0, height = 0;
        EXPECT_TRUE(module->GetClosestValidSize(asked, 40, &width, &height));
        EXPECT_EQ(width, closest);
    }
    EXPECT_TRUE(module->ValidateImage(exif, *ImageWith(exif)));
    EXPECT_FALSE(exif.HasKey(Exif::kMetaDataSoftwareKey));
    EXPECT_FALSE(module->ValidateImage(exif, *ImageWith(exif, 61)));

    // An image that names no software passed above; one that does must name an accepted one, and
    // "Editor" is refused below at a size that fits.
    exif.SetValue(Exif::kMetaDataSoftwareKey, "Firmware");
    // The tolerance is inclusive and applies to both sides: 83 x 37 is 3 away from 80 x 40 each
    // way, while a height of 36 is 4 away.
    EXPECT_TRUE(module->ValidateImageWithSizeTolerance(exif, 83, 37, 3));
    EXPECT_FALSE(module->ValidateImageWithSizeTolerance(exif, 80, 36, 3));
    EXPECT_FALSE(module->ValidateImageWithSizeTolerance(exif, INT_MIN, 40, 3));

    exif.SetValue(Exif::kMetaDataSoftwareKey, "Editor");
    EXPECT_FALSE(module->ValidateImage(exif, *ImageWith(exif)));
}

TEST_F(CalibrationModuleTest, ARawImageHasTheSizeOfItsCamerasJpegFiles)
{
    VYK_SKIP_WITHOUT_SAMPLES();
    const SharedPtr<Image> image(LoadInfoImage(Sample("rw2/panasonic-dmc-lx3-header.rw2"),
                                               ExifLoadingOptionsNoXmpSidecar(), nullptr, nullptr));
    ASSERT_TRUE(image);
    const Exif& raw = *image->GetExif();
    const int width = image->Width(), height = image->Height();
    // The first size is just one pixel narrower than the raw image, so a search by raw size would
    // pick it. The blur record is there because GetModuleData gives null for a correction that the
    // module lacks.
    const Module module = Load(ModuleWriter("C1a", {{float(width - 1), float(height)}, {3648, 2736}})
                                   .SetInRecord(kBlur, 1, new FunctionData_Constant(0)));
    EXPECT_TRUE(module->ValidateImage(raw, *image));
    // Both ways of creating a context must settle on the JPEG size, which shows in the 3648 that
    // the blur model returns.
    for (const auto& context : {module->CreateContext(*image, raw),
                                module->CreateContextWithClosestValidJpegSize(raw, width, height, {})})
        EXPECT_EQ(context->GetModuleData(ProfileCorrection::Blur)->GetConstantFunctionValue(-81072000), 3648);
}

TEST_F(CalibrationModuleTest, TheChoicesOfTheUserStayInRangeAndReachTheModelsWithUpdate)
{
    exif.SetValue(Exif::kMetaDataSubjectDistanceKey, 2.5);
    // The context alone keeps the module alive.
    const auto context = Load(ModuleWriter("C1a")
                                  .SetList(kFocalAmbiguities, {50, 45, 55})
                                  .SetList(kFocusRange, {1, 3, 10})
                                  .SetInRecord(kVignetting, 1, new FunctionData_Constant(0)))
                             ->CreateContext(exif, 60, 40);
    ASSERT_TRUE(context);
    EXPECT_EQ(context->GetModuleData(ProfileCorrection::Blur), nullptr);
    const CompositeModel& model = *context->GetModuleData(ProfileCorrection::Vignetting);
    EXPECT_TRUE(context->IsFocalAmbiguous() && context->IsFocusAmbiguous());
    EXPECT_EQ(context->GetDefaultFocal(), 50);
    EXPECT_EQ(context->GetFocus(), 2.5f);

    context->SetPreviousFocalAmbiguity(true);
    // Each row holds the value asked for, then the focal length and the focus expected. 0 is
    // raised to 45 and 1, 99 is lowered to 55 and 10, and 47.5 is kept as a focal length but
    // lowered to 10 as a focus.
    for (const auto& [asked, focal, focus] : {std::array{0.f, 45.f, 1.f}, {99, 55, 10}, {47.5f, 47.5f, 10}})
    {
        // Remembered to show that the setters change the context alone; the model keeps its old
        // focus until Update.
        const float before = model.GetConstantFunctionValue(kChosenFocus);
        context->SetFocal(asked);
        context->SetFocus(asked);
        context->SetPreviousFocalAmbiguity(true);
        EXPECT_EQ(context->GetFocal(), focal);
        EXPECT_EQ(context->GetFocus(), focus);
        EXPECT_EQ(model.GetConstantFunctionValue(kChosenFocus), before);
        context->Update();
        EXPECT_EQ(model.GetConstantFunctionValue(kFocal), focal);
        EXPECT_EQ(model.GetConstantFunctionValue(kChosenFocus), focus);
        EXPECT_TRUE(context->IsFocalAmbiguous());
    }
    // The choices are kept in the context and do not write to the caller's Exif.
    EXPECT_EQ(exif.GetValue(Exif::kMetaDataFocalLengthKey), Value(50));

    // Without the ambiguity the range closes on the last chosen focal length, 47.5.
    context->SetPreviousFocalAmbiguity(false);
    EXPECT_FALSE(context->IsFocalAmbiguous());
    EXPECT_EQ(context->GetMaxFocal(), 47.5f);
}

TEST_F(CalibrationModuleTest, WithoutARangeThereIsOneFocus)
{
    // A range whose ends are equal counts as none. The focus is 1000 until one is set, and then
    // becomes the module's constant 4, whatever was asked for.
    const Module module = Load(ModuleWriter("C1a").SetConstant(kFocus, 4).SetList(kFocusRange, {7, 7}));
    const auto context = module->CreateContext(exif, 60, 40);
    EXPECT_EQ(context->GetFocus(), 1000);
    context->SetFocus(7);
    EXPECT_EQ(context->GetFocus(), 4);
    EXPECT_FALSE(context->IsFocusAmbiguous());
}

TEST_F(CalibrationModuleTest, DumpsItsValuesBesideThoseOfTheImage)
{
    // The Exif value is a hundred times the dumped one: 150 appears as 1.5.
    exif.SetValue(Exif::kMetaDataVykFocusingDistanceKey, 150);
    exif.SetValue(Exif::kMetaDataVykNoiseReductionKey, 2);
    const Module module =
        Load(ModuleWriter("C1a").SetList(kFocalAmbiguities, {50, 45, 55}).SetList(kFocusRange, {1, 3}));
    // A value that the image lacks is dumped as null beside the module's own, and the ambiguity
    // list 50, 45, 55 as its smallest and largest entry.
    EXPECT_EQ(Dump(*module), R"({
        "DigitalZoomRatio": {"CafValue": -1.0, "ExifValue": null},
        "FNumber": {"CafValue": 8.0, "ExifValue": 8.0},
        "FocalLength": {"CafRange": [45.0, 55.0], "ExifValue": 50.0, "IsAmbiguous": true},
        "Focusing distance": {"CafRange": [1.0, 3.0], "ExifValue": 1.5},
        "ISO": {"CafValue": -1.0, "ExifValue": null},
        "ModuleID": "C1a",
        "NoiseReduction": {"CafValue": 2.0, "ExifValue": 2.0},
        "Sharpen": {"CafValue": -1.0, "ExifValue": null}})"_json);
    // The dump does not create folders, so this one fails.
    EXPECT_FALSE(module->DumpCafInfoIntoFile(exif, folder.File("missing/dump.json")));

    // The byte 0xFF cannot occur in UTF-8, yet the dump must remain JSON that parses. The broken
    // aperture costs only its own value, which becomes null, and without lists single values
    // replace the ranges.
    const nlohmann::json damaged =
        Dump(*Load(ModuleWriter("C\xFF").SetBroken(kAperture).SetConstant(kFocus, 4)));
    EXPECT_EQ(damaged["FNumber"], R"({"CafValue": null, "ExifValue": 8.0})"_json);
    EXPECT_EQ(damaged["Focusing distance"], R"({"CafValue": 4.0, "ExifValue": 1.5})"_json);
    EXPECT_EQ(damaged["FocalLength"], R"({"CafValue": 50.0, "ExifValue": 50.0, "IsAmbiguous": false})"_json);
    EXPECT_TRUE(log.Contains("NOT_ENOUGH_PARAMETERS"));
}

}  // namespace
