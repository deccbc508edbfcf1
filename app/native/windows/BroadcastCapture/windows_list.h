// Finds windows: all that can be seen, or the one that fills a screen.
#pragma once

#include <dwmapi.h>

#include <cstdlib>
#include <cwchar>
#include <functional>
#include <string>

#include "processes.h"

constexpr int kMostWindows = 256;

// From the topmost on, until `each` answers false.
inline void eachWindow(const std::function<bool(HWND)>& each) {
  const auto next = [](HWND window, LPARAM found) -> BOOL {
    return (*reinterpret_cast<const std::function<bool(HWND)>*>(found))(window);
  };
  EnumWindows(next, reinterpret_cast<LPARAM>(&each));
}

inline std::string inventory(DWORD excluded) {
  std::string entries;
  int count = 0;
  eachWindow([&](HWND window) {
    const Target target = targetOf(window, excluded);
    if (target.created != 0) {
      entries += (count == 0 ? "" : ",") + asJson(target);
      count += 1;
    }
    return count < kMostWindows;
  });
  return "[" + entries + "]";
}

inline bool isDesktop(HWND window) {
  wchar_t name[128] = {};
  GetClassNameW(window, name, 128);
  for (const wchar_t* known : {L"Progman", L"WorkerW", L"Shell_TrayWnd"}) {
    if (std::wcscmp(name, known) == 0) return true;
  }
  return false;
}

inline bool fillsScreen(HWND window) {
  constexpr int kTolerance = 2;
  RECT bounds;
  if (FAILED(DwmGetWindowAttribute(window, DWMWA_EXTENDED_FRAME_BOUNDS, &bounds, sizeof bounds)) &&
      !GetWindowRect(window, &bounds)) {
    return false;
  }
  MONITORINFO screen = {};
  screen.cbSize = sizeof screen;
  const HMONITOR monitor = MonitorFromWindow(window, MONITOR_DEFAULTTONULL);
  if (!monitor || !GetMonitorInfoW(monitor, &screen)) return false;
  const RECT& whole = screen.rcMonitor;
  return std::abs(bounds.left - whole.left) <= kTolerance && std::abs(bounds.top - whole.top) <= kTolerance &&
         std::abs(bounds.right - whole.right) <= kTolerance && std::abs(bounds.bottom - whole.bottom) <= kTolerance;
}

// The window as a target when it is fullscreen, or nothing.
inline Target fullscreenTarget(HWND window, DWORD excluded) {
  if (!IsWindow(window) || !IsWindowVisible(window) || IsIconic(window) || isDesktop(window)) return {};
  DWORD cloaked = 0;
  DwmGetWindowAttribute(window, DWMWA_CLOAKED, &cloaked, sizeof cloaked);
  const bool hasTitle = (GetWindowLongPtrW(window, GWL_STYLE) & WS_CAPTION) == WS_CAPTION;
  if (cloaked || hasTitle || !fillsScreen(window)) return {};
  return targetOf(window, excluded);
}

// The window in front; else the last one, as long as it fills a screen; else the topmost that does.
inline Target chooseFullscreen(const Target& last, DWORD excluded) {
  Target found = fullscreenTarget(GetForegroundWindow(), excluded);
  if (found.created == 0) found = fullscreenTarget(reinterpret_cast<HWND>(last.window), excluded);
  if (found.created != 0) return found;
  int looked = 0;
  eachWindow([&](HWND window) {
    found = fullscreenTarget(window, excluded);
    looked += 1;
    return found.created == 0 && looked < kMostWindows;
  });
  return found;
}
