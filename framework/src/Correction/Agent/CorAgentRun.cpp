/*
 * Runs the prepared chain and turns its outcome into the status, image and defect types that the
 * host gets. Correct is the whole path in one call: Init, Prepare and Execute, each of the later
 * steps reached just when the one before returned kCorrectionDone. Execute relies on the states
 * and regions that the preparation left in algos_. The tile pool is kept between calls so that the
 * tiles of one frame can share it.
 */
#include <Vyk/Correction/Agent/CorAgent.h>
#include <Vyk/Correction/Models/CommonModelQueries.h>

#include "Correction/Agent/AlgoChain.h"
#include "Correction/ToInteger.h"
#include "Foundation/Errors/ExceptionBarrier.h"
#include "Foundation/Memory/TileMemory.h"

#include <algorithm>

VYKStatus CorAgent::GetInputImageInfo(VYKImageType& type, VYKColorSpace& colorSpace) const
{
    constexpr int kInputImageType = -3000;
    constexpr int kInputColorSpace = -3001;
    if (!store_) return kCorrectionNoStore;
    float storedType = 0;
    float storedSpace = 0;
    // Kept after the first success until SetProfile clears it. A failure is not kept, so the model
    // is asked again next time.
    if (!inputDescription_ && GetCommonModelConstant(kInputImageType, store_, nullptr, storedType) &&
        GetCommonModelConstant(kInputColorSpace, store_, nullptr, storedSpace))
        inputDescription_ = {static_cast<VYKImageType>(ToInteger(storedType)),
                             static_cast<VYKColorSpace>(ToInteger(storedSpace))};

    const InputDescription description = inputDescription_.value_or(InputDescription{});
    type = description.type;
    colorSpace = description.colorSpace;
    return inputDescription_ ? kCorrectionDone : kCorrectionError;
}

VYKStatus CorAgent::Execute(VYKImageBase* image, VYKImageBase** output, const CorUserPref* preferences,
                            CorUserPref* corrected, VYKColorSpace& colorSpace)
{
    if (!HasInnerImage(image) || !output || !corrected) return kCorrectionError;
    // First, as the host may pass one object for both.
    const unsigned int requested = RequestedDefectTypes(preferences);
    corrected->Reset();
    VYKImageType type{};
    // This is the space of the input; an algorithm that names an output space replaces it during
    // the run.
    if (GetInputImageInfo(type, colorSpace) != kCorrectionDone) colorSpace = kCorrectionColorSpaceDefault;

    const auto run = [&] { return RunActiveAlgos(*image, *output, requested, *corrected, colorSpace); };
    const VYKStatus status = Vyk::CallAndLogExceptions("CorAgent::Execute", run).value_or(kCorrectionError);
    const unsigned int wanted = WithImpliedDefectTypes(requested);
    // Both sides are widened, so a request for 2 that was met compares 3 with 3. A request for all
    // types is not compared.
    const bool isAsWanted = wanted == CorUserPref::GetAllDefectTypes() ||
                            wanted == WithImpliedDefectTypes(corrected->GetDefectTypesToCorrect());
    // Those that failed in their preparation did not run.
    const bool hasFailed = std::ranges::any_of(algos_, [&](const AlgoEntry& entry) {
        return entry.state == CorAlgoState::Failed && entry.Matches(requested);
    });
    return status == kCorrectionDone && (!isAsWanted || hasFailed) ? kCorrectionDoneInPart : status;
}

/// Tiles are written into whole frames, which are laid so that all tiles share the memory of one.
std::shared_ptr<Vyk::TileMemory> CorAgent::PoolFor(const std::optional<Vyk::Rect>& region,
                                                   const Vyk::Size& frame)
{
    // A run without a region also drops the pool of earlier tiles.
    if (!region || frame.GetWidth() < 1 || frame.GetHeight() < 1) return tilePool_ = nullptr;
    // A new size gets a new pool, because earlier outputs may still hold memory of the old one.
    if (!tilePool_ || frame != tileFrame_) tilePool_ = std::make_shared<Vyk::TileMemory>();
    tileFrame_ = frame;
    // The place of the tile's first pixel, counted in rows. Left 200 and top 300 in a frame of 800
    // by 600 give 300.25 rows, so the start is about 0.5004 of the frame.
    const double rows = region->GetTop() + static_cast<double>(region->GetLeft()) / frame.GetWidth();
    tilePool_->SetStart(std::clamp(rows / frame.GetHeight(), 0.0, 1.0));
    return tilePool_;
}

VYKStatus CorAgent::RunActiveAlgos(VYKImageBase& image, VYKImageBase*& output, unsigned int defectTypes,
                                   CorUserPref& corrected, VYKColorSpace& colorSpace)
{
    std::vector<const AlgoEntry*> chain;
    for (const AlgoEntry& entry : algos_)
        if (entry.RunsFor(defectTypes)) chain.push_back(&entry);
    if (chain.empty()) return kCorrectionNothingToDo;
    return RunAlgoChain(chain, evaluator_.get(), preCorrectionFailed_,
                        PoolFor(chain.front()->outputROI, image.GetVYKImagePointer()->GetSize()), image,
                        output, corrected, colorSpace);
}

VYKStatus CorAgent::Correct(VYKImageBase* image, const CorUserPref* preferences, VYKImageBase** output,
                            CorUserPref* corrected, VYKColorSpace& colorSpace, const Vyk::Rect* outputROI,
                            Vyk::Rect* inputROI)
{
    VYKStatus status = Init(image, preferences);
    if (status == kCorrectionNotApplicable && output)
    {
        *output = IsInPlace(RequestedDefectTypes(preferences)) ? image : image->CopyImage();
        if (!*output) return kCorrectionNoOutput;
    }
    if (status == kCorrectionDone) status = Prepare(image, preferences, outputROI, inputROI);
    return status == kCorrectionDone ? Execute(image, output, preferences, corrected, colorSpace) : status;
}
