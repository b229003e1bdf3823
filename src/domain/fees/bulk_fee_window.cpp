/*
 * Shows the window in which one fee is entered for the filtered studies or applications. The
 * values are typed, taken from the price list by the look-up codes on the right, or left empty to
 * be found by the admission year of each study, and FollowBoxes keeps the edits in step with that
 * choice. Generate checks the entries, copies them into a BulkFeeRun, asks once with the remarks
 * on unlikely years and days, and then passes the open records to the run. What was taken from the
 * price list is remembered, so that later changes can be noticed. The user can stop only between
 * two records, because messages are handled there.
 */
#include "domain/fees/bulk_fee_window.h"

#include "common/feature_switches.h"
#include "common/program_kind.h"
#include "common/sql/sql_conditions.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/fees/bulk_fee_run.h"
#include "domain/fees/fee_context.h"
#include "domain/fees/fee_lists.h"
#include "domain/fees/fee_symbols_and_dates.h"
#include "domain/fees/price_list.h"
#include "domain/filters/filtered_list.h"
#include "domain/validation/date_year_checks.h"
#include "domain/validation/value_checks.h"
#include "platform/house.h"
#include "platform/one_of.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/list_walk.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"
#include "shell/text_list_window.h"

namespace {

constexpr int kHighestPrice = 750'000, kFirstYear = 1990, kLastYear = 9999;

// The controls are laid out by the constructor and Entries. The six BDnes buttons count from 1 and
// belong to the dates in the order that both Entries and Connect use.
struct TFPopHrom : TVanteroForm {
  UI(TOraQuery, BulkRecords)
  UI(TPanel, pZadani)
  UI(TGroupBox, gbParametry)
  UI(TLabel, LFiltrNazev, LFiltr, LPocet, LHotovo, LInfoSkoncil, LInfo, LVars)
  UI(TLabel, LCena, LSplatnost, LPlatiOd, LPlatiDo, LPismeno, LBod)
  UI(TComboBox, CBtyp, cbMena, cbFak, cbSkRok, cbStuPr, cbDruh, cbForma, cbObor, cbUstav, cbJazyk, cbCID)
  UI(TEdit, ETypText, EMenaText, ECena, EVznik, ESplatnost, EPlatiOd, EPlatiDo, edtPravniMoc, edtDoruceni)
  UI(TEdit, EditRok, EditRokPopceny, EVars, eSS, edtPismeno, edtBod)
  UI(TRadioGroup, rgSem)
  UI(TCheckBox, cbVSdlePopceny, cbSSdlePopceny, cbDleRokuPrijeti, cbPismenoNevyplnovat, cbBodNevyplnovat,
     cbRokPopcenyDleRokP)
  UI(TButton, bCenik)
  Numbered<TButton, 6> BDnes{ "BDnes" };
  UI(TButton, bVsechnaData, BGener, BPrerusit, BZmiz)

  TFPopHrom();

 private:
  Item Entries();
  void FillLookUps();
  void Connect();
  void FollowBoxes();
  void OpenRecords();
  QStringList PriceListInputs();
  void TakeFromPriceList();
  bool CheckEntries();
  BulkFeeEntries ReadEntries();
  void Generate();
  void SetRunning(bool running);
  QString Remarks();

  // Set by BPrerusit or by an attempt to close, read by the loop in Generate before each record,
  // and cleared by SetRunning at both ends of a run.
  bool interrupted_ = false;
  // Empty as long as nothing has been taken, and again once the fee goes by the admission year.
  QStringList takenFor_;  // the inputs for which the entries came from the price list
  // The text of ECena just after taking; ReadEntries compares it to tell a price of the price list
  // from one changed by hand.
  QString takenPrice_;
};

Item TFPopHrom::Entries() {
  // Puts the date and its button before the additional items of the row. The number must agree
  // with the place of the edit in the array of Connect, or the button would fill another date than
  // the one beside it.
  const auto dated = [this](TEdit& edit, int number, Items more = {}) {
    edit.SetMaxLength(10);
    BDnes[number].SetWidth(88);
    more.insert(more.begin(), { edit, BDnes[number]("Dnes") });
    more.push_back(Spring);
    return Row(more);
  };
  return Lines({
    { Label("Typ poplatku"), Row({ Fill(CBtyp), ETypText }) },
    { LCena("Výše poplatku a měna"), Row({ ECena, cbMena, EMenaText, bCenik("Načíst z &ceníku"), Spring }) },
    { Label("Vznik"), dated(EVznik, 1, { bVsechnaData("Všechna data = dnes") }) },
    { LSplatnost("Splatnost"), dated(ESplatnost, 2) },
    { LPlatiOd("Platnost od"), dated(EPlatiOd, 3) },
    { LPlatiDo("Platnost do"), dated(EPlatiDo, 4) },
    { Label("Nabytí právní moci"), dated(edtPravniMoc, 5) },
    { Label("Doručení rozhodnutí"), dated(edtDoruceni, 6) },
    { Label("Rok"), Row({ EditRok, Label("Rok ceníku"), EditRokPopceny, cbRokPopcenyDleRokP("naplnit rokem přijetí"), Spring }) },
    { LVars("Variabilní symbol"), Row({ EVars, cbVSdlePopceny("načíst VS podle ceníku"), Spring }) },
    { Label("Specifický symbol"), Row({ eSS, cbSSdlePopceny("načíst SS podle ceníku"), Spring }) },
    { LPismeno("Písmeno"), Row({ edtPismeno, LBod("Bod"), edtBod,
                              cbPismenoNevyplnovat("písmeno nevyplňovat"), cbBodNevyplnovat("bod nevyplňovat"), Spring }) },
  });
}

// The order matters: the boxes get their first state before Connect gives them handlers, so
// FollowBoxes is called once by hand afterwards to empty and lock the edits that belong to checked
// boxes. The records are opened last.
TFPopHrom::TFPopHrom() : TVanteroForm("FPopHrom", "Hromadné generování poplatků") {
  const Item lookUp = In(gbParametry(" Parametry pro dohledávání hodnot"), { Lines({
    { Label("Fakulta"), cbFak }, { Label("Šk. rok"), cbSkRok }, { Label("Stu.pr."), cbStuPr }, { Label("Druh"), cbDruh },
    { Label("Forma"), cbForma }, { Label("Obor"), cbObor }, { Label("Ústav"), cbUstav }, { Label("Jazyk"), cbJazyk },
    { Label("CZV CID"), cbCID } }) });
  Body({ Row({ LFiltrNazev, Fill(LFiltr), LPocet }),
         In(pZadani, { Row({ Fill(Entries()), Col({ lookUp, rgSem("Semestr"), Spring }) }),
                       cbDleRokuPrijeti("tučné položky načítat z ceníku (u platností periodicitu) dle roku přijetí každého studia (vyplněná hodnota ve formuláři má ale přednost!!)") }),
         LInfoSkoncil("Poplatek se negeneruje zanechaným a absolvovaným studentům, i když jsou ve filtru!"),
         LInfo("Generování nefunguje u přihlášek, které nemají otevřený spis (i když jsou ve filtru) !!"), Spring,
         Buttons({ LHotovo("Hotovo: 0") }, { BGener("&Generovat"), BPrerusit("Přer&ušit"), BZmiz("&Zmiz") }) },
       1000, 520);
  const bool applicants = WorksOnApplications();
  BGener.SetDefault(false);
  LFiltr.SetAccelerator(false);
  LFiltr.SetWordWrap(true);
  rgSem.SetItems({ "neurčeno", "zimní", "letní" });
  rgSem.SetColumns(3);
  rgSem.SetItemIndex(0);
  for (TEdit* year : { &EditRok, &EditRokPopceny }) year->SetMaxLength(4);
  for (TEdit* edit : { &ECena, &EVars, &eSS, &edtPismeno, &edtBod }) edit->SetMaxLength(10);
  for (TLabel* fromPriceList : { &LCena, &LSplatnost, &LPlatiOd, &LPlatiDo, &LPismeno, &LBod })
    fromPriceList->SetBold();
  cbMena.SetCharacters(16);
  cbMena.SetFieldLabel("Měna");
  SetVisible({ ETypText, EMenaText }, false);
  // Elsewhere these boxes are hidden, so the user cannot switch to values by the admission year,
  // and CheckEntries goes on demanding typed ones.
  SetVisible({ cbDleRokuPrijeti, cbPismenoNevyplnovat, cbBodNevyplnovat, cbRokPopcenyDleRokP },
             AtUniversity() && !applicants);
  SetVisible({ LVars, EVars }, !AtInstallation(Settings().InstallationD));
  // With index numbers there is nothing to ask the price list for: the box is hidden and
  // unchecked, the label tells where the symbol comes from, and CheckEntries does not insist on
  // one.
  cbVSdlePopceny.SetVisible(!UsesIndexNumbers());
  cbVSdlePopceny.SetChecked(!UsesIndexNumbers());
  cbSSdlePopceny.SetChecked(true);
  if (UsesIndexNumbers()) LVars.SetText("VS = číslo indexu");
  LInfo.SetVisible(AtUniversity() && applicants);
  LInfoSkoncil.SetVisible(!applicants && !AtInstallation(Settings().InstallationC));
  // The edit is locked together with its button, because the button sets the text from code.
  // CheckEntries does not require this day at the university.
  edtPravniMoc.SetReadOnly(AtUniversity());
  BDnes[5].SetEnabled(!AtUniversity());
  cbFak.SetEnabled(!WorksForOneFaculty());
  if (AtInstallation(Settings().InstallationC)) EMenaText.SetText("CZK");
  // The picker offers only what CheckEntries accepts: types that begin with X and may be paid in
  // the present agenda.
  BindCodeListEdit({ .Table = FeeTypeTable(),
                     .CodeEdit = &ETypText,
                     .Picker = &CBtyp,
                     .Required = true,
                     .Offers = [](const QString& type) { return type.startsWith('X') && MayBePaidHere(type); } });
  BindCodeListEdit({ .Table = "CMENA", .CodeEdit = &EMenaText, .Picker = &cbMena });
  FillLookUps();
  Connect();
  FollowBoxes();
  // Also disables BPrerusit, without which the window would refuse to close.
  SetRunning(false);
  OpenRecords();
}

void TFPopHrom::FillLookUps() {
  // The combo, its column in POPCENY, and the code list with the names of its codes. Without a
  // code list the bare code is shown and the order is descending, which puts the newest year
  // first.
  const std::tuple<TComboBox*, QString, QString> lists[] = {
    { &cbSkRok, "SKROK", "" },      { &cbFak, "FAK", "FAK" },       { &cbStuPr, "STUPR", "STUPR" },
    { &cbDruh, "DRUH", "DRUH" },    { &cbForma, "FST", "FST" },     { &cbObor, "OBOR", "OBOR" },
    { &cbUstav, "USTAV", "USTAV" }, { &cbJazyk, "JAZYK", "JAZYK" }, { &cbCID, "CID", "CZV" }
  };
  Where offered = "TYP like 'X%'";
  // A clerk of one faculty sees only codes from its own prices and from those common to the whole
  // installation.
  if (WorksForOneFaculty())
    AddCondition(offered, { "FAK in (:OWN, :COMMON)", { { "OWN", CurrentFaculty }, { "COMMON", InstallationCode } } });
  for (const auto& [combo, column, table] : lists) {
    combo->SetCharacters(26);
    // The combo is disabled in this case, so the faculty has to be selected here. Its code is
    // added without asking POPCENY.
    if (combo == &cbFak && WorksForOneFaculty()) {  // it may have only the prices of the whole installation
      combo->Add(CurrentFaculty + " " + GetCodeName("FAK", CurrentFaculty), CurrentFaculty);
      combo->SetItemIndex(0);
      continue;
    }
    const QString order = table.isEmpty() ? " desc" : " nulls first";
    // A dash and a null both become null and so make a single empty item. It is sorted first in
    // the lists with names and is therefore the one selected at the beginning.
    for (Dataset& row : Rows("select distinct nullif(" + column + ", '-') KOD from POPCENY where " + offered.Text +
                                 " order by 1" + order,
                             offered.Values)) {
      const QString code = row["KOD"].Text();
      // The code of the whole installation has its name in FAKX, not in the list of the combo.
      const QString name =
          code.isEmpty() || table.isEmpty() ? QString() : GetCodeName(code == InstallationCode ? "FAKX" : table, code);
      combo->Add(name.isEmpty() ? code : code + (combo == &cbFak ? " " : " / ") + name, code);
    }
    combo->SetItemIndex(0);
  }
}

void TFPopHrom::Connect() {
  // Button i fills the date at i - 1: BDnes[3] fills dates[2], which is EPlatiOd, as in Entries.
  const std::array dates = { &EVznik, &ESplatnost, &EPlatiOd, &EPlatiDo, &edtPravniMoc, &edtDoruceni };
  for (int i = 1; i <= 6; ++i) {
    BDnes[i].OnClick = [edit = dates.at(size_t(i - 1))](TComponent*) { edit->SetText(DateToText(Clock().date())); };
  }
  bVsechnaData.OnClick = [this](TComponent*) {
    // Works through the buttons, so a date whose button is disabled stays untouched, as the day of
    // legal force does at the university.
    for (TButton& today : BDnes) {
      if (today.Enabled()) today.Click();
    }
  };
  bCenik.SetHint("Doplní cenu, měnu, splatnost, platnost, symboly, písmeno a bod podle parametrů vpravo");
  bCenik.OnClick = [this](TComponent*) { TakeFromPriceList(); };
  for (TCheckBox* box : { &cbVSdlePopceny, &cbSSdlePopceny, &cbDleRokuPrijeti, &cbPismenoNevyplnovat, &cbBodNevyplnovat,
                          &cbRokPopcenyDleRokP }) {
    box->OnClick = [this](TComponent*) { FollowBoxes(); };
  }
  BGener.OnClick = [this](TComponent*) { Generate(); };
  BPrerusit.OnClick = [this](TComponent*) { interrupted_ = true; };
  // BPrerusit is enabled only during a run. Closing then merely asks the loop to stop, and the
  // window must be closed again afterwards. Outside a run the flag does no harm, since SetRunning
  // clears it before the next one.
  OnCloseQuery = [this] {
    interrupted_ = true;
    return !BPrerusit.Enabled();
  };
}

// Runs after every click on one of the boxes and once from the constructor, so it must give the
// same result when nothing has changed.
void TFPopHrom::FollowBoxes() {
  const bool byYear = cbDleRokuPrijeti.Checked();
  // These three make sense only with the admission year. They are unchecked before the next loop,
  // which reads them to decide which edits to unlock.
  for (TCheckBox* box : { &cbPismenoNevyplnovat, &cbBodNevyplnovat, &cbRokPopcenyDleRokP }) {
    if (!byYear) box->SetChecked(false);
    box->SetEnabled(byYear);
  }
  // A checked box means that the run finds or omits the value itself, so its edit is emptied and
  // locked. The emptied text does not come back when the box is unchecked.
  for (const auto& [box, edit] : { std::pair(&cbVSdlePopceny, &EVars),
                                   { &cbSSdlePopceny, &eSS },
                                   { &cbPismenoNevyplnovat, &edtPismeno },
                                   { &cbBodNevyplnovat, &edtBod },
                                   { &cbRokPopcenyDleRokP, &EditRokPopceny } }) {
    if (box->Checked()) edit->SetText({});
    edit->SetEnabled(!box->Checked());
  }
  bCenik.SetEnabled(!byYear);
  // If nothing came from the price list, the values typed by hand stay, as a filled entry takes
  // precedence over the price list of the year.
  if (!byYear || takenFor_.isEmpty()) return;
  // Left there, the price of one year would be charged to all.
  for (TEdit* edit : { &ECena, &EMenaText, &ESplatnost, &EPlatiOd, &EPlatiDo, &edtPismeno, &edtBod }) edit->SetText({});
  // Without this the next click on any box would again empty the edits, including what the user
  // has typed since.
  takenFor_.clear();
}

// A list that fails to open leaves the window usable but shows CHYBA instead of the count;
// CheckEntries then stops at the missing row.
void TFPopHrom::OpenRecords() {
  LFiltrNazev.SetText(WorksOnApplications() ? "Filtr na přihlášky:" : "Filtr na studia:");
  LFiltr.SetText(ShownCaption(PayerAgenda()));
  const bool open = OpenList(BulkRecords, "select " + BulkFeeRecordSource(), ListedBy({ PayerAgenda() }),
                             "PRIJMENI, JMENO, SIDENT", "Příprava dat pro generování");
  LPocet.SetText("Počet = " + (open ? QString::number(BulkRecords.Count()) : "CHYBA"));
  if (HasRow(BulkRecords)) BGener.SetCaption(OnListed("&Generovat pro", BulkRecords.Count()));
}

// The payment is due some days after the origin, and the period may be that of the semester.
QStringList TFPopHrom::PriceListInputs() {
  // A snapshot to be compared as a whole: a new input of the price list belongs here too, or
  // Remarks would miss its change. The origin is trimmed so that stray spaces do not count as one.
  QStringList inputs{ ETypText.Text(), EVznik.Text().trimmed(), QString::number(rgSem.ItemIndex()) };
  for (TComboBox* combo : { &cbFak, &cbSkRok, &cbStuPr, &cbDruh, &cbForma, &cbObor, &cbUstav, &cbJazyk, &cbCID })
    inputs << combo->Data(combo->ItemIndex()).toString();
  return inputs;
}

// Overwrites what was typed before. Everything that can be refused is tested before the first edit
// is changed, so a missing type, year or price list entry leaves the window as it was.
void TFPopHrom::TakeFromPriceList() {
  const auto code = [](const TComboBox& combo) { return combo.Data(combo.ItemIndex()).toString(); };
  if (ETypText.Text().isEmpty()) throw Error("Vyberte typ poplatku!");
  if (code(cbSkRok).isEmpty()) throw Error("Chybi rok, doplnte!");
  const std::optional<PriceListEntry> entry =
      FindCommonPriceListEntry({ code(cbFak), code(cbSkRok), ETypText.Text(), code(cbDruh), code(cbForma),
                                 code(cbStuPr), code(cbObor), code(cbUstav), code(cbJazyk), code(cbCID) });
  if (!entry) throw Error("Pro zvolené parametry není v ceníku žádný záznam.");
  // Must precede PriceListInputs, which records the origin; filled later, it would make Remarks
  // report changed inputs at once. The due date below is also counted from it.
  if (EVznik.Text().trimmed().isEmpty()) BDnes[1].Click();  // the payment is due some days after it
  ECena.SetText(entry->Price ? MoneyText(*entry->Price) : QString());
  EMenaText.SetText(entry->Currency);
  // A locked symbol is one that the run looks up for each record, so it stays empty here.
  if (EVars.Enabled()) EVars.SetText(entry->VariableSymbol);
  if (eSS.Enabled()) eSS.SetText(entry->SpecificSymbol);
  edtPismeno.SetText(entry->Letter);
  edtBod.SetText(entry->Point);
  takenFor_ = PriceListInputs();
  // An entry without a price leaves this empty, and ReadEntries then names no price list year.
  takenPrice_ = ECena.Text();
  // With no number of days, or with zero, the comparison is false and the due date stays as it
  // was. An origin of 10 March and 14 days give 24 March.
  if (entry->DueDays > 0) ESplatnost.SetText(DateToText(TypedDay(EVznik)->addDays(*entry->DueDays)));
  // For other kinds of period the two dates are not touched and remain for the user to fill in.
  if (!IsOneOf(entry->Period, "RS")) return;
  // Both ends are passed empty, so both come from the calendar. The semester is the index in
  // rgSem: 0 undetermined, 1 winter, 2 summer.
  const FeePeriod period = NaplnPlatnosti({}, code(cbFak), entry->Period, code(cbSkRok).toInt(), rgSem.ItemIndex());
  EPlatiOd.SetText(DateToText(period.From));
  EPlatiDo.SetText(DateToText(period.Until));
}

// Returns false when an entry is refused, but throws when there are no records, as no edit could
// mend that. With the admission year the price, currency, due date and period may stay empty,
// because the run finds them.
bool TFPopHrom::CheckEntries() {
  const bool typed = !cbDleRokuPrijeti.Checked();
  if (!ETypText.Text().startsWith('X'))
    return Refuse({ CBtyp }, "Hromadně lze vypisovat pouze ostatní poplatky (typ X)!");
  if (!MayBePaidHere(ETypText.Text()))  // only the type tells the fee of an application from that of a study
    return Refuse({ CBtyp }, WorksOnApplications()
                                 ? "Tento poplatek se účtuje ke studiu, k přihláškám ho nelze zapsat."
                                 : "Tento poplatek se účtuje k přihlášce, ke studiím ho nelze zapsat.");
  if (typed && EMenaText.Text().isEmpty())
    return Refuse({ cbMena }, "Vyplňte měnu, ve které jsou poplatky vypisovány...");
  if (!HasRow(BulkRecords)) {
    throw Error(WorksOnApplications() ? "Nejsou vybráni žádní uchazeči..." : "Nejsou vybráni žádní studenti...");
  }
  // SFINANCE below is read from the current row, so the first record decides for the whole list
  // whether an empty variable symbol is let through. Generate moves to the first row again itself.
  BulkRecords.First();
  const bool symbolFound = UsesIndexNumbers() || cbVSdlePopceny.Checked() || !typed ||
                           (AtUniversity() && (WorksOnApplications() || BulkRecords["SFINANCE"].Text() == "6"));
  const DateRule toCome{ .After = Future::Allowed };  // a day that is far ahead stands in the question of the run
  // The chain stops at the first check that fails, so the user gets one message at a time. A
  // required price must lie between 1 and 750000: 0 is refused, 750000 passes. The order of the
  // period is compared only when its end is filled.
  return CheckIntRange({ ECena, "částku", typed }, 1, kHighestPrice) &&
         CheckDateEdit({ EVznik, "datum vzniku", true }) &&
         CheckDateEdit({ ESplatnost, "datum splatnosti", typed }, toCome) &&
         CheckDateEdit({ EPlatiOd, "datum platí od", typed }, toCome) &&
         CheckDateEdit({ EPlatiDo, "datum platí do", typed }, toCome) &&
         (EnteredText(EPlatiDo).isEmpty() ||
          CheckDateNotAfter({ EPlatiOd, "Období poplatku končí dříve, než začíná." }, EPlatiDo)) &&
         CheckIntRange({ EditRok, "rok", true }, kFirstYear, kLastYear) &&
         CheckIntRange({ EditRokPopceny, "rok ceníku" }, kFirstYear, kLastYear) &&
         CheckDateEdit({ edtPravniMoc, "datum nabytí právni moci", !AtUniversity() }) &&
         CheckDateEdit({ edtDoruceni, "datum doručení žádosti" }) &&
         (symbolFound || CheckFilled(EVars, "variabilní symbol")) && CheckDigits({ EVars, "VS" }) &&
         CheckDigits({ eSS, "SS" });
}

BulkFeeEntries TFPopHrom::ReadEntries() {
  const auto day = [](TEdit& edit) { return EnteredDate(edit).date(); };
  // Expects entries that CheckEntries has passed. PriceListOf is set only while the price still
  // reads as it was taken: after 1200 is changed to 1300 it is empty, which tells the run that the
  // price was typed.
  return { .Type = ETypText.Text(),
           .Currency = EMenaText.Text(),
           .Price = TypedAmount(ECena),
           .PriceListOf = !takenPrice_.isEmpty() && ECena.Text() == takenPrice_
                              ? cbSkRok.Data(cbSkRok.ItemIndex()).toString()
                              : QString(),
           .Origin = day(EVznik),
           .Due = day(ESplatnost),
           .From = day(EPlatiOd),
           .Until = day(EPlatiDo),
           .InForce = day(edtPravniMoc),
           .Delivered = day(edtDoruceni),
           .Year = EnteredText(EditRok),
           .PriceYear = EnteredText(EditRokPopceny),
           .Semester = rgSem.ItemIndex(),
           .VariableSymbol = EnteredText(EVars),
           .SpecificSymbol = EnteredText(eSS),
           .Letter = EnteredText(edtPismeno),
           .Point = EnteredText(edtBod),
           .AsksVariableSymbol = cbVSdlePopceny.Checked(),
           .AsksSpecificSymbol = cbSSdlePopceny.Checked(),
           .ByAdmissionYear = cbDleRokuPrijeti.Checked(),
           .NoLetter = cbPismenoNevyplnovat.Checked(),
           .NoPoint = cbBodNevyplnovat.Checked(),
           .PriceYearIsAdmissionYear = cbRokPopcenyDleRokP.Checked() };
}

// Messages are handled during the run, so the entries and BGener are locked; otherwise a click
// could start a second run inside the first one over the same records.
void TFPopHrom::SetRunning(bool running) {
  interrupted_ = false;
  BZmiz.SetTabStop(!running);  // with the focus it would end the run at an impatient Enter
  SetEnabled({ pZadani, BGener }, !running);
  BPrerusit.SetEnabled(running);
}

// What is easily entered for another year than was meant, a line for each.
QString TFPopHrom::Remarks() {
  const bool fromPriceList = !takenFor_.isEmpty();
  const QString listed =
      cbSkRok.Data(cbSkRok.ItemIndex()).toString();  // at first the newest one, perhaps the next year
  // The year of the price list falls back to the year of the fees when it is not filled.
  const QString year = DefaultIfEmpty(EnteredText(EditRokPopceny), EnteredText(EditRok));
  QString remark;
  if (fromPriceList && takenFor_ != PriceListInputs())
    remark = "Údaje z ceníku byly načteny pro jiný typ, vznik nebo parametry poplatku.\r\n";
  else if (fromPriceList && listed != year)
    remark = "Údaje z ceníku byly načteny pro rok " + listed + ", poplatky mají rok " + year + ".\r\n";
  // In January the year is easily taken for that of the calendar, and nobody sees the days that follow from it.
  const int ofFees = EditRok.Text().toInt();
  // One missing end is enough, since the run then has to complete the period from the calendar.
  const bool daysFollow = EPlatiOd.Text().trimmed().isEmpty() || EPlatiDo.Text().trimmed().isEmpty();
  // With this box checked takenFor_ is empty, so the assignment replaces no earlier remark. A
  // FeesAcademicYear of 0 gives nothing to compare with. For fees of 2024 when that year is 2025,
  // the remark names 2024/2025.
  if (cbDleRokuPrijeti.Checked() && daysFollow && FeesAcademicYear != 0 && ofFees != FeesAcademicYear)
    remark = QString("Poplatky budou na období z akademického roku %1/%2.\r\n").arg(ofFees).arg(ofFees + 1);
  const QDate from = daysFollow ? QDate() : EnteredDate(EPlatiOd).date();
  // The first half of a calendar year belongs to the academic year that began the autumn before. A
  // period from 1 February 2025 with the year 2025 is remarked on as 2024/2025; with the year 2024
  // it passes in silence.
  if (from.isValid() && from.month() <= 6 && ofFees == from.year() && !WorksOnApplications())
    remark += QString("Poplatky mají rok %1, jejich období však začíná v akademickém roce %2/%1.\r\n")
                  .arg(ofFees)
                  .arg(ofFees - 1);
  if (IsFarAhead(from)) remark += "Poplatky budou až na období od " + DateToText(from) + ".\r\n";
  if (const QDate due = EnteredDate(ESplatnost).date(); IsFarAhead(due))
    remark += "Poplatky budou splatné až " + DateToText(due) + ".\r\n";
  // In autumn the coming spring is typed without its year.
  for (const auto& [edit, over] :
       { std::pair(&ESplatnost, "Splatnost poplatků uplynula už "), { &EPlatiDo, "Období poplatků skončilo už " } }) {
    const QDate day = EnteredDate(*edit).date();
    if (IsLongOver(day)) remark += over + DateToText(day) + ".\r\n";
  }
  // Each remark ends with a line break, so the question of Generate starts on a line of its own.
  return remark;
}

void TFPopHrom::Generate() {
  if (!CheckEntries()) return;
  // The run holds its own constant copy of the entries, so nothing done in the window later can
  // change the fees.
  BulkFeeRun run(ReadEntries());
  const QString question = Remarks() + "Opravdu chcete zapsat vyfiltrovaným studentům (%1)\r\nzvolený poplatek";
  if (!AskYesNo(question.arg(BulkRecords.Count()), true)) return;
  SetRunning(true);
  Attempt([&] {
    // The conditions are tested before each record, so a record once begun is finished before an
    // interruption takes effect. A lost connection ends the loop too, instead of failing on every
    // remaining record.
    for (BulkRecords.First(); !BulkRecords.Eof() && !interrupted_ && MainSession().Connected(); BulkRecords.Next()) {
      run.Generate(BulkRecords);
      LHotovo.SetText(QString("Hotovo: %1").arg(run.Done));
      // Lets the clicks on BPrerusit and on closing be handled; without it interrupted_ could not
      // change before the end of the list.
      ProcessMessages();
    }
  });
  // Comes before the focus is set, as it gives BZmiz back its tab stop, and it allows the window
  // to close again.
  SetRunning(false);
  BZmiz.SetFocus();
  ForgetTyping();
  if (run.HadErrors) ShowMsg("Při generování se vyskytly chyby viz záznam z průběhu generování.");
  if (const QString summary = run.Summary(); !summary.isEmpty()) ShowMsg(summary);
  // The log is shown after an interrupted run as well, and is the place where the errors announced
  // above can be read.
  ShowTextList({ .Lines = run.Log,
                 .Caption = "Průběh hromadného generování " + CBtyp.Text(),
                 .Width = 500,
                 .Height = 600,
                 .CloseMode = true });
}

}  // namespace

// The temporary window lives until ShowModal returns, so each opening starts with fresh entries
// and a newly read list.
void OpenBulkFees() { TFPopHrom().ShowModal(); }

// Set up during static initialisation, so it keeps only a function that makes the window. The
// constructor of the window reads the database and must not run that early. The name is the same
// one the constructor gives to its base.
static const Picture picture("FPopHrom", [](const QString&) { return new TFPopHrom; });
