/*
 * Lets the user build the conditions of one filter item in a modal window and hands them back only
 * after OK. A typed value is checked, turned into a TPodm_Row with a relation code, completed with
 * the item's data and SQL in AddEntered and put into lvPodminky. That list holds the chosen
 * conditions until Store copies them to the item; PutBack goes the other way and decodes a
 * condition into the entry fields. The flags beside the list are kept in step with it by
 * ChosenChanged.
 */
#include "domain/filters/condition_editor.h"

#include "common/feature_switches.h"
#include "common/online_help.h"
#include "common/sql/code_table_columns.h"
#include "common/sql/sql_dialect.h"
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/filters/filter_dialog_state.h"
#include "domain/filters/filter_slots.h"
#include "domain/filters/filter_sql_builder.h"
#include "platform/house.h"
#include "platform/ui/pictures.h"
#include "shell/icon_message_windows.h"
#include "shell/session_state.h"

// The caller's item is written to by Store alone, so leaving with anything but mrOk keeps it as it
// was. True means confirmed, not changed: OK without an edit also returns true.
bool EditConditions(tCo table, TPolozka_Row& item) {
  TFiltryNovePodm window(table, item);
  if (window.ShowModal() != mrOk) return false;
  window.Store(item);
  return true;
}

// The pages from SourcePages come first and the one for typed values last. TakeItem has to follow
// Body and SetHandlers, as it fills, locks and hides the controls laid out there.
TFiltryNovePodm::TFiltryNovePodm(tCo table, const TPolozka_Row& item)
    : TVanteroForm("FiltryNovePodm", "Podmínky položky filtru - " + item.nazev), ConditionSources(table, item) {
  Items pages = SourcePages();
  pages.push_back(In(tsRozsah("Ro&zsah"),
                     { In(gbShoda("S&hoda"), { Row({ Fill(edPolozkaShoda), btnPridajTyp3("Přidej do podmínek") }),
                                               Row({ rbRovna("J&e rovná"), rbZacina("Z&ačíná"), rbObsahuje("Obsah&uje"),
                                                     rbKonci("&Končí") }),
                                               Row({ chbDiakritika("S &diakritikou"),
                                                     chbVelikostPismen("Rozlišovat ve&lká a malá písmena") }) }),
                       In(gbInterval("&Interval"),
                          { Row({ Fill(Lines({ { Label("od:"), edHodnota1, chbVcetneOd("včetně") },
                                               { Label("do:"), edHodnota2, chbVcetneDo("včetně") } })),
                                               btnPridajTyp4("Přidej do podmínek") }) }),
                       Fill(In(gbSeznam("Sezna&m hodnot"),
                               { Label("Hodnoty oddělujte jen klávesou Enter, rozsah pište s pomlčkou."),
                                 Fill(Row({ Fill(mPolozkaMaska),
                                            Col({ btnPridajTyp5("&Přidej do podmínek"),
                                                  chbNedetekovatRozsah("Nedetekovat rozsah") }) })) })),
                       In(gbVyberJinak("Číselník"),
                          { Row({ btnVyberJinak("&Vyber z číselníku a přidej do podmínek"), Spring }) }), edRadek }));
  lvPodminky.AddColumn("Popis", 300);
  LNegace.SetWordWrap(true);
  Body({ Fill(Row({ Fill(In(pcMoznosti, pages)),
                    Fill(In(gbVybrano("Vybráno"),
                            { Fill(lvPodminky), Row({ btnSmazat("Smazat vybranou"), btnSmazatVse("Smazat vše&chny") }),
                                                    Row({ chbNegace("Ne&gace výběru"), chbVyplneno("V&yplněno"),
                                                          chbNevyplneno("Nevyplněno") }),
                                                          Row({ chbSablona("Ša&blona"),
                                                                chbZastupne("Zás&tupné hodnoty") }),
                                                          LNegace("Negace vybere toho, kdo má i jiný záznam. Kdo zadaný záznam vůbec nemá, najdete podle počtu záznamů 0.") })) })),
         Buttons({ btnNapoveda("Nápověda") }, { BOK("&OK"), BNavrat("&Návrat") }) },
       940, 560);
  SetHandlers();
  TakeItem();
}

void TFiltryNovePodm::SetHandlers() {
  // The window stays open while a typed value can neither be added nor be given up. The negation
  // is dropped when no condition is left for it to turn round, even if one of the filled or empty
  // flags is ticked.
  BOK.OnClick = [this](TComponent*) {
    if (!AddWhatWasTyped()) return;
    if (lvPodminky.Count() == 0) chbNegace.SetChecked(false);
    ModalResult = mrOk;
  };
  BNavrat.ModalResult = mrCancel;
  btnNapoveda.SetSymbol(Symbol::Help);
  btnNapoveda.OnClick = [](TComponent*) { OpenOnlineHelp("372"); };

  edPolozkaShoda.OnChange = [this](TComponent*) { FollowTypedCode(); };
  // Once the user has picked the kind of match himself, FollowTypedCode stops changing it under
  // his hands.
  for (TRadioButton* where : { &rbRovna, &rbZacina, &rbObsahuje, &rbKonci })
    where->OnClick = [this](TComponent*) { wantsWhere_ = true; };
  btnPridajTyp3.OnClick = [this](TComponent*) { AddMatch(); };
  btnPridajTyp4.OnClick = [this](TComponent*) { AddInterval(); };
  btnPridajTyp5.OnClick = [this](TComponent*) { AddList(); };
  NastavDefaultTlacitko(edPolozkaShoda, btnPridajTyp3);
  for (TEdit* bound : { &edHodnota1, &edHodnota2 }) NastavDefaultTlacitko(*bound, btnPridajTyp4);
  NastavDefaultTlacitko(mPolozkaMaska, btnPridajTyp5);
  for (TEdit* argument : { &EArg1, &EArg2 }) NastavDefaultTlacitko(*argument, btnPridajTyp2);

  // A double click takes the condition out for correction and returns its values to the entry
  // fields; Delete and the button just drop it.
  lvPodminky.OnDblClick = [this](TComponent*) { RemoveCurrent(true); };
  lvPodminky.OnKeyDown = [this](TComponent*, KeyStroke& key) {
    if (key.Code != keyDelete || !key.Plain()) return;
    key.Code = 0;
    RemoveCurrent(false);
  };
  btnSmazat.OnClick = [this](TComponent*) { RemoveCurrent(false); };
  // The loop ends because RemoveCondition takes the row out of lvPodminky, so the first row is a
  // new one each time.
  btnSmazatVse.OnClick = [this](TComponent*) {
    while (lvPodminky.Count() > 0) RemoveCondition(lvPodminky[0]);
  };
  // The two flags may both be off but not both on. Ticking one clears the other, whose own handler
  // then finds its box empty and clears nothing, so they do not call each other in a circle.
  const auto exclude = [this](TCheckBox& box, TCheckBox& other) {
    box.OnClick = [&, this](TComponent*) {
      if (box.Checked()) other.SetChecked(false);
      ChosenChanged();
    };
  };
  exclude(chbVyplneno, chbNevyplneno);
  exclude(chbNevyplneno, chbVyplneno);
  // The box mirrors the list: a tick adds the placeholder condition, and clearing it removes that
  // condition. When ChosenChanged sets the box from the list, settingUp_ keeps this handler from
  // changing the list in return. For a column KOD the stored value is {KOD}.
  chbZastupne.OnClick = [this](TComponent*) {
    if (settingUp_) return;
    const QString& column = ConditionItem.SQLDotaz;
    if (chbZastupne.Checked())
      return AddEntered({ .Promenna = column,
                          .PodminkaText = "Zástupné hodnoty",
                          .Relace = "I",
                          .Hodnota1 = '{' + column + '}',
                          .Typ = ckPlaceholder });
    for (const auto& chosen : lvPodminky.ListItems()) {
      // Leaves at once, since the removal changes the very list that the loop is walking through.
      if (chosen->As<TPodm_Row>().Typ == ckPlaceholder) return RemoveCondition(*chosen);
    }
  };
  pcMoznosti.OnChange = [this](TComponent*) { FocusPage(); };
  OnShow = [this] { ShowFirstPage(); };
}

// Enter adds what stands in the field; the last of two arguments adds both.
void TFiltryNovePodm::NastavDefaultTlacitko(TControl& field, TBitBtn& add) {
  field.OnEnter = [&, this](TComponent*) {
    BOK.SetDefault(false);
    // With the focus in EArg1 while EArg2 is showing, neither this button nor BOK is the default,
    // so Enter cannot add a condition with half of its arguments.
    add.SetDefault(&field != &EArg1 || !EArg2.Visible());
  };
  field.OnExit = [&, this](TComponent*) {
    add.SetDefault(false);
    BOK.SetDefault(true);
  };
}

// ---- the item

void TFiltryNovePodm::TakeItem() {
  const TPolozka_Row& item = ConditionItem;
  chbZastupne.SetVisible(PlaceholdersAllowed);
  for (TCheckBox* flag : { &chbVyplneno, &chbNevyplneno }) flag->SetEnabled(item.DTyp != "V");
  chbNegace.SetChecked(item.negace);
  LNegace.SetVisible(!item.Vazba.isEmpty());
  chbVyplneno.SetChecked(item.vyplneno);
  chbNevyplneno.SetChecked(item.nevyplneno);
  for (const TPodm_Row& condition : item.podminky) AddCondition(condition);
  // Variants, code list and favourites are loaded before SetUpPages, which shows their pages only
  // when the lists have rows.
  if (item.varianty) NahrajVarianty();
  if (item.ciselnik) NahrajCiselniky();
  if (IsFeatureOn(Feature::FilterHistory) || IsRestrictedMode) {
    // The user's own favourites are tried first; the global ones are taken only when that leaves
    // lvOblibene empty.
    rbMojeVybery.SetChecked(true);
    if (lvOblibene.Count() == 0) rbGlobalniVybery.SetChecked(true);
  }
  ChosenChanged();
  // Must follow ChosenChanged, which decides whether the box is enabled. A template goes with no
  // conditions and no flags, so a stored Sablona is not ticked when the item has any of them.
  chbSablona.SetChecked(item.Sablona && chbSablona.Enabled());
  SetUpEntry();
  SetUpPages();
}

void TFiltryNovePodm::SetUpEntry() {
  const TPolozka_Row& item = ConditionItem;
  if (item.ciselnik) {
    for (TEdit* edit : { &edHodnota1, &edHodnota2, &edPolozkaShoda, &edRadek }) edit->SetLetters(Letters::Upper);
    mPolozkaMaska.OnKeyPress = [](TComponent*, QChar& character) { character = character.toUpper(); };
  }
  // Stays hidden: CheckListEntry passes the values of the list through this field, because
  // ValidateConditionValue checks a field and not a string.
  edRadek.SetVisible(false);
  // Exactly one of the three holds, and exact wins. An empty DTyp with DPodTyp Q gives ends:
  // rbKonci is ticked and all four buttons are locked. DTyp V gives exact whatever DPodTyp is, and
  // leaves only rbRovna enabled.
  const bool exact = item.DPodTyp == "C" || (!item.DTyp.isEmpty() && item.DTyp != "G"),
             ends = !exact && item.DPodTyp == "Q", begins = !exact && !ends;
  (exact || HoldsNumbersOfGroups(item.SQLDotaz) ? rbRovna : ends ? rbKonci : rbZacina).SetChecked(true);
  rbRovna.SetEnabled(!ends && item.DPodTyp != "B");
  for (TRadioButton* where : { &rbZacina, &rbObsahuje, &rbKonci }) where->SetEnabled(begins);
  // FollowTypedCode may choose between whole and beginning only where the beginning is the
  // default. Set after the radio buttons, because ticking one may run its OnClick, which sets the
  // flag, too.
  wantsWhere_ = !rbZacina.Checked();
  // Case and diacritics are a choice for plain text only. Elsewhere both boxes are ticked and
  // locked, so the match starts as an exact one.
  const bool free = begins && item.DTyp != "G";
  chbDiakritika.SetChecked(true);
  chbVelikostPismen.SetChecked(item.ciselnik || !free);
  for (TCheckBox* box : { &chbDiakritika, &chbVelikostPismen }) box->SetEnabled(free);
  // With Q a dash belongs to the value: the box is ticked and locked, and CheckListEntry does not
  // split such a line into a range.
  chbNedetekovatRozsah.SetChecked(item.DPodTyp == "Q");
  chbNedetekovatRozsah.SetEnabled(item.DPodTyp != "Q");
  for (TCheckBox* included : { &chbVcetneOd, &chbVcetneDo }) included->SetChecked(true);

  // An item with DTyp H takes no typed values and keeps just the button for the code list. B
  // leaves only the match, C the match and the interval.
  const bool expression = item.DTyp == "H";
  gbShoda.SetVisible(!expression);
  gbInterval.SetVisible(!expression && item.DPodTyp != "B");
  gbSeznam.SetVisible(!expression && item.DPodTyp != "B" && item.DPodTyp != "C");
  gbVyberJinak.SetVisible(btnVyberJinak.Enabled() && item.DPodTyp != "B" && item.DPodTyp != "C");
}

void TFiltryNovePodm::SetUpPages() {
  const TPolozka_Row& item = ConditionItem;
  rbMojeVybery.SetEnabled(ConditionHasOwnFavourites);
  tsVarianty.SetTabVisible(lvVarianty.Count() > 0);
  tsCiselnik.SetTabVisible(lvCiselnik.Count() > 0);
  // The page for typed values is also the last resort: an item without rozsah still gets it when
  // neither variants nor the code list have rows, or there would be nothing to choose from. The
  // mark !!! hides it in any case.
  tsRozsah.SetTabVisible(item.SQLDotaz != "!!!" && (item.rozsah || btnVyberJinak.Enabled() ||
                                                    (lvCiselnik.Count() == 0 && lvVarianty.Count() == 0)));
  tsOblibene.SetTabVisible(IsFeatureOn(Feature::FilterHistory) && lvOblibene.Count() > 0);
  // Looks at the page of variants, so it must come after that page is set above. The flags are
  // cleared as well as hidden, or Store would save a tick that the user cannot see.
  const bool attachments = ConditionItemTable == tbNUCHA && item.cislo == "5977" && tsVarianty.TabVisible();
  for (TCheckBox* flag : { &chbVyplneno, &chbNevyplneno }) {
    if (attachments) flag->SetChecked(false);
    flag->SetVisible(!attachments && item.DTyp != "H");
  }
}

void TFiltryNovePodm::ShowFirstPage() {
  // In order of preference: favourites, variants, code list, and typed values only when none of
  // those pages is visible.
  for (TTabSheet* page : { &tsOblibene, &tsVarianty, &tsCiselnik, &tsRozsah }) {
    if (!page->TabVisible()) continue;
    pcMoznosti.SetActivePage(*page);
    FocusPage();
    // The window is not shown yet: nobody else tells.
    if (edPolozkaShoda.Focused()) edPolozkaShoda.OnEnter(&edPolozkaShoda);
    return;
  }
}

void TFiltryNovePodm::FocusPage() {
  const TTabSheet* page = pcMoznosti.ActivePage();
  // For DTyp H the group with edPolozkaShoda is hidden, so the focus goes to the button that is
  // left.
  if (page == &tsRozsah) return ConditionItem.DTyp == "H" ? btnVyberJinak.SetFocus() : edPolozkaShoda.SetFocus();
  TListView& list = page == &tsOblibene ? lvOblibene : page == &tsVarianty ? lvVarianty : lvCiselnik;
  if (!list.Current()) list.SetItemIndex(0);
  list.SetFocus();
}

// The conditions keep the order of lvPodminky. The text comes last because ConditionsText reads it
// from the item, which must already hold the new conditions and flags. The item becomes active and
// changed even when nothing was chosen.
void TFiltryNovePodm::Store(TPolozka_Row& item) {
  item.podminky.clear();
  for (const auto& chosen : lvPodminky.ListItems()) item.podminky.push_back(chosen->As<TPodm_Row>());
  item.aktivni = item.zmeneno = true;
  item.negace = chbNegace.Checked();
  item.vyplneno = chbVyplneno.Checked();
  item.nevyplneno = chbNevyplneno.Checked();
  item.Diakritika = chbDiakritika.Checked();
  item.Pismena = chbVelikostPismen.Checked();
  item.Sablona = chbSablona.Checked();
  item.PodminkyText = ConditionsText(item);
}

void TFiltryNovePodm::ChosenChanged() {
  const auto& all = lvPodminky.ListItems();
  // The former value is put back rather than false, so that a call from inside another guarded
  // stretch does not end its guard early.
  const bool before = std::exchange(settingUp_, true);
  chbZastupne.SetChecked(std::any_of(all.begin(), all.end(), [](const auto& chosen) {
    return chosen->template As<TPodm_Row>().Typ == ckPlaceholder;
  }));
  settingUp_ = before;
  // A template stands for an item still without a choice, so the first condition or flag clears
  // and locks it.
  chbSablona.SetEnabled(all.empty() && !chbVyplneno.Checked() && !chbNevyplneno.Checked());
  if (!chbSablona.Enabled()) chbSablona.SetChecked(false);
}

// ---- typed values

void TFiltryNovePodm::AddEntered(TPodm_Row condition) {
  condition.PolTyp = ConditionItem.typ;
  condition.PolCislo = ConditionItem.cislo;
  // A placeholder arrives with its own Promenna and text. For the others Promenna is #POCET# with
  // DTyp V, empty with G and otherwise the item's column; it is filled in before ConditionText and
  // WithSql get the condition.
  if (condition.Typ != ckPlaceholder) {
    const bool link = ConditionItem.DTyp == "V", expression = ConditionItem.DTyp == "G";
    if (link || expression || ConditionItem.DPodTyp == "C") condition.Identifikator = ConditionItem.bcislo;
    condition.Promenna = link ? QString("#POCET#") : expression ? QString() : ConditionItem.SQLDotaz;
    condition.PodminkaText = ConditionText(condition);
  }
  AddCondition(WithSql(condition));
}

// Who types BINF does not mean BINFD, too.
void TFiltryNovePodm::FollowTypedCode() {
  // Where equality is not on offer there is nothing to switch to, and no code has to be looked up
  // at each change of the text.
  if (wantsWhere_ || !rbRovna.Enabled()) return;
  (IsWholeCode(edPolozkaShoda.Text().trimmed()) ? rbRovna : rbZacina).SetChecked(true);
  // Ticking a button above may run its OnClick, which would count as the user's own choice. With
  // codes BINF and BINFD, typing BIN ticks rbZacina, BINF rbRovna and BINFX rbZacina again;
  // without this reset the first step would be the last.
  wantsWhere_ = false;
}

bool TFiltryNovePodm::IsWholeCode(const QString& text) const {
  const QString& table = ConditionItem.numname;
  // POVINN is recognised by the item's table or, when it names none, by the end of its column. Any
  // other item without a table has no codes to compare with.
  const bool subject =
      table.isEmpty() ? ConditionItem.SQLDotaz.endsWith("POVINN") : table.compare("POVINN", Qt::CaseInsensitive) == 0;
  if (text.isEmpty() || (table.isEmpty() && !subject)) return false;
  if (!subject && IsCachedCodeList(table)) return GetCachedCodes(table).contains(text);
  // max(1) returns one row in any case, with null when no key matches, so null means an unknown
  // code. The typed text goes in as a parameter; only names of tables and columns are put into the
  // statement.
  return !Value(QString("select max(1) from %1 where %2 = upper(:CODE)")
                    .arg(subject ? "POVINN" : table, subject ? "POVINN" : GetCodeTableKeyColumns(table).Key),
                { { "CODE", text } })
              .isNull();
}

void TFiltryNovePodm::AddMatch() {
  // On a refused value the text stays in the field and nothing is added, by which AddWhatWasTyped
  // knows that OK must not close the window.
  if (!ValidateConditionValue(edPolozkaShoda, true, ConditionItem)) return;
  const char where = rbKonci.Checked() ? 'K' : rbObsahuje.Checked() ? 'O' : rbZacina.Checked() ? 'Z' : 'R';
  AddEntered({ .Relace = MatchCode({ where, chbDiakritika.Checked(), chbVelikostPismen.Checked() }),
               .Hodnota1 = StoredValue(edPolozkaShoda.Text()),
               .Typ = ckMatch });
  edPolozkaShoda.SetText({});
}

void TFiltryNovePodm::AddInterval() {
  if (edHodnota1.Text().trimmed().isEmpty() && edHodnota2.Text().trimmed().isEmpty()) {
    ShowInformation("Alespon jedna z hodnot musí být vyplněna.");
    return edHodnota1.SetFocus();
  }
  // Either bound may be missing, hence false for required; the case of both missing was turned
  // away above. Both are checked before anything is added or cleared.
  if (!ValidateConditionValue(edHodnota1, false, ConditionItem) ||
      !ValidateConditionValue(edHodnota2, false, ConditionItem))
    return;
  // RangeCode packs the two ticks into the relation; PutBack reads them from a V at its start and
  // at its end.
  AddEntered({ .Relace = RangeCode(chbVcetneOd.Checked(), chbVcetneDo.Checked()),
               .Hodnota1 = StoredValue(edHodnota1.Text()),
               .Hodnota2 = StoredValue(edHodnota2.Text()),
               .Typ = ckInterval });
  edHodnota1.SetText({});
  edHodnota2.SetText({});
}

// Line by line; the first one that cannot be added stays on top with all behind it.
void TFiltryNovePodm::AddList() {
  QStringList lines = mPolozkaMaska.Lines();
  const auto blank = [](const QString& line) { return line.trimmed().isEmpty(); };
  lines.removeIf(blank);
  // An empty list goes through the check for a required value, as an empty field would. The result
  // is not needed: the loop below has no lines to take.
  if (lines.isEmpty()) CheckListEntry({}, false);
  // Asked once for all lines, so that the database gets at most one query and not one for each
  // line.
  const QStringList whole = WholeValues(lines);
  while (!lines.isEmpty()) {
    const std::optional<TPodm_Row> condition =
        CheckListEntry(lines.first(), whole.contains(lines.first().trimmed().toUpper()));
    if (!condition) break;
    AddEntered(*condition);
    lines.removeFirst();
  }
  mPolozkaMaska.SetLines(lines);
  // What is left here was typed and not put back by a double click; the flag makes MayDropTyped
  // ask before it is lost.
  mPolozkaMaska.SetModified(true);
  mPolozkaMaska.SetFocus();
  mPolozkaMaska.SetCaret(0);
}

// Those that stand in the column as they are: a double surname, a town or a reference number has a dash of its own.
QStringList TFiltryNovePodm::WholeValues(const QStringList& lines) const {
  QStringList dashed, whole;
  for (const QString& line : lines) {
    if (line.contains('-')) dashed << SqlLiteral(line.trimmed().toUpper());
  }
  // Only a plain column is searched, and only when a dash could split a line at all. If the column
  // holds NOVÁK-MALÁ, the line Novák-Malá stays one value; 10-20, when the column has no such
  // value, becomes a range.
  if (dashed.isEmpty() || !ConditionItem.DTyp.isEmpty() || chbNedetekovatRozsah.Checked()) return {};
  const QString& column = ConditionItem.SQLDotaz;
  for (Dataset& row : Rows(PrepareSql("select distinct upper(" + column + ") HODNOTA from " + OwnTable() +
                                      " where upper(" + column + ") in (" + dashed.join(", ") + ")")))
    whole << row["HODNOTA"].Text();
  return whole;
}

// Turns one line into a single value or a range; an empty result means that the line was refused.
// Values are read back from edRadek after the check, so what the field or the check has made of
// them is what gets stored.
std::optional<TPodm_Row> TFiltryNovePodm::CheckListEntry(const QString& line, bool isWhole) {
  const auto checked = [this](const QString& value, bool required) {
    edRadek.SetText(value);
    return ValidateConditionValue(edRadek, required, ConditionItem);
  };
  const auto row = [](const QString& value1, const QString& value2) {
    return TPodm_Row{ .Relace = ListCode(value1, value2),
                      .Hodnota1 = StoredValue(value1),
                      .Hodnota2 = StoredValue(value2),
                      .Typ = ckList };
  };
  const qsizetype dash = chbNedetekovatRozsah.Checked() || isWhole ? -1 : line.indexOf('-');
  if (dash < 0) {
    if (!checked(line, true)) return {};
    // For an item that is matched by its end, 123 becomes %123; a value that already begins with %
    // is left alone.
    const bool ending = ConditionItem.DPodTyp == "Q" && !edRadek.Text().startsWith('%');
    return row((ending ? "%" : "") + edRadek.Text(), {});
  }
  // Splits at the first dash: 10-20 gives 10 and 20, while 1-2-3 gives 1 and 2-3.
  QString lower = line.left(dash).trimmed(), upper = line.mid(dash + 1).trimmed();
  const bool date = ConditionItem.DPodTyp == "D";
  if (!date && (lower.isEmpty() || upper.isEmpty())) {
    ShowInformation("Obě meze v rozsahu musí být vyplněny");
    return {};
  }
  // Only a date gets here without an upper bound. After a No the bound stays empty and passes the
  // check, as it is not required.
  if (upper.isEmpty() && AskYesNo("Doplnit dnešní datum", true)) upper = Clock().toString("dd.MM.yyyy");
  if (!checked(upper, false)) return {};
  // Both bounds go through the same field, so the upper one is taken out before the lower one
  // overwrites it.
  upper = edRadek.Text();
  if (lower.isEmpty()) return row(DefaultHistoryDate, upper);  // all until then
  if (!checked(lower, false)) return {};
  return row(edRadek.Text(), upper);
}

// What stands typed beside chosen conditions may be one more of them that was not added.
bool TFiltryNovePodm::MayDropTyped() {
  const auto may = [](auto& field) {
    const QString typed = field.Text().simplified();
    if (typed.isEmpty() || !field.Modified()) return true;  // a double click has put it back there
    if (AskYesNo("Hodnota " + Quoted(typed) + " není mezi vybranými podmínkami. Pokračovat bez ní", true)) return true;
    field.SetFocus();
    return false;
  };
  // The first No ends the questions and leaves the focus in the field concerned.
  return may(edPolozkaShoda) && may(edHodnota1) && may(edHodnota2) && may(mPolozkaMaska) && may(EArg1) && may(EArg2);
}

// Who has chosen nothing but typed a value means that one. False = it cannot be added, and he knows why.
bool TFiltryNovePodm::AddWhatWasTyped() {
  if (lvPodminky.Count() > 0 || chbVyplneno.Checked() || chbNevyplneno.Checked() || chbSablona.Checked())
    return MayDropTyped();
  const auto typed = [](const TControl& field) { return !field.Text().trimmed().isEmpty(); };
  if (typed(edPolozkaShoda)) {
    AddMatch();
  } else if (typed(edHodnota1) || typed(edHodnota2)) {
    AddInterval();
  } else if (typed(mPolozkaMaska)) {
    AddList();
    // AddList may have added some lines and stopped at a faulty one. The list of conditions is
    // then no longer empty, so success is judged by whether any line is left.
    return !typed(mPolozkaMaska);
  } else if (typed(EArg1) || typed(EArg2)) {
    btnPridajTyp2.Click();
  } else {
    return true;
  }
  // The list was empty at the start and the methods above return nothing, so a row in it is the
  // proof that the value was added.
  return lvPodminky.Count() > 0;
}

// ---- removing

void TFiltryNovePodm::RemoveCurrent(bool backToEntry) {
  ListItem* chosen = lvPodminky.Current();
  if (!chosen) return;
  // A copy, because the row is gone after RemoveCondition and PutBack still needs its values.
  const TPodm_Row condition = chosen->As<TPodm_Row>();
  RemoveCondition(*chosen);
  if (backToEntry && tsRozsah.TabVisible()) PutBack(condition);
}

// Only the three kinds that are typed on this page can be put back; for any other, field stays
// null and the page does not change.
void TFiltryNovePodm::PutBack(const TPodm_Row& condition) {
  const QString value1 = TypedValue(condition.Hodnota1), value2 = TypedValue(condition.Hodnota2),
                &code = condition.Relace;
  TControl* field = nullptr;
  if (condition.Typ == ckMatch) {
    field = &edPolozkaShoda;
    // The text goes in before the button is ticked: its OnChange may let FollowTypedCode choose a
    // button, and the stored code has to have the last word. A code ZDP means the beginning, with
    // both boxes ticked.
    edPolozkaShoda.SetText(value1);
    (code.startsWith('K')   ? rbKonci
     : code.startsWith('O') ? rbObsahuje
     : code.startsWith('Z') ? rbZacina
                            : rbRovna)
        .SetChecked(true);
    chbDiakritika.SetChecked(code.mid(1, 1) == "D");
    chbVelikostPismen.SetChecked(code.mid(2, 1) == "P");
  } else if (condition.Typ == ckInterval) {
    field = &edHodnota1;
    edHodnota1.SetText(value1);
    edHodnota2.SetText(value2);
    chbVcetneOd.SetChecked(code.startsWith('V'));
    chbVcetneDo.SetChecked(code.endsWith('V'));
  } else if (condition.Typ == ckList) {
    field = &mPolozkaMaska;
    // Appending must not change whether the memo counts as typed: a line put back may be dropped
    // without a question, but lines that the user typed before may not. Bounds 10 and 20 come back
    // as 10-20, which AddList can split again.
    const bool typed = mPolozkaMaska.Modified();
    mPolozkaMaska.Append(value2.isEmpty() ? value1 : value1 + '-' + value2);
    mPolozkaMaska.SetModified(typed);
  }
  if (!field) return;
  // The page is brought up first, as its field cannot take the focus while another page covers it.
  pcMoznosti.SetActivePage(tsRozsah);
  field->SetFocus();
}

// Builds the window for a picture from a row of FF, with the given number or with 21 when there is
// none.
static const Picture picture("FiltryNovePodm", [](const QString& number) {
  Query field;
  field.SetSql("SELECT * FROM FF WHERE TYP = 'P' AND VSELE = 'STUD' AND CISLO = :CISLO");
  field.Params["CISLO"].Value = number.isEmpty() ? "21" : number;
  field.Open();
  return new TFiltryNovePodm(tbSTUD, FilterItemFromFF(field));
});
