/*
 * Saves one edited row of results in two stages. SaveExamResultRow first refreshes the state of
 * the study and asks about dates and results that look misplaced, writing nothing. RowSave then
 * spreads the results over the attempts, calls the stored procedure and brings credits, timetable,
 * history and averages into line within one transaction. Refused carries a breach of the rules
 * with the column concerned, Error any other failure; both put the typed values back into the row.
 * Remarks collected on the way are shown only after a successful save.
 */
#include "programs/student/exams/exam_result_saving.h"

#include <QScopedValueRollback>

#include "common/sql/row_helpers.h"
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/checks/requisites.h"
#include "domain/filters/filter_slots.h"
#include "platform/house.h"
#include "platform/one_of.h"
#include "programs/student/exams/exam_attempt_distribution.h"
#include "programs/student/exams/exam_query.h"
#include "programs/student/exams/exam_recognition.h"
#include "programs/student/exams/exam_result_writer.h"
#include "programs/student/exams/exam_sign_offs.h"
#include "programs/student/exams/graduate_results.h"
#include "shell/faculty_parameters.h"
#include "shell/icon_message_windows.h"
#include "shell/organisation_settings.h"
#include "shell/role_reach.h"

// A code that is not a number converts to 0, which is not in the table, so it is returned
// unchanged, as is an unknown number such as "999". With the old credit marks, code 15 offers "K,
// Z, 1-4", otherwise "N, P, 1-4".
QString ExamErrorMessage(const QString& code, bool oldCreditMarks) {
  const QString marks = oldCreditMarks ? "K, Z, " : "N, P, ";
  const QString allMarks = oldCreditMarks ? "K, Z, N, P " : "N, P ";
  const QMap<int, QString> messages = {
    { 13, "Chybný výsledek zápočtu. Vyplňte pomlčku, rovná se, " + marks + "S nebo U." },
    { 14, "Chybný výsledek. Vyplňte pomlčku, 1-4, U nebo S." },
    { 15, "Chybný výsledek. Vyplňte pomlčku, " + marks + "1-4, U nebo S." },
    { 17, "Chybný výsledek. Vyplňte pomlčku, N, P, U nebo S." },
    { 18, "Chybný výsledek. Vyplňte pomlčku, 1-4, A-F, U nebo S." },
    { 19, "Chybný výsledek. Vyplňte pomlčku, " + marks + "1-4, A-F, U nebo S." },
    { 20, "Chybný výsledek. Vyplňte pomlčku, A, B nebo C." },
    { 22, "Chybný výsledek kolokvia. Vyplňte pomlčku, rovná se, N, P, S nebo U." },
    { 23, "Chybný výsledek. Vyplňte pomlčku, N, P, 1-4, U nebo S." },
    { 24, "Chybný výsledek. Vyplňte pomlčku, N, P, 1-4, A-F, U nebo S." },
    { 27, "Chybný výsledek. Doktorandům vyplňujte pomlčku, N, P nebo U." },
    { 28, "Chybný vysledek. Doktorandům vyplňte pomlčku, " + allMarks + "nebo U." },
    { 29, "Chybný výsledek. Vyplňte pomlčku, 1, 2, 3 nebo 4." },
    { 30, "Chybný výsledek. Vyplňte pomlčku, 1-4 nebo A-F." },
    { 31, "Chybný výsledek. Doktorandům vyplňujte pomlčku, N nebo P." },
    { 100, "Kód nebyl nalezen v číselníku." },
    { 102, "Nevyplněné body." },
    { 103, "Špatně vyplněné body." },
    { 104, "Špatně nastavené propadlé termíny." },
    { 105, "Nelze zadat výsledek uznáno." },
    { 106, "Výsledek není nastaven na neomluven." },
    { 108, "Chybí datum." },
    { 109, "Příliš velké datum." },
    { 110, "Datum mimo povolený rozsah." },
    { 115, "Nelze označit jako neomluven." },
    { 116, "Nevyplněno." },
    { 117, "Chybí nějaký výsledek." },
    { 120, "K některému z pokusů je připojena finalizovaná práce, před editací je potřeba ji odfinalizovat." },
    { 121, "Datum zkoušky leží v období, kdy měl student přerušeno." },
    { 122, "Předmět je již v daném roce splněn v jiném zápisu předmětu." },
    { 123, "Nesprávný výsledek ECTS." },
    { 124, "Datum je menší než 1.1.1992." },
  };
  return messages.value(code.toInt(), code);
}

// The last character is taken as the number of the attempt only if the rest is a known stem:
// "ZKDATUM3" splits into "ZKDATUM" and "3" and gives "datum 3. pokusu o zkoušku". A column without
// a description is returned under its own name.
QString DescribeExamColumn(const QString& field) {
  static const QMap<QString, QString> plain = { { "ZZAPVYSL", "výsledek zápočtu" },
                                                { "ZKVYSL", "výsledek zkoušky" },
                                                { "ZVYSLB", "výsledek body" },
                                                { "ZVYSLECTS", "výsledek ECTS" } };
  static const QMap<QString, QString> ofAttempt = { { "ZKVYSLB", "výsledek body u %1. pokusu o zkoušku" },
                                                    { "ZZDATUM", "datum %1. pokusu o zápočet" },
                                                    { "ZKDATUM", "datum %1. pokusu o zkoušku" },
                                                    { "ZZUCIT", "kdo u %1. pokusu o zápočet" },
                                                    { "ZKUCIT", "kdo u %1. pokusu o zkoušku" } };
  const QString stem = field.left(field.size() - 1);
  if (IsOneOf(field.right(1), "12345") && ofAttempt.contains(stem)) return ofAttempt[stem].arg(field.right(1));
  return plain.value(field, field);
}

namespace {

// The two lists run in parallel: the second code belongs to the second item. The checks made
// before the call throw the same type as a refusal by the database, so both reach the user through
// MessageOf.
struct Refused {  // by the rules of results; both lists are separated by "|"
  QString Codes = {}, Items = {};
};

// Each column of the attempts with the parameter that carries it.
std::vector<std::pair<QString, QString>> AttemptColumns() {
  // The prefixes are not symmetrical: ZKDATUM2 is carried by P_ZKDATUM2, but ZZDATUM2 by
  // P_ZDATUM2. The list serves both the comparison with the stored row and the copying back, so a
  // column added here takes part in both, and ValuesOf has to send its parameter.
  std::vector<std::pair<QString, QString>> columns;
  for (int attempt = 1; attempt <= kMostAttempts; ++attempt) {
    const QString n = QString::number(attempt);
    columns.emplace_back("ZKVYSLB" + n, "P_ZKVYSLB" + n);
    for (const QString what : { "VYSL", "DATUM", "UCIT", "POZN" }) {
      columns.emplace_back("ZK" + what + n, "P_ZK" + what + n);
      columns.emplace_back("ZZ" + what + n, "P_Z" + what + n);
    }
  }
  return columns;
}

// Holds references to the row and the options, so both must outlive it. It serves a single save.
class RowSave {
 public:
  RowSave(Dataset& row, const ResultSave& save);
  void Run();  // throws Refused or Error
  QStringList MessageOf(const Refused& refused, QString& firstField) const;
  // Filled while Run is under way, also through PostErrorList. Some remarks are added before the
  // commit, so they hold true only if Run returns normally.
  QStringList Notes;

 private:
  QVariantMap Key() const;
  void RequireDatesOfResults() const;
  void RefuseChangeOfColleague() const;
  void RestoreCredits();
  void TakeWritten(ParamList& written);

  Dataset& row_;
  const ResultSave& save_;
  GradingRules rules_;
};

RowSave::RowSave(Dataset& row, const ResultSave& save) : row_(row), save_(save) {
  const TParamsF& ofSubject = GetFacultyParams(row["XFAK"].Text());
  const TParamsF& ofStudent = GetFacultyParams(row["SFAK"].Text());
  // Letter grades need the setting at both faculties, that of the subject and that of the student,
  // while the old credit marks depend on the faculty of the subject alone.
  rules_ = { .LetterGrades = !ofSubject.pmAFRokOd.isEmpty() && !ofStudent.pmAFRokOd.isEmpty(),
             .OldCreditMarks = row["ZSKR2"].Text() < ofSubject.pmRokZapocetNP,
             .ByPoints = Settings().PointsGradingInstallations.Contains(InstallationCode) };
}

QVariantMap RowSave::Key() const {
  return { { "STUDY", row_["ZIDENT"].Value() }, { "MARX", row_["ZMARX"].Value() }, { "PART", row_["ZNSEM"].Value() } };
}

// A result belongs to the last attempt with a date: without any it would vanish unnoticed.
void RowSave::RequireDatesOfResults() const {
  // Unchanged, emptied and failed results pass without a date. When "2" is typed into ZKVYSL and
  // ZKDATUM1 to the last ZKDATUM are all empty, the save is refused with code 108 at ZKDATUM1.
  for (const auto& [result, date] : { std::pair("ZZAPVYSL", "ZZDATUM"), std::pair("ZKVYSL", "ZKDATUM") }) {
    if (!row_[result].Changed() || row_[result].IsNull() || IsFailedResult(row_[result].Text())) continue;
    bool dated = false;
    for (int n = 1; n <= kMostAttempts; ++n) dated = dated || !row_[date + QString::number(n)].IsNull();
    if (!dated) throw Refused{ "108", date + QString("1") };
  }
  // Points belong to a particular attempt, so a date at another one does not help: new points in
  // ZKVYSLB3 need ZKDATUM3.
  for (int n = 1; rules_.ByPoints && n <= kMostAttempts; ++n) {
    const Field &points = row_["ZKVYSLB" + QString::number(n)], &date = row_["ZKDATUM" + QString::number(n)];
    if (points.Changed() && !points.IsNull() && date.IsNull()) throw Refused{ "108", date.Name };
  }
}

void RowSave::RefuseChangeOfColleague() const {
  // "for update" locks the row until the transaction ends, so nobody can change it between this
  // comparison and the write. That is why it has to run inside the transaction.
  QueryRows stored =
      Rows("select * from ZKOUS where ZIDENT = :STUDY and ZMARX = :MARX and ZNSEM = :PART for update", Key());
  // Compares with the value the row had when it was read, not with the typed one; otherwise every
  // edit of the user would look like a conflict. A row deleted meanwhile comes back empty and ends
  // in the same error.
  const auto differs = [&](const QString& column) { return stored[column].Text() != row_[column].OldText(); };
  if (!stored.Empty() && !differs("ZPOVINN") && !differs("ZSPLSEM") &&
      std::ranges::none_of(AttemptColumns(), differs, &std::pair<QString, QString>::first))
    return;
  throw Error("Tuto zkoušku mezitím změnil jiný uživatel.\r\nVraťte své změny (F12) a otevřete okno znovu.");
}

// A recognised examination may have had other credits than its subject.
void RowSave::RestoreCredits() {
  const std::optional<int> credits = GetSubjectCreditsForStudy(row_);
  // Unknown credits do not stop the save: the recognition is still withdrawn, the stored credits
  // stay and the user gets a remark.
  if (!credits) {
    Notes
        << "Ruší se uznání, ale nelze upravit body, změnila se examinace předmětu, nebo se jedná o 2sem.předmět od léta";
    return;
  }
  if (const QString change = ChangeOfCredits(row_, *credits); !change.isEmpty()) Notes << change;
  const QString failure = "Celkový výsledek nelze zapsat do databáze";
  QVariantMap values = Key();
  values["BODY"] = *credits;
  // The total is set to zero before SumCreditsOfParts is called for it, so the two belong together
  // in this order.
  Change("update ZKOUS set ZBODY = :BODY, ZBODYCELK = 0 where ZIDENT = :STUDY and ZMARX = :MARX and ZNSEM = :PART",
         values, failure);
  SumCreditsOfParts(row_, failure);
}

void RowSave::TakeWritten(ParamList& written) {
  // The parameters are read after the call, so the row takes over whatever the procedure changed
  // in them, not what was typed.
  for (const auto& [column, param] : AttemptColumns()) row_[column].Set(written[param].Value);
  for (const QString name :
       { "VYSL", "ZAPVYSL", "VYSLECTS", "ZACOU", "POKUS", "DATUM", "SPLSEM", "REPAZ", "REPAK", "PUVDATUM" })
    row_["Z" + name].Set(written["P_" + name].Value);
  // Later attempts overwrite earlier ones, so the last one with points decides: 12 at the first
  // and 30 at the third give ZVYSLB 30. If none has points, ZVYSLB stays as it was.
  for (int n = 1; rules_.ByPoints && n <= kMostAttempts; ++n) {
    if (const Field& points = row_["ZKVYSLB" + QString::number(n)]; !points.IsNull())
      row_["ZVYSLB"].Set(points.Value());
  }
  // Works from the row, so the overall result and the attempts must already be in it.
  const ShownResults shown = SplitOverallResult(row_, row_["POCZZ"].AsInt(), row_["POCZK"].AsInt());
  row_["ZZAPVYSL"].Set(shown.Credit);
  row_["ZKVYSL"].Set(shown.Exam);
}

void RowSave::Run() {
  // Comes before the distribution, which needs a dated attempt to give the result to, and before
  // the transaction, so a missing date is refused without locking anything.
  RequireDatesOfResults();
  DistributeAttemptResults(row_, rules_);
  // Messages sent to PostErrorList are collected in the notes until Run ends; the former target
  // returns even when an exception is thrown.
  const QScopedValueRollback collected(PostErrorList, &Notes);
  DbTransaction together;
  RefuseChangeOfColleague();
  // Created before the procedure writes, because Follow is asked afterwards what the new result
  // changed.
  const ResultsInUse results(row_["ZIDENT"].AsInt(), row_["SSTAV"].Text());
  QStringList failure;
  // A result of 0 means that the call failed and the reason is in the collected text; any other
  // value but 1 is a refusal with codes and items. Both leave by an exception, so the commit is
  // not reached.
  WrittenExam written = ZavolejZapisVysledek(row_, true, &failure);
  if (written.Result == 0) throw Error(failure.join("\r\n"));
  if (written.Result != 1) throw Refused{ written.Codes, written.Items };

  // The row still has its old value here, and the new one is taken from the reply, since the
  // database may decide otherwise than the user typed. Going from "U" to anything else restores
  // the credits; the timetable is touched only if the reply really says "U".
  const QString before = row_["ZSPLSEM"].OldText();
  const QString now = written.Values["P_SPLSEM"].Value.toString();
  if (before == "U" && now != "U") RestoreCredits();
  if (save_.LeavesTimetable && now == "U") DeleteFromTimetable(TimetableEntryOf(row_));
  // Every save in a locked period goes into the history: this attempt and date never equal the former ones.
  ExamResultChange change = ResultBeforeChange(row_, row_["SZAMSKRSEM"].Text());
  change.Now = { written.Values["P_VYSL"].Value.toString(), "?", "21.08.2013" };
  LogLockedExamResultChange(change);
  // Recomputing is needed only when the fulfilment changed; a corrected date or examiner alone
  // does not cause it.
  if (save_.RecomputesFulfilment && now != before)
    CheckPrerequisites({ .Study = row_["ZIDENT"].AsInt(), .Recompute = true });
  const QString averageChanged = results.Follow();
  // The row is changed before the commit. Should the commit fail, the caller puts the typed values
  // back, so the row never shows a result that was not stored.
  TakeWritten(written.Values);
  together.Commit();
  if (!averageChanged.isEmpty()) Notes << averageChanged;
  CurrentFilters[tbZKOUS].Zmeneno = true;
}

// The field of the first code is handed out through firstField; with no codes it stays untouched
// and only the heading is returned.
QStringList RowSave::MessageOf(const Refused& refused, QString& firstField) const {
  QStringList lines{ "Editace záznamu se nezdařila:", "" };
  const QStringList codes = refused.Codes.split('|', Qt::SkipEmptyParts);
  for (qsizetype i = 0; i < codes.size(); ++i) {
    const QString item = refused.Items.section('|', i, i).toUpper();
    // The names used in refusals are turned into the columns of the grid: "ZZVYSL1" becomes
    // ZZAPVYSL and "ZVYSL" becomes ZKVYSL. Two attempts refused for the same reason can thus give
    // the same line, and a line equal to the one before it is dropped.
    const QString field = item.startsWith("ZZVYSL") ? "ZZAPVYSL" : item == "ZVYSL" ? "ZKVYSL" : item;
    const QString line = DescribeExamColumn(field) + ": " + ExamErrorMessage(codes[i], rules_.OldCreditMarks);
    if (line != lines.last()) lines << line;
    if (i == 0) firstField = field;
  }
  return lines;
}

}  // namespace

// The window may have been open for hours, and a colleague has ended or interrupted the study since.
static void FollowStudy(Dataset& row) {
  // Thrown before SaveExamResultRow enters its try block, so this error goes on to the caller and
  // is not shown here.
  if (const QString why = WhyOutOfReach(row["ZIDENT"].Value()); !why.isEmpty()) throw Error(why);
  QueryRows study = Rows("select SSTAV, SDSTAV, SZAMSKRSEM from STUDIUM where SIDENT = :STUDY",
                         { { "STUDY", row["ZIDENT"].Value() } }, "Nepodařilo se zjistit stav studia.");
  // Copies every selected column by its name, so a column added to the query must also exist in
  // the row. The later question about an ended study and the parameters of the write both use
  // these fresh values.
  for (const Field* field : study.Fields()) row[field->Name].Set(field->Value());
}

// Gives the first changed date strictly before the limit, credit before examination, or an empty
// name. Dates already stored are not questioned again, and an invalid limit switches the check
// off.
static QString DateBefore(const QDate& first, Dataset& row) {
  for (const QString part : { "ZZDATUM", "ZKDATUM" }) {
    for (int n = 1; first.isValid() && n <= kMostAttempts; ++n) {
      const Field& date = row[part + QString::number(n)];
      if (date.Changed() && !date.IsNull() && date.AsDay() < first) return date.Name;
    }
  }
  return {};
}

// The results of September are still typed in October, when the subject that was failed is enrolled again. A part of
// the state examination is taken again in September already.
static bool IsOpenInFormerYear(Dataset& row) {
  // Looks for another enrolment of the same subject, hence the different ZMARX, one year back and
  // not fulfilled: for ZSKR 2013 that is ZSKR2 2012.
  return Value(R"(
    select count(*) from ZKOUS
     where ZIDENT = :STUDY and ZPOVINN = :SUBJECT and ZMARX <> :MARX and ZSPLSEM = 'N' and ZSKR2 = :FORMER
       and ZTYP not in ('1', '2', '3', 'D', 'I', 'M', 'P', 'R'))",
               { { "STUDY", row["ZIDENT"].Value() },
                 { "SUBJECT", row["ZPOVINN"].Value() },
                 { "MARX", row["ZMARX"].Value() },
                 { "FORMER", QString::number(row["ZSKR"].AsInt() - 1) } },
               "Nepodařilo se zjistit dřívější zápis předmětu.")
             .toInt() > 0;
}

// Else its day is only corrected.
static bool IsOfAnotherTerm(const Field& date) {
  // The distance counts in both directions. An invalid date gives a distance of 0, so a date that
  // was cleared or newly filled in is not of another term.
  return std::abs(date.OldValue().toDate().daysTo(date.AsDay())) > kDaysOfOneTerm;
}

// Who types the protocol of the next term as he did that of the first one would replace a failure.
static QString DateOfReplacedFailure(Dataset& row) {
  for (const auto& [part, allowed] : { std::pair(QString("ZZ"), "POCZZ"), std::pair(QString("ZK"), "POCZK") }) {
    // Stops before the last allowed attempt, since after that one there is no further column to
    // point the user to. With three allowed, a failed second attempt with an empty third date is
    // questioned when its own date moves by more than a term.
    for (int n = 1; n < row[allowed].AsInt(); ++n) {
      const Field& date = row[part + "DATUM" + QString::number(n)];
      const bool isLast = row[part + "DATUM" + QString::number(n + 1)].IsNull();
      const bool failed = IsFailure(row[part + "VYSL" + QString::number(n)].OldText()) && !date.OldText().isEmpty();
      if (isLast && failed && IsOfAnotherTerm(date)) return date.Name;
    }
  }
  return {};
}

// Since the window has read it: what was typed there is still being corrected.
static bool WasSavedHere(Dataset& row) {
  const QVariant saved =
      Value("select ZDT from ZKOUS where ZIDENT = :STUDY and ZMARX = :MARX and ZNSEM = :PART",
            { { "STUDY", row["ZIDENT"].Value() }, { "MARX", row["ZMARX"].Value() }, { "PART", row["ZNSEM"].Value() } },
            "Nepodařilo se zjistit, kdy byl výsledek zapsán.");
  // TakeWritten does not refresh ZDT in the row, so once a save has given the record a new ZDT,
  // the two differ and further corrections are not questioned as results of another term.
  return saved != row["ZDT"].Value();
}

// The only result belongs to the last attempt. Who takes back one that was entered at the wrong student would leave its
// result to the failure before it; so would who types that of the next term and forgets its day.
static QString ResultLeftToFailure(Dataset& row, QString& day) {
  const bool byPoints = Settings().PointsGradingInstallations.Contains(InstallationCode);
  const std::tuple<QString, const char*, const char*> parts[] = { { "ZZ", "ZZAPVYSL", "POCZZ" },
                                                                  { "ZK", "ZKVYSL", "POCZK" } };
  for (const auto& [part, result, allowed] : parts) {
    const Field& typed = row[result];
    // Nothing can be left to a failure if the result is itself one, or has just been emptied or
    // set to "=" or "U".
    if (IsFailure(typed.Text()) || (typed.Changed() && (typed.IsNull() || IsOneOf(typed.Text(), "=U")))) continue;
    for (int n = 1; n < kMostAttempts; ++n) {
      const Field &date = row[part + "DATUM" + QString::number(n)],
                  &next = row[part + "DATUM" + QString::number(n + 1)];
      const bool failed = IsFailure(row[part + "VYSL" + QString::number(n)].OldText()),
                 hasOwn = byPoints && part == "ZK" && !row["ZKVYSLB" + QString::number(n)].IsNull();
      // Only the last dated attempt is of interest, and only if it had failed. An examination with
      // its own points is passed over, as its result does not depend on the shared column.
      if (!failed || hasOwn || date.IsNull() || !next.IsNull()) continue;
      // The result was typed, the day was not, a further attempt is allowed and the day is more
      // than a term old. The query of WasSavedHere stands last so that it runs only when all the
      // rest holds.
      const bool ofNextTerm = typed.Changed() && !date.Changed() && n < row[allowed].AsInt() &&
                              date.AsDay().addDays(kDaysOfOneTerm) < Clock().date() && !WasSavedHere(row);
      // The other case is a removed attempt: the first failed, the second passed with "2", and now
      // the second date is cleared while the result stays. The "2" would then fall to the first
      // attempt.
      if (!ofNextTerm && (typed.Changed() || next.OldText().isEmpty())) continue;
      day = date.Text();
      return typed.Name;
    }
  }
  return {};
}

// A later attempt makes a failure of the one before. Whoever types the protocol of the next term into the row of a
// neighbour would take away what he has passed, or replace it where he takes it for his first attempt. So would a late
// protocol of an earlier term, unless the pass moves on to the next attempt.
static QString DateAfterPass(Dataset& row, int& passed) {
  for (const auto& [part, result] : { std::pair(QString("ZZ"), "ZZAPVYSL"), std::pair(QString("ZK"), "ZKVYSL") }) {
    // The counter is the caller's variable, so on return it tells which attempt was the passed
    // one. It has a meaning only together with a returned name.
    for (passed = 1; passed < kMostAttempts; ++passed) {
      const QString before = row[part + "VYSL" + QString::number(passed)].OldText();
      const Field &date = row[part + "DATUM" + QString::number(passed)],
                  &next = row[part + "DATUM" + QString::number(passed + 1)];
      const QDate day = date.OldValue().toDate();
      if (before.isEmpty() || IsFailure(before) || before == "=" || day.isNull() || date.IsNull()) continue;
      // The pass moves on when its former day now stands at the next attempt and the result is
      // unchanged. A pass of 12 January stays whole if 5 December is typed into the first date and
      // 12 January into the second.
      const bool changed = row[result].Changed(), movesOn = next.AsDay() == day && !changed;
      // A newly added next date is questioned even if the result stays the same; a date that was
      // stored there before is not.
      if (!next.IsNull() && next.OldText().isEmpty() && !movesOn) return next.Name;
      if (changed && IsOfAnotherTerm(date) && !WasSavedHere(row)) return date.Name;
    }
  }
  return {};
}

ResultSaved SaveExamResultRow(Dataset& row, const ResultSave& save) {
  // Comes first because the questions below need the current state of the study. A refused
  // question ends the save with nothing written, and where it concerned a particular column,
  // FaultyField names it.
  FollowStudy(row);
  const QString question =
      "Protože se zkouška označuje jako Uznaná, bude\r\nstudentovi pro ak. rok/sem. %1/%2 vymazána z rozvrhu. Souhlasíte";
  if (save.LeavesTimetable && !AskIcon(question.arg(row["ZSKR"].Text(), row["ZSEM"].Text()))) return {};
  const QString exam = row["ZSKR"].Text() + "/" + row["ZSEM"].Text() + " " + row["ZPOVINN"].Text();
  if (!ConfirmChangeAfterEnd(row["SSTAV"].Text(), exam, "Opravdu chcete změnit výsledek zkoušky")) return {};
  const QString early = DateBefore(FirstDayOfResults(row["ZSKR"].Text()), row),
                before = "%1: %2 je dřív, než byl předmět zapsán (%3).\r\nJe to datum správně";
  if (!early.isEmpty() && !AskYesNo(before.arg(DescribeExamColumn(early), row[early].Text(), exam), true))
    return { .FaultyField = early };
  const int year = row["ZSKR"].AsInt();
  // Asked only if the date passed the stricter check above and the subject is not being
  // recognised. For ZSKR 2013 a date of 20 September 2013 lies before 1 October and may belong to
  // 2012/2013.
  const QString former = early.isEmpty() && !save.LeavesTimetable ? DateBefore(QDate(year, 10, 1), row) : QString();
  const QString again =
      "%1: %2 je ještě z akad. roku %3/%4, kde má student tento předmět nesplněný.\r\nOpravdu výsledek patří k zápisu %5";
  // The database is asked only when there is such a date. The first arg call fills %1 and %2
  // together; the following ones then take %3, %4 and %5 in turn, so their order must be kept.
  if (!former.isEmpty() && IsOpenInFormerYear(row) &&
      !AskYesNo(again.arg(DescribeExamColumn(former), row[former].Text()).arg(year - 1).arg(year).arg(exam), true))
    return { .FaultyField = former };
  const QString failure = DateOfReplacedFailure(row),
                replaced =
                    "%1: %2 by nahradilo neúspěšný pokus z %3. Nový pokus patří do dalších sloupců.\r\n"
                    "Opravdu chcete neúspěšný pokus přepsat";
  if (!failure.isEmpty() &&
      !AskYesNo(replaced.arg(DescribeExamColumn(failure), row[failure].Text(), row[failure].OldText()), true))
    return { .FaultyField = failure };
  int passed = 0;
  // The returned column decides the wording. With a passed first attempt, ZKDATUM1 means that it
  // would be overwritten, ZKDATUM2 that another attempt would follow it.
  const QString next = DateAfterPass(row, passed),
                lost = "%1: pokus z %2 byl úspěšný (%3)." +
                       QString(
                           next.endsWith(QString::number(passed))
                               ? "\r\nOpravdu ho chcete přepsat"
                               : " Zápisem dalšího pokusu by se stal neúspěšným.\r\nOpravdu chcete další pokus zapsat");
  // Takes the part, "ZZ" or "ZK", from the returned name, so it may be called only after that name
  // proved not to be empty.
  const auto ofPassed = [&](const char* what) { return row[next.left(2) + what + QString::number(passed)].OldText(); };
  if (!next.isEmpty() && !AskYesNo(lost.arg(row["ZTPOVINN"].Text(), ofPassed("DATUM"), ofPassed("VYSL")), true))
    return { .FaultyField = next };
  QString day;
  const QString left = ResultLeftToFailure(row, day),
                passes =
                    "Pokus z %1 byl neúspěšný. Bez data dalšího pokusu by měl výsledek %2.\r\n"
                    "Opravdu byl pokus z %1 úspěšný";
  if (!left.isEmpty() && !AskYesNo(passes.arg(day, row[left].Text()), true)) return { .FaultyField = left };
  // Must be taken before Run, which changes the row while distributing results and taking over the
  // reply. Without it a refused save would leave the user with values he did not type.
  Dataset::KeptEdit typed(row);
  // Stands outside the try block because the handlers and the remarks at the end still need it.
  RowSave saving(row, save);
  ResultSaved outcome;
  try {
    saving.Run();
    outcome.Stored = true;
  } catch (const Refused& refused) {
    typed.PutBack();
    ShowMsgLarge(saving.MessageOf(refused, outcome.FaultyField).join("\r\n"));
  } catch (const Error& error) {
    typed.PutBack();
    ShowError(error.Text);
  }
  // After a failure the remarks would speak of changes that were rolled back, so they are left
  // out.
  if (outcome.Stored && !saving.Notes.isEmpty()) ShowMsg(saving.Notes.join("\r\n"));
  return outcome;
}
