// The completion program in its job: limited, without rights, and ended with the host.
#pragma once

#include "../DesignComponent/on_windows.h"

#include <atomic>
#include <string>
#include <vector>

#include "system.h"

// Reads one pipe on a thread of its own. What goes over the bound is dropped, and stops the run.
class PipeReader {
 public:
  PipeReader(HANDLE pipe, size_t most, std::atomic<bool>& overflow, std::atomic<bool>& stop)
      : pipe_(pipe), most_(most), overflow_(overflow), stop_(stop), thread_(CreateThread(nullptr, 0, run, this, 0, nullptr)) {
    requireWindows(static_cast<bool>(thread_), "Reader");
  }

  bool ends(int64_t within) const {
    return WaitForSingleObject(thread_.get(), static_cast<DWORD>(within)) == WAIT_OBJECT_0 && !failed_;
  }
  // A pipe that is being read can't be closed.
  void letGo() const { CancelSynchronousIo(thread_.get()); }
  const std::string& bytes() const { return bytes_; }

 private:
  static DWORD WINAPI run(void* reader) {
    static_cast<PipeReader*>(reader)->read();
    return 0;
  }

  void read() {
    char piece[4096];
    DWORD length = 0;
    while (ReadFile(pipe_, piece, sizeof piece, &length, nullptr)) {
      const size_t room = most_ - bytes_.size();
      bytes_.append(piece, length < room ? length : room);
      if (length <= room) continue;
      overflow_ = true;
      stop_ = true;
      return;
    }
    failed_ = GetLastError() != ERROR_BROKEN_PIPE;
  }

  HANDLE pipe_;
  size_t most_;
  std::atomic<bool>& overflow_;
  std::atomic<bool>& stop_;
  std::atomic<bool> failed_{false};
  std::string bytes_;
  // The last, since the thread uses everything above.
  OwnHandle thread_;
};

class Job {
 public:
  void create() {
    job_ = OwnHandle(CreateJobObjectW(nullptr, nullptr));
    requireWindows(static_cast<bool>(job_), "Job");
    constexpr SIZE_T kMemory = SIZE_T{4} << 30;
    JOBOBJECT_EXTENDED_LIMIT_INFORMATION limits{};
    limits.BasicLimitInformation.LimitFlags = JOB_OBJECT_LIMIT_KILL_ON_JOB_CLOSE | JOB_OBJECT_LIMIT_ACTIVE_PROCESS |
                                              JOB_OBJECT_LIMIT_PROCESS_MEMORY | JOB_OBJECT_LIMIT_JOB_MEMORY;
    limits.BasicLimitInformation.ActiveProcessLimit = 1;
    limits.ProcessMemoryLimit = kMemory;
    limits.JobMemoryLimit = kMemory;
    set(JobObjectExtendedLimitInformation, limits);
    // A fifth of the computer, in hundredths of a percent: the rest is the game's.
    JOBOBJECT_CPU_RATE_CONTROL_INFORMATION rate{};
    rate.ControlFlags = JOB_OBJECT_CPU_RATE_CONTROL_ENABLE | JOB_OBJECT_CPU_RATE_CONTROL_HARD_CAP;
    rate.CpuRate = 2000;
    set(JobObjectCpuRateControlInformation, rate);
    JOBOBJECT_BASIC_UI_RESTRICTIONS screen{};
    screen.UIRestrictionsClass = JOB_OBJECT_UILIMIT_HANDLES | JOB_OBJECT_UILIMIT_READCLIPBOARD |
                                 JOB_OBJECT_UILIMIT_WRITECLIPBOARD | JOB_OBJECT_UILIMIT_SYSTEMPARAMETERS |
                                 JOB_OBJECT_UILIMIT_DISPLAYSETTINGS | JOB_OBJECT_UILIMIT_GLOBALATOMS |
                                 JOB_OBJECT_UILIMIT_DESKTOP | JOB_OBJECT_UILIMIT_EXITWINDOWS;
    set(JobObjectBasicUIRestrictions, screen);
  }

  OwnHandle& handle() { return job_; }
  int active() const { return static_cast<int>(accounting().ActiveProcesses); }
  void terminate() const { requireWindows(TerminateJobObject(job_.get(), 1), "End job"); }

  JobUse use() const {
    JOBOBJECT_EXTENDED_LIMIT_INFORMATION limits;
    ask(JobObjectExtendedLimitInformation, limits);
    const auto times = accounting();
    constexpr double kPerMillisecond = 10000;
    const auto total = times.TotalUserTime.QuadPart + times.TotalKernelTime.QuadPart;
    return {static_cast<int64_t>(limits.PeakJobMemoryUsed), static_cast<double>(total) / kPerMillisecond};
  }

 private:
  template <typename Limits>
  void set(JOBOBJECTINFOCLASS about, Limits& limits) const {
    requireWindows(SetInformationJobObject(job_.get(), about, &limits, sizeof limits), "Job limits");
  }
  template <typename Said>
  void ask(JOBOBJECTINFOCLASS about, Said& said) const {
    requireWindows(QueryInformationJobObject(job_.get(), about, &said, sizeof said, nullptr), "Job accounting");
  }
  JOBOBJECT_BASIC_ACCOUNTING_INFORMATION accounting() const {
    JOBOBJECT_BASIC_ACCOUNTING_INFORMATION said;
    ask(JobObjectBasicAccountingInformation, said);
    return said;
  }

  OwnHandle job_;
};

struct Pipe {
  OwnHandle read;
  OwnHandle write;

  // Both ends can be inherited; the host's own is taken out of that again.
  void create(bool hostReads) {
    SECURITY_ATTRIBUTES inherited{sizeof inherited, nullptr, TRUE};
    requireWindows(CreatePipe(read.receive(), write.receive(), &inherited, 0), "Pipe");
    requireWindows(SetHandleInformation((hostReads ? read : write).get(), HANDLE_FLAG_INHERIT, 0), "Pipe");
  }
  bool close() {
    const bool one = read.close();
    return write.close() && one;
  }
};

// Everything that the worker gets beside its words.
class StartAttributes {
 public:
  static constexpr DWORD kCount = 3;

  StartAttributes() {
    SIZE_T length = 0;
    InitializeProcThreadAttributeList(nullptr, kCount, 0, &length);
    memory_.resize(length);
    requireWindows(InitializeProcThreadAttributeList(list(), kCount, 0, &length), "Attributes");
  }
  StartAttributes(const StartAttributes&) = delete;
  ~StartAttributes() { DeleteProcThreadAttributeList(list()); }

  LPPROC_THREAD_ATTRIBUTE_LIST list() { return reinterpret_cast<LPPROC_THREAD_ATTRIBUTE_LIST>(memory_.data()); }

  // The value must live as long as this.
  void set(DWORD_PTR about, void* value, size_t length) {
    requireWindows(UpdateProcThreadAttribute(list(), 0, about, value, length, nullptr, nullptr), "Attributes");
  }

 private:
  std::vector<char> memory_;
};

class Worker {
 public:
  Job job;

  void prepare() {
    input_.create(false);
    output_.create(true);
    errors_.create(true);
  }

  int64_t create(const std::string& program, const std::string& command, const Environment& surroundings,
                 const std::string& folder, PSID container) {
    SECURITY_CAPABILITIES capabilities{container, nullptr, 0, 0};
    HANDLE inherited[] = {input_.read.get(), output_.write.get(), errors_.write.get()};
    HANDLE jobs[] = {job.handle().get()};
    StartAttributes attributes;
    attributes.set(PROC_THREAD_ATTRIBUTE_SECURITY_CAPABILITIES, &capabilities, sizeof capabilities);
    attributes.set(PROC_THREAD_ATTRIBUTE_HANDLE_LIST, inherited, sizeof inherited);
    attributes.set(PROC_THREAD_ATTRIBUTE_JOB_LIST, jobs, sizeof jobs);

    STARTUPINFOEXW start{};
    start.StartupInfo.cb = sizeof start;
    start.StartupInfo.dwFlags = STARTF_USESTDHANDLES;
    start.StartupInfo.hStdInput = inherited[0];
    start.StartupInfo.hStdOutput = inherited[1];
    start.StartupInfo.hStdError = inherited[2];
    start.lpAttributeList = attributes.list();
    std::wstring words = wide(command);
    std::wstring block = blockOf(surroundings);
    constexpr DWORD kHow =
        CREATE_SUSPENDED | CREATE_NO_WINDOW | CREATE_UNICODE_ENVIRONMENT | EXTENDED_STARTUPINFO_PRESENT;
    PROCESS_INFORMATION created;
    requireWindows(CreateProcessW(wide(program).c_str(), words.data(), nullptr, nullptr, TRUE, kHow, block.data(),
                                  wide(folder).c_str(), &start.StartupInfo, &created),
                   "Start worker");
    process_ = OwnHandle(created.hProcess);
    thread_ = OwnHandle(created.hThread);
    return created.dwProcessId;
  }

  uint64_t verify(const std::string& program, PSID container) {
    BOOL inJob = FALSE;
    requireWindows(IsProcessInJob(process_.get(), job.handle().get(), &inJob), "Worker job");
    wchar_t path[32768];
    DWORD length = 32768;
    requireWindows(QueryFullProcessImageNameW(process_.get(), 0, path, &length), "Worker image");
    const std::wstring expected = wide(program);
    demand(inJob && CompareStringOrdinal(path, -1, expected.c_str(), -1, TRUE) == CSTR_EQUAL, "Worker differs");
    const OwnHandle token = tokenOf(process_.get());
    const auto contained = tokenSays(token.get(), TokenIsAppContainer);
    const auto capabilities = tokenSays(token.get(), TokenCapabilities);
    const auto identity = tokenSays(token.get(), TokenAppContainerSid);
    const PSID own = *reinterpret_cast<const PSID*>(identity.data());
    const bool confined = *reinterpret_cast<const DWORD*>(contained.data()) != 0 &&
                          reinterpret_cast<const TOKEN_GROUPS*>(capabilities.data())->GroupCount == 0 && own &&
                          EqualSid(own, container) && !isElevated(token.get());
    demand(confined, "Worker has more rights");
    FILETIME born, ended, kernel, user;
    requireWindows(GetProcessTimes(process_.get(), &born, &ended, &kernel, &user), "Worker times");
    return static_cast<uint64_t>(born.dwHighDateTime) << 32 | born.dwLowDateTime;
  }

  void readOutput(size_t mostOutput, size_t mostErrors, std::atomic<bool>& stop) {
    const bool closed = input_.close() && output_.write.close() && errors_.write.close();
    requireWindows(closed, "Pipe");
    readers_[0] = new PipeReader(output_.read.get(), mostOutput, overflow_, stop);
    readers_[1] = new PipeReader(errors_.read.get(), mostErrors, overflow_, stop);
  }

  void resume() const { requireWindows(ResumeThread(thread_.get()) == 1, "Resume worker"); }

  bool ends(int64_t within) const {
    return WaitForSingleObject(process_.get(), static_cast<DWORD>(within)) == WAIT_OBJECT_0;
  }

  int64_t exitCode() const {
    DWORD code = 1;
    requireWindows(GetExitCodeProcess(process_.get(), &code), "Exit code");
    return code;
  }

  bool outputEnds(int64_t within) const {
    for (const PipeReader* reader : readers_) {
      if (reader && !reader->ends(within)) return false;
    }
    return true;
  }
  bool overflowed() const { return overflow_; }
  // Only what a reader has finished is safe to look at.
  std::string outputOf(int pipe) const {
    return readers_[pipe] && readers_[pipe]->ends(0) ? readers_[pipe]->bytes() : std::string();
  }

  bool closeHandles() {
    constexpr int64_t kSettles = 2000;
    for (const PipeReader* reader : readers_) {
      if (reader && !reader->ends(kSettles)) reader->letGo();
    }
    bool closed = true;
    for (OwnHandle* handle : {&thread_, &process_, &job.handle()}) closed = handle->close() && closed;
    for (Pipe* pipe : {&input_, &output_, &errors_}) closed = pipe->close() && closed;
    return closed;
  }

 private:
  static std::wstring blockOf(const Environment& surroundings) {
    std::wstring block;
    for (const auto& [name, value] : surroundings) block += wide(name + "=" + value) + L'\0';
    return block + L'\0';
  }

  Pipe input_;
  Pipe output_;
  Pipe errors_;
  OwnHandle process_;
  OwnHandle thread_;
  std::atomic<bool> overflow_{false};
  // They live as long as the program: one that is stuck must keep what it reads into.
  PipeReader* readers_[2] = {};
};
