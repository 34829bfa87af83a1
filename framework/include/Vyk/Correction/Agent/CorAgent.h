#pragma once

#include <Vyk/Correction/Agent/CorAlgo.h>
#include <Vyk/Correction/CorUserPref.h>
#include <Vyk/Correction/Properties/ApiImage.h>

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

class GlobalParamEvaluator;
struct AlgoEntry;

namespace Vyk
{
class TileMemory;
}

enum VYKStatus : std::int32_t
{
    kCorrectionDone = 0,
    kCorrectionStopped = 1,         ///< by the stop-query hook
    kCorrectionDoneInPart = -2,     ///< an algorithm failed, or others were corrected than were asked for
    kCorrectionError = -3,          ///< a bad argument, a missing preparation or an exception
    kCorrectionNotApplicable = -4,  ///< the store is not for this image
    kCorrectionNoStore = -5,
    kCorrectionNoOutput = -6,  ///< the output image could not be made
    kCorrectionFailed = -7,    ///< and nothing was corrected
    kCorrectionNothingToDo = -10,
};

enum class CorAlgoState : std::int32_t
{
    NotPrepared = 0,
    Active = 1,
    Inactive = 2,  ///< the calibration leaves it out for this image
    Failed = 3,
};

/// What the notification hook is told. The stop-query hook gets the defect type, an unsigned int.
struct CorAgentNotification
{
    enum Phase : std::uint32_t
    {
        kStopped = 0,
        kPreparation = 1,
        kExecution = 2,
    };

    enum Event : std::uint32_t
    {
        kStopRequested = 4,
        kAlgoReached = 0x10000001,
        kStateDecided = 0x10000002,
        kAlgoBegins = 0x10000004,
        kAlgoEnded = 0x10000008,
        kExceptionCaught = 0x10000010,
    };

    enum Field : std::uint32_t
    {
        kDefectType = 1,
        kState = 2,
        kSuccess = 8,
    };

    Phase phase = kStopped;
    Event event = kStopRequested;
    std::uint32_t validFields = 0;
    std::uint32_t defectType = 0;
    CorAlgoState state = CorAlgoState::NotPrepared;
    std::uint32_t reserved = 0;
    std::uint32_t succeeded = 0;
};

/// Runs the host's algorithms over images, one for each record of a calibration store.
///
/// SetProfile once; then for each image Correct, or Init and Prepare followed by PrepareROI and Execute for
/// each tile. One thread uses an agent at a time; the agents of several threads may share a store.
///
/// Null preferences ask for all defect types. An algorithm for distortion and chromatic aberration also
/// serves a wish for distortion alone.
class VYK_API CorAgent
{
public:
    enum InjectionType : std::int32_t
    {
        kBefore = 0,
        kAfter = 1,
        kAtBegin = 2,
        kAtEnd = 3,
    };

    CorAgent(CorAlgoFactory factory, bool createEmbeddedCorrectionData);
    CorAgent(const CorAgent&) = delete;
    CorAgent& operator=(const CorAgent&) = delete;
    virtual ~CorAgent();

    /// Replaces all algorithms. The store must outlive its use; null stands for one that applies to every
    /// image and has no records. A failure leaves no algorithms and no store.
    bool SetProfile(const CalDataStore* store);

    /// Reads the parameters of the image and asks the store whether it applies.
    VYKStatus Init(const VYKImageBase* image, const CorUserPref* preferences);

    // A preparation forgets the regions. It throws VykException when a model does not tell its sensor units.

    /// With preferences and an output region it ends with PrepareROI. Either region may be null.
    VYKStatus Prepare(const VYKImageBase* image, const CorUserPref* preferences, const Vyk::Rect* outputROI,
                      Vyk::Rect* inputROI);

    /// Reads the parameters again, from this image, and prepares.
    VYKStatus Update(const VYKImageBase* image, const CorUserPref* preferences);

    /// Limits the following runs to a region, or with null to none, and tells what they read. False when an
    /// algorithm needs the whole image.
    bool PrepareROI(const VYKImageBase* image, const CorUserPref* preferences, const Vyk::Rect* outputROI,
                    Vyk::Rect& inputROI);

    /// The output is the image itself when all algorithms work in place. Any other is the caller's to Delete,
    /// also after a failure. Where the last algorithm wrote into an image of its own, the output shares its
    /// pixels, which the next run may overwrite.
    VYKStatus Execute(VYKImageBase* image, VYKImageBase** output, const CorUserPref* preferences,
                      CorUserPref* corrected, VYKColorSpace& colorSpace);

    /// Init, Prepare and Execute. An image that the store is not for comes back unchanged, itself or as a
    /// copy.
    VYKStatus Correct(VYKImageBase* image, const CorUserPref* preferences, VYKImageBase** output,
                      CorUserPref* corrected, VYKColorSpace& colorSpace, const Vyk::Rect* outputROI,
                      Vyk::Rect* inputROI);

    /// What the calibration expects of its input.
    VYKStatus GetInputImageInfo(VYKImageType& type, VYKColorSpace& colorSpace) const;

    // Add an algorithm without a record, which is always active. It stays the agent's and needs a
    // preparation. Null before Init, and when there is no such algorithm or no such reference.

    CorAlgo* InjectAlgo(InjectionType type, unsigned int algoId, const unsigned int& defectType,
                        unsigned int refAlgoId);
    CorAlgo* InjectAlgoAtBegin(unsigned int algoId, const unsigned int& defectType);
    CorAlgo* InjectAlgoAtEnd(unsigned int algoId, const unsigned int& defectType);
    CorAlgo* InjectAlgoBefore(unsigned int algoId, const unsigned int& defectType, unsigned int refAlgoId);
    CorAlgo* InjectAlgoAfter(unsigned int algoId, const unsigned int& defectType, unsigned int refAlgoId);

    /// The index counts the algorithms with that id.
    CorAlgo* FindAlgo(unsigned int algoId, unsigned int index);

    /// For all defect types, the algorithms that are not active count too.
    bool IsInPlace(unsigned int defectTypes) const;

    /// After a failure, here or before, only the algorithms run whose models allow it.
    void SetPreCorrectionFailureFlag(bool failed) { preCorrectionFailed_ = failed; }

private:
    struct InputDescription
    {
        VYKImageType type;
        VYKColorSpace colorSpace;
    };

    void CreateAllAlgos(const CalDataStoreImpl& store);
    VYKStatus PrepareInternal(const VYKImageBase* image, const CorUserPref* preferences);
    std::shared_ptr<Vyk::TileMemory> PoolFor(const std::optional<Vyk::Rect>& region, const Vyk::Size& frame);
    VYKStatus RunActiveAlgos(VYKImageBase& image, VYKImageBase*& output, unsigned int defectTypes,
                             CorUserPref& corrected, VYKColorSpace& colorSpace);

    CorAlgoFactory factory_;
    bool createsEmbeddedData_;
    bool preCorrectionFailed_ = false;
    std::unique_ptr<const CalDataStoreImpl> defaultStore_;
    const CalDataStoreImpl* store_ = nullptr;
    mutable std::optional<InputDescription> inputDescription_;
    std::unique_ptr<GlobalParamEvaluator> evaluator_;
    unsigned int evaluatedDefectTypes_ = 0;

    std::shared_ptr<Vyk::TileMemory> tilePool_;
    Vyk::Size tileFrame_;  ///< the size of the frames in the pool

    /// Last, as the algorithms may ask the evaluator until they end.
    std::vector<AlgoEntry> algos_;
};

/// The abbreviations of the records whose defect types are in the mask, after a "J" if it has that type.
VYK_API std::string GetDefectsSeq(const CalDataStoreImpl* store, const unsigned int& mask);
