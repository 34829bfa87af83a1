#pragma once

#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/PixelProcessing/Operations/BordersManagementMode.h>

#include <functional>
#include <memory>

namespace VykTest
{

/// An image inside a larger one, filled with noise: whole numbers, in floats quarters, so that small sums are
/// exact. Whoever writes into the pixels around it fails the test.
class PixelRegion
{
public:
    using Formula = std::function<double(int x, int y, int plane)>;

    PixelRegion(Vyk::SampleType type, Vyk::SampleLayout layout, int width, int height, unsigned seed = 1);
    PixelRegion(Vyk::SampleType type, Vyk::SampleLayout layout, int width, int height, const Formula& value);
    ~PixelRegion();
    PixelRegion(const PixelRegion&) = delete;

    Vyk::PixelData& operator*() const { return *pixels_; }

    double Get(int x, int y, int plane = 0) const;

    /// Also for places outside the image, by mirrorBorder, replicateEdgesBorder, loopImage or zeroPadding.
    double Get(int x, int y, int plane, Vyk::BordersManagementMode mode) const;

    void Fill(const Formula& value);
    void Expect(const Formula& value, double tolerance = 0) const;

private:
    double Noise(int x, int y, int plane) const;

    unsigned seed_;
    std::unique_ptr<Vyk::PixelData> whole_;
    std::unique_ptr<Vyk::PixelData> pixels_;
};

}  // namespace VykTest
