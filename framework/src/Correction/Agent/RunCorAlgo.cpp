/*
 * Runs the algorithm for one calibration record on an image and reports each failure as a
 * RunAlgoException with its reason. The record is turned into an algorithm, prepared for the
 * image, and run as a chain with a single entry. The caller receives either a new image to own or,
 * if nothing new was made, the input itself.
 */
#include <Vyk/Correction/Agent/RunCorAlgo.h>
#include <Vyk/Correction/Properties/GlobalParamEvaluator.h>

#include "Correction/Agent/AlgoChain.h"

void RunCorAlgo(std::uint32_t index, const CalDataStoreImpl& store, unsigned int defectTypes, bool,
                VYKImageBase* input, VYKImageBase** output, VYKColorSpace& colorSpace, CorAlgoFactory factory)
{
    const std::vector<CalData*> records = store.GetCalDataVector();
    if (index >= records.size()) throw RunAlgoException(RunAlgoException::NoAlgorithm);
    if (!HasInnerImage(input) || !output) throw RunAlgoException(RunAlgoException::PreparationFailed);

    const Model& common = store.GetCommonModel();
    const GlobalParamEvaluator evaluator(PropertySourceCreatorContext::OfImage(*input, defectTypes),
                                         common.GetParamsNaming());
    const std::optional<AlgoEntry> entry = AlgoEntry::Create(factory, *records[index], common, false);
    if (!entry) throw RunAlgoException(RunAlgoException::NoAlgorithm);

    const CorAlgoState state =
        PrepareAlgoForImage(*entry->algo, defectTypes, evaluator, *input->GetVYKImagePointer());
    // An algorithm with nothing to do is told apart from one that could not be prepared, so
    // callers can treat the two differently.
    if (state == CorAlgoState::Inactive) throw RunAlgoException(RunAlgoException::Inactive);
    if (state != CorAlgoState::Active) throw RunAlgoException(RunAlgoException::PreparationFailed);

    const AlgoEntry* const chain[] = {&*entry};
    VYKImageBase* result = nullptr;
    CorUserPref corrected;
    const VYKStatus status =
        RunAlgoChain(chain, &evaluator, false, nullptr, *input, result, corrected, colorSpace);
    // Takes ownership before the status is checked, so a result is freed even if the run failed.
    // The input is excluded because it belongs to the caller.
    APIImagePtr made(result == input ? nullptr : result);
    if (status != kCorrectionDone) throw RunAlgoException(RunAlgoException::RunFailed);

    // Pixels that are not shared by count end with the algorithm.
    if (made && !made->GetVYKImagePointer()->HasMemoryBuffers())
    {
        // The copy is made before reset deletes the old image, and while entry still keeps the
        // algorithm alive.
        made.reset(made->CopyImage());
        if (!made) throw RunAlgoException(RunAlgoException::RunFailed);
    }
    *output = made ? made.release() : input;
}
