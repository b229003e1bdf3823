/*
 * Runs pieces of work in forked processes and hands their answers back to the parent. Start forks
 * a child that writes its bytes to a temporary file; WaitForOne collects an ended child, reads the
 * file and calls Done. Answers come in the order in which children end, not in which they were
 * started.
 */
#include "side_by_side.h"

#include <QThread>

#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>

struct SideBySide::Running {
  pid_t Process;
  FILE* Answer;
  std::function<void(std::optional<QByteArray> answer)> Done;
};

SideBySide::SideBySide(int seconds) : seconds_(seconds) {}
SideBySide::~SideBySide() { Finish(); }

void SideBySide::Finish() {
  while (!running_.empty()) WaitForOne();
}

void SideBySide::WaitForOne() {
  int status = 0;
  pid_t ended = -1;
  while (ended < 0) ended = waitpid(-1, &status, 0);
  const auto found = std::ranges::find(running_, ended, &Running::Process);
  // waitpid(-1) also returns children that were not started here; they have no entry.
  if (found == running_.end()) return;
  const Running copy = std::move(*found);
  // The entry goes before Done is called, so Done may itself call Start.
  running_.erase(found);
  std::optional<QByteArray> answer;
  // A failed or killed child gives no answer, which differs from an empty one.
  if (WIFEXITED(status) && WEXITSTATUS(status) == 0) {
    answer.emplace();
    std::rewind(copy.Answer);
    char part[65536];
    while (const size_t size = std::fread(part, 1, sizeof part, copy.Answer)) answer->append(part, qsizetype(size));
  }
  std::fclose(copy.Answer);
  copy.Done(answer);
}

void SideBySide::Start(std::function<QByteArray()> work, std::function<void(std::optional<QByteArray> answer)> done) {
  if (running_.size() >= size_t(QThread::idealThreadCount())) WaitForOne();
  // Text still buffered would be copied into the child and could be written twice.
  std::fflush(nullptr);
  FILE* answer = std::tmpfile();
  const pid_t process = answer ? fork() : -1;
  if (process < 0) throw Error("no process can be started");
  if (process > 0) return void(running_.push_back({ process, answer, std::move(done) }));
  const rlimit own{ rlim_t(seconds_), rlim_t(seconds_) };
  setrlimit(RLIMIT_CPU, &own);
  // With 30 seconds the child may use 30 of processor time and 300 by the clock.
  alarm(unsigned(10 * seconds_));  // one that only waits
  int status = 1;
  try {
    const QByteArray text = work();
    if (std::fwrite(text.data(), 1, size_t(text.size()), answer) == size_t(text.size()) && !std::fflush(answer))
      status = 0;
  } catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
  }
  _exit(status);  // nothing of the copied windows and databases may be closed
}
