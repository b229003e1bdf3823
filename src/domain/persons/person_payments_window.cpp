/*
 * Lists the rows of FISPRIJ that belong to one payer, in a modal window. The constructor lays out
 * the grid and, in mode O, turns the requested key into the form that is searched for.
 * LoadPayments then joins the condition from OfPayer, the column from TypeOfPayment and the user's
 * filter into one query, and its result decides whether the window opens at all. The day limit and
 * the filter dialog run the same LoadPayments again, so a new search depends only on asked_, the
 * edit leOmezeni and the shared filter slot of tbFISPRIJ.
 */
#include "domain/persons/person_payments_window.h"

#include "common/program_kind.h"
#include "common/sql/sql_conditions.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/filters/filter_slots.h"
#include "domain/validation/value_checks.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

namespace {

struct TFPrijatePlatby : TVanteroForm {
  UI(TOraQuery, QPlatby)
  DataSource SPlatby{ &QPlatby };
  UI(TDBGrid, GPlatby)
  UI(TPanel, pOmezeni)
  UI(TEdit, leOmezeni)
  UI(TLabel, LPocPrihl, LFiltr, LTrideni)
  UI(TButton, BitBtn1, TFil3, BZmiz)

  explicit TFPrijatePlatby(const PersonPayments& asked);
  bool LoadPayments();

 private:
  void TakeBirthNumber();
  Where OfPayer() const;
  QString TypeOfPayment() const;

  // TakeBirthNumber may replace it, so queries and messages use the shortened key and not the one
  // the caller gave.
  PersonPayments asked_;
  const bool secondSymbol_ = AtInstallation(Settings().SecondSymbolInstallation);
  const bool accountingCodes_ = SameCode(Settings().AccountingCodeFaculty, CurrentFaculty);
};

TFPrijatePlatby::TFPrijatePlatby(const PersonPayments& asked)
    : TVanteroForm("FPrijatePlatby", "Přijaté platby"), asked_(asked) {
  Body({ Fill(GPlatby), LPocPrihl,
         In(pOmezeni, { Row({ Label("Jen platby za posledních"), leOmezeni, Label("dní"), BitBtn1("&Výběr"), Spring }) }),
         Row({ Label("Filtr:"), Fill(LFiltr), Label("Třídění:"), Fill(LTrideni) }),
         Buttons({ TFil3("&Filtr a třídění...") }, { BZmiz("&Zmiz") }) },
       760, 380);
  leOmezeni.SetMaxLength(4);
  // OfPayer tests this visibility, so hiding the panel also switches the day limit off, even when
  // 150 is preset below.
  pOmezeni.SetVisible(asked.Mode == 'O' && WorksOnApplications());
  if (SameCode(Settings().BirthDateFaculty, asked.Faculty)) leOmezeni.SetText("150");
  if (asked.Mode == 'O') TakeBirthNumber();
  GPlatby.AddColumn("CTYP", "Typ platby / VS", 150);
  GPlatby.AddColumn("CASTKA", "Částka", 76);
  GPlatby.AddColumn("PRIPSANO", "Připsáno", 80);
  GPlatby.AddColumn("SPEC_SMB", "Spec.S.", 84);
  GPlatby.AddColumn("CISLO_UCTU", "Účet", 130);
  GPlatby.AddColumn("NAZEV_UCTU", "Název účtu", 150);
  GPlatby.SetDataSource(&SPlatby);
  // The key comes from the parameter, not from asked_, so it is still the full number. Among rows
  // found by a shortened number, those with exactly the full one turn green.
  GPlatby.OnCellStyle = [key = asked.Key](Field& field, CellStyle& style) {
    if (field.Name == "CASTKA" && !field.IsNull()) {
      const QString currency = field.Owner()["CASTKA_MENA"].Text(),
                    amount = QLocale().toString(field.AsNumber(), 'f', 2);
      style.Text = currency.isEmpty() || currency == "CZK" ? amount : amount + ' ' + currency;
    }
    if (field.Name == "SPEC_SMB" && field.Text() == key) style.Ground = clMoneyGreen;
  };
  QPlatby.ReadOnly = true;
  BitBtn1.OnClick = [this](TComponent*) {
    // The digits are checked first because toInt in OfPayer would turn other text into 0 days.
    if (CheckDigits({ leOmezeni, "Počet dní pro zobrazení plateb" })) LoadPayments();
  };
  TFil3.OnClick = [this](TComponent*) {
    // FilterTable is shared by the whole program; the guard puts the previous table back however
    // the handler ends.
    const auto restore = qScopeGuard([before = std::exchange(FilterTable, tbFISPRIJ)] { FilterTable = before; });
    OpenFilterDialogFixedTable();
    if (std::exchange(CurrentFilters[tbFISPRIJ].Zmeneno, false)) LoadPayments();
  };
}

// At two faculties payers give only the beginning of their birth number.
void TFPrijatePlatby::TakeBirthNumber() {
  QString counted = asked_.Key;
  if (SameCode(Settings().ShortBirthNumberFaculty, asked_.Faculty)) {
    // Only the key is given, so the central number and the faculty become empty and the mode O.
    // The key "1234567890" becomes "12345678", while applications are counted with "12345678%".
    asked_ = { asked_.Key.left(8) };
    counted = asked_.Key + "%";
  } else if (SameCode(Settings().BirthDateFaculty, asked_.Faculty) && WorksOnApplications()) {
    // Here the payments are searched with the wildcard, too: "1234567890" gives "123456%" for both
    // queries.
    counted = asked_.Key.left(6) + "%";
    asked_ = { counted };
  }
  SetCaption("Přijaté platby - rodné číslo: " + asked_.Key +
             (asked_.CentralPersonId.isEmpty() ? QString() : ", centrální ID osoby: " + asked_.CentralPersonId));
  const bool oneFaculty = WorksForOneFaculty();
  const QVariant count = Value("select count(*) from NUCHA where URODC like :RC and (:FAK is null or UFAK = :FAK)",
                               { { "RC", counted }, { "FAK", oneFaculty ? CurrentFaculty : QString() } });
  if (count.toInt() > 0) LPocPrihl.SetText("Počet evidovaných přihlášek: " + count.toString());
}

// People pay under their own number: as the specific symbol, or as the variable one when they pay for their studies.
Where TFPrijatePlatby::OfPayer() const {
  const QString orPerson = " or :CENTRAL in (SPEC_SMB, VAR_SMB)";
  const QString orAction = accountingCodes_ ? " or AKCE = :KEY" : "";
  if (asked_.Mode == 'O') {
    // The key may end with a percent sign, hence like; without a wildcard it compares the whole
    // symbol.
    Where where("SPEC_SMB like :KEY" + orPerson + orAction,
                { { "KEY", asked_.Key }, { "CENTRAL", asked_.CentralPersonId } });
    if (pOmezeni.Visible() && !leOmezeni.Text().isEmpty())
      AddCondition(where, { "PRIPSANO >= sysdate - :DAYS", { { "DAYS", leOmezeni.Text().toInt() } } });
    return where;
  }
  Where where("SPEC_SMB = :KEY" + orAction, { { "KEY", asked_.Key } });
  // For studies the payer's number is not enough: the variable symbol, or the accounting code
  // where those are used, must also name a known type of payment.
  AddCondition(where, secondSymbol_      ? "VAR_SMB like '__' || VS2 || '__' and ZNAMENKO = '+'"
                      : accountingCodes_ ? "VAR_SMB in (select KOD from FTYP) or KONTACE in (select KOD from FTYP)"
                                         : "VAR_SMB in (select KOD from FTYP)");
  // Added after the other conditions, this is an alternative to all of them: a payment with the
  // central number counts whatever its type.
  if (!secondSymbol_) {
    where.Text += orPerson;
    where.Values["CENTRAL"] = asked_.CentralPersonId;
  }
  return where;
}

QString TFPrijatePlatby::TypeOfPayment() const {
  // The type is the middle of the symbol: "2012345607" gives "123456", which matches any VARS with
  // two characters on either side. Several rows may match, so max reduces them to one name.
  if (secondSymbol_)
    return "nvl((select max(NAZEV) from POTYPX where VARS like '__' || substr(VAR_SMB, 3, 6) || '__'), '??? ' || VAR_SMB)";
  // KOD has to be unique in FTYP, as Oracle refuses a scalar subquery that returns more rows. A
  // symbol without a name is shown itself.
  const QString named = "(select NAZEV from FTYP where KOD = %1)";
  return "coalesce(" + named.arg("VAR_SMB") + (accountingCodes_ ? ", " + named.arg("KONTACE") : QString()) +
         ", VAR_SMB)";
}

// False means that the query failed or that nothing was found without a filter; the window is then
// not worth opening.
bool TFPrijatePlatby::LoadPayments() {
  const Where where = OfPayer();
  QPlatby.Close();
  // A minus in ZNAMENKO makes the amount negative whichever sign is stored: 500 and -500 both give
  // -500. The brackets keep the alternatives of the payer together when the filter is added behind
  // them.
  QPlatby.SetSql("select " + TypeOfPayment() +
                     " CTYP, decode(ZNAMENKO, '-', -abs(CASTKA), CASTKA) CASTKA, CASTKA_MENA, PRIPSANO, SPEC_SMB,"
                     " CISLO_UCTU, NAZEV_UCTU from FISPRIJ\nwhere (" +
                     where.Text + ")",
                 where.Values);
  AddFilterToQuery(QPlatby, tbFISPRIJ);
  // The default order is added only when the user has chosen none, since a query takes one order
  // by; ID settles payments of the same day.
  if (CurrentFilters[tbFISPRIJ].AktualniSQLTrideni.isEmpty()) QPlatby.Sql << "order by PRIPSANO, ID";
  LFiltr.SetText(GetFilterCaptionWithRights(tbFISPRIJ));
  LTrideni.SetText(GetSortCaption(tbFISPRIJ));
  if (!ExecQuery(QPlatby, { .Caption = "Není přístup k tabulce přijatých plateb" })) return false;
  // A list that the filter leaves empty says so, and the filter can be changed there.
  if (!QPlatby.Empty() || !CurrentFilters[tbFISPRIJ].AktualniTextFiltr.isEmpty()) return true;
  const QString central = asked_.CentralPersonId.isEmpty() ? QString() : " nebo VQČO " + asked_.CentralPersonId;
  ShowMsg(asked_.Mode == 'O' ? "Pro rodné číslo " + asked_.Key + central + " se nenašly žádné přijaté platby"
                             : "Nenašly se žádné přijaté platby");
  return false;
}

}  // namespace

void ShowPersonPayments(const PersonPayments& payments) {
  TFPrijatePlatby window(payments);
  if (window.LoadPayments()) window.ShowModal();
}

// Without a symbol the key is "%", which in the default mode O matches any filled specific symbol.
// The window is returned even when nothing was loaded.
static const Picture picture("FPrijatePlatby", [](const QString& symbol) {
  auto* window = new TFPrijatePlatby({ .Key = symbol.isEmpty() ? "%" : symbol });
  window->LoadPayments();
  return window;
});
