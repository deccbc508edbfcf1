// Windows in the words of the portable cores: UTF-8, and a Failure for whatever it refuses.
#pragma once

#include <windows.h>

#include <bcrypt.h>
#include <shlobj.h>

#include <string>
#include <vector>

#include "../Shared/failure.h"
#include "../Shared/wide.h"
#include "pins.h"

inline Failure windowsFailure(const std::string& what, DWORD code = GetLastError()) {
  return Failure(what + " (Windows error " + std::to_string(code) + ")", "Windows", code);
}

inline void requireWindows(bool worked, const std::string& what) {
  if (!worked) throw windowsFailure(what);
}

class OwnHandle {
 public:
  OwnHandle() = default;
  explicit OwnHandle(HANDLE handle) : handle_(handle == INVALID_HANDLE_VALUE ? nullptr : handle) {}
  OwnHandle(OwnHandle&& other) noexcept : handle_(other.release()) {}
  OwnHandle& operator=(OwnHandle&& other) noexcept {
    close();
    handle_ = other.release();
    return *this;
  }
  ~OwnHandle() { close(); }

  HANDLE get() const { return handle_; }
  explicit operator bool() const { return handle_ != nullptr; }
  HANDLE* receive() { return &handle_; }
  HANDLE release() {
    const HANDLE handle = handle_;
    handle_ = nullptr;
    return handle;
  }
  // False when Windows refuses, which leaves open what becomes of it.
  bool close() {
    const HANDLE handle = release();
    return !handle || CloseHandle(handle);
  }

 private:
  HANDLE handle_ = nullptr;
};

inline void refuseReparsePoint(const std::string& path) {
  const DWORD traits = GetFileAttributesW(wide(path).c_str());
  requireWindows(traits != INVALID_FILE_ATTRIBUTES, "File status");
  demand(!(traits & FILE_ATTRIBUTE_REPARSE_POINT), "Reparse paths refused");
}

// For reading; until it is closed, nobody can write, rename or delete the file.
inline OwnHandle openUnchanging(const std::string& path) {
  const DWORD flags = FILE_FLAG_OPEN_REPARSE_POINT | FILE_FLAG_SEQUENTIAL_SCAN;
  OwnHandle file(CreateFileW(wide(path).c_str(), GENERIC_READ, FILE_SHARE_READ, nullptr, OPEN_EXISTING, flags, nullptr));
  requireWindows(static_cast<bool>(file), "Open file");
  BY_HANDLE_FILE_INFORMATION found;
  requireWindows(GetFileInformationByHandle(file.get(), &found), "File status");
  demand(!(found.dwFileAttributes & (FILE_ATTRIBUTE_REPARSE_POINT | FILE_ATTRIBUTE_DIRECTORY)), "Plain file required");
  return file;
}

inline uint64_t sizeOf(const OwnHandle& file) {
  LARGE_INTEGER size;
  requireWindows(GetFileSizeEx(file.get(), &size), "File size");
  return static_cast<uint64_t>(size.QuadPart);
}

inline std::string hexOf(const unsigned char* bytes, size_t length) {
  std::string text;
  for (size_t at = 0; at < length; ++at) {
    text += "0123456789abcdef"[bytes[at] >> 4];
    text += "0123456789abcdef"[bytes[at] & 15];
  }
  return text;
}

// 32 digits that nobody has had before.
inline std::string newIdentity() {
  unsigned char bytes[16];
  demand(BCryptGenRandom(nullptr, bytes, sizeof bytes, BCRYPT_USE_SYSTEM_PREFERRED_RNG) >= 0, "Random");
  return hexOf(bytes, sizeof bytes);
}

// SHA-256, by Windows itself: the model is large, and Windows knows the quickest way on every processor.
class Digest {
 public:
  Digest() {
    demand(BCryptOpenAlgorithmProvider(&provider_, BCRYPT_SHA256_ALGORITHM, nullptr, 0) >= 0, "Digest");
    if (BCryptCreateHash(provider_, &hash_, nullptr, 0, nullptr, 0, 0) < 0) {
      BCryptCloseAlgorithmProvider(provider_, 0);
      throw Failure("Digest");
    }
  }
  Digest(const Digest&) = delete;
  ~Digest() {
    BCryptDestroyHash(hash_);
    BCryptCloseAlgorithmProvider(provider_, 0);
  }

  void add(const char* bytes, size_t length) {
    auto* data = reinterpret_cast<PUCHAR>(const_cast<char*>(bytes));
    demand(BCryptHashData(hash_, data, static_cast<ULONG>(length), 0) >= 0, "Digest");
  }

  std::string finish() {
    unsigned char sum[32];
    demand(BCryptFinishHash(hash_, sum, sizeof sum, 0) >= 0, "Digest");
    return hexOf(sum, sizeof sum);
  }

 private:
  BCRYPT_ALG_HANDLE provider_ = nullptr;
  BCRYPT_HASH_HANDLE hash_ = nullptr;
};

inline std::string digestOf(const OwnHandle& file) {
  Digest digest;
  std::vector<char> piece(1 << 20);
  for (DWORD length = 1; length > 0;) {
    requireWindows(ReadFile(file.get(), piece.data(), static_cast<DWORD>(piece.size()), &length, nullptr), "Read file");
    digest.add(piece.data(), length);
  }
  return digest.finish();
}

inline bool isPinned(const OwnHandle& file, const PinnedFile& pinned) {
  return sizeOf(file) == pinned.bytes && digestOf(file) == pinned.sha256;
}

inline std::string readWhole(const std::string& path, size_t most) {
  const OwnHandle file = openUnchanging(path);
  demand(sizeOf(file) <= most, "File bound");
  std::string text(sizeOf(file), '\0');
  DWORD length = 0;
  requireWindows(ReadFile(file.get(), text.data(), static_cast<DWORD>(text.size()), &length, nullptr), "Read file");
  demand(length == text.size(), "File changed");
  return text;
}

// Writes a file that isn't there yet, and waits until it is on the disk. One that fails is gone again.
inline void writeNew(const std::string& path, const std::string& text) {
  const std::wstring name = wide(path);
  OwnHandle file(CreateFileW(name.c_str(), GENERIC_WRITE, FILE_SHARE_READ, nullptr, CREATE_NEW, 0, nullptr));
  requireWindows(static_cast<bool>(file), "Create file");
  DWORD length = 0;
  const bool written = WriteFile(file.get(), text.data(), static_cast<DWORD>(text.size()), &length, nullptr) &&
                       length == text.size() && FlushFileBuffers(file.get());
  const Failure failure = windowsFailure("Write file");
  file.close();
  if (written) return;
  DeleteFileW(name.c_str());
  throw failure;
}

inline std::vector<std::string> filesIn(const std::string& folder) {
  WIN32_FIND_DATAW found;
  const HANDLE search = FindFirstFileW(wide(folder + "\\*").c_str(), &found);
  requireWindows(search != INVALID_HANDLE_VALUE, "List folder");
  std::vector<std::string> names;
  do {
    const std::string name = narrow(found.cFileName);
    if (name != "." && name != "..") names.push_back(name);
  } while (FindNextFileW(search, &found));
  const DWORD end = GetLastError();
  FindClose(search);
  if (end != ERROR_NO_MORE_FILES) throw windowsFailure("List folder", end);
  return names;
}

// A folder that Windows itself names.
inline std::string knownFolder(const KNOWNFOLDERID& id) {
  PWSTR path = nullptr;
  const HRESULT result = SHGetKnownFolderPath(id, 0, nullptr, &path);
  const std::string copy = SUCCEEDED(result) ? narrow(path) : std::string();
  CoTaskMemFree(path);
  if (FAILED(result)) throw Failure("Known folder", "Windows", result);
  return copy;
}

inline std::string windowsFolder() {
  wchar_t path[MAX_PATH];
  const UINT length = GetSystemWindowsDirectoryW(path, MAX_PATH);
  requireWindows(length > 0 && length < MAX_PATH, "Windows folder");
  return narrow(path);
}

inline std::string fullPathOf(const std::string& path) {
  const std::wstring given = wide(path);
  std::wstring full(GetFullPathNameW(given.c_str(), 0, nullptr, nullptr), L'\0');
  full.resize(GetFullPathNameW(given.c_str(), static_cast<DWORD>(full.size()), full.data(), nullptr));
  requireWindows(!full.empty(), "Full path");
  return narrow(full);
}

inline bool isThere(const std::string& path) {
  if (GetFileAttributesW(wide(path).c_str()) != INVALID_FILE_ATTRIBUTES) return true;
  const DWORD error = GetLastError();
  if (error != ERROR_FILE_NOT_FOUND && error != ERROR_PATH_NOT_FOUND) throw windowsFailure("File status", error);
  return false;
}

inline void makeFolder(const std::string& path) {
  requireWindows(CreateDirectoryW(wide(path).c_str(), nullptr), "Create folder");
}
inline void deleteFile(const std::string& path) {
  requireWindows(DeleteFileW(wide(path).c_str()), "Delete file");
}
inline void deleteFolder(const std::string& path) {
  requireWindows(RemoveDirectoryW(wide(path).c_str()), "Delete folder");
}

// What a token says, in the form that Windows gives it.
inline std::vector<char> tokenSays(HANDLE token, TOKEN_INFORMATION_CLASS about) {
  DWORD length = 0;
  GetTokenInformation(token, about, nullptr, 0, &length);
  std::vector<char> said(length);
  requireWindows(GetTokenInformation(token, about, said.data(), length, &length), "Token inaccessible");
  return said;
}

inline OwnHandle tokenOf(HANDLE process) {
  OwnHandle token;
  requireWindows(OpenProcessToken(process, TOKEN_QUERY, token.receive()), "Token inaccessible");
  return token;
}

inline bool isElevated(HANDLE token) {
  return reinterpret_cast<TOKEN_ELEVATION*>(tokenSays(token, TokenElevation).data())->TokenIsElevated != 0;
}

inline bool supportsAvx2() {
  constexpr DWORD kAvx2 = 40;
  return IsProcessorFeaturePresent(kAvx2);
}
