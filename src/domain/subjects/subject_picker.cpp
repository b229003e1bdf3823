/*
 * Shows the rows of POVINN that meet the search fields and gathers codes from them in a second
 * list, for several subjects, for one, or for browsing alone. The order of opening matters:
 * construct the form, add the caller's lines while the year is still the caller's, run the first
 * search with ResetFilter, then show the window. Each later search goes through BVyberClick, which
 * settles group and year before it builds the conditions. The chosen list does not depend on the
 * query, so it survives a new search.
 */
#include "domain/subjects/subject_picker.h"

#include "common/forms/form_entries.h"
#include "common/forms/grid_columns_and_drawing.h"
#include "common/sql/sql_conditions.h"
#include "common/sql/sql_execution.h"
#include "domain/checks/exam_lines.h"
#include "domain/checks/small_groups.h"
#include "domain/codelists/code_list_combos.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/filters/filtered_list.h"
#include "domain/subjects/foreign_subject.h"
#include "domain/subjects/subject_controls.h"
#include "domain/subjects/subject_detail.h"
#include "domain/subjects/subject_names.h"
#include "domain/validation/value_checks.h"
#include "platform/ui/list_view.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/rights.h"

namespace {

QString SubjectNameLanguage;  // "ENG" or empty; it outlives the window

// Several and One differ in whether a new choice joins the old one or replaces it; Browse hides
// the chosen list, and ToggleCurrent does nothing there.
enum class Purpose { Several, One, Browse };

struct TPredmetyGrid : TVanteroForm {
  UI(TOraQuery, QPredmety)
  DataSource SPredmety{ &QPredmety };
  UI(TEdit, EKod, ENazev, EUstav, ERok)
  UI(TLabel, LRok, LFakulta)
  UI(TComboBox, CBFakulta)
  UI(TCheckBox, ChBPresne, ChBAnglicky, ChBVyucovane, ChBNevyucovane, ChBZrusene, ChBCizi)
  UI(TButton, BVyber)
  UI(TPanel, PanelFiltr, PanelPredmet)
  FilterLines Filter{ { { tbPOVINN } } };
  UI(TDBGrid, GPredmety)
  UI(TGroupBox, GBVybrane)
  UI(TListView, LBVybrane)
  UI(TSpeedButton, BNahoru, BDolu)
  UI(TButton, BVymazat)
  UI(TDBEdit, EditPOVINN, EditCNAZEV, EditPGARANT, EditCVSEMZAC, EditPATRRES5, EditPLZEOPAKOVAT, EditPVYUCOVAN)
  UI(TDBEdit, EditVROZSAHPR1, EditVROZSAHCV1, EditCVTYP1, EditV1BODY, EditV1EBODY)
  UI(TDBEdit, EditVROZSAHPR2, EditVROZSAHCV2, EditCVTYP2, EditV2BODY, EditV2EBODY)
  UI(TDBEdit, EditVBODY, EditVEBODY, EditPPROFAK)
  UI(TLabel, LPProFak)
  UI(TButton, BPredmet, BSkupina, BNovyCizi, BOpravaCizi, BOK, BNavrat)
  bool CatalogueChanged = false;

  TPredmetyGrid(Purpose purpose, const SubjectChoice& choice);
  void AddSubjectLine(const QString& line, QChar group);
  void ResetFilter();
  QStringList ChosenLines() const;

 private:
  void LayOut();
  Item DetailPanel();
  void AddColumns();
  void Connect();
  void CalcFields();
  void PaintCell(Field& field, CellStyle& style);
  void KeyDown(KeyStroke& key);
  bool MayClose();

  bool Foreign() const { return ChBCizi.Checked(); }
  void ChBCiziClick(TComponent*);
  void TakeYear();
  Where Conditions() const;
  void BVyberClick(TComponent* = nullptr);
  void Reselect(const QString& code);

  int PlaceAmongChosen(const QString& code) const;
  void ToggleCurrent();
  void RemoveChosen(int index);
  void MoveChosen(int by);
  void GoToChosen();
  void TakeSought();

  // When all years are listed, the first year of the row's own span stands in, so that the detail
  // opens in a year for which this row holds: a row with VPLATIOD 2015 opens in 2015.
  int YearOfCurrent() { return year_ != 0 ? year_ : QPredmety["VPLATIOD"].AsInt(); }
  void ShowSubjectPanel(bool shown);
  void BPredmetClick(TComponent*);
  void BSkupinaClick(TComponent*);
  void EditForeign(bool isNew);

  const Purpose purpose_;
  const SubjectChoice choice_;
  // 0 means all years. TakeYear rewrites it from ERok at each search, but leaves the caller's year
  // alone while that field is hidden.
  int year_;
  // 'C' while ChBCizi is checked, otherwise 'M'. BVyberClick sets it, and the condition, the added
  // lines and the detail windows then use it, so it describes the rows now listed.
  QChar group_ = 'M';
  bool sought_ = false;  // a code or name since the user marked a subject or took one out
};

// ---- the window

TPredmetyGrid::TPredmetyGrid(Purpose purpose, const SubjectChoice& choice)
    : TVanteroForm("PredmetyGrid", "Výběr předmětů"), purpose_(purpose), choice_(choice), year_(choice.Year) {
  const bool browsing = purpose == Purpose::Browse;
  LayOut();
  AddColumns();
  AsksAtEscape = false;
  GBVybrane.SetVisible(!browsing);
  SetVisible({ BNahoru, BDolu }, purpose == Purpose::Several);
  SetVisible({ LFakulta, CBFakulta }, choice.FacultyChoice);
  // Hiding ERok also fixes the year, because TakeYear returns at once when the field is not
  // visible.
  SetVisible({ LRok, ERok }, browsing || choice.Mode == 'S');
  BOK.SetVisible(!browsing && choice.Mode != 'R');
  BOK.ModalResult = mrOk;
  if (browsing) BNavrat.SetText("&Zmiz");
  ChBCizi.SetEnabled(choice.ForeignFilterEnabled);
  ChBAnglicky.SetChecked(SubjectNameLanguage == "ENG");
  FillCodeListCombo(CBFakulta, { .Table = "FAK", .Code = choice.Faculty });
  ShowSubjectPanel(false);

  // The detail panel edits the listed row directly, so this one flag decides whether its fields
  // can change the catalogue.
  QPredmety.ReadOnly = browsing || choice.Mode == 'R' || !CurrentRights.MayWrite(tbPOVINN);
  for (const char* column : { "CNAZEV", "CVTYP1", "CVTYP2", "CVSEMZAC" })
    QPredmety.AddCalculated(column, DataType::Text, 200);
  GPredmety.SetDataSource(&SPredmety);
  BindFields(*this, SPredmety);
  Connect();
}

void TPredmetyGrid::LayOut() {
  const Item search = Lines({
      { Label("&Kód začíná"), Row({ EKod, Label("Název obsahuj&e"), Fill(ENazev), Label("Ústav ="), EUstav, LRok("Pro rok"), ERok }) },
  });
  const Item chosen =
      In(GBVybrane("Vybrané předměty"), { Fill(LBVybrane), Row({ BNahoru, BDolu, Spring, BVymazat("Vy&mazat") }) });
  Body({ search,
         Row({ ChBVyucovane("Vyučované"), ChBNevyucovane("Nevyučované"), ChBZrusene("Zrušené"), ChBCizi("&Cizí"), Spring,
               ChBPresne("Jen přesná shoda"), ChBAnglicky("Název zobrazovat anglicky") }),
         Row({ LFakulta("&Fakulta"), CBFakulta, Spring, BVyber("&Vyber") }), In(PanelFiltr, { Filter.Layout() }),
         Fill(Row({ Fill(GPredmety), chosen })), DetailPanel(),
         Buttons({ BPredmet, BSkupina("Předměty malé skupiny"), BNovyCizi("Nový cizí př."), BOpravaCizi("Oprava cizího př.") },
                 { BOK("&OK"), BNavrat("&Návrat") }) },
       900, 600);
  for (TEdit* code : { &EKod, &EUstav }) {
    code->SetMaxLength(10);
    code->SetLetters(Letters::Upper);
  }
  ERok.SetMaxLength(4);
  CBFakulta.SetMinWidth(280);
  GBVybrane.SetWidth(360);
  LBVybrane.AddColumn("Kód", 90);
  LBVybrane.AddColumn("Název", 230);
  LBVybrane.SetHint("Předmět přidá nebo odebere poklepání či mezerník v tabulce");
  BNahoru.SetSymbol(Symbol::Up);
  BNahoru.SetHint("Posunout předmět nahoru (Ctrl+↑)");
  BDolu.SetSymbol(Symbol::Down);
  BDolu.SetHint("Posunout předmět dolů (Ctrl+↓)");
}

Item TPredmetyGrid::DetailPanel() {
  // Four of these show columns calculated in CalcFields and POVINN is the code itself, so they
  // stay closed even when the query may be written.
  for (TDBEdit* edit : { &EditPOVINN, &EditCNAZEV, &EditCVTYP1, &EditCVTYP2, &EditCVSEMZAC }) edit->SetReadOnly(true);
  for (TDBEdit* edit : { &EditPOVINN, &EditPGARANT }) edit->SetWidth(96);
  for (TDBEdit* edit : { &EditVROZSAHPR1, &EditVROZSAHCV1, &EditV1BODY, &EditV1EBODY, &EditVROZSAHPR2, &EditVROZSAHCV2,
                         &EditV2BODY, &EditV2EBODY, &EditVBODY, &EditVEBODY }) {
    edit->SetWidth(44);
  }
  return In(PanelPredmet, { Lines({
      { Label("Předmět"), Row({ EditPOVINN, Fill(EditCNAZEV), Label("Ústav"), EditPGARANT }) },
      { Label("1.sem př/cv."), Row({ EditVROZSAHPR1, EditVROZSAHCV1, Label("examinace"), Fill(EditCVTYP1), Label("body"), EditV1BODY, Label("E-kredity"), EditV1EBODY }) },
      { Label("2.sem př/cv."), Row({ EditVROZSAHPR2, EditVROZSAHCV2, Label("examinace"), Fill(EditCVTYP2), Label("body"), EditV2BODY, Label("E-kredity"), EditV2EBODY }) },
      { Label("Kdy začíná"), Row({ Fill(EditCVSEMZAC), Label("Druh"), EditPATRRES5, Label("Lze opakovaně"), EditPLZEOPAKOVAT, Label("Vyuč."), EditPVYUCOVAN, Label("Celkem body"), EditVBODY, Label("Ekredity"), EditVEBODY }) },
      { LPProFak("Název zahr. VŠ"), EditPPROFAK },
  }) });
}

void TPredmetyGrid::AddColumns() {
  GPredmety.AddColumn("POVINN", "Kód", 90);
  GPredmety.AddColumn("CNAZEV", "Název", 260);
  if (purpose_ == Purpose::Browse) {
    GPredmety.AddColumn("PGARANT", "Ústav");
    GPredmety.AddColumn("PVYUCOVAN", "Vyuč", 40);
    GPredmety.AddColumn("PATRRES8", "tříd", 40);
    // The heads are positions counted from 1: the attribute at index 0 stands under "1".
    for (int at = 0; ShowsFacultyAttributes() && at < kFacultyAttributes.size(); ++at) {
      GPredmety.AddColumn(kFacultyAttributes[at], QString::number(at + 1), 24);
    }
  }
  // TakeYear shows both ends of the span when all years are listed, where one code can take
  // several rows that differ in their years.
  GPredmety.AddColumn("VPLATIOD", "Od", 44).SetVisible(false);
  GPredmety.AddColumn("VPLATIDO", "Do", 44).SetVisible(false);
  GPredmety.SetRowSelect(true);
}

void TPredmetyGrid::Connect() {
  QPredmety.CalcFields = [this] { CalcFields(); };
  // Runs before each save of a row, so the login and the server's time are stamped without any
  // help from the place that saves.
  QPredmety.BeforePost = [this] {
    QPredmety["PKDO"].Set(CurrentLogin);
    QPredmety["PDT"].Set(GetServerDateTime());
    TrimDataSetFields(QPredmety);
  };
  QPredmety.AfterPost = [this] { CatalogueChanged = true; };
  // Tested again for each current row, since a listing can mix values of PSKUPINA.
  SPredmety.OnDataChange = [this](Field*) {
    SetVisible({ LPProFak, EditPPROFAK }, QPredmety.Active() && QPredmety["PSKUPINA"].Text() == "C");
  };
  GPredmety.OnCellStyle = [this](Field& field, CellStyle& style) { PaintCell(field, style); };
  GPredmety.OnDblClick = [this](TComponent*) { ToggleCurrent(); };
  LBVybrane.OnDblClick = [this](TComponent*) { GoToChosen(); };
  BNahoru.OnClick = [this](TComponent*) { MoveChosen(-1); };
  BDolu.OnClick = [this](TComponent*) { MoveChosen(1); };
  BVymazat.OnClick = [this](TComponent*) { RemoveChosen(LBVybrane.ItemIndex()); };
  BNovyCizi.OnClick = [this](TComponent*) { EditForeign(true); };
  BOpravaCizi.OnClick = [this](TComponent*) { EditForeign(false); };
  // The language decides both the calculated name and the column that ENazev searches, so the
  // query has to run again. The current code is read before that, while the old rows are still
  // open, and is then looked up in the new ones.
  ChBAnglicky.OnClick = [this](TComponent*) {
    SubjectNameLanguage = ChBAnglicky.Checked() ? "ENG" : "";
    Reselect(QPredmety.Active() ? QPredmety["POVINN"].Text() : QString());
  };
  Filter.OnChange = [this] { BVyberClick(); };
  ON(ChBCizi, Click);
  ON(BVyber, Click);
  ON(BPredmet, Click);
  ON(BSkupina, Click);
  BOK.OnClick = [this](TComponent*) { TakeSought(); };
  OnKeyDown = [this](TComponent*, KeyStroke& key) { KeyDown(key); };
  OnCloseQuery = [this] { return MayClose(); };
  // The first search has already run in ResetFilter, so the grid can move straight to the first
  // chosen subject. With nothing chosen the index is -1 and the grid stays where it is.
  OnShow = [this] {
    LBVybrane.SetItemIndex(LBVybrane.Count() > 0 ? 0 : -1);
    GoToChosen();
    GPredmety.SetFocus();
  };
}

void TPredmetyGrid::CalcFields() {
  // One text in VTYP serves both semesters; the last argument of GetCharCodeName tells which of
  // them is wanted.
  const QString kinds = QPredmety["VTYP"].Text();
  QPredmety["CNAZEV"].Set(QPredmety[SubjectNameLanguage == "ENG" ? "PANAZEV" : "PNAZEV"].Text());
  QPredmety["CVTYP1"].Set(GetCharCodeName(kinds, "ZTYP", 1));
  QPredmety["CVTYP2"].Set(GetCharCodeName(kinds, "ZTYP", 2));
  QPredmety["CVSEMZAC"].Set(GetCodeName("ZSEM", QPredmety["VSEMZAC"].Text()));
}

void TPredmetyGrid::PaintCell(Field& field, CellStyle& style) {
  const QChar taught = QPredmety["PVYUCOVAN"].AsLetter();
  // The mark of a chosen subject wins over the colours below, but in the code column alone: the
  // other cells of the row still show whether the subject is taught.
  if (field.Name == "POVINN" && PlaceAmongChosen(field.Text()) >= 0) return DrawColoredCell(field, style, clAqua);
  if (taught == 'N') DrawColoredCell(field, style, Color::Rgb(194, 223, 226));
  if (taught == 'Z') DrawColoredCell(field, style, Color::Rgb(224, 224, 224));
}

void TPredmetyGrid::KeyDown(KeyStroke& key) {
  if (PanelFiltr.Visible()) Filter.TakeKey(key);
  // Enter searches from these controls; in the grid, the chosen list or the detail panel it is
  // left to the form.
  const std::set<TControl*> searching{ &EKod,      &ENazev,       &EUstav,         &ERok,       &CBFakulta,
                                       &ChBPresne, &ChBVyucovane, &ChBNevyucovane, &ChBZrusene, &ChBCizi };
  const bool chosen = ActiveControl == &LBVybrane;
  if (key.Code == keyEnter && searching.contains(ActiveControl)) {
    BVyberClick();
  } else if (key.Code == keySpace && key.Plain() && ActiveControl == &GPredmety) {
    ToggleCurrent();
  } else if (chosen && key.Code == keyDelete && key.Plain()) {
    RemoveChosen(LBVybrane.ItemIndex());
  } else if (chosen && key.Ctrl && (key.Code == keyUp || key.Code == keyDown)) {
    MoveChosen(key.Code == keyUp ? -1 : 1);
  } else {
    // A key without a meaning here leaves with its code intact; a handled one is cleared below so
    // that nobody acts on it twice.
    return;
  }
  key.Code = 0;
}

// OK saves a pending edit, any other way out asks whether to drop it. In both cases the window
// closes when the query is no longer editing, so a failed save or the answer No keeps it open with
// the user's changes.
bool TPredmetyGrid::MayClose() {
  if (!QPredmety.Editing()) return true;
  if (ModalResult == mrOk) {
    Attempt([this] { QPredmety.SettleEdit(); });
  } else if (AskYesNo("Změny nebyly uloženy. Opravdu je chcete zahodit", true)) {
    QPredmety.Cancel();
  }
  return !QPredmety.Editing();
}

// ---- the selection

void TPredmetyGrid::ResetFilter() {
  ChBVyucovane.SetChecked(true);
  // Must precede the search: TakeYear reads the year back from this field, and an empty one would
  // turn the caller's year into 0, that is all years.
  ERok.SetText(year_ != 0 ? QString::number(year_) : QString());
  BVyberClick();
}

void TPredmetyGrid::ChBCiziClick(TComponent*) {
  // Conditions leaves out these fields for foreign subjects, and the disabled ERok makes TakeYear
  // search all years.
  SetEnabled({ ChBVyucovane, ChBNevyucovane, ChBZrusene, ERok, EUstav }, !Foreign());
  SetVisible({ LFakulta, CBFakulta }, choice_.FacultyChoice && !Foreign());
  BVyberClick();
}

void TPredmetyGrid::TakeYear() {
  if (!ERok.Visible()) return;
  // A disabled field reads as empty, which gives year 0. Its text is not touched in that case, so
  // the year typed earlier applies again when ChBCizi is unchecked.
  const QString typed = ERok.Enabled() ? ERok.Text().trimmed() : QString();
  bool readable = false;
  const int year = typed.toInt(&readable);
  // Text that is no number keeps the former year, and the next line writes that year back: "20x5"
  // typed over 2024 becomes 2024 again. An emptied field is accepted as 0, and a typed 0 is shown
  // as an empty field.
  if (readable || typed.isEmpty()) year_ = year;
  if (!typed.isEmpty()) ERok.SetText(year_ != 0 ? QString::number(year_) : QString());
  SetCaption(year_ == 0 ? "Výběr předmětů - všechny akademické roky"
                        : QString("Výběr předmětů %1/%2").arg(year_).arg(year_ + 1));
  for (const char* column : { "VPLATIOD", "VPLATIDO" })
    GPredmety.FindColumn(column)->SetVisible(year_ == 0 && !Foreign());
}

Where TPredmetyGrid::Conditions() const {
  Where where = MakeSubjectCondition({}, year_, group_);
  // A blank field means no restriction, so it must not add a condition at all.
  const auto search = [&where](const SearchCondition& condition) {
    if (!condition.Value.trimmed().isEmpty()) AddSearchCondition(where, condition);
  };
  search({ "POVINN", EKod.Text(), Match::BeginsWith, true });
  // The name is sought in the column that the list displays for the chosen language, and loosely
  // unless ChBPresne is checked; codes are matched exactly.
  search({ ChBAnglicky.Checked() ? "PANAZEV" : "PNAZEV", ENazev.Text(), Match::Contains, ChBPresne.Checked() });
  if (Foreign()) return where;
  if (IsMultiFaculty) search({ "PFAKULTA", GetComboCode("FAK", CBFakulta), Match::Equals, true });
  search({ "PGARANT", EUstav.Text(), Match::Equals, true });
  // The first item keeps the list from being empty: with no box checked the SQL reads in ('!')
  // instead of the invalid in (). With taught and cancelled checked it reads in ('!', 'V', 'Z').
  QStringList states{ "'!'" };
  if (ChBVyucovane.Checked()) states << "'V'";
  if (ChBNevyucovane.Checked()) states << "'N'";
  if (ChBZrusene.Checked()) states << "'Z'";
  // Small groups are never taught themselves, and need not say so.
  AddCondition(where, "nvl(PVYUCOVAN, decode(PSKUPINA, 'M', 'V')) in (" + states.join(", ") + ")");
  return where;
}

void TPredmetyGrid::BVyberClick(TComponent*) {
  // A pending edit has to be settled while its row is still open, because the query is closed
  // further down.
  QPredmety.SettleEdit();
  // Group and year come before Conditions, which reads both.
  group_ = Foreign() ? 'C' : 'M';
  TakeYear();
  const bool plain = choice_.Mode == 'P';
  const Where where = Conditions();
  QPredmety.Close();
  // Mode 'P' leaves out the conditions of the user's own filter, and its panel is hidden below to
  // match; the sort order applies in each mode.
  QPredmety.SetSql("select * from POVINN where " + where.Sql() + (plain ? "" : AndListConditions(tbPOVINN)) +
                       OrderOfList(tbPOVINN, "POVINN, VPLATIOD"),
                   where.Values);
  // A failed query counts as an empty one, so the buttons that need a current row are disabled
  // either way.
  const bool found = ExecQuery(QPredmety) && !QPredmety.Empty();
  Filter.Show();
  PanelFiltr.SetVisible(!plain);
  SetVisible({ Filter.TFil3, Filter.TZobrazFT }, !Foreign());
  BNovyCizi.SetVisible(Foreign() && choice_.AllowForeignMaintenance);
  BOpravaCizi.SetVisible(BNovyCizi.Visible() && found);
  SetEnabled({ BPredmet, BSkupina }, found);
  // The first search, made before the window is shown, does not count, nor does one by institute,
  // year or state alone. TakeSought relies on this when the user confirms.
  sought_ = Visible() && !(EKod.Text() + ENazev.Text()).trimmed().isEmpty();
  if (Visible()) GPredmety.SetFocus();
}

// The sound tells the user that the subject he stood on is not in the new listing.
void TPredmetyGrid::Reselect(const QString& code) {
  BVyberClick();
  if (QPredmety.Active() && !QPredmety.Locate({ "POVINN" }, { code })) Beep();
}

// ---- the chosen subjects; each item keeps the caller's line

void TPredmetyGrid::AddSubjectLine(const QString& line, QChar group) {
  // Only the code is taken from the line for the check and the display; whatever the caller has
  // written behind it stays in the item's Data and goes back through ChosenLines.
  const QString code = ReadSelectionLine(line).Subject;
  // An unknown code is reported and left out, so a list confirmed afterwards comes back without
  // that line. The year counts too: a code that does not exist in year_ is refused.
  if (!CourseExists(code, group, year_)) {
    ShowMsg("Nenalezen předmět: " + code.leftJustified(10));
    return;
  }
  ListItem& item = LBVybrane.Add({ code, GetSubjectName(code, SubjectNameLanguage, year_) });
  item.Data = line.trimmed();
  LBVybrane.SetItemIndex(item.Index());
}

QStringList TPredmetyGrid::ChosenLines() const {
  QStringList lines;
  for (const auto& item : LBVybrane.ListItems()) lines << item->As<QString>();
  return lines;
}

// Gives -1 for a code that is not chosen; callers test for 0 or more, since 0 is the first place.
int TPredmetyGrid::PlaceAmongChosen(const QString& code) const {
  const auto& items = LBVybrane.ListItems();
  const auto found = std::ranges::find(items, code, &ListItem::Caption);
  return found == items.end() ? -1 : int(found - items.begin());
}

void TPredmetyGrid::ToggleCurrent() {
  if (purpose_ == Purpose::Browse || !QPredmety.Active() || QPredmety.Empty()) return;
  const QString code = QPredmety["POVINN"].Text();
  // Removal is tested before the list is cleared, so that toggling the single chosen subject again
  // leaves nothing chosen instead of choosing it anew.
  if (const int place = PlaceAmongChosen(code); place >= 0) return RemoveChosen(place);
  if (purpose_ == Purpose::One) LBVybrane.Clear();
  AddSubjectLine(code, group_);
  sought_ = false;
  // The mark in the code column depends on the chosen list, not on the data, so the grid would not
  // notice the change by itself.
  GPredmety.Repaint();
}

// Whoever confirms right after a search means the subject that he has found, as in the other pickers.
void TPredmetyGrid::TakeSought() {
  if (!sought_ || !QPredmety.Active() || QPredmety.Empty()) return;
  const QString code = QPredmety["POVINN"].Text();
  if (PlaceAmongChosen(code) >= 0) return;
  // Taken without a question when the search gave one row and the choice upsets nothing: one
  // subject is wanted anyway, or nothing is chosen yet. With three subjects chosen and one row
  // found, or with five rows found, the user is asked about the current row.
  const bool certain = QPredmety.Count() == 1 && (purpose_ == Purpose::One || LBVybrane.Count() == 0);
  const QString question =
      "Předmět " + code + " " + QPredmety["CNAZEV"].Text() + " není mezi vybranými. Chcete ho vybrat";
  if (certain || AskYesNo(question, true)) ToggleCurrent();
}

void TPredmetyGrid::RemoveChosen(int index) {
  if (index < 0) return;
  LBVybrane.Delete(LBVybrane[index]);
  // The mark stays at the same place, or moves to the new last item: removing index 2 of three
  // gives min(2, 1) = 1. Removing the only item gives -1, no item at all.
  LBVybrane.SetItemIndex(std::min(index, LBVybrane.Count() - 1));
  sought_ = false;
  GPredmety.Repaint();
}

void TPredmetyGrid::MoveChosen(int by) {
  const int from = LBVybrane.ItemIndex();
  // Nothing moves past either end. The order matters because ChosenLines returns the subjects as
  // they stand here.
  if (from < 0 || from + by < 0 || from + by >= LBVybrane.Count()) return;
  LBVybrane.Exchange(from, from + by);
  LBVybrane.SetItemIndex(from + by);
}

void TPredmetyGrid::GoToChosen() {
  const ListItem* item = LBVybrane.Current();
  // A chosen subject can be outside the present search; the grid then goes to its first row.
  if (item && QPredmety.Active() && !QPredmety.Locate({ "POVINN" }, { item->Caption() })) QPredmety.First();
}

// ---- the current subject

void TPredmetyGrid::ShowSubjectPanel(bool shown) {
  PanelPredmet.SetVisible(shown);
  // Outside browsing the text names what the next click will do, so it changes together with the
  // panel.
  BPredmet.SetText(purpose_ == Purpose::Browse ? "P&rohlížení" : shown ? "Zvětšit ta&bulku" : "Zo&braz předmět");
}

void TPredmetyGrid::BPredmetClick(TComponent*) {
  QPredmety.SettleEdit();
  // While choosing, the button opens or closes the panel under the grid; when browsing it opens a
  // separate window, a different one for foreign subjects.
  if (purpose_ != Purpose::Browse) return ShowSubjectPanel(!PanelPredmet.Visible());
  const QString code = QPredmety["POVINN"].Text();
  if (!Foreign()) return ShowSubjectDetail(code, YearOfCurrent(), group_);
  EditForeignSubject({ .Code = code, .Editable = false, .Year = YearOfCurrent(), .Group = group_ });
}

void TPredmetyGrid::BSkupinaClick(TComponent*) {
  if (QPredmety["PSKUPINA"].Text() == "M") {
    ShowSmallGroupResults({ QPredmety["POVINN"].Text() }, { .Year = YearOfCurrent() });
  } else {
    ShowMsg("Není co zobrazit");
  }
}

void TPredmetyGrid::EditForeign(bool isNew) {
  QPredmety.SettleEdit();
  // An empty result means that nothing was saved; then list, position and CatalogueChanged stay as
  // they were.
  const QString saved = EditForeignSubject({ .Code = isNew ? QString() : QPredmety["POVINN"].Text(),
                                             .IsNew = isNew,
                                             .Plan = choice_.Plan,
                                             .Year = isNew ? year_ : YearOfCurrent(),
                                             .Group = group_ });
  GPredmety.SetFocus();
  if (saved.isEmpty()) return;
  CatalogueChanged = true;
  BVyberClick();
  if (QPredmety.Active() && !QPredmety.Locate({ "POVINN" }, { saved })) {  // the search was for another one
    // The code and name fields can hide the subject just saved, so they are emptied and the search
    // is repeated.
    for (TEdit* search : { &EKod, &ENazev }) search->SetText({});
    Reselect(saved);
  }
  // Comes last because each search sets the flag anew. A new subject thus counts as sought, and OK
  // offers it even when the search fields are empty.
  sought_ = sought_ || isNew;
}

SubjectChoice BrowsingChoice() {
  return { .Year = GetFacultyParams().pmNoveZkSkr,
           .ForeignFilterEnabled = true,
           .FacultyChoice = IsMultiFaculty,
           .Faculty = CurrentFaculty };
}

}  // namespace

bool ChooseSubjects(QStringList& subjects, const SubjectChoice& choice) {
  TPredmetyGrid window(Purpose::Several, choice);
  // The group must suit the caller's codes, since AddSubjectLine refuses a code that does not
  // belong to it.
  for (const QString& line : subjects) window.AddSubjectLine(line, choice.Mode == 'P' ? 'P' : 'M');
  window.ResetFilter();
  // On any other way out the caller's list stays untouched, even when lines were refused or
  // removed in the window.
  if (window.ShowModal() != mrOk) return false;
  subjects = window.ChosenLines();
  return true;
}

std::optional<ChosenSubject> ChooseOneSubject(const OneSubjectChoice& choice) {
  // The mode stays at its default 'M', so the user's filter applies and ERok is hidden: the year
  // is fixed by the caller.
  TPredmetyGrid window(Purpose::One, { .Year = choice.Year, .Faculty = choice.Faculty });
  if (!choice.Code.trimmed().isEmpty()) window.AddSubjectLine(choice.Code.trimmed(), choice.Group);
  window.ResetFilter();
  if (window.ShowModal() != mrOk) return {};
  if (window.LBVybrane.Count() == 0) return ChosenSubject();
  return ChosenSubject{ window.LBVybrane[0].Text(0), window.LBVybrane[0].Text(1) };
}

bool BrowseSubjects() {
  TPredmetyGrid window(Purpose::Browse, BrowsingChoice());
  window.ResetFilter();
  window.ShowModal();
  return window.CatalogueChanged;
}

// With the key "browse" the picture shows the catalogue alone.
static const Picture picture("PredmetyGrid", [](const QString& key) {
  auto* window = new TPredmetyGrid(key == "browse" ? Purpose::Browse : Purpose::Several, BrowsingChoice());
  window->ResetFilter();
  // Takes the first row found, so that the picture has a chosen subject whenever the catalogue has
  // any rows.
  if (!window->QPredmety.Empty()) window->AddSubjectLine(window->QPredmety["POVINN"].Text(), 'M');
  return window;
});
