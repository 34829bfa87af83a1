/*
 * Maps a body to the one whose gains or matrices serve for it, by looking for the group that holds
 * it and taking the first member. Matrices are shared more widely than gains, so their lookup
 * starts from the result of the other.
 */
#include "Cameras/Color/SharedColors.h"

#include <algorithm>
#include <initializer_list>
#include <span>

namespace
{

/// The others have the colours of the first.
using Group = std::initializer_list<BodyType>;

constexpr Group kSameColors[] = {
    {AppleIPhone11Pro, AppleIPhoneX, AppleIPhone8, AppleIPhone11, AppleIPhone11ProMax},
    {CanonG7X, CanonG9X, CanonG9XMkII},
    {FujiX100S, FujiX100T, FujiX70, FujiXT1},
    {FujiXA5, FujiXA7, FujiXT100, FujiXT200},
    {FujiXPro1, FujiXE1, FujiXM1},
    {FujiXE2, FujiXE2S, FujiXT10},
    {FujiXT4, FujiXE4, FujiXH2S, FujiXS10, FujiXS20},
    {FujiXT3, FujiXF10},
    {FujiXT5, FujiXH2},
    {FujiXT2, FujiXPro2},
    {FujiXT30, FujiXT30II},
    {LeicaCL, LeicaTL2},
    {LeicaM10D, LeicaM10P},
    {NikonD2X, NikonD2Xs},
    {NikonZ50, NikonZ30, NikonZFC},
    {NikonZ6, NikonZ5, NikonZ6II},
    {NikonZ7, NikonZ7II},
    {NikonZ9, NikonZ8},
    {PentaxK1, PentaxK1Mk2},
    {PentaxK5II, PentaxK5IIs},
    {RicohGRIII, RicohGRIIIx},
    {SonyA1, SonyA7CR, SonyA7RV},
    {SonyA6400, SonyA6100, SonyA6600},
    {SonyA6300, SonyA6500},
    {SonyA7III, SonyA7C},
    {SonyA7IV, SonyA7CII},
    {SonyA7RIII, SonyA7RIIIA},
    {SonyA7RIV, SonyA7RIVA},
    {SonyA7S, SonyA7SII},
    {SonyA9, SonyA9Mk2},
    {SonyA200, SonyA230},
    {SonyA350, SonyA290, SonyA380, SonyA390},
    {SonyA300, SonyA330},
    {SonyA550, SonyA450},
};

/// Of the first bodies above and those that stand alone: their white balances differ.
constexpr Group kSameMatrices[] = {
    {CanonG7X, CanonG5X},
    {FujiX20, FujiX30},
    {FujiXA5, FujiXT5},
    {FujiX100S, FujiXE2, FujiXT2, FujiXT3, FujiXE3, FujiXH1, FujiXT20, FujiXT4, FujiXT30, FujiXPro1,
     FujiXPro3, FujiX100V},
};

BodyType GetFirst(std::span<const Group> groups, BodyType body)
{
    // The first group with the body wins, so a body should be in one group of a table only. One
    // that is in none stands for itself.
    for (const Group& group : groups)
        if (std::ranges::count(group, body) != 0) return *group.begin();
    return body;
}

}  // namespace

BodyType GetSourceOfGains(BodyType body) { return GetFirst(kSameColors, body); }

// The gains come first because kSameMatrices does not repeat the other members of their groups.
// FujiXS10 becomes FujiXT4 and then FujiX100S, while its gains stay those of FujiXT4.
BodyType GetSourceOfMatrices(BodyType body) { return GetFirst(kSameMatrices, GetSourceOfGains(body)); }
