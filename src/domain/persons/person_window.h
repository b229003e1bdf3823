// The window "Evidence": one person with names, addresses, documents, accounts, consents and recognitions of previous
// education. It is the one place where a person is entered. Other windows open it through person_opening_modes.h.
#pragma once
#include "domain/persons/consents_tab.h"
#include "domain/persons/person_pages.h"
#include "domain/persons/person_window_state.h"
#include "domain/persons/recognitions_tab.h"
#include "shell/base_window.h"

struct TFStudos : TVanteroForm, PersonPages, RecognitionsTab, ConsentsTab {
  UI(TOraQuery, QOsoba)
  DataSource dsOsoba{ &QOsoba };
  UI(TOraQuery, QW)  // the application whose data the person takes
  UI(TPageControl, Notes)

  // Beside the tabs
  UI(TPanel, PanelFoto, PFoto, pZmena, pInfoZZZL)
  UI(TImage, Foto)
  UI(TLabel, LMatricni, LSdeleni, LPracuje, LVizovaPovinnost, LRodic, LZdravOmez, LVizum)
  UI(TButton, TRodic, TZdravOmez, TVizum, TUvazky, TPlatby, TStud, TNUcha, TAUcha, TExterniOsData, bKdoKdyLog)
  UI(TDBText, DBTOKdo, DBTODT)
  UI(TLabel, eJmeno, LKdoZZZL, LDTzzzl, LJmenoZZZL)
  UI(TEdit, eEmail, eEmailZZZL)

  // Below them
  UI(TPanel, PanelZmiz, PanelOKCanc)
  UI(TSpeedButton, TPodpora)
  UI(TButton, Bprior, Bnext, BOprava, BOprRC, bRKod, BZmiz, BOK, BCancel)

  QVariantMap eDok = {};         // while an identity document is taken over: columns and their values
  QStringList FieldGroups = {};  // see LoadFieldGroups

  TFStudos();
  ~TFStudos() override;

  // person_window.cpp
  bool OpenQOsoba(const QString& id, bool fromRegistry = false);  // true: there is such a person
  bool HasPerson() { return QOsoba.Active() && !QOsoba.Empty(); }
  QString Now(const char* column) { return QOsoba.Active() ? QOsoba[column].Text() : QString(); }
  bool Editing() const { return QOsoba.Editing() || qSouhlas.Editing() || qUznani.Editing(); }
  int ShowForEdit(TControl* first = nullptr);       // modally, until the edit ends
  void EditDetail(Dataset& rows, TControl& first);  // the same for a consent or a recognition that is in edit
  void ShowCaption(bool known);
  void ShowMarks();  // what the labels beside the photograph say of the person
  void AktualizujZobrDS();
  void ShowParenthoodCount();
  void OsobaNastavColor();

  // person_rights.cpp
  void OsobaNumStart();
  void OsobaNastavPodlePrav(bool all);  // all: also what does not depend on the person
  void SetEditMode(bool editing);

  // person_edit_mode.cpp
  bool BeginPersonEdit();  // PersonState says whom and with what; false: it did not begin
  bool EditPerson();       // begins it and waits for its end; true: the person was saved
  void BOpravaClick(TComponent* sender);
  QString Before(const char* column) const { return GetSavedFieldValue(column, PersonState.Edit.Before); }
  bool Changed(const char* column) { return Before(column) != Now(column); }

 private:
  Item SidePanel();

  void ShowPersonPhoto();
  void ShowRelatedRows();

  void FormKeyDown(KeyStroke& key);
};

inline TFStudos* FStudos = nullptr;  // made on first use
TFStudos& PersonWindow();

// What connects the window's controls, each in the file of its subject.
void ConnectPersonFields(TFStudos& f);
void ConnectPersonTools(TFStudos& f);
void ShowLabelsOfVisibleFields(TFStudos& f);
void CheckPastedText(TFStudos& f, KeyStroke& key);  // swallows the key when the field cannot hold the text

// True: the person may not be edited before the new study or application is saved, which the user is told.
bool RefuseDeferredEdit();
void WarnEmployeeOrStudent(bool cannotChange);  // nothing for other persons
