#pragma once

class VYKExif;
class VYKImage;

namespace Vyk
{

/// Whether a thumbnail or preview has a colour space of its own. Otherwise sRGB was deduced from nothing.
bool TellsItsColors(const VYKExif& preview);

/// Gives the preview the colours of the file that it stands in.
bool SetColorsOfFile(VYKExif& fileExif, VYKImage& preview);

}  // namespace Vyk
