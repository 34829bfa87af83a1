/*
 * Sets up the mapping between pixel and sensor coordinates from a range per axis and an
 * orientation, and derives the sensor distance that one pixel covers.
 */
#include <Vyk/Correction/Models/SensorUnits.h>

// Defaults to a single pixel on a sensor from -1 to 1 by -0.75 to 0.75, a 4:3 shape.
CConversionPixelUniteCapteur::CConversionPixelUniteCapteur()
    : CConversionPixelUniteCapteur(1, 1, -1, 1, -0.75f, 0.75f, {})
{
}

CConversionPixelUniteCapteur::CConversionPixelUniteCapteur(int pixelMaxX, int pixelMaxY, float capteurMinX,
                                                           float capteurMaxX, float capteurMinY,
                                                           float capteurMaxY,
                                                           Vyk::ImageOrientation orientation)
    : pixelX_(m_PixelZero, static_cast<float>(pixelMaxX)),
      pixelY_(m_PixelZero, static_cast<float>(pixelMaxY)),
      sensorX_(capteurMinX, capteurMaxX),
      sensorY_(capteurMinY, capteurMaxY),
      orientation_(orientation)
{
}

Vyk::ImageOrientation CConversionPixelUniteCapteur::ConvertImageOrientation(RotationFlipFlags flags)
{
    return {flags & kQuarterTurns, (flags & kFlipX) != 0, (flags & kFlipY) != 0};
}

void CConversionPixelUniteCapteur::SetPixelMinMax(int pixelMaxX, int pixelMaxY)
{
    pixelX_ = {m_PixelZero, static_cast<float>(pixelMaxX)};
    pixelY_ = {m_PixelZero, static_cast<float>(pixelMaxY)};
}

float CConversionPixelUniteCapteur::GetUnitesCapteurParPixelX() const
{
    // Steps along both pixel axes at once, because after a quarter turn sensor x follows pixel y.
    // The result is signed, so a mirrored axis can make it negative.
    return GetCapteurX(m_PixelOne, m_PixelOne) - GetCapteurX(m_PixelZero, m_PixelZero);
}

float CConversionPixelUniteCapteur::GetUnitesCapteurParPixelY() const
{
    return GetCapteurY(m_PixelOne, m_PixelOne) - GetCapteurY(m_PixelZero, m_PixelZero);
}
