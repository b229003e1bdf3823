/*
 * Lets the user find a saved query by name, keywords, faculties and favourites, change its text,
 * fill in its parameters and run it. A change of filter goes through Refresh, which reopens the
 * list, refills the keyword boxes and the five most used, and then lets DSelGridDataChange decide
 * whether the memo must be loaded. The stored query in shown_, its text in saved_ and the memo are
 * set together by NactiMemo; a difference between the memo and saved_ counts as an unsaved change.
 * Whatever would replace the memo therefore has to deal with such a change first.
 */
#include "domain/codelists/sql_vault_browser.h"

#include "common/program_kind.h"
#include "common/sql/sql_execution.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/codelists/query_result_window.h"
#include "domain/codelists/sql_vault_editor.h"
#include "domain/codelists/sql_vault_parameters.h"
#include "domain/codelists/sql_vault_queries.h"
#include "domain/codelists/vault_choice_window.h"
#include "domain/codelists/vault_parameter_panel.h"
#include "domain/validation/value_checks.h"
#include "platform/files/code_page.h"
#include "platform/files/file_bytes.h"
#include "platform/ui/list_view.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/message_window.h"
#include "shell/rights.h"
#include "shell/session_registration.h"
#include "shell/session_state.h"

namespace {
// The ground of the query text while it differs from what is stored.
constexpr Color kChanged = Color::Rgb(225, 230, 255);

// The grid may already stand on another row than shown_, so code that saves or compares uses
// shown_, while code that starts something new from the list uses Current().
struct TFSelecty_vyber : TVanteroForm {
  UI(TLabel, LFiltr, LKlic, LFakulty, LTop5, LPopis, LDotaz)
  UI(TEdit, edTextFilter, edFakulty)
  UI(TComboBox, cbKlic1, cbKlic2, cbKlic3)
  UI(TCheckBox, cbNeKlic, cbOblibene)
  UI(TButton, bFakulta, bObnova)
  UI(TDBGrid, dbgSelecty)
  UI(TListView, lvTop5)
  UI(TMemo, mPopis)
  UI(TButton, bOprava, bNovy, bKopie, bNovySoubor, bDoSouboru, bOblibene, bSmazat)
  UI(TMemo, mDotazVyber)
  VaultParameterPanel Parameters;
  UI(TButton, bZmena, bbSpustit, bZmiz)
  TFSelecty_vyber();

 private:
  // Empty when the list is not open or has no rows, which the rest of the window takes as "no
  // query".
  QString Current() { return list_.Active() && !list_.Empty() ? list_["SELID"].Text() : QString(); }
  std::array<TComboBox*, 3> KeywordCombos() { return { &cbKlic1, &cbKlic2, &cbKlic3 }; }
  VaultFilter Filter();

  // The list
  void Refresh(const QString& standOn);
  void FillKeywords(VaultFilter filter);
  void FillMostUsed();
  void KeywordChosen(int number);
  void ChooseFaculties();
  void ShowFaculties();

  // The current query
  void DSelGridDataChange();
  void NactiMemo();
  void ShowState();
  bool Changed() const { return !shown_.Id.isEmpty() && mDotazVyber.Text() != saved_; }
  bool AskToSave();
  void AskToSaveLater();
  static bool Save(SavedQuery& query, const QStringList& text);

  void Edit(const VaultEdit& edit);
  void bNovySouborClick();
  void bSmazatClick(TComponent* sender);
  void bDoSouboruClick(TComponent* sender);
  void bbSpustitClick(TComponent* sender);

  TOraQuery list_{ "QSelGrid" };
  DataSource source_{ &list_ };
  QStringList faculties_;
  SavedQuery shown_;  // as it is stored
  QString saved_;     // its text as the memo shows it
  // True while Refresh rebuilds the lists; the handlers of the grid and of lvTop5 then ignore the
  // moves that this causes.
  bool refreshing_ = false;
};
}  // namespace

TFSelecty_vyber::TFSelecty_vyber() : TVanteroForm("FSelecty_vyber", "SQL Vault") {
  Body({ Lines({ { LFiltr("&Název obsahuje"), edTextFilter, LKlic("&Klíčová slova"), cbKlic1, cbKlic2, cbKlic3 },
                 { LFakulty("Fakulty"), edFakulty, bFakulta("&Fakulty..."), Label(""), cbNeKlic("&Bez klíčových slov"),
                   cbOblibene("Ob&líbené"), Spring, bObnova("Obnova filtru") } }),
         Fill(Row({ Fill(dbgSelecty),
                    Col({ LTop5("&5 nejpoužívanějších dotazů"), lvTop5, LPopis("&Popis dotazu"), Fill(mPopis) }) })),
         Flow({ bOprava("&Oprava"), bNovy("No&vý"), bKopie("Kop&ie"), bSmazat("S&mazat"),
                bNovySoubor("Načíst dotaz ze so&uboru"), bDoSouboru("Uložit do soubo&ru"), Spring,
                bOblibene("Přid&at do oblíbených") }),
         Fill(Row({ Fill(Col({ LDotaz("&Text dotazu"), Fill(mDotazVyber) })), Parameters.Layout() })),
         Buttons({ bZmena("Uložit změn&y") }, { bbSpustit("&Spustit dotaz"), bZmiz("&Zmiz") }) },
       1100, 700);
  dbgSelecty.AddColumn("NAZEV", "Název dotazu", 280);
  dbgSelecty.AddColumn("POPIS", "Popis", 440);
  dbgSelecty.SetRowSelect(true);
  dbgSelecty.SetDataSource(&source_);
  list_.ReadOnly = true;
  lvTop5.AddColumn("ID", 50, Align::Right);
  lvTop5.AddColumn("Název dotazu", 240);
  lvTop5.SetWidth(320);
  lvTop5.SetHeight(142);
  mPopis.SetReadOnly(true);
  for (TComboBox* combo : KeywordCombos()) combo->SetCharacters(16);
  edFakulty.SetReadOnly(true);
  edFakulty.SetTabStop(false);
  edFakulty.SetPrompt("všechny");
  mDotazVyber.SetWordWrap(false);
  mDotazVyber.SetFont({ .Family = "Courier New", .Size = 8 });
  bZmiz.ModalResult = mrCancel;

  const bool creates = CurrentRights.akCreaSelect, wholeUniversity = WorksForWholeInstallation();
  for (TButton* button : { &bSmazat, &bKopie, &bNovy, &bNovySoubor, &bOprava, &bZmena }) button->SetVisible(creates);
  mDotazVyber.SetReadOnly(!creates);
  bObnova.SetVisible(IsDebugAccount());
  // With several faculties, only a user who both works for the whole installation and may create
  // queries can choose among them; others stay on CurrentFaculty. With a single faculty nothing is
  // fixed, faculties_ stays empty and the box shows its prompt.
  const bool fixedFaculty = IsMultiFaculty && !(wholeUniversity && creates);
  bFakulta.SetVisible(!fixedFaculty);
  if (fixedFaculty) faculties_ = { CurrentFaculty };
  ShowFaculties();
  // Set before the handlers below are attached, so that restoring the boxes starts no Refresh; the
  // one at the end of the constructor reads them.
  cbNeKlic.SetChecked(SqlVaultInfo.NeKlic == "T");
  cbOblibene.SetChecked(SqlVaultInfo.Oblibene == "T");

  edTextFilter.OnChange = bObnova.OnClick = [this](TComponent*) { Refresh(Current()); };
  edTextFilter.OnKeyDown = [this](TComponent*, KeyStroke& key) {  // the list moves while the name is typed
    if ((key.Code != keyDown && key.Code != keyUp) || !key.Plain()) return;
    key.Code == keyDown ? list_.Next() : list_.Prior();
    // The key is used up here, or the edit box would act on it too.
    key.Code = 0;
  };
  for (int i = 0; i < 3; ++i) {
    KeywordCombos()[size_t(i)]->OnChange = [this, i](TComponent*) { KeywordChosen(i); };
  }
  cbNeKlic.OnClick = cbOblibene.OnClick = [this](TComponent*) { KeywordChosen(-1); };
  bFakulta.OnClick = [this](TComponent*) { ChooseFaculties(); };
  lvTop5.OnSelect = [this](ListItem* item) {
    if (!item || refreshing_) return;
    const QString id = item->Text(0);
    if (list_.Locate({ "SELID" }, { id })) return;
    // Emptying the text filter leads to Refresh, which clears lvTop5, and that must not happen
    // inside its own select event. So the step waits, keeps its own copy of the id and gives up if
    // the window has closed meanwhile.
    Later([this, alive = Life(), id] {  // hidden by the text filter
      if (alive.expired()) return;
      edTextFilter.SetText("");
      list_.Locate({ "SELID" }, { id });
    });
  };
  source_.OnDataChange = [this](Field* field) {
    // Refresh moves the list several times but calls DSelGridDataChange itself once, when the list
    // stands where it should.
    if (!field && !refreshing_) DSelGridDataChange();
  };

  mDotazVyber.OnChange = [this](TComponent*) { ShowState(); };
  Parameters.bDefault.OnClick = [this](TComponent*) { Parameters.Show(mDotazVyber.Lines()); };
  bZmena.OnClick = [this](TComponent*) {
    // Read again after saving, so that saved_ catches up with the memo and the change mark goes
    // out.
    if (Save(shown_, mDotazVyber.Lines())) NactiMemo();
  };

  bOprava.OnClick = [this](TComponent*) { Edit({ .Query = Current() }); };
  bNovy.OnClick = [this](TComponent*) { Edit({}); };
  bKopie.OnClick = [this](TComponent*) { Edit({ .CopyOf = Current() }); };
  bNovySoubor.OnClick = [this](TComponent*) { bNovySouborClick(); };
  bOblibene.OnClick = [this](TComponent*) {
    // The stored flag is turned round: 0 becomes a favourite, anything else stops being one. The
    // list is reopened because both the caption of the button and the favourites filter depend on
    // it.
    if (SetVaultFavourite(Current(), list_["OBLIBENY"].AsInt() == 0)) Refresh(Current());
  };
  ON(bSmazat, Click);
  ON(bDoSouboru, Click);
  ON(bbSpustit, Click);
  OnCloseQuery = [this] {
    if (!AskToSave()) return false;
    SqlVaultInfo.NeKlic = cbNeKlic.Checked() ? "T" : "F";
    SqlVaultInfo.Oblibene = cbOblibene.Checked() ? "T" : "F";
    return true;
  };
  Refresh({});
}

// ---- the list

VaultFilter TFSelecty_vyber::Filter() {
  VaultFilter filter{ .Faculties = faculties_,
                      .WithoutKeywords = cbNeKlic.Checked(),
                      .Favourites = cbOblibene.Checked() };
  for (const TComboBox* combo : KeywordCombos()) {
    // Row 0 is the blank one and -1 means no choice, so only rows from 1 on narrow the list.
    if (combo->ItemIndex() > 0) filter.Keywords << combo->Data(combo->ItemIndex()).toString();
  }
  return filter;
}

void TFSelecty_vyber::Refresh(const QString& standOn) {
  {
    refreshing_ = true;
    const auto done = qScopeGuard([this] { refreshing_ = false; });
    // Declared after the guard and so released before it: what the list signals on release still
    // finds refreshing_ true.
    const Dataset::Hold still(list_);
    VaultFilter filter = Filter();
    FillKeywords(filter);
    // Added only after the keyword boxes are filled, so the typed name narrows the list but
    // neither the keywords offered nor the most used queries.
    filter.NameHolds = edTextFilter.Text();
    if (OpenVaultList(list_, filter) && !standOn.isEmpty()) list_.Locate({ "SELID" }, { standOn });
    FillMostUsed();
  }
  DSelGridDataChange();
}

// Each box offers what further narrows the choice before it.
void TFSelecty_vyber::FillKeywords(VaultFilter filter) {
  // The filter is a copy whose keywords are taken out and put back one by one. With A and B
  // chosen, the first box is filled without any keyword, the second with A and the third with A
  // and B. With nothing chosen only the first box is enabled, since a box needs a choice in each
  // box before it.
  const QStringList chosen = std::exchange(filter.Keywords, {});
  for (int i = 0; i < 3; ++i) {
    TComboBox& combo = *KeywordCombos()[size_t(i)];
    const QString name = combo.ItemIndex() > 0 ? combo.SelectedItem() : QString();
    const bool offers = i <= chosen.size();
    combo.SetItems({ "" });
    combo.SetItemIndex(0);
    combo.SetEnabled(offers && !filter.WithoutKeywords);
    if (!combo.Enabled()) continue;
    Query keywords;
    if (!OpenVaultKeywords(keywords, filter)) return;
    int index = 0;
    for (; !keywords.Eof(); keywords.Next()) {
      combo.Add(keywords["NAZEV"].Text(), keywords["KOD"].Text());
      if (i < chosen.size() && keywords["KOD"].Text() == chosen[i]) index = combo.Count() - 1;
    }
    if (i < chosen.size()) {
      // Index 0 is the blank row, so 0 here means that the chosen keyword is no longer offered. It
      // is added under the name read before the box was emptied, so that a refresh does not
      // silently drop the user's choice.
      if (index == 0) combo.Add(name, chosen[i]);
      combo.SetItemIndex(index > 0 ? index : combo.Count() - 1);
      filter.Keywords << chosen[i];
    }
  }
}

void TFSelecty_vyber::FillMostUsed() {
  lvTop5.Clear();
  Query queries;
  if (!OpenMostUsedQueries(queries, Filter())) return;
  for (; !queries.Eof(); queries.Next()) lvTop5.Add({ queries["SELID"].Text(), queries["NAZEV"].Text() });
}

void TFSelecty_vyber::KeywordChosen(int number) {  // from 0; -1 = something that all keywords depend on
  // Later boxes were offered on the basis of the earlier ones, so their choices lapse: a change in
  // box 0 clears 1 and 2, a change in box 2 clears none, and -1 clears all three.
  for (int i = number + 1; i < 3; ++i) KeywordCombos()[size_t(i)]->SetItemIndex(-1);
  Refresh(Current());
}

void TFSelecty_vyber::ShowFaculties() {
  QStringList names;
  for (const QString& faculty : faculties_) names << faculty + " - " + GetCodeName("FAK", faculty);
  edFakulty.SetText(names.join(", "));
  edFakulty.Hint = names.join("\r\n");
  edFakulty.ShowHint = names.size() > 1;
}

void TFSelecty_vyber::ChooseFaculties() {
  Query all;
  all.SetSql("select KOD, NAZEV from FAK order by KOD");
  if (!ExecQuery(all, { .Caption = "Chyba při načítání fakult" })) return;
  VaultChoice choice{ .Caption = "Výběr fakult" };
  for (; !all.Eof(); all.Next())
    choice.Items.push_back({ all["NAZEV"].Text(), all["KOD"].Text(), faculties_.contains(all["KOD"].Text()) });
  if (ChooseForVault(choice) != VaultChoiceEnd::Chosen) return;
  // With nothing ticked the list ends up empty, which ShowFaculties leaves to the prompt of the
  // box.
  faculties_.clear();
  for (const VaultChoiceItem& item : choice.Items) {
    if (item.Ticked) faculties_ << item.Code;
  }
  ShowFaculties();
  Refresh(Current());
}

// ---- the current query

void TFSelecty_vyber::DSelGridDataChange() {
  if (!shown_.Id.isEmpty() && Current() == shown_.Id) return ShowState();  // what was typed stays
  // Must come before NactiMemo, which overwrites the shown_ and the memo text that the postponed
  // question copies.
  if (Changed()) AskToSaveLater();
  NactiMemo();
}

void TFSelecty_vyber::NactiMemo() {
  const QString id = Current();
  // If reading fails, the id is kept with an empty text, so the row counts as shown and is not
  // read again at each signal from the list.
  shown_ =
      id.isEmpty() ? SavedQuery() : ReadQuery(id, "Chyba načítání SQL dotazu do okna").value_or(SavedQuery{ .Id = id });
  // Detached while the text is set, or ShowState would compare the new text with the saved_ of the
  // previous query.
  const auto changed = std::exchange(mDotazVyber.OnChange, {});
  mDotazVyber.SetText(shown_.Text);
  mDotazVyber.OnChange = changed;
  mPopis.SetText(shown_.Description);
  // Taken back from the memo and not from shown_.Text, so that anything the memo alters in the
  // text does not pass for a change by the user.
  saved_ = mDotazVyber.Text();
  Parameters.Show(mDotazVyber.Lines());
  ShowState();
}

void TFSelecty_vyber::ShowState() {
  const bool any = !shown_.Id.isEmpty(), changed = Changed();
  mDotazVyber.SetGround(changed ? kChanged : clWindow);
  bZmena.SetEnabled(changed);
  // A copy is made from the stored query, so it has to wait until the typed text is saved or
  // dropped.
  bKopie.SetEnabled(any && !changed);
  bOblibene.SetCaption(any && list_["OBLIBENY"].AsInt() > 0 ? "Odebr&at z oblíbených" : "Přid&at do oblíbených");
  for (TButton* button : { &bOprava, &bbSpustit, &bDoSouboru, &bSmazat, &bOblibene }) button->SetEnabled(any);
}

// ---- saving, making, deleting

static bool WantsToSave(const QString& name) {
  return AskYesNo("Text dotazu \"" + name + "\" se změnil. Uložit změny", true);
}

// What was typed is not lost without a word. False = it could not be saved and stays.
bool TFSelecty_vyber::AskToSave() {
  if (!Changed()) return true;
  if (WantsToSave(shown_.Name) && !Save(shown_, mDotazVyber.Lines())) return false;
  // After "No" this replaces the typed text with the stored one; after a successful save it brings
  // shown_ up to date.
  NactiMemo();
  return true;
}

// The list stands on another query already; a text that cannot be saved brings the user back to it.
void TFSelecty_vyber::AskToSaveLater() {
  Later([this, alive = Life(), query = shown_, text = mDotazVyber.Lines()]() mutable {
    if (alive.expired() || !WantsToSave(query.Name) || Save(query, text)) return;
    // The order matters: the move loads the stored text of that query, and only then does the
    // typed text go over it. saved_ keeps the stored text, so the query shows as changed again.
    if (list_.Locate({ "SELID" }, { query.Id })) mDotazVyber.SetLines(text);
  });
}

bool TFSelecty_vyber::Save(SavedQuery& query, const QStringList& text) {
  if (!CheckSqlStatementStart({ .FirstLine = text.value(0).trimmed().toUpper(),
                                .Prefix = "Změny nebyly uloženy.\r\n",
                                .LineCount = int(text.size()) }))
    return false;
  // A copy, because ConfirmVaultParameters may lower it; when the user refuses, the query stays as
  // it was.
  QString audience = query.Audience;
  if (!ConfirmVaultParameters(text, audience)) return false;
  // Empty lines at the end are dropped and one line end is put back: "SELECT 1", "", "" is stored
  // as "SELECT 1\r\n".
  QStringList lines = text;
  while (lines.last().isEmpty()) lines.removeLast();
  try {
    SaveQueryText(query, lines.join("\r\n") + "\r\n", audience);
    return true;
  } catch (const Error& error) {
    ShowMsg(error.Text);
    return false;
  }
}

void TFSelecty_vyber::Edit(const VaultEdit& edit) {
  // Asked first, because shown_ is emptied below and with it the last trace of an unsaved change.
  if (!AskToSave()) return;
  std::optional<QString> saved;
  try {
    saved = EditVaultQuery(edit);
  } catch (const Error& error) {
    ShowMsg("Nepodařilo se otevřít záznam pro úpravy...\r\n" + error.Text);
  }
  // After a cancelled or failed edit the list stays on the row it had.
  const QString standOn = saved.value_or(Current());
  // With no id shown, DSelGridDataChange neither keeps the old text nor asks about saving it, but
  // loads the row.
  shown_ = {};  // it is read anew
  Refresh(standOn);
}

void TFSelecty_vyber::bNovySouborClick() {
  TOpenDialog dialog;
  dialog.Filter = "Text (*.txt)|*.txt|SQL (*.sql)|*.sql|jiny (*.*)|*.*";
  dialog.DefaultExt = "sql";
  if (dialog.Execute()) Edit({ .File = dialog.FileName });
}

void TFSelecty_vyber::bSmazatClick(TComponent*) {
  if (!AskYesNo("Opravdu smazat", true)) return;
  // The row to stand on afterwards: of five rows, deleting row 1 leads to row 2 and deleting row 4
  // to row 3. A single row gives -1 and no neighbour. Its id must be read now, as row numbers
  // shift once the list is reopened.
  const int row = list_.Row(), next = row + 1 < list_.Count() ? row + 1 : row - 1;
  QString neighbour;
  if (next >= 0) {
    const Dataset::RowScope at(list_, next);
    neighbour = list_["SELID"].Text();
  }
  try {
    DeleteQuery(Current());
  } catch (const Error& error) {
    ShowMsg(error.Text);
    return;
  }
  // The deleted query must not be offered for saving, so its typed text is given up here.
  shown_ = {};
  Refresh(neighbour);
}

void TFSelecty_vyber::bDoSouboruClick(TComponent*) {
  const auto file = ChooseSaveFile({ .DefaultExt = "sql",
                                     .Filter = "Textový (*.txt)|*.TXT|SQL (*.sql)|*.SQL|Libovolný (*.*)|*.*",
                                     .Title = "Výběr souboru pro uložení",
                                     .FileName = KeepFileNameChars(shown_.Name) + ".sql",
                                     .FilterIndex = 2 });
  if (!file) return;
  // What goes out is the stored text, not unsaved typing. Code page 1250 is used only if the text
  // survives the way there and back: "ř" does, a Greek "λ" does not, and then the file is UTF-8
  // with its three leading bytes.
  const QByteArray bytes = ToCodePage(saved_, 1250);
  SaveFile(*file, FromCodePage(bytes, 1250) == saved_ ? bytes : "\xEF\xBB\xBF" + saved_.toUtf8());
}

// ---- running

static void CountRun(const QString& query) {
  try {
    ParamList params{ { "P_SELID", query } };
    MainSession().Call("STDOWNER.PROC_SELECTY_ABAKUS", params);
  } catch (const Error& error) {
    // Only reported; the query runs all the same.
    ShowMsg("Chyba při provádění procedury PROC_SELECTY_ABAKUS.\r\n" + error.Text);
  }
}

static std::optional<QStringList> PrepareVaultRunText(const QStringList& query) {
  // Only those who may create queries are stopped by unused parameters; for others the check is
  // skipped. An empty result means that the user has already been told why.
  const QString missing = CurrentRights.akCreaSelect ? MissingVaultParameters(query) : QString();
  if (missing.isEmpty()) return FillVaultText(VaultParameters, VaultRunText(query));
  ShowMsg("V dotazu nejsou použity všechny nadefinované parametry:\r\n" + missing + "\r\n\r\nDotaz nelze otevřít");
  return {};
}

void TFSelecty_vyber::bbSpustitClick(TComponent*) {
  if (!Parameters.TakeValues()) return;
  CountRun(shown_.Id);
  // The text comes from the memo, so a change can be tried out before it is saved.
  const auto text = PrepareVaultRunText(mDotazVyber.Lines());
  if (!text) return;
  OpenSqlStatistics(*text);
  FillMostUsed();
}

void OpenSqlVault() {
  TFSelecty_vyber window;
  window.ShowModal();
}

static const Picture picture("FSelecty_vyber", [](const QString&) { return new TFSelecty_vyber; });
