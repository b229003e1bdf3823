// Checks of texts that have a stored rule, as e-mail addresses do, and of the domain of such an address.
#pragma once
struct TControl;
struct TEdit;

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
