#include <Vyk/Foundation/Geometry/Point.h>

#include <ostream>

namespace Vyk
{

template <class T, class Tag>
std::ostream& operator<<(std::ostream& stream, const VecBase2D_T<T, Tag>& value)
{
    return stream << "(x=" << value.x << ",  y=" << value.y << ')';
}

template <class T, class Tag>
std::ostream& operator<<(std::ostream& stream, const VecBase3D_T<T, Tag>& value)
{
    return stream << '(' << value.x << ',' << value.y << ',' << value.z << ')';
}

#define INSTANTIATE_2D(T)                                                                                \
    template VYK_API std::ostream& operator<<(std::ostream&, const VecBase2D_T<T, Details::PointTag>&);  \
    template VYK_API std::ostream& operator<<(std::ostream&, const VecBase2D_T<T, Details::VectorTag>&); \
    template VYK_API std::ostream& operator<<(std::ostream&, const VecBase2D_T<T, Details::ScalarTag>&);
#define INSTANTIATE_3D(T)                                                                               \
    template VYK_API std::ostream& operator<<(std::ostream&, const VecBase3D_T<T, Details::PointTag>&); \
    template VYK_API std::ostream& operator<<(std::ostream&, const VecBase3D_T<T, Details::VectorTag>&);

INSTANTIATE_2D(int)
INSTANTIATE_2D(unsigned int)
INSTANTIATE_2D(float)
INSTANTIATE_2D(double)
INSTANTIATE_3D(int)
INSTANTIATE_3D(float)
INSTANTIATE_3D(double)

}  // namespace Vyk
