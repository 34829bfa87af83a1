/*
 * Checks the layout, the ready-made grids, the enlargement and the file loading of
 * three-dimensional lookup tables. Most tables are filled with the running numbers from Count, so
 * that a value read back tells which position it came from. Generated grids are checked against
 * values worked out from the index along one axis.
 */
#include <Vyk/Foundation/Files/NpyArray.h>
#include <Vyk/Foundation/Math/Lut3DJson.h>
#include <Vyk/Foundation/Math/Lut3DStorage.h>

#include "Support/TemporaryFolder.h"

#include <cstring>
#include <numeric>

#include <gtest/gtest.h>
#include <nlohmann/json.hpp>

using namespace Vyk;
using Lut3D::Storage;
using Lut3D::StorageWithInputDomain;

namespace
{

// Starts at 1 and not at 0, so that no entry can be mistaken for a cleared one.
std::vector<float> Count(std::size_t size)
{
    std::vector<float> values(size);
    std::iota(values.begin(), values.end(), 1.0f);
    return values;
}

}  // namespace

TEST(Lut3DStorage, FirstAxisVariesFastest)
{
    const Storage lut(Count(96), {2, 3, 4}, 4);
    EXPECT_EQ(lut.GetValue(1, 2, 3).size(), 4u);
    // The node is 1 + 2 * (2 + 3 * 3) = 23. With 4 components each, its first one is at position
    // 92, which holds 93.
    EXPECT_EQ(lut.GetValue(1, 2, 3)[0], 93);
    // A grid of 1 x 2 x 2 with 2 components needs 8 values, so 10 are refused.
    EXPECT_THROW(Storage(Count(10), {1, 2, 2}, 2), std::runtime_error);
    EXPECT_EQ(nlohmann::json(lut).size(), 96u);
    EXPECT_TRUE(nlohmann::json(Storage({0, 3, 4})).is_array());
}

TEST(Lut3DStorage, IdentityGridsSpanTheWholeRange)
{
    // A component depends on its own axis alone: the first one stays 0 although the other two
    // indices are at 64. Index 63 already reaches the full 2.0 and index 64 gives the same, which
    // is why the even step is 2/63.
    const auto check = [](const Storage& lut, float middle) {
        EXPECT_EQ(lut.GetValue(0, 64, 64)[0], 0.0f);
        EXPECT_FLOAT_EQ(lut.GetValue(32, 0, 0)[0], middle);
        EXPECT_FLOAT_EQ(lut.GetValue(0, 32, 0)[1], middle);
        EXPECT_FLOAT_EQ(lut.GetValue(0, 0, 32)[2], middle);
        EXPECT_NEAR(lut.GetValue(63, 0, 0)[0], 2.0f, 1e-5f);
        EXPECT_NEAR(lut.GetValue(64, 0, 0)[0], 2.0f, 1e-5f);
        EXPECT_EQ(lut.GetValue(64, 64, 64)[3], 0.0f);
    };
    check(Storage::Initialized(2.0f, Lut3D::Sampling::Even), 2.0f * 32 / 63);
    // The middle is about 0.17 here against 1.02 for even sampling, so half of the indices cover
    // less than a tenth of the range.
    check(Storage::Initialized(2.0f, Lut3D::Sampling::DenseNearZero), 2.0f * 3.2f / 37.3f);
    check(StorageWithInputDomain::Initialized(2.0f), 2.0f * 32 / 63);
}

TEST(Lut3DStorage, ComponentsFollowTheirAxis)
{
    const auto square = [](std::uint64_t index) { return static_cast<float>(index * index); };
    // The second list names the axis for each component: the first follows axis 2, where index 3
    // gives 9, and the second follows axis 1, where index 2 gives 4.
    const Storage lut = Storage::Initialized({2, 3, 4}, {2, 1}, {square, square});
    EXPECT_EQ(lut.GetValue(0, 2, 3)[0], 9);
    EXPECT_EQ(lut.GetValue(0, 2, 3)[1], 4);
    EXPECT_THROW(Storage::Initialized({2, 3, 4}, {2, 1, 0}, {square, square}), std::runtime_error);
    // The axis and function lists agree in length here, so it is the number of five components
    // that is refused.
    EXPECT_THROW(
        Storage::Initialized({2, 3, 4}, {0, 0, 0, 0, 0}, std::vector<Storage::IndexToGrayLevel>(5, square)),
        std::runtime_error);
}

TEST(Lut3DStorage, AppendedColumnHoldsZeros)
{
    const StorageWithInputDomain lut(Count(24), {2, 2, 2}, 3, {0, 0, 0}, {1, 2, 3});
    const StorageWithInputDomain larger = lut.CreateSingleColumnAppendedLUT();
    EXPECT_EQ(larger.GetInputDomainMax(), lut.GetInputDomainMax());
    // The grid grows from 2 to 3 nodes along each axis, so any index of 2 lies in the new part.
    // The smaller table is read only when all indices are below 2, within its bounds.
    for (unsigned k = 0; k < 3; ++k)
        for (unsigned j = 0; j < 3; ++j)
            for (unsigned i = 0; i < 3; ++i)
                EXPECT_EQ(larger.GetValue(i, j, k)[2],
                          std::max({i, j, k}) == 2 ? 0 : lut.GetValue(i, j, k)[2]);
}

TEST(Lut3DStorage, LoadsFloatArraysOnly)
{
    const VykTest::TemporaryFolder folder;
    const Storage lut(Count(96), {2, 3, 4}, 4);
    NPYArray array{{2, 3, 4, 4}, false, std::vector<std::byte>(96 * sizeof(float))};
    std::memcpy(array.data.data(), lut.GetData().data(), array.data.size());
    WriteNPYArray_throws(folder.File("a.npy"), array, typeid(float));
    EXPECT_EQ(Storage::LoadFromNumpy(folder.File("a.npy")), lut);
    // A grid with an axis of length 0 is a valid file and loads as an empty table.
    WriteNPYArray_throws(folder.File("a.npy"), {{0, 3, 4, 4}, false, {}}, typeid(float));
    EXPECT_TRUE(Storage::LoadFromNumpy(folder.File("a.npy")).GetData().empty());
    // Writing this type has to succeed, as it stands outside the expectation. The refusal must
    // come from loading.
    WriteNPYArray_throws(folder.File("a.npy"), array, typeid(unsigned char));
    EXPECT_THROW(Storage::LoadFromNumpy(folder.File("a.npy")), std::runtime_error);
}
