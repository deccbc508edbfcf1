// Installs, restores or removes the component with which the app designs frames on this computer. Always asks first.

#include "consent_window.h"
#include "ordinary_user.h"

namespace {

// A text that the release build has put into this program; nothing in a build from source.
const std::string* embedded(const wchar_t* name) {
  const HRSRC found = FindResourceW(nullptr, name, RT_RCDATA);
  if (!found) return nullptr;
  const auto* bytes = static_cast<const char*>(LockResource(LoadResource(nullptr, found)));
  return new std::string(bytes, SizeofResource(nullptr, found));
}

std::string ownPath() {
  wchar_t path[32768];
  const DWORD length = GetModuleFileNameW(nullptr, path, 32768);
  requireWindows(length > 0 && length < 32768, "Own path");
  return narrow(path);
}

void setUp() {
  int words = 0;
  LocalFree(CommandLineToArgvW(GetCommandLineW(), &words));
  demand(words == 1, "Silent/unattended setup is not supported");
  requireOrdinaryUser();
  const std::string* notices = embedded(L"notices.txt");
  const Release release = readRelease(embedded(L"release.json"), notices ? *notices : "", kThisRelease, sha256OfText);
  requirePublisher(ownPath(), release.publisherName, "");
  WindowsMachine machine(release, findHostProgram(release));
  ComponentTransaction transaction(machine, release, kComponent);
  ConsentWindow(machine, transaction, release).show();
}

}  // namespace

int WINAPI wWinMain(HINSTANCE, HINSTANCE, PWSTR, int) {
  if (FAILED(CoInitializeEx(nullptr, COINIT_APARTMENTTHREADED))) return 1;
  try {
    setUp();
    return 0;
  } catch (const std::exception& failure) {
    MessageBoxW(nullptr, wide(failure.what()).c_str(), L"QIV optional component unavailable",
                MB_OK | MB_ICONINFORMATION);
    return 1;
  }
}
