#pragma once

#include <Vyk/Metadata/Exif/TagNames.h>

// Tables that several of the tag-name tables refer to.

extern const TagName PhotoshopIRBTagNames[];
extern const TagInterpretation kResolutionUnitTexts[];
extern const TagInterpretation kBodyTexts[];
