/*
 * Reads and writes single typed values of a packet, turning the false that XmpMeta answers into an
 * XMP_Error with a fixed message. Integers, booleans and strings pass through Read and Write,
 * which carry them in a Value. Dates go through the packet's own date calls, and a rational is
 * written as text.
 */
#include "Metadata/Xmp/XmpValues.h"

#include "Metadata/Xmp/XmpToolkit.h"

namespace Vyk
{

namespace
{

// The type asked for here and the As call that the caller makes on the result must agree.
Value Read(const URI& ns, const std::string& path, const XmpMeta& packet, ValueType type, const char* failure)
{
    Value value;
    if (!packet.GetProperty(ns, path, type, value)) throw XMP_Error(0, failure);
    return value;
}

// An int, a bool or a string converts to a Value at the call, so the static type of the argument
// picks what is stored.
void Write(const URI& ns, const std::string& path, XmpMeta& packet, const Value& value,
           const char* failure = "Failed to write")
{
    if (!packet.SetProperty(ns, path, value)) throw XMP_Error(0, failure);
}

}  // namespace

int ReadXmpIntProperty(const URI& ns, const std::string& path, const XmpMeta& packet)
{
    return Read(ns, path, packet, ValueType::Integer, "Failed to read int value").AsInt();
}

bool ReadXmpBoolProperty(const URI& ns, const std::string& path, const XmpMeta& packet)
{
    return Read(ns, path, packet, ValueType::Boolean, "Failed to read string value").AsBool();
}

std::string ReadXmpStringProperty(const URI& ns, const std::string& path, const XmpMeta& packet)
{
    return Read(ns, path, packet, ValueType::String, "Failed to read string value").AsString();
}

Metadata::DateTime ReadXmpDateProperty(const URI& ns, const std::string& path, const XmpMeta& packet)
{
    return packet.GetDatetime_throws(ns, path);
}

Rational_T<int> ReadXmpRationalProperty(const URI& ns, const std::string& path, const XmpMeta& packet)
{
    Value value;
    // What cannot be read as a rational is tried as an integer, so a plain 7 comes back as 7/1. If
    // that fails too, the integer reader throws.
    if (packet.CorrectlyGetRationalProperty(ns, path, value)) return value.AsRational();
    return {ReadXmpIntProperty(ns, path, packet), 1};
}

void WriteXmpIntProperty(const URI& ns, const std::string& path, XmpMeta& packet, int value)
{
    Write(ns, path, packet, value);
}

void WriteXmpBoolProperty(const URI& ns, const std::string& path, XmpMeta& packet, bool value)
{
    Write(ns, path, packet, value);
}

void WriteXmpStringProperty(const URI& ns, const std::string& path, XmpMeta& packet, const std::string& value)
{
    Write(ns, path, packet, value);
}

void WriteXmpDateProperty(const URI& ns, const std::string& path, XmpMeta& packet,
                          const Metadata::DateTime& value)
{
    if (!packet.SetDatetime(ns, path, value)) throw XMP_Error(0, "Failed to write date");
}

void WriteXmpRationalProperty(const URI& ns, const std::string& path, XmpMeta& packet, Rational_T<int> value)
{
    Write(ns, path, packet, value.ToString(), "Failed to write rational");
}

}  // namespace Vyk
