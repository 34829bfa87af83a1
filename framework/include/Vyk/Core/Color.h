#pragma once

#include <Vyk/Foundation/Object.h>

#include <array>
#include <iosfwd>

namespace Vyk
{

class ColorSpace;

/// Three channels in a colour space; 1 is full scale.
class VYK_API Color
{
public:
    Color(const ColorSpace& colorSpace, float red, float green, float blue);
    Color(const Color& other);
    Color& operator=(const Color& other);
    ~Color();

    Ref<const ColorSpace> GetColorSpace() const;
    float Red() const { return rgb_[0]; }
    float Green() const { return rgb_[1]; }
    float Blue() const { return rgb_[2]; }
    void GetRGB(float& red, float& green, float& blue) const;
    std::array<float, 3> AsArray() const { return rgb_; }

    /// Moves the colour into another colour space. Without a transform between the two it stays as it is.
    /// False when the transform fails.
    bool Convert(const ColorSpace& target);

    // Hue, saturation and lightness lie in [0, 1]. Values outside are cut.

    static void RGBToHSL(float red, float green, float blue, float& hue, float& saturation, float& lightness);
    static std::array<float, 3> RGBToHSL(const std::array<float, 3>& rgb);
    static void HSLToRGB(float hue, float saturation, float lightness, float& red, float& green, float& blue);
    static std::array<float, 3> HSLToRGB(const std::array<float, 3>& hsl);

    static const Color& sRGB_Black();
    static const Color& sRGB_White();
    static const Color& sRGB_Red();
    static const Color& sRGB_Green();
    static const Color& sRGB_Blue();
    static const Color& sRGB_Cyan();

    VYK_API friend std::ostream& operator<<(std::ostream& stream, const Color& color);

private:
    Ref<const ColorSpace> colorSpace_;
    std::array<float, 3> rgb_;
};

/// Four channels in a CMYK colour space.
class VYK_API ColorCMYK
{
public:
    ColorCMYK(const ColorSpace& colorSpace, float cyan, float magenta, float yellow, float black);
    ColorCMYK(const ColorCMYK& other);
    ColorCMYK& operator=(const ColorCMYK& other);
    ~ColorCMYK();

    Ref<const ColorSpace> GetColorSpace() const;
    float Cyan() const { return cmyk_[0]; }
    float Magenta() const { return cmyk_[1]; }
    float Yellow() const { return cmyk_[2]; }
    float Black() const { return cmyk_[3]; }
    void GetCMYK(float& cyan, float& magenta, float& yellow, float& black) const;

    VYK_API friend std::ostream& operator<<(std::ostream& stream, const ColorCMYK& color);

private:
    Ref<const ColorSpace> colorSpace_;
    std::array<float, 4> cmyk_;
};

}  // namespace Vyk
