#pragma once

#include <Vyk/Foundation/Values/Dictionary.h>

#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

class VYKCriticalSection;

namespace Vyk
{

class Exif;
class SQLite;
struct CafExceptions;
struct CafImageParams;
struct SqlStatement;

/// Reads the index of the calibration modules, an SQLite file. Any thread may ask it.
///
/// A module is named by its number, a version letter and a revision: "C1234b_007". The index holds the whole
/// name; lists of modules come without the revision.
class VYK_API CAFList
{
public:
    using OptionalIds = std::optional<std::vector<std::string>>;

    /// When the file cannot be opened, every answer is empty.
    explicit CAFList(const std::string& path);
    ~CAFList();

    /// Reads another file from now on; false when that is no index.
    bool LoadDB(const std::string& path);

    /// The modules for the body and lens of an image, sorted as texts; several when the metadata cannot tell
    /// them apart. False when there is none.
    bool GetMatchingModules(const Exif& exif, std::vector<std::string>& ids) const;

    // A module is described by the texts "maker", "model", "lens", "cid", "bid", "bridge" and, in newer
    // files, "lensthumbnailid". The revision asked for is ignored. Empty when there is no such module.

    /// Only of modules for built-in bodies.
    Dictionary GetModuleInfo(const std::string& id) const;

    /// Each of them, for any body.
    std::vector<Dictionary> GetRevisions(const std::string& id) const;
    std::vector<Dictionary> GetModulesInfos() const;

    /// Sorted; a module comes once for each of its revisions.
    bool GetAvailableModules(std::vector<std::string>& ids) const;
    bool GetMetadata(const std::string& key, std::string& value) const;
    std::string GetVersion() const;
    bool CheckIfDBContainsLensThumb() const;

    /// True unless the index holds exactly one revision of the module; false for a text that is no name.
    bool IsProfileOutOfDate(const std::string& id) const;
    bool IsProfileAllowed(const std::string&) const { return true; }

    // Every word must occur, in any letter case; "%" and "_" are wildcards. With identifiers, only modules
    // whose names start with one of them count.

    /// The bodies, by maker and model.
    std::set<std::string> GetMatchingBodyIdentifiers(const std::string& search, const OptionalIds& ids) const;

    /// The modules, by lens and without version letters.
    std::set<std::string> GetMatchingCAFIDs(const std::string& search, const OptionalIds& ids) const;

    static std::string FormatCAFId(unsigned int number);
    static std::string FormatCAFId(unsigned int number, char version);
    static std::string FormatCAFId(unsigned int number, char version, unsigned int revision);

    /// Needs only the number: the version is then 'a' and the revision 0. Null outputs are left out.
    static bool ParseCAFId(const std::string& id, unsigned int* number, char* version,
                           unsigned int* revision);

    // A text that is no name stays as it is.

    /// "C1234b".
    static std::string NormalizeCAFId(const std::string& id);

    /// "C1234".
    static std::string NormalizeCAFIdNoVersion(const std::string& id);

private:
    /// Held from a statement to the last use of its rows.
    static const VYKCriticalSection& CriticalSection();

    bool CreateCAFIdsArray(std::vector<std::string>& ids, const std::string& body,
                           const CafImageParams& params, const CafExceptions& exceptions) const;
    std::vector<Dictionary> GetDescriptions(const SqlStatement& statement, const char* operation) const;
    std::set<std::string> GetMatchingIdentifiers(const SqlStatement& statement, const OptionalIds& ids) const;

    std::unique_ptr<SQLite> database_;  ///< never null
};

}  // namespace Vyk
