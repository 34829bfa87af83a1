#pragma once

#include "Support/RawEncoders.h"
#include "Support/RawFiles.h"

#include <string>
#include <vector>

// Raw files as cameras write them, which LibRaw reads too.

namespace VykTest
{

std::string MakeOrf(const Mosaic& mosaic, std::uint16_t bits, const std::string& data);

struct Nef
{
    const char* model = "NIKON D3S";
    std::uint16_t nefCompression = 0;
    std::uint16_t compression = 34713;
    std::uint16_t bits = 12;
    std::string linearization{};
};

std::string MakeNef(const Mosaic& mosaic, const Nef& nef, const std::string& data);

/// The start of a linearization table, and a curve of every 16th or 64th sample.
std::string MakeNefLinearization(const std::string& version, std::uint16_t splitRow = 0);

struct Cr2
{
    const char* model = "Canon EOS 5D";
    std::vector<int> slices{};  ///< widths, all but the last one equal
    int components = 2;
    int rowsInRow = 1;  ///< of the sensor in one of the data
    int precision = 14;
    std::size_t strips = 1;
    std::vector<VykTest::RawTag> tags{};
};

std::string EncodeCr2(const Mosaic& mosaic, const Cr2& cr2);
std::string MakeCr2(const Mosaic& mosaic, const Cr2& cr2, const std::string& data);

/// The codes of a K-3 II, and the table that tells them.
std::vector<Vyk::DifferenceCode> GetPefCodes();
std::string GetPefTable();

/// Without a table, the maker note is missing.
std::string MakePef(const Mosaic& mosaic, std::uint16_t bits, std::uint16_t compression,
                    const std::vector<std::string>& strips, const std::string& table = {});

}  // namespace VykTest
