// A computer whose disk, network and host program are played.
#pragma once

#include <cstdio>
#include <functional>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "../transaction.h"
#include "archives.h"

inline const std::string kData = "C:\\Users\\Ann\\AppData\\Roaming\\QIV Tavrin Bridge";
inline const std::string kActive = kData + "\\local-design-component";

// As long as the real one, and different for different texts.
inline std::string fakeDigest(const std::string& text) {
  std::string digest;
  for (uint64_t part = 1; part <= 4; ++part) {
    uint64_t sum = 14695981039346656037u * part;
    for (const unsigned char letter : text) sum = (sum ^ letter) * 1099511628211u;
    char digits[17];
    std::snprintf(digits, sizeof digits, "%016llx", static_cast<unsigned long long>(sum));
    digest += digits;
  }
  return digest;
}

inline ComponentPins fakePins() {
  const auto pinned = [](const std::string& name, const std::string& bytes) {
    return PinnedFile{name, bytes.size(), fakeDigest(bytes)};
  };
  ComponentPins pins = kComponent;
  pins.runtimeCommit = "abcdef0" + std::string(33, '1');
  pins.archive = pinned(pins.archive.name, kRuntimeArchive);
  pins.model = pinned(pins.model.name, "weights");
  for (PinnedFile& file : pins.runtime) file = pinned(file.name, file.name + file.name + file.name);
  return pins;
}

class FakeMachine : public Machine {
 public:
  FakeMachine() { folders.insert(kData); }

  std::map<std::string, std::string> files;
  std::set<std::string> folders;
  std::set<std::string> marked;
  std::vector<std::string> reports;
  bool appRuns = false;
  bool stop = false;
  uint64_t space = uint64_t{1} << 40;
  // What the host program says. It has released the lease by then.
  json::Members receipt;
  bool hostExits = true;
  // Called before each step that changes something, with its words.
  std::function<void(const std::string&)> before = [](const std::string&) {};

  std::string newId() override { return std::string(31, 'a') + static_cast<char>('0' + ids_++); }
  std::string dataFolder() override { return kData; }
  uint64_t freeSpace() override { return space; }
  void requireClosedApp() override { demand(!appRuns, "Close Tavrin normally before installing."); }
  bool stopRequested() override { return stop; }
  void report(const std::string& sentence) override { reports.push_back(sentence); }
  std::string sha256(const std::string& text) override { return fakeDigest(text); }

  void requireSafe(const std::string&) override {}
  bool exists(const std::string& path) override { return files.count(path) + folders.count(path) > 0; }
  bool isFolder(const std::string& path) override { return folders.count(path) > 0; }
  std::vector<std::string> namesIn(const std::string& folder) override {
    demand(isFolder(folder), "No folder");
    std::vector<std::string> names;
    const auto take = [&](const std::string& path) {
      const size_t cut = path.rfind('\\');
      if (path.substr(0, cut) == folder) names.push_back(path.substr(cut + 1));
    };
    for (const auto& [path, bytes] : files) take(path);
    for (const std::string& path : folders) take(path);
    return names;
  }
  std::string read(const std::string& path, size_t most) override {
    demand(files.count(path) > 0 && files[path].size() <= most, "File bound");
    return files[path];
  }
  void create(const std::string& path, const std::string& text) override {
    before("create " + path);
    demand(!exists(path), "Exists");
    files[path] = text;
  }
  void createFolder(const std::string& path) override {
    before("folder " + path);
    demand(!exists(path), "Exists");
    folders.insert(path);
  }
  void replace(const std::string& path, const std::string& text) override {
    before("replace " + path + " " + text);
    files[path] = text;
  }
  void rename(const std::string& from, const std::string& to) override {
    before("rename " + from);
    demand(exists(from) && !exists(to), "Rename");
    const auto moved = [&](const std::string& path) {
      return path == from || path.rfind(from + "\\", 0) == 0 ? to + path.substr(from.size()) : path;
    };
    std::map<std::string, std::string> filesThen;
    for (const auto& [path, bytes] : files) filesThen[moved(path)] = bytes;
    std::set<std::string> foldersThen;
    for (const std::string& path : folders) foldersThen.insert(moved(path));
    files = filesThen;
    folders = foldersThen;
  }
  void remove(const std::string& path) override {
    // A removal leaves no journal behind, where there was none.
    files.erase(path);
  }
  void removeFolder(const std::string& path) override {
    demand(namesIn(path).empty(), "Folder not empty");
    folders.erase(path);
  }
  bool isPinned(const std::string& path, const PinnedFile& pinned) override {
    return files.count(path) > 0 && files[path].size() == pinned.bytes && fakeDigest(files[path]) == pinned.sha256;
  }

  void download(const std::string& address, const std::string& path, uint64_t) override {
    before("download " + address);
    files[path] = address == kModelAddress ? "weights" : kRuntimeArchive;
  }
  void markOrigin(const std::string& path, const std::string&) override {
    before("mark " + path);
    marked.insert(path);
  }
  HostRun runHost(const std::string& request, const std::string& component) override {
    const json::Value asked = json::read(request);
    if (!hostExits) return {};
    files.erase(component + "\\request.lease.json");
    json::Members said = receipt;
    said.emplace_back("nonce", asked["nonce"].text());
    int64_t status = 0;
    for (const auto& [name, value] : said) {
      if (name == "exitCode") status = static_cast<int64_t>(numberOf(value));
    }
    return {true, status, json::write(said), "", false, true};
  }

 private:
  int ids_ = 0;
};

inline json::Members healthy() {
  return {{"version", 1},         {"cleanupConfirmed", true}, {"jobProcesses", 0},   {"leaseReleased", true},
          {"resumed", true},      {"outputOverflow", false},  {"exitCode", 0},       {"launchAttempted", true},
          {"workerPid", 7},       {"appContainer", true},     {"capabilities", 0},   {"workerCreationTime", "133000"},
          {"stderrBase64", base64("version: 11669 (abcdef0)")}, {"output", ""}};
}

inline void change(json::Members& members, const std::string& name, const json::Value& value) {
  for (auto& member : members) {
    if (member.first == name) member.second = value;
  }
}
