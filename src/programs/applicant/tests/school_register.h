// The ministry's register of secondary schools whose pupils left: which school taught which field in which year.
#pragma once

struct RegisterVersion {
  QDateTime Offered = {}, Stored = {};  // null: not known
};
// Both throw what fails. Progress gets the received and the announced bytes (-1: not told), and throws Abort to stop.
RegisterVersion CompareSchoolRegister();
struct RegisterUpdate {
  int Read = 0, Added = 0;
  double Seconds = 0;  // of the database's work
};
RegisterUpdate UpdateSchoolRegister(const std::function<void(qint64 received, qint64 total)>& progress);
