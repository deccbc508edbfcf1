// One run of the design component, from its request to its receipt.
#pragma once

#include <algorithm>
#include <string>
#include <vector>

#include "../DesignComponent/claim.h"
#include "receipt.h"
#include "request.h"
#include "system.h"

class Run {
 public:
  explicit Run(System& system) : system_(system) {}

  // Never throws: the receipt tells everything.
  const Receipt& execute(const std::string& line) {
    receipt_.workerThreads = workerThreads(system_.processors());
    try {
      checkInput(line);
      stage_ = "profile";
      openProfile();
      stage_ = "component";
      grantComponent();
      stage_ = "job";
      system_.createJob();
      system_.prepareWorker();
      stage_ = "create";
      createWorker();
      stage_ = "token-and-job";
      receipt_.workerCreationTime = system_.verifyWorker(program());
      receipt_.workerVerified = true;
      system_.readOutput(kMostOutput, kMostErrors);
      stage_ = "inference";
      infer();
    } catch (const std::exception& failure) {
      note(failure);
    }
    cleanUp();
    report();
    return receipt_;
  }

  int exitStatus() const {
    if (!receipt_.cleanupConfirmed) return 2;
    return succeeded_ ? 0 : 1;
  }

 private:
  static constexpr size_t kMostFolders = 16;
  static constexpr size_t kMostOutput = 24576;
  static constexpr size_t kMostErrors = 16384;
  static constexpr int64_t kSettles = 2000;
  static constexpr int64_t kSlice = 25;
  static constexpr int64_t kJobSlice = 10;

  std::string program() const { return inFolder(runtime(), "llama-completion.exe"); }
  std::string runtime() const { return inFolder(request_.root, "runtime"); }
  std::string lease() const { return inFolder(request_.root, "request.lease.json"); }

  void checkInput(const std::string& line) {
    system_.requireOrdinaryComputer();
    try {
      readRequest(line, request_);
    } catch (const Failure&) {
      keepRequest();
      throw;
    }
    keepRequest();
    folders_ = system_.folders();
    request_.root = system_.fullPath(request_.root);
    checkRoot();
    path_ = foldersToProfile();
    for (const std::string& folder : path_) system_.refuseLink(folder);
    if (!system_.exists(lease())) system_.create(lease(), claimText(request_.nonce));
    system_.refuseLink(lease());
    demand(claimsFor(system_.read(lease(), kLongestClaim), request_.nonce), "Another owner");
    ownsLease_ = true;
    system_.listenForStop();
  }

  void keepRequest() {
    receipt_.nonce = request_.nonce;
    receipt_.workLimitMs = request_.completion ? 120000 : 30000;
  }

  void checkRoot() const {
    for (const char* data : {"QIV Tavrin Bridge", "QIV Tavrin Broadcast Development"}) {
      const std::string known = inFolder(inFolder(folders_.roaming, data), "local-design-component");
      if (lowered(known) == lowered(request_.root)) return;
    }
    throw Failure("Component folder");
  }

  // From the component's folder up to the user's own.
  std::vector<std::string> foldersToProfile() const {
    const std::string profile = lowered(folders_.profile);
    std::vector<std::string> folders;
    std::string folder = request_.root;
    while (lowered(folder) != profile) {
      demand(folders.size() < kMostFolders && lowered(folder).compare(0, profile.size() + 1, profile + "\\") == 0,
             "Folder outside the profile");
      folders.push_back(folder);
      folder.erase(folder.rfind('\\'));
    }
    folders.push_back(folder);
    return folders;
  }

  void openProfile() {
    system_.createProfile("QIV.Design." + system_.newId());
    ownsProfile_ = true;
    for (auto folder = path_.rbegin(); folder != path_.rend(); ++folder) system_.grant(*folder, Right::kTraverse);
  }

  void grantComponent() {
    system_.grant(runtime(), Right::kReadAndExecute);
    demand(areRuntimeFiles(system_.namesIn(runtime()), kComponent), "Runtime files");
    for (const PinnedFile& file : kComponent.runtime) {
      const std::string path = inFolder(runtime(), file.name);
      system_.seal(path, file);
      system_.grant(path, Right::kReadAndExecute);
    }
    if (request_.completion) {
      const std::string model = inFolder(request_.root, kComponent.model.name);
      system_.seal(model, kComponent.model);
      system_.grant(model, Right::kRead);
    }
    refuseWhenStopped();
    createWork();
  }

  void createWork() {
    const std::string folder = inFolder(request_.root, "work-" + system_.newId());
    system_.createFolder(folder);
    work_ = folder;
    system_.grant(work_, Right::kReadAndExecute);
    writeForWorker("prompt.txt", request_.prompt);
    writeForWorker("response.gbnf", kResponseGrammar);
  }

  void writeForWorker(const std::string& name, const std::string& text) {
    const std::string path = inFolder(work_, name);
    system_.create(path, text);
    written_.push_back(path);
    system_.grant(path, Right::kRead);
    system_.hold(path);
  }

  void createWorker() {
    refuseWhenStopped();
    const int threads = receipt_.workerThreads;
    const std::string command =
        request_.completion ? completionCommand(request_.root, work_, threads) : versionCommand(request_.root);
    receipt_.launchAttempted = true;
    receipt_.workerPid =
        system_.createWorker(program(), command, workerEnvironment(folders_, work_, threads), runtime());
  }

  void infer() {
    refuseWhenStopped();
    system_.resumeWorker();
    receipt_.resumed = true;
    while (!system_.workerEnds(kSlice)) {
      if (!mustStop()) continue;
      system_.terminateJob();
      break;
    }
    demand(system_.workerEnds(kSettles), "Worker still runs");
    receipt_.exitCode = system_.exitCode();
    demand(system_.outputEnds(kSettles), "Output still open");
    receipt_.jobActiveAfterWorkerExit = system_.activeProcesses();
    const int64_t ended = system_.elapsedMs();
    const bool settled = jobSettles(std::min(ended + kSettles, receipt_.workLimitMs));
    receipt_.jobExitWaitedMs = system_.elapsedMs() - ended;
    demand(settled, "Job still runs");
    const JobUse use = system_.jobUse();
    receipt_.peakBytes = use.peakBytes;
    receipt_.cpuMs = use.cpuMs;
    succeeded_ = !mustStop() && receipt_.exitCode == 0;
  }

  bool mustStop() { return system_.stopRequested() || system_.elapsedMs() >= receipt_.workLimitMs; }
  void refuseWhenStopped() { demand(!mustStop(), "Stopped"); }

  // Whether nothing runs in the job any more, by that time.
  bool jobSettles(int64_t deadline) {
    while (system_.activeProcesses() > 0) {
      const int64_t left = deadline - system_.elapsedMs();
      if (left <= 0) return false;
      system_.pause(std::min(left, kJobSlice));
    }
    return true;
  }

  void note(const std::exception& failure) {
    const auto [kind, code] = traitsOf(failure);
    receipt_.failureStage = stage_;
    receipt_.errorType = kind;
    receipt_.firstError = code;
  }

  static std::pair<std::string, int64_t> traitsOf(const std::exception& failure) {
    const auto* known = dynamic_cast<const Failure*>(&failure);
    return known ? std::pair(known->kind(), known->code()) : std::pair(std::string("Unexpected"), int64_t{0});
  }

  // One step of the cleanup. Whether it worked is all that the later ones may rely on.
  template <typename Work>
  void settle(const std::string& stage, Work work) {
    try {
      work();
    } catch (const std::exception& failure) {
      const auto [kind, code] = traitsOf(failure);
      receipt_.cleanupErrors.push_back({stage, kind, code});
      receipt_.cleanupConfirmed = false;
    }
  }

  // While anything is unknown, everything that the worker could still use stays, for a person to review.
  void cleanUp() {
    endWorker();
    settle("component-handle-close", [this] { system_.releaseFiles(); });
    if (receipt_.cleanupConfirmed) {
      for (size_t index = system_.grants(); index-- > 0;) settle("grant-restore", [&] { takeBack(index); });
    }
    if (receipt_.cleanupConfirmed && !work_.empty()) settle("owned-work-remove", [this] { removeWork(); });
    if (receipt_.cleanupConfirmed && ownsProfile_) {
      settle("owned-profile-remove", [this] { system_.deleteProfile(); });
    }
    if (receipt_.cleanupConfirmed && ownsLease_) settle("owned-lease-release", [this] { releaseLease(); });
  }

  void endWorker() {
    const int64_t deadline = std::min(system_.elapsedMs(), receipt_.workLimitMs) + kSettles;
    const auto settleJob = [&] { demand(jobSettles(deadline), "Job still runs"); };
    if (receipt_.workerPid > 0) {
      settle("worker-job-exit", [&] {
        if (!system_.workerEnds(0)) {
          system_.terminateJob();
          demand(system_.workerEnds(std::max<int64_t>(deadline - system_.elapsedMs(), 0)), "Worker still runs");
          receipt_.exitCode = system_.exitCode();
        }
        settleJob();
      });
    }
    if (system_.hasJob()) {
      settle("job-accounting", settleJob);
    }
    if (!system_.closeHandles()) receipt_.cleanupConfirmed = false;
    if (!system_.outputEnds(kSettles)) receipt_.cleanupConfirmed = false;
  }

  void takeBack(size_t index) {
    if (system_.takeBackGrant(index)) ++receipt_.aclBookkeepingNormalizations;
  }

  void removeWork() {
    for (const std::string& path : written_) system_.remove(path);
    system_.removeFolder(work_);
  }

  void releaseLease() {
    demand(claimsFor(system_.read(lease(), kLongestClaim), request_.nonce), "Another owner");
    system_.remove(lease());
    receipt_.leaseReleased = true;
  }

  void report() {
    receipt_.cancelRequested = system_.stopRequested();
    receipt_.outputOverflow = system_.outputOverflowed();
    receipt_.output = system_.output();
    receipt_.errors = system_.errors();
    receipt_.elapsedMs = system_.elapsedMs();
  }

  System& system_;
  Request request_;
  Receipt receipt_;
  Folders folders_;
  std::vector<std::string> path_;
  std::vector<std::string> written_;
  std::string work_;
  const char* stage_ = "input";
  bool ownsLease_ = false;
  bool ownsProfile_ = false;
  bool succeeded_ = false;
};
