/*
 * Keeps one decoder table for the whole process; without one set, createContextOptions returns
 * null and the other entries are null.
 */
#include "Platform/TicoDecoder.h"

namespace Vyk
{

namespace
{

constexpr TicoDecoder kNoDecoder{.createContextOptions = []() -> TicoDecoder::Object* { return nullptr; }};

const TicoDecoder* currentDecoder = &kNoDecoder;

}  // namespace

const TicoDecoder& GetTicoDecoder() { return *currentDecoder; }

bool HasTicoDecoder() { return currentDecoder != &kNoDecoder; }

// Keeps the pointer, so the table must outlive its use.
void SetTicoDecoder(const TicoDecoder* decoder) { currentDecoder = decoder ? decoder : &kNoDecoder; }

}  // namespace Vyk
