/*
 * Mutes std::cerr for single threads: the first ToolkitSilence puts a filter in front of its
 * buffer for the rest of the program, and a counter for each thread decides whether text passes.
 * Counting lets silences nest.
 */
#include "Metadata/Xmp/ToolkitSilence.h"

#include <iostream>
#include <streambuf>

inline namespace VykXmp
{

namespace
{

thread_local constinit int silences = 0;

/// Stands in front of the buffer of std::cerr, for the other threads may write at the same time.
class Filter : public std::streambuf
{
public:
    Filter() : target_(std::cerr.rdbuf(this)) {}
    ~Filter() override
    {
        // Leaves a buffer alone that somebody has installed later.
        if (std::cerr.rdbuf() == this) std::cerr.rdbuf(target_);
    }

private:
    bool IsOpen() const { return target_ && silences == 0; }
    int_type overflow(int_type character) override
    {
        const bool isText = !traits_type::eq_int_type(character, traits_type::eof());
        // Swallowed characters count as written; reporting eof would set the error state of
        // std::cerr for all threads.
        return IsOpen() && isText ? target_->sputc(traits_type::to_char_type(character))
                                  : traits_type::not_eof(character);
    }
    std::streamsize xsputn(const char* text, std::streamsize size) override
    {
        return IsOpen() ? target_->sputn(text, size) : size;
    }
    int sync() override { return IsOpen() ? target_->pubsync() : 0; }

    std::streambuf* const target_;
};

}  // namespace

ToolkitSilence::ToolkitSilence()
{
    static const Filter filter;
    ++silences;
}

ToolkitSilence::~ToolkitSilence() { --silences; }

}  // namespace VykXmp
