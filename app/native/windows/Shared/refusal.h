// What Windows refuses, and what it gives.
#pragma once

#include <windows.h>

struct Refusal {
  explicit Refusal(HRESULT code) : code(code) {}
  HRESULT code;
};

inline void require(HRESULT result) {
  if (FAILED(result)) throw Refusal(result);
}

// Owns one reference to an object of Windows.
template <typename Interface>
class Reference {
 public:
  Reference() = default;
  Reference(const Reference&) = delete;
  Reference& operator=(const Reference&) = delete;
  ~Reference() {
    if (object_) object_->Release();
  }
  Interface* operator->() const { return object_; }
  Interface& operator*() const { return *object_; }
  explicit operator bool() const { return object_ != nullptr; }
  Interface** receive() { return &object_; }

 private:
  Interface* object_ = nullptr;
};
