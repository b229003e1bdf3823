// The commands that move students into the next academic year: the preparation of one study or of all that are listed,
// their advance, and the state examinations that closed studies take along.
#include "common/sql/locked_row.h"
#include "common/sql/transactions.h"
#include "common/text/text_functions.h"
#include "domain/calendar/calendar_window.h"
#include "domain/checks/error_lines_window.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/filters/filter_slots.h"
#include "domain/persons/person_facts.h"
#include "domain/requests/study_requests.h"
#include "domain/rules/exam_conditions.h"
#include "domain/rules/state_exam_result.h"
#include "domain/rules/study_codes.h"
#include "domain/validation/study_record_checks.h"
#include "platform/house.h"
#include "platform/ui/hourglass.h"
#include "programs/student/bulk/listed_studies.h"
#include "programs/student/bulk/new_academic_year_window.h"
#include "programs/student/doctoral/second_run_window.h"
#include "programs/student/exams/graduate_results.h"
#include "programs/student/record/new_year_preparation.h"
#include "programs/student/record/study_notices.h"
#include "programs/student/record/study_stop.h"
#include "programs/student/window/list_refresh.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_tabs.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/progress_window.h"

// Read anew at each call from the rules now in force. A command that needs the same year before
// and after a walk has to keep a copy, as MHromPostupClick does.
static int Year() { return StudyFacultyParams.pmAktSkr; }
// Asks about the year after the present one, for 2024 about 2025. The commands that begin with it
// do nothing when it is false.
static bool NextYearIsInCalendar() { return CheckSemesterEvents(Year() + 1, StudyFaculty); }

// The preparation gives "N" to whom it cannot determine, above all who has failed. With a last day it is a conditional
// enrolment that the dean has allowed.
static const QString kUndetermined = "SNSTAV = 'N' and nvl(SDONSTAV, sysdate) <= sysdate + 1";
// The same test as kUndetermined for a row that is already read, so the two must be changed
// together. On 10 March a last day of 11 March or earlier still counts as undetermined; 12 March
// makes it a conditional enrolment.
static bool IsUndetermined(Dataset& study) {
  return study["SNSTAV"].Text() == "N" && study["SDONSTAV"].AsDay() <= Clock().date().addDays(1);
}

// The study runs in the present academic year.
static QString Studying() { return QString("SSKR = '%1' and SSTAV in ('S', 'O', 'D', 'R', 'V')").arg(Year()); }

// The condition is joined with "and", which binds more tightly than "or", so one with alternatives
// has to bring its own brackets. The hourglass is gone before the caller asks its question.
static int CountStudying(const QString& condition, const QString& caption = {}) {
  const Hourglass busy;
  return CountListed("select count(*) from STUDIUM where SIDENT in (%1) and " + Studying() + " and " + condition, {},
                     caption);
}

static void MStPripravaClick(TComponent*) {
  if (!HasListedStudies("Není co připravovat") || !NextYearIsInCalendar()) return;
  // The name is taken from the window at the start, so that each message of this command speaks of
  // the same student.
  const QString name = FStudent->LidCJmeno.Caption();
  const auto tell = [&](const QString& text) { ShowMsg(name + ": " + text); };
  try {
    Dataset& study = ReloadListedStudy();
    // The reason is thrown so that it is told in the same way as a LeftOut from the reload or from
    // the preparation itself.
    if (const QString why = WhyNotPrepared(study); !why.isEmpty()) throw LeftOut{ why };
    // The settings may have been chosen for a list, long before.
    QString really;
    // Where the batch would leave out a study with a granted state, here the user is warned and
    // may overwrite it.
    if (IsNextStateGranted(study))
      really = "NStav " + Quoted(GetCodeName("NSTAV", study["SNSTAV"].Text())) + " bude přepsán.\r\n";
    if (!PreparesByFulfilment() && IsOneOf(study["SSPLNIL2"].Text(), "NO"))
      really += "Podle Splnil 2 ročník nesplnil/a, při nastavení \"Ne podle splnil\" ale postoupí.\r\n";
    const QString question = "%1: %2 chcete připravit studium pro akad. rok %3";
    // With nothing to warn of, the question runs on after the name with a small "opravdu"; after
    // one or two warning sentences it starts a new one with a capital letter.
    if (!AskYesNo(question.arg(name, really + (really.isEmpty() ? "opravdu" : "Opravdu")).arg(Year() + 1), true))
      return;
    const QString warning = PrepareStudyForNewYear(study);
    RefreshIfListed({ "SNSTAV" });
    if (!warning.isEmpty()) tell(warning);
  } catch (const LeftOut& left) {
    Beep();
    tell(left.Why);
  }
}

// ---- state examinations of closed studies

static QString MovedKinds() { return AtInstallation(Settings().InstallationC) ? " zkoušek a státnic" : " státnic"; }

// Returns the sentence that says how many were moved.
static QString MoveStateExamsOfClosedStudies(int year) {
  const Hourglass busy;
  // The lines are put directly after the "from" of the inner select, so they have to open its
  // "where" and use its aliases S, K and P.
  const QStringList unfinished = BuildUnfinishedExamsWhere({ .Year = year,
                                                             .YearLimit = year + 1,
                                                             .ByCurrentSubject = StudyFacultyParams.pmZkPosunDleAktVar,
                                                             .StateExamsOnly = true });
  // Exams are picked by the triple of study, subject and ZNSEM, and only for listed studies in
  // state "U". Only the second year ZSKR2 is set, for 2024 to 2025; ZSKR stays. If one chunk of
  // keys fails, none of the exams is moved.
  const int moved = ChangeListed(
      "update ZKOUS set ZSKR2 = :NEXT_YEAR where (ZIDENT, ZMARX, ZNSEM) in ("
      "select K.ZIDENT, K.ZMARX, K.ZNSEM from STUDIUM S, ZKOUS K, POVINN P\n" +
          unfinished.join('\n') + "\n and S.SSTAV = 'U' and S.SIDENT in (%1))",
      { { "NEXT_YEAR", QString::number(year + 1) } }, "Nepodařilo se posunout zkoušky u uzavřených studií: ");
  // The statement has written exam rows without going through the window, so the filter of the
  // exam tab is marked as changed.
  CurrentFilters[tbZKOUS].Zmeneno = true;
  return "U uzavřených studií posunuto " + QString::number(moved) + MovedKinds();
}

static void MHromPosunUClick(TComponent*) {
  if (!HasListedStudies("Není co posouvat.") || !ConfirmYearThatBegins("státnice posunout")) return;
  const QString question =
      "U uzavřených studií v nastaveném filtru se provede posun nesplněných%1 do roku %2\r\nMám pokračovat";
  if (AskYesNo(question.arg(MovedKinds()).arg(Year() + 1), true)) ShowMsg(MoveStateExamsOfClosedStudies(Year()));
}

// ---- the advance

// As the save does when an interruption is entered for now.
static void ReportInterruptedForeigner(Dataset& listed, Dataset& study, QStringList& notes) {
  const QString recipients = GetFacultyParams(study["SFAK"].Text()).pmEmailViza;
  // No mail goes out when the faculty has named no recipients, when SDRUH is "R", or when the
  // citizenship and STRVCR put no visa obligation on the student. The study comes from the shared
  // row, his name and citizenship from the list.
  if (recipients.isEmpty() || study["SDRUH"].AsLetter() == 'R' ||
      !HasVisaObligation(listed["SOBC"].Text(), listed["STRVCR"].AsFlag()))
    return;
  // By now the advance has been committed, so trouble with the mail must not make it look failed.
  Attempt([&] {
    SendVisaObligationMail({ .Study = study,
                             .Recipients = recipients,
                             .Name = listed["CJMENO"].Text(),
                             .Citizenship = GetCodeListColumn("ZEM", listed["SOBC"].Text(), "NAZEV"),
                             .Lines = &notes });
  });
}

namespace {
struct AdvanceNotes {
  QStringList Foreigners = {}, InVain = {}, Passed = {};
};
}  // namespace

static WalkEnd AdvanceListedStudies(bool undeterminedToo, int& advanced, AdvanceNotes& notes) {
  TFStudent& f = *FStudent;
  // Keeps the main window from showing each study that passes through the shared row, until the
  // walk has returned.
  const Dataset::Hold stillRow(f.QStud1);
  bool interrupts = false;
  const auto advance = [&](Dataset& listed) {
    // A variable outside the lambda outlives one call, so it is reset for each study and each new
    // attempt; otherwise a study could inherit the interruption of the one before.
    interrupts = false;
    DbTransaction together;
    // The lock comes before the read, so that what is checked and advanced below is the state that
    // is held. If a colleague has the row, WithAttempts passes the failure on at once.
    const LockedRow held("STUDIUM", listed["SIDENT"].Value());
    Dataset& study = ReadListedStudy(listed);
    if (IsUndetermined(study) && !undeterminedToo) throw LeftOut{ "má NStav=neurčeno" };
    // The advance changes SSTAV in this same row, so the old state has to be kept to tell a new
    // interruption from one that was there before.
    const QString before = study["SSTAV"].Text();
    QString inVain;
    QStringList passed;
    if (AdvanceStudyToNewYear(study)) {
      inVain = SubjectsInVain(study);
      passed = PassedButEnrolled(study["SIDENT"].AsInt(), study["SSKR"].Text());  // its result came by the web
      ++advanced;
      interrupts = before != "P" && study["SSTAV"].Text() == "P";
    } else if (IsStudying(study["SSTAV"].AsLetter()) && study["SSKR"].AsInt() == Year()) {
      throw LeftOut{ "není připraven" };
    }
    together.Commit();
    // The notes are written after the commit, so an attempt that fails and is repeated does not
    // leave the same student in them twice.
    if (!inVain.isEmpty()) notes.InVain << NameOfListedStudent(listed) + ": " + inVain;
    if (!passed.isEmpty()) notes.Passed << NameOfListedStudent(listed) + ": " + passed.join(", ");
  };
  TFPokrok::The().StartAtOnce("Postup do nového akad. roku");
  // The walk opens no transaction because each attempt has its own: what one study has committed
  // stays, whatever happens to the next.
  return WalkInProgressWindow(f.QStudVyber, { .InTransaction = false, .Name = NameOfListedStudent },
                              [&](Dataset& listed) {
                                // The whole step is repeated, with its lock and a fresh read. The
                                // mail stays outside, so that a repeated write does not send it
                                // again.
                                WithAttempts([&] { advance(listed); });
                                if (interrupts) ReportInterruptedForeigner(listed, f.QStud1, notes.Foreigners);
                              });
}

static bool AskAboutListed(const QString& studies, const QString& said, const QString& question) {
  // The lambda ends the hourglass before the question appears. Nobody found means true without a
  // question; 3 found gives the count, three names and the question, 11 found only the count and
  // the question.
  const ListedFew few = [&] {
    const Hourglass busy;
    return FindListed(studies);
  }();
  const QStringList lines = QStringList{ QString::number(few.Count) + " studentů ve filtru " + said + "." } + few.Names;
  return few.Count == 0 || AskYesNo((lines + QStringList(question)).join("\r\n"), true);
}

// Conditions are written against STUDIUM alone and may use its name in subqueries. One with
// alternatives needs brackets around it, as in CountStudying.
static bool AskAboutStudying(const QString& condition, const QString& said, const QString& question) {
  return AskAboutListed("STUDIUM where SIDENT in (%1) and " + Studying() + " and " + condition, said, question);
}

// Whoever prepares the list once more is told that all are prepared already, and would meet the same question again.
static const QString kPreparesAgain =
    "Znovu je připraví jen volba \"Přepsat i dříve vyplněné údaje nového ak.roku\" v nastavení přípravy.\r\n";

// Their results came, or were taken back, after the preparation, which passes over whom it has prepared unless it is to
// overwrite. Who was prepared in spite of his fulfilment has it granted, but not before he was judged.
static bool ConfirmJudgedAgain() {
  // With pmNastavStudStav set, next state "S" beside fulfilment "D" is an accepted pair and is not
  // reported as a decline.
  const QString alike = StudyFacultyParams.pmNastavStudStav ? "SNSTAV || SSPLNIL2 <> 'SD' and " : "";
  // The first two alternatives find a fulfilment better than the next state. The third finds a
  // decline: instr gives N, O, D and S the ranks 1 to 4, and the journal tells what the fulfilment
  // was when this state was given. State "S" with fulfilment "N" is reported if the journal row
  // had "S", since 4 > 1, but not if it had "N" already. An empty fulfilment there counts as 4.
  const QString judgedAgain =
      "(SSPLNIL2 = 'S' and SNSTAV in ('O', 'N', 'D') or SSPLNIL2 = 'D' and SNSTAV = 'O'"
      " or " +
      alike + R"(SNSTAV in ('S', 'D', 'O') and instr('NODS', SSPLNIL2) < instr('NODS', SNSTAV)
         and exists (select 1 from ZZZL_STUDIUM j
                      where j.SIDENT = STUDIUM.SIDENT and j.SNSTAV = STUDIUM.SNSTAV and j.SDNSTAV = STUDIUM.SDNSTAV
                        and nvl(instr('NODS', j.SSPLNIL2), 4) > instr('NODS', STUDIUM.SSPLNIL2))))";
  return AskAboutStudying(judgedAgain, "má Splnil 2 lepší než NStav, nebo se jim od přípravy zhoršil",
                          kPreparesAgain + "Opravdu je chcete postoupit bez nové přípravy");
}

// Nor does the fulfilment that he was prepared by follow a result that came after it, was taken back since, or is still
// to be taken over from a granted request.
static bool ConfirmOutdatedFulfilment() {
  // The earliest CAS among the journal entries that carry the present fulfilment with its date,
  // that is, when this judgement was first recorded.
  const QString evaluated = R"(
    (select min(m.CAS) from ZZZL_STUDIUM e join LMT_MASTER m on m.MASTER_ID = e.MASTER_ID
      where e.SIDENT = STUDIUM.SIDENT and e.SDSPLNIL2 = STUDIUM.SDSPLNIL2 and e.SSPLNIL2 = STUDIUM.SSPLNIL2))";
  // The first half looks for gains, a subject passed later or one still to come from a request,
  // and leaves out "S", which has nothing above it. The second looks for losses and leaves out
  // "N", which has nothing below it. Gains are measured from the date of the fulfilment, losses
  // from the recorded time of its evaluation.
  const QString outdated =
      "(SNSTAV = SSPLNIL2 and SSPLNIL2 in ('O', 'N', 'D')"
      " and (exists (select 1 from ZKOUS where ZIDENT = SIDENT and ZSKR <= SSKR and " +
      PassedAfter("STUDIUM.SDSPLNIL2") + ") or " + HasGrantedSubjects("STUDIUM.SIDENT") +
      ") or SNSTAV in ('S', 'D', 'O') and SSPLNIL2 in ('S', 'D', 'O')"
      " and exists (select 1 from ZKOUS where ZIDENT = SIDENT and ZSKR <= SSKR and " +
      LostAfter(evaluated) + "))";
  return AskAboutStudying(
      outdated,
      "má NStav podle plnění (Splnil 2), po jehož vyhodnocení splnili další předmět, přišli o splněný, nebo jim chybí"
      " předměty ze schválené žádosti",
      kPreparesAgain + "Opravdu je chcete postoupit bez nového vyhodnocení a přípravy");
}

// A result may come when the decision to end his study has left. An appeal, or an end that was taken back, undoes it.
static bool ConfirmDecidedEnds(const QString& nextState) {
  // The SQL expression for the day of leaving is used twice: the decision must have left within
  // the last twelve months, and the journal must hold no state "Z" dated on that day or later, for
  // then the end has already been entered once. The caller's condition limits whom the question
  // covers, so that those with an undetermined state are asked about only if they are to advance.
  const QString left = DayOfLeaving("d");
  const QString decided = nextState +
                          " and exists (select 1 from DORUCOVANI d"
                          " where d.SIDENT = STUDIUM.SIDENT and d.TYPSOUBORU = 'ROZUKS' and " +
                          IsFirstDispatch("d") + " and " + left +
                          " >= add_months(sysdate, -12)"
                          " and not exists (select 1 from ZZZL_STUDIUM j"
                          " where j.SIDENT = d.SIDENT and j.SSTAV = 'Z' and j.SDSTAV >= trunc(" +
                          left + ")) and " + NotCancelled("d") + " and " + NotAppealed("d") + ")";
  return AskAboutStudying(decided, "má odeslané rozhodnutí o ukončení studia, které platí",
                          "Opravdu je chcete postoupit");
}

// The second run of doctoral students has an advance of its own, and keeps its year here.
static const QString kFirstRun = "SDRUH || SBEH <> 'D2'";

// Nobody prepares an interruption, a stay abroad or a divided year anew. It may have come after the preparation, and
// his fulfilment after that.
static bool ConfirmYearsOfAbsent() {
  // Two mismatches are sought: someone who failed year 2 but is set to go to year 3, and someone
  // who fulfilled year 2 but is set to stay in it. The second is reported only while a higher year
  // exists: with MAXROC 3 it is, with MAXROC 2 it is not. The second doctoral run is exempt from
  // that half alone.
  const QString otherYear = R"(
    (SSPLNIL2 in ('N', 'O') and SNSTAV in ('P', 'V', 'R') and SNROC > SROC
     or SSPLNIL2 in ('S', 'D') and SNSTAV in ('P', 'V') and SNROC = SROC and )" +
                            kFirstRun + R"(
        and to_number(SROC) < (select MAXROC from FDOPARAM where FID = SFID)))";
  return AskAboutStudying(
      otherYear,
      "přeruší studium, vyjede na stáž nebo bude mít rozložený ročník, a jejich NOVÝ ročník neodpovídá Splnil 2",
      "Opravdu je chcete postoupit");
}

// Nobody has prepared who comes back, and his fulfilment goes with the year in which he left: after its lessons, else
// he could not fulfil it.
static bool ConfirmYearsOfReturning() {
  // For Year() = 2024 the shift by 6 months takes returns from 1 July 2025 to 30 June 2026. The
  // shift by 16 months asks that the interruption began late enough in the study's own year: for
  // SSKR 2023 from 1 May 2024 on. A missing next year counts as the present one, so whoever
  // fulfilled it would come back to the same year.
  const QString back = R"(
    STUDIUM join FDOPARAM on FID = SFID
     where SIDENT in (%1) and SSTAV = 'P' and SNSTAV in ('S', 'O', 'D', 'R')
       and to_char(add_months(SDNSTAV, -6), 'YYYY') = ')" +
                       QString::number(Year() + 1) + R"('
       and to_char(add_months(SDSTAV, -16), 'YYYY') >= SSKR
       and (SSPLNIL2 = 'N'
            or SSPLNIL2 in ('S', 'D') and nvl(SNROC, SROC) = SROC and to_number(SROC) < MAXROC and )" +
                       kFirstRun + ")";
  // Asked without the filter of AskAboutStudying, which does not admit state "P" and would find
  // none of them.
  return AskAboutListed(back, "se vrátí z přerušení, před kterým ročník nesplnilo, nebo do ročníku, který už splnilo",
                        "Opravdu je chcete postoupit");
}

// Those of the list who have advanced although they only wait for their graduation.
static QStringList NameGraduates(int year) {
  QStringList names;
  ReadListed(
      "select SIDENT, OPRIJMENI || ' ' || OJMENO NAME from STUDIUM join OSOBA on OIDENT = SOIDENT"
      " where SIDENT in (%1) and SSKR = '" +
          QString::number(year) + "' and " + kHasPassedStateExam,
      [&](Dataset& study) {
        // The SQL only narrows the choice to passed state examinations; this call decides for each
        // study. The study ID tells namesakes apart.
        if (AwaitsGraduation(study["SIDENT"].AsInt()))
          names << study["NAME"].Text() + " (ID studia " + study["SIDENT"].Text() + ")";
      });
  // The rows arrive chunk by chunk, so an "order by" in the statement would not sort the whole
  // list.
  names.sort();
  return names;
}

static void MHromPostupClick(TComponent*) {
  if (!HasListedStudies("Není koho postupovat") || !ConfirmYearThatBegins()) return;
  FStudent->ShowListTab();
  const auto ask = [](int count, const char* question) { return AskYesNo(QString::number(count) + question, true); };
  // Unprepared studies do not block the batch: if the user goes on, the walk leaves them out and
  // names them at the end.
  const int unprepared = CountStudying("SNSTAV is null");
  if (unprepared > 0 && !ask(unprepared, " studentů ve filtru není připraveno. Postoupit ostatní")) return;
  // The questions run from left to right and the first "no" ends the command before anything is
  // written. Undetermined studies are kept out of the question about decided ends, because it is
  // not yet known whether they will go along.
  if (!ConfirmJudgedAgain() || !ConfirmOutdatedFulfilment() ||
      !ConfirmDecidedEnds("SNSTAV in ('S', 'O', 'D', 'R', 'V', 'P', 'N') and not (" + kUndetermined + ")") ||
      !ConfirmYearsOfAbsent() || !ConfirmYearsOfReturning())
    return;
  const int undetermined = CountStudying(kUndetermined);
  // After a "no" the others still advance, and the undetermined are listed as left out.
  const bool undeterminedToo =
      undetermined > 0 &&
      ask(undetermined, " studentů ve filtru má NStav=neurčeno.\r\nChcete je postoupit do podmíněného zápisu");
  if (undeterminedToo && !ConfirmDecidedEnds(kUndetermined)) return;
  if (!AskYesNo("Postup už nelze hromadně vrátit zpět. Opravdu chcete připravené studenty postoupit", true)) return;

  // Kept from before the walk, which may take over the rules of another faculty on its way. The
  // exams and the graduates below have to refer to the year from which this batch started.
  const int year = Year();
  int advanced = 0;
  AdvanceNotes notes;
  const WalkEnd end = AdvanceListedStudies(undeterminedToo, advanced, notes);
  // Set however the walk ended, since an interrupted run has also advanced some of the studies.
  CurrentFilters[tbZKOUS].Zmeneno = true;
  const QString count = QString::number(advanced) + " studentů.";
  QString text = "Postoupeno " + count;
  // The state examinations follow only after a complete walk. After an interruption or a failure
  // they stay where they are until a repeated run reaches the end.
  if (end.Why == WalkEnd::Finished) {
    Attempt([&] { text += "\r\n" + MoveStateExamsOfClosedStudies(year) + "."; });
  } else if (end.Why == WalkEnd::Stopped) {
    text = "Postup byl přerušen, postoupeno " + count;
  } else {
    text = "Postup nelze dokončit, postoupeno " + count + "\r\nZkuste \"Pomůcky - Obnova dat\" a zopakujte postup.";
  }
  RefreshIfListed({ "SSTAV" });
  ShowBatchEnd(text, end);
  ShowErrorLines({ .Lines = notes.Foreigners, .Caption = "Postup do nového akad. roku: přerušená studia cizinců" });
  QStringList graduates;
  // The search goes by the new year, so it also finds graduates whom an earlier run has advanced,
  // as long as they are in the list.
  Attempt([&] { graduates = NameGraduates(year + 1); });
  ShowErrorLines({ .Lines = graduates, .Caption = "Mají splněnou státní zkoušku, zadejte jim absolvování" });
  ShowErrorLines({ .Lines = notes.InVain,
                   .Caption = "Opakují ročník nebo přeruší, a na nový akad. rok už mají zapsané předměty" });
  ShowErrorLines(
      { .Lines = notes.Passed, .Caption = "Na nový akad. rok mají znovu zapsané předměty, které už splnili" });
}

static void MHromPostupPHD2Click(TComponent*) {
  if (!HasListedStudies("Není koho postupovat")) return;
  // The count comes before the calendar check, so a list without such students gets only the
  // message that there is nobody to advance. This command uses the list just for that test and
  // leaves the advance to the window it opens.
  if (CountStudying("SDRUH = 'D' and SBEH = '2'", "Hrom. postup PHD 2. běhu") == 0) {
    ShowMsg("Ve filtru nenalezen žádný PHD student 2. běhu pro postup.");
  } else if (NextYearIsInCalendar()) {
    StartDoctoralSecondRunAdvance();
  }
}

static const StudentCommands commands([](TFStudent& f) {
  f.MHarmonogram.OnClick = [](TComponent*) { ShowCalendar(CurrentFaculty); };
  f.MStPriprava.OnClick = f.TStPriprava.OnClick = MStPripravaClick;
  f.MPripravaNastav.OnClick = [](TComponent*) {
    // The settings can be opened without any listed study, but not before the calendar has the
    // next year.
    if (NextYearIsInCalendar()) EditNewYearSettings();
  };
  f.MHromPriprava.OnClick = [](TComponent*) {
    // The checks stop at the first that fails: an empty list is reported without a look at the
    // calendar, and the question about the year comes last, when nothing else stands in the way.
    if (HasListedStudies("Není co připravovat") && NextYearIsInCalendar() && ConfirmYearThatBegins())
      StartNewYearPreparation();
  };
  f.MHromPostup.OnClick = MHromPostupClick;
  f.MHromPostupPHD2.OnClick = MHromPostupPHD2Click;
  f.MHromPosunU.OnClick = MHromPosunUClick;
});
