/*
 * Builds the page with the entrance exams. ExamsPage nests the groups made by Terms, Results and
 * Reserves in a scroll box within the tab sheet. Each of the three sets up the struct's own
 * controls (columns, widths, hints) and returns an Item that places those same controls. The
 * numbered arrays are indexed from 1, and cells are pushed in reading order, so the number pushed
 * per line has to fit the column count given to Grid.
 */
#include "programs/applicant/tabs/entrance_exams_tab.h"

// The buttons set up here are placed without a caption, so the hint is the only wording that tells
// the user what they do.
static void Describe(TSpeedButton& button, Symbol symbol, const QString& hint) {
  button.SetSymbol(symbol);
  button.SetHint(hint);
}

Item EntranceExamsTab::Terms() {
  Items cells;
  // Six headings for the six grid columns; the empty ones stand over the term label and over the
  // check box with its buttons. Each term must add six cells too, or the later ones slide under
  // the wrong heading.
  for (const char* title : { "", "Den a hodina zkoušky", "Místnost", "Zkušební komise", "Distanční zkouška", "" })
    cells.push_back(Label(title));
  for (int term = 1; term <= kExamTerms; ++term) {
    const TermColumns columns = GetTermColumns(term);
    // The terms repeat the same headings, so the field label also carries the term: the room of
    // term 2 becomes "Místnost (T2)".
    const auto bind = [&](TDBEdit& edit, const QString& column, const QString& label) {
      edit.DataField = column;
      edit.SetFieldLabel(QString("%1 (T%2)").arg(label).arg(term));
    };
    bind(EditUDat[term], columns.Date, "Den a hodina zkoušky");
    bind(EditUBud[term], columns.Building, "Budova");
    bind(EditUMis[term], columns.Room, "Místnost");
    bind(EditUKomise[term], columns.Committee, "Zkušební komise");
    bind(EditUPoznDist[term], columns.DistanceNote, "Distanční zkouška");
    EditUDat[term].SetWidth(128);
    for (TDBEdit* code : { &EditUBud[term], &EditUMis[term], &EditUKomise[term] }) code->SetWidth(44);
    LzUKomise[term].SetWidth(36);
    chbUNT[term].SetHint("Náhradní termín");
    Describe(btTiskZk[term], Symbol::Print, "Tisk protokolu o zkoušce");
    Describe(btProt[term], Symbol::Document, "Zobrazení protokolu o zkoušce");
    cells.insert(cells.end(), { LTerm[term](QString("T%1").arg(term)), EditUDat[term],
                                Row({ EditUBud[term], EditUMis[term], eUMis[term], btUMis[term] }),
                                Row({ EditUKomise[term], eUKomise[term], btUKomise[term], LzUKomise[term] }),
                                EditUPoznDist[term], Row({ chbUNT[term]("NT"), btTiskZk[term], btProt[term] }) });
  }
  return In(gbTerminy("Termíny"),
            { Grid(6, cells), Row({ chbUTerminVerejny("Zveřejnit na webu termíny zkoušek"), AS_FIELD(UKom, "Skupina"),
                                    AS_LISTED(UDod, "Dodatečné zkoušky"), Spring }) });
}

Item EntranceExamsTab::Results() {
  Items cells;
  for (int line = 1; line <= 4; ++line) {
    for (const int part : { line, line + 4 }) {
      chbUZkUzn[part].DataField = QString("UZK%1UZN").arg(part);
      chbUZkUzn[part].SetHint("Zkouška uznána bez konání");
      Describe(TDilciZk[part], Symbol::Results, "Dílčí zkoušky");
      LZkTerm[part].SetWidth(28);
      Items row{ EditUZk[part], chbUZkUzn[part]("uznáno"), TDilciZk[part], LZkTerm[part] };
      // EditUZkPoradi has four elements, so parts 5 to 8 get no rank edit.
      if (part <= 4) {
        EditUZkPoradi[part].DataField = QString("UZK%1_PORADI").arg(part);
        EditUZkPoradi[part].SetWidth(44);
        row.insert(row.end(), { Label("pořadí"), EditUZkPoradi[part] });
      }
      row.push_back(Spring);
      cells.insert(cells.end(), { LUZk[part](QString("Zk. %1").arg(part)), Row(row) });
    }
  }
  EditUZkCelkem.DataField = "UZK";
  return In(gbVysledky("Výsledky"),
            { Grid(4, cells), Row({ AS_FIELD(UZkCelkem, "Výsl. zk."), AS_FIELD(UZk1Kolo, "1. kolo"),
                                    AS_FIELD(UZk_Poradi, "Pořadí"), btnEditaceUzkX("Editovat UzkX"), Spring,
                                    TTestyZobraz("Výsledky testu"), TTestyJM("Jazykové a mezinárodní testy") }) });
}

Item EntranceExamsTab::Reserves() {
  Items numbers;
  // Separate loops keep the four "Body" pairs together, ahead of the four "Číslo" pairs in the
  // same row.
  for (int k = 1; k <= 4; ++k) numbers.insert(numbers.end(), { LUBody[k](QString("Body %1").arg(k)), EditUBody[k] });
  for (int k = 1; k <= 4; ++k) numbers.insert(numbers.end(), { LURezC[k](QString("Číslo %1").arg(k)), EditURezC[k] });
  for (int k = 1; k <= 4; ++k) {
    EditUBody[k].SetWidth(58);
    EditURezC[k].SetWidth(58);
  }
  numbers.push_back(Spring);
  std::vector<Items> lines;
  for (int k = 1; k <= 5; ++k) {
    Items& line = lines.emplace_back(
        Items{ LUURez[k](QString("Rezerva %1").arg(k)), Coded(EditUURez[k], eUURez[k], btUURez[k]) });
    if (k <= 3) line.insert(line.end(), { LURezTxt[k](QString("Text %1").arg(k)), EditURezTxt[k] });
  }
  return In(gbRezervy("Další údaje"), { Row(numbers), Lines(lines) });
}

Item EntranceExamsTab::ExamsPage() {
  return In(TSZkousky("Zkoušky"), { In(sbZkousky, { Terms(), Results(), Reserves(), Spring }) });
}
