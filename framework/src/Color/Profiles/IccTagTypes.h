/*
 * Decodes the data of tags from the point after the type signature and the reserved number, which
 * have been read before. Each read method hands its fields to the reader in file order, so that
 * order is the format. A table needs its count first, because the reader takes count times the
 * entry size, or what is left, and keeps a view instead of a copy. ReadEntries decodes such a view
 * later, while the bytes of the profile must still exist. Elements nested at offsets stay
 * undecoded until someone passes their bytes to CreateICCTagType.
 */
#pragma once

#include "Color/Profiles/IccTagModel.h"

#include <cmath>
#include <type_traits>

// The types that the data of a tag may have.

namespace Vyk
{

// Used as a table entry, so its size in memory must stay the 8 bytes that it has in the file.
struct _tag_ICC_XYCoord
{
    void read(IccReader& reader) { reader(x, y); }

    _tag_ICC_u16Fixed16Number x, y;
};

struct _tag_ICC_chromaticityType : ICC_baseType
{
    void read(IccReader& reader) override
    {
        // The file has 16 bits here but a table counts in 32. Reading straight into the table's
        // count would swallow two fields at once.
        std::uint16_t channelCount = 0;
        reader(channelCount, colorantType);
        coordinates.count = channelCount;
        reader(coordinates);
    }

    std::uint16_t colorantType = 0;
    IccTable<_tag_ICC_XYCoord> coordinates;  ///< of each channel
};

struct _tag_ICC_colorantOrderType : ICC_baseType
{
    // The fields are read from left to right, so the count is set by the time the table uses it.
    void read(IccReader& reader) override { reader(order.count, order); }

    IccTable<std::uint8_t> order;
};

// Takes 32 + 3 * 2 = 38 bytes, in memory as in the file. A member that brings padding would break
// the size of the table.
struct _tag_ICC_Colorant
{
    void read(IccReader& reader) { reader(name, connectionValues); }

    std::array<char, 32> name{};
    std::array<std::uint16_t, 3> connectionValues{};
};

struct _tag_ICC_colorantTableType : ICC_baseType
{
    void read(IccReader& reader) override { reader(colorants.count, colorants); }

    IccTable<_tag_ICC_Colorant> colorants;
};

struct _tag_ICC_curveType : ICC_baseType
{
    void read(IccReader& reader) override { reader(entries.count, entries); }

    IccTable<std::uint16_t> entries;
};

struct _tag_ICC_parametricCurveType : ICC_baseType
{
    void read(IccReader& reader) override
    {
        static constexpr std::array parameterCounts{1, 3, 4, 5, 7};
        reader(functionType, padding);
        // The function type selects how many parameters follow: type 3 has 5 of them, which makes
        // 20 bytes. An unknown type gets none, so the index stays inside the array.
        parameters.count = functionType < parameterCounts.size() ? parameterCounts[functionType] : 0;
        reader(parameters);
    }

    std::uint16_t functionType = 0, padding = 0;
    IccTable<_tag_ICC_s15Fixed16Number> parameters;
};

struct _tag_ICC_dataType : ICC_baseType
{
    void read(IccReader& reader) override
    {
        reader(flag);
        data = reader.TakeRest();
    }

    std::uint32_t flag = 0;
    IccBytes data;
};

struct _tag_ICC_dateTimeType : ICC_baseType
{
    void read(IccReader& reader) override { reader(dateTime); }

    _tag_ICC_dateTimeNumber dateTime;
};

template <class Entry>
struct IccLutType : ICC_baseType
{
    void read(IccReader& reader) override
    {
        reader(inputChannels, outputChannels, gridPoints, padding, matrix);
        // Only the 16-bit form stores the table lengths. The 8-bit form keeps the default of 256,
        // and reading them there would eat the first four bytes of its tables.
        if constexpr (std::is_same_v<Entry, std::uint16_t>) reader(inputEntries, outputEntries);
        // The grid has one point for each combination of inputs: 33 grid points, 3 inputs and 3
        // outputs give 33 * 33 * 33 * 3 = 107811 values. It is computed as double because 255
        // points with 4 inputs and 3 outputs already exceed 32 bits.
        const double colorCount = std::pow(gridPoints, inputChannels) * outputChannels;
        inputTables.count = inputEntries * inputChannels;
        colors.count = static_cast<std::uint32_t>(std::min<double>(colorCount, UINT32_MAX));
        outputTables.count = outputEntries * outputChannels;
        // The tables have no offsets and lie one behind the other, so all three counts must be
        // known before this.
        reader(inputTables, colors, outputTables);
    }

    std::uint8_t inputChannels = 0, outputChannels = 0, gridPoints = 0, padding = 0;
    std::array<_tag_ICC_s15Fixed16Number, 9> matrix;
    std::uint16_t inputEntries = 256, outputEntries = 256;  ///< for one channel
    IccTable<Entry> inputTables, colors, outputTables;
};
using _tag_ICC_lut8Type = IccLutType<std::uint8_t>;
using _tag_ICC_lut16Type = IccLutType<std::uint16_t>;

struct _tag_ICC_lutAtoBType : ICC_baseType
{
    void read(IccReader& reader) override
    {
        reader(inputChannels, outputChannels, padding, offsets);
        // Begins at byte 32 of the element: 8 for type and reserved, 4 for the channels and
        // padding, 20 for the offsets.
        firstElement = reader.TakeRest();
    }

    std::uint8_t inputChannels = 0, outputChannels = 0;
    std::uint16_t padding = 0;
    std::array<std::uint32_t, 5> offsets{};  ///< of the B curves, matrix, M curves, colour table and A curves
    IccBytes firstElement;                   ///< for CreateICCTagType
};
using _tag_ICC_lutBtoAType = _tag_ICC_lutAtoBType;

struct _tag_ICC_responseCurveSet16Type : ICC_baseType
{
    void read(IccReader& reader) override
    {
        std::uint16_t measurementCount = 0;
        reader(channelCount, measurementCount);
        // Widened from the 16 bits of the file, as the table counts in 32.
        offsets.count = measurementCount;
        reader(offsets);
        // With 2 measurements it begins at byte 8 + 4 + 2 * 4 = 20 of the element.
        firstElement = reader.TakeRest();
    }

    std::uint16_t channelCount = 0;
    IccTable<std::uint32_t> offsets;
    IccBytes firstElement;  ///< for CreateICCTagType
};

struct _tag_ICC_measurementType : ICC_baseType
{
    void read(IccReader& reader) override { reader(observer, backing, geometry, flare, illuminant); }

    std::uint32_t observer = 0;
    _tag_ICC_XYZNumber backing;
    std::uint32_t geometry = 0, flare = 0, illuminant = 0;
};

struct _tag_ICC_viewingConditionsType : ICC_baseType
{
    void read(IccReader& reader) override { reader(illuminant, surround, illuminantType); }

    _tag_ICC_XYZNumber illuminant, surround;
    std::uint32_t illuminantType = 0;
};

struct _tag_ICC_NameRecord
{
    void read(IccReader& reader) { reader(language, country, length, offset); }

    // Two letters each, read as one big-endian number: "en" becomes 0x656E and "US" 0x5553.
    std::uint16_t language = 0, country = 0;
    std::uint32_t length = 0;  ///< in bytes
    std::uint32_t offset = 0;  ///< from the beginning of the element
};

// The records come first and point to texts behind them. The method expects that type and reserved
// were read just before, because it counts offsets from there.
struct _tag_ICC_multiLocalizedUnicodeType : ICC_baseType
{
    void read(IccReader& reader) override
    {
        reader(records.count, recordSize, records);
        std::uint64_t end = 0;
        // Added in 64 bits, since the sum of two 32-bit numbers can overflow.
        for (const _tag_ICC_NameRecord& record : ReadEntries(records))
            end = std::max(end, std::uint64_t{record.offset} + record.length);
        // Before the records stand 16 bytes: type, reserved, count and record size. One record
        // with offset 28 and length 10 gives begin 28 and end 38, so 10 bytes are taken.
        const std::uint64_t begin = 16 + records.bytes.size();
        // Stops at the end of the last text instead of taking the rest, because in a profile
        // description another element follows directly. The maximum keeps the subtraction from
        // wrapping when there are no records.
        texts = reader.Take(std::max(end, begin) - begin);
    }

    std::uint32_t recordSize = 0;
    IccTable<_tag_ICC_NameRecord> records;
    IccBytes texts;
};

struct _tag_ICC_ProfileDescription
{
    void read(IccReader& reader)
    {
        reader(manufacturer, model, attributes, technology);
        // These two elements are embedded without an offset, so their type and reserved fields are
        // read here in place of CreateICCTagType.
        for (_tag_ICC_multiLocalizedUnicodeType* description : {&manufacturerName, &modelName})
            reader(description->type, description->reserved, *description);
    }

    _tag_ICC_Signature manufacturer, model;
    std::uint64_t attributes = 0;
    std::uint32_t technology = 0;
    _tag_ICC_multiLocalizedUnicodeType manufacturerName, modelName;
};

struct _tag_ICC_profileSequenceDescType : ICC_baseType
{
    void read(IccReader& reader) override
    {
        reader(descriptions.count);
        // Descriptions differ in length, so count times size would not give their bytes.
        // ReadEntries finds where each one ends by reading it.
        descriptions.bytes = reader.TakeRest();
    }

    IccTable<_tag_ICC_ProfileDescription> descriptions;
};

/// Its colours are not read.
struct _tag_ICC_namedColor2Type : ICC_baseType
{
    // The object still carries its type, so the tag can be listed.
    void read(IccReader&) override {}
};

struct _tag_ICC_signatureType : ICC_baseType
{
    void read(IccReader& reader) override { reader(signature); }

    _tag_ICC_Signature signature;
};

struct _tag_ICC_descType : ICC_baseType
{
    void read(IccReader& reader) override
    {
        // The second count is in characters of two bytes: 5 of them take 10 bytes.
        reader(ascii.count, ascii, unicodeLanguage, unicode.count, unicode, scriptCode, scriptCount);
        script = reader.TakeRest();
    }

    IccTable<char> ascii;
    std::uint32_t unicodeLanguage = 0;
    IccTable<char16_t> unicode;
    std::uint16_t scriptCode = 0;
    std::uint8_t scriptCount = 0;
    IccBytes script;
};

/// The first of the colours that the element holds.
struct _tag_ICC_XYZType : ICC_baseType
{
    void read(IccReader& reader) override { reader(color); }

    _tag_ICC_XYZNumber color;
};

/// Values up to the end of the element.
template <class Entry>
struct IccArrayType : ICC_baseType
{
    void read(IccReader& reader) override
    {
        values.bytes = reader.TakeRest();
        // An incomplete last entry is not counted: 10 bytes hold two 32-bit values, and the other
        // 2 bytes stay in the view only.
        values.count = static_cast<std::uint32_t>(values.bytes.size() / sizeof(Entry));
    }

    IccTable<Entry> values;
};
using _tag_ICC_textType = IccArrayType<char>;
using _tag_ICC_s15Fixed16ArrayType = IccArrayType<_tag_ICC_s15Fixed16Number>;
using _tag_ICC_u16Fixed16ArrayType = IccArrayType<_tag_ICC_u16Fixed16Number>;
using _tag_ICC_uInt8ArrayType = IccArrayType<std::uint8_t>;
using _tag_ICC_uInt16ArrayType = IccArrayType<std::uint16_t>;
using _tag_ICC_uInt32ArrayType = IccArrayType<std::uint32_t>;
using _tag_ICC_uInt64ArrayType = IccArrayType<std::uint64_t>;

}  // namespace Vyk
