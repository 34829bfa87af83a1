/*
 * Holds process-wide switches that any thread may read or set, and tells registered observers of
 * each read and write. Known keys live in an array of atomics that needs no lock; keys outside its
 * range go into a set under a mutex. Enable, Disable and Initialize all end in SetSwitch, which
 * stores first and notifies second, while IsEnabled reads first and then reports what it read. A
 * separate table gives each known key a name and a documentation text, by which Initialize finds
 * keys and Serialize describes them.
 */
#include <Vyk/Foundation/FeatureToggles.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/Foundation/Values/ValueArray.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Text/StandardErrors.h"

#include <algorithm>
#include <array>
#include <ostream>
#include <set>

namespace Vyk
{

namespace
{

using Key = FeatureToggles::Key;

/// The switches that are on.
class SwitchStates
{
public:
    // A switch that was never set is off: the array starts as false, and a key missing from the
    // set counts as off.
    bool IsOn(Key key)
    {
        // Relaxed order is enough for the flag alone, but it orders nothing else: data prepared
        // before a switch is enabled needs its own synchronization.
        if (IsKnown(key)) return known_[static_cast<std::size_t>(key)].load(std::memory_order_relaxed);
        const std::lock_guard guard(mutex_);
        return others_.contains(key);
    }

    void Set(Key key, bool on)
    {
        if (IsKnown(key))
        {
            known_[static_cast<std::size_t>(key)] = on;
            return;
        }
        const std::lock_guard guard(mutex_);
        if (on)
            others_.insert(key);
        else
            others_.erase(key);
    }

private:
    // Takes MaskWithOpacity as the last key. A key numbered above it would still work, but through
    // the mutex and the set.
    static bool IsKnown(Key key) { return key >= Key{0} && key <= Key::MaskWithOpacity; }

    // One slot for each value from 0 up to the last key, hence the + 1: a last key of 9 would need
    // 10 slots.
    std::array<std::atomic<bool>, static_cast<std::size_t>(Key::MaskWithOpacity) + 1> known_{};
    // A host may number switches of its own.
    std::set<Key> others_;
    std::mutex mutex_;
};

SwitchStates& States()
{
    // Never destroyed, so destructors of static objects can still read switches while the process
    // ends.
    static SwitchStates& states = *new SwitchStates;
    return states;
}

void SetSwitch(Key key, bool on)
{
    States().Set(key, on);
    // Observers hear of every call, even one that leaves the switch as it was.
    FeatureToggles::Introspection::Instance().NotifySet(key, on);
}

}  // namespace

void FeatureToggles::Enable(Key key) { SetSwitch(key, true); }

void FeatureToggles::Disable(Key key) { SetSwitch(key, false); }

bool FeatureToggles::IsEnabled(Key key)
{
    const bool on = States().IsOn(key);
    // Passes on the value already read instead of reading again, so observers and caller get the
    // same answer even if another thread changes the switch now.
    Introspection::Instance().NotifyGet(key, on);
    return on;
}

// Nothing is rolled back: switches set before an unknown name turns up keep their new values.
bool FeatureToggles::Initialize(const Dictionary& toggles, bool continueOnInvalidKey)
{
    const auto apply = [continueOnInvalidKey](const std::string& name, const Value& value) {
        const Model& model = GetFeatureTogglesModel();
        // The table is keyed by number, so finding a name means going through its entries. Case
        // counts: "usegpu" does not match UseGPU.
        const auto found = std::find_if(model.begin(), model.end(),
                                        [&name](const auto& entry) { return entry.second.first == name; });
        if (found == model.end())
        {
            LogErrorFmt("Feature Toggles: {}: invalid key ", name);
            // An unknown name is logged either way and sets nothing; the flag only decides the
            // answer that the traversal gets.
            return continueOnInvalidKey;
        }
        SetSwitch(found->first, value.AsBool());
        LogInfoFmt("Feature Toggles: {}={}", name, value.StringRepr());
        return true;
    };
    return toggles.Apply(Dictionary::TraversalOrder::Unordered, apply);
}

// Describes the switches without telling which are on. Keys that a host numbers itself are not in
// the table and so do not appear.
Value FeatureToggles::Serialize()
{
    ValueArray descriptions;
    for (const auto& [key, texts] : GetFeatureTogglesModel())
    {
        Dictionary description;
        description.SetValueForKey("Name", texts.first);
        description.SetValueForKey("Documentation", texts.second);
        description.SetValueForKey("Type", GetNameForValueType(ValueType::Boolean));
        descriptions.Append(description);
    }
    return descriptions;
}

const FeatureToggles::Model& FeatureToggles::GetFeatureTogglesModel()
{
    // Each entry maps a key to its name and then its documentation. A new key needs an entry here:
    // without one, Initialize treats its name as invalid and the stream operator finds nothing to
    // print.
    static const Model& model = *new Model{
        {Key::SupportUncalibratedDNG,
         {"SupportUncalibratedDNG",
          "When set to true, Lumora will support raw .dng image even it is not yet calibrated"}},
        {Key::UseGPU, {"UseGPU", "When set to true, the GPU support is active"}},
        {Key::WinMLUseGraphicQueue,
         {"WinMLUseGraphicQueue", "Use DX12 Graphic Queue instead of Compute Queue"}},
        {Key::PixelPrimitives, {"PixelPrimitives", "Use Pixel Primitives"}},
        {Key::ApplyHSLLocally,
         {"ApplyHSLLocally",
          "Enable local saturation and local hue-based in HSL correction. Also deactivate SaturationColor "
          "correction. The global saturation is now inside HSL correction."}},
        {Key::NewColorPipeline,
         {"NewColorPipeline", "New color pipeline. Is required for Wide Color Gamut."}},
        {Key::WideGamutIsProPhoto,
         {"WideGamutIsProPhoto", "Makes the WideGamut pipeline use ProPhotoD65. Otherwise we use Rec2020+."}},
        {Key::FasterDeepRaw2RGB2022,
         {"FasterDeepRaw2RGB2022",
          "Enables more aggressive usage of the GPU or ANE for faster DeepRaw2RGB on macOS and Windows."}},
        {Key::ActivatePrivateTestingFormat,
         {"ActivatePrivateTestingFormat", "Use to accept image format used only in test such as vykbayer"}},
        {Key::DisableNegativeNoiseReconstruction,
         {"DisableNegativeNoiseReconstruction",
          "Disable negative noise reconstruction during Raw2RGBTransform linearization. Used to prepare "
          "deepRaw2rgb training dataset"}},
        {Key::InPaintingWithTransformation,
         {"InPaintingWithTransformation",
          "Enable transformations on the source in Inpainting (symmetry/zoom/rotatiopn)"}},
        {Key::ClipFisheyePointInCoordConverter,
         {"ClipFisheyePointInCoordConverter", "Clip point moved at infinity by fisheye distortion."}},
        {Key::OptimizeDistortionForPolynomeProjection,
         {"OptimizeDistortionForPolynomeProjection", "Improve polynome projection speed"}},
        {Key::WarningMap,
         {"WarningMap",
          "Output clipping and out-of-gamut warning as a map rather than coloring pixels in the image."}},
        {Key::EnableVeldaneXDXtrans, {"EnableVeldaneXDXtrans", "Enable Veldane XD for X-Trans raw files."}},
        {Key::NewBlackAndWhite,
         {"NewBlackAndWhite",
          "New Black and White behavior: when reducing intensity, we blend with DefaultBW, no longer "
          "Fidelity/Original"}},
        {Key::DeepRaw2RGBNewInferenceSelector,
         {"DeepRaw2RGBNewInferenceSelector",
          "Use new filter policy for DeepRaw2RGB, newer policy is more aggressive."}},
        {Key::OptimizeVignetting,
         {"OptimizeVignetting", "Use Pixel Primitives to optimize the Vignetting correction"}},
        {Key::EnableWorkaroundForANEBugFixedInApril2023,
         {"EnableWorkaroundForANEBugFixedInApril2023",
          "Temporary feature toggle to reenable the workaround if we observe issue on ANE for Veldane"}},
        {Key::EnableMultiThreadFriendlyAllocation,
         {"EnableMultiThreadFriendlyAllocation", "Enable Multi-threaded friendly allocation."}},
        {Key::EnableAllocationRecycling,
         {"EnableAllocationRecycling",
          "Reuse allocation to improve performance (relies on EnableMultiThreadFriendlyAllocation)."}},
        {Key::NewMultiThreadingBackend, {"NewMultiThreadingBackend", "Use newer multi threading backend"}},
        {Key::FasterSharpen,
         {"FasterSharpen", "Rewrite Sharpen (Blur) correction kernels using PixelPrimitives"}},
        {Key::EnableDeepLearningModelCaching,
         {"EnableDeepLearningModelCaching",
          "Avoid dezipping, decrypting, reloading Network model every time"}},
        {Key::FasterToneCurve,
         {"FasterToneCurve", "Use Pixel Primitives to optimize the Tone Curve correction"}},
        {Key::AvoidTrivialCopyBeforeExecute,
         {"AvoidTrivialCopyBeforeExecute",
          "Avoid copying input tile if it's possible when running a correction."}},
        {Key::EnableStackableCorrection,
         {"EnableStackableCorrection", "Enable Vyk Corrections to be stackable in user-defined order"}},
        {Key::EnableHalfFloatForIntel, {"EnableHalfFloatForIntel", "Enable half float for Intel GPUs"}},
        {Key::TetraInterpColorLookup,
         {"TetraInterpColorLookup", "Enable the use of tetrahedral interpolation for 3D Look-Up Tables"}},
        {Key::DoubleExposureLinearDNG,
         {"DoubleExposureLinearDNG",
          "Enable DoubleExposure to load LinearDNG as second image. Better handling of color profile"}},
        {Key::SupportEnhancedDNG, {"SupportEnhancedDNG", "Enable reading of lightroom enhanced image"}},
        {Key::ComputeLocalMasksWithWBUser,
         {"ComputeLocalMasksWithWBUser",
          "Apply user WB instead of as-shot on the IQbQr image used for the local color-dependent masks"}},
        {Key::MaskWithOpacity,
         {"MaskWithOpacity",
          "Opacity is taken into acount in LMF and the mask generated is used directly without combining the "
          "weight with the opacity in the correction"}},
    };
    return model;
}

std::ostream& operator<<(std::ostream& stream, FeatureToggles::Key key)
{
    // Prints the name from the table, not the number, so a key that a host numbers itself has
    // nothing to print.
    return stream << AtOrThrow(FeatureToggles::GetFeatureTogglesModel(), key).first;
}

FeatureToggles::Introspection& FeatureToggles::Introspection::Instance()
{
    // Never destroyed, so an owner that unregisters while the process ends still finds it.
    static Introspection& instance = *new Introspection;
    return instance;
}

void FeatureToggles::Introspection::Register(const void* owner, Callback&& setCallback,
                                             Callback&& getCallback)
{
    const std::lock_guard guard(mutex_);
    // An owner that is already registered keeps its first callbacks; to replace them, it must
    // unregister first. Note the order: the get callback comes first in Observer but last among
    // the parameters.
    observers_.try_emplace(owner, Observer{std::move(getCallback), std::move(setCallback)});
    observed_ = true;
}

void FeatureToggles::Introspection::Unregister(const void* owner)
{
    const std::lock_guard guard(mutex_);
    // An owner that was never registered is ignored.
    observers_.erase(owner);
    // Computed from what is left, since other owners may still be observing.
    observed_ = !observers_.empty();
}

// The member pointer selects which callback Notify calls, so reads and writes share one loop and
// one lock.
void FeatureToggles::Introspection::NotifyGet(Key key, bool value) { Notify(&Observer::get, key, value); }

void FeatureToggles::Introspection::NotifySet(Key key, bool value) { Notify(&Observer::set, key, value); }

void FeatureToggles::Introspection::Notify(Callback Observer::*callback, Key key, bool value)
{
    // Switches are read on hot paths: without observers there is nothing to lock.
    if (!observed_) return;
    // Held while the callbacks run, so Unregister on another thread waits for them, and once it
    // returns that owner is not called again. A slow callback therefore delays each observed read
    // and write.
    const std::lock_guard guard(mutex_);
    // An empty callback is skipped, so an owner may observe reads alone or writes alone.
    for (const auto& [owner, observer] : observers_)
        if (observer.*callback) (observer.*callback)(key, value);
}

}  // namespace Vyk
