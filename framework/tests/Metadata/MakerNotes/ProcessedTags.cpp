/*
 * Builds tags of a maker note from numbers or bytes and checks what a processor makes of them.
 * ExpectProcessedTags fills a source with the tags and the make of a case, lets the processor for
 * the body write to a second store, and compares the one tag asked for as text. Describe turns a
 * missing tag into an empty text, so a case with "" asserts absence.
 */
#include "Metadata/MakerNotes/ProcessedTags.h"

#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Foundation/Values/ValueArray.h>
#include <Vyk/Metadata/MakerNotes/MakerNoteParserProvider.h>

#include "Support/LogCapture.h"

#include <gtest/gtest.h>

namespace
{

/// The values of an array with a blank between them, rationals as they are stored.
std::string Describe(const Vyk::Value& value)
{
    if (!value.IsValid()) return "";
    if (value.Type() == Vyk::ValueType::String) return value.AsCStr();
    if (value.Type() != Vyk::ValueType::ValueArray) return value.StringRepr();
    std::string text;
    for (const Vyk::Value& element : value.AsValueArray())
        text += (text.empty() ? "" : " ") + element.StringRepr();
    return text;
}

}  // namespace

namespace VykTest
{

RawTag Longs(const char* path, std::uint16_t type, const std::vector<std::uint32_t>& numbers)
{
    // The numbers are taken as they lie in memory, in the byte order of the machine.
    return {
        path, type, {reinterpret_cast<const char*>(numbers.data()), numbers.size() * sizeof(std::uint32_t)}};
}

RawTag BytesAt(const char* path, std::size_t position, const std::string& bytes)
{
    return {path, kPropertyTypeUndefined, std::string(position, '\0') + bytes};
}

void ExpectProcessedTags(const std::vector<ProcessedTag>& cases)
{
    const LogCapture log;
    Vyk::MakerNoteParserProvider parsers("");
    for (const ProcessedTag& test : cases)
    {
        VYKExifLocal source;
        VYKExifLocal destination;
        SetTags(source, test.tags);
        // The make must be set before the identifier is made from the source.
        ASSERT_TRUE(source.SetTagValue({0, 271}, test.make));
        const auto processor = parsers.GetProcessor(Vyk::MakerNoteIdentifier(source), test.body, source,
                                                    destination, std::nullopt);
        // A case without a processor ends the run, while a wrong value lets the later cases go on.
        ASSERT_TRUE(processor);
        processor->ProcessTags();
        EXPECT_EQ(Describe(destination.GetTagValue(VYKPropertyID(std::string(test.path)))), test.value)
            << test.body << ' ' << test.path;
    }
}

}  // namespace VykTest
