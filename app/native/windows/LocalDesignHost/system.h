// What a run needs of Windows. Whatever refuses throws a Failure.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "../DesignComponent/pins.h"
#include "worker_plan.h"

enum class Right { kTraverse, kRead, kReadAndExecute };

struct JobUse {
  int64_t peakBytes = 0;
  double cpuMs = 0;
};

class System {
 public:
  virtual ~System() = default;

  // Since the program began.
  virtual int64_t elapsedMs() = 0;
  virtual void pause(int64_t milliseconds) = 0;
  virtual std::string newId() = 0;
  // A 64-bit process on a processor that the runtime needs, with no more rights than its user.
  virtual void requireOrdinaryComputer() = 0;
  virtual int processors() = 0;
  virtual Folders folders() = 0;
  virtual std::string fullPath(const std::string& path) = 0;

  // From now on a second line of input, or its end, asks the run to stop.
  virtual void listenForStop() = 0;
  virtual bool stopRequested() = 0;

  virtual bool exists(const std::string& path) = 0;
  virtual void refuseLink(const std::string& path) = 0;
  virtual std::vector<std::string> namesIn(const std::string& folder) = 0;
  // At most so many bytes, or it refuses.
  virtual std::string read(const std::string& path, size_t most) = 0;
  // Refuses where something has that name already. When it fails, it leaves nothing behind.
  virtual void create(const std::string& path, const std::string& text) = 0;
  virtual void createFolder(const std::string& path) = 0;
  virtual void remove(const std::string& path) = 0;
  virtual void removeFolder(const std::string& path) = 0;
  // Nobody can change the file until `releaseFiles`.
  virtual void hold(const std::string& path) = 0;
  // The same for a file that must be as it is pinned.
  virtual void seal(const std::string& path, const PinnedFile& pinned) = 0;
  virtual void releaseFiles() = 0;

  // The app container of this run, and what it may touch. A grant that fails half-way counts as applied.
  virtual void createProfile(const std::string& name) = 0;
  virtual void deleteProfile() = 0;
  virtual void grant(const std::string& path, Right right) = 0;
  virtual size_t grants() = 0;
  // Throws when somebody has changed the access since. Answers whether the old list came back in another form.
  virtual bool takeBackGrant(size_t index) = 0;

  virtual void createJob() = 0;
  virtual bool hasJob() = 0;
  virtual int activeProcesses() = 0;
  virtual void terminateJob() = 0;
  virtual JobUse jobUse() = 0;

  // Pipes, and what the worker inherits.
  virtual void prepareWorker() = 0;
  // Answers its process id. It doesn't run yet.
  virtual int64_t createWorker(const std::string& program, const std::string& command, const Environment& surroundings,
                               const std::string& folder) = 0;
  // Answers when it was created. Refuses unless it is that program, in the job, in the app container, without rights.
  virtual uint64_t verifyWorker(const std::string& program) = 0;
  virtual void readOutput(size_t mostOutput, size_t mostErrors) = 0;
  virtual void resumeWorker() = 0;
  virtual bool workerEnds(int64_t withinMs) = 0;
  virtual int64_t exitCode() = 0;
  // False when a reader is stuck or has failed.
  virtual bool outputEnds(int64_t withinMs) = 0;
  virtual bool outputOverflowed() = 0;
  virtual std::string output() = 0;
  virtual std::string errors() = 0;
  // False when a handle could not be closed.
  virtual bool closeHandles() = 0;
};
