#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <vector>

struct _cms_curve_struct;

/// What the profiles of a transform do to the samples of a pixel, in single steps for many pixels at once.
namespace PipelineSteps
{

/// Some pixels, one colour after the other. What lies between the smallest and the largest integer goes from
/// 0 to 1.
struct Block
{
    static constexpr int kPixels = 128;

    alignas(16) float samples[4][kPixels];
    int count;  ///< in use
};

using Table = std::shared_ptr<const std::vector<float>>;

struct Curves
{
    std::array<Table, 4> tables;  ///< by MakeTable; none where there is no sample

    /// Those that go on beyond 0 and 1. Without them, samples there are clamped.
    std::array<std::shared_ptr<const _cms_curve_struct>, 4> formulas;
};

/// Samples of a curve, the closer the darker.
std::vector<float> MakeTable(const _cms_curve_struct* curve);

struct Matrix
{
    std::array<std::array<float, 4>, 3> rows;  ///< the last column is added
};

/// The table of a profile with three or four axes, interpolated as Little CMS does.
struct Grid
{
    typedef float Point __attribute__((vector_size(16)));

    std::shared_ptr<const std::vector<Point>> points;  ///< those of the last axis in sequence
    std::array<int, 4> lastPoint;
    std::array<int, 4> steps;  ///< to the next point of each axis
    int axes;
    bool isTrilinear;
};

// Lab is linear in the cube roots of XYZ, except in the darkest colours.

struct CubeRoots
{
};

struct Cubes
{
};

void Apply(const Curves& curves, Block& block);
void Apply(const Matrix& matrix, Block& block);
void Apply(const Grid& grid, Block& block);
void Apply(const CubeRoots&, Block& block);
void Apply(const Cubes&, Block& block);

/// Brings the samples to 0 to 65535, to be cut.
void ScaleToLevels(Block& block);

}  // namespace PipelineSteps
