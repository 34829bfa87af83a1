#include "Metadata/MakerNotes/RicohMakerNote.h"

std::span<const int> VYKMakerNoteCodec_Ricoh::GetDirectories() const
{
    static constexpr int kDirectories[] = {8193};
    return kDirectories;
}
