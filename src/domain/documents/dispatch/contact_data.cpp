/*
 * Turns one study or application into the addressee of its letter. A single row, joined to the
 * hall and the person, supplies the name, and the stored choice of address decides between hall,
 * other address and data box. The box is then checked for use, and only after that may the appeal
 * record overwrite the contact, so these steps can't change places. An unwanted address is dropped
 * at the very end, when it is settled whether there is a box.
 */
#include "domain/documents/dispatch/contact_data.h"

#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "domain/appeals/appeal_record.h"
#include "domain/services/data_boxes/data_box_register.h"
#include "domain/services/records_service/service_gate.h"
#include "platform/one_of.h"

// A missing or empty type reads as 0, so an appeal without a representative gives the same Kind as
// no appeal at all.
AppealRepresentative RepresentativeOf(const QString& application, const QString& documentType) {
  if (!WorksOnApplications() || !IsLetterOnAppeal(documentType)) return {};
  QueryRows appeal = ValidAppeal(application);
  return { appeal["UPMTYPOSOBY"].Text().toInt(), appeal["UPMDS"].Text() };
}

// The order is city, street, house number, flat, postcode, country. Places beyond the end of the
// list read as empty, so an empty list clears the whole address.
static void TakeAddress(ContactData& contact, const QStringList& parts) {
  std::tie(contact.City, contact.Street, contact.HouseNumber, contact.Flat, contact.Postcode, contact.Country) =
      std::tuple(parts.value(0), parts.value(1), parts.value(2), parts.value(3), parts.value(4), parts.value(5));
}

// Kind is also the prefix of the columns: for S, own("DS") reads SDS, for U it reads UDS.
static void TakeChosenAddress(ContactData& contact, Dataset& row, QChar kind) {
  const auto own = [&](const QString& column) { return row[kind + column].Text(); };
  QString choice = own(kind == 'S' ? "JAKAADR" : "UJAKAADR").left(1);
  // The choice stored with the study or application goes first, and that of the person only fills
  // a gap. The exception follows: S of the person wins over it whenever a box is filled in. With K
  // here, S there and a box, the letter goes by S and the hall is ignored.
  if (choice.isEmpty()) choice = row["OWN_CHOICE"].Text().left(1);
  if (row["OWN_CHOICE"].Text() == "S" && !own("DS").isEmpty()) choice = "S";
  if (!IsOneOf(choice, "2KP")) contact.DataBox = own("DS");
  if (choice == "K" && !row["HALL_CITY"].IsNull()) {  // he may have moved out since
    const QString room = own("KOLPOKOJ");
    return TakeAddress(contact, { row["HALL_CITY"].Text(), row["HALL_STREET"].Text(), row["HALL_NUMBER"].Text(),
                                  room.isEmpty() ? room : "pokoj " + room, row["HALL_POSTCODE"].Text(), "203" });
  }
  // Choice 2 reads MESTOP2, P reads MESTOP, and the rest read plain MESTO. K without a joined hall
  // ends here as well, with the plain columns.
  const QString suffix = choice == "2" ? "P2" : choice == "P" ? "P" : "";
  QStringList parts;
  for (const char* column : { "MESTO", "UL", "CPORI", "BYT", "PSC", "STAT" }) parts << own(column + suffix);
  TakeAddress(contact, parts);
}

// A letter on an appeal goes to the address of the appeal record, and to the representative, at his own address,
// when there is one.
static void TakeAppeal(ContactData& contact, Dataset& application) {
  QueryRows appeal = ValidAppeal(application["UIDENT"].Text());
  const int representative = appeal["UPMTYPOSOBY"].Text().toInt();
  QDate born = application["BORN"].AsDay();
  if (representative > 0) {
    // The whole contact is replaced, so nothing of the applicant may leak into a letter to his
    // representative. The full name sits in FirstName and the surname stays empty.
    contact = { .FirstName = appeal["UPMJMENOZAST"].Text(), .DataBox = appeal["UPMDS"].Text() };
    // For kinds other than 1 the date is invalid, and its text below comes out empty.
    born = representative == 1 ? DateOf(appeal["UPMDATNAREVIDC"].Text()) : QDate();
  }
  contact.BirthDate = born.toString("yyyy-MM-dd");
  // Without a street and a city in the appeal, the address and box chosen before stay as they are.
  if (representative == 0 && appeal["UPULICE"].IsNull() && appeal["UPMESTO"].IsNull()) return;
  // The box is read again from the application, because a choice of 2, K or P had left it out.
  if (representative == 0) contact.DataBox = UsableDataBox(application["UDS"].Text(), application["UOIDENT"].Text());
  const QString address = AppealAddressColumns(appeal);
  const auto part = [&](const char* column) { return appeal[address + column].Text(); };
  TakeAddress(
      contact,
      { part("MESTO"), part("ULICE"), {}, address == "UP" ? part("BYT") : QString(), part("PSC"), part("STAT") });
}

ContactData GetContactData(QChar kind, const QString& ident, const QString& documentType, bool includeAddress) {
  if (kind != 'S' && kind != 'U') return {};
  QueryRows row =
      Rows(QString(R"(
      select n.*, o.OJAKAADR OWN_CHOICE, o.ODATNAR BORN,
             k.ULICE HALL_STREET, k.CPORI HALL_NUMBER, k.PSC HALL_POSTCODE, k.MESTO HALL_CITY
        from %1 n
        left join KOLEJ k on k.KOD = n.%2KOLEJ
        left join OSOBA o on o.OIDENT = n.%2OIDENT
       where n.%2IDENT = :ID)")
               .arg(kind == 'S' ? "STUD" : ApplicationTable(ident), kind),
           { { "ID", ident } }, "Nepodařilo se zjistit kontaktmí informace pro " + QString(kind) + "IDENT = " + ident);
  const auto own = [&](const QString& column) { return row[kind + column].Text(); };
  ContactData contact{ own("JMENO"), own("PRIJMENI"), own("TITUL"), own("TITULZA") };
  TakeChosenAddress(contact, row, kind);
  contact.DataBox = UsableDataBox(contact.DataBox, own("OIDENT"));
  if (kind == 'U' && IsLetterOnAppeal(documentType)) TakeAppeal(contact, row);
  // This has to follow the appeal, which may have brought a box or taken it away.
  if (!includeAddress && !contact.DataBox.isEmpty()) TakeAddress(contact, {});
  return contact;
}
