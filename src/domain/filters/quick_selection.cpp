/*
 * Runs the quick selection: the user enters a value, a check, a finding or a list of IDs, and the
 * list is narrowed to what fits. Open binds the window to one list; for a main list it stays open
 * beside it, for a picker it runs modally and gives the earlier entry back afterwards. The button
 * handlers call PrepareSelection, which lets the active page build a QuickChoice of conditions and
 * caption, and pass that on to SelectQuickly or to the main filter. items_ and firstName_ are
 * loaded for the table of list_, so list_ has to be set first.
 */
#include "domain/filters/quick_selection.h"

#include "common/feature_switches.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/filters/filter_slots.h"
#include "domain/filters/quick_selection_conditions.h"
#include "domain/filters/title_sorting.h"
#include "domain/services/web_application/web_requests.h"
#include "platform/ui/pictures.h"
#include "platform/ui/screen.h"
#include "shell/icon_message_windows.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"
#include "shell/window_list_window.h"

TFiltryNoveRVyber::TFiltryNoveRVyber() : TVanteroForm("FiltryNoveRVyber", "Rychlý výběr") {
  Body({ Fill(In(pcRV, { ItemsPage(), ChecksPage(), ControlAgentPage(), KeysPage(), SettingsPage() })),
         Buttons({ bZrusVyber("Zruš &výběr"), bNastavHlavni("Nas&Tav jako hlavní filtr") },
                 { BtnOK("&Nastav výběr"), BZmiz("&Zmiz") }) });
  AsksAtEscape = false;
  BtnOK.ModalResult = mrOk;
  bZrusVyber.SetCancel(true);
  bZrusVyber.ModalResult = mrNo;
  bZrusVyber.SetEnabled(false);
  bNastavHlavni.ModalResult = mrYes;
  BZmiz.SetCancel(true);
  BZmiz.ModalResult = mrCancel;
  ON(BtnOK, Click);
  ON(bZrusVyber, Click);
  ON(bNastavHlavni, Click);
  // For a main list the window is not modal, so the result alone would not close it.
  BZmiz.OnClick = [this](TComponent*) { Close(); };
  ON(pcRV, Change);
  OnShow = [this] { FormShow(); };
  OnClose = [this] { FormClose(); };
  OnActivate = [this] { FormActivate(); };
  OnKeyDown = [this](TComponent*, KeyStroke& key) {
    if ((key.Code != keyF3 && key.Code != keyF9) || !key.Plain()) return;
    // Setting the code to 0 uses up the key for both F9 and F3; only F3 gets to the lines below.
    if (std::exchange(key.Code, 0) == keyF9) return TFOkna::Ukaz(this);
    // Who has forgotten Enter has given the commands for this person to the search.
    if (!searched_ && !edPolozkaShoda.Text().isEmpty()) Beep();
    BeginAnew();
  };
}

Item TFiltryNoveRVyber::ItemsPage() {
  for (TEdit* edit : { &edPolozkaShoda, &edJmeno }) edit->SetMaxLength(50);
  LHodnota.SetFocusControl(edPolozkaShoda);
  LJmeno.SetFocusControl(edJmeno);
  // The next surname is another person's, and so is the first name that goes with it.
  edPolozkaShoda.OnChange = [this](TComponent*) {
    // found_ makes this happen once, at the first change after a search with a result. Without a
    // result the first name stays, so that a mistyped surname can be corrected.
    if (std::exchange(found_, false)) edJmeno.SetText("");
    searched_ = false;
  };
  rgJak.SetCaption("");
  rbZacina.SetChecked(true);
  chbDiakritika.SetChecked(true);
  chbDiakritika.SetHint("Označené = záleží na diakritice");
  chbPismena.SetHint("Označené = záleží na velikosti znaků");
  ON(rgPolozky, Click);
  return In(tsPolozky("Položky"), { Row({ rgPolozky(" Položka "),
                                          Fill(Col({ LHodnota("Hodnota"), edPolozkaShoda, LJmeno("Jméno"), edJmeno,
                                                     In(rgJak, { Row({ rbJeRovna("Je rovná"), rbZacina("Začíná"),
                                                         rbObsahuje("Obsahuje"), rbKonci("Končí") }) }),
                                                     chbStudujici("J&en studující"), chbDiakritika("S diakritikou"),
                                                     chbPismena("Rozlišovat velká a malá písmena") })) }) });
}

Item TFiltryNoveRVyber::ControlAgentPage() {
  // The order has to be that of the rows in KontrAgent, because PrepareKoanSelection uses the
  // chosen index for both.
  rgKoAn.SetItems({ "vše", "reklamované", "nereklamované" });
  rgKoAn.SetColumns(3);
  rgKoAn.SetItemIndex(0);
  EKodKoan.SetVisible(false);
  btKOAN.SetWidth(36);
  return In(tsKoan("Kontrolní agent"),
            { Label("Chyby z kontrolního agenta:"), Row({ EKodKoan, Fill(ENazevKOAN), btKOAN("...") }), rgKoAn });
}

Item TFiltryNoveRVyber::KeysPage() { return In(tsIdenty("Seznam ID (&X)"), { lblIdent, Fill(edIdent) }); }

// ---- opening and closing

struct TFiltryNoveRVyber::Entry {
  QuickList List;
  std::vector<TPolozka_Row> Items;
  int Index;
  std::vector<std::pair<TRadioButton*, bool>> How;
  std::vector<std::pair<TCheckBox*, bool>> Ticks;
  QString Value, FirstName;
  bool Found;
};

void TFiltryNoveRVyber::Open(const QuickList& list) {
  list.Host->Tag = 0;
  if (!list.IsPicker()) {
    list_ = list;
    // A window already open gets no OnShow, so the fresh start is made here.
    if (Visible()) BeginAnew();
    return Show();
  }
  // The window may still be open for a main list and has to be closed before it can run modally.
  Close();
  Entry before{ list_, items_, rgPolozky.ItemIndex(), {}, {}, edPolozkaShoda.Text(), edJmeno.Text(), found_ };
  for (TRadioButton* how : { &rbJeRovna, &rbZacina, &rbObsahuje, &rbKonci })
    before.How.emplace_back(how, how->Checked());
  for (TCheckBox* tick : { &chbStudujici, &chbDiakritika, &chbPismena })
    before.Ticks.emplace_back(tick, tick->Checked());
  const auto restore = qScopeGuard([&] {
    // The order matters. SetItems loads the first name item for list_, so list_ comes first.
    // Choosing the index runs rgPolozkyClick, which sets the buttons and ticks, so these follow.
    // Setting the value empties edJmeno if found_ is true and resets found_, so edJmeno and then
    // found_ come last.
    list_ = before.List;
    SetItems(before.Items);
    rgPolozky.SetItemIndex(before.Index);
    for (const auto& [how, checked] : before.How) how->SetChecked(checked);
    for (const auto& [tick, checked] : before.Ticks) tick->SetChecked(checked);
    edPolozkaShoda.SetText(before.Value);
    edJmeno.SetText(before.FirstName);
    found_ = before.Found;
  });
  list_ = list;
  // The empty value makes FormShow load the items of the picker's table.
  ClearEntry();
  ShowModal();
}

static bool HasControlAgent() {
  // Three items, one for each choice in rgKoAn; with fewer, as after a failed load, the page is
  // hidden.
  return IsFeatureOn(Feature::ControlAgent) && Settings().ControlAgentFaculties.Contains(CurrentFaculty) &&
         KontrAgent.size() == 3;
}

void TFiltryNoveRVyber::FormShow() {
  const bool main = list_.Mode == "STUD" || list_.Mode == "UCHA";
  // With a value still typed, the items and the chosen one are kept, so reopening the window does
  // not undo the entry.
  if (items_.empty() || edPolozkaShoda.Text().trimmed().isEmpty()) LoadItems();
  settingsOpen_ = false;
  pcRV.SetActivePage(tsPolozky);
  tsSemafor.SetTabVisible(main && int(Semafor.size()) == SemaphoreChecksOfAgenda());
  tsKoan.SetTabVisible(list_.Mode == "STUD" && HasControlAgent());
  // FormClose unbinds under the same condition, so the visibility of the page must not change
  // while the window is shown.
  if (tsKoan.TabVisible())
    BindCodeListEdit(
        { .Table = "KOAN", .CodeEdit = &EKodKoan, .NameEdit = &ENazevKOAN, .Picker = &btKOAN, .Required = true });
  tsIdenty.SetTabVisible(main);
  lblIdent.SetText(QString(list_.Table == tbSTUD ? "ID studií oddělená čárkou (max. %1 znaků):"
                                                 : "ID přihlášek oddělená čárkou (max. %1 znaků):")
                       .arg(LongestIdList));
  SetVisible({ bNastavHlavni, bZrusVyber }, !list_.IsPicker());
  ShowSemaphore();
  ActiveControl = &edPolozkaShoda;
  edPolozkaShoda.SelectAll();
  // A value left from before counts as searched, so that F3 beeps only about something typed
  // since.
  searched_ = true;
}

// It stays open behind the list. Whoever types the next name looks for a person, whatever was selected before.
void TFiltryNoveRVyber::BeginAnew() {
  pcRV.SetActivePage(tsPolozky);
  // Called by hand so that leaving the settings page this way also reloads the items and puts the
  // focus in the value.
  pcRVChange(&pcRV);
  edPolozkaShoda.SelectAll();
}

void TFiltryNoveRVyber::FormClose() {
  if (tsKoan.TabVisible()) UnbindCodeList(btKOAN);
}

void TFiltryNoveRVyber::FormActivate() {
  NastavTlacitka();
  if (pcRV.ActivePage() == &tsPolozky) ShowAndFocus(&edPolozkaShoda);
}

void TFiltryNoveRVyber::pcRVChange(TComponent*) {
  const TTabSheet* page = pcRV.ActivePage();
  // exchange returns whether the settings page was open until now and notes whether it is open
  // from now on. On leaving it the entry is cleared and the items are read again, since the
  // settings may have changed them.
  if (std::exchange(settingsOpen_, page == &tsNastaveni)) {
    ClearEntry();
    LoadItems();
  } else if (settingsOpen_) {
    LoadQuickSelection(list_.Table);
  }
  if (page == &tsPolozky) ShowAndFocus(&edPolozkaShoda);
  if (page == &tsIdenty) ShowAndFocus(&edIdent);
  NastavTlacitka();
}

void TFiltryNoveRVyber::NastavTlacitka() {
  const bool selecting = pcRV.ActivePage() != &tsNastaveni;
  BtnOK.SetEnabled(selecting);
  bNastavHlavni.SetEnabled(selecting);
  // Red ink on the label is what tells that a quick selection is in force. A QuickList opened here
  // therefore has to bring a CaptionLabel.
  bZrusVyber.SetEnabled(selecting && list_.CaptionLabel->Ink() == clRed);
}

// ---- the page "Položky"

void TFiltryNoveRVyber::LoadItems() {
  SetItems(LoadQuickSelection(list_.Table));
  const auto preset =
      std::find_if(items_.begin(), items_.end(), [this](const TPolozka_Row& item) { return IsPresetItem(item); });
  // No items give -1; without a preset the first one is chosen; a preset in third place gives 2.
  rgPolozky.SetItemIndex(items_.empty() ? -1 : preset == items_.end() ? 0 : int(preset - items_.begin()));
}

void TFiltryNoveRVyber::SetItems(std::vector<TPolozka_Row> items) {
  items_ = std::move(items);
  QStringList names;
  for (const TPolozka_Row& item : items_) names << item.nazevUziv;
  rgPolozky.SetItems(names);
  static const std::map<tCo, QString> numbers{ { tbSTUD, "95" }, { tbNUCHA, "381" }, { tbODVONUCHA, "8" } };
  // Emptied first, so a picker, a table not in numbers or a failed read leaves no first name item,
  // and rgPolozkyClick then hides edJmeno.
  firstName_.reset();
  const auto number = numbers.find(list_.Table);
  if (list_.IsPicker() || number == numbers.end()) return;
  try {
    const auto found =
        ReadCatalogueItems("VSELE = :TABLENAME and TYP = 'P' and CISLO = :NUMBER_",
                           { { "TABLENAME", TableNames[size_t(list_.Table)] }, { "NUMBER_", number->second } });
    if (!found.empty()) firstName_ = found.front();
  } catch (const Error& error) {
    ShowError("Chyba 7: " + error.Text);
  }
}

void TFiltryNoveRVyber::ClearEntry() {
  edPolozkaShoda.SetText("");
  edJmeno.SetText("");
  rbZacina.SetChecked(true);
  for (TCheckBox* tick : { &chbStudujici, &chbDiakritika, &chbPismena }) tick->SetChecked(false);
}

void TFiltryNoveRVyber::ChooseItem(const QString& column) {
  const std::optional<TPolozka_Row> wanted = OfferedItem(column);
  if (!wanted) throw Error("Položka " + column + " není dostupná v definici rychlého výběru.");
  pcRV.SetActivePage(tsPolozky);
  // Items are the same if their SQLDotaz is. An absent one gives the size of the list: with six
  // items 6, which is also its index once it is appended.
  const auto place = [&] {
    return std::ranges::find_if(items_, [&](const TPolozka_Row& item) { return item.SQLDotaz == wanted->SQLDotaz; }) -
           items_.begin();
  };
  if (place() == std::ssize(items_)) {  // the user does without it; this once it is there
    std::vector<TPolozka_Row> items = items_;
    items.push_back(*wanted);
    SetItems(std::move(items));
  }
  rgPolozky.SetItemIndex(int(place()));
}

void TFiltryNoveRVyber::ChooseFinding(const QString& check) {
  if (!tsKoan.TabVisible()) return;
  EKodKoan.SetText(check);
  ENazevKOAN.BringIntoView();
}

void TFiltryNoveRVyber::rgPolozkyClick(TComponent*) {
  if (rgPolozky.ItemIndex() < 0) return;
  const TPolozka_Row& item = items_[size_t(rgPolozky.ItemIndex())];
  const bool withFirstName = firstName_ && item.Nadpis.toLower() == "příjmení";
  LJmeno.SetVisible(withFirstName);
  edJmeno.SetVisible(withFirstName);
  if (!withFirstName) edJmeno.SetText("");
  LHodnota.SetText("&Hodnota: " + item.nazev);

  struct Usual {
    QChar Kind;
    TRadioButton& How;
    bool HowIsFree, IgnoresSpelling;
  };
  // For each first letter of USTyp: the comparison preset, whether the user may change it, and
  // whether the two spelling ticks are offered.
  const Usual kinds[] = { { 'K', rbZacina, true, false },
                          { 'Q', rbKonci, false, false },
                          { 'S', rbZacina, true, true },
                          { 'T', rbJeRovna, false, false },
                          { ' ', rbJeRovna, false, false } };
  // The search stops before the last row, so a USTyp that fits none of the letters ends at ' ':
  // equal, and not to be changed.
  const Usual& usual = *std::find_if(std::begin(kinds), std::end(kinds) - 1,
                                     [&](const Usual& kind) { return item.USTyp.startsWith(kind.Kind); });
  usual.How.SetChecked(true);
  for (TRadioButton* how : { &rbJeRovna, &rbZacina, &rbObsahuje, &rbKonci }) how->SetEnabled(usual.HowIsFree);
  for (TCheckBox* tick : { &chbDiakritika, &chbPismena }) {
    tick->SetVisible(usual.IgnoresSpelling);
    // Offered ticks start empty, so accents and case are ignored; hidden ones are set, so the
    // comparison is exact.
    tick->SetChecked(!usual.IgnoresSpelling);
  }
  chbStudujici.SetVisible(list_.Table == tbSTUD && usual.Kind != ' ');
}

// ---- what is selected

std::optional<QuickChoice> TFiltryNoveRVyber::PrepareItemSelection() {
  if (rgPolozky.ItemIndex() < 0) {
    ShowStdMsg(6);
    return {};
  }
  const TPolozka_Row& item = items_[size_t(rgPolozky.ItemIndex())];
  QString value = edPolozkaShoda.Text().trimmed();
  // Leaving out the first letter makes SIDENT and UIDENT alike. "*123*" becomes "123"; "**" is too
  // short and stays.
  if (item.SQLDotaz.mid(1).toUpper() == "IDENT" && value.size() > 2 && value.startsWith('*') && value.endsWith('*'))
    value = value.mid(1, value.size() - 2);
  edPolozkaShoda.SetText(value);
  edJmeno.SetText(edJmeno.Text().trimmed());
  if (!ValidateConditionValue(edPolozkaShoda, true, item)) return {};

  const MatchHow how{ .Where = rbJeRovna.Checked()    ? 'R'
                               : rbObsahuje.Checked() ? 'O'
                               : rbKonci.Checked()    ? 'K'
                                                      : 'Z',
                      .AccentSensitive = chbDiakritika.Checked(),
                      .CaseSensitive = chbPismena.Checked() };
  QuickChoice choice{ { WithValue(item, edPolozkaShoda.Text(), how) } };
  // A visible edJmeno implies that firstName_ is set, see rgPolozkyClick. The first name is
  // compared in the same way as the surname.
  if (edJmeno.Visible() && !edJmeno.Text().isEmpty())
    choice.Items.push_back(WithValue(*firstName_, edJmeno.Text(), how));
  // Built before the condition on studying is added, because that one gets short words of its own
  // in the caption.
  choice.Caption = BuildFilterCaption(choice.Items);
  if (!chbStudujici.Visible() || !chbStudujici.Checked()) return choice;
  try {
    choice.Items.push_back(StudyingItem());
    choice.Caption += " Jen studující";
    return choice;
  } catch (const Error& error) {  // without the condition the list would be another one than asked for
    ShowError("Chyba 8: " + error.Text);
    return {};
  }
}

std::optional<QuickChoice> TFiltryNoveRVyber::PrepareKoanSelection() {
  const TPolozka_Row& item = KontrAgent.at(size_t(std::max(0, rgKoAn.ItemIndex())));
  if (!ValidateConditionValue(ENazevKOAN, true, item)) return {};
  QuickChoice choice{ { WithCode(item, EKodKoan.Text()) } };
  choice.Caption = BuildFilterCaption(choice.Items);
  return choice;
}

std::optional<QuickChoice> TFiltryNoveRVyber::PrepareIdListSelection() {
  const IdList list = ParseIdList(edIdent.Text());
  if (!list.Problem.isEmpty()) {
    ShowWarning(list.Problem);
    edIdent.SetFocus();
    return {};
  }
  const QString column = list_.Table == tbSTUD ? "SIDENT" : "UIDENT";
  std::vector<TPolozka_Row> items;
  try {
    items = ReadCatalogueItems(
        "VSELE = :TABLENAME and TYP = 'P' and FUSED = 'T' and upper(trim(SQL)) = :COLUMNNAME order by BCISLO",
        { { "TABLENAME", TableNames[size_t(list_.Table)] }, { "COLUMNNAME", column } });
  } catch (const Error& error) {
    ShowError("Chyba při načítání položky ID filtru: " + error.Text);
    return {};
  }
  if (items.empty() || items.front().cislo.isEmpty()) {
    ShowError("Položka " + column + " není dostupná v definici hlavního filtru.");
    return {};
  }
  // The field then shows the keys as they were understood, separated alike.
  edIdent.SetText(list.Keys.join(", "));
  QuickChoice choice{ { WithKeys(items.front(), list.Keys) } };
  choice.Caption = BuildFilterCaption(choice.Items);
  // Among many others nobody would see that one is missing.
  if (const QStringList others = KeysOfNobody(list_, choice, list.Keys); !others.isEmpty())
    ShowWarning("Ve výběru budou chybět ID, která nemá nikdo z vašich záznamů: " + others.join(", "));
  // Missing IDs only warn; the choice still holds all the keys.
  return choice;
}

std::optional<QuickChoice> TFiltryNoveRVyber::PrepareSelection() {
  // An empty result means that nothing is to be applied, as on the settings page; the callers then
  // leave the list alone.
  const TTabSheet* page = pcRV.ActivePage();
  if (page == &tsPolozky) return PrepareItemSelection();
  if (page == &tsSemafor) return PrepareSemaforSelection();
  if (page == &tsKoan) return PrepareKoanSelection();
  if (page == &tsIdenty) return PrepareIdListSelection();
  return {};
}

// ---- the buttons

void TFiltryNoveRVyber::BtnOKClick(TComponent*) {
  BtnOK.SetFocus();
  const std::optional<QuickChoice> choice = PrepareSelection();
  if (choice && SelectQuickly(list_, *choice)) {
    bZrusVyber.SetEnabled(true);
    searched_ = true;
    found_ = !list_.ListQuery->Empty();
    if (!found_) Beep();  // for who types the next command without a look
  } else {
    // The click has already set mrOk; it has to be taken back after a refused entry or a failed
    // selection.
    ModalResult = mrNone;  // a picker's window stays open
  }
}

void TFiltryNoveRVyber::bZrusVyberClick(TComponent*) {
  bZrusVyber.SetFocus();
  bZrusVyber.SetEnabled(false);
  edIdent.SetText("");
  EndQuickSelection(list_);
}

void TFiltryNoveRVyber::bNastavHlavniClick(TComponent*) {
  const std::optional<QuickChoice> choice = PrepareSelection();
  if (!choice) return;
  FilterTable = list_.Table;
  // The conditions move into the main filter, and the quick selection is ended after that;
  // otherwise both would be in force.
  PrevezmiRV(choice->Items, list_.Table);
  bZrusVyber.SetEnabled(false);
  EndQuickSelection(list_);
}

// ---- for other windows

void ShowQuickSelection(const QuickList& list) {
  if (!FiltryNoveRVyber) FiltryNoveRVyber = new TFiltryNoveRVyber;
  FiltryNoveRVyber->Open(list);
}

void LoadControlAgentItems() {
  // Cleared first, so after a failed read the page stays hidden instead of offering old items.
  KontrAgent.clear();
  try {
    KontrAgent = ReadCatalogueItems("TYP = 'P' and DTYP = 'G' and CISLO in ('2013', '2014', '2015') order by BCISLO");
  } catch (const Error& error) {
    ShowError("Chyba 11: " + error.Text);
  }
}

static const Picture picture("FiltryNoveRVyber", [](const QString&) {
  // Static, because the window keeps pointers to both after this function has returned.
  static TForm host("FHost", "");
  static TLabel caption("LFiltr", &host);
  LoadSemaforItems();
  LoadControlAgentItems();
  ShowQuickSelection({ .Host = &host, .CaptionLabel = &caption });
  return FiltryNoveRVyber;
});
