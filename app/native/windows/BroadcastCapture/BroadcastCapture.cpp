// Tells the app what only Windows knows: windows, the fullscreen one, a program's sound, the graphics card's load.
// It captures no picture, and leaves the app itself alone.

#include <atomic>
#include <cstdint>
#include <cstdio>
#include <iostream>
#include <sstream>
#include <string>
#include <vector>

#include "gpu_load.h"
#include "processes.h"
#include "program_sound.h"
#include "windows_list.h"

namespace {

enum Exit { kDone = 0, kFailed = 1, kUsage = 2, kRefused = 3 };

std::atomic<bool> running{true};

// The app ends this program by a "q", or by ending itself.
DWORD WINAPI waitForEnd(void*) {
  int sign = 0;
  while ((sign = std::getchar()) != EOF && sign != 'q') {
  }
  running = false;
  return 0;
}

void listenForEnd() {
  const Handle thread(CreateThread(nullptr, 0, waitForEnd, nullptr, 0, nullptr));
  if (!thread) throw Refusal(HRESULT_FROM_WIN32(GetLastError()));
}

void print(const std::string& line) {
  std::fputs((line + "\n").c_str(), stdout);
  std::fflush(stdout);
}

// 0 for whatever is no number of that size.
uint64_t numberOf(const std::string& word, uint64_t most) {
  uint64_t number = 0;
  for (const char sign : word) {
    if (sign < '0' || sign > '9') return 0;
    const uint64_t digit = sign - '0';
    if (number > (most - digit) / 10) return 0;
    number = number * 10 + digit;
  }
  return number;
}

DWORD pidOf(const std::string& word) { return static_cast<DWORD>(numberOf(word, UINT32_MAX)); }

int tellProcess(DWORD pid) {
  print("{\"pid\":" + std::to_string(pid) + ",\"created\":\"" + std::to_string(startOf(pid)) + "\"}");
  return kDone;
}

int watch(DWORD excluded) {
  SetThreadDpiAwarenessContext(DPI_AWARENESS_CONTEXT_PER_MONITOR_AWARE_V2);
  listenForEnd();
  Target last;
  for (bool first = true; running; first = false) {
    const Target found = chooseFullscreen(last, excluded);
    if (first || !(found == last)) print(asJson(found));
    last = found;
    Sleep(150);
  }
  return kDone;
}

int hear(DWORD excluded, DWORD pid, uint64_t created) {
  if (pid == 0 || pid == excluded || created == 0 || startOf(pid) != created) return kRefused;
  listenForEnd();
  require(CoInitializeEx(nullptr, COINIT_MULTITHREADED));
  try {
    ProgramSound(pid, created).stream(running);
  } catch (const Refusal&) {
    // A program that quits may take its sound away before anybody could notice that it is gone.
    if (startOf(pid) == created) throw;
  }
  return kDone;
}

void printLoad(const std::optional<double>& percent) {
  std::ostringstream line;
  line << "{\"gpuPercent\":";
  if (percent) {
    line << *percent;
  } else {
    line << "null";
  }
  line << ",\"basis\":\"busiest-engine\"}";
  print(line.str());
}

int tellLoad() {
  listenForEnd();
  GpuLoad load;
  if (load.ready()) load.read();
  printLoad({});
  while (load.ready() && running) {
    for (int tenth = 0; tenth < 10 && running; tenth += 1) Sleep(100);
    if (running) printLoad(load.read());
  }
  return kDone;
}

int run(const std::vector<std::string>& words) {
  const DWORD excluded = words.size() < 2 ? 0 : pidOf(words[1]);
  if (excluded == 0) return kUsage;
  const std::string& command = words[0];
  if (command == "process-info" && words.size() == 3) return tellProcess(pidOf(words[2]));
  if (command == "audio" && words.size() == 4) return hear(excluded, pidOf(words[2]), numberOf(words[3], UINT64_MAX));
  if (words.size() != 2) return kUsage;
  if (command == "watch") return watch(excluded);
  if (command == "performance") return tellLoad();
  if (command != "inventory") return kUsage;
  print(inventory(excluded));
  return kDone;
}

}  // namespace

int main(int count, char** words) {
  try {
    const int result = run({words + 1, words + count});
    std::fflush(stdout);
    // The thread that listens for the end may wait for ever.
    _exit(result);
  } catch (const Refusal& refusal) {
    std::fprintf(stderr, "Windows capture failed (0x%lx). No fallback source was selected.\n",
                 static_cast<unsigned long>(refusal.code));
  } catch (const std::exception&) {
    std::fputs("Windows capture is unavailable. No fallback source was selected.\n", stderr);
  }
  _exit(kFailed);
}
