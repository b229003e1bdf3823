/*
 * Builds and runs the window that lists the attachments of one application and offers commands for
 * the current row. SyncPrilohy is the way in: it reads the application, the attachment types it
 * must have and then the list. When the current row changes, ShowRow asks the rules what is
 * offered and what is allowed and sets the buttons accordingly, while painting and hints read that
 * same query. Command wraps a piece of work so that two do not run at once. The window is made on
 * first use for a host's tab, or on its own for a picture.
 */
#include "domain/requests/incoming_documents.h"

#include "common/forms/grid_columns_and_drawing.h"
#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "domain/agenda/agenda_bar.h"
#include "domain/agenda/agenda_fields.h"
#include "domain/agenda/beside_list.h"
#include "domain/applicants/applicant_records.h"
#include "domain/applicants/exam_summary.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/attachments/attachments.h"
#include "domain/documents/delivery/document_person.h"
#include "domain/requests/attachment_list.h"
#include "domain/requests/request_rules.h"
#include "domain/services/records_service/service_gate.h"
#include "shell/main_window.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/program_pictures.h"
#include "shell/role_reach.h"

TFDokumenty::TFDokumenty(const IncomingDocumentsHost& host)
    : TVanteroForm("FDokumenty", "Příchozí dokumenty"), Host(host) {
  Arrange();
  AddColumns();
  ConnectAttachments();
  ConnectRequests();
  // Set after the controls and columns are arranged, because ShowRow works on them. The direct
  // call that follows gives the window its empty state before any application is read.
  dsPriloha.OnDataChange = [this](Field*) { ShowRow(); };
  ShowRow();
}

void TFDokumenty::Arrange() {
  // Hands the same button back by reference, so that it can be given its texts right inside the
  // layout list below.
  const auto hinted = [](TButton& button, const QString& caption, const QString& hint) -> TButton& {
    button.SetText(caption);
    button.SetHint(hint);
    return button;
  };
  btnVyzvaPopup.SetSymbol(Symbol::Down);
  btnVyzvaPopup.SetHint("Zobrazí nebo vyhledá odeslanou výzvu");
  btnVyzvaPopup.SetWidth(24);
  // These shapes are also the store of the colours: Paint takes its grounds from them, so a colour
  // changed here changes in the grid and in the legend alike.
  SetLegend({ { shpRodic, Color::Rgb(0, 117, 234), "Rodič - nadřazený dokument" },
              { shpPovinna, clMoneyGreen, "(sloupec \"Schvál.\"): Povinná" },
              { shpZrusena, clSilver, "Zrušená" },
              { shpVadna, Color::Rgb(210, 166, 166), "Vadná" },
              { shpKopie, Color::Rgb(187, 187, 255), "(sloupec \"Typ s.\"): Kópie žádosti" } });
  Body({ Fill(gUPPriloha), Legend({ Label("Barvy:"), shpRodic, shpPovinna, shpZrusena, shpVadna, shpKopie }),
         In(pPrilohyDole,
            { Flow({ bNovaPril("Nová příloha"), bZmenTyp("Změna typu"), bSouborDB("Stáhnout soubor"),
                     bZrus("Zrušit / Obnovit"), bEditPriloha("Poznámka"), btnFoto("Načíst foto"),
                     btnFindZadost("Nová žádost"), btnOpravaZadosti("Oprava žádosti"), btnVyzva("Výzva k odstr.vad"),
                     btnVyzvaPopup, BtnVyzvoP("Výzva k vyjádř. se k podkl."), btnPDFZadost("&PDF Rozhodnutí"),
                     btnVratitNaPodat("Vrátit do nezp. podat.") }),
              Row({ In(gbSchvaleni("Schválení přílohy"), { Row({ hinted(bSchval, "Schválit", "Nastaví na \"SCHVÁLENO\""),
                                                                 hinted(bZamitni, "Zamítnout", "Nastaví na \"ZAMÍTNUTO\""),
                                                                 hinted(bNevim, "Neurčeno", "Nastaví na \"NEURČENO\"") }) }),
                    In(gbOvereni("Ověření přílohy"),
                       { Row({ Coded(editUPOvereno, cbUPOvereno),
                               hinted(bOver, "Nastavit ověření",
                                      "Nastaví na hodnotu vybranou v položce \"Ověření přílohy\"") }) }),
                    Spring, LPodkladyPryc(" !!! "), chbPodklady2("Dodal podklady") }) }),
         In(pnlEditace,
            { Lines({ { lblZadost("Žádost"), edtTypZadosti, Label("Výsledek"), edtVysledek },
                      { Label("Datum výsledku"),
                        Row({ edtDatumVysledku, Label("ID žádosti"), edtIDZadosti, lblCJZadosti("Čj. žádosti"),
                              edtCJZadosti, Spring }),
                        Label("Odůvodnění"), edtOduvodneni },
                      { Label("Čj. ze SPSL"), Row({ edtCJSpsl, chkOdeslano("Odesláno do spisové služby") }),
                        Label("Poznámka"), edtPoznamka } }),
              Flow({ Label("Druh vady:"), chkVadaDuvody("Chybějící důvody odvolání"),
                     chkVadaPlnaMoc("Chybějící plná moc"), chkVadaPodpis("Chybějící podpis"),
                     chkVADAPREDODV("Předčasné odvolání"), chkVadaDuplicita("Duplicitní odvolání") }) }) },
       1100, 560);
  pmVyzva.Add(mniZobrazitVyzvu("Zobrazit výzvu"));
  pmVyzva.Add(mniVyhledatVyzvu("Vyhledat výzvu"));

  const std::pair<BoundControl*, const char*> shown[] = {
    { &edtTypZadosti, "UNAZAEV" },       { &edtVysledek, "VYSLEDEK" },
    { &edtDatumVysledku, "DVYSLEDEKZ" }, { &edtOduvodneni, "ODUVODNENIZ" },
    { &edtPoznamka, "UPPOZNAMKA" },      { &edtCJSpsl, "UPSPSLCJ" },
    { &edtCJZadosti, "CISLO" },          { &edtIDZadosti, "ID" },
    { &chkOdeslano, "ODESLANO" },        { &chkVadaDuvody, "VADADUVODY" },
    { &chkVadaPlnaMoc, "VADAPLNAMOC" },  { &chkVadaPodpis, "VADAPODPIS" },
    { &chkVADAPREDODV, "VADAPREDODV" },  { &chkVadaDuplicita, "VADADUPLICITA" },
  };
  for (const auto& [control, field] : shown) {
    control->DataField = field;
    // The cast picks the edits out of the mixed list: edtVysledek is locked for display, while a
    // check box such as chkOdeslano is passed over.
    if (auto* edit = dynamic_cast<TDBEdit*>(control)) LockDisplay(*edit);
  }
  // Ties the panel to the current row of the list. The box chbPodklady2 lies outside this panel
  // and follows the host's application instead.
  BindFields(pnlEditace, dsPriloha);
  edtDatumVysledku.SetWidth(86);
  edtIDZadosti.SetWidth(80);

  chbPodklady2.DataField = "UPODKLADY";
  if (Host.Application) chbPodklady2.SetDataSource(Host.Application);
  // Without a host's application the box has nothing to show and is hidden, and
  // ShowDocumentsDropped then keeps the red mark hidden too.
  chbPodklady2.SetVisible(Host.Application != nullptr);
  LPodkladyPryc.SetHint("Příznak \"Dodal podklady\" byl odškrtnut.");
  LPodkladyPryc.SetInk(clRed);
  LPodkladyPryc.SetBold();
  LPodkladyPryc.SetVisible(false);
  SetVisible({ lblCJZadosti, edtCJZadosti }, !AtUniversity());
  SetVisible({ chkVADAPREDODV, chkVadaDuplicita }, RunningProgram != 'O');

  editUPOvereno.SetMaxLength(2);
  // A code is required, so the field starts with one. N is also the value that Paint draws in bold
  // red in the list.
  editUPOvereno.SetText("N");
  BindCodeList({ .Table = "TYPOVERENI", .CodeEdit = &editUPOvereno, .Picker = &cbUPOvereno, .Required = true });
}

void TFDokumenty::AddColumns() {
  using enum Align;
  qPriloha.ReadOnly = true;
  gUPPriloha.SetDataSource(&dsPriloha);
  gUPPriloha.SetRowSelect(true);
  // UPPID identifies a row here and in the drag setting, and SyncPrilohy finds its row again by
  // the same column.
  gUPPriloha.KeyColumns = { "UPPID" };
  gUPPriloha.PovolDragDrop = "GUPPRILOHA~UPPID";
  gUPPriloha.AddColumn("NAZEV", "Dokumenty/přílohy", 280);
  gUPPriloha.AddColumn("UPPTYPS", "Typ s.", 34);
  gUPPriloha.AddColumn("UPPNAZEVS", "Název souboru", 240);
  gUPPriloha.AddColumn("UPSKR", "Ak. rok", 39, Center);
  gUPPriloha.AddColumn("SCHVALENO", "Schvál.", 39, Center);
  gUPPriloha.AddColumn("UPKDOSCHVALIL2", "Schválil", 70);
  gUPPriloha.AddColumn("OVERENO", "Ověř.", 39);
  gUPPriloha.AddColumn("UPKDOOVERIL2", "Ověřil", 70);
  gUPPriloha.AddColumn("UPPOZNAMKA", "Poznámka", 150);
  gUPPriloha.AddColumn("UPPDVLOZENI", "Vloženo", 111, Center);
  gUPPriloha.AddColumn("UPPKDOVLOZIL2", "Vložil", 70);
  gUPPriloha.AddColumn("UPSPSLCJ", "Čj. z ESS", 150);
  gUPPriloha.AddColumn("UPSPSLVEC", "Věc z ESS", 150);
  gUPPriloha.AddColumn("UPSPSLNAZEVS", "Název souboru v ESS", 240);
  gUPPriloha.AddColumn("UPDPLATIDO", "Platnost př.", 111, Center);
  gUPPriloha.AddColumn("ID", "ID žádosti");
  // Both handlers go by the column names given above, so a column renamed there loses its colour,
  // branch sign or hint unless they are changed with it.
  gUPPriloha.OnCellStyle = [this](Field& field, CellStyle& style) { Paint(field, style); };
  gUPPriloha.OnCellHint = [this](Field& field) { return HintOf(field); };
}

// ---- the rows

static bool IsChild(Dataset& row) {
  // A row that names itself as parent is not a child: UPPARENT 12 with UPPID 12 gives false, with
  // UPPID 15 true. A parent of 0 means none.
  return row["UPPARENT"].AsInt() != 0 && row["UPPARENT"].Text() != row["UPPID"].Text();
}

// Reads the row from qPriloha and not from the field, so it relies on the query standing on the
// row that is being drawn.
void TFDokumenty::Paint(Field& field, CellStyle& style) {
  const QString state = qPriloha["UPSTORNO"].Text();
  // The state colours the cells of the whole row first, and a later branch may replace it: the
  // SCHVALENO cell of a compulsory type is green even in a cancelled row.
  if (state == "T") style.Ground = shpZrusena.Ground();
  if (state == "V") style.Ground = shpVadna.Ground();
  if (field.Name == "NAZEV" || field.Name == "UPPNAZEVS") {
    // A child whose MYPORADI equals MYPOCET closes the branch: 3 of 3 gets the corner sign, 2 of 3
    // the tee.
    const bool last = qPriloha["MYPORADI"].AsInt() == qPriloha["MYPOCET"].AsInt();
    if (qPriloha["RODIC"].Text() == "T") style.Font = shpRodic.Ground();
    if (IsChild(qPriloha)) style.Text = (last ? "  └  " : "  ├  ") + field.DisplayText();
  } else if (field.Name == "SCHVALENO") {
    if (IsCompulsory(qPriloha["UPPAPLIKACE"].Text())) style.Ground = shpPovinna.Ground();
    // The ground chosen so far is passed on, so the red text does not wipe out the green or the
    // colour of the state.
    if (qPriloha["UPSCHVALENO"].Text() == "Z") DrawBoldColoredCell(field, style, style.Ground, clRed);
  } else if (field.Name == "OVERENO") {
    if (qPriloha["UPOVERENO"].Text() == "N") DrawBoldColoredCell(field, style, style.Ground, clRed);
  } else if (field.Name == "UPPTYPS" && IsRequestCopy(qPriloha)) {
    style.Ground = shpKopie.Ground();
  }
}

static QString OriginalOfCopy(const QString& request) {
  QueryRows original = Rows(
      "select U.UFAK, U.UREF, U.UCJ, Z.CJZ from UZADOSTI Z join NUCHA U on U.UIDENT = Z.UIDENT"
      " where Z.ID = :ID",
      { { "ID", request } });
  // The leading line breaks part this text from the size that HintOf puts before it. When there is
  // no size, HintOf trims them off.
  return "\r\n\r\nOriginál žádosti:\r\nFak.: " + GetCodeName("FAK", original["UFAK"].Text()) +
         "\r\nRef.: " + GetCodeName("REFERENT", original["UREF"].Text()) + "\r\nČJ přihl.: " + original["UCJ"].Text() +
         "\r\nČJ orig. ž.: " + original["CJZ"].Text();
}

QString TFDokumenty::HintOf(Field& field) {
  if (field.Name != "UPPTYPS") return {};
  const QString size = AttachmentSizeHint(qPriloha);
  if (!IsRequestCopy(qPriloha)) return size;
  const QString source = qPriloha["IDRODIC"].Text();
  // The text of the last original is kept, so asking for the hint of copies of the same request
  // again costs no query. A different source replaces both the key and the text.
  if (original_.first != source) original_ = { source, OriginalOfCopy(source) };
  return (size + original_.second).trimmed();
}

// Closes what was shown, then reads in a fixed order: the list needs UOIDENT from the
// application's row, so that row comes first. An error while reading is shown here and does not
// reach the host.
void TFDokumenty::SyncPrilohy(const QString& application, int attachment) {
  // No row of the last application is left beside the next one, whatever fails.
  const Dataset::Hold hold(qPriloha);
  // The old id and row must be taken before the queries are closed, since afterwards ApplicationId
  // gives 0 and Column an empty text.
  const int key = application.toInt(), before = ApplicationId();
  // On application 7 at attachment 31, a call for 7 without an attachment returns to 31, and a
  // call for 8 keeps no row. A given attachment, say 40, wins in both cases.
  const int kept = attachment == 0 && key == before ? Column("UPPID").toInt() : attachment;
  qPriloha.Close();
  application_.Close();
  compulsory_.clear();
  // The red mark belongs to one application. Reading the same one again leaves it alone, so a
  // warning raised before Reopen is still seen after it.
  if (key != before) ShowDocumentsDropped(false);
  // An empty key, or one that is not a number, also becomes 0. Everything is closed by now, so the
  // window is simply left empty.
  if (key == 0) return;
  try {
    if (!OpenPersonRow(key, ApplicationTable(application), application_) || application_.Empty()) return;
    // Collected before the list opens, because Paint asks IsCompulsory while it draws the rows.
    for (const CompulsoryAttachment& type : CompulsoryAttachments(application_)) compulsory_ << type.Type;
    OpenAttachmentList(key, application_["UOIDENT"].Text(), qPriloha);
    if (kept) qPriloha.Locate({ "UPPID" }, { QString::number(kept) });
    // Once the application has its documents marked as supplied, the warning has lost its reason,
    // even when the application is the same.
    if (application_["UPODKLADY"].AsFlag()) ShowDocumentsDropped(false);
  } catch (const Error& error) {
    ShowMsg(error.Text);
  }
}

// Passes the current id back in, which SyncPrilohy recognises as the same application; that is how
// the row and the red mark are kept.
void TFDokumenty::Reopen(int attachment) { SyncPrilohy(QString::number(ApplicationId()), attachment); }

void TFDokumenty::RefreshHost() {
  // A main window that is being edited is left alone; otherwise its list is read again with its
  // current key.
  if (HostMainWindow && !HostMainWindow->Editing()) HostMainWindow->RefreshList(HostMainWindow->CurrentKey());
}

void TFDokumenty::ShowDocumentsDropped(bool dropped) {
  // The label speaks of the box beside it, so it appears only where that box is visible.
  LPodkladyPryc.SetVisible(dropped && chbPodklady2.Visible());
  chbPodklady2.SetInk(dropped ? clRed : clWindowText);
}

// ---- the commands

IncomingFacts TFDokumenty::Facts() {
  // Until an application has been read, the file counts as not being here and the faculty is
  // empty, so the rules that need the file refuse.
  const bool any = application_.Active() && !application_.Empty();
  return { .OfAppeal = Host.OfAppeal,
           .FileHere = any && !IsApplicantFileElsewhere(application_["USPIS"].Text()),
           .Faculty = any ? application_["UFAK"].Text() : QString() };
}

// Offered decides whether a button is seen, allowed whether it can be pressed. This also runs with
// closed queries, so the values of the row are read through Column and HasRow, which bear that.
void TFDokumenty::ShowRow() {
  using Command = bool IncomingCommands::*;
  // Each control is paired with a member of IncomingCommands, so one loop serves both sets.
  // Controls may share a member, as the three approval buttons do.
  const std::pair<TControl*, Command> buttons[] = {
    { &bNovaPril, &IncomingCommands::Add },
    { &bZmenTyp, &IncomingCommands::ChangeType },
    { &bSouborDB, &IncomingCommands::Download },
    { &bZrus, &IncomingCommands::Cancel },
    { &bEditPriloha, &IncomingCommands::Note },
    { &btnFoto, &IncomingCommands::Photo },
    { &bSchval, &IncomingCommands::Approve },
    { &bZamitni, &IncomingCommands::Approve },
    { &bNevim, &IncomingCommands::Approve },
    { &bOver, &IncomingCommands::Verify },
    { &cbUPOvereno, &IncomingCommands::Verify },
    { &btnFindZadost, &IncomingCommands::NewRequest },
    { &btnOpravaZadosti, &IncomingCommands::CorrectRequest },
    { &btnVyzva, &IncomingCommands::CallDefects },
    { &btnVyzvaPopup, &IncomingCommands::CallDefects },
    { &BtnVyzvoP, &IncomingCommands::CallComment },
    { &btnPDFZadost, &IncomingCommands::Decision },
    { &btnVratitNaPodat, &IncomingCommands::ReturnToOffice },
  };
  const IncomingFacts facts = Facts();
  const IncomingCommands offered = OfferedCommands(facts), allowed = AllowedCommands(qPriloha, facts);
  for (const auto& [button, command] : buttons) {
    button->SetVisible(offered.*command);
    // Add and NewRequest can be allowed without a row, so the application is tested separately:
    // with none open, no button can be pressed.
    button->SetEnabled(allowed.*command && (ApplicationId() != 0));
  }
  // The commands vanish while the host edits its record, and also in an appeal's own window when
  // the applicant's file is elsewhere.
  pPrilohyDole.SetVisible(!editing_ && (facts.FileHere || !Host.OfAppeal));
  gbSchvaleni.SetVisible(offered.Approve);
  gbOvereni.SetVisible(offered.Verify);
  editUPOvereno.SetReadOnly(!allowed.Verify);

  const bool cancelled = Column("UPSTORNO") == "T", noFile = HasRow() && Column("UPPTYPS").isEmpty();
  bZrus.SetText(cancelled ? "Obnovit" : "Zrušit");
  // Cancelled goes before a missing file: state T offers to restore, then an empty UPPTYPS speaks
  // of erasing, and the rest of cancelling that can be undone.
  bZrus.SetHint(cancelled ? "Obnoví platnost přílohy"
                : noFile  ? "Vymaže přílohu"
                         : "Stornuje přílohu. Lze zpětně obnovit.\r\nU schválené přílohy nastaví stav \"Zamítnuto\".");
  // The allowed flag is tested first. It is false without a row, so IsRequestCopy does not read a
  // closed query.
  btnOpravaZadosti.SetText(allowed.CorrectRequest && IsRequestCopy(qPriloha) ? "Čtení žádosti" : "Oprava žádosti");
  const bool reviewed = !Column("CJPR").isEmpty();
  lblZadost.SetText(reviewed ? "Přezkum" : "Žádost");
  lblCJZadosti.SetText(reviewed ? "Čj. přezkumu" : "Čj. žádosti");
}

void TFDokumenty::SetEditing(bool editing) {
  editing_ = editing;
  ShowRow();
}

Event TFDokumenty::Command(const std::function<void()>& work) {
  // Gives back a handler and runs nothing yet. The conditions are tested at the click, so a
  // handler connected before any application is open works later.
  return [this, work](TComponent*) {
    if (busy_ || ApplicationId() == 0) return;
    busy_ = true;
    // Clears the flag even when the work throws; otherwise one failed command would block those
    // after it.
    const auto done = qScopeGuard([this] { busy_ = false; });
    work();
  };
}

QString TFDokumenty::RequestFor(const QString& letterCode) {
  // Empty means that such a letter answers no request here, be it for want of a row or because the
  // type of the request does not fit.
  return AnswersRequest(letterCode, Column("TYPZADOSTI")) ? Column("UPZADOST") : QString();
}

TFDokumenty& EmbedIncomingDocumentsForm(TTabSheet& sheet, std::shared_ptr<TFDokumenty>& form,
                                        const IncomingDocumentsHost& host) {
  // The host's settings count on the first call alone. Later calls return the existing window and
  // ignore the host passed in.
  if (!form) {
    form = std::make_shared<TFDokumenty>(host);
    KeepCommandsOnList(*form);
    // The handler holds a plain reference, since a shared pointer kept among the window's own
    // handlers would keep the window alive for good.
    KeepRowAsShown(*form, form->qPriloha, [&window = *form] { window.Reopen(); });
    form->DockInto(sheet);
    form->Show();
  }
  return *form;
}

// The key of the picture is that of an application.
static const PictureIn picture('U', "FDokumenty", [](const QString& key) {
  const auto window = new TFDokumenty;
  // Without a key it takes the lowest UIDENT that has a request of type P. If there is none, the
  // text is empty and the window stays without an application.
  window->SyncPrilohy(key.isEmpty() ? Value("select min(UIDENT) from UZADOSTI where TYP = 'P'").toString() : key);
  return window;
});
