// Measures two batches in their real windows: the places of 10 000 applicants, and their examinations one after
// another.
#include <QScopedValueRollback>

#include "common/sql/row_helpers.h"
#include "common/sql/statements.h"
#include "programs/applicant/window/applicant_window.h"
#include "shell/message_window.h"
#include "workshop/bench.h"
#include "workshop/bench_admission.h"

// Presses the real menu items and buttons of the applicant window for a chosen number of
// applicants. Rank gives the applications their points once and runs the batch of places;
// GiveExaminations fills in the examination window, starts it and counts the applicants it has
// reached. Each is timed on 10 000 applicants and then against 1 000.
constexpr int kApplicants = 10'000;

template <class Control>
static Control& Named(TForm& form, const char* name) {
  // A component of another type raises an exception here; a missing one is not noticed, so the
  // name must exist.
  return dynamic_cast<Control&>(*form.FindComponent(name));
}

// Every third or so has the same points as another one.
static void Rank(int applicants) {
  SignInToApplications();
  // Done once in the process, and the number of changed rows is kept for the check. The remainder
  // scatters neighbours: application 2000001 gives 1804 and the next one 9723, before the division
  // by 100. Places thus do not follow the order of numbers.
  static const int all = Change("update PRIHLASKA set UZK = mod(UIDENT * 7919, 20011) / 100");
  if (all < applicants) throw Error("there are too few applications");
  ListApplications(applicants);
  // The hook must be set before the menu item is clicked, for the click opens the dialog. It
  // starts the batch and then has the dialog closed.
  AtModal = [](TForm& form) {
    Named<TButton>(form, "BPracuj").Click();
    form.ModalResult = mrCancel;
  };
  const auto end = qScopeGuard([] { AtModal = {}; });
  FUchazec->MPoradi.Click();
}

static void GiveExaminations(int applicants) {
  ListApplications(applicants);
  FUchazec->MZkous.Click();
  TForm& window = *FindForm("FUchZkouNew");
  Named<TList>(window, "RGod").SetItemIndex(0);
  for (const char* item : { "chbMist", "chbDH" }) Named<TCheckBox>(window, item).SetChecked(true);
  const std::pair<const char*, const char*> entries[] = {
    { "EMist", "M2" }, { "eDH", "10.6.2027 8:00" }, { "EOdstup", "0" }, { "Epocet", "99999" }
  };
  for (const auto& [edit, text] : entries) Named<TEdit>(window, edit).SetText(text);
  // Taken from the server's clock and before the button is pressed, because the count below
  // compares UDT with it. Examinations given by an earlier run are older and do not count.
  const QDateTime begun = GetServerDateTime();
  // Questions are answered with yes, so that a repeated run can replace the examinations it finds.
  const QScopedValueRollback<decltype(AtMessage)> overwrite(
      AtMessage, [](TForm& question, const QString&) { question.ModalResult = mrYes; });
  Named<TButton>(window, "BPracuj").Click();
  window.Close();
  const int given = Value("select count(*) from PRIHLASKA where UDT >= :BEGUN", { { "BEGUN", begun } }).toInt();
  if (given < applicants) throw Error(QString("only %1 applicants were given an examination").arg(given));
}

static const Bench rank("rank 10 000 applicants", Within{ 5'000 }, [] { Rank(kApplicants); });
static const Bench rankMore(
    "rank 10 000 applicants against 1 000", 12, [] { Rank(kApplicants); }, [] { Rank(kApplicants / 10); });
static const Bench dates("give 10 000 applicants their examinations", Within{ 15'000 },
                         [] { GiveExaminations(kApplicants); });
static const Bench datesMore(
    "examinations of 10 000 applicants against 1 000", 12, [] { GiveExaminations(kApplicants); },
    [] { GiveExaminations(kApplicants / 10); });
