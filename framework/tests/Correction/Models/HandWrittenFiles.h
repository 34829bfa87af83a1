/*
 * Builds the serialized form of calibration data from the bottom up, for tests that need exact
 * control over the bytes. Descriptions of functions become entries, entries a model, and a model
 * goes either into a store or, as algorithm data, into a record of that store. The order of the
 * concatenated fields is the file format itself, so a field that is moved or dropped shifts
 * whatever is read after it. Nothing is checked here, which lets tests write broken data as easily
 * as sound data.
 */
#pragma once

#include "Correction/Serialization/StoredBytes.h"

namespace VykTest::Stored
{

/// The id "C1a" and the function -1003 = 1; no records.
inline Bytes SmallestFile()
{
    // The bytes are literal and do not pass through the helpers below, so a change to those
    // helpers cannot alter this file.
    return Hex("0200010200012c0000000400000000bcce9e") + Bytes(36, '\0') +
           Hex("02000002000267000000 02000001000159000000 02000002000210000000") + Bytes(16, '\0') +
           Hex("02000001000135000000 01000000 15fcffff 90010000 0200000100011f000000 00000000 15fcffff 01"
               "2d010000 02000001000108000000 00000000 0000803f 00000000");
}

// The count comes first, then the values.
inline Bytes Floats(const std::vector<float>& values)
{
    Bytes bytes = U32(values.size());
    for (const float value : values)
        bytes += F32(value);
    return bytes;
}

// The call is the description of a function; its default, a class id of 0, stands for no function.
inline Bytes ParamId(int type, int id, const Bytes& call = U32(0))
{
    return Frame(U16(type) + U32(id) + call, 0x0101);
}

// The class id stands before the frame, since a reader must know the class before it can read the
// fields. Parameters precede the fields of the class itself.
inline Bytes Description(int classId, const Bytes& fields, const std::vector<Bytes>& parameters = {})
{
    return U32(classId) + Frame(List(parameters) + fields);
}

inline Bytes Constant(float value) { return Description(301, F32(value)); }
inline Bytes Ref(int id) { return Description(303, U32(id)); }
inline Bytes Between(float low, float high) { return Frame(F32(low) + F32(high) + "\1\1"); }

// The id is written twice, once as the key in front of the frame and once inside it. Both must
// agree.
inline Bytes Entry(int id, const Bytes& description, const std::string& comment = "")
{
    return U32(id) + U32(400) + Frame(Text(comment) + U32(id) + "\1" + description);
}

/// Its parameters are 1, the width of the image; 2, the height; and 3, which no source knows.
inline Bytes StoredModel(const std::vector<Bytes>& entries)
{
    const auto name = [](int id, const char* key) {
        return Frame(U32(id) + Text("Image") + Text(key) + Text("a"));
    };
    const Bytes naming = Text("v7") + Text("sizes") + List({name(1, "0"), name(2, "1"), name(3, "99")}) +
                         List({Frame(Text("Image") + U32(4) + U32(-5) + U32(6))});
    return Frame(Frame(naming, 0x0200, 0x0200) + Frame(List(entries)));
}

// The data is wrapped as a blob, so it may be empty or cut short while the record around it can
// still be read.
inline Bytes Record(int defectType, int algoId, const Bytes& data)
{
    return Frame(U32(defectType) + U32(algoId) + U32(77) + Blob(data), 0x0103, 0x0103);
}

inline Bytes AlgoData(const std::vector<Bytes>& entries)
{
    return U32(10) + Frame(StoredModel(entries), 0x0103, 0x0103);
}

inline Bytes Store(const std::vector<Bytes>& entries, const std::vector<Bytes>& records = {})
{
    return Frame(StoredModel(entries) + List(records), 0x0200, 0x0200);
}

/// Every class that is stored behind an id. Where it is old, it has forms that are no longer written: a
/// header and a parameter id of version 1.0, and a plain text.
inline Bytes FileOfEveryClass(bool old)
{
    const Bytes index =
        List({U32(1) + U32(2) + Text("Body") + F32(1.5f), U32(-2) + U32(3) + F32(50), U32(3) + U32(7)});
    const Bytes header = Text("C12b") + List({Text("C12a")}) + (old ? Blob("A &amp; B") : Text("A / B")) +
                         Text("notice") + Text("&amp;") + Text("group") + index + Text("help");

    // A zero stands for no function and, where a list is due, for an empty list.
    const Bytes free = ParamId(2, 0), linear = U32(200) + Frame(""), none = U32(0);
    const auto monom = [](float factor, const std::vector<Bytes>& powers) {
        return Frame(F32(factor) + List(powers));
    };
    // A term has one power for each parameter, in order. With p for function 1 and x for the free
    // argument, the terms are 2·p·x and 3·x.
    const Bytes polynom = Description(
        300, List({monom(2, {U16(1), U16(1)}), monom(3, {U16(0), U16(1)})}) + List({Floats({0.5f})}),
        {old ? Frame(U16(3) + U32(1)) : ParamId(3, 1), free});
    // Two axes with two nodes each need 2 × 2 = 4 values.
    const Bytes grid = Description(
        308, U32(2) + U32(4) + U32(1) + List({Floats({20, 40}), Floats({0, 1})}) + Floats({0, 10, 20, 30}),
        {ParamId(1, 2), free});
    const Bytes values =
        Description(305, List({Floats({1}), Floats({2}), Floats({4})}) + Floats({10, 20, 40}) + linear);
    const Bytes functions =
        Description(306, List({Floats({0}), Floats({2})}) + List({Constant(1), Ref(1)}) + linear);

    const Bytes narrow = Frame(List({ParamId(1, 1) + List({Between(0, 10)})}) + none + none + Between(0, 1));
    // Function 1 is 2.5 in this file, so the second condition, 2 to 3, holds. A width between 10
    // and 20 meets neither narrow nor wide.
    const Bytes wide = Frame(
        List({ParamId(1, 1) + List({Between(20, 100)}), ParamId(4, 0, Ref(1)) + List({Between(2, 3)})}) +
        none + List({ParamId(1, 3) + U32(1)}) + Between(0, 1));
    const Bytes named = Frame(none + List({ParamId(1, 3) + List({Text("Lens*")})}) + none + Between(0, 1));
    const Bytes ofWidth = Description(300, List({monom(28, {U16(1)})}) + none, {ParamId(1, 1)});
    // Each case joins a range with its function; the third has none. Constant(9) is the fallback
    // behind the cases.
    const Bytes choice = Description(
        304, List({Frame(narrow + Constant(1)), Frame(wide + ofWidth), Frame(named + none)}) + Constant(9));

    // The newer header ends with two more fields. Function 11 lives in a record but refers to
    // function 6 of the common store, so it needs both models to resolve.
    return (old ? Frame(header) : Frame(header + U32(0) + List({}), 0x0201)) +
           Store({Entry(1, Constant(2.5f), "common"), Entry(2, Description(302, U32(1))), Entry(3, Ref(1)),
                  Entry(4, Description(307, Floats({3, 5}))), Entry(5, polynom),
                  Entry(6, Description(309, U32(5) + List({Constant(2)}))), Entry(7, grid), Entry(8, values),
                  Entry(9, functions), Entry(10, choice)},
                 {Record(2, 21, AlgoData({Entry(11, Ref(6)), Entry(3011, Constant(0.25f))})),
                  Record(4, 22, none)});
}

}  // namespace VykTest::Stored
