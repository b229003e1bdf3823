// People of the demonstration data: believable Czech names, birth numbers that pass the checks, addresses in real
// towns. Studies and applications are made for them.
#pragma once
#include "database/demo/tools.h"

struct Person {
  int Id = 0;
  bool Woman = false;
  bool Foreign = false;
  QDate Born = {};
  QString Number = {};  // OIDOS
  QString Surname = {}, Name = {};
  QString BirthNumber = {};
  QString School = {}, SchoolCountry = {};
  QString Mail = {};
};

class PeopleMaker {
 public:
  explicit PeopleMaker(TableWriter& writer);
  // Writes the person's row; `login` only when he has studied here.
  Person Make(Dice& dice, const QDate& bornFrom, const QDate& bornTo, bool login);

 private:
  struct Town {
    QString Code, Name, PostCode, District, School;
  };
  QString BirthNumber(Dice& dice, const QDate& born, bool woman);

  TableWriter& writer_;
  std::vector<Town> towns_;
  QSet<QString> birthNumbers_;
  int next_ = 1000000;
};

QString AccountNumber(Dice& dice);  // of a Czech bank: passes the check by eleven
