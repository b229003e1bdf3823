// The stand-in for the ministry's page with the register of secondary schools: a packed table of schools, fields and
// years. It knows the schools 900000010 and 900000020 with a few fields, from 2015 to 2027.
#pragma once
#include "partner.h"

PartnerAnswer AnswerAsSchoolRegister(const PartnerRequest& request);
QByteArray PackedRegister(const std::vector<QStringList>& rows);  // as it is downloaded
