// Prints the names of the installed Windows voices as one JSON array, and does nothing else.

// Before the speech engine's header, which needs its types.
#include <windows.h>

#include <sapi.h>

#include <cstdio>
#include <cstring>
#include <stdexcept>
#include <string>
#include <vector>

namespace {

constexpr size_t kMostVoices = 128;

void require(HRESULT result) {
  if (FAILED(result)) throw std::runtime_error("The speech engine refused.");
}

// Owns one reference to an object of the speech engine.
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

struct SpeechEngine {
  SpeechEngine() { require(CoInitialize(nullptr)); }
  ~SpeechEngine() { CoUninitialize(); }
};

std::wstring readText(ISpDataKey& key, const wchar_t* name) {
  wchar_t* value = nullptr;
  if (FAILED(key.GetStringValue(name, &value)) || !value) return {};
  std::wstring text = value;
  CoTaskMemFree(value);
  return text;
}

// The name by which a voice is selected. Its description, which other programs show, is longer.
std::wstring nameOf(ISpObjectToken& voice) {
  Reference<ISpDataKey> attributes;
  std::wstring name;
  if (SUCCEEDED(voice.OpenKey(L"Attributes", attributes.receive())) && attributes) {
    name = readText(*attributes, L"Name");
  }
  return name.empty() ? readText(voice, nullptr) : name;
}

std::vector<std::wstring> installedVoices() {
  Reference<ISpObjectTokenCategory> category;
  require(CoCreateInstance(__uuidof(SpObjectTokenCategory), nullptr, CLSCTX_ALL, __uuidof(ISpObjectTokenCategory),
                           reinterpret_cast<void**>(category.receive())));
  require(category->SetId(SPCAT_VOICES, FALSE));
  Reference<IEnumSpObjectTokens> tokens;
  require(category->EnumTokens(nullptr, nullptr, tokens.receive()));

  std::vector<std::wstring> names;
  while (names.size() < kMostVoices) {
    Reference<ISpObjectToken> voice;
    if (tokens->Next(1, voice.receive(), nullptr) != S_OK) break;
    std::wstring name = nameOf(*voice);
    if (!name.empty()) names.push_back(name);
  }
  return names;
}

std::string utf8(const std::wstring& text) {
  const int length = static_cast<int>(text.size());
  const int size = WideCharToMultiByte(CP_UTF8, 0, text.data(), length, nullptr, 0, nullptr, nullptr);
  std::string bytes(size, '\0');
  WideCharToMultiByte(CP_UTF8, 0, text.data(), length, bytes.data(), size, nullptr, nullptr);
  return bytes;
}

std::string quoted(const std::string& text) {
  std::string json = "\"";
  for (const char sign : text) {
    if (static_cast<unsigned char>(sign) < 0x20) {
      char escape[7];
      std::snprintf(escape, sizeof escape, "\\u%04x", sign);
      json += escape;
      continue;
    }
    if (sign == '"' || sign == '\\') json += '\\';
    json += sign;
  }
  return json + '"';
}

void printVoices() {
  const SpeechEngine engine;
  std::string json;
  for (const std::wstring& name : installedVoices()) {
    if (!json.empty()) json += ',';
    json += quoted(utf8(name));
  }
  std::printf("[%s]\n", json.c_str());
}

}  // namespace

int main(int count, char** words) {
  if (count != 2 || std::strcmp(words[1], "voices") != 0) return 2;
  try {
    printVoices();
    return 0;
  } catch (const std::exception&) {
    std::fputs("Windows voice discovery could not complete.\n", stderr);
    return 1;
  }
}
