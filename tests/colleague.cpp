/*
 * Lets a forked copy of this process work in the middle of the first clerk's command. The child
 * waits at a pipe; the statement tap counts matching statements down and, when the count runs out,
 * sends the word to start and waits for the child to finish. Asking for the answer or destroying
 * the object sends him home if he is still waiting.
 */
#include "colleague.h"

#include <unistd.h>

static constexpr char kWork = 'w', kGoHome = 'h';
static constexpr int kPatience = 60;  // seconds

// A part of a statement is found in it whatever its lines.
static QString Plain(const QString& sql) { return sql.simplified().toLower(); }

// The connection that he has inherited is the first clerk's: he neither uses nor closes it.
static void SignInAnew(const QString& place) {
  const QString user = MainSession().User;
  std::ignore = MainSession().AttachForTests(Connection::Open(place, { .Durable = false }), user).release();
}

Colleague::Colleague(const TestHouse& house, const QString& before, std::function<std::string()> work, int number)
    : before_(Plain(before)), left_(number), process_(kPatience) {
  if (pipe(signal_) != 0) throw Error("no pipe can be made");
  process_.Start(
      [this, place = house.File(), work = std::move(work)] {
        char word = kGoHome;
        // He closes his own copy of the writing end; with it open, the read below would never see
        // the end of the pipe if the first clerk vanished.
        close(signal_[1]);
        if (read(signal_[0], &word, 1) != 1 || word == kGoHome) return QByteArray("(not reached)");
        SignInAnew(place);
        return QByteArray::fromStdString(work());
      },
      [this](const std::optional<QByteArray>& answer) { answer_ = answer ? answer->toStdString() : "(crashed)"; });
  tap_.emplace([this](const QString& sql) {
    if (left_ > 0 && Plain(sql).contains(before_) && --left_ == 0) LetWork(kWork);
  });
}

void Colleague::LetWork(char word) {
  // A negative descriptor means that the word has been sent, so later calls do nothing.
  if (signal_[1] < 0) return;
  std::ignore = write(signal_[1], &word, 1);
  close(std::exchange(signal_[1], -1));
  process_.Finish();
}

std::string Colleague::Answer() {
  LetWork(kGoHome);
  return answer_;
}

Colleague::~Colleague() {
  tap_.reset();
  LetWork(kGoHome);
  close(signal_[0]);
}
