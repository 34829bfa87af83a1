/*
 * Writes a table as text, one entry per line, either to a stream or, through the same operator, to
 * a file.
 */
#include <Vyk/Color/Luts/Lut.h>
#include <Vyk/Color/Luts/LutTextFile.h>

#include "Color/Luts/LutEntries.h"
#include "Foundation/Files/SystemPath.h"
#include "Foundation/Log/FunctionName.h"

#include <fstream>

namespace Vyk
{

std::ostream& operator<<(std::ostream& stream, const Lut& lut)
{
    const bool written = SwitchOnEntryType(lut.Type(), [&]<class T>() {
        const auto* entries = lut.BufferAs<T>();
        for (unsigned i = 0; i < lut.Size(); ++i)
            stream << +entries[i] << '\n';  // promoted, or bytes would appear as characters
        return true;
    });
    if (!written) LogWarningFmt("{}: Unsupported LUT type", VYK_FUNCTION);
    return stream;
}

bool ExportLutToFile(const Lut& lut, const std::string& path)
{
    // Tested before the file is opened, because opening it would already empty an existing one.
    if (EntryWidth(lut.Type()) == 0) return FailFmt("{}: Wrong LUT type", VYK_FUNCTION);
    std::ofstream file(SystemPath(path));
    // Keeps a global locale from grouping digits or changing the decimal point.
    file.imbue(std::locale::classic());
    file << lut;
    // Closing flushes the buffer, so the state returned below also covers late write errors and a
    // failed opening.
    file.close();
    return file.good();
}

}  // namespace Vyk
