// A Windows that keeps its files in memory and runs nothing.
#pragma once

#include <algorithm>
#include <functional>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "../run.h"

inline const std::string kProfile = "C:\\Users\\Ann";
inline const std::string kRoot = kProfile + "\\AppData\\Roaming\\QIV Tavrin Bridge\\local-design-component";

class FakeSystem : public System {
 public:
  FakeSystem() {
    for (const PinnedFile& file : kComponent.runtime) files[kRoot + "\\runtime\\" + file.name] = "";
    files[kRoot + "\\" + kComponent.model.name] = "";
  }

  std::map<std::string, std::string> files;
  std::set<std::string> links;
  // What has been done, in order.
  std::vector<std::string> log;
  // A step that refuses, by the beginning of its line in the log.
  std::string broken;
  bool stop = false;
  bool overflow = false;
  int64_t now = 0;
  // When the worker ends by itself, and how many of its processes are still counted then.
  int64_t workerTime = 100;
  int leftInJob = 0;
  int64_t worker = 0;
  bool profile = false;
  std::string command;
  std::function<void()> whileRunning = [] {};

  int64_t elapsedMs() override { return now; }
  void pause(int64_t milliseconds) override { now += milliseconds; }
  std::string newId() override { return std::string(32, static_cast<char>('0' + ids_++)); }
  void requireOrdinaryComputer() override { step("ordinary"); }
  int processors() override { return 12; }
  Folders folders() override {
    return {kProfile, kProfile + "\\AppData\\Roaming", kProfile + "\\AppData\\Local", "C:\\Windows"};
  }
  std::string fullPath(const std::string& path) override { return path; }
  void listenForStop() override { step("listen"); }
  bool stopRequested() override { return stop; }

  bool exists(const std::string& path) override { return files.count(path) > 0; }
  void refuseLink(const std::string& path) override { demand(links.count(path) == 0, "Link"); }
  std::vector<std::string> namesIn(const std::string& folder) override {
    std::vector<std::string> names;
    for (const auto& [path, text] : files) {
      if (path.rfind(folder + "\\", 0) == 0) names.push_back(path.substr(folder.size() + 1));
    }
    return names;
  }
  std::string read(const std::string& path, size_t) override { return files.at(path); }
  void create(const std::string& path, const std::string& text) override {
    step("create " + nameOf(path));
    demand(!exists(path), "Exists");
    files[path] = text;
  }
  void createFolder(const std::string& path) override { step("folder " + nameOf(path)); }
  void remove(const std::string& path) override {
    step("remove " + nameOf(path));
    files.erase(path);
  }
  void removeFolder(const std::string& path) override { step("remove folder " + nameOf(path)); }
  void hold(const std::string&) override {}
  void seal(const std::string& path, const PinnedFile&) override { step("seal " + nameOf(path)); }
  void releaseFiles() override { step("release"); }

  void createProfile(const std::string& name) override {
    step("profile " + name);
    profile = true;
  }
  void deleteProfile() override {
    step("delete profile");
    profile = false;
  }
  void grant(const std::string& path, Right right) override {
    granted_.push_back(path);
    step((right == Right::kTraverse ? "traverse " : right == Right::kRead ? "read " : "run ") + nameOf(path));
  }
  size_t grants() override { return granted_.size(); }
  bool takeBackGrant(size_t index) override {
    step("take back " + nameOf(granted_[index]));
    return index == 0;
  }

  void createJob() override { job_ = true; }
  bool hasJob() override { return job_; }
  int activeProcesses() override { return workerRuns() ? 1 : leftInJob; }
  void terminateJob() override {
    step("terminate");
    workerTime = now;
    code_ = 1;
  }
  JobUse jobUse() override { return {4096, 12.5}; }
  void prepareWorker() override {}
  int64_t createWorker(const std::string&, const std::string& line, const Environment&, const std::string&) override {
    step("worker");
    command = line;
    worker = 42;
    return worker;
  }
  uint64_t verifyWorker(const std::string&) override {
    step("verify");
    return 133000000000000000;
  }
  void readOutput(size_t, size_t) override {}
  void resumeWorker() override {
    step("resume");
    resumed_ = true;
    workerTime += now;
  }
  bool workerEnds(int64_t within) override {
    whileRunning();
    now += workerRuns() ? within : 0;
    return !workerRuns();
  }
  int64_t exitCode() override { return code_; }
  bool outputEnds(int64_t) override { return true; }
  bool outputOverflowed() override { return overflow; }
  std::string output() override { return resumed_ ? "{}" : ""; }
  std::string errors() override { return ""; }
  bool closeHandles() override { return true; }

  size_t count(const std::string& beginning) const {
    return std::count_if(log.begin(), log.end(), [&](const auto& line) { return line.rfind(beginning, 0) == 0; });
  }

 private:
  static std::string nameOf(const std::string& path) { return path.substr(path.rfind('\\') + 1); }
  // One that was created and not yet let run, runs until it is ended.
  bool workerRuns() const { return worker > 0 && (now < workerTime || (!resumed_ && code_ == 0)); }
  void step(const std::string& line) {
    log.push_back(line);
    if (!broken.empty() && line.rfind(broken, 0) == 0) throw Failure("Broken", "Windows", 5);
  }

  std::vector<std::string> granted_;
  bool job_ = false;
  bool resumed_ = false;
  int64_t code_ = 0;
  int ids_ = 0;
};
