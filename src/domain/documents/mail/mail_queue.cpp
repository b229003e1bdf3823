/*
 * Puts mails into the queue tables in two steps. SaveMailText stores subject and text and returns
 * the id, which QueueMailRecipient then writes into a row for each recipient, so one text can
 * serve many. Neither opens a transaction; a caller that wants text and recipients to stand or
 * fall together holds one around both. Templates are read separately and are not tied to the
 * queue.
 */
#include "domain/documents/mail/mail_queue.h"

#include "common/sql/row_helpers.h"
#include "common/sql/sql_execution.h"
#include "domain/persons/birth_numbers_and_addresses.h"
#include "shell/message_window.h"
#include "shell/session_state.h"

QString SaveMailText(const MailText& mail) {
  // Returns before a number is drawn and without any message, even if Errors is given, so callers
  // test for an empty text first, as Sending::Check does.
  if (mail.Text.isEmpty()) return "-1";
  const int id = GetNextSequenceValue("JOB_MAIL_GEN", mail.ShowError, mail.Errors);
  if (id == -1) return "-1";
  Query text;
  text.SetSql("insert into JOB_MAIL_TEXT (MAIL, SUBJECT, TEXT) values (:ID, :SUBJECT, :TEXT)");
  text.Params = { { "ID", id },
                  { "SUBJECT", mail.Subject },
                  { "TEXT", mail.Text, ParamDirection::In, DataType::Memo } };
  try {
    text.Execute();
    return QString::number(id);
  } catch (const Error& error) {
    const QString message = "Nepodařilo se uložit text e-mailu: " + error.Text;
    // ShowError takes precedence: a message that is shown is not added to Errors as well.
    if (mail.ShowError) {
      ShowMsg(message);
    } else if (mail.Errors) {
      *mail.Errors << message;
    }
    return "-1";
  }
}

bool QueueMailRecipient(const MailRecipient& recipient) {
  const auto refuse = [&](const QString& reason) {
    if (recipient.Errors) *recipient.Errors << reason;
    return false;
  };
  const bool named =
      !(recipient.ToPersonId + recipient.ToStudyId + recipient.ToWebApplicantId + recipient.ToApplicationId).isEmpty();
  // For a recipient known by an id KOMU stays empty, and readers take the address from the record,
  // as OpenUnsent does with nvl(M.KOMU, ...).
  const QString to = named ? QString() : recipient.To;
  const bool ofWeb = !recipient.ToWebApplicantId.isEmpty();  // a web application has an address, but no person yet
  const auto isAddress = [](const QString& text) {
    return CheckEmailField({ .Text = text, .ShowMessages = false, .Required = true });
  };
  // Each side needs a person or a valid address. A study or application id without a person is
  // refused, because `to` is empty for it; a web application is judged by the address in To,
  // although that is not stored.
  if ((recipient.FromPersonId.isEmpty() && !isAddress(recipient.From)) ||
      (recipient.ToPersonId.isEmpty() && !isAddress(ofWeb ? recipient.To : to))) {
    return refuse("Někerá hodnota chybí nebo není správně vyplněna...");
  }
  Query row;
  row.SetSql(
      R"(
        insert into JOB_MAIL (MAIL_ID, MAIL, OD, OD_OIDENT, KOMU, KOMU_OIDENT, DTPRIJATO, PRIORITY, KOMU_SIDENT,
                              KOMU_UWEBID, KOMU_UIDENT, KOMU_ZPUSOB, REPLY, STORNOVATELNY, OIDENT_PACHATELE)
        values (0, :MAIL, :OD, :OD_OIDENT, :KOMU, :KOMU_OIDENT, sysdate, :PRIORITY, :KOMU_SIDENT, :KOMU_UWEBID,
                :KOMU_UIDENT, :KOMU_ZPUSOB, :REPLY, :STORNOVATELNY, :KDO))");
  // Priorities 0 to 2 are stored as 3 to 5. An empty Reply becomes "T", and a mail that is not
  // cancellable gets an empty STORNOVATELNY, which keeps it from the cancelling list unless it was
  // sent under the user's own id.
  row.Params = { { "MAIL", recipient.MailId },
                 { "OD", recipient.From },
                 { "OD_OIDENT", recipient.FromPersonId },
                 { "KOMU", to },
                 { "KOMU_OIDENT", recipient.ToPersonId },
                 { "PRIORITY", recipient.Priority + 3 },
                 { "KOMU_SIDENT", recipient.ToStudyId },
                 { "KOMU_UWEBID", recipient.ToWebApplicantId },
                 { "KOMU_UIDENT", recipient.ToApplicationId },
                 { "KOMU_ZPUSOB", recipient.Way },
                 { "REPLY", recipient.Reply.isEmpty() ? "T" : recipient.Reply },
                 { "STORNOVATELNY", recipient.Cancellable ? "T" : "" },
                 { "KDO", CurrentUserId } };
  if (IsDebugAccount()) SaveDebugSql(row, "SendMailN2_stav", "txt");
  try {
    row.Execute();
    return true;
  } catch (const Error& error) {
    // Names recipient.To, because `to` is empty for everybody known by an id.
    return refuse("Nepodařilo se vložit adresáta: " + recipient.To + " (" + error.Text + ")");
  }
}

std::optional<MailTemplate> LoadMailTemplate(const QString& application, const QString& mailCode,
                                             const QString& faculty) {
  Query row;
  // Takes the first 4000 characters of the text; a longer template is cut there.
  row.SetSql(
      R"(
        select DBMS_LOB.SUBSTR(TEXT, 4000, 1) TEXT, SUBJECT
          from WTEMPLATE_MAIL
         where APLIKACE = :APPLICATION and MAIL = :MAIL and FAKULTA = :FACULTY and MATKA is null)");
  row.Params = { { "APPLICATION", application }, { "MAIL", mailCode }, { "FACULTY", faculty } };
  // A failed query, a missing row and an empty subject or text all give an empty optional, so a
  // template that is returned has both parts.
  if (!ExecQuery(row, { .ShowError = false }) || row.Empty() || row["SUBJECT"].IsNull() || row["TEXT"].IsNull())
    return {};
  return MailTemplate{ row["SUBJECT"].Text(), row["TEXT"].Text() };
}
