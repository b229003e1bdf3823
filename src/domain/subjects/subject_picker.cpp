#include "domain/subjects/subject_picker.h"

#include "domain/codelists/code_list_picker.h"

bool ChooseSubjects(QStringList& subjects, const SubjectChoice& choice) {
  PickerRequest request;
  request.Table = "POVINN";
  request.Faculty = choice.Faculty;
  request.Browsing = true;
  request.OffersChoice = choice.Mode != 'R';
  request.Selected = &subjects;
  return ShowCodeListPicker(request) && request.OffersChoice;
}
