/*
 * Copies rows of ZKOUS from another study of the same person into the current one. With
 * `recognised` the chosen passed subjects are reduced to one attempt, without it each row keeps up
 * to five. CopyRecords writes everything in one transaction and returns the subjects; the refusal
 * of enrolments in advance and the mails follow after its commit and use that list. The two menu
 * commands at the end pick the source study and start the copy, which ends by opening the grid
 * again.
 */
#include "programs/student/exams/exams_of_other_study.h"

#include "common/feature_switches.h"
#include "common/sql/row_helpers.h"
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/mail/mail_queue.h"
#include "domain/persons/person_studies_window.h"
#include "domain/subjects/subject_names.h"
#include "programs/student/exams/exam_query.h"
#include "programs/student/exams/exam_records.h"
#include "programs/student/exams/graduate_results.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_datasets.h"
#include "programs/student/window/study_tabs.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

static QVariantMap ColumnsOf(Dataset& exam, const QString& names) {
  QVariantMap columns;
  for (const QString& name : names.split(' ')) columns[name] = exam[name].Value();
  return columns;
}

static QVariantMap WithAllAttempts(Dataset& exam) {
  QVariantMap columns = ColumnsOf(
      exam, "ZVYSL ZZAPVYSL ZZAPSPLSEM ZZKVYSL ZZKSPLSEM ZPOKUS ZVT ZZAPVT ZDATUM ZSPLSEM ZBODY ZBODYCELK ZSKR0");
  // Each %1 takes the same number, so n = 2 reads ZZVYSL2, ZZDATUM2 and so on up to ZKPOZN2.
  // ColumnsOf splits at single spaces, and a doubled one would ask for a column without a name.
  const QString attempt = "ZZVYSL%1 ZZDATUM%1 ZZUCIT%1 ZZPOZN%1 ZKVYSL%1 ZKVYSLB%1 ZKDATUM%1 ZKUCIT%1 ZKPOZN%1";
  for (int n = 1; n <= 5; ++n) columns.insert(ColumnsOf(exam, attempt.arg(n)));
  return columns;
}

// The last attempt becomes the only one, taken on the day of the recognition.
static QVariantMap AsRecognised(Dataset& exam, const RecognisedSubjects& how) {
  const auto text = [&](const char* column) { return exam[column].Text(); };
  // Looks from attempt 5 down to 1 for the first filled value, column by column. With ZKVYSL1 = 4
  // and ZKVYSL2 = 2 the result is 2, which then becomes ZKVYSL1; with nothing filled the null of
  // attempt 1 is returned.
  const auto last = [&](const QString& column) {
    int n = 5;
    while (n > 1 && exam[column + QString::number(n)].IsNull()) --n;
    return exam[column + QString::number(n)].Value();
  };
  QVariantMap columns = ColumnsOf(exam, "ZVYSL ZZAPVYSL ZZKVYSL ZBODY ZBODYCELK");
  for (const QString column : { "ZKVYSL", "ZKVYSLB", "ZZVYSL" }) columns[column + "1"] = last(column);
  for (const QString column : { "ZKDATUM", "ZZDATUM" })
    columns[column + "1"] = last(column).isNull() ? QVariant() : how.Date;
  // N stays N; any other value, an empty one included, becomes U.
  for (const char* column : { "ZZAPSPLSEM", "ZZKSPLSEM" }) columns[column] = text(column) == "N" ? "N" : "U";
  columns["ZPOKUS"] = columns["ZVT"] = text("ZPOKUS") == "0" ? "0" : "1";
  columns["ZZAPVT"] = text("ZZAPVT") == "0" ? "0" : "1";
  columns["ZDATUM"] = how.Date;
  columns["ZSPLSEM"] = "U";
  if (how.WithoutCredits) columns["ZBODY"] = columns["ZBODYCELK"] = 0;
  // The type has one character per semester of the subject, and ZNSEM picks it: type "-K" gives
  // "-" for part 1 and U for part 2. The partial results get U where there was one and stay empty
  // otherwise.
  if (how.WithResultU) {
    columns["ZVYSL"] = GetCharAt(text("ZTYP"), text("ZNSEM").toInt()) == '-' ? "-" : "U";
    for (const char* column : { "ZZAPVYSL", "ZZKVYSL" }) columns[column] = exam[column].IsNull() ? "" : "U";
  }
  return columns;
}

namespace {
struct CopiedSubject {
  QString Code = {};
  int Year = 0;
};
}  // namespace

static std::vector<CopiedSubject> CopyRecords(int source, int target,
                                              const std::optional<RecognisedSubjects>& recognised,
                                              QString& averageChanged) {
  // Tests a pair by its first part (ZNSEM 1), so both parts of a two-semester subject are copied
  // or passed over together. Subject, year and semester are copied unchanged, hence a repeated run
  // does not find the same pairs missing again.
  const QString missing = R"(
    select z.* from ZKOUS z
     where z.ZIDENT = :SOURCE
       and not exists (select 1 from ZKOUS p join ZKOUS t on t.ZPOVINN = p.ZPOVINN and t.ZSKR = p.ZSKR and t.ZSEM = p.ZSEM
                        where p.ZIDENT = z.ZIDENT and p.ZMARX = z.ZMARX and p.ZNSEM = '1'
                          and t.ZIDENT = :TARGET and t.ZNSEM = '1')
     order by z.ZMARX, z.ZNSEM)";
  std::vector<CopiedSubject> copied;
  const QDateTime now = GetServerDateTime();
  DbTransaction together;
  const ResultsInUse results(target, FStudent->QStud1["SSTAV"].Text());
  const int highest = NextExamPairNumber(target);
  for (Dataset& exam : Rows(missing, { { "SOURCE", source }, { "TARGET", target } })) {
    const QString pair = exam["ZMARX"].Text();
    if (recognised && (exam["ZSPLCELK"].Text() != "S" || !recognised->Pairs.contains(pair))) continue;
    QVariantMap columns = recognised ? AsRecognised(exam, *recognised) : WithAllAttempts(exam);
    columns.insert(ColumnsOf(exam, "ZSKR ZSEM ZPOVINN ZROC ZTYP ZSIGN ZSPLCELK ZNSEM ZUZNANEREQ ZVYSLECTS ZVYSLB"));
    // Pair numbers are shifted past those of the target: with highest 12, source pair 3 becomes
    // 15, for both of its parts. With 0 the source numbers are kept. ZPUVDATUM keeps the original
    // date, even where AsRecognised has put the day of recognition into ZDATUM.
    columns.insert({ { "ZIDENT", target },
                     { "ZMARX", highest > 0 ? PairNumberText(highest + pair.toInt()) : pair },
                     { "ZSKR2", exam["ZSKR"].Value() },
                     { "ZROC2", exam["ZROC"].Value() },
                     { "ZPUVDATUM", exam["ZDATUM"].Value() },
                     { "ZDZAPIS", now.date() },
                     { "ZKDO", CurrentLogin },
                     { "ZDT", now } });
    InsertExamRecord(columns);
    // Counted once per pair, so later steps name a subject of two semesters once.
    if (exam["ZNSEM"].Text() == "1") copied.push_back({ exam["ZPOVINN"].Text(), exam["ZSKR"].Text().toInt() });
  }
  if (!copied.empty()) FollowRequisites(target);  // some may have waited for these
  averageChanged = results.Follow();
  together.Commit();
  return copied;
}

// Refuses enrolments in advance from the year of new examinations on, and just those still at
// PZVERSE 1, because the subject is now recognised.
static void ReleasePreEnrolments(int study, const std::vector<CopiedSubject>& subjects) {
  for (const CopiedSubject& subject : subjects) {
    const QVariantMap values{ { "STUDY", study },
                              { "SUBJECT", subject.Code },
                              { "SKR", QString::number(StudyFacultyParams.pmNoveZkSkr) } };
    Change(R"(
      update PZAPIS set PZVERSE = '2'
       where PZSIDENT = :STUDY and PZPOVINN = :SUBJECT and PZSKR >= :SKR and PZVERSE = '1')",
           values, "Chyba při automatickém odmítnutí předběžného zápisu uznaných zkoušek");
  }
}

// The text is saved first because the recipient refers to it by id; "-1" means that saving failed,
// and then no recipient is queued.
static bool Queue(const MailText& text, MailRecipient recipient) {
  recipient.MailId = SaveMailText(text);
  recipient.FromPersonId = "-" + CurrentFaculty;
  return recipient.MailId != "-1" && QueueMailRecipient(recipient);
}

static void MailRecognisedSubjects(Dataset& study, const std::vector<CopiedSubject>& subjects) {
  const std::optional<MailTemplate> mail = LoadMailTemplate("zkous_st", "zkous_kopie_uznanych", CurrentFaculty);
  if (!mail) throw Error("Nenalezena šablona, nemůže být odeslán e-mail studentovi a SO.");
  QStringList lines;
  for (const CopiedSubject& subject : subjects)
    lines << subject.Code + " " + GetSubjectName(subject.Code, {}, subject.Year);
  QString text = mail->Text;
  // Templates may write a placeholder either way, as <studium> or as {{studium}}.
  for (const QString tag : { "<%1>", "{{%1}}" }) {
    text.replace(tag.arg("studium"), "oboru " + study["SOBOR"].Text());
    text.replace(tag.arg("uznane_zkousky"), lines.join("\r\n"));
  }
  const QString key = study["SIDENT"].Text();
  if (!Queue({ mail->Subject, text }, { .ToPersonId = study["SOIDENT"].Text(), .ToStudyId = key }))
    ShowMsg("Odeslání e-mailu o kopii uznaných zkoušek studentovi se nezdařilo.");
  const QString referent = study["SREF"].IsNull() ? "" : GetCodeListColumn("REFERENT", study["SREF"].Text(), "EMAIL");
  if (!referent.isEmpty() && !Queue({ "KOPIE [ID studia " + key + "]: " + mail->Subject, text }, { .To = referent }))
    ShowMsg("Odeslání e-mailu o kopii uznaných zkoušek referentce se nezdařilo.");
}

void CopyExamsOfStudy(int sourceStudy, const std::optional<RecognisedSubjects>& recognised) {
  Dataset& study = FStudent->QStud1;
  const int target = study["SIDENT"].AsInt();
  std::vector<CopiedSubject> copied;
  QString averageChanged;
  try {
    copied = CopyRecords(sourceStudy, target, recognised, averageChanged);
  } catch (const Error& error) {
    throw Error("Chyba při zápisu zkoušek\r\n" + error.Text);
  }
  // Runs after the commit, so a failure here or in the mails cannot take back the copied
  // examinations.
  if (recognised) Attempt([&] { ReleasePreEnrolments(target, copied); });
  if (!copied.empty() && IsFeatureOn(Feature::RecognitionMails) &&
      SameCode(Settings().RecognitionMailFaculty, CurrentFaculty))
    Attempt([&] { MailRecognisedSubjects(study, copied); });
  FStudent->LBzkousky.SetItems({});
  ReopenExams();
  if (!averageChanged.isEmpty()) ShowMsg(averageChanged);
}

// 0 = the user chose none.
static int ChooseOtherStudy(QChar mode) {
  Dataset& study = FStudent->QStudVyber;
  if (FStudent->CurrentKey().isEmpty() || !PostPendingExamEdit()) return 0;
  // The first ten characters of the answer hold the study number; an empty answer turns into 0,
  // which ends the loop or the command below.
  return ShowDuplicateStudies({ .PersonId = study["SOIDENT"].Text(), .Mode = mode }).left(10).trimmed().toInt();
}

static const StudentCommands commands([](TFStudent& f) {
  f.MZkKopieSpl.OnClick = [&f](TComponent*) {
    while (const int source = ChooseOtherStudy('T')) {  // "Návrat" from the subjects leads back to the studies
      if (const auto chosen = ShowCompletedSubjects({ f.CurrentKey().toInt(), source, StudyLanguage }))
        return CopyExamsOfStudy(source, chosen);
    }
  };
  f.MZkKopieFak.OnClick = [](TComponent*) {
    if (const int source = ChooseOtherStudy('F')) CopyExamsOfStudy(source, {});
  };
});
