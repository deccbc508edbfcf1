// Tells Windows that a file came from the internet. Nothing ever takes that mark away again.
#pragma once

#include "../DesignComponent/on_windows.h"

#include <shobjidl.h>

#include <memory>
#include <string>

#include "downloads.h"
#include "machine.h"
#include "signature.h"

// One file on its way through the attachment service, which belongs to whoever ends last.
struct Attachment {
  std::wstring path;
  std::wstring address;
  HRESULT result = E_FAIL;
};

inline HRESULT saveAttachment(const Attachment& attachment) {
  IAttachmentExecute* service = nullptr;
  HRESULT result = CoCreateInstance(CLSID_AttachmentServices, nullptr, CLSCTX_INPROC_SERVER,
                                    __uuidof(IAttachmentExecute), reinterpret_cast<void**>(&service));
  if (FAILED(result)) return result;
  result = service->SetLocalPath(attachment.path.c_str());
  if (SUCCEEDED(result)) result = service->SetSource(attachment.address.c_str());
  if (SUCCEEDED(result)) result = service->Save();
  service->Release();
  return result;
}

inline DWORD WINAPI runAttachment(void* shared) {
  const std::unique_ptr<std::shared_ptr<Attachment>> attachment(static_cast<std::shared_ptr<Attachment>*>(shared));
  const HRESULT entered = CoInitializeEx(nullptr, COINIT_APARTMENTTHREADED);
  (*attachment)->result = FAILED(entered) ? entered : saveAttachment(**attachment);
  if (SUCCEEDED(entered)) CoUninitialize();
  return 0;
}

inline void markFromInternet(const std::string& path, const std::string& address) {
  requireSafePath(path);
  demand(address == kArchiveAddress || address == kModelAddress, "Unreviewed download origin");
  const std::string zone = "[ZoneTransfer]\r\nZoneId=3\r\nHostUrl=" + address + "\r\n";
  OwnHandle stream(CreateFileW(wide(path + ":Zone.Identifier").c_str(), GENERIC_WRITE, 0, nullptr, CREATE_ALWAYS, 0, nullptr));
  requireWindows(static_cast<bool>(stream), "Origin mark");
  DWORD length = 0;
  const BOOL written = WriteFile(stream.get(), zone.data(), static_cast<DWORD>(zone.size()), &length, nullptr);
  requireWindows(written && length == zone.size() && FlushFileBuffers(stream.get()) && stream.close(), "Origin mark");

  const auto attachment = std::make_shared<Attachment>(Attachment{wide(path), wide(address), E_FAIL});
  auto* shared = new std::shared_ptr<Attachment>(attachment);
  const OwnHandle thread(CreateThread(nullptr, 0, runAttachment, shared, 0, nullptr));
  if (!thread) {
    delete shared;
    throw windowsFailure("Attachment Manager");
  }
  constexpr DWORD kSettles = 30000;
  if (WaitForSingleObject(thread.get(), kSettles) != WAIT_OBJECT_0) {
    throw Failure("Attachment Manager did not settle; retained component ownership requires reviewed recovery.",
                  kOriginUnsettled);
  }
  if (FAILED(attachment->result)) throw Failure("Attachment Manager refused this file", "Windows", attachment->result);
}
