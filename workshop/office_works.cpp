/*
 * Lists pieces of work as rows of a window, a phrase for the deed, a command and the entries that
 * go with it. The entries follow the notation of OfficeHand::Type but have blanks to be filled in:
 * {day}, {later} and {number} take a value, and {a|b} is a choice. Type itself replaces only
 * "{folder}/" and cuts its text at every semicolon. A choice with semicolons inside, such as the
 * one for MZastaveniRizeni, must therefore be resolved before the text gets there.
 */
#include "workshop/office_works.h"

// Each line of the entries names its window in front, and "before:" holds what is done ahead of
// the command, such as bringing a tab to the front and choosing a row. A choice may stand inside
// another, may have an empty side, as in {Málo bodů|}, and may pick the component as well:
// {UPZPETVZETI|UPMAVADY|UPZRUSENOVPR}={A|N} allows 3 x 2 = 6 entries. "EditSPSTAV=" with nothing
// behind the sign is not idle, for it empties the field. Since Type counts rows around, {number}
// may exceed the length of the grid: 7 in a grid of 3 rows goes to 1.
const std::vector<OfficeWork>& OfficeWorks() {
  // In MZkVyplnovani "GZk=0; GZk=1" follows the typed cells because, with two rows or more, at
  // least one of these moves leaves the row that was edited before BZmiz is pressed. The payment
  // from the bank has no window and no command, and holds SQL in place of entries. Its ID is
  // 50000000000 plus the number of rows, so 3 rows give 50000000003. ACASTKA stands twice among
  // the four amounts, so an even choice pays the exact fee half the time. If the person has no fee
  // with STAV 'S' in CZK, max(ID) is null and nothing is inserted.
  static const std::vector<OfficeWork> works = {
    // ---- studies
    { "FStudent", "interrupts", "MStEdit",
      "FStudent: EditSSTAV=P; EditSPSTAV={1|3}; editSDStav={day}; editSDoStav={later}" },
    { "FStudent", "lets him return", "MStEdit",
      "FStudent: EditSSTAV=S; EditSPSTAV=; editSDStav={day}; editSDoStav={|later}" },
    { "FStudent", "enters that he leaves", "MStEdit", "FStudent: EditSSTAV=Z; EditSZSTAV={1|3}; editSDStav={day}" },
    { "FStudent", "takes the end back", "MStEdit", "FStudent: EditSSTAV=S; EditSZSTAV=; editSDStav={day}" },
    { "FStudent", "corrects the state", "MStEdit",
      "FStudent: EditSSTAV={O|D|R|S}; editSDStav={day}; editSDoStav={|later}" },
    { "FStudent", "enters the next state", "MStEdit",
      "FStudent: {EditSNSTAV={S|O}; editSNPStav=; editSDoNStav=|EditSNSTAV=P; editSNPStav=1; editSDoNStav=30.9.2028}; editSDNStav=1.10.2027; editSNRoc={1|2|3}" },
    { "FStudent", "changes the financing", "MStEdit", "FStudent: EditSFINANCE={1|7}; EditSDFinance={day}" },
    { "FStudent", "changes the place", "MStEdit", "FStudent: EditSVYOBEC={900001|900002}; EditSDVyObec={day}" },
    { "FStudent", "enters the enrolment", "MStEdit", "FStudent: EditSDZapis={day}" },
    { "FStudent", "prepares the next year", "MStPriprava", "" },
    { "FStudent", "advances everybody", "MHromPostup", "", true },
    { "FStudent", "transfers him", "MStNStupr", "FObDat: eFidKod={1|11|13|4|15}; eDatum={day}" },
    { "FStudent", "graduates him", "MStAbsolv", "FEAbs: EditSDStav={day}; EditSCVyslSZ={1|2}" },
    { "FStudent", "cancels a row of the history", "BHistZrus", "before: TSPrubeh; GHist={number}" },
    { "FStudent", "restores a row of the history", "BHistZpet", "before: TSPrubeh; GHist={number}" },

    // ---- examinations
    { "FStudent", "recognises an examination", "TZkUznat", "before: TSZkousky; GZkous={number}; GZkous!" },
    { "FStudent", "deletes an examination", "MZkDel", "before: TSZkousky; GZkous={number}; GZkous!" },
    { "FStudent", "moves an examination", "MPosunZk", "before: TSZkousky; GZkous={number}; GZkous!" },
    { "FStudent", "enrols subjects", "MZkNovaPredm",
      "before: TSZkousky\nFZkouskyMemo: Memo1={INF101|INF203|BIO104|ANG11|FIL11|TV11|MAT201}; BOKNeukazovat\nFChybyZapisu: BZapsat" },
    { "FStudent", "enters a result", "MZkVyplnovani",
      "before: TSZkousky\nFHromZk2: GZk={number}; GZk.ZKDATUM1={day}; GZk.ZKVYSL={1|2|3|4|-}; GZk=0; GZk=1; BZmiz" },

    { "FStudent", "recomputes what is passed", "MHromZkSplCelk", "", true },
    { "FStudent", "recomputes the conditions of state examinations", "MHromStudPrepocetLhutSZ", "", true },
    { "FStudent", "prepares the next year of all", "MHromPriprava", "FPripr2: ChB1=N; ChBNelze=N", true },
    { "FStudent", "enrols the subjects of a block", "MZkNovaUP", "before: TSZkousky" },
    { "FStudent", "takes over admitted applicants", "MUcha", "FUchStud: ESDStav={day}; BPracuj; BZmiz", true },
    { "FStudent", "checks the obligations", "MStKontrola", "" },

    // ---- fees
    { "FStudent", "makes a fee", "BPopNew", "before: TSPoplatky\nFPopEditVQ: TYP={XROZLOZ|XKURZ}; bXDejCastku" },
    { "FStudent", "makes a fee of its own amount", "BPopNew",
      "before: TSPoplatky\nFPopEditVQ: TYP=XKOPIE; DBxCastka={300|1000|5000}; DBxVznik={day}" },
    { "FStudent", "corrects the amount of a fee", "Bdetail",
      "before: TSPoplatky; GPoplatky={number}\nFPopEditVQ: DBxCastka={200|400|6000}" },
    { "FStudent", "writes a note on a fee", "Bdetail",
      "before: TSPoplatky; GPoplatky={number}\nFPopEditVQ: mPoznamka1=Domluveno po telefonu" },
    { "FStudent", "cancels a fee", "Bdetail", "before: TSPoplatky; GPoplatky={number}\nFPopEditVQ: cbStav={0|1|2|3}" },
    { "FStudent", "cuts a fee in two instalments", "Bna2splatky", "before: TSPoplatky; GPoplatky={number}" },
    { "FStudent", "removes a fee", "bOdstranit", "before: TSPoplatky; GPoplatky={number}" },
    { "FStudent", "pairs payments", "MRucPar",
      "FParovaniVQ: dbPoplatky={number}; rgDohledej=spec. symb.; bHledejP; bSparuj; BKonec" },
    { "FStudent", "cancels the payments of a fee", "MRucPar",
      "FParovaniVQ: cbVyrizene=A; bOmezPop; dbPoplatky={number}; bZrusit; {bFMvse|bFMjeden}; BKonec" },
    { "", "The bank sends a payment of a fee", "",
      "insert into FISPRIJ (ID, FAKULTA, CASTKA, ZNAMENKO, CASTKA_MENA, PRIPSANO, VAR_SMB, SPEC_SMB, NAZEV_UCTU, APAROVAT)"
      " select 50000000000 + (select count(*) from FISPRIJ), nvl(FAKULTA, '90010'), {ACASTKA|ACASTKA|300|ACASTKA + 100}, '+', 'CZK',"
      " trunc(sysdate), VARS, SPECSYMB, 'Plátce', 'A'"
      " from POPLATKY where ID = (select max(ID) from POPLATKY where PIDENT = :KEY and STAV = 'S' and MENA = 'CZK')" },

    // ---- applicants
    { "FUchazec", "enters points", "MStEdit", "FUchazec: EditUZk1={0|10|30}; EditUZk2={5|20}" },
    { "FUchazec", "enters the result", "MStEdit", "FUchazec: EditUVPR={10|20|30|90}; EditUDRozh={|day}" },
    { "FUchazec", "notes the proven education", "MStEdit", "FUchazec: chbUVzdelani={A|N}" },
    { "FUchazec", "stops the procedure", "MZastaveniRizeni",
      "FHromZastavPr: {chbZastav=A; eDatum={day}; eDuvod=P|chbZastav=N; eDatum=; eDuvod=}; BPracuj" },
    { "FUchazec", "says why he cannot be admitted", "MHromNelzePr",
      "FHromNelzePr: chbNelze={A|N}; eDuvod={Málo bodů|}; BPracuj" },
    { "FUchazec", "admits everybody", "MHromPrij", "FUchPrij: eVPR=10; ePocet=99; BPracuj", true },
    { "FUchazec", "makes the decision", "MTisk1Rozh", "FRozhOK: eDatum2={day}; btnPDF" },
    { "FUchazec", "computes refusals anew", "MNepr", "", true },
    { "FUchazec", "ranks the applicants", "MPoradi", "", true },
    { "FUchazec", "approves attachments", "MHromPrilSchval", "FOknoVyberHodnot: eKod={DSS|DVS|ZIV}", true },
    { "FUchazec", "counts what has been handed in", "MHromPrilDodal", "", true },
    { "FUchazec", "makes an admission fee", "bInsertPop", "before: TSPoplatky" },
    { "FUchazec", "pairs payments", "MPoplParovani",
      "FParovaniVQ: dbPoplatky={number}; rgDohledej=spec. symb.; bHledejP; bSparuj; BKonec" },
    { "FUchazec", "deletes unpaid applications", "MHromMazNezaplPrihl", "", true },
    { "FUchazec", "dispatches a document", "FPisemnosti.btnDorucitPis",
      "before: tsPisemnosti; FPisemnosti.gDoruceni={number}" },
    { "FUchazec", "cancels a document", "FPisemnosti.btnStornoPis",
      "before: tsPisemnosti; FPisemnosti.gDoruceni={number}" },
    { "FUchazec", "hands appeals over", "MHromPrezkumPredan", "FHrVypPrez: btnVse; BPredat; BZmiz", true },
    { "FUchazec", "deletes the application", "MStZrus", "" },

    // ---- appeals
    { "FOdvolani", "decides an appeal", "MStEdit",
      "FOdvolani: UPDPRIJETIVESK=1.12.2026; UPREFERENT=00052; UPDVYSLEDEK={{day}|20.12.2026}; UPVYSLEDEK={A|N}; UPZVEREJNIT={A|N}; UIODUVOD=Odvolání bylo posouzeno." },
    { "FOdvolani", "notes a withdrawal or defects", "MStEdit", "FOdvolani: {UPZPETVZETI|UPMAVADY|UPZRUSENOVPR}={A|N}" },
    { "FOdvolani", "makes the decision", "btnPDF", "before: TSioduvod\nfrmTiskVyzvy: eProdekanVL=Jan Malý; btnTisk" },
    { "FOdvolani", "returns the file to the faculty", "MStEdit", "FOdvolani: {UPVRACENONAFAK|UPVRACENONAFAKST}=A" },
  };
  // The table is built at the first call and lives until the program ends, so callers may keep the
  // reference and pointers to its rows.
  return works;
}
