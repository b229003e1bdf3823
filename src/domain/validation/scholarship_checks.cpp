/*
 * Decides whether a scholarship may be saved, each rule on its own and by reading the database or
 * faculty parameters. The source of money is checked against a code list or a fixed pattern,
 * depending on the faculty; the yearly maximum adds the new amount to what the person has already
 * been granted. A query that fails blocks the save in CheckMaxScholarship.
 */
#include "domain/validation/scholarship_checks.h"

#include "common/sql/sql_execution.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/fees/scholarship_accounts.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

bool CheckFundingSource(const FundingSource& source) {
  const auto refuse = [&](const QString& text) {
    if (source.ShowErrors) ShowMsg(text);
    return false;
  };
  const QString faculty = source.Faculty.isEmpty() ? CurrentFaculty : source.Faculty;
  const TParamsF& params = GetFacultyParams(faculty);
  // Faculties with this parameter look the source up in FISKJ and never reach the pattern check
  // below.
  if (params.pmStipPovDisp) {
    // A code starting with "fff" is searched by its ending: "fff123" becomes "%123" and matches
    // with any beginning.
    const bool anySchool = AtInstallation(Settings().InstallationB) && source.Code.startsWith("fff");
    const QString code = anySchool ? "%" + source.Code.mid(3) : source.Code;
    const Where accounts = MakeScholarshipAccountFilter(source.ScholarshipType, faculty);
    if (CodeExists({ .Table = "FISKJ",
                     .Code = code,
                     .Faculty = faculty,
                     .Condition = accounts,
                     .Required = true,
                     .Like = anySchool }))
      return true;
    return refuse("Chybný zdroj financování" + source.Suffix);
  }
  // The pattern of a letter and a number is required at this one faculty; the others accept any
  // text.
  if (!SameCode(Settings().OrgFac01, faculty)) return true;
  if (source.Code.isEmpty()) return refuse("Stipendium nemá vyplněn zdroj financování" + source.Suffix);
  const QChar letter = params.pmCharFak;
  if (source.Code[0] != letter) return refuse(QString("Zdroj financování nezačíná písmenem ") + letter);
  // The dash after the letter is optional: with the letter K both "K123" and "K-123" leave "123".
  const QString number = source.Code.mid(source.Code.mid(1, 1) == "-" ? 2 : 1);
  if (std::all_of(number.begin(), number.end(), [](QChar c) { return c >= '0' && c <= '9'; })) return true;
  return refuse(QString("Zdroj financování musí být \"") + letter + "\" a číslo " + source.Suffix);
}

bool CheckMaxScholarship(const ScholarshipAmount& payment) {
  // Without a study, year or type the limit cannot be found, so the answer is no, without a
  // message.
  if (!payment.Study || !payment.Year || payment.Type.isEmpty()) return false;
  Query limit;
  limit.SetSql(
      "select n.KOD, n.MAXSTIP from TSTIP t, TSTIPNAD n where t.KOD = :TYPE and n.KOD = t.STIPX and n.MAXSTIP <> -1");
  limit.Params["TYPE"].Value = payment.Type;
  if (!ExecQuery(limit, { .Caption = "Chyba při kontrole max. výše stipendia" })) return false;
  // No row means that the type has no group or that its maximum is -1, which stands for no limit.
  if (limit.Empty()) return true;

  // Leads from the study to all studies of the same person, because the maximum is not per study.
  const QString ofPerson = R"(
    SIDENT in (select other.SIDENT from STUDIUM own join STUDIUM other on other.SOIDENT = own.SOIDENT
                where own.SIDENT = :STUDY))";
  Query paid;
  // Adds current and archived payments of the whole group. "union all" matters: a plain union
  // would merge two payments of the same type and amount into one. The edited payment is left out
  // by its ID, as its new amount is added below.
  paid.SetSql(QString(R"(
    select sum(s.CASTKA) SOUCET
      from TSTIP t, (select TYPSTIP, CASTKA from STIP
                      where %1 and nvl(VYPLATIT, 'A') <> 'N' and ROKMES like :MONTHS and STIPID <> :ID
                      union all select TYPSTIP, CASTKA from STIPARCH
                      where %1 and nvl(VYPLATIT, 'A') <> 'N' and ROKMES like :MONTHS) s
     where t.KOD = s.TYPSTIP and t.STIPX = :GROUP_CODE)")
                  .arg(ofPerson));
  paid.Params["STUDY"].Value = payment.Study;
  // Each underscore matches one character, so "2024__" takes every month of 2024 in ROKMES.
  paid.Params["MONTHS"].Value = QString::number(payment.Year) + "__";
  paid.Params["ID"].Value = payment.Id;
  paid.Params["GROUP_CODE"].Value = limit["KOD"].Text();
  if (!ExecQuery(paid, { .Caption = "Chyba při kontrole max. výše stipendia (CASTKA)" })) return false;
  // Reaching the maximum exactly is allowed: with 9500 paid and a limit of 10000, another 500
  // passes and 501 does not.
  if (payment.Amount + paid["SOUCET"].AsMoney() <= limit["MAXSTIP"].AsMoney()) return true;
  ShowMsg(
      QString(
          "Příliš velké stipendium, student by překročil max. povolenou hodnotu tohoto typu (%1) za rok %2 - %3 Kč.")
          .arg(payment.Type)
          .arg(payment.Year)
          .arg(limit["MAXSTIP"].Text()));
  return false;
}

bool CheckScholarshipType(const QString& type, const QString& kindOfStudy, const QString& faculty,
                          const Where& condition) {
  if (CodeExists({ .Table = "TSTIP",
                   .Code = type,
                   .Faculty = faculty,
                   .Condition = condition,
                   .Required = true,
                   .ReportErrors = true }))
    return true;
  ShowMsg("\"Typ stipendia\" - neplatný kód nebo tento typ není určen pro druh studia \"" +
          GetCodeName("DRUH", kindOfStudy) + "\"");
  return false;
}
