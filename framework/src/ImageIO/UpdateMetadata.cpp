/*
 * Changes the metadata of the file at a path by passing the wanted edits through a chain of
 * setters that ends in Apply. The two shorter overloads only fill in empty arguments and forward
 * to the longest, so a change made there reaches all three.
 */
#include <Vyk/Core/Image.h>
#include <Vyk/Metadata/Model/UpdateBuilder.h>

namespace Vyk
{

Metadata::MetadataUpdateStatus Image::UpdateMetadata(const std::string& path,
                                                     const Metadata::TagValues& values,
                                                     const Metadata::TagIds& tagsToRemove,
                                                     const std::vector<Metadata::Location>& locations)
{
    // The first two empty arguments are the XMP values and removals, the last one is a default set
    // of options.
    return UpdateMetadata(path, values, tagsToRemove, locations, {}, {}, {});
}

Metadata::MetadataUpdateStatus Image::UpdateMetadata(const std::string& path,
                                                     const Metadata::TagValues& values,
                                                     const Metadata::TagIds& tagsToRemove,
                                                     const std::vector<Metadata::Location>& locations,
                                                     const Metadata::MetadataUpdateOptions& options)
{
    return UpdateMetadata(path, values, tagsToRemove, locations, {}, {}, options);
}

Metadata::MetadataUpdateStatus Image::UpdateMetadata(
    const std::string& path, const Metadata::TagValues& values, const Metadata::TagIds& tagsToRemove,
    const std::vector<Metadata::Location>& locations, const Metadata::XmpTagValues& xmpTagsToUpdate,
    const Metadata::XmpTags& xmpTagsToRemove, const Metadata::MetadataUpdateOptions& options)
{
    // Apply ends the chain, since its status is what the caller gets. Of the options only
    // subjectType is read here, so another field has no effect until it is passed on too.
    return Metadata::VYKMetadataUpdate()
        .UpdateTags(values)
        .RemoveTags(tagsToRemove)
        .SetLocations({locations.begin(), locations.end()})
        .SetSubjectType(options.subjectType)
        .UpdateXmpTags(xmpTagsToUpdate)
        .RemoveXmpTags(xmpTagsToRemove)
        .Apply(path);
}

}  // namespace Vyk
