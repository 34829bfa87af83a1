/*
 * Exercises the module interface on calibration files written for each test. ModuleWriter writes a
 * file, Create loads it, and the calls under test answer from the module together with the
 * metadata in exif. Failures are checked twice, by the returned value and by the lines in log. A
 * context needs a module whose algorithm data has been unpacked first, and from then on it works
 * with its own metadata.
 */
#include <Vyk/Correction/ExtraData.h>
#include <Vyk/Correction/Functions/SimpleFunctions.h>
#include <Vyk/Correction/Functions/SwitchFunction.h>
#include <Vyk/Correction/Models/CompositeModel.h>
#include <Vyk/Correction/ModuleApi.h>
#include <Vyk/Foundation/Values/ValueArray.h>
#include <Vyk/Metadata/Exif/Exif.h>

#include "Support/CalibrationFiles.h"
#include "Support/LogCapture.h"
#include "Support/TemporaryFolder.h"

#include <gmock/gmock.h>

namespace
{

using namespace vykCorrection;
using namespace VykTest;
using testing::ElementsAre;
using testing::HasSubstr;
using Vyk::Exif;

// The order of the members matters: path is made from folder, and tags refers into exif. Since
// tags is a reference, a value set through exif is seen by the next call that takes tags. The
// fixture is built anew for each test, so log and exif start empty.
class ModuleApiTest : public testing::Test
{
protected:
    // Each call writes to the same path, so a later module replaces the file of an earlier one.
    OwnedModule Create(const ModuleWriter& writer) { return OwnedModule(CreateModule(writer.Write(path))); }

    TemporaryFolder folder;
    std::string path = folder.File("module.caf");
    Exif exif;
    VYKExif& tags = *exif.GetInternalExif();
    LogCapture log;
};

TEST_F(ModuleApiTest, TellsWhyAFileCannotBeLoaded)
{
    // Nothing has been written to path yet.
    EXPECT_EQ(CreateModule(path), nullptr);
    EXPECT_THAT(log.Lines(), ElementsAre("ERROR InputFileStream not usable [" + path + "]"));

    const std::string bytes = ReadFile(ModuleWriter("C1a").Write(path));
    // Overwrites as many bytes as the new text has, from the first match on, so the length of the
    // file stays the same. The searched bytes must occur, or replace throws.
    const auto replaced = [&](const std::string& from, const std::string& to) {
        return std::string(bytes).replace(bytes.find(from), to.size(), to);
    };
    // The class id 301 as four bytes, lowest first: 0x012D. The length is given because the text
    // contains zeros.
    const std::string constantClass("\x2d\x01\0\0", 4);
    const std::pair<std::string, const char*> cases[] = {
        {bytes.substr(0, 200), "An exception occurred during deserialization. Error "},
        {replaced("\x01\x02", std::string("\0\x09\0\x09", 4)), "version of the .caf is no more supported"},
        {replaced(constantClass, "\x90\x01"), "Dynobject mismatching"},
        {replaced(constantClass, "\x77\x77"), "Cannot create a dynobject"}};
    for (const auto& [content, message] : cases)
    {
        WriteFile(path, content);
        log.Clear();
        EXPECT_EQ(CreateModule(path), nullptr);
        EXPECT_THAT(log.Lines(), ElementsAre(AllOf(HasSubstr(message), HasSubstr(path)),
                                             testing::StartsWith("DEBUG couldn't load CalDataFile")));
    }
}

TEST_F(ModuleApiTest, ValidSizesAreRoundedAndAllOrNothing)
{
    const OwnedModule module = Create(ModuleWriter("C1a", {{60, 40}, {4031.6f, 3024.4f}}));
    int width = 0, height = 0;
    EXPECT_TRUE(GetValidSizeAt(module.get(), 1, width, height));
    // Both bad indexes must leave width and height alone, as the next check still finds the size
    // at index 1: 4031.6 is rounded up to 4032 and 3024.4 down to 3024.
    EXPECT_FALSE(GetValidSizeAt(module.get(), 2, width, height) ||
                 GetValidSizeAt(module.get(), -1, width, height));
    EXPECT_EQ(std::pair(width, height), std::pair(4032, 3024));

    auto* const sizes = new FunctionData_Switch;
    // The first width is the single value 60, the second a span from 60 to 80 that names no one
    // size. This second case voids the whole list, so the count is 0 and not 1.
    for (const Interval& widths : {Interval(60), Interval(60, 80, true, true)})
    {
        vykFoundation::Range range;
        range.AddInterval({GenericParamId::kFunctionRef, -81072000}, widths);
        range.AddInterval({GenericParamId::kFunctionRef, -81073000}, Interval(40));
        sizes->AddCase(range, new FunctionData_Constant(1));
    }
    EXPECT_EQ(GetNumberOfValidSizes(Create(ModuleWriter("C1a").Set(-391, sizes)).get()), 0);
    EXPECT_TRUE(log.Contains("Unable to get valid sizes from caf"));
}

TEST_F(ModuleApiTest, AContextHasAModelForEachSlotAndItsOwnMetadata)
{
    ModuleWriter writer("C1a");
    for (const unsigned int defect : {2, 4, 8, 16})
        writer.SetInRecord(defect, 1, new FunctionData_Constant(defect));
    const OwnedModule module = Create(writer);
    // Before the algorithm data is unpacked, no context can be made.
    EXPECT_EQ(CreateContext(module.get(), tags, 60, 40, {}), nullptr);
    ASSERT_TRUE(DeserializeAlgoData(module.get()));

    exif.SetValue(Exif::kMetaDataApertureKey, 4.0);
    const OwnedContext context(CreateContext(module.get(), tags, 60, 40, {}));
    // Changed after the context was made. Recollect must still find 4, which shows that the
    // context does not read the caller's tags again.
    exif.SetValue(Exif::kMetaDataApertureKey, 8.0);
    Recollect(context.get());
    // Slots 0, 1 and 2 hold the defects 16, 4 and 2. Defect 8 is in the file but has no slot.
    for (int slot = 0; const float defect : {16, 4, 2})
    {
        const CompositeModel& model = *GetModuleData(context.get(), slot++);
        EXPECT_EQ(model.GetConstantFunctionValue(1), defect);
        EXPECT_EQ(model.GetConstantFunctionValue(kAperture), 4);
    }
    EXPECT_FALSE(GetModuleData(context.get(), 3) || GetModuleData(context.get(), -1));

    const ExtraData& extra = *GetExtraData(context.get());
    vykFoundation::Property property;
    EXPECT_EQ(extra.GetProperty("7", property), ExtraData::PROPERTY_NOT_FOUND);
    EXPECT_EQ(extra.GetProperty("15", property), ExtraData::OK);
    EXPECT_EQ(property, vykFoundation::Property("ExtraData", "15", 0.5f));
    EXPECT_EQ(extra.GetProperty("x", property), ExtraData::OK);
    EXPECT_EQ(property.number, 1000);
}

TEST_F(ModuleApiTest, SomeObjectionsDoNotHoldForRawFiles)
{
    Exif dng, linearDng, cropped;
    for (Exif* const file : {&dng, &linearDng})
    {
        file->GetInternalExif()->SetRawTagValue({0, 50706}, 1, {1, 4, 0, 0});
        file->SetValue("0:254", 0);
        for (const char* key : {Exif::kMetaDataImageWidthKey, Exif::kMetaDataImageHeightKey})
            file->SetValue(key, 2000);
        // The two files differ only here: 32803 with one sample is a colour filter mosaic, 34892
        // with three samples is linear raw data.
        file->SetValue(Exif::kMetaDataPhotometricKey, file == &dng ? 32803 : 34892);
        file->SetValue(Exif::kMetaDataSamplePerPixelKey, file == &dng ? 1 : 3);
    }
    cropped.GetInternalExif()->SetRawTagValue({9, 57}, 4, std::vector<signed char>(16));

    // The answer of the module, and whether it is accepted for each of the four images.
    const std::pair<float, std::string> cases[] = {{1, "++++"},  {-2, "++++"}, {-7, "-++-"}, {-1, "--+-"},
                                                   {-4, "---+"}, {-5, "----"}, {2, "----"}};
    for (const auto& [mode, expected] : cases)
    {
        const OwnedModule module = Create(ModuleWriter("C1a").SetConstant(kImageMode, mode));
        std::string answers;
        for (const Exif* const image : {&exif, &dng, &linearDng, &cropped})
            answers += Validate(module.get(), *image->GetInternalExif(), 60, 40) ? '+' : '-';
        EXPECT_EQ(answers, expected) << mode;
    }
    EXPECT_TRUE(log.Contains("FB2 check failed: CCS_UNSUPPORTED_ROTATION"));
}

TEST_F(ModuleApiTest, AFocalLengthMayStandForARange)
{
    // The list is read in threes: a focal length, then the ends of its range. 50 stands for 45 to
    // 55, while 70 lacks its second end and is not ambiguous.
    const OwnedModule module =
        Create(ModuleWriter("C1a").SetList(kFocalAmbiguities, {24, 1, 2, 50, 45, 55, 70, 60}));
    // 50.0625 still counts as 50, but 50.25 does not and comes back three times. The tolerance of
    // 0.06 below is narrower than 0.0625, so the third value must be the listed 50 and not the one
    // from the metadata. A focal length of 0 leaves the values at -1.
    const std::tuple<float, bool, std::array<float, 3>> cases[] = {{50.0625f, true, {45, 55, 50}},
                                                                   {50.25f, false, {50.25f, 50.25f, 50.25f}},
                                                                   {70, false, {70, 70, 70}},
                                                                   {0, false, {-1, -1, -1}}};
    for (const auto& [focal, ambiguous, expected] : cases)
    {
        exif.SetValue(Exif::kMetaDataVykFocalLengthKey, focal);
        std::array<float, 3> values{-1, -1, -1};
        EXPECT_EQ(GetFocalLengthAmbiguity(module.get(), tags, values[0], values[1], values[2]), ambiguous);
        EXPECT_THAT(values, testing::Pointwise(testing::FloatNear(0.06f), expected));
    }
}

TEST_F(ModuleApiTest, TheModuleDecidesWhereTheFocusComesFrom)
{
    const OwnedModule fromExif =
        Create(ModuleWriter("C1a").SetConstant(kFocusIsInExif, 1).SetConstant(kFocus, 9));
    float distance = 5;
    // The module points to the metadata, which has no distance yet. The call fails and sets 0; it
    // neither keeps 5 nor falls back to the module's own 9.
    EXPECT_FALSE(GetImageFocus(fromExif.get(), tags, distance));
    EXPECT_EQ(distance, 0);
    exif.SetValue(Exif::kMetaDataSubjectDistanceKey, 2.5);
    EXPECT_TRUE(GetImageFocus(fromExif.get(), tags, distance));
    EXPECT_EQ(distance, 2.5f);
    // Without the constant the metadata is not asked, although it still holds 2.5. The call
    // succeeds with -1.
    EXPECT_TRUE(GetImageFocus(Create(ModuleWriter("C1a")).get(), tags, distance));
    EXPECT_EQ(distance, -1);
}

}  // namespace
