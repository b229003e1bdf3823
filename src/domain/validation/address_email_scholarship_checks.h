// Checks of addresses, e-mail, scholarships and courses, and of texts that have a rule of their own: before persons,
// studies, applications and code lists are saved.
#pragma once
#include "common/sql/row_helpers.h"
#include "platform/ui/forms.h"

// The wrong characters, by the database's rules.
QString CheckAllowedLetters(const QString& text, bool digits, const QString& alsoAllowed);

struct AddressCodes {        // controls with the codes, and what the user calls them
  bool OfApplicant = false;  // the applicant program checks only these
  QString Country = {};
  // The last two may be missing.
  TControl *Postcode = nullptr, *District = nullptr, *Town = nullptr, *TownPart = nullptr;
  QString PostcodeLabel = {}, DistrictLabel = {}, TownLabel = {}, TownPartLabel = {};
};
bool CheckAddressCodes(const AddressCodes& address);  // Czech ones only

bool CheckIdCardStateChange(QChar oldState, TComboBox& combo, const QString& label, bool focus = true);

struct RegexCheck {
  QString Value = {}, Rule = {};  // "email"
  bool ShowErrors = true;
  bool Required = false;
  QString RequiredText = {};
  TControl* Control = nullptr;  // gets the focus
};
bool CheckByRegexRule(const RegexCheck& check);

enum class MailDomain {
  Typed = 1,    // in DomainEdit
  Faculty = 2,  // also the school's; at the university it is asked about
  Sender = 3
};
struct MailDomainCheck {
  MailDomain Mode = MailDomain::Faculty;
  TEdit *Email = nullptr, *DomainEdit = nullptr;
  QString Label = {}, Faculty = {};
};
bool CheckEmailDomain(const MailDomainCheck& check);

struct CourseQuestion {  // courses of lifelong learning that can be used today
  QString Faculty = {}, Kind = {}, Field = {};
  int Year = 0;       // 0 = the current one; in the applicant program those of the admission
  QString Code = {};  // only this course, also one for all fields
};
struct CourseCount {
  int Count = -1;           // -1 = failed, and the user knows
  Where Condition = {};     // on CZV: those to choose from
  QString OnlyCourse = {};  // when there is just one
};
CourseCount CountCzvCourses(const CourseQuestion& question);

struct FundingSource {
  QString Code = {}, ScholarshipType = {};
  QString Faculty = {};  // empty = the current one
  QString Suffix = {};   // ends the message
  bool ShowErrors = true;
};
bool CheckFundingSource(const FundingSource& source);

struct ScholarshipAmount {
  int Study = 0, Year = 0, Id = 0;  // Id: of the payment being edited
  QString Type = {};
  qint64 Amount = 0;  // hundredths
};
// Within the year's maximum of the group of types, which holds for a person over all his studies.
bool CheckMaxScholarship(const ScholarshipAmount& payment);
bool CheckScholarshipType(const QString& type, const QString& kindOfStudy, const QString& faculty,
                          const Where& condition = {});
