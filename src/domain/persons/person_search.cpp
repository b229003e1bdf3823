#include "domain/persons/person_search.h"

#include "common/sql/sql_conditions.h"
#include "common/sql/sql_execution.h"
#include "common/text/dates_and_holidays.h"
#include "domain/validation/date_year_checks.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/message_window.h"

namespace {

struct TFHledejOsobu : TVanteroForm {
  UI(TOraQuery, QH)
  DataSource dsH{ &QH };
  UI(TDBGrid, GH)
  UI(TEdit, EJmeno, EPrijmeni, ERodC, EDatNar, ECisloOP, ECisloPas, EUKCO)
  UI(TButton, bVyhledej, bPouzij, BZmiz)

  TFHledejOsobu();
  void Search();
};

TFHledejOsobu::TFHledejOsobu() : TVanteroForm("FHledejOsobu", "Vyhledávání osob") {
  const Item criteria = Lines({
      { Label("Jméno"), EJmeno, Label("Příjmení"), EPrijmeni },
      { Label("Rodné číslo"), ERodC, Label("Datum narození"), EDatNar },
      { Label("Číslo OP"), ECisloOP, Label("Číslo pasu"), ECisloPas },
      { Label("VQČO"), EUKCO },
  });
  Body({ Fill(GH), criteria, Buttons({}, { bVyhledej("&Vyhledej"), bPouzij("&Použij"), BZmiz("&Zmiz") }) }, 760, 420);
  AsksAtEscape = false;
  const std::tuple<const char*, const char*, int> columns[] = {
    { "OIDENT", "ID osoby", 60 },     { "OIDOS", "číslo VQ", 70 },   { "ORODC", "RČ", 80 },
    { "OPRIJMENI", "Příjmení", 130 }, { "OJMENO", "Jméno", 90 },     { "OOP", "číslo OP", 76 },
    { "OCPAS1", "č. pasu 1", 76 },    { "OCPAS2", "č. pasu 2", 76 },
  };
  for (const auto& [field, title, width] : columns) GH.AddColumn(field, title, width);
  GH.SetDataSource(&dsH);
  QH.ReadOnly = true;
  bVyhledej.OnClick = [this](TComponent*) { Search(); };
  bPouzij.OnClick = GH.OnDblClick = [this](TComponent*) {
    if (QH.Active() && !QH.Empty()) ModalResult = mrOk;
  };
}

// Somebody whose number or date is not recorded may be the one, too.
void TFHledejOsobu::Search() {
  QH.Close();
  if (!CheckDateEdit({ EDatNar, "Datum narození" }, { .After = Future::Allowed })) return;
  Where where;
  ERodC.SetText(EnteredText(ERodC).remove('/').remove(' '));  // as it is stored
  const auto contains = [&](TEdit& edit, const QString& column, bool orUnknown) {
    if (EnteredText(edit).isEmpty()) return;
    Where one;
    AddSearchCondition(one, { .Column = column, .Value = EnteredText(edit) });
    if (orUnknown) one.Text += " or " + column + " is null";
    AddCondition(where, one);
  };
  contains(EJmeno, "OJMENO", false);
  contains(EPrijmeni, "OPRIJMENI", false);
  contains(ERodC, "ORODC", true);
  contains(ECisloOP, "OOP", true);
  contains(EUKCO, "OIDOS", false);
  if (const QDateTime born = EnteredDate(EDatNar); !born.isNull())
    AddCondition(where, { "ODATNAR = :BORN or ODATNAR is null", { { "BORN", born } } });
  if (where.Text.isEmpty()) {
    ShowMsg("Omezte výběr !!");
    return;
  }
  if (const QString passport = EnteredText(ECisloPas); !passport.isEmpty()) {
    AddCondition(where, { "instr(OCPAS1, :PAS) = 1 or instr(OCPAS2, :PAS) = 1 or OCPAS1 is null or OCPAS2 is null",
                          { { "PAS", passport } } });
  }
  QH.SetSql("select OID_OSOBA, OIDENT, OIDOS, OPRIJMENI, OJMENO, ORODC, OOP, OCPAS1, OCPAS2 from OSOBA where " +
                where.Sql() + " order by " + (EnteredText(ERodC).isEmpty() ? "" : "nvl2(ORODC, 0, 1), ") +
                "OPRIJMENI, OJMENO, OIDENT",
            where.Values);
  ExecQuery(QH, { .Caption = "Chyba otevirani dotazu OSOBA." });
}

}  // namespace

int FindPerson(const PersonCriteria& criteria) {
  static TFHledejOsobu& window = *new TFHledejOsobu;
  const std::pair<TEdit*, QString> given[] = {
    { &window.EJmeno, criteria.FirstName },
    { &window.EPrijmeni, criteria.Surname },
    { &window.ERodC, criteria.BirthNumber },
    { &window.EDatNar, DateToText(criteria.BirthDate) },
    { &window.ECisloOP, criteria.IdentityCard },
    { &window.ECisloPas, criteria.Passport },
    { &window.EUKCO, {} },
  };
  if (std::ranges::any_of(given, [](const auto& criterion) { return !criterion.second.isEmpty(); })) {
    for (const auto& [edit, text] : given) edit->SetText(text);
    window.Search();
  }
  return window.ShowModal() == mrOk ? window.QH["OID_OSOBA"].AsInt() : -1;
}

static const Picture picture("FHledejOsobu", [](const QString& surname) {
  auto* window = new TFHledejOsobu;
  window->EPrijmeni.SetText(surname.isEmpty() ? "nov" : surname);
  window->Search();
  return window;
});
