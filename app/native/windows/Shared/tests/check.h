// The least that a test needs.
#pragma once

#include <functional>
#include <iostream>
#include <string>

inline int failedChecks = 0;

#define CHECK(what) check(static_cast<bool>(what), #what, __FILE__, __LINE__)

inline void check(bool holds, const std::string& what, const char* file, int line) {
  if (holds) return;
  ++failedChecks;
  std::cerr << file << ":" << line << ": " << what << "\n";
}

// The sentence with which `work` refuses; "done" when it doesn't.
inline std::string refusalOf(const std::function<void()>& work) {
  try {
    work();
    return "done";
  } catch (const std::exception& refusal) {
    return refusal.what();
  }
}

inline int reportChecks() {
  if (failedChecks > 0) std::cerr << failedChecks << " checks failed.\n";
  return failedChecks > 0 ? 1 : 0;
}
