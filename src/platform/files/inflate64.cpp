#include "platform/files/inflate64.h"

namespace {

constexpr int kLongestCode = 15;

[[noreturn]] void Damaged() { throw Error("Zabalená data jsou poškozená."); }

class Bits {
 public:
  explicit Bits(QByteArrayView bytes) : bytes_(bytes) {}
  unsigned Take(int count) {
    while (held_ < count) {
      if (at_ == bytes_.size()) Damaged();
      bits_ |= quint64(uchar(bytes_[at_++])) << held_;
      held_ += 8;
    }
    const auto value = static_cast<unsigned>(bits_ & ((quint64(1) << count) - 1));
    bits_ >>= count;
    held_ -= count;
    return value;
  }
  void SkipToByte() { Take(held_ % 8); }

 private:
  QByteArrayView bytes_;
  qsizetype at_ = 0;
  quint64 bits_ = 0;
  int held_ = 0;
};

// Canonical codes: how many there are of each length, and the symbols in the order of their codes.
class Codes {
 public:
  explicit Codes(const std::vector<int>& lengths) : symbols_(lengths.size()) {
    for (const int length : lengths) ++counts_[size_t(length)];
    counts_[0] = 0;
    std::array<int, kLongestCode + 2> starts{};
    int left = 1;
    for (size_t length = 1; length <= kLongestCode; ++length) {
      left = 2 * left - counts_[length];
      if (left < 0) Damaged();
      starts[length + 1] = starts[length] + counts_[length];
    }
    for (size_t symbol = 0; symbol < lengths.size(); ++symbol) {
      if (lengths[symbol]) symbols_[size_t(starts[size_t(lengths[symbol])]++)] = static_cast<int>(symbol);
    }
  }

  int Next(Bits& bits) const {
    int code = 0, first = 0, index = 0;
    for (size_t length = 1; length <= kLongestCode; ++length) {
      code |= static_cast<int>(bits.Take(1));
      const int count = counts_[length];
      if (code - count < first) return symbols_[size_t(index + code - first)];
      index += count;
      first = 2 * (first + count);
      code *= 2;
    }
    Damaged();
  }

 private:
  std::array<int, kLongestCode + 1> counts_{};
  std::vector<int> symbols_;
};

std::pair<Codes, Codes> FixedCodes() {
  std::vector<int> lengths(288, 8);
  std::fill(lengths.begin() + 144, lengths.begin() + 256, 9);
  std::fill(lengths.begin() + 256, lengths.begin() + 280, 7);
  return { Codes(lengths), Codes(std::vector<int>(32, 5)) };
}

std::pair<Codes, Codes> ReadCodes(Bits& bits) {
  static constexpr size_t order[] = { 16, 17, 18, 0, 8, 7, 9, 6, 10, 5, 11, 4, 12, 3, 13, 2, 14, 1, 15 };
  const size_t literals = bits.Take(5) + 257, distances = bits.Take(5) + 1, described = bits.Take(4) + 4;
  std::vector<int> lengths(19);
  for (size_t i = 0; i < described; ++i) lengths[order[i]] = static_cast<int>(bits.Take(3));
  const Codes ofLengths(lengths);
  lengths.clear();
  while (lengths.size() < literals + distances) {
    const int symbol = ofLengths.Next(bits);
    if (symbol < 16) {
      lengths.push_back(symbol);
    } else if (symbol == 16) {
      if (lengths.empty()) Damaged();
      lengths.insert(lengths.end(), bits.Take(2) + 3, int(lengths.back()));
    } else {
      lengths.insert(lengths.end(), symbol == 17 ? bits.Take(3) + 3 : bits.Take(7) + 11, 0);
    }
  }
  if (lengths.size() > literals + distances) Damaged();
  const auto border = lengths.begin() + static_cast<std::ptrdiff_t>(literals);
  return { Codes({ lengths.begin(), border }), Codes({ border, lengths.end() }) };
}

}  // namespace

QByteArray Inflate64(QByteArrayView packed, qsizetype size) {
  static constexpr int lengthBase[] = { 3,  4,  5,  6,  7,  8,  9,  10, 11,  13,  15,  17,  19,  23, 27,
                                        31, 35, 43, 51, 59, 67, 83, 99, 115, 131, 163, 195, 227, 3 };
  static constexpr int lengthBits[] = { 0, 0, 0, 0, 0, 0, 0, 0, 1, 1, 1, 1, 2, 2, 2,
                                        2, 3, 3, 3, 3, 4, 4, 4, 4, 5, 5, 5, 5, 16 };
  Bits bits(packed);
  QByteArray result;
  result.reserve(std::min<qsizetype>(size, 64 << 20));
  bool last = false;
  while (!last) {
    last = bits.Take(1);
    const unsigned kind = bits.Take(2);
    if (kind == 3) Damaged();
    if (kind == 0) {
      bits.SkipToByte();
      unsigned length = bits.Take(16);
      if ((length ^ 0xFFFF) != bits.Take(16) || result.size() + length > size) Damaged();
      while (length--) result += static_cast<char>(bits.Take(8));
      continue;
    }
    const auto [literals, distances] = kind == 1 ? FixedCodes() : ReadCodes(bits);
    for (int symbol; (symbol = literals.Next(bits)) != 256;) {
      if (symbol < 256) {
        if (result.size() == size) Damaged();
        result += static_cast<char>(symbol);
        continue;
      }
      if (symbol > 285) Damaged();
      const qsizetype length = lengthBase[symbol - 257] + static_cast<int>(bits.Take(lengthBits[symbol - 257]));
      const int code = distances.Next(bits), extra = std::max(code / 2 - 1, 0);
      const qsizetype distance = (code < 4 ? code : (2 + code % 2) << extra) + static_cast<int>(bits.Take(extra)) + 1;
      if (distance > result.size() || result.size() + length > size) Damaged();
      for (qsizetype i = 0; i < length; ++i) result += result[result.size() - distance];
    }
  }
  if (result.size() != size) Damaged();
  return result;
}
