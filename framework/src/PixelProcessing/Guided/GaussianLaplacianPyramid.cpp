/*
 * Builds a pyramid of ever coarser copies of an image and, on request, the details lost between
 * neighbouring levels. ComputeGaussianLaplacianPyramid alternates two steps: AppendCoarser
 * rescales the last Gaussian level to the next one, then AppendDetail scales that back up and
 * subtracts. The second step needs the coarser level that the first has just appended.
 */
#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/Core/Pixels/PixelDataChecks.h>
#include <Vyk/PixelProcessing/Guided/GaussianLaplacianPyramid.h>
#include <Vyk/PixelProcessing/Operations/PixelArithmetic.h>

#include "Foundation/Errors/Checks.h"
#include "PixelProcessing/Guided/FilterMargin.h"
#include "PixelProcessing/Guided/PyramidLevel.h"

namespace Vyk
{

namespace
{

constexpr const char* kName = "Vyk::ComputeGaussianLaplacianPyramid";

bool AppendCoarser(const Size& size, const Rect& rect, std::vector<std::unique_ptr<VYKImage>>& gaussian)
{
    auto level = CreateLevel(size, rect);
    if (!level) return FailFmt("{}: Cannot create input image copy", kName);
    if (!RescaleLevel(*gaussian.back(), *level))
        return FailFmt("{}: Cannot downsample image in gaussian pyramid at scale {}", kName,
                       gaussian.size() - 1);
    // Appended only when it is filled, so a failure leaves just finished levels in the vector.
    gaussian.push_back(std::move(level));
    return true;
}

bool AppendDetail(const VYKImage& fine, const VYKImage& coarse, const Rect& rect,
                  std::vector<std::unique_ptr<VYKImageLocal>>& laplacian)
{
    auto level = CreateLevel(fine.GetSize(), rect);
    if (!level) return FailFmt("{}: Cannot create gaussian upsampled image", kName);
    if (!RescaleLevel(coarse, *level))
        return FailFmt("{}: Cannot upsample gaussian image at scale {}", kName, laplacian.size());
    const auto finePixels = fine.GetSubPixelData(rect);
    const auto pixels = level->GetPixelData();
    // The upsampled level is both operand and result, which spares a third image. The fine level
    // is cut to the same rectangle, so that the two match pixel by pixel.
    if (!finePixels || !pixels || !ip_ipp::SubtractPixelData(*finePixels, *pixels, *pixels))
        return FailFmt("{}: SubtractPixelData fails at scale {}", kName, laplacian.size());
    laplacian.push_back(std::move(level));
    return true;
}

}  // namespace

bool ComputeGaussianLaplacianPyramid(const VYKImage& inputImage, const std::vector<Size>& sizes,
                                     const LaplacianPyramid& mode, const std::vector<Rect>& inRois,
                                     const std::vector<Rect>& outRois,
                                     const MGFFilterBase::Parameters& parameters,
                                     std::vector<std::unique_ptr<VYKImage>>& gaussian,
                                     std::vector<std::unique_ptr<VYKImageLocal>>& laplacian)
{
    const int nScales = parameters.nScales;
    // clang-format off
    VYK_REQUIRE(false, CheckPixelDataTypesLayouts(inputImage, { kSampleType16s }, { kSampleLayoutY }) && "Input must be in 16s single plan format.");
    // clang-format on
    VYK_REQUIRE(false, nScales > 0 && "Number of level in pyramid must be > 0");
    // Entry 0 of sizes and inRois is not read, as the finest level is the input itself, nor is the
    // last entry of outRois used.
    VYK_REQUIRE(false, std::ssize(sizes) >= nScales && std::ssize(inRois) >= nScales &&
                           std::ssize(outRois) >= nScales);

    const bool withLaplacian = mode == LaplacianPyramid::WithLaplacian;
    auto finest = std::make_unique<VYKImage>(inputImage);  // which may be a level of the old pyramids
    // Clearing may destroy inputImage, so from here on only the copy may be used.
    gaussian.clear();
    // Without details the caller's laplacian stays as it was.
    if (withLaplacian) laplacian.clear();
    gaussian.push_back(std::move(finest));
    // With 4 scales this runs 3 times and gives 4 Gaussian levels but 3 of details, since the
    // coarsest has nothing below it to compare with.
    for (int i = 0; i + 1 < nScales; ++i)
    {
        if (!AppendCoarser(sizes[i + 1], inRois[i + 1], gaussian)) return false;
        // Details are made only where the guided filter will read them: for radius 8, 16 pixels
        // around outRois[i], cut off at the edges of the level.
        const Rect read =
            AddFilterMargin(outRois[i], parameters.radius, Rect::FromSize(gaussian[i]->GetSize()));
        if (withLaplacian && !AppendDetail(*gaussian[i], *gaussian[i + 1], read, laplacian)) return false;
    }
    return true;
}

}  // namespace Vyk
