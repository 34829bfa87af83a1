/*
 * Turns hand-written bytes into calibration stores and puts the model queries to them. StoreOf
 * serializes entries and records with Store and reads them back through Reader, so a query meets a
 * store that has gone through real deserialization. The tests then separate the outcomes: a value,
 * a default for a missing function, an exception for a failing one, and an empty or skipped result
 * for bad lengths and broken records. Only the last test passes an image, to show where image
 * parameters come from.
 */
#include <Vyk/Correction/Models/CalDataStore.h>
#include <Vyk/Correction/Models/CanCorrect.h>
#include <Vyk/Correction/Models/CommonModelQueries.h>
#include <Vyk/Correction/Properties/ApiImage.h>

#include "Correction/Models/HandWrittenFiles.h"

#include <cmath>
#include <utility>

#include <gtest/gtest.h>

using namespace VykTest::Stored;

namespace
{

constexpr const GlobalParamEvaluator* kNoImage = nullptr;

struct StoreOf : CalDataStoreImpl
{
    explicit StoreOf(const std::vector<Bytes>& entries, const std::vector<Bytes>& records = {})
    {
        Reader(Store(entries, records)) >> *this;
    }
};

}  // namespace

TEST(CanCorrect, EachTestKnowsOnlyItsOwnAnswers)
{
    // A row pairs one stored function with the answers it must give; general serves both
    // CanCorrect and IsItTheRightVersion. The value -1 shows the split: only the mode test knows
    // it as an already corrected image, while the others fall back to their plain refusal. So do
    // fractions, NaN, infinity and a reference to the absent function 99.
    const struct
    {
        Bytes function;
        CanCorrectStatus general, device, mode;
    } cases[] = {
        {Constant(1), CCS_YES, CCS_YES, CCS_YES},
        {Constant(2), CCS_MAYBE, CCS_MAYBE, CCS_NO},
        {Constant(-1), CCS_NO, CCS_FB1_NOK, CCS_IMAGE_ALREADY_CORRECTED},
        {Constant(-16), CCS_NO, CCS_FB1_NOK, CCS_UNSUPPORTED_CONTRASTVALUE},
        {Constant(-17), CCS_NO, CCS_FB1_NOK, CCS_NO},
        {Constant(-20), CCS_NO, CCS_FB1_WRONG_BODY, CCS_NO},
        {Constant(-22), CCS_NO, CCS_FB1_NO_MAKERNOTE, CCS_NO},
        {Constant(-24), CCS_NO, CCS_FB1_NOK, CCS_NO},
        {Constant(1.5f), CCS_NO, CCS_FB1_NOK, CCS_NO},
        {Constant(NAN), CCS_NO, CCS_FB1_NOK, CCS_NO},
        {Constant(-INFINITY), CCS_NO, CCS_FB1_NOK, CCS_NO},
        {Ref(99), CCS_NO, CCS_FB1_NOK, CCS_NO},
    };
    for (const auto& [function, general, device, mode] : cases)
    {
        // One id per store, so that an answer cannot come from the function of a neighbouring
        // test.
        const StoreOf first({Entry(-1001, function)}), second({Entry(-1002, function)}),
            third({Entry(-1003, function)}), fourth({Entry(-1004, function)});
        EXPECT_EQ(CanCorrect(&first, nullptr, kNoImage), general);
        EXPECT_EQ(IsItTheRightDevice(&second, kNoImage), device);
        EXPECT_EQ(IsTheImageInACorrectMode(&third, kNoImage), mode);
        EXPECT_EQ(IsItTheRightVersion(&fourth, kNoImage), general);
    }
    EXPECT_EQ(CanCorrect(std::unique_ptr<CalDataStore>(CreateDefaultCalDataStore()).get(), nullptr, kNoImage),
              CCS_YES);
    EXPECT_EQ(CanCorrect(nullptr, nullptr, kNoImage), CCS_NO);
    EXPECT_STREQ(GetCanCorrectStatusName(CanCorrectStatus(-100003)), "CCS_NO_EXIF");
    EXPECT_STREQ(GetCanCorrectStatusName(CanCorrectStatus(-100018)), "<unknown>");
}

TEST(CommonModelQueries, MissingFunctionsGiveDefaultsButFailingOnesThrow)
{
    const StoreOf empty({});
    EXPECT_EQ(GetCommonModelFocalLength(&empty, kNoImage), 0);
    EXPECT_EQ(GetCommonModelFocusDistance(&empty, kNoImage), -1);
    EXPECT_EQ(GetCommonModelFocusFromExif(&empty, kNoImage), 0);
    EXPECT_TRUE(GetCommonModelFocusRange(&empty, kNoImage).empty());
    EXPECT_THROW(GetCommonModelConstantValue(1, &empty, kNoImage), FunctionEvaluationException);

    // One term with factor 1 and power 1 of a free argument. The queries pass no argument, so the
    // function exists but cannot be evaluated.
    const Bytes needsArgument =
        Description(300, List({Frame(F32(1) + List({U16(1)}))}) + U32(0), {ParamId(2, 0)});
    const StoreOf store({Entry(1, Description(302, U32(1))), Entry(-81000000, needsArgument),
                         Entry(-81030000, Constant(4)), Entry(-1010, Constant(NAN)),
                         Entry(-80041000, Constant(-7.9f))});
    float value = 5;
    // True tells that function 1 exists. It needs the image width, which is missing here, so the
    // value stays 5.
    EXPECT_TRUE(EvaluateCommonModelFunction(1, &store, kNoImage, value));
    EXPECT_FALSE(EvaluateCommonModelFunction(2, &store, kNoImage, value));
    EXPECT_FALSE(GetCommonModelConstant(-81000000, &store, kNoImage, value));
    EXPECT_EQ(value, 5);
    EXPECT_THROW(GetCommonModelFocalLength(&store, kNoImage), FunctionException);
    EXPECT_EQ(GetCommonModelFocusDistance(&store, kNoImage), 4);
    EXPECT_EQ(GetCommonModelFocusFromExif(&store, kNoImage), 0);
    // The fraction is cut off towards zero: -7.9 gives -7, not -8.
    EXPECT_EQ(GetCommonModelIntegerConstant(&store, kNoImage), -7);
}

TEST(CommonModelQueries, ListsAreBounded)
{
    const StoreOf store({Entry(-81005200, Description(307, Floats({18, 55})))});
    EXPECT_EQ(GetCommonModelFocalLengthAmbiguities(&store, kNoImage), (std::vector{18.0f, 55.0f}));
    // None of these can serve as a length: too large twice, not a number, negative, and below one.
    for (const float length : {65537.0f, 1e30f, NAN, -3.0f, 0.9f})
    {
        const StoreOf hostile({Entry(-1011, Constant(length))});
        EXPECT_TRUE(GetCommonModelFocusRange(&hostile, kNoImage).empty()) << length;
    }
    const StoreOf costly({Entry(-1011, Description(307, Floats(std::vector(20'000, 1.0f))))});
    EXPECT_TRUE(GetCommonModelFocusRange(&costly, kNoImage).empty());
}

TEST(CommonModelQueries, TheLastSoundDistortionRecordAnswers)
{
    const auto record = [](int type, const Bytes& function) {
        return Record(type, 0, AlgoData({Entry(3011, function)}));
    };
    // Records 3 to 5 fail on an unknown reference, on absent data and on data that breaks off;
    // record 2 has type 4, which does not count. That leaves record 1 with the value 2, which wins
    // over record 0 because it comes later.
    const StoreOf store({}, {record(2, Constant(1)), record(1, Constant(2)), record(4, Constant(3)),
                             record(2, Ref(9)), Record(2, 0, U32(0)), Record(2, 0, U32(10))});
    EXPECT_EQ(GetDistortionRecordValue(&store, kNoImage), 2);
    // The query must not leave the unpacked data behind in the store.
    EXPECT_EQ(store.GetCalDataVector()[1]->GetAlgoData(), nullptr);
    store.GetCalDataVector()[1]->DeserializeAlgoData();
    // With the bytes gone, the answer can come only from the data unpacked one line before.
    store.GetCalDataVector()[1]->SetAlgoDataBytes({});
    EXPECT_EQ(GetDistortionRecordValue(&store, kNoImage), 2);
    EXPECT_EQ(GetDistortionRecordValue(nullptr, kNoImage), 0);
}

TEST(CommonModelQueries, AnImageGivesItsParameters)
{
    const VYKImageBaseImpl image(VYKImage(40, 2, Vyk::kSampleType8u, Vyk::kSampleLayoutY), false);
    // Parameter 1 is the width, 40. Parameter 2 is the height, 2, which the device test reads as
    // CCS_MAYBE.
    const StoreOf store({Entry(-81000000, Description(302, U32(1))), Entry(-1002, Description(302, U32(2)))});
    EXPECT_EQ(GetCommonModelFocalLength(&store, &image), 40);
    EXPECT_EQ(IsItTheRightDevice(&store, &image), CCS_MAYBE);
}
