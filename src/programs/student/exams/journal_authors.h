// Who made the changes that a journal keeps. The histories of enrolment, of the timetable and of terms show him.
#pragma once

// A SELECT of the journal's rows that meet the condition (on the alias j), with KDY, AKCE ("Nový", "Výmaz", "Změna")
// and, of the author, KDO, IPADR, JMENOPRIJMENI, MAIL and XOIDENT. Both texts are written by the program.
QString JournalWithAuthors(const QString& journal, const QString& condition);

class FacultiesOfPersons {  // asks once for each person, so that a grid may ask for each row
 public:
  QStringList Teaching(int person) { return Of(person).first; }
  QStringList Studying(int person) { return Of(person).second; }

 private:
  const std::pair<QStringList, QStringList>& Of(int person);
  std::map<int, std::pair<QStringList, QStringList>> known_;
};
