/*
 * Builds the SQL text and parameters for the module index without running them. Texts and numbers
 * from the caller are bound to question marks and not written into the SQL, so parameters must be
 * added in the order of their marks. Most queries start from a base statement and narrow it
 * through And, which needs a WHERE clause to be there already. The lens id and lens name checks
 * extend the range check in this way, and the query for one module extends the one for all.
 */
#include "Core/Calibration/CalibrationQuery.h"

#include <array>
#include <charconv>

namespace Vyk::CalibrationQuery
{

namespace
{

/// Rounds to six digits, so that the 5.6f of an image equals the 5.6 of the index.
double Rounded(double value)
{
    std::array<char, 32> text;
    // 5.6f widened to double is 5.5999999046; six digits print it as "5.6", which reads back as
    // the double 5.6. Even a number with sign and exponent fits in the 32 characters.
    const char* const end = std::to_chars(text.begin(), text.end(), value, std::chars_format::general, 6).ptr;
    std::from_chars(text.data(), end, value);
    return value;
}

// The condition must hold as many question marks as there are parameters. One with an OR needs its
// own parentheses, because AND binds more tightly.
void And(SqlStatement& statement, const std::string& condition,
         std::initializer_list<SqlStatement::Parameter> parameters)
{
    statement.text += " AND " + condition;
    statement.parameters.insert(statement.parameters.end(), parameters);
}

/// A column that holds 0 sets no limit.
void AndUnlessZero(SqlStatement& statement, const std::string& column, const char* comparison, double value)
{
    And(statement, "(" + column + " = 0 OR " + column + " " + comparison + " ?)", {Rounded(value)});
}

/// Where the file has no SQL indexes, a join takes more than twice as long as this.
SqlStatement SelectModulesOfBody(const std::string& columns, const std::string& body)
{
    return {"SELECT " + columns + " FROM Module WHERE body IN (SELECT id FROM Body WHERE identifier = ?)",
            {body}};
}

}  // namespace

SqlStatement ForCheckingBodyAndBridge(const std::string& body, bool isRaw)
{
    SqlStatement statement = SelectModulesOfBody("cid", body);
    And(statement, isRaw ? "bridge = 1 AND rgb_only = 0" : "bridge = 1 AND raw_only = 0", {});
    return statement;
}

SqlStatement ForCheckingExtendedParams(const std::string& body, const CafImageParams& params)
{
    SqlStatement statement = SelectModulesOfBody("cid", body);
    // For a raw image this reads raw_only = 1 OR rgb_only = 0. A module with neither flag passes
    // for both kinds of image, and one with only rgb_only set fails for raw.
    And(statement, "(raw_only = ? OR rgb_only = ?)", {int(params.isRaw), int(!params.isRaw)});
    // A range is compared only if both of its ends are known; one end alone is ignored.
    if (params.minFocal != 0 && params.maxFocal != 0)
    {
        AndUnlessZero(statement, "fmin", "=", params.minFocal);
        AndUnlessZero(statement, "fmax", "=", params.maxFocal);
    }
    if (params.apertureAtMinFocal != 0 && params.apertureAtMaxFocal != 0)
    {
        AndUnlessZero(statement, "amin", "=", params.apertureAtMinFocal);
        AndUnlessZero(statement, "amax", "=", params.apertureAtMaxFocal);
    }
    if (params.focal != 0)
    {
        AndUnlessZero(statement, "fmin", "<=", params.focal);
        AndUnlessZero(statement, "fmax", ">=", params.focal);
    }
    // With amin 2.8 a shot at f/8 fits and one at f/2 does not. No upper bound is set, since amax
    // is matched above with the aperture at the longest focal length.
    if (params.fNumber != 0) AndUnlessZero(statement, "amin", "<=", params.fNumber);
    return statement;
}

SqlStatement ForCheckingExtendedParamsAndLensId(const std::string& body, const CafImageParams& params)
{
    SqlStatement statement = ForCheckingExtendedParams(body, params);
    // Without a lens id the statement stays that of ForCheckingExtendedParams, so the result is
    // wider, not empty.
    if (!params.lensId.empty()) And(statement, "lens_id <> '' AND TRIM(lens_id) = ?", {params.lensId});
    return statement;
}

SqlStatement ForCheckingExtendedParamsAndLensName(const std::string& body, const CafImageParams& params)
{
    SqlStatement statement = ForCheckingExtendedParams(body, params);
    // LIKE makes the comparison ignore ASCII case, which the equality used for the lens id does
    // not.
    if (!params.lensName.empty())
        And(statement, "lens_name <> '' AND lens_name LIKE TRIM(?)", {params.lensName});
    return statement;
}

SqlStatement ForGettingLensesParams(const std::string& body, const Texts& candidates, double focal,
                                    double aperture)
{
    SqlStatement statement = SelectModulesOfBody("fmin, fmax, amin, amax, cid", body);
    // The margins let values near the ends pass: 24 to 70 accepts 23.5 to 70.5. A 0 in a column is
    // an ordinary number here, not a missing limit as in AndUnlessZero.
    And(statement, "? BETWEEN fmin - 0.5 AND fmax + 0.5", {Rounded(focal)});
    And(statement, "? BETWEEN amin - 0.2 AND amax + 0.2", {Rounded(aperture)});
    // No candidates means no restriction by identifier, so all modules of the body near the shot
    // are selected.
    if (candidates.empty()) return statement;

    std::string places = "?";
    for (std::size_t i = 1; i < candidates.size(); ++i)
        places += ", ?";
    // And takes a list whose length is fixed in the source, so the candidates are appended
    // separately. They come last, after body, focal length and aperture, just as their marks do.
    And(statement, "cid IN (" + places + ")", {});
    statement.parameters.insert(statement.parameters.end(), candidates.begin(), candidates.end());
    return statement;
}

SqlStatement ForCheckingIfDBIsAnIndex() { return {"SELECT cid FROM Module LIMIT 1"}; }

// Gives one row for each column of Module, which shows whether lens_id_thumbnail can be selected.
SqlStatement ForCheckingIfDBContainsLensThumbnails() { return {"PRAGMA table_info(Module)"}; }

SqlStatement ForCheckingIfProfileIsOutOfDate(const std::string& idPrefix)
{
    return {"SELECT DISTINCT cid FROM Module WHERE cid LIKE ?", {idPrefix + '%'}};
}

SqlStatement ForGettingAvailableModules() { return {"SELECT DISTINCT cid FROM Module"}; }

SqlStatement ForGettingMetadata(const std::string& key)
{
    return {"SELECT value FROM Metadata WHERE key LIKE ?", {key}};
}

SqlStatement ForGettingModuleInfo(bool withThumbnail, const std::string& idPrefix)
{
    SqlStatement statement = ForGettingModulesInfo(withThumbnail);
    And(statement, "Module.cid LIKE ?", {idPrefix + '%'});
    return statement;
}

SqlStatement ForGettingModulesInfo(bool withThumbnail)
{
    // The aliases are the keys by which ConvertModuleInfos reads a row, so both have to change
    // together.
    std::string columns =
        "Maker.name AS maker, Body.model AS model, Module.name AS lens, Module.cid AS cid, "
        "Body.identifier AS bid, Module.bridge AS bridge";
    // SQLite rejects the whole statement if the column does not exist, so it is named only on
    // request.
    if (withThumbnail) columns += ", Module.lens_id_thumbnail AS lensthumbnailid";
    return {"SELECT " + columns +
            " FROM Module, Body, Maker WHERE Module.body = Body.id AND Body.maker = Maker.id"};
}

SqlStatement ForGettingMatchingBodyIdentifiers(const Texts& words, bool withModules)
{
    SqlStatement statement{
        withModules ? "SELECT Body.identifier, Module.cid FROM Body, Maker, Module "
                      "WHERE Body.maker = Maker.id AND Module.body = Body.id"
                    : "SELECT DISTINCT Body.identifier FROM Body, Maker WHERE Body.maker = Maker.id"};
    // Every word has to occur in the maker or the model, though not all in the same one. Without
    // words, no body is filtered out.
    for (const std::string& word : words)
        And(statement, "(Maker.name LIKE ? OR Body.model LIKE ?)", {'%' + word + '%', '%' + word + '%'});
    return statement;
}

SqlStatement ForGettingMatchingCafIdentifiers(const Texts& words)
{
    // The condition that is always true gives And a WHERE clause to extend.
    SqlStatement statement{"SELECT cid FROM Module WHERE 1"};
    for (const std::string& word : words)
        And(statement, "name LIKE ?", {'%' + word + '%'});
    return statement;
}

}  // namespace Vyk::CalibrationQuery
