// The rows of a code list that belong to one study or application: agreements on stays abroad, the partner schools of
// an inter-university study, and the institutions that took part in the teaching. One window lists, adds and removes
// them.
#pragma once

struct AgreementsOf {
  int Study = 0, Application = 0;  // an application that has become a study names both
  bool Editable = true;
};
void OpenAgreementChooser(const AgreementsOf& record);
void ShowPartnerSchools(const QString& interUniversityCode, int study);
void ShowExternalInstitutions(int study);
