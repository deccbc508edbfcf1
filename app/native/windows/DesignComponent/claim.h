// Who holds the component: one run, or the setup.
#pragma once

#include <string>

#include "../Shared/json.h"

constexpr size_t kLongestClaim = 1024;

inline std::string claimText(const std::string& nonce) {
  return json::write(json::Members{{"version", 1}, {"nonce", nonce}});
}

inline bool claimsFor(const std::string& text, const std::string& nonce) {
  if (text.size() > kLongestClaim) return false;
  try {
    const json::Value claim = json::read(text);
    return claim.size() == 2 && claim["version"].is(1) && !nonce.empty() && claim["nonce"].text() == nonce;
  } catch (const Failure&) {
    return false;
  }
}
