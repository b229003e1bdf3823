/*
 * Opens the code list picker in browsing mode and hands it a pointer to the caller's codes, so the
 * selection is made in the caller's own list.
 */
#include "domain/codelists/browsing_choice.h"

#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/codelists/code_list_picker.h"

bool PickCodeBrowsing(BrowseChoice& choice) {
  PickerRequest request;
  request.Table = choice.Table;
  request.Faculty = choice.Faculty;
  request.Caption = "Výběr z číselníku " + DefaultIfEmpty(choice.Caption, CodeListTitle(choice.Table).trimmed());
  request.Browsing = true;
  request.Selected = &choice.Codes;
  request.Adds = choice.Adds;
  return ShowCodeListPicker(request);
}
