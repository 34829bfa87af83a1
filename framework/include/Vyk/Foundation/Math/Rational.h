#pragma once

#include <concepts>
#include <cstdint>
#include <iosfwd>
#include <string>
#include <type_traits>

namespace Vyk
{

/// A fraction as it is stored in files: never reduced, and zero when either part is 0.
template <class T>
struct Rational_T
{
    T numerator = 0;
    T denominator = 0;

    constexpr Rational_T() = default;
    constexpr Rational_T(T n, T d) : numerator(n), denominator(d) {}

    /// The nearest fraction with this denominator, between 0 and the largest numerator.
    template <std::floating_point Real>
    requires std::is_unsigned_v<T>
    constexpr Rational_T(Real value, T d) : denominator(d)
    {
        const double scaled = static_cast<double>(static_cast<float>(value)) * d;
        if (scaled >= 4294967295.0)
            numerator = 0xFFFFFFFF;
        else if (scaled > 0.0)
            numerator = static_cast<T>(scaled + 0.5);
    }

    constexpr bool IsZero() const { return numerator == 0 || denominator == 0; }
    constexpr double ToDouble() const
    {
        return IsZero() ? 0.0 : static_cast<double>(numerator) / denominator;
    }
    constexpr float ToFloat() const
    {
        return IsZero() ? 0.0f : static_cast<float>(numerator) / static_cast<float>(denominator);
    }
    std::string ToString() const { return std::to_string(numerator) + '/' + std::to_string(denominator); }

    friend constexpr bool operator==(const Rational_T& left, const Rational_T& right)
    {
        if (left.IsZero() || right.IsZero()) return left.IsZero() == right.IsZero();
        return Product(left.numerator, right.denominator) == Product(right.numerator, left.denominator);
    }
    friend constexpr bool operator<(const Rational_T& left,
                                    const Rational_T& right) requires std::is_unsigned_v<T>
    {
        if (left.IsZero() || right.IsZero()) return left.IsZero() && !right.IsZero();
        return Product(left.numerator, right.denominator) < Product(right.numerator, left.denominator);
    }

private:
    using Wide = std::conditional_t<std::is_signed_v<T>, std::int64_t, std::uint64_t>;
    static constexpr Wide Product(T left, T right) { return static_cast<Wide>(left) * right; }
};

template <class T>
std::ostream& operator<<(std::ostream& stream, const Rational_T<T>& rational)
{
    return stream << rational.ToString();
}

}  // namespace Vyk
