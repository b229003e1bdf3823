/*
 * Gives grids of examinations a common set of columns and computes the texts that the database
 * does not hold. SetupExamGridFields prepares the query and the grid before each opening;
 * FillExamCalcFields then fills the calculated fields of one row at a time. Both depend on
 * kColumns: a column marked there as calculated has to be given its value in FillExamCalcFields.
 * Names of subjects come through a store shared by all grids, which is emptied when the connection
 * or its data mark changes.
 */
#include "programs/student/exams/exam_grid_columns.h"

#include "common/sql/sql_conditions.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/subjects/subject_names.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

namespace {
struct ExamColumn {
  const char *Field, *Title;
  int Width;           // pixels without zoom
  int Calculated = 0;  // its size; 0 = a column of the database
  Align Alignment = Align::Left;
};
// The order is that of the columns in the grid. A size in the fourth place must hold the longest
// text that is computed for the column, such as five characters for "1 + 2" in ZZKPOKUSY.
constexpr ExamColumn kColumns[] = {
  { "CSKRSEM", "akr-sem", 62, 6, Align::Center },
  { "ZROC", "roč.", 38, 0, Align::Center },
  { "CPOVINN", "kód", 74, 10 },
  { "ZNSEM", "Č.", 28 },
  { "PREDMET", "předmět", 208, 120 },
  { "ZSIGN", "inf", 28 },
  { "ZDZAPIS", "dat. vzniku", 78, 0, Align::Center },
  { "ZSIGNR", "zn", 28, 0, Align::Center },
  { "ZBODY", "body", 42 },
  { "CTYP", "typ", 112, 15 },
  { "ZVYSL", "výsl", 36, 0, Align::Center },
  { "ZVYSLB", "výsl.B", 46 },
  { "ZZAPPOKUSY", "TZ", 28, 3, Align::Center },
  { "ZZKPOKUSY", "TZk", 40, 5 },
  { "CDATUM", "datum", 76, 10, Align::Center },
  { "CSKR2", "akr.2", 44, 4 },
  { "ZROC2", "roč.2", 46, 0, Align::Center },
  { "POZNAMKY", "pozn.", 46, 5, Align::Center },
  { "PORADI_ZAPISU", "#", 24, 0, Align::Right },
  { "ZCISPR", "č.před.", 62 },
};
}  // namespace

void SetupExamGridFields(Query& exams, TDBGrid& grid) {
  // The first column stands for all of them: if the grid has it, the columns are not added again.
  // The calculated fields belong to the query and are declared at every call.
  if (!grid.FindColumn(kColumns[0].Field)) {
    for (const ExamColumn& column : kColumns)
      grid.AddColumn(column.Field, column.Title, column.Width, column.Alignment);
  }
  for (const ExamColumn& column : kColumns) {
    if (column.Calculated) exams.AddCalculated(column.Field, DataType::Text, column.Calculated);
  }
  // No column shows it, but the history of terms reads the faculty of the subject from it.
  exams.AddCalculated("PFAKULTA", DataType::Text, 5);
  grid.FindColumn("ZCISPR")->SetVisible(!IsFacultyView);
  grid.FindColumn("ZVYSLB")->SetVisible(Settings().PointsGradingInstallations.Contains(InstallationCode));
  // Not every query selects this column, so it is shown only where the statement contains it.
  grid.FindColumn("PORADI_ZAPISU")->SetVisible(SqlContains(exams, "PORADI_ZAPISU"));
}

// The grid asks while it paints: what was asked once is kept until somebody changes the data.
static const SubjectName& NameOfSubject(const QString& subject, const QString& language, int year) {
  static QHash<QString, SubjectName> kept;
  static std::pair<const Connection*, qint64> keptAt;
  Connection& database = MainSession().Database();
  const std::pair<const Connection*, qint64> now(&database, database.DataMark());
  // Any change of the mark, or another database, empties the whole store; single entries are not
  // followed.
  if (std::exchange(keptAt, now) != now) kept.clear();
  const QString key = subject + '|' + language + '|' + QString::number(year);
  if (const auto found = kept.constFind(key); found != kept.constEnd()) return *found;
  // The reference holds only until the next call, which may clear the store or move its entries.
  // The caller has to read the name and the faculty before asking again.
  return kept[key] = GetSubjectNameAndFaculty(subject, language, year);
}

// The number of credit attempts, or a dash for the listed kinds. A forfeited attempt is marked by
// spaces around the text, so 2 becomes " 2 ", which just fits the size 3 of the column.
static QString CreditAttempts(Dataset& exam, QChar kind) {
  const QString attempts = IsOneOf(kind, "-123BDFIJKLPRS") ? "-" : QString::number(exam["ZZAPVT"].AsInt());
  for (const char* result : { "ZZVYSL1", "ZZVYSL2", "ZZVYSL3", "ZZVYSL4" }) {
    if (exam[result].Text() == "-") return " " + attempts + " ";  // one of them was forfeited
  }
  return attempts;
}

// Attempts taken, and after a plus those that count beyond them: ZPOKUS 1 with ZVT 3 gives "1 +
// 2", while 3 with 3 gives "3".
static QString ExamAttemptsText(Dataset& exam, QChar kind) {
  if (IsOneOf(kind, "-QZ")) return "-";
  const int taken = exam["ZPOKUS"].AsInt(), inForce = exam["ZVT"].AsInt();
  return exam["ZPOKUS"].Text() + (taken == inForce ? "" : " + " + QString::number(inForce - taken));
}

// One filled note among the five of the credit and the five of the examination is enough.
static bool HasNotes(Dataset& exam) {
  for (const char* kind : { "ZZPOZN", "ZKPOZN" }) {
    for (int attempt = 1; attempt <= 5; ++attempt) {
      if (!exam[kind + QString::number(attempt)].IsNull()) return true;
    }
  }
  return false;
}

void FillExamCalcFields(Dataset& exam, const QString& language) {
  const auto text = [&](const char* column) { return exam[column].Text(); };
  const QString year = text("ZSKR");
  exam["CSKRSEM"].Set(year + "-" + text("ZSEM"));
  exam["CPOVINN"].Set(text("ZPOVINN"));
  exam["CDATUM"].Set(DateToText(exam["ZDATUM"].AsDay()));

  bool isYear = false;
  const int inYear = year.toInt(&isYear);
  // A year that is not a number is replaced by 9999, so the name is still looked up.
  const SubjectName& subject = NameOfSubject(text("ZPOVINN"), language, isYear ? inYear : 9999);
  exam["PREDMET"].Set(subject.Name);
  exam["PFAKULTA"].Set(subject.Faculty);

  // An empty or zero ZNSEM counts as the first part, whose letter is the first one in ZTYP.
  const int part = std::max(1, exam["ZNSEM"].AsInt());
  const QChar kind = GetCharAt(text("ZTYP"), part);
  exam["CTYP"].Set(GetCharCodeName(text("ZTYP"), "ZTYP", part, language == "ENG"));
  // The second year is shown only where it differs from the first, so the column stays empty in
  // the usual row.
  if (text("ZSKR2") != year) exam["CSKR2"].Set(text("ZSKR2"));
  exam["ZZAPPOKUSY"].Set(CreditAttempts(exam, kind));
  exam["ZZKPOKUSY"].Set(ExamAttemptsText(exam, kind));
  if (HasNotes(exam)) exam["POZNAMKY"].Set("Ano");
}
