// Puts e-mails into the queue from which the database's mail service sends them: the text once, then one row for each
// recipient. Every window that mails calls it.
#pragma once

struct MailText {
  QString Subject = {}, Text = {};
  bool ShowError = true;          // false inside a transaction: nobody may be asked there
  QStringList* Errors = nullptr;  // takes what is not shown
};
QString SaveMailText(const MailText& mail);  // its id; "-1" = nothing was saved

struct MailRecipient {
  QString MailId = {};
  QString From = {}, FromPersonId = {};  // the person's address counts when there is none
  QString To = {}, ToPersonId = {};      // an address is only kept when no id below names the recipient
  QString ToStudyId = {}, ToWebApplicantId = {}, ToApplicationId = {};
  QString Way = "0";  // which of the person's addresses: 0 any, 1 that of the faculty, 2 private, 3 both
  QString Reply = {};
  bool Cancellable = false;
  int Priority = 0;
  QStringList* Errors = nullptr;  // takes the reason of a refusal; nothing is shown
};
bool QueueMailRecipient(const MailRecipient& recipient);

struct MailTemplate {
  QString Subject = {}, Text = {};
};
// none: missing or not filled.
std::optional<MailTemplate> LoadMailTemplate(const QString& application, const QString& mailCode,
                                             const QString& faculty);
