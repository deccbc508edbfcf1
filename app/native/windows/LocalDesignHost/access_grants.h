// Lets the app container of one run touch a few files, and takes that back.
#pragma once

#include "../DesignComponent/on_windows.h"

// After the types of Windows, which they need.
#include <aclapi.h>
#include <sddl.h>

#include <string>
#include <vector>

#include "system.h"

class AccessGrants {
 public:
  void grant(const std::string& path, Right right, PSID container) {
    const Object object(path);
    // Noted before anything is written, so that a half-applied grant is taken back too.
    Grant& grant = grants_.emplace_back(Grant{path, object.descriptor(), {}});
    EXPLICIT_ACCESSW entry{};
    entry.grfAccessPermissions = maskOf(right);
    entry.grfAccessMode = GRANT_ACCESS;
    entry.grfInheritance = NO_INHERITANCE;
    entry.Trustee.TrusteeForm = TRUSTEE_IS_SID;
    entry.Trustee.ptstrName = static_cast<LPWSTR>(container);
    PACL list = nullptr;
    const DWORD refused = SetEntriesInAclW(1, &entry, aclOf(grant.before), &list);
    if (refused != ERROR_SUCCESS) throw windowsFailure("Access list", refused);
    const bool written = object.write(list, isAutoInherited(grant.before));
    const Failure failure = windowsFailure("Access list");
    LocalFree(list);
    if (!written) throw failure;
    grant.applied = normalized(object.descriptor());
    demand(ownersOf(grant.before) == ownersOf(object.descriptor()), "Owner changed");
  }

  size_t size() const { return grants_.size(); }

  // Answers whether Windows keeps the old list in another form, with the same meaning.
  bool takeBack(size_t index) const {
    const Grant& grant = grants_[index];
    const Object object(grant.path);
    const Bytes now = object.descriptor();
    // Without an applied list, writing it has failed: the old one must still be there.
    demand(normalized(now) == (grant.applied.empty() ? normalized(grant.before) : grant.applied), "Access changed");
    demand(ownersOf(now) == ownersOf(grant.before), "Owner changed");
    requireWindows(object.write(aclOf(grant.before), isAutoInherited(grant.before)), "Access list");
    const Bytes restored = object.descriptor();
    demand(normalized(restored) == normalized(grant.before), "Access not restored");
    demand(ownersOf(restored) == ownersOf(grant.before), "Owner changed");
    return textOf(restored, DACL_SECURITY_INFORMATION) != textOf(grant.before, DACL_SECURITY_INFORMATION);
  }

 private:
  using Bytes = std::vector<char>;

  struct Grant {
    std::string path;
    Bytes before;
    std::wstring applied;
  };

  // One file or folder alone. The usual functions would write to everything below it as well.
  class Object {
   public:
    explicit Object(const std::string& path)
        : handle_(CreateFileW(wide(path).c_str(), READ_CONTROL | WRITE_DAC | FILE_READ_ATTRIBUTES,
                              FILE_SHARE_READ | FILE_SHARE_WRITE | FILE_SHARE_DELETE, nullptr, OPEN_EXISTING,
                              FILE_FLAG_BACKUP_SEMANTICS | FILE_FLAG_OPEN_REPARSE_POINT, nullptr)) {
      requireWindows(static_cast<bool>(handle_), "Open for access");
      BY_HANDLE_FILE_INFORMATION found;
      requireWindows(GetFileInformationByHandle(handle_.get(), &found), "File status");
      demand(!(found.dwFileAttributes & FILE_ATTRIBUTE_REPARSE_POINT), "Reparse paths refused");
    }

    Bytes descriptor() const {
      constexpr SECURITY_INFORMATION kAll =
          OWNER_SECURITY_INFORMATION | GROUP_SECURITY_INFORMATION | DACL_SECURITY_INFORMATION;
      DWORD length = 0;
      GetKernelObjectSecurity(handle_.get(), kAll, nullptr, 0, &length);
      Bytes bytes(length);
      requireWindows(GetKernelObjectSecurity(handle_.get(), kAll, bytes.data(), length, &length), "Read access");
      return bytes;
    }

    bool write(PACL list, bool autoInherited) const {
      SECURITY_DESCRIPTOR descriptor;
      InitializeSecurityDescriptor(&descriptor, SECURITY_DESCRIPTOR_REVISION);
      SetSecurityDescriptorDacl(&descriptor, TRUE, list, FALSE);
      // Windows forgets that entries are inherited unless it is asked to keep that in mind.
      constexpr SECURITY_DESCRIPTOR_CONTROL kKeep = SE_DACL_AUTO_INHERITED | SE_DACL_AUTO_INHERIT_REQ;
      if (autoInherited) SetSecurityDescriptorControl(&descriptor, kKeep, kKeep);
      return SetKernelObjectSecurity(handle_.get(), DACL_SECURITY_INFORMATION, &descriptor);
    }

   private:
    OwnHandle handle_;
  };

  static DWORD maskOf(Right right) {
    if (right == Right::kTraverse) return FILE_TRAVERSE | SYNCHRONIZE;
    return right == Right::kRead ? FILE_GENERIC_READ : FILE_GENERIC_READ | FILE_GENERIC_EXECUTE;
  }

  static PSECURITY_DESCRIPTOR descriptorIn(const Bytes& bytes) { return const_cast<char*>(bytes.data()); }

  static PACL aclOf(const Bytes& bytes) {
    BOOL present = FALSE;
    BOOL defaulted = FALSE;
    PACL list = nullptr;
    requireWindows(GetSecurityDescriptorDacl(descriptorIn(bytes), &present, &list, &defaulted), "Access list");
    // Without a list everybody may do everything: an entry would take that from all others.
    demand(present && list, "Access list missing");
    return list;
  }

  static SECURITY_DESCRIPTOR_CONTROL& controlIn(Bytes& bytes) {
    return reinterpret_cast<SECURITY_DESCRIPTOR_RELATIVE*>(bytes.data())->Control;
  }

  static bool isAutoInherited(Bytes bytes) { return controlIn(bytes) & SE_DACL_AUTO_INHERITED; }

  static std::wstring textOf(const Bytes& bytes, SECURITY_INFORMATION about) {
    LPWSTR text = nullptr;
    requireWindows(ConvertSecurityDescriptorToStringSecurityDescriptorW(descriptorIn(bytes), SDDL_REVISION_1, about,
                                                                        &text, nullptr),
                   "Access text");
    const std::wstring copy = text;
    LocalFree(text);
    return copy;
  }

  // The list's meaning, without Windows' own note of how it came about.
  static std::wstring normalized(Bytes bytes) {
    controlIn(bytes) &= ~SE_DACL_AUTO_INHERITED;
    return textOf(bytes, DACL_SECURITY_INFORMATION);
  }

  static std::wstring ownersOf(const Bytes& bytes) {
    return textOf(bytes, OWNER_SECURITY_INFORMATION | GROUP_SECURITY_INFORMATION);
  }

  std::vector<Grant> grants_;
};
