// The window with the payments received from one person.
#pragma once

struct PersonPayments {
  QString Key = {};  // the birth number; in mode S the study
  QString CentralPersonId = {}, Faculty = {};
  QChar Mode = 'O';
};
void ShowPersonPayments(const PersonPayments& payments);
