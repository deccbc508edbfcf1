// What the app asks of one run.
#pragma once

#include <string>

#include "../Shared/json.h"

constexpr size_t kLongestRequest = 16384;
constexpr size_t kPromptBound = 8192;

struct Request {
  std::string nonce;
  // Else the runtime only reports its version, and no model is used.
  bool completion = false;
  std::string root;
  std::string prompt;
};

// 32 digits, alone, with hyphens, or with hyphens between brackets.
inline bool isGuid(const std::string& text) {
  std::string inner = lowered(text);
  const std::string ends = inner.empty() ? "" : std::string() + inner.front() + inner.back();
  if (inner.size() == 38 && (ends == "{}" || ends == "()")) inner = inner.substr(1, 36);
  if (inner.size() == 36) {
    for (const size_t hyphen : {23, 18, 13, 8}) {
      if (inner[hyphen] != '-') return false;
      inner.erase(hyphen, 1);
    }
  }
  return isHex(inner, 32);
}

// What could be read stays in `request` when the rest is refused, so that the receipt can name its run.
inline void readRequest(const std::string& line, Request& request) {
  demand(utf16Length(line).value_or(kLongestRequest + 1) <= kLongestRequest, "Request bound");
  const json::Value said = json::read(line);
  demand(said.size() == 6 && said["version"].is(1) && said["hostSha256"].as<std::string>(), "Request form");
  const std::string stage = said["stage"].text();
  demand(stage == "completion" || stage == "version", "Request stage");
  request.completion = stage == "completion";
  demand(isGuid(said["nonce"].text()), "Request nonce");
  request.nonce = said["nonce"].text();
  demand(said["root"].as<std::string>() && said["prompt"].as<std::string>(), "Request form");
  request.root = said["root"].text();
  request.prompt = said["prompt"].text();
  demand(*utf16Length(request.prompt) < kPromptBound, "Request prompt");
}
