/*
 * Finds a record in the main list by surname, by the values of the sort in force or by a bookmark,
 * and moves the list there. NapojNaData has to run before the window is used: it ties the controls
 * to the list and works out sort_, the fields that can be searched. ShowCurrentRow copies the
 * current record's values into the inputs as the list moves. ProvedSkok serves the three kinds of
 * jump with one loop over the rows. Bookmarks are plain text, so FormatJumpListRow, which writes
 * them, and the column constants that read them back have to agree.
 */
#include "domain/filters/jump_window.h"

#include "common/text/text_functions.h"
#include "domain/agenda/list_way.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/codelists/code_list_picker.h"
#include "domain/filters/filter_slots.h"
#include "domain/rules/study_codes.h"
#include "platform/ui/pictures.h"
#include "shell/agenda_tables.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/rights.h"
#include "shell/window_list_window.h"

// Of a bookmark: the state of a study, the year of study, and where the key begins.
static constexpr int kStateColumn = 17, kYearColumn = 33, kKeyColumn = 45;
static bool Studies() { return CurrentAgendaTable == tbSTUD; }
static const char* KeyField() { return Studies() ? "SIDENT" : "UIDENT"; }
static const char* NameField() { return Studies() ? "SPRIJMENI" : "UPRIJMENI"; }

QString FormatJumpListRow(Dataset& row) {
  const QString letter = Studies() ? "S" : "U";
  const auto text = [&](const char* column) { return row[letter + column].Text(); };
  const QString state = Studies() ? text("STAV").left(1) : QString();
  QString year = text("SKR");
  // The year is left out where it says nothing: at a study in progress, or at an application whose
  // year equals the faculty's uchSkR. PadOrCut still fills four columns, so those behind it stay
  // in place.
  if (Studies() ? IsStudying(state) : year.toInt() == GetFacultyParams().uchSkR) year.clear();
  // Widths 15, 1, 1, 1, 4, 1, 8 and 1 put the year of study in column 33; two for it, ten for the
  // name and a blank make 45, so the key starts in column 46. kKeyColumn points at the blank
  // before it, which trimmed() removes. Whoever changes a width has to change the constants too.
  return PadOrCut(text("PRIJMENI") + "," + text("JMENO"), 15) + " " + PadOrCut(state, 1) + " " + PadOrCut(year, 4) +
         " " + PadOrCut(text("OBOR"), 8) + " " + PadOrCut(Studies() ? text("ROC") : "0", 2) +
         PadOrCut(GetCodeName("REFERENT", text("REF")), 10) + " " + text("IDENT");
}

// The programs for students and for applicants show the same bookmarks, but number their records each for itself: a key
// of the other one would lead to somebody else. An application has no state and the year 0; who is newly admitted has
// no state yet, either.
static bool IsOfThisAgenda(const QString& bookmark) {
  const bool study = GetCharAt(bookmark, kStateColumn).isLetter() || GetCharAt(bookmark, kYearColumn) != '0';
  return study == Studies();
}

TBookmarks::TBookmarks() : TVanteroForm("Zalozky", "") {
  Body({ Fill(LBZalozky),
         Row({ BPridatZalozku("&Přidat"), BSmazatZalozku("&Odebrat"), Spring, BZalozka("&Skoč !"), BZalozZmiz("&Zmiz") }) });
  LBZalozky.SetFont({ .Family = "Courier New" });
  BPridatZalozku.SetHint("Přidání do záložek");
  BSmazatZalozku.SetHint("Odebrání ze záložek");
  LBZalozky.SetFieldLabel("Záložky");
  BZalozZmiz.SetCancel(true);
  BZalozZmiz.SetVisible(false);
}

TFSkok::TFSkok() : TVanteroForm("FSkok", "Skok v nastaveném filtru") {
  std::vector<Items> lines;
  for (int i = 1; i <= 4; ++i) lines.push_back({ Lnazev[i], DBText[i], Edit[i], Combo[i], Tlacitko[i], LHodnota[i] });
  Body({ Fill(Row({
           Col({ In(GBJmeno("Podle jména "), {
                   Lines({ { LPrijmeni("Příjmení"), EJmeno, DBJmeno } }),
                   In(PShoda, { Row({ RBStejne("Stejné"), RBZacina("Začíná"), RBObsahuje("Obsahuje") }) }),
                   In(PPoradi, { Row({ RBPrvni("První takové"), RBDalsi("Další takové"),
                                       RBPosledni("Poslední takové") }) }),
                   Row({ Spring, BJmeno("&Skoč !") }) }),
                 In(GroupBox1("Podle třídění "), { Lines(lines), Row({ Spring, BHodnoty("S&koč !") }) }) }),
           Fill(In(PZalozky("Záložky"), {})) })),
         Buttons({ LNenalezeno }, { BZmiz("&Zmiz") }) });
  LNenalezeno.SetBold();
  LNenalezeno.SetInk(clRed);
  GZalozky.DockInto(PZalozky);
  GZalozky.Show();
  PZalozky.SetMinWidth(440);
  RBZacina.SetChecked(true);
  RBPrvni.SetChecked(true);
  BJmeno.SetDefault(true);
  ClosesWithMainWindow = true;
  BZmiz.OnClick = [this](TComponent*) { Close(); };
  // ProvedSkok tells the jumps apart by the sender. It takes a sender other than BJmeno or
  // BHodnoty as a bookmark, so the double click on the list needs no branch of its own.
  for (TButton* button : { &BJmeno, &BHodnoty, &GZalozky.BZalozka }) button->OnClick = DO(ProvedSkok);
  GZalozky.LBZalozky.OnDblClick = DO(ProvedSkok);
  GZalozky.BPridatZalozku.OnClick = DO(BPridatZalozkuClick);
  GZalozky.BSmazatZalozku.OnClick = DO(BSmazatZalozkuClick);

  PMJmeno.Add("VynulujJmeno", "Vynuluj pole", [this](TComponent*) { EJmeno.SetText(""); });
  PMJmeno.Add("AktualniJmeno", "Nastav aktuální", [this](TComponent*) { EJmeno.SetText(DBJmeno.Text()); });
  PMHodnoty.Add("VynulujHodnoty", "Vynuluj pole", [this](TComponent*) { ClearFrom(1); });
  PMHodnoty.Add("AktualniHodnoty", "Nastav aktuální", [this](TComponent*) { ShowCurrentRow(); });
  EJmeno.PopupMenu = &PMJmeno;
  EJmeno.OnChange = [this](TComponent*) { LNenalezeno.SetCaption(""); };
  for (int i = 1; i <= 4; ++i) {
    Edit[i].PopupMenu = &PMHodnoty;
    Edit[i].OnChange = Combo[i].OnChange = [this, i](TComponent*) {
      // A new value in field 2 makes those in 3 and 4 stale, and they would narrow the search, so
      // they are emptied. following_ keeps values set by code from doing the same.
      if (!following_) ClearFrom(i + 1);
    };
    Tlacitko[i].SetHint("Výběr z číselníku");
    Tlacitko[i].OnClick = [this, i](TComponent*) { PickValue(i); };
    DBText[i].SetDataSource(&DataSource1);
  }
  DBJmeno.SetDataSource(&DataSource1);
  DataSource1.OnDataChange = [this](Field* field) {
    // A null field means that more than a single value has changed, such as a move to another
    // record. While the window is hidden this is skipped; OnActivate catches up.
    if (!field && Visible()) ShowCurrentRow();
  };
  OnActivate = [this] {
    ShowCurrentRow();
    EJmeno.SetFocus();
  };
  OnKeyDown = [this](TComponent*, KeyStroke& key) {
    if (key.Code == keyF9) TFOkna::Ukaz(this);
  };
}

TFSkok& TFSkok::The() {
  static TFSkok* const window = new TFSkok;
  return *window;
}

bool MayJumpIn(Dataset& list) {
  const Field* name = list.FindField(NameField());
  return !Studies() || (name && CurrentRights.MayReadGroup(name->Group));
}

void ShowJumpWindow(Dataset& list) {
  if (!MayJumpIn(list)) return;
  TFSkok::The().NapojNaData(list);
  TFSkok::The().Show();
}

// ---- what the window offers for a list

void TFSkok::NapojNaData(Dataset& list) {
  sort_.clear();
  const QStringList& lines = CurrentFilters[CurrentAgendaTable].AktualniPolozkyTrideni;
  // Once false, either flag stays false for the lines that follow. So sort_ holds an unbroken run
  // from the first line, and row i of the controls belongs to sort_[i - 1].
  bool readable = true, named = true;
  for (int i = 1; i <= 4; ++i) {
    const QString line = lines.value(i - 1);
    // A line has the caption in its first 40 characters, the code list in columns 47 to 54 and the
    // sort expression from 55. "SSTAV DESC NULLS LAST" thus becomes the column SSTAV, with STAV as
    // its code list.
    const QString column = StripSortKeywords(CopyFrom(line, 55)).trimmed();
    const Field* field = list.FindField(column);
    if (Studies() && field && !CurrentRights.MayReadGroup(field->Group)) readable = false;
    const QString codes = line.mid(46, 8).trimmed();
    const Kind way = codes.isEmpty() ? Kind::Free : IsCachedCodeList(codes) ? Kind::Held : Kind::Picked;
    named = named && field;  // a sort by an expression has no field to search in
    const bool used = readable && named;
    if (used) sort_.push_back({ way, codes, column });
    Lnazev[i].SetText(line.left(40).trimmed());
    DBText[i].DataField = used ? column : "-";
    SetVisible({ Lnazev[i], DBText[i] }, used);
    Edit[i].SetVisible(used && way != Kind::Held);
    Edit[i].SetLetters(way == Kind::Picked ? Letters::Upper : Letters::AsTyped);
    Combo[i].SetVisible(used && way == Kind::Held);
    LHodnota[i].SetVisible(used && way != Kind::Free);
    Tlacitko[i].SetVisible(used && way == Kind::Picked);
    if (used && way == Kind::Held) FillCodeListCombo(Combo[i], { .Table = codes });
  }
  // One column that may not be read closes the whole search by sort, also for the columns before
  // it; an expression only ends the run there.
  if (!readable) sort_.clear();
  GroupBox1.SetVisible(!sort_.empty());

  // Without the key column the jumps by name and by bookmark are switched off, while the one by
  // sort values does not depend on it.
  const bool keyed = list.FindField(KeyField());
  DBJmeno.DataField = NameField();
  DBJmeno.SetVisible(keyed);
  BJmeno.SetEnabled(keyed);
  GZalozky.BZalozka.SetEnabled(keyed);
  DataSource1.Attach(&list);
  ShowCurrentRow();
}

void TFSkok::ShowCurrentRow() {
  LNenalezeno.SetCaption("");
  Dataset* list = DataSource1.Data();
  if (!list || !list->Active() || list->Empty()) return;
  following_ = true;
  const auto done = qScopeGuard([this] { following_ = false; });
  for (int i = 1; i <= int(sort_.size()); ++i) {
    const SortField& sort = sort_[size_t(i - 1)];
    const Field* field = list->FindField(sort.Column);
    const QString value = field ? field->Text() : QString();
    if (sort.Way != Kind::Free) LHodnota[i].SetText(GetCodeName(sort.CodeList, value));
    if (sort.Way == Kind::Held) {
      SelectComboCode(sort.CodeList, value, Combo[i]);
    } else {
      Edit[i].SetText(value);
    }
  }
}

void TFSkok::ClearFrom(int number) {
  following_ = true;
  const auto done = qScopeGuard([this] { following_ = false; });
  for (int i = number; i <= 4; ++i) {
    Edit[i].SetText("");
    Combo[i].SetItemIndex(-1);
    LHodnota[i].SetText("");
  }
}

void TFSkok::PickValue(int number) {
  // The button can be reached only in a row with an entry in sort_, so the index is within range.
  PickCodeWithFacultyControl({ .Table = sort_[size_t(number - 1)].CodeList, .Code = Edit[number].Text() },
                             { .CodeEdit = &Edit[number], .NameEdit = nullptr });
}

// ---- jumping

// People type names as they come: "novak" finds Novák.
static QString Folded(const QString& text) { return RemoveDiacritics(text).toCaseFolded(); }

// The list still stands on the record of before, and the next command would work on it: also that of somebody who looks
// at his paper.
void TFSkok::TellNotFound(TComponent* sender) {
  ShowMsg("Nenalezeno");
  // Set after the message, because a new activation runs ShowCurrentRow, which empties the label.
  LNenalezeno.SetCaption("Nenalezeno");
  // A failed bookmark also leads to the surname. If the first sort field is a combo box, Edit[1]
  // is hidden and the focus stays where it was.
  TEdit& typed = sender == &BHodnoty ? Edit[1] : EJmeno;
  if (!typed.CanFocus()) return;
  typed.SetFocus();
  typed.SelectAll();
}

void TFSkok::ProvedSkok(TComponent* sender) {
  Dataset* list = DataSource1.Data();
  if (!list || !list->Active()) return Beep();
  LNenalezeno.SetCaption("");
  // By default the search runs down from row 0. RBDalsi starts one row behind the current one,
  // RBPosledni goes up from the end: with 200 rows from 199 by -1. These radio buttons count only
  // for the jump by name.
  int row = 0, step = 1;
  std::function<bool()> matches;
  if (sender == &BJmeno) {
    if (RBDalsi.Checked()) row = list->Row() + 1;
    if (RBPosledni.Checked()) std::tie(row, step) = std::pair(list->Count() - 1, -1);
    // The wanted text is folded once, the field is read anew for each row. An empty text fits the
    // first row tried, unless RBStejne is chosen.
    matches = [this, wanted = Folded(EJmeno.Text()), &name = (*list)[NameField()]] {
      const QString text = Folded(name.Text());
      return RBObsahuje.Checked() ? text.contains(wanted)
             : RBStejne.Checked() ? text == wanted
                                  : text.startsWith(wanted);
    };
  } else if (sender == &BHodnoty) {
    std::vector<std::pair<Field*, QString>> wanted;
    for (int i = 1; i <= int(sort_.size()); ++i) {
      const SortField& sort = sort_[size_t(i - 1)];
      const QString value = sort.Way == Kind::Held ? GetComboCode(sort.CodeList, Combo[i]) : Edit[i].Text();
      // Empty values set no condition. If all are empty, all_of holds at once and the jump goes to
      // the first row.
      if (Field* field = list->FindField(sort.Column); field && !value.isEmpty())
        wanted.push_back({ field, Folded(value) });
    }
    matches = [wanted] {
      return std::all_of(wanted.begin(), wanted.end(),
                         [](const auto& part) { return Folded(part.first->Text()).startsWith(part.second); });
    };
  } else {
    const QString bookmark = GZalozky.LBZalozky.SelectedItem();
    bool number = false;
    const int key = CopyFrom(bookmark, kKeyColumn).trimmed().toInt(&number);
    if (!number) return Beep();
    if (!IsOfThisAgenda(bookmark)) return TellNotFound(sender);
    matches = [key, &field = (*list)[KeyField()]] { return field.AsInt() == key; };
  }
  const auto found = [&] {
    // matches reads its fields at this row only within the scope; the list itself moves with GoTo,
    // after a hit.
    const Dataset::RowScope scope(*list, row);
    return matches();
  };
  while (row >= 0 && row < list->Count() && !found()) row += step;
  if (row < 0 || row >= list->Count()) return TellNotFound(sender);
  list->GoTo(row);
  GoOnFromHere();
}

void TFSkok::BPridatZalozkuClick(TComponent*) {
  TListBox& bookmarks = GZalozky.LBZalozky;
  try {
    Dataset* list = DataSource1.Data();
    if (!list || list->Empty()) return Beep();
    bookmarks.Add(FormatJumpListRow(*list));
    bookmarks.SetItemIndex(bookmarks.Count() - 1);
  } catch (const Error&) {  // a list without these columns
    Beep();
  }
}

void TFSkok::BSmazatZalozkuClick(TComponent*) {
  TListBox& bookmarks = GZalozky.LBZalozky;
  const int index = bookmarks.ItemIndex();
  if (index < 0) return;
  bookmarks.Remove(index);
  // The selection stays at the same place: of three lines, removing index 2 leaves 1 selected;
  // removing the only line leaves -1, none.
  bookmarks.SetItemIndex(std::min(index, bookmarks.Count() - 1));
}

static const Picture picture("FSkok", [](const QString&) {
  CurrentFilters[tbSTUD].AktualniPolozkyTrideni = { QString("Příjmení").leftJustified(54) + "SPRIJMENI",
                                                    QString("Stav studia").leftJustified(46) +
                                                        "STAV    SSTAV DESC NULLS LAST",
                                                    QString("Obor").leftJustified(46) + "OBOR    SOBOR" };
  // Static, because the window stays attached to the list after this function has returned.
  static Query list;
  list.SetSql(
      R"(
        select S.SIDENT, O.OPRIJMENI as SPRIJMENI, O.OJMENO as SJMENO, S.SSTAV, S.SSKR, S.SOBOR, S.SROC, S.SREF
          from STUDIUM S
          join OSOBA O on O.OIDENT = S.SOIDENT
         order by 2)");
  list.Open();
  TFSkok& window = TFSkok::The();
  window.NapojNaData(list);
  for (int i = 0; i < 3; ++i, list.Next()) window.BPridatZalozkuClick();
  return &window;
});

static const Picture bookmarks("Zalozky", Picture::All().at("FSkok"));  // it is docked there
