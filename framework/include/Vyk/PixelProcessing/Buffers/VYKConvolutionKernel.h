#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstdint>

/// Coefficients row after row, in arrays that the functions below allocate and release. All zeros is empty.
struct VYKConvolutionKernel
{
    std::int32_t width;
    std::int32_t height;
    std::int32_t anchorX;
    std::int32_t anchorY;
    std::int32_t divisor;
    std::int32_t* values;
    float* normalizedValues;  ///< divided by the divisor
};

struct VYKConvolutionKernelArray
{
    VYKConvolutionKernel* kernels;
    std::uint32_t count;
};

/// Makes a kernel of equal weights. What the record held before is not released.
VYK_API bool VYKConvolutionKernel_Create(VYKConvolutionKernel* kernel, int width, int height);

/// Releases what the destination held, which must be a kernel or empty.
VYK_API bool VYKConvolutionKernel_Copy(const VYKConvolutionKernel* source, VYKConvolutionKernel* destination);

VYK_API bool VYKConvolutionKernel_Destroy(VYKConvolutionKernel* kernel);

// The text file has a line with width and height, one with the anchor, one for each row and one with the
// divisor. Comments begin with '#', '/' or ';'.

/// What the record held before is not released. It is left empty when rows or divisor are wrong, and as it
/// was when the fault lies before them. A negative divisor hands its sign to the coefficients, and 0 stands
/// for their number.
VYK_API bool VYKConvolutionKernel_Load(VYKConvolutionKernel* kernel, const char* path);
VYK_API bool VYKConvolutionKernel_Save(const VYKConvolutionKernel* kernel, const char* path);

/// Makes so many empty kernels.
VYK_API bool VYKConvolutionKernelArray_Create(VYKConvolutionKernelArray* array, unsigned int count);

/// Releases the kernels too.
VYK_API bool VYKConvolutionKernelArray_Destroy(VYKConvolutionKernelArray* array);
