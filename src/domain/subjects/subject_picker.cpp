#include "domain/subjects/subject_picker.h"

#include "domain/codelists/code_list_picker.h"
#include "shell/not_built_yet.h"

bool ChooseSubjects(QStringList& subjects, const SubjectChoice& choice) {
  PickerRequest request;
  request.Table = "POVINN";
  request.Caption = "Předměty - " + NotBuiltYetText("Výběr podle roku, plánu a filtru");
  request.Faculty = choice.Faculty;
  request.Browsing = true;
  request.OffersChoice = choice.Mode != 'R';
  request.Selected = &subjects;
  return ShowCodeListPicker(request) && request.OffersChoice;
}
