// What a run reports, once.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "../Shared/json.h"

struct CleanupError {
  std::string stage;
  std::string kind;
  int64_t code;
};

struct Receipt {
  std::string nonce;
  int64_t workLimitMs = 30000;
  int workerThreads = 1;
  std::optional<int> jobActiveAfterWorkerExit;
  int64_t jobExitWaitedMs = 0;
  bool cancelRequested = false;
  bool leaseReleased = false;
  bool resumed = false;
  bool outputOverflow = false;
  bool launchAttempted = false;
  int64_t workerPid = 0;
  uint64_t workerCreationTime = 0;
  std::string failureStage;
  std::string errorType;
  int64_t firstError = 0;
  std::vector<CleanupError> cleanupErrors;
  int aclBookkeepingNormalizations = 0;
  bool cleanupConfirmed = true;
  bool workerVerified = false;
  int64_t exitCode = 1;
  std::string output;
  std::string errors;
  int64_t peakBytes = 0;
  double cpuMs = 0;
  int64_t elapsedMs = 0;
};

inline std::string receiptText(const Receipt& run) {
  json::List cleanup;
  for (const auto& [stage, kind, code] : run.cleanupErrors) {
    cleanup.push_back(json::Members{{"stage", stage}, {"error", kind}, {"code", code}});
  }
  const json::Value active =
      run.jobActiveAfterWorkerExit ? json::Value(*run.jobActiveAfterWorkerExit) : json::Value();
  return json::write(json::Members{
      {"version", 1},
      {"nonce", run.nonce},
      {"workLimitMs", run.workLimitMs},
      {"workerThreads", run.workerThreads},
      {"jobActiveAfterWorkerExit", active},
      {"jobExitWaitedMs", run.jobExitWaitedMs},
      {"cancelRequested", run.cancelRequested},
      {"leaseReleased", run.leaseReleased},
      {"resumed", run.resumed},
      {"outputOverflow", run.outputOverflow},
      {"launchAttempted", run.launchAttempted},
      {"workerPid", run.workerPid},
      // Too large for the numbers of whoever reads this.
      {"workerCreationTime", std::to_string(run.workerCreationTime)},
      {"failureStage", run.failureStage},
      {"errorType", run.errorType},
      {"firstError", run.firstError},
      {"cleanupErrors", cleanup},
      {"aclBookkeepingNormalizations", run.aclBookkeepingNormalizations},
      {"cleanupConfirmed", run.cleanupConfirmed},
      {"jobProcesses", run.cleanupConfirmed ? 0 : -1},
      {"appContainer", run.workerVerified},
      {"capabilities", run.workerVerified ? 0 : -1},
      {"exitCode", run.exitCode},
      {"output", base64(run.output)},
      {"stderrBytes", static_cast<int64_t>(run.errors.size())},
      {"stderrBase64", base64(run.errors)},
      {"peakBytes", run.peakBytes},
      {"cpuMs", run.cpuMs},
      {"elapsedMs", run.elapsedMs},
  });
}
