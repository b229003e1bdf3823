/*
 * Lays out the page with the details of a study, from notes and teachers through the study plan to
 * the diploma and the ceremony. The constructor binds some controls to columns and fills the two
 * choice groups; StudyPage builds the groups one by one and stacks them at the end. The ceremony
 * controls placed here are driven by study_ceremony.cpp, so both have to agree on them.
 */
#include "programs/student/tabs/study_details_tab.h"

// The names of control and column can differ, as with dbedtSPisESS and SSPIS, so the binding is
// written out.
StudyDetailsTab::StudyDetailsTab() {
  dbedtSPisESS.DataField = "SSPIS";
  DBTSDIdDiplMail.DataField = "SDIDDIPLMAIL";
  chbSSplKontrola.DataField = "SSPLKONTROLA";
  chbSSZKontrola.DataField = "SSZKONTROLA";
  chbSDiplNe.DataField = "SDIPLNE";
  chbSNeVedouciRigo.DataField = "SNEVEDOUCIRIGO";
  // Starts with a single choice, so the group is not empty even when no field of study is on
  // offer.
  RGDiplObor.SetItems({ "Není určen" });
  // The first answer stands for a student who has not replied, and its text says that the name
  // will then be left out. Three answers in three columns make one line; a fourth would need
  // another column or begin a second line.
  rgSDiplRodnePrij.SetItems({ "dosud se nevyjádřil, nebude uvedeno", "ano", "ne" });
  rgSDiplRodnePrij.SetColumns(3);
}

Item StudyDetailsTab::StudyPage() {
  // These two fields have no caption of their own in the teachers group, where they simply follow
  // the date, so their names are given here.
  EditSUCTYP.SetFieldLabel("Typ školitele");
  EditSUCTYP2.SetFieldLabel("Typ školitele 2");
  const Item notes =
      In(gbPozn("Poznámka a čísla"), {
    Lines({
      { LSPozn("Poznámka"), MemoSPOZN },
      { LSCJ("Č. j. spisu"), EditSCJ, LSStCislo("Číslo studia (indexu)"), EditSStCislo, btnDopoctiCIndexu("Doplnit") },
      { lblSpisESS("Spis v ESS"), dbedtSPisESS } }) });

  // The first two lines repeat the same order of controls for the first and the second teacher; a
  // control added to one usually needs its counterpart in the other.
  const Item teachers = In(gbUcit("Učitelé a pracoviště"), {
    Lines({
      { LSUcit("Učitel/Školitel"), Coded(EditSucit, ESUcit, BTSUcit), TSkolitel1, LSDUcit("Od kdy školitelem"),
        EditSDUcit, Coded(EditSUCTYP, CBSUcTyp) },
      { LSUcit2("Učitel/Školitel 2"), Coded(EditSucit2, ESucit2, BTSUcit2), TSkolitel2, LSDUcit2("Od kdy školitelem 2"),
        EditSDUcit2, Coded(EditSUCTYP2, CBSUcTyp2) },
      { LSUstav("Ústav-katedra"), Coded(EditSUSTAV, ESustav, BTsustav), LSUstav2("Ústav-katedra 2"),
        Coded(EditSUSTAV2, ESustav2, BTsustav2) } }),
    Row({ TOborRada("Oborová rada"), LOborRada, BKonzultanti("Školitelé / konzultanti"), LKonzultanti, Spring }) });

  const Item plan = In(gbVZP("Individuální studijní plán a sociální stipendium"), {
    Lines({ { LSISP("Důvod ISP"), Coded(EditSISP, CBSisp), LSDISP("ISP platí od"), EditSDISP,
              Row({ LSDOISP("do"), EditSDOISP }) },
            { LSDSocStip("Soc. stipendium od"), EditSDSocStip, Row({ LSDoSocStip("do"), EditSDoSocStip }) } }) });

  // Each of the two fulfilments has its own academic year, result and date, so one can be recorded
  // without the other. The check boxes and buttons stand in a Flow rather than in Lines, as they
  // need no alignment with the fields above.
  const Item obligations = In(gbSplnil("Studijní plán a plnění povinností"), {
    Lines({
      { LSPlan("Studijní plán"), Coded(EditSPlan, ESPlan, BTSPlan), TZobrPlan, LSPlanKontr("Plán pro kontroly"),
        EditSPLANKONTR },
      { LSEtapa("Etapa studia"), Coded(EditSETAPA, ESEtapa, BTSEtapa), LSEtapa2("Etapa studia 2"),
        Coded(EditSETAPA2, ESEtapa2, BTSetapa2) },
      { LSSplnil1("Splnil"), ESplnilSkr1, Coded(EditSSPLNIL1, CBssplnil1), LSDSplnil1("ke dni"), EditSDSPLNIL1 },
      { LSSplnil2("Splnil"), ESplnilSkr2, Coded(EditSSPLNIL2, CBssplnil2), LSDSplnil2("ke dni"), EditSDSPLNIL2 } }),
    Flow({ chbSSplKontrola("Student žádá o kontrolu pro postup"), LSSplKontrola, chbSSZKontrola("Kontrola před SZ"),
           LSSZKontrola, BKontrVysl("Výsledky poslední kontroly"), bMailSStav("E-mail o postupu") }) });

  const Item diploma = In(gbDiplObor("Obor na diplomu"), { Row({ LDiplObor("Obor pro diplom"), RGDiplObor, Spring }) });

  // In the ceremony line TSIdDipl opens the choice of a term, and LSIdDiplKdy and LSIdDiplKde then
  // show its time and place. chbSDiplNe is bound to SDIPLNE, which the same choice may change. The
  // message date in DBTSDIdDiplMail becomes empty when another term is set, because the student
  // has not been told of that one yet.
  const Item end = In(gbKonecStud("Ukončení studia, diplom a promoce"), {
    Lines({
      { LSArcPrijmeni("Příjmení při ukončení"), EditSArcPrijmeni, LSArcJmeno("Jméno při ukončení"), EditSArcJmeno },
      { LSArcTitul("Titul před jménem"), EditSArcTitul, Row({ LSArcTitulZa("za"), EditSArcTitulZa }),
        LSArcPohl("Pohlaví při ukončení"), Coded(editSArcPohl, cbSArcPohl) },
      { LSDipl("Číslo diplomu"), EditSDipl, LSDiplM("Číslo v matrice"), EditSDiplm },
      { LSDDipl("Promoce"), EditSDDipl, TSIdDipl, Row({ LSIdDiplKdy, LSIdDiplKde }), LSIdDipl("Termín promoce"),
        EditSIdDipl, chbSDiplNe("Nezúčastní se"), LSDiplNe },
      { LSDDiplPredan("Diplom předán"), EditSDDiplPredan, Row({ LSDDiplOdebran("odebrán"), EditSDDiplOdebran }),
        LSDTiskPromoce("Pozvánka vytištěna"), EditSDTiskPromoce,
        Row({ LSDIdDiplMail("info studentovi"), DBTSDIdDiplMail }) },
      { LSKonecRigo("Ukončení rigoroza"), Coded(EditSKONECRIGO, cbSKonecRigo),
        chbSNeVedouciRigo("Bez vedoucího rigorózní práce") },
      { LSDiplRodnePrij("Rodné příjmení na diplomu"), In(panelSDiplRodnePrij, { rgSDiplRodnePrij }) },
      { LDatTiskKdy("Rozhodnutí vytištěno"), Row({ LDatTisk }) } }) });

  // The list gives the order from top to bottom, and the closing Spring takes up the spare height,
  // so the groups stay together at the top. PanelDiplObor is separate from the diploma data below
  // it and can be hidden without them.
  return In(TSStudium("Studium"),
            { In(sbStudium,
                 { In(PanelPozn, { notes }), In(PanelUcit, { teachers }), In(PanelVZP, { plan }),
                   In(PanelSplnil, { obligations }), In(PanelDiplObor, { diploma }), In(PanelKonecStud, { end }),
                   Spring }) });
}
