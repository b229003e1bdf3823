/*
 * Decides whether a thesis, a teacher or a diploma field may be tied to a study, from rows and
 * counts read from the database at each call. CheckThesisLimits runs CheckPersonThesisLimit over
 * the persons stored with a thesis, while a caller with unsaved values uses the latter directly.
 * TeachersOfStudy supplies what CheckThesisSupervisorMatch compares, and the result of
 * CheckThesisDiplomaField is what StoreDiplomaField writes. The rest compares titles, looks at
 * files and brings a passed defence over to its thesis.
 */
#include "domain/theses/thesis_assignment_rules.h"

#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/validation/checked_item.h"
#include "domain/validation/study_state_checks.h"
#include "platform/one_of.h"
#include "shell/faculty_parameters.h"
#include "shell/icon_message_windows.h"
#include "shell/message_window.h"
#include "shell/session_state.h"

static const QString kCommonBase = "XXXXX";

bool IsClosedThesis(Dataset& thesis) { return IsOneOf(thesis["DUZAVRENO"].Text(), "VWX"); }

bool IsArchivedThesis(Dataset& thesis) { return IsClosedThesis(thesis) && thesis["DEXPORT"].Text() == "N"; }

bool IsOtherFacultysThesis(Dataset& thesis) {
  return !WorksForWholeInstallation() && CurrentFaculty != thesis["DFAK"].Text();
}

QString ShortThesisTitle(const QString& title) {
  // "Bridges//A study" gives "Bridges"; the cut to 80 characters applies only to a title without
  // the slashes.
  return (title.contains("//") ? title.section("//", 0, 0) : title.left(80)).trimmed();
}

QString ListedThesisTitle(Dataset& thesis) {
  return ShortThesisTitle(DefaultIfEmpty(thesis["DNAZEV"].Text(), thesis["DTEMA"].Text()));
}

QString ThesisSetting(WConfigKey key) {
  key.Module = "dipl_uc";
  if (key.Faculty.isEmpty()) key.Faculty = CurrentFaculty;
  // A failed read is recognised by the session's failure count having changed, not by the value,
  // since an empty setting may be a proper answer. Abort keeps the caller from going on with a
  // value that was not read.
  const int failures = MainSession().Failures();
  const QString value = GetWConfigValue(key);
  if (MainSession().Failures() != failures) throw Abort();
  return value;
}

bool HasOtherFinalThesis(int study, Dataset& thesis) {
  if (!IsOneOf(thesis["DTYP"].Text(), "BDGIZ")) return false;
  // Nvl matters here: a null DOBHAJOBA compared directly would give unknown, and a thesis not yet
  // defended would drop out of the count. One closed by V, W or X is left out only when DEXPORT is
  // N as well.
  const QVariant others = Value(R"(
      select count(*) from DIPL
       where DIDENT = :ID and DID <> :DID and DTYP in ('B', 'D', 'I', 'G', 'Z') and Nvl(DOBHAJOBA, '-') <> 'N'
         and not (Nvl(DUZAVRENO, '-') in ('V', 'W', 'X') and Nvl(DEXPORT, '-') = 'N'))",
                                { { "ID", study }, { "DID", thesis["DID"].AsInt() } });
  return others.toInt() > 0;
}

QDate DefenceWithoutThesis(int study) {
  // One thesis of the study with DOBHAJOBA O is enough to exclude all its exams. The maximum over
  // no rows is null, which becomes an invalid date.
  return Value(R"(
      select max(ZDATUM) from ZKOUS
       where ZIDENT = :ID and ZTYP in ('D', 'I') and ZSPLSEM = 'S'
         and ZIDENT not in (select DIDENT from DIPL where DIDENT = :ID and DOBHAJOBA = 'O'))",
               { { "ID", study } }, "Nepodařilo se zjistit výsledek obhajoby.")
      .toDate();
}

void TakePassedDefence(int study) {
  const int thesis = CountActiveTheses(study).value_or(ActiveTheses()).Thesis;
  if (!thesis) return;
  const QDate day = DefenceWithoutThesis(study);
  if (!day.isValid()) return;
  // The condition on DOBHAJOBA keeps a result that already stands at the thesis from being
  // overwritten, so a repeated call changes nothing.
  Change("update DIPL set DOBHAJOBA = 'O', DDUSPECH = :DAY where DID = :DID and DOBHAJOBA is null",
         { { "DAY", day }, { "DID", thesis } }, "Nepodařilo se zapsat výsledek obhajoby k práci.");
}

bool HasLeft(int study) {
  return Value("select SSTAV from STUDIUM where SIDENT = :ID", { { "ID", study } }).toString() == "Z";
}

void RefuseWhoHasLeft(int study) {
  if (HasLeft(study)) throw Error("Student zanechal studia, práci mu nelze přidělit.");
}

// ---- supervisors and opponents

bool CheckPersonThesisLimit(const ThesisPerson& person) {
  if (person.Code.isEmpty()) return true;
  const TParamsF& faculty = GetFacultyParams(person.Faculty);
  const QString role = Quoted(person.Supervisor ? "vedoucí" : "oponent");
  bool limited = false;
  const int limit =
      Value(
          QString("select %1 from UCIT where KOD = :KOD").arg(person.Supervisor ? "MAXPRACVEDOUCI" : "MAXPRACOPONENT"),
          { { "KOD", person.Code } }, "Chyba při zjišťování max. počtu prací k přiřazení pro " + role)
          .toString()
          .toInt(&limited);
  // Text that is not a number, an empty one included, means no limit. A stored 0 is a real limit
  // and refuses everybody, as no count is below it.
  if (!limited) return true;

  // The thesis in question is left out, so the count must stay below the limit to leave room for
  // it: with a limit of 5, four others pass and five are refused. Theses without DZAMEK and closed
  // ones take up no room.
  QString sql = R"(
      select count(*) from DIPL
       where DZAMEK is not null and Nvl(DUZAVRENO, '-') not in ('V', 'W', 'X') and DID <> :DID)";
  sql += person.Supervisor ? " and DVEDOUCI = :KOD" : " and :KOD in (DOPONENT, DOPONENT2, DOPONENT3, DOPONENT4)";
  QVariantMap values{ { "DID", person.Thesis }, { "KOD", person.Code } };
  // With the faculty's switch on, the limit holds for one academic year, and theses of other years
  // do not count. Supervisors and opponents have separate switches.
  if (person.Supervisor ? faculty.pmWKPracVedAkr : faculty.pmWKPracOpoAkr) {
    sql += " and DSKR = :SKR";
    values["SKR"] = person.Year;
  }
  if (Value(sql, values, "Chyba při zjišťování počtu přiřazených prací pro " + role).toInt() < limit) return true;
  if (person.Edit) {
    LeadTo(*person.Edit);
    ShowWarning("Osobu " + Quoted(person.Name) + " nelze k práci přiřadit jako " + role +
                ".\r\nMaximální počet prací k přiřazení (" + QString::number(limit) + ") je již vyčerpán.");
  }
  return false;
}

bool CheckThesisLimits(int thesis, ThesisStep step) {
  // The persons come from the stored row, so changes not yet written are not seen. No Edit is
  // passed below, which keeps the single check silent and leaves the message to this method.
  QueryRows row =
      Rows("select DVEDOUCI, DOPONENT, DOPONENT2, DOPONENT3, DOPONENT4, DFAK, DSKR from DIPL where DID = :DID",
           { { "DID", thesis } }, "Chyba při zjišťování počtu přiřazených prací");
  for (const QString column : { "DVEDOUCI", "DOPONENT", "DOPONENT2", "DOPONENT3", "DOPONENT4" }) {
    if (CheckPersonThesisLimit({ .Thesis = thesis,
                                 .Code = row[column].Text(),
                                 .Faculty = row["DFAK"].Text(),
                                 .Year = row["DSKR"].Text(),
                                 .Supervisor = column == "DVEDOUCI" }))
      continue;
    if (step == ThesisStep::Save) return false;
    const QString refused = step == ThesisStep::Confirm ? "Práci nelze schválit"
                            : WorksOnApplications()     ? "Uchazeči nelze přidělit tuto studentskou práci"
                                                        : "Studentovi nelze přidělit tuto studentskou práci";
    ShowWarning(refused + " - je překročen max. počet přidělených stud. prací pro vedoucího / oponenta.");
    return false;
  }
  return true;
}

StudyTeachers TeachersOfStudy(int study) {
  const QVariantMap key{ { "ID", study } };
  QueryRows row = Rows("select SDRUH, SUCIT, SUCIT2 from STUDIUM where SIDENT = :ID", key);
  StudyTeachers teachers{ row["SDRUH"].Text().left(1), row["SUCIT"].Text(), row["SUCIT2"].Text() };
  if (teachers.Kind != "D" || !IsFeatureOn(Feature::DatedSupervisors)) return teachers;
  // A missing DOD or DDO counts as today, so the row is open on that side. Rows come by ID and a
  // later one overwrites an earlier one: of two valid supervisors with ID 10 and 12, the one of 12
  // stays. Without a valid row the teachers from STUDIUM remain.
  for (Dataset& listed : Rows(R"(
         select TYP, ZAMKOD from ZAM2STUDIUM
          where SIDENT = :ID and TYP in ('S', 'K')
            and trunc(sysdate) between nvl(trunc(DOD), trunc(sysdate)) and nvl(DDO, trunc(sysdate))
          order by ID)",
                              key, "Nepodařilo se načíst školitele a konzultanty"))
    (listed["TYP"].Text() == "S" ? teachers.Supervisor : teachers.Consultant) = listed["ZAMKOD"].Text();
  return teachers;
}

bool CheckThesisSupervisorMatch(Dataset& thesis, const StudyTeachers& study) {
  if (!IsFeatureOn(Feature::DatedSupervisors) || !IsOneOf(study.Kind, "D")) return true;
  // A thesis that names nobody passes. One that names a supervisor is refused also when the study
  // has none, as the code then differs from an empty text.
  if (!thesis["DVEDOUCI"].IsNull() && thesis["DVEDOUCI"].Text() != study.Supervisor) {
    ShowMsg(study.OtherSupervisor);
    return false;
  }
  if (!thesis["DKONZULT1"].IsNull() && thesis["DKONZULT1"].Text() != study.Consultant) {
    ShowMsg(study.OtherConsultant);
    return false;
  }
  return true;
}

// ---- the field on the diploma

// Gives an empty text when the user cancels.
static QString ChooseDiplomaField(Dataset& study, bool commonBase) {
  QStringList codes{ study["SNOBOR1"].Text(), study["SNOBOR2"].Text() };
  QStringList options = codes;
  // Codes and options must grow together, because the index chosen among the options is looked up
  // among the codes.
  if (commonBase && CodeExists({ .Table = "NOBORFAK", .Code = kCommonBase, .Faculty = study["SFAK"].Text() })) {
    codes << kCommonBase;
    options << "Společný základ";
  }
  // An index outside the list gives an empty text, which the caller takes as no choice.
  return codes.value(ChooseOption({ .Options = options,
                                    .Caption = " Nastavení diplomního oboru (oboru SIMS) ",
                                    .ItemIndex = int(codes.indexOf(study["SDIPLOBOR"].Text())),
                                    .Columns = 2,
                                    .Mode = 1 }));
}

std::optional<DiplomaField> CheckThesisDiplomaField(ThesisStep step, int studyId, const QString& field) {
  QueryRows study =
      Rows("select SFAK, SSTUPR, SNOBOR1, SNOBOR2, SDIPLOBOR from STUDIUM where SIDENT = :ID", { { "ID", studyId } });
  const QString faculty = study["SFAK"].Text();
  // Without this switch the faculty does not watch the field: the given text goes back unchecked,
  // and SetStudy stays false, so the study is not written.
  if (!GetFacultyParams(faculty).pmKDNObor) return DiplomaField{ field };

  // Indexed by ThesisStep, so the verbs must keep the order Assign, Confirm, Save.
  const char* const verbs[] = { "přiřadit", "potvrdit", "uložit" };
  const QString refused = QString("Studentskou práci nelze ") + verbs[int(step)] + ".\r\n";
  const QString first = study["SNOBOR1"].Text();
  const QString second = study["SNOBOR2"].Text();
  const bool two = !second.isEmpty();
  // The common base is open only to a study with two fields whose SSTUPR is shorter than six
  // characters.
  const bool commonBase = two && study["SSTUPR"].Text().size() < 6;
  QString code = field;
  // Only a study with two fields makes the user choose; with one, that field is taken silently. A
  // field that is already given must be one of the study's own, or the common base where it is
  // allowed.
  if (code.isEmpty()) {
    code = two ? ChooseDiplomaField(study, commonBase) : first;
    if (two && code.isEmpty()) {
      ShowWarning(refused + "Položka \"Obor SIMS\" není vyplněna.");
      return {};
    }
  } else if (code != first && code != second && !(commonBase && code == kCommonBase)) {
    ShowMsg(refused + "Položka \"Obor SIMS\" (" + code + ") se neshoduje s " +
            (two ? "obory SIMS ve studiu (" + first + ", " + second : "oborem SIMS ve studiu (" + first) + ").");
    return {};
  }
  if (!CodeExists({ .Table = "NOBORFAK", .Code = code, .Faculty = faculty, .ReportErrors = true })) {
    ShowWarning(refused + "Neshoda položky \"Obor SIMS\" (" + code +
                ") s číselníkem \"Obory SIMS pro diplomové práce\".");
    return {};
  }
  // With fields A and B and SDIPLOBOR A, the code B asks for the study to be changed and A does
  // not. A study with one field is left alone.
  return DiplomaField{ code, two && study["SDIPLOBOR"].Text() != code };
}

void StoreDiplomaField(int study, const DiplomaField& field) {
  if (!field.SetStudy) return;
  Change("update STUDIUM set SDIPLOBOR = :OBOR where SIDENT = :ID", { { "OBOR", field.Code }, { "ID", study } },
         "U studia se nepodařil nastavit diplomní obor " + Quoted(field.Code));
}

// ---- titles and files

bool IsDuplicateThesisTitle(const ThesisTitle& title) {
  if (!GetFacultyParams(title.Faculty).pmDiplDuplNazev) return false;
  // Only theses of the same faculty and type with DZAMEK A or Z compete; the thesis itself is
  // excluded, so saving it again finds no duplicate in its own row.
  return Value(R"(
      select count(*) from DIPL
       where DFAK = :FAK and DTYP = :TYP and DZAMEK in ('A', 'Z') and DNAZEV = :NAZEV and DID <> :DID)",
               { { "FAK", title.Faculty }, { "TYP", title.Type }, { "NAZEV", title.Title }, { "DID", title.Thesis } },
               "Chyba při kontrole duplicitního názvu práce")
             .toInt() > 0;
}

bool IsHandedInThesis(int thesis) {
  return Value("select count(*) from DIPL where DID = :DID and " + kHandedInThesis, { { "DID", thesis } },
               "Nepodařilo se zjistit, zda byla práce odevzdána")
             .toInt() > 0;
}

bool ThesisHasFiles(int thesis) {
  QString sql = "select count(*) from DIPL2DOC where DID = :DID";
  // Nvl keeps files without a FTYP in the count, as a null compared directly would drop them.
  if (GetFacultyParams().pmWZadaniJakoSoubor) sql += " and Nvl(FTYP, '-') <> 'ZA'";
  return Value(sql, { { "DID", thesis } }, "DIPL2DOC (chyba)").toInt() > 0;
}

void DeleteThesisAssignmentPdf(int thesis) {
  // The same switch makes ThesisHasFiles ignore the ZA rows, so the two must agree on which files
  // are assignments.
  if (!GetFacultyParams().pmWZadaniJakoSoubor) return;
  Change("delete from DIPL2DOC where DID = :DID and FTYP = 'ZA'", { { "DID", thesis } },
         "Nepodařilo se smazat PDF se zadáním práce (SOUBOR). Akce bude přerušena.");
}
