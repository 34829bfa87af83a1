#pragma once

#include <Vyk/Correction/Properties/Variant.h>
#include <Vyk/Correction/Serialization/Serializable.h>

#include <string>
#include <vector>

/// Makes one line of plain text: "&amp;" becomes a slash, "&lt;", "&gt;" and "&nbsp;" their characters, and
/// Unicode's general punctuation an apostrophe.
VYK_API std::string UnescapeCafText(const std::string& text);

/// The header of a calibration file.
class VYK_API CafInfo : public Serializable
{
public:
    // AddIndexItem does not look for an equal key, so a key can occur more than once; the items
    // keep the order in which they were added.
    struct IndexItem
    {
        int key = 0;
        VYKVariant value;
    };

    /// Without the revision: "C12a".
    const std::string& GetCafId() const { return id_; }

    /// The modules that this one replaces.
    const std::vector<std::string>& GetCanceledCafId() const { return canceledIds_; }
    const std::string& GetUIDescription() const { return description_; }
    const std::string& GetCopyright() const { return copyright_; }

    /// Only carried along: nothing checks it.
    const std::string& GetChecksum() const { return checksum_; }
    const std::string& GetGroupId() const { return groupId_; }
    const std::vector<IndexItem>& GetIndex() const { return index_; }
    const std::string& GetUIHelp() const { return help_; }
    int GetCalMeth() const { return method_; }
    const std::vector<unsigned int>& GetDefectsVector() const { return defects_; }

    void SetCafID(const std::string& id) { id_ = UnescapeCafText(id); }
    // Not unescaped, unlike the module's own id: "A&amp;B" stays as it is here, while SetCafID
    // turns it into "A/B".
    void AddCanceledCafId(const std::string& id) { canceledIds_.push_back(id); }
    void SetUIDescription(const std::string& text) { description_ = UnescapeCafText(text); }
    void SetCopyright(const std::string& text) { copyright_ = UnescapeCafText(text); }
    void SetChecksum(const std::string& checksum) { checksum_ = checksum; }
    void SetGroupId(const std::string& id) { groupId_ = UnescapeCafText(id); }
    void AddIndexItem(const IndexItem& item) { index_.push_back(item); }
    void SetUIHelp(const std::string& text) { help_ = UnescapeCafText(text); }
    void SetCalMeth(const int& method) { method_ = method; }
    // Replaces the whole list, whereas AddCanceledCafId and AddIndexItem append to theirs.
    void SetDefects(const std::vector<unsigned int>& defects) { defects_ = defects; }

protected:
    void Write(OutputStream& out) const override;
    void Read(InputStream& in) override;
    // The two numbers declare layout 2.1 to be compatible back to 1.0. Check a change to Write or
    // Read against both.
    unsigned short GetSeVersion() const override { return MakeSeVersion(2, 1); }
    unsigned short GetSeBackwardCompatibleVersion() const override { return MakeSeVersion(1, 0); }

private:
    std::string id_;
    std::vector<std::string> canceledIds_;
    std::string description_;
    std::string copyright_;
    std::string checksum_;
    std::string groupId_;
    std::vector<IndexItem> index_;
    std::string help_;
    int method_ = 0;
    std::vector<unsigned int> defects_;
};
