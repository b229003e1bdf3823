/*
 * Writes an edited study to the database as one unit and works out what else the edit entails.
 * PostStudyRecord is the way in: it keeps the typed values, lets Post do the write in a
 * transaction, and then shows the messages or hands them to the caller. EnrolWhoBegins,
 * ClearDaysOfReturn and MovesStateExamConditions compare the row with the values saved when the
 * edit began, so those must still exist when they run. The last two functions work on the student
 * window: one shows or hides controls, the other fills columns from the chosen field of study.
 */
#include "programs/student/record/study_post.h"

#include "common/forms/form_entries.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/rules/study_codes.h"
#include "domain/rules/study_field_rules.h"
#include "platform/one_of.h"
#include "programs/student/record/history_editor.h"
#include "programs/student/record/regular_scholarships.h"
#include "programs/student/record/study_field_editors.h"
#include "programs/student/record/study_row_events.h"
#include "programs/student/tabs/study_ceremony.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_header_indicators.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/saved_field_values.h"
#include "shell/session_state.h"

// ---- the row

static int Post(Dataset& study, bool stamp, QStringList& notes) {
  DbTransaction together;
  try {
    if (stamp) {
      study["SKDO"].Set(CurrentLogin);
      study["SDT"].Set(GetServerDateTime());
    }
    TrimDataSetFields(study);
    FollowAttendance(study);
    // Worked out while the row is still unwritten; GiveBack acts on the result only after the
    // write has succeeded.
    const DueMonths due = MonthsDueAgain(study);
    const int id =
        PostAndGetId(study, { .Table = "STUDIUM",
                              .IdField = "SIDENT",
                              .Condition = { "SOIDENT = :PERSON", { { "PERSON", study["SOIDENT"].Value() } } },
                              .Errors = &notes });
    // Leaves without Commit, as the catch below does, so nothing is kept. The reasons are in notes
    // by then.
    if (id < 0) return id;
    if (const QString returned = GiveBack(due); !returned.isEmpty()) notes << returned;
    together.Commit();
    return id;
  } catch (const Error& error) {
    notes << error.Text;
    return -1;
  }
}

int PostStudyRecord(Dataset& study, bool stamp, QStringList* errors) {
  // Asked before Post opens its own transaction. Inside a caller's transaction the history is not
  // shown, because that work is not committed yet.
  const bool part = MainSession().InTransaction();
  Dataset::KeptEdit typed(study);
  // Reset first, so that after the post it can only point to a history row which this post has
  // written.
  LastHistoryRow = 0;
  QStringList notes;
  const int id = Post(study, stamp, notes);
  if (id < 0) {
    typed.PutBack();
    notes << "Nepodařil se zápis do databáze";
  } else if (!part) {
    ShowStudyHistoryAt(LastHistoryRow);
  }
  if (errors) {
    *errors += notes;
  } else if (!notes.isEmpty()) {
    ShowMsg(notes.join("\r\n"));
  }
  return id;
}

// ---- what follows from what was changed

void EnrolWhoBegins(Dataset& study, bool isNew) {
  const auto begins = [&](const char* state) {
    return IsStudying(study[state].Text()) && (isNew || GetSavedFieldValue(state) == "X");
  };
  // SSTAV goes before SNSTAV: when both begin, only SDZAPIS is filled. A day that is already there
  // stays.
  const char* enrolled = begins("SSTAV") ? "SDZAPIS" : begins("SNSTAV") ? "SDNZAPIS" : nullptr;
  if (enrolled && study[enrolled].IsNull()) study[enrolled].Set(study["SDSTUPR"].Value());
}

void ClearDaysOfReturn(Dataset& study) {
  const QString state = study["SSTAV"].Text();
  const auto until = ParseDateTime(GetSavedFieldValue("SDOSTAV")).value_or(QDateTime());
  // Prolonged means still interrupted, but with a later end. If the end moves from 31 January to
  // 31 August, a column left alone in this edit is cleared below and one typed in it stays. If the
  // interruption is over, both are cleared, typed or not. A state with Z, or an interruption
  // without a later end, leaves both as they are.
  const bool prolonged = state.startsWith('P') && study["SDOSTAV"].AsDate() > until;
  if (!GetSavedFieldValue("SSTAV").startsWith('P') || state.startsWith('Z') || (state.startsWith('P') && !prolonged))
    return;
  for (const char* column : { "SDNTPRER", "SDZADOSTPOPRER" }) {
    if (!prolonged || !study[column].Changed()) study[column].Clear();
  }
}

bool RecomputesStateExamConditions(const QString& faculty) {
  return Settings().StateExamConditionInstallations.Contains(InstallationCode) &&
         GetFacultyParams(faculty).pmBrisaKontrSZ;
}

bool MovesStateExamConditions(Dataset& study) {
  if (!RecomputesStateExamConditions(study["SFAK"].Text())) return false;
  const auto changed = [&](std::initializer_list<const char*> columns) {
    return std::ranges::any_of(columns,
                               [&](const char* column) { return GetSavedFieldValue(column) != study[column].Text(); });
  };
  // Only the first letter counts here: a step from one P state to another is no move by itself,
  // but a new SDSTAV or SDOSTAV within it is.
  const QString before = GetSavedFieldValue("SSTAV").left(1), now = study["SSTAV"].Text().left(1);
  const bool moves = (before != now && (IsOneOf(before, "OPRV") || IsOneOf(now, "OPRV"))) ||
                     (IsOneOf(now, "OPRV") && changed({ "SDSTAV", "SDOSTAV" })) ||
                     changed({ "SISP", "SDISP", "SDOISP", "SPLAN" });
  if (!moves) return false;
  // The argument is the table together with the start of its condition; the text is completed by "
  // = :STUDY". It goes into the SQL as it stands, so pass literals only.
  const auto has = [&](const QString& table) {
    return Value("select count(*) from " + table + " = :STUDY", { { "STUDY", study["SIDENT"].Value() } }).toInt() > 0;
  };
  const bool firstPlan = GetSavedFieldValue("SPLAN").isEmpty() && !study["SPLAN"].IsNull();  // without one he got none
  return has("SZZKOUS where SID") || (firstPlan && has("ZKOUS where ZIDENT"));
}

// ---- personal numbers

// Who study or have applied. Older numbers hold the present one behind four other characters.
static int CountHolders(const QString& number) {
  // An older number such as "ABCD5678" is compared as "15678". The test for a null SSTAV is needed
  // because "not in" alone would drop those rows.
  return CountRows("OSOBA",
                   { "case when REGEXP_LIKE(OOSCISLO, '^[A-Z]') then '1' || SUBSTR(OOSCISLO, 5, "
                     "4) else OOSCISLO end = :NUMBER"
                     " and OIDENT in (select SOIDENT from STUDIUM where SSTAV not in ('A', 'Z') or SSTAV is null"
                     " union select UOIDENT from PRIHLASKA)",
                     { { "NUMBER", number } } })
      .value_or(0);
}

bool ResolvePersonalNumberClash(const QString& faculty, int study, QStringList* errors) {
  if (!SameCode(Settings().OrgFac15, faculty)) return true;
  const auto tell = [&](const QString& text) {
    TellOrCollect(text, errors);
    return false;
  };
  Query number;
  number.SetSql(
      R"(
        select s1.SOSCISLO, s1.SOIDENT,
               (select count(*) from STUDIUM s2
                 where s2.SOIDENT = s1.SOIDENT and s2.SFAK = :FACULTY
                   and nvl(s2.SSTAV, '*') not in ('Z', 'A')) POCET
          from STUD s1
         where s1.SIDENT = :STUDY)");
  // POCET counts this person's studies at the faculty that have not ended, the new one included.
  number.Params["FACULTY"].Value = faculty;
  number.Params["STUDY"].Value = study;
  if (!ExecQuery(number, { .ShowError = false })) return tell("Nepodařilo se ověřit osobní číslo");
  QString value = number["SOSCISLO"].Text();
  // The same conversion as in CountHolders: mid counts from 0 and SUBSTR from 1, so both take the
  // fifth to eighth characters. Change them together.
  if (!value.isEmpty() && value[0] >= 'A' && value[0] <= 'Z') value = "1" + value.mid(4, 4);
  // The number is taken away only if this is his sole running study at the faculty. The holders
  // include the student himself, so a clash starts at two.
  if (value.isEmpty() || number["POCET"].AsInt() != 1 || CountHolders(value) <= 1) return true;
  Query release;
  release.SetSql("update " + PersonTablePrefix + "OSOBA set OOSCISLO = null where OIDENT = :PERSON");
  release.Params["PERSON"].Value = number["SOIDENT"].Value();
  return ExecQuery(release, { .Execute = true, .ShowError = false }) || tell("Nepodařila se oprava osobního čísla");
}

// ---- dates of changes beside the changed fields

void ShowChangeDateEdits(bool editing, bool newStudy) {
  TFStudent& f = *FStudent;
  // Empty while the query is closed, so the controls can be set before a study is loaded.
  const auto text = [&](const char* column) { return f.QStud1.Active() ? f.QStud1[column].Text() : QString(); };
  const struct {
    TDBEdit& Date;
    TLabel& Label;
    const char *DateColumn, *Column;
    bool WhileEditing = true;  // may stand beside its field then
  } dates[] = {
    { f.EditSDObor, f.LSDObor, "SDOBOR", "SOBOR" },
    { f.EditSDDruhFST, f.LSDDruhFST, "SDDRUHFST", "SFST" },
    { f.EditSDVyObec, f.LSDVyObec, "SDVYOBEC", "SVYOBEC", f.EditSVYOBEC.Visible() },
    { f.EditSDVyJazyk, f.LSDVyJazyk, "SDVYJAZYK", "SVYJAZYK", f.EditSDVyJazyk.Visible() },
    { f.EditSDFinance, f.LSDFinance, "SDFINANCE", "SFINANCE", f.EditSFINANCE.Visible() },
    { f.editSDFinanceDok, f.LSDFinanceDok, "SDFINANCEDOK", "SFINANCEDOK", f.editSFinanceDok.Visible() },
  };
  const auto show = [](TControl& control, TLabel& label, bool shown) {
    control.SetVisible(shown);
    label.SetVisible(shown);
  };
  for (const auto& date : dates)
    show(date.Date, date.Label,
         ShowFieldChangeDate({ .Editing = editing,
                               .FieldVisible = date.WhileEditing,
                               .Suppressed = newStudy,
                               .Empty = text(date.DateColumn).isEmpty(),
                               .Readable = f.MayRead(date.Column) }));

  // At the listed faculties the number is hidden while it is empty; one that is filled is shown
  // everywhere.
  const bool numberShown =
      !Settings().EmptyStudentNumberHiddenFaculties.Contains(text("SFAK")) || !text("SSTCISLO").isEmpty();
  // During an edit the control can only be hidden here, not brought back, because its present
  // visibility is part of the condition.
  show(f.EditSStCislo, f.LSStCislo, editing ? f.EditSStCislo.Visible() && numberShown : f.MayRead("SSTCISLO"));
  show(f.EditSCJ, f.LSCJ, !editing || !newStudy);
  const bool rigorous = text("SDRUH").startsWith('R');
  show(f.cbSKonecRigo, f.LSKonecRigo, rigorous && !newStudy);
  f.chbSNeVedouciRigo.SetVisible(rigorous);
}

// ---- what follows from the field

void ApplyFieldOfStudyDefaults(const QString& fieldId, bool newStudy) {
  TFStudent& f = *FStudent;
  f.QStud1["SFID"].Set(fieldId);
  const std::pair<const char*, const char*> columns[] = {
    { "SFAK", "FAKULTA" }, { "SDRUH", "DRUH" }, { "SFST", "FST" }, { "SOBOR", "OBOR" }
  };
  // An empty field id empties all four columns, so nothing of the former field remains.
  for (const auto& [column, ofField] : columns)
    f.QStud1[column].Set(fieldId.isEmpty() ? QString() : GetCodeListColumn("FDOP", fieldId, ofField));
  ZmenJazykVyuky();
  // Setting a column from code does not make the user leave its control, so the exit handlers are
  // run by hand. They come after the loop in order to find all the new values.
  for (TDBEdit* edit : { &f.EditSDRUH, &f.EditSFST, &f.editSObor }) Fire(edit->OnExit, edit);
  FillFromFieldParams(newStudy);
}
