/*
 * Both public functions build the parameters of their own procedure, and Queue adds the common
 * ones and calls the package. Reported wraps each of them and turns an Error into false plus a
 * message. Only SendMailNG goes through ToTheLiving first.
 */
#include "domain/documents/mail/templated_mail.h"

#include "common/sql/statements.h"
#include "domain/rules/dead_people.h"
#include "platform/data/session.h"
#include "shell/message_window.h"
#include "shell/session_state.h"

static QVariant Collection(const QStringList& texts) { return QVariantList(texts.begin(), texts.end()); }

// Adds what both procedures of the package take alike, and runs one of them: it queues all or nothing.
static void Queue(const QString& procedure, const TemplatedMail& mail, ParamList params) {
  // The procedure takes tags and values as two collections, so both are filled in the same order.
  QStringList tags, values;
  for (const MailTag& tag : mail.Tags) {
    tags << tag.Tag;
    values << tag.Value;
  }
  params["P_OD_OIDENT"].Value = mail.Sender.isEmpty() ? "-1" : mail.Sender;
  params["P_FAKULTA"].Value = mail.Faculty;
  params["P_APLIKACE"].Value = mail.Application;
  params["P_MAIL"].Value = mail.Template;
  params["P_TAGY"].Value = Collection(tags);
  params["P_TAGY_HODNOTY"].Value = Collection(values);
  params["P_PRIORITA"].Value = 3;
  params["P_LOGIN"].Value = CurrentLogin;
  MainSession().Call("pkg_mailovani2." + procedure, params);
}

// Works on its own copy, because removing a recipient shifts the positions in all the parallel
// lists.
static TemplatedMail ToTheLiving(TemplatedMail mail) {
  QStringList keys;
  for (const QString& person : mail.Persons) {
    // The keys become part of the SQL text, so only positive integers get in. Another entry, such
    // as an empty one, is not looked up but keeps its place in the lists.
    if (const int key = person.toInt(); key > 0) keys << QString::number(key);
  }
  // Without a key the condition would read "in ()", which is not valid SQL.
  if (keys.isEmpty()) return mail;
  for (Dataset& dead : Rows("select OIDENT from OSOBA where OZEMREL = 'A' and OIDENT in (" + keys.join(", ") + ")")) {
    // Searches again after each removal, as a person may be listed twice: with 5 dead, 5, 7, 5
    // becomes 7, 5 and then 7.
    for (qsizetype at; (at = mail.Persons.indexOf(dead["OIDENT"].Text())) >= 0;) {
      for (QStringList* known :
           { &mail.Persons, &mail.Mails, &mail.Studies, &mail.Applications, &mail.WebApplications, &mail.Teachers }) {
        // A shorter list may have no entry at this position.
        if (at < known->size()) known->removeAt(at);
      }
    }
  }
  if (mail.Persons.isEmpty() && mail.Mails.isEmpty()) throw Error(kPersonDied);
  return mail;
}

static bool Reported(const TemplatedMail& mail, const std::function<void()>& queue) {
  try {
    queue();
    return true;
  } catch (const Error& error) {
    if (mail.Errors) {
      *mail.Errors << error.Text;
    } else {
      ShowMsg("Nastala chyba: " + error.Text);
    }
    return false;
  }
}

bool SendMailNG(const TemplatedMail& given) {
  return Reported(given, [&] {
    // Runs inside the wrapper, so that the error for a mail whose recipients have all died is
    // reported like one from the database.
    const TemplatedMail mail = ToTheLiving(given);
    Queue("odesliMailSablonuPrijemcum", mail,
          { { "P_OD_MAIL", mail.SenderMail },
            { "P_KOMU_OIDENT", Collection(mail.Persons) },
            { "P_KOMU_MAIL", Collection(mail.Mails) },
            { "P_KOMU_SIDENT", Collection(mail.Studies) },
            { "P_KOMU_UWEBID", Collection(mail.WebApplications) },
            { "P_KOMU_UIDENT", Collection(mail.Applications) },
            { "P_KOMU_UCIT", Collection(mail.Teachers) } });
  });
}

bool SendMailNG_Kopie(const TemplatedMail& mail, const QString& address) {
  return Reported(mail, [&] {
    Queue("OdesliMailSablonuPrijemci", mail,
          { { "P_KOMU_OIDENT", mail.Persons.value(0) },
            { "P_KOMU_MAIL", address },
            { "P_KOMU_SIDENT", mail.Studies.value(0) },
            { "P_PREFIX", "KOPIE: " } });
  });
}
