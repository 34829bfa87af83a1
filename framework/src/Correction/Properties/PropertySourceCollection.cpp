/*
 * Finds the value of a parameter by asking the property source that its naming entry points to. A
 * lookup runs from the parameter id to the entry, from there to the source, and ends in the
 * GetProperty of that source. Sources come from three places: the one added by the user, those the
 * collection created from the naming and owns, and a process-wide registry that collections share.
 * Names are normalized both when stored and when looked up, and the two sides must stay alike.
 */
#include <Vyk/Correction/Properties/ApiImage.h>
#include <Vyk/Correction/Properties/BuiltInSources.h>
#include <Vyk/Correction/Properties/PropertySourceCollection.h>
#include <Vyk/Foundation/Text/TextTools.h>

using vykFoundation::Property;
using vykFoundation::PropertySource;

namespace
{

std::map<std::string, const PropertySource*>& RegisteredSources()
{
    // The map is never freed, so it can still be used while other static objects are destroyed.
    static auto& sources = *new std::map<std::string, const PropertySource*>;
    return sources;
}

/// Files name a source for each type of maker note; one source reads them all.
std::string NormalizeSourceName(std::string name)
{
    if (name.find("EXIFMakerNote_Type") != std::string::npos) return "EXIFMakerNote";
    return name;
}

}  // namespace

PropertySourceCreatorContext PropertySourceCreatorContext::OfImage(const VYKImageBase& image,
                                                                   std::uint32_t defectTypes)
{
    const VYKImage* const inner = image.GetVYKImagePointer();
    // The context only points to the Exif data of the image and does not keep it alive. The
    // pointer is null without an inner image.
    return {inner ? &inner->GetExif() : nullptr, static_cast<std::uint32_t>(image.GetWidth()),
            static_cast<std::uint32_t>(image.GetHeight()), defectTypes, 0};
}

PropertySourceCollection::PropertySourceCollection(const PropertySourceCreatorContext& context,
                                                   const CParamsNaming& naming)
    : naming_(naming)
{
    for (const CParamsNaming::CSourceDescriptor& descriptor : naming.GetSourceDescVect())
    {
        const std::string name = NormalizeSourceName(descriptor.GetName());
        // The first descriptor of a name wins. EXIFMakerNote_Type1 and EXIFMakerNote_Type2 thus
        // share one source.
        if (sources_.contains(name)) continue;
        std::unique_ptr<PropertySource> source(CreatePropertySource(descriptor, context));
        // A name that is not built in leaves no entry here, so FindSource can still find it in the
        // registry.
        if (source) sources_.emplace(name, std::move(source));
    }
}

PropertySourceCollection::~PropertySourceCollection() = default;

// The source stays the property of the caller and must live as long as it is used here. Null
// leaves the earlier one in place.
bool PropertySourceCollection::AddUserPropertySource(PropertySource* source)
{
    if (source) extraData_ = source;
    return source != nullptr;
}

PropertySource::RESULT PropertySourceCollection::GetProperty(unsigned int parameterId,
                                                             Property& property) const
{
    const CParamsNaming::CParamName entry = naming_.GetParamsNamingDataForParam(parameterId);
    if (entry == CParamsNaming::CParamName()) return PropertySource::PARAMETER_NOT_NAMED;
    return GetProperty(entry.GetSourceName(), entry.GetParamIdFromSource(), property);
}

PropertySource::RESULT PropertySourceCollection::GetProperty(std::string sourceName, const std::string& id,
                                                             Property& property) const
{
    const PropertySource* const source = FindSource(NormalizeSourceName(std::move(sourceName)));
    if (!source) return PropertySource::NO_SUCH_SOURCE;
    return source->IsAvailable() ? source->GetProperty(id, property) : PropertySource::SOURCE_UNAVAILABLE;
}

// The user's source answers to ExtraData if there is one. Otherwise an own source hides a
// registered one of the same name.
const PropertySource* PropertySourceCollection::FindSource(const std::string& name) const
{
    if (extraData_ && name == "ExtraData") return extraData_;
    if (const auto own = sources_.find(name); own != sources_.end()) return own->second.get();
    const auto registered = RegisteredSources().find(name);
    return registered == RegisteredSources().end() ? nullptr : registered->second;
}

// The caller owns the result, which is null for a name that is not built in.
PropertySource* CreatePropertySource(const CParamsNaming::CSourceDescriptor& descriptor,
                                     const PropertySourceCreatorContext& context)
{
    const std::string name = NormalizeSourceName(descriptor.GetName());
    const auto is = [&](const char* builtIn) { return Vyk::CompareStringNoCase(name, builtIn) == 0; };
    if (is("EXIF")) return new PropertySource_Exif(context.exif);
    if (is("EXIFMakerNote")) return new PropertySource_ExifMakerNote(context.exif);
    if (is("PrivateTag")) return new PropertySource_PrivateTag(context.exif);
    if (is("Image")) return new PropertySource_Image(context.exif, context.width, context.height);
    if (is("User")) return new PropertySource_User(context.defectTypes);
    if (is("API")) return new PropertySource_API;
    return nullptr;
}

// A name that is taken keeps its earlier source, and the result is true even then. The registry
// does not own the source, which has to live until it is unregistered.
bool RegisterPropertySource(const std::string& name, const PropertySource* source)
{
    if (source) RegisteredSources().emplace(NormalizeSourceName(name), source);
    return source != nullptr;
}

bool UnregisterPropertySource(const std::string& name)
{
    return RegisteredSources().erase(NormalizeSourceName(name)) > 0;
}
