#pragma once

class VYKImage;

/// Gives a gray image planes of RGB in sRGB. Its metadata still tells that it is gray.
bool ConvertFromYToRGB(VYKImage& image);
