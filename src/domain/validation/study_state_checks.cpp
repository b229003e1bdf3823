/*
 * Decides whether a change of a study's state may be saved. CheckNewStudyState reads the controls
 * once into a Step and hands it to the checks in a fixed order; the first one that fails ends the
 * run. The checks are not read-only: some empty entries that no longer suit the state, so a run
 * that fails later may already have changed the window. The Step keeps the values from before such
 * clearing, which is why later checks read some controls again. The parenthood value found with
 * the dates is needed by the question about a shifted start, so the dates must be checked first.
 */
#include "domain/validation/study_state_checks.h"

#include "common/sql/row_helpers.h"
#include "common/sql/sql_execution.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/rules/microcredentials.h"
#include "domain/validation/date_year_checks.h"
#include "domain/validation/study_record_checks.h"
#include "domain/validation/value_checks.h"
#include "platform/one_of.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

namespace {
// What the steps of the check look at: the change as it was asked for, and what the controls say now.
struct Step {
  // A reference, so a Step must not outlive the change it was made from.
  const NewStudyState& Change;
  const int Study;
  const QString Kind, ItemName;
  // Taken once and not refreshed when a check empties a control. The start date is not filled in
  // here; ConfirmStateDateShift adds it to its own copy.
  const StudyStateValues Now;
  const bool Incoming;  // an intern from another school

  bool Fault(TControl& control, const QString& text) const {
    return Refuse({ .Control = control, .Errors = Change.Errors }, text);
  }
  // Unlike with Fault, the answer may let the change pass, so the result decides whether the
  // checks go on.
  bool Question(TControl& control, const QString& text) const {
    return Ask({ .Control = control, .Errors = Change.Errors }, text);
  }
};
}  // namespace

// Only the texts are read here; the dates stay in their controls, because DropFormerEnd may still
// empty one. Financing 11 alone makes the student an incoming intern.
static Step FirstStep(const NewStudyState& change) {
  const StudyStateControls& edits = change.Controls;
  const StudyStateValues now{ .State = EnteredText(edits.State),
                              .Year = change.Year,
                              .InterruptionReason = EnteredText(edits.InterruptionReason),
                              .LeavingReason = EnteredText(edits.LeavingReason),
                              .Internship = EnteredText(edits.Internship),
                              .InternshipCountry = EnteredText(edits.InternshipCountry),
                              .InternshipContract = EnteredText(edits.InternshipContract) };
  return { change,
           change.Study["SIDENT"].AsInt(),
           change.Study["SDRUH"].Text(),
           change.NextState ? "NOVÝ studijní stav" : "studijní stav",
           now,
           change.Financing == "11" };
}

// An incoming intern can neither leave for a stay abroad (V) nor graduate (A); other states pass
// here.
static bool CheckIncomingInternState(const Step& step) {
  TControl& combo = step.Change.Controls.StateCombo;
  if (!step.Incoming) return true;
  if (step.Now.State == "V")
    return step.Fault(combo, "Student nemůže vyjet na stáž, protože je to přijíždějící stážista");
  return step.Now.State != "A" || step.Fault(combo, "Student nemůže absolvovat, protože je to přijíždějící stážista");
}

// ---- dates and reasons

// A state that has no end by its nature does not take over that of the state before, such as of an interruption. The
// stay of an intern ends with his state.
static void DropFormerEnd(const Step& step) {
  const StudyStateValues& before = step.Change.Before;
  TDBEdit& until = step.Change.Controls.Until;
  // The end is emptied only if it is still the former one. With P until 30 June changed to S, an
  // untouched 30 June goes, while a newly typed 31 July stays and is checked as entered.
  if (!step.Incoming && !before.Until.isNull() && step.Now.State != before.State && IsOneOf(step.Now.State, "SOU") &&
      EnteredDate(until).date() == before.Until)
    ClearEntry(until);
}

// Fills parenthood through CheckStudyStateDates, which is reached only when both dates have passed
// on their own. The former end is dropped first, so that the checks below see the emptied control.
static bool CheckDates(const Step& step, int& parenthood) {
  const NewStudyState& change = step.Change;
  const StudyStateControls& edits = change.Controls;
  DropFormerEnd(step);
  const CheckedItem since{
    .Control = edits.Since, .Label = "od kdy platí " + step.ItemName, .Required = true, .Errors = change.Errors
  };
  const CheckedItem until{ .Control = edits.Until, .Label = "do kdy platí " + step.ItemName, .Errors = change.Errors };
  // Whoever was advanced ahead of the new academic year is edited as before.
  const bool mayLieAhead =
      change.FutureAllowed || change.NextState || EnteredDate(edits.Since).date() == change.Before.Since;
  // A start in the future needs a confirmation unless it may lie ahead; an end in the future is
  // accepted without one.
  return CheckDateEdit(since, { .After = mayLieAhead ? Future::Allowed : Future::Asked }) &&
         CheckDateEdit(until, { .After = Future::Allowed }) &&
         CheckStudyStateDates({ .Since = edits.Since,
                                .Until = edits.Until,
                                .Study = step.Study,
                                .Person = change.Study["SOIDENT"].AsInt(),
                                .Kind = step.Kind,
                                .Faculty = change.Faculty,
                                .Year = change.Year,
                                .Enrolled = change.Study["SDSTUPR"].AsDay(),
                                .State = step.Now.State,
                                .InterruptionReason = step.Now.InterruptionReason,
                                .Before = change.Before,
                                .NextState = change.NextState,
                                .NewStudy = change.NewStudy,
                                .Errors = change.Errors },
                              parenthood);
}

// Asks when only the start moves and the former state would leave no row in the history, since the
// old date would then be lost.
static bool ConfirmStateDateShift(const Step& step, int parenthood) {
  const NewStudyState& change = step.Change;
  StateChange history{ .Before = change.Before,
                       .Now = step.Now,
                       .Forced = change.HistoryForced,
                       .ParenthoodChanged = parenthood != change.ParenthoodBefore };
  // IsStateHistoryNeeded and the count of days below both need the new start, which the Step does
  // not hold.
  history.Now.Since = EnteredDate(change.Controls.Since).date();
  const QString was = change.Before.State.trimmed();
  // The difference is signed: from 1 March to 10 April is 40 days and passes, 11 April makes 41
  // and goes on to the history test. A start moved back gives a negative number and passes, and so
  // does a missing date, for which daysTo returns 0.
  if (was.isEmpty() || was == "N" || was == "X" || change.Before.Since.daysTo(history.Now.Since) <= 40 ||
      IsStateHistoryNeeded(history))
    return true;
  return step.Question(
      change.Controls.Since,
      "Původní stud. stav se neukládá do průběhu studia,\r\nprotože se nezměnil stud. stav, ale pouze \"datum od\"\r\naktuálního stavu (o víc než 40 dní).\r\nChcete změnu data stud. stavu skutečně provést");
}

static bool FollowsStateHistory(const Step& step) {
  // ValueChanged and DateChanged keep their default of true, so the state counts as changed even
  // if just its date was edited.
  const TrackedValue state{
    .Id = step.Study, .Type = "S", .Enrolled = step.Change.Study["SDSTUPR"].AsDay(), .End = step.Change.End
  };
  return CheckHistoryValidFrom(
      { .Control = step.Change.Controls.Since, .Label = step.ItemName, .Errors = step.Change.Errors }, state);
}

// Some reasons suit only certain studies. A reason matches at most one of the conditions, and
// `only` stays empty when there is nothing to object to.
static bool CheckLeavingReason(const Step& step) {
  const QString reason = step.Now.LeavingReason, name = Quoted(GetCodeName("ZSTAV", reason));
  QString only;
  if (reason == "U" && !step.Incoming)
    return step.Fault(step.Change.Controls.LeavingCombo,
                      "Student nemůže mít důvod zanechání " + name + ", není to přijíždějící stážista");
  if (reason == "I" && !step.Kind.startsWith('D')) only = "u doktorského studia";
  if ((reason == "RO" || reason == "RL") && !step.Kind.startsWith('R')) only = "u rigorózního řízení";
  if (reason == "V" && step.Change.Year != "2020") only = "u studií v akademickém roce 2020";
  // Compared as text, which follows the order of years while they have four digits: "2020" is
  // refused, "2021" passes. An empty year sorts first and is refused too.
  if (reason == "W" && step.Change.Year < "2021") only = "u studií po akademickém roce 2020";
  return only.isEmpty() ||
         step.Fault(step.Change.Controls.LeavingCombo, "Důvod zanechání " + name + " lze použít\r\npouze " + only);
}

// The reason that belongs to a state: chosen for it, emptied for all others.
static bool HasReason(const Step& step, const char* state, TDBEdit& reason, TList& combo, const QString& label) {
  // Both the chosen item and the text behind it are needed; either one alone is refused as empty.
  if (step.Now.State == state)
    return (combo.ItemIndex() >= 0 && !EnteredText(reason).isEmpty()) ||
           RefuseEmpty({ .Control = combo, .Label = label, .Errors = step.Change.Errors });
  // The Step still holds the emptied reason, so whoever reads it later must look at the state
  // first.
  ClearEntry(reason);
  return true;
}

// The interruption goes first, so a state P without its reason fails before the reason for leaving
// is emptied. CheckLeavingReason runs only once a reason is known to be there.
static bool CheckReasons(const Step& step) {
  const StudyStateControls& edits = step.Change.Controls;
  return HasReason(step, "P", edits.InterruptionReason, edits.InterruptionCombo, "důvod přerušení") &&
         HasReason(step, "Z", edits.LeavingReason, edits.LeavingCombo, "důvod zanechání") &&
         (step.Now.State != "Z" || CheckLeavingReason(step));
}

// ---- the decision that the student has in his hands

static bool CheckStateAgainstPrintedDecision(const Step& step) {
  const StudyStateControls& edits = step.Change.Controls;
  // A change of the reason alone is not compared with the printed decision.
  if (step.Now.State == step.Change.Before.State) return true;
  Query printed;
  // The newest row comes first, and it is the only one read.
  printed.SetSql("select DTISKROZH, STAV, DUVODP, DUVODZ from STUDTISK where SIDENT = :STUDY order by STID desc");
  printed.Params["STUDY"].Value = step.Study;
  if (!ExecQuery(printed, { .Caption = "Chyba při kontrole stud. stavu v tisku rozhodnutí" })) return false;
  if (printed.Empty()) return true;
  const QDate day = printed["DTISKROZH"].AsDay();
  const QString state = printed["STAV"].Text(), printedReason = state == "Z" ? printed["DUVODZ"].Text() : QString();
  // A decision dated after the start of the new state is not compared: one of 10 May is passed
  // over for a state from 1 May, but counts for a state from 10 May. A printed interruption is not
  // compared either.
  if (day > EnteredDate(edits.Since).date() || state == "P") return true;

  // Taken only for the state it belongs to, because the Step may still carry a reason that
  // CheckReasons has emptied.
  const QString reason = step.Now.State == "Z"   ? step.Now.LeavingReason
                         : step.Now.State == "P" ? step.Now.InterruptionReason
                                                 : QString();
  // The printed reason S stands for any of the entered reasons 3, 4 and 5.
  const bool sameReason = printedReason == reason || (printedReason == "S" && IsOneOf(reason, "345"));
  if (state == step.Now.State && sameReason) return true;
  const QString name =
      GetCodeName("STAV", state) + " - " + (printedReason.isEmpty() ? QString() : GetCodeName("ZSTAV", printedReason));
  // If the states agree, it is the reason that differs, so the question belongs to the combo of
  // the reason.
  TControl& control = state != step.Now.State ? edits.StateCombo
                      : step.Now.State != "P" ? edits.LeavingCombo
                                              : edits.InterruptionCombo;
  return step.Question(control, "Upozornění!\r\n\r\nZměněný " + step.ItemName + (reason.isEmpty() ? "" : "/důvod") +
                                    " nesouhlasí s naposledy\r\ntisknutým Rozhodutím k datu " + DateToText(day) +
                                    " pro stud. stav\r\n" + Quoted(name) + "\r\n\r\nJe to v pořádku");
}

// ---- stays abroad

static bool CheckInternshipType(const Step& step) {
  const StudyStateControls& edits = step.Change.Controls;
  // A departure in the other state counts as well, so its internship data are not taken for
  // leftovers.
  const bool goesOut = step.Now.State == "V" || EnteredText(edits.OtherState) == "V";
  if (!step.Incoming && !goesOut) {
    TDBEdit* const fields[] = { &edits.Internship, &edits.InternshipCountry, &edits.InternshipContract,
                                &edits.AfterInternship };
    if (std::all_of(std::begin(fields), std::end(fields), [](TDBEdit* edit) { return EnteredText(*edit).isEmpty(); }))
      return true;
    // The offer to delete needs a record that is being edited and no collecting of errors;
    // otherwise the leftover data are reported as a fault.
    const bool mayAsk = step.Change.Study.Editing() && !step.Change.Errors;
    if (!mayAsk ||
        !AskYesNo("Student není přijíždějící ani vyjíždějící stážista, ale má vyplněné údaje o stáži. Chcete je smazat",
                  true))
      return step.Fault(edits.StateCombo, "Opravte studenta na stážistu (stud. stav = výjezd nebo finance = 11)");
    // From here on the Step's internship values are out of date; the checks of country and
    // contract therefore read the controls.
    for (TDBEdit* edit : fields) ClearEntry(*edit);
    return true;
  }
  if (step.Now.Internship.isEmpty()) return step.Fault(edits.InternshipPicker, "Vyplňte typ stáže");
  // The type must be marked A for the right direction: STAZIN for an incoming intern, STAZOUT for
  // a departure.
  if (GetCodeListColumn("STAZ", step.Now.Internship, step.Incoming ? "STAZIN" : "STAZOUT") == "A") return true;
  return step.Fault(edits.InternshipPicker, step.Incoming ? "Vyberte typ stáže určený pro příjezdy (STAZIN = A)"
                                                          : "Vyberte typ stáže určený pro výjezdy (STAZOUT = A)");
}

static bool CheckInternshipCountry(const Step& step) {
  TDBEdit& country = step.Change.Controls.InternshipCountry;
  const bool hasType = !EnteredText(step.Change.Controls.Internship).isEmpty(),
             hasCountry = !EnteredText(country).isEmpty();
  // Type and country are filled in together or both left empty.
  return hasType == hasCountry || step.Fault(country, hasType ? "Vyplňte stát stáže" : "Smažte stát stáže");
}

static bool CheckInternshipContract(const Step& step) {
  const StudyStateControls& edits = step.Change.Controls;
  const QString contract = EnteredText(edits.InternshipContract), type = EnteredText(edits.Internship);
  if (contract.isEmpty()) return true;
  const auto ofContract = [&](const char* column) { return GetCodeListColumn("SMLOUVY", contract, column); };
  if (type.isEmpty()) return step.Fault(edits.ContractPicker, "Smažte smlouvu ke stáži");
  // The countries must be equal even when the contract names none, whereas an empty type in the
  // contract, below, admits any type.
  if (ofContract("STAZSTAT") != EnteredText(edits.InternshipCountry))
    return step.Fault(edits.ContractPicker, "Stát stáže ve smlouvě a ve studiu se liší");
  if (const QString wanted = ofContract("TYPSTAZE"); !wanted.isEmpty() && wanted != type)
    return step.Fault(edits.ContractPicker, "Typ stáže ve smlouvě a ve studiu se liší");
  bool limited = false;
  const int quota = ofContract("KVOTA").toInt(&limited);
  // A quota that is empty, not a number or negative sets no limit. Zero is a limit, and leads to
  // the question even for the first student.
  if (!limited || quota < 0 || !AtUniversity()) return true;
  // The study itself is left out, so saving it again does not use up a second place. With a quota
  // of 5, four other studies pass and five lead to the question, as does a count that failed.
  const std::optional<int> used = CountRows("STUDIUM", { "SSTAZSML = :CONTRACT and SIDENT <> :STUDY",
                                                         { { "CONTRACT", contract }, { "STUDY", step.Study } } });
  return (used && *used < quota) ||
         step.Question(edits.ContractPicker, "Kvóta smlouvy vyčerpána, přesto ji chcete použít");
}

static bool CheckInternship(const Step& step) {
  if (!CheckInternshipType(step)) return false;
  // For the next state only the type is checked, not the country or the contract.
  if (step.Change.NextState) return true;
  const StudyStateControls& edits = step.Change.Controls;
  return CheckCodeListBinding(edits.CountryPicker, "stát stáže") && CheckInternshipCountry(step) &&
         CheckCodeListBinding(edits.ContractPicker, "smlouva ke stáži") && CheckInternshipContract(step);
}

// ---- the whole

bool CheckNewStudyState(const NewStudyState& change, FoundRecords& found) {
  const Step step = FirstStep(change);
  const StudyStateControls& edits = change.Controls;
  const bool wasGraduate = change.Before.State == "A", isGraduate = step.Now.State == "A";
  // Taking the graduate state away from a study of kind C needs the consent of the microcredential
  // check. An emptied state counts as taking it away, as this comes before the test for an empty
  // one.
  if (step.Kind.startsWith('C') && wasGraduate && !isGraduate &&
      !ProcessMicrocredentialRequest(Microcredential::Check, change.Study))
    return false;
  if (edits.StateCombo.ItemIndex() < 0 || step.Now.State.isEmpty())
    return RefuseEmpty({ .Control = edits.StateCombo, .Label = step.ItemName, .Errors = change.Errors });
  // Exams are checked on becoming a graduate, not on each later edit of one; a new study entered
  // as a graduate is checked as well. The thesis is handed back through `found`.
  if (!change.NextState && isGraduate && (!wasGraduate || change.NewStudy) &&
      !CheckStateExamsCompleted({ .Control = edits.State, .Errors = change.Errors }, { step.Study, step.Kind },
                                found.Thesis))
    return false;
  if (!CheckIncomingInternState(step) || !CheckDates(step, found.Parenthood)) return false;
  // A new study has no former state to compare with. For the next state the question about the
  // shifted start is left out, but its date must still follow the history.
  if (!change.NewStudy &&
      ((!change.NextState && !ConfirmStateDateShift(step, found.Parenthood)) || !FollowsStateHistory(step)))
    return false;
  if (!CheckReasons(step) || (!change.NewStudy && !CheckStateAgainstPrintedDecision(step))) return false;
  if (!change.NextState && !CheckGraduatedStateDate({ .Control = edits.Since, .Errors = change.Errors }, step.Now.State,
                                                    step.Kind, step.Study))
    return false;
  // Comes last, so a change refused by an earlier check leaves the internship entries as they
  // were.
  return CheckInternship(step);
}
