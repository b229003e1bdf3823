// The standard reasons of decisions on appeals. One text serves all genders: "#UCH2#" stands for "uchazeče" or
// "uchazečky".
#pragma once

struct PartyGenders {  // "1" a man, "2" a woman
  QChar Dean = '1', Head = '1', Applicant = '1';
};
QString ExpandPartyWords(const QString& text, const PartyGenders& genders);
QString ExpandAppealReasonText(const QString& reason, const PartyGenders& genders);  // by its code in UODVDUVODY
