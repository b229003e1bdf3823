/*
 * Checks texts against patterns kept in the database, and the domain of an e-mail against those of
 * the faculty and the school. CheckByRegexRule fetches the pattern and the fault text together by
 * the name of the rule. CheckEmailDomain first settles which domain is expected, from an edit or
 * the faculty's parameters, then accepts a match, falls back on the school's domain, and asks or
 * refuses.
 */
#include "domain/validation/email_checks.h"

#include "common/sql/sql_execution.h"
#include "domain/persons/birth_numbers_and_addresses.h"
#include "platform/files/regular_expression.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

static const QString lineBreak = "\r\n";

bool CheckByRegexRule(const RegexCheck& check) {
  Query rule;
  rule.SetSql("select REXPR, REXPRMATCH, RPOPISCHYBY from REGEXP_KONTROLY where upper(RKOD) = upper(:RULE)");
  rule.Params["RULE"].Value = check.Rule;
  // The rule is fetched before the value is looked at, so a failed query refuses an empty value,
  // too.
  if (!ExecQuery(rule, { .Caption = "Nelze otevřít tabulku s kontrolami" })) return false;
  const QString pattern = rule["REXPR"].Text(), options = rule["REXPRMATCH"].Text();
  QString fault;
  if (pattern.isEmpty() && check.ShowErrors) {  // else a rule that is missing admits every value
    ShowMsg("Neexistuje kontrola \"" + check.Rule + "\"");
    return false;
  }
  if (check.Value.isEmpty()) {
    if (!check.Required) return true;
    fault = check.RequiredText;
  } else {
    if (RegularExpression(pattern, options).Matches(check.Value)) return true;
    fault = rule["RPOPISCHYBY"].Text();
  }
  if (!check.ShowErrors) return false;
  if (check.Control) {
    ShowMsgAndFocus(*check.Control, fault);
  } else {
    ShowMsg(fault);
  }
  return false;
}

static bool RefuseMail(const MailDomainCheck& check, const QString& expected, const QString& school) {
  const QString wanted = expected.isEmpty() ? " (není nevyplněna)" : " (" + expected + ")";
  ShowMsgAndFocus(*check.Email, "Doména uvedená v e-mailu položky \"" + check.Label + "\"" + lineBreak +
                                    "musí být shodná s parametrem" + lineBreak +
                                    "\"Doména pro fakultní e-mail. adresy\"" + wanted +
                                    (school.isEmpty() ? QString() : lineBreak + "nebo s doménou \"" + school + "\""));
  return false;
}

bool CheckEmailDomain(const MailDomainCheck& check) {
  const QString mail = check.Email->Text().trimmed().toLower();
  if (mail.isEmpty()) return true;
  const bool university = AtUniversity();
  QString expected =
      (check.DomainEdit ? check.DomainEdit->Text() : GetFacultyParams(check.Faculty).pmMail).trimmed().toLower();
  const bool typed = check.Mode == MailDomain::Typed && check.DomainEdit && !expected.isEmpty();
  // With the "@" in front, the later comparison covers the whole domain: "school.cz" becomes
  // "@school.cz", which "@ff.school.cz" does not equal.
  if (!expected.isEmpty() && !expected.startsWith('@')) expected.prepend('@');
  if (typed) {
    // The check takes whole addresses, so a made-up name is put before the domain. A typed domain
    // is judged only by its form; the e-mail is not compared with it.
    if (CheckEmailField({ .Text = "test" + expected, .ShowMessages = false })) return true;
    ShowMsgAndFocus(*check.DomainEdit, "\"" + check.Label + "\" je špatně vyplněna");
    return false;
  }
  if (check.Mode == MailDomain::Faculty && expected.isEmpty() && AtInstallation(Settings().InstallationB)) return true;

  const bool schoolCounts =
      check.DomainEdit || check.Mode == MailDomain::Faculty || (check.Mode == MailDomain::Sender && !university);
  const QString school = schoolCounts ? Settings().SchoolEmailDomain.toLower() : QString();
  // Keeps the "@". Without one, indexOf gives -1 and the whole text is taken as the domain.
  const QString domain = mail.mid(std::max<qsizetype>(mail.indexOf('@'), 0));
  if (!expected.isEmpty() && domain == expected) return true;
  // Comparing the end lets subdomains through: "@ff.school.cz" ends with "school.cz". An empty
  // school must be tested first, because any text ends with an empty one.
  if (school.isEmpty() || !domain.endsWith(school)) return RefuseMail(check, expected, school);
  // The e-mail has the school's domain but not the expected one. That is asked about only in this
  // case and accepted in the others.
  const bool asks = check.Mode == MailDomain::Faculty && !check.DomainEdit && university;
  if (!asks || AskYesNo("UPOZORNĚNÍ" + lineBreak + "Doména použitá v e-mailu položky \"" + check.Label + "\"" +
                            lineBreak + "se neshoduje s parametrem" + lineBreak +
                            "\"Doména pro fakultní e-mail. adresy\" (" + expected + ")" + lineBreak + "Je to v pořádku",
                        true))
    return true;
  check.Email->SetFocus();
  return false;
}
