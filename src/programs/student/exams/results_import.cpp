/*
 * Takes results of examinations from a text file into the database by way of two work tables.
 * LoadFileKeys puts the keys of the lines into PZAPIS_TMP; ImportResultsOfFile copies the records
 * with those keys from ZKOUS to ZKOUS_TMP, changes them there line by line, and then writes the
 * changed ones study by study, with a transaction for each study. So the keys must be loaded
 * before the import starts. The list of the main window decides which studies may be changed, and
 * what was not used or was refused is gathered as text for the user instead of stopping the run.
 */
#include "programs/student/exams/results_import.h"

#include <QScopedValueRollback>

#include "common/sql/row_helpers.h"
#include "common/sql/sql_dialect.h"
#include "common/sql/statements.h"
#include "common/text/data_lines.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "database/routines/granted_attempts.h"
#include "domain/checks/catalogue_reader.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/filters/quick_selection_list.h"
#include "domain/rules/study_codes.h"
#include "domain/rules/study_length.h"
#include "platform/ui/hourglass.h"
#include "programs/student/exams/exam_attempt_distribution.h"
#include "programs/student/exams/exam_query.h"
#include "programs/student/exams/exam_records.h"
#include "programs/student/exams/exam_result_saving.h"
#include "programs/student/exams/exam_result_writer.h"
#include "programs/student/exams/graduate_results.h"
#include "programs/student/window/list_refresh.h"
#include "programs/student/window/main_window.h"
#include "shell/progress_window.h"
#include "shell/rights.h"

namespace {

// One line cut at its semicolons. A file of results has one more column before the semester, so
// semester and subject are fields 3 and 4 there, but 2 and 3 in a file of subjects.
class InputLine {
 public:
  InputLine(const QString& text, InputKind kind) : fields_(text.split(';')), results_(kind == InputKind::Results) {}
  // value() gives an empty string for a field beyond the end, so a line that is too short reads as
  // one with empty fields.
  QString At(int field) const { return fields_.value(field).trimmed(); }
  QString Study() const { return At(0); }
  QString Year() const { return At(1); }
  QString Semester() const { return At(results_ ? 3 : 2); }
  QString Subject() const { return At(results_ ? 4 : 3); }
  QString YearOfStudy() const { return results_ ? QString() : At(4); }

 private:
  const QStringList fields_;
  const bool results_;
};

// Positions for At() in a file of results only. They count on from 5, so Reason is 10; fields 11
// and 12 are not read.
enum ResultField { Kind = 5, ExamResult, CreditResult, Date, Fulfilment, Reason, Teacher = 13 };

}  // namespace

// ---- the file and its keys

InputFile OpenInputFile(const QString& path, InputKind kind) {
  InputFile file{ .Kind = kind };
  try {
    file.Lines = ReadDataLines(path);
    // Blank lines go first, so a file of nothing but blank lines counts as empty and later code
    // need not expect them.
    file.Lines.removeIf([](const QString& line) { return line.trimmed().isEmpty(); });
    // Thrown inside the try, so this text gets the same heading as a failure to read.
    if (file.Lines.isEmpty()) throw Error("Soubor je prázdný.");
  } catch (const Error& error) {
    throw Error("Chyba při otevírání souboru  " + error.Text);
  }
  return file;
}

// A year that is not a number counts as 0, so one such line among good ones makes the years differ
// and the answer none.
std::optional<int> InputFile::OnlyYear() const {
  std::set<int> years;
  for (const QString& line : Lines) years.insert(InputLine(line, Kind).Year().toInt());
  return years.size() == 1 ? std::optional(*years.begin()) : std::nullopt;
}

// A snapshot of the study numbers in the main window's list as it is filtered now. A later change
// of the filter does not reach a set that was taken before.
static QSet<int> ListedStudies() {
  Dataset& list = FStudent->QStudVyber;
  QSet<int> studies;
  for (int row = 0; row < list.Count(); ++row) {
    const Dataset::RowScope scope(list, row);
    studies << list["SIDENT"].AsInt();
  }
  return studies;
}

QStringList InputFile::StudiesNotListed() const {
  const QSet<int> listed = ListedStudies();
  QStringList others;
  for (const QString& line : Lines) {
    const int study = InputLine(line, Kind).Study().toInt();
    if (!listed.contains(study)) others << QString::number(study);
  }
  others.removeDuplicates();
  return others;
}

// Limits that a line must keep before its keys are stored. Semester, subject and year of study may
// be empty; the last may have up to two digits, so "12" passes and "1a" does not. For a file of
// results the year of study is always empty and passes.
static bool FitsWorkTable(const InputLine& line) {
  return line.Study().toInt() > 0 && line.Year().size() == 4 && line.Year().toInt() > 0 && line.Semester().size() < 2 &&
         line.Subject().size() <= 10 && line.YearOfStudy().size() <= 2 &&
         std::ranges::all_of(line.YearOfStudy(), [](QChar letter) { return letter.isDigit(); });
}

void LoadFileKeys(const InputFile& file) {
  const QString failure = "Chyba zápisu dat do dočasné tabulky PZAPIS_TMP: ";
  // The five lists grow together, so the same index in each of them belongs to one line.
  QVariantList studies, years, semesters, subjects, yearsOfStudy;
  for (const QString& text : file.Lines) {
    const InputLine line(text, file.Kind);
    // All lines are checked before the table is touched, so a bad line leaves the former keys in
    // place.
    if (!FitsWorkTable(line))
      throw Error(failure + "řádek nemá očekávané sloupce (studium, rok, semestr, předmět):\r\n" + text.left(100));
    studies << line.Study().toInt();
    years << line.Year();
    semesters << line.Semester();
    subjects << line.Subject();
    yearsOfStudy << line.YearOfStudy();
  }
  // Deleting the former keys and storing the new ones belong together; the commit comes only after
  // both have succeeded.
  DbTransaction together;
  Change("delete from PZAPIS_TMP", {}, "Nepovedlo se inicializovat tabulku PZAPIS_TMP");
  Change(R"(
    insert into PZAPIS_TMP (PZSIDENT, PZSKR, PZSEMZAC, PZPOVINN, PROC, PZVERSE, PZKDO, PZDT)
    values (:STUDY, :SKR, :SEM, :SUBJECT, :ROC, '1', user, sysdate))",
         { { "STUDY", studies },
           { "SKR", years },
           { "SEM", semesters },
           { "SUBJECT", subjects },
           { "ROC", yearsOfStudy } },
         failure);
  together.Commit();
}

// ---- the list of the file's studies

void TemporaryListFilter::Begin() {
  const QString failure = "Chyba nastavení dočasného filtru: ";
  QueryRows item = Rows("select * from FF where TYP = 'F' and CISLO = '25' and VSELE = 'STUD'", {}, failure);
  // Checked before the slot is changed, so the user's filter stays as it is when the condition is
  // missing.
  if (item.Empty()) throw Error(failure + "v seznamu podmínek chybí studia v načteném souboru.");
  FilTrid& slot = CurrentFilters[tbSTUD];
  if (own_) return RefreshStudentList();  // a further run goes on from the current study
  // Saved before the slot is overwritten. That own_ is set also tells a second Begin not to save
  // the temporary filter as the user's own.
  own_ = slot;
  quickSelection_ = !QuickSelectionWhere.isEmpty();
  slot.AktualniSQLFiltr = QStringList("(" + item["SQL"].Text() + ")");
  slot.AktualniTextFiltr = item["NAZEV"].Text();
  SetOpenQStudVyber();
  // By now own_ is set, so End can bring the former filter back after this error, too.
  if (!FStudent->QStudVyber.Active()) throw Error(failure + "seznam studií se nepodařilo otevřít.");
}

void TemporaryListFilter::End() {
  // Emptying own_ first makes a second End, or an End without a Begin, do nothing.
  const std::optional<FilTrid> own = std::exchange(own_, {});
  if (!own || !FStudent) return;
  CurrentFilters[tbSTUD].AktualniSQLFiltr = own->AktualniSQLFiltr;
  CurrentFilters[tbSTUD].AktualniTextFiltr = own->AktualniTextFiltr;
  // Read before the list is reopened, so that the same study can be looked up in it afterwards.
  const int current = FStudent->CurrentKey().toInt();
  SetOpenQStudVyber();
  if (quickSelection_) RVObnovGrid();
  LocateStudyInList(current);
}

// ---- results

static void CopyExamsToWorkTable() {
  QStringList columns;
  // The query returns no rows, only the columns of ZKOUS. Their names fill both places of %1
  // below, so the columns of insert and select stay in the same order.
  QueryRows model = Rows("select * from ZKOUS where 1 = 0");
  for (const Field* field : model.Fields()) columns << field->Name;
  // The keys are tested with "in" and not joined, so a record is copied once even if several lines
  // of the file name it.
  QString insert = QString(R"(
    insert into ZKOUS_TMP (SFAK, SDRUH, SSTAV, SDSTAV, %1)
    select SFAK, SDRUH, SSTAV, SDSTAV, %1 from ZKOUS join STUDIUM on SIDENT = ZIDENT
     where ZIDENT in (select PZSIDENT from PZAPIS_TMP)
       and (ZIDENT, ZPOVINN, ZSKR, ZSEM) in (select PZSIDENT, PZPOVINN, PZSKR, PZSEMZAC from PZAPIS_TMP))")
                       .arg(columns.join(", "));
  // A record outside the rights of the role does not get into the work table; its lines then find
  // no partner and are reported as not used.
  if (const QString& rights = CurrentRights.UFiltr[tbZKOUS]; !rights.isEmpty())
    insert += " and (" + PrepareSql(rights) + ")";
  if (CurrentRights.akRef2) {
    insert += R"( and exists (select 1 from POVINN where POVINN = ZPOVINN and ZSKR between VPLATIOD and VPLATIDO
                                                     and PFAKULTA = SFAK2))";
  }
  // Rows of an earlier import must go, or they would be paired and written again.
  Change("delete from ZKOUS_TMP");
  Change(insert);
}

// The kind may be given for the whole subject or for the semester of the line. Another kind than the record has would
// pass an examination by a course credit.
static bool IsUsable(const InputLine& line, Dataset& exam) {
  // ZTYP can hold a letter for each part. With "AB" and part 2, mid(1, 1) gives "B", so the line
  // may say "AB" or "B", but not "A".
  const QString kinds = exam["ZTYP"].Text();
  const auto isLetter = [&](int field) { return line.At(field).size() < 2; };
  // An unreadable date becomes an invalid one and the line is refused below. TakeLine relies on
  // that when it reads the date again without a test.
  const QDate date = YyyymmddToDate(line.At(Date)).value_or(QDate());
  // The day may lie before the first day of results of its academic year only when the line says
  // "U".
  return date.isValid() && (date >= FirstDayOfResults(exam["ZSKR"].Text()) || line.At(Fulfilment) == "U") &&
         (line.At(Kind) == kinds || line.At(Kind) == kinds.mid(exam["ZNSEM"].AsInt() - 1, 1)) && isLetter(ExamResult) &&
         isLetter(CreditResult) && isLetter(Fulfilment);
}

namespace {

// Works in two passes over ZKOUS_TMP: the first takes the lines into it, the second writes what is
// left there. The lists of notes are filled along the way and go to errors_ at the end of a pass,
// each under its heading. Progress and errors are held by reference and must outlive the object.
class ResultsImport {
 public:
  ResultsImport(const InputFile& file, TControl& progress, QStringList& errors)
      : lines_(file.Lines), progress_(progress), errors_(errors) {}
  void UpdateWorkTableFromFile();
  void WriteResultsFromWorkTable();

 private:
  void ShowProgress(const QString& text, int row);
  QString TeacherOf(const InputLine& line, const QDate& date);
  QList<QList<int>> PairLines(Dataset& exams);
  void NoteCorrectedDay(const InputLine& line, Dataset& exam);
  bool TakeLine(const InputLine& line, Dataset& exam);
  QString WriteResult(Dataset& exam, const QString& lockedPeriod);
  void WriteStudy(Dataset& exams);

  const QStringList lines_;
  TControl& progress_;
  QStringList& errors_;
  QStringList changes_;              // that the history or the average at the graduation has taken over
  QSet<QStringList> correctedDays_;  // those that the file also gives to results which have passed on another one
  QStringList repeatedFailures_;     // left out, as only their day is corrected
  QStringList soonAgain_;            // stored, but the day of a term at which all failed may be corrected, too
  QStringList takenOut_;             // by hand, and left out
  // By code and day. It saves queries and also keeps an unknown teacher from being reported for
  // each of his students.
  QHash<QString, bool> knownTeachers_;
  bool refusedAny_ = false;
  bool hasNews_ = false;  // of the record that the cursor stands on
};

// Shows rows 0, 50, 100 and so on, as 1, 51 and 101; the calls between them do nothing.
void ResultsImport::ShowProgress(const QString& text, int row) {
  constexpr int kShownEvery = 50;
  if (row % kShownEvery != 0) return;
  progress_.SetText(text + QString::number(row + 1));
  PaintWindows();
}

// He may be of another faculty than the student.
QString ResultsImport::TeacherOf(const InputLine& line, const QDate& date) {
  const QString code = line.At(Teacher), key = code + '|' + line.At(Date);
  if (!knownTeachers_.contains(key)) {
    // The count is taken before the lookup, so that a query that failed ends the import and does
    // not pass for a teacher who is not in the code list.
    const int failures = MainSession().Failures();
    knownTeachers_[key] = CodeExists({ .Table = "UCIT", .Code = code, .ValidOn = date, .ReportErrors = true });
    RequireNoFailureSince(failures);
    if (!knownTeachers_[key])
      errors_ << "Učitel " + code + " k " + DateToText(date) + " není v číselníku. Výsledky se zapsaly bez něj.";
  }
  return knownTeachers_[key] ? code : QString();
}

static int AllowedCredits(Dataset& exam) {
  // The max() makes the query return a row in any case; without a valid record of the subject it
  // is null and counts as 0 allowed attempts before the granted ones are considered.
  const QVariant allowed = Value(R"(
    select max(FCE_VRAT_POCTY_ZAPPOKUSU(:KIND, :DRUH, PFAKULTA, VPOCZAPOCET))
      from POVINN
     where POVINN = :SUBJECT and :SKR between VPLATIOD and VPLATIDO)",
                                 { { "KIND", exam["ZTYP"].Text().mid(exam["ZNSEM"].AsInt() - 1, 1) },
                                   { "DRUH", exam["SDRUH"].Value() },
                                   { "SUBJECT", exam["ZPOVINN"].Value() },
                                   { "SKR", exam["ZSKR"].Value() } });
  return AttemptsWithGranted(allowed.toInt(), exam["ZREPAZ"].Text(), exam["ZZAPVT"].AsInt());
}

// Which attempt at a part of the examination ("ZK", or "ZZ", its course credit) the result of a line is: the next one
// after a failure, or the last one of a credit that has no further attempts. 0 = it is stored already, also a credit
// that the line only names again, or its failure before. None = the record says something else.
constexpr int kAttempts = 5;
// Goes through the five numbered pairs of result and day. With a failure on 10 January in the
// first pair, a pass on 20 January gives 2, the same failure on 10 January gives 0, and a pass on
// 5 January gives none, as it would precede the stored one.
static std::optional<int> AttemptOf(Dataset& exam, const QString& part, const QString& result, const QDate& date) {
  int last = 0;
  QString before;
  QDate on;
  for (int n = 1; n <= kAttempts; ++n) {
    const Field &stored = exam[part + "VYSL" + QString::number(n)], &day = exam[part + "DATUM" + QString::number(n)];
    // A pair with only a result or only a day still takes up its number.
    if (stored.IsNull() && day.IsNull()) continue;
    last = n;
    before = stored.Text();
    on = day.AsDay();
    if (before == result && on == date) return 0;
  }
  // Nothing stored counts like a failure, so the first result gets number 1.
  const bool failed = last == 0 || IsFailure(before);
  // A passed credit may be named again with any day, and a failure before that day is no news. Any
  // other result for it falls through to none.
  if (!failed && part == "ZZ" && (before == result || (IsFailure(result) && date < on))) return 0;
  if (!failed || (last > 0 && date <= on)) return std::nullopt;
  // The number of the last attempt is given again, so the new result overwrites it. With 2 allowed
  // credits and two failures, a later pass goes into pair 2.
  if (part == "ZZ" && last > 0 && last >= AllowedCredits(exam)) return last;
  return last < kAttempts ? std::optional(last + 1) : std::nullopt;
}

// The record has had this result. It was corrected or taken out since, as for somebody who has excused himself later;
// a file of all results until now still names it.
static bool WasTakenOut(Dataset& exam, const QString& part, const QString& result, const QDate& date) {
  // One condition for each pair, as the result may have stood at any number. They are joined by
  // "or", so the brackets around them are needed to keep the key conditions valid for all of them.
  QStringList attempts;
  for (int n = 1; n <= kAttempts; ++n)
    attempts << QString("%1VYSL%2 = :RESULT and %1DATUM%2 = :DAY").arg(part, QString::number(n));
  // min(1) gives one row always, with null when the history has no match. The value :PART is
  // ZNSEM, not the column prefix in `part`.
  const QVariant once = Value(R"(
    select min(1) from ZZZL_ZKOUS
     where ZIDENT = :STUDY and ZMARX = :MARX and ZNSEM = :PART and ZPOVINN = :SUBJECT and ()" +
                                  attempts.join(" or ") + ")",
                              { { "STUDY", exam["ZIDENT"].Value() },
                                { "MARX", exam["ZMARX"].Value() },
                                { "PART", exam["ZNSEM"].Value() },
                                { "SUBJECT", exam["ZPOVINN"].Value() },
                                { "RESULT", result },
                                { "DAY", date } },
                              "Nepodařilo se zjistit dřívější výsledky");
  return !once.isNull();
}

// Null unless the last attempt has the same result on another day.
static QDate AnotherDay(Dataset& exam, const QString& part, const QString& result, const QDate& date) {
  // Looks from the last number down and judges only the first pair that has a result. If that is a
  // failure of 24 January, the same failure on 25 January gives 24 January, and on 24 January
  // gives null.
  for (int n = kAttempts; n > 0; --n) {
    if (exam[part + "VYSL" + QString::number(n)].IsNull()) continue;
    const QDate day = exam[part + "DATUM" + QString::number(n)].AsDay();
    return exam[part + "VYSL" + QString::number(n)].Text() == result && day != date ? day : QDate();
  }
  return {};
}

// Holds no study on purpose of the lookup: a day corrected on the line of one student then counts
// for everybody with the same subject, year, semester, day and part.
static QStringList DayKey(const InputLine& line, const QString& part) {
  return { line.Subject(), line.Year(), line.Semester(), line.At(Date), part };
}

// What the line leaves empty stays as it is stored. False = it does not go with what is stored.
bool ResultsImport::TakeLine(const InputLine& line, Dataset& exam) {
  // IsUsable must have accepted the line before, as an unreadable date has no value to take here.
  const QDate date = *YyyymmddToDate(line.At(Date));
  // Both parts are judged first and written only after the loop. A line refused for its credit
  // therefore leaves the examination unwritten, too.
  std::map<QString, int> attempts;
  for (const auto& [part, field] : { std::pair(QString("ZK"), ExamResult), std::pair(QString("ZZ"), CreditResult) }) {
    if (line.At(field).isEmpty()) continue;
    const std::optional<int> attempt = AttemptOf(exam, part, line.At(field), date);
    if (!attempt) return false;
    const bool failsAgain = *attempt > 1 && IsFailure(line.At(field));
    const QDate former = failsAgain ? AnotherDay(exam, part, line.At(field), date) : QDate();
    // Others have the same pass moved to this day, so this failure is the stored one with its new
    // day. Taking it would use up an attempt of the student.
    if (former.isValid() && correctedDays_.contains(DayKey(line, part))) {
      repeatedFailures_ << QString::number(line.Study().toInt()) + ": " + line.Subject();
      return false;
    }
    // Number 0 is stored at present, so only a result that would be written is looked up in the
    // history.
    if (*attempt > 0 && WasTakenOut(exam, part, line.At(field), date)) {
      takenOut_ << QString::number(line.Study().toInt()) + ": " + line.Subject();
      return false;
    }
    if (*attempt > 0) attempts[part] = *attempt;
    // Close to the same failure before, but no pass proves a corrected day. The line is stored and
    // the user is told to check it.
    if (former.isValid() && former.daysTo(date) <= kDaysOfOneTerm)
      soonAgain_ << QString::number(line.Study().toInt()) + ": " + line.Subject();
  }
  for (const auto& [part, attempt] : attempts) {
    const QString n = QString::number(attempt);
    // The column is put together from part, item and number, as in ZKVYSL2 for the second attempt
    // at the examination.
    exam[part + "VYSL" + n].Set(line.At(part == "ZK" ? ExamResult : CreditResult));
    exam[part + "DATUM" + n].Set(date);
    exam[part + "UCIT" + n].Set(TeacherOf(line, date));
  }
  // What is stored already was recognised since.
  const bool keepsRecognition = attempts.empty() && exam["ZSPLSEM"].Text() == "U" && line.At(Fulfilment) != "U";
  // Only a value that is given and differs is set, so that a line without news does not open the
  // record for editing.
  for (const auto& [column, field] : { std::pair("ZSPLSEM", Fulfilment), std::pair("ZZACOU", Reason) }) {
    const bool given = !line.At(field).isEmpty() && line.At(field) != exam[column].Text();
    if (!keepsRecognition && given) exam[column].Set(line.At(field));
  }
  // Nothing was set: the line counts as used, but the record has no news and will be dropped from
  // the work table.
  if (!exam.Editing()) return true;
  exam.Post();
  hasNews_ = true;
  return true;
}

// Must give the same four texts in the same order as the key made from a line in PairLines, or no
// line finds its record.
static QStringList KeyOf(Dataset& exam) {
  return { exam["ZIDENT"].Text(), exam["ZPOVINN"].Text(), exam["ZSKR"].Text(), exam["ZSEM"].Text() };
}

// A record takes its lines as they followed each other; where a subject was enrolled twice, each record takes one.
QList<QList<int>> ResultsImport::PairLines(Dataset& exams) {
  QHash<QStringList, QList<int>> waiting;
  for (int index = 0; index < lines_.size(); ++index) {
    const InputLine line(lines_[index], InputKind::Results);
    // The study goes through a number, so that leading zeros in the file do not keep it from
    // matching.
    waiting[{ QString::number(line.Study().toInt()), line.Subject(), line.Year(), line.Semester() }] << index;
  }
  QHash<QStringList, int> records;
  for (int row = 0; row < exams.Count(); ++row) {
    exams.GoTo(row);
    ++records[KeyOf(exams)];
  }
  const auto day = [this](int index) { return InputLine(lines_[index], InputKind::Results).At(Date); };
  QList<QList<int>> pairs;
  for (int row = 0; row < exams.Count(); ++row) {
    exams.GoTo(row);
    QList<int>& own = waiting[KeyOf(exams)];
    QList<int> lines = records[KeyOf(exams)] == 1 ? std::exchange(own, {}) : own.mid(0, 1);
    if (!own.isEmpty()) own.removeFirst();
    // As yyyymmdd the text sorts like the day. AttemptOf refuses a day that is not after the last
    // failure, so an unsorted pass would shut out the failure before it. Lines of the same day
    // keep their order.
    std::ranges::stable_sort(lines, {}, day);
    // Done here for all records, before the first line is taken, as the pass that shows a
    // corrected day may belong to a later record than the failure it explains.
    for (const int index : lines) NoteCorrectedDay(InputLine(lines_[index], InputKind::Results), exams);
    pairs << lines;
  }
  return pairs;
}

// A file that repeats what was passed with a new day corrects the day of a term.
void ResultsImport::NoteCorrectedDay(const InputLine& line, Dataset& exam) {
  const bool examination = !line.At(ExamResult).isEmpty();  // it names its credit again on each of its terms
  const QString part = examination ? "ZK" : "ZZ", result = line.At(examination ? ExamResult : CreditResult);
  const QDate date = YyyymmddToDate(line.At(Date)).value_or(QDate());
  // Failures are no proof, as the same failure on another day may be a real further attempt. Only
  // a repeated pass shows that the day was changed.
  if (!result.isEmpty() && !IsFailure(result) && AnotherDay(exam, part, result, date).isValid())
    correctedDays_ << DayKey(line, part);
}

// Afterwards the work table holds only the records that got something new. To store the others once more would say that
// they were passed today.
void ResultsImport::UpdateWorkTableFromFile() {
  const QSet<int> listed = ListedStudies();
  // Indexes and not texts, so that two equal lines are told apart.
  QSet<int> used;
  QueryRows exams = Rows("select * from ZKOUS_TMP order by ZIDENT, ZMARX, ZNSEM", {},
                         "Chyba při práci z dočasnou tabulkou zkous_tmp: ");
  exams.KeyColumns = { "ZIDENT", "ZMARX", "ZNSEM" };
  int row = 0;
  // PairLines runs once, before the first deletion, and returns one list for each record in the
  // order of the rows.
  for (const QList<int>& own : PairLines(exams)) {
    exams.GoTo(row);
    ShowProgress("Updatuju data dočasné tabulky ze souboru: ", row);
    hasNews_ = false;
    try {
      for (const int index : own) {
        const InputLine line(lines_[index], InputKind::Results);
        // The order matters: TakeLine may be called only after IsUsable. A line that fails any of
        // the three tests stays out of `used` and is reported below.
        if (!listed.contains(exams["ZIDENT"].AsInt()) || !IsUsable(line, exams) || !TakeLine(line, exams)) continue;
        used << index;
      }
      if (!hasNews_) exams.Delete();
    } catch (const Error& error) {
      // Drops what was set but not posted before the error goes on.
      exams.Cancel();
      throw Error(error.Text + "\r\nChyba updatu tabulky zkous_tmp. Přerušuji běh importu.");
    }
    // After a deletion the next record has moved up to the same row, so the row advances only past
    // a record that was kept. If the second of three is deleted at row 1, the third is found at
    // row 1, too.
    row += hasNews_;
  }
  if (used.size() < lines_.size()) errors_ << "Neprovedené záznamy: ";
  for (int index = 0; index < lines_.size(); ++index) {
    if (!used.contains(index)) errors_ << lines_[index];
  }
  for (const QString& line : RepeatedLines(lines_)) errors_ << line + " - " + kRepeatedLine;
  if (!repeatedFailures_.isEmpty())
    errors_ << "Soubor mění den výsledků, které už jsou zapsané. Stejný neúspěch se proto nezapsal jako další pokus:"
            << repeatedFailures_;
  if (!soonAgain_.isEmpty())
    errors_
        << "Neúspěch zapsaný jako další pokus, ale jen několik dní po předchozím. Ověřte, zda soubor neopravuje den:"
        << soonAgain_;
  if (!takenOut_.isEmpty())
    errors_ << "Výsledky, které už byly zapsané a potom ručně opravené nebo smazané. Znovu se nezapsaly:" << takenOut_;
}

static QString ReasonsOf(const WrittenExam& refused) {
  // Codes and Items run in parallel: the second code belongs to the second column name.
  const QStringList codes = refused.Codes.split('|', Qt::SkipEmptyParts);
  QStringList reasons;
  for (qsizetype i = 0; i < codes.size(); ++i)
    reasons << DescribeExamColumn(refused.Items.section('|', i, i).toUpper()) + ": " +
                   ExamErrorMessage(codes[i], false).simplified();
  reasons.removeDuplicates();
  return reasons.join("; ");
}

// Returns why it was refused, or is not enough. A locked period keeps its former result in the history.
QString ResultsImport::WriteResult(Dataset& exam, const QString& lockedPeriod) {
  const QVariantMap key{ { "STUDY", exam["ZIDENT"].Value() },
                         { "MARX", exam["ZMARX"].Value() },
                         { "PART", exam["ZNSEM"].Value() } };
  // Locks the record until the transaction of the study ends. If its ZDT differs from the copied
  // one, somebody has changed it since, and the copy would overwrite that.
  const QVariant changed =
      Value("select ZDT from ZKOUS where ZIDENT = :STUDY and ZMARX = :MARX and ZNSEM = :PART for update", key);
  if (changed != exam["ZDT"].Value()) return exam["ZPOVINN"].Text() + " mezitím změnil jiný uživatel";
  QStringList failures;
  WrittenExam written = ZavolejZapisVysledek(exam, true, &failures);
  // 0 is a failure and takes back the whole study through the catch in WriteStudy; 1 is written;
  // another value refuses only this result.
  if (written.Result == 0) throw Error(failures.join(' '));
  if (written.Result != 1) return exam["ZPOVINN"].Text() + " - " + ReasonsOf(written);
  const auto now = [&](const char* name) { return written.Values[name].Value; };
  ExamResultChange change = ResultBeforeChange(exam, lockedPeriod);
  // Taken from what the writing returned and not from the work table, as the two may differ.
  change.Now = { now("P_VYSL").toString(), now("P_POKUS").toString(), now("P_DATUM").toDate().toString("dd.MM.yyyy") };
  LogLockedExamResultChange(change);
  // As when its course credit is missing, or a recognition has no result.
  const bool lacks = IsOneOf(exam["ZSPLSEM"].Text(), "SU") && now("P_SPLSEM").toString() == "N";
  return lacks ? exam["ZPOVINN"].Text() + " - podle souboru je splněn, zapsané výsledky k tomu ale nestačí" : "";
}

// Takes the rows of the study that the cursor stands on. A refused result is left out; a failure takes all of them
// back.
void ResultsImport::WriteStudy(Dataset& exams) {
  // Kept aside, as the cursor moves on to the next study during the loop.
  const int study = exams["ZIDENT"].AsInt();
  const bool ended = IsEnded(exams["SSTAV"].Text());
  QStringList refusals, changes, afterEnd;
  CachedMaxStudyDate = GetMaxStudyDate(study);
  try {
    // Messages posted by the calls in this block go to `changes`. The former target comes back at
    // its end, also after an error.
    const QScopedValueRollback collected(PostErrorList, &changes);
    DbTransaction together;
    // Created before the first result is written, so that Follow() below comes after the changes.
    const ResultsInUse results(study, exams["SSTAV"].Text());
    const QString lockedPeriod =
        Value("select SZAMSKRSEM from STUDIUM where SIDENT = :STUDY", { { "STUDY", study } }).toString();
    // The rows are sorted by study, so those of one study lie together. The loop leaves the cursor
    // on the first row of the next one.
    for (; !exams.Eof() && exams["ZIDENT"].AsInt() == study; exams.Next()) {
      const QString subject = exams["ZPOVINN"].Text(), refusal = WriteResult(exams, lockedPeriod);
      if (ended && refusal.isEmpty()) afterEnd << subject;
      if (!refusal.isEmpty()) refusals << QString("%1: ").arg(study) + refusal;
    }
    FollowRequisites(study);
    changes << results.Follow();
    // Its number may be mistyped, or he has passed after all.
    if (!afterEnd.isEmpty()) changes << "Studium už skončilo, ověřte, že mu výsledky patří: " + afterEnd.join(", ");
    together.Commit();
    changes.removeAll(QString());
    // Copied only after the commit, so that a study that was taken back reports no changes.
    for (const QString& change : changes) changes_ << QString("%1: ").arg(study) + change;
  } catch (const Error& error) {
    // Replaces the single refusals, as nothing of the study is stored. The remaining rows must be
    // skipped, or the caller would start the same study again in their middle.
    refusals = QStringList(QString("%1: žádný výsledek studia nebyl zapsán. ").arg(study) + error.Text.simplified());
    while (!exams.Eof() && exams["ZIDENT"].AsInt() == study) exams.Next();
  }
  // The heading is added once, before the first refusal of the whole run.
  if (!refusals.isEmpty() && !std::exchange(refusedAny_, true)) errors_ << "Chyby v zápisu výsledků:";
  errors_ << refusals;
}

void ResultsImport::WriteResultsFromWorkTable() {
  // Clears the date cached for the last study, also when an error ends the loop.
  const auto forget = qScopeGuard([] { CachedMaxStudyDate = {}; });
  const CatalogueReader catalogue(&errors_);
  QueryRows exams = Rows("select * from ZKOUS_TMP order by ZIDENT, ZMARX, ZNSEM", {},
                         "Chyba otevření dočasné tabulky. Přerušuji zápis výsledků.");
  // Nothing advances the cursor here, as WriteStudy does it. The counter serves the progress text
  // only.
  for (int studies = 0; !exams.Eof(); ++studies) {
    ShowProgress("Zapisování výsledků zkoušek ", studies);
    WriteStudy(exams);
  }
  if (!changes_.isEmpty()) errors_ << "Změny v uzamčeném období a u ukončených studií:" << changes_;
}

}  // namespace

void ImportResultsOfFile(const InputFile& file, TControl& progress, QStringList& errors) {
  // Asked before anything is changed, the work table included.
  if (!CurrentRights.MayWrite(tbZKOUS)) throw Error("Nemáte právo zapisovat výsledky zkoušek.");
  const MainWindowLock lock;
  progress.SetText("Převádím data ze zkoušek do dočasné tabulky");
  CopyExamsToWorkTable();
  ResultsImport results(file, progress, errors);
  // Must come before the writing, as it deletes the records without news that would otherwise be
  // written as well.
  results.UpdateWorkTableFromFile();
  results.WriteResultsFromWorkTable();
}
