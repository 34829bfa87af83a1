/*
 * Builds the agent's chain of algorithms from a profile and makes it ready for an image.
 * SetProfile fills algos_ from the records of a store, Init binds them to an evaluator of the
 * image's parameters and tests whether the profile applies, and Prepare or Update decides states
 * and regions. The order matters: Init needs the store, while Prepare, Update and InjectAlgo need
 * the evaluator that Init leaves. The chain and the evaluator are shared by these calls, so an
 * agent works for one image at a time.
 */
#include <Vyk/Correction/Agent/CorAgent.h>
#include <Vyk/Correction/DefectTypes.h>
#include <Vyk/Correction/Models/CanCorrect.h>
#include <Vyk/Correction/Properties/GlobalParamEvaluator.h>

#include "Correction/Agent/AlgoChain.h"
#include "Correction/EngineLog.h"
#include "Foundation/Errors/ExceptionBarrier.h"

#include <algorithm>

namespace
{

void LogRecords(const std::vector<CalData*>& records)
{
    std::string sequence;
    for (const CalData* record : records)
        sequence.append(sequence.empty() ? "" : ",").append(GetDefectAbbreviation(record->GetDefectType()));
    LogEngine(VYKLog::INFO_LEVEL, "CafAlgoCount = %lu", static_cast<unsigned long>(records.size()));
    LogEngine(VYKLog::INFO_LEVEL, "CafAlgoSeq = %s", sequence.c_str());
}

void LogParameters(const CParamsNaming& naming, const GlobalParamEvaluator& evaluator)
{
    const auto& entries = naming.GetParamsNamingVect();
    LogEngine(VYKLog::INFO_LEVEL, "ParamsNaming.ParamCount=%u", static_cast<unsigned int>(entries.size()));
    LogEngine(VYKLog::INFO_LEVEL,
              "ParamsNaming.ParamHeader={ VKParamId, Value, Source, IdFromSource, Comment }");
    int number = 0;
    for (const CParamsNaming::CParamName& entry : entries)
    {
        const VYKVariant value = evaluator.GetGlobalParamVariant(static_cast<int>(entry.GetVKParamId()));
        LogEngine(VYKLog::INFO_LEVEL, "ParamsNaming.Param%d={ %u, %s , \"%s\", \"%s\", \"%s\" }", ++number,
                  entry.GetVKParamId(), VariantToString(value).c_str(), entry.GetSourceName().c_str(),
                  entry.GetParamIdFromSource().c_str(), entry.GetParamComment().c_str());
    }
}

/// Whether parameters that were read for some defect types also serve the requested ones.
bool Serves(unsigned int evaluated, unsigned int requested)
{
    constexpr unsigned int kDistortionTypes = 3;
    // The two lowest bits must be equal in both, while of the other types the requested ones just
    // have to be among the evaluated. Parameters read for 7 serve a request for 3, but not one for
    // 1, as bit 2 differs.
    return ((evaluated ^ requested) & kDistortionTypes) == 0 && (requested & ~evaluated) == 0;
}

std::optional<std::size_t> FindPlace(const std::vector<AlgoEntry>& chain, CorAgent::InjectionType type,
                                     unsigned int refAlgoId)
{
    if (type == CorAgent::kAtBegin) return 0;
    if (type == CorAgent::kAtEnd) return chain.size();
    // If several entries share the id, the first is the reference. The index equals the size when
    // there is none, as in an empty chain, where just kAtBegin and kAtEnd find a place.
    const auto index =
        static_cast<std::size_t>(std::ranges::find(chain, refAlgoId, &AlgoEntry::algoId) - chain.begin());
    if (index == chain.size()) return std::nullopt;
    if (type == CorAgent::kBefore) return index;
    if (type == CorAgent::kAfter) return index + 1;
    return std::nullopt;
}

/// The first algorithm ends first.
void DestroyAllAlgos(std::vector<AlgoEntry>& chain)
{
    // A vector does not promise in which order clear destroys its elements, so each algorithm is
    // finished and deleted by hand first.
    for (AlgoEntry& entry : chain)
        entry.algo.reset();
    chain.clear();
}

}  // namespace

CorAgent::CorAgent(CorAlgoFactory factory, bool createEmbeddedCorrectionData)
    : factory_(factory), createsEmbeddedData_(createEmbeddedCorrectionData)
{
}

CorAgent::~CorAgent() { DestroyAllAlgos(algos_); }

bool CorAgent::SetProfile(const CalDataStore* store)
{
    // The old algorithms go whatever becomes of the new profile, so a failure leaves the agent
    // without chain and store.
    DestroyAllAlgos(algos_);
    inputDescription_.reset();
    const auto adopt = [&]() -> const CalDataStoreImpl* {
        if (!store)
        {
            // Made once and kept for later calls. With the default store the chain stays empty.
            if (!defaultStore_) defaultStore_.reset(CreateDefaultCalDataStore());
            return defaultStore_.get();
        }
        // A store of another class makes the cast throw, which ends as false like other exceptions
        // in here.
        const auto& contents = dynamic_cast<const CalDataStoreImpl&>(*store);
        CreateAllAlgos(contents);
        // Just the address is kept, so the caller's store must live as long as the agent uses it.
        return &contents;
    };
    store_ = Vyk::CallAndLogExceptions("CorAgent::SetProfile", adopt).value_or(nullptr);
    // CreateAllAlgos may have thrown after it added some entries, and a chain built in part must
    // not stay.
    if (!store_) DestroyAllAlgos(algos_);
    return store_ != nullptr;
}

void CorAgent::CreateAllAlgos(const CalDataStoreImpl& store)
{
    const std::vector<CalData*> records = store.GetCalDataVector();
    LogRecords(records);
    // The order of the records becomes the order of the run. A record whose algorithm the factory
    // lacks is skipped, so the chain can be shorter than the logged count.
    for (const CalData* record : records)
        if (auto entry = AlgoEntry::Create(factory_, *record, store.GetCommonModel(), createsEmbeddedData_))
            algos_.push_back(std::move(*entry));
}

VYKStatus CorAgent::Init(const VYKImageBase* image, const CorUserPref* preferences)
{
    if (!store_) return kCorrectionNoStore;
    if (!HasInnerImage(image)) return kCorrectionError;
    const auto bindAndTest = [&] {
        const CParamsNaming& naming = store_->GetCommonModel().GetParamsNaming();
        const unsigned int defectTypes = RequestedDefectTypes(preferences);
        auto evaluator = std::make_unique<GlobalParamEvaluator>(
            PropertySourceCreatorContext::OfImage(*image, defectTypes), naming);
        // The models are pointed to the new evaluator before the assignment below destroys the old
        // one. The other way round they would hold a dangling pointer in between.
        for (AlgoEntry& entry : algos_)
            entry.algo->GetCompositeModel().SetGlobalParamEvaluator(evaluator.get());
        evaluator_ = std::move(evaluator);
        // Update compares this with its own request to see whether the evaluator can be kept.
        evaluatedDefectTypes_ = defectTypes;

        const bool applies = CanCorrect(store_, preferences, evaluator_.get()) == CCS_YES;
        LogEngine(VYKLog::INFO_LEVEL, "CafGlobalActivation = %s", applies ? "yes" : "no");
        if (!applies) return kCorrectionNotApplicable;
        LogParameters(naming, *evaluator_);
        return kCorrectionDone;
    };
    return Vyk::CallAndLogExceptions("CorAgent::Init", bindAndTest).value_or(kCorrectionError);
}

VYKStatus CorAgent::PrepareInternal(const VYKImageBase* image, const CorUserPref* preferences)
{
    if (!HasInnerImage(image) || !evaluator_) return kCorrectionError;
    if (!PrepareAlgoChain(algos_, *evaluator_, *image->GetVYKImagePointer(),
                          RequestedDefectTypes(preferences), preCorrectionFailed_))
        return kCorrectionStopped;
    // PrepareAlgoChain also returns true for an empty chain, so that case is told apart here.
    return algos_.empty() ? kCorrectionNothingToDo : kCorrectionDone;
}

VYKStatus CorAgent::Prepare(const VYKImageBase* image, const CorUserPref* preferences,
                            const Vyk::Rect* outputROI, Vyk::Rect* inputROI)
{
    const VYKStatus status = PrepareInternal(image, preferences);
    // The regions have just been cleared, so without an output region or preferences the
    // algorithms get none and inputROI stays untouched.
    if (status != kCorrectionDone || !outputROI || !preferences) return status;
    Vyk::Rect needed;
    if (!PrepareROI(image, preferences, outputROI, needed)) return kCorrectionError;
    if (inputROI) *inputROI = needed;
    return kCorrectionDone;
}

VYKStatus CorAgent::Update(const VYKImageBase* image, const CorUserPref* preferences)
{
    if (!HasInnerImage(image) || !evaluator_) return kCorrectionError;
    // The values are read again for the types of the last Init, not for the new request, so
    // evaluatedDefectTypes_ stays true. A request that they do not serve needs a new evaluator.
    if (Serves(evaluatedDefectTypes_, RequestedDefectTypes(preferences)))
        evaluator_->ReCollectGlobalParamValues(
            PropertySourceCreatorContext::OfImage(*image, evaluatedDefectTypes_));
    else
        Init(image, preferences);
    return PrepareInternal(image, preferences);
}

bool CorAgent::PrepareROI(const VYKImageBase* image, const CorUserPref* preferences,
                          const Vyk::Rect* outputROI, Vyk::Rect& inputROI)
{
    if (!HasInnerImage(image)) return false;
    for (AlgoEntry& entry : algos_)
        entry.outputROI.reset();
    const Vyk::Rect frame(0, 0, image->GetWidth(), image->GetHeight());
    Vyk::Rect wanted = outputROI ? *outputROI : frame;
    wanted.Clip(frame);
    const unsigned int defectTypes = RequestedDefectTypes(preferences);
    // Nothing to trace back: the input region is the wanted one, clipped to the image.
    if (!outputROI || defectTypes == 0)
    {
        inputROI = wanted;
        return true;
    }

    const VYKImageInfo& info = *image->GetVYKImagePointer();
    // Also the answer when no entry runs for these types.
    Vyk::Rect needed = frame;
    // Goes from the last algorithm to the first, as what one reads is what the one before must
    // write. If the last has to write columns 100 to 200 and needs 10 more on each side, it reads
    // 90 to 210, and that becomes the wanted region of the one before.
    for (auto entry = algos_.rbegin(); entry != algos_.rend(); ++entry)
    {
        if (!entry->RunsFor(defectTypes)) continue;
        // One algorithm that cannot tell its region is enough to give up, with the whole frame as
        // the input region.
        if (!entry->algo->IsROISupported() || !entry->algo->ComputeInputROI(wanted, needed, info, info))
        {
            inputROI = frame;
            return false;
        }
        entry->outputROI = wanted;
        // It becomes the region that the algorithm before writes, which has no pixels beyond the image.
        needed.Clip(frame);
        wanted = needed;
    }
    inputROI = needed;
    return true;
}

CorAlgo* CorAgent::InjectAlgo(InjectionType type, unsigned int algoId, const unsigned int& defectType,
                              unsigned int refAlgoId)
{
    if (!evaluator_) return nullptr;
    std::optional<AlgoEntry> entry = AlgoEntry::Create(factory_, algoId, defectType, createsEmbeddedData_);
    const std::optional<std::size_t> place = FindPlace(algos_, type, refAlgoId);
    if (!entry || !place) return nullptr;
    const std::unique_ptr<const Model> model(CreateDefaultModel());
    entry->algo->GetCompositeModel().SetModels(nullptr, model.get());
    // Later insertions move the entries but not the algorithms they own, so the returned pointer
    // holds until SetProfile or the destructor ends the algorithm. The new entry starts as
    // NotPrepared and runs only after a preparation.
    return algos_.insert(algos_.begin() + static_cast<std::ptrdiff_t>(*place), std::move(*entry))->algo.get();
}

CorAlgo* CorAgent::InjectAlgoAtBegin(unsigned int algoId, const unsigned int& defectType)
{
    // FindPlace returns before it looks at the reference, so the 0 has no effect.
    return InjectAlgo(kAtBegin, algoId, defectType, 0);
}

CorAlgo* CorAgent::InjectAlgoAtEnd(unsigned int algoId, const unsigned int& defectType)
{
    return InjectAlgo(kAtEnd, algoId, defectType, 0);
}

CorAlgo* CorAgent::InjectAlgoBefore(unsigned int algoId, const unsigned int& defectType,
                                    unsigned int refAlgoId)
{
    return InjectAlgo(kBefore, algoId, defectType, refAlgoId);
}

CorAlgo* CorAgent::InjectAlgoAfter(unsigned int algoId, const unsigned int& defectType,
                                   unsigned int refAlgoId)
{
    return InjectAlgo(kAfter, algoId, defectType, refAlgoId);
}

CorAlgo* CorAgent::FindAlgo(unsigned int algoId, unsigned int index)
{
    // The index counts matches from 0 and is lowered just for an equal id. In a chain with the ids
    // 7, 9, 7, id 7 with index 1 gives the third entry.
    for (const AlgoEntry& entry : algos_)
        if (entry.algoId == algoId && index-- == 0) return entry.algo.get();
    return nullptr;
}

bool CorAgent::IsInPlace(unsigned int defectTypes) const
{
    // For all types every algorithm counts, whatever its state; for fewer, just those that would
    // run now. An empty chain is in place.
    const bool allCount = defectTypes == CorUserPref::GetAllDefectTypes();
    return std::ranges::all_of(algos_, [&](const AlgoEntry& entry) {
        return entry.algo->IsInPlace() || !(allCount || entry.RunsFor(defectTypes));
    });
}

std::string GetDefectsSeq(const CalDataStoreImpl* store, const unsigned int& mask)
{
    constexpr unsigned int kJpegCleaner = 0x200;
    // The J depends on the mask alone, so it comes first and even without a store.
    std::string sequence = mask & kJpegCleaner ? "J" : "";
    if (!store) return sequence;
    for (const unsigned int defectType : store->GetDefects())
        if (defectType & mask) sequence += GetDefectAbbreviation(defectType);
    return sequence;
}
