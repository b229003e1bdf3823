/*
 * Changes the state of a thesis or takes it from its student, working from the row on display.
 * Both entry points first run the refusals, questions and printing, and only then open a
 * transaction in which UpdateAsShown writes the row on condition that its state is unchanged. The
 * follow-up work on the assignment PDF, the diploma field, the passed defence and the history
 * belongs to the same transaction, so an error in it leaves before the commit.
 */
#include "programs/student/theses/thesis_state.h"

#include "common/feature_switches.h"
#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "domain/filters/filter_slots.h"
#include "domain/requests/thesis_request_count.h"
#include "domain/rules/history_rows.h"
#include "domain/theses/thesis_assignment_rules.h"
#include "domain/theses/thesis_web_module.h"
#include "platform/house.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/session_state.h"

namespace {
// The values double as positions in the option list of ChangeThesisState and are compared by size,
// so their order must follow the progress of a thesis.
enum State { kSignedUp, kAssigned, kConfirmed };
}

// The decision was made on the row that the tab shows, so it holds only while the thesis is still like that.
static void UpdateAsShown(Dataset& thesis, const QString& changes, QVariantMap values, const QString& failure) {
  // STAV joins both state columns as they were shown: an assigned, open thesis gives "A/". The SQL
  // builds the same text, and because Oracle joins a null as empty text, null columns compare
  // equal too.
  values.insert({ { "DID", thesis["DID"].Value() },
                  { "STUDIUM", thesis["DIDENT"].Value() },
                  { "STAV", thesis["DZAMEK"].Text() + "/" + thesis["DUZAVRENO"].Text() },
                  { "KDO", CurrentLogin } });
  // No updated row means that the thesis, its student or its state no longer matches. The throw
  // takes the caller out before its commit.
  if (Change("update DIPL set " + changes +
                 ", DDT = sysdate, DKDO = :KDO"
                 " where DID = :DID and DIDENT = :STUDIUM and DZAMEK || '/' || DUZAVRENO = :STAV",
             values, failure) == 0)
    throw Error(failure + "\r\nZáznam mezitím změnil jiný uživatel.");
}

// Applies to each move to a lower state, from confirmed to assigned as well as back to signed up.
static void CheckStepBack(Dataset& thesis) {
  if (IsClosedThesis(thesis)) throw Error("Nelze zrušit schválení archivované nebo finalizované práce.");
  if (IsHandedInThesis(thesis["DID"].AsInt()))
    throw Error("Nelze zrušit schválení práce - student ji už odevzdal nebo obhajoval.");
}

static void CheckReturnToSignedUp(Dataset& thesis) {
  if (ThesisHasFiles(thesis["DID"].AsInt()))
    throw Error("Nelze zrušit schválení práce - jsou k ní přiřazené další soubory.");
  // Where solvers are listed separately, the student must be among them to remain signed up. The
  // setting is read for the faculty of the thesis when working for the whole installation,
  // otherwise for the current faculty.
  const QString severalSolvers =
      ThesisSetting({ .Name = "vice_resitelu",
                      .Faculty = WorksForWholeInstallation() ? thesis["DFAK"].Text() : CurrentFaculty,
                      .ErrorCaption = "Zjišťování konfig. parametru (chyba): " });
  if (severalSolvers == "1" && Value("select count(*) from DIPLRESIT where DID = :DID and DIDENT = :ID",
                                     { { "DID", thesis["DID"].Value() }, { "ID", thesis["DIDENT"].Value() } },
                                     "Zjišťování řešitelů práce (chyba): ")
                                       .toInt() == 0)
    throw Error("Nelze zrušit schválení práce - student není veden jako jeden z možných řešitelů");
}

void ChangeThesisState(Dataset& thesis, Dataset&) {
  const int key = thesis["DID"].AsInt();
  const int student = thesis["DIDENT"].AsInt();
  // An empty DZAMEK is not found, so -1 + 1 gives kSignedUp; "A" gives 1 and "Z" gives 2.
  const int before = int(QStringList{ "A", "Z" }.indexOf(thesis["DZAMEK"].Text())) + 1;
  const int wanted =
      ChooseOption({ .Options = { "Řešitel přihlášen", "Práce zadána", "Práce potvrzena (stud. oddělením)" },
                     .Caption = " Stav přidělení práce ",
                     .ItemIndex = before });
  if (wanted < 0 || wanted == before) return;
  if (wanted < before) CheckStepBack(thesis);
  if (wanted == kSignedUp) CheckReturnToSignedUp(thesis);
  const StudyTeachers teachers = TeachersOfStudy(student);
  // Limits and supervisor are checked when the thesis leaves the signed-up state. Moving from
  // assigned to confirmed does not repeat this.
  if (before == kSignedUp &&
      !(CheckThesisLimits(key, ThesisStep::Confirm) && CheckThesisSupervisorMatch(thesis, teachers)))
    return;

  // This default is the return to signed up, which clears the lock and both dates. The other two
  // states replace the whole text below.
  QString changes = "DZAMEK = null, DDPOTVRZENO = null, DDZADANO = null";
  QVariantMap values{ { "DNES", Clock().date() } };
  std::optional<DiplomaField> field = DiplomaField{ thesis["DNOBOR"].Text() };
  if (wanted == kAssigned) {
    changes = "DZAMEK = 'A', DDPOTVRZENO = null";
  } else if (wanted == kConfirmed) {
    if (thesis["DTYP"].Text() != "Z") field = CheckThesisDiplomaField(ThesisStep::Confirm, student, field->Code);
    // A missing field or a failed print ends the change here, while nothing has been written yet.
    if (!field || !PrintThesisAssignment(key, student, AssignmentPrints::All)) return;
    changes = "DZAMEK = 'Z', DDPOTVRZENO = :DNES";
    if (GetFacultyParams(thesis["DFAK"].Text()).pmKDNObor) {
      changes += ", DNOBOR = :OBOR";
      values["OBOR"] = field->Code;
    }
  }
  // An existing assignment date survives later moves: going from "A" to "Z" fills DDZADANO only if
  // it was empty, and going back to "A" leaves it alone.
  if (before == kSignedUp || (wanted == kConfirmed && thesis["DDZADANO"].IsNull())) changes += ", DDZADANO = :DNES";
  // A dissertation is locked to the teachers of the study, so those that its topic left open are his.
  if (before == kSignedUp && teachers.Kind == "D" && IsFeatureOn(Feature::DatedSupervisors)) {
    changes += ", DVEDOUCI = nvl(DVEDOUCI, :VEDOUCI), DKONZULT1 = nvl(DKONZULT1, :KONZULTANT)";
    values.insert({ { "VEDOUCI", teachers.Supervisor }, { "KONZULTANT", teachers.Consultant } });
  }

  DbTransaction together;
  // This comes first in the transaction, so a row changed by someone else stops the work before
  // the PDF is deleted or the field stored.
  UpdateAsShown(thesis, changes, values, "Změna potvrzení studentské práce se nezdařila");
  if (wanted != kConfirmed) DeleteThesisAssignmentPdf(key);
  StoreDiplomaField(student, *field);
  TakePassedDefence(student);
  together.Commit();
}

void CancelThesisAssignment(Dataset& thesis, Dataset& study) {
  const int key = thesis["DID"].AsInt();
  if (IsArchivedThesis(thesis)) throw Error("Nelze \"odpřidělit\" archivovanou práci");
  if (IsClosedThesis(thesis)) throw Error("Nelze \"odpřidělit\" finalizovanou práci");
  // The office has made it itself, and may have copied the wrong thesis.
  const bool recognisedCopy = thesis["DOBHAJOBA"].Text() == "U";
  // Called twice: before the question, to refuse early, and again under the row lock, because the
  // answer may take long.
  const auto refuseHandedIn = [key, recognisedCopy] {
    if (!recognisedCopy && IsHandedInThesis(key))
      throw Error("Nelze \"odpřidělit\" práci, kterou student už odevzdal nebo obhajoval.");
  };
  refuseHandedIn();
  if (ThesisHasFiles(key)) throw Error("Nelze \"odpřidělit\" práci - jsou k ní přiřazené další soubory.");
  // Requests stay attached to the thesis and not to the student, so their number goes into the
  // question as a warning.
  const int requests = Value("select " + GetDiplomaRequestCountSql() + " from DIPL D where D.DID = :DID",
                             { { "DID", key } }, "Nepodařilo se zjistit žádosti u práce")
                           .toInt();
  const QString kept =
      "K práci jsou žádosti nynějšího řešitele (%1×) a budou platit i pro dalšího.\r\n"
      "Práci můžete místo toho archivovat a nabídnout její kopii.\r\n\r\n";
  if (!AskYesNo((requests ? kept.arg(requests) : QString()) + "Opravdu chcete zrušit přidělení práce?")) return;

  const bool recorded = GetFacultyParams(study["SFAK"].Text()).pmDiplDoHist;
  const QString title = thesis["DNAZEV"].Text().left(60).trimmed();
  DbTransaction together;
  // The lock keeps other sessions from changing this row between the repeated check and the
  // update.
  Value("select DID from DIPL where DID = :DID for update", { { "DID", key } });
  refuseHandedIn();  // the student may have done so meanwhile
  // DOBHAJOBA is not cleared, so a recognised copy with "U" fails the condition of the insert
  // below and is not offered again.
  UpdateAsShown(thesis,
                "DIDENT = null, DDPRIHLASEN = null, DDZADANO = null, DDPOTVRZENO = null, DDTERMINODEVZDANI = null,"
                " DDOBHAJOBA = null, DMISTN = null, DDPOZVANKA = null, DPREDSEDA = null, DPOZVAT = null, DZAMEK = null",
                {}, "Zrušení přidělení práce se nezdařilo");
  // The assignment took it off the offer. What is free and announced is offered for its field again.
  Change(R"(
    insert into DIPLOBOR (DID, OBOR)
    select DID, DOBOR from DIPL
     where DID = :DID and DOBOR is not null and DDVYPSANO is not null and DOBHAJOBA is null
       and DID not in (select DID from DIPLOBOR))",
         { { "DID", key } }, "Zrušení přidělení práce se nezdařilo");
  DeleteThesisAssignmentPdf(key);
  // The update went straight to the table, so the dataset row still names the former student here
  // and in the history entry.
  TakePassedDefence(thesis["DIDENT"].AsInt());
  const QString note = "Zrušeno přidělení studentské práce: " + title;
  QStringList errors;
  // A negative result is a failure. Throwing before the commit prevents a cancellation without its
  // history record.
  if (recorded && InsertHistoryRow({ .Id = thesis["DIDENT"].AsInt(),
                                     .Type = "R",
                                     .Subtype = thesis["DTYP"].Text(),
                                     .Since = Clock().date(),
                                     .Year = study["SSKR"].Text(),
                                     .YearOfStudy = study["SROC"].Text(),
                                     .Info = thesis["DDZADANO"].Text(),
                                     .Note = title,
                                     .Errors = &errors }) < 0)
    throw Error("Nepodařil se zápis do historie: " + note + "\r\n" + errors.join("\r\n"));
  together.Commit();
  if (!recorded) return;
  // Marked after the commit, so a cancellation that failed does not flag the history as changed.
  CurrentFilters[tbHIST].Zmeneno = true;
  ShowMsg("Zápis do historie: " + note);
}
