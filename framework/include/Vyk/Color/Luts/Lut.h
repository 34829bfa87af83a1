#pragma once

#include <Vyk/Foundation/Export.h>
#include <Vyk/Foundation/Samples/SampleFormat.h>

#include <cstddef>
#include <cstdint>
#include <iosfwd>
#include <memory>
#include <type_traits>

namespace Vyk
{

constexpr unsigned kLutSize16s = 32768;
constexpr int kMaxDynamic16s = 32767;

/// A one-dimensional look-up table of 8u, 16s, 32s or 32f entries: a tone curve or a table of gains.
/// Integer tables have 256 or 32768 entries, those of 8u 256.
class VYK_API Lut
{
public:
    enum LutInit : std::int32_t
    {
        kLutInitNone = 0,  ///< not cleared
        kLutInitZeros = 1,
        kLutInitIdentity = 2,  ///< entry i is i
    };

    Lut() = default;
    /// Stays empty, with a logged error, when there is no such table.
    Lut(SampleType type, unsigned size, LutInit init);
    Lut(const Lut& other);
    Lut(Lut&& other) noexcept;
    Lut& operator=(const Lut& other);
    Lut& operator=(Lut&& other) noexcept;
    ~Lut() = default;

    /// Makes a new table. One that cannot be leaves this as it is; without memory it becomes empty.
    bool SetTo(SampleType type, unsigned size, LutInit init);

    /// Empties the table. False when it has no entries.
    bool ResetLut();

    bool IsInitialized() const { return size_ != 0 && entries_ && type_ != kSampleTypeUnknown; }
    SampleType Type() const { return type_; }
    unsigned Size() const { return size_; }
    void* Buffer() { return entries_.get(); }
    const void* Buffer() const { return entries_.get(); }

    /// The entries by their own type; throws for another.
    template <class T>
    T* BufferAs()
    {
        RequireType(EntryType<T>());
        return static_cast<T*>(Buffer());
    }
    template <class T>
    const T* BufferAs() const
    {
        RequireType(EntryType<T>());
        return static_cast<const T*>(Buffer());
    }

    /// Entries of 32f may differ by less than the machine epsilon.
    bool operator==(const Lut& other) const;

private:
    template <class T>
    static constexpr SampleType EntryType()
    {
        if constexpr (std::is_same_v<T, std::uint8_t>) return kSampleType8u;
        if constexpr (std::is_same_v<T, std::int16_t>) return kSampleType16s;
        if constexpr (std::is_same_v<T, std::int32_t>) return kSampleType32s;
        if constexpr (std::is_same_v<T, float>) return kSampleType32f;
        return kSampleTypeUnknown;
    }

    void RequireType(SampleType type) const;
    std::size_t ByteCount() const;
    bool Create(SampleType type, unsigned size, LutInit init, const char* caller);
    bool Fill(LutInit init);

    unsigned size_ = 0;
    std::unique_ptr<std::byte[]> entries_;
    SampleType type_ = kSampleTypeUnknown;
};

/// Writes a line for each entry.
VYK_API std::ostream& operator<<(std::ostream& stream, const Lut& lut);

}  // namespace Vyk
