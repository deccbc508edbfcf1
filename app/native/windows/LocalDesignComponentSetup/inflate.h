// Unpacks what is compressed by "deflate", as in archives.
#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <string>
#include <utility>
#include <vector>

#include "../Shared/failure.h"

class Inflate {
 public:
  // Refuses more than `most` bytes, whatever the compressed ones say.
  static std::string unpack(const std::string& packed, size_t most) {
    Inflate inflate(packed, most);
    while (!inflate.block()) {
    }
    return std::move(inflate.out_);
  }

 private:
  static constexpr int kLongestCode = 15;

  // Codes of the same length follow each other, so their counts and symbols tell everything.
  struct Codes {
    std::array<int, kLongestCode + 1> counts{};
    std::vector<int> symbols;

    explicit Codes(const std::vector<int>& lengths) {
      for (const int length : lengths) ++counts[length];
      counts[0] = 0;
      int free = 1;
      for (int length = 1; length <= kLongestCode; ++length) {
        free = free * 2 - counts[length];
        if (free < 0) refuse();
      }
      std::array<int, kLongestCode + 2> place{};
      for (int length = 1; length <= kLongestCode; ++length) place[length + 1] = place[length] + counts[length];
      symbols.resize(place[kLongestCode + 1]);
      for (size_t symbol = 0; symbol < lengths.size(); ++symbol) {
        if (lengths[symbol] > 0) symbols[place[lengths[symbol]]++] = static_cast<int>(symbol);
      }
    }
  };

  Inflate(const std::string& packed, size_t most) : packed_(packed), most_(most) { out_.reserve(most); }

  [[noreturn]] static void refuse() { throw Failure("Archive damaged"); }

  uint32_t bits(int count) {
    while (held_ < count) {
      if (at_ == packed_.size()) refuse();
      buffer_ |= static_cast<uint32_t>(static_cast<unsigned char>(packed_[at_++])) << held_;
      held_ += 8;
    }
    const uint32_t value = buffer_ & ((1u << count) - 1);
    buffer_ >>= count;
    held_ -= count;
    return value;
  }

  int symbol(const Codes& codes) {
    int code = 0;
    int first = 0;
    int index = 0;
    for (int length = 1; length <= kLongestCode; ++length) {
      code |= static_cast<int>(bits(1));
      const int count = codes.counts[length];
      if (code - first < count) return codes.symbols[index + code - first];
      index += count;
      first = (first + count) * 2;
      code *= 2;
    }
    refuse();
  }

  void put(char byte) {
    if (out_.size() == most_) throw Failure("Extract overflow");
    out_ += byte;
  }

  // Answers whether it was the last.
  bool block() {
    const bool last = bits(1) != 0;
    switch (bits(2)) {
      case 0:
        copy();
        break;
      case 1:
        expand(fixedLengths(), std::vector<int>(30, 5));
        break;
      case 2:
        expandByOwnCodes();
        break;
      default:
        refuse();
    }
    return last;
  }

  void copy() {
    buffer_ = 0;
    held_ = 0;
    const uint32_t length = bits(16);
    if (bits(16) != (~length & 0xFFFF)) refuse();
    for (uint32_t byte = 0; byte < length; ++byte) put(static_cast<char>(bits(8)));
  }

  static std::vector<int> fixedLengths() {
    std::vector<int> lengths(288, 8);
    std::fill(lengths.begin() + 144, lengths.begin() + 256, 9);
    std::fill(lengths.begin() + 256, lengths.begin() + 280, 7);
    return lengths;
  }

  void expandByOwnCodes() {
    static constexpr int kOrder[] = {16, 17, 18, 0, 8, 7, 9, 6, 10, 5, 11, 4, 12, 3, 13, 2, 14, 1, 15};
    const size_t literals = bits(5) + 257;
    const size_t distances = bits(5) + 1;
    const size_t given = bits(4) + 4;
    std::vector<int> codeLengths(19);
    for (size_t index = 0; index < given; ++index) codeLengths[kOrder[index]] = static_cast<int>(bits(3));
    const Codes codes(codeLengths);
    std::vector<int> lengths;
    while (lengths.size() < literals + distances) {
      const int next = symbol(codes);
      if (next < 16) {
        lengths.push_back(next);
        continue;
      }
      if (next == 16 && lengths.empty()) refuse();
      const int repeated = next == 16 ? lengths.back() : 0;
      const size_t times = next == 16 ? 3 + bits(2) : next == 17 ? 3 + bits(3) : 11 + bits(7);
      lengths.insert(lengths.end(), times, repeated);
    }
    if (lengths.size() > literals + distances) refuse();
    expand({lengths.begin(), lengths.begin() + literals}, {lengths.begin() + literals, lengths.end()});
  }

  void expand(const std::vector<int>& literalLengths, const std::vector<int>& distanceLengths) {
    static constexpr int kLengths[] = {3,  4,  5,  6,  7,  8,  9,  10, 11,  13,  15,  17,  19,  23, 27,
                                       31, 35, 43, 51, 59, 67, 83, 99, 115, 131, 163, 195, 227, 258};
    static constexpr int kDistances[] = {1,   2,   3,   4,   5,   7,    9,    13,   17,   25,   33,   49,   65,    97,    129,
                                         193, 257, 385, 513, 769, 1025, 1537, 2049, 3073, 4097, 6145, 8193, 12289, 16385, 24577};
    const Codes literals(literalLengths);
    const Codes distances(distanceLengths);
    for (int next = symbol(literals); next != 256; next = symbol(literals)) {
      if (next < 256) {
        put(static_cast<char>(next));
        continue;
      }
      const int size = next - 257;
      if (size >= 29) refuse();
      int length = kLengths[size] + static_cast<int>(size < 8 || size == 28 ? 0 : bits((size - 4) / 4));
      const int step = symbol(distances);
      if (step >= 30) refuse();
      const size_t back = kDistances[step] + (step < 4 ? 0 : bits((step - 2) / 2));
      if (back > out_.size()) refuse();
      for (; length > 0; --length) put(out_[out_.size() - back]);
    }
  }

  const std::string& packed_;
  size_t most_;
  size_t at_ = 0;
  uint32_t buffer_ = 0;
  int held_ = 0;
  std::string out_;
};
