#include "../../Shared/tests/check.h"
#include "../archive.h"
#include "archives.h"

static std::vector<PinnedFile> wanted() {
  std::vector<PinnedFile> files = kComponent.runtime;
  for (PinnedFile& file : files) file.bytes = file.name.size() * 3;
  return files;
}

static std::string refusal(const std::string& archive, const std::vector<PinnedFile>& files = wanted()) {
  return refusalOf([&] { extractRuntime(archive, files, [](const PinnedFile&, const std::string&) {}); });
}

static std::string changed(std::string archive, const std::string& from, const std::string& to) {
  for (size_t at = archive.find(from); at != std::string::npos; at = archive.find(from, at + 1)) {
    archive.replace(at, from.size(), to);
  }
  return archive;
}

static void unpacksWhatIsPinned() {
  size_t files = 0;
  extractRuntime(kRuntimeArchive, wanted(), [&](const PinnedFile& file, const std::string& bytes) {
    CHECK(bytes == file.name + file.name + file.name);
    ++files;
  });
  CHECK(files == 8);
  std::string squares;
  for (int number = 0; number < 1000; ++number) squares += (number ? " " : "") + std::to_string(number * number);
  const Archive archive(kSquaresArchive);
  CHECK(archive.read(archive.entries()[0]) == squares);
}

static void refusesUnsafeNames() {
  for (const char* name : {"../E.txt", "..\\E.txt", "C:OE.txt", "GGML.DLL"}) {
    CHECK(refusal(changed(kRuntimeArchive, "NOTE.txt", name)) == "Unsafe archive path/alias/link");
  }
  CHECK(refusal(changed(kRuntimeArchive, "ggml.dll", "GGML.dll")) == "Required archive member missing");
}

static void refusesOtherSizes() {
  std::vector<PinnedFile> files = wanted();
  files[2].bytes += 1;
  CHECK(refusal(kRuntimeArchive, files) == "Extracted size differs");
  CHECK(refusal(kRuntimeArchive.substr(0, kRuntimeArchive.size() / 2)) == "Archive damaged");
}

// Damage is found or gives other bytes, which their digest tells; it never reads or writes outside.
static void survivesDamage() {
  for (const std::string& whole : {kSquaresArchive, kRuntimeArchive}) {
    for (size_t at = 0; at < whole.size(); ++at) {
      for (const char change : {'\x01', '\x40', '\xff'}) {
        std::string damaged = whole;
        damaged[at] = static_cast<char>(damaged[at] ^ change);
        refusalOf([&] {
          const Archive archive(damaged);
          for (const Archive::Entry& entry : archive.entries()) {
            if (entry.bytes < 100000) archive.read(entry);
          }
        });
      }
    }
  }
}

int main() {
  unpacksWhatIsPinned();
  refusesUnsafeNames();
  refusesOtherSizes();
  survivesDamage();
  return reportChecks();
}
