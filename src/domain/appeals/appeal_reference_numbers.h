// Reference numbers of appeals where the records service does not give them: "PŘ/VQVESK/0012/2026/" and the faculty.
// Each appeal that gets one also gets the request of the applicant that belongs to it. Bulk processing calls this.
#pragma once
#include "shell/list_walk.h"

struct AppealReceipt {
  QDate Received = {};  // at the rectorate
  std::optional<int> Sheets = {}, Attachments = {};
};
// For one appeal. LeftOut or Error when it gets none; nothing is stored then.
void GiveReferenceNumber(int appeal, const AppealReceipt& receipt);
