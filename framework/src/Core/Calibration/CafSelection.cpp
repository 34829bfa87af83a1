/*
 * Chooses, loads and validates calibration modules for images. LoadMatchingCafFile accepts either
 * a module file, which it loads after an optional check, or a folder, in which it loads the first
 * module that the database matches to the image. The functions that take an image path read the
 * image through AskAboutImage and then use the same helpers. On these routes an exception becomes
 * an empty result: null, false or an empty string. Modules are held in smart pointers internally,
 * but LoadCafFile and LoadMatchingCafFile detach them, so their callers own the raw pointer.
 */
#include <Vyk/Core/Calibration/CafSelection.h>
#include <Vyk/Core/Calibration/CalibrationModuleList.h>
#include <Vyk/Core/Image.h>
#include <Vyk/Foundation/Files/FileSystem.h>
#include <Vyk/Foundation/Files/PathStrings.h>
#include <Vyk/Foundation/Profiling/ActivityScopes.h>
#include <Vyk/Foundation/Text/TextTools.h>
#include <Vyk/ImageIO/LoadImage.h>
#include <Vyk/Metadata/Exif/Exif.h>

#include "Foundation/Errors/ExceptionBarrier.h"
#include "Foundation/Log/FileLog.h"

namespace Vyk
{

namespace
{

using Module = SharedPtr<const CalibrationModule>;
using Ids = std::vector<std::string>;

// Logs the reason and gives a null module, so that a failed check fits in one return statement.
template <class... Arguments>
Module NoModule(const char* format, const Arguments&... arguments)
{
    return FailFmt<nullptr>(format, arguments...);
}

/// An exception gives the empty result.
template <class Callable>
auto AssumingInvalidOnException(const char* operation, Callable callable)
{
    // The test asks whether there is a result at all, not what it is. A callable that returns
    // false normally passes its false on here, and the warning is logged only after an exception.
    if (auto result = CallAndLogExceptions(operation, callable)) return *std::move(result);
    LogWarningFmt("{} couldn't determine if the caf applies to the new image, assuming it is invalid.",
                  operation);
    // Value-initializing the callable's result type gives false for a bool, null for a pointer and
    // an empty string for text.
    return decltype(callable())();
}

/// Asks about an image file, of which only the metadata is read.
template <class Question>
auto AskAboutImage(const char* operation, const std::string& path, Question question)
{
    return AssumingInvalidOnException(operation, [&] {
        const SharedPtr<Image> image(LoadInfoImage(path, ExifLoadingOptionsNoXmpSidecar(), nullptr, nullptr));
        if (image) return question(*image);
        LogErrorFmt("{}:: error loading image {}", operation, path);
        // Inside decltype the question is not evaluated, so the null image is not dereferenced.
        // Only the type of the answer is used.
        return decltype(question(*image))();
    });
}

// An image without metadata yields an empty Exif, so callers can dereference the result without a
// check.
std::shared_ptr<const Exif> ExifOf(const Image& image)
{
    const std::shared_ptr<const Exif> exif = image.GetExif();
    return exif ? exif : std::make_shared<Exif>();
}

// Failing to load the database and failing to match differ only in the log. The database belongs
// to the caller, who can go on to ask it for the file names of the matches.
Ids OpenAndMatch(const char* operation, CalibrationModuleDatabase& database, const std::string& databasePath,
                 const Exif& exif)
{
    Ids ids;
    if (!database.Load(databasePath))
        LogErrorFmt("Cannot load calibration module database.");
    else if (!database.GetMatchingModules(exif, &ids))
        LogInfoFmt("{} Failed while matching modules for input image.", operation);
    return ids;
}

// The format drops trailing zeros, so 24 and 70 give "between 24 and 70".
std::string Between(float min, float max) { return fmt::format("between {:g} and {:g}", min, max); }

std::string DescribeFocus(const CalibrationModule& module, const Exif& exif)
{
    if (!module.IsFocusUnknown(exif)) return fmt::format("{:g}", module.GetFocus(exif));
    std::vector<float> range;
    // The module reports no range when both ends are equal, so such a focus is described as
    // unknown.
    return module.GetFocusRange(exif, range) && range.size() >= 2 ? Between(range[0], range[1]) : "unknown";
}

std::string DescribeAmbiguity(const CalibrationModule& module, const Exif& exif)
{
    float min = 0, max = 0;
    // The limits are shown only if the focal length is ambiguous; otherwise the single value is.
    const float focal = module.GetFocalLength(exif, min, max);
    const bool ambiguous = module.IsFocalAmbiguous(exif);
    return fmt::format(
        "*** ModuleId {}\nFocal is ambiguous: {}\nFocal length: {}\nFocus is unknown: {}\nFocus distance: "
        "{}\n",
        module.GetModuleID(), ambiguous ? "Yes" : "No",
        ambiguous ? Between(min, max) : fmt::format("{:g}", focal),
        module.IsFocusUnknown(exif) ? "Yes" : "No", DescribeFocus(module, exif));
}

/// The newest revision that is installed.
Module LoadModule(const CalibrationModuleDatabase& database, const std::string& folder, const std::string& id)
{
    // Names are tried in the order the database gives them. A file that is missing or does not
    // load is skipped in favour of the next.
    for (const std::string& name : database.GetModuleFileNames(id))
        if (const std::string path = folder + '/' + name; IsExistingFile(path))
            if (Module module{LoadCafFile(path)}) return module;
    return nullptr;
}

/// Takes the first module that matches, and logs what a user would have to choose between.
Module LoadCalibrationModuleFromDatabase(const Exif& exif, const std::string& databasePath,
                                         const std::string& folder)
{
    constexpr const char* kOperation = "Vyk::LoadCalibrationModuleFromDatabase";
    CalibrationModuleDatabase database;
    const Ids ids = OpenAndMatch(kOperation, database, databasePath, exif);
    std::string report;
    // The introduction is needed only when there is a choice. With one match the report consists
    // of that module's description.
    if (ids.size() > 1)
        report =
            "More than one module matches the input image.\n"
            "This means that more than one module was found corresponding to the body/lens configuration.\n"
            "User interaction may be needed to solve the ambiguity or choose one by default.\n";
    Module first;
    // Every match is loaded, not just the first, because the report describes them all.
    for (const std::string& id : ids)
    {
        const Module module = LoadModule(database, folder, id);
        // Only the first identifier decides the result. If none of its revisions can be loaded,
        // the function returns null, even when a later module loads.
        if (id == ids.front()) first = module;
        // The barrier keeps a failing description from costing the caller a module that has
        // already loaded.
        if (module) CallAndLogExceptions(kOperation, [&] { report += DescribeAmbiguity(*module, exif); });
        if (!report.empty()) LogInfoFmt("{}", report);
    }
    return first;
}

void LogModules(const char* format, const CalibrationModuleList& list, const Ids& ids)
{
    for (const std::string& id : ids)
    {
        // A fresh dictionary for each identifier keeps a failed lookup from showing the data of
        // the previous module.
        Dictionary info;
        list.GetModuleInfo(id, info);
        LogInfoFmt(format, id, info.StringRepr());
    }
}

// Puts the module into a list and asks the list whether a profile matches the image. On a mismatch
// the log names the modules that do match and those that are installed, so a user can see the
// alternatives.
bool ValidateCafForImage(const std::string& cafPath, const Image& image, const std::string& databasePath)
{
    if (!IsExistingFile(databasePath)) return FailFmt("Cannot find the CafDB file at {}.", databasePath);
    return AssumingInvalidOnException("Vyk::ValidateCafForImage", [&] {
        const std::shared_ptr<const Exif> exif = ExifOf(image);
        CalibrationModuleList list(databasePath);
        // The module has to be in the list before the list is asked for matching profiles.
        list.AddModule(cafPath);
        std::vector<Ref<CalibrationModule>> modules;
        if (list.GetMatchingProfiles(*exif, image, modules)) return true;

        LogInfoFmt("Cannot match module {} for input image.", cafPath);
        Ids ids;
        if (list.GetMatchingModules(*exif, ids)) LogModules(" * matched module: {} - {}", list, ids);
        if (list.GetInstalledModules(ids)) LogModules(" - installed module: {} - {}", list, ids);
        return false;
    });
}

// Without validation the file is loaded whatever the image is, and the database is not needed.
Module LoadForced(const Image& image, const std::string& databasePath, const std::string& file,
                  ValidateCaf mode)
{
    LogDebugFmt("Forcing the caf to be loaded from {} !", file);
    if (mode == ValidateCaf::Validate)
    {
        // ValidateCafForImage checks for the database too, but testing here gives a message that
        // names the forced module.
        if (!IsExistingFile(databasePath))
            return NoModule("Forcing the caf {} but no CafDB file given, cannot verify validity", file);
        if (!ValidateCafForImage(file, image, databasePath))
            return NoModule("Forcing the caf {} but it does not match with info from CafDB file {}", file,
                            databasePath);
    }
    return Module(LoadCafFile(file));
}

// Matching relies on metadata alone, so the chosen module must also accept the image, including
// its size, before it is returned. If it does not, the result is null and no other module is
// tried.
Module LoadFromFolder(const Image& image, const std::string& databasePath, const std::string& folder)
{
    if (!IsExistingDirectory(folder)) return NoModule("Cannot find the modules directory at {}.", folder);
    if (!IsExistingFile(databasePath)) return NoModule("Cannot find the cafDB file at {}", databasePath);
    const std::shared_ptr<const Exif> exif = ExifOf(image);
    const Module module = LoadCalibrationModuleFromDatabase(*exif, databasePath, folder);
    if (!module)
        LogInfoFmt("Could not find a matching calibration file in {}.", folder);
    else if (!module->ValidateImage(*exif, image))
        LogWarningFmt("{}: image validation failed (profile: {})", "Vyk::LoadMatchingCafFile",
                      module->GetProfileDescription());
    else
        return module;
    return nullptr;
}

}  // namespace

// The comparison ignores case, so "lens.CAF" qualifies. Only the name is examined, not the file
// itself.
bool IsPathToACaf(const std::string& path) { return CompareStringNoCase(GetFileExtension(path), "caf") == 0; }

// Returns a loaded module that the caller must release, or null. Until Detach the smart pointer
// owns the module, so one that fails to load is freed here.
const CalibrationModule* LoadCafFile(const std::string& path)
{
    const FileLogScope log(path);
    // The constructor throws if the module's information cannot be read. The barrier turns that
    // into null, so the message about allocation covers this case as well.
    SharedPtr<CalibrationModule> module(CallAndLogExceptions("Vyk::LoadCafFile", [&] {
                                            return new CalibrationModule(path);
                                        }).value_or(nullptr));
    if (!module)
        LogErrorFmt("Failed allocating calibration module");
    else if (!module->Load())
        LogErrorFmt("Failed loading caf from file {}", path);
    else
    {
        LogInfoFmt("Calibration module loaded: {}", path);
        return module.Detach();
    }
    return nullptr;
}

const CalibrationModule* LoadMatchingCafFile(const Image& image, const std::string& databasePath,
                                             const std::string& fileOrFolder, ValidateCaf mode)
{
    const CalibrationProfilingScope profiling("LoadMatchingCafFile", "ModuleLoading");
    const auto load = [&] {
        // Anything that is not an existing file is taken for a folder, so a mistyped file path is
        // reported as a missing directory. The mode matters only for files.
        return IsExistingFile(fileOrFolder) ? LoadForced(image, databasePath, fileOrFolder, mode)
                                            : LoadFromFolder(image, databasePath, fileOrFolder);
    };
    // Ownership passes to the caller. After an exception there is an empty pointer to detach, and
    // the caller gets null.
    return AssumingInvalidOnException("Vyk::LoadMatchingCafFile", load).Detach();
}

std::string FindMatchingCafFile(const std::string& imagePath, const std::string& databasePath,
                                const std::string& fileOrFolder, ValidateCaf mode)
{
    constexpr const char* kOperation = "Vyk::FindMatchingCafFile";
    const CalibrationProfilingScope profiling("FindMatchingCafFile", "CalibrationModuleLoading");
    return AskAboutImage(kOperation, imagePath, [&](const Image& image) {
        // The module is loaded in full just to learn its path, and the smart pointer releases it
        // afterwards.
        if (const Module module{LoadMatchingCafFile(image, databasePath, fileOrFolder, mode)})
            return module->GetPath();
        LogErrorFmt("{}:: could not load matching module {} using db {}", kOperation, fileOrFolder,
                    databasePath);
        // The lambda's return type is deduced, so both returns must yield std::string; a bare ""
        // would not compile.
        return std::string();
    });
}

// Asks only whether the database knows a matching module. None has to be installed.
bool HasCalibration(const std::string& imagePath, const std::string& databasePath)
{
    return AskAboutImage("Vyk::HasCalibration", imagePath, [&](const Image& image) {
        CalibrationModuleDatabase database;
        return !OpenAndMatch("Vyk::HasCalibrationForImage", database, databasePath, *ExifOf(image)).empty();
    });
}

bool ValidateCafFile(const std::string& cafPath, const std::string& imagePath,
                     const std::string& databasePath)
{
    return AskAboutImage("Vyk::ValidateCafFile", imagePath, [&](const Image& image) {
        return ValidateCafForImage(cafPath, image, databasePath);
    });
}

// Checks run from cheap to costly, and each failure logs its own reason. A path without the module
// extension passes at once, as there is no module to check.
bool CanCafBeLoaded(const std::string& imagePath, const std::string& cafPath, const std::string& databasePath,
                    bool validate)
{
    constexpr const char* kOperation = "Vyk::CanCafBeLoaded";
    if (!IsPathToACaf(cafPath)) return true;
    if (!IsExistingFile(cafPath))
        return FailFmt("{}:: CAF error: file does not exist : {}", kOperation, cafPath);
    // Without validation it is enough that the file exists.
    if (!validate) return true;
    if (databasePath.empty())
        return FailFmt("{}:: validateCaf active, caf given and no CafDB file given, cannot validate CAF {}.",
                       kOperation, cafPath);
    // Asking first whether the image has any calibration lets the log tell an unsupported image
    // from a module that is merely the wrong one. The image's metadata is read once for each
    // question.
    if (!HasCalibration(imagePath, databasePath))
        return FailFmt("{}:: Forcing caf file {} - but CAF is not supported for the image {}", kOperation,
                       cafPath, imagePath);
    return ValidateCafFile(cafPath, imagePath, databasePath) ||
           FailFmt("{}:: Forcing caf file {} - but it does not correspond to the image {}", kOperation,
                   cafPath, imagePath);
}

}  // namespace Vyk
