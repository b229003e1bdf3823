// Results that come as dBASE tables, and the scores of national tests, which belong to the person.
#include <QRegularExpression>
#include <QScopedValueRollback>

#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/applicants/applicant_records.h"
#include "domain/applicants/exam_summary.h"
#include "domain/applicants/exam_terms.h"
#include "domain/applicants/stored_result.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/rules/admission_parameters.h"
#include "domain/rules/admission_result_codes.h"
#include "domain/rules/application_result.h"
#include "programs/applicant/record/application_before_post.h"
#include "programs/applicant/tests/point_import_rules.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/role_reach.h"

static const QString kMissingTests = "Počet nenalezených čísel testu: ";
static const QString kLocked = ": přihláška je uzamčena pro úpravy";

// ---- tables by the number of the test

namespace {
struct ExamTable {
  int FirstField = 1, FirstExam = 1, Exams = 1;  // where the points stand, and the exam that the first of them is of
  int KeyWidth = 15;
  // The pattern for each line's record: the reader copies it and fills in Key and Who.
  PointRecord Texts = {};
};
}  // namespace

// The one reader behind the three kinds of tables below, which differ in their layout and
// messages. The layout is captured by value because the callers pass a temporary.
static PointReader ExamTableReader(PointImport& run, const ExamTable& table) {
  run.Window.NotFoundCaption = kMissingTests;
  return [&run, table](const DataLine& line) {
    // The written table has FirstField 4 and 4 exams, so it needs at least 8 fields, of which 4 to
    // 7 are read.
    if (line.Count() < table.FirstField + table.Exams) throw Error("Tabulka má chybnou strukturu");
    const QString quoted = Quoted(line.At(0));
    PointRecord record = table.Texts;
    record.Key = ImportProtocol::Key(quoted, table.KeyWidth);
    record.Who = { HasApplicationNumber("N.USTCISLO"), { { "KEY", line.At(0) } } };
    // Texts with %2 get the quoted number of the test; the others stay as they are.
    for (QString* text : { &record.NotFound, &record.Different }) text->replace("%2", quoted);
    NewPoints values;
    // The written table puts fields 4 to 7 into UZK1 to UZK4; an oral one for exam 3 puts field 1
    // into UZK3. An empty field adds no entry, so it does not wipe stored points.
    for (int exam = 0; exam < table.Exams; ++exam) {
      const QString points = PointsText(line.At(table.FirstField + exam));
      if (!points.isEmpty()) values.push_back({ "UZK" + QString::number(table.FirstExam + exam), points });
    }
    run.Take(record, [&](Dataset&) { return values; });
  };
}

PointReader WrittenTableReader(PointImport& run) {
  return ExamTableReader(run, { .FirstField = 4,
                                .Exams = 4,
                                .KeyWidth = 10,
                                .Texts = { .NotFound = ": nenalezen uchazeč s tímto id. číslem (%2)",
                                           .Locked = kLocked,
                                           .Different = ": uchazeč s tímto id. číslem má jiné body (%2)",
                                           .Failed = ": nepodařilo se zapsat body za testy" } });
}

PointReader OralTableReader(PointImport& run, int exam) {
  return ExamTableReader(run, { .FirstExam = exam,
                                .Texts = { .NotFound = ": nenalezen uchazeč s tímto id. číslem",
                                           .Locked = kLocked,
                                           .Different = ": uchazeč s tímto číslem má jiné body",
                                           .Failed = ": nepodařilo se zapsat body za test" } });
}

// This one is taken for closed applications, too.
PointReader ThreeExamTableReader(PointImport& run) {
  // It sets TakesClosed and so brings no Locked text.
  return ExamTableReader(run, { .Exams = 3,
                                .Texts = { .NotFound = ": nenalezen uchazeč s tímto id. číslem",
                                           .Different = ": uchazeč s tímto číslem má jiné body",
                                           .Failed = ": nepodařilo se zapsat body za test",
                                           .TakesClosed = true,
                                           .EachDifference = true } });
}

// ---- the whole result by the reference number of the application

// What is stored already stays untouched.
static void AddReferenceColumn(Dataset& application, const QString& text, const QString& column) {
  // Set is called only for a real difference. FillFromTable and TakeResult depend on that: a
  // record that agrees with the table does not get into editing, and so is neither stamped nor
  // posted.
  Field& field = application[column];
  if (field.Type == DataType::Date) {
    const std::optional<QDateTime> time = ParseDateTime(text);
    if (!time) throw Error("Chybné datum: " + text);
    // Both sides are compared in the form that PointsText gives, but a text column then gets the
    // table's text as it came.
    if (field.AsDate() != *time) field.Set(*time);
  } else if (PointsText(field.Text()) != PointsText(text)) {
    field.Set(PointsValue(field.Type == DataType::Text ? text : PointsText(text)));
  }
}

static QString ResultOfFlag(const QString& flag) {
  static const std::pair<const char*, const char*> results[] = { { "PRBP", "71" }, { "PRL", "30" }, { "PRML", "30" },
                                                                 { "PR", "10" },   { "NEP", "30" }, { "VYR", "90" },
                                                                 { "VY", "21" } };
  // The order matters, since the first match wins. The longer flags that begin with PR must match
  // whole; the rest match by their beginning. So "PRL" gives 30, while "PRX" falls through to "PR"
  // and gives 10. "VYR1" gives 90 because "VYR" stands before "VY", and "VYX" gives 21. An unknown
  // flag gives an empty text, which leaves the stored result alone.
  for (const auto& [begun, result] : results) {
    const bool whole = QString(begun).size() > 2 && QString(begun).startsWith("PR");
    if (whole ? flag == begun : flag.startsWith(begun)) return result;
  }
  return {};
}

static void FillFromTable(Dataset& application, const DataLine& record) {
  // ResultOfFlag and the comparisons below know capitals only.
  const QString flag = record.Named("FLAG").toUpper();
  const auto add = [&](const QString& column, const QString& text) { AddReferenceColumn(application, text, column); };
  add("UPORADI", record.Named("PORADI"));
  // A table without the day of a decision does not take away that of one that has left.
  if (const QString day = record.Named("ROZHDAT"); !day.isEmpty() || WhyResultStands(application).isEmpty())
    add("UDROZH", day);
  // The table may bring the order alone, or the results of latecomers.
  const auto addGiven = [&](const QString& column, const QString& text) {
    if (!text.isEmpty()) add(column, text);
  };
  // With this flag the examination days and points of the table are passed over; order, day of
  // decision and result are still taken.
  if (flag != "PRBP") {
    for (int term = 1; term <= 4; ++term) {
      const QString day = record.Named(QString("ZKDAT%1").arg(term)), hour = record.Named(QString("ZKCAS%1").arg(term));
      // A day without an hour is taken alone. An hour without a day is dropped, as the text is
      // then empty and addGiven ignores it.
      addGiven(GetTermColumns(term).Date, day.isEmpty() || hour.isEmpty() ? day : day + " " + hour + ":00");
    }
    addGiven("UZK", record.Named("BODY"));
    for (int exam = 1; exam <= kExamParts; ++exam)
      addGiven(QString("UZK%1").arg(exam), record.Named(QString("TEST%1").arg(exam)));
    if (flag == "PRL" || flag == "PRML") {
      add("UDOPLNOVACI", "A");
      add("UVPRDOPLNOVACI", "A");
    }
  }
  if (const QString result = ResultOfFlag(flag); !result.isEmpty()) add("UVPR", result);
  // Nothing differed, so neither the mark of admission nor the stamp may touch the record.
  if (!application.Editing()) return;
  // Derived from the application as it has just been filled, so it has to follow the result above.
  add("UPRIJAT", IsAdmitted(application) && !StaysRefused(application) ? "A" : "N");
  StampApplication(application);
}

// Somebody may have put them right since the table was made.
static QString ReplacedResults(Dataset& application) {
  // Lists only values that were there before and were overwritten; filling an empty column is not
  // worth a message. Old points 15 in exam 2 and an old result 30 read "Zk2 15, výsledek 30". An
  // old result 90 is replaced without mention.
  QStringList replaced;
  for (int exam = 1; exam <= kExamParts; ++exam) {
    const Field& points = application[QString("UZK%1").arg(exam)];
    if (points.Changed() && !points.OldText().isEmpty())
      replaced << QString("Zk%1 %2").arg(QString::number(exam), PointsText(points.OldText()));
  }
  const Field& result = application["UVPR"];
  if (result.Changed() && !result.OldText().isEmpty() && result.OldText() != "90")
    replaced << "výsledek " + result.OldText();
  return replaced.join(", ");
}

// The next computation would turn the result of the table round, as it goes by the points and the field's limits.
static QString WhyNotLasting(Dataset& application) {
  // The next line loads the parameters of the application from the table into the global
  // AdmissionParams; the rollback puts the former ones back on every return.
  const QScopedValueRollback params(AdmissionParams);  // of the application in the window
  LoadParamsOfApplication(application);
  const QString result = application["UVPR"].Text();
  // There is nothing to warn of when the table left the result as it was, when the field admits by
  // order, or when the result is one given by hand.
  if (!application["UVPR"].Changed() || AdmissionParams.ByOrder || IsGivenByHand(result)) return {};
  const QString computed = EvaluateAdmission(InputsOf(application), AdmissionParams).Result;
  // Only the side counts: two different codes that both admit, or both do not, are no
  // contradiction.
  if (IsAdmittingResult(computed) == IsAdmittingResult(result)) return {};
  return "podle bodů a parametrů oboru je " + GetCodeName("VPR", computed) + ", přepočet výsledek z tabulky změní";
}

// Takes one line in three stages. First the application is found and refused if it is ambiguous,
// over, locked or stopped. Then the table's values are filled into the row in memory, and the
// changes are checked against what was stored. Only then is the row posted. The later checks go by
// Changed and OldText, so they must stand between filling and posting.
static void TakeResult(PointImport& run, const DataLine& record) {
  const QString number = record.Named("CISPRIH");
  const QString key = ImportProtocol::Key(number.isEmpty() ? "CJ chybi!" : number, 15);
  FileImportDialog& window = run.Window;
  const QString own = FacultyCondition("UFAK");
  Query application;
  // The number may recur in other years, so only the latest admission that has it counts, within
  // the same faculty condition in both halves of the query.
  application.SetSql("select * from PRIHLASKA where UCJ = :CJ" + own +
                         " and USKR = (select max(USKR) from PRIHLASKA where UCJ = :CJ" + own + ") order by UIDENT",
                     { { "CJ", number } });
  RunQuery(application);
  // An application outside the role's reach gets the same message as one that does not exist.
  if (application.Empty() || !IsInReachOfRole(application["UIDENT"].Value()))
    return window.NotFound(key + ": nenalezen uchazeč s tímto číslem jednacím");
  // Nothing in the line tells which of them is meant, so none is touched.
  if (application.Count() > 1) return window.Untouched(key + ": toto číslo jednací má více přihlášek");
  const QString name = Value("select OJMENO || ' ' || OPRIJMENI from OSOBA where OIDENT = :ID",
                             { { "ID", application["UOIDENT"].Value() } })
                           .toString();
  window.LTextU.SetText(name);
  if (const QString why = WhyOver(application, name); !why.isEmpty()) return window.Untouched(key + why);
  if (IsApplicantFileElsewhere(application["USPIS"].Text())) return window.Untouched(key + kLocked);
  if (application["UZASTAVENEPRIJRIZ"].AsFlag())
    return window.Untouched(key + ": přijímací řízení je zastavené (" + name + ")");
  if (application["UNELZEPR"].AsFlag()) return window.Untouched(key + ": uchazeče nelze přijmout (" + name + ")");
  // Every exit from here on, by return or by exception, drops what was filled in but not posted.
  const auto giveUp = qScopeGuard([&] { application.Cancel(); });
  FillFromTable(application, record);
  // The table agrees with the record: no message and no count.
  if (!application.Editing()) return;
  // Leaving here drops the whole line, points and days included, not the result alone.
  if (const QString why = WhyResultStands(application); application["UVPR"].Changed() && !why.isEmpty())
    return window.Untouched(key + ": výsledek se nezměnil, " + why + " (" + name + ")");
  // The table itself admits by school results (71), and may put that right. It does not know whom the dean has
  // admitted.
  if (const QString given = application["UVPR"].OldText();
      application["UVPR"].Changed() && given != "71" && IsGivenByHand(given))
    return window.Untouched(key + ": výsledek se nezměnil, uchazeč už je " + GetCodeName("VPR", given) + " (" + name +
                            ")");
  if (const QString replaced = ReplacedResults(application); !replaced.isEmpty()) {
    window.Different(key + ": uchazeč s tímto číslem jednacím (" + name + ") má jiné údaje: " + replaced);
    // When the window has stopped reading by the time the report is made, the row stays unstored.
    if (!window.Reading()) return;
  }
  // These are notes only, and the row is posted all the same.
  for (int exam = 1; exam <= kExamParts; ++exam) {
    const Field& points = application[QString("UZK%1").arg(exam)];
    const QString why = points.Changed() ? WhyTooManyPoints(application, exam, points.AsNumber()) : QString();
    if (!why.isEmpty()) window.Note(key + ": " + name + ", " + why + ". Zkontrolujte je");
  }
  // Has to come before Post, as it asks whether UVPR has changed.
  if (const QString why = WhyNotLasting(application); !why.isEmpty()) window.Note(key + ": " + name + " " + why);
  try {
    application.Post();
  } catch (const Error& error) {
    // Puts the name before the database's message and passes the error on; the guard above cancels
    // the row.
    throw Error(name + ": nepodařilo se aktualizovat záznam\r\n" + error.Text);
  }
  ++window.Written;
  run.LastWritten = application["UIDENT"].AsInt();
}

PointReader ReferenceTableReader(PointImport& run) {
  run.Window.NotFoundCaption = kMissingTests;
  return [&run](const DataLine& line) { TakeResult(run, line); };
}

// ---- national tests, by the birth number

static const QString kNoPerson = ": nenalezena osoba s tímto rodným číslem" + QString(20, ' ');

namespace {

struct Scored {  // the person that a line means; Id 0 = nobody, which has been said
  int Id = 0;
  QString Name = {}, Key = {};
  std::set<int> Years = {};
};

// Of the admissions for which he sits the test. That for the summer semester still goes on when the next one has begun,
// and he may have applied for both.
std::set<int> YearsOfScore(QueryRows& applications) {
  // With uchSkR 2025 and uchSkR2 2024, an undecided application of 2024 with UBEH "2" and one of
  // 2025 give both years. One of 2023 adds nothing. If no application fits, the score goes to
  // uchSkR of the first row's faculty. The rows must not be empty, or year 0 would come out;
  // FindPerson sees to that.
  std::set<int> years;
  int present = 0;
  for (Dataset& application : applications) {
    const TParamsF& faculty = GetFacultyParams(application["UFAK"].Text());
    const int year = application["USKR"].AsInt();
    // A day of decision or a stopped procedure ends the application, but that matters only for the
    // summer semester's year.
    const bool over = !application["UDROZH"].IsNull() || application["UZASTAVENEPRIJRIZ"].AsFlag();
    if ((application["UBEH"].Text() == "2" && year == faculty.uchSkR2 && !over) || year == faculty.uchSkR)
      years.insert(year);
    if (present == 0) present = faculty.uchSkR;
  }
  if (years.empty()) years.insert(present);
  return years;
}

Scored FindPerson(PointImport& run, const QString& birthNumber) {
  FileImportDialog& window = run.Window;
  const QString key = ImportProtocol::Key(birthNumber.isEmpty() ? "chybí RČ!" : birthNumber);
  // The newest admission comes first, so the name and the fallback year in YearsOfScore are taken
  // from the latest application.
  QueryRows rows = Rows(
      "select UPRIJMENI || ' ' || UJMENO JMENO, UIDENT, UOIDENT, UFAK, USKR, UBEH, UDROZH,"
      " UZASTAVENEPRIJRIZ from NUCHA where " +
          HasBirthNumber("URODC") + FacultyCondition("UFAK") + " order by nvl(USKR, '0') desc, UIDENT",
      { { "KEY", birthNumber } }, "Chyba při dotazu do přihlášek");
  if (!SeesAny(rows)) {
    window.NotFound(key + kNoPerson);
    return {};
  }
  Scored person{ rows["UOIDENT"].AsInt(), rows["JMENO"].Text(), key };
  window.LTextU.SetText(person.Name);
  for (Dataset& row : rows) {
    // A person may have many applications, but all rows must belong to the one of the first row.
    // Otherwise the birth number does not say whose the score is.
    if (row["UOIDENT"].AsInt() == person.Id) continue;
    window.Untouched(key + ": odpovídá více osobám, body nelze přiřadit");
    return {};
  }
  person.Years = YearsOfScore(rows);
  return person;
}

// Whoever repeats a test may do worse, and his better score could be entered nowhere else.
bool MayReplace(PointImport& run, const Scored& person, const Field& stored, const QString& score,
                const QString& difference) {
  const QString present = PointsText(stored.Text());
  if (score.isEmpty()) return false;
  // An equal score passes without a report; StoreScore then finds it unchanged and does not count
  // it.
  if (stored.IsNull() || present == score) return true;
  run.Window.Different(person.Key + ": osoba s tímto rodným číslem (" + PadOrCut(person.Name, 20) + ") má " +
                       difference);
  if (!run.Window.Reading()) return false;
  // Compared as numbers, since as texts "9" would be above "10". A stored 80 gives way to 85 with
  // no question.
  if (present.toDouble() < score.toDouble()) return true;
  const QString question = "%1 má lepší výsledek (%2), než je v souboru (%3).\r\nMá se přepsat, i u dalších osob";
  // Asked at the first lower score and remembered in run, so one answer serves for all later
  // persons of the file.
  if (!run.LowersScores) run.LowersScores = AskYesNo(question.arg(person.Name, present, score), true);
  return *run.LowersScores;
}

// False: it is there already.
bool StoreScore(const Scored& person, Query& row, const QString& column, const QString& score) {
  if (PointsText(row[column].Text()) == score) return false;
  try {
    row[column].Set(PointsValue(score));
    row.Post();
  } catch (const Error& error) {
    // Takes the row out of editing before the error goes on with the person's name and the column.
    row.Cancel();
    throw Error(person.Name + ": nepodařilo se zapsat SCIO body " + column + "\r\n" + error.Text);
  }
  return true;
}

// Keeps one row for a person and a year and writes a single column of it. The permission is asked
// before the row is inserted or edited, so a refusal leaves it as it was.
bool StoreScoreOfYear(PointImport& run, const Scored& person, int year, const QString& code, const QString& score) {
  const QString column = "SC" + code;
  Query row;
  row.SetSql("select * from SCIOTEST where SCOIDENT = :ID and SCSKR = :SKR",
             { { "ID", person.Id }, { "SKR", QString::number(year) } });
  RunQuery(row);
  if (!MayReplace(run, person, row[column], score, "jiný percentil u " + code)) return false;
  // MayReplace has agreed by now, so a higher stored score means that the user let it be lowered.
  if (row[column].AsNumber() > score.toDouble())
    run.Window.Note(person.Key + ": " + person.Name + " má teď méně, do přihlášky to přenese až \"Přenos NSZ -> Uzk\"");
  if (row.Empty()) {
    row.Insert();
    row["SCOIDENT"].Set(person.Id);
    row["SCSKR"].Set(QString::number(year));
  } else {
    row.Edit();
  }
  // Set before StoreScore, which posts the row. If the score turns out to be the same, nothing is
  // posted and these two are dropped with the Cancel below, so the old stamp stays.
  row["SCKDO"].Set(CurrentLogin);
  row["SCDT"].Set(GetServerDateTime());
  const bool stored = StoreScore(person, row, column, score);
  // Ends the insert or edit that StoreScore left open because the score was there already.
  row.Cancel();
  return stored;
}

}  // namespace

PointReader NationalTestReader(PointImport& run) {
  run.Window.NotFoundCaption = "Počet nenalezených osob: ";
  static const QRegularExpression word("^[A-Z0-9]+$");
  const QString code = run.Chosen.TestCode.toUpper(), column = "SC" + code;
  // The condition is never true, so this brings the columns without a row. A test without its
  // column is thus refused when the reader is made, before the first line is read.
  QueryRows columns = Rows("select * from SCIOTEST where 1 = 0");
  if (!word.match(code).hasMatch() || !columns.FindField(column))
    throw Error("Test " + Quoted(code) + " nemá sloupec pro body.");
  return [&run, code](const DataLine& line) {
    const QString score = PointsText(line.From(1));
    const Scored person = FindPerson(run, line.At(0).remove('/'));
    constexpr int kHighest = 100;  // a percentile that has lost its comma is more
    // Only a note; the score is stored nevertheless.
    if (person.Id != 0 && score.toDouble() > kHighest)
      run.Window.Note(person.Key + ": " + person.Name + ", percentil " + score + " je nad 100. Zkontrolujte ho");
    bool stored = false;
    // The |= calls StoreScoreOfYear for every year, where || would skip the second year once the
    // first was stored. For nobody, Years is empty and the loop does nothing.
    for (const int year : person.Years) stored |= StoreScoreOfYear(run, person, year, code, score);
    // Adds 1 at most, so a line counts once even when its score went into two years.
    run.Window.Written += stored;
  };
}

// Three scores stand in the person's record itself.
PointReader PersonScoreReader(PointImport& run) {
  static const QStringList columns{ "ONSZOSP", "ONSZBIO", "ONSZMAT" };
  // Exam 1 is the first column. For a number outside 1 to 3, value() gives an empty text and the
  // caller gets an empty reader, which must not be called.
  const QString column = columns.value(run.Chosen.Exam - 1);
  if (column.isEmpty()) return {};
  run.Window.NotFoundCaption = "Počet nenalezených osob: ";
  return [&run, column](const DataLine& line) {
    const QString score = PointsText(line.From(1));
    const Scored person = FindPerson(run, line.At(0).remove('/'));
    if (person.Id == 0) return;
    Query row;
    // The column name is joined into the statement, but it can only be one of the three listed
    // above.
    row.SetSql("select OIDENT, " + column + " from OSOBA where OIDENT = :ID", { { "ID", person.Id } });
    RunQuery(row);
    // The rules for a lower score are those of the yearly table, but there is a single value here,
    // with no year to choose.
    if (MayReplace(run, person, row[column], score, "jiné body"))
      run.Window.Written += StoreScore(person, row, column, score);
  };
}
