/*
 * Shows the documents of one person as a list, with the buttons that act on the current row.
 * SyncDorucovani loads a person and opens the list; each change of the data then shows the call of
 * that row and works out anew which buttons are allowed. Commands run through one gate that needs
 * an existing person and lets one run at a time, and they end by reading the list again with
 * MyRefreshQuery. The program kind, read when the window is built, decides which columns and
 * buttons there are.
 */
#include "domain/documents/window/documents_window.h"

#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "domain/agenda/beside_list.h"
#include "domain/documents/delivery/delivery_files.h"
#include "domain/documents/delivery/delivery_record.h"
#include "domain/documents/window/documents_window_rules.h"
#include "domain/filters/filter_slots.h"
#include "domain/filters/filter_words.h"
#include "domain/filters/filtered_list.h"
#include "domain/services/records_service/document_registration.h"
#include "platform/ui/pictures.h"
#include "shell/icon_message_windows.h"
#include "shell/organisation_settings.h"

// Controls and columns are made first, then the commands are joined to them, and the data handler
// comes last because it touches all of these.
TFPisemnosti::TFPisemnosti(const DocumentsHost& host) : TVanteroForm("FPisemnosti", "Písemnosti"), Host(host) {
  Arrange();
  AddColumns();
  const bool students = WorksOnStudies();
  btnEmailDoruc.SetVisible(students);
  pnlVyzvaBottom.SetVisible(students);
  btnTiskPis.SetVisible(students && !AtUniversity());
  btnRCJ.SetVisible(IsSpslActive());
  chkDorucovaniTevor.SetVisible(!students);
  pnlFTpis.SetVisible(RunningProgram != 'O');
  ConnectDispatch();
  ConnectCancellation();
  ConnectFileCommands();
  dsDorucovani.OnDataChange = [this](Field*) {
    RefreshData();
    MyRefreshTlacitekDoruceni();
  };
  // Called once by hand, since no data has arrived yet: with no person loaded the buttons take the
  // state of a DocumentActions with nothing filled in.
  dsDorucovani.OnDataChange(nullptr);
}

// Builds the row of abbreviations under the list. Each code is a bold label whose hint explains
// it; the hints are put together from shared beginnings and endings, so KD reads as the courier
// text plus the note that the data box has precedence.
Item TFPisemnosti::LegendBar() {
  const QString both = "(hodnota sloupců PV/SV): ";
  const QString asked = "(hodnota sloupce PV): vypravení ";
  const QString boxFirst = ", datová schránka má přednost";
  const std::pair<QString, QString> codes[] = {
    { "E", "(sloupec E): Byl odeslán mail" },
    { "PV", "(sloupec PV): Požadované vypravení" },
    { "SV", "(sloupec SV): Skutečné vypravení" },
    { "D", both + "Datová schránka" },
    { "P", both + "Česká pošta do vlastních rukou" },
    { "S", both + "pomocí Tevoru" },
    { "O", both + "osobně" },
    { "R", both + "Česká pošta doporučeně s dodejkou" },
    { "K", both + "kurýr" },
    { "V", both + "Česká pošta do vlastních rukou (nevracet)" },
    { "L", both + "Česká pošta do vlastních rukou (nevracet; uložit jen 10 dní)" },
    { "U", both + "Úřední deska" },
    { "C", both + "Česká pošta doporučeně" },
    { "KD", asked + "kurýrem" + boxFirst },
    { "PD", asked + "Česká pošta do vlastních rukou" + boxFirst },
    { "RD", asked + "Česká pošta doporučeně s dodejkou" + boxFirst },
    { "CD", asked + "Česká pošta doporučeně" + boxFirst },
    { "M", asked + "mailem pomocí ESS" },
    { "Z", asked + "Česká pošta s konverzí" },
    { "ZD", asked + "Česká pošta s konverzí" + boxFirst },
  };
  Items bar = { Label("Zkratky (význam ukáže myš):") };
  for (const auto& [code, hint] : codes) {
    // Code M is shown at the university and in program 'O', and left out elsewhere.
    if (code == "M" && !AtUniversity() && RunningProgram != 'O') continue;
    // legend_ owns the labels, while the bar holds references to them, so they must stay in
    // legend_ for as long as the window shows them.
    TLabel& label = *legend_.emplace_back(std::make_unique<TLabel>("pnlLeg" + code, this));
    label.SetText(code);
    label.SetBold();
    label.SetHint(hint);
    bar.insert(bar.end(), { Gap(2), label });
  }
  bar.insert(bar.end(), { Spring, chkDorucovaniTevor("Doručování přes Tevor") });
  return In(pnlLegenda, { Row(bar) });
}

// Lays the window out from top to bottom: filter and sorting, the list, the legend, the buttons,
// and the pages of the call. The list takes the height that is left over.
void TFPisemnosti::Arrange() {
  const auto button = [](TButton& made, const QString& caption, const QString& hint) -> TButton& {
    made.SetText(caption);
    made.SetHint(hint);
    return made;
  };
  // Arrow buttons carry a symbol and a hint but no caption, and stand in one Row with their main
  // button so that the two stay together when the Flow wraps.
  const auto arrow = [](TButton& made, const QString& hint) -> TButton& {
    made.SetSymbol(Symbol::Down);
    made.SetHint(hint);
    made.SetWidth(24);
    return made;
  };
  const QString copies = "Umožní zvolit originál, nebo stejnopis";
  Body({ In(pnlFTpis, { Row({ Label("Filtr:"), lblLpisF, Label("Třídění:"), lblLpisT, Spring }) }), Fill(gDoruceni), LegendBar(),
         In(pnlDorucovaniDOWN,
            { Flow({ Row({ button(btnView, "Zobrazit", "Umožní zobrazit PDF"), arrow(btnViewPopup, copies) }),
                     Row({ button(btnSavePis, "Stáhnout", "Umožní uložit PDF"), arrow(btnSavePopup, copies) }),
                     button(btnDeletePis, "Vymazat soubor", "Umožní odstranit PDF"),
                     button(btnNahratPis, "Nahrát soubor", "Umožní nahrát PDF"),
                     button(btnStornoPis, "Storno", "Umožní stornovat záznam"),
                     Row({ button(btnDorucitPis, "Doručení", "Zažádá o automatickou volbu doručení/vypravení PDF"),
                           arrow(btnDoruceniVyber, "Umožní určit přesný typ doručení/vypravení PDF") }),
                     button(btnDorucenka, "Zobrazit doruč.", "Zobrazí doručenku pokud existuje"),
                     button(btnStejnopis, "Vytvořit opis", "Vytvoří opis z originálu pokud neexistuje"),
                     button(bPravniMoc, "Právní moc", "Potvrzení nabytí právní moci"),
                     button(btnEmailDoruc, "Poslat E-mail", "Pošle PDF přes e-mail"),
                     button(btnTiskPis, "&Tisk", "Umožní tisknout, nebo generovat PDF pro výzvy"),
                     Row({ button(btnViewStorno, "Zobrazit storno", "Umožní zobrazit PDF storno dokumentu"),
                           arrow(btnStornoEI, "Umožní exportovat a importovat PDF storno dokumentu") }),
                     btnRCJ("Rezervace ČJ") }) }),
         In(pnlVyzvaBottom, { CallPages(dsDorucovani) }) },
       1100, 480);
  // These labels show filter and sorting texts, in which an ampersand must appear as it is and not
  // mark a shortcut key.
  lblLpisF.SetAccelerator(false);
  lblLpisT.SetAccelerator(false);
}

// Sets up the columns, which differ for applicants: in program 'U' the two reason columns are left
// out, some titles change, and the day of dispatch takes the place of the PDF mark.
void TFPisemnosti::AddColumns() {
  using enum Align;
  const bool applicants = RunningProgram == 'U';
  const auto add = [this](const char* field, const QString& title, int width = 105,
                          Align align = Center) -> GridColumn& {
    return gDoruceni.AddColumn(field, title, width, align);
  };
  qDorucovani.ReadOnly = true;
  gDoruceni.SetDataSource(&dsDorucovani);
  gDoruceni.SetRowSelect(true);
  // Rows are told apart by PISID and not by ID, because a call without a letter is also a row and
  // has no ID. MyRefreshQuery finds its place again by the same column.
  gDoruceni.KeyColumns = { "PISID" };
  add("TYPSOUBORU", "Kód", 40, Left);
  add("NAZEV", "Typ písemnosti", 170, Left);
  if (!applicants) {
    add("SVDUVOD", "Důvod", 150, Left).SetWidth(150);
    add("SVADUVOD", "Důvod angl.", 150, Left).SetWidth(150);
  }
  add("ZALOZIL", applicants ? "Založil" : "Založil\\Upravil", 125, Left);
  add("DKDY", applicants ? "Založeno" : "Založeno\\Upraveno");
  add("DATUMODESLANI", applicants && IsSpslActiveApplicant() ? "Předáno SPSL" : "Odesláno");
  add("MAILID", "E", 20).SetTitleHint("Byl odeslán mail");
  add("SPSLPV", "PV", 22).SetTitleHint("Požadované vypravení");
  add("SPSLVYPRAVENO", "SV", 22).SetTitleHint("Skutečné vypravení");
  applicants ? add("DATUMVYPRAVENI", "Vypraveno SPSL") : add("PDFDOCY", "PDF", 25);
  add("DATUMDORUCENI", "Doručeno");
  add("DATUMPRECTENI", "Přečteno");
  add("DATUMNEDORUCENI", "Nedoručeno");
  add("DUVODNEDORUCENI", "Důvod nedoručení", 130);
  add("SVSTAV", "Stav", 30);
  add("PRAVNIMOC", "PM", 20).SetTitleHint("Právní moc");
  add("DATUMPRAVNIMOCI", "Datum PM");
  add("DATUMVZDANI", "Datum vzdání");
  add("STORNOODESLANO", "Storno odesláno");
  add("STORNODORUCENO", "Storno doručeno");
  add("STORNOPRECTENO", "Storno přečteno");
  add("CJ", " ČJ SPSL", 120, Left);
  add("IMPORTFILENAME", "Název imp. souboru", 170, Left);
  add("KLADNEROZH", "KR", 22).SetTitleHint("Kladné rozhodnutí");
  add("DATUMREZCJ", "Datum rez. ČJ");
  add("ID", "ID", 60, Right);
  // Runs for each cell. Rows in state S get a grey ground in all columns; after that only MAILID
  // and PDFDOCY go on, whose values are replaced by a tick or by nothing.
  gDoruceni.OnCellStyle = [this](Field& field, CellStyle& style) {
    if (Column("SVSTAV") == "S") style.Ground = clSilver;
    if (field.Name != "MAILID" && field.Name != "PDFDOCY") return;
    // A PDF counts as missing when both DOCUMENT and ULOZISTEID are empty. With DOCUMENT empty and
    // ULOZISTEID "12" the joined text is "12", so the tick is shown if PDFDOCY itself is not null.
    const bool missing = field.Name == "PDFDOCY" && (Column("DOCUMENT") + Column("ULOZISTEID")).isEmpty();
    style.Text = field.IsNull() || missing ? "" : "✓";
  };
}

// Changes the list to a person, or reads it again for the same one. The old rows, the remembered
// keepsFile_ and the old Person go before the new ones are made, and the filter and sorting labels
// are set after the list has opened.
void TFPisemnosti::SyncDorucovani(const QString& ident, const QString& idPisemnost) {
  // No row of the last person is left beside the next one, whatever fails.
  const Dataset::Hold hold(qDorucovani);
  // MyRefreshQuery passes Person->Ident by reference; Person.reset() below would destroy that text
  // before it is used.
  const QString key = ident;  // it may be that of the person who goes now
  qDorucovani.Close();
  // The answer belongs to the person who goes now. Kept any longer, it would decide the buttons of
  // the next one.
  keepsFile_.reset();
  Person.reset();
  Person.emplace(key);
  OpenDeliveryList(Person->Kind, key, idPisemnost, qDorucovani);
  lblLpisF.SetText(FilterInWords(tbDORUCOVANI, CurrentFilters[tbDORUCOVANI].AktualniTextFiltr));
  lblLpisT.SetText(GetSortCaption(tbDORUCOVANI));
}

// Reads the list again for the same person and chooses the row. An empty argument returns to the
// former row. With "57" the list stays on document 57 if it is current after opening; if it is
// not, for instance because the filter hides it, the former row is sought instead.
void TFPisemnosti::MyRefreshQuery(const QString& idPisemnost) {
  if (!Person) return;
  // Must be made before SyncDorucovani, which closes the list and with it loses the current row.
  KeptPlace place(qDorucovani, "PISID");
  SyncDorucovani(Person->Ident, idPisemnost);
  if (idPisemnost.isEmpty() || Column("ID") != idPisemnost) place.Return();  // a call without a letter has no ID
}

// Shows the call that belongs to the current row. A call number other than 0 first moves the list
// to the row with that SVID; the data handler passes none and keeps the row.
void TFPisemnosti::RefreshData(int call) {
  if (call && HasRow()) qDorucovani.Locate({ "SVID" }, { QString::number(call) });
  ShowCallOf(qDorucovani);
}

// The person is tested first, because the faculty in the last condition is read from that person's
// row.
bool TFPisemnosti::Redispatchable() {
  return Person && Person->Exists() && IsDispatchedWithoutSpsl(qDorucovani, { .Faculty = Person->Text("FAK") });
}

// Collects what is known of the person and the row, lets AllowedDocumentActions decide, and only
// carries the answer over to the buttons. A new rule therefore belongs there and not here. Without
// an existing person the defaults of DocumentActions apply.
void TFPisemnosti::MyRefreshTlacitekDoruceni() {
  DocumentActions may;
  if (Person && Person->Exists()) {
    const bool service = Person->ServiceActive();
    // This method runs at each change of row, so KeepsFile is asked once for a person and
    // remembered. It is not asked at all when the service is not active for the person, and false
    // is used then.
    if (service && !keepsFile_) keepsFile_ = Person->KeepsFile();
    may = AllowedDocumentActions(qDorucovani, { .ServiceForPerson = service,
                                                .KeepsFile = keepsFile_.value_or(false),
                                                .Admitted = Person->Text("PRIJAT") == "A",
                                                .Redispatchable = Redispatchable() });
  }
  SetEnabled({ btnView, btnSavePis }, may.View);
  SetEnabled({ btnViewPopup, btnSavePopup }, may.ChooseCopy);
  SetEnabled({ btnViewStorno, btnStornoEI }, may.ViewNotice);
  btnNahratPis.SetEnabled(may.Upload);
  btnRCJ.SetEnabled(may.Reserve);
  btnDeletePis.SetEnabled(may.Delete);
  btnDorucitPis.SetEnabled(may.Dispatch);
  btnDorucitPis.SetText(may.DispatchCaption);
  btnDoruceniVyber.SetEnabled(may.ChooseDispatch);
  // Kept in the window because, unlike the other answers, it sets no button.
  OnlyHandover = may.OnlyHandover;
  btnDorucenka.SetEnabled(may.ViewReceipt);
  btnStornoPis.SetEnabled(may.Cancel);
  // One button has two meanings: on a row that can be restored its caption and hint change along
  // with the action.
  btnStornoPis.SetText(may.Restores ? "Obnovit" : "Storno");
  btnStornoPis.SetHint(may.Restores ? "Umožní obnovit záznam" : "Umožní stornovat záznam");
  bPravniMoc.SetEnabled(may.LegalForce);
  btnEmailDoruc.SetEnabled(may.Email);
  btnStejnopis.SetEnabled(may.Transcribe);
  btnTiskPis.SetEnabled(may.PrintCall);
  chkDorucovaniTevor.SetChecked(true);
  chkDorucovaniTevor.SetEnabled(MayActOnAppeals());
}

// Returns true when work may go on. A file is checked or founded only in program 'S', with the
// service active for students and the person not self-paying; in the other cases nothing is
// needed. On failure the user has already been told, so callers just stop.
bool TFPisemnosti::EnsureStudentFile() {
  if (RunningProgram != 'S' || !IsSpslActiveStudent(true) || Person->SelfPaying()) return true;
  const StudentFileCheck file = OverZalozSpisStudenta(Person->Ident);
  if (!file) ShowError(QString("Nepovedlo se ověřit/založit spis\r\n" + file.ErrorText).trimmed());
  return file.Ok;
}

// Wraps the work of a button. A dialog opened by the work still lets events through, so busy_
// turns away a second click until the first has ended. For the same reason one Command must not be
// called from inside another.
Event TFPisemnosti::Command(const Event& work) {
  return [this, work](TComponent* sender) {
    if (busy_ || !Person || !Person->Exists()) return;
    busy_ = true;
    // The guard frees the window also when the work throws; otherwise every later command would be
    // ignored.
    const auto done = qScopeGuard([this] { busy_ = false; });
    work(sender);
  };
}

// The menu opens at the lower left corner of the button, in screen coordinates.
void TFPisemnosti::PopupUnder(TPopupMenu& menu, TControl& button) { menu.Popup(button.ScreenArea().bottomLeft()); }

// Makes the window at the first call and docks it into the sheet before showing it. Later calls
// return the same window and ignore the sheet and host they are given, so the caller must clear
// `form` to get one for another host.
TFPisemnosti& EmbedDocumentsForm(TTabSheet& sheet, std::shared_ptr<TFPisemnosti>& form, const DocumentsHost& host) {
  if (!form) {
    form = std::make_shared<TFPisemnosti>(host);
    KeepCommandsOnList(*form);
    form->DockInto(sheet);
    form->Show();
  }
  return *form;
}

// The key of the picture is that of a study.
static const Picture picture("FPisemnosti", [](const QString& key) {
  const auto window = new TFPisemnosti;
  // With no key the smallest SVSIDENT found in STUD2VYZVA is taken, which gives a study that has a
  // call to show.
  window->SyncDorucovani(key.isEmpty() ? Value("select min(SVSIDENT) from STUD2VYZVA").toString() : key);
  return window;
});
