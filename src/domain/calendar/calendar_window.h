// "Harmonogram akademického roku": the events of a faculty's academic years, on which new years, enrolments and the
// entry of grades depend.
#pragma once

void ShowCalendar(const QString& faculty);
