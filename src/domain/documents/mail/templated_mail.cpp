#include "domain/documents/mail/templated_mail.h"

#include "common/sql/row_helpers.h"
#include "domain/documents/mail/mail_queue.h"
#include "shell/message_window.h"

static QString Filled(QString text, const std::vector<MailTag>& tags) {
  QString filled;
  for (qsizetype at = 0; at < text.size();) {  // in one pass: what a value holds is no tag
    const auto tag = std::find_if(tags.begin(), tags.end(), [&](const MailTag& each) {
      return !each.Tag.isEmpty() && text.mid(at, each.Tag.size()) == each.Tag;
    });
    filled += tag == tags.end() ? QString(text[at]) : tag->Value;
    at += tag == tags.end() ? 1 : tag->Tag.size();
  }
  return filled;
}

// What went wrong; empty = queued.
static QString Queue(const TemplatedMail& mail) {
  const std::optional<MailTemplate> form = LoadMailTemplate(mail.Application, mail.Template, mail.Faculty);
  if (!form) return "chybí šablona e-mailu " + mail.Template;
  QStringList errors;
  DbTransaction transaction;
  const QString text = SaveMailText({ .Subject = Filled(form->Subject, mail.Tags),
                                      .Text = Filled(form->Text, mail.Tags),
                                      .ShowError = false,
                                      .Errors = &errors });
  const qsizetype count = std::max({ mail.Persons.size(), mail.Mails.size(), mail.Studies.size(),
                                     mail.Applications.size(), mail.WebApplications.size() });
  for (qsizetype i = 0; i < count && errors.isEmpty(); ++i) {
    QueueMailRecipient({ .MailId = text,
                         .FromPersonId = "-1",
                         .To = mail.Mails.value(i),
                         .ToPersonId = mail.Persons.value(i),
                         .ToStudyId = mail.Studies.value(i),
                         .ToWebApplicantId = mail.WebApplications.value(i),
                         .ToApplicationId = mail.Applications.value(i),
                         .Errors = &errors });
  }
  if (errors.isEmpty()) transaction.Commit();
  return errors.join("\r\n");
}

bool SendMailNG(const TemplatedMail& mail) {
  QString failure;
  try {
    failure = Queue(mail);
  } catch (const Error& error) {
    failure = error.Text;
  }
  if (failure.isEmpty()) return true;
  if (mail.Errors) {
    *mail.Errors << failure;
  } else {
    ShowMsg("Nastala chyba: " + failure);
  }
  return false;
}
