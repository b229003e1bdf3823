/*
 * Lays out the page with the enrolments, the present state, the results and the coming state of a
 * study. The constructor names the database columns of some controls, and StatePage arranges them
 * all in four groups. Captions are set while the page is built, by calls such as
 * LZapisAkt("Zápis"), so a control taken out of the layout loses its text too.
 */
#include "programs/student/tabs/state_tab.h"

// The column need not follow from the name of the control: txSTermInfo shows STERMOKINFO, with an
// OK inside. Renaming a control therefore leaves its binding alone, while renaming a column has to
// be repeated here.
StateTab::StateTab() {
  editSDoNStav.DataField = "SDONSTAV";
  txSTermInfo.DataField = "STERMOKINFO";
  txSNTermInfo.DataField = "SNTERMOKINFO";
  chbSZaplatil.DataField = "SZAPLATIL";
  chbSPochvalaSP.DataField = "SPOCHVALASP";
  chbSPochvalaSZZ.DataField = "SPOCHVALASZZ";
}

Item StateTab::StatePage() {
  // Row packs several controls into one cell. In the last line the empty label stands in for a
  // caption, so chbSZaplatil is the fourth cell, just as EditSDZadostPoPrer is in the line above.
  const Item enrolment = In(gbZapis("Zápis do studia"), {
    Lines({
      { LZapisAkt("Zápis"), EditSDZapis, TSDZapis, Row({ LSDZapis("do AktSkr") }), LZapisNovy("Zápis do dalšího roku"),
        EditSDNZapis, TSDNZapis, Row({ LSDNZapis("Do AktSkr+1") }) },
      { LZapisLeto("Zápis do léta"), EditSDZapis2, TSDZapis2, Row({ LSDZapis2("do letního semestru") }),
        LSDNTPrer("Po přerušení zapsat do"), EditSDNTPrer },
      { LKontrZapis("Kontrola zápisu"), Row({ txSTermInfo }), LSDZadostPoPrer("Žádost o zápis po přer."),
        EditSDZadostPoPrer },
      { LNahrTermin("V náhradním termínu"), Row({ txSNTermInfo }), Label({}), chbSZaplatil("Zaplatil") } }) });

  const Item state = In(gbStav("Aktuální studijní stav"), {
    Lines({
      { LSStav("Studijní stav"), Coded(EditSSTAV, cbSStav), Row({ LSStavText }), LSDStav("Platí od"), editSDStav,
        Row({ LSDoStav("do"), editSDoStav }) },
      { LSPStav("Důvod přerušení"), Coded(EditSPSTAV, cbSPStav), LSSkr("Akad. rok"), EditSSkr,
        Row({ LSRoc("ročník"), EditSRoc, LSKruh("kruh"), EditSKruh }) },
      { LSZStav("Důvod ukončení"), Coded(EditSZSTAV, cbSZstav), LSDnyPoMaxDoba("Prodloužení max. doby"),
        editSDnyPoMaxDoba, Row({ Label("dní") }) },
      { LSPoStav("Poznámka"), EditSPoStav } }),
    Flow({ bBudeStav("BUDE STAV P, Z"), TPodminka("Podm. vyloučení"), TRozpadStud("Odstudované doby"),
           TMaxDoKdy("Max. doba studia") }),
           Row({ btnOdmenaMaxDo("Odměny školitelům"), LOdmenaMaxDo("do"), edOdmenaMaxDo, Spring }) });

  // chbCVysl is a plain check box, unlike the two database ones beside it, so its tick has to be
  // set by code and does not reach the row by itself. The & in the button's caption makes the r
  // after it the access key.
  const Item results = In(gbCVysl("Výsledek studia"), {
    In(PanelCVysl1,
       { Row({ LSCVyslSZ("Celkový výsledek SZ"), EditSCVyslSZ, chbCVysl("Absolvoval s vyznamenáním"),
               chbSPochvalaSP("Pochvala za studium"), chbSPochvalaSZZ("Pochvala za SZ"), Spring }) }),
    Row({ LSAbsPrum("Průměr"), editSAbsPrum, LSProtokolAbs("Číslo protokolu"), editSProtokolAbs,
          bKontrAbs("Kont&rola údajů pro doklady o absolvování"), Spring }),
    Row({ TSCvyslSZ("Výpočet výsledku SZ"), TSCVysl("Výpočet výsledku studia"), TSVyznDo("Vyznamenání do"), LVyznDo,
          Spring }) });

  // Mirrors the group of the current state with a second set of controls. Enskr is the exception
  // to the bound fields around it: as a plain TEdit it neither loads nor stores a column on its
  // own.
  const Item next = In(gbNstav("NOVÝ studijní stav"), {
    Lines({
      { LSNStav("Nový stav"), Coded(EditSNSTAV, cbSNStav), Row({ LSNStavText }), LSDNStav("Platí od"), editSDNStav,
        Row({ LSDoNStav("do"), editSDoNStav }) },
      { LSNPStav("Důvod přerušení"), Coded(editSNPStav, cbSNPStav), LEnskr("Akad. rok"), Enskr,
        Row({ LSNRoc("ročník"), editSNRoc, LSNKruh("kruh"), editSNKruh }) },
      { LSNZStav("Důvod ukončení"), Coded(editSNZStav, cbSNZStav), LSPoNStav("Poznámka"), EditSPoNStav } }) });

  // The order in this list is the order on the screen. Each group has a panel of its own, so it
  // can be hidden as a whole.
  return In(TSStav("Stav"),
            { In(sbStav, { In(PanelZapis, { enrolment }), In(PanelStav, { state }), In(PanelCVysl, { results }),
                           In(PanelNstav, { next }), Spring }) });
}
