// Runs pieces of work side by side, each in a process of its own that begins as a copy of this one: with its windows
// as they stand now, and without any effect on them. Databases that are open must not be written by the copies.
#pragma once

class SideBySide {
 public:
  explicit SideBySide(int seconds);  // of the processor: a copy that takes longer is ended
  ~SideBySide();                     // waits for the rest
  SideBySide(const SideBySide&) = delete;
  // Waits for a free core first, of those that taskset leaves. `done` runs here as soon as the copy has ended; without
  // an answer it has crashed or was ended.
  void Start(std::function<QByteArray()> work, std::function<void(std::optional<QByteArray> answer)> done);
  void Finish();

 private:
  struct Running;
  void WaitForOne();
  const int seconds_;
  std::vector<Running> running_;
};
