// Where the component comes from, and how its two files are fetched.
#pragma once

#include <algorithm>
#include <cstdint>
#include <optional>
#include <string>

#include "../DesignComponent/pins.h"
#include "../Shared/failure.h"
#include "../Shared/text.h"

inline const std::string kArchiveAddress =
    "https://github.com/ggml-org/llama.cpp/releases/download/b11669/llama-b11669-bin-win-cpu-x64.zip";
// The revision is unallocated, like the model's digest.
inline const std::string kModelAddress = "https://huggingface.co/Qwen/Qwen2.5-1.5B-Instruct-GGUF/resolve/" +
                                         kUnallocatedCommit + "/qwen2.5-1.5b-instruct-q8_0.gguf";

// The two publishers, and those who keep their files.
inline const char* const kDownloadHosts[] = {
    "github.com",           "objects.githubusercontent.com", "release-assets.githubusercontent.com",
    "huggingface.co",       "cdn-lfs.huggingface.co",        "cdn-lfs.hf.co",
    "cdn-lfs-us-1.hf.co",   "cas-bridge.xethub.hf.co",
};

inline std::string hostOf(const std::string& address) {
  const std::string scheme = "https://";
  if (lowered(address.substr(0, scheme.size())) != scheme) return {};
  std::string authority = address.substr(scheme.size(), address.find_first_of("/?#", scheme.size()) - scheme.size());
  const size_t port = authority.find(':');
  if (port != std::string::npos && authority.substr(port) != ":443") return {};
  return lowered(authority.substr(0, port));
}

// The address that an answer leads on to. Another server than the listed ones is never asked.
inline std::string redirected(const std::string& from, const std::string& location) {
  demand(!location.empty(), "Transfer redirect limit");
  const bool path = location[0] == '/' && location.compare(0, 2, "//") != 0;
  const std::string next = path ? "https://" + hostOf(from) + location : location;
  const std::string host = hostOf(next);
  const bool known = std::any_of(std::begin(kDownloadHosts), std::end(kDownloadHosts),
                                 [&](const char* listed) { return host == listed; });
  demand(known, "Unreviewed redirect host; no alternate mirror");
  return next;
}

struct Answer {
  int status = 0;
  std::string location;
  std::optional<uint64_t> length;
};

// One transfer at a time. Each call fails once the time is over or the creator has cancelled.
class Web {
 public:
  virtual ~Web() = default;
  // Sends nothing that tells who asks, and follows nothing by itself.
  virtual Answer ask(const std::string& address) = 0;
  // Nothing at the end.
  virtual std::string read(size_t most) = 0;
};

// A file that is being written.
class Target {
 public:
  virtual ~Target() = default;
  virtual void write(const std::string& piece) = 0;
  // Everything is on the disk then.
  virtual void finish() = 0;
  virtual uint64_t freeSpace() = 0;
};

inline void askThrough(Web& web, std::string address, uint64_t size) {
  constexpr int kMostRedirects = 5;
  for (int redirects = 0;; ++redirects) {
    const Answer answer = web.ask(address);
    if (answer.status >= 300 && answer.status < 400) {
      demand(redirects < kMostRedirects, "Transfer redirect limit");
      address = redirected(address, answer.location);
      continue;
    }
    demand(answer.status >= 200 && answer.status < 300, "Transfer refused: " + std::to_string(answer.status));
    demand(answer.length.value_or(size) == size, "Transfer size changed");
    return;
  }
}

// Writes exactly the pinned number of bytes. Whether they are the right ones is checked afterwards.
inline void download(Web& web, const std::string& address, Target& target, uint64_t size) {
  constexpr size_t kPiece = 65536;
  constexpr uint64_t kLook = 16u << 20;
  constexpr uint64_t kHeadroom = 512u << 20;
  askThrough(web, address, size);
  uint64_t total = 0;
  uint64_t nextLook = 0;
  for (std::string piece = web.read(kPiece); !piece.empty(); piece = web.read(kPiece)) {
    total += piece.size();
    demand(total <= size, "Transfer exceeds fixed byte limit");
    target.write(piece);
    if (total < nextLook) continue;
    nextLook = total + kLook;
    demand(target.freeSpace() > size - total + kHeadroom, "Free disk fell below transfer headroom; stopping safely");
  }
  demand(total == size, "Transfer truncated");
  target.finish();
}
