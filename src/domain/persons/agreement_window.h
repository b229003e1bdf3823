// "Detail smlouvy": one agreement with a partner school on stays abroad. It is looked at, edited, entered or continued.
#pragma once

struct AgreementDetail {
  enum Purpose { Show, Edit, Insert, Continue };
  QString Code = {};  // Continue: of the agreement that goes on
  Purpose For = Show;
  QString Faculty = {};  // of a new one
};
bool ShowAgreementDetail(const AgreementDetail& detail);  // true: it was saved
