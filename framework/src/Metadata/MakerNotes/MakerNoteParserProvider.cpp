#include <Vyk/Metadata/MakerNotes/MakerNoteParserProvider.h>

namespace Vyk
{

MakerNoteParserProvider::MakerNoteParserProvider(const std::string&) {}

MakerNoteParserProvider::~MakerNoteParserProvider() = default;

}  // namespace Vyk
