// The faculty's current month of scholarships, and what the listed studies are granted in it.
#include "common/forms/rows_window.h"
#include "common/sql/statements.h"
#include "domain/fees/money.h"
#include "domain/validation/checked_item.h"
#include "platform/ui/pictures.h"
#include "programs/student/scholarships/current_scholarship_month.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_commands.h"
#include "shell/message_window.h"
#include "shell/rights.h"

namespace {

// ShowMonth fills the window from the stored month. SetMonth checks the typed one, asks, stores it
// and calls ShowMonth again, so the grid and the sum follow what is stored and not what was typed.
struct TFStipendiaHrom : RowsWindow {
  UI(TEdit, EMesic)
  UI(TLabel, LSoucet)
  UI(TButton, bNastavit, bKontrola)

  explicit TFStipendiaHrom(const QString& studies);

 private:
  void ShowMonth();
  void SetMonth();

  // SQL text, not a list of values. It is put inside "in (...)" of the query, so it must select
  // exactly one column of study IDs.
  const QString studies_;
};

TFStipendiaHrom::TFStipendiaHrom(const QString& studies)
    : RowsWindow("FStipendiaHrom", "Stipendia", "GStipendiaHrom"), studies_(studies) {
  Body({ Row({ Label("Aktuální &měsíc (RRRRMM):"), EMesic, bNastavit("&Nastavit"), Spring }), Fill(Grid), LSoucet,
         Buttons({ bKontrola("&Kontrola limitů a podmínek") }, { BZmiz("&Zmiz") }) },
       860, 520);
  EMesic.SetMaxLength(7);
  // Only the right value 1 may type a month and sees the button. For others the month stays
  // readable.
  EMesic.SetReadOnly(CurrentRights.akStipendia != 1);
  bNastavit.SetVisible(CurrentRights.akStipendia == 1);
  bNastavit.SetDefault(true);
  LSoucet.SetBold();
  Grid.AddColumn("JMENO", "Student", 220);
  Grid.AddColumn("TYP", "Typ stipendia", 220);
  Grid.AddColumn("CASTKA", "Částka", 90);
  Grid.AddColumn("ZDROJ", "Zdroj", 80);
  Grid.AddColumn("VYPLATIT", "Vyplatit", 64).SetTicks();
  Grid.AddColumn("BANKA", "Bankou", 64).SetTicks();
  bNastavit.OnClick = [this](TComponent*) { SetMonth(); };
  // This runs the command of the main window, which checks the studies listed there, not the rows
  // of this grid. Without a main window the click does nothing.
  bKontrola.OnClick = [](TComponent*) {
    if (FStudent) FStudent->MStipKontr.Click();
  };
  ShowMonth();
}

void TFStipendiaHrom::ShowMonth() {
  const QString month = GetCurrentScholarshipMonth();
  EMesic.SetText(month);
  Shown.Close();
  // The left join keeps a scholarship whose type is missing in the code list, and its code is then
  // shown instead of the name. An empty payout flag is read as "A". Only %1 is pasted in as text,
  // the month is bound.
  const QString sql = R"(
    select p.STIPID, OPRIJMENI || ' ' || OJMENO JMENO, nvl(t.NAZEV, p.TYPSTIP) TYP, p.CASTKA, p.ZDROJ,
           nvl(p.VYPLATIT, 'A') VYPLATIT, p.BANKA
      from STIP p
      join STUDIUM s on s.SIDENT = p.SIDENT
      join OSOBA on OIDENT = s.SOIDENT
      left join TSTIP t on t.KOD = p.TYPSTIP
     where p.ROKMES = :MONTH and p.SIDENT in (%1)
     order by OPRIJMENI, OJMENO, p.STIPID)";
  OpenRows(sql.arg(studies_), { { "MONTH", month } }, "Nepodařilo se načíst stipendia");
  Money payable = 0;
  for (int row = 0; row < Shown.Count(); ++row) {
    const Dataset::RowScope scope(Shown, row);
    // With rows of 1000 (A), 500 (N) and 200 (empty flag, read as A) the label counts 3
    // scholarships but 1200 to be paid.
    if (Shown["VYPLATIT"].Text() != "N") payable += Shown["CASTKA"].AsMoney();
  }
  LSoucet.SetText(
      month.isEmpty()
          ? "Aktuální měsíc pro stipendia není zadán."
          : QString("Počet stipendií: %1, k výplatě celkem %2 Kč").arg(Shown.Count()).arg(MoneyTextFixed(payable)));
}

// Accounting takes proposals over while their month is open. What is left of them then is not paid any more.
QString NameProposalsLeft(const QString& closed, const QString& opened) {
  // The range includes the month being left and excludes the one being opened: from 202403 to
  // 202405 it counts proposals of 202403 and 202404. Where no month was set, '-' sorts before
  // every digit, so all older proposals count.
  const int left = Value(R"(
    select count(*) from WSTIP join STUDIUM on SIDENT = WIDENT
     where SFAK = :FACULTY and WDP is null and nvl(ROKMES, ROKMESOD) >= nvl(:CLOSED, '-') and nvl(ROKMES, ROKMESOD) < :OPENED)",
                         { { "FACULTY", CurrentFaculty }, { "CLOSED", closed }, { "OPENED", opened } })
                       .toInt();
  return left == 0
             ? QString()
             : QString("Návrhy stipendií, které ještě nebyly převzaty k výplatě a už se nevyplatí: %1\r\n").arg(left);
}

// Accounting pays those of the current month. One that is skipped, perhaps by a typing error, would never be paid.
QString NameGrantedBetween(const QString& closed, const QString& opened) {
  // Both ends are excluded: from 202403 to 202405 only 202404 counts, and from 202312 to 202401
  // nothing does. Where no month was set, the comparison with null matches no row and the result
  // is 0.
  const int skipped = Value(R"(
    select count(*) from STIP join STUDIUM on STUDIUM.SIDENT = STIP.SIDENT
     where SFAK = :FACULTY and ROKMES > :CLOSED and ROKMES < :OPENED and nvl(VYPLATIT, 'A') <> 'N')",
                            { { "FACULTY", CurrentFaculty }, { "CLOSED", closed }, { "OPENED", opened } })
                          .toInt();
  return skipped == 0
             ? QString()
             : QString(
                   "Přeskočí se i měsíce, za které jsou přiznaná stipendia (%1×). Zkontrolujte, zda jsou vyplacená.\r\n")
                   .arg(skipped);
}

void TFStipendiaHrom::SetMonth() {
  if (!CheckMonth({ EMesic, "Aktuální měsíc" })) return;
  const QString month = EMesic.Text(), current = GetCurrentScholarshipMonth();
  // The same month again is neither asked about nor written, the rows are only read anew. Months
  // are texts of the form yyyyMM, so comparing them as text follows the calendar.
  if (month != current) {
    // In January the year before is easily typed on.
    const QString before = month < current
                               ? "Měsíce od " + MonthText(month) + " jsou už uzavřené a znovu se otevřou.\r\n"
                               : NameProposalsLeft(current, month) + NameGrantedBetween(current, month);
    // After a refusal nothing is stored, and the typed month stays in the field.
    if (!AskYesNo(before + "Nastavit celé fakultě aktuální měsíc pro stipendia " + MonthText(month), true)) return;
    // The month is set for the current faculty as a whole, however few studies the window lists.
    SetCurrentScholarshipMonth(CurrentFaculty, month);
  }
  ShowMonth();
}

}  // namespace

// The SQL of the listed studies is made at each click, so the window follows the list as it stands
// then.
static const StudentCommands commands([](TFStudent& f) {
  f.MStipHromVyp.OnClick = [](TComponent*) { TFStipendiaHrom(ListedStudiesSql()).ShowModal(); };
});

// The picture has no list of a main window to rely on, so it takes all studies.
static const Picture picture("FStipendiaHrom",
                             [](const QString&) { return new TFStipendiaHrom("select SIDENT from STUDIUM"); });
