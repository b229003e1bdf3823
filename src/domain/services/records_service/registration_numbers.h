// The table FISPODAT: the reference number and the identifiers under which the records service keeps an application
// or a study.
#pragma once
#include "common/sql/row_helpers.h"

struct FispodatKey {
  QString Application = {}, WebId = {}, SpslJid = {};  // for applicants, tried from the last to the first
  QString Study = {};                                  // for everybody else
  Where Extra = {};
};
QString ReadFispodat(const QString& column, const FispodatKey& key);  // empty without a row

struct FispodatRow {
  QString Application = {};  // with Source "W" the number of the web application
  QString Study = {};        // counts without an application
  QString Source = {};       // N, W, S
  QString Cj = {}, Pid = {}, FileMark = {};
  QString RegisterOrder = {}, RegisterYear = {};
  QString Year = {}, Faculty = {};  // the academic year
  QString SpslJid = {}, SpslSource = {}, SpslPodId = {};
};
// Of the row with this year, application and source. Without one, Cj is empty and Pid is "-1".
FispodatRow ReadFispodatCj(const QString& year, const QString& application, const QString& source);
void SaveFispodatSpsl(const FispodatRow& row);   // updates or inserts the values that are given; throws
bool SaveFispodatCjPid(const FispodatRow& row);  // reference number and PID, for the user's faculty; false = it failed
