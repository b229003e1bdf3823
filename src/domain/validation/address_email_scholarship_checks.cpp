/*
 * Checks values that the user entered before they are stored: texts against rules kept in the
 * database, e-mail domains, address codes, card states, courses and scholarships. The checks are
 * independent of each other and keep no state between calls; they read code lists, faculty
 * parameters and installation settings afresh. Most answer true for acceptable and explain a
 * refusal to the user themselves, so a caller only has to stop. Where a request has a switch for
 * messages or focus, the same check can also be made quietly.
 */
#include "domain/validation/address_email_scholarship_checks.h"

#include "common/program_kind.h"
#include "common/sql/sql_conditions.h"
#include "common/sql/sql_execution.h"
#include "domain/codelists/code_list_combos.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/fees/scholarship_accounts.h"
#include "domain/persons/birth_numbers_and_addresses.h"
#include "domain/validation/checked_item.h"
#include "platform/files/regular_expression.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

static const QString lineBreak = "\r\n";

// Fetches the pattern, its options and the error text by the rule's code, in which letter case
// does not matter. The rule is looked up before the value is considered, so a missing rule is
// reported even for an empty value. An empty value is then decided by Required alone and is not
// tried against the pattern.
bool CheckByRegexRule(const RegexCheck& check) {
  Query rule;
  rule.SetSql("select REXPR, REXPRMATCH, RPOPISCHYBY from REGEXP_KONTROLY where upper(RKOD) = upper(:RULE)");
  rule.Params["RULE"].Value = check.Rule;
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

// Returns false in every case, so that the caller can show the message and refuse in one
// statement.
static bool RefuseMail(const MailDomainCheck& check, const QString& expected, const QString& school) {
  const QString wanted = expected.isEmpty() ? " (není nevyplněna)" : " (" + expected + ")";
  ShowMsgAndFocus(*check.Email, "Doména uvedená v e-mailu položky \"" + check.Label + "\"" + lineBreak +
                                    "musí být shodná s parametrem" + lineBreak +
                                    "\"Doména pro fakultní e-mail. adresy\"" + wanted +
                                    (school.isEmpty() ? QString() : lineBreak + "nebo s doménou \"" + school + "\""));
  return false;
}

// An empty e-mail passes before anything else is looked at, the typed domain included. The
// expected domain comes from DomainEdit when there is one, even if it is empty, and otherwise from
// the parameters of the faculty.
bool CheckEmailDomain(const MailDomainCheck& check) {
  const QString mail = check.Email->Text().trimmed().toLower();
  if (mail.isEmpty()) return true;
  const bool university = AtUniversity();
  QString expected =
      (check.DomainEdit ? check.DomainEdit->Text() : GetFacultyParams(check.Faculty).pmMail).trimmed().toLower();
  const bool typed = check.Mode == MailDomain::Typed && check.DomainEdit && !expected.isEmpty();
  if (!expected.isEmpty() && !expected.startsWith('@')) expected.prepend('@');
  // Here the domain itself is tested and not the e-mail. A typed "x.cz" has become "@x.cz" above,
  // and "test" in front of it makes a complete address for the ordinary check. With an empty
  // domain field this step is skipped and the e-mail is compared below.
  if (typed) {
    if (CheckEmailField({ .Text = "test" + expected, .ShowMessages = false })) return true;
    ShowMsgAndFocus(*check.DomainEdit, "\"" + check.Label + "\" je špatně vyplněna");
    return false;
  }
  // At this installation a faculty without a domain of its own sets no limit on the e-mail.
  if (check.Mode == MailDomain::Faculty && expected.isEmpty() && AtInstallation(Settings().InstallationB)) return true;

  const bool schoolCounts =
      check.DomainEdit || check.Mode == MailDomain::Faculty || (check.Mode == MailDomain::Sender && !university);
  const QString school = schoolCounts ? Settings().SchoolEmailDomain.toLower() : QString();
  const QString domain = mail.mid(std::max<qsizetype>(mail.indexOf('@'), 0));
  if (!expected.isEmpty() && domain == expected) return true;
  // The faculty's domain has to match exactly, the school's only at the end. An empty school
  // domain must be caught first, because every text ends with an empty one.
  if (school.isEmpty() || !domain.endsWith(school)) return RefuseMail(check, expected, school);
  // Only a faculty e-mail at the university, judged by the stored parameter, needs the user's
  // consent to the school's domain; in the other cases it is accepted without a question.
  const bool asks = check.Mode == MailDomain::Faculty && !check.DomainEdit && university;
  if (!asks || AskYesNo("UPOZORNĚNÍ" + lineBreak + "Doména použitá v e-mailu položky \"" + check.Label + "\"" +
                            lineBreak + "se neshoduje s parametrem" + lineBreak +
                            "\"Doména pro fakultní e-mail. adresy\" (" + expected + ")" + lineBreak + "Je to v pořádku",
                        true))
    return true;
  check.Email->SetFocus();
  return false;
}

// The database procedure decides, and its RESULT is handed back as it is. A failed call is
// reported here and gives an empty text.
QString CheckAllowedLetters(const QString& text, bool digits, const QString& alsoAllowed) {
  ParamList params{ { .Name = "VSTUP", .Value = text },
                    { .Name = "CISLO", .Value = int(digits) },
                    { .Name = "DALSI", .Value = alsoAllowed },
                    { .Name = "RESULT", .Direction = ParamDirection::Out } };
  try {
    MainSession().Call("STDOWNER.CHECK_LETTERS", params);
  } catch (const Error& error) {
    ShowMsg("Chyba při kontrole povolených znaků: " + error.Text);
    return {};
  }
  return params["RESULT"].Value.toString();
}

// ---- addresses and cards

bool CheckAddressCodes(const AddressCodes& address) {
  // The program for studies checks every Czech address, the one for applications just those marked
  // OfApplicant, and elsewhere all addresses pass.
  if (address.Country != "203" || (!WorksOnStudies() && !(WorksOnApplications() && address.OfApplicant))) return true;
  const auto code = [](TControl* control) { return control ? EnteredText(*control) : QString(); };
  // Does the code list put the smaller place into the larger one?
  const auto agree = [&](const char* table, const char* column, TControl* smaller, TControl* larger) {
    return code(smaller).isEmpty() || code(larger).isEmpty() ||
           GetCodeListColumn(table, code(smaller), column) == code(larger);
  };
  const auto differ = [](const QString& a, const QString& b) {
    return "Položky \"" + a + "\" a \"" + b + "\" se dle číselníku neshodují.";
  };
  // A mismatch of postcode and district can be confirmed by the user, and the check then goes on
  // to the town.
  if (!agree("PSC", "KROK", address.Postcode, address.District) &&
      !Ask({ *address.District }, differ(address.PostcodeLabel, address.DistrictLabel) + lineBreak + "Je to v pořádku"))
    return false;
  const QString mend = " Opravte jednu z těchto položek.";
  if (!agree("OBEC", "KROK", address.Town, address.District))
    return Refuse({ *address.District }, differ(address.DistrictLabel, address.TownLabel) + mend);
  if (agree("COBEC", "OBEC", address.TownPart, address.Town)) return true;
  return Refuse({ *address.TownPart },
                differ(address.TownLabel, address.TownPartLabel) + mend + lineBreak + "Část obce nemusí být vyplněná");
}

bool CheckIdCardStateChange(QChar oldState, TComboBox& combo, const QString& label, bool focus) {
  static const QString allowed = "CDFLUV";
  const QString newState = GetComboCode("PRUKST", combo);
  // The new code must be tested for emptiness, because QString::contains finds an empty text in
  // any other and an unfilled combo would count as allowed.
  const bool oldGood = allowed.contains(oldState), newGood = !newState.isEmpty() && allowed.contains(newState);
  // At the university both ends of the change must be among the listed states: C to V passes,
  // while a state outside the list can be neither chosen nor left. With focus off the answer comes
  // without a message.
  if (!AtUniversity() || (oldGood && newGood)) return true;
  if (!focus) return false;
  QStringList names;
  for (const QChar state : allowed) names << "\"" + GetCodeName("PRUKST", state) + "\"";
  LeadTo(combo);
  ShowMsgLarge(label + ": lze nastavit a měnit pouze mezi stavy:" + lineBreak + names.join(lineBreak) + "." +
               lineBreak + "Původní hodnota \"" + GetCodeName("PRUKST", oldState) + "\"" +
               (oldGood ? "" : " - TENTO STAV NELZE ZMĚNIT") + lineBreak + "Aktuální hodnota \"" +
               GetCodeName("PRUKST", newState) + "\"" + (newGood ? "" : " - TENTO STAV NELZE POUŽÍT"));
  return false;
}

// ---- courses and scholarships

CourseCount CountCzvCourses(const CourseQuestion& question) {
  const TParamsF& faculty = GetFacultyParams(question.Faculty);
  const bool students = WorksOnStudies();
  const int admission = faculty.uchSkR;
  // A given year is used alone, and so is the current year for studies. For applications without a
  // year two are searched: admission year 2025 gives 2024 and 2025.
  const int from = question.Year ? question.Year : students ? faculty.pmAktSkr : admission - 1;
  const int to = question.Year || students ? from : admission;
  const Where offered(
      QString("NEVEREJNY in ('P', %1'K') and DRUH = :CZV_KIND and SKR in (:CZV_FROM, :CZV_TO)")
          .arg(students ? "'U', " : ""),
      { { "CZV_KIND", question.Kind }, { "CZV_FROM", QString::number(from) }, { "CZV_TO", QString::number(to) } });
  const Where ofField("OBOR = :CZV_FIELD", { { "CZV_FIELD", question.Field } });

  // A course without an end date passes. One that ends today at midnight still passes at 15:00,
  // since the limit is yesterday 15:00, and drops out once the day is over.
  Where usable("FAKULTA = :CZV_FACULTY and NEPLATNOST is null and Nvl(DDO, SYSDATE) > SYSDATE - 1",
               { { "CZV_FACULTY", question.Faculty } });
  AddCondition(usable, offered);
  if (question.Code.isEmpty()) {
    AddCondition(usable, ofField);
  } else {
    // With a course code given, courses not tied to any field qualify too. The parentheses are
    // needed because "and" binds more tightly than "or" and would let the other conditions apply
    // to one half only.
    AddCondition(usable, { "(" + ofField.Text + " or OBOR is null) and KOD = :CZV_CODE",
                           { { "CZV_FIELD", question.Field }, { "CZV_CODE", question.Code } } });
  }
  Query courses;
  courses.SetSql("select KOD from CZV where " + usable.Text);
  courses.Bind(usable.Values);
  if (!ExecQuery(courses, { .Caption = "Chyba při práci s kurzy CŽV" })) return {};
  // The returned condition is wider than the one counted: it leaves out faculty, validity and
  // course code. When nothing was found it turns to courses without a field.
  CourseCount found{ .Count = courses.Count(), .Condition = offered };
  AddCondition(found.Condition, found.Count ? ofField : Where("OBOR is null"));
  if (found.Count == 1) found.OnlyCourse = courses["KOD"].Text();
  return found;
}

// Follows one of two ways by faculty parameter: either the source must exist among the accounts
// for this scholarship type, or only the form of its code is checked.
bool CheckFundingSource(const FundingSource& source) {
  const auto refuse = [&](const QString& text) {
    if (source.ShowErrors) ShowMsg(text);
    return false;
  };
  const QString faculty = source.Faculty.isEmpty() ? CurrentFaculty : source.Faculty;
  const TParamsF& params = GetFacultyParams(faculty);
  if (params.pmStipPovDisp) {
    // The prefix "fff" stands for any beginning: "fff123" is searched as "%123" with a like
    // comparison.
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
  // The form of the code is prescribed for this one faculty; the others pass with any source, even
  // an empty one.
  if (!SameCode(Settings().OrgFac01, faculty)) return true;
  // Must come before the first character is read below.
  if (source.Code.isEmpty()) return refuse("Stipendium nemá vyplněn zdroj financování" + source.Suffix);
  const QChar letter = params.pmCharFak;
  if (source.Code[0] != letter) return refuse(QString("Zdroj financování nezačíná písmenem ") + letter);
  // The hyphen after the letter is optional: with the letter A, both "A-123" and "A123" leave
  // "123". The range test below admits only the digits 0 to 9, whereas QChar::isDigit would accept
  // those of other scripts.
  const QString number = source.Code.mid(source.Code.mid(1, 1) == "-" ? 2 : 1);
  if (std::all_of(number.begin(), number.end(), [](QChar c) { return c >= '0' && c <= '9'; })) return true;
  return refuse(QString("Zdroj financování musí být \"") + letter + "\" a číslo " + source.Suffix);
}

// The limit belongs to a group of scholarship types and applies to a person for a calendar year,
// so payments from all the person's studies are added up. An incomplete request or a failed query
// counts as a refusal.
bool CheckMaxScholarship(const ScholarshipAmount& payment) {
  if (!payment.Study || !payment.Year || payment.Type.isEmpty()) return false;
  Query limit;
  // A limit of -1 means none: such a group gives no row here, and the payment passes.
  limit.SetSql(
      "select n.KOD, n.MAXSTIP from TSTIP t, TSTIPNAD n where t.KOD = :TYPE and n.KOD = t.STIPX and n.MAXSTIP <> -1");
  limit.Params["TYPE"].Value = payment.Type;
  if (!ExecQuery(limit, { .Caption = "Chyba při kontrole max. výše stipendia (MAXSTIP)" })) return false;
  if (limit.Empty()) return true;

  // Goes from the study to its person and back to each study of that person.
  const QString ofPerson = R"(
    SIDENT in (select other.SIDENT from STUDIUM own join STUDIUM other on other.SOIDENT = own.SOIDENT
                where own.SIDENT = :STUDY))";
  Query paid;
  // "union all" is essential, since a plain union would merge two payments of the same type and
  // amount into one. The payment being checked is left out by its STIPID, so that saving it again
  // does not count it twice.
  paid.SetSql(QString(R"(
    select sum(s.CASTKA) SOUCET
      from TSTIP t, (select TYPSTIP, CASTKA from STIP
                      where %1 and VYPLATIT <> 'N' and ROKMES like :MONTHS and STIPID <> :ID
                      union all select TYPSTIP, CASTKA from STIPARCH
                      where %1 and VYPLATIT <> 'N' and ROKMES like :MONTHS) s
     where t.KOD = s.TYPSTIP and t.STIPX = :GROUP_CODE)")
                  .arg(ofPerson));
  paid.Params["STUDY"].Value = payment.Study;
  // Each underscore matches one character, so "2024__" covers 202401 to 202412.
  paid.Params["MONTHS"].Value = QString::number(payment.Year) + "__";
  paid.Params["ID"].Value = payment.Id;
  paid.Params["GROUP_CODE"].Value = limit["KOD"].Text();
  if (!ExecQuery(paid, { .Caption = "Chyba při kontrole max. výše stipendia (CASTKA)" })) return false;
  // Reaching the limit exactly is allowed: with 10000 permitted and 8000 paid, 2000 passes and
  // 2001 is refused.
  if (payment.Amount + paid["SOUCET"].AsMoney() <= limit["MAXSTIP"].AsMoney()) return true;
  ShowMsg(
      QString(
          "Příliš velké stipendium, student by překročil max. povolenou hodnotu tohoto typu (%1) za rok %2 - %3 Kč.")
          .arg(payment.Type)
          .arg(payment.Year)
          .arg(limit["MAXSTIP"].Text()));
  return false;
}

// The kind of study serves only the message. The restriction to it has to be part of the condition
// that the caller passes.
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
