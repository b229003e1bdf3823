// The tab "Souhlasy" of the person window: what the person has consented to or refused, and since when. A consent
// belongs to the person, to one study or to one faculty, as its type says.
#pragma once
#include "platform/ui/forms.h"
#include "shell/grid_classes.h"

// Is the person told of it by e-mail? States: 1 given, 0 withdrawn, -1 neither.
bool BudeMailSouhlas(bool isNew, int stateBefore, int stateNow);

struct ConsentsTab {  // a base of TFStudos
  UI(TTabSheet, tsSouhlas)
  UI(TOraQuery, qSouhlas)
  DataSource dsSouhlas{ &qSouhlas };
  UI(TDBGrid, gSouhlas)
  UI(TShape, shAktStudium, shExpirovany)
  UI(TGroupBox, pSouhlas)
  UI(TDBEdit, editTypS)
  UI(TEdit, eTypS, eDatumSouhl)
  UI(TBitBtn, bTypS)
  UI(TPanel, pStavSouhl, pDoleSouhl, pOKCancelSouhl)
  UI(TRadioGroup, rgStavSouhl)
  UI(TLabel, LTypS, LDatumS)
  UI(TDBMemo, MemoPopis, MemoAPopis)
  UI(TButton, bTedSouhl, bSmazatSouhl, bOprSouhl, bNovySouhl, bSouhlOK, bSouhlCancel)

  Item ConsentsPage();
  void ConnectConsents();
  void OpenConsents();  // of the window's person
  void NastavTlacitkaSouhlas();

 private:
  QString Binding();  // of the type: O the person, S a study, F a faculty
  void SetUpConsentGrid();
  void ShowConsent();
  void ShowStatement();
  void EditConsent(bool isNew);
  bool CheckConsent();
  bool IsConsentUnique();
  bool TakeStatement();
  void FillConsent();
  void SaveConsent();
  void DeleteConsent();
  void AktualizujQSouhlas(const QString& id, int countBefore);

  int stateBefore_ = -1;
  QString dateBefore_;
  bool mails_ = false;
};

void CalculateConsentTexts(Dataset& consent);  // fills the calculated fields of a row of OpenConsentsOverview
