// The study goes on as the same one in a newly accredited programme.
#include "common/feature_switches.h"
#include "common/text/dates_and_holidays.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/rules/dated_values.h"
#include "domain/rules/study_state.h"
#include "programs/student/changes/one_transfer.h"
#include "programs/student/theses/thesis_archiving.h"

// Both codes belong to one person when their ZAM rows share OIDENT. The min() picks the lowest
// code if he has several at the new faculty, and yields null if he has none, so the caller gets an
// empty string.
QString OneTransfer::CodeAtNewFaculty(const QString& teacher) {
  return Value(R"(
    select min(ZN.KOD) from ZAM ZO join ZAM ZN on ZN.OIDENT = ZO.OIDENT and ZN.FAKULTA = :FACULTY
     where ZO.KOD = :TEACHER)",
               { { "FACULTY", asked_.To.Faculty }, { "TEACHER", teacher } },
               "Nepodařilo se zjistit učitele na nové fakultě.")
      .toString();
}

// A teacher who is not employed at the new faculty loses the student.
void OneTransfer::SetTeacher(const char* code, const char* department, const char* type, const QString& now) {
  // Only a teacher who was there before is worth a note; a study that had none passes silently.
  if (const QString before = Was(code); now.isEmpty() && !before.isEmpty())
    notes_ << "Učitel/školitel " + GetCodeName("ZAM", before) + " na nové fakultě není, u studia byl zrušen.";
  SetDatedValue(study_, *FindDatedValue(code), now, now.isEmpty() ? QDate() : date_);
  // The department follows the new code, since the former one belongs to the old faculty.
  study_[department].Set(Value("select USTAV from ZAM where KOD = :TEACHER", { { "TEACHER", now } },
                               "Nepodařilo se zjistit ústav učitele."));
  if (now.isEmpty()) study_[type].Clear();
}

// Also those who are to end or to begin later do so at the new faculty.
void OneTransfer::MoveTeachers() {
  // Takes the links that are open or end on the day of transfer or later. The join drops people
  // without a code at the new faculty. It has to be opened before the two statements below end or
  // delete the same rows.
  QueryRows links = Rows(R"(
    select ZS.TYP, ZS.UCTYP, ZS.DOD, ZS.DDO, ZN.KOD
      from ZAM2STUDIUM ZS join ZAM ZO on ZO.KOD = ZS.ZAMKOD join ZAM ZN on ZN.OIDENT = ZO.OIDENT and ZN.FAKULTA = :FACULTY
     where ZS.SIDENT = :STUDY and nvl(ZS.DDO, :SINCE) >= :SINCE order by ZS.ID)",
                         { { "FACULTY", asked_.To.Faculty }, { "STUDY", key_ }, { "SINCE", date_ } },
                         "Nepodařilo se otevřít dotaz na školitele a konzultanty.");
  const QString failure = "Nepodařilo se změnit data o školiteli a konzultantech.";
  // This goes before the update, which would otherwise give these rows an end before their
  // beginning and count them a second time.
  const int notBegun = Change("delete from ZAM2STUDIUM where SIDENT = :STUDY and DOD >= :SINCE and JMENOVANI is null",
                              { { "SINCE", date_ }, { "STUDY", key_ } }, failure);
  // With a transfer on 1 September, links without an end or with a later one now end on 31 August.
  // The sum of both counts tells whether the study had any such link at all.
  const int listedBefore =
      notBegun +
      Change("update ZAM2STUDIUM set DDO = :LAST_DAY where SIDENT = :STUDY and (DDO is null or DDO > :LAST_DAY)",
             { { "LAST_DAY", date_.addDays(-1) }, { "STUDY", key_ } }, failure);
  QHash<QString, QString> listed;
  for (Dataset& link : links) {
    const QString role = link["TYP"].Text();
    // With a transfer on 1 September, a link begun in February starts again on 1 September, while
    // one due on 1 October keeps that day.
    const QDate since = std::max(link["DOD"].AsDay(), date_);
    Change(
        "insert into ZAM2STUDIUM (ID, SIDENT, ZAMKOD, TYP, UCTYP, DOD, DDO, KDO, KDY)"
        " values (0, :STUDY, :TEACHER, :TYP, :UCTYP, :SINCE, :UNTIL, :LOGIN, SYSDATE)",
        { { "STUDY", key_ },
          { "TEACHER", link["KOD"].Value() },
          { "TYP", role },
          { "UCTYP", link["UCTYP"].Value() },
          { "SINCE", since },
          { "UNTIL", link["DDO"].Value() },
          { "LOGIN", CurrentLogin } },
        "Nepodařilo se založit data o školiteli/konzultantovi na nové fakultě.");
    // Only links valid from the very day of transfer decide the teacher in the study's row. If a
    // role has several, the one with the highest ID wins, as the rows come in order of ID.
    if (since == date_) listed[role] = link["KOD"].Text();
  }
  const bool listCounts = IsFeatureOn(Feature::DatedSupervisors) && listedBefore > 0;  // else nobody keeps it
  // When the list counts, a role missing from it gives an empty code, and SetTeacher then cancels
  // that teacher.
  SetTeacher("SUCIT", "SUSTAV", "SUCTYP", listCounts ? listed["S"] : CodeAtNewFaculty(Was("SUCIT")));
  SetTeacher("SUCIT2", "SUSTAV2", "SUCTYP2", listCounts ? listed["K"] : CodeAtNewFaculty(Was("SUCIT2")));
}

void OneTransfer::Continue() {
  if (facultyChanges_) {
    // Each code stands between asterisks: faculties 11 and 12 give "*11*12*", and 11 alone gives
    // "*11*".
    const QString second = asked_.Params.SecondFaculty,
                  kept = "*" + asked_.To.Faculty + "*" + (second.isEmpty() ? QString() : second + "*");
    ArchiveStudyTheses({ .Study = key_, .Reason = 'P', .KeptFaculties = kept, .Date = date_, .Notes = &notes_ });
    if (ReleaseStudentFromTheses(key_, &notes_, kept) > 0)
      notes_ << "Přihlášení ke stud. práci původní fakulty bylo zrušeno.";
    notes_ << NameArchivedTheses(key_, 'P', asked_.To.Faculty);  // he comes back to it
    KeepDocumentIdentifiers('S', key_);
  }
  // Declared before the edit, so the flag still holds while the edit is posted or destroyed, and
  // it returns to its old value when an exception leaves the method too.
  const QScopedValueRollback continuing(ContinuesExistingStudy, true);
  BatchEdit edit(BatchEdit::Changes);
  study_["SDNOVAAKR"].Set(date_);
  SetNewStudyFields(study_, date_);
  study_["SDOBOR"].Set(date_);
  ContinueState(study_, date_);
  if (facultyChanges_) {
    LeaveCeremonies(study_);
    // Writes its own table by SQL at once, but sets the teacher fields in the study's open edit,
    // so it must run before Post.
    MoveTeachers();
  }
  edit.Post();
  if (!Was("SSPLNIL2").isEmpty() && study_["SSPLNIL2"].IsNull())
    notes_ << "Plnění studijních povinností bylo podle původního plánu, proto je vymazáno.";
}
