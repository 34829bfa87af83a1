/*
 * Keeps parameter values under numeric ids, each as a block of bytes with a mask that tells which
 * readers have yet to see a change. Register creates a cursor, SetCursorValue copies bytes in and
 * marks the change, and GetCursorValue hands out the stored bytes and clears the marks. The byte
 * count is fixed at construction from type and element count, so callers must pass buffers of at
 * least that size.
 */
#include <Vyk/Correction/Agent/Cursors.h>
#include <Vyk/Correction/CorUserPref.h>

#include "Foundation/Errors/ExceptionBarrier.h"

#include <cstring>
#include <stdexcept>

namespace
{

std::size_t DataSize(CursorType type, unsigned int count)
{
    constexpr std::uint64_t kElementSizes[] = {1, 1, 1, 2, 4, 4, 2};
    const auto index = static_cast<std::uint32_t>(type);
    // The product is formed in 64 bits, so it cannot wrap before the limit is checked. Type index
    // 3 with 10 elements gives 2 * 10 = 20 bytes; an index beyond the table gives 0, a cursor
    // without a value.
    const std::uint64_t size = index < std::size(kElementSizes) ? kElementSizes[index] * count : 0;
    if (size > UINT32_MAX) throw std::length_error("the cursor is too large");
    return size;
}

}  // namespace

Cursor::Cursor(CursorType type, const void* initial, unsigned int count)
    : type_(type), value_(DataSize(type, count))
{
    SetValue(initial, false);
}

Cursor::~Cursor() = default;

void* Cursor::GetValue(unsigned int mask, bool clear)
{
    if (clear) modified_ &= ~mask;
    return value_.empty() ? nullptr : value_.data();
}

bool Cursor::SetValue(const void* value, bool touch)
{
    if (!value || value_.empty()) return false;
    const bool differs = std::memcmp(value_.data(), value, value_.size()) != 0;
    if (differs) std::memcpy(value_.data(), value, value_.size());
    // Equal bytes leave the marks alone unless the caller insists, so setting the same value again
    // causes no new work.
    if (differs || touch) Touch();
    return true;
}

CursorManager::~CursorManager() = default;

Cursor* CursorManager::Register(long long id, CursorType type, const void* initial, unsigned int count)
{
    // An id that is already registered keeps its type, size and value; the new arguments are then
    // ignored.
    const auto findOrAdd = [&] { return &cursors_.try_emplace(id, type, initial, count).first->second; };
    return Vyk::CallAndLogExceptions("CursorManager::Register", findOrAdd).value_or(nullptr);
}

Cursor* CursorManager::FindCursor(long long id)
{
    const auto found = cursors_.find(id);
    return found == cursors_.end() ? nullptr : &found->second;
}

void* CursorManager::GetCursorValue(long long id)
{
    Cursor* const cursor = FindCursor(id);
    // Reading through the manager clears the marks of all defect types in the table at once.
    return cursor ? cursor->GetValue(CorUserPref::GetAllDefectTypes(), true) : nullptr;
}

bool CursorManager::SetCursorValue(long long id, const void* value, bool touch)
{
    Cursor* const cursor = FindCursor(id);
    return cursor && cursor->SetValue(value, touch);
}

void CursorManager::TouchCursor(long long id)
{
    if (Cursor* const cursor = FindCursor(id)) cursor->Touch();
}

bool CursorManager::Enumerate(Visitor visit, void* context)
{
    // False means that there was nothing to visit or that the visitor stopped early.
    if (!visit || cursors_.empty()) return false;
    for (auto& [id, cursor] : cursors_)
        if (!visit(&cursor, id, context)) return false;
    return true;
}
