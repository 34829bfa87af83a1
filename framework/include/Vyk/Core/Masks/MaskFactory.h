#pragma once

#include <Vyk/Foundation/Export.h>
#include <Vyk/Foundation/Geometry/Size.h>

#include <memory>
#include <set>
#include <string>
#include <vector>

namespace Vyk
{

class Dictionary;
class MaskInterface;

/// Makes masks of one kind from the dictionaries that describe them.
struct VYK_API MaskFactoryInterface
{
    virtual ~MaskFactoryInterface() = default;

    /// Empty when the dictionary describes another kind of mask, or none that can be made. The size is that
    /// of the image whose pixels the mask weighs. The scale is only handed on to the children.
    virtual std::shared_ptr<MaskInterface> Create(const Dictionary& dictionary, const Size& size,
                                                  unsigned int scale) const = 0;

    /// The "Type" of the dictionaries.
    virtual std::string GetTypeName() const = 0;

    /// Describes the dictionaries to people.
    virtual std::string GetSerializationHelpString() const = 0;
    virtual std::string GetSerializationHelpForType(const std::string& type) const;

    static std::string GetSerializationUnsupportedString();
};

/// Asks a list of factories until one makes the mask.
class VYK_API MaskUniversalFactory : protected MaskFactoryInterface
{
public:
    using FactoryList = std::vector<std::shared_ptr<MaskFactoryInterface>>;

    explicit MaskUniversalFactory(const FactoryList& factories) : factories_(factories) {}

    std::shared_ptr<MaskInterface> Create(const Dictionary& dictionary, const Size& size,
                                          unsigned int scale) const override;
    std::string GetTypeName() const override;
    std::string GetSerializationHelpString() const override;
    std::string GetSerializationHelpForType(const std::string& type) const override;

    std::set<std::string> GetMaskTypes() const;

private:
    FactoryList factories_;
};

/// Makes masks of all built-in kinds.
class VYK_API InternalMaskFactory : public MaskUniversalFactory
{
public:
    InternalMaskFactory();
};

}  // namespace Vyk
