/*
 * Builds little-endian byte strings from small pieces, numbers first, then sized blobs and texts,
 * then lists and framed objects, and offers helpers to read them, to fetch what a stream wrote and
 * to turn an exception into its code.
 */
#pragma once

#include <Vyk/Correction/Serialization/Streams.h>

#include <bit>
#include <cstdint>
#include <string>
#include <vector>

/// Spells stored forms without the library's writer, which would repeat the mistakes of its reader.
namespace VykTest::Stored
{

using Bytes = std::string;

// Spaces may stand anywhere between the digits. The digits have to come in pairs, since a single
// one at the end would become a byte of its own.
inline Bytes Hex(std::string digits)
{
    std::erase(digits, ' ');
    Bytes bytes;
    for (std::size_t at = 0; at < digits.size(); at += 2)
        bytes += static_cast<char>(std::stoi(digits.substr(at, 2), nullptr, 16));
    return bytes;
}

// Keeps the low 16 bits only, which U32 relies on when it passes its whole value: 0x1234 becomes
// 34 12.
inline Bytes U16(std::uint32_t value) { return {static_cast<char>(value), static_cast<char>(value >> 8)}; }
inline Bytes U32(std::uint32_t value) { return U16(value) + U16(value >> 16); }
inline Bytes F32(float value) { return U32(std::bit_cast<std::uint32_t>(value)); }

/// Also the plain form of a text.
inline Bytes Blob(const Bytes& bytes) { return U32(bytes.size()) + bytes; }

// A text that is not empty gets a leading zero byte, and each of its bytes is stored as 255 minus
// itself. The size counts the zero too: "abc" becomes 04000000 00 9e9d9c.
inline Bytes Text(const std::string& text)
{
    Bytes stored(text.empty() ? 0 : 1, '\0');
    for (const unsigned char byte : text)
        stored += static_cast<char>(255 - byte);
    return Blob(stored);
}

inline Bytes List(const std::vector<Bytes>& elements)
{
    Bytes bytes = U32(elements.size());
    for (const Bytes& element : elements)
        bytes += element;
    return bytes;
}

// The body's size is counted here and always true; a frame with a false one has to be spelled with
// Hex.
inline Bytes Frame(const Bytes& body, int version = 0x0100, int oldestReader = 0x0100)
{
    return U16(2) + U16(version) + U16(oldestReader) + Blob(body);
}

inline InputMemoryStream Reader(const Bytes& bytes) { return InputMemoryStream(MemoryDataObject(bytes)); }

inline Bytes Contents(const OutputMemoryStream& out)
{
    // The blob stays alive while its bytes are copied, and passing the size keeps zero bytes in
    // the string.
    const MemoryDataObject blob = out.GetMemoryDataObject();
    return {blob.GetData(), blob.GetSize()};
}

constexpr int kNoError = -1;

// Exceptions of other types pass through and fail the test by themselves.
template <class Exception = StreamException, class Action>
int ErrorOf(Action action)
{
    try
    {
        action();
        return kNoError;
    }
    catch (const Exception& exception)
    {
        return exception.GetError();
    }
}

}  // namespace VykTest::Stored
