/*
 * Maps planar images through tables, one sample at a time. Prepare widens each table until it
 * covers every bit pattern of its sample type, and Apply then looks rows up without range tests.
 * Prepare has to succeed before Apply, and the image must have the sample type of the prepared
 * tables. The two public appliers share one implementation, whose portable flag picks the messages
 * and some extra checks.
 */
#include <Vyk/Color/Luts/Lut.h>
#include <Vyk/Color/Luts/LutApplication.h>
#include <Vyk/Color/Luts/ToneCurve.h>
#include <Vyk/Core/Pixels/PixelDataChecks.h>

#include "Foundation/Log/FrameworkLog.h"
#include "Foundation/Samples/SampleDispatch.h"
#include "PixelProcessing/Operations/ByteLookup.h"
#include "PixelProcessing/Overlap.h"
#include "PixelProcessing/PixelRows.h"

#include <algorithm>

namespace Vyk
{

namespace
{

/// The two appliers share their work and differ in how they refuse.
struct Wording
{
    const char* prepare;
    const char* apply;
    const char* interlaced;
    const char* differentTypes;
};

constexpr Wording kIpp = {
    "Vyk::ip_ipp::LutApplier::LutApplierImplem::Prepare", "Vyk::ip_ipp::LutApplier::LutApplierImplem::Apply",
    "{}: Interlaced PixelFormat is not supported", "{}: input {} and Lut {} types are different."};
// These texts leave out the function name. The callers pass it as argument 0 all the same, which
// is why the placeholders here start at {1}.
constexpr Wording kCpp = {
    "Vyk::ip_cpp::LutApplier::LutApplierImplem::Prepare", "Vyk::ip_cpp::LutApplier::LutApplierImplem::Apply",
    "Interlaced PixelFormat is not supported", "input {1} and Lut {2} types are different."};

/// The table's entries for every sample that the type can hold, so that applying it needs no test.
template <class T>
std::vector<std::byte> Expand(const Lut& lut)
{
    constexpr std::size_t samples = std::size_t{1} << (8 * sizeof(T));
    std::vector<std::byte> expanded(samples * sizeof(T));
    auto* entries = reinterpret_cast<T*>(expanded.data());
    std::copy_n(lut.BufferAs<T>(), lut.Size(), entries);
    // Samples beyond the table map to themselves. For 16s there are 65536 places: index 65535
    // stands for sample -1 and receives -1, so negative samples pass unchanged, and with a table
    // of 256 entries sample 300 stays 300.
    for (std::size_t i = lut.Size(); i < samples; ++i)
        entries[i] = static_cast<T>(i);
    return expanded;
}

void MapRow(std::span<const std::uint8_t> from, std::span<std::uint8_t> to, const void* table)
{
    LookUpBytes(from.data(), to.data(), to.size(), static_cast<const std::uint8_t*>(table));
}

void MapRow(std::span<const std::int16_t> from, std::span<std::int16_t> to, const void* table)
{
    const auto* entries = static_cast<const std::int16_t*>(table);
    // The cast turns negative samples into the upper half of the expanded table, -1 into 65535; as
    // a signed index it would read before the start.
    for (std::size_t x = 0; x < to.size(); ++x)
        to[x] = entries[static_cast<std::uint16_t>(from[x])];
}

}  // namespace

struct LutApplierBase::LutApplierImplem
{
    // Must stay declared before wording, whose initializer reads it.
    const bool isPortable;
    const Wording& wording = isPortable ? kCpp : kIpp;
    SampleType type = kSampleTypeUnknown;
    // Raw bytes, so that one member can hold 8u or 16s tables; type tells which.
    std::vector<std::vector<std::byte>> tables{};

    bool Prepare(const std::vector<std::reference_wrapper<const Lut>>& luts);
    bool Apply(const PixelData& src, PixelData& dst) const;
};

bool LutApplierBase::LutApplierImplem::Prepare(const std::vector<std::reference_wrapper<const Lut>>& luts)
{
    if (!CheckLutVector(luts)) return false;
    const SampleType newType = luts[0].get().Type();
    // The checks up to here come before any change, so a refusal by them keeps the tables of an
    // earlier Prepare usable.
    if (isPortable && newType != kSampleType8u && newType != kSampleType16s)
        return FailFmt("{}::{} LUT type {} not supported yet, use {} or {}", wording.prepare, __LINE__,
                       newType, kSampleType8u, kSampleType16s);
    type = newType;
    // Each call replaces the former tables instead of adding to them.
    tables.clear();
    return SwitchOnExplicitType<kSampleType8u, kSampleType16s>(type, [&]<class T>() {
        for (const Lut& lut : luts)
            tables.push_back(Expand<T>(lut));
        return true;
    });
}

bool LutApplierBase::LutApplierImplem::Apply(const PixelData& src, PixelData& dst) const
{
    if (!CheckInputAndOutput(src, dst)) return false;
    if (!src.IsPlanar()) return FailFmt(wording.interlaced, wording.apply);
    if (isPortable && tables.empty()) return FailFmt("{}:{}: LUT is empty", wording.apply, __LINE__);
    // Also stops an applier that was not prepared, because its type is still unknown and differs
    // from that of the image.
    if (type != src.SampleType())
        return FailFmt(wording.differentTypes, wording.apply, src.SampleType(), type);
    return SwitchOnExplicitType<kSampleType8u, kSampleType16s>(type, [&]<class T>() {
        return ForEachRow<T>(
            [&](int plane, int, std::span<const T> from, std::span<T> to) {
                // A single table serves all planes; otherwise plane n uses table n. Three planes
                // with two tables fail at plane 2, while surplus tables go unused.
                const std::size_t table = tables.size() == 1 ? 0 : plane;
                if (table >= tables.size())
                    return FailFmt("{}: Inconsistency between number of buffers and number of prepared Luts.",
                                   wording.apply);
                MapRow(from, to, tables[table].data());
                return true;
            },
            src, dst);
    });
}

LutApplierBase::LutApplierBase(bool isPortable) : implementation_(new LutApplierImplem{isPortable}) {}

// Defaulted here because destroying the implementation needs its complete type.
LutApplierBase::~LutApplierBase() = default;

// The list holds references, so the Lut is not copied on the way; Expand copies the entries, and
// the Lut may change or go away after Prepare.
bool LutApplierBase::Prepare(const Lut& lut) { return implementation_->Prepare({lut}); }

bool LutApplierBase::Prepare(const std::vector<Lut>& luts)
{
    return implementation_->Prepare({luts.begin(), luts.end()});
}

// Works in place because the value written at x depends on no sample but the one at x.
bool LutApplierBase::Apply(PixelData& srcDst) const { return implementation_->Apply(srcDst, srcDst); }

bool LutApplierBase::Apply(const PixelData& src, PixelData& dst) const
{
    return implementation_->Apply(src, dst);
}

ip_ipp::LutApplier::LutApplier() : LutApplierBase(false) {}

ip_cpp::LutApplier::LutApplier() : LutApplierBase(true) {}

bool ApplyLUTSlow(const PixelData& src, PixelData& dst, const Lut& lut)
{
    // Each call expands the table anew, 65536 entries for 16s. For many images with one table, a
    // kept applier does this work once.
    ip_ipp::LutApplier applier;
    return applier.Prepare(lut) && applier.Apply(src, dst);
}

}  // namespace Vyk
