/*
 * Shows one code table as a filtered list and hands back the row, or the several rows, that the
 * user takes. Choose runs the whole course: Open reads the columns, prepares the window and runs
 * the first query; then comes the modal window, and then the results and filter texts go into the
 * request. The list is read in FilterCodeList, which makes the SELECT from the state of the
 * controls, opens rows_ again and looks for the row that was current. With several codes, codes_,
 * selected_ and marked_ hold one choice in three forms, and ShowSelected must follow a change of
 * codes_.
 */
#include "domain/codelists/picker_window.h"

#include "common/forms/grid_columns_and_drawing.h"
#include "common/sql/sql_execution.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/codelists/picker_statement.h"
#include "platform/house.h"
#include "platform/ui/pictures.h"
#include "shell/message_window.h"

TFNum::TFNum() : TVanteroForm("FNum", "Výběr z číselníku") {
  Body({ In(pVyber, { Lines({ { LZacKod("Kód začíná"), EZacKod, LVNazvu("Název obsahuje"), EVNazvu },
                              { LDalsiPole("Další pole"), cbDalsiPole, LZacDalsi, EZacDalsi },
                              { LFakulta("Fakulta"), cbFakulta } }),
                      Flow({ ChBOblibene("Jen nejpoužívanější záznamy"), ChBNeplatne("I neplatné záznamy"),
                             ChBPresne("Rozlišení diakritiky, malých a velkých písmen"),
                             cbAktivni("Pamatovat filtr pro příště"), Spring, BVyber("&Výběr") }),
                      Row({ ChBVsechnyPolozky("Vybrat ze všech položek číselníku"), LFiltrovanaData, Spring }) }),
         Fill(Row({ Fill(gFNUM),
                    In(pnSelectedKod,
                       { Row({ Label("Vybrané hodnoty"), Spring, bPred, bDalsi }), Fill(lbVyber),
                         Button1("Uložit do výběru"), BitBtn2("Uložit všechno do výběru"), Button2("Odebrat z výběru"),
                         Button3("Nulovat výběr") }) })),
         In(pMemo, { mMemoText }),
         Flow({ chbKopieStandard("Kopie dat aktuálního záznamu"),
                chbKopieBeh("Kopie dat aktuálního záznamu (2. běh)"),
                chbKopieStaz("Kopie dat aktuálního záznamu (stáž / DZS MŠMT)"),
                chbKopieDopln("Kopie pro doplňovací řízení") }),
         Buttons({ LVybKod("Původní hodnota"), EVybNazev, bPopTypOmez("Omezení poplatku"), bNovy("Nová řádka"),
                   bNovaJinak("Nová řádka"), BEdit("&Prohlížení/Oprava") },
                 { In(PVyb, { Row({ BNic("Nic"), BOkPlus("OK +"), BOk("&OK"), BNavrat("Návrat") }) }),
                   BZmizV("&Zmiz"), BZmiz("Zmiz") }) },
       1184, 547);
  gFNUM.SetDataSource(&source_);
  gFNUM.SetRowSelect(true);
  // The memo hangs on the same source as the grid, so it shows the text of the row under the
  // cursor.
  mMemoText.SetDataSource(&source_);
  mMemoText.DataField = "TEXT";
  EZacKod.SetLetters(Letters::Upper);
  EZacKod.SetWidth(160);
  cbDalsiPole.SetWidth(160);
  cbFakulta.SetCharacters(50);
  EVybNazev.SetWidth(320);
  EVybNazev.SetReadOnly(true);
  EVybNazev.SetTabStop(false);
  LFiltrovanaData.SetBold();
  LFiltrovanaData.SetCaption("Pozor, nastaven filtr pro snazší výběr. Filtr zrušíte volbou \"" +
                             ChBVsechnyPolozky.Caption() + "\"");
  cbAktivni.SetChecked(true);
  BOk.SetDefault(true);
  // These buttons bring mrOk by themselves. BOkClick only has to take it back with mrNone when it
  // refuses the choice.
  BOk.ModalResult = BOkPlus.ModalResult = BNic.ModalResult = mrOk;
  for (TBitBtn* button : { &BNavrat, &BZmizV, &BZmiz }) {
    button->SetCancel(true);
    button->ModalResult = mrCancel;
  }
  for (TButton* button : { &Button1, &Button2, &Button3, &BitBtn2 }) button->SetMinWidth(180);
  bPred.SetSymbol(Symbol::Up);
  bDalsi.SetSymbol(Symbol::Down);
  bPred.SetHint("Skok na předchozí vybraný kód");
  bDalsi.SetHint("Skok na další vybraný kód");

  for (TControl* filter : std::initializer_list<TControl*>{ &EZacKod, &EVNazvu, &EZacDalsi, &cbFakulta, &cbDalsiPole })
    filter->OnChange = [this](TComponent*) { FilterChanged(); };
  for (TCheckBox* filter : { &ChBPresne, &ChBOblibene, &ChBNeplatne, &ChBVsechnyPolozky })
    filter->OnClick = [this](TComponent*) { FilterChanged(); };
  // Up and Down in these fields move the row of the list, so the user can type and choose without
  // leaving the field.
  for (TControl* filter : std::initializer_list<TControl*>{ &EZacKod, &EVNazvu, &EZacDalsi, &cbFakulta })
    filter->OnKeyDown = [this](TComponent*, KeyStroke& key) { KeyOvladaniDB(key); };
  // Off until a filter changes. Each change starts the half second again, so a word typed quickly
  // costs one query and not one for each letter.
  TimerFiltr.SetEnabled(false);
  TimerFiltr.SetInterval(500);
  TimerFiltr.OnTimer = DO(BVyberClick);
  ON(BVyber, Click);
  ON(BNic, Click);
  ON(BOk, Click);
  BOkPlus.OnClick = DO(BOkClick);
  EVybNazev.OnClick = [this](TComponent*) { GoToStart(); };
  gFNUM.OnCellStyle = [this](Field& field, CellStyle& style) { gFNUMDrawColumnCell(field, style); };
  gFNUM.OnKeyPress = [this](TComponent*, QChar& character) { gFNUMKeyPress(character); };
  gFNUM.OnTitleClick = [this](GridColumn& column) { gFNUMTitleClick(column); };
  // Through the button rather than BOkClick directly: the window then closes with the button's
  // mrOk, and BOkClick recognises the sender. Where the panel with the buttons is hidden, a double
  // click chooses nothing.
  gFNUM.OnDblClick = [this](TComponent*) {
    if (several_) {
      ToggleSelectedCode();
    } else if (PVyb.Visible()) {
      BOk.Click();
    }
  };
  OnCloseQuery = [this] { return FormCloseQuery(); };
  // Enter in a row that is being edited closes the window without BOkClick; FormCloseQuery then
  // posts the row. The code is zeroed so that the default button does not get the same key.
  OnKeyDown = [this](TComponent*, KeyStroke& key) {
    if (key.Code != keyEnter || !key.Plain() || !rows_.Editing()) return;
    key.Code = 0;
    ModalResult = mrOk;
  };

  Button1.OnClick = [this](TComponent*) {
    AddSelected();
    ShowSelected();
  };
  // AddSelected works on the current row, so the scope steps to each row in turn and puts the
  // cursor back afterwards. The list is shown once at the end, not after each row.
  BitBtn2.OnClick = [this](TComponent*) {
    for (int row = 0; row < rows_.Count(); ++row) {
      const Dataset::RowScope at(rows_, row);
      AddSelected();
    }
    ShowSelected();
  };
  Button2.OnClick = lbVyber.OnDblClick = [this](TComponent*) { RemoveSelected(lbVyber.ItemIndex()); };
  // marked_ is not cleared here because ShowSelected builds it again from codes_.
  Button3.OnClick = [this](TComponent*) {
    codes_.clear();
    selected_.clear();
    ShowSelected();
  };
  bPred.OnClick = [this](TComponent*) { GoToSelected(-1); };
  bDalsi.OnClick = [this](TComponent*) { GoToSelected(1); };

  bNovy.OnClick = [this](TComponent*) { BEditClick(*this, MaintenanceCommand::NewRow); };
  bNovaJinak.OnClick = [this](TComponent*) { BEditClick(*this, MaintenanceCommand::NewOutsideParameters); };
  BEdit.OnClick = [this](TComponent*) { BEditClick(*this, MaintenanceCommand::Edit); };
  bPopTypOmez.OnClick = [this](TComponent*) { bPopTypOmezClick(*this); };
  // At most one kind of copy stays ticked. Unticking a box leaves the handler at its first line,
  // so clearing the others sets off no further changes.
  const std::initializer_list<TCheckBox*> copies = { &chbKopieStandard, &chbKopieBeh, &chbKopieStaz, &chbKopieDopln };
  for (TCheckBox* copy : copies) {
    copy->ShowHint = true;
    copy->OnClick = [this, copy](TComponent*) {
      if (!copy->Checked()) return;
      for (TCheckBox* other : { &chbKopieStandard, &chbKopieBeh, &chbKopieStaz, &chbKopieDopln }) {
        if (other != copy) other->SetChecked(false);
      }
    };
  }
  // Without a field the change concerns the whole row, such as a move to another one. A change in
  // a single field leaves the copy options as they are.
  source_.OnDataChange = [this](Field* field) {
    if (!field) ShowCopyOptions();
  };
}

// ---- opening

QSize TFNum::DesignedSize() const { return QSize(1184, 547) * Scale(); }

bool TFNum::Open(const PickerRequest& request) {
  table_ = request.Table.toUpper();
  // A picker opened above another one keeps the table of the first.
  if (Outermost.isEmpty()) Outermost = table_;
  rows_.Close();
  rows_.SetSql("select * from " + table_);
  rows_.Params.clear();
  try {
    // The statement is only described here, which makes the fields known. The first FilterCodeList
    // depends on it: it looks for NEPLATNOST and DDO before its own statement is run.
    rows_.Describe();
  } catch (const Error& error) {
    ShowMsg(error.Text);
    return false;
  }
  Prepare(request);
  if (!FilterCodeList({})) return false;
  ArrangeColumns();
  ShowStart();
  return true;
}

bool TFNum::Choose(PickerRequest& request) {
  // Whether this picker is the first is found out here, before Open fills Outermost. The guard
  // clears it on the early return too, while a nested picker leaves it alone.
  const auto forget = qScopeGuard([first = Outermost.isEmpty()] {
    if (first) Outermost.clear();
  });
  if (!Open(request)) return false;
  const bool chosen = ShowModal() == mrOk;
  if (chosen) {
    request.Code = chosen_;
    request.Name = chosenName_;
    // Written only after OK, so a cancelled choice leaves the caller's list as it was.
    if (several_) *request.Selected = selected_;
  }
  // The filters go back to the caller after a cancel as well. A caller that sent the word
  // VratFakultu as the third filter gets the chosen faculty in its place, not the text of the
  // further column.
  request.ExactMatch = ChBPresne.Checked();
  request.CodeFilter = EZacKod.Text();
  request.NameFilter = EVNazvu.Text();
  request.ThirdFilter = request.ThirdFilter.compare("VratFakultu", Qt::CaseInsensitive) == 0
                            ? GetComboCode("FAK", cbFakulta)
                            : EZacDalsi.Text();
  GetGridLayoutStrings(gFNUM, layout_);
  rows_.Close();
  SaveCodeListWindowSettings(*this, table_, layout_);
  return chosen;
}

// ---- the list

void TFNum::FilterChanged() {
  // Texts filled in before the window is shown start no query; Open runs the first one itself.
  if (Visible()) TimerFiltr.Restart();
}

void TFNum::BVyberClick(TComponent*) { ReadAgain(rows_.Active() && !rows_.Empty() ? Code() : QString()); }

// The row that was made or corrected is the one that the user takes next, so no search may hide it.
void TFNum::Rebuild(const QString& code) {
  // The first reading keeps the filters. They are given up only if it does not end on the wanted
  // row; the faculty, the caller's restriction and the choice about invalid rows stay even then.
  ReadAgain(code);
  if (code.isEmpty() || !rows_.Active() || (!rows_.Empty() && Code() == code)) return;
  // Emptying the fields may start the timer. The second reading stops it in FilterCodeList, so no
  // third query follows.
  for (TEdit* search : { &EZacKod, &EVNazvu, &EZacDalsi }) search->SetText({});
  ChBOblibene.SetChecked(false);
  ReadAgain(code);
}

void TFNum::ReadAgain(const QString& code) {
  // A new reading returns to the default order. gFNUMTitleClick therefore calls FilterCodeList
  // directly, or its own order would be lost here.
  sort_.clear();
  for (GridColumn* column : gFNUM.Columns()) column->SetTitleBold(false);
  FilterCodeList(code);
}

// False means that the query failed. ReadAgain does not pass this on, so Rebuild and BOkClick ask
// rows_.Active() after it.
bool TFNum::FilterCodeList(const QString& currentCode) {
  TimerFiltr.SetEnabled(false);
  LZacDalsi.SetCaption(cbDalsiPole.SelectedItem() + " obsahuje");
  // The box counts only while it is visible. A tick in a hidden box must not lift the caller's
  // restriction, nor would the user see why the list is longer.
  const bool lifted = ChBVsechnyPolozky.Visible() && ChBVsechnyPolozky.Checked();
  LFiltrovanaData.SetVisible(ChBVsechnyPolozky.Visible() && !lifted);
  // The hidden box for the most used rows counts as not ticked. In place, where the filter panel
  // is hidden, invalid rows are listed too, since the user could not ask for them. Validity is
  // filtered only if the table has both of its columns.
  const Where statement = PickerStatement({ .Table = table_,
                                            .Faculty = GetComboCode("FAK", cbFakulta),
                                            .OfFaculty = hasFaculty_,
                                            .HasValidity = rows_.FindField("NEPLATNOST") && rows_.FindField("DDO"),
                                            .CodeBegins = EZacKod.Text(),
                                            .NameHolds = EVNazvu.Text(),
                                            .Column = cbDalsiPole.Data(cbDalsiPole.ItemIndex()).toString(),
                                            .ColumnHolds = EZacDalsi.Text(),
                                            .Exact = ChBPresne.Checked(),
                                            .MostUsed = ChBOblibene.Visible() && ChBOblibene.Checked(),
                                            .AlsoInvalid = InPlace() || ChBNeplatne.Checked(),
                                            .Restriction = lifted ? Where() : restriction_,
                                            .OfProgrammes = table_ == "OBOR" && !InPlace(),
                                            .StartCode = start_,
                                            .ByName = byName_,
                                            .Sort = sort_ });
  // One code may stand in several rows, say 12 for two faculties, and the code alone would find
  // the first of them. The other key columns of the current row are added to tell them apart, and
  // they must be read before the Close below.
  QStringList key = { keyColumn_ }, texts = { currentCode };
  if (rows_.Active() && !rows_.Empty() && Code() == currentCode) {
    for (const QString& column : CodeTableKey(table_)) {
      if (column == keyColumn_ || !rows_.FindField(column)) continue;
      key << column;
      texts << rows_[column].Text();
    }
  }
  rows_.Close();
  rows_.SetSql(statement.Text);
  rows_.Params.clear();
  rows_.Bind(statement.Values);
  if (IsDebugAccount()) SaveDebugSql(rows_, "vyber z ciselniku_" + table_, "txt");
  if (!ExecQuery(rows_, { .Caption = "Chyba při práci s číselníkem" })) return false;
  // If no row has the whole key any more, for instance after a correction of its other columns,
  // the code alone decides.
  if (!currentCode.isEmpty() && !rows_.Locate(key, texts)) rows_.Locate({ keyColumn_ }, { currentCode });
  gFNUM.SetText(Searches()                              ? "Hledání nic neodpovídá."
                : lifted || restriction_.Text.isEmpty() ? "V číselníku nic není."
                                                        : "Tomu, co je už vyplněno, nic v číselníku neodpovídá.");
  bPopTypOmez.SetEnabled(!rows_.Empty());
  ShowCopyOptions();
  // The timer may run this in the middle of typing, so the focus stays in a filter field that has
  // it.
  const bool filtering = EZacKod.Focused() || EVNazvu.Focused() || EZacDalsi.Focused() || cbFakulta.Focused();
  if (Visible() && !filtering) gFNUM.SetFocus();
  return true;
}

// Spaces alone are no search, and neither are the faculty and the boxes. BOkClick needs this to
// tell a search without result from a list that is empty anyway.
bool TFNum::Searches() const { return !(EZacKod.Text() + EVNazvu.Text() + EZacDalsi.Text()).trimmed().isEmpty(); }

QString TFNum::Code() { return rows_[keyColumn_].Text(); }
QString TFNum::NameOfRow() { return rows_[nameColumn_].Text(); }

void TFNum::GoToStart() {
  if (!start_.isEmpty()) rows_.Locate({ keyColumn_ }, { start_ });
}

void TFNum::ShowStart() {
  // A starting code that the list does not hold still shows its name, looked up in the table, but
  // it is not taken as chosen and no row is coloured for it.
  const bool found = !start_.isEmpty() && rows_.Locate({ keyColumn_ }, { start_ });
  chosen_ = found ? start_ : QString();
  EVybNazev.SetText(found ? NameOfRow() : GetCodeName(table_, start_));
  EVNazvu.SetFocus();
  // The user goes on typing what he was given for; the text of his last search gives way to the first letter.
  if (filterGiven_) EVNazvu.SetCaret(int(EVNazvu.Text().size()));
  // In place the name field is hidden with its panel, so the list takes the keys.
  if (InPlace()) gFNUM.SetFocus();
}

// Never SQL here: it paints.
void TFNum::gFNUMDrawColumnCell(Field& field, CellStyle& style) {
  const QString code = Code();
  // An empty chosen_ means no choice; without that test a row with an empty code would be coloured
  // as chosen.
  if (several_ ? marked_.contains(code) : !chosen_.isEmpty() && code == chosen_)
    DrawColoredCell(field, style, several_ ? clYellow : clAqua);
  // Validity is drawn last and only in the key column, so the other cells still show the mark. The
  // last day counts as valid: with DDO of 30 June the colour comes on 1 July.
  if (field.Name != keyColumn_) return;
  const Field *invalid = rows_.FindField("NEPLATNOST"), *ends = rows_.FindField("DDO");
  if (invalid && !invalid->IsNull()) {
    DrawColoredCell(field, style, InvalidCodeColor);
  } else if (ends && !ends->IsNull() && Clock().date() > ends->AsDay()) {
    DrawColoredCell(field, style, ExpiredCodeColor);
  }
}

// A letter goes to the first row that does not stand before it.
void TFNum::gFNUMKeyPress(QChar& character) {
  // In a list that can be edited, letters belong to the cell. Control characters such as Enter and
  // Backspace are left alone as well.
  if (!rows_.ReadOnly || rows_.Empty() || character.unicode() < 20) return;
  if (several_ && character == ' ') return ToggleSelectedCode();
  const auto before = [&](int row) {
    const Dataset::RowScope at(rows_, row);
    return FirstLetterBefore(byName_ ? NameOfRow() : Code(), character);
  };
  // Back to a row before the letter, then forward to the first that is not. With A, B, D and the
  // letter C, it goes from D back to B and forward to D; from A straight on to D. If nothing
  // follows the letter, it ends on the last row. The rows must ascend by the compared column.
  int row = rows_.Row();
  while (row > 0 && !before(row)) --row;
  while (row + 1 < rows_.Count() && before(row)) ++row;
  rows_.GoTo(row);
}

void TFNum::gFNUMTitleClick(GridColumn& column) {
  if (rows_.Editing()) return;
  // Clicks on NAZEV give "NAZEV ASC", "NAZEV DESC" and "NAZEV ASC" again. The space after the name
  // keeps a column whose name only begins the same from counting as the sorted one.
  const QString field = column.FieldName,
                direction = sort_.startsWith(field + " ") && !sort_.contains(" DESC") ? " DESC" : " ASC";
  sort_ = field + direction;
  // Equal abbreviations are ordered by name in the same direction. The next click still finds "
  // DESC" in the longer text and turns both.
  if (field == "ZKRATKA" && table_.startsWith("VYSKOLA")) sort_ += ", NAZEV" + direction;
  FilterCodeList(rows_.Empty() ? QString() : Code());
  for (GridColumn* one : gFNUM.Columns()) one->SetTitleBold(one == &column);
}

// A key used here is zeroed so that the field does not act on it too; the others go on to the
// field untouched.
void TFNum::KeyOvladaniDB(KeyStroke& key) {
  if (!key.Plain() || !rows_.Active()) return;
  if (key.Code == keyUp) {
    rows_.Prior();
  } else if (key.Code == keyDown) {
    rows_.Next();
  } else if (key.Code == keyInsert && several_) {
    AddSelected();
    ShowSelected();
  } else {
    return;
  }
  key.Code = 0;
}

// ---- several codes

void TFNum::AddSelected() {
  // A code is taken once only. marked_ is extended at the end of this method, so a code repeated
  // within one run over the rows is caught before ShowSelected.
  if (rows_.Empty() || marked_.contains(Code())) return;
  const auto part = [this](const char* column, bool withoutKind = false) {
    return rows_[column].Text().mid(withoutKind ? 1 : 0);
  };
  QString key = Code();
  // These two tables give the caller a compound key in place of the code. An empty part still
  // leaves its asterisk, so each part keeps its position. The first character of STUPR and STUPR2
  // is left out: "B1" goes in as "1".
  if (extended_ && table_ == "AFDOP_BEZ_O")
    key = QStringList{ part("STUPR", true), part("STUPR2", true), part("OBOR1"),
                       part("OBOR2"),       part("JAZYK"),        part("AFID") }
              .join('*');
  if (extended_ && table_ == "AFDOP_S_O")
    key = QStringList{ part("FAKULTA"), part("DRUH"), part("FST"), part("KOD_OBOR"), part("DELKA"), part("AFID") }.join(
        '*');
  codes_ << Code();
  selected_ << key;
  marked_ << Code();
}

void TFNum::RemoveSelected(int index) {
  // Nothing selected in the list box gives -1. codes_ and selected_ run in parallel, so both lose
  // the same index.
  if (index < 0) return;
  codes_.removeAt(index);
  selected_.removeAt(index);
  ShowSelected();
}

void TFNum::ToggleSelectedCode() {
  if (rows_.Empty()) return;
  if (marked_.contains(Code())) return RemoveSelected(int(codes_.indexOf(Code())));
  AddSelected();
  ShowSelected();
}

void TFNum::ShowSelected() {
  // Set after a removal too: a user who has emptied the list means it, and BOkClick must not add
  // the current row for him.
  chooses_ = true;
  lbVyber.SetItems(codes_);
  marked_ = QSet<QString>(codes_.begin(), codes_.end());
  gFNUM.Repaint();
}

void TFNum::GoToSelected(int step) {
  const int count = rows_.Count();
  // Goes round the list once without the current row. Adding i * count keeps the remainder from
  // being negative: of 5 rows, from row 0 with step -1, it tries (0 - 1 + 5) % 5 = 4, then (0 - 2
  // + 10) % 5 = 3. With no row the loop does not start, so nothing is divided by zero.
  for (int i = 1; i < count; ++i) {
    const int row = (rows_.Row() + i * step + i * count) % count;
    const Dataset::RowScope at(rows_, row);
    if (marked_.contains(Code())) return rows_.GoTo(row);
  }
}

// ---- closing

void TFNum::BNicClick(TComponent*) { chosen_ = chosenName_ = QString(); }

bool TFNum::ConfirmRow() {
  if (several_) return true;
  const Field *invalid = rows_.FindField("NEPLATNOST"), *ends = rows_.FindField("DDO");
  // An invalid row is refused unless it is the one the window was opened with, so an old value can
  // be confirmed again. An expired row only raises a question.
  if (Code() != start_ && invalid && !invalid->IsNull()) {
    ShowMsg("Vybrali jste neplatnou položku číselníku.");
    return false;
  }
  if (!ends || ends->IsNull() || Clock().date() <= ends->AsDay()) return true;
  return AskYesNo("Vybrali jste expirovanou položku číselníku. Chcete ji přesto použít", true);
}

void TFNum::BOkClick(TComponent* sender) {
  // Confirmed right after typing, the list does not show yet what was asked for: only a single answer may be taken
  // unseen.
  const bool unseen = TimerFiltr.Enabled();
  // The list is read now instead of waiting for the timer. This also stops the timer, which is why
  // its state was kept beforehand.
  if (unseen) BVyberClick(sender);
  // A search that has found nothing is no choice of nothing; that is "Nic".
  const bool foundNothing = rows_.Active() && rows_.Empty() && !several_ && Searches();
  // The next Enter, meant for the save, would take the first of them, and the next codes stand with the wrong records.
  if (unseen && rows_.Active() && rows_.Count() > 1) {
    ModalResult = mrNone;
    return void(ShowMsg("Hledání odpovídá více položek. Vyberte ze seznamu."));
  }
  // An empty list passes only if nothing was searched for, or several codes are being chosen, and
  // a value is not required. ConfirmRow comes last because it needs a row and may ask the user.
  if (!rows_.Active() || (unseen && rows_.Empty()) || (rows_.Empty() && required_) || foundNothing ||
      (!rows_.Empty() && !ConfirmRow())) {
    ModalResult = mrNone;
    if (foundNothing) Beep();
    return;
  }
  if (adds_ && !chooses_) AddSelected();  // none marked: the row, as in other pickers
  chosen_ = rows_.Empty() ? QString() : Code();
  // Where both buttons are offered, plain OK returns the code without the name, and OK + returns
  // both.
  chosenName_ = rows_.Empty() || (BOkPlus.Visible() && sender == &BOk) ? QString() : NameOfRow();
}

bool TFNum::FormCloseQuery() {
  if (rows_.Editing()) rows_.Post();  // a refused row keeps the window open
  TimerFiltr.SetEnabled(false);
  // The next opening offers the first further column again, where a text for another one would find nothing.
  const QString third = cbDalsiPole.ItemIndex() > 0 ? QString() : EZacDalsi.Text();
  // A filter that came from the caller is stored only if the user wants it remembered. Otherwise
  // the state is stored in either case, with the tick itself, so an unticked box is stored too.
  if (!filterGiven_ || cbAktivni.Checked())
    SavePickerFilter(table_, { cbAktivni.Checked(), EZacKod.Text(), EVNazvu.Text(), third, ChBPresne.Checked(),
                               ChBNeplatne.Checked(), ChBOblibene.Checked(), ChBVsechnyPolozky.Checked() });
  return true;
}

// ---- maintenance

bool TFNum::FacultyInKey() const {
  return hasFaculty_ && QStringList{ "ATRIB", "HOD", "TRIDA", "RN_TYP", "NOBORFAK" }.contains(table_);
}

std::vector<std::pair<CopyKind, TCheckBox*>> TFNum::CopyBoxes() {
  return { { CopyKind::Standard, &chbKopieStandard },
           { CopyKind::SecondRun, &chbKopieBeh },
           { CopyKind::Stay, &chbKopieStaz },
           { CopyKind::Supplement, &chbKopieDopln } };
}

// A box may stay ticked while the current row disables it; it then counts as no copy, and works
// again on a row that allows it.
CopyKind TFNum::Copy() {
  for (const auto& [kind, box] : CopyBoxes()) {
    if (box->Visible() && box->Enabled() && box->Checked()) return kind;
  }
  return CopyKind::None;
}

void TFNum::ShowCopyOptions() {
  // Without the button for a new row there is nothing to copy into.
  if (!rows_.Active() || !bNovy.Visible()) return;
  const QSet<CopyKind> enabled = UpdateCopyOptions(*this);
  for (const auto& [kind, box] : CopyBoxes()) {
    box->SetEnabled(enabled.contains(kind));
    // An empty list has no row to copy from, so the tick goes as well.
    if (rows_.Empty()) box->SetChecked(false);
  }
}

static const Picture picture("FNum", [](const QString& key) {  // "ZEM 203": a table and a code
  PickerRequest request;
  request.Table = key.isEmpty() ? "ZEM" : key.section(' ', 0, 0);
  // The rest after the first space is the code, spaces included; a key without a space gives an
  // empty code.
  request.Code = key.section(' ', 1);
  FNum = new TFNum;
  FNum->Open(request);
  return FNum;
});
