// What "&Odeslat" and "&Stornovat" of the e-mail form do.
#include <QDir>

#include "common/feature_switches.h"
#include "common/program_kind.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_character_filter.h"
#include "common/text/text_file_output.h"
#include "domain/checks/error_lines_window.h"
#include "domain/documents/mail/email_window.h"
#include "domain/documents/mail/mail_attachments.h"
#include "domain/documents/mail/mail_queue.h"
#include "domain/letters/czech_wording.h"
#include "domain/persons/birth_numbers_and_addresses.h"
#include "domain/validation/email_checks.h"
#include "platform/files/file_bytes.h"
#include "platform/house.h"
#include "platform/ui/hourglass.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

namespace {

using Recipient = TFEmail::Recipient;

// One attempt to send. The constructor settles who is addressed; Run asks, checks, queues
// everything in one transaction, moves the attachments and reports. errors_ gathers refused
// recipients and failed moves, texts_ the ids of the stored texts, and sent_ tells whether nobody
// was refused. The object lasts for one attempt, so what the next one must know is kept in the
// form's Reached.
class Sending {
 public:
  explicit Sending(TFEmail& form) : form_(form), recipients_(Missing(form)) {
    if (!form.ListMode()) return;  // else the form lists on a page of its own who has no address
    // The predicate also records whom it drops. Such recipients are gone from recipients_ before
    // any counting, and reappear only in the question, the outcome and the notice through
    // withoutAddress_.
    std::erase_if(recipients_, [this](const Recipient& recipient) {
      if (CheckEmailField({ .Text = recipient.Address, .ShowMessages = false, .Required = true })) return false;
      const bool named = recipient.Name != recipient.Address;
      withoutAddress_ << (named ? recipient.Name + " " + recipient.Address : recipient.Name).trimmed();
      return true;
    });
  }

  // True when every recipient is in the queue.
  bool Run() {
    // Aliases alone are not enough, since Listed leaves them out. Here and in Check, `return
    // !ShowMsg(...)` shows a message and gives up in one expression; it relies on ShowMsg
    // returning true.
    if (Listed() == 0) return !ShowMsg("Neexistuje žádný adresát e-mailu!");
    if (IsDebugSession) FillInTestTexts();
    // The order matters: nothing is stored until the user has agreed and the fields have passed,
    // and Queue comes last because it writes.
    if (!AskYesNo(Question(), true) || !Check() || !Queue()) return false;
    // Without a web application the file stays beside the text, where the mail service finds it too.
    for (const QString& text : Attached() && !WebAppUrl.isEmpty() ? texts_ : QStringList()) {
      // This has to follow the commit in Queue: the web application is given only the id of the
      // text, and could not see rows of an open transaction. A failed move goes to errors_ but
      // leaves sent_ as it is, because the mail itself is queued.
      const QString failure = MoveMailAttachmentToFileManager(text).trimmed();
      if (!failure.isEmpty()) errors_ << failure;
    }
    TellOutcome();
    if (form_.chbSendNotice.Checked()) SendNotice();
    // False after a refusal, although the others are queued. Send then leaves the form as it is,
    // and the next attempt addresses those who are missing.
    return sent_;
  }

 private:
  // Serves as the key of Reached. Changing the subject or the text makes a new message, which goes
  // to everybody again; a change of sender or attachment does not.
  static QString Message(const TFEmail& form) { return form.ESub.Text() + '\n' + form.msg.Text(); }
  // Empty parts keep their bars, so equal numbers of different kinds stay apart: study 12 ends in
  // "||12||", application 12 in "|||12|".
  static QString KeyOf(const Recipient& recipient) {
    return QStringList{ recipient.Address, recipient.Name,        recipient.Person,
                        recipient.Study,   recipient.Application, recipient.WebApplication }
        .join('|');
  }

  // Whom an earlier attempt, in which some were refused, has not reached with this message.
  static std::vector<Recipient> Missing(TFEmail& form) {
    std::vector<Recipient> recipients = form.CollectRecipients();
    // For a message that is not in Reached, value() gives an empty set, and all recipients remain.
    const QSet<QString> reached = form.Reached.value(Message(form));
    std::erase_if(recipients, [&](const Recipient& recipient) { return reached.contains(KeyOf(recipient)); });
    return recipients;
  }

  int Aliases() const { return int(std::ranges::count(recipients_, QString(), &Recipient::Key)); }
  // Of 12 recipients with 2 aliases, Aliases gives 2 and Listed 10. Listed counts rows, so a
  // person with two applications may count twice.
  int Listed() const { return int(recipients_.size()) - Aliases(); }
  bool Attached() const { return form_.chbPriloha.Checked(); }
  QString FileName() const { return QFileInfo(form_.LNazevSouboru.Text()).fileName(); }
  QString From() const { return form_.eFrom.Text().trimmed(); }
  // Also serves as a flag: it is empty for a message to a single record.
  QString Bulk() const { return form_.Audience.Ident.isEmpty() ? "Hromadný " : ""; }

  void FillInTestTexts() {
    const QStringList texts = Settings().TestMailTexts.split(';');
    int index = 0;
    for (TControl* field : std::initializer_list<TControl*>{ &form_.ESub, &form_.eFrom, &form_.msg }) {
      // The index moves on for filled fields too, so each field keeps its own part of the setting;
      // a missing part gives an empty text.
      if (field->Text().isEmpty()) field->SetText(texts.value(index));
      ++index;
    }
  }

  QString Question() const {
    QHash<QString, int> states;  // of each person the best one
    for (const Recipient& recipient : recipients_) {
      // A person with two studies in states 0 and 2 is counted once, as 2. value() gives 0 for a
      // new key, which is the lowest state, so it cannot hide a real one.
      if (!recipient.Key.isEmpty()) states[recipient.Key] = std::max(states.value(recipient.Key), recipient.State);
    }
    const auto inState = [&](int state) { return std::count(states.begin(), states.end(), state); };
    const QString others = form_.ListMode() ? QString() : QString("Ostatním příjemcům: %1\r\n\r\n").arg(Aliases());
    if (form_.Audience.Prefix == 'S' && !form_.ListMode()) {
      return QString(
                 "Počet studentů, kterým bude odeslán e-mail: %1\r\n\r\nstudijících: %2\r\npřerušených: %3\r\nnestudujících: %4\r\n\r\n")
                 .arg(states.size())
                 .arg(inState(2))
                 .arg(inState(1))
                 .arg(inState(0)) +
             others + "Opravdu odeslat";
    }
    // Used for applicants and for every list. Three applications of two persons read as 2,
    // followed by "(= 3 přihlášek)", unless the mail goes out per person.
    return QString("Počet uchazečů, kterým bude odeslán e-mail: %1").arg(states.size()) +
           (form_.PerPerson() ? QString() : QString("\r\n(= %1 přihlášek)").arg(Listed())) +
           (withoutAddress_.isEmpty() ? QString()
                                      : QString("\r\nBez platného e-mailu: %1").arg(withoutAddress_.size())) +
           "\r\n\r\n" + others + "Opravdu odeslat";
  }

  bool Check() {
    if (ParSmtp.isEmpty()) return !ShowMsg("Není zadán žádný SMTP server, nastavte ho v programu Parametry.");
    if (form_.ESub.Text().trimmed().isEmpty()) return !ShowMsgAndFocus(form_.ESub, "Vyplňte předmět e-mailu!");
    if (!CheckEmailField({ .Text = From(), .ShowMessages = false, .Required = true }))
      return !ShowMsgAndFocus(form_.eFrom, "Nevyplněný nebo špatně vyplněný e-mail odesílatele zprávy!");
    if (!CheckEmailDomain(
            { .Mode = MailDomain::Sender, .Email = &form_.eFrom, .Label = "Odesílatel", .Faculty = CurrentFaculty }))
      return false;
    if (form_.msg.Text().trimmed().isEmpty()) return !ShowMsgAndFocus(form_.msg, "Vyplňte text zprávy!");
    // isFile is false for an empty path and for a folder as well. The content is read later, in
    // StoreMessage.
    if (Attached() && !QFileInfo(form_.LNazevSouboru.Text()).isFile())
      return !ShowMsgAndFocus(form_.msg, "Není vybrána příloha nebo soubor neexistuje.");
    return true;
  }

  // Gives the user's id for one of his own addresses, the faculty with a minus sign for one of its
  // addresses, so faculty 5 gives "-5", and an empty string for any other. The user's own address
  // wins if it is in both lists. With an empty result QueueMailRecipient insists on a valid From.
  QString SenderIdentity() const {
    const TParamsF& params = GetFacultyParams();
    const QStringList ofFaculty = { params.pmUniEmail, params.pmUniEmailPHD, params.pmPrijMail, params.pmPrijMailPHD,
                                    params.pmEmailViza };
    if (form_.OwnAddresses.contains(From(), Qt::CaseInsensitive)) return CurrentUserId;
    return ofFaculty.contains(From(), Qt::CaseInsensitive) ? "-" + CurrentFaculty : QString();
  }

  // Turns the "-1" of SaveMailText into an exception, so that the caller leaves its transaction
  // without a commit. ShowError is off because the catch of the caller shows the text.
  static QString StoreText(const QString& subject, const QString& text) {
    QStringList errors;
    const QString id = SaveMailText({ .Subject = subject, .Text = text, .ShowError = false, .Errors = &errors });
    if (id == "-1") throw Error(errors.join("\r\n"));
    return id;
  }

  void StoreMessage(const QString& description) {
    // The new id goes to the end of texts_, where the attachment below and the recipient rows in
    // Queue pick it up with last().
    texts_ << StoreText(
        form_.ESub.Text(),
        (description.isEmpty() ? QString() : "Přihláška: " + description + "\r\n\r\n") + form_.msg.Text());
    if (!Attached()) return;
    // The attachment belongs to a text, so a mail per application stores the file once for each.
    // LoadFile is called inside the try, so that its Error is given the file name too.
    try {
      Change(
          "insert into JOB_MAIL_ATTACH (ID, MAIL, NAZEV, KDO, DT, PRILOHA) values (0, :MAIL, :NAZEV, :KDO, :DT, :PRILOHA)",
          { { "MAIL", texts_.last() },
            { "NAZEV", FileName() },
            { "KDO", CurrentLogin },
            { "DT", Clock() },
            { "PRILOHA", LoadFile(form_.LNazevSouboru.Text()) } });
    } catch (const Error& error) {
      throw Error("Nepodařilo se uložit přílohu [" + FileName() + "]: " + error.Text);
    }
  }

  // A recipient who is refused is named, and the others get theirs. False: nothing was stored, and the user knows why.
  bool Queue() {
    const size_t count = recipients_.size();
    // 999 recipients give 0, 1000 and 5000 give 1, and 5001 give 2. The count includes aliases,
    // and after a partial attempt covers only those still missing.
    MailRecipient row{ .From = From(),
                       .FromPersonId = SenderIdentity(),
                       .Way = QString::number(int(form_.Preference())),
                       .Reply = form_.chbOdpovedRef.Checked() ? "R" : "T",
                       .Cancellable = true,
                       .Priority = count < 1000    ? 0
                                   : count <= 5000 ? 1
                                                   : 2,
                       .Errors = &errors_ };
    try {
      const Hourglass busy;
      // Declared inside the try, so it and the hourglass are destroyed before the catch shows its
      // message and waits for the user.
      DbTransaction together;
      // Assumed until somebody is refused. After an exception the value does not matter, since Run
      // returns without reading it.
      sent_ = true;
      // Starts with those reached earlier, so that a third attempt still knows whom the first one
      // served.
      QSet<QString> reached = form_.Reached.value(Message(form_));
      for (const Recipient& recipient : recipients_) {
        // Per person, one text serves all recipients; BuildMailRecipientsSql gives an empty POPIS
        // in that mode, so no single application's description gets into it. Otherwise each
        // recipient has a text of his own, aliases included.
        if (texts_.isEmpty() || !form_.PerPerson()) StoreMessage(recipient.Description);
        row.MailId = texts_.last();
        row.To = recipient.Address;
        row.ToPersonId = recipient.Person;
        row.ToStudyId = recipient.Study;
        row.ToApplicationId = recipient.Application;
        row.ToWebApplicantId = recipient.WebApplication;
        const MayFail allowedFor;
        // A refusal comes back as false, not as an exception, so the loop goes on. The reason is
        // already in errors_ through row.Errors; the line below adds the name.
        if (QueueMailRecipient(row)) {
          reached << KeyOf(recipient);
        } else {
          errors_ << "E-mail nedostal adresát " + recipient.Name;
          sent_ = false;
        }
      }
      together.Commit();
      // Reached changes only after the commit, else a failed transaction would leave people marked
      // as served. It holds one message at most: with 3 recipients and 1 refused, it keeps 2 keys,
      // and the next attempt addresses 1.
      form_.Reached.clear();
      if (!sent_) form_.Reached[Message(form_)] = reached;
      return true;
    } catch (const Error& error) {
      return !ShowMsg(QString("Nepodařilo se odeslat ") + (count == 1 ? "e-mail" : "e-maily") + ": " + error.Text);
    }
  }

  void TellOutcome() const {
    const QString file = QDir(DocumentsDir).filePath(ToAscii(Bulk()) + "Email.txt");
    // Written before the messages below, which name the file.
    if (!errors_.isEmpty()) Attempt([&] { WriteTextFile(file, errors_); });
    const QString without = withoutAddress_.isEmpty()
                                ? QString()
                                : QString("\r\n\r\nBez platného e-mailu, zprávu nedostali: %1\r\n%2")
                                      .arg(QString::number(withoutAddress_.size()), withoutAddress_.join("\r\n"));
    // False means that a recipient was refused. Errors while sent_ is true come from attachments
    // that could not be moved.
    if (!sent_) {
      ShowMsg(Bulk() + "e-mail nebyl odeslán (všem nebo některým adresátům).\r\nChybový soubor " + file + without);
    } else {
      ShowMsg(Bulk() +
              (errors_.isEmpty() ? "e-mail byl odeslán"
                                 : "e-mail byl odeslán, ale vyskytly se chyby...\r\nviz soubor " + file) +
              without);
    }
  }

  QStringList NoticeLines() const {
    const QString stars(50, '*');
    const bool each = !form_.PerPerson();
    QStringList lines = {
      QString("* Informace o odeslání e-mailu z programu %1 *")
          .arg(form_.Audience.Prefix == 'S' ? "Student" : "Uchazeč"),
      QString(51, '~'),
      "",
      Bulk() + (!sent_              ? "e-mail NEBYL odeslán!!"
                : errors_.isEmpty() ? "e-mail byl v pořádku odeslán."
                                    : "e-mail byl odeslán, ale s chybami u adresátů vypsaných níže."),
    };
    if (each) lines << "Odesílal se jeden e-mail na jednu přihlášku.";
    lines << ""
          << ""
          << "Předmět e-mailu: " + form_.ESub.Text()
          << "Odeslán: " + FormatDateTimeLang(false, "ddd, dd.MM.yyyy HH:mm:ss", Clock()) << "";
    // Only a bulk mail from an agenda has a filter worth naming: a list has none, and a single
    // record is chosen by its ident. simplified() folds the line breaks that Condition puts in.
    if (!Bulk().isEmpty() && !form_.ListMode())
      lines << "Použitý filtr: " + form_.Audience.Condition().Text.simplified() << "";
    lines << "Znění e-mailu:" << stars;
    // Stands for the description with which StoreMessage begins the text of each application.
    if (each)
      lines << "<popis studia>"
            << "";
    lines << form_.msg.Text() << stars << "";
    // Per application, aliases are left out here and get a line of their own: 10 applications and
    // 2 aliases show as 10 and 2. Per person, the one number includes them.
    lines << (each ? QString("Adresáti (počet přihlášek:  %1)").arg(Listed(), 5)
                   : QString("Adresáti (počet: %1)").arg(recipients_.size()));
    if (each && Aliases() > 0) lines << QString("         (ostatní příjemci: %1)").arg(Aliases(), 5);
    lines << "";
    for (const Recipient& recipient : recipients_)
      lines << recipient.Name +
                   (each && !recipient.Application.isEmpty() ? "\t (uident " + recipient.Application + ")" : QString());
    if (Attached())
      lines << ""
            << ""
            << "Příloha e-mailu: " + FileName();
    if (!withoutAddress_.isEmpty())
      lines << ""
            << "Bez platného e-mailu:" << withoutAddress_;
    if (!errors_.isEmpty())
      lines << ""
            << ""
            << "!! CHYBY při odesílání !!" << errors_;
    return lines;
  }

  // Its failure does not unsend the message: whoever took it for one would send the message twice.
  void SendNotice() const {
    const QStringList lines = NoticeLines();
    try {
      DbTransaction together;
      QStringList errors;
      // With a ToPersonId, QueueMailRecipient leaves KOMU empty and addresses the person; without
      // one the notice goes to the address in From.
      const bool queued =
          QueueMailRecipient({ .MailId = StoreText("Informace o odeslání (hromadného) e-mailu", lines.join("\r\n")),
                               .From = From(),
                               .FromPersonId = SenderIdentity(),
                               .To = From(),
                               .ToPersonId = RunningProgram == 'S' ? CurrentUserId : QString(),
                               .Way = QString::number(int(form_.Preference())),
                               .Errors = &errors });
      // Makes a refusal take the same way as a database error: no commit, and one message.
      if (!queued) throw Error(errors.join("\r\n"));
      together.Commit();
    } catch (const Error& error) {
      ShowMsg("Informační (potvrzující) e-mail nebyl odeslán\r\n" + error.Text);
    }
    if (IsDebugAccount() && IsDebugWorkstation) ShowErrorLines({ lines, "Potvrzovací e-mail" });
  }

  TFEmail& form_;
  std::vector<Recipient> recipients_;
  QStringList errors_, texts_, withoutAddress_;
  bool sent_ = false;
};

}  // namespace

void TFEmail::Send() {
  // Whatever follows is for a message that reached the queue for everybody. After a partial or
  // failed attempt the form keeps its text, so that the button can be pressed again.
  if (!Sending(*this).Run()) return;
  Queued = true;
  ForgetTyping();
  BZmiz.SetFocus();  // whoever presses Enter once more does not want to send it again
  if (Draft.ResultWanted) ModalResult = mrOk;
}

// The user's own mails, also those that he sent under the faculty's address or to an alias.
void TFEmail::OpenUnsent() {
  const QString records = Audience.Prefix == 'S'       ? "STUD R on R.SIDENT = M.KOMU_SIDENT"
                          : Audience.Agenda == tbWUCHA ? "WUCHA R on R.UIDENT = M.KOMU_UWEBID"
                                                       : "NUCHA R on R.UIDENT = M.KOMU_UIDENT";
  qStorno.Close();
  gStorno.ClearSelection();
  // `and` binds tighter than `or`: a mail qualifies as the user's own by OD_OIDENT, or by
  // OIDENT_PACHATELE if it is cancellable. The left join keeps mails to aliases, which have no
  // record but an address in KOMU. A null FAKULTA compares R's faculty with itself, so every
  // record with a faculty passes.
  qStorno.SetSql(QString(R"(
      select M.MAIL_ID, nvl(M.KOMU, R.%1MAIL) KOMU, T.SUBJECT, M.DTPRIJATO, R.%1PRIJMENI SPRIJMENI, R.%1JMENO SJMENO
        from JOB_MAIL M join JOB_MAIL_TEXT T on T.MAIL = M.MAIL left join %2
       where M.POSLANO = 'F' and (M.OD_OIDENT = :KDO or M.OIDENT_PACHATELE = :KDO and M.STORNOVATELNY = 'T')
         and (R.%1IDENT is not null and R.%1FAK = nvl(:FAKULTA, R.%1FAK) or M.KOMU is not null and M.STORNOVATELNY = 'T')
       order by M.MAIL_ID)")
                     .arg(Audience.Prefix, records),
                 { { "KDO", CurrentUserId }, { "FAKULTA", WorksForWholeInstallation() ? QString() : CurrentFaculty } });
  // Empty() is asked only if the query succeeded; a failure leaves the button disabled.
  bStorno.SetEnabled(ExecQuery(qStorno) && !qStorno.Empty());
}

void TFEmail::CancelUnsent() {
  if (!qStorno.Active() || qStorno.Empty()) return;
  QVariantList mails;
  // Without a selection, the current row is meant.
  for (const int row : gStorno.SelectedCount() ? gStorno.SelectedRows() : std::vector{ qStorno.Row() }) {
    const Dataset::RowScope scope(qStorno, row);
    mails << qStorno["MAIL_ID"].Value();
  }
  const int count = int(mails.size());
  if (!AskYesNo("Chcete opravdu stornovat " +
                    FormatCzechPlural(count, { "1 vybraný e-mail", "%d vybrané e-maily", "%d vybraných e-mailů" }),
                true))
    return;
  try {
    // The state is tested again because a mail may have been sent since the list was opened. If 5
    // are chosen and 4 rows change, gone is 1 and the message says so.
    const int gone =
        count - Change("update JOB_MAIL set POSLANO = '4' where MAIL_ID = :ID and POSLANO = 'F'", { { "ID", mails } });
    ShowMsg(gone == 0 ? "Vybrané e-maily byly stornovány."
                      : "Vybrané e-maily byly stornovány, ale " +
                            FormatCzechPlural(gone, { "%d z nich již byl odeslán.", "%d z nich již byly odeslány.",
                                                      "%d z nich již bylo odesláno." }));
  } catch (const Error& error) {
    ShowMsg("Nepodařilo se stornovat e-maily.\r\n" + error.Text);
  }
  // Reloads after a failure too, so that the list shows what is still waiting.
  OpenUnsent();
}
