// The window in which the creator decides.
#pragma once

#include "../DesignComponent/on_windows.h"

#include <commctrl.h>
#include <oleacc.h>

#include <functional>
#include <memory>
#include <string>

#include "transaction.h"
#include "windows_machine.h"

class ConsentWindow {
 public:
  ConsentWindow(WindowsMachine& machine, ComponentTransaction& transaction, const Release& release)
      : machine_(machine), transaction_(transaction), notices_(release.notices), status_(introduction(release, kComponent)) {
    machine_.tell = [this](const std::string& sentence) { post(kReport, sentence); };
  }

  void show() {
    WNDCLASSEXW kind{};
    kind.cbSize = sizeof kind;
    kind.lpfnWndProc = receive;
    kind.hInstance = GetModuleHandleW(nullptr);
    kind.hCursor = LoadCursorW(nullptr, IDC_ARROW);
    kind.hbrBackground = reinterpret_cast<HBRUSH>(COLOR_BTNFACE + 1);
    kind.lpszClassName = L"QIVComponentSetup";
    requireWindows(RegisterClassExW(&kind), "Window");
    const HWND window = CreateWindowExW(0, kind.lpszClassName, L"QIV Tavrin \u2014 Optional on-device frame design",
                                        WS_OVERLAPPEDWINDOW, CW_USEDEFAULT, CW_USEDEFAULT, CW_USEDEFAULT, CW_USEDEFAULT,
                                        nullptr, nullptr, kind.hInstance, this);
    requireWindows(window != nullptr, "Window");
    SetWindowPos(window, nullptr, 0, 0, scaled(720), scaled(650), SWP_NOMOVE | SWP_NOZORDER);
    ShowWindow(window, SW_SHOW);
    SetFocus(parts_[kConsent]);
    MSG message;
    while (GetMessageW(&message, nullptr, 0, 0) > 0) {
      if (IsDialogMessageW(window, &message)) continue;
      TranslateMessage(&message);
      DispatchMessageW(&message);
    }
  }

 private:
  enum Part { kStatus, kConsent, kNotices, kInstall, kCancel, kRestore, kRemove, kParts };
  static constexpr UINT kReport = WM_APP + 1;
  static constexpr UINT kDone = WM_APP + 2;

  static LRESULT CALLBACK receive(HWND window, UINT message, WPARAM first, LPARAM second) {
    if (message == WM_NCCREATE) {
      auto* self = static_cast<ConsentWindow*>(reinterpret_cast<CREATESTRUCTW*>(second)->lpCreateParams);
      self->window_ = window;
      SetWindowLongPtrW(window, GWLP_USERDATA, reinterpret_cast<LONG_PTR>(self));
    }
    auto* self = reinterpret_cast<ConsentWindow*>(GetWindowLongPtrW(window, GWLP_USERDATA));
    return self ? self->answer(message, first, second) : DefWindowProcW(window, message, first, second);
  }

  LRESULT answer(UINT message, WPARAM first, LPARAM second) {
    switch (message) {
      case WM_CREATE:
        create();
        return 0;
      case WM_SIZE:
        arrange();
        return 0;
      case WM_GETMINMAXINFO:
        reinterpret_cast<MINMAXINFO*>(second)->ptMinTrackSize = {scaled(520), scaled(420)};
        return 0;
      case WM_DPICHANGED: {
        const RECT& place = *reinterpret_cast<RECT*>(second);
        useFont();
        SetWindowPos(window_, nullptr, place.left, place.top, place.right - place.left, place.bottom - place.top,
                     SWP_NOZORDER);
        return 0;
      }
      case WM_COMMAND:
        press(LOWORD(first));
        return 0;
      case kReport:
        say(*std::unique_ptr<std::string>(reinterpret_cast<std::string*>(second)));
        return 0;
      case kDone:
        finish(*std::unique_ptr<std::string>(reinterpret_cast<std::string*>(second)));
        return 0;
      case WM_CLOSE:
        close();
        return 0;
      case WM_DESTROY:
        PostQuitMessage(0);
        return 0;
      default:
        return DefWindowProcW(window_, message, first, second);
    }
  }

  int scaled(int pixels) const {
    using Ask = UINT(WINAPI*)(HWND);
    // Windows before 2016 scales by itself.
    static const auto ask = reinterpret_cast<Ask>(
        reinterpret_cast<void*>(GetProcAddress(GetModuleHandleW(L"user32.dll"), "GetDpiForWindow")));
    const int dpi = ask && window_ ? static_cast<int>(ask(window_)) : 96;
    return MulDiv(pixels, dpi > 0 ? dpi : 96, 96);
  }

  void create() {
    const DWORD button = WS_TABSTOP | BS_PUSHBUTTON;
    add(kStatus, L"STATIC", wide(status_), SS_NOPREFIX);
    add(kConsent, L"BUTTON", L"I agree to download and install this optional local component.",
        WS_TABSTOP | BS_AUTOCHECKBOX);
    add(kNotices, L"EDIT", wide(withWindowsLines(notices_)), WS_TABSTOP | WS_BORDER | WS_VSCROLL | ES_MULTILINE | ES_READONLY);
    add(kInstall, L"BUTTON", L"Install component", button);
    add(kCancel, L"BUTTON", L"Cancel", button);
    add(kRestore, L"BUTTON", L"Restore previous component", button);
    add(kRemove, L"BUTTON", L"Remove component (retain backup)", button);
    name(parts_[kNotices], L"Component license notices");
    useFont();
    enable();
  }

  // The field shows no other line breaks.
  static std::string withWindowsLines(const std::string& text) {
    std::string lines;
    for (const char letter : text) {
      if (letter == '\n' && (lines.empty() || lines.back() != '\r')) lines += '\r';
      lines += letter;
    }
    return lines;
  }

  void add(Part part, const wchar_t* kind, const std::wstring& text, DWORD style) {
    const auto id = reinterpret_cast<HMENU>(static_cast<INT_PTR>(part + 100));
    parts_[part] = CreateWindowExW(0, kind, text.c_str(), WS_CHILD | WS_VISIBLE | style, 0, 0, 0, 0, window_, id,
                                   GetModuleHandleW(nullptr), nullptr);
  }

  // What a screen reader calls it.
  static void name(HWND part, const wchar_t* words) {
    IAccPropServices* names = nullptr;
    if (FAILED(CoCreateInstance(CLSID_AccPropServices, nullptr, CLSCTX_INPROC_SERVER, IID_IAccPropServices,
                                reinterpret_cast<void**>(&names)))) {
      return;
    }
    names->SetHwndPropStr(part, OBJID_CLIENT, CHILDID_SELF, PROPID_ACC_NAME, words);
    names->Release();
  }

  void useFont() {
    NONCLIENTMETRICSW system{};
    system.cbSize = sizeof system;
    SystemParametersInfoW(SPI_GETNONCLIENTMETRICS, sizeof system, &system, 0);
    LOGFONTW look = system.lfMessageFont;
    look.lfHeight = -scaled(13);
    const HFONT before = font_;
    font_ = CreateFontIndirectW(&look);
    for (const HWND part : parts_) SendMessageW(part, WM_SETFONT, reinterpret_cast<WPARAM>(font_), TRUE);
    if (before) DeleteObject(before);
  }

  void arrange() {
    RECT room;
    GetClientRect(window_, &room);
    const int edge = scaled(16);
    const int gap = scaled(8);
    const int width = static_cast<int>(room.right) - 2 * edge;
    const int buttonHeight = scaled(32);
    const int statusHeight = scaled(130);
    const int consentHeight = scaled(24);
    // Four in a row where they fit, else two and two.
    const int widths[] = {scaled(130), scaled(80), scaled(190), scaled(230)};
    const bool oneRow = widths[0] + widths[1] + widths[2] + widths[3] + 3 * gap <= width;
    const int rows = oneRow ? 1 : 2;
    const int buttonsTop = static_cast<int>(room.bottom) - edge - rows * buttonHeight - (rows - 1) * gap;
    int top = edge;
    MoveWindow(parts_[kStatus], edge, top, width, statusHeight, TRUE);
    top += statusHeight + gap;
    MoveWindow(parts_[kConsent], edge, top, width, consentHeight, TRUE);
    top += consentHeight + gap;
    MoveWindow(parts_[kNotices], edge, top, width, buttonsTop - 2 * gap - top, TRUE);
    int left = edge;
    top = buttonsTop;
    for (int button = 0; button < 4; ++button) {
      if (button == 2 && !oneRow) {
        left = edge;
        top += buttonHeight + gap;
      }
      MoveWindow(parts_[kInstall + button], left, top, widths[button], buttonHeight, TRUE);
      left += widths[button] + gap;
    }
    InvalidateRect(window_, nullptr, TRUE);
  }

  void enable() const {
    const bool agreed = SendMessageW(parts_[kConsent], BM_GETCHECK, 0, 0) == BST_CHECKED;
    EnableWindow(parts_[kInstall], !working_ && agreed);
    EnableWindow(parts_[kRestore], !working_);
    EnableWindow(parts_[kRemove], !working_);
  }

  void say(const std::string& sentence) const { SetWindowTextW(parts_[kStatus], wide(sentence).c_str()); }

  void press(int id) {
    switch (id) {
      case 100 + kConsent:
        enable();
        break;
      case 100 + kInstall:
        begin([this] { transaction_.install(); }, "",
              "\r\nManual editing remains available. Retained transaction files are not automatically deleted.");
        break;
      case 100 + kRestore:
        begin([this] { transaction_.restorePrevious(); }, kCompleted, "");
        break;
      case 100 + kRemove:
        begin([this] { transaction_.remove(); }, kCompleted, "");
        break;
      case IDCANCEL:
      case 100 + kCancel:
        close();
        break;
      default:
        break;
    }
  }

  void close() {
    if (!working_) {
      DestroyWindow(window_);
      return;
    }
    machine_.stop = true;
    say("Stopping safely. Keep this window open until the current bounded step settles.");
  }

  void begin(std::function<void()> work, const std::string& success, const std::string& advice) {
    if (working_) return;
    working_ = true;
    machine_.stop = false;
    work_ = [this, work = std::move(work), success, advice] {
      try {
        work();
        post(kDone, success);
      } catch (const std::exception& failure) {
        post(kDone, std::string("Paused: ") + failure.what() + advice);
      }
    };
    enable();
    thread_ = OwnHandle(CreateThread(nullptr, 0, run, this, 0, nullptr));
    if (!thread_) finish("Paused: " + std::string(windowsFailure("Start").what()));
  }

  static DWORD WINAPI run(void* self) {
    static_cast<ConsentWindow*>(self)->work_();
    return 0;
  }

  // From the thread that works.
  void post(UINT message, const std::string& sentence) const {
    PostMessageW(window_, message, 0, reinterpret_cast<LPARAM>(new std::string(sentence)));
  }

  void finish(const std::string& sentence) {
    working_ = false;
    // An installation has said by itself that it is ready.
    if (!sentence.empty()) say(sentence);
    enable();
  }

  static constexpr const char* kCompleted = "Completed. Retained backups and all projects are preserved.";

  WindowsMachine& machine_;
  ComponentTransaction& transaction_;
  const std::string notices_;
  const std::string status_;
  HWND window_ = nullptr;
  HWND parts_[kParts] = {};
  HFONT font_ = nullptr;
  bool working_ = false;
  std::function<void()> work_;
  OwnHandle thread_;
};
