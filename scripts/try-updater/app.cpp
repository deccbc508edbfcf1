// In the app's place: notes beside itself that it was opened, and stays open while a file "stay" lies there.
#include <windows.h>

#include <string>

int wmain() {
  wchar_t self[4096];
  GetModuleFileNameW(nullptr, self, 4096);
  const std::wstring program(self);
  const std::wstring folder = program.substr(0, program.rfind(L'\\') + 1);
  CloseHandle(CreateFileW((folder + L"opened").c_str(), GENERIC_WRITE, 0, nullptr, CREATE_ALWAYS, 0, nullptr));
  while (GetFileAttributesW((folder + L"stay").c_str()) != INVALID_FILE_ATTRIBUTES) Sleep(100);
  return 0;
}
