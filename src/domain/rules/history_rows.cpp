/*
 * Keeps the history of studies and persons in HIST, and the fields of theses in step with the
 * study. Rows are built as HistoryRow and all inserted by InsertHistoryRow. For a change of state,
 * the caller reads the values before and after the edit; IsStateHistoryNeeded then decides whether
 * the former state is worth a row, and InsertStateHistory writes it. Such a row describes the
 * state that has ended, not the new one.
 */
#include "domain/rules/history_rows.h"

#include "common/sql/row_helpers.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "domain/rules/person_studies.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"

QChar HistoryClassOfType(QChar type) {
  static const std::pair<QString, char> classes[] = { { "AJZ", '2' }, { "IKP", '4' }, { "ER", '5' }, { "DMNSU", '6' } };
  for (const auto& [types, number] : classes) {
    // Type S, a state of study, gets class 6 and type A class 2. An empty type arrives as a null
    // character, matches no group and gets class 1.
    if (types.contains(type)) return number;
  }
  return '1';
}

static QDate FromTheBeginning() { return TextToDate(DefaultHistoryDate); }

int InsertHistoryRow(const HistoryRow& row) {
  // The keys are both the columns and the names of the placeholders, so a new column needs only a
  // new entry here.
  const QVariantMap values = {
    { "HIDENT", row.Id },
    { "HTAB", QString(row.Table) },
    { "HDATUM", row.Since.isNull() ? FromTheBeginning() : row.Since },
    { "HTYP", row.Type },
    { "HPODTYP", row.Subtype },
    { "HSKR", row.Year },
    { "HROC", row.YearOfStudy },
    { "HINFO", row.Info },
    { "HPOZN", row.Note },
    { "HTRIDA", QString(HistoryClassOfType(row.Type.isEmpty() ? QChar() : row.Type[0])) },
    { "HKDO", CurrentLogin },
    { "HDT", row.Changed.isNull() ? GetServerDateTime() : row.Changed },
    { "HSIMS", "0" },
  };
  Query insert;
  insert.SetSql("insert into HIST (" + values.keys().join(", ") + ") values (:" + values.keys().join(", :") + ")");
  insert.Bind(values);
  QStringList errors;
  const int id = ExecInsertReturning(insert, "HID", &errors);
  // The errors are gathered first and then shown or collected, as TellOrCollect does with
  // row.Errors.
  for (const QString& error : errors) {
    TellOrCollect(error, row.Errors);
  }
  return id;
}

void CancelHistorySince(int study, const QDate& since, const QString& kind) {
  // Rows are not deleted but moved to class 7, which HistoryClassOfType never gives. Those already
  // there keep their login and time. The text in kind is appended after "and", so a condition with
  // "or" needs its own brackets.
  Change(
      "update HIST set HTRIDA = '7', HKDO = :LOGIN, HDT = sysdate where HIDENT = :STUDY and HTAB = 'S'"
      " and HDATUM >= :SINCE and (HTRIDA is null or HTRIDA < '7') and " +
          kind,
      { { "LOGIN", CurrentLogin }, { "STUDY", study }, { "SINCE", since } }, "Nepodařilo se opravit průběh studia.");
}

QDate GetHistoryValidFrom(Dataset& row, QChar table, const QString& dateField, const SavedFieldValues& before) {
  const std::optional<QDateTime> since = ParseDateTime(GetSavedFieldValue(dateField, before));
  // If the saved date is empty or unreadable, a study falls back on SDSTUPR and other tables on
  // the default beginning.
  if (since && !since->isNull()) return since->date();
  return table == 'S' ? row["SDSTUPR"].AsDay() : FromTheBeginning();
}

// ---- states of a study

static StudyStateValues ReadState(const std::function<QString(const char*)>& value) {
  // The reader is passed in, so that the states before and after an edit are taken from the same
  // columns and can be compared field by field.
  const auto date = [&](const char* column) { return DateOf(value(column)); };
  return { .State = value("SSTAV"),
           .Year = value("SSKR"),
           .YearOfStudy = value("SROC"),
           .InterruptionReason = value("SPSTAV"),
           .LeavingReason = value("SZSTAV"),
           .Internship = value("SSTAZ"),
           .InternshipCountry = value("SSTAZSTAT"),
           .InternshipContract = value("SSTAZSML"),
           .Since = date("SDSTAV"),
           .Until = date("SDOSTAV"),
           .Result = value("SCVYSL"),
           .Note = value("SPOSTAV") };
}

StudyStateValues ReadStudyState(Dataset& study) {
  return ReadState([&](const char* column) { return study[column].Text(); });
}

StudyStateValues ReadStateBeforeEdit(Dataset& study, const SavedFieldValues& before) {
  StudyStateValues state = ReadState([&](const char* column) { return GetSavedFieldValue(column, before); });
  // Replaces the plain saved date, which may be empty, by one that has a fallback.
  state.Since = GetHistoryValidFrom(study, 'S', "SDSTAV", before);
  return state;
}

bool IsStateHistoryNeeded(const StateChange& change) {
  const StudyStateValues &before = change.Before, &now = change.Now;
  const QString was = before.State.left(1), is = now.State.left(1);
  const auto ended = [](const QString& state) { return state == "A" || state == "Z"; };
  // Nothing is kept of an empty state, of N or X, or of a step between the two ended states: from
  // A to Z gives no row, from V to A can give one.
  if (was.trimmed().isEmpty() || was == "N" || was == "X" || (ended(was) && ended(is))) return false;
  // Comes before Forced: if the new state does not begin later than the old one, even a forced
  // change writes nothing.
  if (now.Since <= before.Since) return false;
  if (change.Forced || was != is || now.Year != before.Year) return true;
  // Within an interruption a new reason counts, and for reason "2" also a change of parenthood.
  // Within V only the details of the stay count, and within other states nothing more.
  if (was == "P")
    return now.InterruptionReason != before.InterruptionReason ||
           (before.InterruptionReason == "2" && change.ParenthoodChanged);
  if (was != "V") return false;
  return now.Internship != before.Internship || now.InternshipCountry != before.InternshipCountry ||
         now.InternshipContract != before.InternshipContract;
}

// A stay abroad that was changed to and fro must not stand in the history twice. One that goes on in another academic
// year is a section of that year.
static bool IsLastStateInHistory(const HistoryRow& row, const QDate& stateDate, bool& failed) {
  Query last;
  // Only the first row is read: the latest one up to that day, and among rows of the same day the
  // one with the highest HID.
  last.SetSql(
      R"(
        select HPODTYP, HINFO, HPOZN, HSKR, HROC
          from PLATNA_HISTORIE
         where HIDENT = :STUDY and HTAB = 'S' and HTYP = 'S' and HDATUM <= :DAY
         order by HDATUM desc, HID desc)");
  last.Params["STUDY"].Value = row.Id;
  last.Params["DAY"].Value = stateDate;
  // Kept apart from the answer, so that the caller can tell a failed query from a history without
  // such an entry.
  failed = !ExecQuery(last, { .ShowError = false });
  return !failed && !last.Empty() && last["HPODTYP"].Text() == "V" && last["HINFO"].Text() == row.Info &&
         last["HPOZN"].Text() == row.Note && last["HSKR"].Text() == row.Year && last["HROC"].Text() == row.YearOfStudy;
}

int InsertStateHistory(const StateHistory& history) {
  if (!IsStateHistoryNeeded(history.Change)) return 0;
  const StudyStateValues& was = history.Change.Before;
  // Info holds the end of the state unless its letter sets something else below. The note begins
  // with a space because a text may be put before it.
  HistoryRow row{ .Id = history.Study,
                  .Type = "S",
                  .Subtype = was.State.left(1),
                  .Since = was.Since,
                  .Year = was.Year,
                  .YearOfStudy = was.YearOfStudy,
                  .Info = DateToText(was.Until),
                  .Note = " " + was.Note,
                  .Changed = history.Changed,
                  .Errors = history.Errors };
  if (row.Subtype == "A") row.Info = was.Result;
  if (row.Subtype == "Z") row.Info = was.LeavingReason;
  // An interruption for reason "2" gets Info "2", and its end goes into the note after "do: ".
  if (row.Subtype == "P") {
    row.Info = was.InterruptionReason;
    row.Note = "do: " + DateToText(was.Until) + row.Note;
  }
  if (row.Subtype == "V") {
    // Stay "1" in country "DE" becomes "1*DE". Info and Note must be complete before the check
    // below, which compares them with the stored row.
    row.Info = was.Internship + "*" + was.InternshipCountry;
    if (!was.InternshipContract.isEmpty()) row.Note = "smlouva: " + was.InternshipContract + row.Note;
    bool failed = false;
    // Searched up to the start of the new state, so a row already written for the stay that ends
    // now is found.
    if (IsLastStateInHistory(row, history.Change.Now.Since, failed)) return 0;
    if (failed) {
      const QString text = "Nepodařil se zápis do historie: stud. stav";
      TellOrCollect(text, history.Errors);
      return 0;
    }
  }
  return InsertHistoryRow(row);
}

int InsertBirthNumberHistory(int person, const QString& formerNumber, QStringList* errors) {
  const PersonStudies studies = CountPersonStudies(person, 'A');
  // Without studies nothing is written and the result is -999; -1 means that they could not be
  // counted.
  if (!studies.Any) return studies.Count < 0 ? -1 : -999;
  return InsertHistoryRow({ .Table = 'O',
                            .Id = person,
                            .Type = "N",
                            .Subtype = "R",
                            .Since = GetServerDateTime().date(),
                            .Year = QString::number(GetFacultyParams().pmAktSkr),
                            .Info = formerNumber,
                            .Errors = errors });
}

// ---- theses

void SyncThesisField(int study, const StudyFields& before, const StudyFields& now, QStringList& errors) {
  // Theses with DUZAVRENO V, W or X stay as they are, and so do those with DDUSPECH filled in,
  // unless DOBHAJOBA is 'N'.
  const auto update = [&](const QString& setClause, const QString& condition, const QVariantMap& values) {
    Query theses;
    theses.SetSql("update DIPL set " + setClause +
                  " where DIDENT = :STUDY and Nvl(DUZAVRENO, '*') not in ('V', 'W', 'X')"
                  " and (DDUSPECH is null or DOBHAJOBA = 'N') and " +
                  condition);
    theses.Params["STUDY"].Value = study;
    theses.Bind(values);
    return ExecQuery(theses, { .Execute = true, .ShowError = false });
  };
  const auto tell = [&](const char* column) {
    errors << QString("SIdent %1: nepodařilo se změnit obor práce studenta dle %2").arg(study).arg(column);
  };

  // Only theses that still carry the former field follow the study; one with a different field is
  // left alone. Nvl lets an empty field match an empty one.
  if (now.Field != before.Field && !update("DOBOR = :NOW", "Nvl(DOBOR, '*') = Nvl(:BEFORE, '*')",
                                           { { "NOW", now.Field }, { "BEFORE", before.Field } }))
    tell("SOBOR");

  // Both at once: when the fields change places, a thesis moved by the first must not be moved back by the second.
  const bool first = now.RegisterField1 != before.RegisterField1, second = now.RegisterField2 != before.RegisterField2;
  // With field 1 going from A to B and field 2 from B to A, a thesis with A gets B and one with B
  // gets A, because the case reads the value from before the update. If both former fields are
  // equal, the first one decides.
  QStringList cases;
  QVariantMap values;
  const auto add = [&](const char* number, const QString& from, const QString& to) {
    cases << QString("when Nvl(DNOBOR, '*') = Nvl(:BEFORE%1, '*') then :NOW%1").arg(number);
    values.insert({ { QString("BEFORE") + number, from }, { QString("NOW") + number, to } });
  };
  if (first) add("1", before.RegisterField1, now.RegisterField1);
  if (second) add("2", before.RegisterField2, now.RegisterField2);
  // The condition lets all open theses through, and the else gives those that match neither field
  // their own value back. One update covers both changes, so its failure is reported for each
  // field that changed.
  if (cases.isEmpty() || update("DNOBOR = case " + cases.join(" ") + " else DNOBOR end", "1 = 1", values)) return;
  if (first) tell("SNOBOR1");
  if (second) tell("SNOBOR2");
}
