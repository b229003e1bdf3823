// The controls that the window of a subject and that of a foreign subject have in common, bound to a row of POVINN.
#pragma once
#include "platform/ui/forms.h"

inline const QStringList kFacultyAttributes{ "PATRRES1", "PATRRES2", "PATRRES3", "PATRRES4", "PATRRES6" };
bool ShowsFacultyAttributes();  // at this installation

void BindAttribute(TDBCheckBox& box, const QString& column);  // "T" or empty

struct SubjectControls {  // a base of the window
  UI(TDBEdit, EditPOVINN, EditPNAZEV, EditPANAZEV, EditPTEXT1)
  UI(TDBRadioGroup, RGSemZac, RGSemPoc)
  UI(TGroupBox, GBSem1, GBSem2)
  UI(TDBEdit, EditVROZSAHPR1, EditVROZSAHCV1, EditV1BODY, EditV1EBODY)
  UI(TDBEdit, EditVROZSAHPR2, EditVROZSAHCV2, EditV2BODY, EditV2EBODY)
  UI(TPanel, PanelAtributy)
  Numbered<TDBCheckBox, 5> ChBAtribut{ "ChBAtribut" };

  SubjectControls();
  Item Names();
  Item Semesters();
  Item Extent(int semester);  // hours and credits
  Item Attributes();
  bool HasTwoSemesters() const { return RGSemPoc.ItemIndex() == 1; }
};
