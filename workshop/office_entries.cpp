// What the clerk types where the defaults of a window do not do: in alphabetical order of the windows.
#include "workshop/office_hand.h"

// FillIn takes every row whose window matches and whose command is empty or the current one, in
// the order of this table, and joins them into one text. For MHromPrilSchval the window
// FOknoVyberHodnot thus gets eKod=ZIV and then eKod=DSS, and the later one stays. A row for one
// command therefore adds to the general row and does not replace it. Typing stops once the window
// has closed, so whatever stands behind a closing button is dropped. Rows with an empty window are
// typed by OfficeCopy::Run before the command is pressed.
const std::vector<OfficeEntry>& OfficeEntries() {
  // A name that the window does not have makes Type throw an Error, so a component that is renamed
  // in its window has to be renamed here too.
  static const std::vector<OfficeEntry> entries = {
    { "", "FDruh_new", "editDStupr=01.09.2025" },
    { "", "FEAbs", "EditSDStav=11.12.2026; EditSCVyslSZ=2" },
    { "", "FESPrezkumy", "EditOBDRZENO=21.12.2026" },
    { "", "FEmail", "ESub=Zápis do zimního semestru; msg=Přijďte prosím v úředních hodinách." },
    { "", "FHromAbsCZV", "eSDStav=21.12.2026; eSCVyslSZ=2" },
    { "mHromKonecStaz", "FHromAbsCZV", "eSDStav=21.12.2026" },
    { "", "FHromElPodpis", "btn2" },
    { "", "FHromNelzePr", "chbNelze=A; eDuvod=Nedostatečná kapacita" },
    { "", "FHromPlan", "chbPrepsat=A" },
    { "", "FHromSablony", "tvPredpisy=01-; bVyplnovat" },
    { "", "FHromStavX", "rgStav=0; chbStav=A; chbDatum=A; eDatum=21.12.2026" },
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
    { "", "FOknoVyberHodnot02", "editTypSouhl=FOTO; rgStav=2" },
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
    { "", "FZkGener", "RGudaje=předměty k zápisu zadané souborem; bSoubor2" },
    { "", "FZkMazat", "EPovinn=NEM11; RGco=2" },
    { "BPopNew", "FPopEditVQ", "TYP=XKURZ; bXDejCastku" },
    { "MCistBody", "FUBImpo", "eCastZk=MAT" },
    { "MCistBodyProt", "FUBImpo_Prot", "rgZk=0; rgCast=0" },
    { "MHromGener", "FPopHrom", "CBtyp=uznání; BGener" },
    { "MHromPrilSchval", "FOknoVyberHodnot", "eKod=DSS" },
    { "MImport1PisemnostiVybranymUch", "ImportPisemnotiTevor", "cbbTyp=INFOR; btnFile" },
    { "MImportBodyProt", "FUBImpo_Prot", "rgZk=0" },
    { "MImportZeSlozky", "ImportPisemnotiTevor", "cbbTyp=INFOR; btnFile" },
    { "MNezpracovanaPodatelna", "FESPrezkumy", "cbTyp=0" },
    { "MPoplParovani", "FParovaniVQ", "dbPoplatky=3; rgDohledej=spec. symb.; bHledejP; bSparuj; BKonec" },
    { "MPosunZk", "", "TSZkousky; GZkous=1; GZkous!" },
    { "MStEdit", "FStudent", "MemoSPOZN=Přinesl potvrzení" },
    { "MStNovy", "FStudent",
      "EditSDSTUPR=21.12.2026; EditSROKP=2026; EditSSTAV=S; editSDStav=21.12.2026; EditSSkr=2026; EditSRoc=1; EditSFINANCE=1; EditSVzdPredch=K" },
    { "MStNovy", "FStudos",
      "EditOPrijmeni=Novák; EditOJmeno=Jan; EditOUlice=Husova; EditOCPori=1; EditOMesto=Liberec; EditOPsc=46001; EditOObec=563889; EditOKrok=3505" },
    { "MTiskRozh", "FRozhOK", "chbNekontrolovatDS=A; btnPDF" },
    { "MZkDel", "", "TSZkousky; GZkous=1; GZkous!" },
    { "MZkNovaPredm", "FChybyZapisu", "BZapsat" },
    { "MZkNovaPredm", "FZkouskyMemo", "Memo1=FIL11; BOKNeukazovat" },
    { "MZkVyplnovani", "FHromZk2", "GZk=0; GZk.ZKVYSL=2; GZk.ZKDATUM1=21.12.2026; BZmiz" },
    { "", "PrSemEdit", "RGSem=0" },
    { "", "formUniDotaz", "btnOK" },
    { "", "frmTiskVyzvy", "btnPDF" },
    { "mniHromZmenaReferenta", "FNum", "EZacKod=REFP9; BVyber" },
    { "mniHromadnimportpsemnostizesloky1", "ImportPisemnotiTevor", "cbbTyp=ROZUP; btnFile" },
    { "mniHromadntisknhledu1", "frmTiskVyzvy", "eProdekanVL=Jan Malý; btnTisk" },
    { "mniImportjednpsemnostivybranmstudentm1", "ImportPisemnotiTevor", "cbbTyp=ROZUP; btnFile" },
    { "mniSoloZmenaReferenta", "FNum", "EZacKod=REFP9; BVyber" },
  };
  return entries;
}

// Beside a person of the list one of another faculty, and one whose file is closed.
const std::vector<OfficeFile>& OfficeFiles() {
  // MakeFiles writes all rows of the running command in this order; an open dialog gets all of
  // them as Files and the first as FileName. MImportZeSlozky therefore puts four documents into
  // the folder. The names for the two folder imports begin with the type that OfficeEntries
  // chooses for the same command, INFOR or ROZUP, so change the two tables together. The text of a
  // .txt or .csv row is written byte for byte, with the \r\n line ends that it has here.
  static const std::vector<OfficeFile> files = {
    { "MCistBody", "body.txt", "27009001;41\r\n27009003;42\r\n27009006;43\r\n" },
    { "MCistBodyProt", "body.txt", "27009001;41\r\n27009002;42\r\n27009006;43\r\n" },
    { "MCistOKOdp", "klic.csv", "1;1;7;4;x\r\n1;2;8;1;\r\n" },
    { "MHromGenerZk", "predmety.csv", "9001;2026;2;FIL11;2\r\n9003;2026;2;FIL11;1\r\n9005;2026;2;FIL11;2\r\n" },
    { "MImport1PisemnostiVybranymUch", "informace.pdf", "Informace" },
    { "MImportDat", "terminy.csv",
      "ID;termín\r\n9001;15.6.2027 9:00\r\n9003;15.6.2027 9:00\r\n9006;15.6.2027 9:00\r\n" },
    { "MImportDatStud", "kruhy.csv", "ID;kruh\r\n9001;71\r\n9003;72\r\n9004;73\r\n" },
    { "MImportZeSlozky", "INFOR_U-9001_a.pdf", "Informace 1" },
    { "MImportZeSlozky", "INFOR_U-9003_a.pdf", "Informace 2" },
    { "MImportZeSlozky", "INFOR_U-9006_a.pdf", "Informace 3" },
    { "MImportZeSlozky", "INFOR_U-9012_a.pdf", "Informace 4" },
    { "MNacteniSouboruPR", "27009001.pdf", "Podklad" },
    { "mniHromadnimportpsemnostizesloky1", "ROZUP_S-9001_a.pdf", "Rozhodnutí 1" },
    { "mniHromadnimportpsemnostizesloky1", "ROZUP_S-9003_a.pdf", "Rozhodnutí 2" },
    { "mniHromadnimportpsemnostizesloky1", "ROZUP_S-9004_a.pdf", "Rozhodnutí 3" },
    { "mniImportjednpsemnostivybranmstudentm1", "rozhodnuti.pdf", "Rozhodnutí" },
  };
  return files;
}

// Gives the number of the record that a command has to stand on. OfficeCopy::Run takes 0 as the
// sign to leave the list where it is, so 0 cannot serve as the number of a record. MStAbsolv gives
// 9022, while MStEdit is not in the table and gives 0.
int RecordFor(const QString& command) {
  // The lookup distinguishes upper and lower case, so mOdmenyS and MStipDetail have to be spelled
  // exactly like the components.
  static const QHash<QString, int> records = {
    { "MStAbsolv", 9022 },      { "mOdmenyS", 9010 },       { "mniDoktStudPrijem", 9010 }, { "MStipDetail", 9010 },
    { "mSDDiplOdebran", 9007 }, { "MTisk1PozvProm", 9022 }, { "MStKupony", 9008 },
  };
  // An unknown key yields a default int, which is the 0 that the caller tests, and adds nothing to
  // the table.
  return records.value(command);
}
