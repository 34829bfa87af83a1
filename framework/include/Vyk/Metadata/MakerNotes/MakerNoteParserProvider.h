#pragma once

#include <Vyk/Foundation/Export.h>

#include <string>

namespace Vyk
{

/// Finds what reads the maker notes of a camera.
class VYK_API MakerNoteParserProvider
{
public:
    /// The folder holds files that describe maker notes; without one only the built-in parsers are used.
    explicit MakerNoteParserProvider(const std::string& dataFolder);
    ~MakerNoteParserProvider();
    MakerNoteParserProvider(const MakerNoteParserProvider&) = delete;
    MakerNoteParserProvider& operator=(const MakerNoteParserProvider&) = delete;

private:
    std::string dataFolder_;
};

}  // namespace Vyk
