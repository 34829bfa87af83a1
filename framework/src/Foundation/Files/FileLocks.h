#pragma once

#include <string>

// Updates of one file, in whatever threads and processes, take turns. Readers don't hold them up: a file that
// somebody reads is not changed in place but replaced, and the reader keeps the old one.

namespace Vyk
{

/// To be held from before a file is read until its new form is written. A thread must not take it twice.
class FileUpdateLock
{
public:
    /// Waits for its turn. It is not held where there is no such file, or no dependable locking.
    explicit FileUpdateLock(const std::string& path);
    explicit FileUpdateLock(const std::wstring& path);
    FileUpdateLock(const FileUpdateLock&) = delete;
    FileUpdateLock& operator=(const FileUpdateLock&) = delete;
    ~FileUpdateLock();

    /// For a file beside the given one that need not exist yet, or whose name is still to be chosen. Whoever
    /// needs the lock of a file too takes that one first.
    static FileUpdateLock ForFolderOf(const std::string& path);

    /// Whether it is held, and for this open file.
    bool Covers(int file) const;
    bool IsHeld() const { return file_ >= 0; }

private:
    explicit FileUpdateLock(int file) : file_(file) {}

    int file_;
};

/// Keeps the open file from being changed in place until it is closed. Waits for a change that is under way.
void LockForReading(int file);

/// Keeps readers out of a file that is open for writing.
class ReaderExclusion
{
public:
    /// Gives those who are reading only a moment to finish.
    explicit ReaderExclusion(int file);
    ReaderExclusion(const ReaderExclusion&) = delete;
    ReaderExclusion& operator=(const ReaderExclusion&) = delete;
    ~ReaderExclusion();

    bool IsHeld() const { return file_ >= 0; }

private:
    int file_ = -1;
};

}  // namespace Vyk
