// Runs the design component's model once, confined, for the app that has started this program.

#include "run.h"
#include "windows_system.h"

namespace {

constexpr size_t kMostRequestBytes = 3 * kLongestRequest;

bool print(const std::string& line) {
  DWORD length = 0;
  return WriteFile(GetStdHandle(STD_OUTPUT_HANDLE), line.data(), static_cast<DWORD>(line.size()), &length, nullptr) &&
         length == line.size();
}

}  // namespace

int main() {
  const StandardInput input;
  // It must outlive the thread that waits for a stop, which ends with the program.
  auto& system = *new WindowsSystem(input);
  Run run(system);
  const bool reported = print(receiptText(run.execute(input.line(kMostRequestBytes))) + "\n");
  // Without the destructors of the C++ runtime: threads may still be at work.
  ExitProcess(reported ? run.exitStatus() : 2);
}
