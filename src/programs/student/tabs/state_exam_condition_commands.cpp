// The commands of the tab "Podmínky SZ" that correct a study's records of met conditions by hand.
#include "common/forms/grid_columns_and_drawing.h"
#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/checks/catalogue_reader.h"
#include "domain/documents/mail/mail_queue.h"
#include "domain/rules/study_codes.h"
#include "domain/rules/study_values_at_date.h"
#include "domain/subjects/subject_lists.h"
#include "domain/subjects/subject_picker.h"
#include "domain/validation/date_year_checks.h"
#include "platform/house.h"
#include "programs/student/dialogs/state_exam_condition_dialogs.h"
#include "programs/student/exams/state_exam_enrolment.h"
#include "programs/student/window/list_refresh.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_header.h"
#include "programs/student/window/study_tabs.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/role_reach.h"

static const QString kAlreadyPassed = "Nelze! Student má danou SZ už splněnou.";

// The gate for commands that need a study still running. Without a current study it stops with a
// bare Abort; an ended study gives a message.
static Dataset& RunningStudy() {
  if (FStudent->CurrentKey().isEmpty()) throw Abort();
  if (IsEnded(FStudent->QStud1["SSTAV"].Text())) throw Error(kStudyHasEnded);
  return FStudent->QStud1;
}

// Returns the live query, not a copy of the row. What a command needs after a reload, such as the
// subject, has to be read before it.
static Dataset& CurrentRecord() {
  if (!FStudent->QTSZ.Active() || FStudent->QTSZ.Empty()) throw Abort();
  return FStudent->QTSZ;
}

static Dataset& RecordOfRunningStudy() {
  RunningStudy();
  return CurrentRecord();
}

// Reloads the window and puts the cursor back on the given subject. After a change of subject,
// callers pass the new code, because the old one is no longer in the list.
static void Refresh(const QString& subject = {}) {
  MObnovaClick();
  if (FStudent->QTSZ.Active()) FStudent->QTSZ.Locate({ "POVINN" }, { subject });
}

// Never one that was passed or taken away since it was shown.
static void UpdateRecord(const QString& columns, QVariantMap values, const QString& failure) {
  Dataset& record = CurrentRecord();
  // Replaces equal names in the caller's values, so callers must not use STUDY, SUBJECT or LOGIN
  // for their own. A new subject therefore comes as NEW_SUBJECT, while SUBJECT still finds the row
  // by its old code.
  values.insert(
      { { "STUDY", record["SID"].Value() }, { "SUBJECT", record["POVINN"].Value() }, { "LOGIN", CurrentLogin } });
  const QString sql = R"(
    update SZZKOUS set %1, KDO = :LOGIN, DT = sysdate
     where SID = :STUDY and POVINN = :SUBJECT and SPLNIL is null)";
  // No row changed means that the record was passed, renamed or deleted in the meantime. The
  // message is appended directly, so the failure text has to end with a space.
  if (Change(sql.arg(columns), values, failure) == 0) throw Error(failure + "Záznam mezitím změnil jiný uživatel.");
}

static void bLhutaPrycClick(TComponent*) {
  // Takes CurrentRecord alone, so a record can be deleted even when the study has ended.
  Dataset& record = CurrentRecord();
  if (!AskYesNo("Opravdu smazat záznam o splnění podmínek SZ pro předmět " + Quoted(record["POVINN"].Text()), true))
    return;
  const QVariantMap key{ { "STUDY", record["SID"].Value() }, { "SUBJECT", record["POVINN"].Value() } };
  DbTransaction together;
  // The lock keeps others from changing the row between the comparison and the delete.
  QueryRows now = Rows("select * from SZZKOUS where SID = :STUDY and POVINN = :SUBJECT for update", key);
  // A row that is already gone does not count as changed: the delete then finds nothing, and the
  // user has what was asked for.
  const bool changed = !now.Empty() && IsChanged(record, now);
  if (!changed) {
    Change("delete from SZZKOUS where SID = :STUDY and POVINN = :SUBJECT", key, "Chyba při mazání podmínek plnění SZ");
  }
  // Commits in both cases, so the lock is released before the list is reloaded and a message waits
  // for the user.
  together.Commit();
  Refresh(changed ? record["POVINN"].Text() : QString());
  // Thrown only after the refresh, so that the list behind the message already shows the stored
  // state.
  if (changed) throw Error("Záznam mezitím změnil jiný uživatel a nebyl smazán. Zkontrolujte, jak je uložen nyní.");
}

// ---- dates

static QStringList ChosenClausuraPapers(Dataset& records) {
  // Without the tick only the selected record counts, and it must be an unpassed clausura paper.
  // With it, all of the student's papers are taken, passed ones included, which the question says
  // openly. Declining either question aborts the command.
  if (!FStudent->chbVsechnyKLP.Checked()) {
    if (records["TYP"].Text() != "KLP") throw Error("Vybraná položka není klauzurní práce.");
    if (!records["SPLNIL"].IsNull()) throw Error("Klauzurní práce je již splněna.");
    if (!AskYesNo("Opravdu chcete změnit lhůtu pro splnění této KLP", true)) throw Abort();
    return { records["POVINN"].Text() };
  }
  QStringList subjects;
  for (int row = 0; row < records.Count(); ++row) {
    const Dataset::RowScope scope(records, row);
    if (records["TYP"].Text() == "KLP") subjects << records["POVINN"].Text();
  }
  if (subjects.isEmpty()) throw Error("Chyba změny lhůty od-do. Student nemá žádnou klauzurní práci.");
  if (!AskYesNo("Opravdu chcete změnit lhůty VŠECH KLP (i splněných)", true)) throw Abort();
  return subjects;
}

static void bZmenaKLPClick(TComponent*) {
  TFStudent& f = *FStudent;
  Dataset& record = RecordOfRunningStudy();
  const QStringList subjects = ChosenClausuraPapers(record);
  if (!CheckDateEdit({ f.leLhutaOd, "nová lhůta OD", true }) || !CheckDateEdit({ f.leLhutaDo, "nová lhůta DO", true }))
    return;
  const int study = record["SID"].AsInt();
  const QDate since = EnteredDate(f.leLhutaOd).date();
  // The entered end is not stored as typed: interruptions of the study are added to it first.
  const QDate until = ExtendByInterruptions(study, since, EnteredDate(f.leLhutaDo).date());
  // VZNIKPUVODNI keeps the first date through repeated changes: moved from 1 March to 1 April and
  // then to 1 May, it stays 1 March. The right-hand sides read the row as it was, so it gets the
  // old VZNIK. SPLNIL is not tested here, unlike in UpdateRecord, because passed papers may be
  // meant too.
  const QString sql = R"(
    update SZZKOUS
       set VZNIKPUVODNI = nvl(VZNIKPUVODNI, VZNIK), VZNIK = :SINCE, TERMINOD = :SINCE, TERMINDO = :UNTIL,
           KDO = :LOGIN, DT = sysdate
     where SID = :STUDY and TYP = 'KLP' and POVINN = :SUBJECT)";
  // One transaction for all papers, so they do not end up with different deadlines when one update
  // fails.
  DbTransaction together;
  for (const QString& subject : subjects) {
    Change(sql,
           { { "SINCE", since },
             { "UNTIL", until },
             { "LOGIN", CurrentLogin },
             { "STUDY", study },
             { "SUBJECT", subject } },
           "Chyba změny lhůty od-do. ");
  }
  together.Commit();
  Refresh(record["POVINN"].Text());
}

// At the university only deadlines that end before the cut-off day go on running.
static StateExamDeadline DeadlineOfPart(const QDate& met, bool mayCountByYears) {
  // The rule first follows the present deadline: if it is missing or ends after the cut-off, the
  // cut-off applies at once and the first result stands. Otherwise the deadline is computed
  // without it and kept only if it still ends by that day. With a cut-off on 30 June, a record
  // ending 31 May whose new end would be 31 July is computed again with the cut-off applied.
  const QDate cutoff = DateOf(Settings().StateExamDeadlineCutoff);
  const QDate until = CurrentRecord()["TERMINDO"].AsDay();
  DeadlineRule rule{ .ApplyCutoff = until.isNull() || until > cutoff, .MayCountByYears = mayCountByYears };
  const StateExamDeadline deadline = DeadlineOfStudy(RunningStudy(), met, rule);
  // The exchange returns the old setting and turns the cut-off on for the second computation,
  // which runs only if the first result is rejected.
  return std::exchange(rule.ApplyCutoff, true) || deadline.End <= cutoff ? deadline
                                                                         : DeadlineOfStudy(RunningStudy(), met, rule);
}

// A paper's deadline runs to the end of the academic year looked up by the calendar year of its
// start, and then further by the interruptions.
static StateExamDeadline DeadlineOfClausuraPaper(const QDate& since) {
  QString error;
  const QDate until = GetAcademicYearEnd(RunningStudy()["SFAK"].Text(), since.year(), error);
  if (!error.isEmpty()) throw Abort();  // it has been shown
  return { since, ExtendByInterruptions(CurrentRecord()["SID"].AsInt(), since, until) };
}

// A deadline that did not run does not begin to.
static QVariantMap NewDates(const QDate& met, const StateExamDeadline& deadline) {
  // An empty TERMINOD marks a deadline that does not run. Both ends are then written as null and
  // only the date of meeting the conditions changes.
  const bool runs = !CurrentRecord()["TERMINOD"].IsNull();
  return { { "MET", met }, { "SINCE", runs ? deadline.Start : QDate() }, { "UNTIL", runs ? deadline.End : QDate() } };
}

static void bZmenVznikClick(TComponent*) {
  Dataset& record = RecordOfRunningStudy();
  // Records with a TYP are not handled here and the click does nothing; deadlines of clausura
  // papers are changed by bZmenaKLPClick.
  if (!record["TYP"].IsNull()) return;
  if (!record["SPLNIL"].IsNull()) throw Error(kAlreadyPassed);
  if (!CheckDateEdit({ FStudent->eDatumVzniku, "nové datum splnění podmínek", true })) return;
  if (!AskYesNo("Opravdu chcete změnit datum splnění podmínek této SZ", true)) return;
  // The count is taken before the deadline is computed and checked after it. A query that failed
  // in between stops the command before a wrong deadline is stored.
  const int failures = MainSession().Failures();
  const QDate met = EnteredDate(FStudent->eDatumVzniku).date();
  const QVariantMap dates = NewDates(met, DeadlineOfPart(met, true));
  RequireNoFailureSince(failures);
  UpdateRecord("VZNIKPUVODNI = nvl(VZNIKPUVODNI, VZNIK), VZNIK = :MET, TERMINOD = :SINCE, TERMINDO = :UNTIL", dates,
               "Chyba změny data vzniku. ");
  Refresh(record["POVINN"].Text());
}

// Puts the study into the queue of checks that the web application works through.
static void RequestStateExamCheck(Dataset& study) {
  // Identifies one row of the queue for the whole study and its year. Both statements use this
  // same condition, so the constants inserted below must match it.
  const QString key = R"(
    PKSIDENT = :STUDY and PKTYP = 'S' and PKTERMIN = '---' and PKSKR = :SKR and PKSEM = '-' and PKPOVINN = '---'
    and PKTERMINID = 0)";
  // Puts an existing row back to state 'Z' and clears the results of its last check. A row already
  // in 'Z' is left alone, and an empty state counts as different.
  const QString again = R"(
    update PZAPISK
       set PKSTAV = 'Z', PKMEMO = null, PKAMEMO = null, PKDTKONTROLA = null, PKDTKONTROLAZAC = null, PKMAIL = null,
           PKKDO = :LOGIN, PKDT = sysdate
     where nvl(PKSTAV, '-') <> 'Z' and %1)";
  // Adds the row only where the study has none, so repeated requests do not pile up.
  const QString first = R"(
    insert into PZAPISK (PKSIDENT, PKTYP, PKTERMIN, PKSKR, PKSEM, PKPOVINN, PKTERMINID, PKSTAV, PKKDO, PKDT)
    select :STUDY, 'S', '---', :SKR, '-', '---', 0, 'Z', :LOGIN, sysdate
      from DUAL
     where not exists (select 1 from PZAPISK where %1))";
  const QVariantMap values{ { "STUDY", study["SIDENT"].Value() },
                            { "SKR", study["SSKR"].Text() },
                            { "LOGIN", CurrentLogin } };
  for (const QString& sql : { again, first }) Change(sql.arg(key), values);
}

static void bPuvodniDatumVznikuClick(TComponent*) {
  Dataset& record = RecordOfRunningStudy();
  // Empty unless the date was moved by hand, which is why the check below refuses a record without
  // it.
  const QDate met = record["VZNIKPUVODNI"].AsDay();
  if (!record["SPLNIL"].IsNull() || met.isNull()) {
    throw Error("Nelze! Student má už danou SZ splněnou nebo tato SZ nemá ručně posunuté datum vzniku.");
  }
  if (!AskYesNo("Opravdu chcete vrátit zpět poslední automaticky spočítané datum vzniku", true)) return;
  const int failures = MainSession().Failures();
  const bool computed = record["TYP"].IsNull();
  // A record without TYP gets its deadline from the rules of the study, here without counting by
  // years; a paper gets it from the academic year.
  const QVariantMap dates = NewDates(met, computed ? DeadlineOfPart(met, false) : DeadlineOfClausuraPaper(met));
  RequireNoFailureSince(failures);
  // The restored date and the request for a new check are stored together. If the record was
  // changed meanwhile, UpdateRecord throws and no check is requested.
  DbTransaction together;
  UpdateRecord("VZNIKPUVODNI = null, VZNIK = :MET, TERMINOD = :SINCE, TERMINDO = :UNTIL", dates,
               "Chyba změny data vzniku od referentky. ");
  if (computed) RequestStateExamCheck(RunningStudy());
  together.Commit();
  Refresh(record["POVINN"].Text());
}

// ---- the subject

static void MailChangeOfSubject(const QString& before, const QString& now) {
  // The first placeholder takes the old subject, the second the new one.
  const QString text =
      "Dobrý den,\r\noznamujeme vám, že vám byl ručně změněn předmět u záznamu o splnění podmínek státní zkoušky z předmětu %1 na předmět %2.\r\n\r\nS pozdravem\r\nstudijní oddělení";
  const QString mail = SaveMailText({ .Subject = "Upraven předmět u záznamu o splnění podmínek SZ",
                                      .Text = text.arg(before, now),
                                      .ShowError = false });
  const MailRecipient student{ .MailId = mail,
                               .FromPersonId = CurrentUserId,
                               .ToPersonId = FStudent->QStudVyber["SOIDENT"].Text(),
                               .ToStudyId = FStudent->CurrentKey(),
                               .Priority = 3 };
  // Saving the text gives "-1" on failure and shows nothing itself, so this one message serves
  // both steps. The change of subject is already stored and stays.
  if (mail == "-1" || !QueueMailRecipient(student)) ShowMsg("E-mail se nepodařilo odeslat.");
}

static void bZmenSZClick(TComponent*) {
  TFStudent& f = *FStudent;
  Dataset& record = RecordOfRunningStudy();
  const QString before = record["POVINN"].Text();
  const QString subject = f.eTSZpovinn.Text().trimmed();
  const QString year = QString::number(StudyFacultyParams.pmAktSkr);
  if (!record["SPLNIL"].IsNull()) throw Error(kAlreadyPassed);
  if (subject.isEmpty()) throw Error("Vyberte předmět!");
  // Exactly one version of the subject must be valid in the current year and be of a listed type.
  // Zero means an unknown or unsuitable code, and more than one is refused as well.
  const QVariant versions = Value(R"(
    select count(*) from POVINN
     where POVINN = :SUBJECT and VPLATIOD <= :SKR and VPLATIDO >= :SKR and VTYP in ('1', '2', '3', 'D'))",
                                  { { "SUBJECT", subject }, { "SKR", year } });
  if (versions.toInt() != 1) throw Error(subject + " není státnicový předmět pro rok " + year);
  // Skipped for an unchanged code, because the record itself would be found as the conflict.
  if (subject != before) RequireNoConditionRecord(record["SID"].AsInt(), subject);
  if (!AskYesNo("Opravdu chcete změnit státnicový předmět u tohoto záznamu o splnění podmínek SZ", true)) return;
  // POVINNPUV keeps the first subject: after changes from A to B and from B to C it still holds A,
  // and bPuvodniPredmetClick goes straight back to A.
  UpdateRecord("POVINNPUV = nvl(POVINNPUV, POVINN), POVINN = :NEW_SUBJECT", { { "NEW_SUBJECT", subject } },
               "Chyba změny předmětu. ");
  f.eTSZpovinn.SetText({});
  if (f.chbTSZEmailZmena.Checked() && subject != before) MailChangeOfSubject(before, subject);
  Refresh(subject);
}

static void bPuvodniPredmetClick(TComponent*) {
  Dataset& record = RecordOfRunningStudy();
  const QString subject = record["POVINNPUV"].Text();
  if (!record["SPLNIL"].IsNull() || subject.isEmpty()) {
    throw Error("Nelze! Student má už danou SZ splněnou nebo tato SZ nemá ručně změněný předmět.");
  }
  // The original subject may have got a record of its own since the change, so it is checked like
  // a new one.
  if (subject != record["POVINN"].Text()) RequireNoConditionRecord(record["SID"].AsInt(), subject);
  if (!AskYesNo("Opravdu chcete vrátit zpět původní předmět lhůty", true)) return;
  // Both assignments read the row as it was, so POVINN gets the original subject although
  // POVINNPUV is emptied in the same statement.
  UpdateRecord("POVINN = nvl(POVINNPUV, POVINN), POVINNPUV = null", {},
               "Chyba při návratu původního předmětu referentkou. ");
  Refresh(subject);
}

static void bZmenPovSZClick(TComponent*) {
  TEdit& code = FStudent->eTSZpovinn;
  // The picker starts from the code already entered, and closing it without a choice leaves that
  // code as it is.
  const auto chosen =
      ChooseOneSubject({ .Code = code.Text(), .Year = StudyFacultyParams.pmAktSkr, .Faculty = CurrentFaculty });
  if (chosen) code.SetText(chosen->Code);
}

static void eTSZpovinnChange(TComponent*) {
  const QString code = FStudent->eTSZpovinn.Text().trimmed();
  const QString name =
      code.isEmpty() ? "" : DefaultIfEmpty(GetSubjectField(code, StudyFacultyParams.pmAktSkr, "PNAZEV"), "???");
  FStudent->eTSZpnazev.SetText(name);
}

// ---- the study

static void bSmiPoslSZClick(TComponent*) {
  Dataset& study = RunningStudy();
  // The command ends by closing the study, so it does nothing while someone is editing it.
  if (study.Editing()) return;
  // The positions must match the options below: 0 is "N" for "Nesmí", 1 is "A" for "Smí". Any
  // other stored value gives -1, so neither option counts as the present one.
  const QStringList values{ "N", "A" };
  const int present = int(values.indexOf(study["SSMIPOSLSZ"].Text()));
  const int chosen = ChooseOption({ .Options = { "Nesmí", "Smí" },
                                    .Caption = " Smí složit všechny (zbývající) části SZ ",
                                    .ItemIndex = present,
                                    .Columns = 2 });
  if (chosen < 0 || chosen == present) return;
  Change("update STUDIUM set SSMIPOSLSZ = :ALLOWED where SIDENT = :STUDY",
         { { "ALLOWED", values[chosen] }, { "STUDY", study["SIDENT"].Value() } },
         "U studia se nepodařil nastavit příznak " + Quoted(FStudent->chbSmiPoslSZ.Text()));
  // Closed before the refresh, so that the study is not left showing the flag read before the
  // update.
  study.Close();
  RefreshStudentList();
}

// Runs for each cell and marks what was changed by hand: the date when an original is kept or the
// record has TYP "RUC", and the subject when an original is kept. The deadline is coloured only
// while the exam is not passed.
static void PaintCell(Field& field, CellStyle& style) {
  TFStudent& f = *FStudent;
  const auto paint = [&](const TShape& legend) { DrawColoredCell(field, style, legend.Ground()); };
  if (field.Name == "VZNIK" && (!f.QTSZ["VZNIKPUVODNI"].IsNull() || f.QTSZ["TYP"].Text() == "RUC")) paint(f.shLegSZ03);
  if (field.Name == "POVINN" && !f.QTSZ["POVINNPUV"].IsNull()) paint(f.shLegSZ04);
  if (field.Name != "TERMINDO" || field.IsNull() || !f.QTSZ["SPLNIL"].IsNull()) return;
  // A deadline of yesterday gives -1 and the colour for overdue; today, 0, up to 14 days ahead
  // gives the warning colour; 15 days ahead gives none.
  if (const qint64 left = Clock().date().daysTo(field.AsDay()); left <= 14) paint(left < 0 ? f.shLegSZ01 : f.shLegSZ02);
}

static const StudentCommands commands([](TFStudent& f) {
  // RunningStudy is evaluated before the dialog opens, so an ended study is refused at once. The
  // list is reloaded only if the dialog reports a change.
  f.bLhutaDopln.OnClick = [&f](TComponent*) {
    if (FillStateExamConditionRecords(RunningStudy(), f.LidCJmeno.Text())) Refresh();
  };
  f.bLhutaNova.OnClick = [&f](TComponent*) {
    if (AddStateExamConditionManually(RunningStudy(), f.LidCJmeno.Text())) Refresh();
  };
  f.bLhutaPryc.OnClick = bLhutaPrycClick;
  f.bZmenaKLP.OnClick = bZmenaKLPClick;
  f.bZmenVznik.OnClick = bZmenVznikClick;
  f.bPuvodniDatumVzniku.OnClick = bPuvodniDatumVznikuClick;
  f.bZmenSZ.OnClick = bZmenSZClick;
  f.bPuvodniPredmet.OnClick = bPuvodniPredmetClick;
  f.bZmenPovSZ.OnClick = bZmenPovSZClick;
  f.eTSZpovinn.OnChange = eTSZpovinnChange;
  f.bSmiPoslSZ.OnClick = bSmiPoslSZClick;
  f.gLhutySZ.OnCellStyle = PaintCell;
  // Enabling is worked out anew whenever the data under the cursor changes, since what may be done
  // depends on the current record.
  f.dsTSZ.OnDataChange = [](Field*) { EnableStateExamConditions(); };
});
