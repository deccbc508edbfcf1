#!/bin/sh
# Builds the program where the app looks for it, or at the place named by the first word.
set -eu
here=$(cd "$(dirname "$0")" && pwd)
out=${1:-$here/../../../dist/native/QIV-Voice-Catalog.exe}
mkdir -p "$(dirname "$out")"
"${CXX:-x86_64-w64-mingw32-g++}" -std=c++17 -O2 -Wall -Wextra -static -s \
  -o "$out" "$here/VoiceCatalog.cpp" -lole32 -lsapi
