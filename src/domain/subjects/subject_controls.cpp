/*
 * Prepares the controls shared by the subject windows: the constructor ties them to columns and
 * sets their choices, and the other methods return pieces of layout which the window places in its
 * own body. Connecting them to a dataset is left to the window.
 */
#include "domain/subjects/subject_controls.h"

#include "shell/organisation_settings.h"

bool ShowsFacultyAttributes() { return AtInstallation(Settings().FacultyAttributeInstallation); }

void BindAttribute(TDBCheckBox& box, const QString& column) {
  // Unticking the box stores an empty value, not a letter for "no".
  box.DataField = column;
  box.ValueChecked = "T";
  box.ValueUnchecked = {};
}

SubjectControls::SubjectControls() {
  EditPOVINN.SetReadOnly(true);
  EditPOVINN.SetWidth(110);
  RGSemZac.DataField = "VSEMZAC";
  RGSemZac.SetItems({ "zimním ", "letním", "v obou" });
  RGSemZac.Values = { "1", "2", "3" };
  RGSemZac.SetColumns(3);
  RGSemPoc.DataField = "VSEMPOC";
  RGSemPoc.SetItems({ "1", "2" });
  RGSemPoc.SetColumns(2);
  for (TDBEdit* number : { &EditVROZSAHPR1, &EditVROZSAHCV1, &EditV1BODY, &EditV1EBODY, &EditVROZSAHPR2,
                           &EditVROZSAHCV2, &EditV2BODY, &EditV2EBODY }) {
    number->SetWidth(44);
  }
  // Captions go by position, and a missing or empty one is replaced by the number of the box:
  // "Lab;;Sport" gives Lab, 2, Sport, 4, 5.
  const QStringList captions = Settings().FacultyAttributeCaptions.split(';');
  for (int at = 0; at < kFacultyAttributes.size(); ++at) {
    // The number of a box is its position in the list, not the number in the column name: box 5
    // belongs to PATRRES6.
    BindAttribute(ChBAtribut[at + 1], kFacultyAttributes[at]);
    ChBAtribut[at + 1].SetText(captions.value(at).isEmpty() ? QString::number(at + 1) : captions[at]);
  }
  PanelAtributy.SetVisible(ShowsFacultyAttributes());
}

Item SubjectControls::Names() {
  return Lines({
      { Label("Kód"), Row({ EditPOVINN, Spring }) },
      { Label("Název"), EditPNAZEV },
      { Label("Anglický název"), EditPANAZEV },
  });
}

Item SubjectControls::Semesters() {
  return Row({ Fill(RGSemZac(" Předmět začíná v semestru ")), Fill(RGSemPoc(" Kolik má semestrů ")) });
}

// Any number other than 1 gives the controls of the second semester.
Item SubjectControls::Extent(int semester) {
  const bool first = semester == 1;
  return Row({ Label("předn."), first ? EditVROZSAHPR1 : EditVROZSAHPR2, Label("cvič."),
               first ? EditVROZSAHCV1 : EditVROZSAHCV2, Label("body"), first ? EditV1BODY : EditV2BODY,
               Label("Ekredity"), first ? EditV1EBODY : EditV2EBODY, Spring });
}

Item SubjectControls::Attributes() { return In(PanelAtributy, { Flow(Items(ChBAtribut.begin(), ChBAtribut.end())) }); }
