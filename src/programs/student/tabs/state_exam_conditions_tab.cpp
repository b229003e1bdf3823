/*
 * Builds one page of the student window: a grid of state examination conditions with the buttons
 * and edit groups that act on it. The constructor does what is needed once: it ties the grid to
 * its query, limits the inputs and gives the legend its colours. StateExamConditionsPage then
 * nests the same controls into a layout and gives most of them their captions on the way.
 */
#include "programs/student/tabs/state_exam_conditions_tab.h"

#include "programs/student/window/main_window_controls.h"

StateExamConditionsTab::StateExamConditionsTab() {
  // Rows reach the grid through dsTSZ, which wraps QTSZ, so the query has to deliver every column
  // named here. The order of the calls is the order of the columns on the screen.
  gLhutySZ.SetDataSource(&dsTSZ);
  gLhutySZ.AddColumn("POVINN", "Předmět", 90);
  gLhutySZ.AddColumn("CPOVINN", "Název předmětu", 200);
  gLhutySZ.AddColumn("CTYP", "Typ", 50);
  gLhutySZ.AddColumn("VZNIK", "Vznik", 86);
  gLhutySZ.AddColumn("SPLNIL", "Splněno", 86);
  gLhutySZ.AddColumn("TERMINOD", "2letá lhůta OD", 110);
  gLhutySZ.AddColumn("TERMINDO", "2letá lhůta DO", 110);
  gLhutySZ.AddColumn("VZNIKPUVODNI", "Původní vznik", 100);
  gLhutySZ.AddColumn("KDO", "Kdo", 100);
  gLhutySZ.AddColumn("DT", "Kdy", 130);
  QTSZ.UpdatedTable = "SZZKOUS";
  // Ten characters are just enough for a full date such as 31.12.2024.
  for (TEdit* date : { &eDatumVzniku, &leLhutaOd, &leLhutaDo }) date->SetMaxLength(10);
  eTSZpovinn.SetMaxLength(10);
  // The name only accompanies the code in eTSZpovinn, so it cannot be typed over.
  eTSZpnazev.SetReadOnly(true);
  bZmenPovSZ.SetSymbol(Symbol::Pick);
  bZmenPovSZ.SetHint("Výběr předmětu");
  chbSmiPoslSZ.SetEnabled(false);  // shows the flag; the button changes it
  // Sets only colour and text. The shapes get their place from Legend in StateExamConditionsPage,
  // so a fifth one has to be added in both lists.
  SetLegend({ { shLegSZ01, Color::Rgb(255, 128, 64), "lhůta vypršela" },
              { shLegSZ02, Color::Rgb(255, 255, 192), "lhůta vyprší za 14 dní" },
              { shLegSZ03, clAqua, "založena ručně" },
              { shLegSZ04, clSkyBlue, "ruční změna předmětu" } });
}

Item StateExamConditionsTab::StateExamConditionsPage() {
  return In(tsLhutySZ("Podmínky SZ"), { In(sbLhutySZ, {
    In(PanelFTszz, { Row({ Label("Filtr:"), LSZZkousF, Label("Třídění:"), LSZZkousT, Spring }) }),
    Fill(gLhutySZ),
    Flow({ bLhutaDopln("Doplnit evidenci podmínek SZ"), bLhutaNova("Nový záznam podmínek SZ"),
           bLhutaPryc("Zrušit záznam podmínek SZ"), bPrepocetSZ("Přepočet vzniku"), bZapsatSZ("Zapsat SZ"),
           bZapsatVseSZ("Zapsat všechny SZ") }),
    Row({ In(gbSZ(" Datum splnění podmínek SZ "),
             { Row({ LDatumVzniku("datum"), eDatumVzniku, bZmenVznik("Změnit datum"),
                     bPuvodniDatumVzniku("Původní datum(y)") }) }),
          In(gbSmiPoslSZ("Poslední část SZ"),
             { Row({ chbSmiPoslSZ("Smí složit všechny (zbývající) části SZ"), bSmiPoslSZ("Změnit 'Smí'") }) }),
             Spring }),
    In(gbKLP(" Klauzurní práce (KLP) "),
       { Row({ LLhutaOd("lhůta OD"), leLhutaOd, LLhutaDo("lhůta DO"), leLhutaDo,
               chbVsechnyKLP("změnit data pro všechny KLP"), bZmenaKLP("Změnit lhůtu(y)"), Spring }) }),
    In(pZmenSZ, { Row({ LTSZpovinn("Předmět"), eTSZpovinn, bZmenPovSZ, Fill(eTSZpnazev), bZmenSZ("Změnit SZ"),
                        bPuvodniPredmet("Původní předmět") }),
                        chbTSZEmailZmena("odeslat studentovi email o změně (pokud není lhůta již splněna)") }),
    In(pLSZbarvy, { Legend({ shLegSZ01, shLegSZ02, shLegSZ03,
                             shLegSZ04 }) }) }) });
}
