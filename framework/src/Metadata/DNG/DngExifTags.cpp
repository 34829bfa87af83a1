/*
 * Carries the description of a photo from its source metadata into a DNG file. Plain tags are
 * driven by a table that gives each one its directory, type and permitted number of values;
 * TagCopier walks it and then handles the tags that need parsing, a second source or repair. Those
 * special tags are not in the table, so neither part overwrites the other. Absent or unfit values
 * travel as empty texts or vectors up to the DngTagSetter calls.
 */
#include "Metadata/DNG/DngExifTags.h"

#include <Vyk/Foundation/Text/TextEncoding.h>
#include <Vyk/Foundation/Text/TextTools.h>
#include <Vyk/Metadata/DNG/DngPropertyId.h>
#include <Vyk/Metadata/Exif/PhotoValues.h>
#include <Vyk/Platform/DngDateTime.h>

#include "Metadata/DNG/DngTagSetter.h"
#include "Metadata/Exif/TagPaths.h"
#include "Metadata/Exif/TagValues.h"
#include "Metadata/Exif/UserComment.h"
#include "Metadata/Model/ExifTagReaders.h"

#include <algorithm>
#include <cctype>
#include <cstdio>
#include <initializer_list>

#include <fmt/core.h>

namespace Vyk
{

namespace
{

using Rational = Rational_T<unsigned int>;

// As an upper limit it cuts nothing off, since Fit takes the smaller of it and the real count.
constexpr std::size_t kAll = SIZE_MAX;

/// Tags of one directory that are copied alike.
struct Row
{
    VYKPropertyID directory;
    VYKPropertyType type;
    std::size_t fewest;  ///< values that the source must have
    std::size_t most;    ///< values that are kept
    std::vector<int> tags;
};

const std::vector<Row>& GetCopiedTags()
{
    // Built once on first use and never destroyed, so it stays usable while other static objects
    // are torn down. The type of a row is the one written to the file, whatever the source used.
    // Byte and undefined rows are copied as raw bytes, so their limits count bytes.
    static const auto& kRows = *new std::vector<Row>{
        {kMainDirectory, kPropertyTypeAscii, 1, kAll, {270, 271, 272, 305, 315, 33432}},
        {kMainDirectory, kPropertyTypeRational, 1, 1, {282, 283}},
        {kMainDirectory, kPropertyTypeShort, 1, 1, {296}},
        {kMainDirectory, kPropertyTypeByte, 4, 4, {37398}},
        {kMainDirectory, kPropertyTypeByte, 2, kAll, {40091, 40092, 40093, 40094, 40095}},
        {kExifDirectory,
         kPropertyTypeAscii,
         1,
         kAll,
         {42032, 42033, 42035, 42037, 42038, 42039, 42040, 42041, 42042, 42043, 42044}},
        {kExifDirectory, kPropertyTypeUndefined, 4, 4, {36864, 37121, 40960}},
        {kExifDirectory, kPropertyTypeUndefined, 1, 1, {41728, 41729}},
        {kExifDirectory,
         kPropertyTypeRational,
         1,
         1,
         {33434, 33437, 37122, 37378, 37381, 37382, 37386, 37889, 37890, 37892, 41483, 41486, 41487, 41493,
          41988, 42240}},
        {kExifDirectory, kPropertyTypeSRational, 1, 1, {37377, 37379, 37380, 37888, 37891, 37893}},
        {kExifDirectory, kPropertyTypeShort, 1, 1, {34850, 34859, 34864, 37383, 37384, 37385, 40961,
                                                    41488, 41495, 41985, 41986, 41987, 41989, 41990,
                                                    41991, 41992, 41993, 41994, 41996, 42080}},
        {kExifDirectory, kPropertyTypeShort, 1, 3, {34855}},
        {kExifDirectory, kPropertyTypeShort, 2, 2, {42081}},
        {kExifDirectory, kPropertyTypeUndefined, 1, kAll, {42082}},
        {kExifDirectory, kPropertyTypeLong, 1, 1, {34865, 34866, 34867, 34868, 34869, 37393, 40962, 40963}},
        {kGpsDirectory, kPropertyTypeByte, 4, 4, {0}},
        {kGpsDirectory, kPropertyTypeByte, 1, 1, {5}},
        {kGpsDirectory, kPropertyTypeAscii, 1, kAll, {1, 3, 8, 9, 10, 12, 14, 16, 18, 19, 21, 23, 25, 29}},
        {kGpsDirectory, kPropertyTypeUndefined, 1, kAll, {27, 28}},
        {kGpsDirectory, kPropertyTypeRational, 1, 1, {6, 11, 13, 15, 17, 24, 26, 31}},
        {kGpsDirectory, kPropertyTypeRational, 3, 3, {2, 4, 7, 20, 22}},
        {kGpsDirectory, kPropertyTypeShort, 1, 1, {30}},
        {kInteroperabilityDirectory, kPropertyTypeAscii, 1, kAll, {1, 4096}},
        {kInteroperabilityDirectory, kPropertyTypeUndefined, 4, 4, {2}},
        {kInteroperabilityDirectory, kPropertyTypeLong, 1, 1, {4097, 4098}},
    };
    return kRows;
}

// Works for a single copy from one store to another. It keeps references to both, so they must
// outlive it; main_ and details_ write to the main and the EXIF directory of the file.
class TagCopier
{
public:
    TagCopier(const VYKExif& exif, VYKExif& file)
        : exif_(exif), file_(file), main_(file, kMainDirectory), details_(file, kExifDirectory)
    {
    }

    void CopyAll()
    {
        for (const Row& row : GetCopiedTags())
            for (const int tag : row.tags)
                Copy(row, tag);
        CopyDates();
        CopyComment();
        CopyBatteryLevel();
        CopySubjectArea();
        CopyCfaPattern();
        CopyUniqueId();
        CopyEquipment();
    }

private:
    std::string ReadText(const VYKPropertyID& path) const { return ReadUtf8Tag(exif_, path); }

    template <class T>
    static std::vector<T> Fit(std::vector<T> values, const Row& row)
    {
        // Too few values make the tag count as absent, while surplus ones are cut. In a row that
        // wants exactly three, two values become none and five become three.
        values.resize(values.size() < row.fewest ? 0 : std::min(values.size(), row.most));
        return values;
    }

    void Copy(const Row& row, int tag)
    {
        const VYKPropertyID path = row.directory + tag;
        // Made for the directory of the row, because main_ and details_ do not cover the GPS and
        // interoperability tags.
        const DngTagSetter tags(file_, row.directory);
        // Being a lambda, it reads the tag as numbers only for the two types that need it.
        const auto readNumbers = [&] { return Fit(ReadTagValues<std::uint32_t>(exif_, path), row); };
        switch (row.type)
        {
            case kPropertyTypeAscii: return tags.SetText(tag, ReadText(path));
            case kPropertyTypeLong: return tags.SetLongs(tag, readNumbers());
            case kPropertyTypeShort: return tags.SetShorts(tag, ToShorts(readNumbers()));
            case kPropertyTypeRational:
                return tags.SetRationals(tag, Fit(ReadTagValues<Rational>(exif_, path), row));
            // One signed fraction is written as its numerator followed by its denominator. The
            // limits of the row are not consulted here, so such rows can only hold single values.
            case kPropertyTypeSRational:
                if (Rational_T<int> number; exif_.GetTagValueAs(path, &number))
                    tags.Set(tag, row.type, std::vector{number.numerator, number.denominator});
                return;
            default: return tags.Set(tag, row.type, Fit(exif_.GetRawTagValue(path), row));
        }
    }

    /// The largest one also stands for all above it.
    static std::vector<std::uint16_t> ToShorts(const std::vector<std::uint32_t>& numbers)
    {
        // Clamping avoids the wrap of a plain cast: 70000 becomes 65535, not 4464.
        std::vector<std::uint16_t> shorts;
        for (const std::uint32_t number : numbers)
            shorts.push_back(static_cast<std::uint16_t>(std::min<std::uint32_t>(number, UINT16_MAX)));
        return shorts;
    }

    /// Empty unless the tag tells a day and a time.
    std::string ReadDate(const VYKPropertyID& path) const
    {
        dng_date_time date;
        // Any single character may separate the parts of the day, and the day from the time, but
        // the time itself needs colons. Blank or partial dates yield fewer than six numbers and
        // are dropped.
        const int count = std::sscanf(ReadText(path).c_str(), "%4u%*c%2u%*c%2u%*c%2u:%2u:%2u", &date.fYear,
                                      &date.fMonth, &date.fDay, &date.fHour, &date.fMinute, &date.fSecond);
        if (count != 6 || !date.IsValid()) return {};
        // Written anew rather than copied, so odd separators and missing zeros vanish: a month
        // given as 5 comes out as 05.
        return fmt::format("{:04}:{:02}:{:02} {:02}:{:02}:{:02}", date.fYear, date.fMonth, date.fDay,
                           date.fHour, date.fMinute, date.fSecond);
    }

    /// With its fraction of a second and its time zone, which lie in the directory.
    bool CopyDate(const VYKPropertyID& path, const DngTagSetter& target, const VYKPropertyID& directory,
                  std::initializer_list<int> otherTags)
    {
        const std::string date = ReadDate(path);
        // Leaving here also skips the fraction and the time zone, which mean nothing without their
        // date.
        if (date.empty()) return false;
        target.SetText(path.GetTag(), date);
        // These tags are read from the given directory but go to the EXIF directory of the file in
        // each case.
        for (const int tag : otherTags)
            details_.SetText(tag, ReadText(directory + tag));
        return true;
    }

    void CopyDates()
    {
        // The date itself belongs to the main directory, while its fraction and time zone are
        // sought in the EXIF directory.
        CopyDate(Tags::kDateTime, main_, kExifDirectory, {37520, 36880});
        CopyDate(Tags::kDateTimeDigitized, details_, kExifDirectory, {37522, 36882});
        // The EXIF directory is preferred, and the main one is tried only if the first holds no
        // valid date. Both write to the same tags, so the return keeps the second from replacing
        // the first.
        for (const VYKPropertyID& directory : {kExifDirectory, kMainDirectory})
            if (CopyDate(directory + 36867, details_, directory, {37521, 36881})) return;
    }

    void CopyComment()
    {
        // The comment is decoded and encoded again, so the file does not inherit the source's own
        // encoding. An empty comment writes no tag.
        const std::string text = Metadata::ReadUserCommentTagFromExif(exif_).value_or("");
        if (!text.empty()) details_.Set(37510, kPropertyTypeUndefined, EncodeUserCommentTagValue(text));
    }

    void CopyBatteryLevel()
    {
        constexpr int kTag = 33423;
        // The source may hold this tag as text or as a number, and the kind is kept. The row has
        // no tag list because Copy gets the tag directly.
        const bool isText = exif_.GetTagType(kMainDirectory + kTag) == kPropertyTypeAscii;
        Copy({kMainDirectory, isText ? kPropertyTypeAscii : kPropertyTypeRational, 1, 1, {}}, kTag);
    }

    void CopySubjectArea()
    {
        constexpr int kArea = 37396;
        constexpr int kLocation = 41492;
        auto numbers = ReadTagValues<std::uint32_t>(exif_, kExifDirectory + kArea);
        // The location serves only as a fallback and is written under the area tag, so a location
        // of two numbers becomes an area of two numbers.
        if (numbers.empty()) numbers = ReadTagValues<std::uint32_t>(exif_, kExifDirectory + kLocation);
        // Limited to four values; the minimum makes sure that resize can shorten the list but not
        // pad it with zeros.
        numbers.resize(std::min<std::size_t>(numbers.size(), 4));
        details_.SetShorts(kArea, ToShorts(numbers));
    }

    /// It begins with its two sides, in the byte order of its file.
    void CopyCfaPattern()
    {
        constexpr int kTag = 41730;
        constexpr int kLongestSide = 8;
        std::vector<signed char> bytes = exif_.GetRawTagValue(kExifDirectory + kTag);
        // The four bytes of the two sides are indexed below, so a shorter value must be dropped
        // first.
        if (bytes.size() < 4) return;
        // Zeros at 0 and 2 mean that the high bytes come first. Moving the first byte behind the
        // next three turns 0 3 0 2 into 3 0 2 0, which is the same pair of sides in little-endian
        // order, as the file needs.
        if (bytes[0] == 0 && bytes[2] == 0) std::rotate(bytes.begin(), bytes.begin() + 1, bytes.begin() + 4);
        // A side must be 1 to 8 with a zero high byte. The bytes are signed, so values from 128 up
        // appear negative and fail too.
        const auto isSide = [&](std::size_t i) {
            return bytes[i] > 0 && bytes[i] <= kLongestSide && bytes[i + 1] == 0;
        };
        if (!isSide(0) || !isSide(2)) return;
        // Sides of 2 and 2 need 4 + 2 * 2 = 8 bytes. A shorter value is dropped, and bytes beyond
        // the pattern are cut off.
        const std::size_t size = 4 + bytes[0] * bytes[2];
        if (bytes.size() < size) return;
        bytes.resize(size);
        details_.Set(kTag, kPropertyTypeUndefined, bytes);
    }

    void CopyUniqueId()
    {
        constexpr int kTag = 42016;
        const std::string id = ReadText(kExifDirectory + kTag);
        // Only an id of exactly 32 hexadecimal digits is kept. The parameter is unsigned because
        // isxdigit is undefined for negative characters.
        if (id.size() == 32 && std::ranges::all_of(id, [](unsigned char c) { return std::isxdigit(c) != 0; }))
            details_.SetText(kTag, id);
    }

    void CopyEquipment()
    {
        constexpr int kLensInfo = 50736;
        // Spaces around the lens name are padding and are removed before it is written.
        details_.SetText(Tags::kLensModel.GetTag(), Trim(ReadText(Tags::kLensModel), " "));
        main_.SetText(ToTagID(DngTag::CameraSerialNumber),
                      ConvertToUTF8IfNeeded(Metadata::ReadSerialNumberTagFromExif(exif_).value_or("")));
        // The first source with a usable specification wins. One that IsZeroLensInfo rejects
        // counts as absent, so the search goes on to the next.
        for (const VYKPropertyID& path : {Tags::kLensSpecification, Tags::kVykLensInfo})
            if (LensInfo lens; exif_.GetTagValueAs(path, lens) && !IsZeroLensInfo(lens))
            {
                // The same four numbers go to the DNG tag in the main directory and to the EXIF
                // tag, so readers of either find them.
                main_.SetRationals(kLensInfo, {lens.begin(), lens.end()});
                details_.SetRationals(Tags::kLensSpecification.GetTag(), {lens.begin(), lens.end()});
                return;
            }
    }

    const VYKExif& exif_;
    VYKExif& file_;
    DngTagSetter main_;
    DngTagSetter details_;
};

}  // namespace

// An absent tag and an empty text look the same to the caller.
std::string ReadUtf8Tag(const VYKExif& exif, const VYKPropertyID& path)
{
    return ConvertToUTF8IfNeeded(exif.GetTagValueIfPresent<std::string>(path).value_or(""));
}

void SetDNGExifs(const VYKExif& exif, VYKExif& file) { TagCopier(exif, file).CopyAll(); }

}  // namespace Vyk
