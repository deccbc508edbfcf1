// Which run of which program a window or a sound belongs to.
#pragma once

#include <windows.h>

#include <cstdint>
#include <memory>
#include <string>

struct HandleCloser {
  void operator()(HANDLE handle) const { CloseHandle(handle); }
};
using Handle = std::unique_ptr<void, HandleCloser>;

// When the process started, which tells it from a later one with the same id. 0 when it can't be told.
inline uint64_t startOf(DWORD pid) {
  const Handle process(OpenProcess(PROCESS_QUERY_LIMITED_INFORMATION, FALSE, pid));
  FILETIME created, exited, kernel, user;
  if (!process || !GetProcessTimes(process.get(), &created, &exited, &kernel, &user)) return 0;
  // A process that has ended stays known as long as somebody holds a handle to it. This one may not be waited for.
  DWORD exit = 0;
  if (!GetExitCodeProcess(process.get(), &exit) || exit != STILL_ACTIVE) return 0;
  return (static_cast<uint64_t>(created.dwHighDateTime) << 32) | created.dwLowDateTime;
}

struct Target {
  uintptr_t window = 0;
  DWORD pid = 0;
  uint64_t created = 0;

  bool operator==(const Target& other) const {
    return window == other.window && pid == other.pid && created == other.created;
  }
};

inline std::string asJson(const Target& target) {
  return "{\"window\":\"" + std::to_string(target.window) + "\",\"pid\":" + std::to_string(target.pid) +
         ",\"created\":\"" + std::to_string(target.created) + "\"}";
}

// Nothing for a window that can't be seen, or belongs to the process that is left alone.
inline Target targetOf(HWND window, DWORD excluded) {
  DWORD pid = 0;
  if (!IsWindow(window) || !IsWindowVisible(window)) return {};
  GetWindowThreadProcessId(window, &pid);
  const uint64_t created = pid == 0 || pid == excluded ? 0 : startOf(pid);
  if (created == 0) return {};
  return {reinterpret_cast<uintptr_t>(window), pid, created};
}
