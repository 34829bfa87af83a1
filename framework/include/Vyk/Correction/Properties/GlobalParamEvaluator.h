#pragma once

#include <Vyk/Correction/Properties/PropertySourceCollection.h>
#include <Vyk/Correction/Properties/Variant.h>

#include <map>
#include <memory>
#include <set>
#include <string>

/// The values that the parameters of a naming table have for one image. They are read when it is made, so
/// several threads may ask for them as long as none collects again.
class VYK_API GlobalParamEvaluator
{
public:
    GlobalParamEvaluator(const PropertySourceCreatorContext& context, const CParamsNaming& naming);

    /// Takes the collection over. It may be null.
    GlobalParamEvaluator(PropertySourceCollection* collection, const CParamsNaming& naming);
    GlobalParamEvaluator(const GlobalParamEvaluator&) = delete;
    GlobalParamEvaluator& operator=(const GlobalParamEvaluator&) = delete;
    virtual ~GlobalParamEvaluator();

    /// Asks the sources again.
    void CollectGlobalParamValues();

    /// The same with new sources. The source "ExtraData" is not among them.
    void ReCollectGlobalParamValues(const PropertySourceCreatorContext& context);

    bool GetGlobalParamFloat(int id, float& value) const;
    bool GetGlobalParamString(int id, std::string& value) const;

    /// The number, or else the text, or else no value.
    VYKVariant GetGlobalParamVariant(int id) const;

    /// False when a source could not answer; true also for an id that the table does not name.
    bool IsGlobalParamEvaluationSucceeded(int id) const;

private:
    std::unique_ptr<PropertySourceCollection> collection_;
    CParamsNaming naming_;
    std::map<int, float> floatValues_;
    std::map<int, std::string> stringValues_;
    std::set<int> failedIds_;
};
