// What the setup needs of the computer. Whatever refuses throws a Failure with a sentence for the creator.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "../DesignComponent/pins.h"

struct HostRun {
  // One that still runs is left running: nobody knows what it does.
  bool exited = false;
  int64_t status = 0;
  std::string output;
  std::string errors;
  bool overflowed = false;
  // Both ends of its output were reached.
  bool closed = true;
};

// The failure of a file whose origin could not be told to Windows in time.
inline const std::string kOriginUnsettled = "OriginUnsettled";

class Machine {
 public:
  virtual ~Machine() = default;

  virtual std::string newId() = 0;
  // On a disk of this computer, in the creator's own profile.
  virtual std::string dataFolder() = 0;
  virtual uint64_t freeSpace() = 0;
  virtual void requireClosedApp() = 0;
  virtual bool stopRequested() = 0;
  virtual void report(const std::string& sentence) = 0;
  virtual std::string sha256(const std::string& text) = 0;

  // No link, and no network: neither the path nor what leads there.
  virtual void requireSafe(const std::string& path) = 0;
  virtual bool exists(const std::string& path) = 0;
  virtual bool isFolder(const std::string& path) = 0;
  virtual std::vector<std::string> namesIn(const std::string& folder) = 0;
  virtual std::string read(const std::string& path, size_t most) = 0;
  // Refuses where something has that name already. When it fails, it leaves nothing behind.
  virtual void create(const std::string& path, const std::string& text) = 0;
  virtual void createFolder(const std::string& path) = 0;
  // Takes the place of what is there, as a whole or not at all.
  virtual void replace(const std::string& path, const std::string& text) = 0;
  // Refuses where something has the new name already.
  virtual void rename(const std::string& from, const std::string& to) = 0;
  virtual void remove(const std::string& path) = 0;
  virtual void removeFolder(const std::string& path) = 0;
  virtual bool isPinned(const std::string& path, const PinnedFile& pinned) = 0;

  // Fetches a file that isn't there yet.
  virtual void download(const std::string& address, const std::string& path, uint64_t bytes) = 0;
  // Lets Windows know that a file came from the internet.
  virtual void markOrigin(const std::string& path, const std::string& address) = 0;
  // Starts the app's host program with this line, unless it is another one than the app came with.
  virtual HostRun runHost(const std::string& request, const std::string& component) = 0;
};
