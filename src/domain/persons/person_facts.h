// Single answers about one person: identifiers, contacts, titles, employment, other studies and the need of a visa.
#pragma once

class Dataset;

enum class PersonKey { Ident, Login };
QString GetPersonOidos(const QString& key, PersonKey kind);
// The number under which a person pays for his studies: the one of the registry, where there is none his shorter key.
QString StudentPaysAs(const QString& registryNumber, const QString& person);

struct PhoneAndMail {
  QString Phone = {}, Mail = {};
};
PhoneAndMail GetPersonPhoneAndMail(int person);  // of a user of the programs
QString GetSpecialNeedsText(int study);

struct PersonNames {
  QString Name = {};       // with titles, where the faculty prints them
  QString PlainName = {};  // without
};
PersonNames GetPersonNameWithTitles(Dataset& person, const QString& documentCode, bool surnameFirst = false);

// Employed by the school; true also after an error.
bool GetStudentEmployment(const QString& personNumber, QString& where);
bool GetActiveStudiesOfPerson(int person, QString& faculties);

bool HasVisaObligation(const QString& citizenship, bool permanentResidence);
