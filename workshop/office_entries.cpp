// What the clerk types where the defaults of a window do not do: in alphabetical order of the windows.
#include "workshop/office_hand.h"

const std::vector<OfficeEntry>& OfficeEntries() {
  static const std::vector<OfficeEntry> entries = {
    { "", "FDruh_new", "editDStupr=01.09.2025" },
    { "", "FEAbs", "EditSDStav=11.12.2026; EditSCVyslSZ=2" },
    { "", "FESPrezkumy", "EditOBDRZENO=21.12.2026" },
    { "", "FEmail", "ESub=Zápis do zimního semestru; msg=Přijďte prosím v úředních hodinách." },
    { "", "FHromAbsCZV", "eSDStav=21.12.2026; eSCVyslSZ=2" },
    { "mHromKonecStaz", "FHromAbsCZV", "eSDStav=21.12.2026" },
    { "", "FHromElPodpis", "btn2" },
    { "", "FHromNelzePr", "chbNelze=A; eDuvod=Nedostatečná kapacita" },
    { "", "FHromSablony", "tvPredpisy=01-; bVyplnovat" },
    { "", "FHromStavX", "rgStav=0; chbStav=A; chbDatum=A" },
    { "", "FHromStud2", "Tdtto" },
    { "", "FHromZadostVysl", "eTypKod=P; eVysledekKod=S; mOduvodneni=Vyhovuje se." },
    { "", "FHromZastavPr", "eDatum=21.12.2026; eDuvod=P" },
    { "MHromVyplnovani", "FHroDtto", "Ekruh=77" },
    { "", "FImatrHrom", "BVyber" },
    { "", "FImatrHromStud", "BVyber" },
    { "", "FKruh", "Ekruh=101; Epocet=20" },
    { "", "FKvenor", "RGCo=0; RGKam=0" },
    { "", "FObDat", "eDatum=21.12.2026" },
    { "MHromObor", "FObDat", "eDatum=21.12.2026" },
    { "", "FOknoVyberHodnot", "eKod=ZIV" },
    { "", "FOknoVyberHodnot02", "editTypSouhl=1; rgStav=2" },
    { "", "FPjNDatum", "EDatum=21.12.2026" },
    { "", "FPopEditVQ", "CBtyp=0" },
    { "", "FPopHrom",
      "CBtyp=sportovní; EMenaText=CZK; EVznik=21.12.2026; ESplatnost=31.01.2027; EPlatiOd=01.10.2026; EPlatiDo=30.09.2027; ECena=500; EditRok=2026; BGener" },
    { "", "FPozvFF", "btnPDF" },
    { "", "FPromoceHrom", "BVyber" },
    { "", "FPublikace", "cbPUTyp=0; MemoPUNAZEVCAST=Studie" },
    { "", "FRC", "eFidKod=1; eRC=0512101018" },
    { "", "FRokySemestry", "chbVse=A" },
    { "", "FRozhOK", "btnPDF" },
    { "", "FSms", "mText=Zápis je v pondělí." },
    { "", "FStPrumB", "RGCo=0; RGKam=0" },
    { "", "FUchKruh", "Ekruh=7; Epocet=20" },
    { "", "FUchPrij", "ePocet=5" },
    { "", "FZkGener", "RGudaje=7" },
    { "", "FZkMazat", "EPovinn=NEM11; RGco=2" },
    { "MHromGener", "FPopHrom", "CBtyp=uznání; BGener" },
    { "MStEdit", "FStudent", "MemoSPOZN=Přinesl potvrzení" },
    { "MStNovy", "FStudent",
      "EditSDSTUPR=21.12.2026; EditSROKP=2026; EditSSTAV=S; editSDStav=21.12.2026; EditSSkr=2026; EditSRoc=1; EditSFINANCE=1; EditSVzdPredch=K" },
    { "MStNovy", "FStudos",
      "EditOPrijmeni=Novák; EditOJmeno=Jan; EditOUlice=Husova; EditOCPori=1; EditOMesto=Liberec; EditOPsc=46001; EditOObec=563889; EditOKrok=3505" },
    { "", "PrSemEdit", "RGSem=0" },
    { "", "formUniDotaz", "btnOK" },
    { "", "frmTiskVyzvy", "btnPDF" },
  };
  return entries;
}

int RecordFor(const QString& command) {
  static const QHash<QString, int> records = {
    { "MStAbsolv", 9022 },      { "mOdmenyS", 9010 },       { "mniDoktStudPrijem", 9010 }, { "MStipDetail", 9010 },
    { "mSDDiplOdebran", 9007 }, { "MTisk1PozvProm", 9022 }, { "MStKupony", 9008 },
  };
  return records.value(command);
}
