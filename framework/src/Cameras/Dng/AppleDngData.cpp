#include "Cameras/Dng/DngBodyData.h"

namespace
{

// clang-format off
constexpr DngBodyData kBodies[] = {
    {.bodies = {AppleIPhoneSE},
     .antiAliasStrength = 1, .levelsFrom = BaseExpCalcType::kUsingExif},
    {.bodies = {AppleIPhone7, AppleIPhone7Plus},
     .levelsFrom = BaseExpCalcType::kUsingExif,
     .exposures = {{1000000, 12}}},
    {.bodies = {AppleIPhoneX, AppleIPhone8, AppleIPhone11, AppleIPhone11Pro},
     .levelsFrom = BaseExpCalcType::kUsingExif,
     .exposures = {{20, -58}, {32, -60}, {40, -61}, {50, -53}, {64, -57}, {100, -55}, {125, -56}, {160, -57},
                   {200, -37}, {250, -5}, {320, 29}, {400, 61}, {500, 93}, {640, 125}, {800, 160},
                   {1000, 190}, {1250, 223}, {1600, 257}, {1000000, 293}}},
    {.bodies = {AppleIPhone8Plus},
     .levelsFrom = BaseExpCalcType::kUsingExif,
     .exposures = {{25, -69}, {32, -72}, {40, -68}, {50, -69}, {64, -73}, {80, -68}, {100, -69}, {160, -67},
                   {200, -52}, {250, -19}, {320, 13}, {400, 48}, {500, 81}, {640, 116}, {800, 148},
                   {1000, 182}, {1250, 214}, {1600, 250}, {1000000, 282}}},
    {.bodies = {AppleIPhone11ProMax},
     .levelsFrom = BaseExpCalcType::kUsingExif},
};
// clang-format on

}  // namespace

std::span<const DngBodyData> GetAppleDngData() { return kBodies; }
