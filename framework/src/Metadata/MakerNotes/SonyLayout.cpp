/*
 * Tells from a fixed list of bodies whether bytes trail the maker note; a body that is not listed
 * has none.
 */
#include "Metadata/MakerNotes/SonyLayout.h"

#include <Vyk/Metadata/Query/BodyTypes.h>

#include <algorithm>

bool SonyMakerNoteHasTrailingData(BodyType body)
{
    static constexpr BodyType kBodies[] = {SonyA350, SonyA700, SonyA900, SonyA300, SonyA200, SonyA850,
                                           SonyA230, SonyA330, SonyA380, SonyA290, SonyA390};
    return std::ranges::find(kBodies, body) != std::end(kBodies);
}
