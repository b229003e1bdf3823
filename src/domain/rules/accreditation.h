// Is a study's programme accredited, and which title does its graduate get? Saves of studies, graduation, decisions on
// admission and the marks of the list ask here.
#pragma once

enum class AccreditedFor {
  Existence = ' ',  // at any time
  Graduation = 'A',
  ListMark = 'B',  // says nothing
  Decision = 'R',
  Expiry = 'U'
};
struct AccreditationQuestion {
  QString Fid = {};                            // parameters of the field
  QString Faculty = {}, Kind = {}, Form = {};  // of those parameters; read when the faculty is empty
  QString Programme = {}, Programme2 = {}, Field1 = {}, Field2 = {};
  QDate Date = {};
  AccreditedFor Purpose = AccreditedFor::Existence;
  QStringList* Errors = nullptr;  // takes the message; null = it is shown
};
bool CheckAccreditation(const AccreditationQuestion& question);

struct TitleQuestion {
  QString Faculty = {}, Kind = {}, Form = {}, Programme = {}, Programme2 = {}, Field1 = {}, Field2 = {}, Language = {};
  QDate Date = {};  // null = any
};
QString GetAccreditedTitle(const TitleQuestion& question);
