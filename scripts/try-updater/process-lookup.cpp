// In the place of the installer system's process plug-in: pushes 0 when a program of that name runs, else 603.
#include <windows.h>

#include <tlhelp32.h>

#include <string>

namespace {

struct Stack {
  Stack* next;
  wchar_t text[1];
};

bool runs(const std::wstring& name) {
  const HANDLE list = CreateToolhelp32Snapshot(TH32CS_SNAPPROCESS, 0);
  PROCESSENTRY32W entry = {};
  entry.dwSize = sizeof entry;
  bool found = false;
  for (BOOL more = Process32FirstW(list, &entry); more && !found; more = Process32NextW(list, &entry)) {
    found = lstrcmpiW(entry.szExeFile, name.c_str()) == 0;
  }
  CloseHandle(list);
  return found;
}

}  // namespace

extern "C" __declspec(dllexport) void _FindProcess(HWND, int, wchar_t*, Stack** top) {
  // The answer takes the place of the name, which is longer.
  lstrcpyW((*top)->text, runs((*top)->text) ? L"0" : L"603");
}

extern "C" __declspec(dllexport) void _Unload(HWND, int, wchar_t*, Stack**) {}
