// Fetches one file over https.
#pragma once

#include "../DesignComponent/on_windows.h"

#include <winhttp.h>

#include <atomic>
#include <string>

#include "downloads.h"

class HttpHandle {
 public:
  HttpHandle() = default;
  HttpHandle(const HttpHandle&) = delete;
  ~HttpHandle() { close(); }
  HttpHandle& operator=(HINTERNET handle) {
    close();
    handle_ = handle;
    requireWindows(handle != nullptr, "Transfer");
    return *this;
  }
  HINTERNET get() const { return handle_; }

 private:
  void close() {
    if (handle_) WinHttpCloseHandle(handle_);
    handle_ = nullptr;
  }
  HINTERNET handle_ = nullptr;
};

class WindowsWeb : public Web {
 public:
  explicit WindowsWeb(const std::atomic<bool>& stop) : stop_(stop) {
    session_ = WinHttpOpen(L"QIV Tavrin setup", WINHTTP_ACCESS_TYPE_AUTOMATIC_PROXY, nullptr, nullptr, 0);
    // A server that says nothing must not keep a creator who cancels waiting.
    constexpr int kSilence = 30000;
    WinHttpSetTimeouts(session_.get(), kSilence, kSilence, kSilence, kSilence);
  }

  Answer ask(const std::string& address) override {
    refuseWhenOver();
    const std::wstring whole = wide(address);
    const std::wstring host = wide(hostOf(address));
    const size_t path = whole.find(L'/', std::wstring(L"https://").size());
    connection_ = WinHttpConnect(session_.get(), host.c_str(), INTERNET_DEFAULT_HTTPS_PORT, 0);
    request_ = WinHttpOpenRequest(connection_.get(), L"GET", path == std::wstring::npos ? L"/" : whole.c_str() + path,
                                  nullptr, WINHTTP_NO_REFERER, WINHTTP_DEFAULT_ACCEPT_TYPES,
                                  WINHTTP_FLAG_SECURE | WINHTTP_FLAG_ESCAPE_DISABLE);
    DWORD off = WINHTTP_DISABLE_COOKIES | WINHTTP_DISABLE_REDIRECTS | WINHTTP_DISABLE_AUTHENTICATION;
    requireWindows(WinHttpSetOption(request_.get(), WINHTTP_OPTION_DISABLE_FEATURE, &off, sizeof off), "Transfer");
    requireWindows(WinHttpSendRequest(request_.get(), WINHTTP_NO_ADDITIONAL_HEADERS, 0, nullptr, 0, 0, 0) &&
                       WinHttpReceiveResponse(request_.get(), nullptr),
                   "Transfer");
    Answer answer;
    answer.status = std::atoi(header(WINHTTP_QUERY_STATUS_CODE).c_str());
    answer.location = header(WINHTTP_QUERY_LOCATION);
    const std::string length = header(WINHTTP_QUERY_CONTENT_LENGTH);
    if (!length.empty()) answer.length = std::strtoull(length.c_str(), nullptr, 10);
    return answer;
  }

  std::string read(size_t most) override {
    refuseWhenOver();
    std::string piece(most, '\0');
    DWORD length = 0;
    requireWindows(WinHttpReadData(request_.get(), piece.data(), static_cast<DWORD>(most), &length), "Transfer");
    piece.resize(length);
    return piece;
  }

 private:
  void refuseWhenOver() const {
    constexpr ULONGLONG kLimit = 45 * 60 * 1000;
    demand(!stop_, "Stopped as you asked");
    demand(GetTickCount64() - began_ < kLimit, "Transfer took too long");
  }

  std::string header(DWORD about) const {
    DWORD length = 0;
    WinHttpQueryHeaders(request_.get(), about, WINHTTP_HEADER_NAME_BY_INDEX, nullptr, &length, WINHTTP_NO_HEADER_INDEX);
    if (GetLastError() != ERROR_INSUFFICIENT_BUFFER) return {};
    std::wstring text(length / sizeof(wchar_t), L'\0');
    const BOOL found = WinHttpQueryHeaders(request_.get(), about, WINHTTP_HEADER_NAME_BY_INDEX, text.data(), &length,
                                           WINHTTP_NO_HEADER_INDEX);
    return found ? narrow(text.substr(0, length / sizeof(wchar_t))) : std::string();
  }

  const std::atomic<bool>& stop_;
  const ULONGLONG began_ = GetTickCount64();
  HttpHandle session_;
  HttpHandle connection_;
  HttpHandle request_;
};

inline uint64_t freeSpaceIn(const std::string& folder) {
  ULARGE_INTEGER free;
  requireWindows(GetDiskFreeSpaceExW(wide(folder).c_str(), &free, nullptr, nullptr), "Free disk");
  return free.QuadPart;
}

class FileTarget : public Target {
 public:
  explicit FileTarget(const std::string& path)
      : folder_(path.substr(0, path.rfind('\\'))),
        file_(CreateFileW(wide(path).c_str(), GENERIC_WRITE, 0, nullptr, CREATE_NEW, 0, nullptr)) {
    requireWindows(static_cast<bool>(file_), "Create file");
  }

  void write(const std::string& piece) override {
    DWORD length = 0;
    const BOOL written = WriteFile(file_.get(), piece.data(), static_cast<DWORD>(piece.size()), &length, nullptr);
    requireWindows(written && length == piece.size(), "Write file");
  }
  void finish() override { requireWindows(FlushFileBuffers(file_.get()) && file_.close(), "Write file"); }
  uint64_t freeSpace() override { return freeSpaceIn(folder_); }

 private:
  std::string folder_;
  OwnHandle file_;
};
