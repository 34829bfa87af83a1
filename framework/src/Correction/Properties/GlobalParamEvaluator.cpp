/*
 * Fetches the value of every parameter in the naming table from the property sources and keeps the
 * results by parameter id. Lookups read only these stored results, so a change in a source shows
 * up after the next collection. The constructors run the first one.
 */
#include <Vyk/Correction/Properties/GlobalParamEvaluator.h>

using vykFoundation::Property;

namespace
{

// Leaves value untouched when the id is missing.
template <class T>
bool Find(const std::map<int, T>& values, int id, T& value)
{
    const auto found = values.find(id);
    if (found == values.end()) return false;
    value = found->second;
    return true;
}

}  // namespace

GlobalParamEvaluator::GlobalParamEvaluator(const PropertySourceCreatorContext& context,
                                           const CParamsNaming& naming)
    : GlobalParamEvaluator(new PropertySourceCollection(context, naming), naming)
{
}

// Takes ownership of collection. With a null pointer nothing is collected and lookups find
// nothing.
GlobalParamEvaluator::GlobalParamEvaluator(PropertySourceCollection* collection, const CParamsNaming& naming)
    : collection_(collection), naming_(naming)
{
    CollectGlobalParamValues();
}

GlobalParamEvaluator::~GlobalParamEvaluator() = default;

void GlobalParamEvaluator::CollectGlobalParamValues()
{
    if (!collection_) return;
    // emplace does not replace an existing entry, so without clearing, old values would survive a
    // new collection. For the same reason the first of several numbers for one id wins.
    floatValues_.clear();
    stringValues_.clear();
    failedIds_.clear();
    for (const CParamsNaming::CParamName& entry : naming_.GetParamsNamingVect())
    {
        const auto id = static_cast<int>(entry.GetVKParamId());
        Property property;
        if (collection_->GetProperty(entry.GetSourceName(), entry.GetParamIdFromSource(), property) !=
            vykFoundation::PropertySource::OK)
            failedIds_.insert(id);
        else if (property.kind == Property::kNumber)
            floatValues_.emplace(id, property.number);
        else if (property.kind == Property::kText)
            stringValues_.emplace(id, std::move(property.text));
    }
}

void GlobalParamEvaluator::ReCollectGlobalParamValues(const PropertySourceCreatorContext& context)
{
    // Replaces the whole collection, so a user source added to the old one is not carried over.
    collection_ = std::make_unique<PropertySourceCollection>(context, naming_);
    CollectGlobalParamValues();
}

bool GlobalParamEvaluator::GetGlobalParamFloat(int id, float& value) const
{
    return Find(floatValues_, id, value);
}

bool GlobalParamEvaluator::GetGlobalParamString(int id, std::string& value) const
{
    return Find(stringValues_, id, value);
}

VYKVariant GlobalParamEvaluator::GetGlobalParamVariant(int id) const
{
    VYKVariant variant;
    // A number takes precedence over a text with the same id. With neither, the variant keeps its
    // default kind.
    if (GetGlobalParamFloat(id, variant.number))
        variant.kind = VYKVariant::kNumber;
    else if (GetGlobalParamString(id, variant.text))
        variant.kind = VYKVariant::kText;
    return variant;
}

// Also true for an id that was never requested, since only recorded failures count.
bool GlobalParamEvaluator::IsGlobalParamEvaluationSucceeded(int id) const { return !failedIds_.contains(id); }
