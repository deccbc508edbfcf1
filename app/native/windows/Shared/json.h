// JSON as these programs exchange it: short, never deep, and with each name once.
#pragma once

#include <cmath>
#include <cstdint>
#include <cstdio>
#include <cstdlib>
#include <string>
#include <utility>
#include <variant>
#include <vector>

#include "failure.h"
#include "text.h"

namespace json {

constexpr size_t kLongest = 65536;
constexpr int kDeepest = 16;

class Value;
using List = std::vector<Value>;
using Members = std::vector<std::pair<std::string, Value>>;

class Value {
 public:
  Value() = default;
  Value(bool flag) : held_(flag) {}
  Value(double number) : held_(number) {}
  Value(int number) : held_(static_cast<double>(number)) {}
  Value(int64_t number) : held_(static_cast<double>(number)) {}
  Value(const char* text) : held_(std::string(text)) {}
  Value(std::string text) : held_(std::move(text)) {}
  Value(List list) : held_(std::move(list)) {}
  Value(Members members) : held_(std::move(members)) {}

  // Each gives nothing for a value of another kind.
  template <typename Kind>
  const Kind* as() const {
    return std::get_if<Kind>(&held_);
  }
  // An empty value stands for a member that isn't there.
  const Value& operator[](const std::string& name) const {
    static const Value absent;
    if (const Members* members = as<Members>()) {
      for (const auto& [known, value] : *members) {
        if (known == name) return value;
      }
    }
    return absent;
  }
  size_t size() const {
    const Members* members = as<Members>();
    return members ? members->size() : 0;
  }
  bool is(bool flag) const { return as<bool>() && *as<bool>() == flag; }
  bool is(int number) const { return as<double>() && *as<double>() == number; }
  std::string text() const { return as<std::string>() ? *as<std::string>() : std::string(); }

 private:
  std::variant<std::monostate, bool, double, std::string, List, Members> held_;
};

class Reader {
 public:
  explicit Reader(const std::string& text) : text_(text) {}

  Value read() {
    if (text_.size() > kLongest || !utf16Length(text_)) refuse();
    const Value value = readValue(0);
    skipSpace();
    if (at_ != text_.size()) refuse();
    return value;
  }

 private:
  [[noreturn]] static void refuse() { throw Failure("Unreadable JSON"); }

  char next() const { return at_ < text_.size() ? text_[at_] : '\0'; }

  void skipSpace() {
    while (at_ < text_.size() && std::string(" \t\r\n").find(text_[at_]) != std::string::npos) ++at_;
  }

  bool take(const std::string& word) {
    skipSpace();
    if (text_.compare(at_, word.size(), word) != 0) return false;
    at_ += word.size();
    return true;
  }

  void expect(const std::string& word) {
    if (!take(word)) refuse();
  }

  Value readValue(int depth) {
    if (depth > kDeepest) refuse();
    if (take("{")) return readMembers(depth);
    if (take("[")) return readList(depth);
    if (take("true")) return true;
    if (take("false")) return false;
    if (take("null")) return {};
    return next() == '"' ? Value(readText()) : Value(readNumber());
  }

  Members readMembers(int depth) {
    Members members;
    if (take("}")) return members;
    do {
      skipSpace();
      const std::string name = readText();
      for (const auto& member : members) {
        if (member.first == name) refuse();
      }
      expect(":");
      members.emplace_back(name, readValue(depth + 1));
    } while (take(","));
    expect("}");
    return members;
  }

  List readList(int depth) {
    List list;
    if (take("]")) return list;
    do {
      list.push_back(readValue(depth + 1));
    } while (take(","));
    expect("]");
    return list;
  }

  double readNumber() {
    const size_t start = at_;
    const auto digits = [this] {
      const size_t first = at_;
      while (next() >= '0' && next() <= '9') ++at_;
      return at_ - first;
    };
    if (next() == '-') ++at_;
    const bool zero = next() == '0';
    const size_t whole = digits();
    if (whole == 0 || (zero && whole > 1)) refuse();
    if (next() == '.' && (++at_, digits() == 0)) refuse();
    if (next() == 'e' || next() == 'E') {
      ++at_;
      if (next() == '+' || next() == '-') ++at_;
      if (digits() == 0) refuse();
    }
    const double number = std::strtod(text_.substr(start, at_ - start).c_str(), nullptr);
    if (!std::isfinite(number)) refuse();
    return number;
  }

  std::string readText() {
    if (next() != '"') refuse();
    std::string text;
    for (++at_; next() != '"'; ++at_) {
      if (at_ >= text_.size() || static_cast<unsigned char>(next()) < 0x20) refuse();
      if (next() != '\\') {
        text += next();
        continue;
      }
      ++at_;
      const std::string names = "\"\\/bfnrt";
      const size_t known = names.find(next());
      if (next() == 'u') {
        appendLetter(text, readEscape());
      } else if (next() != '\0' && known != std::string::npos) {
        text += "\"\\/\b\f\n\r\t"[known];
      } else {
        refuse();
      }
    }
    ++at_;
    return text;
  }

  // Stays on the last digit.
  uint32_t readUnit() {
    const std::string digits = lowered(text_.substr(at_ + 1, 4));
    if (!isHex(digits, 4)) refuse();
    at_ += 4;
    return static_cast<uint32_t>(std::strtoul(digits.c_str(), nullptr, 16));
  }

  uint32_t readEscape() {
    const uint32_t first = readUnit();
    if (first < 0xD800 || first >= 0xE000) return first;
    if (first >= 0xDC00 || text_.compare(at_ + 1, 2, "\\u") != 0) refuse();
    at_ += 2;
    const uint32_t second = readUnit();
    if (second < 0xDC00 || second >= 0xE000) refuse();
    return 0x10000 + ((first - 0xD800) << 10) + (second - 0xDC00);
  }

  const std::string& text_;
  size_t at_ = 0;
};

inline Value read(const std::string& text) { return Reader(text).read(); }

inline std::string quoted(const std::string& text) {
  std::string quoted = "\"";
  for (const char letter : text) {
    if (letter == '"' || letter == '\\') {
      quoted += '\\';
      quoted += letter;
    } else if (static_cast<unsigned char>(letter) < 0x20) {
      char escape[8];
      std::snprintf(escape, sizeof escape, "\\u%04x", letter);
      quoted += escape;
    } else {
      quoted += letter;
    }
  }
  return quoted + "\"";
}

inline std::string numberText(double number) {
  char text[32];
  const bool whole = std::floor(number) == number && std::fabs(number) < 9e15;
  std::snprintf(text, sizeof text, whole ? "%.0f" : "%.15g", number);
  return text;
}

inline std::string write(const Value& value) {
  if (const bool* flag = value.as<bool>()) return *flag ? "true" : "false";
  if (const double* number = value.as<double>()) return numberText(*number);
  if (const std::string* text = value.as<std::string>()) return quoted(*text);
  std::string all;
  if (const List* list = value.as<List>()) {
    for (const Value& entry : *list) all += (all.empty() ? "" : ",") + write(entry);
    return "[" + all + "]";
  }
  if (const Members* members = value.as<Members>()) {
    for (const auto& [name, member] : *members) all += (all.empty() ? "" : ",") + quoted(name) + ":" + write(member);
    return "{" + all + "}";
  }
  return "null";
}

}  // namespace json
