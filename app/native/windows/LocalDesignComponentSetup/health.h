// Whether a component works, by the receipt of one run of it.
#pragma once

#include <string>

#include "../DesignComponent/pins.h"
#include "../Shared/json.h"
#include "machine.h"

// It doesn't work, and surely nothing of it runs any more: the one before it can come back.
inline const std::string kKnownStopped = "KnownStopped";

inline std::string healthRequest(const std::string& nonce, const std::string& component, const std::string& hostSha256) {
  return json::write(json::Members{{"version", 1},
                                   {"nonce", nonce},
                                   {"stage", "version"},
                                   {"root", component},
                                   {"prompt", ""},
                                   {"hostSha256", hostSha256}});
}

inline bool isCreationTime(const std::string& text) {
  return !text.empty() && text.size() <= 20 && text[0] != '0' && text.find_first_not_of("0123456789") == std::string::npos;
}

inline double numberOf(const json::Value& value) { return value.as<double>() ? *value.as<double>() : 0; }

inline void judgeHealth(const HostRun& run, const std::string& nonce, bool leaseLeft, const ComponentPins& pins) {
  demand(run.exited, "Health cleanup is unknown; both generations and lock retained");
  demand(run.closed, "Health output did not close");
  demand(!run.overflowed, "Health output overflow");
  const json::Value receipt = json::read(run.output);
  const auto says = [&](const char* name, auto value) { return receipt[name].is(value); };

  const bool launched = says("launchAttempted", true) && numberOf(receipt["workerPid"]) > 0 &&
                        says("appContainer", true) && says("capabilities", 0) &&
                        isCreationTime(receipt["workerCreationTime"].text());
  const bool neverLaunched = says("launchAttempted", false) && says("workerPid", 0) &&
                             receipt["output"].text().empty() && !says("exitCode", 0);
  const bool settled = says("version", 1) && receipt["nonce"].text() == nonce && says("cleanupConfirmed", true) &&
                       says("jobProcesses", 0) && says("leaseReleased", true) && !leaseLeft;
  const bool succeeded = run.status == 0 && says("exitCode", 0) && says("resumed", true) && says("outputOverflow", false);
  if (settled && (launched || neverLaunched) && !succeeded) {
    throw Failure("Health failed after affirmative owned cleanup", kKnownStopped);
  }
  demand(settled && launched && succeeded, "Health receipt incomplete; retained state needs review");

  const std::string version =
      fromBase64(receipt["output"].text()).value_or("") + fromBase64(receipt["stderrBase64"].text()).value_or("");
  const bool pinned = version.find(pins.runtimeBuild) != std::string::npos &&
                      version.find(pins.runtimeCommit.substr(0, 7)) != std::string::npos;
  demand(pinned, "Pinned runtime/cleanup differs");
}
