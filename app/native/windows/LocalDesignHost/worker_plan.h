// How the completion program is started: its words, its surroundings, and the only answers that it can write.
#pragma once

#include <algorithm>
#include <string>
#include <utility>
#include <vector>

#include "../DesignComponent/pins.h"
#include "../Shared/failure.h"
#include "../Shared/text.h"

struct Folders {
  std::string profile;
  std::string roaming;
  std::string local;
  std::string windows;
};

inline int workerThreads(int processors) { return std::clamp(processors / 5, 1, 2); }

// The program reads its line by rules under which a quote, or a backslash before one, would begin another word.
inline std::string quotedPath(const std::string& path) {
  demand(path.find_first_of(std::string("\"\0", 2)) == std::string::npos && path.back() != '\\', "Path form");
  return "\"" + path + "\"";
}

inline std::string completionCommand(const std::string& root, const std::string& work, int threads) {
  const std::string count = std::to_string(threads);
  return quotedPath(inFolder(root, "runtime\\llama-completion.exe")) +              //
         " -m " + quotedPath(inFolder(root, kComponent.model.name)) +               //
         " -f " + quotedPath(inFolder(work, "prompt.txt")) +                        //
         " --grammar-file " + quotedPath(inFolder(work, "response.gbnf")) +         //
         " -no-cnv -t " + count + " -tb " + count + " -c 2048 -n 256 -ngl 0" +      //
         " --temp 0 --seed 574 --no-display-prompt";
}

inline std::string versionCommand(const std::string& root) {
  return quotedPath(inFolder(root, "runtime\\llama-completion.exe")) + " --version";
}

using Environment = std::vector<std::pair<std::string, std::string>>;

// Nothing of the app's own environment reaches the worker.
inline Environment workerEnvironment(const Folders& folders, const std::string& work, int threads) {
  Environment all{
      {"APPDATA", folders.roaming},
      {"KMP_BLOCKTIME", "0"},
      {"LOCALAPPDATA", folders.local},
      {"OMP_NUM_THREADS", std::to_string(threads)},
      {"OMP_WAIT_POLICY", "PASSIVE"},
      {"PATH", inFolder(folders.windows, "System32")},
      {"SystemDrive", folders.windows.substr(0, 2)},
      {"SystemRoot", folders.windows},
      {"TEMP", work},
      {"TMP", work},
      {"USERPROFILE", folders.profile},
      {"WINDIR", folders.windows},
  };
  std::sort(all.begin(), all.end(), [](const auto& one, const auto& other) {
    return lowered(one.first) < lowered(other.first);
  });
  return all;
}

// The shapes of an answer. Ranges and repeated names are judged by the app.
inline const std::string kResponseGrammar = R"gbnf(root ::= ws (edit | feedback) ws
edit ::= "{" ws "\"action\"" ws ":" ws "\"edit\"" ws "," ws "\"patch\"" ws ":" ws patch ws "}"
feedback ::= "{" ws "\"action\"" ws ":" ws ("\"clarify\"" | "\"unsupported\"") ws "," ws "\"reason\"" ws ":" ws string ws "}"
patch ::= "{" ws entry (ws "," ws entry)* ws "}"
entry ::= ("\"xPercent\"" | "\"yPercent\"" | "\"widthPercent\"" | "\"opacity\"") ws ":" ws number | "\"border\"" ws ":" ws border
border ::= "{" ws borderentry (ws "," ws borderentry)* ws "}"
borderentry ::= "\"style\"" ws ":" ws ("\"off\"" | "\"solid\"" | "\"neon\"" | "\"pulse\"") | "\"width\"" ws ":" ws number | "\"color\"" ws ":" ws "\"#" hex hex hex hex hex hex "\""
hex ::= [0-9a-fA-F]
number ::= "-"? ([0-9] | [1-9] [0-9]+) ("." [0-9]+)?
string ::= "\"" ([^"\\\x00-\x1F] | "\\" (["\\/bfnrt] | "u" hex hex hex hex))* "\""
ws ::= [ \t\n\r]*
)gbnf";
