/*
 * Moves a study from one state or academic year to another by writing the columns of its row;
 * posting is left to the caller. The present and the next state have parallel groups of columns,
 * filled by one common routine, and taking the next state copies its group out, empties it and
 * then sets the present one. Several routines read SDSTAV, SROC or SSKR as already holding the new
 * values, so the state and the year have to be set before the scholarships are ended or the
 * academic year is begun.
 */
#include "domain/rules/study_state.h"

#include "domain/codelists/code_list_metadata.h"
#include "domain/rules/dated_values.h"
#include "domain/rules/study_codes.h"
#include "platform/data/dataset.h"
#include "platform/house.h"
#include "shell/faculty_parameters.h"

namespace {
// Both groups list their columns in the same order, so Set can write either without knowing which
// it has.
struct StateColumns {
  const char *State, *Since, *Until, *Interruption, *Leaving, *Note;
};
constexpr StateColumns kPresent{ "SSTAV", "SDSTAV", "SDOSTAV", "SPSTAV", "SZSTAV", "SPOSTAV" };
constexpr StateColumns kNext{ "SNSTAV", "SDNSTAV", "SDONSTAV", "SNPSTAV", "SNZSTAV", "SPONSTAV" };
}  // namespace

static void Clear(Dataset& study, std::initializer_list<const char*> columns) {
  for (const char* column : columns) study[column].Clear();
}

static void Set(Dataset& study, const StateColumns& columns, const GivenState& state) {
  study[columns.State].Set(state.State);
  study[columns.Since].Set(state.Since);
  study[columns.Until].Set(state.Until);
  // One reason serves two columns: it goes to the interruption for P and to the leaving for Z, and
  // the other column is emptied, so no former reason survives.
  study[columns.Interruption].Set(state.State == "P" ? state.Reason : QString());
  study[columns.Leaving].Set(state.State == "Z" ? state.Reason : QString());
  study[columns.Note].Set(state.Note);
}

void SetPresentState(Dataset& study, const GivenState& state) {
  // The old letter and the old end are read before Set overwrites them. A return is a change from
  // P to a letter other than P and Z.
  const bool returns = study["SSTAV"].AsLetter() == 'P' && !IsOneOf(state.State, "PZ"),
             incoming = study["SFINANCE"].Text() == "11";
  const QDate stay = study["SDOSTAV"].AsDay();
  Set(study, kPresent, state);
  // A trainee from abroad leaves on the same day whatever his state.
  if (incoming && !IsEnded(state.State) && state.Until.isNull() && stay > state.Since) study["SDOSTAV"].Set(stay);
  if (IsEnded(state.State)) ClearNextStateFields(study);
  if (state.State != "A") study["SCVYSL"].Clear();
  // The last day for the return, and the request for it.
  if (returns) Clear(study, { "SDNTPRER", "SDZADOSTPOPRER" });
  // Read after an end has emptied the next state, so that a planned V no longer keeps the stay of
  // somebody who has left.
  const bool abroad = state.State == "V" || study["SNSTAV"].AsLetter() == 'V';
  if (!abroad && !incoming) Clear(study, { "SSTAZ", "SSTAZSTAT", "SSTAZSML", "SPOSTAZ" });
}

void SetNextState(Dataset& study, const GivenState& state) { Set(study, kNext, state); }

void ClearNextStateFields(Dataset& study) {
  SetNextState(study, {});
  Clear(study, { "SNROC", "SNKRUH" });
}

int FittingNextYear(Dataset& study, const PreparedYear& before) {
  const QString state = study["SNSTAV"].Text();
  const int present = study["SROC"].Text().toInt(), entered = study["SNROC"].Text().toInt();
  if (present == 0 || entered == 0) return entered;
  const auto upToHighest = [&](int year) {
    // The present year is the lower bound of the limit: a MAXROC that is smaller, empty or not a
    // number must not push the student below the year he is in.
    return std::min(year, std::max(present, GetFdoparamColumnById("MAXROC", study["SFID"].Text()).toInt()));
  };
  if (state == before.NextState) {
    // The next state is the same but the present year was corrected, so the next year moves along:
    // from 2 to 3 with 3 entered gives 4, if MAXROC allows it. A next year typed in this edit is
    // left alone.
    const int moved = before.YearOfStudy == 0 || study["SNROC"].Changed() ? 0 : present - before.YearOfStudy;
    return moved == 0 ? entered : upToHighest(entered + moved);
  }
  // Who repeats cannot go higher than his present year, though a lower entered year stays.
  if (state == "O") return std::min(entered, present);
  // Repeating is called off: present 2 and entered 2 become 3. An entered year that differs from
  // the present one was not a repetition and is kept.
  const bool goesOn = before.NextState == "O" && IsOneOf(state, "SDN") && entered == present;
  return goesOn ? upToHighest(present + 1) : entered;
}

void TakeNextState(Dataset& study) {
  // Copied out first, because the next-state columns are emptied before the present state is set.
  GivenState state{ .State = study["SNSTAV"].Text(),
                    .Since = study["SDNSTAV"].AsDay(),
                    .Until = study["SDONSTAV"].AsDay(),
                    .Reason = study[study["SNSTAV"].Text() == "Z" ? "SNZSTAV" : "SNPSTAV"].Text(),
                    .Note = study["SPONSTAV"].Text() };
  if (state.State == "N") {  // for a day, unless the dean has given him a time
    const QDate today = Clock().date(), tomorrow = today.addDays(1);
    // A missing end also counts, since a null date compares lower than tomorrow. The state then
    // runs from today until tomorrow, which IsUndetermined recognises, and loses its reason; with
    // a later end only the letter changes.
    const bool undetermined = state.Until <= tomorrow;
    state.State = "D";
    if (undetermined) state = { .State = "D", .Since = today, .Until = tomorrow, .Note = state.Note };
  }
  const int yearOfStudy = study["SNROC"].Text().toInt();
  // Without a planned year the present one stays, and the result is never below 1.
  study["SROC"].Set(std::max(1, yearOfStudy > 0 ? yearOfStudy : study["SROC"].Text().toInt()));
  study["SKRUH"].Set(study["SNKRUH"].Value());
  ClearNextStateFields(study);
  SetPresentState(study, state);
}

bool IsUndetermined(Dataset& study) {
  const QDate until = study["SDOSTAV"].AsDay();
  return study["SSTAV"].Text() == "D" && until.isValid() && until <= study["SDSTAV"].AsDay().addDays(1);
}

bool IsJudgedByFormerYear(Dataset& study) {
  // With neither fulfilment filled the later day is null and so lies before December. For SSKR
  // 2023 the limit is 1 December 2023.
  return IsUndetermined(study) &&
         std::max(study["SDSPLNIL1"].AsDay(), study["SDSPLNIL2"].AsDay()) < QDate(study["SSKR"].AsInt(), 12, 1);
}

void ContinueState(Dataset& study, const QDate& since) {
  const QDate until = study["SDOSTAV"].AsDay();
  const bool over = !until.isNull() && until <= since;
  // An end on the day of the new section itself already counts as over.
  if (study["SDSTAV"].AsDay() >= since || (over && IsOneOf(study["SSTAV"].Text(), "PV"))) return;
  study["SDSTAV"].Set(since);
  if (over) study["SDOSTAV"].Clear();
}

void EndSocialScholarship(Dataset& study) {
  const QDate end = study["SDSTAV"].AsDay(), paidUntil = study["SDOSOCSTIP"].AsDay();
  // Nothing changes without a beginning of the scholarship or if it stops by the day of the end; a
  // later or open end is cut to that day.
  if (study["SDSOCSTIP"].IsNull() || (!paidUntil.isNull() && paidUntil <= end)) return;
  study["SDOSOCSTIP"].Set(end);
  study["SDZMSOCSTIP"].Set(end);
}

void EndWithStudy(Dataset& study) {
  EndSocialScholarship(study);
  const QDate end = study["SDSTAV"].AsDay();
  // A doctoral scholarship in a state other than "1" is left as it is.
  if (study["SSTAVPHDSTIP"].Text() == "1") SetDatedValue(study, *FindDatedValue("SSTAVPHDSTIP"), "2", end);
  if (GetFacultyParams(study["SFAK"].Text()).pmZkZamekTrvale) study["SZAMSKRSEM"].Set(kExamsLockedForGood);
}

bool BeginsAcademicYear(const StudyStateValues& before, const StudyStateValues& now) {
  // A study without a former state, or one in N or X, has no year to pass from.
  return !before.State.isEmpty() && !IsOneOf(before.State, "NX") && !IsEnded(now.State) && now.Year > before.Year;
}

void BeginAcademicYear(Dataset& study) {
  const auto give = [&](const char* column, const QVariant& value) {
    if (!study[column].Changed()) study[column].Set(value);
  };
  // Must run before the loop, which empties SDNZAPIS. If that day was typed in this edit, it
  // belongs to the next enrolment, and the present one becomes empty instead.
  give("SDZAPIS", study["SDNZAPIS"].Changed() ? QVariant() : study["SDNZAPIS"].Value());
  for (const char* column : { "SSPLNIL1", "SSPLNIL2", "SDSPLNIL1", "SDSPLNIL2", "SDZAPIS2", "SDNZAPIS", "STERMOK",
                              "STERMOKINFO", "SNTERMOK", "SNTERMOKINFO" })
    give(column, {});
  give("SZAPLATIL", "N");
  // What was planned for this year is over, unless the running edit plans the next one.
  if (!study["SNSTAV"].Changed() && !study["SDNSTAV"].Changed()) {
    // The planned group fits only if the study went into the planned year of study, so SROC must
    // hold the new year by now.
    const bool asPlanned = study["SNROC"].Text() == study["SROC"].Text();
    if (asPlanned && !study["SNKRUH"].IsNull()) give("SKRUH", study["SNKRUH"].Value());
    ClearNextStateFields(study);
  }
  if (study["SDRUH"].Text() == "D") {
    give("SSTAVPHDSTIP", "0");
    // Only a day that was filled moves to the start of the present state; an empty one stays
    // empty.
    if (!study["SDSTAVPHDSTIP"].IsNull()) give("SDSTAVPHDSTIP", study["SDSTAV"].Value());
  }
  const QString before = QString::number(study["SSKR"].AsInt() - 1);
  const bool locks = GetFacultyParams(study["SFAK"].Text()).pmZamekZkPostup;
  // With SSKR 2024 already set, before is "2023" and the lock "20232". Students admitted in 2024
  // are not locked, as they had no year before.
  if (locks && study["SROKP"].Text() <= before) give("SZAMSKRSEM", before + "2");
}
