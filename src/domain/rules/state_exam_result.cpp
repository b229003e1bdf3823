/*
 * Turns the parts of a state examination into its overall result, and keeps the days on which its
 * conditions were met. The result is settled in steps: a failed part without further attempts
 * decides at once, then a result entered at a term, then the faculty's rule once all parts are
 * passed; otherwise the stored result stays. The other half sets SPLNIL in SZZKOUS from the exam
 * records and looks for parts still lacking. The confirmation before a graduation refreshes these
 * days first, because the search reads them.
 */
#include "domain/rules/state_exam_result.h"

#include "common/sql/row_helpers.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "common/text/separated_text.h"
#include "common/text/text_functions.h"
#include "domain/checks/catalogue_reader.h"
#include "domain/checks/exam_lines.h"
#include "domain/checks/obligation_evaluation.h"
#include "domain/checks/state_exam_terms.h"
#include "domain/rules/exam_conditions.h"
#include "domain/rules/study_averages.h"
#include "platform/house.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

namespace {

// Tallies of one examination, filled part by part in CountPart and then read by the faculties'
// rules and the error code. Results that are empty or unknown raise Subjects or Defences but none
// of the grades, so such a part counts as not passed.
struct PartCounts {
  int Ones = 0, Twos = 0, Threes = 0;  // of results; letters count as the figure that they stand for
  int Fours = 0;                       // failures, also attempts before the one that counts
  int Ungraded = 0;                    // passed without a grade
  int Letters = 0;                     // A = 1 to E = 5, summed
  int Subjects = 0, PassedSubjects = 0, Defences = 0, PassedDefences = 0;

  int Graded() const { return Ones + Twos + Threes; }
  int GradeSum() const { return Ones + 2 * Twos + 3 * Threes; }
  double Mean() const { return Graded() == 0 ? 0 : double(GradeSum()) / Graded(); }
  // Needs at least one grade or failure, or it divides by zero; OverallResult turns ungraded
  // examinations away before it gets here.
  double MeanWithFailures() const { return double(GradeSum() + 4 * Fours) / (Graded() + Fours); }
};

// The position in the text picks the worth, so both rows must keep the same order. Figures are
// placed on the scale of letters: 1 as A, 2 as C (3), 3 as E (5). A failure or an ungraded pass
// gives 0.
int WorthOfLetter(QChar result) {
  const int place = int(QStringLiteral("1AB2CD3E").indexOf(result));
  constexpr int worth[] = { 1, 1, 2, 3, 3, 4, 5, 5 };
  return place < 0 ? 0 : worth[place];
}

void CountPart(PartCounts& counts, QChar result, int attempts, bool defence) {
  // A part on its third attempt brings two failures, even when it is passed now; if the third
  // result is a 4 as well, the switch below adds it and makes three. A missing number of attempts
  // adds none.
  counts.Fours += std::max(0, attempts - 1);
  counts.Letters += WorthOfLetter(result);
  int* const counter = QStringLiteral("1AB").contains(result)   ? &counts.Ones
                       : QStringLiteral("2C").contains(result)  ? &counts.Twos
                       : QStringLiteral("3DE").contains(result) ? &counts.Threes
                       : QStringLiteral("4F").contains(result)  ? &counts.Fours
                       : QStringLiteral("PS").contains(result)  ? &counts.Ungraded
                                                                : nullptr;
  if (counter) ++*counter;
  // A result without a grade is a pass too. A null counter means that the result is empty or
  // unknown.
  const bool passed = counter && counter != &counts.Fours;
  (defence ? counts.Defences : counts.Subjects) += 1;
  (defence ? counts.PassedDefences : counts.PassedSubjects) += passed;
}

// Of an examination whose parts are all passed.
QString OverallResult(const PartCounts& counts, const QString& faculty, bool creditStudy) {
  // The tests run from top to bottom and the first faculty that fits decides, so their order
  // matters: the second rule for OrgFac05 is reached only by credit studies.
  const auto at = [&](const QString& setting) { return SameCode(setting, faculty); };
  const auto grade = [](int number) { return QString::number(number); };
  const auto byLimits = [](double mean) { return mean > 2.5 ? "3" : mean > 1.5 ? "2" : "1"; };
  const OrganisationSettings& codes = Settings();
  const int ones = counts.Ones, twos = counts.Twos, threes = counts.Threes, fours = counts.Fours;
  const bool needsNoMean = at(codes.OrgFac03) || at(codes.OrgFac08) || at(codes.OrgFac11);
  // Passes without grades give S, except at three faculties whose rules cope with no grade at all.
  // With nothing but ungraded passes and no failed attempt these give 1.
  if (counts.Graded() == 0 && !needsNoMean) return "S";
  // A single 2 or 3 turns the result from 1 into S.
  if (at(codes.OrgFac03)) return twos + threes == 0 ? "1" : "S";
  if (at(codes.OrgFac04))
    return counts.GradeSum() + 3 * fours == counts.Graded() ? "1" : counts.MeanWithFailures() < 2.5 ? "2" : "3";
  // Without credits the mean plays no part: all ones give 1, more threes than ones give 3, the
  // rest 2.
  if (at(codes.OrgFac05) && !creditStudy) return twos + threes == 0 ? "1" : threes > ones ? "3" : "2";
  if (at(codes.OrgFac05) || at(codes.OrgFac06)) return grade(RoundHalfAway(counts.Mean()));
  // Here 1 needs at least as many ones as twos, no three and no failed attempt.
  if (at(codes.OrgFac08)) return ones < twos || threes + fours > 0 ? "S" : "1";
  if (at(codes.OrgFac09))
    return QString("ABCDE"[std::clamp(RoundHalfAway(double(counts.Letters) / counts.Graded()), 1, 5) - 1]);
  // One 2 is forgiven, but a 3 or a failed attempt is not; then the mean decides, without the
  // failures.
  if (at(codes.OrgFac11)) return twos < 2 && threes + fours == 0 ? "1" : counts.Mean() < 2.5 ? "2" : "3";
  // The limits belong to the better grade: a mean of exactly 1.5 gives 1 and of 2.5 gives 2.
  // Failed attempts enter as fours: 1, 1, 2 and one failure make 8 / 4 = 2.0, so 2.
  if (at(codes.OrgFac16)) return byLimits(counts.MeanWithFailures());
  if (at(codes.OrgFac17)) return byLimits(counts.Mean());
  if (AtInstallation(codes.InstallationD)) return threes > 0 ? "3" : twos < 2 ? "1" : "2";
  // Half goes to the even grade: 1.5 and 2.5 both give 2, whereas RoundHalfAway above would make 3
  // of 2.5.
  return grade(RoundHalfEven(counts.Mean()));
}

QString StateExamErrorCode(const PartCounts& counts, const QString& result) {
  // Without subjects, a passed defence alone is enough.
  const bool notPassed =
      counts.PassedSubjects < counts.Subjects || (counts.Subjects == 0 && counts.PassedDefences == 0);
  const char defence = counts.Defences > 1 ? '2' : counts.Defences == 1 && counts.PassedDefences == 0 ? '1' : '0';
  // The first fault that fits is told, so too many subjects hide a missing result, and that hides
  // a part not passed. Three passed subjects, one failed defence and no result give "0130".
  const char parts = counts.Subjects > 10 ? '2' : result.isEmpty() ? '3' : notPassed ? '1' : '0';
  return QString("0") + defence + parts + "0";
}

void ReadParts(const StateExamTotalQuery& query, Query& parts) {
  const auto at = [&](const QString& setting) { return SameCode(setting, query.Faculty); };
  const QString columns = "select ZTYP, ZPOVINN, ZVYSL, ZDATUM, ZPOKUS, ZSKR from ZKOUS",
                where = " where ZIDENT = :ID and ZTYP in ('1', 'D', 'I', 'M')";
  if (at(Settings().OrgFac08)) {
    // The join takes the order from the subject's version that was valid in the year of the part;
    // a part without such a version is left out here, while the other faculties read ZKOUS alone.
    parts.SetSql(columns + ", POVINN" + where +
                 " and ZPOVINN = POVINN and VPLATIOD <= ZSKR and VPLATIDO >= ZSKR order by VROZSAHPR1");
  } else {
    parts.SetSql(columns + where + " order by " +
                 (at(Settings().OrgFac15)   ? "ZTYP, ZPOVINN"
                  : at(Settings().OrgFac16) ? "ZDATUM"
                                            : "ZPOVINN"));
  }
  parts.Params["ID"].Value = query.Study;
}

PartCounts CountParts(Query& parts, bool withData, StateExamTotal& total) {
  PartCounts counts;
  for (; !parts.Eof(); parts.Next()) {
    const StateExamPart part{ parts["ZSKR"].Text(), parts["ZPOVINN"].Text(), parts["ZVYSL"].Text(),
                              parts["ZDATUM"].AsDay() };
    // Failed parts count for the last day as well; a missing date never replaces a known one.
    total.LastPart = std::max(total.LastPart, part.Date);
    const QString type = parts["ZTYP"].Text();
    const bool defence = type == "D" || type == "I";
    const int passedBefore = counts.PassedDefences;
    CountPart(counts, GetCharAt(part.Result, 1), parts["ZPOKUS"].AsInt(), defence);
    if (!withData) continue;
    // A passed defence replaces the one held, a failed one is kept only while there is none.
    if (defence && (counts.PassedDefences > passedBefore || total.Defence.Subject.isEmpty())) total.Defence = part;
    // CountPart has already counted this subject, so the first goes to index 0. From the eleventh
    // on they are counted but not kept.
    if (!defence && counts.Subjects <= 10) total.Parts[size_t(counts.Subjects - 1)] = part;
  }
  total.DefenceCount = counts.Defences;
  return counts;
}

void Compute(const StateExamTotalQuery& query, StateExamTotal& total) {
  // False also comes from a failed query, and then the result that the caller gave stays.
  if (!CheckExhaustedStateExamParts(query.Study, total.Result)) return;
  const bool computed = Settings().StateExamTotalFaculties.Contains(query.Faculty);
  // Terms are asked only for the faculties whose total is computed. Without a need for the parts
  // the work ends here, and the error code is not worked out.
  if (const QString entered = computed ? LoadTermStateExamResult(query.Study) : QString(); !entered.isEmpty()) {
    total.Result = entered;
    total.FromTerms = true;
    if (!query.WithParts) return;
  }
  Query parts;
  ReadParts(query, parts);
  if (!OpenQuery(parts)) {
    // Drops a result taken from the terms as well, so that after an error nothing differs from
    // what is stored and nothing gets written.
    total.Result = query.Result;
    return;
  }
  const PartCounts counts = CountParts(parts, query.WithParts, total);
  const int all = counts.Subjects + counts.Defences;
  // An examination without parts is not passed, hence the test for more than zero. If a part is
  // open, the given result remains.
  if (computed && !total.FromTerms && all > 0 && counts.PassedSubjects + counts.PassedDefences == all)
    total.Result = OverallResult(counts, query.Faculty, query.CreditStudy);
  total.ErrorCode = StateExamErrorCode(counts, total.Result);
}

}  // namespace

StateExamTotal ComputeStateExamTotal(const StateExamTotalQuery& query) {
  StateExamTotal total{ .Result = query.Result };
  Compute(query, total);
  // Compares with the result that the caller passed, not with the database, so an outdated one
  // there leads to a needless write or to none.
  if (query.Write && total.Result != query.Result)
    UpdateRows("STUDIUM", "SCVYSLSZ = :VYSL", { "SIDENT = :ID", { { "VYSL", total.Result }, { "ID", query.Study } } });
  return total;
}

// Who failed and came again has a result of each time; the last one counts. The office may have typed the later one
// without a term: then all parts are passed, and the failure is over.
QString LoadTermStateExamResult(int study) {
  Query query;
  // A failure (4, F or =) is passed over when the lowest ZSPLCELK of the parts is S. A part
  // without a value counts as "-", and so does a study without parts, so there the failure stands.
  // Terms without a date come last, and the higher number decides between equal days.
  query.SetSql(R"(
    select CVYSLSZ
      from TERM_STUD left join ZKTERMIN on ZTID = TERM_ZTID
     where SIDENT = :ID and CVYSLSZ is not null and KONCEPT = 0
       and (CVYSLSZ not in ('4', 'F', '=')
            or 'S' <> (select nvl(min(nvl(ZSPLCELK, '-')), '-') from ZKOUS
                        where ZIDENT = SIDENT and ZTYP in ('1', 'P', 'R', 'D', 'I', 'M')))
     order by nvl(ZTDATUM, date '1900-01-01') desc, TERM_ZTID desc)");
  query.Params["ID"].Value = study;
  return OpenQuery(query) && !query.Empty() ? query["CVYSLSZ"].Text() : QString();
}

// True means that the computation may go on. A part stops it when its attempts in ZVT have reached
// the number that the database function allows and it is still not passed.
bool CheckExhaustedStateExamParts(int study, QString& result) {
  Query query;
  query.Sql = {
    "select max(SFAK) FAKULTA, count(*) FAILED, nvl(sum(decode(ZVYSL, '4', 1, 'F', 1, 'N', 1, 0)), 0) GRADED",
    "from STUDIUM, ZKOUS, POVINN where SIDENT = :ID and SIDENT = ZIDENT and ZPOVINN = POVINN"
    " and ZSKR between VPLATIOD and VPLATIDO",
    "and nvl(SSTAV, 'N') <> 'A' and ZSPLSEM = 'N' and ZTYP in ('1', 'D', 'I', 'M')",
    "and fce_vrat_pocty_zkpokusu(ZTYP, SDRUH, PFAKULTA, VPOCZAPOCET) <= to_number(nvl(ZVT, '0'))"
  };
  query.Params["ID"].Value = study;
  if (!OpenQuery(query)) return false;
  // Aggregates without a group always give one row, so zero failed parts show as a count and not
  // as an empty query.
  if (query["FAILED"].AsInt() == 0) return true;
  // "=" stands when none of these parts has a failing grade; with at least one it is F or 4,
  // depending on the faculty's scale.
  result = query["GRADED"].AsInt() == 0 ? "=" : SameCode(Settings().OrgFac09, query["FAKULTA"].Text()) ? "F" : "4";
  return false;
}

// --- when the conditions were met ---

static void StoreFulfilment(int study, const QString& subject, const QDate& date) {
  Query update;
  update.SetSql("update SZZKOUS set SPLNIL = :DAY, KDO = :LOGIN, DT = sysdate where SID = :ID and POVINN = :SUBJECT");
  // At the university a withdrawn fulfilment also clears the terms that were derived from it. Both
  // statements use the same four parameters, so the binding below serves either.
  if (date.isNull() && AtUniversity()) {
    update.SetSql(
        R"(
          update SZZKOUS
             set SPLNIL = :DAY, TERMINOD = null, TERMINDO = null, TERMINDOPUV = null, KDO = :LOGIN, DT = sysdate
           where SID = :ID and POVINN = :SUBJECT)");
  }
  update.Params["DAY"].Value = date;
  update.Params["LOGIN"].Value = CurrentLogin;
  update.Params["ID"].Value = study;
  update.Params["SUBJECT"].Value = subject;
  update.Execute();
}

bool UpdateStateExamFulfilment(const StateExamFulfilmentQuery& query, QString& error) {
  error.clear();
  const QString study = ", sident " + QString::number(query.Study) + query.LogSuffix;
  const auto fail = [&](const QString& what, const Error& reason) {
    error = Clock().toString("dd.MM.yyyy HH:mm:ss") + "   " + reason.Text;
    if (!query.LogFile.isEmpty()) AppendLogLine(query.LogFile, what, reason.Text);
  };
  Query conditions;
  ExamLines exams;
  try {
    conditions.SetSql("select POVINN, SPLNIL from SZZKOUS where SID = :ID");
    conditions.Params["ID"].Value = query.Study;
    conditions.Open();
    // A study without conditions is no error.
    if (conditions.Empty()) return true;
    exams = LoadExamRecordLines({ .Study = query.Study });
  } catch (const Error& reason) {
    fail("Chyba selectu do SZZKOUS" + study, reason);
    return false;
  }
  for (; !conditions.Eof(); conditions.Next()) {
    const QString subject = conditions["POVINN"].Text();
    const QDate before = conditions["SPLNIL"].AsDay();
    bool fulfilled = false;
    try {
      // One set of exam records, read before the loop, serves all subjects.
      const Obligation obligation = EvaluateSubjectOrGroup(
          { .Code = subject, .Year = query.AcademicYear, .Study = query.Study, .UseInterchangeable = true }, exams);
      fulfilled = obligation.Fulfilled;
      const QDate now = obligation.Day();
      // Written only when something changes. A fulfilled subject without a known day keeps what is
      // stored, and one no longer fulfilled loses its day.
      if (fulfilled ? now.isValid() && now != before : before.isValid())
        StoreFulfilment(query.Study, subject, fulfilled ? now : QDate());
    } catch (const Error& reason) {
      // The loop goes on with the next subject, so one failure does not hold up the others;
      // `error` keeps the last text, the log file each of them. The figure tells whether the
      // subject had been found fulfilled before the error.
      fail("Chyba updatu SZZKOUS " + QString(fulfilled ? "1" : "2") + study + ", predmet " + subject, reason);
    }
  }
  return error.isEmpty();
}

// Names one subject lost since the conditions were confirmed, or nothing. The time of confirmation
// comes from the latest change that followed a version in which SSMIPOSLSZ was not yet A. For the
// question to the user one subject is enough, hence the min.
static QString LostSinceConditions(int study) {
  const QString confirmed = R"(
    (select max(c.CAS) from ZZZL_STUDIUM s join LMT_MASTER c on c.MASTER_ID = s.NEXT_MASTER_ID
      where s.SIDENT = :STUDY and nvl(s.SSMIPOSLSZ, 'N') <> 'A'))";
  return Value("select min(ZPOVINN) from ZKOUS where ZIDENT = :STUDY and " + LostAfter(confirmed),
               { { "STUDY", study } }, "Nepodařilo se zjistit, zda podmínky SZ ještě platí")
      .toString();
}

// A part that he was enrolled in, or that his conditions name, is lacking until he has passed it, or what replaces it.
// But a list enrols in all subjects of a choice, also in those that he need not take.
static bool LacksStateExamPart(int study) {
  // Takes the unfulfilled conditions and the enrolled parts together, less those with a passed
  // record. SKR is the earliest year of enrolment; a subject known only from the conditions has
  // none and gets the year of the study.
  QueryRows open = Rows(R"(
    select c.POVINN, nvl(min(c.SKR), s.SSKR) SKR, s.SSKR
      from (select SID, POVINN, null SKR from SZZKOUS where SID = :STUDY and SPLNIL is null
            union
            select ZIDENT, ZPOVINN, ZSKR from ZKOUS where ZIDENT = :STUDY and ZTYP in ('1', 'P', 'R', 'D', 'I', 'M')) c
      join STUDIUM s on s.SIDENT = c.SID
     where not exists (select 1 from ZKOUS where ZIDENT = c.SID and ZPOVINN = c.POVINN and ZSPLCELK = 'S')
     group by c.POVINN, s.SSKR)",
                        { { "STUDY", study } }, "Chyba při kontrole splnění podmínek SZ");
  // In the usual case nothing is open, and the plan and the exam records need not be read.
  if (open.Empty()) return false;
  QStringList faults;  // of the plan; its checks show them
  const CatalogueReader catalogue(&faults);
  const QStringList notChosen = StateExamSubjectsNotChosen(study, open["SSKR"].AsInt(), false);
  ExamLines exams = LoadExamRecordLines({ .Study = study });
  for (Dataset& part : open) {
    const QString code = part["POVINN"].Text();
    const auto isReplaced = [&](const char* year) {  // the rule may begin or end with a new code
      return IsObligationMet({ .Code = code, .Year = part[year].AsInt(), .Study = study, .UseInterchangeable = true },
                             exams);
    };
    // Both years are tried: a subject enrolled in 2021 may be replaced by a rule that exists only
    // in 2023, the year of the study, or by one that has ended since. The first subject that
    // neither year covers settles the answer.
    if (!notChosen.contains(code) && !isReplaced("SKR") && !isReplaced("SSKR")) return true;
  }
  return false;
}

// True lets the graduation go on, either because nothing speaks against it or because the user
// insists. A confirmed study is asked about only if a subject was lost since; one that lacks a
// part gets the same question as an unconfirmed one.
bool ConfirmStateExamConditionsBeforeGraduation(Dataset& study) {
  if (AtInstallation(Settings().InstallationC)) return true;
  if (study["SSMIPOSLSZ"].Text() == "A") {
    QString error;
    const int id = study["SIDENT"].AsInt();
    // Must come before LacksStateExamPart, which takes conditions with an empty SPLNIL for open.
    // An error is shown but does not end the check.
    if (!UpdateStateExamFulfilment({ .Study = id, .AcademicYear = GetFacultyParams(study["SFAK"].Text()).pmAktSkr },
                                   error))
      ShowMsg(error);
    if (!LacksStateExamPart(id)) {
      const QString lost = LostSinceConditions(id);
      return lost.isEmpty() || AskYesNo("Po potvrzení podmínek SZ přišel student o splněný předmět " + lost +
                                        ", přesto má být studium absolvováno");
    }
  }
  return AskYesNo("Potvrzení podmínek SZ není řádně vyplněno, přesto má být studium absolvováno");
}

// Some programmes end without a thesis. A doctoral student's is often entered years after his state examination. Not
// every office confirms the conditions; "N" says that they are not met.
const QString kHasPassedStateExam = R"((
  SSTAV not in ('A', 'Z') and (nvl(SSMIPOSLSZ, 'A') = 'A' or SDRUH = 'D')
  and exists (select 1 from ZKOUS
               where ZIDENT = SIDENT and ZSPLCELK = 'S'
                 and (ZTYP in ('D', 'I')
                      or ZTYP = '1' and nvl(SDRUH, '-') <> 'D' and SSMIPOSLSZ = 'A'
                         and not exists (select 1 from DIPL where DIDENT = SIDENT)))))";

bool AwaitsGraduation(int study) {
  const QVariant passed =
      Value("select 1 from STUDIUM where SIDENT = :STUDY and " + kHasPassedStateExam, { { "STUDY", study } });
  // The condition proves just one passed part, so the others still have to be checked; that
  // costlier step is skipped when the query finds nothing.
  return !passed.isNull() && !LacksStateExamPart(study);
}

QDate AwaitsGraduationSince(int study) {
  if (!AwaitsGraduation(study)) return {};
  // The latest day among all the study's exam records, not just those of the state examination.
  return Value("select max(ZDATUM) from ZKOUS where ZIDENT = :STUDY", { { "STUDY", study } }).toDate();
}
