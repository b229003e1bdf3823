/*
 * Fills three lists with ready conditions of one field, each row carrying a condition with its
 * SQL, and moves them to and from the chosen ones in lvPodminky. A tick, button, double click or
 * Enter goes through ToggleCondition, which adds or removes the condition. The ticks hold no state
 * of their own: ShowMarks works them out from lvPodminky after each change. Load variants and
 * codes before the favourites, because NaplnLVOblibene checks its rows against variants_ and
 * codes_. Loading variants or codes also renews the matching chosen conditions.
 */
#include "domain/filters/condition_sources.h"

#include <QRegularExpression>

#include "common/sql/sql_conditions.h"
#include "domain/codelists/browsing_choice.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/filters/filter_sql_builder.h"
#include "domain/subjects/subject_picker.h"
#include "domain/validation/value_checks.h"
#include "platform/sql/czech_order.h"
#include "shell/faculty_parameters.h"
#include "shell/icon_message_windows.h"
#include "shell/organisation_settings.h"
#include "shell/program_variant.h"

// Returns a reference into the row's Data, so a chosen condition can be replaced in place, as
// NahrajCiselniky and NahrajVarianty do.
static TPodm_Row& ConditionOf(ListItem& item) { return item.As<TPodm_Row>(); }

// Decides which rows get a tick and what a second click removes. Poradi, the text and the SQL
// don't count: code "12" at place 0 of the favourites equals code "12" at place 40 of the code
// list, so both are ticked together.
static bool IsSame(const TPodm_Row& a, const TPodm_Row& b) {
  if (a.Typ != b.Typ) return false;
  if (a.Typ == ckCode) return a.Hodnota1 == b.Hodnota1;
  if (a.Typ == ckVariant) return a.Identifikator == b.Identifikator;
  return a.Identifikator == b.Identifikator && a.Relace == b.Relace && a.Hodnota1 == b.Hodnota1 &&
         a.Hodnota2 == b.Hodnota2;
}

ConditionSources::ConditionSources(tCo table, const TPolozka_Row& item)
    : ConditionItemTable(table), ConditionItem(item) {
  SetUpSource(lvOblibene, btnPridejOblibenou);
  SetUpSource(lvVarianty, btnPridajTyp2);
  SetUpSource(lvCiselnik, btnPridajTyp1);
  // The user's own list may turn out empty, also when its query fails at once; the choice is then
  // disabled.
  rbMojeVybery.OnClick = [this](TComponent*) {
    if (!rbMojeVybery.Checked()) return;
    ConditionHasOwnFavourites = NahrajOblibeneLokalni() > 0;
    rbMojeVybery.SetEnabled(ConditionHasOwnFavourites);
  };
  rbGlobalniVybery.OnClick = [this](TComponent*) {
    if (rbGlobalniVybery.Checked()) NahrajOblibeneGlob();
  };

  lvVarianty.OnSelect = [this](ListItem*) { ShowArguments(); };
  gbArgumenty.SetVisible(false);
  for (TEdit* edit : { &EArg1, &EArg2 }) edit->SetLetters(Letters::Upper);

  lvCiselnik.AddColumn("Kód", 90);
  lvCiselnik.AddColumn("Položka číselníku", 250);
  lvCiselnik.OnColumnClick = [this](int column) { SortCodes(column); };
  lvCiselnik.OnItemColors = [](const ListItem& code, int, Color& ground, Color&) {
    const QChar validity = std::any_cast<const TPodm_Row&>(code.Data).Expirace;
    if (validity == '1') ground = ExpiredCodeColor;
    if (validity == '2') ground = InvalidCodeColor;
  };
  lvCiselnik.OnKeyPress = [this](TComponent*, QChar& character) { TypedIntoCodes(character); };
  CodeSearch.GoTo = [this](SearchStep step) { return SearchCodeList(step); };
  CodeSearch.OnLeave = [this] { lvCiselnik.SetFocus(); };
  rbVNazvech.SetChecked(true);
  // Stays off until NahrajCiselniky finds that the code list isn't cached.
  btnVyberJinak.SetEnabled(false);
  btnVyberJinak.OnClick = [this](TComponent*) { btnVyberJinakClick(); };
}

Items ConditionSources::SourcePages() {
  return { In(tsOblibene("Ne&jčastější"),
              { Row({ rbMojeVybery("&Moje výběry"), rbGlobalniVybery("G&lobální výběry") }), Fill(lvOblibene),
                btnPridejOblibenou("&Přidej do podmínek") }),
              In(tsVarianty("Va&rianty"),
                 { Fill(lvVarianty),
                   In(gbArgumenty("Zadávání argumentů pro variantu"),
                      { Lines({ { LArg1, EArg1 }, { LArg2, EArg2 } }) }), btnPridajTyp2("&Přidej do podmínek") }),
                                        In(tsCiselnik("Čí&selník"),
                                           { Row(CodeSearch.Parts()),
                                             Row({ rbVKodech("v kó&dech"), rbVNazvech("v názv&ech") }),
                                             Fill(lvCiselnik), btnPridajTyp1("&Přidej do podmínek") }) };
}

void ConditionSources::SetUpSource(TListView& list, TBitBtn& add) {
  list.SetTicks(true);
  // ShowMarks sets ticks by program; without this guard each of them would toggle its condition
  // again.
  list.OnCheck = [this](ListItem& item) {
    if (!marking_) ToggleCondition(item);
  };
  const auto toggle = [this, &list](TComponent*) {
    if (list.Current()) ToggleCondition(*list.Current());
  };
  list.OnDblClick = add.OnClick = toggle;
  // The search bar gets the key first, and only in the code list. Enter is then cleared so that
  // nothing else acts on it, and the typed word is dropped, so the next letter begins a new one.
  list.OnKeyDown = [this, &list, toggle](TComponent*, KeyStroke& key) {
    if (&list == &lvCiselnik) CodeSearch.StepKey(key);
    if (key.Code != keyEnter || !key.Plain()) return;
    key.Code = 0;
    typed_ = {};
    toggle(&list);
  };
}

// ---- the chosen ones

TPodm_Row ConditionSources::WithSql(TPodm_Row condition, const QString& variantSql) const {
  // A variant brings its own SQL, which takes the place of the field's expression. This happens in
  // a copy, as ConditionItem is const and serves all the other conditions.
  TPolozka_Row item = ConditionItem;
  if (condition.Typ == ckVariant || condition.Typ == ckVariantWithArguments) item.SQLDotaz = variantSql;
  condition.SQL = BuildConditionSql(condition, item);
  return condition;
}

// Empty for conditions that don't stand for one code, such as a pattern with "%", and for fields
// without a code list or with POVINN.
QString NameOfCode(const TPodm_Row& condition, const TPolozka_Row& item) {
  const bool code = condition.Typ == ckCode || condition.Typ == ckMatch || condition.Typ == ckList;
  if (!code || condition.PodminkaText.contains('%') || item.numname.isEmpty() ||
      item.numname.compare("POVINN", Qt::CaseInsensitive) == 0)
    return {};
  const QString name = GetCodeName(item.numname, TypedValue(condition.Hodnota1));
  return name.startsWith("??? ") && !IsCachedCodeList(item.numname) ? QString() : name;
}

// Text "12" with the name "Praha" gives "12   (Praha)"; without a name the text stands alone.
QString ConditionSources::PridajPopis(const TPodm_Row& condition) {
  const QString name = NameOfCode(condition, ConditionItem);
  return condition.PodminkaText + (name.isEmpty() ? QString() : "   (" + name + ')');
}

// Doesn't look for duplicates: ToggleCondition and btnVyberJinakClick do so before they call it.
// Data must be set before ShowMarks, which reads the condition of each chosen row.
void ConditionSources::AddCondition(const TPodm_Row& condition) {
  ListItem& chosen = lvPodminky.Add({ PridajPopis(condition) });
  chosen.Data = condition;
  lvPodminky.SetItemIndex(chosen.Index());
  ShowMarks();
  ChosenChanged();
}

void ConditionSources::RemoveCondition(ListItem& chosen) {
  lvPodminky.Delete(chosen);
  ShowMarks();
  ChosenChanged();
}

void ConditionSources::ToggleCondition(ListItem& source) {
  const TPodm_Row& condition = ConditionOf(source);
  if (condition.Typ == ckVariant && gbArgumenty.Visible() && lvVarianty.Current() == &source) {
    // The click may have ticked the row, but what gets added is a ckVariantWithArguments
    // condition, which never equals the plain variant. The ticks are therefore restored first,
    // also for the case that the arguments are refused and nothing is added.
    ShowMarks();
    return AddVariantWithArguments(condition);
  }
  for (const auto& chosen : lvPodminky.ListItems()) {
    // Must return at once, since the removal changes the list this loop walks through.
    if (IsSame(ConditionOf(*chosen), condition)) return RemoveCondition(*chosen);
  }
  AddCondition(condition);
}

void ConditionSources::ShowMarks() {
  // Keeps the former value instead of assuming false, so a nested call doesn't lift the guard too
  // early.
  const bool before = std::exchange(marking_, true);
  const auto& chosen = lvPodminky.ListItems();
  for (const TListView* list : { &lvOblibene, &lvVarianty, &lvCiselnik }) {
    for (const auto& item : list->ListItems()) {
      item->SetChecked(std::any_of(chosen.begin(), chosen.end(),
                                   [&](const auto& each) { return IsSame(ConditionOf(*each), ConditionOf(*item)); }));
    }
  }
  marking_ = before;
}

// ---- codes

TPodm_Row ConditionSources::CodeCondition(const QString& code, int place) const {
  // Exactly one of the two is passed on: a field of type "G" is known by its bcislo, another by
  // its SQL expression.
  const bool expression = ConditionItem.DTyp == "G";
  return WithSql({ .Identifikator = expression ? ConditionItem.bcislo : QString(),
                   .Promenna = expression ? QString() : ConditionItem.SQLDotaz,
                   .PodminkaText = code,
                   .Hodnota1 = code,
                   .Typ = ckCode,
                   .Poradi = place });
}

void ConditionSources::NahrajCiselniky() {
  const QString& table = ConditionItem.numname;
  ConditionCodeListUncached = !IsCachedCodeList(table);
  btnVyberJinak.SetEnabled(ConditionCodeListUncached);
  // Leaves the page as it is; the codes are then chosen through btnVyberJinak.
  if (ConditionCodeListUncached) return;
  const QStringList codes = GetCachedCodes(table), names = GetCachedNames(table);
  codes_.clear();
  for (const QString& code : codes) {
    // The place in the code list's own order. It stays in Poradi even when SortCodes rearranges
    // the rows.
    const int place = int(codes_.size());
    const QChar validity = GetCodeValidity(table, code);
    codes_.push_back({ CodeCondition(code, place), names.value(place) });
    // Anything but '1' and '2' becomes '0', so that SortCodes can compare the characters and get
    // valid codes first.
    codes_.back().Condition.Expirace = validity == '1' || validity == '2' ? validity : QChar('0');
  }
  ShowCodes();
  // Chosen codes that the list offers are replaced whole by its conditions, with fresh SQL and
  // place. Others, including conditions of other types, stay untouched.
  for (const auto& chosen : lvPodminky.ListItems()) {
    TPodm_Row& condition = ConditionOf(*chosen);
    const auto code =
        std::find_if(codes_.begin(), codes_.end(), [&](const Code& each) { return IsSame(each.Condition, condition); });
    if (code == codes_.end()) continue;
    condition = code->Condition;
    chosen->SetCaption(PridajPopis(condition));
  }
}

void ConditionSources::ShowCodes() {
  // The code is copied before Clear removes the rows; by it the same code is selected again
  // wherever it now stands.
  const QString current = lvCiselnik.Current() ? lvCiselnik.Current()->Caption() : QString();
  lvCiselnik.Clear();
  for (const Code& code : codes_) {
    ListItem& item = lvCiselnik.Add({ code.Condition.Hodnota1, code.Name });
    item.Data = code.Condition;
    if (!current.isEmpty() && item.Caption() == current) lvCiselnik.SetItemIndex(item.Index());
  }
  ShowMarks();
}

// Valid codes stay first and invalid ones last, whatever the direction.
void ConditionSources::SortCodes(int column) {
  // Must come before sortedColumn_ changes. Clicks on columns 0, 0, 1 sort ascending, descending,
  // ascending.
  descending_ = column == sortedColumn_ && !descending_;
  sortedColumn_ = column;
  std::vector<std::pair<QByteArray, Code>> sorted;
  // The key is computed once for each code, not at each comparison, and before the pair's
  // constructor moves the code away.
  for (Code& code : codes_)
    sorted.emplace_back(CzechSortKey((column == 0 ? code.Condition.Hodnota1 : code.Name).toUpper().toUtf8()),
                        std::move(code));
  std::stable_sort(sorted.begin(), sorted.end(), [this](const auto& a, const auto& b) {
    const QChar validA = a.second.Condition.Expirace, validB = b.second.Condition.Expirace;
    if (validA != validB) return validA < validB;
    // The operands are swapped rather than the result negated: equal keys must give false both
    // ways, and the stable sort then keeps their former order.
    return descending_ ? b.first < a.first : a.first < b.first;
  });
  codes_.clear();
  for (auto& [key, code] : sorted) codes_.push_back(std::move(code));
  ShowCodes();
}

bool ConditionSources::SearchCodeList(SearchStep step) {
  const QString sought = SoughtForm(CodeSearch.Text.Text());
  const int count = lvCiselnik.Count(), column = rbVKodech.Checked() ? 0 : 1,
            direction = step == SearchStep::Prior ? -1 : 1;
  // First looks from the top, the other steps from the row beside the current one. The search
  // doesn't wrap round: past either end it returns false and the selection stays. An empty sought
  // text matches the very next row.
  int row = step == SearchStep::First ? 0 : lvCiselnik.ItemIndex() + direction;
  while (row >= 0 && row < count && !SoughtForm(lvCiselnik[row].Text(column)).contains(sought)) row += direction;
  if (row < 0 || row >= count) return false;
  lvCiselnik.SetItemIndex(row);
  return true;
}

// The code that begins so, else the name. A space that belongs to none means the row.
void ConditionSources::TypedIntoCodes(QChar& character) {
  // Kept because Add may change the character; a space that finds nothing is given back at the
  // end, so the list can still handle it.
  const QChar typed = character;
  const QString word = typed_.Add(character), sought = SoughtForm(word);
  if (word.isEmpty()) return;
  // Each pass goes through the whole list before the next, so a name that begins with the word in
  // row 90 wins over one that merely contains it in row 2.
  for (const auto& [column, anywhere] : { std::pair(0, false), std::pair(1, false), std::pair(1, true) }) {
    for (const auto& item : lvCiselnik.ListItems()) {
      const QString text = SoughtForm(item->Text(column));
      if (!(anywhere ? text.contains(sought) : text.startsWith(sought))) continue;
      // The column's button is switched too, so that further search steps look in the column where
      // the word was found.
      lvCiselnik.SetItemIndex(item->Index());
      (column == 0 ? rbVKodech : rbVNazvech).SetChecked(true);
      return CodeSearch.Take(word);
    }
  }
  if (typed == ' ') character = typed;
}

void ConditionSources::btnVyberJinakClick() {
  const QString& table = ConditionItem.numname;
  QStringList codes;
  bool chosen = false;
  if (table.compare("POVINN", Qt::CaseInsensitive) == 0 && Variant().HasSubjectPicker) {
    chosen = ChooseSubjects(codes, { .Mode = 'P', .Year = GetFacultyParams().pmNoveZkSkr, .Faculty = CurrentFaculty });
    // Only the first 10 characters hold the code, less the spaces around it.
    for (QString& code : codes) code = code.left(10).trimmed();
  } else {
    BrowseChoice choice{ .Table = table, .Faculty = CurrentFaculty, .Adds = true };
    // The picker starts with the values of all chosen conditions, whatever their type.
    for (const auto& item : lvPodminky.ListItems()) choice.Codes << ConditionOf(*item).Hodnota1;
    if (Variant().ChoosesCodesOfAllFaculties) {
      const bool ofUniversity = table.compare("ZAM", Qt::CaseInsensitive) == 0 && AtUniversity();
      choice.Faculty = ofUniversity ? InstallationCode : QString("-");
    }
    chosen = PickCodeBrowsing(choice);
    codes = choice.Codes;
  }
  // Only adds: a code missing from the answer stays among the chosen. Of "A1@X" just "A1" is used;
  // a text without "@" is taken whole.
  for (int place = 0; chosen && place < codes.size(); ++place) {
    const TPodm_Row condition = CodeCondition(codes[place].section('@', 0, 0), place);
    const auto& all = lvPodminky.ListItems();
    // The chosen list is read anew for each code, so a code returned twice is added once.
    if (std::none_of(all.begin(), all.end(),
                     [&](const auto& item) { return ConditionOf(*item).Hodnota1 == condition.Hodnota1; }))
      AddCondition(condition);
  }
}

// ---- variants

QString ConditionSources::OwnTable() const {
  // The last part of a dotted Vazba: "A.B" gives "B".
  return ConditionItem.Vazba.isEmpty() ? TableNames[size_t(ConditionItemTable)] : ConditionItem.Vazba.section('.', -1);
}

void ConditionSources::NahrajVarianty() {
  lvVarianty.Clear();
  variants_.clear();
  try {
    Query rows;
    // A missing start or end of validity counts as 1900 or 2900, and sysdate is cut to the day, so
    // the last day is still valid.
    rows.SetSql(
        R"(
          select ID, NAZEV, SQL
            from VARIANTY
           where TABULKA = :TABULKA and CISLO = :CISLO and (FAKULTA = '*' or FAKULTA = :FAKULTA)
             and trunc(sysdate) between nvl(PLATIOD, to_date('1.1.1900', 'DD.MM.YYYY'))
             and nvl(PLATIDO, to_date('1.1.2900', 'DD.MM.YYYY'))
           order by ID)");
    rows.Params = { { "TABULKA", OwnTable() }, { "CISLO", ConditionItem.cislo }, { "FAKULTA", CurrentFaculty } };
    for (rows.Open(); !rows.Eof(); rows.Next()) {
      const QString id = rows["ID"].Text(), name = rows["NAZEV"].Text(), sql = rows["SQL"].Text();
      variants_[id] = { name, sql };
      // The right side of the assignment is evaluated before Add, so Count gives the first variant
      // place 0.
      lvVarianty.Add({ name }).Data =
          WithSql({ .Identifikator = id, .PodminkaText = name, .Typ = ckVariant, .Poradi = lvVarianty.Count() }, sql);
    }
  } catch (const Error& error) {
    return ShowError("Chyba při načítání variant: " + error.Text);
  }
  for (const auto& chosen : lvPodminky.ListItems()) {
    TPodm_Row& condition = ConditionOf(*chosen);
    // Variants with arguments are left as they are, since their text and SQL also depend on the
    // values entered.
    if (condition.Typ != ckVariant || !variants_.contains(condition.Identifikator)) continue;
    condition.PodminkaText = variants_[condition.Identifikator].Name;
    condition = WithSql(condition, variants_[condition.Identifikator].Sql);
    chosen->SetCaption(PridajPopis(condition));
  }
  ShowMarks();
}

// An argument stands in the SQL as "@", what kind of value it is, one more character and its name.
void ConditionSources::ShowArguments() {
  // "@D_OD" gives the kind "D_" and the name "OD". An underscore isn't part of a name, so it ends
  // one.
  static const QRegularExpression marker("@(..)([\\p{L}\\d#]+)");
  ListItem* variant = lvVarianty.Current();
  QString first, second;
  typArg1_ = typArg2_ = QString();
  auto markers = marker.globalMatch(variant ? variants_.value(ConditionOf(*variant).Identifikator).Sql : QString());
  while (markers.hasNext()) {
    const auto found = markers.next();
    const QString name = found.captured(2);
    // A name repeated in the SQL is one argument and gets one entry field.
    if (first.isEmpty()) {
      first = name;
      typArg1_ = found.captured(1);
    } else if (second.isEmpty() && name != first) {
      second = name;
      typArg2_ = found.captured(1);
    }
  }
  // With the box hidden, ToggleCondition treats the variant as a plain one.
  gbArgumenty.SetVisible(!first.isEmpty());
  LArg1.SetText(first);
  LArg2.SetText(second);
  SetVisible({ LArg2, EArg2 }, !second.isEmpty());
  for (TEdit* edit : { &EArg1, &EArg2 }) edit->SetText({});
}

void ConditionSources::AddVariantWithArguments(const TPodm_Row& variant) {
  const bool both = EArg2.Visible();
  // Each check also gets the other field's text. typArg2_ is empty when there is no second
  // argument, so its first character may be read only after both has been tested.
  if (!ValidateByFieldKind(EArg1, typArg1_[0], EArg2.Text()) ||
      (both && !ValidateByFieldKind(EArg2, typArg2_[0], EArg1.Text())))
    return;
  const ReadyVariant& source = variants_[variant.Identifikator];
  TPodm_Row condition = variant;
  // The type and values come first, because the text and then the SQL are built from them.
  condition.Typ = ckVariantWithArguments;
  condition.Hodnota1 = StoredValue(EArg1.Text());
  condition.Hodnota2 = both ? StoredValue(EArg2.Text()) : QString();
  condition.PodminkaText = ConditionText(condition, source.Name);
  condition.Poradi = 0;
  AddCondition(WithSql(condition, source.Sql));
  // Emptied and focused for the next set of arguments to the same variant.
  for (TEdit* edit : { &EArg1, &EArg2 }) edit->SetText({});
  EArg1.SetFocus();
}

// ---- those used most often

int ConditionSources::NahrajOblibeneLokalni() {
  Query rows;
  // The constant VZTAH gives this query the columns that NaplnLVOblibene reads from either source.
  rows.SetSql(
      R"(
        select 'OR' as VZTAH, IDENTIFIKATOR, PROMENNA, RELACE, HODNOTA1, HODNOTA2, TYPPODM
          from FILTRYZADANIHIST
         where FOIDENT = :FOIDENT and TYP = :TYP and TABULKA = :TABULKA and CISLO = :CISLO
         order by POCET desc, KDY desc)");
  rows.Params = { { "FOIDENT", CurrentUserId },
                  { "TYP", ConditionItem.typ },
                  { "TABULKA", OwnTable() },
                  { "CISLO", ConditionItem.cislo } };
  try {
    NaplnLVOblibene(rows);
  } catch (const Error& error) {
    ShowError("Chyba při načítání lokálních oblíbených položek: " + error.Text);
  }
  // After an error this counts the rows listed before it.
  return lvOblibene.Count();
}

void ConditionSources::NahrajOblibeneGlob() {
  Query rows;
  // The sorting has to be done inside, because Oracle numbers rows before it sorts them in the
  // same select. If only 5 conditions were used three times or more, 5 are listed, not 20.
  rows.SetSql(
      R"(
        select *
          from (select VZTAH, IDENTIFIKATOR, PROMENNA, RELACE, HODNOTA1, HODNOTA2, TYPPODM, count(*) as POCET
                  from FILTRYPOLOZKYPODM
                 where TABULKA = :TABULKA and TYP = :TYP
                   and CISLO = :CISLO group by VZTAH, IDENTIFIKATOR, PROMENNA, RELACE, HODNOTA1, HODNOTA2, TYPPODM
                 order by count(*) desc)
         where ROWNUM <= 20 and POCET >= 3)");
  rows.Params = { { "TABULKA", OwnTable() }, { "TYP", ConditionItem.typ }, { "CISLO", ConditionItem.cislo } };
  try {
    NaplnLVOblibene(rows);
  } catch (const Error& error) {
    ShowError("Chyba při načítání globálních oblíbených položek: " + error.Text);
  }
}

// Conditions whose code or variant is no longer offered are left out.
void ConditionSources::NaplnLVOblibene(Query& favourites) {
  lvOblibene.Clear();
  int place = 0;
  for (favourites.Open(); !favourites.Eof(); favourites.Next()) {
    const auto text = [&](const char* column) { return favourites[column].Text(); };
    // The place counts the rows read, not those listed: if the second of three is left out, the
    // others have 0 and 2.
    TPodm_Row condition{ .Vztah = text("VZTAH"),
                         .Identifikator = text("IDENTIFIKATOR"),
                         .Promenna = text("PROMENNA"),
                         .Relace = text("RELACE"),
                         .Hodnota1 = text("HODNOTA1"),
                         .Hodnota2 = text("HODNOTA2"),
                         .Typ = favourites["TYPPODM"].AsInt(),
                         .Poradi = place++ };
    if (condition.Hodnota1.startsWith('{') && condition.Hodnota1.endsWith('}')) continue;
    const bool variant = condition.Typ == ckVariant || condition.Typ == ckVariantWithArguments;
    if (variant && !variants_.contains(condition.Identifikator)) continue;
    // For a condition that isn't a variant the lookup normally gives an empty name and SQL, which
    // WithSql then ignores.
    const auto [name, sql] = variants_.value(condition.Identifikator);
    condition.PodminkaText = condition.Typ == ckVariant ? name
                             : condition.Typ == ckCode  ? condition.Hodnota1
                                                        : ConditionText(condition, name);
    // With no codes loaded, as for an uncached list, nothing can be compared and the code stays.
    if (condition.Typ == ckCode && !codes_.empty() &&
        std::none_of(codes_.begin(), codes_.end(), [&](const Code& code) { return IsSame(code.Condition, condition); }))
      continue;
    condition = WithSql(condition, sql);
    lvOblibene.Add({ PridajPopis(condition) }).Data = condition;
  }
  ShowMarks();
}
