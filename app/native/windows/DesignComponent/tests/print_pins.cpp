// Prints what is pinned, so that the app's tests can compare it with theirs.
#include <iostream>

#include "../../Shared/json.h"
#include "../pins.h"

static json::Value described(const char* name, const PinnedFile& file) {
  return json::Members{{name, file.name}, {"bytes", static_cast<int64_t>(file.bytes)}, {"sha256", file.sha256}};
}

int main() {
  json::List files;
  for (const PinnedFile& file : kComponent.runtime) files.push_back(described("path", file));
  std::cout << json::write(json::Members{
      {"runtimeCommit", kComponent.runtimeCommit},
      {"archiveSha256", kComponent.archive.sha256},
      {"model", described("name", kComponent.model)},
      {"files", files},
  });
}
