/*
 * Manages convolution kernels, which are plain records that own two arrays, and stores them as
 * text files. Create allocates both arrays, and Copy and Load go through it by way of the local
 * CreateLike. Destroy frees the arrays and empties the record. Integer coefficients and a divisor
 * are what a file holds; the normalized values are computed from them. Load reads through
 * KernelFile the order that Save writes: size, anchor, rows of coefficients, divisor.
 */
#include <Vyk/PixelProcessing/Buffers/VYKConvolutionKernel.h>

#include "Foundation/Files/FileKind.h"
#include "Foundation/Files/SafeFileWriter.h"
#include "Foundation/Log/FrameworkLog.h"

#include <algorithm>
#include <fstream>
#include <limits>
#include <optional>
#include <sstream>
#include <vector>

namespace
{

/// The number of coefficients, which is the divisor of a new kernel; 0 for a size that no kernel has.
int CountCoefficients(int width, int height)
{
    // Dividing the limit avoids an overflow in the test itself: for 65536 by 65536 the limit is
    // 32767, so the size is refused. The test of the height comes first, as it is the divisor.
    const bool isValid = width > 0 && height > 0 && width <= std::numeric_limits<int>::max() / height;
    return isValid ? width * height : 0;
}

bool HasCoefficients(const VYKConvolutionKernel* kernel)
{
    return kernel && kernel->values && CountCoefficients(kernel->width, kernel->height) > 0;
}

void Normalize(VYKConvolutionKernel& kernel)
{
    // A divisor of 0 counts as 1. With a divisor of 9, a coefficient of 1 becomes about 0.111.
    const auto divisor = static_cast<float>(kernel.divisor == 0 ? 1 : kernel.divisor);
    for (int i = 0; i < kernel.width * kernel.height; ++i)
        kernel.normalizedValues[i] = static_cast<float>(kernel.values[i]) / divisor;
}

/// Gives the record arrays of its own with the content of the model.
bool CreateLike(const VYKConvolutionKernel& model, VYKConvolutionKernel& kernel)
{
    // Create sets a centred anchor, ones and their count as divisor, all of which the lines below
    // replace. It also provides the array that Normalize fills when the model has none.
    if (!VYKConvolutionKernel_Create(&kernel, model.width, model.height)) return false;
    const int count = model.width * model.height;
    kernel.anchorX = model.anchorX;
    kernel.anchorY = model.anchorY;
    kernel.divisor = model.divisor;
    std::copy_n(model.values, count, kernel.values);
    if (model.normalizedValues)
        std::copy_n(model.normalizedValues, count, kernel.normalizedValues);
    else
        Normalize(kernel);
    return true;
}

class KernelFile
{
public:
    explicit KernelFile(const char* path) : file_(Vyk::OpenRegularFile(path))
    {
        // The classic locale has no digit grouping, so numbers read the same whatever the global
        // locale is.
        line_.imbue(std::locale::classic());
    }

    /// Skips the lines that do not begin with two numbers.
    bool ReadPair(int& first, int& second)
    {
        while (ReadLine())
        {
            // After a failed first number the stream does not write the second, so both are reset
            // for the test of the limits. A number that is too large ends the reading, while a
            // line of other text is skipped.
            first = second = 0;
            if (line_ >> first >> second) return true;
            if (IsAtLimit(first) || IsAtLimit(second)) return false;
        }
        return false;
    }

    /// Appends the numbers with which the first words of the next line begin.
    bool ReadRow(int count, std::vector<int>& numbers)
    {
        if (!ReadLine()) return false;
        for (int number = 0; count > 0 && line_ >> number; --count)
        {
            numbers.push_back(number);
            // Drops the rest of the word, so fractions and commas are ignored: "4, 7.9 x" gives 4
            // and 7 for a count of 2. Words beyond the count are not read, and a line with too few
            // numbers fails.
            line_.ignore(std::numeric_limits<std::streamsize>::max(), ' ');
        }
        return count == 0;
    }

private:
    /// That is what a stream makes of a number that is too large.
    static bool IsAtLimit(int number)
    {
        return number == std::numeric_limits<int>::min() || number == std::numeric_limits<int>::max();
    }

    /// Goes to the next line that holds more than blanks and a comment.
    bool ReadLine()
    {
        for (std::string text; std::getline(file_, text);)
        {
            // Without a comment sign the search returns npos, and the minimum keeps the whole
            // line. Tabs become blanks next, because ReadRow looks for a blank as the end of a
            // word.
            text.resize(std::min(text.find_first_of("#/;"), text.size()));
            std::ranges::replace_if(
                text, [](char c) { return c == '\t' || c == '\r'; }, ' ');
            if (text.find_first_not_of(' ') == std::string::npos) continue;
            // The stream may still be in the end or fail state of the previous line, in which it
            // would read nothing.
            line_.clear();
            line_.str(text);
            return true;
        }
        return false;
    }

    std::ifstream file_;
    std::istringstream line_;
};

/// The coefficients and then the divisor, which is not negative. Memory grows with what the file really
/// holds.
std::optional<std::vector<int>> ReadNumbers(KernelFile& file, int width, int height)
{
    std::vector<int> numbers;
    // The extra round reads the divisor as a row of one number, so the list is never empty below.
    for (int y = 0; y <= height; ++y)
        if (!file.ReadRow(y < height ? width : 1, numbers)) return std::nullopt;
    if (numbers.back() >= 0) return numbers;
    // A negative divisor is removed by turning all signs: 2 and -4 over -2 become -2 and 4 over 2,
    // with the same quotients. The smallest int has no positive counterpart, so a list that holds
    // it is refused.
    if (std::ranges::min(numbers) == std::numeric_limits<int>::min()) return std::nullopt;
    for (int& number : numbers)
        number = -number;
    return numbers;
}

bool FailToRead(const char* path) { return Vyk::FailFmt("Cannot read a convolution kernel from {}", path); }

}  // namespace

// The old content of the record is not looked at, so it may be uninitialized, but arrays it still
// owns must be freed beforehand. A new kernel averages: 3 by 3 ones with divisor 9 and the anchor
// at 1, 1.
bool VYKConvolutionKernel_Create(VYKConvolutionKernel* kernel, int width, int height)
{
    const int count = CountCoefficients(width, height);
    if (!kernel || count == 0) return false;
    *kernel = {width,
               height,
               width / 2,
               height / 2,
               count,
               new (std::nothrow) std::int32_t[count],
               new (std::nothrow) float[count]};
    if (!kernel->values || !kernel->normalizedValues)
    {
        // One of the two allocations may have succeeded; deleting the null pointer of the other
        // does nothing.
        VYKConvolutionKernel_Destroy(kernel);
        return false;
    }
    std::fill_n(kernel->values, count, 1);
    Normalize(*kernel);
    return true;
}

bool VYKConvolutionKernel_Copy(const VYKConvolutionKernel* source, VYKConvolutionKernel* destination)
{
    if (!HasCoefficients(source) || !destination) return false;
    // Destroying the destination would free the source here. For two different records, a failed
    // allocation leaves the destination empty.
    if (source == destination) return true;
    VYKConvolutionKernel_Destroy(destination);
    return CreateLike(*source, *destination);
}

bool VYKConvolutionKernel_Destroy(VYKConvolutionKernel* kernel)
{
    if (!kernel) return false;
    delete[] kernel->values;
    delete[] kernel->normalizedValues;
    *kernel = {};
    return true;
}

bool VYKConvolutionKernel_Load(VYKConvolutionKernel* kernel, const char* path)
{
    if (!kernel || !path || !*path) return false;
    KernelFile file(path);
    VYKConvolutionKernel read{};
    // An anchor from 0 to below the size also proves that the size is positive. Up to this point a
    // failure leaves the caller's record as it was; later ones leave it empty.
    if (!file.ReadPair(read.width, read.height) || !file.ReadPair(read.anchorX, read.anchorY) ||
        read.anchorX < 0 || read.anchorX >= read.width || read.anchorY < 0 || read.anchorY >= read.height)
        return FailToRead(path);
    *kernel = {};
    std::optional<std::vector<int>> numbers = ReadNumbers(file, read.width, read.height);
    if (!numbers) return FailToRead(path);
    // A divisor of 0 in the file stands for the number of coefficients.
    read.divisor = numbers->back() != 0 ? numbers->back() : CountCoefficients(read.width, read.height);
    // The record only borrows the memory of the list, which must live until CreateLike has copied
    // it, and must not be passed to Destroy.
    read.values = numbers->data();
    return CreateLike(read, *kernel);
}

bool VYKConvolutionKernel_Save(const VYKConvolutionKernel* kernel, const char* path)
{
    if (!HasCoefficients(kernel) || !path || !*path) return false;
    using std::to_string;
    std::string text = to_string(kernel->width) + ' ' + to_string(kernel->height) + '\n' +
                       to_string(kernel->anchorX) + ' ' + to_string(kernel->anchorY) + '\n';
    // Each row gets a line of its own, since ReadRow does not continue a row on the next line.
    for (int i = 0; i < kernel->width * kernel->height; ++i)
        text += to_string(kernel->values[i]) + ((i + 1) % kernel->width == 0 ? " \n" : " ");
    text += to_string(kernel->divisor) + '\n';
    Vyk::SafeFileWriter file{std::string(path)};
    // Commit is reached only when the whole text has been written.
    return file.IsOpen() && file.Write(text.data(), text.size()) && file.Commit();
}

bool VYKConvolutionKernelArray_Create(VYKConvolutionKernelArray* array, unsigned int count)
{
    if (!array) return false;
    // The parentheses set the records to zero, so destroying a kernel that was never created
    // deletes null pointers. A count of 0 also succeeds.
    array->kernels = new (std::nothrow) VYKConvolutionKernel[count]();
    array->count = array->kernels ? count : 0;
    return array->kernels != nullptr;
}

bool VYKConvolutionKernelArray_Destroy(VYKConvolutionKernelArray* array)
{
    if (!array || !array->kernels) return false;
    // The records do not free their arrays by themselves, so this has to come before the records
    // go.
    for (std::uint32_t i = 0; i < array->count; ++i)
        VYKConvolutionKernel_Destroy(&array->kernels[i]);
    delete[] array->kernels;
    *array = {};
    return true;
}
