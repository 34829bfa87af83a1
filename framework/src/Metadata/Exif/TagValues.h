#pragma once

#include <Vyk/Metadata/Exif/ExifStore.h>

#include <vector>

namespace Vyk
{

/// All values of a tag; none of an absent one, or when one of them is no T.
template <class T>
std::vector<T> ReadTagValues(const VYKExif& exif, const VYKPropertyID& path)
{
    std::vector<T> values(exif.GetTagValuesCount(path));
    if (!values.empty() && !exif.GetTagValueAs(path, values.data(), values.data() + values.size()))
        values.clear();
    return values;
}

}  // namespace Vyk
