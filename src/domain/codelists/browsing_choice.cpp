#include "domain/codelists/browsing_choice.h"

#include "domain/codelists/code_list_picker.h"

bool PickCodeBrowsing(BrowseChoice& choice) {
  PickerRequest request;
  request.Table = choice.Table;
  request.Faculty = choice.Faculty;
  request.Caption = "Výběr z číselníku " + choice.Caption;
  request.Browsing = true;
  request.Selected = &choice.Codes;
  return ShowCodeListPicker(request);
}
