/*
 * Builds Photoshop resources and IPTC datasets as byte strings and moves such strings in and out
 * of a store. Tests join the results to form whole blocks.
 */
#pragma once

#include <Vyk/Metadata/Exif/ExifStore.h>

#include <string>

/// Bytes of Photoshop resources and IPTC datasets, written by hand.
namespace VykTest
{

inline std::string BigEndian(std::size_t number, int size)
{
    // The highest byte comes first, and bits beyond size bytes are dropped: 1028 in two bytes is
    // 04 04.
    std::string bytes;
    while (size-- > 0)
        bytes += static_cast<char>(number >> 8 * size);
    return bytes;
}

inline std::string Resource(int id, const std::string& data, const std::string& name = {},
                            const std::string& type = "8BIM")
{
    // The name with its length byte, and the data, are each padded to an even size. The data's
    // length field excludes the padding.
    return type + BigEndian(id, 2) + BigEndian(name.size(), 1) + name +
           std::string(1 - name.size() % 2, '\0') + BigEndian(data.size(), 4) + data +
           std::string(data.size() % 2, '\0');
}

inline std::string Dataset(int record, int dataset, const std::string& data)
{
    // The length field has two bytes, so this form suits data of up to 65535 bytes.
    return '\x1C' + BigEndian(record, 1) + BigEndian(dataset, 1) + BigEndian(data.size(), 2) + data;
}

inline void SetBytes(VYKExif& exif, const std::string& path, const std::string& bytes,
                     std::uint16_t type = kPropertyTypeUndefined)
{
    exif.SetRawTagValue(VYKPropertyID(path), type, {bytes.begin(), bytes.end()});
}

inline std::string GetBytes(const VYKExif& exif, const std::string& path)
{
    const std::vector<signed char> bytes = exif.GetRawTagValue(VYKPropertyID(path));
    return {bytes.begin(), bytes.end()};
}

}  // namespace VykTest
