/*
 * Shows one history row for entry or correction, with a table of facts per kind supplying the
 * titles, date labels, letters and code lists. The constructor builds the controls with the
 * kind-dependent ones hidden. An existing row then gets its kind from KindOfHistoryRow and goes
 * straight to SetUpKind, while a new row waits for a click in RGvyber, which leads to the same
 * SetUpKind. Stored gives an empty string for a new row, so one set of setup code serves both
 * cases. SetUpKind is meant to run once per window: it shows what its kind needs but does not put
 * back what another kind has shown.
 */
#include "programs/student/record/history_row_window.h"

#include "common/feature_switches.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/codelists/code_list_combos.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/codelists/code_list_picker.h"
#include "programs/student/record/history_editor.h"
#include "shell/message_window.h"

using Kinds = HistoryKind;

// The enum value is the index into the table, so the entries must stand in the order of
// HistoryKind and a new kind needs its entry at the same position. In Letters, "SMO" reads as HTAB
// S, HTYP M and fixed HPODTYP O; "SP" has no third letter, because there the subtype is chosen in
// the window.
const HistoryKindFacts& FactsOf(HistoryKind kind) {
  static const HistoryKindFacts facts[] = {
    { "&Studijní stav", "Studijní stav", "Datum od", "SS", "STAV" },
    { "&ISP", "ISP", "Datum od", "SI", "ISP" },
    { "&Obor", "Obor", "Datum od kdy platil", "SMO", "OBOR" },
    { "&FST", "Forma studia", "Datum od kdy platila", "SMF", "FST" },
    { "&Referent", "Referent", "Datum změny", "SZR", "REFERENT" },
    { "&Banka, účet", "Banka, účet", "Datum změny", "OZU", "BANKA" },
    { "Bo&dy, prům, plnění", "Body, průměr, plnění", "Datum", "SP", "SPLNIL" },
    { "&Poznámka", "Poznámka", "Datum", "S*", "" },
    { "SŠ, přij. &zkoušky", "SŠ, přij. zkoušky", "Datum", "SA", "" },
    { "Pl&atba", "Platba", "Datum", "SK", "" },
    { "O&kres", "Okres trvalé adresy", "Datum změny", "OZK", "KROK" },
    { "Uči&telé", "", "Datum (od)", "SU", "ZAM" },
    { "", "Datum zápisu", "Datum zápisu", "", "" },
    { "", "Pojištění", "VZP převzala", "", "" },
    { "", "", "Datum od kdy platilo", "", "" },
  };
  return facts[int(kind)];
}

// An unknown letter gives an empty string, and KindOfHistoryRow uses that as its test. The letters
// O and F must therefore stay out of this map, or rows of a former field or form of study would be
// taken for register changes.
static QString TitleOfRegisterChange(QChar subtype) {
  static const QMap<QChar, QString> titles = { { 'D', "Druh studia" },
                                               { 'K', "Fakulta" },
                                               { 'P', "Studijní program" },
                                               { 'R', "Rodné číslo" },
                                               { 'X', "Rodné číslo" },
                                               { 'S', "Stát" },
                                               { 'Q', "Kvalifikátor občanství" },
                                               { 'T', "Trvalý pobyt v ČR" },
                                               { 'N', "Financování" },
                                               { 'M', "Místo výuky" },
                                               { 'Z', "Datum zápisu do studijního programu" },
                                               { 'J', "Jazyk výuky" } };
  return titles.value(subtype);
}

// Some types decide the kind alone, others only together with the subtype. HTYP "A" is Admission
// whatever its subtype, while "Z" with subtype "U" is looked up as "ZU" and gives Bank. A
// combination that is not in the map has no kind.
std::optional<HistoryKind> KindOfHistoryRow(Dataset& row) {
  static const QMap<QString, Kinds> kinds = {
    { "*", Kinds::Note },      { "A", Kinds::Admission }, { "D", Kinds::Enrolment }, { "I", Kinds::Isp },
    { "J", Kinds::Insurance }, { "K", Kinds::Payment },   { "P", Kinds::Points },    { "S", Kinds::State },
    { "MO", Kinds::Field },    { "MF", Kinds::Form },     { "UK", Kinds::Teacher },  { "US", Kinds::Teacher },
    { "ZK", Kinds::District }, { "ZR", Kinds::Referent }, { "ZU", Kinds::Bank }
  };
  // Only the first letter of HTYP counts, and N is read as M: a row with N and subtype F becomes
  // "MF" and so Form.
  const QString type = row["HTYP"].Text().left(1).replace('N', 'M');
  const QChar subtype = row["HPODTYP"].AsLetter();
  if (type == "U" && IsFeatureOn(Feature::DatedSupervisors)) return {};
  // This has to come before the lookup, since the map knows M only as "MO" and "MF". M with K ends
  // here as a register change; M with O has no title and goes on.
  if (type == "M" && !TitleOfRegisterChange(subtype).isEmpty()) return Kinds::RegisterChange;
  const auto found = kinds.find(kinds.contains(type) ? type : type + subtype);
  return found == kinds.end() ? std::nullopt : std::optional(*found);
}

// The window keeps a reference to the study and the pointer to the row and reads the row again in
// later events, so both must outlive it. The state date comes from SDSTAV, or from SDNSTAV when
// the study has no SSTAV.
THistEdit::THistEdit(Dataset& study, Dataset* row)
    : TVanteroForm("FHistEdit", "HISTORIE -  Nový řádek "),
      study_(study),
      row_(row),
      stateDate_(study[study["SSTAV"].IsNull() ? "SDNSTAV" : "SDSTAV"].AsDay()) {
  LayOut();
  BindCodeListEdit({ .Table = "ZEM", .CodeEdit = &EStat, .NameEdit = &EStatNazev, .Picker = &BTStat });
  ON(BtnOK, Click);
  // Until a kind is clicked the panel stays hidden and OK disabled; SetUpKind releases both.
  if (!row) {
    ON(RGvyber, Click);
    return;
  }
  // The row must be one for which KindOfHistoryRow finds a kind, since the result is used without
  // a test.
  Kind = *KindOfHistoryRow(*row);
  RGvyber.SetText(" Řádek ");
  // The choice lists the kinds up to Teacher. The later ones have no item there, so nothing is
  // selected for them.
  RGvyber.SetItemIndex(Kind <= Kinds::Teacher ? int(Kind) : -1);
  EditSkr.SetText(Stored("HSKR"));
  EditRoc.SetText(Stored("HROC"));
  EditDatum.SetText((*row)["HDATUM"].AsDay().toString("dd.MM.yyyy"));
  EPozn.SetText(Stored("HPOZN"));
  // Comes last because the caption is put together from the text of RGvyber, which was changed
  // above.
  SetUpKind();
}

// A new row has no stored values, and the empty string here spares the callers a test for it.
QString THistEdit::Stored(const char* column) const { return row_ ? (*row_)[column].Text() : QString(); }

void THistEdit::LayOut() {
  constexpr int kLongestNote = 100;
  const Item fields =
      In(PRadek, { Row({ Label("A&kad. rok"), EditSkr, Label("&Ročník"), EditRoc, LDatum, EditDatum, Spring }), LText,
                   rgUcitel,
                   Lines({ { LKod, CBstav },
                           { LDuvod, CBduvod },
                           { LStat("Stát stáže"), Coded(EStat, EStatNazev, BTStat) },
                           { LDo("&Datum do kdy "), Row({ EditDo, Spring }) },
                           { LObor, Coded(editObor, EOborNazev, BTobor) },
                           { LHodnota, EHodnota },
                           { LZkousky("Přijímací zkoušky"), EZkousky },
                           { LPozn("Poznámka"), EPozn } }),
                   chbOsobni("Poznámka k osobním údajům") });
  Body({ Row({ RGvyber(" Nový řádek "), Fill(Col({ fields, Spring })) }), Buttons({}, { BtnOK("&OK"), BtnNavrat("&Návrat") }) },
       780);
  QStringList items;
  // Item positions equal enum values, which RGvyberClick relies on when it turns the index back
  // into a kind.
  for (int kind = 0; kind <= int(Kinds::Teacher); ++kind) items << FactsOf(Kinds(kind)).Item;
  RGvyber.SetItems(items);
  rgUcitel.SetItems({ "Školitel", "Konzultant" });
  rgUcitel.SetColumns(2);
  rgUcitel.SetFieldLabel("Učitel");
  const std::pair<TEdit*, int> lengths[] = { { &EditSkr, 4 }, { &EditRoc, 2 },   { &EditDatum, 10 }, { &EditDo, 10 },
                                             { &EStat, 3 },   { &editObor, 10 }, { &EZkousky, 30 } };
  for (const auto& [edit, length] : lengths) edit->SetMaxLength(length);
  // A stored note longer than the usual limit keeps its full length: with 130 characters stored
  // the limit is 130, with 40 it is 100. It must be set before the constructor fills in the note.
  EPozn.SetMaxLength(std::max(kLongestNote, int(Stored("HPOZN").size())));
  for (TEdit* code : { &EditRoc, &editObor }) code->SetLetters(Letters::Upper);
  EOborNazev.SetReadOnly(true);
  LText.SetAccelerator(false);
  LText.SetWordWrap(true);
  // Everything that depends on the kind starts hidden, and SetUpKind shows what belongs to the
  // chosen one.
  SetVisible(
      { PRadek, LText,  rgUcitel, LKod,     CBstav,     LDuvod, CBduvod,  LStat,    EStat,    EStatNazev, BTStat,
        LDo,    EditDo, LObor,    editObor, EOborNazev, BTobor, LHodnota, EHodnota, LZkousky, EZkousky,   chbOsobni },
      false);
  BtnOK.SetEnabled(false);
}

// To be called after the constructor. SetUpKind changes only whether OK is enabled, so the button
// stays hidden, and disabling the panel locks the fields inside it.
void THistEdit::OnlyShow() {
  BtnOK.SetVisible(false);
  PRadek.SetEnabled(false);
}

void THistEdit::RGvyberClick(TComponent*) {
  Kind = Kinds(RGvyber.ItemIndex());
  // With dated supervisors switched on, teachers are not entered here: the window ends as
  // cancelled before any field is set up. KindOfHistoryRow refuses existing teacher rows under the
  // same switch.
  if (Kind == Kinds::Teacher && IsFeatureOn(Feature::DatedSupervisors)) {
    ShowMsg(kSupervisorsAreElsewhere);
    ModalResult = mrCancel;
    return;
  }
  SetUpKind();
  // The field lies in PRadek, which is hidden until SetUpKind has run, so the focus can move there
  // only now.
  EditSkr.SetFocus();
}

// A given code is shown and locked, so the subtype of a stored row cannot be changed. With an
// empty code nothing is selected and the user has to choose. RefuseExpiredStay later takes the
// enabled state of the combo as the sign of a free choice.
void THistEdit::SetUpChoice(const QString& label, const QString& code) {
  LKod.SetText(label);
  FillCodeListCombo(CBstav, { .Table = FactsOf(Kind).CodeList, .Code = code, .Required = true });
  if (code.isEmpty()) CBstav.SetItemIndex(-1);
  CBstav.SetEnabled(code.isEmpty());
  SetVisible({ LKod, CBstav }, true);
}

void THistEdit::SetUpCode(const QString& label) {
  const QString list = FactsOf(Kind).CodeList;
  // The field of study of a stored row is fixed: the code is read-only and the picker hidden,
  // which also turns off Alt+Down below. For the other kinds the code can still be corrected.
  const bool fixed = row_ && Kind == Kinds::Field;
  LObor.SetText(label);
  SetVisible({ LObor, editObor, EOborNazev }, true);
  BTobor.SetVisible(!fixed);
  editObor.SetReadOnly(fixed);
  // The list name is captured by value because the handler runs long after this method has
  // returned.
  editObor.OnChange = [=, this](TComponent*) { EOborNazev.SetText(GetCodeName(list, editObor.Text().trimmed())); };
  editObor.OnKeyDown = [this](TComponent*, KeyStroke& key) {
    if (key.Code == keyDown && key.Alt && BTobor.Visible()) BTobor.Click();
  };
  BTobor.OnClick = [=, this](TComponent*) {
    // Banks and districts are picked with "-" for the faculty, the other lists with the faculty of
    // the study, read at the moment of the click.
    const QString faculty = Kind == Kinds::Bank || Kind == Kinds::District ? "-" : study_["SFAK"].Text();
    PickCodeIntoControls({ .Table = list, .Faculty = faculty }, { .CodeEdit = &editObor, .NameEdit = &EOborNazev });
  };
  // Set after the handler is attached, so that the name can follow the stored code.
  editObor.SetText(Stored("HINFO"));
}

// The columns HPODTYP and HINFO mean something different for each kind, and the branches decide
// which control shows them. HINFO is for instance an end date for Isp, an average for Points and
// an amount for Payment.
void THistEdit::SetUpKind() {
  QString title = FactsOf(Kind).Title;
  const QString subtype = Stored("HPODTYP"), info = Stored("HINFO");
  const auto show = [](TLabel& label, const QString& text, TEdit& edit, const QString& value) {
    label.SetText(text);
    edit.SetText(value);
    SetVisible({ label, edit }, true);
  };
  const auto tell = [this](const QString& text) {
    LText.SetText(text);
    LText.SetVisible(true);
  };
  switch (Kind) {
    case Kinds::State:
      SetUpChoice("Bývalý stav", subtype);
      CBstav.OnChange = [this](TComponent*) { SetupStateDetailControls(); };
      // Checked on leaving the combo, not on each change, so that the user can pass over the item
      // with the arrow keys.
      CBstav.OnExit = [this](TComponent*) { RefuseExpiredStay(); };
      SetupStateDetailControls();
      break;
    case Kinds::Isp:
      SetUpChoice("Důvod ISP", subtype);
      show(LDo, LDo.Text(), EditDo, info);
      break;
    case Kinds::Field:
      SetUpCode("Bývalý obor");
      break;
    case Kinds::Form:
      // A stored row shows just its text from POMTEXT and offers no choice.
      row_ ? tell(Stored("POMTEXT")) : SetUpChoice("Bývalá forma studia", {});
      break;
    case Kinds::Referent:
      SetUpCode("Bývalý referent");
      break;
    case Kinds::Bank:
      SetUpCode("Bývalá banka");
      break;
    case Kinds::District:
      SetUpCode("Bývalý okres");
      break;
    case Kinds::Points:
      SetUpChoice("Plnění povinností", subtype);
      show(LHodnota, "Průměr", EHodnota, info);
      EHodnota.SetMaxLength(250);
      break;
    case Kinds::Note:
      chbOsobni.SetVisible(true);
      chbOsobni.SetChecked(Stored("HTAB") == "O");
      break;
    case Kinds::Admission:  // "SŠ prům.: ", nineteen characters (fewer in older rows), " Přij.: " and the rest
      // From "SŠ prům.: 1,50 Přij.: 42" the part before the separator is "SŠ prům.: 1,50"; without
      // its first ten characters it leaves "1,50". The next line takes "42", with any further
      // separators kept in it.
      show(LHodnota, "Průměry ze SŠ", EHodnota, Stored("HPOZN").section(" Přij.: ", 0, 0).mid(10).trimmed());
      show(LZkousky, LZkousky.Text(), EZkousky, Stored("HPOZN").section(" Přij.: ", 1));
      EHodnota.SetMaxLength(19);
      // The note column carries the two values above, so a free note has no place beside them.
      SetVisible({ LPozn, EPozn }, false);
      break;
    case Kinds::Payment:
      show(LHodnota, "Kč (+ platba/- povinnost)", EHodnota, info);
      EHodnota.SetMaxLength(6);
      break;
    case Kinds::Teacher:
      rgUcitel.OnClick = [this](TComponent*) { LObor.SetText("Bývalý " + rgUcitel.SelectedItem().toLower()); };
      SetUpCode({});
      // True becomes index 1, Konzultant, for a subtype beginning with K. Everything else, a new
      // row included, gets index 0, Školitel. It follows SetUpCode, which has just emptied the
      // label that the click handler fills.
      rgUcitel.SetItemIndex(subtype.startsWith('K'));
      rgUcitel.SetVisible(!row_);
      SetVisible({ LPozn, EPozn }, false);
      if (row_) title = rgUcitel.SelectedItem();
      break;
    case Kinds::Enrolment:
      tell(subtype == "1" ? "Zápis do ak. roku" : "Zápis do letního semestru");
      if (subtype != "1") title += " do letního semestru";
      break;
    case Kinds::Insurance:
      show(LObor, "Pojišťovna", editObor, subtype);
      show(LHodnota, "Datum pojišťovny", EHodnota, info);
      // Code and dates of the insurance are locked; the academic year, the year of study and the
      // note stay open. The code field is used here without the list, picker and name that
      // SetUpCode would give it.
      SetEnabled({ editObor, EHodnota, EditDatum }, false);
      break;
    case Kinds::RegisterChange:
      tell(Stored("POMTEXT"));
      // The subtype cannot be empty here, because KindOfHistoryRow gives this kind only for a
      // letter that has a title.
      title = TitleOfRegisterChange(subtype.front());
      break;
  }
  LDatum.SetText(FactsOf(Kind).DateLabel);
  SetCaption("HISTORIE - " + RGvyber.Text() + ": " + title);
  PRadek.SetVisible(true);
  // The kind is final from now on. A second run would leave the fields of the first kind on the
  // screen.
  RGvyber.SetEnabled(false);
  BtnOK.SetEnabled(true);
}

QChar THistEdit::ChosenState() const { return Subtype().isEmpty() ? QChar() : Subtype().front(); }

// The stored subtype wins, so correcting a row does not change it. Otherwise it comes from the
// teacher's role, from the combo, or from the third letter on of the kind's Letters: "SMO" gives
// "O", "S*" gives nothing. An empty result for State, Isp or Points means that nothing is chosen
// yet.
QString THistEdit::Subtype() const {
  if (const QString stored = Stored("HPODTYP"); !stored.isEmpty()) return stored;
  if (Kind == Kinds::Teacher) return rgUcitel.ItemIndex() == 0 ? "S" : "K";
  const bool chosen = Kind == Kinds::State || Kind == Kinds::Isp || Kind == Kinds::Points;
  if (!chosen) return QString(FactsOf(Kind).Letters).mid(2);
  return CBstav.ItemIndex() < 0 ? QString() : GetComboCode(FactsOf(Kind).CodeList, CBstav);
}

// Reads HINFO by the state: a reason code for Z and P, a type and a country for V, a code of CVYSL
// for A, and an end date for the rest. For V, "2*FRA" gives type 2 and country FRA. A new row has
// no HINFO, so each change of state also empties what was typed for the one before.
void THistEdit::SetupStateDetailControls() {
  static const QMap<QChar, std::pair<QString, QString>> reasons = { { 'Z', { "ZSTAV", "Důvod &zanechání" } },
                                                                    { 'P', { "PSTAV", "Důvod &přerušení" } },
                                                                    { 'V', { "STAZ", "&Typ stáže" } } };
  const QChar state = ChosenState();
  const QString info = Stored("HINFO");
  // With no state chosen yet this is true as well, so a new row begins with the end date shown.
  const bool dated = !reasons.contains(state) && state != 'A';
  reasonList_ = reasons.value(state).first;
  LDuvod.SetText(reasons.value(state).second);
  if (!reasonList_.isEmpty())
    FillCodeListCombo(CBduvod, { .Table = reasonList_, .Code = info.section('*', 0, 0).trimmed() });
  EStat.SetText(state == 'V' ? info.section('*', 1).left(3) : QString());
  EditDo.SetText(dated ? info : QString());
  LText.SetText(state == 'A' ? GetCodeName("CVYSL", info) : QString());
  LText.SetVisible(state == 'A');
  SetVisible({ LDuvod, CBduvod }, !reasonList_.isEmpty());
  SetVisible({ LStat, EStat, EStatNazev, BTStat }, state == 'V');
  SetVisible({ LDo, EditDo }, dated);
}

void THistEdit::RefuseExpiredStay() {
  // A disabled combo means a stored row, which may keep a stay that can no longer be chosen by
  // hand.
  if (!CBstav.Enabled() || ChosenState() != 'V' || GetCodeValidity("STAV", "V") != '1') return;
  CBstav.SetItemIndex(-1);
  // With the selection gone, the controls of the stay have to go, too.
  SetupStateDetailControls();
  ShowMsgAndFocus(CBstav, "Položku číselníku není možné ručně vybrat");
}
