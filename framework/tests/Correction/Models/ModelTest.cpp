/*
 * Checks how models look up stored functions, how two models combine, and how pixels map to sensor
 * units. OpenModel reads a model from hand-written bytes, and StatusOf reduces a failed evaluation
 * to its number. A plain Model is tested with references, parameters and comments; CompositeModel
 * then lays an algorithm model over a common one and logs why a function cannot be made. The last
 * tests leave models aside and check the conversion that a composite model hands out.
 */
#include <Vyk/Correction/Functions/SimpleFunctions.h>
#include <Vyk/Correction/Models/CalDataStore.h>
#include <Vyk/Correction/Models/CompositeModel.h>

#include "Correction/Models/HandWrittenFiles.h"
#include "Support/LogCapture.h"

#include <gmock/gmock.h>

using namespace VykTest::Stored;
using Conversion = CConversionPixelUniteCapteur;

namespace
{

struct OpenModel : Model
{
    explicit OpenModel(const std::vector<Bytes>& entries) { Reader(StoredModel(entries)) >> *this; }
    // Opens the base InternalEvaluatorP to the tests. The reference points into this model and
    // must not outlive it.
    const InternalEvaluatorP& Parameters() const { return *this; }
};

int StatusOf(const EvaluatorF& model, int id)
{
    return ErrorOf<FunctionEvaluationException>([&] { model.GetConstantFunctionValue(id); });
}

}  // namespace

TEST(CorrectionModel, ACopyResolvesReferencesItself)
{
    OpenModel model({Entry(1, Constant(2)), Entry(2, Ref(1)), Entry(3, Description(302, U32(1)))});
    const OpenModel other({Entry(1, Constant(5))});
    // From here on the model resolves references through other, where function 1 is 5. The copy
    // does not take this over: its function 2 leads to its own function 1 and gives 2.
    model.SetExternalEvaluatorF(&other);
    Model copy;
    EXPECT_EQ(StatusOf(copy, 2), 0);
    model.GetThreadSafeCopy(copy, nullptr);
    EXPECT_EQ(copy.GetConstantFunctionValue(2), 2);
    EXPECT_EQ(std::unique_ptr<Function>(model.CreateFunction(2))->Eval(), 5);
    // Here 3 means that a value of the image is lacking and 0 that the function is missing. The
    // composite model below reports these two cases the other way round.
    EXPECT_EQ(StatusOf(copy, 3), 3);
    EXPECT_EQ(StatusOf(copy, 4), 0);
}

TEST(CorrectionModel, SingleValuesAndListsTakeDifferentTypes)
{
    const OpenModel model({Entry(1, Constant(2), "two")});
    const InternalEvaluatorP& parameters = model.Parameters();
    constexpr float kNone = -1;
    // Function 1 is the constant 2. Type 3 reaches it both ways, type 4 only as a single value and
    // only with a function attached, and type 2 gives nothing alone but 0 in a list. The value
    // kNone marks a refusal.
    const struct
    {
        GenericParamId id;
        float single, listed;
    } cases[] = {{{0, 1}, kNone, kNone}, {{1, 1}, kNone, kNone}, {{2, 1}, kNone, 0},
                 {{3, 1}, 2, 2},         {{4, 1}, kNone, kNone}, {{4, 1, new FunctionData_Ref(1)}, 2, kNone},
                 {{5, 1}, kNone, kNone}};
    for (const auto& [id, single, listed] : cases)
    {
        SCOPED_TRACE(id.GetType());
        float value = kNone;
        EXPECT_EQ(parameters.GetGenericParamFloat(id, value), single != kNone);
        EXPECT_EQ(value, single);
        // The list starts with five values, so a refusal that failed to empty it would show. Index
        // 1 belongs to the tested id, as {3, 1} is asked first.
        std::vector<GenericParamValue> values(5);
        EXPECT_EQ(parameters.GetGenericParamValueList({{3, 1}, id}, values), listed != kNone);
        EXPECT_EQ(values.empty() ? kNone : values.at(1).GetValue(), listed);
        EXPECT_EQ(parameters.IsConstantGenericParamEvaluationSucceeded(id), id.GetType() == 3);
    }

    const VykTest::LogCapture log;
    EXPECT_EQ(parameters.GetFunctionComment(1) + parameters.GetFunctionComment(9), "two");
    EXPECT_THAT(log.Lines(),
                testing::ElementsAre("WARNING Model::GetFunctionComment:186 : Wrong function id: 9"));
}

TEST(CompositeModel, TheAlgorithmHidesCommonFunctionsEvenFromTheCommonModel)
{
    const OpenModel common({Entry(1, Constant(2), "common"), Entry(2, Ref(1), "reference")});
    const OpenModel algo({Entry(1, Constant(5), "own"), Entry(3, Ref(2))});
    CompositeModel model(&common, &algo, {});
    // Function 3 leads to common function 2, which leads to function 1. That last step starts at
    // the algorithm again and finds 5, not the common 2.
    EXPECT_EQ(model.GetConstantFunctionValue(3), 5);
    EXPECT_EQ(model.GetFunctionComment(1) + model.GetFunctionComment(2) + model.GetFunctionComment(9),
              "ownreference");
    // Without the algorithm, the same reference of function 2 ends at the common value 2.
    model.SetModels(&common, nullptr);
    EXPECT_FALSE(model.HasFunction(3));
    EXPECT_EQ(model.GetConstantFunctionValue(2), 2);
}

TEST(CompositeModel, FailuresAreLoggedWithTheirCause)
{
    const Bytes range =
        Frame(List({ParamId(1, 1) + List({Between(0, 1)})}) + U32(0) + U32(0) + Between(0, 1));
    // Function 1 has a single case and no fallback, function 2 has no description, function 3
    // needs the image, and function 5 reaches that same lack through a reference. Function 4 is
    // absent.
    const OpenModel algo({Entry(1, Description(304, List({Frame(range + Constant(1))}) + U32(0))),
                          Entry(2, U32(0)), Entry(3, Description(302, U32(1))), Entry(5, Ref(3))});
    const CompositeModel model(nullptr, &algo, {});
    const VykTest::LogCapture log;
    for (const auto& [id, status] : {std::pair(1, 3), {2, 3}, {3, 0}, {4, 3}, {5, 0}})
        EXPECT_EQ(StatusOf(model, id), status) << id;
    // Asking for the function itself gives 3 and the INFO line, whereas asking for its constant
    // value gave 0 and logged nothing. The delete matters only if creation succeeds against
    // expectation.
    EXPECT_EQ(ErrorOf<FunctionEvaluationException>([&] { delete model.CreateFunction(3); }), 3);
    const std::string start = " CompositeModel::CreateFunction: ";
    EXPECT_THAT(
        log.Lines(),
        testing::ElementsAre("ERROR" + start + "Cannot create function for id=1: Range exception caught: ",
                             "ERROR" + start + "Cannot create function for id=2: CREATION_FAILED",
                             "ERROR" + start + "Function \"4\" was not found in common and algo models.",
                             "INFO" + start + "The image lacks a value that function 3 needs."));
}

TEST(CompositeModel, OnlyTheMemberConversionKnowsTheImage)
{
    const std::unique_ptr<Model> common(CreateDefaultModel());
    // 7.9 is cut to 7, which is 3 quarter turns plus 4 for the first flip: {3, 1, 0}.
    const OpenModel algo(
        {Entry(2103, Constant(0.5f)), Entry(2104, Constant(7.9f)), Entry(-81072000, Constant(99.9f))});
    const CompositeModel model(common.get(), &algo, {1, 1, 1});
    EXPECT_FALSE(model.HasFunction(-1001));
    // The width 0 is replaced by 99, cut from 99.9. The turns 3 and 1 make a full circle, the
    // first flips cancel out and the second remains, hence {0, 0, 1}.
    EXPECT_EQ(model.GetConversionPixelUniteCapteur(0, 640), Conversion(99, 640, -1, 1, -1, 0.5f, {0, 0, 1}));
    EXPECT_EQ(GetConversionPixelUniteCapteur(&model, 0, 640, false),
              Conversion(0, 640, -1, 1, -1, 0.5f, {3, 1, 0}));
    // With true, the stored orientation is left out.
    EXPECT_EQ(GetConversionPixelUniteCapteur(&model, 8, 640, true), Conversion(8, 640, -1, 1, -1, 0.5f, {}));
}

TEST(SensorUnits, EveryOrientationConvertsBothWays)
{
    // Where the pixel (100, 125) lands after each number of quarter turns. A flip changes the sign.
    constexpr float kLands[4][2] = {{-0.8f, -0.25f}, {-0.5f, 0.4f}, {0.8f, 0.25f}, {0.5f, -0.4f}};
    // Four turns times two flips make 16 combinations: the low two bits count the turns, 4 flips x
    // and 8 flips y. Without a turn, x is -1 + 2 · 100 / 1000 = -0.8 and y is -0.5 + 125 / 500 =
    // -0.25.
    for (int flags = 0; flags < 16; ++flags)
    {
        SCOPED_TRACE(flags);
        const Conversion conversion(
            1000, 500, -1, 1, -0.5f, 0.5f,
            Conversion::ConvertImageOrientation(Conversion::RotationFlipFlags(flags)));
        float x = 100, y = 125;
        // Input and output are the same variables, so neither result may be computed from the
        // other one already written.
        conversion.GetCapteurXY(x, y, x, y);
        EXPECT_NEAR(x, kLands[flags & 3][0] * (flags & 4 ? -1 : 1), 1e-6);
        EXPECT_NEAR(y, kLands[flags & 3][1] * (flags & 8 ? -1 : 1), 1e-6);
        conversion.GetPixelXY(x, y, x, y);
        EXPECT_NEAR(x, 100, 1e-3);
        EXPECT_NEAR(y, 125, 1e-3);
    }
}

TEST(SensorUnits, TheStepFollowsSizeAndTurn)
{
    // After one turn the sensor width of 2 spreads over the 500 pixel rows, 2 / 500 = 0.004, and
    // the height of 1 runs backwards over the 1000 columns, -1 / 1000 = -0.001.
    Conversion conversion(1000, 500, -1, 1, -0.5f, 0.5f, {1});
    EXPECT_NEAR(conversion.GetUnitesCapteurParPixelX(), 0.004, 1e-6);
    EXPECT_NEAR(conversion.GetUnitesCapteurParPixelY(), -0.001, 1e-6);
    conversion.SetPixelMinMax(2000, 1000);
    EXPECT_EQ(conversion, Conversion(2000, 1000, -1, 1, -0.5f, 0.5f, {1}));
    EXPECT_NE(conversion, Conversion(2000, 1000, -1, 1, -0.5f, 0.5f, {3}));
    EXPECT_EQ(Conversion().GetCapteurY(0, 1), 0.75f);
}
