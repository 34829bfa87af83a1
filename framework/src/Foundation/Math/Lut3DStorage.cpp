/*
 * Creates, loads and enlarges three-dimensional lookup tables of floats. The samples lie in one
 * flat vector, with the components of a cell side by side and the first dimension running fastest;
 * Fill and the copying of rows depend on that order. Fill computes the levels along the axes first
 * and then spreads them over the cells, so a level function runs once per grid point of its axis
 * and not once per cell.
 */
#include <Vyk/Foundation/Math/Lut3DStorage.h>

#include "Foundation/Errors/Checks.h"
#include "Foundation/Files/NpyHeader.h"

#include <algorithm>
#include <cstddef>

namespace Vyk::Lut3D
{

namespace
{

/// The last grid point repeats the value of the one before.
constexpr std::uint64_t kLastDistinctIndex = 63;

// Returns a function from grid index to level. Both curves start at zero and reach maxValue at
// index 63; larger indexes are held there.
Storage::IndexToGrayLevel GetGrayLevels(float maxValue, Sampling sampling)
{
    if (sampling == Sampling::Even)
        return [step = maxValue / kLastDistinctIndex](std::uint64_t index) {
            return static_cast<float>(std::min(index, kLastDistinctIndex)) * step;
        };
    // Small levels get more grid points: for a maxValue of 1, index 1 gives 0.1 / 68.3, about
    // 0.0015, where even steps give 0.0159. Index 63 gives 6.3 / 6.3 = 1. The divisor stays at 6.3
    // or more because the index is capped.
    return [scale = 0.1f * maxValue](std::uint64_t index) {
        const float point = static_cast<float>(std::min(index, kLastDistinctIndex));
        return point * scale / (69.3f - point);
    };
}

// Component c of a cell depends on one grid index alone, that of dimension
// lutDimensionForComponent[c]. With {0, 1, 2}, cell (i, j, k) gets the levels of i, j and k.
// Components without a function keep their value.
void Fill(Storage& lut, const std::vector<std::uint64_t>& lutDimensionForComponent,
          const std::vector<Storage::IndexToGrayLevel>& indexesToGrayLevels)
{
    VYK_PRECONDITION(indexesToGrayLevels.size() <= lut.GetComponentsPerCell());
    VYK_PRECONDITION(indexesToGrayLevels.size() == lutDimensionForComponent.size());

    const Shape shape = lut.GetShape();
    std::vector<std::vector<float>> levels;
    for (std::size_t component = 0; component < indexesToGrayLevels.size(); ++component)
    {
        std::vector<float>& values = levels.emplace_back(shape.at(lutDimensionForComponent[component]));
        for (std::size_t index = 0; index < values.size(); ++index)
            values[index] = indexesToGrayLevels[component](index);
    }

    // Moves on by a whole cell per step, so the loops must nest with dimension 0 innermost. In a
    // 65 x 65 x 65 table with 3 components, cell (1, 2, 0) begins at (1 + 2 * 65) * 3 = 393.
    float* cell = lut.GetData().data();
    Shape index{};
    for (index[2] = 0; index[2] < shape[2]; ++index[2])
        for (index[1] = 0; index[1] < shape[1]; ++index[1])
            for (index[0] = 0; index[0] < shape[0]; ++index[0], cell += lut.GetComponentsPerCell())
                for (std::size_t component = 0; component < levels.size(); ++component)
                    cell[component] = levels[component][index[lutDimensionForComponent[component]]];
}

void FillIdentity(Storage& lut, float maxValue, Sampling sampling)
{
    Fill(lut, {0, 1, 2}, std::vector(3, GetGrayLevels(maxValue, sampling)));
}

}  // namespace

Storage::Storage(const Shape& shape, std::uint64_t componentsPerCell)
    : m_data(shape[0] * shape[1] * shape[2] * componentsPerCell),
      shape_(shape),
      componentsPerCell_(componentsPerCell)
{
}

Storage::Storage(std::vector<float>&& data, const Shape& shape, std::uint64_t componentsPerCell)
    : m_data(std::move(data)), shape_(shape), componentsPerCell_(componentsPerCell)
{
    // The parameter has been moved from by now, so the check has to use the member.
    VYK_CONDITION(m_data.size() == shape[0] * shape[1] * shape[2] * componentsPerCell);
}

Storage::~Storage() = default;

Storage Storage::Initialized(float maxValue, Sampling sampling)
{
    Storage lut;
    // For another Sampling the table is returned as constructed.
    if (sampling == Sampling::Even || sampling == Sampling::DenseNearZero)
        FillIdentity(lut, maxValue, sampling);
    return lut;
}

Storage Storage::Initialized(const Shape& shape, const std::vector<std::uint64_t>& lutDimensionForComponent,
                             const std::vector<IndexToGrayLevel>& indexesToGrayLevels)
{
    Storage lut(shape);
    Fill(lut, lutDimensionForComponent, indexesToGrayLevels);
    return lut;
}

Storage Storage::LoadFromNumpy(const std::string& path)
{
    NPYElementType elementType;
    const NPYArray array = ReadNPYArray_throws(path, elementType);
    const SampleType type = GetSampleTypeOfNPYElement_throws(elementType);
    VYK_CONDITION(type == Vyk::kSampleType32f);

    std::vector<float> data(array.data.size() / sizeof(float));
    std::ranges::copy(array.data, reinterpret_cast<std::byte*>(data.data()));
    // The fourth dimension counts the components. For 33, 33, 33 and 3, the constructor expects
    // 107811 floats.
    return Storage(std::move(data), {array.dims[0], array.dims[1], array.dims[2]}, array.dims[3]);
}

StorageWithInputDomain::StorageWithInputDomain(std::vector<float>&& data, const Shape& shape,
                                               std::uint64_t componentsPerCell, const Domain& inputDomainMin,
                                               const Domain& inputDomainMax)
    : Storage(std::move(data), shape, componentsPerCell),
      inputDomainMin_(inputDomainMin),
      inputDomainMax_(inputDomainMax)
{
}

StorageWithInputDomain::StorageWithInputDomain(const Shape& shape, std::uint64_t componentsPerCell,
                                               const Domain& inputDomainMin, const Domain& inputDomainMax)
    : Storage(shape, componentsPerCell), inputDomainMin_(inputDomainMin), inputDomainMax_(inputDomainMax)
{
}

StorageWithInputDomain::~StorageWithInputDomain() = default;

// The input domain is 0 to 1 in each dimension, whatever maxValue is; that scales the stored
// levels alone.
StorageWithInputDomain StorageWithInputDomain::Initialized(float maxValue)
{
    StorageWithInputDomain lut({kDefaultPoints, kDefaultPoints, kDefaultPoints}, kDefaultComponents,
                               {0, 0, 0}, {1, 1, 1});
    FillIdentity(lut, maxValue, Sampling::Even);
    return lut;
}

// Adds one grid point at the end of each dimension and leaves the new cells zero: from 2 x 2 x 2,
// 8 of the 27 cells are copied and 19 stay zero. The input domain is taken over unchanged.
StorageWithInputDomain StorageWithInputDomain::CreateSingleColumnAppendedLUT() const
{
    const Shape shape = GetShape();
    StorageWithInputDomain larger({shape[0] + 1, shape[1] + 1, shape[2] + 1}, GetComponentsPerCell(),
                                  inputDomainMin_, inputDomainMax_);
    // Rows are copied one by one because those of the larger table are a cell longer, which shifts
    // the start of each following row.
    for (unsigned k = 0; k < shape[2]; ++k)
        for (unsigned j = 0; j < shape[1]; ++j)
            std::copy_n(GetValue(0, j, k).data(), shape[0] * GetComponentsPerCell(),
                        larger.GetValue(0, j, k).data());
    return larger;
}

}  // namespace Vyk::Lut3D
