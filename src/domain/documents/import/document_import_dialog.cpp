/*
 * Lets the user choose a type, a source, a signature and options, checks them, and runs the import
 * or returns the type and count of a reservation. The constructor builds and wires the controls,
 * and Prepare must then fill the types before the window is shown. Changes of type go through
 * TypeChanged and end, like the other choices, in OptionsChanged, which alone decides whether OK
 * is enabled. Confirm passes a finished choice through MayImport to Import and shows the report in
 * the same window. What the caller gets back is collected in End.
 */
#include "domain/documents/import/document_import_dialog.h"

#include <QFileInfo>

#include "common/forms/zoom_and_forms.h"
#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "domain/agenda/agenda_list.h"
#include "domain/documents/import/document_types_combo.h"
#include "domain/documents/import/import_steps.h"
#include "domain/documents/signing/signature_panel.h"
#include "domain/services/data_boxes/data_box_checks.h"
#include "domain/services/records_service/document_operations.h"
#include "platform/house.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/faculty_parameters.h"
#include "shell/icon_message_windows.h"
#include "shell/main_window.h"
#include "shell/window_lock.h"

namespace {

using enum ImportMode;

// Import and MayImport read the choices straight from the controls, hidden and disabled ones
// included. Code that hides or disables an option must therefore also reset it if it is not to
// count.
struct TImportPisemnotiTevor : TVanteroForm {
  UI(TPanel, pnlVolby, pnlROZHDatum, pnlReport)
  UI(TGroupBox, pnlPodpis)
  UI(DocumentTypesCombo, cbbTyp)
  UI(TLabel, lblZdroj, lblFormaty, lblPocet, lblJednou, lblPriloha, lblCekejte)
  UI(TEdit, edtFile, edtPocet)
  UI(TButton, btnFile, btnPriloha)
  UI(TCheckBox, chkNahradit, chkOdstranit, chkEvidovat, chkstranka, chkPripojitPDF, chkNekontrolovatDS,
     chkNastavitDatum)
  UI(TRadioGroup, rgRozhodnuti)
  UI(TDateTimePicker, dtpDatum)
  UI(TStringGrid, strngrdESS)
  SignaturePanel Signature;
  UI(TMemo, mmoReport)
  UI(TButton, btnBtnOK, btnBtnCancel)

  ImportEnd End;
  explicit TImportPisemnotiTevor(const DocumentImport& import);
  bool Prepare();  // false after a message

 private:
  // Where the files come from and whom they are for are separate questions: Cancellation reads a
  // folder but stays with one person, while OneFileForAll reads one file for the whole list.
  bool OfFolder() const { return mode_ == Folder || mode_ == Cancellation; }
  bool OfList() const { return mode_ == Folder || mode_ == OneFileForAll; }
  void Arrange();
  void Connect();
  void OfferReplacement(Dataset* deliveries);
  void TypeChanged();
  void OptionsChanged();
  void ShowFiledDocuments();
  void ChooseSource();
  std::optional<FiledDocument> ChosenFiled() const;
  bool MayImport();
  QStringList Import();
  void Confirm();

  const ImportMode mode_;
  const QString givenCode_;
  DocumentPerson person_;
  QString markedType_;  // of the row that may be replaced
  // Stays 0 until OfferReplacement accepts the row; Import passes it on only while chkNahradit is
  // ticked.
  int markedRow_ = 0;
  std::optional<bool> replaceBefore_;  // the user's choice while the type STORNO forces the replacement
  // Row n of the grid shows filed_[n - 1], as row 0 holds the headings.
  std::vector<FiledDocument> filed_;
};

TImportPisemnotiTevor::TImportPisemnotiTevor(const DocumentImport& import)
    : TVanteroForm("ImportPisemnotiTevor", import.Mode == OneFileForAll ? "Import jedné písemnosti"
                                           : import.Mode == Reservation ? "Rezervace čísla jednacího"
                                                                        : "Import písemnosti"),
      mode_(import.Mode),
      givenCode_(import.Code),
      person_(import.Ident.isEmpty() && HostMainWindow ? HostMainWindow->CurrentKey() : import.Ident) {
  Arrange();
  // Needs the visibility that Arrange has set. The handlers are connected last, so that the
  // initial values cannot run them while the list of types is still empty.
  if (mode_ == OneFile) OfferReplacement(import.Deliveries);
  Connect();
}

void TImportPisemnotiTevor::Arrange() {
  const bool reserves = mode_ == Reservation;
  rgRozhodnuti.SetItems({ "Kladné rozhodnutí", "Záporné rozhodnutí" });
  rgRozhodnuti.SetColumns(2);
  const Item choices = In(pnlVolby, {
      Lines({ { Label("&Typ písemnosti:"), cbbTyp },
              { lblZdroj(OfFolder() ? "&Složka:" : "&Soubor:"), Row({ Fill(edtFile), btnFile("...") }) },
              { lblPocet("Zvolte počet rezervací:"), Row({ edtPocet, lblJednou("Písemnost nemá povolené vícenásobné vložení"), Spring }) } }),
      lblFormaty, rgRozhodnuti,
      chkNahradit(OfFolder() ? "Nahradit vybrané/poslední nedoručené PDF" : mode_ == OneFile ? "Nahradit označenou písemnost" : "Nahradit poslední nedoručené PDF"),
      chkOdstranit("Odstranit neodeslané písemnosti (netyká se výzev a storen)"), chkEvidovat("Evidovat v ESS"), strngrdESS,
      In(pnlROZHDatum, { Row({ chkNastavitDatum("Nastavit datum rozhodnutí"), dtpDatum, Spring }),
                         chkNekontrolovatDS("nekontrolovat DS (osobní předání ROZH)") }),
      In(pnlPodpis("Úprava a podpis"),
         { chkstranka("Oboustranny tisk (platí pro tvorbu PDF)"),
           Row({ chkPripojitPDF("Připojit PDF soubor z disku"), btnPriloha("..."), Fill(lblPriloha) }), Signature.Layout() }) });
  Body({ choices, Fill(In(pnlReport, { Label("Výsledek importu :"), Fill(mmoReport) })), lblCekejte,
         Buttons({ Signature.btn2 }, { btnBtnOK("&OK"), btnBtnCancel("&Návrat") }) },
       640);
  SetVisible({ pnlReport, lblCekejte, strngrdESS, pnlROZHDatum }, false);
  SetVisible({ lblZdroj, edtFile, btnFile, pnlPodpis, Signature.btn2, chkNahradit }, !reserves);
  SetVisible({ lblPocet, edtPocet, lblJednou }, reserves);
  SetVisible({ lblFormaty, chkOdstranit }, OfFolder());
  chkEvidovat.SetVisible(mode_ == OneFile && IsSpslActive());
  // Narrows what was shown a few lines above for all modes but Reservation: for one person,
  // replacement is offered only together with the records service.
  if (mode_ == OneFile) chkNahradit.SetVisible(chkEvidovat.Visible());
  // Must come after the general visibility, which would show btn2 again. chkelToken and chkPecet
  // are not touched here.
  if (GetFacultyParams().pmPodpisJenomZKlice) {
    SetVisible({ Signature.chkElPodpis, Signature.edtPodpis, Signature.btnPodpis, Signature.chkHesloPodpisu,
                 Signature.edtHeslo, Signature.btn2 },
               false);
  }
  lblFormaty.SetWordWrap(true);
  // The letter is the one that FilesOf expects in the names: with S, the short form reads
  // TP_S-XXXXX_*.PDF.
  lblFormaty.SetText(
      QString(
          "Dlouhý formát - TP-*_D-*_%1-XXXXX_*.PDF\nKrátky formát - TP_%1-XXXXX_*.PDF\nTyp písemnosti ROZH - pokud bude v názvu souboru uvedeno ROZH#K bude brána písemnost jako kladná a ROZH#Z jako záporná ")
          .arg(AgendaLetter()));
  lblZdroj.SetFocusControl(edtFile);
  lblPocet.SetFocusControl(edtPocet);
  // The label shows the chosen file, and an ampersand in its name must not be taken for a shortcut
  // mark.
  lblPriloha.SetAccelerator(false);
  btnFile.SetHint(OfFolder() ? "Vybere složku" : "Vybere soubor");
  btnPriloha.SetHint("Vybere připojovaný soubor");
  for (TButton* dots : { &btnFile, &btnPriloha }) dots->SetWidth(30);
  dtpDatum.SetFieldLabel("Datum rozhodnutí");
  edtPocet.SetMaxLength(3);
  edtPocet.SetText("1");
  rgRozhodnuti.SetItemIndex(0);
  // Ticked even where it is hidden, because OptionsChanged otherwise demands a chosen filed
  // document and OK would stay disabled.
  chkEvidovat.SetChecked(true);
  mmoReport.SetReadOnly(true);
  mmoReport.SetMinHeight(260);
  strngrdESS.SetHeight(110);
  strngrdESS.SetColumnCount(3);
  strngrdESS.SetFixed(0, 1);
  strngrdESS.SetRowSelect(true);
  for (const int column : { 0, 1, 2 }) strngrdESS.SetColumnWidth(column, column == 1 ? 280 : 150);
}

// The row must have a type, a reference number and stored content, and be neither dispatched nor
// cancelled. Visibility and the pointer are tested before the columns are read, so a null dataset
// merely leaves the box disabled.
void TImportPisemnotiTevor::OfferReplacement(Dataset* deliveries) {
  const auto has = [&](const char* column) { return !(*deliveries)[column].IsNull(); };
  const bool replaceable = chkNahradit.Visible() && deliveries && deliveries->Active() && !deliveries->Empty() &&
                           has("TYPSOUBORU") && !has("DATUMODESLANI") && has("CJ") && has("DOCYID") &&
                           (*deliveries)["STORNO"].Text() == "N" && person_.KeepsFile();
  chkNahradit.SetEnabled(replaceable);
  if (!replaceable) return;
  markedType_ = (*deliveries)["TYPSOUBORU"].Text();
  markedRow_ = (*deliveries)["ID"].AsInt();
}

void TImportPisemnotiTevor::Connect() {
  const Event changed = [this](TComponent*) { OptionsChanged(); };
  cbbTyp.OnType = [this] { TypeChanged(); };
  edtFile.OnChange = chkNastavitDatum.OnClick = strngrdESS.OnClick = changed;
  btnFile.OnClick = [this](TComponent*) { ChooseSource(); };
  chkNahradit.OnClick = [this](TComponent*) {
    // Ticking moves the list to the type of the marked row; if that type is not offered, the tick
    // is withdrawn. chkEvidovat is ticked as well, so that ChosenFiled returns nothing and the
    // import does not get both a row to replace and a filed document.
    if (mode_ == OneFile && chkNahradit.Checked()) {
      cbbTyp.Choose(markedType_) ? chkEvidovat.SetChecked(true) : chkNahradit.SetChecked(false);
    }
    OptionsChanged();
  };
  chkEvidovat.OnClick = [this](TComponent*) { ShowFiledDocuments(); };
  chkPripojitPDF.OnClick = [this](TComponent*) {
    // Import takes the attachment from this label without asking the box, so a path left here
    // would still be attached.
    if (!chkPripojitPDF.Checked()) lblPriloha.SetText({});
    OptionsChanged();
  };
  btnPriloha.OnClick = [this](TComponent*) { lblPriloha.SetText(ChooseAttachmentPdf()); };
  edtPocet.OnKeyPress = [](TComponent*, QChar& typed) {
    // Control characters such as Backspace lie below the space and pass; a typed letter becomes a
    // null character and is dropped.
    if (typed >= ' ' && !typed.isDigit()) typed = QChar(0);
  };
  btnBtnOK.OnClick = [this](TComponent*) { Confirm(); };
}

bool TImportPisemnotiTevor::Prepare() {
  cbbTyp.FillDocumentTypes(mode_);
  if (cbbTyp.Count() == 0) return !ShowMsg("Pro tuto aplikaci není přístupný import žádné písemnosti");
  if (mode_ != Reservation) Signature.Load(cbbTyp.Code());
  if (mode_ == Cancellation && !cbbTyp.Choose("STORNO"))
    return !ShowMsg("Nepovedlo se připravit import STORNO písemnosti");
  // Cancellation has chosen its type above. For other modes an empty or unoffered code makes
  // Choose return false, and the list stays open to the user.
  if (mode_ == Cancellation || cbbTyp.Choose(givenCode_)) cbbTyp.SetEnabled(false);
  // FillDocumentTypes selects the first type without calling OnType, so the dependent controls are
  // set here. After a successful Choose this is a harmless second pass.
  TypeChanged();
  return true;
}

void TImportPisemnotiTevor::TypeChanged() {
  const QString type = cbbTyp.Code();
  rgRozhodnuti.SetVisible(type == "ROZH" && (mode_ == OneFile || mode_ == OneFileForAll));
  if (mode_ == Reservation) {
    edtPocet.SetEnabled(cbbTyp.Multi());
    lblJednou.SetVisible(!cbbTyp.Multi());
    // Also discards a higher number typed for the previous type, since the disabled field is still
    // read by Confirm.
    if (!cbbTyp.Multi()) edtPocet.SetText("1");
    return OptionsChanged();
  }
  if (OfFolder()) {
    const bool forced = type == "STORNO";
    // STORNO ticks and locks the replacement, and the earlier state is kept only on entry. With
    // the box unticked, choosing STORNO stores false and ticks it; choosing ROZH afterwards takes
    // the false back and empties replaceBefore_. The exchange stands behind the || so that a
    // repeated call for STORNO does not lose the stored state.
    if (forced && !replaceBefore_) replaceBefore_ = chkNahradit.Checked();
    if (replaceBefore_) chkNahradit.SetChecked(forced || *std::exchange(replaceBefore_, std::nullopt));
    chkNahradit.SetEnabled(!forced);
  }
  static const QHash<QString, QString> decisionDates = { { "ROZH", "DROZH" },
                                                         { "ROZH2", "DVPRPREZKUM" },
                                                         { "ROZHD", "DVPRDOPLNOVACI" } };
  pnlROZHDatum.SetVisible(WorksOnApplications() && decisionDates.contains(type));
  // Skipping the data box check holds only for the type it was ticked for.
  chkNekontrolovatDS.SetChecked(false);
  if (pnlROZHDatum.Visible()) {
    // The column is the mapped name with a U before it, so ROZH reads UDROZH. Only a single
    // existing person has a date to show; otherwise today is offered.
    const QDate known = mode_ == OneFile && person_.Exists() ? person_.Row["U" + decisionDates[type]].AsDay() : QDate();
    dtpDatum.SetDate(known.isNull() ? Clock().date() : known);
  } else {
    chkNastavitDatum.SetChecked(false);
  }
  SetupSealCheckBox(type, &Signature.chkPecet);
  OptionsChanged();
  if (Visible()) FitHeight();
}

void TImportPisemnotiTevor::OptionsChanged() {
  const QString type = cbbTyp.Code();
  // Deleting unsent documents is excluded together with replacement, and for notices of
  // cancellation and calls. The tick is removed too, because Import reads it even when the box is
  // disabled.
  const bool mayDelete = !chkNahradit.Checked() && type != "STORNO" && !IsCallDocument(type);
  chkOdstranit.SetEnabled(mayDelete);
  if (!mayDelete) chkOdstranit.SetChecked(false);
  if (mode_ == OneFile) SetEnabled({ cbbTyp, chkEvidovat }, !chkNahradit.Checked());
  dtpDatum.SetEnabled(mode_ != OneFile || chkNastavitDatum.Checked());
  btnPriloha.SetEnabled(chkPripojitPDF.Checked());
  const QFileInfo source(edtFile.Text());
  // The source must exist in the kind that the mode needs: the path of a folder does not enable OK
  // when one file is wanted. Without chkEvidovat, a filed document must be selected as well.
  const bool hasSource = mode_ == Reservation || (OfFolder() ? source.isDir() : source.isFile());
  btnBtnOK.SetEnabled(hasSource && !type.isEmpty() && (chkEvidovat.Checked() || ChosenFiled()));
}

void TImportPisemnotiTevor::ShowFiledDocuments() {
  filed_.clear();
  if (!chkEvidovat.Checked())
    ShowWaitAndRun("Čekejte, načítám dokumenty ze spisovky", [this] { filed_ = LoadFileDocuments(person_); });
  strngrdESS.ClearCells();
  // Row 0 is the heading, so three documents make four rows. With none, one blank row remains, and
  // ChosenFiled refuses it because filed_ is empty.
  strngrdESS.SetRowCount(std::max(2, int(filed_.size()) + 1));
  strngrdESS.SetRowTexts(0, { "ID", "Název dokumentu", "Číslo jednací" });
  int row = 0;
  for (const FiledDocument& document : filed_)
    strngrdESS.SetRowTexts(++row, { document.Id.Value, document.Name, document.Cj });
  strngrdESS.Select(0, 1);
  strngrdESS.SetVisible(!chkEvidovat.Checked());
  FitHeight();
  // Comes after the selection, since OK depends on the chosen row.
  OptionsChanged();
}

std::optional<FiledDocument> TImportPisemnotiTevor::ChosenFiled() const {
  // On the heading row the subtraction gives -1, which becomes a huge unsigned number and is
  // refused by the same comparison as a row past the end.
  const size_t index = size_t(strngrdESS.Row() - 1);
  if (chkEvidovat.Checked() || index >= filed_.size()) return {};
  return filed_[index];
}

void TImportPisemnotiTevor::ChooseSource() {
  // If no folder comes back, the present path is kept.
  if (OfFolder()) return edtFile.SetText(ChoosePdfImportFolder().value_or(edtFile.Text()));
  TOpenDialog dialog;
  dialog.Filter = "Importní dokument (*.pdf)|*.pdf";
  if (dialog.Execute()) edtFile.SetText(dialog.FileName);
}

// The data boxes come last, after the checks of the file, the certificate, the size of the list
// and repeated documents. Each refusal leaves the window open with the choices intact.
bool TImportPisemnotiTevor::MayImport() {
  constexpr int kMany = 500;
  const QString type = cbbTyp.Code();
  if (IsSpslActive(CurrentFaculty, true) && !OfFolder() && !IsSpslAllowedFile(edtFile.Text()))
    return !ShowMsg("Není možné provést import tohoto souboru. Akce bude přerušena.");
  // Else the documents would be stored without the signature that the user has asked for.
  if (Signature.chkElPodpis.Checked() && !QFileInfo(Signature.edtPodpis.Text()).isFile())
    return !ShowMsgAndFocus(Signature.edtPodpis, "Soubor s certifikátem neexistuje.");
  // Exactly 500 persons pass without a question; 501 ask.
  if (OfList() && HostMainWindow->List()->Count() > kMany &&
      !AskYesNo(
          QString("Hromadný import písemností pro víc jak %1 %2 může být časově náročná akce. Přejete si pokračovat?")
              .arg(kMany)
              .arg(WorksOnApplications() ? "uchazečů" : "studentů")))
    return false;
  // A replacement is exempt, as the old document gives way. For a folder, FolderRun makes this
  // check for each person.
  if (mode_ == OneFile && !chkNahradit.Checked() && !cbbTyp.Multi() && HasLiveDocument(person_, type))
    return !ShowMsg("Import bude přerušen. Písemnost " + type + " nemá povoleno opakované vkládání.");
  QString boxes;
  Dataset* const persons = OfList() || !person_.Exists() ? nullptr : &person_.Row;  // null: the main window's list
  const QSet<QString> addressees = OfFolder() ? PersonsOfFiles(edtFile.Text(), type) : QSet<QString>();
  if (chkNekontrolovatDS.Checked() || CheckDataBoxesForDocument({ .DocumentType = type,
                                                                  .AllRows = OfList(),
                                                                  .Quiet = true,
                                                                  .List = persons,
                                                                  .Addressees = OfFolder() ? &addressees : nullptr },
                                                                &boxes))
    return true;
  // A failed check without any boxes to name ends the import with no further message here. With
  // boxes, a signature, token or seal is enough to go on; otherwise they are listed for the user.
  if (boxes.isEmpty()) return false;
  if (Signature.chkElPodpis.Checked() || Signature.chkelToken.Checked() || Signature.chkPecet.Checked()) return true;
  return !ShowMsg(
      "Generování bude přerušeno, byly nalezeny platné DS, nebo DS určené k verifikaci.\r\nJe nutné zaškrtnout volbu \"Elektronický podpis\", případně zkontrolovat token, pokud je volba nepřístupná.\r\n\r\n" +
      boxes);
}

QStringList TImportPisemnotiTevor::Import() {
  const QString waiting = "Čekejte prosím, probíhá import ...";
  const ImportChoices choices{ .Type = cbbTyp.Code(),
                               .Multi = cbbTyp.Multi(),
                               .Replace = chkNahradit.Checked(),
                               .EvenPages = chkstranka.Checked(),
                               .Attachment = lblPriloha.Text(),
                               .Key = Signature.Take(),
                               .Positive = rgRozhodnuti.ItemIndex() == 0,
                               .DecisionDate = pnlROZHDatum.Visible() ? dtpDatum.Date() : QDate(),
                               .OverwriteDate = chkNastavitDatum.Checked(),
                               .Progress = [&](int done, int all) {
                                 // The count of finished items starts at 0, so the first of 40 is
                                 // shown as "1 z 40".
                                 lblCekejte.SetText(QString("%1 %2 z %3").arg(waiting).arg(done + 1).arg(all));
                                 ProcessMessages();
                               } };
  // ProcessMessages lets waiting input through during the run, so the lock is held until the
  // import returns. The guard below hides the waiting text even when an exception leaves this
  // method.
  const WindowLock lock(*this);
  const auto done = qScopeGuard([this] { lblCekejte.SetVisible(false); });
  lblCekejte.SetText(waiting);
  lblCekejte.SetVisible(true);
  ProcessMessages();
  // Cancellation gets only the one person here, though it reads a folder.
  const QStringList idents = OfList() ? ListedIdents(*HostMainWindow->List()) : QStringList(person_.Ident);
  if (OfFolder())
    return ImportDleDir({ edtFile.Text(), idents, mode_ == Cancellation, chkOdstranit.Checked() }, choices);
  if (mode_ == OneFileForAll) {
    if (RunningProgram == 'O') HostMainWindow->ShowListTab();
    return ImportDleFile(edtFile.Text(), idents, choices);
  }
  PersonImport import{ .File = edtFile.Text(),
                       .Ident = person_.Ident,
                       .Filed = ChosenFiled(),
                       .ReplacedRow = choices.Replace ? markedRow_ : 0 };
  const QStringList report = ImportDleFileIS(import, choices);
  // ImportDleFileIS reports the row through its argument, so this can be read only after the call.
  End.DeliveryId = import.DeliveryId;
  return report;
}

void TImportPisemnotiTevor::Confirm() {
  if (mode_ == Reservation) {
    // An empty field converts to 0 and is raised to 1. End is filled only here for a reservation,
    // so closing the window otherwise leaves the code empty, which the caller reads as cancelled.
    End = { .Code = cbbTyp.Code(), .Count = std::max(1, edtPocet.Text().toInt()) };
    ModalResult = mrOk;
    return;
  }
  if (!MayImport()) return;
  mmoReport.SetLines(Import());
  pnlReport.SetVisible(true);
  // The options and OK disappear, so the same import cannot be started again from this window;
  // only the report and the way back remain.
  SetVisible({ pnlVolby, Signature.btn2, btnBtnOK }, false);
  ForgetTyping();
  btnBtnCancel.SetFocus();
}

TForm* Pictured(ImportMode mode) {
  const auto window = new TImportPisemnotiTevor({ .Mode = mode, .Ident = "1" });
  window->Prepare();
  return window;
}

}  // namespace

ImportEnd ShowDocumentImport(const DocumentImport& import) {
  TImportPisemnotiTevor window(import);
  // If Prepare fails, the window is not shown and the caller gets an untouched End.
  if (window.Prepare()) window.ShowModal();
  return window.End;
}

// The key of the picture is the number of the mode.
static const Picture picture("ImportPisemnotiTevor", [](const QString& key) {
  // Key "3" gives OneFile, as the modes count from 0; an empty key gives Folder.
  return Pictured(key.isEmpty() ? Folder : ImportMode(key.toInt()));
});
