/*
 * Declares a table of tag names whose length the type leaves open.
 */
#pragma once

#include <Vyk/Metadata/Exif/TagNames.h>

extern const TagName kCanonTagNames[];
