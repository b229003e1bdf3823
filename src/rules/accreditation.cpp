/*
 * Answers no to each accreditation check and gives empty titles, whatever the arguments.
 */
#include "rules/accreditation.h"

bool CheckAccreditation(const AccreditationQuestion&) { return false; }
QString GetAccreditedTitle(const TitleQuestion&) { return {}; }
QString GetRigorousTitle(const QString&) { return {}; }
