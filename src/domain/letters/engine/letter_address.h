// Postal addresses as letters, envelopes and labels write them.
#pragma once

class LetterPerson;

QString FormatPostalCode(const QString& code, const QString& country);  // "120 00" at home and in Slovakia

struct PostalAddress {
  QString Flat = {}, Street = {}, PostalCode = {}, Town = {};
  QString Country = {};  // its code
};
PostalAddress AddressOf(const LetterPerson& person, const QString& suffix = {});  // "" permanent, "P", "P2", "F"
PostalAddress DeliveryAddressOf(const LetterPerson& person);                      // the one that the person chose
// "Školní 11, byt 4, 900 10 Zkušebov"; a foreign one ends in the English name of its country.
QString AddressInOneLine(const PostalAddress& address);

struct AppealContact {  // where the decision on an appeal is sent: the person's own address unless the appeal has one
  bool Represented = false;
  QString Representative = {};
  PostalAddress Address = {};
};
AppealContact AppealContactOf(const LetterPerson& applicant);
