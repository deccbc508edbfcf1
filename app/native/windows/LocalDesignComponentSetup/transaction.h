// Installs, restores and removes the component, so that a working one is never lost.
//
// One change at a time, under a lock and with a journal. Only what this transaction has made and accounts for is ever
// deleted. Where something is unknown, everything stays, together with the lock, for a person to review.
#pragma once

#include <algorithm>
#include <string>
#include <vector>

#include "../DesignComponent/claim.h"
#include "archive.h"
#include "downloads.h"
#include "health.h"
#include "machine.h"
#include "release.h"

class ComponentTransaction {
 public:
  ComponentTransaction(Machine& machine, const Release& release, const ComponentPins& pins)
      : machine_(machine), release_(release), pins_(pins), data_(machine.dataFolder()) {}

  void install() {
    if (!machine_.exists(data_)) machine_.createFolder(data_);
    machine_.requireClosedApp();
    demand(!machine_.exists(journal()), "An unfinished transaction requires explicit recovery");
    begin(machine_.newId());
    for (const std::string& path : {active(), staging(), previous(), lock(), journal()}) machine_.requireSafe(path);
    claim(lock());
    stoppable_ = true;
    try {
      takeActive();
      stage();
      promote();
      checkHealth();
      approve();
      finish("activated");
    } catch (const std::exception& failure) {
      stoppable_ = false;
      recordFailure(failure);
      settleFailedInstall(failure);
      throw;
    }
    machine_.report("Ready. Reopen Tavrin when you choose. Designs remain local to this Windows profile.");
  }

  void restorePrevious() {
    machine_.requireClosedApp();
    const bool unfinished = machine_.exists(journal());
    const json::Value last = json::read(readRecord(unfinished ? journal() : history()));
    demand(last["version"].is(1) && last["manifest"].text() == machine_.sha256(release_.text),
           "Recovery requires the same signed setup");
    begin(last["nonce"].text());
    hadActive_ = last["hadActive"].is(true);
    if (!unfinished) beginRestore(last["phase"].text());
    confirm(lock());
    try {
      bringBack();
    } catch (const std::exception&) {
      // One that has changed nothing must not stand in the way of the next.
      if (!unfinished && !moved_) giveUp("Restore failure then cleanup detail");
      throw;
    }
    finish("restored");
  }

  // Its files stay, so that it can be restored.
  void remove() {
    machine_.requireClosedApp();
    demand(!machine_.exists(lock()) && !machine_.exists(journal()), "Finish recovery first");
    begin(machine_.newId());
    hadActive_ = true;
    claim(lock());
    try {
      checkGeneration(active());
      claimActive();
      write("remove-retain-payload");
      machine_.rename(active(), previous());
    } catch (const std::exception&) {
      giveUp("Removal failure then cleanup detail");
      throw;
    }
    finish("removed");
  }

 private:
  static constexpr size_t kLongestRecord = 16383;

  std::string active() const { return inFolder(data_, "local-design-component"); }
  std::string staging() const { return active() + ".staging." + id_; }
  std::string previous() const { return active() + ".previous." + id_; }
  std::string failed() const { return active() + ".failed." + id_; }
  std::string lock() const { return active() + ".install.lock"; }
  std::string journal() const { return active() + ".install.journal.json"; }
  std::string history() const { return active() + ".last-install.json"; }
  static std::string lease(const std::string& generation) { return inFolder(generation, "request.lease.json"); }
  static std::string runtimeIn(const std::string& generation) { return inFolder(generation, "runtime"); }

  void begin(const std::string& id) {
    // It becomes part of paths.
    demand(isHex(id, 32), "Unknown transaction");
    id_ = id;
    hadActive_ = createdActive_ = claimedActive_ = promoted_ = moved_ = false;
  }

  void claim(const std::string& path) { machine_.create(path, claimText(id_)); }
  void confirm(const std::string& path) {
    demand(machine_.exists(path) && claimsFor(machine_.read(path, kLongestClaim), id_), "Another owner must be preserved");
  }
  void release(const std::string& path) {
    confirm(path);
    machine_.remove(path);
  }
  void claimActive() {
    claim(lease(active()));
    claimedActive_ = true;
  }

  std::string readRecord(const std::string& path) const {
    demand(machine_.exists(path), "No completed generation to restore");
    const std::string record = machine_.read(path, json::kLongest);
    demand(record.size() <= kLongestRecord, "Journal bound");
    return record;
  }

  std::string recordOf(const std::string& phase) const {
    return json::write(json::Members{{"version", 1},
                                     {"nonce", id_},
                                     {"manifest", machine_.sha256(release_.text)},
                                     {"phase", phase},
                                     {"hadActive", hadActive_}});
  }
  void write(const std::string& phase) { machine_.replace(journal(), recordOf(phase)); }

  void finish(const std::string& phase) {
    if (phase != "removed") write(phase);
    machine_.replace(history(), recordOf(phase));
    confirm(lock());
    machine_.remove(journal());
    machine_.remove(lock());
  }

  // Only an installation can be stopped. What takes it back runs to its end.
  void refuseWhenStopped() { demand(!stoppable_ || !machine_.stopRequested(), "Stopped as you asked"); }

  void takeActive() {
    hadActive_ = machine_.exists(active());
    if (hadActive_) {
      checkGeneration(active());
    } else {
      machine_.createFolder(active());
      createdActive_ = true;
    }
    claimActive();
    write("claimed");
    demand(machine_.freeSpace() > requiredSpace(pins_, release_.notices),
           "Not enough free disk; installed designs unchanged");
  }

  void stage() {
    machine_.createFolder(staging());
    claim(lease(staging()));
    machine_.create(inFolder(staging(), "component-manifest.json"), release_.text);
    machine_.create(inFolder(staging(), "NOTICES.txt"), release_.notices);
    machine_.createFolder(runtimeIn(staging()));
    machine_.createFolder(inFolder(staging(), "work"));
    machine_.report("Downloading the optional component. Your projects remain unchanged.");
    fetch(kModelAddress, pins_.model);
    fetch(kArchiveAddress, pins_.archive);
    machine_.report("Verifying the fixed runtime files.");
    extract();
    checkPayload(staging());
    refuseWhenStopped();
    machine_.requireClosedApp();
    for (const std::string& path : {lock(), lease(active()), lease(staging())}) confirm(path);
    write("staged");
  }

  void fetch(const std::string& address, const PinnedFile& file) {
    const std::string path = inFolder(staging(), file.name);
    machine_.download(address, path, file.bytes);
    requirePinned(path, file);
    machine_.markOrigin(path, address);
  }

  void extract() {
    const std::string archive = inFolder(staging(), pins_.archive.name);
    extractRuntime(machine_.read(archive, pins_.archive.bytes), pins_.runtime,
                   [this](const PinnedFile& file, const std::string& bytes) {
                     const std::string path = inFolder(runtimeIn(staging()), file.name);
                     machine_.create(path, bytes);
                     machine_.markOrigin(path, kArchiveAddress);
                     requirePinned(path, file);
                   });
    machine_.remove(archive);
  }

  // Two renames. Between them there is no component, and the journal says which one comes back.
  void promote() {
    machine_.rename(active(), previous());
    write("old-moved");
    machine_.rename(staging(), active());
    promoted_ = true;
    write("promoted-health-pending");
  }

  void checkHealth() {
    machine_.report("Checking local compatibility without loading the model.");
    const HostRun run = machine_.runHost(healthRequest(id_, active(), release_.hostSha256), active());
    if (run.exited) {
      const std::string record = json::write(json::Members{{"stdout", run.output},
                                                           {"stderr", run.errors},
                                                           {"hostExit", run.status},
                                                           {"nativeOverallAccepted", false}});
      machine_.replace(inFolder(data_, "local-design-component.health." + id_ + ".json"), record);
    }
    judgeHealth(run, id_, machine_.exists(lease(active())), pins_);
    refuseWhenStopped();
  }

  void approve() {
    const std::string approval = inFolder(active(), "approval.json");
    demand(!machine_.exists(approval), "Unknown approval retained");
    machine_.replace(approval, json::write(json::Members{{"version", 1},
                                                         {"enabled", true},
                                                         {"hostSha256", release_.hostSha256},
                                                         {"nativeReview", release_.nativeReview}}));
  }

  void requirePinned(const std::string& path, const PinnedFile& file) {
    demand(machine_.isPinned(path, file), "Component hash/size differs: " + file.name);
  }

  void checkPayload(const std::string& generation) {
    const std::string runtime = runtimeIn(generation);
    const std::vector<std::string> names = machine_.namesIn(runtime);
    for (const std::string& name : names) {
      demand(!machine_.isFolder(inFolder(runtime, name)), "Runtime subdirectory refused");
    }
    demand(areRuntimeFiles(names, pins_), "Unexpected runtime file");
    for (const PinnedFile& file : pins_.runtime) {
      refuseWhenStopped();
      requirePinned(inFolder(runtime, file.name), file);
    }
    requirePinned(inFolder(generation, pins_.model.name), pins_.model);
  }

  bool holds(const std::string& path, const std::string& text) {
    return machine_.exists(path) && machine_.read(path, std::max(text.size(), kLongestRecord)) == text;
  }

  // A generation that this setup knows in full.
  void checkGeneration(const std::string& generation) {
    machine_.requireSafe(generation);
    demand(machine_.exists(generation), "Unknown component state retained");
    const std::vector<std::string> permitted{"runtime",     "work",          pins_.model.name,    "component-manifest.json",
                                             "NOTICES.txt", "approval.json", "request.lease.json"};
    for (const std::string& name : machine_.namesIn(generation)) {
      demand(std::count(permitted.begin(), permitted.end(), name) == 1, "Unknown component state retained");
      machine_.requireSafe(inFolder(generation, name));
    }
    demand(holds(inFolder(generation, "component-manifest.json"), release_.text),
           "Unrecognized generation; preserve it for review");
    checkPayload(generation);
    demand(machine_.namesIn(inFolder(generation, "work")).empty(), "Unsettled component work retained");
    demand(holds(inFolder(generation, "NOTICES.txt"), release_.notices), "Retained notices differ");
    const std::string approval = inFolder(generation, "approval.json");
    if (!machine_.exists(approval)) return;
    const json::Value said = json::read(machine_.read(approval, kLongestRecord));
    demand(said["hostSha256"].text() == release_.hostSha256 && said["nativeReview"].text() == release_.nativeReview,
           "Prior activation incompatible; preserve without rollback");
  }

  void recordFailure(const std::exception& failure) {
    const auto* known = dynamic_cast<const Failure*>(&failure);
    const std::string record = json::write(json::Members{{"version", 1},
                                                         {"nonce", id_},
                                                         {"error", known ? known->kind() : "Unexpected"},
                                                         {"message", failure.what()},
                                                         {"nativeOverallAccepted", false}});
    try {
      machine_.replace(inFolder(data_, "local-design-component.failure." + id_ + ".json"), record);
    } catch (const std::exception&) {
      // On a full disk the rest of the cleanup matters more.
    }
  }

  void settleFailedInstall(const std::exception& failure) {
    const auto* known = dynamic_cast<const Failure*>(&failure);
    const std::string kind = known ? known->kind() : "";
    cleanUp("Original failure followed by cleanup detail; retained ownership must be reviewed", [&] {
      if (kind == kOriginUnsettled) {
        write("paused-origin-policy-unknown");
      } else if (promoted_ && kind == kKnownStopped) {
        restorePrevious();
      } else if (!machine_.exists(previous())) {
        undoStaging();
      } else if (machine_.exists(journal())) {
        write(promoted_ ? "paused-promoted" : "paused-root-gap");
      }
    });
  }

  template <typename Work>
  void cleanUp(const std::string& otherwise, Work work) {
    try {
      work();
    } catch (const std::exception&) {
      throw Failure(otherwise);
    }
  }

  void giveUp(const std::string& otherwise) {
    cleanUp(otherwise, [this] {
      if (claimedActive_) release(lease(active()));
      retainJournal();
      release(lock());
    });
  }

  void undoStaging() {
    if (claimedActive_) release(lease(active()));
    discardStaging();
    if (createdActive_ && machine_.namesIn(active()).empty()) machine_.removeFolder(active());
    if (machine_.exists(journal())) write("stopped-before-promotion");
    retainJournal();
    release(lock());
  }

  void retainJournal() {
    if (machine_.exists(journal())) machine_.rename(journal(), journal() + ".retained." + id_);
  }

  // Everything is looked at before the first file is deleted.
  void discardStaging() {
    if (!machine_.exists(staging())) return;
    machine_.requireSafe(staging());
    confirm(lease(staging()));
    demand(holds(inFolder(staging(), "component-manifest.json"), release_.text), "Stage ownership differs; preserve it");
    const std::vector<std::string> files{pins_.model.name, pins_.archive.name, "component-manifest.json", "NOTICES.txt",
                                         "request.lease.json"};
    const std::vector<std::string> names = machine_.namesIn(staging());
    const auto has = [&](const std::string& name) { return std::count(names.begin(), names.end(), name) > 0; };
    for (const std::string& name : names) {
      const bool known = name == "runtime" || name == "work" || std::count(files.begin(), files.end(), name) > 0;
      demand(known, "Unknown stage data retained");
    }
    const std::string runtime = runtimeIn(staging());
    const std::string work = inFolder(staging(), "work");
    demand(!has("work") || machine_.namesIn(work).empty(), "Unknown stage work retained");
    const std::vector<std::string> unpacked = has("runtime") ? machine_.namesIn(runtime) : std::vector<std::string>();
    for (const std::string& name : unpacked) {
      const bool known = std::any_of(pins_.runtime.begin(), pins_.runtime.end(),
                                     [&](const PinnedFile& file) { return file.name == name; });
      demand(known && !machine_.isFolder(inFolder(runtime, name)), "Unknown stage runtime retained");
    }
    for (const std::string& name : unpacked) machine_.remove(inFolder(runtime, name));
    if (has("runtime")) machine_.removeFolder(runtime);
    if (has("work")) machine_.removeFolder(work);
    for (const std::string& name : files) {
      if (has(name)) machine_.remove(inFolder(staging(), name));
    }
    machine_.removeFolder(staging());
  }

  // The last transaction was complete, so this is a new one under its name.
  void beginRestore(const std::string& phase) {
    demand(phase == "activated" || phase == "removed", "No completed generation to restore");
    claim(lock());
    try {
      if (machine_.exists(active())) {
        // No run may hold it.
        claim(lease(active()));
        release(lease(active()));
      }
      write("explicit-restore");
    } catch (const std::exception&) {
      release(lock());
      throw;
    }
  }

  void bringBack() {
    demand(machine_.exists(previous()), "No previous generation available; retained staging needs coordinator review");
    if (hadActive_) {
      checkGeneration(previous());
    } else {
      const std::vector<std::string> only{"request.lease.json"};
      demand(machine_.namesIn(previous()) == only, "Unknown first-install predecessor");
    }
    if (machine_.exists(active())) {
      checkGeneration(active());
      demand(!machine_.exists(lease(active())), "Unknown health owner: recovery blocked");
      demand(!machine_.exists(failed()), "Retained failure already exists");
      moved_ = true;
      machine_.rename(active(), failed());
    }
    moved_ = true;
    release(lease(previous()));
    if (hadActive_) {
      machine_.rename(previous(), active());
    } else {
      demand(machine_.namesIn(previous()).empty(), "Unknown predecessor retained");
      machine_.removeFolder(previous());
    }
  }

  Machine& machine_;
  const Release& release_;
  const ComponentPins& pins_;
  const std::string data_;
  std::string id_;
  bool hadActive_ = false;
  bool createdActive_ = false;
  bool claimedActive_ = false;
  bool promoted_ = false;
  bool moved_ = false;
  bool stoppable_ = false;
};
