// The window "Popis publikace": one publication of a student. The theses tab opens it.
#pragma once

struct PublicationOpening {
  int Publication = 0;  // 0 = a new one
  int Study = 0;
  bool Editable = true;
  QString Student = {};
  int BirthYear = 0;  // nothing was written before it
};
bool EditPublication(const PublicationOpening& opening);  // true = it was saved
