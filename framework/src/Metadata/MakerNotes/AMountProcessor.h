#pragma once

#include <Vyk/Metadata/MakerNotes/LensParams.h>

#include "Metadata/MakerNotes/ExifProcessorCommon.h"

/// For the cameras of Minolta and Sony, which name the lenses of their mount by the same numbers.
class VYKExifProcessor_AMount : public VYKExifProcessor_Common
{
public:
    using VYKExifProcessor_Common::VYKExifProcessor_Common;

protected:
    /// Replaces name and ranges by those of the lens that has the number and fits the image, if there is one.
    void TakeMatchingLens(std::uint32_t type, MakerNoteLens& lens) const;

private:
    std::vector<Vyk::SLensInfo> FindCandidates(std::uint32_t type, float focalLength,
                                               MakerNoteLens& lens) const;
};
