#include <Vyk/Correction/ExtraData.h>

#include "Correction/Properties/LeadingInteger.h"

#include <new>

namespace vykCorrection
{

ExtraData::RESULT ExtraData::GetProperty(const std::string& id, vykFoundation::Property& property) const
{
    const auto found = properties_.find(static_cast<unsigned int>(Vyk::LeadingInteger(id)));
    if (found == properties_.end()) return PROPERTY_NOT_FOUND;
    try
    {
        property = found->second;
        return OK;
    }
    catch (const std::bad_alloc&)
    {
        return COPY_FAILED;
    }
}

void ExtraData::SetProperty(unsigned int key, float value)
{
    properties_[key] = vykFoundation::Property("ExtraData", std::to_string(key), value);
}

}  // namespace vykCorrection
