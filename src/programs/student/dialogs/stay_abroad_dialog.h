// Edits one request for a stay abroad. Two of its buttons also hand the stay over to the caller, who carries its
// beginning or its end into the study.
#pragma once

struct StayRequest {
  int Id = 0;  // 0 = a new one
  int Study = 0, Person = 0;
  QString State = {};     // of the study: V when one of its states is
  bool StudyRuns = true;  // else the stay cannot begin
  bool MayEdit = true;
  bool StudyIsEdited = false;  // nothing is handed over then
};

struct SavedStay {
  int Id = 0;
  QString Type = {}, Country = {}, Note = {};
  QDate From = {}, To = {};  // the actual days where they are known, else the planned ones
  bool Begins = false, Ends = false;
};
std::optional<SavedStay> EditStayRequest(const StayRequest& request);  // none = nothing was saved
