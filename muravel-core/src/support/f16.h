// Half precision: numbers of 16 bits, which models store and compute with.
#pragma once
#include <immintrin.h>

#include <cstdint>

namespace muravel {

inline float z_f16(std::uint16_t bity) { return _cvtsh_ss(bity); }

// The nearest number of half precision, halves to even; infinite beyond its range.
inline float do_f16(float x) { return _cvtsh_ss(_cvtss_sh(x, _MM_FROUND_TO_NEAREST_INT)); }

}  // namespace muravel
