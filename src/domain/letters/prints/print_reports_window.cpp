/*
 * Stands between a prepared query and RunReportPrint. PrepareLabelPrint checks the rows and the
 * type of report, then opens the window or prints at once with the remembered choices. In the
 * window Print gathers the choices and runs the report, whose progress callback keeps the window
 * alive and carries the request to stop. lastChoices passes the choices from one window to the
 * next and to prints without a window. The samples at the end send a few studies of the current
 * faculty through the same run.
 */
#include "domain/letters/prints/print_reports_window.h"

#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/letters/engine/letter_sample.h"
#include "domain/letters/print_page_state.h"
#include "domain/letters/prints/label_formats.h"
#include "domain/letters/prints/print_run.h"
#include "platform/printing/printer.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/rights.h"
#include "shell/session_state.h"

static PrintChoices lastChoices;  // the next opening begins with them

static bool IsLabels(ReportType type) { return type == ReportType::AddressLabels || type == ReportType::IdentLabels; }
static bool IsDecision(ReportType type) { return type == ReportType::Appeal || type == ReportType::InadmissibleAppeal; }

// Opens the window of formats only when the current one cannot be used. The message is for a
// chosen format with missing numbers; a user who left without choosing has an empty description
// and gets none.
static bool HasLabelFormat() {
  if (!CurrentLabelFormat.IsUsable()) ShowLabelFormats(CurrentRights.akNum, true);
  if (!CurrentLabelFormat.IsUsable() && !CurrentLabelFormat.Description.isEmpty())
    ShowMsg("Formát štítků nemá vyplněn počet řádků a sloupců nebo rozměry štítku.");
  return CurrentLabelFormat.IsUsable();
}

namespace {
struct TFTiskZvl : TVanteroForm {
  UI(DataGrid, GUcha)
  UI(TEdit, ESkok, ERadek, ESloupec)
  UI(TRadioGroup, RGCoTisknout, RGPocet)
  UI(TPanel, pStitky)
  UI(TLabel, LDatum, LPom, LLabNaz, LPocet, LTiskarna)
  UI(TCheckBox, chbRokNar, chbCJ, chbIdent, chbSudyPocet, chbOchrana)
  UI(TButton, BSkok, bbVyberLabel, BTiskarna, BTisk, BStop, BZmiz)
  DataSource DSCo;
  // Stays true once a run has printed a record, even if a later one prints nothing. It is the
  // answer of PrepareLabelPrint.
  bool PrintDone = false;

  explicit TFTiskZvl(const ReportPrint& print);
  // The choices are kept also when the window is closed without printing. The controls are
  // members, so they still exist here.
  ~TFTiskZvl() override { Remember(); }

 private:
  void LayOut();
  void ShowColumns();
  void ShowPrinterAndFormat();
  void Remember() const;
  PrintChoices Choices();
  void SetRunning(bool running);
  void Print();
  void JumpToName();

  // A copy, but its Rows still refers to the caller's dataset, which must outlive the window.
  const ReportPrint print_;
  bool running_ = false;
};

void TFTiskZvl::LayOut() {
  Body({ Row({ Label("Jméno"), ESkok, BSkok("&Skok"), Spring }), Fill(GUcha),
         Row({ RGCoTisknout("&Co se má tisknout   . . .  "), RGPocet("&Exempláře"),
               Fill(Col({ In(pStitky, { Row({ bbVyberLabel("&Formát…"), Fill(LLabNaz) }),
                                        Row({ LDatum("Řádek"), ERadek, LPom("Sloupec"), ESloupec, Spring }) }),
                          chbRokNar("za příjmení tisknout rok narození"), Row({ chbCJ("ČJ"), chbIdent("čárový kód (IDENT)"), Spring }),
                          chbSudyPocet("vytisknout vždy sudý počet stránek (přidá prázdnou stránku)"),
                          chbOchrana("ochrana proti zahlcení tiskárny"), Spring })) }),
         Row({ BTiskarna("Tiskár&na"), Fill(LTiskarna), LPocet }),
         Buttons({}, { BTisk("&Tisknout"), BStop("Přeruši&t"), BZmiz("&Zmiz") }) },
       860, 520);
  AsksAtEscape = false;
  RGCoTisknout.SetItems({ "&Aktuální záznam", "&Od aktuálního záznamu", "&Všechny záznamy" });
  RGPocet.SetItems({ "&1 (originál)", "&2 (stejnopis)", "&3 (orig+stejn.)" });
  ESkok.SetWidth(220);
  for (TEdit* number : { &ERadek, &ESloupec }) {
    number->SetWidth(44);
    number->SetText("1");
  }
  bbVyberLabel.SetHint("Výběr formátu adresního štítku");
  chbCJ.SetHint("Na poslední řádku se vytiskne číslo jednací.\nPři tisku i čárového kódu se první tiskne čárový kód.");
  chbIdent.SetHint(
      "Na poslední řádku se vytiskne čárový kód s identifikačním\nčíslem přihlášky (UIDENT) nebo studia (SIDENT).\nPři tisku i ČJ se první tiskne čárový kód.");
}

TFTiskZvl::TFTiskZvl(const ReportPrint& print)
    : TVanteroForm("FTiskZvl", "Tiskové sestavy"), DSCo(&print.Rows), print_(print) {
  // Comes first because the radio groups need their items before an index is set below.
  LayOut();
  const bool table = print.Type == ReportType::Table;
  const bool addresses = print.Type == ReportType::AddressLabels;
  pStitky.SetVisible(IsLabels(print.Type));
  chbRokNar.SetVisible(addresses);
  // The university's own labels carry the number and the bar code whatever is ticked, so the
  // choice is not offered.
  SetVisible({ chbCJ, chbIdent }, addresses && print.Faculty != InstallationCode);
  chbSudyPocet.SetVisible(IsDecision(print.Type));
  chbSudyPocet.SetChecked(print.EvenPages);
  chbOchrana.SetChecked(!AtUniversity());
  chbRokNar.SetChecked(lastChoices.Label.YearOfBirth);
  chbCJ.SetChecked(lastChoices.Label.ReferenceNumber);
  chbIdent.SetChecked(lastChoices.Label.Barcode);
  RGCoTisknout.SetItemIndex(table ? PrintChoices::All : lastChoices.Records);
  RGPocet.SetItemIndex(table ? PrintChoices::Original : lastChoices.Exemplars);
  ShowColumns();
  ShowPrinterAndFormat();
  // Nothing runs yet; the call sets which controls are enabled at the start.
  SetRunning(false);

  BTisk.OnClick = [this](TComponent*) { Print(); };
  // The disabled button is itself the signal to stop: the callback in Print returns whether it is
  // still enabled.
  BStop.OnClick = [this](TComponent*) { BStop.SetEnabled(false); };
  BSkok.OnClick = [this](TComponent*) { JumpToName(); };
  ESkok.OnKeyDown = [this](TComponent*, KeyStroke& key) {  // Enter searches here; it must not print
    if (key.Code != keyEnter) return;
    key = {};
    JumpToName();
  };
  BTiskarna.OnClick = [this](TComponent*) {
    if (AskForPrinter(LetterPrinter())) ShowPrinterAndFormat();
  };
  bbVyberLabel.OnClick = [this](TComponent*) {
    ShowLabelFormats(CurrentRights.akNum, true);
    ShowPrinterAndFormat();
  };
  // During a run messages are processed from inside Print, so closing then would take the window
  // away under it.
  OnCloseQuery = [this] { return !running_; };
}

void TFTiskZvl::ShowColumns() {
  static const QMap<QString, QString> titles = {
    { "SID", "Ident." },         { "PRI", "Příjmení" }, { "JM", "Jméno" },          { "CJ", "Č. jednací" },
    { "RODC", "Rodné č." },      { "TIT", "Titul" },    { "UTITULZA", "Titul za" }, { "ADR", "Ulice" },
    { "BYT", "Upřesnění bytu" }, { "PSC", "PSČ" },      { "MES", "Obec" },          { "ZEM", "Stát" },
    { "FAK", "Fakulta" },        { "DRU", "Druh st." }, { "FST", "Forma st." },     { "OBN", "Obor" },
    { "SPR", "St. prg." },       { "BODY", "Kredity" },
  };
  for (const Field* field : print_.Rows.Fields()) {
    // The first title of a table is the report's own, so a column's title stands one further.
    const QString ofTable = field->Index() == 0 ? QString() : print_.TableTitles.value(field->Index() + 1);
    // Other reports show only the columns known here, a table shows them all. In the TABULKA
    // sample SROC has index 2 and takes title 3, "Ročník"; JM keeps the title from the map.
    if (titles.contains(field->Name) || print_.Type == ReportType::Table)
      GUcha.AddColumn(field->Name, titles.value(field->Name, ofTable));
  }
  DSCo.AutoEdit = false;
  GUcha.SetDataSource(&DSCo);
  GUcha.SetRowSelect(true);
}

void TFTiskZvl::ShowPrinterAndFormat() {
  LTiskarna.SetText(Printer::Names().value(LetterPrinter().Index()));
  LLabNaz.SetText(CurrentLabelFormat.Description);
}

// The fixed choices of a table are not the user's.
void TFTiskZvl::Remember() const {
  if (print_.Type == ReportType::Table) return;
  // The index is cast straight to the enumeration, so the order of the items in LayOut must match
  // its values.
  lastChoices.Records = PrintChoices::Which(RGCoTisknout.ItemIndex());
  lastChoices.Exemplars = decltype(lastChoices.Exemplars)(RGPocet.ItemIndex());
  lastChoices.Label = { .YearOfBirth = chbRokNar.Checked(),
                        .ReferenceNumber = chbCJ.Checked(),
                        .Barcode = chbIdent.Checked() };
}

PrintChoices TFTiskZvl::Choices() {
  // Anything but a number from 1 to count becomes 1, and the field is rewritten to show what will
  // be used. With 3 columns a typed 4 gives 1; a count of 0, when no format is chosen, also gives
  // 1.
  const auto onSheet = [](TEdit& edit, int count) {
    const int typed = edit.Text().trimmed().toInt();
    const int number = typed >= 1 && typed <= count ? typed : 1;
    edit.SetText(QString::number(number));
    return number;
  };
  // Must come first, since lastChoices is read on the next line.
  Remember();
  // A table starts from fresh defaults, so exemplars remembered from another report do not get
  // into it.
  PrintChoices choices = print_.Type == ReportType::Table ? PrintChoices{ .Records = PrintChoices::All } : lastChoices;
  choices.ProtectPrinter = chbOchrana.Checked();
  choices.EvenPages = chbSudyPocet.Checked();
  choices.FirstLabel = { onSheet(ERadek, CurrentLabelFormat.Rows), onSheet(ESloupec, CurrentLabelFormat.Columns) };
  choices.Label.Faculty = print_.Faculty;
  return choices;
}

// The grid is off during a run, too: a click into it would move the row that is printed next.
void TFTiskZvl::SetRunning(bool running) {
  running_ = running;
  SetEnabled({ BZmiz, BTisk, BTiskarna, bbVyberLabel, GUcha }, !running);
  // The search reads JM, so it is offered only when the query has that column.
  SetEnabled({ BSkok, ESkok }, !running && print_.Rows.FindField("JM"));
  SetEnabled({ RGCoTisknout, RGPocet }, !running && print_.Type != ReportType::Table);
  BStop.SetEnabled(running);
}

void TFTiskZvl::Print() {
  // The format must be settled before Choices, which checks the first label's row and column
  // against it.
  if (IsLabels(print_.Type) && !HasLabelFormat()) return;
  // The check above may have changed the format, so its description is shown anew.
  ShowPrinterAndFormat();
  const PrintChoices choices = Choices();
  SetRunning(true);
  // Enables the controls again even when the run ends with an exception; otherwise the window
  // could not be closed.
  const auto end = qScopeGuard([this] { SetRunning(false); });
  LPocet.SetText("0");
  // Called with the number of records so far. ProcessMessages lets a click on BStop be handled
  // before its state is returned.
  const PrintOutcome outcome = RunReportPrint(print_, choices, [this](int records) {
    LPocet.SetText(QString::number(records));
    ProcessMessages();
    return BStop.Enabled();
  });
  PrintDone = PrintDone || outcome.Records > 0;
  // After an interruption the next press goes on from the row where the grid stands, not from the
  // beginning.
  if (outcome.Interrupted && print_.Type != ReportType::Table) RGCoTisknout.SetItemIndex(PrintChoices::FromCurrent);
}

// Searches from the current row on, that row included, so a second press on a match stays there.
// Case and diacritics are ignored: "novak" finds "Nováková". Without a match it ends on the last
// row.
void TFTiskZvl::JumpToName() {
  ESkok.SetText(ESkok.Text().trimmed());
  const QString wanted = RemoveDiacritics(ESkok.Text());
  Dataset& rows = print_.Rows;
  if (wanted.isEmpty()) return;
  const Dataset::Hold hold(rows);
  while (!RemoveDiacritics(rows["JM"].Text()).contains(wanted, Qt::CaseInsensitive) && rows.Row() < rows.Count() - 1)
    rows.Next();
}
}  // namespace

bool PrepareLabelPrint(const ReportPrint& print) {
  // Cleared before the checks, so the bulk run finds only the messages of this print.
  if (print.Bulk) print.Bulk->Messages.clear();
  if (!print.Rows.Active() || print.Rows.Empty()) {
    TellOfPrint(print, "Není co tisknout");
    return false;
  }
  if (!IsLabels(print.Type) && !IsDecision(print.Type) && print.Type != ReportType::Table) {
    TellOfPrint(print, "Neznámý typ sestavy");
    return false;
  }
  if (print.Output == ReportOutput::Window) {
    TFTiskZvl window(print);
    window.ShowModal();
    return window.PrintDone;
  }
  // Even without the print window, the window of formats opens here if no usable format is chosen.
  if (IsLabels(print.Type) && !HasLabelFormat()) return false;
  // Remember saves neither the place of the first label nor the protection of the printer, so both
  // keep their defaults here.
  PrintChoices choices = lastChoices;
  if (print.Type == ReportType::Table) choices.Records = PrintChoices::All;
  choices.EvenPages = print.EvenPages;
  choices.Label.Faculty = print.Faculty;
  return RunReportPrint(print, choices, [](int) { return true; }).Records > 0;
}

static QueryRows SampleRows(const QString& columns) {
  // Oracle applies rownum before the sort, so these are some 40 studies put in order, not the 40
  // lowest idents.
  return Rows("select " + columns + " from STUD where SFAK = :FACULTY and rownum <= 40 order by SIDENT",
              { { "FACULTY", CurrentFaculty } });
}

// The aliases are the ones that PrintAddressLabel reads.
static const QString kSampleLabels = R"(
    SJMENO || ' ' || SPRIJMENI JM, SCJ CJ, SRODC RODC, SIDENT IDENT, SULICE ADR, SBYT BYT, SPSC PSC, SMESTO MES, SSTAT KOD,
    (select ANAZEV from ZEM where KOD = SSTAT) ZEM)";

static void PrintSample(const QString& columns, ReportType type, const QStringList& titles = {}) {
  // Three labels of 70 mm make 210 across and eight of 37 mm make 296 down, with no gaps or
  // margins. This replaces the format chosen for the program's run.
  CurrentLabelFormat = { .Columns = 3, .Rows = 8, .Width = 70, .Height = 37 };
  QueryRows rows = SampleRows(columns);
  // Takes the messages that would otherwise be shown to the user.
  BulkPrint quiet;
  RunReportPrint({ .Rows = rows, .Type = type, .TableTitles = titles, .Bulk = &quiet },
                 { .Records = PrintChoices::All, .Label = { .ReferenceNumber = true, .Barcode = true } },
                 [](int) { return true; });
}

static const LetterSample::Setup printed = { .On = LetterSample::Surface::Printer };
static const LetterSample addresses("ADRESY", printed,
                                    [](const LetterInputs&) { PrintSample(kSampleLabels, ReportType::AddressLabels); });
static const LetterSample covers("KOSILKY", printed, [](const LetterInputs&) {
  PrintSample(
      "SPRIJMENI PRI, SJMENO JM, STITUL TIT, SRODC RODC, SDATNAR NAR, 'bakalářské' DRU, 'prezenční' FST, SOBOR OBO, SSTUPR SPR",
      ReportType::IdentLabels);
});
// Nine columns and ten titles: the first title is the report's, and the second stands at SIDENT's
// place.
static const LetterSample table("TABULKA", printed, [](const LetterInputs&) {
  PrintSample("SIDENT, SPRIJMENI || ' ' || SJMENO JM, SROC, SOBOR, SFST, SSTAV, SROKP, SDSTUPR, SMESTO",
              ReportType::Table,
              { "Přehled studií", "Poř.číslo", "Jméno", "Ročník", "Obor", "Forma", "Stav", "Rok přijetí",
                "Datum zápisu do studijního programu", "Obec" });
});

static const Picture picture("FTiskZvl", [](const QString&) {
  auto* rows = new QueryRows(SampleRows(kSampleLabels));  // lives as long as the tool
  return new TFTiskZvl({ .Rows = *rows, .Faculty = CurrentFaculty });
});
