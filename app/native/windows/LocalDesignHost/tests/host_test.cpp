#include "../../Shared/tests/check.h"
#include "fake_system.h"

static const std::string kNonce = "0f8fad5b-d9cb-469f-a165-70867728950e";

static json::Members request() {
  return {{"version", 1},   {"nonce", kNonce},  {"stage", "completion"},
          {"root", kRoot}, {"prompt", "Hello"}, {"hostSha256", std::string(64, 'a')}};
}

static std::string lineWith(const std::string& name, const json::Value& value) {
  json::Members members = request();
  for (auto& member : members) {
    if (member.first == name) member.second = value;
  }
  return json::write(members);
}

struct Outcome {
  json::Value receipt;
  int status;
};

static Outcome runOn(FakeSystem& system, const std::string& line = json::write(request())) {
  Run run(system);
  const std::string receipt = receiptText(run.execute(line));
  return {json::read(receipt), run.exitStatus()};
}

static bool leftNothing(FakeSystem& system) {
  return !system.profile && system.count("take back") == system.grants() && system.files.size() == 9;
}

static void answersAndTakesEverythingBack() {
  FakeSystem system;
  const auto [receipt, status] = runOn(system);
  CHECK(status == 0 && leftNothing(system));
  CHECK(receipt["nonce"].text() == kNonce && receipt["exitCode"].is(0) && receipt["jobProcesses"].is(0));
  CHECK(receipt["appContainer"].is(true) && receipt["capabilities"].is(0) && receipt["leaseReleased"].is(true));
  CHECK(receipt["workerCreationTime"].text() == "133000000000000000" && receipt["workerThreads"].is(2));
  CHECK(receipt["output"].text() == "e30=" && receipt["aclBookkeepingNormalizations"].is(1));
  CHECK(receipt.size() == 29);
  // The user's own folder is opened first and closed last.
  const auto first = std::find(system.log.begin(), system.log.end(), "traverse Ann");
  CHECK(first + 5 < system.log.end() && *(first + 4) == "traverse local-design-component");
  CHECK(*(system.log.end() - 6) == "take back Ann");
}

static void reportsItsVersionWithoutTheModel() {
  FakeSystem system;
  const auto [receipt, status] = runOn(system, lineWith("stage", "version"));
  CHECK(status == 0 && receipt["workLimitMs"].is(30000));
  CHECK(system.count("seal qwen") == 0 && system.command == "\"" + kRoot + "\\runtime\\llama-completion.exe\" --version");
}

static void refusesWhatIsNoRequest() {
  json::Members more = request();
  more.emplace_back("more", 1);
  for (const std::string& line :
       {std::string(), json::write(more), lineWith("version", "1"), lineWith("stage", "run"), lineWith("nonce", "1"),
        std::string(16385, ' ')}) {
    FakeSystem system;
    const auto [receipt, status] = runOn(system, line);
    CHECK(status == 1 && receipt["failureStage"].text() == "input" && receipt["nonce"].text().empty());
    CHECK(receipt["errorType"].text() == "Refused" && system.count("take back") == 0);
  }
  FakeSystem system;
  CHECK(runOn(system, lineWith("prompt", std::string(8191, 'x'))).status == 0);
  const Outcome refused = runOn(system, lineWith("prompt", std::string(8192, 'x')));
  CHECK(refused.status == 1 && refused.receipt["nonce"].text() == kNonce);
}

static void staysInTheComponentsFolder() {
  for (const std::string& root : {kProfile, kRoot + "\\more", std::string("C:\\local-design-component")}) {
    FakeSystem system;
    CHECK(runOn(system, lineWith("root", root)).receipt["failureStage"].text() == "input");
  }
  FakeSystem linked;
  linked.links.insert(kProfile + "\\AppData\\Roaming");
  CHECK(runOn(linked).status == 1);
  FakeSystem other;
  other.files[kRoot + "\\request.lease.json"] = claimText("other");
  CHECK(runOn(other).receipt["leaseReleased"].is(false));
  CHECK(other.files[kRoot + "\\request.lease.json"] == claimText("other"));
}

static void takesBackWhatAFailureLeaves() {
  for (const char* step : {"profile", "traverse Roaming", "run runtime", "seal llama.dll", "folder", "create response",
                           "worker", "verify", "resume"}) {
    FakeSystem system;
    system.broken = step;
    const auto [receipt, status] = runOn(system);
    CHECK(status == 1 && leftNothing(system) && receipt["cleanupConfirmed"].is(true));
    CHECK(receipt["errorType"].text() == "Windows" && receipt["firstError"].is(5));
  }
  FakeSystem more;
  more.files[kRoot + "\\runtime\\more.dll"] = "";
  CHECK(runOn(more).receipt["failureStage"].text() == "component");
}

static void endsWhenAsked() {
  FakeSystem system;
  system.workerTime = 1000000;
  system.whileRunning = [&] { system.stop = system.now >= 50; };
  const auto [receipt, status] = runOn(system);
  CHECK(status == 1 && leftNothing(system) && system.count("terminate") == 1);
  CHECK(receipt["cancelRequested"].is(true) && receipt["exitCode"].is(1) && receipt["cleanupConfirmed"].is(true));
  FakeSystem endless;
  endless.workerTime = 1000000;
  const Outcome late = runOn(endless);
  CHECK(late.status == 1 && endless.now >= 120000 && endless.now < 121000 && leftNothing(endless));
  FakeSystem early;
  early.stop = true;
  CHECK(runOn(early).receipt["launchAttempted"].is(false));
}

static void leavesEverythingWhereSomethingMayRun() {
  FakeSystem system;
  system.leftInJob = 1;
  const auto [receipt, status] = runOn(system);
  CHECK(status == 2 && receipt["jobProcesses"].is(-1) && receipt["jobActiveAfterWorkerExit"].is(1));
  CHECK(system.profile && system.count("take back") == 0 && system.exists(kRoot + "\\request.lease.json"));
  FakeSystem changed;
  changed.broken = "take back runtime";
  const Outcome kept = runOn(changed);
  // The others are tried all the same.
  CHECK(kept.status == 2 && changed.count("take back") == changed.grants() && changed.profile);
}

static void startsTheWorkerByFixedWords() {
  CHECK(completionCommand("C:\\c", "C:\\c\\w", 2) ==
        "\"C:\\c\\runtime\\llama-completion.exe\" -m \"C:\\c\\qwen2.5-1.5b-instruct-q8_0.gguf\" -f "
        "\"C:\\c\\w\\prompt.txt\" --grammar-file \"C:\\c\\w\\response.gbnf\" -no-cnv -t 2 -tb 2 -c 2048 -n 256 -ngl 0 "
        "--temp 0 --seed 574 --no-display-prompt");
  for (const std::string& path : {std::string("C:\\a\"b"), std::string("C:\\a\\"), std::string("a\0b", 3)}) {
    CHECK(refusalOf([&] { quotedPath(path); }) == "Path form");
  }
  const Environment all = workerEnvironment(FakeSystem().folders(), "C:\\w", 1);
  CHECK(all.size() == 12 && all[6].first == "SystemDrive" && all[6].second == "C:" && all[11].first == "WINDIR");
  CHECK(workerThreads(4) == 1 && workerThreads(9) == 1 && workerThreads(10) == 2 && workerThreads(64) == 2);
}

static void knowsTheFormsOfAGuid() {
  for (const char* text : {"0f8fad5b-d9cb-469f-a165-70867728950e", "{0F8FAD5B-d9cb-469f-a165-70867728950e}",
                           "(0f8fad5b-d9cb-469f-a165-70867728950e)", "0f8fad5bd9cb469fa16570867728950e"}) {
    CHECK(isGuid(text));
  }
  for (const char* text : {"", "{}", "0f8fad5b-d9cb-469f-a165-70867728950", "0f8fad5bd-9cb-469f-a165-70867728950e"}) {
    CHECK(!isGuid(text));
  }
}

int main() {
  answersAndTakesEverythingBack();
  reportsItsVersionWithoutTheModel();
  refusesWhatIsNoRequest();
  staysInTheComponentsFolder();
  takesBackWhatAFailureLeaves();
  endsWhenAsked();
  leavesEverythingWhereSomethingMayRun();
  startsTheWorkerByFixedWords();
  knowsTheFormsOfAGuid();
  return reportChecks();
}
