/*
 * Builds rows of ZKOUS from enrolment lines and writes them, one study at a time.
 * GenerateExamRecords has the lines checked and passes the rest to WriteWithRetries, which runs
 * InsertEnrolledSubjects in one transaction per try. There the lock of NextExamPairNumber comes
 * first, because both the new numbers and the search for subjects enrolled meanwhile depend on it.
 * NewExamColumns fills a map keyed by column name, into which LoadExamAttempts puts what an
 * earlier record hands over. TakeOverAttempts uses the same loader to update rows that exist
 * already.
 */
#include "programs/student/exams/exam_records.h"

#include <QThread>

#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "common/text/text_functions.h"
#include "domain/checks/enrolment_check.h"
#include "domain/checks/requisites.h"
#include "domain/rules/exam_conditions.h"
#include "platform/house.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

// ---- attempts of an earlier record

// What was fulfilled before counts as recognised in the new record.
static QString AsRecognised(const QString& fulfilment) { return fulfilment == "S" ? "U" : fulfilment; }

// Values go under the same column names and replace what the map holds, so an earlier result wins
// over the default of a new record.
static void CopyColumns(Dataset& earlier, const QStringList& names, QVariantMap& columns) {
  for (const QString& name : names) columns[name] = earlier[name].Value();
}

// Returns the date of the last of them.
static QVariant CopyAttempts(Dataset& earlier, const QString& part, QVariantMap& columns) {
  QVariant latest;
  for (const QChar n : QString("12345")) {
    CopyColumns(earlier, { part + "VYSL" + n, part + "UCIT" + n, part + "POZN" + n, part + "DATUM" + n }, columns);
    // The highest attempt that has a date wins, not the latest date. With dates in attempts 1 and
    // 2 it is that of attempt 2; with none the result is an empty value.
    if (const Field& date = earlier[part + "DATUM" + n]; !date.IsNull()) latest = date.Value();
  }
  return latest;
}

static QVariant CopyCreditAttempts(Dataset& earlier, QVariantMap& columns) {
  CopyColumns(earlier, { "ZZAPVYSL", "ZZAPVT" }, columns);
  columns["ZZAPSPLSEM"] = AsRecognised(earlier["ZZAPSPLSEM"].Text());
  return CopyAttempts(earlier, "ZZ", columns);
}

static QVariant CopyExamAttempts(Dataset& earlier, QVariantMap& columns) {
  CopyColumns(earlier, { "ZKVYSLB1", "ZKVYSLB2", "ZKVYSLB3", "ZKVYSLB4", "ZKVYSLB5" }, columns);
  CopyColumns(earlier, { "ZVYSL", "ZPOKUS", "ZVT", "ZVYSLB", "ZZKVYSL" }, columns);
  columns["ZZKSPLSEM"] = AsRecognised(earlier["ZZKSPLSEM"].Text());
  return CopyAttempts(earlier, "ZK", columns);
}

// The insert replaces keys that are already there, so it must follow the defaults of
// NewExamColumns to bring the credits down to 0.
static void MakeDifferential(QVariantMap& columns) {
  columns.insert({ { "ZBODY", 0 }, { "ZBODYCELK", 0 }, { "ZSIGN", "R" } });
}

// Expects ZIDENT in the map, as that is the study it searches. ZSPLSEM is written only when
// something is handed over, and TakeOverAttempts relies on that. The mark of a differential record
// and ZSKR0 are set before this is decided, so a new record gets them even if no attempt is taken.
static void LoadExamAttempts(const EnrolmentLine& line, int part, QVariantMap& columns) {
  const QVariantMap key{ { "STUDY", columns["ZIDENT"] },
                         { "SUBJECT", line.Subject.Code },
                         { "MARX", line.Pair },
                         { "PART", QString::number(part) } };
  QueryRows earlier =
      Rows("select * from ZKOUS where ZIDENT = :STUDY and ZPOVINN = :SUBJECT and ZMARX = :MARX and ZNSEM = :PART", key);
  if (earlier.Empty()) return;
  if (earlier["ZSIGN"].Text() == "R") MakeDifferential(columns);
  const bool fulfilled = IsOneOf(earlier["ZSPLSEM"].Text(), "SU");
  // Positions in the type are counted from 1, one character for each part: for part 2 of "#*" it
  // is "*". Only such a part, still unfulfilled, can hand over one half of its examination.
  const bool hasBothKinds = earlier["ZSPLSEM"].Text() == "N" && IsOneOf(GetCharAt(line.Subject.Type, part), "#*X");
  columns["ZSKR0"] = earlier["ZSKR"].Value();
  if (fulfilled) {
    CopyCreditAttempts(earlier, columns);
    CopyExamAttempts(earlier, columns);
    columns["ZDATUM"] = earlier["ZDATUM"].Value();
  } else if (hasBothKinds && IsOneOf(earlier["ZZAPSPLSEM"].Text(), "SU")) {
    // Only the credit test was passed. Its attempts are handed over, its result becomes that of
    // the record, and the examination itself starts with no attempts.
    columns["ZDATUM"] = CopyCreditAttempts(earlier, columns);
    columns["ZVYSL"] = earlier["ZZAPVYSL"].Value();
  } else if (hasBothKinds && !IsOneOf(earlier["ZVYSL"].Text(), "-4=FKNZ")) {
    columns["ZDATUM"] = CopyExamAttempts(earlier, columns);
  } else {
    return;
  }
  // A half that was handed over leaves the semester unfulfilled; only a record fulfilled before
  // becomes "U".
  columns["ZSPLSEM"] = fulfilled ? "U" : "N";
  columns["ZSPLCELK"] = "N";
}

// ---- one record

static QString YearOfStudyOf(const ExamEnrolment& enrolment, const EnrolmentLine& line) {
  // A year of study given for the whole enrolment applies to each subject without a query.
  if (enrolment.YearOfStudy != "?") return enrolment.YearOfStudy;
  const QVariantMap key{ { "STUDY", enrolment.Study },
                         { "SUBJECT", line.Subject.Code },
                         { "SKR", QString::number(enrolment.Year) },
                         { "SEM", QString::number(line.Semester) } };
  // The row with the semester of the line sorts first, and another semester serves if there is
  // none. For a line in semester 2 with only a row for semester 1, the year comes from that row.
  // An empty year or "0" gives way to the usual one.
  const QString given = Value(R"(
    select PROC from PZAPIS_TMP
     where PZSIDENT = :STUDY and PZPOVINN = :SUBJECT and PZSKR = :SKR
     order by case when PZSEMZAC = :SEM then 0 else 1 end, PZSEMZAC)",  // the catalogue may have changed the semester
                              key)
                            .toString();
  return given.isEmpty() || given == "0" ? enrolment.UsualYearOfStudy : given;
}

// Who has failed a subject whose requisites were waived for him does not need them when he enrols it again.
static bool WereRequisitesWaived(int study, const QString& subject) {
  // An aggregate returns one row even if nothing matches, and its value is then null. Not null
  // therefore means that at least one such enrolment exists.
  return !Value("select min(1) from ZKOUS where ZIDENT = :STUDY and ZPOVINN = :SUBJECT and ZUZNANEREQ = 'T'",
                { { "STUDY", study }, { "SUBJECT", subject } })
              .isNull();
}

QVariantMap NewExamColumns(const ExamEnrolment& enrolment, const EnrolmentLine& line, int part) {
  const CatalogueSubject& subject = line.Subject;
  const bool first = part == 1;
  // A credit study takes ECTS credits for both parts, the installation named here only for the
  // first.
  const bool ects = enrolment.CreditStudy || (first && AtInstallation(Settings().InstallationC));
  // The condition adds 0 or 1. For an enrolment in 2023 that begins in semester 2, part 2 gets the
  // year 2024 and semester 3 - 2 = 1; if it begins in semester 1, part 2 stays in 2023 with
  // semester 2.
  const QString year = QString::number(enrolment.Year + (!first && line.Semester != 1));
  const QString yearOfStudy = YearOfStudyOf(enrolment, line);
  const auto unexamined = [&](int which) { return GetCharAt(subject.Type, which) == '-'; };
  // Only the first part bears the waiver. The earlier enrolments are searched only if the
  // prerequisites apply at all.
  const bool waived = first && (!PrerequisitesApply({ enrolment.Study, subject.Code, enrolment.Year, line.Semester }) ||
                                WereRequisitesWaived(enrolment.Study, subject.Code));
  // The state of a record without attempts. The total of credits stands in the first part, and the
  // second has 0 there. A part whose type has "-" counts as fulfilled from the start, but the
  // subject as a whole only if that is true of all its parts.
  QVariantMap columns{
    { "ZIDENT", enrolment.Study },
    { "ZPOVINN", subject.Code },
    { "ZCISPR", subject.OldCode },
    { "ZTYP", subject.Type },
    { "ZNSEM", QString::number(part) },
    { "ZSKR", year },
    { "ZSKR2", year },
    { "ZSEM", QString::number(first ? line.Semester : 3 - line.Semester) },
    { "ZROC", yearOfStudy },
    { "ZROC2", yearOfStudy },
    { "ZBODY", (ects ? subject.PartEctsCredits : subject.PartCredits).at(size_t(part - 1)) },
    { "ZBODYCELK", !first ? 0
                   : ects ? subject.EctsCredits
                          : subject.Credits },
    { "ZDZAPIS", Clock().date() },
    { "ZSIGN", line.GroupMark.isNull() ? QString() : QString(line.GroupMark) },
    { "ZSIGNR", line.Attempt > 1 ? QString::number(line.Attempt) : QString() },
    { "ZUZNANEREQ", waived ? "T" : "" },
    { "ZPHDPOVID", line.DoctoralItem.toLongLong() > 0 ? QVariant(line.DoctoralItem.toLongLong()) : QVariant() },
    { "ZVYSL", "-" },
    { "ZPOKUS", "0" },
    { "ZVT", "0" },
    { "ZSPLSEM", unexamined(part) ? "S" : "N" },
    { "ZSPLCELK", unexamined(1) && (PartsOf(line) == 1 || unexamined(2)) ? "S" : "N" },
  };
  // Both steps overwrite defaults, so they have to come after the map is filled.
  if (line.Differential) MakeDifferential(columns);
  if (!line.Pair.isEmpty()) LoadExamAttempts(line, part, columns);
  return columns;
}

// The subquery finds the pair by its first part, as the second may lie in another academic year.
// If the subject was enrolled more than once in that semester, the lowest number is taken. A part
// with any result or attempt is left out, so nothing entered since is overwritten.
static QueryRows PartsWithoutAttempts(const ExamEnrolment& enrolment, const EnrolmentLine& line) {
  return Rows(R"(
    select ZMARX, ZNSEM from ZKOUS
     where ZIDENT = :STUDY
       and ZMARX = (select min(ZMARX) from ZKOUS z
                     where ZIDENT = :STUDY and ZPOVINN = :SUBJECT and ZTYP = :TYPE and ZSKR = :SKR and ZSEM = :SEM
                       and ZNSEM = '1')
       and ZSPLSEM = 'N' and ZVYSL = '-' and nvl(ZVT, 0) = 0 and nvl(ZZAPVT, 0) = 0
     order by ZNSEM)",
              { { "STUDY", enrolment.Study },
                { "SUBJECT", line.Subject.Code },
                { "TYPE", line.Subject.Type },
                { "SKR", QString::number(enrolment.Year) },
                { "SEM", QString::number(line.Semester) } });
}

bool TakeOverAttempts(const ExamEnrolment& enrolment, const EnrolmentLine& line, const QDateTime& stamp) {
  if (line.Pair.isEmpty()) return false;
  // Both parts change together or not at all: an error in the second leaves the first as it was.
  DbTransaction together;
  bool fulfilled = false;
  for (Dataset& part : PartsWithoutAttempts(enrolment, line)) {
    // Starts with the study alone, so the map afterwards holds just the columns to be updated and
    // no defaults that would overwrite the row.
    QVariantMap values{ { "ZIDENT", enrolment.Study } };
    LoadExamAttempts(line, part["ZNSEM"].AsInt(), values);
    // No ZSPLSEM means that the earlier record had nothing to hand over for this part. The other
    // part is still tried.
    if (!values.contains("ZSPLSEM")) continue;
    fulfilled = true;
    QStringList columns;
    // The list is made before the values for the condition join the map; otherwise PAIR, PART and
    // the others would be taken for columns of ZKOUS.
    for (const QString& column : values.keys()) columns << column + " = :" + column;
    values.insert({ { "PAIR", part["ZMARX"].Value() },
                    { "PART", part["ZNSEM"].Value() },
                    { "LOGIN", CurrentLogin },
                    { "STAMP", stamp } });
    Change("update ZKOUS set ZKDO = :LOGIN, ZDT = :STAMP, " + columns.join(", ") +
               " where ZIDENT = :ZIDENT and ZMARX = :PAIR and ZNSEM = :PART",
           values);
  }
  together.Commit();
  return fulfilled;
}

int NextExamPairNumber(int study) {
  // Others can still read the table, but cannot change it until the transaction ends, so two users
  // cannot get the same number.
  Change("lock table ZKOUS in share row exclusive mode");
  // A study without records gives an empty text and so 0. The caller adds 1 before the first use.
  return Value("select max(ZMARX) from ZKOUS where ZIDENT = :STUDY", { { "STUDY", study } }).toString().toInt();
}

QStringList DropEnrolledMeanwhile(const ExamEnrolment& enrolment, EnrolmentLines& lines) {
  const QString year = QString::number(enrolment.Year);
  QStringList findings;
  for (Dataset& exam :
       Rows("select ZPOVINN, ZSEM from ZKOUS where ZIDENT = :STUDY and ZSKR = :SKR and ZNSEM = '1' order by ZMARX",
            { { "STUDY", enrolment.Study }, { "SKR", year } })) {
    const QString subject = exam["ZPOVINN"].Text();
    // The year is already fixed by the query, so code and semester suffice. A line for the same
    // subject in the other semester stays.
    const auto isSame = [&](const EnrolmentLine& line) {
      return line.Subject.Code == subject && line.Semester == exam["ZSEM"].AsInt();
    };
    // Several records of one subject give a single finding, as the first of them has already taken
    // the lines out.
    if (std::erase_if(lines, isSame) > 0)
      findings << subject + " - mezitím jej zapsal jiný uživatel do " + year + "/" + exam["ZSEM"].Text();
  }
  return findings;
}

QStringList DifferencesToRepeat(int study) {
  QStringList subjects;
  // Only the highest number of each subject counts: a failed difference examination followed by an
  // ordinary enrolment is not returned. Two unfulfilled parts would give the subject twice without
  // the distinct.
  for (Dataset& exam : Rows(R"(
         select distinct ZPOVINN from ZKOUS z
          where ZIDENT = :STUDY and ZSIGN = 'R' and ZSPLCELK = 'N'
            and ZMARX = (select max(n.ZMARX) from ZKOUS n where n.ZIDENT = z.ZIDENT and n.ZPOVINN = z.ZPOVINN))",
                            { { "STUDY", study } }, "Nepodařilo se zjistit rozdílové zkoušky."))
    subjects << exam["ZPOVINN"].Text();
  return subjects;
}

// Returns the subjects to leave out. A subject counts as deleted if the journal has it for this
// study and year and the live table no longer does, so one that was entered again is not asked
// about.
QStringList DeletedSubjects::StayDeleted(const Whose& of, const QStringList& subjects) {
  const char exams[] = R"(
    select distinct ZPOVINN SUBJECT from ZZZL_ZKOUS j
     where ZIDENT = :STUDY and ZSKR = :SKR
       and not exists (select 1 from ZKOUS z where z.ZIDENT = j.ZIDENT and z.ZPOVINN = j.ZPOVINN and z.ZSKR = j.ZSKR)
     order by 1)";
  const char preEnrolment[] = R"(
    select distinct PZPOVINN SUBJECT from ZZZL_PZAPIS j
     where PZSIDENT = :STUDY and PZSKR = :SKR
       and not exists (select 1 from PZAPIS p
                        where p.PZSIDENT = j.PZSIDENT and p.PZPOVINN = j.PZPOVINN and p.PZSKR = j.PZSKR)
     order by 1)";
  QStringList deleted;
  for (Dataset& row :
       Rows(of.InPreEnrolment ? preEnrolment : exams, { { "STUDY", of.Study }, { "SKR", QString::number(of.Year) } },
            "Nepodařilo se zjistit smazané předměty."))
    if (subjects.contains(row["SUBJECT"].Text())) deleted << row["SUBJECT"].Text();
  // Must come before the question, so that a student with nothing deleted neither raises it nor
  // settles the answer for the others.
  if (deleted.isEmpty()) return {};
  const QString question =
      "%1\r\nV akad. roce %2/%3 už měl/a zapsáno a bylo smazáno: %4\r\nMají se smazané předměty zapsat znovu, i dalším studentům";
  // Asked once for the life of the object; later students get the stored answer. For 2023 the text
  // shows 2023/2024.
  if (!bringsBack_)
    bringsBack_ = AskYesNo(question.arg(of.Name).arg(of.Year).arg(of.Year + 1).arg(deleted.join(' ')), true);
  return *bringsBack_ ? QStringList() : deleted;
}

// The zeros make the order of texts that of numbers, on which max(ZMARX) relies: "00010" follows
// "00009", while "10" would come before "9".
QString PairNumberText(int number) { return PadLeft(QString::number(number), 5, '0'); }

void FollowRequisites(int study) {
  // Without this setting the fulfilment does not depend on requisites, and the call does nothing.
  if (ParSplnDleReq) CheckPrerequisites({ .Study = study, .Recompute = true });
}

// Each key serves both as the column and as the name of its bound value, so the map may hold
// nothing but real columns of ZKOUS.
void InsertExamRecord(const QVariantMap& columns) {
  const QStringList names = columns.keys();
  Change("insert into ZKOUS (" + names.join(", ") + ") values (:" + names.join(", :") + ")", columns);
}

void MarkPreEnrolmentTransferred(const ExamEnrolment& enrolment, const EnrolmentLines& lines) {
  if (lines.empty()) return;
  // Four lists of equal length: the same position in each belongs to one line.
  QVariantList studies, years, subjects, semesters;
  for (const EnrolmentLine& line : lines) {
    // It may have been enrolled in advance before the catalogue moved it into its only semester.
    const bool onlyOne = line.Subject.FirstSemester != 3;
    studies << enrolment.Study;
    years << QString::number(enrolment.Year);
    subjects << line.Subject.Code;
    // An empty text is null in Oracle, so nvl compares PZSEMZAC with itself and the row matches in
    // whatever semester it was enrolled. A subject offered in both semesters must match its own.
    semesters << (onlyOne ? QString() : QString::number(line.Semester));
  }
  Change(R"(
    update PZAPIS set PZVERSE = '2'
     where PZSIDENT = :STUDY and PZPOVINN = :SUBJECT and PZSKR = :SKR and nvl(:SEM, PZSEMZAC) = PZSEMZAC)",
         { { "STUDY", studies }, { "SUBJECT", subjects }, { "SKR", years }, { "SEM", semesters } },
         "Nepodařil se zápis do tabulky PZAPIS");
}

// ---- all records of a study

namespace {
// Lives outside the transaction, so it still tells after an error which record failed. Line equal
// to the number of lines means that all inserts went through and a later step failed.
struct Reached {  // by the inserts of a study
  size_t Line = 0;
  int Part = 1;
};
}  // namespace

// The order matters: the lock, then the lines that somebody else has enrolled, then the inserts
// and the mark in PZAPIS, and the commit last. An error at any point leaves by exception before
// the commit, and the counts are returned only after it.
static SemesterCounts InsertEnrolledSubjects(const GeneratedStudy& study, EnrolmentLines& lines, Reached& at,
                                             QStringList& errors) {
  SemesterCounts written;
  DbTransaction together;
  at = {};
  int number = NextExamPairNumber(study.Enrolment.Study);
  errors << DropEnrolledMeanwhile(study.Enrolment, lines);
  for (; at.Line < lines.size(); ++at.Line) {
    // One number for each subject, shared by its parts. If the highest was 7, the first subject
    // gets "00008" in both semesters.
    ++number;
    for (at.Part = 1; at.Part <= PartsOf(lines[at.Line]); ++at.Part) {
      QVariantMap columns = NewExamColumns(study.Enrolment, lines[at.Line], at.Part);
      columns.insert({ { "ZMARX", PairNumberText(number) }, { "ZKDO", CurrentLogin }, { "ZDT", study.Stamp } });
      InsertExamRecord(columns);
      // Counted by the semester of the record: a subject of two parts adds one to winter and one
      // to summer.
      written.Add(columns["ZSEM"].toInt());
    }
  }
  MarkPreEnrolmentTransferred(study.Enrolment, lines);
  together.Commit();
  return written;
}

// The first record of a subject is tried several times. Each try begins the study anew, so that no transaction is open
// while the user reads the message.
static void WriteWithRetries(const GeneratedStudy& study, EnrolmentLines lines, GeneratedExams& result) {
  constexpr int kTries = 4;
  Reached at;
  for (int tries = 0; tries < kTries; ++tries) {
    try {
      // Lines dropped in one try stay dropped in the next, so their findings are not added twice.
      result.Written = InsertEnrolledSubjects(study, lines, at, result.Errors);
      return;
    } catch (const Error& error) {
      // All records were inserted, so the failure is in PZAPIS or the commit, and another try is
      // not made.
      if (at.Line == lines.size()) break;
      ShowMsg(error.Text.startsWith("Chyba") ? error.Text : "Chyba: " + error.Text);
    }
    // An error in the second part ends the work at once; only one at the first part leads to a
    // pause and a new try.
    if (at.Part != 1) break;
    QThread::msleep(PauseAfterFailedInsert);
  }
  result.Failed = true;
  if (at.Line == lines.size()) result.Errors << "Nepodařil se zápis do tabulky PZAPIS";
  for (; at.Line < lines.size(); ++at.Line)
    result.Errors << lines[at.Line].Subject.Code + " - nepodařil se zápis do databáze";
}

GeneratedExams GenerateExamRecords(const GeneratedStudy& study, EnrolmentLines lines) {
  if (lines.empty()) return {};
  const ExamEnrolment& enrolment = study.Enrolment;
  const bool unattended = RunningProgram == 'K';
  // The check takes out of the lines those that do not pass, which is why they are tested for
  // emptiness again below. A year of study of "?" goes in as 0.
  const EnrolmentFindings findings = CheckEnrolment({ .Study = enrolment.Study,
                                                      .Faculty = study.Faculty,
                                                      .Plan = study.Plan,
                                                      .StudyKind = study.Kind,
                                                      .Year = enrolment.Year,
                                                      .YearOfStudy = enrolment.YearOfStudy.toInt(),
                                                      .Batch = true,
                                                      .EctsCheck = enrolment.CreditStudy && !unattended,
                                                      .WithoutWinter = study.WithoutWinter,
                                                      .AnyYearCorequisite = study.AnyYearCorequisite },
                                                    lines);
  // The findings of the check come first; the writing adds its own behind them.
  GeneratedExams result{ .Errors = findings.Errors.Czech, .Notes = findings.Notes.Czech };
  if (lines.empty()) {
    // Nothing left to write is reported among the errors, but Failed stays false, as no write was
    // tried.
    result.Errors << (unattended ? "Předmět neprošel kontrolou pro zápis" : "není co generovat");
  } else {
    WriteWithRetries(study, lines, result);
  }
  return result;
}
