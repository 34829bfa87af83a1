#pragma once

#include <Vyk/Foundation/Export.h>
#include <Vyk/Metadata/Query/BodyTypeList.h>

#include <cstdint>
#include <initializer_list>
#include <iosfwd>
#include <string>
#include <utility>

class VYKExif;

enum class MakerType : std::int32_t
{
#define VYK_MAKER(maker, value, ...) maker = value,
    VYK_CAMERA_MAKERS(VYK_MAKER)
#undef VYK_MAKER
};

/// The number of a camera body. A maker's own number, such as UnidentifiedCanon, stands for a camera of that
/// maker that is not known.
enum BodyType : std::int32_t
{
    UnknownOrUndefined = 0,
#define VYK_MAKER(maker, value, ...) Unidentified##maker = value, __VA_ARGS__,
    VYK_CAMERA_MAKERS(VYK_MAKER)
#undef VYK_MAKER
};

/// "UnknownOrUndefined" for a number that is no known body; valid as long as the library is.
VYK_API const char* BodyNameFromBodyType(BodyType body);

/// Letter case counts. UnknownOrUndefined for a null pointer and for other texts.
VYK_API BodyType BodyNameToBodyType(const char* name);
VYK_API std::ostream& operator<<(std::ostream& stream, BodyType body);

// In ascending order.
VYK_API const std::initializer_list<MakerType>& GetAllDeclaredMakers();
VYK_API const std::initializer_list<BodyType>& GetAllDeclaredBodies();

VYK_API bool IsBodyDeclared(const BodyType& body);

/// The first and the last body of a maker.
VYK_API std::pair<BodyType, BodyType> GetMakerDeclaredBodies(MakerType maker);

/// Also true for the maker's unidentified camera.
VYK_API bool IsBodyOfMaker(BodyType body, MakerType maker);

/// The body that took the image: the recorded one, else the one that the framework finds.
VYK_API BodyType GetBodyType(const VYKExif* exif);

/// The body that the framework finds for the image; UnknownOrUndefined without a framework object.
VYK_API BodyType DeduceBodyType(const VYKExif& exif);

/// The body of a camera that calls itself so, in any letter case: the maker's unidentified camera for an
/// unknown model, UnknownOrUndefined for an unknown make.
VYK_API BodyType FindBodyTypeByMakeAndModel(const std::string& make, const std::string& model);
