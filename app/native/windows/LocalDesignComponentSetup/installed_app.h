// Finds the installed app, and makes sure that it is the one that this setup belongs to.
#pragma once

#include "../DesignComponent/on_windows.h"

#include <tlhelp32.h>

#include <string>

#include "release.h"
#include "signature.h"

inline std::string installFolder(const Release& release) {
  HKEY key = nullptr;
  const LSTATUS opened =
      RegOpenKeyExW(HKEY_CURRENT_USER, wide(release.registryKey).c_str(), 0, KEY_READ | KEY_WOW64_64KEY, &key);
  demand(opened == ERROR_SUCCESS, "Install the compatible Tavrin beta first");
  wchar_t path[MAX_PATH] = {};
  DWORD length = sizeof path - sizeof(wchar_t);
  const LSTATUS read = RegGetValueW(key, nullptr, L"InstallLocation", RRF_RT_REG_SZ, nullptr, path, &length);
  RegCloseKey(key);
  const bool rooted = iswalpha(path[0]) && path[1] == L':' && path[2] == L'\\';
  demand(read == ERROR_SUCCESS && rooted, "Installed location missing");
  const std::string folder = fullPathOf(narrow(path));
  requireSafePath(folder);
  return folder.back() == '\\' ? folder.substr(0, folder.size() - 1) : folder;
}

inline std::string fileVersion(const std::string& path) {
  const std::wstring name = wide(path);
  std::vector<char> said(GetFileVersionInfoSizeW(name.c_str(), nullptr));
  VS_FIXEDFILEINFO* fixed = nullptr;
  UINT length = 0;
  const bool known = !said.empty() &&
                     GetFileVersionInfoW(name.c_str(), 0, static_cast<DWORD>(said.size()), said.data()) &&
                     VerQueryValueW(said.data(), L"\\", reinterpret_cast<void**>(&fixed), &length);
  if (!known) return {};
  const auto part = [](DWORD pair, int shift) { return std::to_string(pair >> shift & 0xFFFF); };
  return part(fixed->dwFileVersionMS, 16) + "." + part(fixed->dwFileVersionMS, 0) + "." +
         part(fixed->dwFileVersionLS, 16) + "." + part(fixed->dwFileVersionLS, 0);
}

// Answers where the app's host program lies.
inline std::string findHostProgram(const Release& release) {
  const std::string folder = installFolder(release);
  const std::string host = inFolder(folder, "QIV-Local-Design-Host.exe");
  const auto check = [&](const std::string& path, const std::string& sha256, const std::string& thumbprint) {
    demand(isThere(path) && digestOf(openUnchanging(path)) == sha256, "Installed beta identity differs");
    requirePublisher(path, release.publisherName, thumbprint);
    demand(fileVersion(path) == release.buildVersion, "Installed version differs");
  };
  check(inFolder(folder, release.tavrinName), release.tavrinSha256, release.publisherThumbprint);
  check(host, release.hostSha256, release.hostPublisherThumbprint);
  return host;
}

// It is never ended from here: a stream may run in it.
inline void refuseWhileAppRuns() {
  const OwnHandle processes(CreateToolhelp32Snapshot(TH32CS_SNAPPROCESS, 0));
  requireWindows(static_cast<bool>(processes), "Process list");
  PROCESSENTRY32W process{};
  process.dwSize = sizeof process;
  for (BOOL found = Process32FirstW(processes.get(), &process); found; found = Process32NextW(processes.get(), &process)) {
    demand(_wcsicmp(process.szExeFile, L"QIV Tavrin.exe") != 0,
           "Close Tavrin normally before installing. Your settings and stream are preserved.");
  }
}
