/*
 * Sets fixed lens ranges for two drone bodies, in tenths: 200/10 to 700/10 is 20-70 mm. Other
 * bodies succeed without lens tags.
 */
#include "Metadata/MakerNotes/ParrotMakerNote.h"

#include <Vyk/Metadata/Query/BodyTypes.h>

bool VYKExifProcessor_Parrot::VykCommonTags_LensInfos()
{
    using Rational = Vyk::Rational_T<unsigned int>;
    if (body_ == ParrotAnafi)
        return SetLensTags({.info = LensInfo{Rational(200, 10), {700, 10}, {24, 10}, {24, 10}}});
    if (body_ == ParrotAnafiAi)
        return SetLensTags({.info = LensInfo{Rational(240, 10), {240, 10}, {20, 10}, {20, 10}}});
    return true;
}
