/*
 * Computes the hash and the table size for the key index, with secrets drawn once per process, so
 * places differ from run to run.
 */
#include "Libraries/Yaml/KeyIndex.h"

#include <bit>
#include <cstring>
#include <random>

namespace Orvane {
namespace {

struct TKeySecrets {
  // The factor is made odd and thus can't be 0, which would turn every hash into 0.
  uint64_t Start = Draw(), Factor = Draw() | 1;

  static uint64_t Draw() {
    std::random_device device;
    return uint64_t(device()) << 32 | device();
  }
};

uint64_t FoldedProduct(uint64_t a, uint64_t b) {
  unsigned __int128 product = static_cast<unsigned __int128>(a) * b;
  return uint64_t(product) ^ uint64_t(product >> 64);
}

}  // namespace

size_t TYAMLKeyIndex::Hash(TextView key) {
  static const TKeySecrets secrets;
  // The length tells apart keys that differ only in zeros at the end, since a last group of under
  // 4 units is filled up with zeros.
  uint64_t hash = secrets.Start ^ key.size();
  for (; !key.empty(); key.remove_prefix(std::min<size_t>(key.size(), 4))) {
    uint64_t units = 0;
    std::memcpy(&units, key.data(), std::min<size_t>(key.size(), 4) * sizeof(char16_t));
    hash = FoldedProduct(hash ^ units, secrets.Factor);
  }
  return FoldedProduct(hash, secrets.Factor);
}

// 3 keys give 12, rounded up to 16 slots.
size_t TYAMLKeyIndex::RoomFor(size_t count) { return std::bit_ceil(count * 4); }

}  // namespace Orvane
