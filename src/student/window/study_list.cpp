/*
 * Sets up the list of studies and the legend of its colours. The constructor makes the dataset
 * read-only, ties the grid to it and composes the legend's hints, some of which depend on the
 * installation; ListPage then lays out the same controls as one page.
 */
#include "student/window/study_list.h"

#include "shell/organisation_settings.h"
#include "shell/session_state.h"
#include "student/window/main_window_controls.h"

StudyListTab::StudyListTab() {
  QStudVyber.ReadOnly = true;
  GStudVyber.SetDataSource(&SStudVyber);
  // Elsewhere both texts stay empty and their lines drop out of the hints of shLeg02 and shLeg07.
  // They end with a line break because another line follows them, while otherStudies begins with
  // one because it comes last.
  const bool graduates = SameCode(Settings().UniversityInstallation, InstallationCode);
  const QString checkWaits = graduates ? "(sloupec \"Jméno při ukončení\"): Čeká na provedení kontroly údajů\r\npro generování dokladů o absolvování\r\n" : "";
  const QString checked = graduates ? "(sloupec \"Jméno při ukončení\"): Provedena kontrola údajů \r\npro generování dokladů o absolvování\r\n" : "";
  const QString otherStudies = SameCode(Settings().InstallationB, InstallationCode) ? "\r\n(sloupec \"Poč\"): Na škole má další aktivní studium" : "";
  // This entry explains a colour of the text, not of a background, so it gets its ink and hint
  // here and is not part of SetLegend.
  pLeg1.SetInk(Color(0x494949));
  pLeg1.Hint = "šedivý text: Ukončené studium.\r\nV tomto případě se další podbarvování nepoužívá.";
  pLeg1.ShowHint = true;
  // One colour can have several meanings, told apart by the column named in the hint. Only shLeg11
  // carries a condition of its own, that of InstallationD.
  SetLegend({ { shLeg01, Color(0xE2DFC2), "(sloupec \"Referent\"): Má vyplněný údaj \"Informace pro učitele\" nebo \"Studentský notýsek\"" },
              { shLeg02, clRed, "(sloupec \"Jméno\"): Překročení maximální doby studia\r\n" + checkWaits + "(sloupec \"Obor\"): Studijní program není akreditován" },
              { shLeg09, Color(0xCBC1FF), "(sloupec \"Jméno\"): Do překročení maximální doby studia zbývá méně než 30 dní" },
              { shLeg03, clAqua, "(sloupec \"Jméno\"): Překročení data do kdy platí studijní stav" },
              { shLeg04, Color(0xFF7DBE), "(sloupec \"Jméno\"): Překročení data do kdy platí ISP\r\n(sloupec \"Obor\"): Studium převedeno do nové akreditace" },
              { shLeg05, clYellow, "(sloupec \"Jméno\"): Přijat ke studiu" },
              { shLeg06, Color(0xE0E0E0), "(sloupec \"Druh\", \"FST\"): Datum \"Od kdy platit\" je menší nebo rovno dnešnímu datu" },
              { shLeg07, clMoneyGreen, checked + "(sloupec \"Narozen\"): Má platný záznam uznané doby rodičovství" },
              { shLeg08, Color(0xF4F0D7), "(sloupec \"Narozen\"): Student starší 26 let" + otherStudies },
              { shLeg11, Color(0x6AB5FF), "Poslední poplatek za studium generován >= 150 dny", SameCode(Settings().InstallationD, InstallationCode) } });
}

Item StudyListTab::ListPage() {
  // The row names the legend's controls once more, so a new colour has to be added both here and
  // in SetLegend. shLeg09 stands next to shLeg02 because both tell of the maximum length of study.
  return In(TSVyber("Výběr"), { Fill(GStudVyber), In(pLegVyber, { Row({ Label("Barvy:"), pLeg1("šedivý text"), shLeg01, shLeg02, shLeg09, shLeg03, shLeg04, shLeg05, shLeg06, shLeg07, shLeg08, shLeg11, Spring }) }) });
}

void SetOpenQStudVyber(bool) {}
int PocetVeFiltruStud(bool) { return -1; }
void VynulujDocasneTrideni() {}
