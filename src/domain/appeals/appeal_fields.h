// The components of an appeal: its fields on the tabs "Základní informace" and "Rozhodnutí". Both windows that show an
// appeal consist of them, by way of AppealPages.
#pragma once
#include "shell/grid_classes.h"

// A date of the appeal. It is shown as text, and chosen from a calendar while the appeal is edited.
struct AppealDate {
  TLabel Label;
  TDBEdit Shown;
  TDateTimePicker Picker;
  explicit AppealDate(const QString& column)
      : Label("L" + column), Shown("dbe" + column), Picker("dtp" + column), Column(column.toUpper()) {}
  const QString Column;
};

struct AppealFields {
  UI(TTabSheet, TSzakladni, TSioduvod)
  UI(TScrollBox, sbZakladni, sbRozhodnuti)

  // Its papers
  UI(TGroupBox, gbSpis, gbTerminy, grpVyzvyZI)
  UI(TLabel, LUPID, LUPCJ, LUPPID, LUPREFERENT, LUPSPISOVYZNAK, LUPMISTOULOZENI, LUPPOCETLISTU, LUPCISLOARCHU,
     LUPPOCETPRILOH, LStavSpisu, lblUkazStavSpisu, stVyrazeno, LKdoKdy)
  UI(TDBEdit, dbeUPID, dbeUPCJ, dbeUPPID, dbeUPREFERENT, dbeUPSPISOVYZNAK, dbeUPMISTOULOZENI, DBEdit8, DBEdit9,
     DBEdit10)
  UI(TEdit, ETUPReferent)
  UI(TBitBtn, BTUPReferent)
  UI(TDBCheckBox, dbchkZkontrolovano, chbVracenoNaFak, chbVracenoNaFakSt, chbPrijatDoplnovaci)
  AppealDate AtFaculty{ "UPDPRIJETI" }, AtRectorate{ "UPDPrijetiVESK" }, Dispatched{ "UPDVYPRAVENI" },
      Delivered{ "UPDDoruceni" }, Closed{ "UPDUZAVRENI" }, BackAtFaculty{ "UPDVRACENIFAK" },
      CallDispatched{ "UpdVypravVyzvy" }, CallDelivered{ "UpdDorucVyzvy" };
  UI(TDBRadioGroup, rgUPDoruceno)
  UI(TLabel, LUPODPOVEDDO, LDoruceniRozh)
  UI(TDBEdit, dbeUPODPOVEDDO)

  // Where the decision goes
  UI(TGroupBox, gbKontakt, gbPlnaMoc)
  UI(TLabel, LAdresy, LUPULICE, LUPBYT, LUPPSC, LUPMESTO, LUPSTAT, LEmail, LDatovaSchranka, LVarovaniDS)
  UI(TDBEdit, EUPULICE, EUPBYT, EUPPSC, EUPMESTO, eUPSTAT, dbedtEmail, dbedtDS)
  UI(TEdit, ETUPSTAT)
  UI(TBitBtn, BTUPSTAT)
  UI(TDBCheckBox, chbTrvalaAdresa)
  UI(TDBRadioGroup, DBRGTypOs)
  UI(TLabel, LZastupce, LDatCis, LAdresaZast, LMestoZast, LStatZast, LPSCZast, LIDDS)
  UI(TDBEdit, edZastupce, edDatCis, edAdresa, edMesto, edStat, edPSC, dbedtIDDS)
  UI(TEdit, edStatText)
  UI(TBitBtn, BTUPSTATPM)
  UI(TLabel, LPoznamka)
  UI(TDBMemo, dbmPoznamka)

  // How it was decided
  UI(TGroupBox, GroupBox3, grpZastaveni, dbDuvNe, grpOdvolaniDetail, grpVyzvy)
  UI(TLabel, LUPDVYSLEDEK)
  UI(TDBEdit, dbeUPDVYSLEDEK)
  UI(TDBCheckBox, chbPrijmout, chbZverejnit, chbUplneOduvodneni, chbZpetvzeti, chbMaVady, chbOpozdena, chbNeopravnena,
     chbNeniOdvolani, chbZrusenoRozhodnuti, chbChybiDuvody, chbVyzvaDuvody, chbVyzvaPodpis, chbVyzvaPlnaMoc)

  std::vector<AppealDate*> Dates() {
    return {
      &AtFaculty, &AtRectorate, &Dispatched, &Delivered, &Closed, &BackAtFaculty, &CallDispatched, &CallDelivered
    };
  }

 protected:
  Items PapersAndAddresses();  // of the tab "Základní informace"
  Item DecisionBoxes();        // of the tab "Rozhodnutí"
  void DescribeFields();       // columns, captions that depend on the program, and looks
};
