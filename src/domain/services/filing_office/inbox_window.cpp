/*
 * Shows the waiting documents of the filing office page by page and runs the user's commands on
 * them. Load reads a page into documents_, then FillProcessors rebuilds the box of views and
 * ShowRows the grid. Each grid row carries the index of its document, so rows and documents_ have
 * to change together. The commands work on copies from Chosen and call Load afterwards, since the
 * service may then list other documents. What types there are and how they are taken over comes
 * from FilingOfficeAgenda, which must be filled before a window is created.
 */
#include "domain/services/filing_office/inbox_window.h"

#include "common/online_help.h"
#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/codelists/code_list_picker.h"
#include "domain/filters/quick_selection.h"
#include "domain/services/filing_office/document_takeover.h"
#include "domain/services/records_service/document_actions.h"
#include "domain/services/records_service/message_values.h"
#include "domain/services/records_service/records_service_values.h"
#include "domain/services/records_service/service_gate.h"
#include "platform/data/memory_table.h"
#include "platform/desktop/open_file.h"
#include "shell/faculty_parameters.h"
#include "shell/icon_message_windows.h"
#include "shell/main_window.h"
#include "shell/program_pictures.h"

namespace {

const QString kOffice = "PODATELNA";

struct TFormSPSLPodatelna : TVanteroForm {
  MemoryTable Rows_;
  DataSource Source{ &Rows_ };
  UI(TDBGrid, strngrdPodatelna)
  UI(TComboBox, cbbPisemnost, cbbFiltr)
  UI(TLabel, lblStrana, lblPocet)
  UI(TButton, btnPredchozi, btnDalsi, btnObnovit)
  UI(TButton, btnRychlyVyber, btnZobrazit, btnPrevzit, btnZmenaUrceni, btnVratit, btnVyradit, btnZpracovatel)
  UI(TButton, btnTPodpora, btnZmiz)

  TFormSPSLPodatelna();
  ~TFormSPSLPodatelna() override;
  void Load();

 protected:
  // The main window may have begun or ended editing while this one was in the background, and the
  // buttons depend on that.
  void Activated() override {
    TVanteroForm::Activated();
    UpdateButtons();
  }

 private:
  void AddColumns();
  void Connect();
  void FillProcessors();
  void ShowRows();
  void UpdateButtons();
  bool Several() const;
  // Points into documents_, so it is valid only until the next Load; null when the grid has no
  // row.
  const InboxDocument* Current();
  std::vector<InboxDocument> Chosen();
  void ForEachChosen(const QString& question, const std::function<SpslAnswer(const InboxDocument&)>& work);
  void QuickSelection();
  void ShowFiles();
  void GiveToOther();

  // The page as it was read, whatever type is chosen in cbbPisemnost; the hidden column PORADI
  // holds indexes into it.
  std::vector<InboxDocument> documents_;
  QHash<QString, QString> processors_;  // names by number
  // Kept as long as the list in the box: the separator line has a null entry here.
  QStringList views_;                   // behind cbbFiltr: what InboxPage::Processor takes
  int page_ = 1;
};

// Serves both as the size asked for and as the sign that another page may follow.
constexpr int kPageSize = 50;
TFormSPSLPodatelna* window = nullptr;  // the one that is open

}  // namespace

// ---- the window

void TFormSPSLPodatelna::AddColumns() {
  const bool students = WorksOnStudies();
  // ShowRows appends its values by position, so a change of this order must be made there as well.
  std::vector<std::tuple<const char*, const char*, int>> columns{
    { "ID", "ID", 70 },
    { "JID", "JID", 105 },
    { "CJ", "Číslo jednací", 115 },
    { "VEC", "Věc z ESS", 274 },
    { "DRUH", "Druh dokumentu", 120 },
    { "ODESILATEL", "Odesílatel", 120 },
    { "SPIS", "Spis", 100 },
    { "OBCHODNI", "Obchodní název", 150 },
    { "DATUM", "Datum vytvoření", 125 },
    { "POZNAMKA", "Poznámka", 200 },
    { "ADRESA", "Adresa odes.", 200 },
    { "STAV", "Stav dok.", 70 },
    { "ZPRACOVATEL", "Zpracovatel", 150 },
  };
  for (const auto& [field, title, width] : columns) {
    Rows_.AddField(field, QString(field) == "DATUM" ? DataType::Date : DataType::Text, 4000);
    // Programs that do not work on studies get no grid columns for these two, but the fields exist
    // all the same, because each appended row has a value for them.
    if (students || !QStringList{ "DRUH", "SPIS" }.contains(field)) strngrdPodatelna.AddColumn(field, title, width);
  }
  // Comes last, as the index does in ShowRows, and is how Current gets from a row to its document.
  Rows_.AddField("PORADI", DataType::Number).Visible = false;
  strngrdPodatelna.SetDataSource(&Source);
  strngrdPodatelna.SetText("Podatelna ještě není načtená.");
  strngrdPodatelna.SetRowSelect(true);
  strngrdPodatelna.KeyColumns = { "ID", "JID", "CJ" };  // a refresh gives other places
}

TFormSPSLPodatelna::TFormSPSLPodatelna() : TVanteroForm("FormSPSLPodatelna", "Nezpracovaná podatelna") {
  AddColumns();
  Body({ Row({ Label("&Typ dokumentu"), cbbPisemnost, Label("&Zobrazit"), cbbFiltr, btnObnovit("&Obnovit"), Spring,
               btnPredchozi("&Předchozí"), lblStrana, btnDalsi("&Další"), Gap(12), lblPocet }),
         Fill(strngrdPodatelna),
         Flow({ btnRychlyVyber("&Rychlý výběr"), btnZobrazit("Zobrazit &dokument"), btnZpracovatel("Z&měna zpracovatele"),
                btnZmenaUrceni("Změna &určení Uchazeč/Student"), btnVratit("&Vrátit podatelně"),
                btnVyradit("Vyřadi&t z podatelny") }),
         Buttons({ btnTPodpora("Nápověda") }, { btnPrevzit("&PŘEVZÍT"), btnZmiz("Zm&iz") }) },
       1080, 560);
  AsksAtEscape = false;
  ClosesWithMainWindow = true;
  // The entry for all types takes place 0, which moves each type of the agenda one place down;
  // ShowRows subtracts it again.
  QStringList types{ "Všechny typy" };
  for (const InboxType& type : FilingOfficeAgenda.Types) types << type.Name;
  cbbPisemnost.SetItems(types);
  cbbPisemnost.SetItemIndex(0);
  strngrdPodatelna.SetMultiSelect(Several());
  btnPredchozi.SetHint("Předchozí strana");
  btnDalsi.SetHint("Další strana");
  btnZmenaUrceni.SetEnabled(false);
  btnTPodpora.SetVisible(WorksOnApplications());
  FillProcessors();
  // The handlers are attached last, so filling the boxes above cannot start a Load from the
  // constructor.
  Connect();
}

TFormSPSLPodatelna::~TFormSPSLPodatelna() {
  // The window made for the picture is not the one held here, and its end must not clear the
  // pointer to another.
  if (window == this) window = nullptr;
}

bool TFormSPSLPodatelna::Several() const {
  return FilingOfficeAgenda.SeveralAtOnce && GetFacultyParams().pmSPSLHROMPODAT == "A";
}

void TFormSPSLPodatelna::Connect() {
  // Makes a handler that moves by so many pages and reads; 0 reads the same page again. It checks
  // no bounds itself: UpdateButtons switches the button for the previous page off on page 1.
  const auto turn = [this](int by) {
    return [this, by](TComponent*) {
      page_ += by;
      Load();
    };
  };
  btnPredchozi.OnClick = turn(-1);
  btnDalsi.OnClick = turn(1);
  btnObnovit.OnClick = turn(0);
  cbbFiltr.OnChange = [this](TComponent*) {
    // Pages are counted within a view, so another view starts at its first page.
    page_ = 1;
    if (!views_.value(cbbFiltr.ItemIndex()).isNull()) Load();
  };
  // Filters the page that is already loaded and asks the service nothing; documents of the type on
  // other pages do not appear.
  cbbPisemnost.OnChange = [this](TComponent*) { ShowRows(); };
  Source.OnDataChange = [this](Field*) { UpdateButtons(); };
  btnRychlyVyber.OnClick = [this](TComponent*) { QuickSelection(); };
  btnZobrazit.OnClick = [this](TComponent*) { ShowFiles(); };
  // A double click gets past the button, so it has to ask for the button's conditions, such as
  // that there are files.
  strngrdPodatelna.OnDblClick = [this](TComponent*) {
    if (btnZobrazit.Enabled()) ShowFiles();
  };
  btnZpracovatel.OnClick = [this](TComponent*) { GiveToOther(); };
  btnVratit.OnClick = [this](TComponent*) {
    ForEachChosen("Opravdu vrátit podatelně", [](const InboxDocument& document) {
      // Returning means making the document nobody's: "-1" is the same value that InboxPage uses
      // for such documents.
      return ChangeSpslDocumentProcessor(kOffice, document.Id, { .IdOrg = FacultyIdOrg(), .Processor = "-1" });
    });
  };
  btnVyradit.OnClick = [this](TComponent*) {
    ForEachChosen("Opravdu vyřadit z podatelny",
                  [](const InboxDocument& document) { return UpdateSpslDocumentType(kOffice, document.Id, "NP_OUT"); });
  };
  btnPrevzit.OnClick = [this](TComponent*) {
    const std::vector<InboxDocument> chosen = Chosen();
    // Only a single document of an unknown type is stopped here; among several it goes on to
    // TakeOverDocuments with the others.
    if (chosen.size() == 1 && !InboxTypeOf(chosen[0].Type))
      return void(ShowMsg("Neznámý typ dokumentu, akce bude přerušena."));
    TakeOverDocuments(chosen);
    // True only if all the chosen documents are of known types that need no existing record. Two
    // new applications and one document of a study give false, and the inbox comes to the front.
    const bool application = std::ranges::all_of(chosen, [](const InboxDocument& document) {
      const InboxType* type = InboxTypeOf(document.Type);
      return type && !type->OfRecord;
    });
    if (!application) BringToFront();  // the user goes on here, unless a new application waits in the main window
    Load();
  };
  btnTPodpora.OnClick = [](TComponent*) { OpenOnlineHelp("2231"); };
}

// ---- the rows

void TFormSPSLPodatelna::FillProcessors() {
  // The view is remembered by its value, because the names behind the fixed entries change with
  // each page and so do their places.
  const QString chosen = views_.value(cbbFiltr.ItemIndex(), "0");
  const QString me = GetSpslLoginValue({ .Kind = SpslLogin::ActingUser });
  QStringList names{ "Moje dokumenty", "Nepřiřazené dokumenty", "Cizí dokumenty", "Všechny dokumenty" };
  // With the user's number 4711 these are "4711", "-1", "-4711" and "0", in the order of the names
  // above.
  views_ = { me, "-1", "-" + me, "0" };
  // The map sorts the processors by name; one whose number REFERENT does not know is listed by the
  // number.
  QMap<QString, QString> found;
  for (const InboxDocument& document : documents_) {
    if (!document.Processor.isEmpty())
      found[processors_.value(document.Processor, document.Processor)] = document.Processor;
  }
  if (!found.isEmpty()) {
    names << QString(31, '-');
    views_ << QString();
  }
  for (const auto& [name, number] : found.asKeyValueRange()) {
    names << name;
    views_ << number;
  }
  cbbFiltr.SetItems(names);
  // The first match counts, so a user who picks their own name from the lower part ends up at the
  // first entry, which has the same value.
  cbbFiltr.SetItemIndex(std::max<int>(0, int(views_.indexOf(chosen))));
}

void TFormSPSLPodatelna::Load() {
  strngrdPodatelna.SetText({});
  try {
    ShowWaitAndRun("Načítám nezpracovanou podatelnu", [this] {
      documents_ = ReadInbox({ .Processor = views_.value(cbbFiltr.ItemIndex()), .Size = kPageSize, .Number = page_ });
    });
    // The names must be read before the two calls below, which both look them up.
    processors_.clear();
    for (Dataset& referent :
         Rows("select SPISOIDOS, NAZEV from REFERENT where SPISOIDOS is not null order by KOD desc"))
      processors_[referent["SPISOIDOS"].Text()] = referent["NAZEV"].Text();
    FillProcessors();
    ShowRows();
  } catch (...) {  // the rows of another page or view must not stand under this one
    documents_.clear();
    // With documents_ empty, ShowRows runs no statement, so it can clear the grid even when the
    // database was what failed.
    ShowRows();
    throw;
  }
}

void TFormSPSLPodatelna::ShowRows() {
  // Place 0 gives -1, which means no filter; place 1 gives the first type of the agenda.
  const int type = cbbPisemnost.ItemIndex() - 1;
  const QString wanted = type < 0 ? QString() : FilingOfficeAgenda.Types[size_t(type)].Code;
  QStringList studies;
  for (const InboxDocument& document : documents_) {
    if (document.Study) studies << QString::number(document.Study);
  }
  {
    const Dataset::Hold hold(Rows_);
    Rows_.Clear();  // before any statement: no row may outlive its document
    QHash<QString, QString> files;
    // One statement fetches the files of all studies on the page. Without any study the list in
    // brackets would be empty, which is not valid SQL.
    if (!studies.isEmpty()) {
      for (Dataset& study : Rows("select SIDENT, SSPIS from STUDIUM where SIDENT in (" + studies.join(", ") + ")"))
        files[study["SIDENT"].Text()] = study["SSPIS"].Text();
    }
    for (size_t i = 0; i < documents_.size(); ++i) {
      const InboxDocument& d = documents_[i];
      // Skipped documents still count in i: if only documents 0, 2 and 5 match, the three rows
      // carry 0, 2 and 5 in PORADI, not 0, 1 and 2.
      if (!wanted.isEmpty() && d.Type != wanted) continue;
      const InboxType* known = InboxTypeOf(d.Type);
      // The values follow the order of AddColumns. A type the program does not know shows its
      // code, and the sender's name stays empty for a business, which has its own column.
      Rows_.Append({ d.Id.Value, d.Barcode, d.ReferenceNumber, d.Name, known ? known->Name : d.Type,
                     d.Business.isEmpty() ? d.SenderName() : QString(), files.value(QString::number(d.Study)),
                     d.Business, d.Created, d.Note, d.SenderAddress(), d.State,
                     processors_.value(d.Processor, d.Processor), int(i) });
    }
    if (Rows_.Active()) Rows_.First();
  }
  if (const std::vector<InboxDocument> chosen = Chosen(); !chosen.empty())
    Rows_.Locate({ "ID" }, { chosen.front().Id.Value });  // what is still selected and the current row are one
  lblStrana.SetText("strana " + QString::number(page_));
  // Counts the rows that are shown, after the filter by type, not all that wait in the office.
  lblPocet.SetText("Počet: " + QString::number(Rows_.Active() ? Rows_.Count() : 0));
  UpdateButtons();
}

const InboxDocument* TFormSPSLPodatelna::Current() {
  return Rows_.Active() && !Rows_.Empty() ? &documents_[size_t(Rows_["PORADI"].AsInt())] : nullptr;
}

std::vector<InboxDocument> TFormSPSLPodatelna::Chosen() {
  std::vector<InboxDocument> chosen;
  for (const int row : strngrdPodatelna.SelectedRows()) {
    // Current reads the row the table stands on, so the table is put on each selected row in turn.
    const Dataset::RowScope at(Rows_, row);
    chosen.push_back(*Current());
  }
  // With nothing selected the current row counts as chosen; the result is empty only when there
  // are no rows.
  if (chosen.empty() && Current()) chosen.push_back(*Current());
  return chosen;
}

void TFormSPSLPodatelna::UpdateButtons() {
  const bool editing = HostMainWindow && HostMainWindow->Editing();
  const InboxDocument* row = Current();
  const bool active = row && !editing && (!row->Id.Value.isEmpty() || !row->ReferenceNumber.isEmpty());
  strngrdPodatelna.SetEnabled(!editing);
  btnRychlyVyber.SetEnabled(active && row->Business.isEmpty() && !row->Sender.Surname.isEmpty());
  btnZobrazit.SetEnabled(active && !row->Files.empty());
  // A take-over needs both parts of the identifier, while the buttons that hang on active alone
  // accept a reference number instead.
  btnPrevzit.SetEnabled(active && !row->Id.Value.isEmpty() && !row->Id.Source.isEmpty());
  SetEnabled({ btnVratit, btnVyradit }, active);
  btnZpracovatel.SetEnabled(row && !row->Id.Value.isEmpty());
  btnPredchozi.SetEnabled(page_ > 1);
  // A full page is the only sign of a next one. With exactly 50 documents the button is on, and
  // page 2 comes up empty.
  btnDalsi.SetEnabled(documents_.size() == size_t(kPageSize));
}

// ---- the commands

void TFormSPSLPodatelna::ForEachChosen(const QString& question,
                                       const std::function<SpslAnswer(const InboxDocument&)>& work) {
  // Copies, taken before the question, so the work does not depend on what the grid shows
  // meanwhile.
  const std::vector<InboxDocument> chosen = Chosen();
  const QString what = chosen.size() == 1 ? " dokument " + chosen[0].ReferenceNumber + " " + chosen[0].Name
                                          : QString(" vybrané dokumenty (%1)").arg(chosen.size());
  if (chosen.empty() || !AskYesNo(question + what, true)) return;
  QStringList failures;
  for (const InboxDocument& document : chosen) {
    // A failure does not stop the rest; the messages are collected and shown together at the end.
    if (const SpslAnswer answer = work(document); !answer) failures << document.Id.Value + " - " + answer.ErrorText;
  }
  if (!failures.isEmpty()) ShowMsg(failures.join("\r\n"));
  // Read again even after failures, as other documents of the choice may have been changed.
  Load();
}

void TFormSPSLPodatelna::QuickSelection() {
  // There is no check for null: the button is on only for a row whose sender has a surname and no
  // business name.
  const InboxPerson sender = Current()->Sender;
  HostMainWindow->ShowListTab();
  PersonHost.QuickSelection();
  TFiltryNoveRVyber& selection = *FiltryNoveRVyber;
  selection.ChooseItem(AgendaLetter() + QString("PRIJMENI"));
  selection.rbObsahuje.SetChecked(true);
  for (TCheckBox* box : { &selection.chbDiakritika, &selection.chbPismena, &selection.chbStudujici })
    box->SetChecked(false);
  selection.edPolozkaShoda.SetText(sender.Surname);
  selection.edJmeno.SetText(sender.FirstName);
  selection.BringToFront();
}

void TFormSPSLPodatelna::ShowFiles() {
  const std::vector<FilingOfficeFile> files = Current()->Files;
  // A single file is opened without a question. At least one must exist, which the button's
  // condition ensures.
  int shown = 0;
  if (files.size() > 1) {
    QStringList names;
    for (const FilingOfficeFile& file : files) names << file.Name;
    shown = ChooseFromList({ .Items = names, .Title = "Zobrazit dokument" }).Index;
  }
  if (shown < 0) return;
  const FetchedFile fetched = ExtractFilingOfficeFile(files[size_t(shown)].Id, true);
  if (fetched.Path.isEmpty()) return;
  // Judged by the path of the fetched file, and before it is handed to the desktop to open.
  if (!IsHarmlessKind(fetched.Path))
    return void(ShowMsg("Soubor tohoto typu nelze zobrazit: " + files[size_t(shown)].Name));
  OpenDocument(fetched.Path);
}

void TFormSPSLPodatelna::GiveToOther() {
  // Only clerks with a SPISOIDOS are offered, since that number, not the code, is what the service
  // is given as the processor.
  CodeChoice referent{ .Table = "REFERENT", .Condition = "SPISOIDOS is not null", .Required = true };
  if (!PickCode(referent) || referent.Code.isEmpty()) return;
  const QString processor = GetCodeListColumn("REFERENT", referent.Code, "SPISOIDOS");
  // The lambda may refer to the local processor, because ForEachChosen has finished all the work
  // when it returns.
  ForEachChosen("Nastavit zpracovatele " + referent.Name + " pro", [&](const InboxDocument& document) {
    return ChangeSpslDocumentProcessor(kOffice, document.Id, { .IdOrg = FacultyIdOrg(), .Processor = processor });
  });
}

void OpenFilingInbox() {
  // A second call brings back the window that is open and reads it again, with its page and view
  // kept.
  if (!window) window = new TFormSPSLPodatelna;
  window->Show();
  window->Load();
}

// Makes a window of its own, which OpenFilingInbox does not know. Unless the condition holds it is
// not loaded, and the grid keeps the text that says so.
static const PictureIn picture('U', "FormSPSLPodatelna", [](const QString&) {
  auto* inbox = new TFormSPSLPodatelna;
  if (IsSpslActiveApplicant()) inbox->Load();
  return inbox;
});
