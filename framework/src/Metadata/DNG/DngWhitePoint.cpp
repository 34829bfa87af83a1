#include <Vyk/Metadata/DNG/DngWhitePoint.h>

#include <algorithm>
#include <cmath>

namespace Vyk
{

namespace
{

constexpr float kTintScale = -3000;

/// A line of colours that look as warm as a black body, which Robertson's method interpolates.
struct Isotherm
{
    float mired;  ///< 1,000,000 divided by kelvin
    float u;      ///< of the black body, in the CIE 1960 diagram
    float v;
    float slope;
};

constexpr Isotherm kIsotherms[] = {
    {0, 0.18006F, 0.26352F, -0.24341F},   {10, 0.18066F, 0.26589F, -0.25479F},
    {20, 0.18133F, 0.26846F, -0.26876F},  {30, 0.18208F, 0.27119F, -0.28539F},
    {40, 0.18293F, 0.27407F, -0.3047F},   {50, 0.18388F, 0.27709F, -0.32675F},
    {60, 0.18494F, 0.28021F, -0.35156F},  {70, 0.18611F, 0.28342F, -0.37915F},
    {80, 0.1874F, 0.28668F, -0.40955F},   {90, 0.1888F, 0.28997F, -0.44278F},
    {100, 0.19032F, 0.29326F, -0.47888F}, {125, 0.19462F, 0.30141F, -0.58204F},
    {150, 0.19962F, 0.30921F, -0.70471F}, {175, 0.20525F, 0.31647F, -0.84901F},
    {200, 0.21142F, 0.32312F, -1.0182F},  {225, 0.21807F, 0.32909F, -1.2168F},
    {250, 0.22511F, 0.33439F, -1.4512F},  {275, 0.23247F, 0.33904F, -1.7298F},
    {300, 0.2401F, 0.34308F, -2.0637F},   {325, 0.24792F, 0.34655F, -2.4681F},
    {350, 0.25591F, 0.34951F, -2.9641F},  {375, 0.264F, 0.352F, -3.5814F},
    {400, 0.27218F, 0.35407F, -4.3633F},  {425, 0.28039F, 0.35577F, -5.3762F},
    {450, 0.28863F, 0.35714F, -6.7262F},  {475, 0.29685F, 0.35823F, -8.5955F},
    {500, 0.30505F, 0.35907F, -11.324F},  {525, 0.3132F, 0.35968F, -15.628F},
    {550, 0.32129F, 0.36011F, -23.325F},  {575, 0.32931F, 0.36038F, -40.77F},
    {600, 0.33724F, 0.36051F, -116.45F},
};

/// Of length 1, along the line.
Vector2D_T<float> GetDirection(const Isotherm& line)
{
    const float length = std::sqrt(1 + line.slope * line.slope);
    return {1 / length, line.slope / length};
}

/// The share is that of a.
Vector2D_T<float> BlendDirections(const Vector2D_T<float>& a, const Vector2D_T<float>& b, float share)
{
    const float u = a.x * share + b.x * (1 - share);
    const float v = a.y * share + b.y * (1 - share);
    const float length = std::sqrt(u * u + v * v);
    return {u / length, v / length};
}

constexpr Matrix33<float> kBradford(0.8951F, 0.2664F, -0.1614F, -0.7502F, 1.7135F, 0.0367F, 0.0389F, -0.0685F,
                                    1.0296F);
constexpr Matrix33<float> kInverseBradford(0.9869929F, -0.1470543F, 0.1599627F, 0.4323053F, 0.5183603F,
                                           0.0492912F, -0.0085287F, 0.0400428F, 0.9684867F);

}  // namespace

DNGTemperature::DNGTemperature(const Vector2D_T<float>& xy)
{
    const float scale = 1.5F - xy.x + 6 * xy.y;
    const float u = 2 * xy.x / scale;
    const float v = 3 * xy.y / scale;
    const auto getDistance = [&](const Isotherm& line) {
        const auto [du, dv] = GetDirection(line);
        return (v - line.v) * du - (u - line.u) * dv;
    };
    // The colour lies between the last line above it and the next one.
    const Isotherm* next = std::begin(kIsotherms) + 1;
    while (next != std::end(kIsotherms) - 1 && getDistance(*next) > 0)
        ++next;
    const Isotherm& previous = next[-1];
    const float beyond = -std::min(getDistance(*next), 0.0F);
    const float share = next == std::begin(kIsotherms) + 1 ? 0 : beyond / (getDistance(previous) + beyond);

    temperature_ = 1e6F / (previous.mired * share + next->mired * (1 - share));
    const auto [du, dv] = BlendDirections(GetDirection(previous), GetDirection(*next), share);
    tint_ = ((u - (previous.u * share + next->u * (1 - share))) * du +
             (v - (previous.v * share + next->v * (1 - share))) * dv) *
            kTintScale;
}

Vector2D_T<float> DNGTemperature::ComputeXYCoord() const
{
    const float mired = 1e6F / temperature_;
    const Isotherm* next = std::begin(kIsotherms) + 1;
    while (next != std::end(kIsotherms) - 1 && mired >= next->mired)
        ++next;
    const Isotherm& previous = next[-1];
    const float share = (next->mired - mired) / (next->mired - previous.mired);
    const auto [du, dv] = BlendDirections(GetDirection(previous), GetDirection(*next), share);
    const float u = previous.u * share + next->u * (1 - share) + du * tint_ / kTintScale;
    const float v = previous.v * share + next->v * (1 - share) + dv * tint_ / kTintScale;
    const float scale = u - 4 * v + 2;
    return {1.5F * u / scale, v / scale};
}

Vector2D_T<float> DngXY::XYZtoXY(const Vector3<float>& xyz)
{
    const float sum = xyz[0] + xyz[1] + xyz[2];
    return sum > 0 ? Vector2D_T<float>{xyz[0] / sum, xyz[1] / sum} : kD50;
}

Vector3<float> DngXY::XYtoXYZ(const Vector2D_T<float>& xy)
{
    constexpr float kLowest = 0.000001F;
    constexpr float kHighest = 0.999999F;
    float x = std::clamp(xy.x, kLowest, kHighest);
    float y = std::clamp(xy.y, kLowest, kHighest);
    if (const float sum = x + y; sum > kHighest)
    {
        x *= kHighest / sum;
        y *= kHighest / sum;
    }
    return {x / y, 1, (1 - x - y) / y};
}

float ComputeBlendFactor(float temperature1, float temperature2, float temperature)
{
    if (temperature <= temperature1) return 1;
    if (temperature >= temperature2) return 0;
    return (1 / temperature - 1 / temperature2) / (1 / temperature1 - 1 / temperature2);
}

Matrix33<float> ComputeAdaptationChromaticMatrix(const Vector2D_T<float>& source,
                                                 const Vector2D_T<float>& destination)
{
    const Vector3<float> from = kBradford * DngXY::XYtoXYZ(source);
    const Vector3<float> to = kBradford * DngXY::XYtoXYZ(destination);
    Matrix33<float> scaled = kBradford;
    for (int row = 0; row < 3; ++row)
    {
        const float gain = from[row] > 0 ? std::max(std::max(to[row], 0.0F) / from[row], 0.1F) : 10;
        for (int column = 0; column < 3; ++column)
            scaled(row, column) *= gain;
    }
    return kInverseBradford * scaled;
}

Vector3<float> ComputeInverseWhiteBalance(const Matrix33<float>& xyzToCamera, const Vector2D_T<float>& white)
{
    Vector3<float> neutral = xyzToCamera * DngXY::XYtoXYZ(white);
    const float largest = std::ranges::max(neutral.values);
    for (float& component : neutral.values)
        component = std::max(component / largest, 0.001F);
    return neutral;
}

}  // namespace Vyk
