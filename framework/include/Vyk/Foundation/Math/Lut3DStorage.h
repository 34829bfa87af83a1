#pragma once

#include <Vyk/Foundation/Export.h>
#include <Vyk/Foundation/Memory/SelfMovable.h>

#include <array>
#include <cstdint>
#include <functional>
#include <span>
#include <string>
#include <vector>

namespace Vyk::Lut3D
{

enum class Sampling
{
    Even = 0,
    DenseNearZero = 1,
};

using Shape = std::array<std::uint64_t, 3>;

/// Samples of a three-dimensional look-up table. The first axis varies fastest, a cell's components are
/// adjacent.
class VYK_API Storage
{
public:
    using IndexToGrayLevel = std::function<float(std::uint64_t)>;

    static constexpr std::uint64_t kDefaultPoints = 65;
    static constexpr std::uint64_t kDefaultComponents = 4;

    explicit Storage(const Shape& shape = {kDefaultPoints, kDefaultPoints, kDefaultPoints},
                     std::uint64_t componentsPerCell = kDefaultComponents);
    Storage(std::vector<float>&& data, const Shape& shape, std::uint64_t componentsPerCell);
    Storage(const Storage&) = default;
    Storage(Storage&&) = default;
    Storage& operator=(const Storage&) = default;
    Storage& operator=(Storage&&) = default;
    virtual ~Storage();

    /// The table that gives back its input, up to the largest value.
    static Storage Initialized(float maxValue, Sampling sampling);

    /// Component c of a cell is indexesToGrayLevels[c] of the cell's index on axis
    /// lutDimensionForComponent[c].
    static Storage Initialized(const Shape& shape, const std::vector<std::uint64_t>& lutDimensionForComponent,
                               const std::vector<IndexToGrayLevel>& indexesToGrayLevels);

    static Storage LoadFromNumpy(const std::string& path);

    std::vector<float>& GetData() { return m_data; }
    const std::vector<float>& GetData() const { return m_data; }
    Shape GetShape() const { return shape_; }
    std::uint64_t GetComponentsPerCell() const { return componentsPerCell_; }

    /// The components of one cell.
    std::span<float> GetValue(unsigned i, unsigned j, unsigned k)
    {
        return {m_data.data() + FirstSample(i, j, k), componentsPerCell_};
    }
    std::span<const float> GetValue(unsigned i, unsigned j, unsigned k) const
    {
        return {m_data.data() + FirstSample(i, j, k), componentsPerCell_};
    }

    bool operator==(const Storage&) const = default;

private:
    std::uint64_t FirstSample(std::uint64_t i, std::uint64_t j, std::uint64_t k) const
    {
        return ((k * shape_[1] + j) * shape_[0] + i) * componentsPerCell_;
    }

    SelfMovable<std::vector<float>> m_data;
    Shape shape_;
    std::uint64_t componentsPerCell_;
};

/// Adds the input values of the first and last grid point of each axis.
class VYK_API StorageWithInputDomain : public Storage
{
public:
    using Domain = std::array<float, 3>;

    StorageWithInputDomain(std::vector<float>&& data, const Shape& shape, std::uint64_t componentsPerCell,
                           const Domain& inputDomainMin, const Domain& inputDomainMax);
    StorageWithInputDomain(const Shape& shape, std::uint64_t componentsPerCell, const Domain& inputDomainMin,
                           const Domain& inputDomainMax);
    StorageWithInputDomain(const StorageWithInputDomain&) = default;
    StorageWithInputDomain(StorageWithInputDomain&&) = default;
    StorageWithInputDomain& operator=(const StorageWithInputDomain&) = default;
    StorageWithInputDomain& operator=(StorageWithInputDomain&&) = default;
    ~StorageWithInputDomain() override;

    static StorageWithInputDomain Initialized(float maxValue);

    Domain GetInputDomainMin() const { return inputDomainMin_; }
    Domain GetInputDomainMax() const { return inputDomainMax_; }

    /// The same table with one more grid point, holding zeros, at the end of every axis.
    StorageWithInputDomain CreateSingleColumnAppendedLUT() const;

private:
    Domain inputDomainMin_;
    Domain inputDomainMax_;
};

}  // namespace Vyk::Lut3D
