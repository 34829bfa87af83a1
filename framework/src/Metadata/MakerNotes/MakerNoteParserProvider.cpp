#include <Vyk/Metadata/MakerNotes/MakerNoteParserProvider.h>

namespace Vyk
{

MakerNoteParserProvider::MakerNoteParserProvider(const std::string& dataFolder) : dataFolder_(dataFolder) {}

MakerNoteParserProvider::~MakerNoteParserProvider() = default;

}  // namespace Vyk
