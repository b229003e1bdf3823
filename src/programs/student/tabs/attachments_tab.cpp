#include "programs/student/tabs/attachments_tab.h"

#include "programs/student/window/main_window_controls.h"
#include "shell/not_built_yet.h"

AttachmentsTab::AttachmentsTab() {
  bSchval.SetHint("Schválit");
  bZamitni.SetHint("Zamítnout");
  bNevim.SetHint("Nerozhodnuto");
  gPriloha.SetDataSource(&dsPriloha);
  gPriloha.AddColumn("UPPNAZEVS", "Název souboru", 230);
  gPriloha.AddColumn("UPPTYPS", "Typ soub.", 70);
  gPriloha.AddColumn("NAZEV", "Typ přílohy", 190);
  gPriloha.AddColumn("UPSKR", "Ak. rok", 56);
  gPriloha.AddColumn("SCHVALENO", "Schvál.", 56);
  gPriloha.AddColumn("UPKDOSCHVALIL2", "Schválil", 120);
  gPriloha.AddColumn("OVERENO", "Ověř.", 56);
  gPriloha.AddColumn("UPKDOOVERIL2", "Ověřil", 120);
  gPriloha.AddColumn("UPPDVLOZENI", "Vloženo", 130);
  gPriloha.AddColumn("UPPKDOVLOZIL2", "Vložil", 110);
  gPriloha.AddColumn("UPSPSLCJ", "ČJ SPSL", 110);
  gPriloha.AddColumn("UPDPLATIDO", "Platnost př.", 90);
  QPriloha.ReadOnly = true;
  editUPOvereno.SetMaxLength(2);
  bTiskDolozilPril.SetHint("Vytiskne PDF potvrzení o doložení daného typu přílohy");
  SetLegend({ { shLegPriloha01, clSilver, "Zrušená" }, { shLegPriloha02, Color::Rgb(166, 166, 210), "Vadná" } });
}

Item AttachmentsTab::AttachmentsPage() {
  return In(tsPriloha("Přílohy"), { In(sbPriloha, { Fill(In(pPrilohy, {
    In(PanelFTpriloha, { Row({ Label("Filtr:"), LPrilohaF, Label("Třídění:"), LPrilohaT, Spring }) }),
    Fill(gPriloha),
    In(pPrilohyDole, {
      Flow({ bNovaPril("Nová"), bZmenTyp("Změna typu"), bSouborDB("Stáhnout soubor"), bZrus("Zrušit / Obnovit"),
             bFoto("Načíst foto"), bTiskDolozilPril("Potvrzení") }),
      Row({ In(gbSchvaleni("Schválení přílohy"), { Row({ bSchval("S"), bZamitni("Z"), bNevim("?") }) }),
            In(gbOvereni("Ověření přílohy"),
               { Row({ LUPOvereno("Ověřeno"), Coded(editUPOvereno, cbUPOvereno), bOver("Nastavit ověření") }) }),
               Spring }) }),
    In(pLegPriloha, { Legend({ Label(NotBuiltYetText("Barvení řádků")), shLegPriloha01, shLegPriloha02 }) }) })) }) });
}
