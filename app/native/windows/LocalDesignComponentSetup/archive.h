// The files in an archive.
#pragma once

#include <algorithm>
#include <cstdint>
#include <set>
#include <string>
#include <vector>

#include "../DesignComponent/pins.h"
#include "../Shared/text.h"
#include "inflate.h"

class Archive {
 public:
  struct Entry {
    std::string name;
    uint64_t bytes;
    bool link;
    uint32_t method;
    size_t packedBytes;
    size_t header;
  };

  // The whole file's bytes, which must live as long as this.
  explicit Archive(const std::string& bytes) : bytes_(bytes) {
    const size_t end = bytes.rfind("PK\5\6");
    demand(end != std::string::npos, "Archive damaged");
    size_t at = number(end + 16, 4);
    for (size_t count = number(end + 10, 2); count > 0; --count) {
      demand(number(at, 4) == 0x02014B50, "Archive damaged");
      constexpr uint64_t kTypes = 0170000;
      constexpr uint64_t kLink = 0120000;
      const size_t name = number(at + 28, 2);
      entries_.push_back({part(at + 46, name), number(at + 24, 4), (number(at + 38, 4) >> 16 & kTypes) == kLink,
                          static_cast<uint32_t>(number(at + 10, 2)), number(at + 20, 4), number(at + 42, 4)});
      at += 46 + name + number(at + 30, 2) + number(at + 32, 2);
    }
  }

  const std::vector<Entry>& entries() const { return entries_; }

  // Never more than the entry says that it holds.
  std::string read(const Entry& entry) const {
    demand(number(entry.header, 4) == 0x04034B50, "Archive damaged");
    const size_t start = entry.header + 30 + number(entry.header + 26, 2) + number(entry.header + 28, 2);
    const std::string packed = part(start, entry.packedBytes);
    demand(entry.method == 0 || entry.method == 8, "Archive damaged");
    const std::string whole = entry.method == 0 ? packed : Inflate::unpack(packed, entry.bytes);
    demand(whole.size() <= entry.bytes, "Extract overflow");
    demand(whole.size() == entry.bytes, "Extract truncated");
    return whole;
  }

 private:
  std::string part(size_t at, size_t length) const {
    demand(at <= bytes_.size() && length <= bytes_.size() - at, "Archive damaged");
    return bytes_.substr(at, length);
  }

  size_t number(size_t at, size_t length) const {
    const std::string digits = part(at, length);
    size_t value = 0;
    for (size_t digit = length; digit-- > 0;) value = value << 8 | static_cast<unsigned char>(digits[digit]);
    return value;
  }

  const std::string& bytes_;
  std::vector<Entry> entries_;
};

// The pinned files of an archive. One that holds an unsafe name gives nothing, even where nobody would take that entry.
template <typename Write>
void extractRuntime(const std::string& bytes, const std::vector<PinnedFile>& wanted, Write write) {
  const Archive archive(bytes);
  std::set<std::string> names;
  size_t taken = 0;
  for (const Archive::Entry& entry : archive.entries()) {
    const bool plain = !entry.name.empty() && entry.name.find_first_of("/\\:") == std::string::npos &&
                       entry.name != "." && entry.name != ".." && !entry.link;
    demand(plain && names.insert(lowered(entry.name)).second, "Unsafe archive path/alias/link");
    const auto pinned =
        std::find_if(wanted.begin(), wanted.end(), [&](const PinnedFile& file) { return file.name == entry.name; });
    if (pinned == wanted.end()) continue;
    demand(entry.bytes == pinned->bytes, "Extracted size differs");
    write(*pinned, archive.read(entry));
    ++taken;
  }
  demand(taken == wanted.size(), "Required archive member missing");
}
