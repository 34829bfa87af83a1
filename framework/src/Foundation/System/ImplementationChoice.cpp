#include <Vyk/Foundation/FeatureToggles.h>
#include <Vyk/Foundation/System/ImplementationChoice.h>
#include <Vyk/Foundation/System/SystemInfo.h>

#include <iterator>
#include <ostream>
#include <stdexcept>

namespace Vyk
{

namespace
{

/// Legacy when the processor has no vector instructions that we know.
ImplementationOption BestForProcessor()
{
    if (HasAVX2()) return ImplementationOption::PixAVX2;
    if (HasSSE4()) return ImplementationOption::PixSSE4;
    if (HasNEON()) return ImplementationOption::PixNEON;
    return ImplementationOption::Legacy;
}

}  // namespace

ImplementationOption PreferredImplementation()
{
    return PreferredImplementation(FeatureToggles::IsEnabled(FeatureToggles::Key::PixelPrimitives));
}

ImplementationOption PreferredImplementation(bool usePixelPrimitives)
{
    return usePixelPrimitives ? BestForProcessor() : ImplementationOption::Legacy;
}

ImplementationOption PreferredImplementation_throws()
{
    const ImplementationOption best = BestForProcessor();
    if (best == ImplementationOption::Legacy) throw std::runtime_error("Unsupported CPU");
    return best;
}

std::ostream& operator<<(std::ostream& stream, ImplementationOption option)
{
    static constexpr const char* names[] = {"Legacy", "PixSSE4", "PixAVX2", "PixNEON", "Copy"};
    const auto index = static_cast<std::size_t>(option);
    return index < std::size(names) ? stream << names[index] : stream;
}

}  // namespace Vyk
