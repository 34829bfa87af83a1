#pragma once

#include <Vyk/Foundation/Export.h>

#include <cstddef>
#include <cstdint>
#include <map>
#include <vector>

/// The engine knows only how large an element is: 1 byte for the types 0 to 2, 2 bytes for 3 and 6, 4 bytes
/// for 4 and 5. Other types have no value.
enum CursorType : std::int32_t
{
};

/// A value that the host's user interface changes and algorithms read. Each reader has a bit, that of its
/// defect type, which tells whether the value changed since it took it.
class VYK_API Cursor
{
public:
    /// Without initial elements they are 0. Throws std::length_error from 4 GiB on.
    Cursor(CursorType type, const void* initial, unsigned int count);
    Cursor(const Cursor&) = delete;
    Cursor& operator=(const Cursor&) = delete;
    virtual ~Cursor();

    CursorType GetType() const { return type_; }

    /// In bytes.
    unsigned int GetDataSize() const { return static_cast<unsigned int>(value_.size()); }

    /// Can note that the readers of the mask have taken it. Null for a cursor without a value.
    void* GetValue(unsigned int mask, bool clear);

    /// Whether it changed for all readers of the mask.
    bool IsModified(unsigned int mask) const { return (modified_ & mask) == mask; }

    /// The same value again is a change only when told so.
    bool SetValue(const void* value, bool touch);
    void Touch() { modified_ = ~0u; }

private:
    CursorType type_;
    std::vector<std::byte> value_;
    unsigned int modified_ = ~0u;
};

/// Owns cursors by their ids.
class VYK_API CursorManager
{
public:
    using Visitor = bool (*)(Cursor* cursor, const long long& id, void* context);

    CursorManager() = default;
    CursorManager(const CursorManager&) = delete;
    CursorManager& operator=(const CursorManager&) = delete;
    virtual ~CursorManager();

    /// A known id keeps its cursor as it is. Null when there is no memory for a new one.
    Cursor* Register(long long id, CursorType type, const void* initial, unsigned int count);
    Cursor* FindCursor(long long id);

    /// Takes the value for the readers of all defect types.
    void* GetCursorValue(long long id);
    bool SetCursorValue(long long id, const void* value, bool touch);
    void TouchCursor(long long id);

    /// Visits by ascending id until the answer is false. False also without cursors.
    bool Enumerate(Visitor visit, void* context);

private:
    std::map<long long, Cursor> cursors_;
};
