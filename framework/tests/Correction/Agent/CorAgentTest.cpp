/*
 * Runs a CorAgent with a store of made-up records on a black image, and reads from one pixel which
 * algorithms ran and in which order. MakeAlgo() builds a DigitAlgo for each id in `plans`, whose
 * Does value picks where it writes or how it fails. A test fills the store and the plans through
 * Add(), hands the store over with SetProfile() and then calls Correct(), or the single steps such
 * as Init(), Prepare() and Execute(). Plans, live count and hooks are global, so the fixture's
 * destructor clears or checks them. The last tests use RunCorAlgo() instead.
 */
#include <Vyk/Correction/Agent/CorAgent.h>
#include <Vyk/Correction/Agent/RunCorAlgo.h>
#include <Vyk/Correction/CorrectionHooks.h>

#include "Support/ConstantStore.h"
#include "Support/LogCapture.h"
#include "Support/TestImage.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using Vyk::Rect;

namespace
{

// Each value is one bit, so wishes can be joined with `|`. The chain test shifts: kVignetting << 1
// is kContrast and << 2 is kBlur.
constexpr unsigned int kDistortion = 1, kAberration = 2, kVignetting = 4, kContrast = 8, kBlur = 16;
// Ids of constants in the store. Records carry kActive and kAfterFailure, the common part carries
// kApplies and kSensorMinX, and kOutputSpace occurs in both.
constexpr int kApplies = -1001, kActive = 2000, kSensorMinX = 2100, kAfterFailure = 2200,
              kOutputSpace = -3003;
constexpr int kSize = 40;
constexpr VYKPropertyID kIso{0, 34665, 34855};

// The first four values choose whose memory the output lies in. The others make one step of
// DigitAlgo fail, decline or ask for the whole image.
enum class Does
{
    UseAllocator,
    UseOwnImage,
    UseForeignMemory,
    WorkInPlace,
    Nothing,
    FailAfterWriting,
    Throw,
    ForgetOutput,
    FailToPrepare,
    NeedWholeImage,
};

/// What the factory makes for each id, and how many of them live.
std::map<unsigned int, Does> plans;
// Counted by the constructor and destructor of DigitAlgo, so a test sees whether an algorithm was
// leaked or is already gone.
int liveAlgos = 0;

// Steps by the row size in bytes, which may be larger than the width.
std::uint8_t& At(VYKImage& image, int x, int y)
{
    return static_cast<std::uint8_t*>(image.GetChannelBufferAddress(0))[y * image.GetRowByteSize() + x];
}

/// Appends its id to each pixel as a decimal digit, so a pixel tells which algorithms ran, and in which
/// order.
class DigitAlgo : public CCorAlgoBase
{
public:
    DigitAlgo(unsigned int id, Does does) : id_(id), does_(does) { ++liveAlgos; }
    ~DigitAlgo() override { --liveAlgos; }

    bool IsInPlace() const override { return does_ == Does::WorkInPlace; }
    bool IsROISupported() const override { return does_ != Does::NeedWholeImage; }
    // Answering false means there is nothing to correct: the algorithm is passed over but still
    // counts as a success.
    bool Estimate(VYKImage*, VYKImage*&, const Rect*) override { return does_ != Does::Nothing; }

    bool Prepare(CompositeModel& model, const VYKImageInfo* info) override
    {
        // Kept before the result is decided, so that tests can compare the units with the image
        // that was prepared.
        units = GetConversionPixelUniteCapteur();
        return CCorAlgoBase::Prepare(model, info) && does_ != Does::FailToPrepare;
    }

    bool ComputeInputROI(const Rect& output, Rect& input, const VYKImageInfo&, const VYKImageInfo&) override
    {
        // Two more pixels on each side; the numbers in the region test follow from this.
        input = output.GetInflatedRect(2);
        return true;
    }

    bool Correct(VYKImage* input, VYKImage*& output, const Rect* roi) override
    {
        // Copied by value so that it can be read after the run; nullopt means that no region was
        // given.
        region = roi ? std::optional(*roi) : std::nullopt;
        hadExif = GetExif()->HasTag(kIso);
        // An int does not derive from std::exception, so a handler for that type alone would miss
        // it.
        if (does_ == Does::Throw) throw 42;
        // Claims success with the output unset, which the agent must treat as a failure.
        if (does_ == Does::ForgetOutput) return true;
        output = Target(input);
        for (int y = 0; y < kSize; ++y)
            for (int x = 0; x < kSize; ++x)
            {
                // Reads another pixel than it writes, unless it may: writing into the input would show.
                const int from = IsInPlace() ? x : 0;
                // From black, algorithms 1, 2 and 3 give 1, 12 and 123. The cast keeps 8 bits, so
                // a chain's number has to stay below 256.
                At(*output, x, y) = static_cast<std::uint8_t>(At(*input, from, y) * 10 + id_);
            }
        // The pixels are already written when this fails, so the agent has to go on from the
        // previous image and not from this output.
        return does_ != Does::FailAfterWriting;
    }

    CConversionPixelUniteCapteur units;
    std::optional<Rect> region;
    bool hadExif = false;

private:
    VYKImage* Target(VYKImage* input)
    {
        if (does_ == Does::WorkInPlace) return input;
        if (does_ == Does::UseForeignMemory)
        {
            // This memory belongs to the algorithm and goes with it, so an output that is to live
            // longer needs a copy of the pixels.
            memory_.resize(kSize * kSize);
            m_OutputImage = VYKImage(kSize, kSize, Vyk::kSampleType8u, Vyk::kSampleLayoutY, 0, kSize);
            m_OutputImage.SetChannelBufferAddress(memory_.data(), 0);
            return &m_OutputImage;
        }
        // Takes the agent's allocator away, so that AllocateOutputImage() has to manage without
        // one.
        if (does_ == Does::UseOwnImage) SetOutputImageAllocator(nullptr);
        VYKImage* output = nullptr;
        EXPECT_TRUE(AllocateOutputImage(input, output));
        return output;
    }

    bool Finish() override
    {
        // Spoils the foreign memory at the end of a run: an output that still pointed there would
        // read 238 and not its digits.
        std::ranges::fill(memory_, 0xEE);
        return CCorAlgoBase::Finish();
    }

    unsigned int id_;
    Does does_;
    std::vector<std::uint8_t> memory_;
};

// An id without a plan gives null, which stands for a record that no algorithm exists for.
CorAlgo* MakeAlgo(unsigned int id) { return plans.contains(id) ? new DigitAlgo(id, plans[id]) : nullptr; }

APIImagePtr BlackImage(std::uint16_t iso = 100)
{
    APIImagePtr image(new VYKImageBaseImpl(
        VykTest::Image8u(Vyk::kSampleType8u, Vyk::kSampleLayoutY, kSize, kSize, {0}), true));
    image->SetProperty({kIso, kPropertyTypeShort, sizeof(iso), &iso, false});
    return image;
}

// The last pixel. An algorithm that is not in place fills each row from column 0, so this value
// stems from (0, kSize - 1), the pixel that tests change to alter the result.
int PixelOf(VYKImageBase& image) { return At(*image.GetVYKImagePointer(), kSize - 1, kSize - 1); }

class CorAgentTest : public testing::Test
{
protected:
    // Dropping the profile must delete the algorithms, injected ones included, so it has to come
    // before the count is checked.
    ~CorAgentTest() override
    {
        ResetNotifyHook();
        ResetStopQueryHook();
        agent.SetProfile(nullptr);
        plans.clear();
        EXPECT_EQ(liveAlgos, 0);
    }

    // The plan is read when the factory is called, so it takes effect with the next SetProfile()
    // or injection. The returned record can still be changed before that.
    CalData& Add(unsigned int id, unsigned int defectType, Does does = Does::UseAllocator,
                 const std::map<int, float>& constants = {})
    {
        plans[id] = does;
        return store.AddRecord(defectType, id, constants);
    }

    VYKStatus Correct(const CorUserPref* wishes = nullptr, const Rect* region = nullptr,
                      Rect* needed = nullptr)
    {
        // Cleared first, so that a run which sets no output is not mistaken for the previous one.
        output = nullptr;
        return Own(agent.Correct(image.get(), wishes, &output, &corrected, space, region, needed));
    }

    VYKStatus Execute()
    {
        output = nullptr;
        return Own(agent.Execute(image.get(), &output, nullptr, &corrected, space));
    }

    // The agent may return the input itself, which `image` already owns; taking it over here too
    // would delete it twice. The reset also frees the previous result, so a test that needs it
    // must move it out of `made` first.
    VYKStatus Own(VYKStatus status)
    {
        made.reset(output == image.get() ? nullptr : output);
        return status;
    }

    // The 0 asks for the first algorithm with this id. It must be in the chain, as the pointer is
    // not checked.
    DigitAlgo& Algo(unsigned int id) { return dynamic_cast<DigitAlgo&>(*agent.FindAlgo(id, 0)); }

    VykTest::LogCapture log;
    // Declared before the agent and thus destroyed after it, because the agent is given its
    // address.
    VykTest::ConstantStore store;
    CorAgent agent{MakeAlgo, false};
    APIImagePtr image = BlackImage();
    VYKImageBase* output = nullptr;
    APIImagePtr made;
    CorUserPref corrected;
    VYKColorSpace space{};
};

struct ChainCase
{
    const char* name;
    std::vector<Does> algos;
    // Goes into each record as kAfterFailure: whether the algorithm may still run once another has
    // failed.
    bool runsAfterFailure;
    VYKStatus status;
    int pixel;
    // Joined defect types of the algorithms that did not fail: 28 is 4 + 8 + 16, and 20 lacks the
    // 8 of the second one.
    unsigned int corrected;
};

class CorAgentChainTest : public CorAgentTest, public testing::WithParamInterface<ChainCase>
{
};

TEST_P(CorAgentChainTest, GivesWhatTheAlgorithmsThatSucceededMade)
{
    const ChainCase& test = GetParam();
    unsigned int id = 0;
    for (const Does does : test.algos)
    {
        Add(id + 1, kVignetting << id, does, {{kAfterFailure, test.runsAfterFailure}});
        ++id;
    }
    ASSERT_TRUE(agent.SetProfile(&store));
    EXPECT_EQ(Correct(), test.status);
    EXPECT_EQ(corrected.GetDefectTypesToCorrect(), test.corrected);
    // The allocator is lent for the run and must be taken back afterwards.
    EXPECT_EQ(Algo(1).GetOutputImageAllocator(), nullptr);

    // Deletes the algorithms before the output is read, so pixels that still lay in their memory
    // would be noticed.
    agent.SetProfile(nullptr);
    ASSERT_NE(output, nullptr);
    EXPECT_EQ(PixelOf(*output), test.pixel);
    VYKImageProperty iso;
    EXPECT_TRUE(output->GetProperty(kIso, iso));

    // The output may be the input just when each algorithm works in place. Otherwise, even with
    // nothing to do, it must be a separate image and the input must stay black.
    const bool isInPlace = std::ranges::count(test.algos, Does::WorkInPlace) == std::ssize(test.algos);
    EXPECT_EQ(output == image.get(), isInPlace);
    EXPECT_EQ(ShareSameBuffers(*output->GetVYKImagePointer(), *image->GetVYKImagePointer()), isInPlace);
    EXPECT_EQ(PixelOf(*image), isInPlace ? test.pixel : 0);
    // Shows whether the metadata is shared: the input may lose the tag only if it is the same
    // image.
    output->GetVYKImagePointer()->GetExif().RemoveTag(kIso);
    EXPECT_EQ(image->GetProperty(kIso, iso), !isInPlace);
}

using enum Does;
// In FailureAfterAllocation, algorithm 1 gives 1, algorithm 2 writes 12 but fails, and algorithm 3
// continues from 1 to 13. In FailedPreparation, algorithm 3 may not follow a failure, yet
// algorithm 1, which comes before it, still runs.
INSTANTIATE_TEST_SUITE_P(
    , CorAgentChainTest,
    testing::ValuesIn(std::vector<ChainCase>{
        {"Allocator", {UseAllocator, UseAllocator, UseAllocator}, true, kCorrectionDone, 123, 28},
        {"OwnImage", {UseAllocator, UseOwnImage}, true, kCorrectionDone, 12, 12},
        {"InPlace", {WorkInPlace, WorkInPlace}, true, kCorrectionDone, 12, 12},
        {"InPlaceBehindOthers", {UseAllocator, WorkInPlace, UseAllocator}, true, kCorrectionDone, 123, 28},
        {"NothingToDoInBetween", {UseAllocator, Nothing, UseAllocator}, true, kCorrectionDone, 13, 28},
        {"NothingToDo", {Nothing}, true, kCorrectionDone, 0, 4},
        {"FailureAfterAllocation",
         {UseAllocator, FailAfterWriting, UseAllocator},
         true,
         kCorrectionDoneInPart,
         13,
         20},
        {"FailureEndsTheChain", {FailAfterWriting, UseAllocator}, false, kCorrectionFailed, 0, 0},
        {"Exception", {Throw, UseAllocator}, true, kCorrectionDoneInPart, 2, 8},
        {"NoOutput", {ForgetOutput, UseAllocator}, true, kCorrectionDoneInPart, 2, 8},
        {"FailedPreparation",
         {UseAllocator, FailToPrepare, UseAllocator},
         false,
         kCorrectionDoneInPart,
         1,
         4},
    }),
    [](const auto& test) { return test.param.name; });

TEST_F(CorAgentTest, AnOutputFromTheAllocatorOutlivesLaterRunsAndHasItsOwnProperties)
{
    Add(1, kVignetting);
    Add(2, kBlur);
    agent.SetProfile(&store);
    ASSERT_EQ(Correct(), kCorrectionDone);
    // The input of the second algorithm is an intermediate image, which must offer the Exif data
    // as well.
    EXPECT_TRUE(Algo(2).hadExif);
    const APIImagePtr first = std::move(made);
    // The last row now starts from 1, so the second run gives 112. The first output has to keep
    // its 12, which it would lose if both runs wrote to the same buffer.
    At(*image->GetVYKImagePointer(), 0, kSize - 1) = 1;
    ASSERT_EQ(Execute(), kCorrectionDone);
    EXPECT_EQ(PixelOf(*output), 112);
    EXPECT_EQ(PixelOf(*first), 12);
    first->GetVYKImagePointer()->GetExif().RemoveTag(kIso);
    EXPECT_TRUE(image->GetVYKImagePointer()->GetExif().HasTag(kIso));
}

TEST_F(CorAgentTest, CorrectsWhatIsAskedForAndActive)
{
    Add(1, kAberration);
    // NaN counts as active, just like a missing constant; 0 switches the algorithm off.
    Add(2, kVignetting, UseAllocator, {{kActive, std::nanf("")}});
    Add(3, kBlur, UseAllocator, {{kActive, 0}});
    // No plan exists for id 4, so this record stays without an algorithm.
    store.AddRecord(kContrast, 4);
    // Asking for kDistortion alone runs the algorithm recorded for kAberration but is met in part.
    // A pixel of -1 stands for no output at all.
    const struct
    {
        unsigned int wishes;
        VYKStatus status;
        int pixel;
    } cases[] = {
        {kDistortion | kAberration, kCorrectionDone, 1},
        {kAberration | kVignetting, kCorrectionDone, 12},
        {kDistortion, kCorrectionDoneInPart, 1},
        {kVignetting | kBlur, kCorrectionDoneInPart, 2},
        {CorUserPref::GetAllDefectTypes(), kCorrectionDone, 12},
        {kBlur | kContrast, kCorrectionNothingToDo, -1},
    };
    agent.SetProfile(&store);
    for (const auto& test : cases)
    {
        const CorUserPref wishes(test.wishes);
        EXPECT_EQ(Correct(&wishes), test.status) << test.wishes;
        EXPECT_EQ(output ? PixelOf(*output) : -1, test.pixel) << test.wishes;
    }
    for (const char* line :
         {"INFO CafAlgoCount = 4", "INFO CafAlgoSeq = DC,V,B,T", "INFO AlgoD.CafActivation = yes",
          "INFO AlgoB.CafActivation = no", "INFO AlgoV.ExecutionStatus=succeeded"})
        EXPECT_THAT(log.Lines(), testing::Contains(line));
    // The kAberration record appears as the two letters DC, as in the logged sequence.
    EXPECT_EQ(GetDefectsSeq(&store, 0x200 | kBlur | kAberration), "JDCB");
}

TEST_F(CorAgentTest, NeedsAStoreAndAnImage)
{
    VYKImageType type{};
    EXPECT_EQ(Correct(), kCorrectionNoStore);
    EXPECT_EQ(agent.GetInputImageInfo(type, space), kCorrectionNoStore);
    // A null store is accepted and differs from having set none: Correct() then finds nothing to
    // do and no longer reports a missing store. The steps called singly below still fail.
    ASSERT_TRUE(agent.SetProfile(nullptr));
    EXPECT_EQ(agent.Prepare(image.get(), nullptr, nullptr, nullptr), kCorrectionError);
    EXPECT_EQ(agent.Update(image.get(), nullptr), kCorrectionError);
    EXPECT_EQ(agent.Init(nullptr, nullptr), kCorrectionError);
    EXPECT_EQ(agent.Execute(nullptr, &output, nullptr, &corrected, space), kCorrectionError);
    EXPECT_EQ(Correct(), kCorrectionNothingToDo);
}

TEST_F(CorAgentTest, AnImageThatTheStoreIsNotForComesBackUnchanged)
{
    store.SetCommon(kApplies, 2);
    Add(1, kVignetting, WorkInPlace);
    agent.SetProfile(&store);
    EXPECT_EQ(Correct(), kCorrectionNotApplicable);
    // With nothing but in-place algorithms the input itself comes back. Once one that is not in
    // place joins, the result is a separate image with the same pixels.
    EXPECT_EQ(output, image.get());

    Add(2, kBlur);
    agent.SetProfile(&store);
    EXPECT_EQ(Correct(), kCorrectionNotApplicable);
    ASSERT_TRUE(made);
    EXPECT_EQ(PixelOf(*made), 0);
}

TEST_F(CorAgentTest, ADamagedRecordLeavesNoChainButOneWithoutDataRuns)
{
    Add(1, kVignetting);
    CalData& record = Add(2, kBlur);
    // Four zero bytes pass as a record without data, so the algorithm runs as usual.
    record.SetAlgoDataBytes(MemoryDataObject(std::string(4, '\0')));
    ASSERT_TRUE(agent.SetProfile(&store));
    EXPECT_EQ(Correct(), kCorrectionDone);
    EXPECT_EQ(PixelOf(*output), 12);

    // The length must be given, because the literal contains zero bytes at which the string would
    // otherwise end.
    record.SetAlgoDataBytes(MemoryDataObject(std::string("\x0a\0\0\0\x02", 5)));
    // A refused store also removes the chain of the earlier one, so the agent is left as if it had
    // none.
    EXPECT_FALSE(agent.SetProfile(&store));
    EXPECT_EQ(liveAlgos, 0);
    EXPECT_EQ(Correct(), kCorrectionNoStore);
}

TEST_F(CorAgentTest, UpdateReadsTheImageThatItIsGiven)
{
    // The value is looked up in the image's Exif data under 34855, the tag that BlackImage() sets:
    // 100 at first, then 800 and 50.
    store.SetCommon(kSensorMinX, "EXIF", "34855");
    // Follows the wishes: bit 4 is kBlur (1 << 4 = 16), so the constant is 0 under `fewer` and 1
    // under `more`.
    store.SetCommon(5000, "User", "4");
    Add(1, kVignetting);
    agent.SetProfile(&store);
    const CorUserPref fewer(kVignetting), more(kVignetting | kBlur);
    ASSERT_EQ(Correct(&fewer), kCorrectionDone);
    EXPECT_EQ(Algo(1).units.GetCapteurMinX(), 100);
    EXPECT_EQ(Algo(1).units.GetPixelMaxX(), kSize);
    EXPECT_TRUE(log.Contains(R"(ParamsNaming.Param1={ 1, 100 , "EXIF", "34855", "a comment" })"));

    image = BlackImage(800);
    ASSERT_EQ(agent.Update(image.get(), &fewer), kCorrectionDone);
    EXPECT_EQ(Algo(1).units.GetCapteurMinX(), 800);
    EXPECT_EQ(Algo(1).GetCompositeModel().GetConstantFunctionValue(5000), 0);
    ASSERT_EQ(agent.Update(image.get(), &more), kCorrectionDone);
    EXPECT_EQ(Algo(1).GetCompositeModel().GetConstantFunctionValue(5000), 1);

    // Without a preparation too, the models must not be left with the evaluator that Init replaces.
    image = BlackImage(50);
    ASSERT_EQ(agent.Init(image.get(), nullptr), kCorrectionDone);
    EXPECT_EQ(Algo(1).GetCompositeModel().GetConstantFunctionValue(kSensorMinX), 50);

    // Without the tag the constant cannot be evaluated. Update() throws, and the Execute() after
    // it must not run the algorithms with stale values.
    image->GetVYKImagePointer()->GetExif().RemoveTag(kIso);
    EXPECT_THROW(agent.Update(image.get(), nullptr), FunctionEvaluationException);
    EXPECT_EQ(Execute(), kCorrectionNothingToDo);
}

TEST_F(CorAgentTest, RegionsGrowBackwardsAndDoNotSurvive)
{
    Add(1, kVignetting);
    Add(2, kBlur);
    agent.SetProfile(&store);
    const CorUserPref wishes(kVignetting | kBlur), none;
    const Rect region(10, 10, 20, 20), overhanging(30, 30, 20, 20);
    Rect needed;
    ASSERT_EQ(Correct(&wishes, &region, &needed), kCorrectionDone);
    // Regions are worked out from the last algorithm to the first: 10 to 30 is asked for,
    // algorithm 1 must deliver 8 to 32, and for that needs 6 to 34.
    EXPECT_EQ(needed, Rect(6, 6, 28, 28));
    EXPECT_EQ(Algo(1).region, Rect(8, 8, 24, 24));
    EXPECT_EQ(Algo(2).region, region);

    ASSERT_EQ(Correct(&wishes, &overhanging, &needed), kCorrectionDone);
    // The region is first cut to the image, 30 to 40, and then grows only towards the inside: 28
    // to 40, then 26 to 40.
    EXPECT_EQ(needed, Rect(26, 26, 14, 14));
    EXPECT_EQ(Algo(1).region, Rect(28, 28, 12, 12));
    EXPECT_EQ(Algo(2).region, Rect(30, 30, 10, 10));

    ASSERT_EQ(Correct(&wishes), kCorrectionDone);
    EXPECT_EQ(Algo(2).region, std::nullopt);

    ASSERT_TRUE(agent.PrepareROI(image.get(), nullptr, &region, needed));
    // Preparing without a region must replace the region prepared just before, or Execute() would
    // still use it.
    ASSERT_TRUE(agent.PrepareROI(image.get(), nullptr, nullptr, needed));
    EXPECT_EQ(needed, Rect(0, 0, kSize, kSize));
    ASSERT_EQ(Execute(), kCorrectionDone);
    EXPECT_EQ(Algo(2).region, std::nullopt);

    // With no correction wished, nothing grows the region; it is merely cut to the image.
    EXPECT_TRUE(agent.PrepareROI(image.get(), &none, &overhanging, needed));
    EXPECT_EQ(needed, Rect(30, 30, 10, 10));

    // One algorithm without region support makes the whole request fail, and the needed area
    // becomes the full image.
    plans[1] = NeedWholeImage;
    agent.SetProfile(&store);
    EXPECT_EQ(Correct(&wishes, &region, &needed), kCorrectionError);
    EXPECT_FALSE(agent.PrepareROI(image.get(), &wishes, &region, needed));
    EXPECT_EQ(needed, Rect(0, 0, kSize, kSize));
}

TEST_F(CorAgentTest, AllTilesUseTheMemoryOfThoseThatAreGone)
{
    Add(1, kVignetting);
    agent.SetProfile(&store);
    const CorUserPref wishes(kVignetting);
    const auto correct = [&](int row, int value) {
        const Rect tile(0, row, kSize, 8);
        // Each tile starts from another value, so the results 11 and 31 tell the tiles apart.
        At(*image->GetVYKImagePointer(), 0, kSize - 1) = static_cast<std::uint8_t>(value);
        EXPECT_EQ(Correct(&wishes, &tile), kCorrectionDone);
        // Moved out of `made`, since the next run would free the tile there.
        return std::move(made);
    };
    // The first pixel lies at the start of a cache line.
    const auto placeOf = [](const APIImagePtr& tile, int row) {
        // Divided by 64 to compare cache lines, so the exact offset within a line does not matter.
        return reinterpret_cast<std::uintptr_t>(&At(*tile->GetVYKImagePointer(), 0, row)) / 64;
    };
    const APIImagePtr first = correct(0, 1);
    APIImagePtr second = correct(0, 2);
    const std::uintptr_t released = placeOf(second, 0);
    // Its memory is free from here on, while `first` still holds its own. The next tile must take
    // up the former and leave the latter alone, although it lies at another row.
    second.reset();
    const APIImagePtr third = correct(32, 3);
    EXPECT_EQ(placeOf(third, 32), released);
    EXPECT_EQ(PixelOf(*first), 11);

    agent.SetProfile(nullptr);
    EXPECT_EQ(PixelOf(*third), 31);
}

TEST_F(CorAgentTest, InjectedAlgorithmsTakeTheirPlaces)
{
    Add(2, kVignetting, WorkInPlace);
    // These ids have plans but no records, so they enter the chain by injection alone.
    plans[1] = plans[3] = UseAllocator;
    // Each case starts from the chain 2, 3. Placing 1 in front gives 123, between them 213 and
    // behind them 231. An unknown reference or type injects nothing and leaves 23.
    const struct
    {
        CorAgent::InjectionType type;
        unsigned int reference;
        int pixel;
    } cases[] = {{CorAgent::kAtBegin, 0, 123}, {CorAgent::kBefore, 3, 213},
                 {CorAgent::kAfter, 2, 213},   {CorAgent::kAtEnd, 0, 231},
                 {CorAgent::kAfter, 9, 23},    {CorAgent::InjectionType{4}, 2, 23}};
    agent.SetProfile(&store);
    // Init() has not run for this profile yet, so the injection is refused.
    EXPECT_EQ(agent.InjectAlgoAtEnd(3, kBlur), nullptr);
    for (const auto& test : cases)
    {
        image = BlackImage();
        // Setting the profile again also removes what the previous case injected; Correct() below
        // keeps it.
        agent.SetProfile(&store);
        agent.Init(image.get(), nullptr);
        ASSERT_NE(agent.InjectAlgoAfter(3, kBlur, 2), nullptr);
        CorAlgo* const injected = agent.InjectAlgo(test.type, 1, kContrast, test.reference);
        EXPECT_EQ(injected, agent.FindAlgo(1, 0));
        // A refused injection must not leave an algorithm behind.
        EXPECT_EQ(liveAlgos, injected ? 3 : 2);
        EXPECT_EQ(Correct(), kCorrectionDone);
        EXPECT_EQ(PixelOf(*output), test.pixel);
    }
    CorAlgo* const second = agent.InjectAlgoAtEnd(3, kBlur);
    // The second argument counts algorithms with the same id, from 0.
    EXPECT_EQ(agent.FindAlgo(3, 1), second);
    EXPECT_EQ(agent.FindAlgo(3, 2), nullptr);
    EXPECT_TRUE(agent.IsInPlace(kVignetting));
    EXPECT_FALSE(agent.IsInPlace(kBlur));
}

TEST_F(CorAgentTest, AnEarlierFailureLeavesOnlyTheAlgorithmsThatAllowIt)
{
    Add(1, kVignetting, UseAllocator, {{kAfterFailure, 0}});
    Add(2, kBlur);
    agent.SetProfile(&store);
    // Acts like a failure before the chain: algorithm 1 forbids running after one, while algorithm
    // 2 has no such constant and runs.
    agent.SetPreCorrectionFailureFlag(true);
    EXPECT_EQ(Correct(), kCorrectionDoneInPart);
    EXPECT_EQ(PixelOf(*output), 2);
}

TEST_F(CorAgentTest, AFailureDoesNotCountOnceItsCorrectionIsSwitchedOff)
{
    Add(1, kAberration, FailToPrepare);
    Add(2, kBlur, UseAllocator, {{kAfterFailure, 0}});
    agent.SetProfile(&store);
    const CorUserPref fewer(kBlur);
    // Algorithm 1 fails to prepare, which also bars algorithm 2. Without kAberration in the wishes
    // that failure must not count, and it must return once the wishes are dropped.
    EXPECT_EQ(Correct(), kCorrectionNothingToDo);
    EXPECT_EQ(Correct(&fewer), kCorrectionDone);
    EXPECT_EQ(Correct(), kCorrectionNothingToDo);
}

TEST_F(CorAgentTest, TheColorSpaceIsThatOfTheLastAlgorithmThatNamesOne)
{
    store.SetCommon(-3000, 2.9f);
    store.SetCommon(-3001, 3);
    store.SetCommon(kOutputSpace, 0);
    Add(1, kVignetting);
    agent.SetProfile(&store);
    VYKImageType type{};
    EXPECT_EQ(agent.GetInputImageInfo(type, space), kCorrectionDone);
    EXPECT_EQ(type, kImageType16Bits);
    // Cleared, so that the 3 has to come from Correct(). The common kOutputSpace is 0 and names no
    // space, so that of the input stands.
    space = {};
    Correct();
    EXPECT_EQ(space, 3);

    // Now the space depends on Exif data. GetInputImageInfo() has no image to read it from and
    // must fail in the second round too, after Correct() has seen one.
    store.SetCommon(-3001, "EXIF", "1");
    agent.SetProfile(&store);
    for (int run = 0; run < 2; ++run)
    {
        EXPECT_EQ(agent.GetInputImageInfo(type, space), kCorrectionError);
        EXPECT_EQ(Correct(), kCorrectionDone);
        EXPECT_EQ(space, 1);
    }

    Add(2, kContrast, UseAllocator, {{kOutputSpace, 4}});
    // Names a space as well, but fails, so the 4 of the algorithm before it stays.
    Add(3, kBlur, FailAfterWriting, {{kOutputSpace, 5}});
    agent.SetProfile(&store);
    Correct();
    EXPECT_EQ(space, 4);
}

TEST_F(CorAgentTest, TellsEachStepAndStopsWhenAsked)
{
    Add(1, kVignetting);
    Add(2, kBlur);
    agent.SetProfile(&store);
    using Words = std::array<std::uint32_t, 7>;
    std::vector<Words> notes;
    // The notification is copied as seven 32-bit words; std::bit_cast compiles only if its size is
    // exactly that.
    SetNotifyHook(
        [](void* note, void* all) {
            static_cast<std::vector<Words>*>(all)->push_back(
                std::bit_cast<Words>(*static_cast<CorAgentNotification*>(note)));
        },
        &notes);
    agent.Init(image.get(), nullptr);
    agent.Prepare(image.get(), nullptr, nullptr, nullptr);
    // Keeps the notes about the first algorithm and drops those about the second.
    notes.resize(4);
    // The fourth word is the defect type, 4 for kVignetting and 16 for kBlur. Words left out are
    // 0.
    EXPECT_THAT(notes, ElementsAre(Words{1, 0x10000001, 1, 4}, Words{1, 0x10000004, 1, 4},
                                   Words{1, 0x10000008, 1, 4}, Words{1, 0x10000002, 3, 4, 1}));

    notes.clear();
    // Stops before kBlur, so the result of the first algorithm has to come out as the output.
    SetStopQueryHook([](void* type, void*) { return *static_cast<unsigned int*>(type) == kBlur; }, nullptr);
    EXPECT_EQ(Execute(), kCorrectionStopped);
    EXPECT_EQ(PixelOf(*output), 1);
    EXPECT_THAT(notes, ElementsAre(Words{2, 0x10000001, 1, 4}, Words{2, 0x10000002, 3, 4, 1},
                                   Words{2, 0x10000004, 1, 4}, Words{2, 0x10000008, 9, 4, 0, 0, 1},
                                   Words{2, 0x10000001, 1, 16}, Words{0, 4, 1, 16}));
    EXPECT_EQ(Correct(), kCorrectionStopped);

    // `throw 1, true` is a comma expression of type bool, which lets the throw stand behind `&&`;
    // it is reached for kBlur alone.
    SetStopQueryHook(
        [](void* type, void*) { return *static_cast<unsigned int*>(type) == kBlur && (throw 1, true); },
        nullptr);
    EXPECT_EQ(Execute(), kCorrectionError);
    EXPECT_EQ(notes.back(), (Words{2, 0x10000010}));
    // The allocator must be taken back even when an exception ends the run.
    EXPECT_EQ(Algo(1).GetOutputImageAllocator(), nullptr);
}

TEST_F(CorAgentTest, ASingleAlgorithmEndsWithItsRunButItsPixelsStay)
{
    // WorkInPlace comes last because it changes the input, from which the other runs must start
    // black.
    const std::vector<Does> ways = {UseAllocator, UseOwnImage, UseForeignMemory, WorkInPlace};
    for (unsigned int index = 0; index < ways.size(); ++index)
    {
        Add(index + 1, kBlur, ways[index]);
        // The index picks among the records for kBlur, one of which is added in each round.
        RunCorAlgo(index, store, kBlur, false, image.get(), &output, space, MakeAlgo);
        Own(kCorrectionDone);
        // The algorithm is deleted when the call returns, yet the output must be readable, even
        // where the pixels lay in its own memory.
        EXPECT_EQ(liveAlgos, 0);
        EXPECT_EQ(PixelOf(*output), index + 1);
    }
    EXPECT_EQ(output, image.get());
}

TEST_F(CorAgentTest, ASingleAlgorithmTellsWhyItDidNotRun)
{
    store.AddRecord(kBlur, 1);
    Add(2, kBlur, UseAllocator, {{kActive, 0}});
    Add(3, kBlur, FailToPrepare);
    Add(4, kBlur, FailAfterWriting);
    std::vector<int> codes;
    for (unsigned int index = 0; index < 5; ++index)
        try
        {
            RunCorAlgo(index, store, kBlur, false, image.get(), &output, space, MakeAlgo);
        }
        catch (const RunAlgoException& failure)
        {
            codes.push_back(failure.GetError());
        }
    // In order: no algorithm for the id, switched off, failed to prepare, failed to correct. Index
    // 4 is past the four records and gives the first code again.
    EXPECT_THAT(codes, ElementsAre(1, 2, 3, 4, 1));
    EXPECT_EQ(output, nullptr);
}

}  // namespace
