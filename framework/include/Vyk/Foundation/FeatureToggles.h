#pragma once

#include <Vyk/Foundation/Export.h>

#include <atomic>
#include <cstdint>
#include <functional>
#include <iosfwd>
#include <map>
#include <mutex>
#include <string>
#include <utility>

namespace Vyk
{

class Dictionary;
class Value;

/// Named switches for new or experimental behaviour, all off until the host turns them on.
///
/// The library itself asks only for SupportUncalibratedDNG, PixelPrimitives, WideGamutIsProPhoto,
/// ActivatePrivateTestingFormat, OptimizeDistortionForPolynomeProjection,
/// EnableMultiThreadFriendlyAllocation, EnableAllocationRecycling, NewMultiThreadingBackend and
/// SupportEnhancedDNG. The others are there for hosts.
class VYK_API FeatureToggles
{
public:
    enum class Key : std::int32_t
    {
        SupportUncalibratedDNG = 0,
        UseGPU = 1,
        WinMLUseGraphicQueue = 2,
        PixelPrimitives = 3,
        ApplyHSLLocally = 4,
        NewColorPipeline = 5,
        WideGamutIsProPhoto = 6,
        FasterDeepRaw2RGB2022 = 7,
        ActivatePrivateTestingFormat = 8,
        DisableNegativeNoiseReconstruction = 9,
        InPaintingWithTransformation = 10,
        ClipFisheyePointInCoordConverter = 11,
        OptimizeDistortionForPolynomeProjection = 12,
        WarningMap = 13,
        EnableVeldaneXDXtrans = 14,
        NewBlackAndWhite = 15,
        DeepRaw2RGBNewInferenceSelector = 16,
        OptimizeVignetting = 17,
        EnableWorkaroundForANEBugFixedInApril2023 = 18,
        EnableMultiThreadFriendlyAllocation = 19,
        EnableAllocationRecycling = 20,
        NewMultiThreadingBackend = 21,
        FasterSharpen = 22,
        EnableDeepLearningModelCaching = 23,
        FasterToneCurve = 24,
        AvoidTrivialCopyBeforeExecute = 25,
        EnableStackableCorrection = 26,
        EnableHalfFloatForIntel = 27,
        TetraInterpColorLookup = 28,
        DoubleExposureLinearDNG = 29,
        SupportEnhancedDNG = 30,
        ComputeLocalMasksWithWBUser = 31,
        MaskWithOpacity = 32,
    };

    /// Name and documentation of each switch.
    using Model = std::map<Key, std::pair<std::string, std::string>>;

    static void Enable(Key key);
    static void Disable(Key key);
    static bool IsEnabled(Key key);

    /// Sets the switches named in the dictionary. A name that is no switch is logged and ends the walk,
    /// with the result false, unless continueOnInvalidKey is true.
    static bool Initialize(const Dictionary& toggles, bool continueOnInvalidKey);

    /// Array of dictionaries with the "Name", "Documentation" and "Type" of each switch.
    static Value Serialize();
    static const Model& GetFeatureTogglesModel();

    class Introspection;
};

/// Tells its observers of every read and every change of a switch.
/// The callbacks run under a lock: they must not use the switches or this class.
class VYK_API FeatureToggles::Introspection
{
public:
    using Callback = std::function<void(Key, bool)>;

    static Introspection& Instance();

    /// A second registration of the same owner is ignored.
    void Register(const void* owner, Callback&& setCallback, Callback&& getCallback);
    void Unregister(const void* owner);
    void NotifyGet(Key key, bool value);
    void NotifySet(Key key, bool value);

private:
    struct Observer
    {
        Callback get;
        Callback set;
    };

    void Notify(Callback Observer::*callback, Key key, bool value);

    std::map<const void*, Observer, std::less<>> observers_;
    std::mutex mutex_;
    std::atomic<bool> observed_{false};
};

/// Writes the name of the switch; throws std::out_of_range for a number without one.
VYK_API std::ostream& operator<<(std::ostream& stream, FeatureToggles::Key key);

}  // namespace Vyk
