// Text as Windows takes it and gives it.
#pragma once

#include <windows.h>

#include <string>

inline std::wstring wide(const std::string& text) {
  const int given = static_cast<int>(text.size());
  std::wstring units(MultiByteToWideChar(CP_UTF8, 0, text.data(), given, nullptr, 0), L'\0');
  MultiByteToWideChar(CP_UTF8, 0, text.data(), given, units.data(), static_cast<int>(units.size()));
  return units;
}

inline std::string narrow(const std::wstring& units) {
  const int given = static_cast<int>(units.size());
  std::string text(WideCharToMultiByte(CP_UTF8, 0, units.data(), given, nullptr, 0, nullptr, nullptr), '\0');
  WideCharToMultiByte(CP_UTF8, 0, units.data(), given, text.data(), static_cast<int>(text.size()), nullptr, nullptr);
  return text;
}
