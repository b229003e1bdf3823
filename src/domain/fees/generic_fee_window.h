// "Detail poplatku": the fee detail of all installations but the university's own, and of every copy of a fee. A fee
// has up to two instalments in its own row. generic_fee_rules holds what happens while it is edited.
#pragma once
#include "domain/fees/fee_detail_window.h"

struct TFPopEdit : FeeDetailWindow {
  UI(TOraQuery, QPlatby)
  DataSource dsPlatby{ &QPlatby };
  UI(TPanel, pStred)
  UI(TGroupBox, gbSplatka1, gbSplatka2, gbVratka, gbPoznamka)
  UI(TLabel, LvyrozumeniT, LUhrazeno, LDUhrazeno, LXBanID, Lnevraceno)
  UI(TDBText, dbPident, dbZalozena)
  UI(TDBEdit, DBsplatka1, DBlastTisk1, DBtiskPod1, DBbanid1)
  UI(TDBEdit, DBsplatka2, DBsplatnostr2, DBzadostdo2, DBodpoveddo2, DBtisk2, DBrozhOdes2, DBrozhDoru2, DBlastTisk2,
     DBtiskPod2, DBsplaceno2, DBevidovano2, DBvyzvaCJ2, DBvyzvaOdes2, DBvyzvaDoru2, EditSpStav2, EditSpTyp2, DBbanid2)
  UI(TDBEdit, DBaVznik, DBaPlatnostod, DBaPlatnostdo, DBEdit1, DBEdit2)
  UI(TDBEdit, DBvrCastka, DBvrZalozena, DBvrVznik, DBvrVraceno)
  UI(TComboBox, cbSpStav2, cbSpTyp2)
  UI(TDBMemo, DBPoznamka, dbPoznamkaU)
  UI(TButton, bZrus1, bZrus2, bZrusX)

  explicit TFPopEdit(const FeeDetailRequest& request);
  bool Save() override;

 private:
  // generic_fee_window
  Item Head();
  Item FirstInstalment();
  Item SecondInstalment();
  Item OtherFee();
  void CopyFee();
  void StartNewFee();
  void ShowPayments();
  void ShowKind();
  void ApplyEditRights();
  bool Kontrola();
  bool MayBeSavedHere();
  static bool BelongsToProgram(const QString& type);
  void Store(QStringList& notes);
  bool IsOtherKind() override;
  bool MayBegin(const QString& type) override;
  void FeeReread() override;

  // generic_fee_rules
  void ConnectRules();
  void FollowType();
  void CheckEnabled() override;
  void FillPrice();
  void FollowPaidDate(const QString& instalment);
  void FollowRefundDay();
  void CancelPairing(const TComponent* button);

  bool linksCancelled_ = false;  // they go with the save
  bool pairingCleared_ = false;
};
