/*
 * Replaces the maker note of an EXIF with tags built from a dictionary of parameters.
 * AddVykDNGMakerNoteTags clears the old note and then drives a MakerNoteBuilder, whose Add methods
 * each read their parameters, test them and write one tag. The calls are chained with &&, so the
 * first failure ends the work; by then the old note is gone and the tags added so far stay. A
 * failure is logged where it occurs and again with the name of the tag it spoiled.
 */
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/Foundation/Values/Value.h>
#include <Vyk/Foundation/Values/ValueArray.h>
#include <Vyk/Metadata/DNG/VykDngMakerNote.h>
#include <Vyk/Metadata/Exif/TagSetters.h>

#include "Foundation/Log/FrameworkLog.h"

#include <climits>
#include <initializer_list>

namespace Vyk
{

namespace
{

// One element of an integer tag. Both limits are inclusive, and a parameter listed by its key
// alone accepts every int.
struct IntegerParameter
{
    const char* key;
    int lowest = INT_MIN;
    int highest = INT_MAX;
};

// Holds references to the EXIF and the dictionary, so both must outlive the builder.
class MakerNoteBuilder
{
public:
    MakerNoteBuilder(VYKExif& exif, const Dictionary& parameters) : exif_(exif), parameters_(parameters) {}

    // Stored is the element type that the tag gets, and the order of the parameters is the order
    // of the elements in it.
    template <class Stored>
    bool AddIntegers(int tag, const char* name, std::initializer_list<IntegerParameter> parameters)
    {
        std::vector<Stored> values;
        for (const auto& [key, lowest, highest] : parameters)
        {
            int value = 0;
            if (!Read(key, value)) return Check(false, name);
            // With limits of 0 and 2, a value of 2 passes and 3 fails the whole tag.
            if (value < lowest || value > highest)
            {
                LogErrorFmt("Value of parameter {} if out of range (should fit in [{}, {}] but is {})", key,
                            lowest, highest, value);
                return Check(false, name);
            }
            values.push_back(static_cast<Stored>(value));
        }
        // The tag is written once, after all its values were read and tested, so a bad last value
        // doesn't leave a shorter tag behind.
        return Check(AddValueToExif(exif_, kMakerNoteDirectory + tag, values.data(), values.size(), name),
                     name);
    }

    bool AddGain(int tag, const char* name)
    {
        unsigned int numerator = 0;
        unsigned int denominator = 0;
        return Check(Read(kVykDNGMakerNoteAnalogGainNum, numerator) &&
                         Read(kVykDNGMakerNoteAnalogGainDen, denominator) &&
                         AddRationalToExif(exif_, kMakerNoteDirectory + tag, numerator, denominator, name),
                     name);
    }

    bool AddText(int tag, const char* name, const char* key)
    {
        std::string text;
        return Check(Read(key, text) && AddValueToExif(exif_, kMakerNoteDirectory + tag, text, name), name);
    }

    // An image without faces is no failure: an empty list succeeds and writes no tag.
    bool AddFaces(int tag, const char* name)
    {
        std::vector<std::int16_t> values;
        return Check(
            ReadFaces(values) && (values.empty() || AddValueToExif(exif_, kMakerNoteDirectory + tag,
                                                                   values.data(), values.size(), name)),
            name);
    }

private:
    static bool Check(bool isAdded, const char* name)
    {
        return isAdded || FailFmt("Failed adding maker note {} tag", name);
    }

    // Success is told by the flag and not by the value, so a parameter of 0 counts as read.
    template <class T>
    bool Read(const char* key, T& value) const
    {
        bool isRead = false;
        value = parameters_[key].As<T>(&isRead);
        return isRead || FailFmt("Failed extracting maker note parameter for key {}", key);
    }

    // The faces come as one flat list of numbers in groups of four: 8 values pass, 6 fail, and an
    // empty list passes because 0 is a multiple of 4.
    bool ReadFaces(std::vector<std::int16_t>& values) const
    {
        constexpr const char* kKey = kVykDNGMakerNoteDetectedFaces;
        bool isRead = false;
        const ValueArray& array = parameters_[kKey].AsValueArray(&isRead);
        if (!isRead) return FailFmt("Failed setting tag {} to exif", kKey);
        for (const Value& element : array)
        {
            const int value = element.AsInt(&isRead);
            // The number of values stored so far is also the index of the element that failed.
            if (!isRead) return FailFmt("Failed reading value {} of tag {}", values.size(), kKey);
            values.push_back(static_cast<std::int16_t>(value));
        }
        return values.size() % 4 == 0 ||
               FailFmt("Detected faces' count is {} but it must be a multiple of 4", values.size());
    }

    VYKExif& exif_;
    const Dictionary& parameters_;
};

}  // namespace

bool AddVykDNGMakerNoteTags(VYKExif& exif, const Dictionary& parameters)
{
    // The whole directory has to go first. AddFaces writes nothing for an empty list, for example,
    // so faces of an earlier note would otherwise remain.
    if (!exif.IsValid() || !exif.RemoveTag(kMakerNoteDirectory))
        return FailFmt("Failed removing previous maker note from EXIF");
    MakerNoteBuilder note(exif, parameters);
    // The first argument is the number of the tag within the maker note directory. Readers find
    // the values by it, so an entry may move in this chain but must keep its number.
    return note.AddIntegers<std::uint16_t>(2, "noise processing",
                                           {{kVykDNGMakerNoteNoiseProcessing, 0, 2}}) &&
           note.AddGain(3, "analog gain") &&
           note.AddIntegers<std::uint16_t>(4, "camera using mode",
                                           {{kVykDNGMakerNoteCameraUsingMode, 0, 2}}) &&
           note.AddIntegers<std::int32_t>(5, "sensor temperature", {{kVykDNGMakerNoteSensorTemperature}}) &&
           note.AddIntegers<std::uint16_t>(6, "high dynamic range",
                                           {{kVykDNGMakerNoteHighDynamicRangeProcessingStatus, 0, 2},
                                            {kVykDNGMakerNoteHighDynamicRangeImagesNumber},
                                            {kVykDNGMakerNoteHighDynamicRangeImagePosition}}) &&
           note.AddText(7, "high dynamic range set", kVykDNGMakerNoteHighDynamicRangeSet) &&
           note.AddIntegers<std::int16_t>(8, "gravity vector",
                                          {{kVykDNGMakerNoteGravityVectorX},
                                           {kVykDNGMakerNoteGravityVectorY},
                                           {kVykDNGMakerNoteGravityVectorZ}}) &&
           note.AddFaces(9, "detected faces") &&
           note.AddIntegers<std::int16_t>(11, "focus mode", {{kVykDNGMakerNoteFocusMode, 0, 1}});
}

}  // namespace Vyk
