// Ends the listed studies in one run: courses of lifelong learning and rigorous procedures, or the stays of foreign
// interns. What could not be ended, and what the saves had to say, is kept until the window is closed.
#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "common/text/dates_and_holidays.h"
#include "domain/checks/error_lines_window.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/filters/batch_dialog.h"
#include "domain/rules/archive_names.h"
#include "domain/rules/study_codes.h"
#include "domain/rules/study_history.h"
#include "domain/rules/study_length.h"
#include "domain/rules/study_state.h"
#include "domain/staff/web_logins.h"
#include "domain/validation/date_year_checks.h"
#include "domain/validation/study_record_checks.h"
#include "domain/validation/study_state_checks.h"
#include "domain/validation/value_checks.h"
#include "platform/house.h"
#include "platform/ui/pictures.h"
#include "programs/student/bulk/listed_studies.h"
#include "programs/student/changes/graduation_window.h"
#include "programs/student/record/regular_scholarships.h"
#include "programs/student/record/study_notices.h"
#include "programs/student/record/study_row_events.h"
#include "programs/student/record/study_withdrawal.h"
#include "programs/student/theses/thesis_archiving.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_tabs.h"
#include "shell/message_window.h"

namespace {

// Ends the listed studies one after another, as graduated or as abandoned, and collects what went
// wrong. Start fits the one shared window to courses or to interns. CheckEntries tests the entries
// and asks about doubtful studies; the answers stay in two flags that EndStudy reads for each
// study. Step hands the current study to EndStudy, which refuses it, leaves it out, or ends it by
// GraduateStudy or AbandonStudy. The messages gather in errorLines_, which is shown after the run,
// by its button or when the window closes.
enum class Ended { Courses, Internships };

struct TFHromAbsCZV : BatchDialog {
  UI(TRadioGroup, rgJak)
  UI(TEdit, eSkr, eSDStav, eSzStav, eSCVyslSZ)
  UI(TComboBox, cbSzStav)
  UI(TPanel, pDuvod, pVysledek)
  UI(TCheckBox, chbDatumAll, ChBNelze, ChBStud, CheckOnTop)
  UI(TLabel, LJmeno, LStav)
  UI(TButton, BChyby)

  TFHromAbsCZV();
  static TFHromAbsCZV& The();
  void Start(Ended ended);
  // It may stand open for the others, or for the course before.
  bool Ends(Ended ended) const { return ended_ == ended && (Running() || listed_ == FStudent->ListSql()); }

 private:
  // Depends on the order of the items set in the constructor. For interns Start disables item 0
  // and selects item 1, so this is false for them.
  bool Graduating() const { return rgJak.ItemIndex() == 0; }
  bool OfInterns() const { return ended_ == Ended::Internships; }
  QDate Date() { return EnteredDate(eSDStav).date(); }
  bool CheckEntries() override;
  bool FitsCalendar();
  // True when each intern ends on the day after his own stay. With the check box on, the entered
  // date holds for all of them.
  bool EachAfterHisStay() const { return OfInterns() && !chbDatumAll.Checked(); }
  QDate LastingUntil();
  void AskPresentStays();
  void AskAgainstResults();
  QString WhyResultsSpeakAgainst(Dataset& study) const;
  void Begin(ListWalk& walk) override;
  void Step(Dataset& listed) override;
  void End(const WalkEnd& end) override;
  QString WhyNotEnded(Dataset& study);
  bool EndStudy(Dataset& study, QStringList& messages);
  bool AbandonStudy(Dataset& study, const QDate& since, QStringList& messages);
  void AddErrorLine(const QString& text);
  void ShowErrors();

  Ended ended_ = Ended::Courses;
  QString listed_;  // the list for which it was opened
  QStringList errorLines_;
  // The answer to AskPresentStays. It is also false when nobody was counted, so a stay prolonged
  // after the question is left out and not ended unasked.
  bool endsPresentStays_ = false;
  // The same for AskAgainstResults: false makes EndStudy look at the results of each study again.
  bool endsAgainstResults_ = false;
  bool pausedByChoice_ = false;  // one of the two check boxes stopped the run
};

TFHromAbsCZV::TFHromAbsCZV() : BatchDialog("FHromAbsCZV", "Hromadné ukončení studia CŽV", { .Start = "rgOd" }) {
  Verb = "Uko&nčit";
  Body({ Row({ Fill(rgJak("Pro ukončení použít stav")), Fill(RGod("Ukončování začít")) }),
         Row({ Label("Akad. rok"), eSkr, Label("Datum"), eSDStav, chbDatumAll("platí pro všechna studia"), Spring }),
         In(pDuvod, { Row({ Label("Důvod zanechání"), eSzStav, Fill(cbSzStav) }) }),
         In(pVysledek, { Row({ Label("Celkový výsledek"), eSCVyslSZ, Spring }) }),
         Flow({ ChBNelze("Přerušit při chybě"), ChBStud("Přerušit po každém studentovi"), CheckOnTop("Zůstat navrchu") }),
         LJmeno, LStav, RGzmena, Spring, Progress(), BatchButtons({ BChyby("&Chyby") }) },
       520, 300);
  RGzmena.SetVisible(false);
  RGod.SetItems({ "Od prvního studenta", "Od aktuálního studenta" });
  rgJak.SetItems({ "Absolvoval", "Zanechal" });
  eSkr.SetMaxLength(4);
  eSDStav.SetMaxLength(10);
  eSzStav.SetMaxLength(2);
  eSCVyslSZ.SetMaxLength(1);
  LJmeno.SetBold();
  LJmeno.SetAccelerator(false);
  LStav.SetWordWrap(true);
  // The field of the other choice is hidden, just as CheckEntries tests only the one that belongs
  // to the chosen state.
  rgJak.OnClick = [this](TComponent*) {
    pDuvod.SetVisible(!Graduating());
    pVysledek.SetVisible(Graduating());
  };
  CheckOnTop.OnClick = [this](TComponent*) { SetStayOnTop(CheckOnTop.Checked()); };
  BChyby.OnClick = [this](TComponent*) { ShowErrors(); };
  // The lines are thrown away before Close, so OnCloseQuery finds none and does not show them once
  // more.
  BZmiz.OnClick = [this](TComponent*) {
    errorLines_.clear();
    Close();
  };
  // During a run the first attempt to close only interrupts it and is refused; the window can be
  // closed once the run has stopped. The code list bound in Start is released here.
  OnCloseQuery = [this] {
    Interrupt();
    if (Running()) return false;
    if (!errorLines_.isEmpty()) ShowErrors();
    errorLines_.clear();
    UnbindCodeList(cbSzStav);
    return true;
  };
}

TFHromAbsCZV& TFHromAbsCZV::The() {
  static TFHromAbsCZV* const window = new TFHromAbsCZV;
  return *window;
}

// The window outlives its closing, so whatever belongs to one kind of run or to the last course is
// set anew. ended_ comes first, because OfInterns() decides most of the settings below.
void TFHromAbsCZV::Start(Ended ended) {
  ended_ = ended;
  listed_ = FStudent->ListSql();
  Prepare();
  SetCaption(OfInterns() ? "Hromadné ukončení studia zahraničních stážistů"
                         : "Hromadné ukončení studia CŽV a rigorózního řízení");
  rgJak.SetItemEnabled(0, !OfInterns());
  rgJak.SetItemIndex(OfInterns() ? 1 : 0);
  chbDatumAll.SetVisible(OfInterns());
  eSzStav.SetText(OfInterns() ? "U" : "");
  BindCodeList({ .Table = "ZSTAV", .CodeEdit = &eSzStav, .Picker = &cbSzStav, .Required = true });
  eSkr.SetText(List()["SSKR"].Text());
  // A date or result left from the course before would pass the checks and be written to the
  // studies of another one.
  for (TEdit* ofLastCourse : { &eSDStav, &eSCVyslSZ }) ofLastCourse->SetText({});
  chbDatumAll.SetChecked(false);
  LJmeno.SetText({});
  LStav.SetText({});
  Show();
  eSkr.SetFocus();
}

// The academic year lasts from the start of semester 1 to the end of semester 2, both days
// included. With 1 September 2023 and 31 August 2024 in the calendar, 31 August 2024 passes and 1
// September 2024 brings the question. A missing border refuses the run, as there is nothing to
// compare with.
bool TFHromAbsCZV::FitsCalendar() {
  const auto border = [this](const char* column, const char* semester) {
    return GetCalendarDate({ .Column = column,
                             .Event = "AKADSEM",
                             .Year = eSkr.Text().toInt(),
                             .Faculty = CurrentFaculty,
                             .Condition = semester })
        .value_or(QDate());
  };
  const QDate start = border("OD", "SEM = '1'"), end = border("\"DO\"", "SEM = '2'");
  if (start.isNull() || end.isNull())
    return Refuse({ eSkr },
                  "Chybí událost AKADSEM pro rok " + eSkr.Text() + ". Doplňte oba semestry AKADSEM do harmonogramu");
  return (start <= Date() && Date() <= end) ||
         Ask({ eSDStav }, "Datum od kdy platí stud. stav (" + eSDStav.Text() +
                              ") neodpovídá zadanému akademickému roku.\r\nOpravdu chcete zadat toto datum");
}

// Whoever has a later end is taken for gone at once. One day for all may be some weeks before the stays end, but not in
// the middle of those that last a whole year.
QDate TFHromAbsCZV::LastingUntil() { return EachAfterHisStay() ? Clock().date() : Date().addMonths(1); }

// Counts with the same limit that EndStudy applies later. For a common date of 31 May the limit is
// 30 June: a stay until 20 June ends with the others unasked, one until 30 June is counted. A stay
// without an end is not counted.
void TFHromAbsCZV::AskPresentStays() {
  const int present = OfInterns() ? CountListed(
                                        "select count(*) from STUDIUM where SIDENT in (%1) and"
                                        " SFINANCE = '11' and SSTAV not in ('A', 'Z') and SDOSTAV >= :DAY",
                                        { { "DAY", LastingUntil() } })
                                  : 0;
  endsPresentStays_ =
      present > 0 &&
      AskYesNo(
          QString("Počet stážistů ve filtru, jejichž stáž ještě trvá: %1\r\nChcete už teď ukončit i je").arg(present),
          true);
}

// Who has failed the examination of a course, or never sat it, is on its list like all others. Prerequisites of the
// subject, which the course does not teach, do not count.
static const QString kUnfulfilledSubject = R"(
  (select min(ZPOVINN) from ZKOUS z
    where ZIDENT = SIDENT and ZSPLSEM = 'N'
      and not exists (select 1 from ZKOUS p
                       where p.ZIDENT = z.ZIDENT and p.ZPOVINN = z.ZPOVINN and p.ZNSEM = z.ZNSEM and p.ZSPLSEM <> 'N')))";

// What has no examination is fulfilled from the start.
static const QString kPassedAll =
    "(" + kUnfulfilledSubject +
    " is null and exists (select 1 from ZKOUS where ZIDENT = SIDENT and (ZSPLSEM = 'U' or ZVYSL <> '-')))";

// Nor does somebody leave with the rest of a list who has passed since the others graduated.
void TFHromAbsCZV::AskAgainstResults() {
  if (OfInterns()) return;
  // Repeats in SQL the tests of WhyNotEnded for year, state, kind and first day, so that studies
  // which would be refused anyway do not swell the number. A study without a first day counts as
  // begun.
  const QString ended = R"(
    select count(*) from STUDIUM
     where SIDENT in (%1) and SSKR = :YEAR and SSTAV in ('D', 'O', 'P', 'R', 'S', 'U', 'V')
       and SDRUH not in ('B', 'D', 'M', 'N') and nvl(SFINANCE, '-') <> '11' and nvl(SDSTUPR, :DAY) <= :DAY and )";
  // WhyNotEnded refuses rigorous procedures and interrupted studies for graduation only, hence the
  // two extra conditions on this side.
  const QString against =
      Graduating() ? "SDRUH <> 'R' and SSTAV <> 'P' and " + kUnfulfilledSubject + " is not null" : kPassedAll;
  const QString question =
      Graduating() ? "Počet studií ve filtru, která mají nesplněný předmět: %1\r\nMají absolvovat i ona"
                   : "Počet studií ve filtru, která mají všechny předměty splněné: %1\r\nMají studia zanechat i ona";
  const int count = CountListed(ended + against, { { "YEAR", eSkr.Text() }, { "DAY", Date() } });
  endsAgainstResults_ = count > 0 && AskYesNo(question.arg(count), true);
}

// Uses the same SQL fragments as the question, so both judge alike. A study with no subjects at
// all raises no objection either way: nothing is unfulfilled, but nothing is passed either. If
// several subjects are unfulfilled, the lowest code is named.
QString TFHromAbsCZV::WhyResultsSpeakAgainst(Dataset& study) const {
  QueryRows results = Rows("select " + kUnfulfilledSubject + " UNFULFILLED, case when " + kPassedAll +
                               " then 'A' end PASSED from STUDIUM where SIDENT = :STUDY",
                           { { "STUDY", study["SIDENT"].Value() } });
  const QString subject = results["UNFULFILLED"].Text();
  if (Graduating()) return subject.isEmpty() ? QString() : "Nemá splněný předmět " + subject;
  return results["PASSED"].AsFlag() ? "Má splněné všechny předměty" : "";
}

bool TFHromAbsCZV::CheckEntries() {
  // The date must be valid before the rest, since the calendar test and both questions calculate
  // with it.
  if (!CheckDateEdit({ eSDStav, "Datum", true })) return false;
  const bool chosen = Graduating() ? CheckStateExamResult({ eSCVyslSZ, "Celkový výsledek" }, CurrentFaculty)
                                   : CheckComboSelected(cbSzStav, "důvod zanechání");
  if (!chosen || !FitsCalendar()) return false;
  AskPresentStays();
  AskAgainstResults();
  return true;
}

void TFHromAbsCZV::Begin(ListWalk& walk) {
  // AbandonStudy commits each study by itself, so what was ended before an interruption stays
  // ended.
  walk.InTransaction = false;
  walk.OnlyFiltered = true;
  walk.Followed = true;
  walk.StopAtFault = false;
  pausedByChoice_ = false;
}

// Returns the first reason found, or an empty text when the study may be ended. Tests on the row
// itself come first; those of year and date, which may give several faults, come last.
QString TFHromAbsCZV::WhyNotEnded(Dataset& study) {
  const QChar state = study["SSTAV"].AsLetter(), kind = study["SDRUH"].AsLetter();
  const bool intern = study["SFINANCE"].Text() == "11";
  const QString cannot = Graduating() ? "Student nemůže absolvovat" : "Student nemůže zanechat studium";
  if (state.isNull()) return "Neexistuje aktuální studijní stav";
  if (!OfInterns() && IsDegreeStudy(kind)) return "Nejedná se o druh studia CŽV";
  if (OfInterns() && !intern) return "Nejedná se o zahraničního stážistu";
  if (!IsOneOf(state, "DOPRSUV")) return cannot + " - nemá stav S, O, D, R, V, U nebo P";
  if (!OfInterns() && intern) return cannot + " - je to přijíždějící stážista";
  if (Graduating() && kind == 'R') return cannot + " hromadně - je to rigorózní řízení";
  if (Graduating() && state == 'P') return cannot + " hromadně - má přerušené studium";
  if (!OfInterns() && study["SSKR"].Text() != eSkr.Text())
    return cannot + " - akad. rok studia není shodný s nastaveným rokem";
  // The same course may run again in the summer semester.
  if (const QDate begins = study["SDSTUPR"].AsDay(); !OfInterns() && begins > Date())
    return cannot + " - studuje až od " + DateToText(begins);

  QStringList faults;
  // Next year is allowed only to a study that is already there. With 2023 as the present year, a
  // study in 2023 may be ended in 2023 at the latest, one in 2024 or later in 2024 at the latest.
  const int present = StudyFacultyParams.pmAktSkr, latest = study["SSKR"].AsInt() > present ? present + 1 : present;
  if (CheckAcademicYearRange({ .Control = eSkr, .Label = "Akademický rok", .Required = true, .Errors = &faults },
                             { 1930, latest }))
    CheckGraduatedStateDate({ .Control = eSDStav, .Errors = &faults }, Graduating() ? "A" : "Z", kind,
                            study["SIDENT"].AsInt());
  return faults.join(" ");
}

// Writes state Z valid from since. False means that the dates were refused and nothing was posted;
// the reasons are then in messages.
bool TFHromAbsCZV::AbandonStudy(Dataset& study, const QDate& since, QStringList& messages) {
  TFStudent& f = *FStudent;
  const int key = study["SIDENT"].AsInt();
  {
    BatchEdit edit(BatchEdit::Changes);
    SetPresentState(study, { .State = "Z", .Since = since, .Reason = eSzStav.Text() });
    SetArchiveNames(study);
    const StudyStateDates dates{ .Since = f.editSDStav,
                                 .Until = f.editSDoStav,
                                 .Study = key,
                                 .Person = study["SOIDENT"].AsInt(),
                                 .Kind = study["SDRUH"].Text(),
                                 .Faculty = study["SFAK"].Text(),
                                 .Year = eSkr.Text(),
                                 .Enrolled = study["SDSTUPR"].AsDay(),
                                 .State = "Z",
                                 .Before = ReadStateBeforeEdit(study),
                                 .Errors = &messages };
    // Must stay before edit.Post(), so that refused dates do not reach the database. The
    // parenthood value is required by the call but not used here.
    if (int parenthood = 0; !CheckStudyStateDates(dates, parenthood)) return false;
    EndWithStudy(study);
    const QString scholarships = ScholarshipsEndingOn(key, since);

    // The state, theses, scholarships, withdrawal and login belong together. An error in one of
    // them leaves the block before Commit.
    DbTransaction together;
    edit.Post();
    if (IsDegreeOrRigorous(study["SDRUH"].AsLetter())) LeaveTheses(key, since, messages);
    QString deleted, paid;
    if (!scholarships.isEmpty()) deleted = DeleteRegularScholarships(key, scholarships);
    paid = ScholarshipsPaidInVain(key, scholarships, since);
    const QString withdrawn = WithdrawEndingStudy({ .Study = key, .End = since });
    UpdateStudentLoginValidity(study["SOIDENT"].Text(), since, &messages);
    together.Commit();
    // Added only after the commit, so that no line reports a deletion that did not take effect.
    for (const QString& note : { deleted, paid, withdrawn }) {
      if (!note.isEmpty()) messages << note;
    }
  }
  // Runs after the commit because a sent mail cannot be rolled back. The study is already ended,
  // so the findings only add to the messages.
  Attempt([&] {
    CheckMaxStudyLength({ .Study = key, .AtDate = since, .Errors = &messages });
    SendVisaMailOfCurrentStudy(GetFacultyParams().pmEmailViza, &messages);
    CheckDatesAfterStudyEnd({ .Study = key, .End = since.startOfDay(), .Enrolled = study["SDSTUPR"].AsDate() });
  });
  return true;
}

// True means ended, even if messages holds warnings. A study that is not ended comes back as false
// or as a LeftOut, which Step catches.
bool TFHromAbsCZV::EndStudy(Dataset& study, QStringList& messages) {
  if (const QString why = WhyNotEnded(study); !why.isEmpty()) {
    messages << why;
    return false;
  }
  if (!OfInterns() && !endsAgainstResults_) {
    if (const QString why = WhyResultsSpeakAgainst(study); !why.isEmpty()) throw LeftOut{ why };
  }
  if (Graduating()) {
    // The former setting returns on every way out of this block, also after an exception.
    const QScopedValueRollback quiet(ReportHistoryWrites, false);
    return GraduateStudy(
        { .Notes = messages, .Year = eSkr.Text(), .StateExamTotal = eSCVyslSZ.Text(), .Date = Date().startOfDay() });
  }
  // Courses keep null dates here. A null QDate is earlier than any valid one, so neither of the
  // two tests for stays can hold them back.
  const QDate stay = OfInterns() ? study["SDOSTAV"].AsDay() : QDate();
  if (!endsPresentStays_ && stay >= LastingUntil()) throw LeftOut{ "Stáž trvá do " + DateToText(stay) };
  // A stay until 30 June gives 1 July. An intern without a recorded end gets the entered date.
  const QDate since = EachAfterHisStay() && !stay.isNull() ? stay.addDays(1) : Date();
  const QDate begins = OfInterns() ? study["SDSTUPR"].AsDay() : QDate();
  // A yes to the question about lasting stays lifts this test too.
  if (!endsPresentStays_ && begins > since) throw LeftOut{ "Stáž začne až " + DateToText(begins) };
  return AbandonStudy(study, since, messages);
}

// Both LeftOut and Error end here as lines of the list, so one bad study does not break off the
// run. Only an Error is also shown at once.
void TFHromAbsCZV::Step(Dataset& listed) {
  const auto text = [&](const char* column) { return listed[column].Text(); };
  LJmeno.SetText(FStudent->LidCJmeno.Caption());
  const QString who = text("SIDENT") + " " + LJmeno.Text() + "; Druh: " + text("SDRUH").left(1) +
                      "; Forma: " + text("SFST") + "; Obor: " + text("SOBOR") + " -> ";
  QStringList messages;
  bool ended = false;
  try {
    ended = EndStudy(ReloadListedStudy(), messages);
  } catch (const LeftOut& left) {
    messages << left.Why;
  } catch (const Error& error) {
    messages << error.Text;
    ShowMsg(error.Text);
  }
  // Guarantees that a study which was not ended leaves a line.
  if (!ended && messages.isEmpty()) messages << "Studium se nepodařilo ukončit";
  // An ended study gets a line as well if its save had something to say, whereas LStav shows only
  // the reasons of one not ended.
  if (!messages.isEmpty()) AddErrorLine(who + JoinLines(messages.join(" ")));
  LStav.SetText(ended ? QString() : messages.join("\r\n"));
  pausedByChoice_ = ChBStud.Checked() || (ChBNelze.Checked() && !ended);
  // A lost connection stops the run too, but pausedByChoice_ stays false, so End shows the errors.
  if (pausedByChoice_ || !MainSession().Connected()) Interrupt();
}

void TFHromAbsCZV::End(const WalkEnd& end) {
  FStudent->ShowListTab();
  for (const QString& fault : end.Faults) AddErrorLine(fault);
  // After a pause by choice the lines wait, as the user may go on with the next study.
  if (!errorLines_.isEmpty() && (end.Why == WalkEnd::Finished || !pausedByChoice_)) ShowErrors();
}

void TFHromAbsCZV::AddErrorLine(const QString& text) {
  const QString now = Clock().toString("dd.MM.yyyy hh:mm:ss"), rule(70, '-');
  const QString title = Graduating()  ? "ABSOLVOVÁNÍ STUDENTŮ CŽV"
                        : OfInterns() ? "ZANECHÁNÍ ZAHR. STÁŽISTŮ"
                                      : "ZANECHÁNÍ STUDENTŮ CŽV";
  // The heading is written once, before the first line, and carries the time and kind of run of
  // that moment.
  if (errorLines_.isEmpty()) errorLines_ << rule << now + QString(10, ' ') + CurrentFaculty + " - " + title << rule;
  errorLines_ << now + "    " + text;
}

void TFHromAbsCZV::ShowErrors() {
  const QString whose = OfInterns() ? "zahr. stážistů" : "CŽV";
  if (errorLines_.isEmpty()) ShowMsg("Nejsou žádné chyby z ukončení studia " + whose);
  ShowErrorLines({ .Lines = errorLines_, .Caption = "Ukončení studia " + whose + " - zjištěné chyby" });
}

void StartBulkEnd(Ended ended) {
  TFHromAbsCZV& window = TFHromAbsCZV::The();
  // A window open for the same kind and list is only brought forward, with its entries kept. A run
  // of the same kind is not disturbed even if the list has changed meanwhile.
  if (HasListedStudies("Není koho ukončovat") && (!BroughtToFront(window) || !window.Ends(ended))) window.Start(ended);
}

}  // namespace

static const StudentCommands commands([](TFStudent& f) {
  f.mHromAbsCZV.OnClick = [](TComponent*) { StartBulkEnd(Ended::Courses); };
  f.mHromKonecStaz.OnClick = [](TComponent*) { StartBulkEnd(Ended::Internships); };
});

// With the key "S" it is the window for interns.
static const Picture picture("FHromAbsCZV", [](const QString& key) {
  // The main window has to exist first, because Start reads its list.
  Picture::All().at("FStudent")("1");
  TFHromAbsCZV::The().Start(key == "S" ? Ended::Internships : Ended::Courses);
  return &TFHromAbsCZV::The();
});
