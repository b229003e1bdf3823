// The addressee of a document: name, data box and the address that the person chose. Of a letter on an appeal it may be
// the representative of the appellant.
#pragma once

struct ContactData {
  QString FirstName = {}, Surname = {}, TitleBefore = {}, TitleAfter = {};
  QString City = {}, Street = {}, HouseNumber = {}, Flat = {}, Postcode = {}, Country = {};
  QString DataBox = {};
  QString BirthDate = {};  // yyyy-mm-dd; known for letters on an appeal only
  QString Name() const { return (FirstName + " " + Surname).trimmed(); }
  bool operator==(const ContactData&) const = default;
};
// Kind: S a study, U an application. Without includeAddress a person with a data box gets no address.
ContactData GetContactData(QChar kind, const QString& ident, const QString& documentType, bool includeAddress = true);

struct AppealRepresentative {
  int Kind = 0;  // 0 nobody, 1 a person, 2 an attorney
  QString DataBox = {};
};
// Of the valid appeal record. For other letters than those on an appeal nobody is represented.
AppealRepresentative RepresentativeOf(const QString& application, const QString& documentType);
