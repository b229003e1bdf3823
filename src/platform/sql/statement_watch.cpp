/*
 * Keeps the innermost watch of each thread in `watching`; a new watch remembers the one before it
 * and its destructor puts that back, so watches must end in reverse order on the thread that made
 * them.
 */
#include "platform/sql/statement_watch.h"

using std::chrono::milliseconds;
using std::chrono::steady_clock;

static thread_local StatementWatch* watching = nullptr;

StatementWatch::StatementWatch(std::function<bool()> goOn, int patience)
    : goOn_(std::move(goOn)),
      next_(steady_clock::now() + milliseconds(patience)),
      outer_(std::exchange(watching, this)) {}

StatementWatch::~StatementWatch() { watching = outer_; }

bool StatementWatch::GivesUp() {
  if (!watching || steady_clock::now() < watching->next_) return false;
  StatementWatch* const watch = std::exchange(watching, nullptr);  // what runs while it asks is not watched
  const auto back = qScopeGuard([watch] { watching = watch; });
  try {
    if (!watch->goOn_()) return true;
  } catch (...) {  // nothing may be thrown through the engine
    return true;
  }
  // Counted from the end of the question, so a slow goOn is not asked again at once.
  watch->next_ = steady_clock::now() + milliseconds(100);
  return false;
}
