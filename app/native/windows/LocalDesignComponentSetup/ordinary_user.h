// Whether this computer, and whoever has started the setup, can have the component.
#pragma once

#include "../DesignComponent/on_windows.h"

#include <sddl.h>

#include <string>

// What the processor really is; programs for others run on some computers too, slowly.
inline bool isNativeAmd64() {
  using Ask = BOOL(WINAPI*)(HANDLE, USHORT*, USHORT*);
  const FARPROC found = GetProcAddress(GetModuleHandleW(L"kernel32.dll"), "IsWow64Process2");
  if (const auto ask = reinterpret_cast<Ask>(reinterpret_cast<void*>(found))) {
    USHORT process = 0;
    USHORT machine = 0;
    return ask(GetCurrentProcess(), &process, &machine) && machine == IMAGE_FILE_MACHINE_AMD64;
  }
  SYSTEM_INFO computer;
  GetNativeSystemInfo(&computer);
  return computer.wProcessorArchitecture == PROCESSOR_ARCHITECTURE_AMD64;
}

inline std::string userOf(HANDLE token) {
  const auto said = tokenSays(token, TokenUser);
  LPWSTR text = nullptr;
  requireWindows(ConvertSidToStringSidW(reinterpret_cast<const TOKEN_USER*>(said.data())->User.Sid, &text),
                 "Token inaccessible");
  const std::string sid = narrow(text);
  LocalFree(text);
  return sid;
}

inline void requireOrdinaryUser() {
  static_assert(sizeof(void*) == 8, "Windows x64 required");
  demand(supportsAvx2(), "This local component requires AVX2 support. Manual editing remains available.");
  demand(isNativeAmd64(), "Native AMD64 required; emulation is not accepted");
  OwnHandle token = tokenOf(GetCurrentProcess());
  const std::string user = userOf(token.get());
  DWORD session = 0;
  const bool interactive = ProcessIdToSessionId(GetCurrentProcessId(), &session) && session != 0;
  const bool service = user == "S-1-5-18" || user == "S-1-5-19" || user == "S-1-5-20" ||
                       user.rfind("S-1-5-80-", 0) == 0 || user.rfind("S-1-5-82-", 0) == 0;
  demand(interactive && !service, "Ordinary interactive user required");
  demand(!isElevated(token.get()), "Do not run as administrator");
  demand(token.close(), "Token close failed");
}
