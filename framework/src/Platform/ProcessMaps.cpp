/*
 * Parses /proc/self/maps with plain reads and fixed buffers inside the object, without the heap or
 * stdio. Next has ReadLine put one line together from blocks of the file, then cuts it into fields
 * from left to right.
 */
#include "Platform/ProcessMaps.h"

#include <algorithm>
#include <charconv>
#include <cstring>

#include <fcntl.h>
#include <unistd.h>

namespace Vyk
{

namespace
{

/// Reads a number and the separator behind it.
std::uint64_t ReadNumber(const char*& text, const char* end, int base)
{
    // Stays 0 when there are no digits. From "7f00-8000" in base 16 it becomes 0x7f00, and text
    // then points to "8000".
    std::uint64_t number = 0;
    text = std::from_chars(text, end, number, base).ptr;
    if (text != end) ++text;
    return number;
}

}  // namespace

// A failed open leaves -1, with which the first Next returns false.
ProcessMaps::ProcessMaps() : file_(open("/proc/self/maps", O_RDONLY | O_CLOEXEC)) {}

ProcessMaps::~ProcessMaps()
{
    if (file_ >= 0) close(file_);
}

bool ProcessMaps::ReadLine()
{
    // The length lives across refills, since a block may end in the middle of a line.
    std::size_t length = 0;
    while (true)
    {
        if (position_ == size_)
        {
            const ssize_t count = file_ < 0 ? 0 : read(file_, buffer_, sizeof(buffer_));
            if (count <= 0) return false;
            position_ = 0;
            size_ = static_cast<std::size_t>(count);
        }
        const char c = buffer_[position_++];
        if (c == '\n') break;
        // Keeps room for the terminator. The rest of a longer line is read but dropped, so the
        // next call starts at a new line.
        if (length + 1 < sizeof(line_)) line_[length++] = c;
    }
    line_[length] = '\0';
    return true;
}

bool ProcessMaps::Next(ProcessMapping& mapping)
{
    // start-end permissions offset device inode path
    if (!ReadLine()) return false;
    const char* text = line_;
    const char* const end = line_ + std::strlen(line_);
    const auto skipWord = [&] { text = std::find(text, end, ' '), text += text != end; };

    mapping.start = ReadNumber(text, end, 16);
    mapping.end = ReadNumber(text, end, 16);
    mapping.readable = *text == 'r';
    skipWord();
    mapping.fileOffset = ReadNumber(text, end, 16);
    // ReadNumber has already passed the space behind the offset, so this skips the device.
    skipWord();
    mapping.file = ReadNumber(text, end, 10);
    // Points into line_. Without a slash, as in "[stack]", it is the terminator and so an empty
    // text.
    mapping.path = std::find(text, end, '/');
    return true;
}

}  // namespace Vyk
