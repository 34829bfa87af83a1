#pragma once

#include <Vyk/Correction/Agent/CorAgent.h>

#include <memory>
#include <optional>
#include <span>

/// One algorithm of a chain.
struct AlgoEntry
{
    /// Empty when the factory has no such algorithm.
    static std::optional<AlgoEntry> Create(CorAlgoFactory factory, unsigned int algoId,
                                           unsigned int defectType, bool createEmbeddedData);

    /// The same, with the models of the record and of its store. Throws StreamException.
    static std::optional<AlgoEntry> Create(CorAlgoFactory factory, const CalData& record, const Model& common,
                                           bool createEmbeddedData);

    bool Matches(unsigned int defectTypes) const;
    bool RunsFor(unsigned int defectTypes) const
    {
        return state == CorAlgoState::Active && Matches(defectTypes);
    }

    struct FinishAndDelete
    {
        void operator()(CorAlgo* algo) const;
    };

    std::unique_ptr<CorAlgo, FinishAndDelete> algo;  ///< never null
    unsigned int algoId = 0;
    unsigned int defectType = 0;
    std::optional<Vyk::Rect> outputROI;
    CorAlgoState state = CorAlgoState::NotPrepared;
};

inline bool HasInnerImage(const VYKImageBase* image) { return image && image->GetVYKImagePointer(); }

/// All of them without preferences.
unsigned int RequestedDefectTypes(const CorUserPref* preferences);

/// What corrects distortion and chromatic aberration corrects distortion.
unsigned int WithImpliedDefectTypes(unsigned int defectTypes);

/// The defect type is only logged. Throws when the model does not tell its sensor units.
CorAlgoState PrepareAlgoForImage(CorAlgo& algo, unsigned int defectType,
                                 const GlobalParamEvaluator& evaluator, const VYKImage& image);

/// Decides the states and forgets the regions. False when the hook stopped it.
bool PrepareAlgoChain(std::span<AlgoEntry> chain, const GlobalParamEvaluator& evaluator,
                      const VYKImage& image, unsigned int defectTypes, bool failedBefore);

/// Runs active algorithms, each on the output of the one before. The input has an inner image. The output may
/// keep memory of the pool, which may be null.
VYKStatus RunAlgoChain(std::span<const AlgoEntry* const> chain, const GlobalParamEvaluator* evaluator,
                       bool failedBefore, std::shared_ptr<Vyk::TileMemory> pool, VYKImageBase& input,
                       VYKImageBase*& output, CorUserPref& corrected, VYKColorSpace& colorSpace);
