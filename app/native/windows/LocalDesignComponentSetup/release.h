// Which release this setup belongs to, and whether it may install anything.
#pragma once

#include <cstdio>
#include <functional>
#include <string>

#include "../DesignComponent/pins.h"
#include "../Shared/json.h"

struct ReleaseIdentity {
  std::string appId;
  // Of the app's installer, as its uninstall key ends.
  std::string productGuid;
  std::string noticesSha256;
};

// Completed when a release is allocated; until then nothing matches.
inline const ReleaseIdentity kThisRelease{"com.orvale.qiv-tavrin", "", kUnallocatedSha256};

constexpr size_t kLongestManifest = 16384;

struct Release {
  // The manifest, word for word: every generation keeps a copy.
  std::string text;
  std::string notices;
  std::string hostSha256;
  std::string tavrinSha256;
  std::string tavrinName;
  std::string nativeReview;
  std::string registryKey;
  std::string publisherName;
  std::string publisherThumbprint;
  std::string hostPublisherThumbprint;
  std::string buildVersion;
};

inline bool isAllocated(const std::string& digits, size_t length) {
  return isHex(digits, length) && digits.find_first_not_of('0') != std::string::npos;
}

inline bool isBuildVersion(const std::string& version) {
  size_t parts = 1;
  size_t digits = 0;
  for (const char letter : version) {
    if (letter == '.' && digits > 0) {
      ++parts;
      digits = 0;
    } else if (letter >= '0' && letter <= '9') {
      ++digits;
    } else {
      return false;
    }
  }
  return parts == 4 && digits > 0 && version.rfind("0.0.0.", 0) != 0;
}

inline std::string uninstallKey(const std::string& productGuid) {
  return "Software\\Microsoft\\Windows\\CurrentVersion\\Uninstall\\" + productGuid;
}

// Both texts are part of this program; a build from source has none of them.
inline Release readRelease(const std::string* text, const std::string& notices, const ReleaseIdentity& identity,
                           const std::function<std::string(const std::string&)>& sha256) {
  demand(text != nullptr, "Coordinator release identities are missing. This source build cannot install or activate.");
  demand(utf16Length(*text).value_or(kLongestManifest) < kLongestManifest, "Manifest bound");
  const json::Value said = json::read(*text);
  demand(said["schema"].is(1) && said["enabled"].is(true), "Activation not allocated");
  for (const char* name : {"hostSha256", "tavrinSha256", "nativeModelReviewSha256", "noticesSha256"}) {
    demand(isAllocated(said[name].text(), 64), std::string("Final review/hash identity missing: ") + name);
  }
  for (const char* name : {"sourceCommit", "nativeReview"}) {
    demand(isAllocated(said[name].text(), 40), "Final review source missing");
  }
  const bool candidate = !identity.appId.empty() && said["appId"].text() == identity.appId &&
                         said["tavrinName"].text() == "QIV Tavrin.exe" &&
                         said["registryHive"].text() == "CurrentUser" && said["registryView"].text() == "Registry64";
  demand(candidate, "Exact installed candidate identity required");
  demand(!identity.productGuid.empty() && said["registryKey"].text() == uninstallKey(identity.productGuid),
         "Confirmed NSIS key missing");
  for (const char* name : {"publisherThumbprint", "hostPublisherThumbprint"}) {
    demand(isAllocated(lowered(said[name].text()), 40), "Publisher certificate missing");
  }
  demand(!said["publisherName"].text().empty(), "Publisher missing");
  demand(isBuildVersion(said["buildVersion"].text()), "Final build missing");
  demand(said["noticesSha256"].text() == identity.noticesSha256 && sha256(notices) == identity.noticesSha256,
         "Complete reviewed notices differ");
  return {*text,
          notices,
          said["hostSha256"].text(),
          said["tavrinSha256"].text(),
          said["tavrinName"].text(),
          said["nativeReview"].text(),
          said["registryKey"].text(),
          said["publisherName"].text(),
          lowered(said["publisherThumbprint"].text()),
          lowered(said["hostPublisherThumbprint"].text()),
          said["buildVersion"].text()};
}

inline uint64_t requiredSpace(const ComponentPins& pins, const std::string& notices) {
  constexpr uint64_t kRecords = 65536;
  constexpr uint64_t kHeadroom = 512u << 20;
  uint64_t space = pins.model.bytes + pins.archive.bytes + notices.size() + kRecords + kHeadroom;
  for (const PinnedFile& file : pins.runtime) space += file.bytes;
  return space;
}

inline std::string gigabytes(uint64_t bytes) {
  const uint64_t megabytes = (bytes + 999999) / 1000000;
  char text[32];
  std::snprintf(text, sizeof text, "%llu.%03llu", static_cast<unsigned long long>(megabytes / 1000),
                static_cast<unsigned long long>(megabytes % 1000));
  return text;
}

inline std::string introduction(const Release& release, const ComponentPins& pins) {
  return "Optional Windows component for Tavrin " + release.buildVersion + ". Download: " +
         gigabytes(pins.model.bytes + pins.archive.bytes) + " GB; allow at least " +
         gigabytes(requiredSpace(pins, release.notices)) +
         " GB free disk. A previous component is retained during updates. CPU/RAM and stream impact still require beta "
         "acceptance.\r\nSupports existing frame position, width, opacity and borders. Does not generate artwork, "
         "confetti, snow or audio. Designs stay on this Windows creator profile. No download starts until you choose "
         "Install. Close Tavrin normally first.";
}
