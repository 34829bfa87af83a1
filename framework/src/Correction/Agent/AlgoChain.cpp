/*
 * Creates, prepares and runs a chain of correction algorithms on an image. PrepareAlgoChain
 * decides the states of the entries; RunAlgoChain later takes the entries chosen by its caller and
 * hands the image of one to the next through a ChainRun, which lives for a single run. A failure
 * travels down the chain as a flag, after which just those algorithms go on whose model says that
 * they run after a failure. Hooks tell the host about the progress and let it stop either phase
 * before an algorithm begins.
 */
#include "Correction/Agent/AlgoChain.h"

#include <Vyk/Correction/Agent/OutputImageAllocator.h>
#include <Vyk/Correction/CorrectionHooks.h>
#include <Vyk/Correction/DefectTypes.h>

#include "Correction/EngineLog.h"
#include "Correction/ToInteger.h"
#include "Foundation/Errors/ExceptionBarrier.h"

#include <algorithm>

namespace
{

using Note = CorAgentNotification;

constexpr unsigned int kDistortion = 1;
constexpr unsigned int kDistortionAndAberration = 2;

// The functions of a model that the engine asks.
constexpr int kIsActive = 2000;
constexpr int kRunsAfterFailure = 2200;
constexpr int kOutputColorSpace = -3003;

/// Tells the hooks about one algorithm in one phase.
class Reporter
{
public:
    Reporter(Note::Phase phase, unsigned int defectType) : phase_(phase), defectType_(defectType) {}

    /// False when the host wants to stop.
    bool Reach() const
    {
        Notify(Note::kAlgoReached);
        // The hook gets the address of a copy, so it cannot change the type that later notices
        // carry.
        unsigned int record = defectType_;
        if (!CallStopQueryHook(&record)) return true;
        // The stop is sent under a phase of its own, not under the phase in which it was asked
        // for.
        Reporter(Note::kStopped, defectType_).Notify(Note::kStopRequested);
        return false;
    }

    void Notify(Note::Event event) const { Send({phase_, event, Note::kDefectType, defectType_}); }

    void NotifyState(CorAlgoState state) const
    {
        // The third field flags which of the fields after it are filled, so it must change
        // together with them.
        Send({phase_, Note::kStateDecided, Note::kDefectType | Note::kState, defectType_, state});
    }

    void NotifyOutcome(bool succeeded) const
    {
        Send({phase_, Note::kAlgoEnded, Note::kDefectType | Note::kSuccess, defectType_, {}, 0, succeeded});
    }

    // Taken by value, as the hook gets its address. That address is good just for the length of
    // the call.
    static void Send(Note note) { CallNotifyHook(&note); }

private:
    Note::Phase phase_;
    unsigned int defectType_;
};

/// Empty after an exception, which may be of any type: the host wrote the algorithms.
template <class Function>
auto Try(Function function) -> std::optional<decltype(function())>
{
    try
    {
        return function();
    }
    catch (...)
    {
        // An empty result stays apart from false or zero. PrepareAlgoForImage needs this to tell
        // an activation test that threw, which is Failed, from a plain no, which is Inactive.
        return std::nullopt;
    }
}

/// A model need not have these functions, so their absence must not log an error for every tile.
float ValueOrZero(const CorAlgo& algo, int functionId)
{
    const CompositeModel& model = algo.GetCompositeModel();
    if (!model.HasFunction(functionId)) return 0.0f;
    // A function that throws reads as zero too. For the callers that means: do not run after a
    // failure, and keep the colour space.
    return Try([&] { return model.GetConstantFunctionValue(functionId); }).value_or(0.0f);
}

bool RunsAfterFailure(const CorAlgo& algo) { return ValueOrZero(algo, kRunsAfterFailure) != 0.0f; }

/// One run of a chain over one image.
class ChainRun
{
public:
    // The chain, its entries, the evaluator and the input are borrowed and must outlive the run.
    // One algorithm that is not in place is enough to make isInPlace_ false for the whole chain.
    ChainRun(std::span<const AlgoEntry* const> chain, const GlobalParamEvaluator* evaluator,
             bool failedBefore, std::shared_ptr<Vyk::TileMemory> pool, VYKImageBase& input)
        : chain_(chain),
          evaluator_(evaluator),
          input_(input),
          current_(input.GetVYKImagePointer()),
          allocator_(std::move(pool)),
          isInPlace_(
              std::ranges::all_of(chain, [](const AlgoEntry* entry) { return entry->algo->IsInPlace(); })),
          failed_(failedBefore)
    {
    }
    // The algorithms hold the address of allocator_, so the destructor of a copy would detach them
    // while this run still needs it.
    ChainRun(const ChainRun&) = delete;
    ChainRun& operator=(const ChainRun&) = delete;
    ~ChainRun()
    {
        // The algorithms outlive the allocator, so their pointers to it are cleared on every way
        // out, also after an exception and also for those that did not run.
        for (const AlgoEntry* entry : chain_)
            entry->algo->SetOutputImageAllocator(nullptr);
    }

    VYKStatus Run(VYKImageBase*& output, CorUserPref& corrected, VYKColorSpace& colorSpace)
    {
        // all_of ends at the first false, which RunEntry returns just for a stop. A failed
        // algorithm returns true, so that later ones can still decide for themselves.
        const bool stopped = !std::ranges::all_of(
            chain_, [&](const AlgoEntry* entry) { return RunEntry(*entry, corrected, colorSpace); });
        // Made even after a stop or a failure: the caller then gets the last good image along with
        // the status.
        output = MakeOutput();
        if (!output) return kCorrectionNoOutput;
        // The order of the tests ranks the outcomes. A stop before the first algorithm gives
        // kCorrectionNothingToDo, and a failure outranks a stop. As failed_ starts with the
        // caller's flag, a chain in which all succeed can still end as kCorrectionDoneInPart.
        if (!anySucceeded_) return failed_ ? kCorrectionFailed : kCorrectionNothingToDo;
        if (failed_) return kCorrectionDoneInPart;
        return stopped ? kCorrectionStopped : kCorrectionDone;
    }

private:
    /// False when the host wants to stop.
    bool RunEntry(const AlgoEntry& entry, CorUserPref& corrected, VYKColorSpace& colorSpace)
    {
        CorAlgo& algo = *entry.algo;
        const unsigned int defectType = algo.GetCorrectedDefectType();
        const Reporter reporter(Note::kExecution, defectType);
        if (!reporter.Reach()) return false;
        algo.GetCompositeModel().SetGlobalParamEvaluator(evaluator_);
        const bool runs = !failed_ || RunsAfterFailure(algo);
        reporter.NotifyState(runs ? CorAlgoState::Active : CorAlgoState::Inactive);
        if (!runs) return true;

        reporter.Notify(Note::kAlgoBegins);
        // An exception and a false from Correct both end as null here.
        VYKImage* const result = Try([&] { return Apply(algo, entry.outputROI); }).value_or(nullptr);
        if (result) corrected.AddDefectTypesToCorrect(algo.GetCorrectedDefectType());
        (result ? anySucceeded_ : failed_) = true;
        LogEngine(VYKLog::INFO_LEVEL, "Algo%s.ExecutionStatus=%s",
                  CorUserPref(defectType).GetDefectTypesString().c_str(), result ? "succeeded" : "failed");
        reporter.NotifyOutcome(result != nullptr);
        if (!result) return true;

        // Must come before current_ moves on, because the properties are taken from the image that
        // was read.
        result->SetExifPointer(&current_->GetExif(), false);
        current_ = result;
        // Zero leaves the colour space of an earlier algorithm or of the caller. The last
        // algorithm that names one wins.
        if (const int space = ToInteger(ValueOrZero(algo, kOutputColorSpace)))
            colorSpace = static_cast<VYKColorSpace>(space);
        return true;
    }

    /// The image to go on with; null after a failure.
    VYKImage* Apply(CorAlgo& algo, const std::optional<Vyk::Rect>& region)
    {
        algo.SetExif(&current_->GetExif());
        algo.SetOutputImageAllocator(&allocator_);
        allocator_.SetImageBeingRead(current_);
        const Vyk::Rect* const roi = region ? &*region : nullptr;
        VYKImage* output = nullptr;
        // Without anything to correct the image is handed on as it is. It is not null, so RunEntry
        // counts this as a success.
        if (!algo.Estimate(current_, output, roi)) return current_;
        return algo.Correct(current_, output, roi) ? output : nullptr;
    }

    VYKImageBase* MakeOutput() const
    {
        // The caller gets its own image back here, not a new one.
        if (isInPlace_) return &input_;
        // No algorithm gave a new image, for example because each Estimate returned false. The
        // copy keeps output and input apart.
        if (current_ == input_.GetVYKImagePointer()) return input_.CopyImage();

        // The pixels are shared, so no frame is copied. The properties are still those of the input.
        APIImagePtr output(new VYKImageBaseImpl(*current_, false));
        const VYKExifLocal ownProperties;
        output->GetVYKImagePointer()->SetExifPointer(&ownProperties, true);
        // The smart pointer still owns the new image here, so a failed copy frees it and Run
        // reports kCorrectionNoOutput.
        return input_.CopyProperties(output.get()) ? output.release() : nullptr;
    }

    std::span<const AlgoEntry* const> chain_;
    const GlobalParamEvaluator* evaluator_;
    VYKImageBase& input_;
    // What the next algorithm reads: first the inner image of the input, then the latest result.
    VYKImage* current_;
    CorAlgoOutputImageAllocator allocator_;
    bool isInPlace_;
    // Never cleared during a run.
    bool failed_;
    bool anySucceeded_ = false;
};

}  // namespace

std::optional<AlgoEntry> AlgoEntry::Create(CorAlgoFactory factory, unsigned int algoId,
                                           unsigned int defectType, bool createEmbeddedData)
{
    AlgoEntry entry;
    entry.algo.reset(factory ? factory(algoId) : nullptr);
    if (!entry.algo) return std::nullopt;
    entry.algoId = algoId;
    entry.defectType = defectType;
    entry.algo->SetExif(nullptr);
    entry.algo->SetOutputImageAllocator(nullptr);
    entry.algo->SetDefectType(defectType);
    entry.algo->SetCreateEmbeddedCorrectionData(createEmbeddedData);
    return entry;
}

std::optional<AlgoEntry> AlgoEntry::Create(CorAlgoFactory factory, const CalData& record, const Model& common,
                                           bool createEmbeddedData)
{
    std::optional<AlgoEntry> entry =
        Create(factory, record.GetAlgoID(), record.GetDefectType(), createEmbeddedData);
    if (!entry) return entry;
    CalAlgoData& data = entry->algo->GetAlgoData();
    // Without algorithm data in the record, the algorithm works with the common model alone.
    const bool hasModel = record.ReadAlgoData(data);
    entry->algo->GetCompositeModel().SetModels(&common, hasModel ? &data.GetModel() : nullptr);
    return entry;
}

bool AlgoEntry::Matches(unsigned int defectTypes) const
{
    // An entry of type 2 widens to 3 and so matches a request for 1 or 2, while an entry of type 1
    // does not match a request for 2.
    return (WithImpliedDefectTypes(defectType) & defectTypes) != 0;
}

void AlgoEntry::FinishAndDelete::operator()(CorAlgo* algo) const
{
    // An exception must neither leave a deleter, which can run inside a destructor, nor keep the
    // delete from being reached.
    Vyk::CallAndLogExceptions("CorAlgo::Finish", [algo] { algo->Finish(); });
    delete algo;
}

unsigned int RequestedDefectTypes(const CorUserPref* preferences)
{
    return preferences ? preferences->GetDefectTypesToCorrect() : CorUserPref::GetAllDefectTypes();
}

unsigned int WithImpliedDefectTypes(unsigned int defectTypes)
{
    // The implication goes one way: 2 becomes 3, but 1 stays 1.
    return defectTypes & kDistortionAndAberration ? defectTypes | kDistortion : defectTypes;
}

CorAlgoState PrepareAlgoForImage(CorAlgo& algo, unsigned int defectType,
                                 const GlobalParamEvaluator& evaluator, const VYKImage& image)
{
    const std::string name = GetDefectAbbreviation(defectType);
    CompositeModel& model = algo.GetCompositeModel();
    model.SetGlobalParamEvaluator(&evaluator);
    algo.SetExif(&image.GetExif());

    const auto isActive = Try([&] { return model.GetConstantFunctionValue(kIsActive) != 0.0f; });
    const char* const answer = isActive.value_or(false) ? "yes" : "no";
    LogEngine(VYKLog::INFO_LEVEL, "Algo%s.CafActivation = %s", name.c_str(), isActive ? answer : "error");
    if (!isActive) return CorAlgoState::Failed;
    if (!*isActive) return CorAlgoState::Inactive;

    // This call is not wrapped in Try, so its exception reaches the caller of PrepareAlgoChain.
    // The entry is NotPrepared by then and RunsFor rejects it.
    const auto units = GetConversionPixelUniteCapteur(&model, image.GetWidth(), image.GetHeight(), false);
    algo.SetConversionPixelUniteCapteur(units);
    LogEngine(VYKLog::INFO_LEVEL, "Algo%s.Capteur={xmin, xmax, ymin, ymax}: {%f, %f, %f, %f}", name.c_str(),
              units.GetCapteurMinX(), units.GetCapteurMaxX(), units.GetCapteurMinY(), units.GetCapteurMaxY());

    const bool isPrepared = Try([&] { return algo.Prepare(model, &image); }).value_or(false);
    return isPrepared ? CorAlgoState::Active : CorAlgoState::Failed;
}

bool PrepareAlgoChain(std::span<AlgoEntry> chain, const GlobalParamEvaluator& evaluator,
                      const VYKImage& image, unsigned int defectTypes, bool failed)
{
    // A loop of its own, so that a stop halfway leaves no region of an earlier image on the later
    // entries.
    for (AlgoEntry& entry : chain)
        entry.outputROI.reset();

    // True for a request of 1, false for 2 or 3. An algorithm of type 2 is then reported and
    // logged as type 1, though its entry keeps its type.
    const bool isDistortionAlone = (defectTypes & (kDistortion | kDistortionAndAberration)) == kDistortion;
    for (AlgoEntry& entry : chain)
    {
        const unsigned int defectType = isDistortionAlone && entry.defectType == kDistortionAndAberration
                                            ? kDistortion
                                            : entry.defectType;
        const Reporter reporter(Note::kPreparation, defectType);
        if (!reporter.Reach()) return false;
        entry.algo->GetCompositeModel().SetGlobalParamEvaluator(&evaluator);
        if (failed && !RunsAfterFailure(*entry.algo))
        {
            // Failed rather than Inactive, so that CorAgent::Execute can report a requested entry
            // that was skipped as a correction done in part.
            entry.state = CorAlgoState::Failed;
        }
        else
        {
            reporter.Notify(Note::kAlgoBegins);
            // An entry that is not asked for keeps its former state. RunsFor still leaves it out,
            // because it tests the types as well.
            if (entry.Matches(defectTypes))
            {
                // After an exception it must not run with what it prepared for the previous image.
                entry.state = CorAlgoState::NotPrepared;
                entry.state = PrepareAlgoForImage(*entry.algo, defectType, evaluator, image);
            }
            reporter.Notify(Note::kAlgoEnded);
        }
        reporter.NotifyState(entry.state);
        // One that is not asked for may still have failed for an earlier image.
        failed = failed || (entry.Matches(defectTypes) && entry.state == CorAlgoState::Failed);
    }
    return true;
}

VYKStatus RunAlgoChain(std::span<const AlgoEntry* const> chain, const GlobalParamEvaluator* evaluator,
                       bool failedBefore, std::shared_ptr<Vyk::TileMemory> pool, VYKImageBase& input,
                       VYKImageBase*& output, CorUserPref& corrected, VYKColorSpace& colorSpace)
{
    const auto status = Try([&] {
        // The run is a temporary, so the algorithms are detached from its allocator as soon as Run
        // ends. RunEntry deals with exceptions from Estimate and Correct; the outer Try catches
        // others, such as one thrown while the output is made.
        return ChainRun(chain, evaluator, failedBefore, std::move(pool), input)
            .Run(output, corrected, colorSpace);
    });
    if (!status) Reporter::Send({Note::kExecution, Note::kExceptionCaught});
    return status.value_or(kCorrectionError);
}
