/*
 * Turns the rows of ZKOUS for one study into the working set of a check, and selection lines into
 * text and back. LoadExamRecords reads the rows in an order that keeps the parts of one enrolment
 * together; MakeExamLines filters or sorts them by mode and joins two parts into one line.
 * ReadSelectionLine and WriteSelectionLine share one layout of columns, so a change to one needs
 * the same change in the other.
 */
#include "domain/checks/exam_lines.h"

#include "common/sql/statements.h"
#include "common/text/text_functions.h"

bool ExamRecord::IsAfter(const QDateTime& limit) const {
  return limit.isValid() && (Date.isValid() ? Date : Enrolled) > limit;
}

bool ExamRecord::IsBy(const QDateTime& limit) const {
  return limit.isNull() || ((Date.isValid() || Enrolled.isValid()) && !IsAfter(limit));
}

static ExamRecord ReadExamRecord(Dataset& row) {
  bool known = false;
  const int yearOfStudy = row["ZROC"].Text().toInt(&known);
  return { .Subject = row["ZPOVINN"].Text().trimmed(),
           .Pair = row["ZMARX"].Text(),
           .Type = row["ZTYP"].Text().trimmed(),
           .Part = row["ZNSEM"].Text().toInt(),
           .Year = row["ZSKR"].Text().toInt(),
           .Semester = row["ZSEM"].Text().toInt(),
           .MovedTo = row["ZSKR2"].Text().toInt(),
           .YearOfStudy = known ? yearOfStudy : -1,
           .Credits = row["ZBODY"].AsInt(),
           .TotalCredits = row["ZBODYCELK"].AsInt(),
           .Result = row["ZVYSL"].AsLetter(),
           .CreditResult = row["ZZAPVYSL"].AsLetter(),
           .Attempt = row["ZVT"].Text().toInt(),
           .CreditAttempt = row["ZZAPVT"].Text().toInt(),
           .SemesterResult = row["ZSPLSEM"].AsLetter(),
           .Fulfilment = row["ZSPLCELK"].AsLetter(),
           .AllParts = row["ZSPLVSESEM"].AsLetter(),
           .RequisitesWaived = !row["ZUZNANEREQ"].IsNull(),
           .Date = row["ZDATUM"].AsDate(),
           .Enrolled = row["ZDZAPIS"].AsDate() };
}

ExamRecords LoadExamRecords(int study, const QString& condition, bool forUpdate) {
  QString sql = R"(
    select ZPOVINN, ZMARX, ZTYP, ZNSEM, ZSKR, ZSEM, ZSKR2, ZROC, ZBODY, ZBODYCELK, ZVYSL, ZZAPVYSL, ZVT, ZZAPVT,
           ZSPLSEM, ZSPLCELK, ZSPLVSESEM, ZUZNANEREQ, ZDATUM, ZDZAPIS
      from ZKOUS z1
     where ZIDENT = :STUDY)";
  // The brackets keep an "or" in the condition from letting in rows of other studies.
  if (!condition.isEmpty()) sql += " and (" + condition + ")";
  sql += forUpdate ? " order by ZMARX, ZNSEM for update" : " order by ZMARX, ZNSEM";
  ExamRecords records;
  for (Dataset& row : Rows(sql, { { "STUDY", study } })) records.push_back(ReadExamRecord(row));
  return records;
}

// A subject that is finished in two parts is fulfilled by a day only when both parts are.
static void KeepFulfilled(ExamRecords& records, const QDateTime& until) {
  // Whole pairs are dropped: if the second part came after the day, its Pair is in this set and
  // the first part goes too. So the set must be complete before anything is erased.
  QSet<QString> late;
  for (const ExamRecord& record : records) {
    if (!record.IsBy(until)) late << record.Pair;
  }
  std::erase_if(records,
                [&](const ExamRecord& record) { return record.Fulfilment != 'S' || late.contains(record.Pair); });
}

static ExamLine LineOf(const ExamRecord& first, const ExamRecord& last) {
  const bool withoutExamination = first.Type == "-" || first.Type == "--";
  const auto day = [&](const ExamRecord& record) {
    return (withoutExamination ? record.Enrolled : record.Date).date();
  };
  // A move to the record's own year counts as none: for Year 2023 the values 2023 and 2024 give
  // 2024, while 2023 twice gives 0.
  const int movedTo = std::max(first.MovedTo, last.MovedTo);
  return { .Subject = first.Subject,
           .Fulfilment = first.Fulfilment.toUpper(),
           .Credits = first.TotalCredits,
           .Date = std::max(day(first), day(last)),
           .Synthetic = false,
           .Pair = first.Pair,
           .Type = first.Type,
           .Year = first.Year,
           .Semester = first.Semester,
           .MovedTo = movedTo == first.Year ? 0 : movedTo,
           .YearOfStudy = first.YearOfStudy,
           .Result = last.Result };
}

ExamLines MakeExamLines(ExamRecords records, QChar mode, const QDateTime& until) {
  if (mode == 'S') KeepFulfilled(records, until);
  if (mode == '*') {
    // Part is the last key, so that the second part still stands behind the first for the joining
    // below.
    std::ranges::stable_sort(records, {}, [](const ExamRecord& record) {
      return std::tie(record.Subject, record.Year, record.Semester, record.Part);
    });
  }
  ExamLines lines;
  for (size_t at = 0; at < records.size(); ++at) {
    const ExamRecord& first = records[at];
    // A type of two characters stands for two parts. When the next record is of the same subject
    // it supplies the result, and ++at skips it; a first part without a second gives a line by
    // itself.
    const bool merged = first.Type.size() == 2 && at + 1 < records.size() && records[at + 1].Subject == first.Subject;
    lines.push_back(LineOf(first, merged ? records[++at] : first));
  }
  return lines;
}

ExamLines LoadExamRecordLines(const ExamLinesQuery& query) {
  return MakeExamLines(LoadExamRecords(query.Study, query.Condition), query.Mode, query.Until);
}

SelectionLine ReadSelectionLine(const QString& text) {
  // The mark is cut off first, else "INF110@" would give the subject "INF110@". Columns past the
  // end of a short text read as empty, so the semester of a bare code becomes 0.
  const bool marked = text.endsWith('@');
  const QString line = marked ? text.chopped(1) : text;
  return { .Subject = line.left(10).trimmed(),
           .Pair = line.mid(10, 5).trimmed(),
           .Semester = line.mid(15, 1).toInt(),
           .Carried = line.mid(16, 1).trimmed(),
           .DoctoralItem = line.mid(17, 10).trimmed(),
           .IgnoreRequisites = marked };
}

QString WriteSelectionLine(const SelectionLine& line) {
  const QString semester = line.Semester ? QString::number(line.Semester) : QString();
  const QString text = PadOrCut(line.Subject, 10) + PadOrCut(line.Pair, 5) + PadOrCut(semester, 1) +
                       PadOrCut(line.Carried, 1) + line.DoctoralItem;
  // Trimming turns a line without further members back into the bare code. It cuts leading blanks
  // as well, so Subject must not be empty or the columns would shift.
  return text.trimmed() + (line.IgnoreRequisites ? "@" : "");
}
