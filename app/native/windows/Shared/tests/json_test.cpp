#include "../json.h"
#include "check.h"

static void readsWhatItWrites() {
  const std::string text = R"({"a":[1,-2.5,true,null],"b":{"c":"\"\\ é 😀"},"d":""})";
  CHECK(json::write(json::read(text)) == text);
  CHECK(json::read(R"(" \u0041\u00e9\ud83d\ude00\n\/")").text() == " Aé😀\n/");
  CHECK(json::write(std::string("\n")) == R"("\u000a")");
}

static void refusesWhatIsNoJson() {
  for (const std::string text :
       {"", "{", "[1,]", "{\"a\":1,\"a\":2}", "01", "1.", "1e999", "tru", "1 2", "\"\\x\"", "\"\n\"", "\"\\ud83d\"",
        "\"\\ude00\"", "{\"a\" 1}", "'a'", "\"\xff\"", "\"\xed\xa0\x80\"", "\"", "\"\\"}) {
    CHECK(refusalOf([&] { json::read(text); }) == "Unreadable JSON");
  }
  CHECK(refusalOf([] { json::read(std::string(17, '[') + std::string(17, ']')); }) == "done");
  CHECK(refusalOf([] { json::read(std::string(18, '[') + std::string(18, ']')); }) != "done");
  CHECK(refusalOf([] { json::read(std::string(json::kLongest, ' ') + "1"); }) != "done");
}

static void writesBytesAsText() {
  for (const std::string bytes : {"", "a", "ab", "abc", "\xff\xfe\xfd\xfc"}) {
    CHECK(fromBase64(base64(bytes)) == bytes);
  }
  CHECK(base64("ab") == "YWI=");
  for (const char* text : {"YWI", "Y===", "YW=I", "Y*I="}) CHECK(!fromBase64(text));
  CHECK(utf16Length("é😀") == 3u);
}

int main() {
  readsWhatItWrites();
  refusesWhatIsNoJson();
  writesBytesAsText();
  return reportChecks();
}
