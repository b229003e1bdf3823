// The listed applicants get their matriculation: one typed date for so many of them, or the planned terms, each up to
// its capacity. Both also write to applications whose file has already gone to the study office.
#include "common/sql/statements.h"
#include "domain/agenda/agenda_list.h"
#include "domain/ceremonies/matriculation_dialog.h"
#include "domain/ceremonies/term_assignment.h"
#include "domain/rules/admission_result_codes.h"
#include "domain/rules/application_result.h"
#include "domain/validation/date_year_checks.h"
#include "domain/validation/value_checks.h"
#include "platform/one_of.h"
#include "programs/applicant/admission/listed_applications.h"
#include "programs/applicant/record/application_before_post.h"
#include "programs/applicant/window/applicant_window.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/session_state.h"

// Who is admitted to a course, and applicants of earlier years, may stand in the list, too. A matriculation is that of
// the academic year, which begins in September.
static void RequireInvited(Dataset& listed, const QDateTime& matriculation) {
  constexpr int kMonthsBefore = 8;
  if (!IsOneOf(listed["UDRUH"].Text(), kKindsWithMatriculation)) throw LeftOut{ "tento druh studia imatrikulaci nemá" };
  // Eight months back turns the date into its academic year: 20 September 2024 gives January 2024,
  // and 10 February 2025 gives June 2024, so both ask for USKR 2024 or later. An application
  // without USKR passes.
  if (!listed["USKR"].IsNull() && listed["USKR"].AsInt() < matriculation.date().addMonths(-kMonthsBefore).year())
    throw LeftOut{ kOfFormerAdmission };
}

// Who still owes his documents may have been refused for them.
static bool AwaitsDocuments(Dataset& application) {
  const bool later = IsAdmittedLater(application["UVPRDOPLNOVACI"].Text(), application["UVPRPREZKUM"].Text());
  // A refusal already made rules him out, unless the two codes show that he was admitted later.
  return IsAdmitted(application, true) && (later || !IsRefusalMade(application["UIDENT"].Text()));
}

// The list may be hours old.
static void RequireStillAdmitted(Dataset& now, bool documented) {
  // With `documented` set, an applicant without UPRIJAT still passes as long as AwaitsDocuments
  // holds for him. The order decides which reason is reported: no longer admitted comes before
  // staying away.
  if (!now["UPRIJAT"].AsFlag() && !(documented && AwaitsDocuments(now))) throw LeftOut{ "uchazeč už není přijat" };
  if (StaysAway(now)) throw LeftOut{ "uchazeč se nezapsal nebo nemá o zápis zájem" };
}

namespace {

// Gives one typed date to the next so many applicants of the list, or clears the date when the
// entry is empty. CheckEntries settles what may be overwritten, Begin hangs the checks and the
// counting on the walk, Step writes one application, and End closes the share, which lets a later
// run with the same entries go on.
struct TFUchImat : BatchDialog {
  UI(TEdit, eDH, Epocet)
  UI(TLabel, LTextOd, LTextDo)

  TFUchImat();
  void ShowForm();

 private:
  bool CheckEntries() override;
  bool AskAboutAssigned();
  void Begin(ListWalk& walk) override;
  void Step(Dataset& listed) override;
  void End(const WalkEnd& end) override;

  QDateTime date_;
  bool overwrites_ = false;  // another date that somebody has already
  ListShare share_;
};

TFUchImat::TFUchImat() : BatchDialog("FUchImat", "Rozdělování na termín imatrikulace") {
  Verb = "Rozdě&lit";
  InOrder = true;
  Body({ Row({ Fill(RGzmena), Fill(RGod("Rozdělování začít")) }),
         Lines({ { Label("&Datum a čas"), Row({ eDH, Spring }) },
                 { Label("P&očet uchaz. k termínu"), Row({ Epocet, Spring }) } }),
         Row({ Label("Naposled přidělená skupina:"), LTextOd, LTextDo, Spring }), Spring, Progress(), BatchButtons() },
       440);
  eDH.SetMaxLength(20);
  Epocet.SetMaxLength(5);
  for (TLabel* surname : { &LTextOd, &LTextDo }) surname->SetAccelerator(false);
}

void TFUchImat::ShowForm() {
  // The window object lives on between openings, so the share is emptied here. Otherwise a new
  // opening could go on with the run of the former one.
  share_ = {};
  Prepare();
  for (TLabel* surname : { &LTextOd, &LTextDo }) surname->SetText({});
  Show();
  eDH.SetFocus();
}

// The list may be hours old, and colleagues have admitted others meanwhile. Nobody would miss their terms.
void ShowThoseAdmittedSince(const TRadioGroup& start) {
  // Item 0 starts at the top of the list, and only then is the selection read again. A run from
  // the current row keeps the list as it stands.
  if (start.ItemIndex() == 0) RefreshApplicantSelection();
}

bool TFUchImat::CheckEntries() {
  // Comes first, because AskAboutAssigned counts over the list and has to see the same applicants
  // as the run.
  ShowThoseAdmittedSince(RGod);
  if (!CheckDateEdit({ eDH, "datum a čas imatrikulace" }, { .Parts = DateParts::DateTime, .After = Future::Allowed }) ||
      (eDH.Text().isEmpty() && !AskYesNo("Chcete opravdu vymazat údaje o konání imatrikulace", true)))
    return false;
  return AcceptsDeadline({ eDH, "Imatrikulace" }, EnteredDate(eDH).date()) &&
         CheckIntRange({ Epocet, "počet", true }, 1, 99999) && AskAboutAssigned();
}

// Latecomers are often added by a run through the whole list, in which some have agreed on a date of their own.
bool TFUchImat::AskAboutAssigned() {
  // The answer holds for one run only. Without this reset a former "yes" would overwrite dates
  // without a question.
  overwrites_ = false;
  if (eDH.Text().isEmpty()) return true;
  QSet<QString> others;
  // In SQL the comparison is not true for an empty UDATIMAT, so those without a date are not among
  // the others, nor are those who have this very date.
  for (Dataset& one : Rows("select UIDENT from NUCHA where UDATIMAT <> :TIME and " + ShownListCondition(),
                           { { "TIME", EnteredDate(eDH) } }, "Nepodařilo se zjistit, kdo už má termín imatrikulace"))
    others << one["UIDENT"].Text();
  int assigned = 0;
  // Counts from the row where the run will start to the end of the list, whatever number was
  // typed. With 30 such applicants further down, the question says 30 even if the run ends before
  // it reaches them.
  for (int row = RGod.ItemIndex() == 0 ? 0 : List().Row(); row < List().Count() && !others.isEmpty(); ++row) {
    const Dataset::RowScope scope(List(), row);
    assigned += others.contains(List()["UIDENT"].Text());
  }
  if (assigned == 0) return true;
  const int answer = ShowMessageDlgCz(
      { .Caption = Caption(),
        .Text =
            QString(
                "Počet uchazečů, kteří už mají jiný termín imatrikulace: %1\r\n\r\nChcete jim ho přepsat ? Po odpovědi Ne se vynechají.")
                .arg(assigned),
        .Buttons = { mrYes, mrNo, mrCancel },
        .Default = mrNo });
  overwrites_ = answer == mrYes;
  // "No" goes on as well: overwrites_ stays false, and LookAgain leaves those applicants out one
  // by one. Only Cancel stops the run.
  return answer != mrCancel;
}

void TFUchImat::Begin(ListWalk& walk) {
  date_ = EnteredDate(eDH);
  // The texts of both fields identify the run. Another date or another number begins a new share.
  share_.Begin(walk, List(), { eDH.Text(), Epocet.Text() });
  walk.Name = NameOfListedApplicant;
  walk.Before = [this](Dataset& listed) {
    // Must come before the checks, so that the share also knows of rows that are then passed over
    // or left out.
    share_.Reach(listed);
    // Clearing skips the checks here and in LookAgain, so a date can also be taken from those who
    // are refused or stay away.
    if (date_.isNull()) return true;
    if (!listed["UPRIJAT"].AsFlag() && !AwaitsDocuments(listed)) return false;  // the refused take no place
    RequireInvited(listed, date_);
    return true;
  };
  walk.LookAgain = [this](Dataset& now) {
    if (date_.isNull()) return;
    RequireStillAdmitted(now, true);
    // Checked on `now` and not on the listed row, since somebody may have set a date after the
    // question was answered. The same date is no conflict.
    if (!overwrites_ && !now["UDATIMAT"].IsNull() && now["UDATIMAT"].AsDate() != date_) throw LeftOut();
  };
  walk.Stored = [this](Dataset& listed) {
    const QString surname = listed["UPRIJMENI"].Text();
    // Taken grows only after a successful write, so those left out use up nothing: with 50 typed
    // and 3 left out, the walk goes over 53 rows. The first label is set once, the second follows
    // each applicant.
    if (++share_.Taken == 1) LTextOd.SetText(surname);
    LTextDo.SetText("- " + surname);
    if (share_.Taken == Epocet.Text().toInt()) Interrupt();
  };
}

void TFUchImat::Step(Dataset& listed) {
  // When date_ is null, the same statement clears UDATIMAT.
  Change("update PRIHLASKA set UDT = sysdate, UKDO = :LOGIN, UDATIMAT = :TIME where UIDENT = :ID",
         { { "LOGIN", CurrentLogin }, { "TIME", date_ }, { "ID", listed["UIDENT"].Value() } },
         "Nepodařil se zápis do databáze");
}

void TFUchImat::End(const WalkEnd& end) {
  share_.End(end, List(), share_.Taken == Epocet.Text().toInt());
  ShowWalkFaults(end);
  eDH.SetFocus();
}

// Distributes the planned terms. TermAssignment does the distributing; the overrides tell it who
// may get a term, which one he has already, and how to store a new one.
struct TFImatrHrom : TermAssignment {
  TFImatrHrom() : TermAssignment("FImatrHrom", Ceremony::Matriculation) {}

 private:
  static Matriculated Who(Dataset& listed) { return { listed["UIDENT"].AsInt(), listed["USKR"].Text() }; }
  bool CheckEntries() override;
  void Begin(ListWalk& walk) override;
  // Also the place where an applicant is turned away: LeftOut is thrown for one of a former
  // admission, or for one whose term was taken away and who is to get no other. The rest report
  // their term, or the bare day where there is none.
  QString PresentTerm(Dataset& listed, const ChosenTerm& offered) override {
    RequireInvited(listed, offered.Time);
    if (takenAway_.contains(listed["UIDENT"].AsInt())) throw LeftOut{ kWhyTakenAway };
    const MatriculationData present = LoadMatriculationData(Who(listed));
    return TermOrDay(present.Term, present.Date.date());
  }
  void Assign(Dataset& listed, const ChosenTerm& term) override { SaveMatriculationTerm(Who(listed), term); }
  QString Surname(Dataset& listed) override { return listed["UPRIJMENI"].Text(); }

  std::set<int> takenAway_;  // who is to get no other term
};

// Some faculties invite those who are admitted before their documents are in.
static bool IsInvited(Dataset& application) {
  // Those who still owe documents count only where their own faculty has pmImatBezPodklad set, so
  // one list may treat its applicants differently.
  return application["UPRIJAT"].AsFlag() ||
         (GetFacultyParams(application["UFAK"].Text()).pmImatBezPodklad && AwaitsDocuments(application));
}

bool TFImatrHrom::CheckEntries() {
  if (!TermAssignment::CheckEntries()) return false;
  ShowThoseAdmittedSince(RGod);
  // Filled anew for each run, after the refresh, so that it matches the applicants now shown.
  takenAway_.clear();
  for (Dataset& application :
       Rows(QString("select * from NUCHA where UIDENT in (select UIDENT from IMAT2USA where SKR = USKR and %1) and ")
                    .arg(kTermTakenAway) +
                ShownListCondition(),
            {}, "Nepodařilo se zjistit, komu byl termín imatrikulace odebrán")) {
    if (IsInvited(application) && !StaysAway(application)) takenAway_.insert(application["UIDENT"].AsInt());
  }
  // "Yes" empties the set, and these applicants may get a term again. "No" keeps it, PresentTerm
  // leaves them out, and the run goes on in both cases.
  if (!takenAway_.empty() && AskYesNo(QString(kAskAboutTakenAway).arg(takenAway_.size()), true)) takenAway_.clear();
  return true;
}

void TFImatrHrom::Begin(ListWalk& walk) {
  // Has to run first, because the hook it puts into walk.Before is wrapped below. Called later, it
  // would replace the wrapper.
  TermAssignment::Begin(walk);
  walk.Name = NameOfListedApplicant;
  // IsInvited is asked first, so the hook of the base never sees an applicant who is not invited.
  walk.Before = [wants = walk.Before](Dataset& listed) { return IsInvited(listed) && wants(listed); };
  walk.LookAgain = [](Dataset& now) {
    RequireStillAdmitted(now, GetFacultyParams(now["UFAK"].Text()).pmImatBezPodklad);
  };
}

template <class Window>
Window& The() {
  // One window of each type, made at the first call and kept until the program ends. Its fields
  // therefore outlive a closing, and whatever must not carry over is reset in ShowForm or
  // CheckEntries.
  static Window* const window = new Window;
  return *window;
}

template <class Window>
TForm* Pictured(TFUchazec&) {
  The<Window>().ShowForm();
  return &The<Window>();
}

}  // namespace

static const ApplicantCommands commands([](TFUchazec& f) {
  // The window is passed as a function, not as an object, so registering the command does not
  // create it yet.
  f.MImat.OnClick = OpeningBatch(
      The<TFUchImat>, [] { The<TFUchImat>().ShowForm(); }, "Není co rozdělovat");
  f.MHromTerminImatr.OnClick = OpeningBatch(
      The<TFImatrHrom>, [] { The<TFImatrHrom>().ShowForm(); }, "Není komu přidělovat termín imatrikulace");
});

static const ApplicantPicture date("FUchImat", Pictured<TFUchImat>), terms("FImatrHrom", Pictured<TFImatrHrom>);
