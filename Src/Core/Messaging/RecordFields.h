#pragma once

#include <cstddef>

namespace Orvane {
namespace Detail {

struct AnyValue {
  template <class T> operator T() const;
};
template <class Record, class... Values>
constexpr size_t CountFields() {
  if constexpr (requires { Record{Values()..., AnyValue()}; }) return CountFields<Record, Values..., AnyValue>();
  else return sizeof...(Values);
}

}  // namespace Detail

// Visits each field of a plain record, which needn't list them.
template <class Record, class Visit>
void ForEachField(Record& record, Visit visit) {
  constexpr size_t count = Detail::CountFields<Record>();
  static_assert(count <= 18, "add a case below");
  const auto all = [&](auto&... fields) { (visit(fields), ...); };
  if constexpr (count == 1) { auto& [a] = record; all(a); }
  if constexpr (count == 2) { auto& [a, b] = record; all(a, b); }
  if constexpr (count == 3) { auto& [a, b, c] = record; all(a, b, c); }
  if constexpr (count == 4) { auto& [a, b, c, d] = record; all(a, b, c, d); }
  if constexpr (count == 5) { auto& [a, b, c, d, e] = record; all(a, b, c, d, e); }
  if constexpr (count == 6) { auto& [a, b, c, d, e, f] = record; all(a, b, c, d, e, f); }
  if constexpr (count == 7) { auto& [a, b, c, d, e, f, g] = record; all(a, b, c, d, e, f, g); }
  if constexpr (count == 8) { auto& [a, b, c, d, e, f, g, h] = record; all(a, b, c, d, e, f, g, h); }
  if constexpr (count == 9) { auto& [a, b, c, d, e, f, g, h, i] = record; all(a, b, c, d, e, f, g, h, i); }
  if constexpr (count == 10) { auto& [a, b, c, d, e, f, g, h, i, j] = record; all(a, b, c, d, e, f, g, h, i, j); }
  if constexpr (count == 11) {
    auto& [a, b, c, d, e, f, g, h, i, j, k] = record;
    all(a, b, c, d, e, f, g, h, i, j, k);
  }
  if constexpr (count == 12) {
    auto& [a, b, c, d, e, f, g, h, i, j, k, l] = record;
    all(a, b, c, d, e, f, g, h, i, j, k, l);
  }
  if constexpr (count == 13) {
    auto& [a, b, c, d, e, f, g, h, i, j, k, l, m] = record;
    all(a, b, c, d, e, f, g, h, i, j, k, l, m);
  }
  if constexpr (count == 14) {
    auto& [a, b, c, d, e, f, g, h, i, j, k, l, m, n] = record;
    all(a, b, c, d, e, f, g, h, i, j, k, l, m, n);
  }
  if constexpr (count == 15) {
    auto& [a, b, c, d, e, f, g, h, i, j, k, l, m, n, o] = record;
    all(a, b, c, d, e, f, g, h, i, j, k, l, m, n, o);
  }
  if constexpr (count == 16) {
    auto& [a, b, c, d, e, f, g, h, i, j, k, l, m, n, o, p] = record;
    all(a, b, c, d, e, f, g, h, i, j, k, l, m, n, o, p);
  }
  if constexpr (count == 17) {
    auto& [a, b, c, d, e, f, g, h, i, j, k, l, m, n, o, p, q] = record;
    all(a, b, c, d, e, f, g, h, i, j, k, l, m, n, o, p, q);
  }
  if constexpr (count == 18) {
    auto& [a, b, c, d, e, f, g, h, i, j, k, l, m, n, o, p, q, r] = record;
    all(a, b, c, d, e, f, g, h, i, j, k, l, m, n, o, p, q, r);
  }
}

}  // namespace Orvane
