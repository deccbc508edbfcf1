// Prints the names of the installed Windows voices as one JSON array, and does nothing else.

// Before the speech engine's header, which needs its types.
#include <windows.h>

#include <sapi.h>

#include <cstdio>
#include <cstring>
#include <string>
#include <vector>

#include "../Shared/json.h"
#include "../Shared/refusal.h"
#include "../Shared/wide.h"

namespace {

constexpr size_t kMostVoices = 128;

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

void printVoices() {
  const SpeechEngine engine;
  json::List names;
  for (const std::wstring& name : installedVoices()) names.push_back(narrow(name));
  std::puts(json::write(names).c_str());
}

}  // namespace

int main(int count, char** words) {
  if (count != 2 || std::strcmp(words[1], "voices") != 0) return 2;
  try {
    printVoices();
    return 0;
  } catch (...) {
    std::fputs("Windows voice discovery could not complete.\n", stderr);
    return 1;
  }
}
