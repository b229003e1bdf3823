// The window "Popis studentské práce", for the files that make it up; everybody else calls EditThesis. Its fields are
// bound to the thesis's row, except the titles, topics and annotation, which go into the row when it is saved.
#pragma once
#include "domain/theses/thesis_annotation.h"
#include "domain/theses/thesis_assignment_rules.h"
#include "domain/theses/thesis_editor.h"
#include "platform/ui/bound_controls.h"
#include "shell/base_window.h"
#include "shell/grid_classes.h"

// One window serves a new thesis, a copy and an existing one, and opening_ tells which. Its parts
// share the row in Q1Dipl and the private fields below, so a change to either reaches the loading,
// checking and saving methods alike. Bound controls write to the row while the user types, whereas
// the TMemo and plain TEdit controls hold text of their own that has to be carried over.
struct TDiplEdit : TVanteroForm {
  // Keep the queries declared ahead of the data sources that take their addresses: members are
  // destroyed in reverse order, so each source goes before its query.
  UI(TOraQuery, Q1Dipl, qPrilohy)
  DataSource SDipl{ &Q1Dipl }, dsPrilohy{ &qPrilohy };

  UI(TLabel, pArchiv, LDNeverejne, LDExcelentni, LDKdo, LDDT)
  UI(TPageControl, pcDipl)
  UI(TTabSheet, tsPrace, tsUdaje)
  UI(TButton, bDiplZadost, BtnOK, BtnCancel, btnZmiz)

  // The tab "Práce"
  UI(TLabel, LDID, LSkr, LDTyp, LDFak, LDStudent, LSVyJazyk, LDUstav, LDUstav2, LDObor, LDNObor, LDFST, LDFinanceDok)
  UI(TDBEdit, edDID, eDSkR, eDTyp, eDFak, eDJazyk, eDUstav, eDUstav2, eDObor, eDNobor, eDFST, eDFinanceDok)
  UI(TEdit, eDStudent, eUstav, eUstav2, eObor, eNObor, edVS)
  UI(TComboBox, cbDTyp, cbDFak, cbDJazyk, cbDFST, cbDFinanceDok, cbDJazykOrig)
  UI(TSpeedButton, btUstav, btUstav2, btObor, btNObor)
  UI(TRadioGroup, rgDZamek)
  UI(TLabel, LDNazev, LDCNazev, LDANazev, LDPNazev, LDTema, LDCTema, LDATema, LDuplNazev, LUpozorneni)
  UI(TMemo, eDNazev, eDCNazev, eDANazev, eDPNazev, eDTema, eDCTema, eDATema)
  Numbered<TLabel, 3> editDNAZEV{ "editDNAZEV" }, editDCnazev{ "editDCnazev" }, editDAnazev{ "editDAnazev" },
      editDPnazev{ "editDPnazev" }, LDN{ "LDN" }, LDCN{ "LDCN" }, LDAN{ "LDAN" }, LDPN{ "LDPN" };
  UI(TLabel, LDJazykOrig, LDRozsah, LDPocetN, LDCzvGarant)
  UI(TDBEdit, eDJazykOrig, eDRozsah, eDPocetN, eDCzvGarant)
  UI(TLabel, LDVedouci, LDVedouci2, LDOponent, LDOponent2, LDOponent3, LDOponent4, LDKonzult1, LDKonzult2, LDKonzult3)
  UI(TDBEdit, eDVedouci, EDVEDOUCI2, eDOponent, eDOponent2, eDOponent3, eDOponent4, eDKonzult1, eDKonzult2, eDKONZULT3)
  UI(TEdit, eVedouci, EVedouci2, eOponent, eOponent2, eOponent3, eOponent4, eKonzult1, eKonzult2, eKonzult3, eCzvGarant)
  UI(TSpeedButton, btVedouci, BTVedouci2, btOponent, btOponent2, btOponent3, btOponent4, btKonzult1, btKonzult2,
     btKonzult3)
  UI(TLabel, LVedouci, LVedouci2, LOponent, LOponent2, LOponent3, LOponent4, LKonzult1, LKonzult2, LKonzult3)
  UI(TSpeedButton, btMailOponent, btMailOponent2, btMailOponent3, btMailOponent4)
  UI(TLabel, LDMailOponent, LDMailOponent2, LDMailOponent3, LDMailOponent4)

  // The tab "Další údaje"
  UI(TMemo, mAnotace, mErrAutor)
  UI(TRadioGroup, RGanotace, rgDZaver)
  UI(TGroupBox, gbDatum, pObhajoba, gbPrilohy)
  UI(TLabel, LDDVypsano, LDDPrihlasen, LDDZadano, LDDPotvrzeno, LDDTermin, LDTisk, LDElektronicke, LDUspech)
  UI(TDBEdit, eDDVypsano, eDDPrihlasen, eDDZadano, eDDPotvrzeno, eDDTerminOdevzdani, edDOdevzdaniTisk,
     edDOdevzdaniElektronicke, edDUspech)
  UI(TDBCheckBox, chbOdevzdalVse, chbOdevzdalVTerminu, chbPozvat)
  UI(TLabel, LDObhajoba, LDMistn, LDDPozvanka, LDPredseda, LDPoznRefer, LDUrkund, LDNedokonceni, LDDNedokonceni)
  UI(TDBEdit, edDObhajoba, eDMistn, eDDPozvanka, eDPredseda, eDUrkund, eDDNEDOKONCENIDUVOD)
  UI(TDBMemo, eDPoznRefer)
  UI(TEdit, ePredseda, eDNedokonceniDuvod)
  UI(TSpeedButton, btPredseda)
  UI(TDBGrid, dbgPrilohy)
  UI(TLabel, LPocetPriloh0, LPocetPriloh, LPrilohaPozor, LErr)
  UI(TPanel, pErrAutor)
  UI(TButton, btnUlozPrilohu)

  int Saved = 0;  // the key, once the thesis is stored

  // If this throws, ~TDiplEdit does not run and only the members already built are destroyed, so
  // nothing acquired in the constructor may rely on that destructor for its release.
  explicit TDiplEdit(const ThesisOpening& opening);  // throws when the thesis cannot be read
  ~TDiplEdit() override;

 private:
  // Ties together the controls that one person occupies, so that the same code can serve each
  // role. The members are references into the window: a copied Person still means the same
  // controls, and none may outlive the window.
  struct Person {
    TDBEdit& Code;
    TEdit& Name;
    TSpeedButton& Picker;
    TLabel& Locked;  // " ? ", whose hint says why the person must stay
    QString Item;    // in messages
  };
  // Opponents have a mail button and a label for it on top of what each Person has.
  struct Opponent {
    Person Who;
    TSpeedButton& Mail;
    TLabel& Mailed;
  };
  // Parts and Lengths refer to the window's own label sets, three labels each, so changing them
  // through a copied Title changes what the user sees. Column names the field of the row that
  // belongs to the memo.
  struct Title {
    TMemo& Memo;
    QString Column, Item;
    Numbered<TLabel, 3>& Parts;
    Numbered<TLabel, 3>& Lengths;
  };
  // Builds a new list at each call, and the lists hold no state of their own. They hand out
  // writable references to controls, which is why these methods are not const.
  std::vector<Person> Persons();  // two supervisors, four opponents, three consultants
  std::vector<Opponent> Opponents();
  std::vector<Title> Titles();
  // Reads the row and not the controls. For a title, topic or annotation that the user has just
  // changed it therefore gives the earlier text until the row is filled.
  QString Now(const char* column) { return Q1Dipl[column].Text(); }
  bool IsType(const char* letters);
  // A copy counts as new although opening_.Thesis then holds a positive key, that of the thesis it
  // was opened with.
  bool IsNew() const { return opening_.Thesis <= 0 || opening_.Copy != ThesisCopy::None; }
  // Opened with thesis 120 and ThesisCopy::None this gives 120; with another kind of copy it gives
  // 0, so the source cannot be mistaken for the thesis being written. It stays 0 even after a new
  // thesis is stored, and the key is then in Saved.
  int Key() const { return IsNew() ? 0 : opening_.Thesis; }
  int Study() { return Q1Dipl["DIDENT"].AsInt(); }
  // The first choice has index 0 and no choice has -1; both mean not assigned.
  bool IsAssigned() const { return rgDZamek.ItemIndex() > 0; }

  // thesis_window.cpp
  Item ThesisPage();
  Item DetailsPage();
  void SetUpControls();
  void ConnectHandlers();
  void ShowHandInBoxes();
  void chbPozvatClick(TComponent*);

  // thesis_record.cpp
  void LoadThesis();
  void LoadStudent();
  void ShowState();
  void BindCodeLists();
  void BindSupervisor();
  void LockFields();
  bool Blokace();
  void BtnOKClick(TComponent*);
  void FillRow();
  void StoreThesis();
  void EmailZverejnenaPozvanka();

  // thesis_checks.cpp
  bool CheckThesis();
  bool CheckTitle();
  bool CheckPersons();
  bool CheckFields();
  bool CheckFormOfStudy();
  bool CheckDates();
  bool CheckDefence();
  bool CheckOrderOfDates();
  bool CheckYearsOfDays();
  bool CheckHandInDatesForDefence();
  bool CheckDefenceAfterAssignmentGap();

  // thesis_copies.cpp
  void PrepareCopy(Dataset& source);
  void PrepareRigorousCopy(Dataset& source);
  void TakeStudyTeachers();
  bool FinishRigorousCopy();

  // thesis_titles.cpp
  void LoadTitles();
  void ShowTitleParts();
  void FollowLanguage();
  void UpdateTitleEditability();
  void ShowTypeFields();
  bool MarkDuplicateTitle();
  void StoreTitles();
  void RGanotaceClick(TComponent*);
  void ApplyWlangCaptions();

  // thesis_documents.cpp
  void LoadThesisFiles();
  void LoadFileAuthorErrors();
  void btnUlozPrilohuClick(TComponent*);
  void ApplyPersonRemovability();
  void SetUpOpponentMails();
  void LoadOpponentMailDate(const Opponent& opponent);

  // Constant for the life of the window, so IsNew and Key give the same answer before and after
  // saving.
  const ThesisOpening opening_;
  // The flags from here to wasPublished_ begin as false and say nothing about the thesis until its
  // record has been read.
  bool readOnly_ = false;
  bool topicUsed_ = false;
  bool secondSupervisor_ = false;    // the study may have one
  bool electronicEditable_ = false;  // the office only corrects the date that the student's upload set
  bool printedCopyRequired_ = false;
  bool wasPublished_ = false;
  struct {
    QString Person, Programme, Field1, Field2, DiplomaField, Form;
  } student_;
  DiplomaField diplomaField_;            // what the last check found
  QString testedTitle_, titleLanguage_;  // the main title is that of this language
  ThesisAnnotation annotation_, storedAnnotation_;
  size_t shownPart_ = 0;
};
