// The real computer.
#pragma once

#include "../DesignComponent/on_windows.h"

#include <atomic>
#include <functional>
#include <string>

#include "host_process.h"
#include "installed_app.h"
#include "machine.h"
#include "origin.h"
#include "transfer.h"

inline std::string sha256OfText(const std::string& text) {
  Digest digest;
  digest.add(text.data(), text.size());
  return digest.finish();
}

class WindowsMachine : public Machine {
 public:
  std::atomic<bool> stop{false};
  std::function<void(const std::string&)> tell = [](const std::string&) {};

  WindowsMachine(const Release& release, const std::string& host)
      : release_(release), host_(host), data_(inFolder(knownFolder(FOLDERID_RoamingAppData), "QIV Tavrin Bridge")) {
    const std::string profile = knownFolder(FOLDERID_Profile) + "\\";
    const bool own = lowered(data_).compare(0, profile.size(), lowered(profile)) == 0;
    demand(own && GetDriveTypeW(wide(data_.substr(0, 3)).c_str()) == DRIVE_FIXED, "Local creator profile required");
  }

  std::string newId() override { return newIdentity(); }
  std::string dataFolder() override { return data_; }
  uint64_t freeSpace() override { return freeSpaceIn(data_); }
  void requireClosedApp() override { refuseWhileAppRuns(); }
  bool stopRequested() override { return stop; }
  void report(const std::string& sentence) override { tell(sentence); }
  std::string sha256(const std::string& text) override { return sha256OfText(text); }

  void requireSafe(const std::string& path) override { requireSafePath(path); }
  bool exists(const std::string& path) override { return isThere(path); }
  bool isFolder(const std::string& path) override {
    const DWORD traits = GetFileAttributesW(wide(path).c_str());
    requireWindows(traits != INVALID_FILE_ATTRIBUTES, "File status");
    return traits & FILE_ATTRIBUTE_DIRECTORY;
  }
  std::vector<std::string> namesIn(const std::string& folder) override { return filesIn(folder); }
  std::string read(const std::string& path, size_t most) override { return readWhole(path, most); }
  void create(const std::string& path, const std::string& text) override { writeNew(path, text); }
  void createFolder(const std::string& path) override { makeFolder(path); }
  void replace(const std::string& path, const std::string& text) override {
    const std::string next = path + ".next";
    // Left by a setup that was cut off. The lock tells that no other one is at work.
    if (isThere(next)) deleteFile(next);
    writeNew(next, text);
    move(next, path, MOVEFILE_REPLACE_EXISTING);
  }
  void rename(const std::string& from, const std::string& to) override { move(from, to, 0); }
  void remove(const std::string& path) override {
    if (isThere(path)) deleteFile(path);
  }
  void removeFolder(const std::string& path) override { deleteFolder(path); }
  bool isPinned(const std::string& path, const PinnedFile& pinned) override {
    return ::isPinned(openUnchanging(path), pinned);
  }

  void download(const std::string& address, const std::string& path, uint64_t bytes) override {
    WindowsWeb web(stop);
    FileTarget target(path);
    ::download(web, address, target, bytes);
  }
  void markOrigin(const std::string& path, const std::string& address) override { markFromInternet(path, address); }

  HostRun runHost(const std::string& request, const std::string& component) override {
    demand(digestOf(openUnchanging(host_)) == release_.hostSha256, "Host changed before health check");
    requirePublisher(host_, release_.publisherName, release_.hostPublisherThumbprint);
    HostProcess host(host_, component);
    host.write(request + "\n");
    return host.finish(stop);
  }

 private:
  static void move(const std::string& from, const std::string& to, DWORD how) {
    requireWindows(MoveFileExW(wide(from).c_str(), wide(to).c_str(), how | MOVEFILE_WRITE_THROUGH), "Rename");
  }

  const Release& release_;
  const std::string host_;
  const std::string data_;
};
