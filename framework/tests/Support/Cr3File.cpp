/*
 * Encodes a mosaic into a CR3 file in memory. The constructor of Codestream splits the mosaic into
 * four planes, turns each into wavelet subbands and cuts these into tiles. BandEncoder then writes
 * a tile's part of a subband with adaptive codes and runs; the parameters that steer it follow
 * from values already written, so a reader can track them. Headers and coded data grow in two
 * separate strings, which MakeCr3 joins and wraps in the boxes of the container.
 */
#include "Support/Cr3File.h"

#include "Support/BitWriter.h"
#include "Support/RawFiles.h"

#include <algorithm>
#include <array>
#include <cstdlib>

using namespace std::string_literals;

namespace VykTest
{

namespace
{

// Emits the top byte first and drops whatever does not fit: 0x0102 in four bytes gives 00 00 01
// 02, and in one byte 02.
std::string BigEndian(std::uint64_t number, int size)
{
    std::string bytes;
    for (int shift = 8 * (size - 1); shift >= 0; shift -= 8)
        bytes += static_cast<char>(number >> shift);
    return bytes;
}

// Values lie row by row and start at zero. At does not check its bounds.
struct Grid
{
    Grid(int gridWidth, int gridHeight)
        : width(gridWidth), height(gridHeight), values(std::size_t(gridWidth) * gridHeight)
    {
    }

    int& At(int x, int y) { return values[std::size_t(y) * width + x]; }
    int At(int x, int y) const { return values[std::size_t(y) * width + x]; }

    int width;
    int height;
    std::vector<int> values;
};

// Lets Split, which works along rows, also filter the columns.
Grid Transpose(const Grid& grid)
{
    Grid result(grid.height, grid.width);
    for (int y = 0; y < grid.height; ++y)
        for (int x = 0; x < grid.width; ++x)
            result.At(y, x) = grid.At(x, y);
    return result;
}

struct Halves
{
    Grid low;
    Grid high;
};

/// The 5/3 wavelet of JPEG 2000 along the rows.
Halves Split(const Grid& grid)
{
    // With an odd width the extra sample goes to the low half: 5 columns give 3 low and 2 high.
    Halves halves{Grid((grid.width + 1) / 2, grid.height), Grid(grid.width / 2, grid.height)};
    for (int y = 0; y < grid.height; ++y)
    {
        // Places outside the high half repeat its nearest value. This needs at least one high
        // sample, so a grid must be two or more columns wide.
        const auto high = [&](int x) -> int& {
            return halves.high.At(std::clamp(x, 0, halves.high.width - 1), y);
        };
        // The low values are computed from the high ones, so this loop must finish the row first.
        // The row 10 12 20 20 gives the high values 12 - 15 = -3 and 20 - 20 = 0, then the low
        // values 10 + (-4 >> 2) = 9 and 20 + (-1 >> 2) = 19.
        for (int x = 0; x < halves.high.width; ++x)
        {
            // An even width leaves the last odd sample without a right neighbour, so the left one
            // counts twice.
            const int next = 2 * x + 2 < grid.width ? 2 * x + 2 : 2 * x;
            high(x) = grid.At(2 * x + 1, y) - ((grid.At(2 * x, y) + grid.At(next, y)) >> 1);
        }
        for (int x = 0; x < halves.low.width; ++x)
            halves.low.At(x, y) = grid.At(2 * x, y) + ((high(x - 1) + high(x) + 2) >> 2);
    }
    return halves;
}

/// The subbands in the order of the file.
std::vector<Grid> MakeSubbands(const Grid& plane, int levels)
{
    if (levels == 0) return {plane};
    // Columns are filtered before rows. Both filters round, so swapping them would change the
    // coefficients.
    const Halves rows = Split(Transpose(plane));
    const Halves low = Split(Transpose(rows.low));
    const Halves high = Split(Transpose(rows.high));
    // The recursion comes first, so the coarsest bands lead. Index 0 is the remaining low band,
    // followed for each level by three bands: high along the rows, high along the columns, high
    // along both. Three levels give 10 bands, and AddSubband derives level and direction from this
    // order.
    std::vector<Grid> subbands = MakeSubbands(low.low, levels - 1);
    subbands.insert(subbands.end(), {low.high, high.low, high.high});
    return subbands;
}

// Interleaves the signs so that small magnitudes get small symbols: 0, -1, 1, -2, 2 become 0, 1,
// 2, 3, 4.
unsigned int ToSymbol(int value) { return value < 0 ? -2 * value - 1 : 2 * value; }

// A Golomb-Rice code: the quotient as zeros, a one, then the low bits. Symbol 13 with parameter 2
// gives three zeros, a one and 01. When the quotient reaches escapeZeros, the whole symbol follows
// in escapeBits instead, which bounds the length of the code.
void WriteSymbol(BitWriter& bits, unsigned int symbol, int parameter, int escapeZeros, int escapeBits)
{
    const int zeros = std::min(static_cast<int>(symbol >> parameter), escapeZeros);
    for (int i = 0; i < zeros; ++i)
        bits.Write(0, 1);
    bits.Write(1, 1);
    bits.Write(symbol, zeros == escapeZeros ? escapeBits : parameter);
}

// Moves the parameter towards the size of the last value. From 3, a value of 3 lowers it to 2, 24
// raises it to 4 and 48 to 5. It cannot fall below 0, since the threshold for lowering is 0 there.
int Adapt(int parameter, unsigned int value)
{
    const unsigned int high = value >> parameter;
    return parameter - (value < (1U << parameter) / 2) + (high > 2) + (high > 5);
}

// The median of left, above and left + above - corner. For 10, 20 and 5 the sum is 25, which is
// limited to 20.
int Predict(int left, int above, int corner)
{
    return std::clamp(left + above - corner, std::min(left, above), std::max(left, above));
}

// Codes one grid from top to bottom. The code parameter, the run index and the contexts carry over
// from line to line, so a new grid needs a new encoder. Encode appends to the same bits and is
// meant for a single call.
class BandEncoder
{
public:
    BandEncoder(const Grid& grid, bool isPredictive, bool changesQuantisation)
        : grid_(grid),
          isPredictive_(isPredictive),
          changesQuantisation_(changesQuantisation),
          contexts_(grid.width + 1)
    {
    }

    std::string Encode()
    {
        int quantisationParameter = 0;
        for (int y = 0; y < grid_.height; ++y)
        {
            if (changesQuantisation_)
            {
                // Adds 3 on even lines and takes it back on odd ones, in step with the quantiser
                // in AddSubband. The symbols are 6 and 5.
                const unsigned int symbol = ToSymbol(y % 2 == 0 ? 3 : -3);
                WriteSymbol(bits_, symbol, quantisationParameter, 23, 8);
                quantisationParameter = Adapt(quantisationParameter, symbol);
            }
            EncodeLine(y);
        }
        return bits_.GetBytes();
    }

private:
    /// Also for the places above the grid and on its left.
    int At(int x, int y) const
    {
        if (y < 0 || (x < 0 && !isPredictive_)) return 0;
        // In a predictive band the place left of a line takes the first sample of the line above,
        // so the corner at the line's start comes from two lines up. On the first line this ends
        // at 0.
        return x < 0 ? At(0, y - 1) : grid_.At(x, y);
    }

    bool StartsRun(int x, int y) const
    {
        // A run is not started in the last column, which also keeps the look at x + 1 inside the
        // grid.
        if (x + 1 >= grid_.width) return false;
        const int value = isPredictive_ ? At(x - 1, y) : 0;
        // Tests only neighbours that were coded earlier, so a reader comes to the same answer and
        // no flag is needed.
        return At(x - 1, y) == value && At(x, y - 1) == value && At(x + 1, y - 1) == value;
    }

    void EncodeLine(int y)
    {
        const int last = grid_.width - 1;
        for (int x = 0; x <= last; ++x)
        {
            const bool isRun = StartsRun(x, y);
            if (isRun)
            {
                const int start = x;
                // The run may turn out empty, when the neighbours agree but the current sample
                // differs. WriteRun then writes a single 0.
                while (x <= last && At(x, y) == At(start - 1, y))
                    contexts_[x++] = 0;
                WriteRun(x - start, last + 1 - start);
                // A run up to the end of the line leaves no sample to code. Otherwise the code
                // below writes the sample that ended it.
                if (x > last) return;
            }
            unsigned int symbol = 0;
            unsigned int value = 0;
            if (isPredictive_)
            {
                const int above = At(x, y - 1);
                const int expected = isRun ? above : Predict(At(x - 1, y), above, At(x - 1, y - 1));
                symbol = ToSymbol(At(x, y) - expected);
                // The slope of the line above also steers the parameter: symbol 6 with a
                // difference of 5 gives (6 + 10) / 2 = 8.
                value = x < last && y > 0 ? (symbol + 2 * std::abs(At(x + 1, y - 1) - above)) / 2 : symbol;
            }
            else
                value = symbol = ToSymbol(At(x, y)) - isRun;
            // In the other bands a sample that ends a run is never 0, so its symbol was lowered by
            // one: -1 is written as 0 instead of 1.
            WriteSymbol(bits_, symbol, parameter_, 41, 21);
            parameter_ = Adapt(parameter_, value);
            // At x + 1 the contexts still hold the parameter of the line above, because this line
            // has only reached x. If that one is higher by more than 1, the parameter rises ahead
            // of the larger values.
            if (!isPredictive_ && x < last && contexts_[x + 1] > parameter_ + 1)
                ++parameter_;
            else
                parameter_ = std::min(parameter_, 15);
            contexts_[x] = parameter_;
        }
    }

    // Codes a run in steps whose size grows with runIndex_. From index 0, length 7 with 20
    // remaining gives a 1 for a run that is not empty, five ones for steps of 1, 1, 1, 1 and 2, a
    // 0 for the end, and the rest, 0, in one bit. The index ends at 4.
    void WriteRun(int length, int remaining)
    {
        constexpr std::array kOrders{0, 0, 0, 0, 1, 1, 1, 1, 2, 2, 2,  2,  3,  3,  3,  3,
                                     4, 4, 5, 5, 6, 6, 7, 7, 8, 9, 10, 11, 12, 13, 14, 15};
        bits_.Write(length > 0, 1);
        if (length == 0) return;
        for (int written = 1; written < remaining;)
        {
            const int step = 1 << kOrders[runIndex_];
            // A run that fills the line may overshoot, since the reader stops at the line's end.
            // The rest is then not written.
            const bool isStep = length == remaining || written + step <= length;
            bits_.Write(isStep, 1);
            if (!isStep)
            {
                bits_.Write(length - written, kOrders[runIndex_]);
                runIndex_ = std::max(runIndex_ - 1, 0);
                return;
            }
            written += step;
            if (written <= remaining) runIndex_ = std::min(runIndex_ + 1, 31);
        }
    }

    // Held by reference, so the grid must outlive the encoder.
    const Grid& grid_;
    bool isPredictive_;
    bool changesQuantisation_;
    std::vector<int> contexts_;
    int parameter_ = 0;
    int runIndex_ = 0;
    BitWriter bits_;
};

/// The quantisation parameter for 8x8 samples of a plane in the second version.
int GetParameter(int x, int y) { return 24 + (x + 3 * y) % 7 * 2; }

// The step doubles with every 6 parameters: 4 gives 1, 10 gives 2 and 24 gives 10. Below 4 it
// would be 0, and AddSubband divides by it.
int GetStep(int parameter)
{
    constexpr std::array kSteps{40, 45, 51, 57, 64, 72};
    return (kSteps[parameter % 6] << parameter / 6) >> 6;
}

std::string MakeQuantisationTable(int columns, int rows)
{
    constexpr int kOffset = 4;
    Grid table(columns, rows);
    // One entry covers 8 columns and 2 rows of a plane, so four table rows share the parameter of
    // an 8x8 block.
    for (int y = 0; y < rows; ++y)
        for (int x = 0; x < columns; ++x)
            table.At(x, y) = GetParameter(x, y / 4) - kOffset;
    BitWriter bits;
    int parameter = 0;
    for (int y = 0; y < rows; ++y)
        for (int x = 0; x < columns; ++x)
        {
            const int above = y > 0 ? table.At(x, y - 1) : 0;
            const int left = x > 0 ? table.At(x - 1, y) : above;
            const int corner = x > 0 && y > 0 ? table.At(x - 1, y - 1) : y > 1 ? table.At(0, y - 2) : 0;
            // The first entry is 24 - 4 = 20, with symbol 40. At parameter 0 that exceeds 23
            // zeros, so it goes out as an escape with 8 bits.
            const unsigned int symbol = ToSymbol(table.At(x, y) - Predict(left, above, corner));
            WriteSymbol(bits, symbol, parameter, 23, 8);
            const bool hasGradient = y > 0 && x + 1 < columns;
            const unsigned int value =
                hasGradient ? (symbol + 2 * std::abs(table.At(x + 1, y - 1) - above)) / 2 : symbol;
            parameter = std::min(Adapt(parameter, value), 7);
        }
    return bits.GetBytes();
}

/// Part of a plane, in one direction.
struct Range
{
    int begin;
    int end;
};

// Does its work in the constructor; afterwards the getters give the finished headers and data. It
// refers to the Cr3 settings, which must live at least until construction ends.
class Codestream
{
public:
    Codestream(const Mosaic& mosaic, const Cr3& cr3) : cr3_(cr3)
    {
        for (int plane = 0; plane < 4; ++plane)
        {
            Grid samples(mosaic.width / 2, mosaic.height / 2);
            // Bit 1 of the place selects the row in the 2x2 pattern and bit 0 the column. With
            // phase 1, plane 0 takes the second sample of the first row. Half the range is then
            // subtracted, 8192 for 14 bits, to centre the samples on 0.
            const int place = plane ^ cr3.cfaPhase;
            for (int y = 0; y < samples.height; ++y)
                for (int x = 0; x < samples.width; ++x)
                    samples.At(x, y) =
                        mosaic.samples[std::size_t(2 * y + place / 2) * mosaic.width + 2 * x + place % 2] -
                        (1 << (cr3.bits - 1));
            planes_.push_back(MakeSubbands(samples, cr3.levels));
        }
        // Tile sizes are given for the mosaic, and a plane has half as many samples in each
        // direction.
        const int tileWidth = cr3.tileWidth > 0 ? cr3.tileWidth / 2 : mosaic.width / 2;
        const int tileHeight = cr3.tileHeight > 0 ? cr3.tileHeight / 2 : mosaic.height / 2;
        for (int y = 0; y < mosaic.height / 2; y += tileHeight)
            for (int x = 0; x < mosaic.width / 2; x += tileWidth)
                AddTile({x, std::min(x + tileWidth, mosaic.width / 2)},
                        {y, std::min(y + tileHeight, mosaic.height / 2)});
    }

    const std::string& GetHeader() const { return header_; }
    const std::string& GetData() const { return data_; }

private:
    /// With the coefficients that the tile needs of its neighbours.
    static Range FindCoefficients(const Range& tile, int level, bool isHigh, int size)
    {
        if (level == 0) return tile;
        // High bands start one coefficient early and the end below reaches one further, as far as
        // the band goes. At level 1, the tile 8 to 16 takes the high coefficients 3 to 8.
        const int before = isHigh && tile.begin > 0 ? 1 : 0;
        return {(tile.begin >> level) - before, std::min((tile.end >> level) + 1, size)};
    }

    void AddTile(const Range& columns, const Range& rows)
    {
        const bool hasQuantisation = cr3_.version == 2;
        std::string planeHeaders;
        std::string planeData;
        for (std::size_t i = 0; i < planes_.size(); ++i)
        {
            std::string headers;
            std::string data;
            for (std::size_t band = 0; band < planes_[i].size(); ++band)
                AddSubband(planes_[i][band], band, columns, rows, headers, data);
            // The low byte of a header's first word counts the header bytes after it, 8 here. The
            // plane's band headers come on top of that.
            planeHeaders += BigEndian(0xFF020008 | (hasQuantisation ? 0x100000 : 0), 4) +
                            BigEndian(data.size(), 4) + BigEndian(i << 4 | 8, 1) + BigEndian(0, 3) + headers;
            planeData += data;
        }
        std::string table;
        if (hasQuantisation)
            table =
                MakeQuantisationTable((columns.end - columns.begin + 7) / 8, (rows.end - rows.begin + 1) / 2);
        header_ += BigEndian(hasQuantisation ? 0xFF110010 : 0xFF010008, 4) +
                   BigEndian(table.size() + planeData.size(), 4) + BigEndian(tileCount_++, 2) +
                   (hasQuantisation ? BigEndian(0x4000, 2) + BigEndian(table.size(), 4) + BigEndian(0, 4)
                                    : BigEndian(0, 2)) +
                   planeHeaders;
        data_ += table + planeData;
    }

    void AddSubband(const Grid& subband, std::size_t index, const Range& columns, const Range& rows,
                    std::string& headers, std::string& data) const
    {
        constexpr int kTailSize = 3;
        // With 3 levels, bands 0 to 3 are at level 3, bands 4 to 6 at level 2 and bands 7 to 9 at
        // level 1.
        const int level = cr3_.levels - static_cast<int>(index > 0 ? (index - 1) / 3 : 0);
        const Range x = FindCoefficients(columns, level, index > 0 && index % 3 != 2, subband.width);
        const Range y = FindCoefficients(rows, level, index > 0 && index % 3 != 1, subband.height);
        Grid part(x.end - x.begin, y.end - y.begin);
        for (int row = 0; row < part.height; ++row)
            for (int column = 0; column < part.width; ++column)
            {
                const int value = subband.At(x.begin + column, y.begin + row);
                const auto findInside = [&](int place, const Range& range, const Range& tile) {
                    // Coefficients borrowed from neighbouring tiles take the parameter of the
                    // tile's edge, since the table covers just this tile. At level 1 in a tile
                    // that begins at 0, coefficient 6 stands for sample 12 and so for block 1.
                    const int end = (tile.end - tile.begin + (1 << level) - 1) >> level;
                    return std::clamp(place + range.begin - (tile.begin >> level), 0, end - 1) << level >> 3;
                };
                const int step =
                    cr3_.version == 1
                        ? GetStep(cr3_.quantisation + (cr3_.changesQuantisation && row % 2 == 0 ? 3 : 0))
                        : GetStep(GetParameter(findInside(column, x, columns), findInside(row, y, rows)));
                // Without wavelets the samples are not quantised. Otherwise half a step is added
                // before the division: 27 with step 10 gives 3. Step 1 changes nothing.
                part.At(column, row) = cr3_.levels == 0 ? value : (value + step / 2) / step;
            }
        std::string coded = BandEncoder(part, index == 0, cr3_.changesQuantisation).Encode();
        coded += std::string(kTailSize, '\xAA');
        data += coded;
        // The coded size includes the tail, whose length is repeated in the header. The first
        // version packs the band index, the flag, the parameter and the tail into one word, so a
        // parameter must stay below 256 to leave the flag alone.
        if (cr3_.version == 2)
            headers += BigEndian(0xFF130010, 4) + BigEndian(coded.size(), 4) + BigEndian(index << 12, 2) +
                       BigEndian(8, 2) + BigEndian(0, 4) + BigEndian(kTailSize, 2) + BigEndian(0, 2);
        else
            headers += BigEndian(0xFF030008, 4) + BigEndian(coded.size(), 4) +
                       BigEndian(index << 28 | std::size_t{cr3_.changesQuantisation} << 27 |
                                     cr3_.quantisation << 19 | kTailSize,
                                 4);
    }

    const Cr3& cr3_;
    std::vector<std::vector<Grid>> planes_;
    std::string header_;
    std::string data_;
    int tileCount_ = 0;
};

std::string Box(const std::string& type, const std::string& content)
{
    // The size counts its own four bytes and the four of the type: 16 bytes of content give 24.
    return BigEndian(content.size() + 8, 4) + type + content;
}

std::string MakeSampleHeader(const Mosaic& mosaic, const Cr3& cr3, std::size_t headerSize)
{
    const int tileWidth = cr3.tileWidth > 0 ? cr3.tileWidth : mosaic.width;
    const int tileHeight = cr3.tileHeight > 0 ? cr3.tileHeight : mosaic.height;
    const int tileFlags = cr3.levels == 0 ? 0 : (cr3.tileWidth > 0) << 7 | (cr3.tileHeight > 0) << 6;
    // The zeros at the end bring the bytes after the first word to 48, the 0x30 in that word.
    return BigEndian(cr3.version == 2 ? 0xFF100030 : 0xFF000030, 4) + BigEndian(cr3.version << 8, 2) +
           BigEndian(0, 2) + BigEndian(mosaic.width, 4) + BigEndian(mosaic.height, 4) +
           BigEndian(tileWidth, 4) + BigEndian(tileHeight, 4) + BigEndian(cr3.bits, 1) +
           BigEndian(4 << 4 | cr3.cfaPhase, 1) + BigEndian(cr3.encodingType << 4 | cr3.levels, 1) +
           BigEndian(tileFlags, 1) + BigEndian(headerSize, 4) + std::string(20, '\0');
}

/// LibRaw decodes the first track that has a kind.
std::string MakeTrack(const std::string& kind, const std::string& entry, std::uint64_t size,
                      std::uint64_t position)
{
    // The position takes eight bytes whatever its value, so the size of a track does not depend on
    // it. MakeCr3 relies on that.
    const std::string tables = Box("stsd", BigEndian(0, 4) + BigEndian(1, 4) + Box("CRAW", entry)) +
                               Box("stsz", BigEndian(0, 4) + BigEndian(size, 4) + BigEndian(1, 4)) +
                               Box("co64", BigEndian(0, 4) + BigEndian(1, 4) + BigEndian(position, 8));
    return Box("trak", Box("mdia", Box("hdlr", std::string(8, '\0') + kind + std::string(13, '\0')) +
                                       Box("minf", Box("stbl", tables))));
}

}  // namespace

std::string MakeCr3(const Mosaic& mosaic, const Cr3& cr3) { return MakeCr3(mosaic, cr3, {}); }

std::string MakeCr3(const Mosaic& mosaic, const Cr3& cr3, const std::string& jpeg)
{
    const std::string uuid = "\x85\xC0\xB6\x87\x82\x0F\x11\xE0\x81\x11\xF4\xCE\x46\x2B\x6A\x48";
    const std::string metadata = MakeTiff({{"0:271", "Canon"}, {"0:272", "Canon EOS R"}});
    const Codestream codestream(mosaic, cr3);
    const std::string sample = codestream.GetHeader() + codestream.GetData();
    // The s suffix keeps the zero bytes, at which a plain literal would end.
    const std::string entry = std::string(78, '\0') + "\0\1\0\1"s +
                              Box("CMP1", MakeSampleHeader(mosaic, cr3, codestream.GetHeader().size()));
    // The first track points at the preview behind the sample, the second is empty and the third
    // holds the raw sample.
    const auto make = [&](std::size_t position) {
        return Box("ftyp", "crx \0\0\0\1crx isom"s) +
               Box("moov",
                   Box("uuid", uuid + Box("CMT1", metadata) + Box("THMB", std::string(16, '\0') + jpeg)) +
                       MakeTrack("", "", jpeg.size(), position + sample.size()) + MakeTrack("", "", 0, 0) +
                       MakeTrack("vide", entry, sample.size(), position)) +
               BigEndian(sample.size() + jpeg.size() + 8, 4) + "mdat";
    };
    // The positions depend on the length of what comes before the sample. A first pass with
    // position 0 measures that length, and the second writes it.
    return make(make(0).size()) + sample + jpeg;
}

}  // namespace VykTest
