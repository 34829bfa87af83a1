/*
 * Describes Apple phone cameras to DNG files, with one row for the bodies that share their values.
 * Each row takes its levels from the image's own tags: the baseline exposure is 0 without its tag,
 * and the white level is then absent rather than guessed. The database searches the rows by body
 * or by model text.
 */
#include "Cameras/Dng/DngBodyData.h"

namespace
{

// clang-format off
constexpr DngBodyData kBodies[] = {
    {.cameras = {{AppleIPhoneSE, "iPhone8,4 back camera"}},
     .antiAliasStrength = 1, .levelsFrom = BaseExpCalcType::kUsingExif},
    {.cameras = {{AppleIPhone7, "iPhone9,3 back camera"}, {AppleIPhone7Plus, "iPhone9,4 back camera"}},
     .levelsFrom = BaseExpCalcType::kUsingExif,
     .exposures = {{1000000, 12}}},
    {.cameras = {{AppleIPhoneX, "iPhone10,6 back camera"}, {AppleIPhone8, "iPhone10,4 back camera"},
                 {AppleIPhone11, "iPhone12,1 back camera"}, {AppleIPhone11Pro, "iPhone12,3 back camera"}},
     .levelsFrom = BaseExpCalcType::kUsingExif,
     .exposures = {{20, -58}, {32, -60}, {40, -61}, {50, -53}, {64, -57}, {100, -55}, {125, -56}, {160, -57},
                   {200, -37}, {250, -5}, {320, 29}, {400, 61}, {500, 93}, {640, 125}, {800, 160},
                   {1000, 190}, {1250, 223}, {1600, 257}, {1000000, 293}}},
    {.cameras = {{AppleIPhone8Plus, "iPhone10,5 back camera"}},
     .levelsFrom = BaseExpCalcType::kUsingExif,
     .exposures = {{25, -69}, {32, -72}, {40, -68}, {50, -69}, {64, -73}, {80, -68}, {100, -69}, {160, -67},
                   {200, -52}, {250, -19}, {320, 13}, {400, 48}, {500, 81}, {640, 116}, {800, 148},
                   {1000, 182}, {1250, 214}, {1600, 250}, {1000000, 282}}},
    {.cameras = {{AppleIPhone11ProMax, "iPhone12,5 back camera"}},
     .levelsFrom = BaseExpCalcType::kUsingExif},
};
// clang-format on

}  // namespace

// The span points into a constant that lives as long as the program, so the database can hand out
// pointers to rows and cameras without copying them.
std::span<const DngBodyData> GetAppleDngData() { return kBodies; }
