// Runs the app's host program once, to see whether a component works.
#pragma once

#include "../DesignComponent/on_windows.h"

#include <atomic>
#include <string>

#include "machine.h"

// Reads a pipe to its end on a thread of its own. Beyond the bound it only goes on reading.
class WholeOutput {
 public:
  WholeOutput(OwnHandle pipe, size_t most) : pipe_(std::move(pipe)), most_(most) {}

  void start() {
    thread_ = OwnHandle(CreateThread(nullptr, 0, run, this, 0, nullptr));
    requireWindows(static_cast<bool>(thread_), "Reader");
  }
  bool ends(DWORD within) const { return WaitForSingleObject(thread_.get(), within) == WAIT_OBJECT_0; }
  bool overflowed() const { return length_ > most_; }
  const std::string& bytes() const { return bytes_; }

 private:
  static DWORD WINAPI run(void* output) {
    static_cast<WholeOutput*>(output)->read();
    return 0;
  }
  void read() {
    char piece[4096];
    DWORD length = 0;
    while (ReadFile(pipe_.get(), piece, sizeof piece, &length, nullptr)) {
      length_ += length;
      if (length_ <= most_) bytes_.append(piece, length);
    }
  }

  OwnHandle pipe_;
  size_t most_;
  size_t length_ = 0;
  std::string bytes_;
  OwnHandle thread_;
};

class HostProcess {
 public:
  HostProcess(const std::string& program, const std::string& component) {
    OwnHandle input;
    OwnHandle output;
    OwnHandle errors;
    OwnHandle readOutput;
    OwnHandle readErrors;
    makePipe(input, input_, input_);
    makePipe(readOutput, output, readOutput);
    makePipe(readErrors, errors, readErrors);
    output_ = new WholeOutput(std::move(readOutput), 65536);
    errors_ = new WholeOutput(std::move(readErrors), 16384);

    STARTUPINFOW start{};
    start.cb = sizeof start;
    start.dwFlags = STARTF_USESTDHANDLES;
    start.hStdInput = input.get();
    start.hStdOutput = output.get();
    start.hStdError = errors.get();
    std::wstring words = L"\"" + wide(program) + L"\"";
    std::wstring surroundings = surroundingsIn(component + "\\work");
    PROCESS_INFORMATION created;
    const BOOL started = CreateProcessW(wide(program).c_str(), words.data(), nullptr, nullptr, TRUE,
                                        CREATE_NO_WINDOW | CREATE_UNICODE_ENVIRONMENT, surroundings.data(),
                                        wide(component + "\\runtime").c_str(), &start, &created);
    demand(started, "Health host failed to start");
    process_ = OwnHandle(created.hProcess);
    CloseHandle(created.hThread);
    output_->start();
    errors_->start();
  }

  void write(const std::string& line) const {
    DWORD length = 0;
    // One that has ended hears nothing more, and says so by its exit.
    WriteFile(input_.get(), line.data(), static_cast<DWORD>(line.size()), &length, nullptr);
  }

  HostRun finish(const std::atomic<bool>& stop) {
    constexpr DWORD kSlice = 40;
    constexpr ULONGLONG kLimit = 34000;
    constexpr ULONGLONG kPatience = 30000;
    const ULONGLONG began = GetTickCount64();
    bool asked = false;
    HostRun run;
    while (!run.exited && GetTickCount64() - began < kLimit) {
      run.exited = WaitForSingleObject(process_.get(), kSlice) == WAIT_OBJECT_0;
      if (run.exited || asked || (!stop && GetTickCount64() - began < kPatience)) continue;
      write("cancel\n");
      asked = true;
    }
    if (!run.exited) return run;
    input_.close();
    constexpr DWORD kCloses = 2000;
    run.closed = output_->ends(kCloses) && errors_->ends(kCloses);
    if (!run.closed) return run;
    DWORD status = 1;
    requireWindows(GetExitCodeProcess(process_.get(), &status), "Exit code");
    run.status = status;
    run.overflowed = output_->overflowed() || errors_->overflowed();
    run.output = output_->bytes();
    run.errors = errors_->bytes();
    return run;
  }

 private:
  static void makePipe(OwnHandle& read, OwnHandle& write, const OwnHandle& own) {
    SECURITY_ATTRIBUTES inherited{sizeof inherited, nullptr, TRUE};
    requireWindows(CreatePipe(read.receive(), write.receive(), &inherited, 0) &&
                       SetHandleInformation(own.get(), HANDLE_FLAG_INHERIT, 0),
                   "Pipe");
  }

  static std::wstring surroundingsIn(const std::string& work) {
    std::wstring block;
    for (const std::string& entry :
         {"SystemRoot=" + windowsFolder(), "TEMP=" + work, "TMP=" + work, "WINDIR=" + windowsFolder()}) {
      block += wide(entry) + L'\0';
    }
    return block + L'\0';
  }

  OwnHandle input_;
  OwnHandle process_;
  // They live as long as this program: one that is stuck must keep what it reads into.
  WholeOutput* output_;
  WholeOutput* errors_;
};
