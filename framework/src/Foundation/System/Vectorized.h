#pragma once

/// Compiles a function twice, for processors with and without wide vector registers, and picks one at load.
/// For loops over many samples; what they call must be inline. The thread sanitizer cannot run the choice.
#if defined(__x86_64__) && !defined(__SANITIZE_THREAD__)
#define VYK_VECTORIZED [[gnu::target_clones("avx2", "default")]]
#else
#define VYK_VECTORIZED
#endif
