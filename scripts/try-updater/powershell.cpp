// In PowerShell's place, which Wine doesn't have: answers the helper's two questions. That the app has ended is taken for
// granted.
#include <windows.h>

#include <cstdio>
#include <string>
#include <vector>

int wmain() {
  if (std::wstring(GetCommandLineW()).find(L"ProductVersion") == std::wstring::npos) return 0;
  wchar_t program[4096];
  if (!GetEnvironmentVariableW(L"QIV_EXE", program, 4096)) return 1;
  const DWORD size = GetFileVersionInfoSizeW(program, nullptr);
  std::vector<char> info(size);
  VS_FIXEDFILEINFO* version = nullptr;
  UINT length = 0;
  if (!size || !GetFileVersionInfoW(program, 0, size, info.data())) return 1;
  if (!VerQueryValueW(info.data(), L"\\", reinterpret_cast<void**>(&version), &length)) return 1;
  const DWORD high = version->dwProductVersionMS, low = version->dwProductVersionLS;
  printf("%d.%d.%d.%d\r\n", HIWORD(high), LOWORD(high), HIWORD(low), LOWORD(low));
  return 0;
}
