// "Prezenční listina": who comes to which examination, a row for each applicant and term. The sheets themselves are
// reports of this list.
#include "common/sql/sql_execution.h"
#include "common/text/text_functions.h"
#include "domain/filters/filtered_list.h"
#include "domain/persons/birth_numbers_and_addresses.h"
#include "domain/reports/report_chooser.h"
#include "programs/applicant/window/applicant_window.h"
#include "shell/message_window.h"

namespace {

// Shows one row for each applicant and examination term in a read-only grid and hands the same
// agenda to the report chooser. The constructor lays out the window, connects filter, keys and
// buttons, and ends with the first Load(). A change of the filter runs Load() again, which builds
// the SQL text anew from the conditions and order of the agenda.
struct TFPrezencniList : TVanteroForm {
  UI(TOraQuery, qPrezL)
  DataSource sPrezL{ &qPrezL };
  FilterLines Filter{ { { tbNUCHA2TERMINY } } };
  UI(TDBGrid, gPrez)
  UI(TButton, bTisk, bZmiz)

  TFPrezencniList();

 private:
  void Load();
};

// Field and title of the grid columns. A field has to be a name that the query in Load() selects,
// save CDATUMNAR, which is calculated for the row.
constexpr std::pair<const char*, const char*> kColumns[] = {
  { "UJMENO2", "Jméno" },
  { "CDATUMNAR", "Narozen" },
  { "UOBC2", "Občanství" },
  { "UDRUH2", "Druh" },
  { "UFST2", "FST" },
  { "UOBOR", "Obor" },
  { "UVYJAZYK2", "Jaz." },
  { "UREF2", "Referent" },
  { "CASTI_KODY", "Část zk.: KÓD" },
  { "DATUM2", "Termín přij. zk." },
  { "BUDOVA", "Budova" },
  { "MISTNOST2", "Místnost" },
  { "NT2", "NT" },
  { "TERMIN", "Term." },
  { "KOMISE2", "Komise" },
};

TFPrezencniList::TFPrezencniList() : TVanteroForm("FPrezencniList", "Prezenční listina") {
  Body({ Filter.Layout(), Fill(gPrez), Buttons({}, { bTisk("&Generátor sestav"), bZmiz("&Zmiz") }) }, 1280, 900);
  for (const auto& [field, title] : kColumns) gPrez.AddColumn(field, title, 24);
  for (const char* mark : { "NT2", "TERMIN" }) gPrez.FindColumn(mark)->SetAlignment(Align::Center);
  gPrez.SetRowSelect(true);
  gPrez.SetDataSource(&sPrezL);
  qPrezL.ReadOnly = true;
  qPrezL.AddCalculated("CDATUMNAR", DataType::Text, 10);
  qPrezL.CalcFields = [this] {
    // The birth number goes first; the date from OSOBA stands in when no date text comes out of
    // it.
    qPrezL["CDATUMNAR"].Set(DefaultIfEmpty(BirthNumberToDateText(qPrezL["URODC"].Text()), qPrezL["UDATNAR"].Text()));
  };
  Filter.OnChange = [this] { Load(); };
  OnKeyDown = [this](TComponent*, KeyStroke& key) { Filter.TakeKey(key); };
  bTisk.OnClick = [this](TComponent*) {
    // Active() is asked first, so Empty() is asked only of an open query.
    if (!qPrezL.Active() || qPrezL.Empty()) return void(ShowMsg("Není co tisknout"));
    PrintAgendaReports({ .Agenda = tbNUCHA2TERMINY });
  };
  // Comes last, so that the calculated field is defined before the query opens for the first time.
  Load();
}

void TFPrezencniList::Load() {
  Filter.Show();
  // Read before Close(), while the row is still there. At the first call the query is not open and
  // the key stays empty.
  const QString applicant = qPrezL.Active() && !qPrezL.Empty() ? qPrezL["UIDENT"].Text() : QString();
  const Dataset::Hold hold(qPrezL);
  qPrezL.Close();
  // The list is a view of its own, so that filter and sort name its columns alone.
  qPrezL.SetSql(R"(
    select nt.UIDENT, UPRIJMENI || ' ' || UJMENO UJMENO2, URODC, UDATNAR, decode(UOBC, '203', '', ZEM.NAZEV) UOBC2,
           DRUH.NAZEV UDRUH2, FST.NAZEV UFST2, UOBOR, decode(UVYJAZYK, 'CZE', '', UVYJAZYK) UVYJAZYK2,
           REFERENT.NAZEV UREF2, CASTI_KODY, to_char(DATUM, 'DD.MM.YYYY   HH24:MI') DATUM2, BUDOVA,
           RN_MISTNOST.ZKRATKA MISTNOST2, decode(NT, 'N', '', NT) NT2, TERMIN, KOMISE.ZKRATKA KOMISE2
      from (select * from NUCHA2TERMINY where 1 = 1)" +
                AndListConditions(tbNUCHA2TERMINY) + R"() nt
      join (select UIDENT APPLICATION, ODATNAR UDATNAR from PRIHLASKA join OSOBA on OIDENT = UOIDENT) on APPLICATION = nt.UIDENT
      left join ZEM on ZEM.KOD = nt.UOBC
      left join DRUH on DRUH.KOD = nt.UDRUH
      left join FST on FST.KOD = nt.UFST
      left join REFERENT on REFERENT.KOD = nt.UREF
      left join RN_MISTNOST on RN_MISTNOST.KOD = nt.MISTNOST
      left join KOMISE on KOMISE.KOD = nt.KOMISE)" +
                OrderOfList(tbNUCHA2TERMINY, "nt.DATUM, MISTNOST2, UJMENO2, nt.UIDENT"));
  // Only UIDENT is compared, so the cursor returns to the same applicant but not necessarily to
  // the same one of his terms.
  if (ExecQuery(qPrezL, { .Caption = "Nelze otevřít dotaz na tabulku NUCHA2TERMINY" }))
    qPrezL.Locate({ "UIDENT" }, { applicant });
}

}  // namespace

static const ApplicantCommands commands([](TFUchazec& f) {
  // The window is a temporary that lives until ShowModal() returns, so each opening starts with a
  // new query.
  f.MPrezencnilistiny.OnClick = [](TComponent*) { TFPrezencniList().ShowModal(); };
});

static const ApplicantPicture picture("FPrezencniList", [](TFUchazec&) { return new TFPrezencniList; });
