#pragma once

#include <Vyk/Core/CStyle/VYKImage.h>

#include <memory>
#include <string>

class ImageTools;
class VYKImageBase;

// How strongly the luminance of an 8-bit image varies from pixel to pixel, at each of its levels. The image
// is gray or has its colours in planes.

struct MesureBruitParameters
{
    int Mode = 2;             ///< 1 measures one level, 2 all Levels; 0 keeps the curve of the results
    unsigned int Levels = 3;  ///< bands of luminance with equally many pixels
    int FilterSize = 3;       ///< window of the gradient and of the mean
    float NoiseMin = 1.75f;
    float NoiseMax = 10.0f;    ///< also the whole curve of an image with too few levels
    float MaxSpread = 255.0f;  ///< how far the curve may rise above its lowest value
    float WeightR = 0.299f;
    float WeightG = 0.587f;
    float WeightB = 0.114f;
    int TailMargin = 0;                 ///< levels left out besides, at each end
    int TailPercent = 1;                ///< of the pixels, left out at each end
    int OpeningSize = 3;                ///< window of the opening that the gradient image ends with
    const ImageTools* Tools = nullptr;  ///< null for the shared ones
    bool Flag = false;                  ///< has no effect
};

struct MesureBruitResults
{
    float Noise[256] = {};
    float MinNoise = 0;
    float MaxNoise = 0;  ///< before MaxSpread is applied
    float MeanNoise = 0;
    float MeanY = 0;

    // In seconds.
    float InitTime = 0;
    float ExecuteTime = 0;
    float DoneTime = 0;
};

/// The state of measurements on images of one size. The caller sets the parameters before the set-up.
struct MesureBruitData8u
{
    MesureBruitParameters Parameters;
    MesureBruitResults Results;
    VYKImage ImageY;
    VYKImage ImageGradient;
    VYKImage ImageMean;
    unsigned int Histogram[256] = {};

    /// Levels at which bands begin: 0, the dark tail's end, centres and limits in turn, the bright tail, 256.
    unsigned int BoundCount = 0;
    std::unique_ptr<unsigned int[]> Bounds;

    /// 256 counts of gradients for each band.
    unsigned int BandCount = 0;
    std::unique_ptr<unsigned int[]> BandHistograms;

    /// A window is two neighbouring bands between the tails.
    unsigned int WindowCount = 0;
    std::unique_ptr<unsigned int[]> WindowLevels;
    std::unique_ptr<float[]> WindowNoise;
};

VYK_API bool MesureBruitInit8u(MesureBruitData8u* data, int width, int height);

/// Refuses an image of another size than was set up, or with pixels in a part only.
VYK_API bool MesureBruitExecute8u(MesureBruitData8u* data, const VYKImage* image);
VYK_API bool MesureBruitDone8u(MesureBruitData8u* data);

/// All three in one call. Null parameters are the default ones.
VYK_API bool MesureBruitImage8u(const VYKImage* image, const MesureBruitParameters* parameters,
                                MesureBruitResults* results);

/// Has no effect.
VYK_API void MesureBruitSetSavePrefix(const std::string& prefix);

// For images of one or three planes. The noise lies between 1 and 50.

VYK_API bool ComputeYMeanAndMaxNoise(const char* path, float& meanY, float& maxNoise);
VYK_API bool ComputeYMeanAndMaxNoise(const VYKImageBase* image, float& meanY, float& maxNoise);

/// Stores them as private properties, which models know as 6 and 7 of the source "Image".
VYK_API void SetYMeanAndMaxNoise(VYKImageBase* image, float meanY, float maxNoise);
