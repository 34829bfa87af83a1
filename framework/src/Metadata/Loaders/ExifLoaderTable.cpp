#include <Vyk/Metadata/Loaders/ExifLoader.h>
#include <Vyk/Metadata/Model/FileFormats.h>

#include <algorithm>
#include <array>

namespace
{

struct Row
{
    VYKExifFormats format;
    std::unique_ptr<VYKExifLoader> (*create)();
};

template <class Loader>
[[maybe_unused]] std::unique_ptr<VYKExifLoader> Create()
{
    return std::make_unique<Loader>();
}

constexpr std::array<Row, 0> kLoaders{};

}  // namespace

std::unique_ptr<VYKExifLoader> GetVYKExifLoaderInstance(VYKExifFormats format)
{
    const auto found = std::ranges::find(kLoaders, format, &Row::format);
    return found == kLoaders.end() ? nullptr : found->create();
}
