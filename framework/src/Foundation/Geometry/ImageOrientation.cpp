#include <Vyk/Foundation/Geometry/ImageOrientation.h>

#include <ostream>

namespace Vyk
{

ImageOrientation ImageOrientation::ComposeWith(ImageOrientation other) const
{
    return {rotation_ + other.rotation_, flippedX_ ^ other.flippedX_, flippedY_ ^ other.flippedY_};
}

std::ostream& operator<<(std::ostream& stream, const ImageOrientation& orientation)
{
    return stream << "[ rotation " << orientation.Rotation() << ", flipedX " << int{orientation.IsXFlipped()}
                  << ", flipedY " << int{orientation.IsYFlipped()} << " ]";
}

}  // namespace Vyk
