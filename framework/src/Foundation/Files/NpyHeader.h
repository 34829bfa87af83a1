#pragma once

#include <Vyk/Foundation/Files/NpyArray.h>
#include <Vyk/Foundation/Samples/SampleFormat.h>

#include <string_view>

namespace Vyk
{

/// What the dictionary text in front of the data says.
struct NPYHeader
{
    NPYElementType elementType;
    bool fortran_order;
    std::vector<std::uint32_t> shape;
};

NPYHeader ParseNPYHeader_throws(std::string_view text);

/// The sample type of the elements; throws for elements that are no samples.
SampleType GetSampleTypeOfNPYElement_throws(const NPYElementType& elementType);

}  // namespace Vyk
