/*
 * Names the portable tools; the name also ends up in the error messages of the inherited methods.
 */
#include "PixelProcessing/ImageTools/ImageToolsC.h"

std::string ImageToolsC::GetVersion() const { return "Generic C Image Tools library 0.1"; }

std::string ImageToolsC::GetName() const { return "C"; }

ImageTools::ImplementationType ImageToolsC::GetImplementationType() const
{
    return ImplementationType::Portable;
}
