#pragma once

#include <Vyk/Metadata/MakerNotes/MakerNoteParserProvider.h>

/// Those of the framework; without one, the built-in parsers.
Vyk::MakerNoteParserProvider& GetCurrentMakerNoteParsers();
