// Sets the picker up for the table that it is to show.
#include "common/feature_switches.h"
#include "common/forms/form_fitting.h"
#include "common/forms/zoom_and_forms.h"
#include "common/program_kind.h"
#include "common/sql/code_table_columns.h"
#include "common/sql/sql_execution.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/codelists/column_titles.h"
#include "domain/codelists/picker_statement.h"
#include "domain/codelists/picker_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

// Expects table_ to be set and rows_ to have its fields already. The order of the steps matters:
// ReadColumns gives the titles for the filters and the grid, PrepareFaculty sets the faculty_ that
// PrepareFilters puts into its query, and the visibility of PVyb decides whether the most used
// codes are offered. The saved layout must be loaded before PrepareColumns takes widths from it.
void TFNum::Prepare(const PickerRequest& request) {
  const CodeTableColumns names = GetCodeTableKeyColumns(table_);
  keyColumn_ = names.Key.toUpper();
  nameColumn_ = names.Name.toUpper();
  keyLength_ = rows_.Fields()[0]->Size;
  sort_.clear();
  required_ = request.Required;
  several_ = request.Selected;
  adds_ = request.Adds;
  extended_ = request.ExtendedSelection;
  codes_ = selected_ = several_ ? *request.Selected : QStringList();
  const Field* key = rows_.FindField(keyColumn_);
  bool possible = true;
  if (key && key->Type == DataType::Number) request.Code.toLongLong(&possible);
  const QString given = possible ? request.Code : QString();  // letters typed in place of a numeric code find nothing
  // With several codes the first of them is the start, or an empty text when the list is empty.
  start_ = several_ ? codes_.value(0) : given.trimmed();
  restriction_ = request.Condition;
  // Sorting by name needs a starting code that exists in the table; with an empty or unknown code
  // the rows are sorted by code. The faculty "-" means none and is passed on as an empty text.
  byName_ = !request.OrderByCode && CodeExists({ .Table = table_,
                                                 .Code = given,
                                                 .Faculty = request.Faculty == "-" ? QString() : request.Faculty,
                                                 .ReportErrors = true });
  ShowSelected();
  chooses_ = false;

  const QString whole = "Výběr z číselníku";
  SetCaption(request.Caption.isEmpty() ? whole : request.Caption);
  // Outside the selection mode BZmiz is the one shown of these four. Inside it pVyber is shown
  // together with either PVyb or BZmizV, depending on OffersChoice.
  pVyber.SetVisible(request.SelectionMode);
  BZmiz.SetVisible(!request.SelectionMode);
  PVyb.SetVisible(request.SelectionMode && request.OffersChoice);
  BZmizV.SetVisible(request.SelectionMode && !request.OffersChoice);
  pnSelectedKod.SetVisible(several_);
  pMemo.SetVisible(request.Browsing && table_ == "UODVDUVODY");
  SetVisible({ LVybKod, EVybNazev, BNic }, PVyb.Visible() && !request.Browsing);
  BNic.SetEnabled(!request.Required);
  BOkPlus.SetVisible(request.OffersPlus);
  // Set before the grid, which takes both its editing and its row selection from this flag.
  rows_.ReadOnly = request.SelectionMode || !request.AllowEdit;
  gFNUM.SetEditing(!rows_.ReadOnly);
  gFNUM.SetRowSelect(rows_.ReadOnly);
  PrepareInPlaceEditing(*this);

  ReadColumns();
  PrepareFaculty(request);
  PrepareFilters(request);
  ShowMaintenance(request);

  // Comes before the loading, which sets the saved size and place directly; the other way round
  // the zoom would work on the saved size.
  ZoomForm(*this, ZoomLevel());
  const std::optional<PickerLayout> saved = LoadCodeListWindowSettings(*this, table_, DesignedSize());
  settingsFound_ = saved.has_value();
  layout_ = saved.value_or(PickerLayout());
  PrepareColumns();
}

// The columns_ stay empty when the description cannot be read or its first row has POHLED filled;
// titles then fall back to the usual ones. The lists parSloupce, parNazvy and parLabel grow
// together, so one index serves all three, and odkazCol pairs with odkaz in the same way.
void TFNum::ReadColumns() {
  columns_ = {};
  Query described;
  described.SetSql(
      R"(
        select SLOUPEC, TYPSL, PARNAZEV, PARLABEL, ODKAZ, KONTROLA, POHLED
          from TABULKY
         where TABULKA = :NAME
         order by CISLO)");
  described.Params["NAME"].Value = table_;
  if (!OpenQuery(described) || !described["POHLED"].IsNull()) return;
  for (; !described.Eof(); described.Next()) {
    const QString column = described["SLOUPEC"].Text().toUpper(), reference = described["ODKAZ"].Text().toUpper();
    columns_.parSloupce << column;
    columns_.parNazvy << described["PARNAZEV"].Text();
    columns_.parLabel << described["PARLABEL"].Text();
    if (described["TYPSL"].Text() == "L") columns_.TypL << column;
    // A column counts as a reference when KONTROLA is "T" or when the part of ODKAZ before the
    // first dot is a known code list: "FAK.KOD" is tested as "FAK".
    if (described["KONTROLA"].Text() != "T" && !IsKnownCodeList(reference.section('.', 0, 0))) continue;
    columns_.odkazCol << column;
    columns_.odkaz << reference;
  }
}

void TFNum::PrepareFaculty(const PickerRequest& request) {
  // An empty faculty means the current one, "-" means none, and anything else is taken as given.
  faculty_ = request.Faculty.isEmpty() ? CurrentFaculty : request.Faculty == "-" ? QString() : request.Faculty;
  hasFaculty_ = !request.IgnoreFaculty && HasFacultyColumn(table_);
  const bool wholeUniversity = request.AllowEdit && WorksForWholeInstallation();
  FillCodeListCombo(cbFakulta, { .Table = "FAK", .Code = wholeUniversity ? QString() : faculty_ });
  const bool shown = IsMultiFaculty && (table_ == "OBOR" || hasFaculty_);
  // The combo must be filled by now, because its code is read here. The choice is locked only if
  // the caller forbids a change, a faculty is really selected and the table is not one that
  // ignores faculties for rooms.
  const bool fixed =
      !request.AllowFacultyChange && !GetComboCode("FAK", cbFakulta).isEmpty() && !IgnoresFacultyForRooms(table_);
  cbFakulta.SetVisible(shown);
  LFakulta.SetVisible(shown);
  cbFakulta.SetEnabled(shown && !fixed);
}

// Looks the column up in upper case, as ReadColumns stores it. An unknown column has the index -1,
// for which value() gives an empty text, and so gets its usual title.
static QString TitleOf(const TableColumns& described, const QString& column) {
  const QString title = described.parNazvy.value(described.parSloupce.indexOf(column.toUpper()));
  return title.isEmpty() ? UsualColumnTitle(column) : title;
}

// Works in layers: first what is offered at all, then the texts of the request, and last the
// remembered filter, which is loaded only if the request brought no text of its own.
void TFNum::PrepareFilters(const PickerRequest& request) {
  static const QStringList others = { "KOD", "NAZEV", "FAKULTA", "DOD", "DDO", "NEPLATNOST" };
  cbDalsiPole.SetItems({});
  for (const Field* field : rows_.Fields()) {
    const QString column = field->Name.toUpper();
    if (!others.contains(column)) cbDalsiPole.Add(TitleOf(columns_, column), column);
  }
  const bool further = cbDalsiPole.Count() > 0;
  cbDalsiPole.SetItemIndex(further ? 0 : -1);
  SetVisible({ LDalsiPole, cbDalsiPole, LZacDalsi, EZacDalsi }, further);

  Where used;
  Query some;
  // The exists makes the answer 0 or 1 without counting all the codes. MostUsedCodes fills the
  // values of used while the text is put together, so Bind has to follow.
  some.SetSql("select count(*) from dual where exists (" + MostUsedCodes(table_, faculty_, used) + ")");
  some.Bind(used.Values);
  // The query runs only when the box could be shown. If it fails, no message appears and the box
  // is simply not offered.
  const bool offersUsed =
      PVyb.Visible() && !several_ && ExecQuery(some, { .ShowError = false }) && some.Fields()[0]->AsInt() > 0;
  const bool ofSources = request.AllowLiftRestriction && table_ == "FISKJ";
  // This one word is a signal and not a text to look for, so it neither fills the third field nor
  // counts as a given filter.
  const bool returnsFaculty = request.ThirdFilter.compare("VratFakultu", Qt::CaseInsensitive) == 0;
  const QString third = returnsFaculty ? QString() : request.ThirdFilter;
  ChBOblibene.SetVisible(offersUsed);
  ChBOblibene.SetChecked(offersUsed);
  ChBVsechnyPolozky.SetVisible(request.AllowLiftRestriction && !restriction_.Text.isEmpty() && !ofSources);
  ChBVsechnyPolozky.SetChecked(false);
  ChBNeplatne.SetChecked(ofSources);
  ChBPresne.SetChecked(request.ExactMatch);
  EZacKod.SetText(request.CodeFilter);
  EVNazvu.SetText(request.NameFilter);
  EZacDalsi.SetText(third);

  // What the caller looks for counts, not what the user looked for last time.
  filterGiven_ = !request.CodeFilter.isEmpty() || !request.NameFilter.isEmpty() || !third.isEmpty();
  const std::optional<PickerFilter> remembered = filterGiven_ ? std::nullopt : LoadPickerFilter(table_);
  // Ticked for a user with nothing remembered yet, unticked when the caller gave a filter or the
  // remembered one was switched off.
  cbAktivni.SetChecked(!filterGiven_ && (!remembered || remembered->Active));
  if (!remembered || !remembered->Active) return;
  EZacKod.SetText(remembered->Code);
  EVNazvu.SetText(remembered->Name);
  EZacDalsi.SetText(remembered->Third);
  ChBPresne.SetChecked(remembered->ExactMatch);
  // For FISKJ with a liftable restriction at InstallationB, the tick set above stays whatever was
  // remembered.
  if (!ofSources || !AtInstallation(Settings().InstallationB)) ChBNeplatne.SetChecked(remembered->AlsoInvalid);
  // A remembered tick counts only where the box is offered now; a hidden ticked box would narrow
  // the list unseen.
  ChBOblibene.SetChecked(offersUsed && remembered->MostUsed);
  ChBVsechnyPolozky.SetChecked(ChBVsechnyPolozky.Visible() && remembered->AllRows);
}

// The fields keep what a table shown before gave them.
void TFNum::PrepareColumns() {
  static const QStringList editable = { "NAZEV", "ANAZEV", "LATNAZEV", "DOD", "DDO", "NEPLATNOST" };
  gFNUM.ClearColumns();
  for (Field* field : rows_.Fields()) {
    const int saved = GetFieldLayoutWidths(field->Name, layout_).Display;
    // Without a saved width a date takes 10 characters and a field of unknown size 30. The cap is
    // 25 for the key and 50 for others: a name of size 200 gets 50, one of size 35 keeps 35.
    const int natural = field->Type == DataType::Date ? 10 : field->Size > 0 ? field->Size : 30;
    field->Label = TitleOf(columns_, field->Name);
    field->DisplayWidth = saved > 0 ? saved : std::min(natural, field->Name == keyColumn_ ? 25 : 50);
    field->ReadOnly = !editable.contains(field->Name);
    // Assigned for every field, so a column hidden for one faculty appears again for the next.
    field->Visible = field->Name != "NOVY_SP" || table_ != "OBOR" || SameCode(Settings().OrgFac07, faculty_);
  }
}

void TFNum::ArrangeColumns() {
  for (GridColumn* column : gFNUM.Columns()) {
    // Widths are saved for scale 1 and multiplied here: 80 becomes 120 at a scale of 1.5.
    if (const int saved = GetFieldLayoutWidths(column->FieldName, layout_).Column; saved > 0)
      column->SetWidth(qRound(saved * Scale()));
  }
  ApplyFieldOrder(gFNUM, layout_);
  // With saved settings the window already has its size. Otherwise it goes back to the designed
  // size, from which the fitting to the columns starts.
  if (settingsFound_ || IsDebugSession) return;
  SetSize(DesignedSize().width(), DesignedSize().height());
  FitFormToGridColumns(*this, gFNUM, DesignedSize().width());
}

void TFNum::ShowMaintenance(const PickerRequest& request) {
  const MaintenanceOffer offer = OfferMaintenance(*this, request.AllowEdit);
  bNovy.SetVisible(offer.NewRow);
  bNovy.SetEnabled(request.AllowNew);
  bNovaJinak.SetVisible(offer.NewOutsideParameters);
  bPopTypOmez.SetVisible(!request.OffersChoice && Table() == "POTYPX");
  BEdit.SetVisible(table_ == Outermost);
  for (const auto& [kind, box] : CopyBoxes()) {
    box->SetVisible(offer.Copies.contains(kind));
    box->Hint = offer.Copies.value(kind);
    // Unticked at each preparation, so a choice to copy does not carry over to the next table.
    box->SetChecked(false);
  }
}
