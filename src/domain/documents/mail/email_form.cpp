/*
 * Runs the window that addresses one message to its recipients. ShowEmailForm turns a draft into
 * an audience and opens the window, whose constructor fills the controls for one of two modes. In
 * list mode the recipients are rows copied from the caller's dataset; otherwise two queries part
 * the audience into persons with and without an address, and run again when an option that
 * concerns them is clicked. CollectRecipients brings both modes into one form and, outside list
 * mode, adds the ticked aliases. The tick for the preset greeting outlives the window in
 * EmailPresetState.
 */
#include "domain/documents/mail/email_form.h"

#include <QFile>
#include <QFileInfo>

#include "common/feature_switches.h"
#include "common/program_kind.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "common/text/text_file_output.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/mail/email_window.h"
#include "platform/ui/hourglass.h"
#include "platform/ui/pictures.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_registration.h"

// Start values are set before the handlers are attached, so that setting them cannot run one: a
// remembered tick in chbPrednastavene does not insert the greeting on opening. The recipients are
// loaded after the options that shape them.
TFEmail::TFEmail(const EmailDraft& draft, const MailAudience& audience)
    : TVanteroForm("FEmail", "E-mail"), Draft(draft), Audience(audience) {
  Arrange();
  const TParamsF& params = GetFacultyParams();
  const bool applicants = RunningProgram == 'U';
  chbOdpovedRef.SetCaption(applicants ? "odpověď na adresu uchazečovy referentky"
                                      : "odpověď na adresu studentovy referentky");
  chbOdpovedRef.SetHint(
      QString(
          "Pokud je zaškrtnuto, odpovědi %1 budou chodit\nna adresu příslušné referentky bez ohledu na to,\nkdo byl odesílatelem e-mailu.")
          .arg(applicants ? "uchazečů" : "studentů"));
  LoadSenders();
  LoadAliases();

  for (TTabSheet* page : { &tsMaji, &tsNemaji }) page->SetTabVisible(!ListMode());
  tsSeznamMail.SetTabVisible(ListMode());
  PageControl.SetActivePage(ListMode() ? tsSeznamMail : tsMaji);
  SetVisible({ pAlias, chbNeniEmail }, !ListMode());
  rgKamMail.SetVisible(!ListMode() && Audience.Prefix == 'S');
  // Index 0, the faculty address, needs both a visible group and the parameter; otherwise the
  // private address, 1, is preset. Visibility is read back here, so the line above must come
  // first.
  rgKamMail.SetItemIndex(rgKamMail.Visible() && params.pmFakMail ? 0 : 1);
  chbJeden.SetVisible(!ListMode() && WorksOnApplications());
  chbJeden.SetChecked(true);
  chbSendNotice.SetChecked(draft.Notice || params.pmPotvrdMail);
  chbPrednastavene.SetChecked(EmailPresetState == "T");
  ESub.SetText(draft.Subject);
  msg.SetText(draft.Message);
  chbPriloha.SetEnabled(IsFeatureOn(Feature::MailAttachments));
  chbPriloha.SetChecked(!draft.AttachmentFile.isEmpty());
  btVybratSoubor.SetEnabled(chbPriloha.Enabled() && chbPriloha.Checked());
  LNazevSouboru.SetText(draft.AttachmentFile);
  ListMode() ? LoadList() : OpenRecipients();
  ShowPage();

  rgKamMail.OnClick = chbJeden.OnClick = chbNeniEmail.OnClick = [this](TComponent*) { OpenRecipients(); };
  lbMail.OnClick = [this](TComponent*) { eFrom.SetText(lbMail.SelectedItem()); };
  chbPriloha.OnClick = [this](TComponent*) {
    btVybratSoubor.SetEnabled(chbPriloha.Checked());
    if (!chbPriloha.Checked()) LNazevSouboru.SetText({});
  };
  btVybratSoubor.OnClick = [this](TComponent*) { ChooseAttachment(); };
  // Only ticking edits the message; unticking leaves the inserted lines in place.
  chbPrednastavene.OnClick = [this](TComponent*) {
    if (chbPrednastavene.Checked()) AddGreeting();
  };
  PageControl.OnChange = [this](TComponent*) { ShowPage(); };
  bEmaily.OnClick = [this](TComponent*) { SaveAddresses(); };
  bOdeslat.OnClick = [this](TComponent*) { Send(); };
  bStorno.OnClick = [this](TComponent*) { CancelUnsent(); };
  OnClose = [this] { EmailPresetState = chbPrednastavene.Checked() ? "T" : "F"; };
}

void TFEmail::Arrange() {
  rgKamMail.SetItems({ "fakultní", "soukromou", "obojí" });
  rgKamMail.SetColumns(3);
  const Item message = Col({
      Lines({ { Label("&Předmět:"), ESub }, { Label("Odesílatel:"), eFrom } }),
              Fill(Col({ Label("&Text zprávy:"), Fill(msg) })),
              Row({ chbPriloha("přiložit soubor (max. 5MB)"), btVybratSoubor("Vybrat soubor"), Fill(LNazevSouboru) }),
              Flow({ chbPrednastavene("použít přednastavené oslovení a podpis"),
                     chbSendNotice("zaslat potvrzení odesílateli na tento e-mail"), chbOdpovedRef,
                     chbJeden("1 e-mail na 1 osobu"),
                     chbNeniEmail("poslat e-mail do Tevor (O mně) i těm, kteří nemají evidovaný e-mail") }),
      });
  const Item options = Col({ lbMail, rgKamMail(" Při odesílání e-mailu preferovat adresu "),
                             Fill(In(pAlias("Ostatní příjemci (skupiny)"), { Fill(lvAlias) })) });
  Body({ Fill(Row({ Fill(message), options })),
         Fill(In(PageControl, { In(tsMaji("Mají e-mail"), { Fill(gMaji) }), In(tsNemaji("Nemají e-mail"), { Fill(gNemaji) }),
                                In(tsSeznamMail("Seznam e-mailů"), { Fill(gSeznamMail) }),
                                In(tsStorno("Storno neodeslaných e-mailů"), { Fill(gStorno) }) })),
         Buttons({ bEmaily("&E-maily do TXT"), bStorno("&Stornovat") }, { bOdeslat("&Odeslat"), BZmiz("&Zmiz") }) },
       960, 620);
  ESub.SetMaxLength(1000);
  eFrom.SetMaxLength(250);
  LNazevSouboru.SetReadOnly(true);
  LNazevSouboru.SetFieldLabel("Příloha");
  lbMail.SetFieldLabel("Adresy odesílatele");
  lbMail.SetHint("Adresy odesílatele");
  lbMail.SetHeight(70);
  lvAlias.SetWidth(310);
  chbSendNotice.SetHint(
      "Pokud je zaškrtnuto, na adresu odesílatele se pošle\ninformační e-mail o rozeslání hromadného e-mailu.");
  qMaji.ReadOnly = qNemaji.ReadOnly = qStorno.ReadOnly = true;

  gMaji.SetDataSource(&dsMaji);
  gMaji.AddColumn("MAIL", "E-mail", 220);
  gMaji.AddColumn("MAIL_KOPIE", "E-mail kopie", 220);
  gNemaji.SetDataSource(&dsNemaji);
  for (TDBGrid* grid : { &gMaji, &gNemaji }) {
    grid->AddColumn("PRIJMENI", "Příjmení", 160);
    grid->AddColumn("JMENO", "Jméno", 120);
    grid->AddColumn("POPIS", "Přihláška na", 300);
  }
  gStorno.SetDataSource(&dsStorno);
  gStorno.AddColumn("SPRIJMENI", "Příjmení", 130);
  gStorno.AddColumn("SJMENO", "Jméno", 100);
  gStorno.AddColumn("KOMU", "Mail příjemce", 200);
  gStorno.AddColumn("SUBJECT", "Předmět", 280);
  gStorno.AddColumn("DTPRIJATO", "Čas zařazení", 130);
  // MAIL_ID is not among the displayed columns; it tells the selected rows apart.
  gStorno.KeyColumns = { "MAIL_ID" };
  gStorno.SetRowSelect(true);
  gStorno.SetMultiSelect(true);
}

// The order of the list makes the default: its first non-empty address goes to eFrom before the
// user's own and the configured ones are added, which happens only where a choice is allowed.
void TFEmail::LoadSenders() {
  const TParamsF& params = GetFacultyParams();
  const bool doctoral = AllRecipientsDoctoral(Audience);
  // The doctoral address counts only if all recipients are doctoral and it is filled in. In
  // program 'U' a second pair is put in front by the same rule, so its address becomes the
  // default.
  QStringList senders = { doctoral && !params.pmUniEmailPHD.isEmpty() ? params.pmUniEmailPHD : params.pmUniEmail };
  if (RunningProgram == 'U')
    senders.prepend(doctoral && !params.pmPrijMailPHD.isEmpty() ? params.pmPrijMailPHD : params.pmPrijMail);
  senders.removeAll(QString());
  eFrom.SetText(senders.value(0));

  const bool choice = IsRestrictedMode || AtUniversity();
  lbMail.SetVisible(choice);
  chbOdpovedRef.SetVisible(choice && RunningProgram != 'O');
  if (!choice) return;
  Attempt([&] {
    OwnAddresses = { Value("select EMAIL from REFERENT where KOD = :KOD", { { "KOD", RoleReferent } }).toString(),
                     Value("select OMAIL from OSOBAUZIV where OIDENT = :ID", { { "ID", CurrentUserId } }).toString() };
    senders << OwnAddresses;
    for (Dataset& row :
         Rows(R"(
           select CVALUE from WCONFIG, PARINST
            where CMODUL = 'stev' and CNAME = 'mail_exe_from' and (CFAK = :FAKULTA or PIMULTI is null)
            order by CVALUE)",
              { { "FAKULTA", CurrentFaculty } }, "Chyba při zjišťování konfig. parametru pro odesílací adresu/-y"))
      senders << row["CVALUE"].Text();
  });
  // The queries can bring empty or repeated addresses. The first of two equal ones is kept, so the
  // default stays at the top, where the selection is set.
  senders.removeAll(QString());
  senders.removeDuplicates();
  lbMail.SetItems(senders);
  if (!senders.isEmpty()) lbMail.SetItemIndex(0);
}

void TFEmail::LoadAliases() {
  lvAlias.SetTicks(true);
  lvAlias.AddColumn("Název", 165);
  lvAlias.AddColumn("Alias", 135);
  // A click beside the tick box counts as one on it.
  const auto pressed = std::make_shared<std::pair<ListItem*, bool>>();
  // The press records the item and its tick, and the release sets the opposite of that record. An
  // unticked item thus ends up ticked whether the box itself was hit, where SetChecked merely
  // repeats the control's own change, or the text beside it. Other mouse buttons record no item.
  lvAlias.OnMouseDown = [=, this](TComponent*, const MousePoint& mouse) {
    ListItem* const item = lvAlias.ItemAt(mouse.At);
    *pressed = { mouse.Left ? item : nullptr, item && item->Checked() };
  };
  lvAlias.OnMouseUp = [=](TComponent*, const MousePoint&) {
    // Deferred until the control has handled the click itself. The handlers own the record, so
    // once they are gone with the window the weak pointer yields nothing and no item is touched.
    // The exchange clears the item, so that one press counts once.
    Later([life = std::weak_ptr(pressed)] {
      const auto click = life.lock();
      if (click && click->first) std::exchange(click->first, nullptr)->SetChecked(!click->second);
    });
  };

  const bool everyFaculty = RunningProgram != 'O' && !WorksForOneFaculty();
  Query aliases;
  // An empty DOD or DDO leaves that end open. Today is compared without its time, so an alias
  // whose DDO is today at 0:00 still holds at 15:00 and is gone tomorrow.
  aliases.SetSql(R"(
      select NAZEV, ALIAS from ALIAS_EMAIL
       where (FAKULTA = :FAKULTA or :VSECHNY = 1) and nvl(NEPLATNOST, 'F') <> 'T'
         and trunc(sysdate) between nvl(trunc(DOD), trunc(sysdate)) and nvl(DDO, sysdate)
       order by NAZEV, KOD)",
                 { { "FAKULTA", RunningProgram == 'O' ? Settings().AppealsAliasFaculty : CurrentFaculty },
                   { "VSECHNY", int(everyFaculty) } });
  if (!ExecQuery(aliases, { .Caption = "Načtení aliasů" })) return;
  for (; !aliases.Eof(); aliases.Next()) lvAlias.Add({ aliases["NAZEV"].Text(), aliases["ALIAS"].Text() });
}

// The name comes before the address and a field that was not given is left out, so the address, if
// there is one, is the last column. CollectRecipients relies on that.
void TFEmail::LoadList() {
  QStringList fields, titles;
  for (const auto& [field, title] : { std::pair(Draft.NameField, "Jméno"), std::pair(Draft.MailField, "E-mail") }) {
    if (field.isEmpty()) continue;
    fields << field;
    titles << title;
  }
  gSeznamMail.SetFixed(0, 1);
  gSeznamMail.SetColumnCount(int(fields.size()));
  gSeznamMail.SetRowCount(Draft.List->Count() + 1);
  gSeznamMail.SetRowTexts(0, titles);
  // Two columns get 880 / 2 = 440 each and a single one 880; with none the loop does not run, so
  // nothing is divided by zero. Row 0 holds the titles, hence row + 1.
  for (int column = 0; column < fields.size(); ++column) {
    gSeznamMail.SetColumnWidth(column, 880 / int(fields.size()));
    for (int row = 0; row < Draft.List->Count(); ++row) {
      const Dataset::RowScope scope(*Draft.List, row);
      gSeznamMail.SetCell(column, row + 1, (*Draft.List)[fields[column]].Text());
    }
  }
}

// Each query is closed, built anew and run with the same options, differing only in withMail.
// POPIS disappears from both grids when PerPerson holds.
void TFEmail::OpenRecipients() {
  if (ListMode()) return;
  const Hourglass busy;
  const QString failure = Audience.Prefix == 'S' ? "Chyba při vyhledávání studentů" : "Chyba při vyhledávání uchazečů";
  for (const bool withMail : { true, false }) {
    Query& query = withMail ? qMaji : qNemaji;
    query.Close();
    BuildMailRecipientsSql(query, Audience, { withMail, PerPerson(), Preference() });
    ExecQuery(query, { .Caption = failure + (withMail ? " s e-maily." : " bez e-mailů.") });
    (withMail ? gMaji : gNemaji).FindColumn("POPIS")->SetVisible(!PerPerson());
  }
}

std::vector<TFEmail::Recipient> TFEmail::CollectRecipients() {
  std::vector<Recipient> recipients;
  if (ListMode()) {
    // With name and address the address is column 1 and the name column 0; with the address alone
    // both are read from column 0. The title row is skipped, so Key counts from 1.
    const int addresses = Draft.MailField.isEmpty() ? -1 : gSeznamMail.ColumnCount() - 1;
    for (int row = 1; row < gSeznamMail.RowCount(); ++row)
      recipients.push_back({ .Address = gSeznamMail.Cell(addresses, row).trimmed(),
                             .Name = gSeznamMail.Cell(0, row),
                             .Key = QString::number(row) });
    return recipients;
  }
  const auto take = [&recipients](Dataset& listed) {
    QString description = listed["POPIS"].Text().trimmed();
    // "A, B," becomes "A, B".
    if (description.endsWith(',')) description.chop(1);
    recipients.push_back({ .Address = listed["MAIL"].Text().trimmed(),
                           .Name = listed["PRIJMENI"].Text() + " " + listed["JMENO"].Text(),
                           .Person = listed["OIDENT"].Text(),
                           .Study = listed["SIDENT"].Text(),
                           .Application = listed["UIDENT"].Text(),
                           .WebApplication = listed["UWEBID"].Text(),
                           .Description = description,
                           .Key = listed["OSOBA"].Text(),
                           .State = listed["STAV"].AsInt() });
  };
  // A query that failed to open is not active and adds nobody.
  for (int row = 0; qMaji.Active() && row < qMaji.Count(); ++row) {
    const Dataset::RowScope scope(qMaji, row);
    take(qMaji);
  }
  // The queue takes a person without an address, who reads the message in the web application.
  for (int row = 0; chbNeniEmail.Checked() && qNemaji.Active() && row < qNemaji.Count(); ++row) {
    const Dataset::RowScope scope(qNemaji, row);
    // A row with DUVOD filled, or without an OIDENT, is left out even when the box is ticked.
    if (qNemaji["DUVOD"].IsNull() && !qNemaji["OIDENT"].IsNull()) take(qNemaji);
  }
  for (const auto& alias : lvAlias.ListItems()) {
    // An alias brings only its address, from the second column, and its name; the fields that
    // identify a person stay empty.
    if (alias->Checked()) recipients.push_back({ .Address = alias->Text(1), .Name = alias->Caption() });
  }
  return recipients;
}

// The unsent mails are opened on entering their page and closed on leaving it. Sending is offered
// neither there nor on the page of persons without an address.
void TFEmail::ShowPage() {
  const bool cancelling = PageControl.ActivePage() == &tsStorno;
  bStorno.SetVisible(cancelling);
  bOdeslat.SetVisible(!cancelling && PageControl.ActivePage() != &tsNemaji);
  cancelling ? OpenUnsent() : qStorno.Close();
}

void TFEmail::ChooseAttachment() {
  // 5 << 20 is 5,242,880 bytes; a file of exactly that size passes.
  constexpr qint64 kLargest = 5 << 20;
  TOpenDialog dialog;
  dialog.Title = "Výběr přílohy emailu";
  dialog.Filter = "Všechny soubory|*.*";
  dialog.InitialDir = DocumentsDir;
  if (!dialog.Execute()) return;
  // The first failed test shows its message and leaves the earlier choice in place. The file is
  // opened just to see that it can be read, and closes when the function returns. The limit of 255
  // applies to the name without its folder.
  QFile file(dialog.FileName);
  if (!file.exists()) {
    ShowMsg("Soubor nenalezen!");
  } else if (!file.open(QIODevice::ReadOnly)) {
    ShowMsg(QString("Chyba při práci se souborem [%1]: %2").arg(int(file.error())).arg(file.errorString()));
  } else if (file.size() > kLargest) {
    ShowMsg("Soubor je moc velký.");
  } else if (QFileInfo(file).fileName().size() > 255) {
    ShowMsg("Název souboru je moc dlouhý, max. 255 znaků.");
  } else {
    LNazevSouboru.SetText(dialog.FileName);
  }
}

void TFEmail::AddGreeting() {
  // The text is wrapped, not replaced. An empty message counts as one blank line, so three blank
  // lines then stand between the greeting and the closing.
  QStringList lines = QStringList{ "Dobrý den,", "" } + (msg.Text().isEmpty() ? QStringList("") : msg.Lines());
  lines << ""
        << "S pozdravem," << CurrentUserNameTitled;
  // The employee's own department goes before that of the role; if no name is found, the line is
  // dropped.
  const QString own = GetCodeListColumn("ZAM", CurrentEmployeeCode, "USTAV");
  const QString department = GetCodeName("USTAV", own.isEmpty() ? RoleDepartment : own);
  if (!department.isEmpty()) lines << department;
  if (!WorksForWholeInstallation()) lines << GetCodeListColumn("FAK", CurrentFaculty, "TEXT");
  lines << GetCodeListColumn("FAK", InstallationCode, "TEXT");
  msg.SetLines(lines);
}

void TFEmail::SaveAddresses() {
  QString addresses;
  // Ticked aliases are included, persons without an address are not. All go on one line, each
  // followed by "; ", the last one too.
  for (const Recipient& recipient : CollectRecipients()) {
    if (!recipient.Address.isEmpty()) addresses += recipient.Address + "; ";
  }
  const auto file = ChooseSaveFile({ .DefaultExt = "txt",
                                     .Filter = "Textový soubor (*.txt)|*.TXT|Libovolný (*.*)|*.*",
                                     .Title = "Výběr souboru pro uložení e-mailů",
                                     .FileName = "Emaily.txt",
                                     .FilterIndex = 1 });
  if (file) WriteTextFile(*file, { addresses });
}

// The letter follows the agenda: S for tbSTUD, U for tbNUCHA and tbWUCHA. Another agenda is
// accepted only in program 'O' or with a caller's list; otherwise there is no audience and no
// window opens.
static std::optional<MailAudience> AudienceOf(const EmailDraft& draft) {
  const tCo agenda = draft.Agenda == tbNic ? CurrentAgendaTable : draft.Agenda;
  if (agenda == tbSTUD) return MailAudience{ agenda, 'S', draft.Ident };
  if (agenda == tbNUCHA || agenda == tbWUCHA) return MailAudience{ agenda, 'U', draft.Ident };
  if (RunningProgram == 'O' || draft.List) return MailAudience{ agenda, AgendaLetter(), draft.Ident };
  return {};
}

bool ShowEmailForm(const EmailDraft& draft) {
  const std::optional<MailAudience> audience = AudienceOf(draft);
  if (!audience) return false;
  TFEmail window(draft, *audience);
  window.ShowModal();
  // False does not mean that nothing was queued: it is also the answer when the caller wanted no
  // result.
  return draft.ResultWanted && window.Queued;
}

// The key of the picture is that of a study; without one the mail goes to all.
static const Picture picture("FEmail", [](const QString& key) { return new TFEmail({}, { .Ident = key }); });
