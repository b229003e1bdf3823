/*
 * Lets the user put together the items that one band of a report prints, with a list, a panel for
 * a single item and a preview. The tree or the group of specials starts an item, StoreItem turns
 * the open panel into a layout line in lines_, and ShowList then refreshes list, ticks and preview
 * from it. The index in the list box is also the index in lines_, so the two must change together.
 * Work says whether storing appends or replaces. The report is not touched; EditBandItems returns
 * the lines once the user has confirmed.
 */
#include "domain/reports/item_editor.h"

#include "domain/letters/print_page_state.h"
#include "domain/reports/field_tree.h"
#include "domain/reports/item_list.h"
#include "domain/reports/item_panels.h"
#include "domain/reports/page_preview.h"
#include "domain/reports/report_agendas.h"
#include "platform/printing/printer.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/message_window.h"

namespace {
struct TFTiskCo : TVanteroForm, FieldTree, FieldPanel, SpecialPanel {
  UI(TRadioGroup, RGHPSpec)
  UI(TPanel, pUprava)
  UI(TLabel, LStav)
  UI(TListBox, LBsestava)
  UI(TButton, BNovaSpec, BVpred, BVzad, BVymazat)
  UI(TGroupBox, GBZobrazeni)
  UI(TRadioButton, RBGraf, RBText)
  UI(TEdit, ESloupce)
  UI(TScrollBox, SBObr)
  UI(TPaintBox, Image1)
  UI(TButton, BTiskarna, BOK, BNavrat)
  UI(TTimer, TOpakovani)

  TFTiskCo(const InformaceOSestavach& report, const EditedSection& section, const ReportDefinition& definition);
  const QStringList& ItemLines() const { return lines_; }
  // An empty text, a word, zero or a negative number gives 80; "132" gives 132.
  int Columns() const { return ESloupce.Text().toInt() > 0 ? ESloupce.Text().toInt() : 80; }

 private:
  // In Adding the next store appends a line, in Correcting it replaces the selected one; in
  // Showing the store buttons are disabled.
  enum class Work { Showing, Adding, Correcting };
  void Lay();
  void OfferHeadFootSpecials(const InformaceOSestavach& report, const EditedSection& section);
  void ConnectList();
  void ConnectMove(TButton& button, int step);
  void ConnectPreview();

  void ShowPanel(Work work, const TGroupBox* panel, const std::function<void()>& values);
  void ShowWork(Work work);
  void StartField(const CatalogueField* field);
  void StartSpecial(std::optional<ItemType> type);
  void RGHPSpecClick(TComponent*);
  void ShowSelectedItem();
  bool StoreItem();
  void ShowList(int selected);
  void Move(int step);
  void DrawPreview();
  void BOKClick(TComponent*);

  const tCo agenda_;
  const FieldCatalogue catalogue_;
  // lines_ is the working copy; given_ keeps the state at opening, to tell whether closing would
  // lose anything.
  QStringList lines_, given_;
  std::vector<std::variant<ItemType, CatalogueField>> headFoot_;  // as RGHPSpec lists them
  SectionPicture picture_;
  Work work_ = Work::Showing;
  bool filling_ = false, repeated_ = false;
};
}  // namespace

// ---- the window

static FieldCatalogue CatalogueOf(const InformaceOSestavach& report, BandKind kind) {
  // The details have a catalogue of their own, read here from the database; this may throw while
  // the window is being made.
  if (kind != BandKind::SubDetail) return report.Catalogue;
  return LoadFieldCatalogue(CatalogueTables(report.Agenda.Detail, report.Agenda.Through));
}

void TFTiskCo::Lay() {
  // Both sources share one column, and the constructor shows just one of them. The two panels for
  // an item are stacked likewise, and ShowPanel switches between them.
  const Item source = Col({ Fill(TreePanel()), Fill(RGHPSpec(" Speciality hlaviček a patiček ")) });
  const Item item =
      In(pUprava, { Row({ BNovaSpec("No&vá specialita"), Spring, LStav }), FieldBox(), SpecialBox(), Spring });
  const Item list =
      Col({ Label("Po&ložky sestavy"), Fill(LBsestava), Row({ BVpred, BVzad, Spring, BVymazat("Vy&mazat") }) });
  const Item mode = In(GBZobrazeni(" Zobrazení "), { RBGraf("&Graficky"), Row({ RBText("Te&xtově na"), ESloupce }),
                                                     BTiskarna("&Tiskárna"), Spring });
  Body({ Fill(Row({ Fill(source), item, Fill(list) })), Row({ mode, Fill(In(SBObr, { Fill(Image1) })) }),
         Buttons({}, { BOK("&OK"), BNavrat("&Návrat") }) },
       1040, 660);
  pUprava.SetWidth(350);
  LStav.SetBold();
  LBsestava.SetFieldLabel("Položky sestavy");
  AsksAtEscape = false;
}

TFTiskCo::TFTiskCo(const InformaceOSestavach& report, const EditedSection& section, const ReportDefinition& definition)
    : TVanteroForm("FTiskCo", "Co tisknout"),
      agenda_(section.Kind == BandKind::SubDetail ? report.Agenda.Detail : report.Agenda.Master),
      catalogue_(CatalogueOf(report, section.Kind)) {
  Lay();
  // A band that the report does not have yet leaves both lists empty.
  if (const TReportBand* band = report.Band(section.Kind, section.Level))
    lines_ = given_ = section.Footer ? band->FooterLines : band->HeaderLines;
  const Event changed = [this](TComponent*) {
    // The first change by the user turns showing into correcting. While an item is being added, a
    // change leaves the mode alone.
    if (!filling_ && work_ == Work::Showing) ShowWork(Work::Correcting);
  };
  ConnectField(changed);
  ConnectSpecial(changed, catalogue_);
  FillTree(catalogue_);
  OnField = [this](const CatalogueField* field) { StartField(field); };
  OnChosen = [this] { StoreItem(); };
  // This relies on the order of BandKind: kinds from Detail on choose fields from the tree, those
  // before it choose from the head and foot specials.
  const bool rows = section.Kind >= BandKind::Detail;
  pStrom.SetVisible(rows);
  RGHPSpec.SetVisible(!rows);
  OfferHeadFootSpecials(report, section);
  ESloupce.SetText(QString::number(definition.Columns));
  (definition.Graphic ? RBGraf : RBText).SetChecked(true);
  ConnectList();
  // Mode and columns are set above, before their handlers exist, so the first preview is drawn by
  // ShowList, when everything it reads is in place.
  ConnectPreview();
  ShowList(int(lines_.size()) - 1);
  rows ? StartField(nullptr) : StartSpecial({});
  ActiveControl = rows ? static_cast<TControl*>(&tvFiltr) : &LBsestava;
}

void TFTiskCo::OfferHeadFootSpecials(const InformaceOSestavach& report, const EditedSection& section) {
  const bool page = section.Kind == BandKind::Page;
  headFoot_ = { itPage, itTime, itDate, itFilter, itSort, itUser };
  if (section.Footer && !page) headFoot_.insert(headFoot_.end(), { itCount, itSumRow });
  if (page && HasPageSums()) headFoot_.push_back(itPageSum);
  QStringList captions;
  // This has to run before the group fields are added, because std::get throws for an entry that
  // holds a CatalogueField. Captions and headFoot_ must keep the same order, as a click is
  // resolved by index.
  for (const auto& special : headFoot_) captions << SpecialItemCaption(std::get<ItemType>(special));
  for (const GroupLevel& group : report.Groups) {
    // A group band offers its own field and those of lower levels: at level 1 these are levels 0
    // and 1, captioned 1 and 2.
    if (section.Kind != BandKind::Group || group.Level > section.Level) continue;
    headFoot_.push_back(group.Field);
    captions << QString("Položka pro seskupení - %1: ").arg(group.Level + 1) + group.Field.Name;
  }
  RGHPSpec.SetItems(captions);
  ON(RGHPSpec, Click);
}

// The button repeats its move while the mouse holds it down.
void TFTiskCo::ConnectMove(TButton& button, int step) {
  constexpr int kFirstRepeat = 400, kRepeat = 180;
  button.SetSymbol(step < 0 ? Symbol::Up : Symbol::Down);
  button.SetHint(step < 0 ? "Posunout prvek sestavy vpřed (Ctrl+Nahoru)" : "Posunout prvek sestavy vzad (Ctrl+Dolů)");
  button.OnClick = [this, step](TComponent*) {
    // The click that follows a long press is swallowed, since the timer has already moved the
    // item. A short click or one from the keyboard finds repeated_ false and moves once.
    if (!std::exchange(repeated_, false)) Move(step);
  };
  button.OnMouseDown = [this, step](TComponent*, const MousePoint&) {
    repeated_ = false;
    // Both buttons share one timer, so each press sets the direction anew. Held for a second, a
    // button moves the item at about 400, 580, 760 and 940 ms.
    TOpakovani.OnTimer = [this, step](TComponent*) {
      repeated_ = true;
      TOpakovani.SetInterval(kRepeat);
      Move(step);
    };
    TOpakovani.SetInterval(kFirstRepeat);
    TOpakovani.SetEnabled(true);
  };
  button.OnMouseUp = [this](TComponent*, const MousePoint&) { TOpakovani.SetEnabled(false); };
}

void TFTiskCo::ConnectList() {
  TOpakovani.SetEnabled(false);
  ConnectMove(BVpred, -1);
  ConnectMove(BVzad, 1);
  LBsestava.OnClick = LBsestava.OnEnter = [this](TComponent*) { ShowSelectedItem(); };
  LBsestava.OnKeyDown = [this](TComponent*, KeyStroke& key) {
    // The exchange clears the key, so that the list box does not move its selection as well.
    if (key.Ctrl && (key.Code == keyUp || key.Code == keyDown)) Move(std::exchange(key.Code, 0) == keyUp ? -1 : 1);
    if (key.Plain() && key.Code == keyDelete) BVymazat.Click();
  };
  BVymazat.OnClick = [this](TComponent*) {
    const int index = LBsestava.ItemIndex();
    if (index < 0) return;
    DeleteLayoutItem(lines_, index);
    // Keeps the place in the list: deleting the last of five selects index 3, deleting the only
    // one gives -1, for which ShowSelectedItem opens an empty panel.
    ShowList(std::min(index, int(lines_.size()) - 1));
    ShowSelectedItem();
  };
  BNovaSpec.OnClick = [this](TComponent*) {
    // Without a kind the panel is only showing; adding begins when the user picks one in RGSpec,
    // whose buttons match kOfAllBands by index.
    StartSpecial({});
    RGSpec.SetFocus();
  };
  RGSpec.OnClick = [this](TComponent*) {
    if (!filling_ && RGSpec.ItemIndex() >= 0) StartSpecial(kOfAllBands[RGSpec.ItemIndex()]);
  };
  SBUlozPol.OnClick = SBUlozSpec.OnClick = [this](TComponent*) { StoreItem(); };
  ON(BOK, Click);
  OnCloseQuery = [this] {
    // Only the lines are compared. A changed display mode or number of columns is dropped without
    // a question.
    return ModalResult == mrOk || lines_ == given_ || AskYesNo("Zahodit provedené změny", true);
  };
}

void TFTiskCo::ConnectPreview() {
  GBZobrazeni.SetHint("Předpokládaný typ tisku sestavy");
  ESloupce.SetHint("Předpokládaná šířka pro textový výstup");
  ESloupce.SetFieldLabel("Počet sloupců");
  ESloupce.SetMaxLength(4);
  BTiskarna.SetHint("Výběr tiskárny pro grafický tisk");
  RBGraf.OnClick = RBText.OnClick = [this](TComponent*) { DrawPreview(); };
  ESloupce.OnExit = [this](TComponent*) {
    // Writes back the number really used, so that an unusable entry is seen to become 80.
    ESloupce.SetText(QString::number(Columns()));
    DrawPreview();
  };
  BTiskarna.OnClick = [this](TComponent*) {
    if (AskForPrinter(LetterPrinter())) DrawPreview();
  };
  // Painting uses the picture kept by DrawPreview, so a change of selection needs only a repaint,
  // not a new layout.
  Image1.OnPaint = [this](Canvas& canvas, const QRect& area) {
    ::DrawPreview(picture_, LBsestava.ItemIndex(), canvas, area);
  };
  OnResize = [this] { DrawPreview(); };
}

void TFTiskCo::DrawPreview() {
  ESloupce.SetEnabled(RBText.Checked());
  BTiskarna.SetEnabled(!RBText.Checked());
  // Zero columns stands for the graphic mode.
  picture_ = MakeSectionPicture(lines_, RBText.Checked() ? Columns() : 0);
  // The height comes from the real width of the box, so it is divided by the scale for the layout:
  // 300 at a scale of 1.5 gives 200.
  Image1.SetMinHeight(qRound(PreviewHeight(picture_, SBObr.Width()) / Scale()));
  Image1.Repaint();
}

// ---- one item

void TFTiskCo::ShowWork(Work work) {
  work_ = work;
  LStav.SetText(work == Work::Adding ? "Přidáváte!" : work == Work::Correcting ? "Opravujete!" : "");
  for (TButton* store : { &SBUlozPol, &SBUlozSpec }) {
    store->SetCaption(work == Work::Adding ? "&Přidat" : "O&pravit");
    store->SetEnabled(work != Work::Showing);
  }
  // Enter belongs to OK only while nothing waits to be stored; otherwise it goes to the store
  // button of the visible panel. This reads the visibility of the panels, so ShowPanel must set
  // that first.
  BOK.SetDefault(work == Work::Showing);
  SBUlozPol.SetDefault(work != Work::Showing && GBPolozka.Visible());
  SBUlozSpec.SetDefault(work != Work::Showing && GBSpeciality.Visible());
}

// Values that the window itself puts into a panel are no correction.
void TFTiskCo::ShowPanel(Work work, const TGroupBox* panel, const std::function<void()>& values) {
  filling_ = true;
  // The guard clears the flag even if filling throws; otherwise later changes by the user would be
  // ignored.
  const auto done = qScopeGuard([this] { filling_ = false; });
  GBPolozka.SetVisible(panel == &GBPolozka);
  GBSpeciality.SetVisible(panel == &GBSpeciality);
  values();
  ShowWork(work);
}

void TFTiskCo::StartField(const CatalogueField* field) {
  // Null comes from a folder in the tree: both panels are hidden and nothing can be stored.
  if (!field) return ShowPanel(Work::Showing, nullptr, [] {});
  ShowPanel(Work::Adding, &GBPolozka, [&] { ShowItemPanel(*field, agenda_); });
}

void TFTiskCo::StartSpecial(std::optional<ItemType> type) {
  ShowPanel(type ? Work::Adding : Work::Showing, &GBSpeciality, [&] {
    // ShowSelectedItem locks the choice of kind for an existing item, so it has to be released for
    // a new one.
    RGSpec.SetEnabled(true);
    // A mark in RGHPSpec stays only if the new item came from there.
    if (!type || !IsHeadFootSpecial(*type)) RGHPSpec.SetItemIndex(-1);
    ShowSpecial(type, lines_, int(lines_.size()));
  });
}

void TFTiskCo::RGHPSpecClick(TComponent*) {
  if (filling_ || RGHPSpec.ItemIndex() < 0) return;
  const auto& chosen = headFoot_[RGHPSpec.ItemIndex()];
  const ItemType* type = std::get_if<ItemType>(&chosen);
  // The pointer leads into headFoot_, which does not change after the constructor.
  type ? StartSpecial(*type) : StartField(&std::get<CatalogueField>(chosen));
}

void TFTiskCo::ShowSelectedItem() {
  const int index = LBsestava.ItemIndex();
  Image1.Repaint();
  if (index < 0) return StartSpecial({});
  const QString line = lines_[index];
  const CatalogueField* field = FindCatalogueField(catalogue_, GetLayoutItemFieldNo(line));
  if (!IsDataItem(GetLayoutItemType(line))) {
    ShowPanel(Work::Showing, &GBSpeciality, [&] {
      // The kind of a stored special is fixed; only its settings can be corrected.
      RGSpec.SetEnabled(false);
      RGHPSpec.SetItemIndex(-1);
      ShowSpecial(GetLayoutItemType(line), lines_, index);
      ShowSpecialSettings(line);
    });
  } else if (field) {
    ShowPanel(Work::Showing, &GBPolozka, [&] {
      RGHPSpec.SetItemIndex(-1);
      ShowItemPanel(*field, agenda_);
      ShowFieldSettings(line);
    });
  } else {
    StartField(nullptr);
    // Must come after StartField, which clears the label through ShowWork. Such an item can still
    // be moved or deleted, but no panel opens for it.
    LStav.SetText("Položka už není v katalogu.");
  }
}

bool TFTiskCo::StoreItem() {
  const std::optional<QString> line = GBPolozka.Visible() ? FieldLine() : SpecialLine();
  // The panel gave no line, so the list stays as it was; BOKClick relies on this result to keep
  // the window open.
  if (!line) return false;
  if (work_ == Work::Adding) {
    lines_ << *line;
    ShowList(int(lines_.size()) - 1);
    // Back to the tree, so that several fields can be added one after another.
    if (pStrom.Visible() && GBPolozka.Visible()) tvFiltr.SetFocus();
  } else {
    lines_[LBsestava.ItemIndex()] = *line;
    ShowList(LBsestava.ItemIndex());
    // The mode is reset before the focus moves, because entering the list shows the selected item
    // again, now from its stored line.
    ShowWork(Work::Showing);
    LBsestava.SetFocus();
  }
  return true;
}

// ---- the list

void TFTiskCo::ShowList(int selected) {
  QStringList items;
  for (const QString& line : lines_) items << DescribeLayoutItem(line);
  LBsestava.SetItems(items);
  LBsestava.SetItemIndex(selected);
  SetEnabled({ BVpred, BVzad, BVymazat }, !lines_.isEmpty());
  MarkUsedFields(lines_);
  DrawPreview();
}

void TFTiskCo::Move(int step) {
  const int from = LBsestava.ItemIndex(), to = from + step;
  // The test of from is needed on its own: with nothing selected, -1 and a step of 1 would give a
  // valid target of 0.
  if (from < 0 || to < 0 || to >= lines_.size()) return;
  SwapLayoutItems(lines_, from, to);
  ShowList(to);
  // During a correction the panel is left alone. The selection has moved along with the item, so
  // storing still replaces the right line.
  if (work_ == Work::Showing) ShowSelectedItem();  // its anchor may be another one now
}

void TFTiskCo::BOKClick(TComponent*) {
  // An open correction is stored first, and if the panel refuses, the window stays open. An item
  // that is still being added is not taken over.
  if (work_ == Work::Correcting && LBsestava.ItemIndex() >= 0 && !StoreItem()) return;
  ApplyHeadingFonts(lines_);
  ModalResult = mrOk;
}

std::optional<QStringList> EditBandItems(const InformaceOSestavach& report, const EditedSection& section,
                                         ReportDefinition& definition) {
  TFTiskCo window(report, section, definition);
  // No value means that the user gave up, and the definition is unchanged; a band that he emptied
  // comes back as an empty list.
  if (window.ShowModal() != mrOk) return {};
  definition.Graphic = window.RBGraf.Checked();
  definition.Columns = window.Columns();
  return window.ItemLines();
}

// With a key it shows the header of the page.
static const Picture picture("FTiskCo", [](const QString& key) {
  InformaceOSestavach report;
  SetAgendaPairState(report, tbSTUD);
  const ReportDefinition definition = LoadReportLayout(1, report, false);
  auto* window = new TFTiskCo(report, { key.isEmpty() ? BandKind::Detail : BandKind::Page }, definition);
  // Selecting a node runs OnField, so the picture shows the panel filled with that field.
  if (key.isEmpty()) window->tvFiltr.Select(window->tvFiltr.Find([](TreeNode& node) { return node.Text() == "Obor"; }));
  return window;
});
