// Text in UTF-8, and what is written with its letters.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

// How many UTF-16 units a text takes; nothing when it isn't valid UTF-8.
inline std::optional<size_t> utf16Length(const std::string& text) {
  size_t units = 0;
  for (size_t at = 0; at < text.size();) {
    const unsigned char first = text[at];
    const int length = first < 0x80 ? 1 : first >= 0xC2 && first < 0xE0 ? 2 : first >= 0xE0 && first < 0xF0 ? 3
                       : first >= 0xF0 && first < 0xF5                  ? 4
                                                                        : 0;
    if (length == 0 || at + length > text.size()) return std::nullopt;
    uint32_t letter = length == 1 ? first : first & (0x7F >> length);
    for (int next = 1; next < length; ++next) {
      const unsigned char byte = text[at + next];
      if ((byte & 0xC0) != 0x80) return std::nullopt;
      letter = letter << 6 | (byte & 0x3F);
    }
    const uint32_t least = length == 3 ? 0x800 : length == 4 ? 0x10000 : 0;
    if (letter < least || letter > 0x10FFFF || (letter >= 0xD800 && letter < 0xE000)) return std::nullopt;
    units += letter >= 0x10000 ? 2 : 1;
    at += length;
  }
  return units;
}

inline void appendLetter(std::string& text, uint32_t letter) {
  if (letter < 0x80) {
    text += static_cast<char>(letter);
  } else if (letter < 0x800) {
    text += static_cast<char>(0xC0 | letter >> 6);
    text += static_cast<char>(0x80 | (letter & 0x3F));
  } else {
    if (letter < 0x10000) {
      text += static_cast<char>(0xE0 | letter >> 12);
    } else {
      text += static_cast<char>(0xF0 | letter >> 18);
      text += static_cast<char>(0x80 | (letter >> 12 & 0x3F));
    }
    text += static_cast<char>(0x80 | (letter >> 6 & 0x3F));
    text += static_cast<char>(0x80 | (letter & 0x3F));
  }
}

inline std::string inFolder(const std::string& folder, const std::string& name) { return folder + "\\" + name; }

inline bool isHex(const std::string& text, size_t length) {
  return text.size() == length && text.find_first_not_of("0123456789abcdef") == std::string::npos;
}

// Windows compares names so. What differs beyond ASCII counts as another name, which refuses more and never less.
inline std::string lowered(std::string text) {
  for (char& letter : text) {
    if (letter >= 'A' && letter <= 'Z') letter += 'a' - 'A';
  }
  return text;
}

inline const char kBase64Letters[] = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

inline std::string base64(const std::string& bytes) {
  std::string text;
  for (size_t at = 0; at < bytes.size(); at += 3) {
    uint32_t group = 0;
    for (size_t next = 0; next < 3; ++next) {
      group = group << 8 | (at + next < bytes.size() ? static_cast<unsigned char>(bytes[at + next]) : 0);
    }
    for (size_t letter = 0; letter < 4; ++letter) {
      text += at + letter <= bytes.size() ? kBase64Letters[group >> (18 - 6 * letter) & 0x3F] : '=';
    }
  }
  return text;
}

// Nothing for a text of another form.
inline std::optional<std::string> fromBase64(const std::string& text) {
  if (text.size() % 4 != 0) return std::nullopt;
  const std::string letters = kBase64Letters;
  const size_t end = text.find('=');
  const size_t filled = end == std::string::npos ? text.size() : end;
  if (text.size() - filled > 2 || text.find_first_not_of('=', filled) != std::string::npos) return std::nullopt;
  std::string bytes;
  uint32_t group = 0;
  for (size_t at = 0; at < filled; ++at) {
    const size_t value = letters.find(text[at]);
    if (value == std::string::npos) return std::nullopt;
    group = group << 6 | static_cast<uint32_t>(value);
    const int spare = static_cast<int>(at % 4);
    if (spare > 0) bytes += static_cast<char>(group >> (6 - 2 * spare));
  }
  return bytes;
}
