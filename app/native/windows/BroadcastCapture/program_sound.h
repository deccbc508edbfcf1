// Hears one program, with everything that it has started.
#pragma once

// Before the sound headers, which need its types.
#include <windows.h>

#include <audioclient.h>
#include <fcntl.h>
#include <io.h>
#include <mmdeviceapi.h>

#include <atomic>
#include <cstdio>
#include <vector>

#include "../Shared/refusal.h"
#include "processes.h"

constexpr DWORD kRate = 48000;
constexpr DWORD kFrameBytes = 8;

// The compiler's headers don't know these parts of Windows yet.
constexpr wchar_t kProgramDevice[] = L"VAD\\Process_Loopback";
struct ProgramChoice {
  DWORD kind;  // 1: hear a program
  DWORD pid;
  DWORD without;  // 0: with what it has started
};
using ActivateSound = HRESULT(WINAPI*)(LPCWSTR, REFIID, PROPVARIANT*, IActivateAudioInterfaceCompletionHandler*,
                                       IActivateAudioInterfaceAsyncOperation**);

// Windows answers on a thread of its own.
class Answer final : public IActivateAudioInterfaceCompletionHandler {
 public:
  Answer() : came_(CreateEventW(nullptr, TRUE, FALSE, nullptr)) {}

  bool within(DWORD milliseconds) const { return WaitForSingleObject(came_.get(), milliseconds) == WAIT_OBJECT_0; }

  STDMETHODIMP ActivateCompleted(IActivateAudioInterfaceAsyncOperation*) override {
    SetEvent(came_.get());
    return S_OK;
  }
  STDMETHODIMP QueryInterface(REFIID wanted, void** object) override {
    // Says that any thread may call it. No compiler knows this name everywhere.
    static const GUID agile = {0x94ea2b94, 0xe9cc, 0x49e0, {0xc0, 0xff, 0xee, 0x64, 0xca, 0x8f, 0x5b, 0x90}};
    const bool known = IsEqualGUID(wanted, __uuidof(IUnknown)) || IsEqualGUID(wanted, agile) ||
                       IsEqualGUID(wanted, __uuidof(IActivateAudioInterfaceCompletionHandler));
    *object = known ? this : nullptr;
    if (!known) return E_NOINTERFACE;
    AddRef();
    return S_OK;
  }
  STDMETHODIMP_(ULONG) AddRef() override { return ++references_; }
  STDMETHODIMP_(ULONG) Release() override {
    const ULONG left = --references_;
    if (left == 0) delete this;
    return left;
  }

 private:
  ~Answer() = default;
  const Handle came_;
  std::atomic<ULONG> references_{1};
};

inline void openProgram(DWORD pid, Reference<IAudioClient>& client) {
  const HMODULE library = LoadLibraryExW(L"mmdevapi.dll", nullptr, LOAD_LIBRARY_SEARCH_SYSTEM32);
  const FARPROC found = library ? GetProcAddress(library, "ActivateAudioInterfaceAsync") : nullptr;
  if (!found) throw Refusal(E_NOTIMPL);
  const auto activate = reinterpret_cast<ActivateSound>(reinterpret_cast<void*>(found));

  ProgramChoice choice = {1, pid, 0};
  PROPVARIANT wish = {};
  wish.vt = VT_BLOB;
  wish.blob.cbSize = sizeof choice;
  wish.blob.pBlobData = reinterpret_cast<BYTE*>(&choice);
  Reference<Answer> answer;
  *answer.receive() = new Answer();
  Reference<IActivateAudioInterfaceAsyncOperation> operation;
  require(activate(kProgramDevice, __uuidof(IAudioClient), &wish, &*answer, operation.receive()));
  if (!answer->within(10000)) throw Refusal(HRESULT_FROM_WIN32(ERROR_TIMEOUT));
  HRESULT result = E_FAIL;
  Reference<IUnknown> opened;
  require(operation->GetActivateResult(&result, opened.receive()));
  require(result);
  require(opened->QueryInterface(__uuidof(IAudioClient), reinterpret_cast<void**>(client.receive())));
}

inline void write(const void* bytes, size_t length) {
  if (std::fwrite(bytes, 1, length, stdout) != length) throw Refusal(HRESULT_FROM_WIN32(ERROR_BROKEN_PIPE));
}

class ProgramSound {
 public:
  ProgramSound(DWORD pid, uint64_t created) : pid_(pid), created_(created) {}

  void stream(const std::atomic<bool>& running) {
    openProgram(pid_, client_);
    WAVEFORMATEX format = {WAVE_FORMAT_IEEE_FLOAT, 2, kRate, kRate * kFrameBytes, kFrameBytes, 32, 0};
    // The conversion that Windows does by itself; the headers of older compilers lack its name.
    constexpr DWORD convert = 0x80000000;
    require(client_->Initialize(AUDCLNT_SHAREMODE_SHARED,
                                AUDCLNT_STREAMFLAGS_LOOPBACK | AUDCLNT_STREAMFLAGS_EVENTCALLBACK | convert, 0, 0,
                                &format, nullptr));
    const Handle more(CreateEventW(nullptr, FALSE, FALSE, nullptr));
    require(client_->SetEventHandle(more.get()));
    require(client_->GetService(__uuidof(IAudioCaptureClient), reinterpret_cast<void**>(capture_.receive())));
    if (!isSame()) throw Refusal(E_ACCESSDENIED);
    require(client_->Start());
    _setmode(_fileno(stdout), _O_BINARY);
    write("QIVA48000", 9);
    while (running && isSame()) {
      if (WaitForSingleObject(more.get(), 250) == WAIT_FAILED) throw Refusal(HRESULT_FROM_WIN32(GetLastError()));
      while (running && passOn()) {
      }
      std::fflush(stdout);
    }
    client_->Stop();
  }

 private:
  bool isSame() const { return startOf(pid_) == created_; }

  // False when nothing is waiting, or the program is gone.
  bool passOn() {
    UINT32 frames = 0;
    require(capture_->GetNextPacketSize(&frames));
    if (frames == 0) return false;
    BYTE* sound = nullptr;
    DWORD flags = 0;
    require(capture_->GetBuffer(&sound, &frames, &flags, nullptr, nullptr));
    const bool same = isSame();
    const size_t length = static_cast<size_t>(frames) * kFrameBytes;
    if (length > kRate * kFrameBytes) throw Refusal(HRESULT_FROM_WIN32(ERROR_BUFFER_OVERFLOW));
    if (same && (flags & AUDCLNT_BUFFERFLAGS_SILENT)) {
      silence_.assign(length, 0);
      write(silence_.data(), length);
    } else if (same) {
      write(sound, length);
    }
    require(capture_->ReleaseBuffer(frames));
    return same;
  }

  const DWORD pid_;
  const uint64_t created_;
  Reference<IAudioClient> client_;
  Reference<IAudioCaptureClient> capture_;
  std::vector<char> silence_;
};
