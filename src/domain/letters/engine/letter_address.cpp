/*
 * Works out where a person's letters go. The columns of his addresses differ only by a suffix, so
 * AddressOf reads them all alike and DeliveryAddressOf chooses the suffix; a hall of residence is
 * put together from its code list instead. AppealContactOf starts from that address and gives way
 * to the one in a valid appeal.
 */
#include "domain/letters/engine/letter_address.h"

#include "common/program_kind.h"
#include "common/text/separated_text.h"
#include "domain/appeals/appeal_record.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/codelists/places.h"
#include "domain/letters/engine/letter_inputs.h"

QString FormatPostalCode(const QString& code, const QString& country) {
  // Spaces go before the length is checked, so "12000" and "120 00" both give "120 00". A code of
  // another length or country is returned as it was entered.
  const QString digits = QString(code).remove(' ');
  if ((country != "203" && country != "703") || digits.size() != 5) return code;
  return digits.left(3) + " " + digits.mid(3);
}

PostalAddress AddressOf(const LetterPerson& person, const QString& suffix) {
  return { .Flat = person["BYT" + suffix],
           .Street = person["ULICE" + suffix],
           .PostalCode = person["PSC" + suffix],
           .Town = person["MESTO" + suffix],
           .Country = person["STAT" + suffix] };
}

// Without a town when he lives in none.
static PostalAddress AddressOfHall(const LetterPerson& person) {
  const auto column = [&](const char* name) { return GetCodeListColumn("KOLEJ", person["KOLEJ"], name); };
  const QString street = column("ULICE"), number = column("CPORI"), room = person["KOLPOKOJ"];
  // The number is added only when the street does not end with it: "Školní 11" with 11 stays as it
  // is. Every text ends with an empty one, so a missing number adds no space.
  return { .Flat = GetCodeName("KOLEJ", person["KOLEJ"]) + (room.isEmpty() ? "" : ", pokoj " + room),
           .Street = street.endsWith(number) ? street : street + " " + number,
           .PostalCode = column("PSC"),
           .Town = column("MESTO"),
           .Country = "203" };
}

PostalAddress DeliveryAddressOf(const LetterPerson& person) {
  const bool applicant = WorksOnApplications();
  const QString kind = person[applicant ? "UJAKAADR" : "JAKAADR"];
  if (kind == "K") {
    const PostalAddress hall = AddressOfHall(person);
    if (!hall.Town.isEmpty()) return hall;
  }
  // The permanent address, with the empty suffix, also serves for an unknown kind, for "F" outside
  // applications and for "K" when the hall has no town.
  return AddressOf(person, kind == "P" ? "P" : kind == "2" ? "P2" : kind == "F" && applicant ? "F" : "");
}

QString AddressInOneLine(const PostalAddress& address) {
  return JoinFilled({ address.Street, address.Flat,
                      JoinFilled({ FormatPostalCode(address.PostalCode, address.Country), address.Town }, " "),
                      GetForeignCountryNameEn(address.Country) });
}

AppealContact AppealContactOf(const LetterPerson& applicant) {
  const AppealContact own{ .Address = DeliveryAddressOf(applicant) };
  if (!WorksOnApplications()) return own;  // the key of a study is not that of an application
  QueryRows appeal = ValidAppeal(applicant["IDENT"]);
  const auto text = [&](const char* column) { return appeal[column].Text().trimmed(); };
  const bool represented = text("UPMTYPOSOBY").toInt() > 0;
  // Without a representative the appeal's address counts only if it has a street or a town. With
  // one it replaces the applicant's own in any case.
  if (!represented && (text("UPULICE") + text("UPMESTO")).isEmpty()) return own;  // the dispatch sends it there, too
  // The prefix of the columns to read: "UP" gives UPULICE and UPPSC. A flat is read only under
  // "UP".
  const QString address = AppealAddressColumns(appeal);
  const auto part = [&](const char* column) { return appeal[address + column].Text().trimmed(); };
  return { .Represented = represented,
           .Representative = text("UPMJMENOZAST"),
           .Address = { address == "UP" ? part("BYT") : QString(), part("ULICE"), part("PSC"), part("MESTO"),
                        part("STAT") } };
}
