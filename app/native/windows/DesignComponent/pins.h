// The one release of the design component that these programs accept, to the last byte.
//
// No release has been reviewed yet: sizes and digests stay zero, which no file ever matches. The app holds the same
// values in `frame-designer/design-component.ts`; its tests compare the two.
#pragma once

#include <algorithm>
#include <cstdint>
#include <string>
#include <vector>

struct PinnedFile {
  std::string name;
  uint64_t bytes;
  std::string sha256;
};

struct ComponentPins {
  // The first seven digits stand in the version that the runtime reports.
  std::string runtimeCommit;
  std::string runtimeBuild;
  PinnedFile archive;
  PinnedFile model;
  // All that may stand in the folder "runtime", in this order.
  std::vector<PinnedFile> runtime;
};

inline const std::string kUnallocatedSha256(64, '0');
inline const std::string kUnallocatedCommit(40, '0');

inline const ComponentPins kComponent{
    kUnallocatedCommit,
    "11669",
    {"runtime.zip", 0, kUnallocatedSha256},
    {"qwen2.5-1.5b-instruct-q8_0.gguf", 0, kUnallocatedSha256},
    {
        {"ggml-base.dll", 0, kUnallocatedSha256},
        {"ggml-cpu-haswell.dll", 0, kUnallocatedSha256},
        {"ggml.dll", 0, kUnallocatedSha256},
        {"libomp.dll", 0, kUnallocatedSha256},
        {"llama-common.dll", 0, kUnallocatedSha256},
        {"llama-completion-impl.dll", 0, kUnallocatedSha256},
        {"llama-completion.exe", 0, kUnallocatedSha256},
        {"llama.dll", 0, kUnallocatedSha256},
    },
};

// Whether these names are those of the runtime, in any order, with nothing beside them.
inline bool areRuntimeFiles(std::vector<std::string> names, const ComponentPins& pins) {
  std::vector<std::string> expected;
  for (const PinnedFile& file : pins.runtime) expected.push_back(file.name);
  std::sort(expected.begin(), expected.end());
  std::sort(names.begin(), names.end());
  return names == expected;
}
