// The real computer.
#pragma once

#include "../DesignComponent/on_windows.h"

#include <atomic>
#include <string>
#include <utility>
#include <vector>

#include "access_grants.h"
#include "app_container.h"
#include "system.h"
#include "worker.h"

// Lines from the app. Nothing is read ahead, so that the second one finds whoever waits for it.
class StandardInput {
 public:
  // Up to a line feed, the end of the input, or the bound.
  std::string line(size_t most) const {
    std::string line;
    char letter = 0;
    DWORD length = 0;
    while (line.size() <= most && ReadFile(input_, &letter, 1, &length, nullptr) && length == 1 && letter != '\n') {
      line += letter;
    }
    if (!line.empty() && line.back() == '\r') line.pop_back();
    return line;
  }

 private:
  HANDLE input_ = GetStdHandle(STD_INPUT_HANDLE);
};

class WindowsSystem : public System {
 public:
  explicit WindowsSystem(const StandardInput& input) : input_(input) {}

  int64_t elapsedMs() override { return static_cast<int64_t>(GetTickCount64() - began_); }
  void pause(int64_t milliseconds) override { Sleep(static_cast<DWORD>(milliseconds)); }

  std::string newId() override { return newIdentity(); }

  void requireOrdinaryComputer() override {
    static_assert(sizeof(void*) == 8, "The component is made for 64-bit Windows.");
    demand(supportsAvx2(), "AVX2 required");
    demand(!isElevated(tokenOf(GetCurrentProcess()).get()), "Elevated");
  }

  int processors() override { return static_cast<int>(GetActiveProcessorCount(ALL_PROCESSOR_GROUPS)); }

  Folders folders() override {
    return {knownFolder(FOLDERID_Profile), knownFolder(FOLDERID_RoamingAppData), knownFolder(FOLDERID_LocalAppData),
            windowsFolder()};
  }

  std::string fullPath(const std::string& path) override { return fullPathOf(path); }

  void listenForStop() override {
    const OwnHandle thread(CreateThread(nullptr, 0, waitForStop, this, 0, nullptr));
    requireWindows(static_cast<bool>(thread), "Stop watcher");
  }
  bool stopRequested() override { return stop_; }

  bool exists(const std::string& path) override { return isThere(path); }
  void refuseLink(const std::string& path) override { refuseReparsePoint(path); }
  std::vector<std::string> namesIn(const std::string& folder) override { return filesIn(folder); }
  std::string read(const std::string& path, size_t most) override { return readWhole(path, most); }
  void create(const std::string& path, const std::string& text) override { writeNew(path, text); }
  void createFolder(const std::string& path) override { makeFolder(path); }
  void remove(const std::string& path) override { deleteFile(path); }
  void removeFolder(const std::string& path) override { deleteFolder(path); }
  void hold(const std::string& path) override { held_.push_back(openUnchanging(path)); }
  void seal(const std::string& path, const PinnedFile& pinned) override {
    hold(path);
    demand(isPinned(held_.back(), pinned), "File differs");
  }
  void releaseFiles() override {
    bool released = true;
    for (OwnHandle& file : held_) released = file.close() && released;
    requireWindows(released, "Close file");
  }

  void createProfile(const std::string& name) override { container_.create(name); }
  void deleteProfile() override { container_.remove(); }
  void grant(const std::string& path, Right right) override { grants_.grant(path, right, container_.sid()); }
  size_t grants() override { return grants_.size(); }
  bool takeBackGrant(size_t index) override { return grants_.takeBack(index); }

  void createJob() override { worker_.job.create(); }
  bool hasJob() override { return static_cast<bool>(worker_.job.handle()); }
  int activeProcesses() override { return worker_.job.active(); }
  void terminateJob() override { worker_.job.terminate(); }
  JobUse jobUse() override { return worker_.job.use(); }

  void prepareWorker() override { worker_.prepare(); }
  int64_t createWorker(const std::string& program, const std::string& command, const Environment& surroundings,
                       const std::string& folder) override {
    return worker_.create(program, command, surroundings, folder, container_.sid());
  }
  uint64_t verifyWorker(const std::string& program) override { return worker_.verify(program, container_.sid()); }
  void readOutput(size_t mostOutput, size_t mostErrors) override { worker_.readOutput(mostOutput, mostErrors, stop_); }
  void resumeWorker() override { worker_.resume(); }
  bool workerEnds(int64_t within) override { return worker_.ends(within); }
  int64_t exitCode() override { return worker_.exitCode(); }
  bool outputEnds(int64_t within) override { return worker_.outputEnds(within); }
  bool outputOverflowed() override { return worker_.overflowed(); }
  std::string output() override { return worker_.outputOf(0); }
  std::string errors() override { return worker_.outputOf(1); }
  bool closeHandles() override { return worker_.closeHandles(); }

 private:
  static DWORD WINAPI waitForStop(void* system) {
    auto& self = *static_cast<WindowsSystem*>(system);
    constexpr size_t kLongestStop = 16;
    self.input_.line(kLongestStop);
    self.stop_ = true;
    return 0;
  }

  const ULONGLONG began_ = GetTickCount64();
  const StandardInput& input_;
  std::atomic<bool> stop_{false};
  std::vector<OwnHandle> held_;
  AppContainer container_;
  AccessGrants grants_;
  Worker worker_;
};
