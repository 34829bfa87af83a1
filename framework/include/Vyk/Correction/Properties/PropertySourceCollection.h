#pragma once

#include <Vyk/Correction/Properties/ParamsNaming.h>
#include <Vyk/Correction/Properties/PropertySource.h>

#include <cstdint>
#include <map>
#include <memory>
#include <string>

class VYKExif;
class VYKImageBase;

/// What the built-in sources read.
struct VYK_API PropertySourceCreatorContext
{
    /// Refers to the metadata of the image.
    static PropertySourceCreatorContext OfImage(const VYKImageBase& image, std::uint32_t defectTypes);

    const VYKExif* exif = nullptr;  ///< must live as long as the sources are asked
    std::uint32_t width = 0;
    std::uint32_t height = 0;
    std::uint32_t defectTypes = 0;
    std::uint32_t reserved = 0;
};

/// The sources of one image that a naming table declares.
class VYK_API PropertySourceCollection
{
public:
    using RESULT = vykFoundation::PropertySource::RESULT;

    PropertySourceCollection(const PropertySourceCreatorContext& context, const CParamsNaming& naming);
    PropertySourceCollection(const PropertySourceCollection&) = delete;
    PropertySourceCollection& operator=(const PropertySourceCollection&) = delete;
    ~PropertySourceCollection();

    /// Makes it the source "ExtraData". It stays the caller's.
    bool AddUserPropertySource(vykFoundation::PropertySource* source);

    RESULT GetProperty(unsigned int parameterId, vykFoundation::Property& property) const;

    /// The name is compared with its letter case. The collection's sources hide registered ones.
    RESULT GetProperty(std::string sourceName, const std::string& id,
                       vykFoundation::Property& property) const;

private:
    const vykFoundation::PropertySource* FindSource(const std::string& name) const;

    CParamsNaming naming_;
    std::map<std::string, std::unique_ptr<vykFoundation::PropertySource>> sources_;
    const vykFoundation::PropertySource* extraData_ = nullptr;
};

/// A new built-in source, which the caller owns; null for any other name.
VYK_API vykFoundation::PropertySource* CreatePropertySource(
    const CParamsNaming::CSourceDescriptor& descriptor, const PropertySourceCreatorContext& context);

// Sources of the host, for all collections of the process. They stay the caller's. Neither function may run
// while a collection is asked.

/// A name keeps the source that was registered first.
VYK_API bool RegisterPropertySource(const std::string& name, const vykFoundation::PropertySource* source);
VYK_API bool UnregisterPropertySource(const std::string& name);
