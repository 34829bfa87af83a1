/*
 * Stores the descriptive fields of a CafInfo and unescapes its texts while reading. Read has to
 * follow the field order of Write. Index entries are taken as they stand, without unescaping.
 */
#include <Vyk/Correction/Models/CafInfo.h>
#include <Vyk/Foundation/Text/TextTools.h>

#include "Correction/Serialization/StoredLists.h"

namespace
{

std::string ReplacePunctuation(const std::string& text)
{
    // In UTF-8, the first two of the three bytes of U+2000 to U+203F.
    constexpr std::string_view kLead = "\xE2\x80";
    std::string result;
    for (std::size_t at = 0; at < text.size();)
    {
        const bool found = std::string_view(text).substr(at).starts_with(kLead);
        // The third byte is skipped unread, so U+2019 (E2 80 99) and U+2013 (E2 80 93) both become
        // one apostrophe. If the text ends after two bytes, the loop simply ends.
        result += found ? '\'' : text[at];
        at += found ? kLead.size() + 1 : 1;
    }
    return result;
}

/// At once, because an older header may end after any field.
void ReadUnescaped(InputStream& in, std::string& text)
{
    in >> text;
    text = UnescapeCafText(text);
}

}  // namespace

static InputStream& operator>>(InputStream& in, CafInfo::IndexItem& item)
{
    return in >> item.key >> item.value;
}

static OutputStream& operator<<(OutputStream& out, const CafInfo::IndexItem& item)
{
    return out << item.key << item.value;
}

std::string UnescapeCafText(const std::string& text)
{
    constexpr std::pair<const char*, const char*> kReplacements[] = {
        {"&amp;", "/"}, {"&lt;", "<"}, {"&gt;", ">"}, {"&nbsp;", " "}, {"\n", " "}, {"\r", " "}};
    std::string result = text;
    for (const auto& [escaped, plain] : kReplacements)
        result = Vyk::Replace(result, escaped, plain);
    return ReplacePunctuation(result);
}

void CafInfo::Write(OutputStream& out) const
{
    out << id_;
    WriteList(out, canceledIds_);
    out << description_ << copyright_ << checksum_ << groupId_;
    WriteList(out, index_);
    out << help_ << method_;
    WriteList(out, defects_);
}

void CafInfo::Read(InputStream& in)
{
    ReadUnescaped(in, id_);
    ReadList(in, canceledIds_);
    ReadUnescaped(in, description_);
    ReadUnescaped(in, copyright_);
    in >> checksum_;
    ReadUnescaped(in, groupId_);
    ReadList(in, index_);
    ReadUnescaped(in, help_);
    // Set before the version test, so that an older header does not keep the method of an earlier
    // read.
    method_ = 0;
    // Headers before version 2.1 are read without method and defects; reading on would take bytes
    // that belong to whatever follows.
    if (GetStreamVersion() < MakeSeVersion(2, 1)) return;
    in >> method_;
    ReadList(in, defects_);
}
