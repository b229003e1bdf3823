/*
 * Copies the picture of an attachment into STUDFOTO as the person's photograph of size 'L'. The
 * person is found and the picture read and decoded before the transaction starts, so a failure
 * there changes nothing. Within it the 'L' row is updated or inserted and the 'S' one emptied.
 */
#include "domain/documents/attachments/photo_from_attachment.h"

#include <QImage>

#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "domain/documents/attachments/attachments.h"
#include "platform/drawing/photograph.h"
#include "shell/message_window.h"

// Ident is an application in the applicant program and a study elsewhere. An unknown one gives 0,
// which the caller reports.
static int PersonOf(const AttachedPhoto& photo) {
  if (photo.Person) return photo.Person;
  return Value(WorksOnApplications() ? "select UOIDENT from PRIHLASKA where UIDENT = :ID"
                                     : "select SOIDENT from STUDIUM where SIDENT = :ID",
               { { "ID", photo.Ident } })
      .toInt();
}

bool SavePhotoFromAttachment(const AttachedPhoto& photo) {
  QString failure = "Fotografii se nepodařilo uložit do databáze: \r\n";
  try {
    const int person = PersonOf(photo);
    if (!person) return !ShowMsg("Nepodařilo se zjistit ID osoby, akce bude přerušena");
    const QByteArray picture = ReadAttachment(photo.Attachment);
    ReadPicture(picture, { 64, 64 });  // what cannot be shown must not replace a photograph
    QVariantMap values = { { "OSOBA", person },
                           { "FOTO", picture },
                           { "TYP", Value("select UPPTYPS from UPPRILOHA where UPPID = :ID",
                                          { { "ID", photo.Attachment } }) } };
    DbTransaction together;
    // Held until the commit. Without it two programs could both count no 'L' row for the person
    // and both insert one.
    Change("lock table STUDFOTO in share row exclusive mode");
    if (Value("select count(*) from STUDFOTO where OIDENT = :OSOBA and FSIZE = 'L'", { { "OSOBA", person } }).toInt()) {
      failure = "Fotografii se nepodařilo aktualizovat v databázi: ";
      Change("update STUDFOTO set FTYP = :TYP, FOTO = :FOTO where OIDENT = :OSOBA and FSIZE = 'L'", values);
    } else {
      // Added only here, because the update above has no :RODC.
      values["RODC"] = photo.BirthNumber;
      Change("insert into STUDFOTO (SFRODC, OIDENT, FSIZE, FTYP, FOTO) values (:RODC, :OSOBA, 'L', :TYP, :FOTO)",
             values);
    }
    // The small one is derived again when it is next needed.
    Change("update STUDFOTO set FOTO = null where OIDENT = :OSOBA and FSIZE = 'S'", { { "OSOBA", person } });
    together.Commit();
    return true;
  } catch (const Abort&) {
    return false;
  } catch (const Error& error) {
    return !ShowMsg(failure + error.Text);
  }
}
