/*
 * Sets up the grids of theses and publications, their calculated columns, colours, legend and
 * hints, and arranges the page. For each row the calculation handlers turn codes into names, and
 * the style handlers pick a colour from the row's state. The legend shapes are shared: they get
 * their colours once, and the cells are painted with the ground of the same shapes, so the grid
 * and its legend cannot differ. Buttons get captions and hints here, but no click handlers.
 */
#include "programs/student/theses/theses_tab.h"

#include "common/forms/grid_columns_and_drawing.h"
#include "common/text/separated_text.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/theses/thesis_assignment_rules.h"
#include "programs/student/window/main_window_controls.h"

// Fills the calculated columns of the current row. A column set here must also be added in the
// constructor and the other way round.
static void NameCodes(Dataset& thesis) {
  // Turns several code columns into one text. A thesis rarely fills all of them, so the empty
  // names are left to JoinFilled.
  const auto teachers = [&](const QStringList& columns) {
    QStringList names;
    for (const QString& column : columns) names << GetCodeName("ZAM", thesis[column].Text());
    return JoinFilled(names);
  };
  thesis["TYPPRACE"].Set(GetCodeName("PTYP", thesis["DTYP"].Text()));
  thesis["NAZEV"].Set(ListedThesisTitle(thesis));
  thesis["VEDOUCI"].Set(teachers({ "DVEDOUCI" }));
  thesis["KONZULTANTI"].Set(teachers({ "DKONZULT1", "DKONZULT2", "DKONZULT3" }));
  thesis["OPONENTI"].Set(teachers({ "DOPONENT", "DOPONENT2", "DOPONENT3", "DOPONENT4" }));
}

ThesesTab::ThesesTab() {
  gDipl.SetDataSource(&SDiplS);
  gDipl.AddColumn("DID", "Id", 60, Align::Right);
  gDipl.AddColumn("TYPPRACE", "Typ práce");
  gDipl.AddColumn("DSKR", "Šk.r.", 48);
  gDipl.AddColumn("NAZEV", "Název", 300);
  gDipl.AddColumn("DFAK", "Fak.", 50);
  gDipl.AddColumn("DUSTAV", "Ústav", 50);
  gDipl.AddColumn("VEDOUCI", "Vedoucí");
  gDipl.AddColumn("KONZULTANTI", "Konzultant/i");
  gDipl.AddColumn("OPONENTI", "Oponent/i");
  gDipl.AddColumn("DDZADANO", "Zadáno");
  // The width is generous because one column can hold the names of up to four opponents.
  for (const char* column : { "TYPPRACE", "NAZEV", "VEDOUCI", "KONZULTANTI", "OPONENTI" })
    QDiplS.AddCalculated(column, DataType::Text, 1000);
  // The handlers keep the address of this object, so it must not be moved or copied while the
  // grids are in use.
  QDiplS.CalcFields = [this] { NameCodes(QDiplS); };
  gDipl.OnCellStyle = [this](Field& field, CellStyle& style) {
    const QString result = QDiplS["DOBHAJOBA"].Text();
    // The result U counts as defended just for the type G; for others it has to be O.
    const bool defended = result == "O" || (result == "U" && QDiplS["DTYP"].Text() == "G");
    // The first match wins, so the order matters: archived goes before finalised, and both before
    // the approval. A defended and archived thesis has its title in the colour for graduation and
    // its other cells in that of archiving. A DZAMEK that is filled with something other than A
    // gives no colour.
    const TShape* const shape = defended && field.Name == "NAZEV" ? &shLegStudPr05
                                : IsArchivedThesis(QDiplS)        ? &shLegStudPr01
                                : IsClosedThesis(QDiplS)          ? &shLegStudPr02
                                : QDiplS["DZAMEK"].IsNull()       ? &shLegStudPr03
                                : QDiplS["DZAMEK"].Text() == "A"  ? &shLegStudPr04
                                                                  : nullptr;
    if (shape) DrawColoredCell(field, style, shape->Ground());
  };

  qPublik.AddCalculated("PUTYPTEXT", DataType::Text, 200);
  qPublik.CalcFields = [this] { qPublik["PUTYPTEXT"].Set(GetCodeName("PUTYP", qPublik["PUTYP"].Text())); };
  // The colour depends on the row alone, so the whole row is painted, unlike the title of a
  // defended thesis.
  gPublik.OnCellStyle = [this](Field& field, CellStyle& style) {
    if (qPublik["PUTISK"].Text() == "Ano") DrawColoredCell(field, style, shLegPub01.Ground());
  };
  gPublik.SetDataSource(&dsPublik);
  gPublik.AddColumn("PUTYPTEXT", "Typ", 50);
  gPublik.AddColumn("PUROKV", "Rok vytv.", 70);
  gPublik.AddColumn("PUNAZEVCAST", "Název", 420);
  gPublik.AddColumn("PUIDOBD", "OBD ID", 90);
  gPublik.AddColumn("PUTISK", "Tisknout", 66);
  gPublik.AddColumn("PUPOR", "Pořadí", 56, Align::Right);
  gPublik.AddColumn("PUVYZNAMNEPORADI", "Pořadí ODB", 86, Align::Right);
  SetLegend({ { shLegStudPr01, Color::Rgb(236, 196, 196), "Archivovaná" },
              { shLegStudPr02, clMoneyGreen, "Finalizovaná" },
              { shLegStudPr03, Color::Rgb(163, 163, 163), "Přidělení práce není schváleno" },
              { shLegStudPr04, Color::Rgb(224, 224, 224), "Přidělení práce schválil vedoucí práce" },
              { shLegStudPr05, clSkyBlue, "(sloupec Název): Práce pro absolvování" },
              { shLegPub01, clMoneyGreen, "Tiskne se na dodatek k diplomu" } });
  // Holds references through the common base, so buttons and a label can stand in one list and no
  // control is copied.
  struct {
    TControl& Button;
    QString Text;
  } const hints[] = {
    { bDiplZadost, "Seznam žádostí u práce\r\n(neveřejnost, prodloužení lhůt, nestand. formáty...)" },
    { bDiplKopieStud, "Kopie práce pro stejného studenta" },
    { bDiplKopieRigo,
      "Kopie práce pro stejného studenta jako uznaná rigo.\r\nZdrojová práce musí být:\r\n- obhájená\r\n- finalizovaná\r\n- a všechny žádosti u ní posouzené" },
    { LPubTisk, "Nastavuje se v Parametrech - záložka Student 2" },
  };
  for (const auto& [button, text] : hints) {
    button.SetHint(text);
  }
}

// The nesting gives the layout from top to bottom: theses, splitter, publications, all inside a
// scroll box. The captions for archiving and finalising are just the first ones, as they change
// with the current thesis.
Item ThesesTab::ThesesPage() {
  // The ampersand marks the access key. The letters a, d, r and t are taken in the first group of
  // buttons, so a new one needs another letter.
  return In(TSDipl("Stud.práce"), { In(sbDipl, { Fill(Col({
    In(pStudPrace, {
      Row({ Label("Filtr:"), LDiplF, Label("Třídění:"), LDiplT, Spring,
            LDNeverejne("Řešení práce nebo příloha byly vyjmuty ze zveřejnění") }),
      Fill(gDipl),
      Flow({ bDiplProhl("Prohlížení"), bDiplOprava("Opr&ava práce"), BDiplNovy("Při&dělit práci"),
             BDiplZrus("Z&rušit přidělení"), BDiplPotvrd("Změna po&tvrzení"), bDiplKopieStud("Kopie"),
             bDiplKopieRigo("Kopie (rigo)"), btnArchivace("Archivace"), btnFinalizace("Finalizace"),
             bDiplZadost("Žádosti u práce") }),
      In(pLegStudPr,
         { Legend({ Label("Barvy:"), shLegStudPr01, shLegStudPr02, shLegStudPr03, shLegStudPr04, shLegStudPr05 }) }) }),
    splStudPrace,
    In(pPublik, {
      Row({ Label("Publikace, filtr:"), LpublikF, Label("Třídění:"), LpublikT, Spring,
            LPubTisk("Překročen stanovený limit pro tisk") }),
      Fill(gPublik),
      Row({ BPublikNovy("Nová publikace"), BPublikOprava("Oprava publikace"), BPublikZrus("Zrušit publikaci"),
            In(pLegPublik, { Spring, Legend({ Label("Barvy:"), shLegPub01 }), Spring }) }) }) })) }) });
}
