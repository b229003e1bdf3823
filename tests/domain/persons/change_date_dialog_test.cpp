/*
 * Drives the dialogs that ask for one date: a plain question, the date when a diploma was taken
 * away, and the date from which a personal detail changed. Each row of the table gives what is
 * typed, which button answers a possible question, which message must appear and what is returned.
 * The AtModal hook plays the user, so a row runs without anybody at the screen.
 */
#include "domain/persons/change_date_dialog.h"

#include <doctest/doctest.h>

#include "common/feature_switches.h"
#include "common/text/dates_and_holidays.h"
#include "domain/persons/person_window_state.h"
#include "shown_messages.h"
#include "test_house.h"

static QDateTime At(int month, int day, int hour = 0) { return QDateTime(QDate(2026, month, day), QTime(hour, 0)); }

// "left" when there was no answer.
static std::string Text(const std::optional<QDateTime>& date) {
  return date ? date->toString(date->time().hour() ? "d.M.yyyy H:mm" : "d.M.yyyy").toStdString() : "left";
}

TEST_CASE("the dialog for one date: what is typed, what is said, what comes back") {
  TestHouse house(
      "insert into HIST (HIDENT, HTAB, HTYP, HPODTYP, HDATUM, HTRIDA)"
      " values (911, 'O', 'M', 'S', date '2026-10-01', '6')");
  FeatureFlags << "15253-0=A";
  // The helpers return functions, so that a dialog opens only inside the loop, when its answers
  // and AtModal are ready.
  const auto date = [](const DateQuestion& question) { return [=] { return AskDate(question); }; };
  const auto takenAway = [](const QDateTime& before) {
    return [=] {
      return AskDateWithReference({ .Label = "Datum odebrání diplomu",
                                    .Date = before,
                                    .Column = "SDDIPLODEBRAN",
                                    .Reference = QDate(2026, 6, 1) });
    };
  };
  const auto since = [](const QString& column, int person) {
    return [=]() -> std::optional<QDateTime> {
      const std::optional<QDate> answer =
          AskChangeDate({ .Caption = "Datum změny státního občanství", .Column = column, .Person = person });
      return answer ? std::optional(answer->startOfDay()) : std::nullopt;
    };
  };
  const QDateTime none;
  // In Result an empty text is an answer without a date, as when a date is deleted, while "left"
  // means that no answer was given. The limits differ: 1.6.2026, the reference day itself, is
  // accepted for a diploma, but a change of ODOBC must come after the 1.10.2026 in the history.
  // Person 912 has no history row, and there the typed date is dropped.
  const struct {
    const char* What;
    std::function<std::optional<QDateTime>()> Ask;
    QString Typed;  // "-" = left as offered
    QString Answer;
    const char *Said, *Result;
  } cases[] = {
    { "as offered", date({ .Label = "kdy", .Date = At(12, 1) }), "-", "", "", "1.12.2026" },
    { "as offered is no answer", date({ .Label = "kdy", .Date = At(12, 1), .OnlyChanged = true }), "-", "", "",
      "left" },
    { "needs its time", date({ .Label = "kdy", .Date = At(12, 1, 8) }), "2.12.2026", "",
      "kdy: \nChybně nebo nedostatečně vyplněné datum / čas", "left" },
    { "with time", date({ .Label = "kdy", .Date = At(12, 1, 8) }), "2.12.2026 9:00", "", "", "2.12.2026 9:00" },
    { "too late", date({ .Label = "kdy", .After = Future::Allowed, .Latest = QDate(2027, 1, 31) }), "1.2.2027", "",
      "kdy nesmí být větší než 31.01.2027", "left" },
    { "one of several", date({ .Label = "kdy", .Choices = { QDate(2026, 1, 31), QDate(2026, 2, 28) } }), "-", "", "",
      "28.2.2026" },
    { "taken away before it was given", takenAway(none), "31.5.2026", "Ano",
      "Datum odebrání diplomu musí být větší než datum převzetí diplomu 01.06.2026", "left" },
    { "taken away", takenAway(none), "1.6.2026", "Ano", "Opravdu má být studentovi odebrán diplom ?", "1.6.2026" },
    { "not taken away after all", takenAway(none), "1.6.2026", "Ne", "Opravdu má být studentovi odebrán diplom ?",
      "left" },
    { "given back", takenAway(At(7, 1)), "", "Ano", "Mažete studentovi datum odebrání diplomu.\nJe to v pořádku ?",
      "" },
    { "empty", since("ODADR", 911), "", "", "", "" },
    { "as in the history", since("ODOBC", 911), "1.10.2026", "",
      "Datum od kdy platí občanství vyplňte větší než nejvyšší datum \"Od\" v Průběhu studia 01.10.2026", "left" },
    { "after the history", since("ODOBC", 911), "2.10.2026", "", "", "2.10.2026" },
    { "the first change held always", since("ODOBC", 912), "2.10.2026", "", "", "" },
  };
  for (const auto& one : cases) {
    CAPTURE(std::string(one.What));
    ShownMessages said({ one.Answer });
    // OK leaves ModalResult at zero when the input is refused. The form is then cancelled, as it
    // would otherwise wait for ever, and the row ends as "left".
    AtModal = [&](TForm& form) {
      auto& edit = static_cast<TEdit&>(*form.FindComponent("EDatum"));
      if (one.Typed != "-") edit.SetText(one.Typed);
      static_cast<TButton&>(*form.FindComponent("BtnOK")).Click();
      if (!form.ModalResult) form.ModalResult = mrCancel;
    };
    CHECK(Text(one.Ask()) == one.Result);
    CHECK(said.Take() == one.Said);
  }
  // The hook refers to variables of the loop and must not outlive it.
  AtModal = nullptr;

  // During a bulk import the date comes back without a dialog, nobody being there to answer. The
  // flag is cleared again for the tests that follow.
  PersonState.BulkImportActive = true;
  CHECK(Text(since("ODADR", 911)()) == "21.12.2026");
  PersonState.BulkImportActive = false;
}
