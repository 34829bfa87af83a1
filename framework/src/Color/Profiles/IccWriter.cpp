/*
 * Builds an RGB display profile in memory: tags are collected first, and Finish puts the header,
 * the tag table and the elements together. Until then offsets count from the first element,
 * because the length of the table depends on the final number of tags. Finish adds a tag itself,
 * so it comes last and only once.
 */
#include "Color/Profiles/IccWriter.h"

#include <Vyk/Foundation/Text/TextEncoding.h>

namespace Vyk
{

namespace
{

constexpr std::uint32_t kHeaderSize = 128;

/// The text of version 4: one translation.
IccElement LocalizedText(const std::string& text)
{
    const std::u16string characters = ToUTF16(FromUTF8(text));
    const auto size = static_cast<std::uint32_t>(2 * characters.size());
    IccElement element("mluc");
    // One record of 12 bytes, whose text starts at 8 + 4 + 4 + 12 = 28.
    element.U32(1).U32(12).Text("enUS").U32(size).U32(28);
    for (const char16_t character : characters)
        element.U16(character);
    return element;
}

}  // namespace

void IccWriter::AddTag(std::string_view signature, const IccElement& element)
{
    // Noted before the element is appended, so Size is its offset. The size leaves out the padding
    // of Align. The signature is only a view and must live until Finish.
    tags_.push_back({signature, elements_.Size(), element.Size()});
    elements_.Text(element.Bytes()).Align();
}

// Needs a tag before it, whose offset and size it shares without storing the element again.
void IccWriter::RepeatTag(std::string_view signature)
{
    tags_.push_back({signature, tags_.back().offset, tags_.back().size});
}

void IccWriter::AddDescription(std::string_view signature, const std::string& text)
{
    if (!IsVersion2()) return AddTag(signature, LocalizedText(text));

    // The Unicode and the Macintosh text, which follow, stay empty.
    IccElement element("desc");
    // The count includes the ending zero, which is the first of the zeros.
    element.U32(static_cast<std::uint32_t>(text.size() + 1)).Text(text).Zeros(1 + 4 + 4 + 2 + 1 + 67);
    AddTag(signature, element);
}

std::uint32_t IccWriter::SizeWith(std::size_t tagCount) const
{
    return kHeaderSize + 4 + static_cast<std::uint32_t>(12 * tagCount) + elements_.Size();
}

IccElement IccWriter::Header(std::uint32_t size) const
{
    IccElement header;
    header.U32(size).Zeros(4).U32(version_).Text("mntrRGB XYZ ");
    header.U16(2022).U16(5).U16(23).Zeros(6);  // one date, so that the bytes are always the same
    // The fields so far end at byte 80, and zeros fill the rest of the 128.
    header.Text("acsp").Zeros(28).Fixed({kIccD50[0], kIccD50[1], kIccD50[2]}).Zeros(kHeaderSize - 80);
    return header;
}

std::string IccWriter::Finish(std::string notice, std::uint32_t size)
{
    // Counts the entry of the notice too, which is not in the list yet.
    const std::uint32_t used = SizeWith(tags_.size() + 1);
    const std::uint32_t room = size > used ? size - used : 0;
    // Subtracts what surrounds the notice. A room of 100 bytes gives 91 characters in version 2,
    // or 36 of two bytes each in version 4. A longer notice is not cut.
    const std::uint32_t length = IsVersion2() ? (room > 9 ? room - 9 : 0) : (room > 28 ? (room - 28) / 2 : 0);
    if (notice.size() < length) notice.resize(length, ' ');
    AddTag("cprt", IsVersion2() ? IccElement("text").Text(notice).U8(0) : LocalizedText(notice));

    // With all tags known this is 128 + 4 + 12 for each tag, so 9 tags give 240.
    const std::uint32_t elementsOffset = SizeWith(tags_.size()) - elements_.Size();
    IccElement profile = Header(SizeWith(tags_.size()));
    profile.U32(static_cast<std::uint32_t>(tags_.size()));
    for (const Tag& tag : tags_)
        profile.Text(tag.signature).U32(elementsOffset + tag.offset).U32(tag.size);
    return profile.Text(elements_.Bytes()).Bytes();
}

}  // namespace Vyk
