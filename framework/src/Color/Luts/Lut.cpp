/*
 * Owns a typed table of entries and keeps its size, type and buffer consistent. Allocation goes
 * through Create, which empties the table, reserves the bytes, records size and type and then lets
 * Fill write the starting values. An empty table has the unknown type, size 0 and no buffer;
 * moved-from and reset tables return to that state. Problems with sizes and memory are logged,
 * while access with the wrong entry type throws.
 */
#include <Vyk/Color/Luts/Lut.h>

#include "Color/Luts/LutEntries.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <limits>
#include <new>
#include <stdexcept>
#include <utility>

namespace Vyk
{

namespace
{

// 32f tables may have any size, as they need not cover a range of integer samples. 16s and 32s
// tables take 256 or kLutSize16s entries, 8u tables just 256.
bool IsValidSize(SampleType type, unsigned size, const char* indent)
{
    if (type != kSampleType32f && size != 256 && size != kLutSize16s)
        return FailFmt("{}{} is not a valid size for a 8u/16s Lut: must be 256 or 32768", indent, size);
    if (type == kSampleType8u && size != 256)
        return FailFmt("{}{} is not a valid size for a Lut 8u: must be 256", indent, size);
    return true;
}

}  // namespace

Lut::Lut(SampleType type, unsigned size, LutInit init)
{
    if (type == kSampleTypeUnknown)
        LogErrorFmt("Can't Create a Lut with an Unknown type.");
    else if (IsValidSize(type, size, ""))
        Create(type, size, init, "Vyk::Lut::Lut");
}

Lut::Lut(const Lut& other)
{
    // Copying an empty table gives an empty one without logging an error.
    if (other.type_ != kSampleTypeUnknown && Create(other.type_, other.size_, kLutInitNone, "Vyk::Lut::Lut"))
        std::memcpy(Buffer(), other.Buffer(), ByteCount());
}

Lut::Lut(Lut&& other) noexcept
    : size_(std::exchange(other.size_, 0)),
      entries_(std::move(other.entries_)),
      type_(std::exchange(other.type_, kSampleTypeUnknown))
{
}

Lut& Lut::operator=(const Lut& other)
{
    // The self test is vital: SetTo drops the old entries before the copy, so a self-assignment
    // would lose them.
    if (this != &other && SetTo(other.type_, other.size_, kLutInitNone))
        std::memcpy(Buffer(), other.Buffer(), ByteCount());
    return *this;
}

Lut& Lut::operator=(Lut&& other) noexcept
{
    if (this == &other) return *this;
    size_ = std::exchange(other.size_, 0);
    entries_ = std::move(other.entries_);
    type_ = std::exchange(other.type_, kSampleTypeUnknown);
    return *this;
}

// A refused type or size leaves the present table as it is, but a failed allocation leaves it
// empty, because Create clears it first.
bool Lut::SetTo(SampleType type, unsigned size, LutInit init)
{
    return type != kSampleTypeUnknown && IsValidSize(type, size, " ") &&
           Create(type, size, init, "Vyk::Lut::SetTo");
}

bool Lut::ResetLut()
{
    if (!IsInitialized()) return false;
    *this = Lut();
    return true;
}

bool Lut::operator==(const Lut& other) const
{
    if (size_ != other.size_ || type_ != other.type_) return false;
    // Also makes two empty tables equal, since both pointers are null.
    if (entries_ == other.entries_) return true;
    if (type_ != kSampleType32f)
        return EntryWidth(type_) != 0 && std::memcmp(Buffer(), other.Buffer(), ByteCount()) == 0;
    const auto* entries = BufferAs<float>();
    return std::equal(entries, entries + size_, other.BufferAs<float>(), [](float a, float b) {
        // The tolerance is absolute, about 1.2e-7. Floats of magnitude 1 and above lie at least
        // that far apart, so there it amounts to exact equality. A NaN entry makes tables differ.
        return std::abs(a - b) < std::numeric_limits<float>::epsilon();
    });
}

void Lut::RequireType(SampleType type) const
{
    // The first test refuses an empty table even when the unknown type is asked for.
    if (type == kSampleTypeUnknown || type != type_)
        throw std::runtime_error("BufferAs called with the wrong sample type");
}

std::size_t Lut::ByteCount() const { return size_ * EntryWidth(type_); }

bool Lut::Create(SampleType type, unsigned size, LutInit init, const char* caller)
{
    // The old entries go first: both at once may not fit into memory.
    *this = Lut();
    entries_.reset(new (std::nothrow) std::byte[size * EntryWidth(type)]);
    if (!entries_)
    {
        LogErrorFmt("Lut couldn't allocate its buffer.");
        LogErrorFmt("{} failed to create a buffer.", "Vyk::Lut::CreateAndInitBuffer");
        return FailFmt("{} failed to create and init the LUT buffer.", caller);
    }
    // Size and type are set only once the buffer exists, and before Fill, which reads both.
    size_ = size;
    type_ = type;
    if (Fill(init)) return true;
    LogErrorFmt("Lut couldn't initialize its buffers.");
    return FailFmt("{} failed to create and init the LUT buffer.", caller);
}

bool Lut::Fill(LutInit init)
{
    // The entries stay indeterminate here, so the caller has to write all of them before reading.
    // Other modes give zeros or the identity ramp, entry i holding i.
    if (init == kLutInitNone) return true;
    return SwitchOnEntryType(type_, [&]<class T>() {
        auto* entries = BufferAs<T>();
        if (init == kLutInitZeros)
            std::fill_n(entries, size_, T{0});
        else
            for (unsigned i = 0; i < size_; ++i)
                entries[i] = static_cast<T>(i);
        return true;
    });
}

}  // namespace Vyk
