/*
 * Turns a radius into the weights of a one-dimensional blur kernel. The radius becomes a sigma,
 * directly or by table, and its square, the variance, selects a set of box filters. These are
 * convolved with each other, and a last filter of three weights adds the variance that the boxes
 * lack.
 */
#include "PixelProcessing/Buffers/BoxcarKernel.h"

#include "Foundation/Log/FrameworkLog.h"

#include <numeric>
#include <string_view>

namespace Vyk
{

namespace
{

/// By the radius in tenths of a pixel.
constexpr float kBoxcarRadiusToSigma[] = {
    0.1f,  0.1f,  0.265f, 0.531f, 0.619f, 0.656f, 0.74f,  0.829f, 0.902f, 0.99f,  1.0f,   1.15f, 1.25f,
    1.37f, 1.4f,  1.5f,   1.59f,  1.71f,  1.79f,  1.885f, 1.933f, 2.0f,   2.0f,   2.0f,   2.3f,  2.3f,
    2.45f, 2.58f, 2.71f,  2.71f,  2.94f,  2.94f,  3.07f,  3.14f,  3.33f,  3.357f, 3.357f, 3.7f,  3.7f,
    3.75f, 4.0f,  4.0f,   4.1f,   4.1f,   4.315f, 4.385f, 4.385f, 4.6f,   4.68f,  4.8f,   5.0f};

/// By the variance in quarters: each digit is the size of a box. The variance of the boxes falls short by
/// less than a half.
constexpr std::string_view kBoxcarBoxTable[] = {
    "",       "",       "22",     "22",     "2222",   "223",    "24",     "22223",  "2224",   "234",
    "22333",  "22234",  "22225",  "2235",   "23334",  "22344",  "22245",  "2345",   "2255",   "23444",
    "22445",  "22355",  "224444", "223445", "222455", "23455",  "22555",  "234445", "22366",  "223555",
    "24555",  "223366", "23466",  "234555", "233556", "233466", "223566", "33566",  "222666", "334466",
    "234566", "23477",  "22577",  "35557",  "224477", "223577", "24577",  "222677", "234667", "234577",
    "22777",  "35577",  "26667",  "223777", "24777",  "236667", "55577",  "234777", "225777", "234588",
    "224778", "345578", "255578", "223788", "236678", "235778", "222888", "226778", "225788", "256777",
    "224888", "246778", "245788", "237778", "244888", "235888", "227788", "226888", "257778", "256788",
    "247788", "336789", "22999",  "246699", "236889", "236799", "228888", "446699", "226899", "346799",
    "248888", "566689", "246899", "556699", "237899", "366889", "277888", "356899", "227999", "266899",
    "477888"};

// Full convolution of two weight lists, hence the length of both less one. Neither may be empty,
// or the size would wrap around. Sums of 1 stay 1.
std::vector<double> Multiply(const std::vector<double>& a, const std::vector<double>& b)
{
    std::vector<double> product(a.size() + b.size() - 1);
    for (std::size_t i = 0; i < a.size(); ++i)
        for (std::size_t j = 0; j < b.size(); ++j)
            product[i + j] += a[i] * b[j];
    return product;
}

std::vector<float> MakeKernel(double variance)
{
    std::vector<double> weights{1};
    double missing = variance;
    // Variances add up under convolution, so a set of boxes can be chosen by its total. Variance 1
    // selects 2222, four boxes of 1/4 each, and gives 1, 4, 6, 4, 1 over 16. An entry needs an
    // even number of even digits, or the kernel would have no middle weight.
    for (const char digit : kBoxcarBoxTable[static_cast<int>(4 * variance)])
    {
        const int size = digit - '0';
        weights = Multiply(weights, std::vector<double>(size, 1.0 / size));
        // The variance of a box of n equal weights is (n * n - 1) / 12.
        missing -= (size * size - 1) / 12.0;
    }
    // Three more weights make up for the rest.
    if (missing > 0x1p-15) weights = Multiply(weights, {missing / 2, 1 - missing, missing / 2});
    // A single weight would change nothing, and an empty list tells the caller so.
    if (weights.size() == 1) return {};
    return {weights.begin(), weights.end()};
}

}  // namespace

std::optional<std::vector<float>> MakeBoxcarKernel(float radius, BoxcarRadiusMapping mapping)
{
    if (mapping != BoxcarRadiusMapping::Direct && mapping != BoxcarRadiusMapping::Tabulated)
        return FailFmt<std::nullopt>("{}: unsupported mapping type", "Vyk::Compute_BoxcarFilter");
    // Keeps both table lookups in range and, as a negation, refuses NaN too.
    if (!(radius >= 0 && radius <= kLargestBoxcarRadius)) return std::nullopt;
    // The table is read at the nearest tenth: radius 1 gives index 10 and a sigma of 1.
    const double sigma = mapping == BoxcarRadiusMapping::Direct
                             ? radius
                             : kBoxcarRadiusToSigma[static_cast<int>(radius / 0.1f + 0.5f)];
    return MakeKernel(sigma * sigma);
}

}  // namespace Vyk
