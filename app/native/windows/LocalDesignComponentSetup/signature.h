// Who has signed a program.
#pragma once

#include "../DesignComponent/on_windows.h"

#include <softpub.h>
#include <wintrust.h>

#include <string>

// Neither the path nor anything that leads there may be a link, and nothing may lie on another computer.
inline void requireSafePath(const std::string& path) {
  std::string full = fullPathOf(path);
  demand(full.rfind("\\\\", 0) != 0, "Local paths required");
  while (true) {
    if (isThere(full)) refuseReparsePoint(full);
    const size_t cut = full.rfind('\\');
    if (cut == std::string::npos || cut < 3) return;
    full.erase(cut);
  }
}

// The signature of one file, as far as Windows trusts it.
class Signature {
 public:
  explicit Signature(const std::string& path) : path_(wide(path)) {
    file_.cbStruct = sizeof file_;
    file_.pcwszFilePath = path_.c_str();
    data_.cbStruct = sizeof data_;
    data_.dwUIChoice = WTD_UI_NONE;
    data_.fdwRevocationChecks = WTD_REVOKE_WHOLECHAIN;
    data_.dwProvFlags = WTD_REVOCATION_CHECK_CHAIN_EXCLUDE_ROOT;
    data_.dwUnionChoice = WTD_CHOICE_FILE;
    data_.pFile = &file_;
    data_.dwStateAction = WTD_STATEACTION_VERIFY;
    trusted_ = verify() == ERROR_SUCCESS;
  }
  Signature(const Signature&) = delete;
  ~Signature() {
    data_.dwStateAction = WTD_STATEACTION_CLOSE;
    verify();
  }

  PCCERT_CONTEXT signer() {
    demand(trusted_, "Windows signature/trust policy refused this file");
    CRYPT_PROVIDER_DATA* found = WTHelperProvDataFromStateData(data_.hWVTStateData);
    CRYPT_PROVIDER_SGNR* signer = found ? WTHelperGetProvSignerFromChain(found, 0, FALSE, 0) : nullptr;
    CRYPT_PROVIDER_CERT* certificate = signer ? WTHelperGetProvCertFromChain(signer, 0) : nullptr;
    demand(certificate && certificate->pCert, "Windows signature/trust policy refused this file");
    return certificate->pCert;
  }

 private:
  LONG verify() {
    GUID action = WINTRUST_ACTION_GENERIC_VERIFY_V2;
    return WinVerifyTrust(static_cast<HWND>(INVALID_HANDLE_VALUE), &action, &data_);
  }

  std::wstring path_;
  WINTRUST_FILE_INFO file_{};
  WINTRUST_DATA data_{};
  bool trusted_ = false;
};

// An empty thumbprint accepts every certificate of that publisher.
inline void requirePublisher(const std::string& path, const std::string& publisher, const std::string& thumbprint) {
  requireSafePath(path);
  Signature signature(path);
  const PCCERT_CONTEXT certificate = signature.signer();
  wchar_t name[256];
  CertGetNameStringW(certificate, CERT_NAME_SIMPLE_DISPLAY_TYPE, 0, nullptr, name, 256);
  demand(narrow(name) == publisher, "Publisher differs");
  if (thumbprint.empty()) return;
  unsigned char print[20];
  DWORD length = sizeof print;
  const bool known = CertGetCertificateContextProperty(certificate, CERT_SHA1_HASH_PROP_ID, print, &length);
  demand(known && hexOf(print, length) == thumbprint, "Publisher certificate differs");
}
