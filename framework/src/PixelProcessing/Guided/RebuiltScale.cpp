/*
 * Rebuilds one scale of a pyramid from the filtered coarser scale and the detail that the coarser
 * one lacks. The constructor checks that the sources cover the rectangle and makes the first band;
 * GetRow makes others as rows are asked for, and CopyTo runs through them all. A band is computed
 * by the mixer in one go if there is one, else in separate steps. One band's memory is reused
 * throughout.
 */
#include "PixelProcessing/Guided/RebuiltScale.h"

#include <Vyk/Core/Pixels/PixelData.h>
#include <Vyk/PixelProcessing/Operations/PixelArithmetic.h>

#include "PixelProcessing/Buffers/Operands.h"
#include "PixelProcessing/Guided/PyramidLevel.h"
#include "PixelProcessing/Resize/PreparedResize.h"

#include <algorithm>

namespace Vyk
{

namespace
{

constexpr int kBandHeight = 16;

bool HasSourceOf(const VYKImage& coarser, const RescaleImagePreparedData& step, const Rect& rect)
{
    Rect source;
    // Pixels beyond the border of the coarser image are not demanded, as it has none there.
    return ComputeRescaleImageInputROI(rect, step, source) &&
           coarser.GetValidRect().Includes(source.GetIntersection(Rect::FromSize(coarser.GetSize())));
}

std::unique_ptr<VYKImage> CreateBand(const VYKImageInfo& info)
{
    const Rect rect = info.GetValidRect();
    return CreateLevel(info.GetSize(),
                       {rect.GetTopLeftPoint(), {rect.GetWidth(), std::min(kBandHeight, rect.GetHeight())}});
}

/// Keeps the memory.
void MoveBand(VYKImage& band, const Rect& rect)
{
    // Shifts the origin so that the new top row lies where the old one lay. From row 100 to 116
    // the origin goes back by 16 rows. The distance needs the old rectangle, so that one is
    // replaced last.
    const int distance = rect.GetY() - band.GetValidRect().GetY();
    band.SetChannelBufferAddress(GetPlane(band).GetPixel<std::byte>(0, -distance), 0);
    band.SetVirtualFullResRect(rect);
}

}  // namespace

RebuiltScale::RebuiltScale(const VYKImage& original, const VYKImage& coarser, const VYKImage& filtered,
                           const RescaleImagePreparedData& step, const Rect& rect)
    : original_(original),
      coarser_(coarser),
      filtered_(filtered),
      step_(step),
      mixer_(FindMixer(coarser, original, step)),
      info_(original.GetSize(), kSampleType16s, kSampleLayoutY)
{
    info_.SetVirtualFullResRect(rect);
    isValid_ = !rect.IsEmpty() && original.GetValidRect().Includes(rect) &&
               HasSourceOf(coarser, step, rect) && HasSourceOf(filtered, step, rect);
    if (!isValid_) return;
    band_ = CreateBand(info_);
    isValid_ = band_ != nullptr;
    // The new band already carries the rectangle of the first rows. GetRow compares rectangles
    // only and would take its empty pixels for finished ones.
    if (isValid_) MakeBand(rect.GetY());
}

const std::int16_t* RebuiltScale::GetRow(int y)
{
    const Rect all = info_.GetValidRect(), band = band_->GetValidRect();
    // Bands are counted from the top of the rectangle: if that is 5, row 40 lies in the band that
    // starts at 37. Going back to an earlier band computes it again.
    if (y < band.GetTop() || y > band.GetBottom()) MakeBand(y - (y - all.GetY()) % kBandHeight);
    return made_.GetPixel<std::int16_t>(all.GetX(), y);
}

void RebuiltScale::CopyTo(VYKImage& image)
{
    const Rect rect = info_.GetValidRect();
    // A band is complete before its first row is written, so the target may replace rows of the
    // original that were already used.
    for (int y = rect.GetTop(); y <= rect.GetBottom(); ++y)
        std::copy_n(GetRow(y), rect.GetWidth(), GetPlane(image).GetPixel<std::int16_t>(rect.GetX(), y));
}

void RebuiltScale::MakeBand(int top)
{
    const Rect all = info_.GetValidRect();
    // The last band may be shorter: 40 rows give 16, 16 and 8.
    const Rect rect = Rect(all.GetX(), top, all.GetWidth(), kBandHeight).GetIntersection(all);
    MoveBand(*band_, rect);
    // The address has changed with the move, so the plane is fetched anew.
    made_ = GetPlane(*band_);
    // A failure in the steps sticks, even if later bands succeed.
    if (mixer_)
        mixer_->ResizeWithDetail(GetPlane(filtered_), GetPlane(coarser_), GetPlane(original_), made_, rect);
    else
        isValid_ &= MakeBandInSteps(rect);
}

bool RebuiltScale::MakeBandInSteps(const Rect& rect)
{
    const auto plain = CreateLevel(info_.GetSize(), rect);
    if (!plain || !RescaleImageROI(coarser_, *plain, rect, step_) ||
        !RescaleImageROI(filtered_, *band_, rect, step_))
        return false;
    // Original minus upsampled coarser is the detail, which is then added to the upsampled
    // filtered scale. Samples of 100, 90 and 95 give a detail of 10 and a result of 105. The
    // difference overwrites the plain band.
    const auto original = original_.GetSubPixelData(rect);
    const auto detail = plain->GetPixelData(), made = band_->GetPixelData();
    return original && detail && made && ip_ipp::SubtractPixelData(*original, *detail, *detail) &&
           ip_ipp::AddPixelData(*made, *detail, *made);
}

}  // namespace Vyk
