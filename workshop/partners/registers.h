// The stand-ins for the public register of businesses and for the accounting system's register of organisations. Both
// know the subjects 90000001 (the university), 90000036, 90000044 and 90000052. The addresses are the houses 1 to 35
// of the streets Školní, Ústavní and Tovární in Zkušebov; a search must name the street.
#pragma once
#include "partner.h"

PartnerAnswer AnswerAsBusinessRegister(const PartnerRequest& request);

inline const QString kOrganisationUser = "studium", kOrganisationPassword = "Registr:1";
PartnerAnswer AnswerAsOrganisationRegister(const PartnerRequest& request);  // at the path "/organizace"
