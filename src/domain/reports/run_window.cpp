/*
 * Shows the print window for a report or a statistic, collects the user's choices in a
 * ReportRunState and an OutputChoice, and hands both to RunReportOutput. The run happens inside
 * the click on BTisk: the callbacks Progress and ShowPage let window messages through, so that
 * buttons, keys and closing can act meanwhile. Those handlers merely set flags, interrupted_ and
 * waitingForPage_, and the callbacks turn them into the answer whether to go on. ShowRunning
 * switches the window between preparing and running and has to be called at both ends of a run.
 */
#include "domain/reports/run_window.h"

#include <QElapsedTimer>
#include <QImage>

#include "common/sql/statements.h"
#include "domain/filters/filter_slots.h"
#include "domain/filters/filters_in_force_window.h"
#include "domain/letters/print_page_state.h"
#include "domain/reports/output_targets.h"
#include "domain/reports/report_agendas.h"
#include "domain/reports/statistics_list.h"
#include "platform/printing/printer.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/rights.h"

namespace {
// kLastPage is the greatest number that fits the five characters of the page fields, and the value
// EStrDo falls back to. A year below kFirstYear counts as not given.
constexpr int kLastPage = 99999, kFirstYear = 1348;

struct GroupBoxes {  // of one level
  TCheckBox Header, Footer, PageBreak;
  // The names count from 1, while the levels of the bands count from 0: Levels[0] holds ChBH1U.
  explicit GroupBoxes(int number)
      : Header(QString("ChBH%1U").arg(number)),
        Footer(QString("ChBP%1U").arg(number)),
        PageBreak(QString("ChBPg%1U").arg(number)) {}
};

// The two public constructors build on the private one, which lays out what both uses share. The
// window keeps references to the report or the dataset, so these must outlive it.
struct TFTiskTed : TVanteroForm {
  UI(TPanel, PPriprTisk, PRokVar, PZaznam)
  UI(TRadioGroup, RGForma, RGCZ)
  UI(TCheckBox, chkApostrof, chkOtevrit, ChBJenPodDet, ChBBezDuplicit)
  UI(TEdit, ERokVar, ETitulek, EStrOd, EStrDo)
  UI(TGroupBox, GBCoTisknout)
  UI(TCheckBox, ChBHSestava, ChBPSestava, ChBHStranka, ChBPStranka)
  std::array<GroupBoxes, kGroupLevels> Levels{ GroupBoxes(1), GroupBoxes(2), GroupBoxes(3), GroupBoxes(4) };
  UI(TCheckBox, ChBDetail, ChBPgDetail, ChBNadpisy, ChBNadpisyPodtrh)
  UI(TScrollBox, SBUkazka)
  UI(TImage, Im)
  UI(TLabel, LZaznamText, LZaznamCislo)
  UI(TButton, TFil3, BZobrazFT, BPSD, BTisk, BZrusitTisk, BZmiz)

  TFTiskTed(InformaceOSestavach& report, const ReportDefinition& definition);
  TFTiskTed(Dataset& statistic, const QString& title);
  bool ShowPage(const QImage& page);
  void ShowRunning(bool running);

 private:
  TFTiskTed();
  Item WhatToPrint();
  void OfferBands();
  void Connect();
  void RGFormaClick(TComponent*);
  void ChBDetailClick(TComponent*);
  void ChBNadpisyClick(TComponent*);
  void BTiskClick(TComponent*);
  void KeyDown(KeyStroke& key);
  void Run();
  bool Progress(int records);
  ReportRunState ChosenRun();
  // The order of the items in RGForma must be that of OutputForm, as the index is cast; no choice
  // counts as the first form.
  OutputForm Form() const { return OutputForm(std::max(0, RGForma.ItemIndex())); }

  InformaceOSestavach* report_ = nullptr;  // null for a statistic
  // Called anew at the start of each run, so it works on the report as the filter button has left
  // it.
  std::function<std::unique_ptr<Printable>()> printable_;
  // Stays 0 for a statistic, and then no date of printing is stored.
  int rid_ = 0;
  // running_ is set by ShowRunning alone. interrupted_ is a request that the callbacks answer at
  // their next look; waitingForPage_ holds ShowPage in its loop until BTisk is clicked.
  bool running_ = false, interrupted_ = false, waitingForPage_ = false;
  QElapsedTimer lastLook_;
};
}  // namespace

// ---- the window

Item TFTiskTed::WhatToPrint() {
  // The boxes come in threes for the grid: header, footer, page break. Gap(0) fills a place that
  // has no box, and a missing one would shift the boxes behind it.
  Items boxes{ ChBHSestava("Hlavička sestavy"), ChBPSestava("Patička sestavy"), Gap(0),
               ChBHStranka("Hlavička stránky"), ChBPStranka("Patička stránky"), Gap(0) };
  for (GroupBoxes& level : Levels)
    boxes.insert(boxes.end(), { level.Header, level.Footer, level.PageBreak("Stránkovat?") });
  boxes.insert(boxes.end(), { ChBDetail("&Detailní řádky"), Gap(0), ChBPgDetail("Stránkovat?"),
                              ChBNadpisy("&Nadpisy sloupců"), ChBNadpisyPodtrh("Podtr&hnout"), Gap(0) });
  const Item range = Row({ EStrOd, Label("až"), EStrDo, Spring });
  return In(GBCoTisknout(" Co tisknout? "),
            { Lines({ { Label("Titu&lek"), ETitulek }, { Label("Stránk&y"), range } }), Grid(3, boxes), Spring });
}

TFTiskTed::TFTiskTed() : TVanteroForm("FTiskTed", "Příprava tisku") {
  const Item form = Col({ RGForma(" Forma výstupu "), RGCZ("Znaková sada"), chkApostrof("o&apostrofovat"),
                          chkOtevrit("Po vytvoření &otevřít"), Spring });
  const Item rows =
      Col({ ChBJenPodDet("&Jen existují-li podřízené záznamy"), ChBBezDuplicit("Netisknout duplicitní záznamy"),
            In(PRokVar, { Row({ Label("Tisk omezit jen na varianty platné v &roce"), ERokVar, Spring }) }) });
  Body({ Fill(In(PPriprTisk, { Fill(Row({ form, Fill(Col({ WhatToPrint(), rows, Spring })) })) })),
         Fill(In(SBUkazka, { Row({ Spring, Im, Spring }), Spring })),
         In(PZaznam, { Row({ LZaznamText("Zpracován záznam číslo"), Fill(LZaznamCislo("0")) }) }),
         Buttons({ TFil3("&Filtr..."), BZobrazFT("Filtry a tříděn&í"), BPSD("&Tiskárna") },
                 { BTisk("První &stránka"), BZrusitTisk("Přer&ušit"), BZmiz("&Zmiz") }) },
       880);
  RGForma.SetItems({ "Grafická ukázka", "Grafický tisk", "PDF soubor", "ASCII soubor (bez dlouhých textů)", "CSV",
                     "DBF soubor", "XLS soubor" });
  // The index is cast to CharacterSet, so the order of these items matters too.
  RGCZ.SetItems({ "Default", "Windows 1250", "UTF-8" });
  RGCZ.SetItemIndex(0);
  for (TEdit* page : { &EStrOd, &EStrDo }) page->SetMaxLength(5);
  EStrOd.SetText("1");
  EStrOd.SetFieldLabel("První stránka");
  EStrDo.SetText(QString::number(kLastPage));
  ERokVar.SetMaxLength(4);
  TFil3.SetHint("Dočasné nastavení filtru pro tisk");
  BZobrazFT.SetHint("Zobrazení filtrů a třídění");
  SBUkazka.SetGround(clMedGray);
  Im.SetStretch(true);
  AsksAtEscape = false;
  Connect();
}

TFTiskTed::TFTiskTed(Dataset& statistic, const QString& title) : TFTiskTed() {
  printable_ = [&statistic] { return PrintableStatistic(statistic); };
  ETitulek.SetText(title);
  SetVisible({ TFil3, BZobrazFT, PRokVar, ChBJenPodDet, ChBBezDuplicit }, false);
  RGForma.SetItemIndex(0);
  // Comes last, because it sets the visibility and captions from the chosen form and from report_.
  ShowRunning(false);
}

TFTiskTed::TFTiskTed(InformaceOSestavach& report, const ReportDefinition& definition) : TFTiskTed() {
  // Must be set before OfferBands and ShowRunning, which read it.
  report_ = &report;
  rid_ = definition.Rid;
  printable_ = [&report] { return PrintableReport(report); };
  SetCaption("Příprava tisku sestavy \"" + definition.Name + '"');
  // With a single record to print there is nothing to filter.
  SetVisible({ TFil3, BZobrazFT }, report.ReportKey.isEmpty());
  PRokVar.SetVisible(HasYearVariants(report.Agenda.Master));
  ERokVar.SetText(QString::number(GetFacultyParams().pmNoveZkSkr));
  ChBJenPodDet.SetVisible(report.Agenda.Paired());
  ChBJenPodDet.SetChecked(true);
  ChBDetail.SetChecked(true);
  OfferBands();
  RGForma.SetItemIndex(0);
  ShowRunning(false);
}

// A box can be ticked if its section has lines. Sections of the report and the page start ticked,
// those of groups unticked, and a level without a band is hidden altogether.
void TFTiskTed::OfferBands() {
  const auto offer = [](const TReportBand* band, TCheckBox& header, TCheckBox& footer, bool ticked) {
    header.SetEnabled(band && !band->HeaderLines.isEmpty());
    footer.SetEnabled(band && !band->FooterLines.isEmpty());
    // Reads the state that the two lines above have just set, so it has to follow them.
    for (TCheckBox* box : { &header, &footer }) box->SetChecked(ticked && box->Enabled());
  };
  offer(report_->Band(BandKind::Report), ChBHSestava, ChBPSestava, true);
  offer(report_->Band(BandKind::Page), ChBHStranka, ChBPStranka, true);
  for (int level = 0; level < kGroupLevels; ++level) {
    GroupBoxes& boxes = Levels[level];
    const TReportBand* band = report_->Band(BandKind::Group, level);
    // A level of the sort is named after its field, with & doubled so that it does not mark an
    // access key. A band whose level the sort lacks gets its number, as in " - 2. úroveň" for
    // level 1.
    const auto group = std::ranges::find(report_->Groups, level, &GroupLevel::Level);
    const QString name = group == report_->Groups.end() ? QString(" - %1. úroveň").arg(level + 1)
                                                        : ": " + QString(group->Field.Name).replace('&', "&&");
    boxes.Header.SetCaption("Hlavička" + name);
    boxes.Footer.SetCaption("Patička" + name);
    offer(band, boxes.Header, boxes.Footer, false);
    SetVisible({ boxes.Header, boxes.Footer, boxes.PageBreak }, band);
  }
}

// Text that is no number, or too large for an int, reads as 0 and so gives the fallback wherever
// least is above 0. There is no upper limit.
static int NumberIn(const TEdit& edit, int least, int otherwise) {
  const int number = edit.Text().trimmed().toInt();
  return number >= least ? number : otherwise;
}

bool OpenReportFilterDialog(tCo agenda) {
  if (agenda >= FilterableTables) return false;
  // The dialog works on the global FilterTable, which is lent to this agenda and given back even
  // if the dialog throws.
  const tCo before = std::exchange(FilterTable, agenda);
  const auto restore = qScopeGuard([before] { FilterTable = before; });
  const QString selection = QuickSelectionWhere;
  const QStringList filter = CurrentFilters[agenda].AktualniSQLFiltr;
  OpenFilterDialog();
  // Whoever has only chosen a sort means those whom the list shows.
  if (CurrentFilters[agenda].AktualniSQLFiltr == filter) QuickSelectionWhere = selection;
  return true;
}

void ShowWithOwnFilters(const std::function<void()>& show) {
  BackupFiltersAndSorts();
  // Made after the backup, so that nothing is restored if the backup itself has thrown.
  const auto restore = qScopeGuard(RestoreFiltersAndSorts);
  show();
}

void TFTiskTed::Connect() {
  ON(RGForma, Click);
  ON(ChBDetail, Click);
  ON(ChBNadpisy, Click);
  ON(BTisk, Click);
  // Sets the flag and returns; the run ends when Progress or ShowPage next looks at it.
  BZrusitTisk.OnClick = [this](TComponent*) { interrupted_ = true; };
  BPSD.OnClick = [](TComponent*) { AskForPrinter(LetterPrinter()); };
  BZobrazFT.OnClick = [](TComponent*) { ShowFiltersInForce(); };
  // May use report_ unchecked, since the button is hidden and disabled for a statistic.
  TFil3.OnClick = [this](TComponent*) {
    if (OpenReportFilterDialog(report_->Agenda.Master)) BuildAgendaConditions(*report_, false);
  };
  EStrOd.OnExit = [this](TComponent*) { EStrOd.SetText(QString::number(NumberIn(EStrOd, 1, 1))); };
  EStrDo.OnExit = [this](TComponent*) { EStrDo.SetText(QString::number(NumberIn(EStrDo, 1, kLastPage))); };
  ERokVar.OnExit = [this](TComponent*) { ERokVar.SetText(NumberIn(ERokVar, kFirstYear, 0) ? ERokVar.Text() : ""); };
  OnKeyDown = [this](TComponent*, KeyStroke& key) { KeyDown(key); };
  // The single = assigns: an idle window gets false and may close, a running one gets true and
  // stays open until the run has wound up.
  OnCloseQuery = [this] { return !(interrupted_ = running_); };  // the first closing only ends the run
}

// Relies on the order of OutputForm: up to Pdf the forms have pages, from Pdf on they make a file,
// and Pdf is both. ShowRunning calls it as well, since several controls also depend on running_.
void TFTiskTed::RGFormaClick(TComponent*) {
  const OutputForm form = Form();
  const bool pages = form <= OutputForm::Pdf;
  BPSD.SetEnabled(pages && !running_);
  RGCZ.SetVisible(form == OutputForm::Text || form == OutputForm::Csv);
  chkApostrof.SetVisible(form == OutputForm::Sheet);
  chkOtevrit.SetVisible(form >= OutputForm::Pdf && !running_);
  // ChosenRun reads this visibility back to decide whether pages and bands apply.
  GBCoTisknout.SetVisible(pages && report_);
  BTisk.SetCaption(form == OutputForm::Printer   ? "Zahájení ti&sku"
                   : form != OutputForm::Preview ? "Vytvoření &souboru"
                   : running_                    ? "Další &stránka"
                                                 : "První &stránka");
}

// Column headings need detail rows and underlining needs headings, so unticking one clears and
// disables what depends on it. The page break of the details is cleared by ticking, too.
void TFTiskTed::ChBDetailClick(TComponent*) {
  ChBPgDetail.SetChecked(false);
  if (!ChBDetail.Checked()) ChBNadpisy.SetChecked(false);
  SetEnabled({ ChBPgDetail, ChBNadpisy }, ChBDetail.Checked());
  ChBNadpisyClick(nullptr);
}

void TFTiskTed::ChBNadpisyClick(TComponent*) {
  if (!ChBNadpisy.Checked()) ChBNadpisyPodtrh.SetChecked(false);
  ChBNadpisyPodtrh.SetEnabled(ChBNadpisy.Checked());
}

void TFTiskTed::KeyDown(KeyStroke& key) {
  if (!running_ || !key.Plain()) return;
  // A line is a twelfth of the visible height and a screen is one line less than the whole: at 600
  // the steps are 50 and 550, so a strip of the old view stays in sight.
  const int line = SBUkazka.Height() / 12, screen = SBUkazka.Height() - line;
  const std::map<int, int> scrolls{
    { keyUp, -line }, { keyDown, line }, { keyPageUp, -screen }, { keyPageDown, screen }
  };
  if (key.Code == keyEscape) {
    interrupted_ = true;
  } else if (scrolls.contains(key.Code)) {
    SBUkazka.SetPosition(SBUkazka.Position() + scrolls.at(key.Code));
  } else {
    return;
  }
  // Marks the key as used; keys not handled here leave above with their code intact.
  key.Code = 0;
}

// ---- the run

void TFTiskTed::ShowRunning(bool running) {
  // Has to come first, as RGFormaClick below reads running_.
  running_ = running;
  const bool preview = Form() == OutputForm::Preview;
  SetEnabled({ PPriprTisk, BZobrazFT, BZmiz }, !running);
  TFil3.SetEnabled(!running && report_ && report_->Agenda.Master < FilterableTables);
  // During a preview the same button turns the page, so it stays enabled.
  BTisk.SetEnabled(!running || preview);
  BZrusitTisk.SetVisible(running);
  LZaznamCislo.SetText("0");
  PZaznam.SetVisible(running && !preview);
  // Read before the preview is hidden. ShowPage may have enlarged the window for a page, and the
  // height is fitted back afterwards.
  const bool shownPage = SBUkazka.Visible();
  PPriprTisk.SetVisible(true);
  SBUkazka.SetVisible(false);
  RGFormaClick(nullptr);
  if (shownPage && Visible()) FitHeight();
}

ReportRunState TFTiskTed::ChosenRun() {
  ReportRunState run{ .Distinct = ChBBezDuplicit.Checked(),
                      .OnlyWithDetails = ChBJenPodDet.Checked(),
                      .Year = NumberIn(ERokVar, kFirstYear, 0),
                      .Progress = [this](int records) { return Progress(records); } };
  // The title field lies within GBCoTisknout, which is hidden for a statistic although its title
  // is used. For text and table files of a report no title is taken.
  if (GBCoTisknout.Visible() || !report_) run.RunTitle = ETitulek.Text();
  // The remaining settings then keep the defaults of ReportRunState.
  if (!GBCoTisknout.Visible()) return run;
  run.FirstPage = NumberIn(EStrOd, 1, 1);
  run.LastPage = NumberIn(EStrDo, 1, kLastPage);
  if (ChBNadpisy.Checked()) run.HeadingMode = ChBNadpisyPodtrh.Checked() ? Headings::Underlined : Headings::Plain;
  run.Report = { ChBHSestava.Checked(), ChBPSestava.Checked() };
  run.Page = { ChBHStranka.Checked(), ChBPStranka.Checked() };
  // The middle value is the footer, which detail rows do not have.
  run.Detail = { ChBDetail.Checked(), false, ChBPgDetail.Checked() };
  for (int level = 0; level < kGroupLevels; ++level) {
    const GroupBoxes& boxes = Levels[level];
    run.Groups[level] = { boxes.Header.Checked(), boxes.Footer.Checked(), boxes.PageBreak.Checked() };
  }
  return run;
}

bool TFTiskTed::Progress(int records) {
  constexpr int kMilliseconds = 50;
  // Messages are let through at most once in 50 ms, so that frequent calls do not slow the run.
  // The flag is returned at each call, and Run must have started the timer before.
  if (lastLook_.hasExpired(kMilliseconds)) {
    LZaznamCislo.SetText(QString::number(records));
    ProcessMessages();
    lastLook_.start();
  }
  return !interrupted_;
}

// Shows one page and holds the run until the user asks for the next. False ends the run: it was
// interrupted or the window is gone.
bool TFTiskTed::ShowPage(const QImage& page) {
  // Undoes the factor that Run puts into PreviewWidth: at a scale of 1.5, an image 1200 wide is
  // shown as 800.
  Im.SetWidth(qRound(page.width() / Scale()));
  Im.SetHeight(qRound(page.height() / Scale()));
  Im.SetPicture(page);
  PPriprTisk.SetVisible(false);
  if (!SBUkazka.Visible()) SetSize(Width(), std::max(Height(), Im.Height()));  // a page gets the screen's height
  SBUkazka.SetVisible(true);
  SBUkazka.SetPosition(0);
  BTisk.SetFocus();
  SetScreenPointer(Pointer::Default);
  // BTiskClick clears waitingForPage_ from within WaitForMessages; Escape, BZrusitTisk and closing
  // set interrupted_.
  for (waitingForPage_ = true; waitingForPage_ && !interrupted_ && Visible();) WaitForMessages();
  waitingForPage_ = false;
  SetScreenPointer(Pointer::Wait);
  return !interrupted_ && Visible();
}

void TFTiskTed::Run() {
  OutputChoice choice{ .Form = Form(),
                       .Characters = CharacterSet(RGCZ.ItemIndex()),
                       .Apostrof = chkApostrof.Checked(),
                       .Open = chkOtevrit.Checked(),
                       .ShowPage = [this](const QImage& page) { return ShowPage(page); } };
  choice.PreviewWidth = qRound(choice.PreviewWidth * Scale());
  const ReportRunState run = ChosenRun();
  // A request left from an earlier run would otherwise stop this one at its first callback.
  interrupted_ = false;
  lastLook_.start();
  ShowRunning(true);
  // Brings the window back to preparing also when the output throws.
  const auto idle = qScopeGuard([this] {
    ShowRunning(false);
    BTisk.SetFocus();
  });
  // The date is stored for a report with a number, after a run that reported success and was no
  // preview.
  if (RunReportOutput(*printable_(), run, choice) && choice.Form != OutputForm::Preview && rid_ > 0)
    Change("update SESTAVA set DTTISKU = sysdate where RID = :RID", { { "RID", rid_ } });
}

void TFTiskTed::BTiskClick(TComponent*) {
  // This click can arrive inside ShowPage's loop while Run is still on the stack. Then it releases
  // the page and must not start a second run.
  waitingForPage_ = false;
  if (!running_) Run();
}

void RunStoredReport(InformaceOSestavach& report, const ReportDefinition& definition) {
  for (const tCo agenda : { report.Agenda.Master, report.Agenda.Detail }) {
    // Agendas from TPrava::Tables on have no entry among the rights and are passed over. The first
    // one that may not be read ends the call before a window is made.
    if (agenda >= TPrava::Tables || CurrentRights.MayRead(agenda)) continue;
    ShowMsg(QString("Nemáte právo číst: ") + TableCaptions.at(agenda));
    return;
  }
  TFTiskTed(report, definition).ShowModal();
}

void PrintStatisticsRows(Dataset& rows, const QString& title) { TFTiskTed(rows, title).ShowModal(); }

// The key is the number of a report, whose first page is then shown.
static const Picture picture("FTiskTed", [](const QString& key) {
  // Static, because the returned window goes on referring to it after this function has ended.
  static InformaceOSestavach report;
  const int rid = key.isEmpty() ? 1 : key.toInt();
  SetAgendaPairState(report,
                     GetTableIndex(Value("select VSELE from SESTAVA where RID = :ID", { { "ID", rid } }).toString()));
  BuildAgendaConditions(report, true);
  // The layout is loaded before the constructor's body runs, which offers the bands of the report.
  auto* window = new TFTiskTed(report, LoadReportLayout(rid, report, false));
  if (key.isEmpty()) return window;
  // Stands in for Run, which is not used here. The window is not yet visible, so ShowPage does not
  // wait but returns false after the first page.
  window->ShowRunning(true);
  const auto show = [window](const QImage& page) { return window->ShowPage(page); };
  RunReportOutput(*PrintableReport(report), { .HeadingMode = Headings::Underlined }, { .ShowPage = show });
  return window;
});
