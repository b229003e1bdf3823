/*
 * Asks the records service to make, close, reopen or hand over a study's file, and keeps STUDIUM
 * in step with the answers. The public operations read the study with StudyRows; making, closing
 * and reopening then go through SendAbout, while a change of owner builds its own request. STUDIUM
 * is written only after the service has agreed, so a refused request leaves the study as it was.
 * ObtainFile serves both GetStudentTypedSpis and OverZalozSpisStudenta, which differ in how they
 * answer for studies that need no file.
 */
#include "domain/services/records_service/typed_files.h"

#include <QRegularExpression>

#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "common/text/text_functions.h"
#include "domain/services/records_service/document_actions.h"
#include "domain/services/records_service/document_registration.h"
#include "domain/services/records_service/soap_exchange.h"

static QString KeepDigitsAndBars(const QString& text) {
  static const QRegularExpression others("[^0-9|]");
  return QString(text).remove(others);
}

// It has one row for each application from which the study arose, and at least one.
static QueryRows StudyRows(const QString& sident) {
  // The left joins keep the study's row when it has no application, faculty or referent. The
  // identifier from PRIHLASKA wins over that from AUCHA, and sorting by column 13, UIDENT, gives
  // the rows a fixed order.
  return Rows(R"(
    select distinct s.SIDENT, s.SDRUH, s.SSKR, s.SSTAV, s.SSPIS, s.SSPISJID, s.SUZAVRENYSPIS, o.OPRIJMENI, o.OJMENO,
           o.OIDOS, f.IDORG, r.SPISOIDOS, nvl(p.UIDENT, a.UIDENT) UIDENT
      from STUDIUM s
      left join OSOBA o on o.OIDENT = s.SOIDENT
      left join FAK f on f.KOD = s.SFAK
      left join REFERENT r on r.KOD = s.SREF
      left join PRIHLASKA p on p.USIDENT = s.SIDENT
      left join AUCHA a on a.USIDENT = s.SIDENT
     where s.SIDENT = :ID
     order by 13)",
              { { "ID", sident } });
}

static QString NameOf(Dataset& study) { return study["OPRIJMENI"].Text() + ' ' + study["OJMENO"].Text(); }

// Puts the same four values before those in more, so their order must stay. A study that was not
// found is refused here without a request, and an empty SPISOIDOS is replaced by "automat".
static SpslAnswer SendAbout(Dataset& study, SpslKind kind, const QStringList& more = {}) {
  if (study.Empty()) return { .ErrorText = "Nepodařilo se zjistit informace o osobě studenta" };
  const QStringList values{ study["IDORG"].Text(), study["OIDOS"].Text(), study["SIDENT"].Text(),
                            DefaultIfEmpty(study["SPISOIDOS"].Text(), "automat") };
  return SendSpslRequest({ .Kind = kind, .PersonName = NameOf(study), .Params = values + more });
}

// Oracle stores the empty text as null, and the test in ReopenStudentFile relies on that.
static void MarkClosed(const QString& sident, bool closed) {
  Change("update STUDIUM set SUZAVRENYSPIS = :MARK where SIDENT = :ID",
         { { "MARK", closed ? "T" : "" }, { "ID", sident } });
}

static int FileRequirement(Dataset& study) {
  return IsSpisRequired({ .StudyType = study["SDRUH"].Text(),
                          .StartYear = study["SSKR"].Text().toInt(),
                          .Ident = study["SIDENT"].Text() });
}

// A study with two applications sends seven parameters: four from SendAbout, the template and two
// identifiers.
static SpslAnswer ObtainFile(QueryRows& study, bool clearsClosedMark) {
  QStringList more{ TypedSpisTemplateCode(study["SDRUH"].Text()) };
  for (Dataset& row : study) more << row["UIDENT"].Text();
  // The loop has walked through the rows; the columns read from here on must come from the first
  // one again.
  study.First();
  const SpslAnswer answer = SendAbout(study, SpslKind::GetTypedFile, more);
  if (!answer) return answer;
  const QString sident = study["SIDENT"].Text();
  const QString name = ReadSoapValue(answer, { "getTypovySpisStudentResponse" }, "nazev");
  const QString id = ReadSoapValue(answer, { "getTypovySpisStudentResponse" }, "jid");
  // Opened only after the exchange, so no transaction waits for the service. The name, the
  // identifier and the marks are committed together.
  DbTransaction together;
  // A study that has its file already is not written again before each letter.
  if (!name.isEmpty() && name != study["SSPIS"].Text())
    Change("update STUDIUM set SSPIS = :NAME where SIDENT = :ID", { { "NAME", name }, { "ID", sident } });
  if (!id.isEmpty() && id != study["SSPISJID"].Text())
    Change("update STUDIUM set SSPISJID = :JID where SIDENT = :ID", { { "JID", id }, { "ID", sident } });
  if (!name.isEmpty()) {
    // In Oracle a comparison of null with 'P' is not true, so without nvl the applications that
    // have no mark yet would be passed over.
    Change("update PRIHLASKA set USPIS = 'P' where USIDENT = :ID and nvl(USPIS, '-') <> 'P'", { { "ID", sident } });
    if (clearsClosedMark) MarkClosed(sident, false);
  }
  together.Commit();
  return answer;
}

QString TypedSpisTemplateCode(const QString& studyType) {
  static const QMap<QString, QString> templates = {
    { "O", "146" }, { "U", "146" }, { "P", "145" }, { "C", "145" }, { "R", "153" }
  };
  return templates.value(studyType.toUpper(), "17");
}

// A requirement other than 1 counts as success, with nothing sent.
bool GetStudentTypedSpis(const QString& sident) {
  QueryRows study = StudyRows(sident);
  if (FileRequirement(study) != 1) return true;
  const bool closedWithoutFile = WorksOnStudies() && study["SUZAVRENYSPIS"].Text() == "T" && study["SSPIS"].IsNull() &&
                                 IsOneOf(study["SSTAV"].Text(), "AZ");
  return ObtainFile(study, closedWithoutFile).Ok;
}

// Requirement 2 gives Ok when directCheck is false and an error text when it is true. Only
// requirement 1 reaches the service.
StudentFileCheck OverZalozSpisStudenta(const QString& sident, bool directCheck) {
  QueryRows study = StudyRows(sident);
  const int requirement = FileRequirement(study);
  if (requirement == 2 && !directCheck) return { .Ok = true };
  if (requirement == 2) return { .ErrorText = "Nelze ověřit, jedná se o ukončené/absolvované studium" };
  if (requirement != 1) return { .ErrorText = "Nepovolený druh studia" };
  const SpslAnswer answer = ObtainFile(study, false);
  if (answer) return { .Ok = true };
  return { .ErrorText = DefaultIfEmpty(answer.ErrorText, "Nepovedlo se ověřit/založit spis") };
}

SpslAnswer CloseStudentFile(const QString& sident) {
  QueryRows study = StudyRows(sident);
  const SpslAnswer answer = SendAbout(study, SpslKind::CloseTypedFile);
  if (answer) MarkClosed(sident, true);
  return answer;
}

SpslAnswer ReopenStudentFile(const QString& sident) {
  QueryRows study = StudyRows(sident);
  SpslAnswer answer = SendAbout(study, SpslKind::OpenTypedFile);
  // The file is open there already, and only the study does not know.
  if (answer.Status == "1002" && !study["SUZAVRENYSPIS"].IsNull()) answer.Ok = true;
  // Status 1002 with a mark present gets here too, so the mark is cleared and the caller sees a
  // success.
  if (answer) MarkClosed(sident, false);
  return answer;
}

SpslAnswer ChangeStudentFileOwner(const QString& sident, const QString& owner) {
  QueryRows study = StudyRows(sident);
  if (study["SSPIS"].IsNull()) return { .ErrorText = "Nemá založený spis" };
  const SpslId file{ KeepDigitsAndBars(study["SSPISJID"].Text()), GetZdrojTyp(kSourceService) };
  // The service's own word on the owner comes first; the SPISOIDOS of the study's referent serves
  // when the profile says nothing. The result decides whether a request is needed and is also sent
  // in it as the present owner.
  const QString told =
      ReadSpslDocumentProfile({ .Name = NameOf(study), .Ident = sident }, file, { .Names = { "VlastniKdo" } });
  const QString present = DefaultIfEmpty(told, study["SPISOIDOS"].Text());
  if (present == owner) return { .Ok = true };
  return SendSpslRequest({ .Kind = SpslKind::TypedFileOwner,
                           .PersonName = NameOf(study),
                           .Params = { study["OIDOS"].Text(), sident, present, owner, "17" } });
}
