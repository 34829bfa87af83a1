/*
 * Runs exiftool through a shell with popen and gathers its standard output piece by piece until
 * fread returns 0.
 */
#include "Support/ExifTool.h"

#include <cstdio>

std::string VykTest::RunExifTool(const std::string& arguments)
{
    std::string output;
    FILE* pipe = popen(("exiftool " + arguments + " 2>/dev/null").c_str(), "r");
    char buffer[4096];
    while (const std::size_t size = std::fread(buffer, 1, sizeof buffer, pipe))
        output.append(buffer, size);
    pclose(pipe);
    return output;
}
