// Why something was not done.
#pragma once

#include <cstdint>
#include <stdexcept>
#include <string>

class Failure : public std::runtime_error {
 public:
  // `kind` is one short word for records. `code` is the system's own number, or 0.
  explicit Failure(const std::string& message, const std::string& kind = "Refused", int64_t code = 0)
      : std::runtime_error(message), kind_(kind), code_(code) {}
  const std::string& kind() const { return kind_; }
  int64_t code() const { return code_; }

 private:
  std::string kind_;
  int64_t code_;
};

inline void demand(bool holds, const std::string& otherwise) {
  if (!holds) throw Failure(otherwise);
}
