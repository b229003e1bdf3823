/*
 * Answers small questions about one study from the faculty's parameters, the installation code,
 * the rights and the database. Most functions stand alone and keep no state; IsDegree is the
 * shared test of the study kind. Two functions change data: one writes a student number into the
 * database, the other clears fields of the caller's dataset.
 */
#include "rules/small_study_rules.h"

#include "common/feature_switches.h"
#include "common/sql_conditions.h"
#include "common/sql_execution.h"
#include "platform/house.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"
#include "shell/post_login_setup.h"
#include "shell/rights.h"

// Looks at the first letter only. The test for empty comes first because kind[0] needs a
// character.
static bool IsDegree(const QString& kind) { return !kind.isEmpty() && QString("BDMN").contains(kind[0]); }

// ---- credits and averages

bool IsCreditStudy(const CreditQuestion& study) {
  const TParamsF& faculty = GetFacultyParams(study.Faculty);
  if (study.AdmissionYear < faculty.pmKreditSKR) return false;
  if (!Feature18548) return study.OwnFlag;
  // Has to precede IsDegree, which also accepts D and would bypass pmKreditD.
  if (study.Kind.startsWith('D')) return faculty.pmKreditD;
  return IsDegree(study.Kind) || faculty.pmKreditOst;
}

int GetPointsMode(const QString& faculty, const QString& kind, const QString& programKind) {
  if (SameCode(Settings().InstallationB, InstallationCode) && programKind == "S") return 3;
  const TParamsF& params = GetFacultyParams(faculty);
  // Degree kinds read the pmSP parameters, other kinds the pmPP ones. A degree with pmSPVQ other
  // than "A", pmSPsz "N" and pmSPkz set gives 2; without pmSPkz it gives 5.
  const bool degree = IsDegree(kind), classified = degree ? params.pmSPkz : params.pmPPkz;
  if ((degree ? params.pmSPVQ : params.pmPPVQ) == "A") return 5;
  if ((degree ? params.pmSPsz : params.pmPPsz) == "N") return classified ? 2 : 5;
  return classified ? 1 : 7;
}

int GetInstallationAverageKind(const QString& programKind) {
  if (SameCode(Settings().UniversityInstallation, InstallationCode)) return 5;
  if (SameCode(Settings().InstallationD, InstallationCode)) return 1;
  // InstallationB with "S" falls to 3 here, the same number that GetPointsMode gives it.
  return SameCode(Settings().InstallationB, InstallationCode) && programKind != "S" ? 14 : 3;
}

// ---- the person's other studies, numbers and visas

QString ListDuplicateStudies(const DuplicateQuestion& study) {
  // Levels 3 and 4 also check kinds that are not degrees. Levels below 2 compare the faculty
  // alone, 2 adds the programme, 3 adds kind and field instead, and 4 adds the form to those.
  if (study.Level >= 5 || (study.Level < 3 && !IsDegree(study.Kind))) return {};
  // Without Nvl a null SSTAV would fail the "not in" test and that study would be missed.
  Where same("SIDENT <> :STUDY and SOIDENT = :PERSON and Nvl(SSTAV, '*') not in ('A', 'Z')",
             { { "STUDY", study.Study }, { "PERSON", study.Person } });
  // The column name doubles as the bind name, so a column can be added only once.
  const auto equals = [&](const char* column, const QString& value) {
    AddCondition(same, { QString("%1 = :%1").arg(column), { { column, value } } });
  };
  equals("SFAK", study.Faculty);
  if (study.Level == 2) equals("SSTUPR", study.Programme);
  if (study.Level >= 3) equals("SDRUH", study.Kind);
  if (study.Level >= 3) equals("SOBOR", study.Field);
  if (study.Level == 4) equals("SFST", study.Form);
  Query others;
  others.SetSql("select SIDENT from STUDIUM where " + same.Text + " order by SIDENT");
  BindValues(others, same);
  if (!ExecQuery(others, { .Caption = "Chyba při kontrole duplicit" })) return {};
  QStringList keys;
  for (; !others.Eof(); others.Next()) keys << others["SIDENT"].Text();
  return keys.join(", ");
}

bool FillMedicalStudentNumber(int study) {
  // Who has just finished the preparatory year keeps his number. A new one is the year, the field, and a serial.
  static const QString beginning =
      "LPad(Substr(t.SROKP, 3, 2), 2, '0') || case when t.SOBOR = 'VSEOB' then '1' when t.SOBOR = 'ZUB.L.' then '2' end";
  Query update;
  // With SROKP 2024, field VSEOB and 241017 as the highest number so far, the study gets 241018;
  // the first of a year gets 241001. The last condition protects a number that is already there.
  update.SetSql(
      "update STUDIUM t set SSTCISLO = Nvl("
      "(select Max(s.SSTCISLO) from STUDIUM s where s.SOIDENT = t.SOIDENT and s.SDRUH = 'O' and t.SDRUH <> 'O' and s.SOBOR = t.SOBOR and To_Number(s.SSKR) = To_Number(t.SROKP) - 1 and s.SSTAV = 'A'), " +
      beginning +
      " || (select LPad(To_Char(Nvl(Max(To_Number(Substr(s.SSTCISLO, 4, 3))), 0) + 1), 3, '0') from STUDIUM s where s.SFAK = t.SFAK and s.SOBOR = t.SOBOR and s.SSTCISLO like " +
      beginning + " || '%')) where SIDENT = :STUDY and SSTCISLO is null");
  update.Params["STUDY"].Value = study;
  return ExecQuery(update, { .Execute = true, .ShowError = false });
}

bool HasVisaObligation(const QString& citizenship, bool permanentResidence) {
  if (citizenship == "203" || permanentResidence) return false;
  Query country;
  country.SetSql("select VIZOVAPOV from ZEM where KOD = :STAT");
  country.Params["STAT"].Value = citizenship;
  // A failed query or an unknown country counts as no obligation.
  return ExecQuery(country, { .Caption = "Chyba vízová povinnost" }) && !country.Empty() &&
         country["VIZOVAPOV"].AsFlag();
}

// ---- what windows show

bool UsesRewardRules2018(QChar state, const QDate& stateDate) {
  const QDate begin(2018, 10, 1);
  // State A is judged by its own date, other states by today; 1 October 2018 itself already
  // counts.
  return IsFeatureOn("28359-0") || (state == 'A' ? stateDate : Clock().date()) >= begin;
}

bool ShowFieldChangeDate(const ChangeDateOfField& field) {
  if (field.Empty) return false;
  // While editing, the date follows the field on the screen; otherwise only the read right of its
  // group decides.
  return (field.Editing && field.FieldVisible && !field.Suppressed) ||
         (!field.Editing && CurrentRights.MayReadGroup(field.Group));
}

// Changes the field values only; storing the row is left to the caller.
void ClearNextStateFields(Dataset& study) {
  for (const char* column : { "SNSTAV", "SDNSTAV", "SDONSTAV", "SPONSTAV", "SNPSTAV", "SNZSTAV", "SNROC", "SNKRUH" })
    study[column].Clear();
}
