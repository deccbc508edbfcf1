#include "../../Shared/tests/check.h"
#include "../downloads.h"
#include "../release.h"

static const std::string kNotices = "Licences";
static std::string digest(const std::string& text) { return std::string(63, 'a') + std::to_string(text.size() % 10); }
static const ReleaseIdentity kIdentity{"app", "{GUID}", digest(kNotices)};

static json::Members manifest() {
  const std::string review(64, 'b');
  const std::string commit(40, 'c');
  return {{"schema", 1},
          {"enabled", true},
          {"hostSha256", review},
          {"tavrinSha256", review},
          {"nativeModelReviewSha256", review},
          {"noticesSha256", kIdentity.noticesSha256},
          {"sourceCommit", commit},
          {"nativeReview", commit},
          {"appId", "app"},
          {"tavrinName", "QIV Tavrin.exe"},
          {"registryHive", "CurrentUser"},
          {"registryView", "Registry64"},
          {"registryKey", uninstallKey("{GUID}")},
          {"publisherThumbprint", std::string(40, 'D')},
          {"hostPublisherThumbprint", std::string(40, 'd')},
          {"publisherName", "QIV"},
          {"buildVersion", "1.2.3.4"}};
}

static std::string refusalWith(const std::string& name, const json::Value& value) {
  json::Members members = manifest();
  for (auto& member : members) {
    if (member.first == name) member.second = value;
  }
  const std::string text = json::write(members);
  return refusalOf([&] { readRelease(&text, kNotices, kIdentity, digest); });
}

static void acceptsOneRelease() {
  CHECK(refusalWith("", {}) == "done");
  CHECK(refusalOf([] { readRelease(nullptr, "", kThisRelease, digest); }) ==
        "Coordinator release identities are missing. This source build cannot install or activate.");
  const struct {
    const char* name;
    json::Value value;
    const char* sentence;
  } refused[] = {
      {"schema", 2, "Activation not allocated"},
      {"enabled", false, "Activation not allocated"},
      {"hostSha256", std::string(64, '0'), "Final review/hash identity missing: hostSha256"},
      {"nativeReview", "c", "Final review source missing"},
      {"appId", "other", "Exact installed candidate identity required"},
      {"registryKey", uninstallKey("{OTHER}"), "Confirmed NSIS key missing"},
      {"publisherThumbprint", "", "Publisher certificate missing"},
      {"publisherName", "", "Publisher missing"},
      {"buildVersion", "0.0.0.1", "Final build missing"},
      {"buildVersion", "1.2.3", "Final build missing"},
      {"noticesSha256", std::string(64, 'e'), "Complete reviewed notices differ"},
      {"publisherName", std::string(kLongestManifest, 'x'), "Manifest bound"},
  };
  for (const auto& [name, value, sentence] : refused) CHECK(refusalWith(name, value) == sentence);
  const std::string text = json::write(manifest());
  CHECK(refusalOf([&] { readRelease(&text, kNotices, kThisRelease, digest); }) != "done");
}

static void saysHowMuchItTakes() {
  CHECK(gigabytes(1894000001) == "1.895" && gigabytes(0) == "0.000" && gigabytes(5000000) == "0.005");
  ComponentPins pins = kComponent;
  pins.model.bytes = 1000;
  pins.archive.bytes = 100;
  pins.runtime[0].bytes = 10;
  CHECK(requiredSpace(pins, "abc") == 1113 + 65536 + 536870912u);
}

// A server that answers each address by its entry, and then sends its bytes.
class FakeWeb : public Web {
 public:
  std::vector<Answer> answers;
  std::string body;
  std::vector<std::string> asked;

  Answer ask(const std::string& address) override {
    asked.push_back(address);
    return answers[asked.size() - 1];
  }
  std::string read(size_t most) override {
    const std::string piece = body.substr(0, most);
    body.erase(0, piece.size());
    return piece;
  }
};

class FakeTarget : public Target {
 public:
  std::string bytes;
  uint64_t space = uint64_t{1} << 40;

  void write(const std::string& piece) override { bytes += piece; }
  void finish() override {}
  uint64_t freeSpace() override { return space; }
};

static std::string refusalFrom(std::vector<Answer> answers, size_t sent, uint64_t space = uint64_t{1} << 40) {
  FakeWeb web;
  web.answers = std::move(answers);
  web.body = std::string(sent, 'x');
  FakeTarget target;
  target.space = space;
  const std::string refusal = refusalOf([&] { download(web, kArchiveAddress, target, 100000); });
  CHECK(refusal != "done" || target.bytes.size() == 100000);
  return refusal;
}

static void followsOnlyKnownServers() {
  const auto to = [](const std::string& location) { return Answer{302, location, {}}; };
  const Answer file{200, "", 100000};
  CHECK(refusalFrom({to("https://objects.githubusercontent.com/a?b=c"), to("/d"), file}, 100000) == "done");
  for (const char* location :
       {"http://github.com/a", "https://github.com.example/a", "https://github.com:444/a", "https://me@github.com/a",
        "//example.com/a", "https://example.com/@github.com/"}) {
    CHECK(refusalFrom({to(location), file}, 100000) == "Unreviewed redirect host; no alternate mirror");
  }
  CHECK(refusalFrom(std::vector<Answer>(6, to("/again")), 0) == "Transfer redirect limit");
  CHECK(refusalFrom({to("")}, 0) == "Transfer redirect limit");
}

static void takesExactlyThePinnedSize() {
  const Answer unsaid{200, "", {}};
  CHECK(refusalFrom({{200, "", 99999}}, 0) == "Transfer size changed");
  CHECK(refusalFrom({{404, "", {}}}, 0) == "Transfer refused: 404");
  CHECK(refusalFrom({unsaid}, 100000) == "done");
  CHECK(refusalFrom({unsaid}, 100001) == "Transfer exceeds fixed byte limit");
  CHECK(refusalFrom({unsaid}, 99999) == "Transfer truncated");
  CHECK(refusalFrom({unsaid}, 100000, 512u << 20) == "Free disk fell below transfer headroom; stopping safely");
}

int main() {
  acceptsOneRelease();
  saysHowMuchItTakes();
  followsOnlyKnownServers();
  takesExactlyThePinnedSize();
  return reportChecks();
}
