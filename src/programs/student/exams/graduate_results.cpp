/*
 * Keeps a snapshot of what rests on a study's examination results and compares it with the
 * database once they have changed. The constructor chooses by the state of the study what to read:
 * a graduate's average, state examination and diploma data, or a student's permission, credits and
 * passed subjects. Follow then reads the same things again, stores new values where the old ones
 * had been computed, and joins the notes for the user. Follow does not refresh the snapshot, so
 * one object serves one change of results.
 */
#include "programs/student/exams/graduate_results.h"

#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/separated_text.h"
#include "common/text/text_functions.h"
#include "domain/checks/catalogue_reader.h"
#include "domain/checks/credit_sums.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/rules/diploma_number.h"
#include "domain/rules/exam_conditions.h"
#include "domain/rules/state_exam_result.h"
#include "domain/rules/study_averages.h"
#include "domain/rules/study_codes.h"
#include "programs/student/exams/lacking_subjects.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

constexpr char kEvaluateAgain[] = "Znovu vyhodnoťte, zda splnil studijní povinnosti.";

// True at once for a study that has not ended, so a caller need not test the state first.
bool ConfirmChangeAfterEnd(const QString& state, const QString& exam, const QString& question) {
  return !IsEnded(state) || AskYesNoBold("!!! POZOR !!!\r\n\r\n" + exam + "\r\n" + question + "\r\n" +
                                         (state == "Z" ? "ze zanechaného" : "z absolvovaného") + " studia");
}

// As the supplement to the diploma lists them.
static QStringList ExaminationsOf(int study) {
  // One flat list with eight texts for each row. FollowGraduate compares two such lists as wholes,
  // so a changed field or an added or deleted row makes them differ; the fixed order keeps equal
  // results equal.
  QStringList results;
  for (Dataset& exam : Rows(R"(
         select ZPOVINN, ZSKR, ZSPLSEM, ZVYSL, ZZAPVYSL, ZVYSLB, ZDATUM, ZBODY from ZKOUS
          where ZIDENT = :STUDY order by ZMARX, ZNSEM)",
                            { { "STUDY", study } }, "Nepodařilo se zjistit výsledky zkoušek absolventa.")) {
    for (const Field* field : exam.Fields()) results << field->Text();
  }
  return results;
}

QStringList PassedButEnrolled(int study, const QString& since) {
  const CatalogueReader catalogue;  // reads the plan once for all of them
  QStringList subjects;
  for (Dataset& exam :
       Rows(R"(
         select e.ZPOVINN, e.ZSKR, max(SPLAN) SPLAN, max(case when p.ZPOVINN = e.ZPOVINN then 'T' end) ITSELF
           from ZKOUS e
           join STUDIUM on SIDENT = e.ZIDENT
           join ZKOUS p on p.ZIDENT = e.ZIDENT and p.ZMARX <> e.ZMARX and p.ZSPLCELK = 'S' and p.ZSKR <= e.ZSKR
          where e.ZIDENT = :STUDY and e.ZNSEM = '1' and e.ZSPLCELK = 'N' and (nvl(e.ZVT, 0) = 0 or )" +
                ShowsOnlyTakenOver("e") + R"()
            and e.ZSKR >= :SINCE
            and not exists (select 1 from POVINN where POVINN = e.ZPOVINN and PLZEOPAKOVAT = 'T')
            and (p.ZPOVINN = e.ZPOVINN
                 or exists (select 1 from PREQ
                             where POVINN = e.ZPOVINN and REQPOVINN = p.ZPOVINN and REQTYP = 'Z' and REQPLAN = '*'
                               and e.ZSKR between REQOD and REQDO))
          group by e.ZPOVINN, e.ZSKR
          order by e.ZSKR, e.ZPOVINN)",
            { { "STUDY", study }, { "SINCE", since } }, "Nepodařilo se zjistit znovu zapsané předměty.")) {
    const QString subject = exam["ZPOVINN"].Text(), year = exam["ZSKR"].Text();
    const PlanYear plan{ exam["SPLAN"].Text(), year.toInt() };
    // ITSELF is filled when at least one of the passed examinations is of the same subject, and
    // that suffices. Null means that only a link in PREQ was found, and PassedOtherwise has to
    // confirm it for this plan and year.
    if (!exam["ITSELF"].IsNull() || !PassedOtherwise(study, plan, { subject }).isEmpty())
      subjects << subject + " (" + year + ")";
  }
  return subjects;
}

ResultsInUse::ResultsInUse(int study, const QString& state) : study_(study), takenOver_(study) {
  // The fields keep their defaults, and Follow can then report only what takenOver_ finds.
  if (state == "Z") return;
  QueryRows row = Rows(R"(
    select SFAK, SDRUH, SDSTAV, SKREDITNI, SABSPRUM, SCVYSLSZ, SSMIPOSLSZ, SSPLNIL2 from STUDIUM where SIDENT = :STUDY)",
                       { { "STUDY", study } }, "Nepodařilo se zjistit, kde jsou výsledky použity.");
  if (row.Empty()) return;
  if (state == "A") {
    ReadGraduate(row);
  } else {
    studies_ = true;
    permitted_ = row["SSMIPOSLSZ"].AsFlag();
    evaluated_ = !row["SSPLNIL2"].IsNull();
    // Otherwise passed_ stays 0, which FollowLostSubject takes for nothing to lose.
    if (permitted_ || evaluated_) passed_ = CountPassedSubjects();
    if (evaluated_) credits_ = ObtainedCredits();
    enrolledInVain_ = PassedButEnrolled(study);
    if (IsStudyingOrClosed(state)) passedBefore_ = PassedSubjects();
  }
}

// The order matters: AverageAtGraduation needs faculty_, and ReadStateExam uses faculty_,
// creditStudy_ and total_, so before_ is read after them.
void ResultsInUse::ReadGraduate(Dataset& row) {
  graduate_ = true;
  faculty_ = row["SFAK"].Text();
  graduated_ = row["SDSTAV"].AsDay();
  average_ = row["SABSPRUM"].AsInt();
  // The stored average follows the results only if it equals a fresh computation. With 150 stored
  // and 145 computed, or with null, the flag stays false and FollowAverage leaves the value alone.
  averageFollows_ = !row["SABSPRUM"].IsNull() && average_ == AverageAtGraduation(study_, faculty_);
  creditStudy_ = row["SKREDITNI"].AsFlag();
  if (IsBachelorOrMaster(row["SDRUH"].Text())) total_ = row["SCVYSLSZ"].Text();
  before_ = ReadStateExam();
  diplomaSent_ = DiplomaDataSent(study_);
  if (!diplomaSent_.isEmpty()) examinations_ = ExaminationsOf(study_);
}

// One that was passed twice counts once, unless it may be repeated.
int ResultsInUse::CountPassedSubjects() const {
  // Two passes under different ZMARX count as 1, but as 2 when PLZEOPAKOVAT is T, because ZMARX is
  // then part of the counted key.
  return Value(R"(
    select count(distinct case when exists (select 1 from POVINN where POVINN = ZPOVINN and PLZEOPAKOVAT = 'T')
                               then ZPOVINN || ZMARX else ZPOVINN end)
      from ZKOUS
     where ZIDENT = :STUDY and ZNSEM = '1' and ZSPLCELK = 'S' and ZTYP not in ('1', '2', '3', 'D', 'I', 'M', 'P', 'R'))",
               { { "STUDY", study_ } }, "Nepodařilo se zjistit splněné předměty.")
      .toInt();
}

int ResultsInUse::ObtainedCredits() const { return ObtainedCreditsText(QString::number(study_), 0).toInt(); }

// One semester of a subject may have brought its credits already.
QString ResultsInUse::NameLostCredits() const {
  // Without an evaluation credits_ is compared with itself and nothing is reported. With one, only
  // a decrease matters: 120 before and 114 now gives the note, 126 gives none.
  const int credits = evaluated_ ? ObtainedCredits() : credits_;
  return credits >= credits_ ? QString()
                             : QString("Studentovi ubyly získané kredity: měl %1, má %2. %3")
                                   .arg(QString::number(credits_), QString::number(credits), kEvaluateAgain);
}

// Nobody would ask at his graduation, or when he is prepared for the next academic year.
QString ResultsInUse::FollowLostSubject() const {
  // Numbers are compared, not subjects: with 30 before, 29 now leads to the notes below, while 30
  // or more leaves only the credits to check.
  if (passed_ == 0 || CountPassedSubjects() >= passed_) return NameLostCredits();
  QStringList notes{ "Student přišel o splněný předmět." };
  if (permitted_) {
    Change("update STUDIUM set SSMIPOSLSZ = 'N' where SIDENT = :STUDY", { { "STUDY", study_ } },
           "Nepodařilo se zrušit potvrzení podmínek SZ.");
    notes << "Už nemá potvrzeno, že smí složit všechny části SZ. Přepočítejte podmínky SZ.";
  }
  if (evaluated_) notes << kEvaluateAgain;
  return notes.join(' ');
}

// Also those that wait for a requisite: what he passes later only lets them count.
QSet<QString> ResultsInUse::PassedSubjects() const {
  // The minimum demands S or U in each row of an examination. Two semesters with S and N give 1
  // and 0, so the minimum is 0 and the examination is left out. One examination that qualifies is
  // enough for its subject.
  QSet<QString> subjects;
  for (Dataset& exam : Rows(R"(
         select ZPOVINN from ZKOUS
          where ZIDENT = :STUDY
          group by ZPOVINN, ZMARX
         having min(case when ZSPLSEM in ('S', 'U') then 1 else 0 end) = 1)",
                            { { "STUDY", study_ } }, "Nepodařilo se zjistit splněné předměty."))
    subjects << exam["ZPOVINN"].Text();
  return subjects;
}

// The failed subjects of last year are enrolled again when the study has advanced, and this one had been passed then.
QString ResultsInUse::NameNotEnrolledAgain() const {
  QStringList subjects;
  if (passedBefore_.isEmpty()) return {};
  // With SSKR 2023, a failed row of 2022 is found only if no row of the subject has ZSKR or ZSKR2
  // of 2023 or later and none has been passed as a whole.
  for (Dataset& exam : Rows(R"(
         select z.ZPOVINN, max(z.ZSKR) ZSKR
           from ZKOUS z
           join STUDIUM on SIDENT = z.ZIDENT
          where z.ZIDENT = :STUDY and z.ZSPLSEM = 'N' and z.ZTYP not in ('1', '2', '3', 'D', 'I', 'M', 'P', 'R')
            and not exists (select 1 from ZKOUS o
                             where o.ZIDENT = z.ZIDENT and o.ZPOVINN = z.ZPOVINN
                               and (o.ZSPLCELK = 'S' or o.ZSKR >= SSKR or o.ZSKR2 >= SSKR))
            and not exists (select 1 from POVINN where POVINN = z.ZPOVINN and PLZEOPAKOVAT = 'T')
          group by z.ZPOVINN
          order by z.ZPOVINN)",
                            { { "STUDY", study_ } }, "Nepodařilo se zjistit nesplněné předměty.")) {
    const QString subject = exam["ZPOVINN"].Text();
    if (passedBefore_.contains(subject)) subjects << subject + " (" + exam["ZSKR"].Text() + ")";
  }
  return subjects.isEmpty() ? QString()
                            : "Předmět už není splněný a není znovu zapsán: " + subjects.join(", ") +
                                  ". Má-li ho student plnit, zapište ho.";
}

// Whoever is to repeat a year, or was let go on with a condition, may have passed the subject after all. What he passes
// later changes nothing.
QString ResultsInUse::QuestionState() const {
  QStringList subjects;
  QString state;
  if (!studies_) return {};
  // The last date of the examination is compared with SDSTAV: a pass of 10 June is found for a
  // state that began on 1 September, one of 10 September is not. An examination without a date
  // drops out, since a comparison with null is not true.
  for (Dataset& exam : Rows(QString(R"(
         select ZPOVINN, max(SSTAV) SSTAV from ZKOUS join STUDIUM on SIDENT = ZIDENT
          where ZIDENT = :STUDY and ZSPLCELK = 'S' and SSTAV in ('D', 'O') and ZSKR < SSKR and not )") +
                                kAfterDecisiveDay + R"(
          group by ZPOVINN, ZMARX
         having max(ZDATUM) < max(SDSTAV)
          order by ZPOVINN)",
                            { { "STUDY", study_ } }, "Nepodařilo se zjistit, zda platí studijní stav.")) {
    state = exam["SSTAV"].Text();
    if (!passedBefore_.contains(exam["ZPOVINN"].Text())) subjects << exam["ZPOVINN"].Text();
  }
  return subjects.isEmpty()
             ? QString()
             : "Předmět byl splněný dřív, než začal studijní stav " + Quoted(GetCodeName("STAV", state)) + ": " +
                   subjects.join(", ") + ". Ověřte, zda stav platí.";
}

QString ResultsInUse::NameEnrolledInVain() const {
  QStringList subjects = PassedButEnrolled(study_);
  // Whole texts such as "ABC (2023)" are compared, so the same subject in another year counts as
  // new. What was enrolled in vain before the change is not reported again.
  subjects.removeIf([this](const QString& subject) { return enrolledInVain_.contains(subject); });
  return subjects.isEmpty()
             ? QString()
             : "Už splněný předmět zůstává zapsán: " + subjects.join(", ") + ". Nemá-li ho student plnit, vymažte ho.";
}

ResultsInUse::StateExam ResultsInUse::ReadStateExam() const {
  const StateExamTotal exam = ComputeStateExamTotal(
      { .Study = study_, .Faculty = faculty_, .Result = total_, .CreditStudy = creditStudy_, .WithParts = true });
  // The defence comes first: its result 1 and parts 2 and 1 give "1,2,1". FollowTotal compares
  // these texts to see whether anything has changed.
  QString parts = exam.Defence.Result;
  for (const StateExamPart& part : exam.Parts) parts += "," + part.Result;
  const bool failed = exam.ErrorCode.contains('1');  // the defence or a part
  const bool computed = Settings().StateExamTotalFaculties.Contains(faculty_) && !exam.FromTerms && !failed;
  return { exam.Result, parts, computed, exam.LastPart };
}

QString ResultsInUse::FollowAverage() const {
  // An average that does not follow the results is compared with itself, which ends the method
  // before the update.
  const int now = averageFollows_ ? AverageAtGraduation(study_, faculty_) : average_;
  if (now == average_) return {};
  Change("update STUDIUM set SABSPRUM = :AVERAGE where SIDENT = :STUDY", { { "AVERAGE", now }, { "STUDY", study_ } },
         "Nepodařilo se změnit průměr při absolvování.");
  // The average is kept in hundredths: 145 stands for 1.45.
  const auto shown = [](int average) { return FormatDecimal(2, true, average / 100.0); };
  return "Průměr při absolvování se změnil z " + shown(average_) + " na " + shown(now) + ".";
}

QString ResultsInUse::FollowTotal(const StateExam& now) const {
  // Failed attempts may count, too.
  if (total_.isEmpty() || (now.Parts == before_.Parts && now.Total == before_.Total)) return {};
  // A stored total that differed from the computed one before the change did not come from the
  // parts, so it must not be overwritten; the user is only asked to check it.
  if (!now.Computed || before_.Total != total_) return "Celkový výsledek SZ zůstal " + total_ + ", zkontrolujte jej.";
  // Here the parts have changed but still give the same total, so nothing is written.
  if (now.Total == total_) return "Celkový výsledek SZ se nezměnil.";
  Change("update STUDIUM set SCVYSLSZ = :TOTAL where SIDENT = :STUDY", { { "TOTAL", now.Total }, { "STUDY", study_ } },
         "Nepodařilo se změnit celkový výsledek SZ.");
  return "Celkový výsledek SZ se změnil z " + total_ + " na " + now.Total + ".";
}

QString ResultsInUse::FollowGraduate() const {
  const StateExam now = ReadStateExam();
  QString changes = JoinFilled({ FollowAverage(), FollowTotal(now) }, " ");
  if (!changes.isEmpty()) changes += " Zkontrolujte i vyznamenání.";
  // The date of graduation is never changed here. The note appears only if this change has moved
  // the last part to a day other than graduated_.
  if (now.LastPart.isValid() && now.LastPart != before_.LastPart && now.LastPart != graduated_) {
    changes += " Poslední část SZ je nyní ze dne " + DateToText(now.LastPart) + ", datum absolvování zůstalo " +
               DateToText(graduated_) + ".";
  }
  // examinations_ is filled only when diplomaSent_ is, so that test must come first; otherwise a
  // full list would be compared with an empty one.
  const bool outdated = !diplomaSent_.isEmpty() && ExaminationsOf(study_) != examinations_;
  return JoinFilled({ changes.trimmed(), outdated ? diplomaSent_ : "" }, " ");
}

// The methods called without a condition return an empty text when their part of the snapshot was
// not read. NameEnrolledInVain has no such guard and would report every entry, hence the test of
// studies_.
QString ResultsInUse::Follow() const {
  return JoinFilled({ graduate_ ? FollowGraduate() : "", FollowLostSubject(), NameNotEnrolledAgain(), QuestionState(),
                      studies_ ? NameEnrolledInVain() : "", takenOver_.NameOutdated() },
                    " ");
}
