// The app container of one run.
#pragma once

#include "../DesignComponent/on_windows.h"

#include <string>

// Older systems don't have them, and then say so in the receipt in place of not starting.
template <typename Function>
Function ofUserenv(const char* name) {
  const HMODULE library = LoadLibraryExW(L"userenv.dll", nullptr, LOAD_LIBRARY_SEARCH_SYSTEM32);
  requireWindows(library != nullptr, "userenv.dll");
  const FARPROC found = GetProcAddress(library, name);
  requireWindows(found != nullptr, name);
  return reinterpret_cast<Function>(reinterpret_cast<void*>(found));
}

class AppContainer {
 public:
  AppContainer() = default;
  AppContainer(const AppContainer&) = delete;
  ~AppContainer() {
    if (sid_) FreeSid(sid_);
  }

  void create(const std::string& name) {
    using Create = HRESULT(WINAPI*)(PCWSTR, PCWSTR, PCWSTR, PSID_AND_ATTRIBUTES, DWORD, PSID*);
    const std::wstring title = wide(name);
    const HRESULT result = ofUserenv<Create>("CreateAppContainerProfile")(
        title.c_str(), title.c_str(), L"QIV local design worker", nullptr, 0, &sid_);
    if (result != S_OK) throw Failure("App container", "Windows", result);
    name_ = title;
  }

  void remove() {
    using Delete = HRESULT(WINAPI*)(PCWSTR);
    const HRESULT result = ofUserenv<Delete>("DeleteAppContainerProfile")(name_.c_str());
    if (result != S_OK) throw Failure("App container", "Windows", result);
  }

  PSID sid() const { return sid_; }

 private:
  std::wstring name_;
  PSID sid_ = nullptr;
};
