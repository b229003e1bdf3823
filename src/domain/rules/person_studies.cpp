#include "domain/rules/person_studies.h"

#include "common/program_kind.h"
#include "common/sql/sql_conditions.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/rules/duplicate_studies.h"
#include "domain/validation/checked_item.h"
#include "shell/message_window.h"
#include "shell/session_state.h"

// ---- other studies

PersonStudies CountPersonStudies(int person, QChar group, int excludedStudy) {
  static const QString running = "SSTAV in ('S', 'O', 'D', 'R', 'V', 'P', 'U')", degrees = " in ('B', 'M', 'N', 'D')";
  static const auto runningOrEndedAfter = [](const QString& day) {
    return "SDRUH" + degrees + " and (" + running + " or (SSTAV in ('A', 'Z') and SDSTAV > " + day + "))";
  };
  static const std::map<QChar, QString> conditions = { { 'C', "SDRUH in ('I', 'P')" },
                                                       { 'M', runningOrEndedAfter("DATE '1998-12-31'") },
                                                       { 'N', "SDRUH" + degrees },
                                                       { 'O', runningOrEndedAfter("DATE '1998-12-31'") },
                                                       { 'P', runningOrEndedAfter("Trunc(SYSDATE) - 180") },
                                                       { 'S', running },
                                                       { 'Z', "" } };
  const auto condition = conditions.find(group);
  if (condition == conditions.end() && CurrentAgendaTable != tbNUCHA) return { .Any = true };
  if (!person) return {};
  Where studies("SOIDENT = :PERSON", { { "PERSON", person } });
  if (condition != conditions.end()) AddCondition(studies, condition->second);
  if (group == 'Z' && excludedStudy)
    AddCondition(studies, { "SIDENT <> :STUDY and Nvl(SSTAV, '*') not in ('A', 'Z')", { { "STUDY", excludedStudy } } });
  const std::optional<int> count = CountRows("STUDIUM", studies, "Zjišťování studií");
  if (!count) return {};
  if (*count || (group != 'N' && group != 'O')) return { *count > 0, *count };
  const std::optional<int> applications = CountRows(
      "PRIHLASKA", { "UOIDENT = :PERSON and UDRUH" + degrees, { { "PERSON", person } } }, "Zjišťování studií");
  return applications ? PersonStudies{ *applications > 0, 0 } : PersonStudies();
}

QSet<QString> DeadPeople() {
  QSet<QString> dead;
  for (Dataset& person : Rows("select OIDENT from OSOBA where OZEMREL = 'A'")) dead << person["OIDENT"].Text();
  return dead;
}

QStringList WhatStillRuns(int person) {
  QStringList lines;
  for (Dataset& record : Rows(R"(
         select SFAK FAK, 'studium' CO, SIDENT IDENT, SOBOR OBOR
           from STUDIUM where SOIDENT = :PERSON and nvl(SSTAV, SNSTAV) not in ('A', 'Z', 'N')
         union all
         select UFAK, 'přihláška', UIDENT, UOBOR
           from PRIHLASKA where UOIDENT = :PERSON and USIDENT is null and USPIS = 'O'
          order by 1, 2 desc, 3)",
                              { { "PERSON", person } })) {
    lines << QString("%1: %2 %3, %4")
                 .arg(record["FAK"].Text(), record["CO"].Text(), record["IDENT"].Text(), record["OBOR"].Text());
  }
  return lines;
}

bool IsDuplicateStudy(const DuplicateStudy& study) {
  const auto [level, hasCourse] = GetDuplicityLevel(study.Faculty, study.Kind);
  const QString prefix = study.OfApplicant ? "U" : "S";
  Where same("Nvl(" + prefix + "ZASTAVENEPRIJRIZ, 'N') = 'N'");
  const auto equals = [&](const QString& column, const QVariant& value) {
    AddCondition(same, { prefix + column + " = :" + column, { { column, value } } });
  };
  equals("OIDENT", study.Person);
  equals(study.OfApplicant ? "SKR" : "ROKP", QString::number(study.Year));
  if (level >= 1) equals("FAK", study.Faculty);
  if (level >= 2) equals("DRUH", study.Kind);
  if (level == 2 && !study.Programme.isEmpty()) equals("STUPR", study.Programme);
  if (level >= 3) equals("OBOR", study.Field);
  if (level == 4) equals(hasCourse ? "CZV" : "FST", hasCourse ? study.Course : study.Form);
  const std::optional<int> count =
      CountRows(study.OfApplicant ? "NUCHA" : "STUD", same, "Chyba při kontrole duplicity přihlášky (1)");
  if (!count) return true;
  return *count &&
         !ReportDuplicateStudy(
             { .Level = level, .OfApplicant = study.OfApplicant, .HasCourse = hasCourse, .Focus = study.Focus });
}

bool ReportDuplicateStudy(const DuplicateReport& report) {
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
      if (AskYesNo(noun + " již existuje.\rChcete ji uložit ještě jednou", true)) return true;
  }
  if (report.Focus) LeadTo(*report.Focus);
  if (!text.isEmpty()) ShowMsg(text);
  return false;
}

// ---- the record of a study

void ClearArchiveNames(Dataset& study) {
  for (const char* column : { "SARCPRIJMENI", "SARCJMENO", "SARCTITUL", "SARCTITULZA", "SARCPOHL", "SAFID" })
    study[column].Clear();
}

void SetArchiveNames(Dataset& study) {
  if (study["SFID"].IsNull()) ShowMsg("Nevyplněný SFID v záznamu o studiu");
  const QString failure = "Nepodařilo se nastavit jméno, příjmení a tituly při absolvování";
  QueryRows person = Rows(R"(
    select OPRIJMENI, OJMENO, OTITUL, OTITULZA, OPOHL, (select AFID from FDOPARAM where FID = :FID) AFID
      from OSOBA
     where OIDENT = :PERSON)",
                          { { "FID", study["SFID"].Value() }, { "PERSON", study["SOIDENT"].Value() } }, failure);
  if (person.Empty()) throw Error(failure + "\r\nOsoba nenalezena.");
  for (const char* column : { "PRIJMENI", "JMENO", "TITUL", "TITULZA", "POHL" })
    study[QString("SARC") + column].Set(person[QString("O") + column].Value());
  study["SAFID"].Set(person["AFID"].Value());
}

Where BuildSpecializationCondition(const QString& kind, const QString& field) {
  Where ofField("Nvl(SPDRUH, :SPEC_KIND) = :SPEC_KIND and SPOBOR = :SPEC_FIELD",
                { { "SPEC_KIND", kind }, { "SPEC_FIELD", field } });
  if (!kind.isEmpty() && QString("IOPU").contains(kind))
    ofField.Text = "((" + ofField.Text + ") or (SPDRUH = :SPEC_KIND and SPOBOR is null))";
  return ofField;
}

bool WriteLogLines(const QStringList& lines, const QString& type, int ident) {
  const QDateTime now = GetServerDateTime();
  for (const QString& line : lines) {
    Query insert;
    insert.SetSql("insert into LOGCHYBY (IDENT, KDO, DT, TEXT, TYPLOG) values (:IDENT, :KDO, :DT, :TEXT, :TYPLOG)");
    insert.Params["IDENT"].Value = ident > 0 ? QVariant(ident) : QVariant();
    insert.Params["KDO"].Value = CurrentLogin;
    insert.Params["DT"].Value = now;
    insert.Params["TEXT"].Value = line.left(100);
    insert.Params["TYPLOG"].Value = type;
    if (ExecQuery(insert, { .Execute = true, .ShowError = false })) continue;
    ShowMsg("Nelze zapisovat do souboru \"LOGCHYBY\"");
    return false;
  }
  return true;
}

// ---- attachments

QDate GetApprovedAttachmentValidTo(int study, const QString& type) {
  if (!study || type.isEmpty()) return {};
  Query attachments;
  attachments.SetSql(
      R"(
        select max(nvl(UPDPLATIDO, sysdate + 365)) PLATIDO
          from UPPRILOHA
         where UPPAPLIKACE = :TYPE and UPSCHVALENO = 'A' and UPSIDENT = :STUDY)");
  attachments.Params["TYPE"].Value = type;
  attachments.Params["STUDY"].Value = study;
  if (!ExecQuery(attachments, { .Caption = "Nepodařilo se dohledat datum platnosti pro \"" + type + "\"" })) return {};
  return attachments["PLATIDO"].AsDay();
}

bool IsParentAttachmentType(int attachment) {
  const QString type = SelectValues("UPPRILOHA", "UPPAPLIKACE", { "UPPID = :ID", { { "ID", attachment } } });
  return !type.isEmpty() && GetCodeListColumn("TYPYPRILOH", type, "PARENT") == "T";
}

void LinkApplicationAttachment(int attachment, int application, int parent) {
  if (!WorksOnApplications() || !attachment || IsParentAttachmentType(attachment)) return;
  if (!parent) {
    if (!application)
      application = SelectValues("UPPRILOHA", "UPUIDENT", { "UPPID = :ID", { { "ID", attachment } } }).toInt();
    if (application)
      parent =
          SelectValues("UPPRILOHA", "UPPID", { "UPPAPLIKACE = 'PRIHL' and UPUIDENT = :ID", { { "ID", application } } })
              .toInt();
  }
  if (parent)
    UpdateRows("UPPRILOHA", "UPPARENT = :PARENT", { "UPPID = :ID", { { "PARENT", parent }, { "ID", attachment } } });
}
