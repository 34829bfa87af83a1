#pragma once

#include <Vyk/Foundation/Geometry/ImageOrientation.h>

#include <cstdint>

/// Converts between the pixels of an image and the sensor units in which a calibration describes defects,
/// whatever the size of the image and however it was turned or mirrored.
class VYK_API CConversionPixelUniteCapteur
{
public:
    /// The two lowest bits are quarter turns.
    enum RotationFlipFlags : std::int32_t
    {
        kQuarterTurns = 3,
        kFlipX = 4,
        kFlipY = 8,
    };

    static constexpr float m_PixelZero = 0.0f;
    static constexpr float m_PixelOne = 1.0f;

    /// One pixel, on a sensor from (-1, -0.75) to (1, 0.75).
    CConversionPixelUniteCapteur();
    CConversionPixelUniteCapteur(int pixelMaxX, int pixelMaxY, float capteurMinX, float capteurMaxX,
                                 float capteurMinY, float capteurMaxY, Vyk::ImageOrientation orientation);

    bool operator==(const CConversionPixelUniteCapteur&) const = default;

    static Vyk::ImageOrientation ConvertImageOrientation(RotationFlipFlags flags);
    void SetPixelMinMax(int pixelMaxX, int pixelMaxY);

    // Hosts convert every pixel, so these are inline.

    float GetCapteurX(const float& px, const float& py) const
    {
        const float share = ShareAlong(orientation_.Rotation(), px, py);
        return sensorX_.At(Flip(share, orientation_.IsXFlipped()));
    }

    float GetCapteurY(const float& px, const float& py) const
    {
        const float share = ShareAlong((orientation_.Rotation() + 1) & 3, px, py);
        return sensorY_.At(Flip(share, orientation_.IsYFlipped()));
    }

    float GetPixelX(const float& sx, const float& sy) const
    {
        const int turns = orientation_.Rotation();
        return Flip(orientation_.IsQuarterTurn() ? V(sy) : U(sx), turns == 1 || turns == 2) * pixelX_.extent;
    }

    float GetPixelY(const float& sx, const float& sy) const
    {
        return Flip(orientation_.IsQuarterTurn() ? U(sx) : V(sy), orientation_.Rotation() >= 2) *
               pixelY_.extent;
    }

    /// The results may be the variables of the arguments.
    void GetCapteurXY(const float& px, const float& py, float& sx, float& sy) const
    {
        const float x = GetCapteurX(px, py);
        sy = GetCapteurY(px, py);
        sx = x;
    }

    void GetPixelXY(const float& sx, const float& sy, float& px, float& py) const
    {
        const float x = GetPixelX(sx, sy);
        py = GetPixelY(sx, sy);
        px = x;
    }

    /// The step along that axis of the sensor for one pixel; negative where the image runs against it.
    float GetUnitesCapteurParPixelX() const;
    float GetUnitesCapteurParPixelY() const;

    float GetPixelMaxX() const { return pixelX_.max; }
    float GetPixelMaxY() const { return pixelY_.max; }
    float GetPixelExtentX() const { return pixelX_.extent; }
    float GetPixelExtentY() const { return pixelY_.extent; }
    float GetCapteurMinX() const { return sensorX_.min; }
    float GetCapteurMaxX() const { return sensorX_.max; }
    float GetCapteurMinY() const { return sensorY_.min; }
    float GetCapteurMaxY() const { return sensorY_.max; }
    Vyk::ImageOrientation GetOrientation() const { return orientation_; }

private:
    struct Axis
    {
        Axis(float from, float to) : min(from), max(to), extent(to - from), inverse(1 / extent) {}
        bool operator==(const Axis&) const = default;
        float At(float share) const { return share * extent + min; }
        float ShareOf(float position) const { return (position - min) * inverse; }

        float min, max, extent, inverse;
    };

    static float Flip(float share, bool flipped) { return flipped ? 1 - share : share; }
    float U(float sx) const { return Flip(sensorX_.ShareOf(sx), orientation_.IsXFlipped()); }
    float V(float sy) const { return Flip(sensorY_.ShareOf(sy), orientation_.IsYFlipped()); }

    /// How far across the image the pixel lies, going right, down, left or up.
    float ShareAlong(int direction, float px, float py) const
    {
        const Axis& axis = direction & 1 ? pixelY_ : pixelX_;
        const float position = direction & 1 ? py : px;
        return (direction & 2 ? axis.extent - position : position) * axis.inverse;
    }

    Axis pixelX_, pixelY_, sensorX_, sensorY_;
    Vyk::ImageOrientation orientation_;
};
