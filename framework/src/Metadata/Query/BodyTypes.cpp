#include <Vyk/Cameras/CameraBodyProvider.h>
#include <Vyk/Foundation/Framework.h>
#include <Vyk/Metadata/Exif/ExifStore.h>
#include <Vyk/Metadata/Query/BodyTypes.h>

#include "Metadata/Exif/TagPaths.h"

#include <algorithm>
#include <array>
#include <ostream>
#include <string_view>

namespace
{

constexpr std::initializer_list<MakerType> kMakers{
#define VYK_MAKER(maker, ...) MakerType::maker,
    VYK_CAMERA_MAKERS(VYK_MAKER)
#undef VYK_MAKER
};

constexpr std::initializer_list<BodyType> kBodies{
#define VYK_MAKER(maker, value, ...) __VA_ARGS__,
    VYK_CAMERA_MAKERS(VYK_MAKER)
#undef VYK_MAKER
};

#define VYK_MAKER(maker, value, ...) #__VA_ARGS__ ", "
constexpr std::string_view kNameList = VYK_CAMERA_MAKERS(VYK_MAKER);
#undef VYK_MAKER

/// The names in the order of the bodies, each with its own end.
constexpr auto kNames = [] {
    struct
    {
        std::array<char, kNameList.size()> text{};
        std::array<std::uint16_t, kBodies.size()> starts{};
    } names;
    std::size_t body = 0;
    for (std::size_t i = 0; i < kNameList.size(); ++i)
    {
        const bool isSeparator = kNameList[i] == ',' || kNameList[i] == ' ';
        names.text[i] = isSeparator ? '\0' : kNameList[i];
        if (!isSeparator && (i == 0 || names.text[i - 1] == '\0')) names.starts[body++] = i;
    }
    return names;
}();

const char* NameAt(std::size_t index) { return kNames.text.data() + kNames.starts[index]; }

constexpr BodyType kAboveAllBodies{22004};

}  // namespace

const std::initializer_list<MakerType>& GetAllDeclaredMakers() { return kMakers; }

const std::initializer_list<BodyType>& GetAllDeclaredBodies() { return kBodies; }

const char* BodyNameFromBodyType(BodyType body)
{
    const auto found = std::ranges::lower_bound(kBodies, body);
    return found != kBodies.end() && *found == body ? NameAt(found - kBodies.begin()) : "UnknownOrUndefined";
}

BodyType BodyNameToBodyType(const char* name)
{
    for (std::size_t i = 0; name && i < kBodies.size(); ++i)
        if (std::string_view(name) == NameAt(i)) return kBodies.begin()[i];
    return UnknownOrUndefined;
}

std::ostream& operator<<(std::ostream& stream, BodyType body) { return stream << BodyNameFromBodyType(body); }

bool IsBodyDeclared(const BodyType& body) { return std::ranges::binary_search(kBodies, body); }

std::pair<BodyType, BodyType> GetMakerDeclaredBodies(MakerType maker)
{
    const auto first = std::ranges::upper_bound(kBodies, static_cast<BodyType>(maker));
    if (first == kBodies.end()) return {kAboveAllBodies, kAboveAllBodies};
    const auto nextMaker = std::ranges::upper_bound(kMakers, maker);
    const auto end = nextMaker == kMakers.end()
                         ? kBodies.end()
                         : std::ranges::lower_bound(kBodies, static_cast<BodyType>(*nextMaker));
    return {*first, end == kBodies.begin() ? UnknownOrUndefined : end[-1]};
}

bool IsBodyOfMaker(BodyType body, MakerType maker)
{
    const auto [first, last] = GetMakerDeclaredBodies(maker);
    return first - 1 <= body && body <= last;
}

BodyType GetBodyType(const VYKExif* exif)
{
    if (!exif || !exif->IsValid()) return UnknownOrUndefined;
    if (const auto body = exif->GetTagValueIfPresent<unsigned int>(Tags::kVykBody))
        return static_cast<BodyType>(*body);
    return DeduceBodyType(*exif);
}

BodyType DeduceBodyType(const VYKExif& exif)
{
    Vyk::ScopedFramework* framework = Vyk::ScopedFramework::GetInstance();
    return framework ? static_cast<BodyType>(framework->GetCameraBodyProvider().GetCameraBodyId(exif))
                     : UnknownOrUndefined;
}
