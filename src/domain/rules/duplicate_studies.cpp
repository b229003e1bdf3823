/*
 * Decides at which level two studies or applications of one person count as the same, and builds a
 * search whose conditions grow with that level. ListDuplicateStudies gets the level from its
 * caller and returns the keys found in STUDIUM. CountSame looks the level up itself and counts in
 * NUCHA or STUD. HasSameStudy only answers from that count, while IsDuplicateStudy also tells the
 * user and can let him save all the same.
 */
#include "domain/rules/duplicate_studies.h"

#include "common/sql/row_helpers.h"
#include "common/sql/sql_conditions.h"
#include "common/sql/sql_execution.h"
#include "common/text/separated_text.h"
#include "domain/rules/study_codes.h"
#include "domain/validation/checked_item.h"
#include "shell/message_window.h"

DuplicityLevel GetDuplicityLevel(const QString& faculty, const QString& kind) {
  // These kinds get level 4 without a look at the table. Fixed matters beyond that: CountSame and
  // the messages take it as the sign that the course counts instead of the form of study.
  if (IsInStarList(kind, "*1*2*4*5*6*7*8*9*C*I*O*P*U*V*Z*")) return { .Level = 4, .Fixed = true };
  Query query;
  query.SetSql("select DUPLICITA from UCHADUPLICITY where FAKULTA = :FACULTY and DRUH = :KIND");
  query.Params["FACULTY"].Value = faculty;
  query.Params["KIND"].Value = kind;
  RunQuery(query, "Nenalezen parametr pro hlídání dulicit");  // a guess would let a second study in
  // No row and a null both give level 4, here with Fixed left false, so that the form is compared.
  return { .Level = !query.Empty() && !query["DUPLICITA"].IsNull() ? query["DUPLICITA"].AsInt() : 4 };
}

QString ListDuplicateStudies(const DuplicateQuestion& study) {
  // Below level 3 the kind is not among the conditions, so only degree studies are looked at; from
  // level 5 nothing is listed.
  if (study.Level >= 5 || (study.Level < 3 && !IsDegreeStudy(study.Kind))) return {};
  // Without Nvl a study with an empty state would drop out, as null is never "not in" a list.
  Where same("SIDENT <> :STUDY and SOIDENT = :PERSON and Nvl(SSTAV, '*') not in ('A', 'Z')",
             { { "STUDY", study.Study }, { "PERSON", study.Person } });
  const auto equals = [&](const char* column, const QString& value) {
    AddCondition(same, { QString("%1 = :%1").arg(column), { { column, value } } });
  };
  equals("SFAK", study.Faculty);
  // Level 2 compares the programme, level 3 kind and field, level 4 also the form.
  if (study.Level == 2) equals("SSTUPR", study.Programme);
  if (study.Level >= 3) equals("SDRUH", study.Kind);
  if (study.Level >= 3) equals("SOBOR", study.Field);
  if (study.Level == 4) equals("SFST", study.Form);
  Query others;
  others.SetSql("select SIDENT from STUDIUM where " + same.Text + " order by SIDENT");
  others.Bind(same.Values);
  RunQuery(others, "Chyba při kontrole duplicit");
  QStringList keys;
  for (; !others.Eof(); others.Next()) keys << others["SIDENT"].Text();
  return keys.join(", ");
}

namespace {
struct DuplicateReport {
  int Level = 4;
  bool OfApplicant = false, HasCourse = false;
  TControl* Focus = nullptr;
};
}  // namespace

// True: the user saves it all the same.
static bool ReportDuplicateStudy(const DuplicateReport& report) {
  const QString noun = report.OfApplicant ? "Taková přihláška" : "Takové studium",
                any = report.OfApplicant ? "Přihláška" : "Studium";
  const QString course = report.HasCourse ? ", kurz CŽV" : "", again = " již existuje; změňte fakultu, druh studia",
                same = " na stejnou fakultu";
  QString text;
  switch (report.Level) {
    case 0:
      text = any + " na VŠ již existuje";
      break;
    case 1:
      text = any + " na fakultě již existuje";
      break;
    case 2:
      text = noun + (report.Focus ? again + " nebo obor" : same + " a studijní program již existuje");
      break;
    case 3:
      text = noun +
             (report.Focus ? again + course + " nebo obor" : same + ", druh studia" + course + " a obor již existuje");
      break;
    case 4:
      text = noun + (report.Focus ? again + ", FST" + course + " nebo obor"
                                  : same + ", druh studia, FST" + course + " a obor již existuje");
      break;
    default:
      // The only branch that can return true. After a no the text is still empty, so no second
      // message follows.
      if (AskYesNo(noun + " již existuje.\rChcete ji uložit ještě jednou", true)) return true;
  }
  if (report.Focus) LeadTo(*report.Focus);
  if (!text.isEmpty()) ShowMsg(text);
  return false;
}

static std::optional<int> CountSame(const DuplicateStudy& study) {
  const auto [level, hasCourse] = GetDuplicityLevel(study.Faculty, study.Kind);
  // The prefix belongs to the column only: FAK becomes "UFAK = :FAK" for an application and "SFAK
  // = :FAK" for a study.
  const QString prefix = study.OfApplicant ? "U" : "S";
  Where same("Nvl(" + prefix + "ZASTAVENEPRIJRIZ, 'N') = 'N'");
  const auto equals = [&](const char* column, const QVariant& value) {
    AddCondition(same, { prefix + column + " = :" + column, { { column, value } } });
  };
  equals("OIDENT", study.Person);
  equals(study.OfApplicant ? "SKR" : "ROKP", QString::number(study.Year));
  if (level >= 1) equals("FAK", study.Faculty);
  if (level >= 2) equals("DRUH", study.Kind);
  // Without a programme, level 2 compares no more than person, year, faculty and kind.
  if (level == 2 && !study.Programme.isEmpty()) equals("STUPR", study.Programme);
  if (level >= 3) equals("OBOR", study.Field);
  if (level == 4) equals(hasCourse ? "CZV" : "FST", hasCourse ? study.Course : study.Form);
  return CountRows(study.OfApplicant ? "NUCHA" : "STUD", same, "Chyba při kontrole duplicity přihlášky (1)");
}

// An empty optional also differs from 0, so a count that failed is answered as a duplicate.
bool HasSameStudy(const DuplicateStudy& study) { return CountSame(study) != 0; }

bool IsDuplicateStudy(const DuplicateStudy& study) {
  const std::optional<int> count = CountSame(study);
  // Without a count the save is refused, and ReportDuplicateStudy is not asked.
  if (!count) return true;
  const auto [level, hasCourse] = GetDuplicityLevel(study.Faculty, study.Kind);
  return *count &&
         !ReportDuplicateStudy(
             { .Level = level, .OfApplicant = study.OfApplicant, .HasCourse = hasCourse, .Focus = study.Focus });
}
