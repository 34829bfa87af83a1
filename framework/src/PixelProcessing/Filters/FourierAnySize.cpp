/*
 * Transforms the rows of a complex matrix, transposes it, transforms its rows again and transposes
 * it back. Rows whose length has a prime factor above 100 go through ChirpTransform, others
 * through cv::dft. The constructor of ChirpTransform prepares the chirp and the transformed filter
 * for one length, and TransformRows uses them for up to 16 rows at a time.
 */
#include "PixelProcessing/Filters/FourierAnySize.h"

#include "PixelProcessing/OpenCVHelpers.h"

#include <complex>
#include <numbers>

namespace Vyk
{

namespace
{

using Value = std::complex<double>;

/// Bluestein's algorithm: since 2jk = j² + k² - (k - j)², a transform is a convolution with the values
/// exp(i pi j² / length), and that can be done with transforms of a convenient length.
class ChirpTransform
{
public:
    explicit ChirpTransform(int length)
        : length_(length), paddedLength_(cv::getOptimalDFTSize(2 * length - 1))
    {
        cv::Mat chirp(1, length, CV_64FC2);
        cv::Mat filter = cv::Mat::zeros(1, paddedLength_, CV_64FC2);
        for (int j = 0; j < length; ++j)
        {
            // The angle repeats after 2 * length, so the remainder is enough and keeps it small:
            // for a length of 101 and j = 100, 10000 becomes 102.
            const std::int64_t square = std::int64_t{j} * j % (2 * std::int64_t{length});
            const Value value = std::polar(1.0, std::numbers::pi * static_cast<double>(square) / length);
            chirp.at<Value>(j) = std::conj(value);
            // k - j can be negative, and such places wrap round to the end. With a padded length
            // of at least 2 * length - 1, the two halves do not meet.
            filter.at<Value>(j) = filter.at<Value>((paddedLength_ - j) % paddedLength_) = value;
        }
        cv::dft(filter, filter);
        cv::repeat(filter, kRows, 1, filters_);
        cv::repeat(chirp, kRows, 1, chirp_);
    }

    void TransformRows(cv::Mat& values) const
    {
        for (int y = 0; y < values.rows; y += kRows)
        {
            cv::Mat rows = values.rowRange(y, std::min(y + kRows, values.rows));
            TransformFew(rows);
        }
    }

private:
    static constexpr int kRows = 16;  ///< that are worked on at a time

    void TransformFew(cv::Mat& rows) const
    {
        const cv::Mat chirp = chirp_.rowRange(0, rows.rows);
        cv::Mat padded = cv::Mat::zeros(rows.rows, paddedLength_, CV_64FC2);
        // This is a view into padded, so values written to it are what the transforms read, and it
        // shows the first length_ results afterwards.
        cv::Mat used = padded.colRange(0, length_);
        rows.convertTo(used, CV_64F);
        cv::mulSpectrums(used, chirp, used, cv::DFT_ROWS);
        cv::dft(padded, padded, cv::DFT_ROWS);
        cv::mulSpectrums(padded, filters_.rowRange(0, rows.rows), padded, cv::DFT_ROWS);
        cv::dft(padded, padded, cv::DFT_ROWS | cv::DFT_INVERSE | cv::DFT_SCALE);
        cv::mulSpectrums(used, chirp, used, cv::DFT_ROWS);
        used.convertTo(rows, CV_32F);
    }

    int length_;
    int paddedLength_;
    cv::Mat chirp_;
    cv::Mat filters_;
};

void TransformRows(cv::Mat& values)
{
    if (IsSlowFourierLength(values.cols))
        ChirpTransform(values.cols).TransformRows(values);
    else
        cv::dft(values, values, cv::DFT_ROWS);
}

}  // namespace

bool IsSlowFourierLength(int length)
{
    constexpr int largestFastFactor = 100;  // above it, the other way is faster
    // 1920 ends at 1, while 202 ends at 101 and is slow. Without the test for length > 1, a length
    // of 0 would loop forever, as any factor divides it.
    for (int factor = 2; factor <= largestFastFactor; ++factor)
        while (length > 1 && length % factor == 0)
            length /= factor;
    return length > 1;
}

void TransformAnySize(cv::Mat& values)
{
    TransformRows(values);
    LargeVector<std::byte> memory;
    cv::Mat columns = OpenCVHelpers::CreateMatrix({values.rows, values.cols}, values.type(), memory);
    cv::transpose(values, columns);
    TransformRows(columns);
    cv::transpose(columns, values);
}

}  // namespace Vyk
