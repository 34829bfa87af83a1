#pragma once

#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Core/Masks/ConvertedImageData.h>
#include <Vyk/Foundation/Values/Dictionary.h>
#include <Vyk/Foundation/Values/SharedPointerValue.h>

#include <array>
#include <functional>

namespace VykTest
{

/// Lets a dictionary hold a std::shared_ptr, as a host does.
template <class T>
class SharedPayload : public Vyk::ISharedPointerValue
{
public:
    explicit SharedPayload(std::shared_ptr<T> pointer) : pointer_(std::move(pointer)) {}

    std::unique_ptr<ISharedPointerValue> ShallowCopy() const override
    {
        return std::make_unique<SharedPayload>(pointer_);
    }
    bool Equal(const ISharedPointerValue&) const override { return false; }
    std::string ToString() const override { return "shared"; }
    const void* AsTypeCheckedSharedPointer(const std::type_info& type, bool* ok) const override
    {
        const bool matches = type == typeid(T);
        if (ok) *ok = matches;
        return matches ? &pointer_ : nullptr;
    }

private:
    std::shared_ptr<T> pointer_;
};

template <class T>
Vyk::Value Share(std::shared_ptr<T> pointer)
{
    return SharedPayload<T>(std::move(pointer));
}

using Rgb = std::array<float, 3>;  ///< from 0 to 1

/// The image in which masks look up colours. It may have pixels only in a rectangle.
std::shared_ptr<VYKImageLocal> MakeEstimate(int width, int height,
                                            const std::function<Rgb(int x, int y)>& getColor,
                                            const Vyk::Rect* rect = nullptr);

/// The dictionary with that image, reduced by 2 to the power of the scale.
Vyk::Dictionary WithEstimate(Vyk::Dictionary dictionary, std::shared_ptr<const VYKImageLocal> image,
                             unsigned int scale = 0);

/// One sample of an image with one plane.
template <class T>
T ReadSample(const VYKImage& image, int x, int y)
{
    const auto* const plane = static_cast<const char*>(image.GetChannelBufferAddress(0));
    return reinterpret_cast<const T*>(plane + std::ptrdiff_t{y} * image.GetRowByteSize())[x];
}

}  // namespace VykTest
