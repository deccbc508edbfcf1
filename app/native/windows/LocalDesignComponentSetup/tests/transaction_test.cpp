#include "../../Shared/tests/check.h"
#include "fake_machine.h"

static const ComponentPins kPins = fakePins();

static Release release() {
  Release release;
  release.text = "{\"schema\":1}";
  release.notices = "Licences";
  release.hostSha256 = std::string(64, 'b');
  release.nativeReview = std::string(40, 'c');
  return release;
}
static const Release kRelease = release();
static const std::string kLock = kActive + ".install.lock";
static const std::string kJournal = kActive + ".install.journal.json";

struct Setup {
  FakeMachine machine;
  ComponentTransaction transaction{machine, kRelease, kPins};

  Setup() { machine.receipt = healthy(); }

  std::string install() {
    return refusalOf([this] { transaction.install(); });
  }
  std::string restore() {
    return refusalOf([this] { transaction.restorePrevious(); });
  }
  std::string remove() {
    return refusalOf([this] { transaction.remove(); });
  }
  bool approved() { return machine.exists(kActive + "\\approval.json"); }
  bool free() { return !machine.exists(kLock) && !machine.exists(kJournal); }
  std::string phase() {
    return machine.exists(kJournal) ? json::read(machine.files[kJournal])["phase"].text() : "none";
  }
  // A step whose words begin and end so fails, once.
  void breakAt(const std::string& beginning, const std::string& part = "", const std::string& kind = "Refused") {
    whole_ = false;
    machine.before = [this, beginning, part, kind](const std::string& step) {
      if (whole_ || step.rfind(beginning, 0) != 0 || step.find(part) == std::string::npos) return;
      whole_ = true;
      throw Failure("Broken", kind);
    };
  }

 private:
  bool whole_ = true;
};

static void installsAnApprovedComponent() {
  Setup setup;
  CHECK(setup.install() == "done" && setup.approved() && setup.free());
  CHECK(setup.machine.marked.size() == 10 && setup.machine.reports.size() == 4);
  CHECK(!setup.machine.exists(kActive + "\\request.lease.json") && !setup.machine.exists(kActive + "\\runtime.zip"));
  // A second one keeps the first.
  CHECK(setup.install() == "done" && setup.approved() && setup.free());
  CHECK(setup.restore() == "done" && setup.approved() && setup.free());
}

static void waitsForTheAppToClose() {
  Setup setup;
  setup.machine.appRuns = true;
  CHECK(setup.install() != "done" && setup.machine.files.empty());
}

// Whatever stops an installation before the two generations change places, everything is as it was.
static void undoesWhatWasNotPromoted() {
  const std::pair<const char*, const char*> steps[] = {
      {"download", "huggingface"}, {"download", "github"}, {"mark", "llama.dll"}, {"replace", "staged"}, {"rename", ""}};
  for (const auto& [step, part] : steps) {
    Setup setup;
    setup.breakAt(step, part);
    CHECK(setup.install() == "Broken" && setup.free() && !setup.machine.exists(kActive));
    CHECK(setup.machine.exists(kJournal + ".retained." + std::string(31, 'a') + "0"));
    CHECK(setup.install() == "done" && setup.approved());
  }
  Setup stopped;
  CHECK(stopped.install() == "done");
  stopped.machine.before = [&](const std::string& step) { stopped.machine.stop |= step.rfind("download", 0) == 0; };
  CHECK(stopped.install() == "Stopped as you asked" && stopped.approved() && stopped.free());
  Setup full;
  full.machine.space = 1000;
  CHECK(full.install() == "Not enough free disk; installed designs unchanged" && full.free());
}

static void bringsTheOldOneBackWhenTheNewOneFails() {
  Setup first;
  change(first.machine.receipt, "exitCode", 1);
  CHECK(first.install() == "Health failed after affirmative owned cleanup" && first.free());
  CHECK(!first.machine.exists(kActive));

  Setup second;
  CHECK(second.install() == "done");
  change(second.machine.receipt, "exitCode", 1);
  CHECK(second.install() == "Health failed after affirmative owned cleanup" && second.free() && second.approved());
  change(second.machine.receipt, "exitCode", 0);
  CHECK(second.install() == "done");
}

static void keepsEverythingWhereSomethingIsUnknown() {
  Setup running;
  running.machine.hostExits = false;
  CHECK(running.install() == "Health cleanup is unknown; both generations and lock retained");
  CHECK(running.phase() == "paused-promoted" && running.machine.exists(kLock) && !running.approved());
  CHECK(running.install() == "An unfinished transaction requires explicit recovery");
  CHECK(running.remove() == "Finish recovery first");

  Setup gap;
  CHECK(gap.install() == "done");
  gap.breakAt("rename", ".staging.");
  CHECK(gap.install() == "Broken" && gap.phase() == "paused-root-gap" && !gap.machine.exists(kActive));
  CHECK(gap.restore() == "done" && gap.approved() && gap.free());

  Setup unmarked;
  unmarked.breakAt("mark", "", kOriginUnsettled);
  CHECK(unmarked.install() == "Broken" && unmarked.phase() == "paused-origin-policy-unknown");
  CHECK(unmarked.machine.exists(kLock));
}

static void leavesWhatItDoesNotKnow() {
  const std::pair<const char*, const char*> additions[] = {
      {"\\quarantine.json", "Unknown component state retained"},
      {"\\work\\left.txt", "Unsettled component work retained"},
      {"\\runtime\\more.dll", "Unexpected runtime file"},
      {"\\request.lease.json", "Exists"},
  };
  for (const auto& [path, sentence] : additions) {
    Setup setup;
    CHECK(setup.install() == "done");
    setup.machine.files[kActive + path] = "{}";
    CHECK(setup.install() == sentence && setup.remove() == sentence && setup.restore() != "done");
    CHECK(setup.approved() && setup.free());
  }
  Setup changed;
  CHECK(changed.install() == "done");
  changed.machine.files[kActive + "\\NOTICES.txt"] = "Others";
  CHECK(changed.install() == "Retained notices differ");
}

static void removesAndBringsBack() {
  Setup setup;
  CHECK(setup.install() == "done" && setup.remove() == "done" && setup.free() && !setup.machine.exists(kActive));
  CHECK(setup.restore() == "done" && setup.approved() && setup.free());
  CHECK(setup.restore() == "No completed generation to restore" && setup.free());

  Setup first;
  CHECK(first.install() == "done" && first.restore() == "done" && !first.machine.exists(kActive) && first.free());
}

int main() {
  installsAnApprovedComponent();
  waitsForTheAppToClose();
  undoesWhatWasNotPromoted();
  bringsTheOldOneBackWhenTheNewOneFails();
  keepsEverythingWhereSomethingIsUnknown();
  leavesWhatItDoesNotKnow();
  removesAndBringsBack();
  return reportChecks();
}
