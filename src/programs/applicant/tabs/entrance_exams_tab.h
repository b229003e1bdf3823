// The tab "Zkoušky": the terms of the entrance examination, the points of its parts, and the faculty's own values.
#pragma once
#include "domain/applicants/exam_terms.h"
#include "programs/applicant/tabs/application_fields.h"

// Holds the controls of the exams page as members and hands them out as one finished Item through
// ExamsPage. Like the other tabs it serves as a base of the applicant window, so a member name
// used in two tabs would be ambiguous when reached through the window. The array sizes must agree
// with the loops that build the page.
struct EntranceExamsTab {
  UI(TTabSheet, TSZkousky)
  UI(TScrollBox, sbZkousky)
  UI(TGroupBox, gbTerminy, gbVysledky, gbRezervy)

  // By the number of the term
  Numbered<TDBEdit, kExamTerms> EditUDat{ "EditUDat" }, EditUBud{ "EditUBud" }, EditUMis{ "EditUMis" };
  Numbered<TDBEdit, kExamTerms> EditUKomise{ "EditUKomise" }, EditUPoznDist{ "EditUPoznDist" };
  // Stand in the same row as the bound edits of the room and the committee, but Terms gives them
  // no column.
  Numbered<TEdit, kExamTerms> eUMis{ "eUMis" }, eUKomise{ "eUKomise" };
  Numbered<TBitBtn, kExamTerms> btUMis{ "btUMis" }, btUKomise{ "btUKomise" };
  Numbered<TLabel, kExamTerms> LTerm{ "LTerm" }, LzUKomise{ "LzUKomise" };
  Numbered<TDBCheckBox, kExamTerms> chbUNT{ "chbUNT" };
  Numbered<TSpeedButton, kExamTerms> btTiskZk{ "btTiskZk" }, btProt{ "btProt" };

  // By the number of the part
  Numbered<TLabel, kExamParts> LUZk{ "LUZk" }, LZkTerm{ "LZkTerm" };
  Numbered<TDBEdit, kExamParts> EditUZk{ "EditUZk" };
  Numbered<TDBCheckBox, kExamParts> chbUZkUzn{ "chbUZkUzn" };
  Numbered<TSpeedButton, kExamParts> TDilciZk{ "TDilciZk" };
  // Only parts 1 to 4 have a rank, fewer than the arrays above.
  Numbered<TDBEdit, 4> EditUZkPoradi{ "EditUZkPoradi" };

  Numbered<TLabel, 4> LUBody{ "LUBody" }, LURezC{ "LURezC" };
  Numbered<TDBEdit, 4> EditUBody{ "EditUBody" }, EditURezC{ "EditURezC" };
  Numbered<TLabel, 3> LURezTxt{ "LURezTxt" };
  Numbered<TDBEdit, 3> EditURezTxt{ "EditURezTxt" };
  Numbered<TLabel, 5> LUURez{ "LUURez" };
  Numbered<TDBEdit, 5> EditUURez{ "EditUURez" };
  Numbered<TEdit, 5> eUURez{ "eUURez" };
  Numbered<TBitBtn, 5> btUURez{ "btUURez" };

  // clang-format off
  FIELD(UZkCelkem) FIELD(UZk1Kolo) FIELD(UZk_Poradi) FIELD(UKom) LISTED(UDod)
      // clang-format on
      UI(TDBCheckBox, chbUTerminVerejny)
  UI(TButton, btnEditaceUzkX)
  UI(TSpeedButton, TTestyZobraz, TTestyJM)

  Item ExamsPage();

 private:
  // Each sets up and returns one group box; ExamsPage puts them under each other in this order.
  Item Terms();
  Item Results();
  Item Reserves();
};
