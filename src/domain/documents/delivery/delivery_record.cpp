/*
 * Stores a document for a person in DORUCOVANI, in an existing row or a new one, and makes and
 * reads the export names by which an edited file finds its row again. SaveDeliveryRecord runs one
 * DeliverySaver: it prepares the file, then, inside one transaction, FindRow picks the row, Update
 * or Insert writes it and an applicant's request is pointed to it. FindRow's usual search is
 * VratIDzDorucovani, which reads export names with ReadExportName. An Error from any of these
 * steps ends up as the ErrorText of the result.
 */
#include "domain/documents/delivery/delivery_record.h"

#include <QFileInfo>

#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/text/text_character_filter.h"
#include "domain/documents/delivery/delivery_record_creation.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/documents/delivery/offered_document_types.h"
#include "domain/documents/dispatch/dispatch_type_rules.h"
#include "domain/documents/pdf/pdf_a_and_signature_tests.h"
#include "domain/requests/review_request_rules.h"
#include "platform/files/file_bytes.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

bool IsMultiKodAllowed(QChar programKind, const QString& documentType) {
  return SelectValues("TPISEMNOSTI", "MULTIKOD",
                      { "KOD = :KIND and (PROGRAM in ('*', :PROGRAM)" + ProgramFilterExtra(programKind) + ")",
                        { { "KIND", documentType }, { "PROGRAM", QString(programKind) } } }) == "A";
}

bool IsCallDocument(const QString& documentType) {
  return QStringList{ "VYZVY", "VYZVYZ", "VYZVYP" }.contains(documentType, Qt::CaseInsensitive);
}

// Documents of other types pass. A call needs its STUD2VYZVA row, with a state other than 'S'; an
// empty state is accepted, a missing row is not. The key is turned into text rather than the note
// into a number, because a note that holds words would make Oracle fail.
QString CallInForce(const QString& alias) {
  return QString(R"(
    (%1.TYPSOUBORU not in ('VYZVY', 'VYZVYZ', 'VYZVYP')
     or exists (select 1 from STUD2VYZVA v
                 where v.SVSIDENT = %1.SIDENT and to_char(v.SVID) = %1.POZNAMKA and nvl(v.SVSTAV, '-') <> 'S')))")
      .arg(alias);
}

// Type ROZH, row 12, content 34, agenda U and person 56 give "ROZH-12_D-34_U-56_" followed by the
// name and ".PDF", apart from what FilterChars changes. ReadExportName depends on this order and
// on these separators, so the two have to change together.
QString ExportFileName(const ExportName& name) {
  return FilterChars(name.DocType + "-" + name.Id + "_D-" + name.DocyId + "_" + AgendaLetter() + "-" + name.Ident, 5,
                     true) +
         "_" + FilterChars(name.Name, 4, true) + ".PDF";
}

// For "ROZH-12_D-34_U-56_X.PDF" the rest after the first hyphen splits into "12", "D-34", "U-56"
// and "X.PDF", which gives row 12, content 34 and person 56. Backslashes are replaced first, so
// that a Windows path is cut correctly on every platform.
std::optional<ExportName> ReadExportName(const QString& fileName) {
  const QString name = QFileInfo(QString(fileName).replace('\\', '/')).fileName();
  const QStringList parts = name.section('-', 1).split('_');  // the code of a type may hold an underscore
  const ExportName read{ name.section('-', 0, 0), parts.value(0), parts.value(1).section('-', 1, 1),
                         parts.value(2).section('-', 1, 1) };
  // Text that is not a number converts to 0, so this turns away foreign names as well as a key of
  // zero.
  if (!read.Id.toInt() || !read.DocyId.toInt() || !read.Ident.toInt()) return {};
  return read;
}

int VratIDzDorucovani(const UndispatchedRow& wanted) {
  QString condition = wanted.Prefix + QString("IDENT = :IDENT and DATUMODESLANI is null");
  QVariantMap values{ { "IDENT", wanted.Ident } };
  // The bind variable takes the name of its column, so a column may be narrowed only once with its
  // own value.
  const auto narrow = [&](const QString& column, const QVariant& value) {
    condition += " and " + column + " = :" + column;
    values[column] = value;
  };
  if (!wanted.DocType.isEmpty()) {
    narrow("TYPSOUBORU", wanted.DocType);
    condition += " and ULOZISTEID is null";
  }
  if (!wanted.Note.isEmpty()) narrow("POZNAMKA", wanted.Note);
  const QString name = wanted.FileName.toUpper();
  const std::optional<ExportName> exported = ReadExportName(name);
  // The name is used only when it fits the wanted type and person. Otherwise it narrows nothing
  // and the row given by the caller, if there is one, is used instead.
  if (exported && name.contains(wanted.DocType.toUpper() + "-") && name.contains("_D-") && name.contains(".PDF") &&
      name.contains("_" + QString(wanted.Prefix) + "-" + wanted.Ident + "_")) {
    // The number in the name of a call is not a row ID but the call's key, kept in POZNAMKA, so
    // the row is found by that and its content key. CALL_ID is a separate variable because the
    // wanted note may already occupy POZNAMKA.
    if (IsCallDocument(wanted.DocType)) {
      narrow("DOCYID", exported->DocyId.toInt());
      condition += " and POZNAMKA = :CALL_ID";
      values["CALL_ID"] = exported->Id;
    } else {
      narrow("ID", exported->Id.toInt());
    }
  } else if (wanted.RowId) {
    narrow("ID", wanted.RowId);
  }
  // Several rows may remain. The first one counts: the oldest, or the newest when NewestFirst is
  // set. Without any row the result is 0.
  return Value("select " + wanted.Column + " from DORUCOVANI d where " + condition + " and " + OwnDocuments("d") +
                   " and " + NotCancelled("d") + " order by ID" + (wanted.NewestFirst ? " desc" : ""),
               values)
      .toInt();
}

namespace {
struct Refused : Error {  // its text stands alone, without the name of the file
  using Error::Error;
};

// Keeps only a reference to the delivery, which must outlive it. It is made for a single Save.
class DeliverySaver {
 public:
  explicit DeliverySaver(const DeliveryToSave& delivery) : given_(delivery) {}
  int Save();

 private:
  QString OfPerson(const QString& column) const;
  QByteArray ArchiveFile() const;
  int LinkedDocument(int row, DocumentSlot slot) const;
  int RowOfStoredDocument() const;
  int RowOfRequest() const;
  int FindRow() const;
  QVariantMap Columns() const;
  int Insert(const QByteArray& file) const;
  void Update(int row, const QByteArray& file) const;
  const DeliveryToSave& given_;
};
}  // namespace

// The prefix completes the column name: with 'U', "IDENT" is read from UIDENT and "SIDENT" from
// USIDENT. A column that the row does not have gives an empty text. PersonRow must not be null
// here, which Save checks before anything else.
QString DeliverySaver::OfPerson(const QString& column) const {
  const Field* field = given_.PersonRow->FindField(given_.Prefix + column);
  return field ? field->Text() : QString();
}

QByteArray DeliverySaver::ArchiveFile() const {
  if (given_.StoredDocyId || given_.PdfFile.isEmpty()) return {};
  if (!LoadFile(given_.PdfFile).left(1024).contains("%PDF")) throw Error("Soubor není platný dokument PDF.");
  // A signed file is left as it is, because a conversion would change the signed bytes and break
  // the signature. The conversion rewrites the file on disk, so the bytes are loaded anew
  // afterwards.
  if (!DetectPdfAConformance(given_.PdfFile) && !IsPdfSigned(given_.PdfFile)) ConvertToPdfA(given_.PdfFile);
  return LoadFile(given_.PdfFile);
}

int DeliverySaver::LinkedDocument(int row, DocumentSlot slot) const {
  return Value("select DOCYID" + SlotSuffix(slot) + " from DORUCOVANI where ID = :ID", { { "ID", row } }).toInt();
}

// Unlike the other searches it does not ask whether the row was dispatched: content that is
// already stored leads back to its row either way. For a protocol the note must agree too, with
// two empty notes counted as equal.
int DeliverySaver::RowOfStoredDocument() const {
  return Value(QString(R"(
                 select max(ID) from DORUCOVANI
                  where %1IDENT = :IDENT and DOCYID%2 = :DOCY and TYPSOUBORU = :KIND
                    and (TYPSOUBORU <> 'PROT' or nvl(POZNAMKA, '-') = nvl(:NOTE, '-')))")
                   .arg(given_.Prefix, SlotSuffix(given_.Slot)),
               { { "IDENT", OfPerson("IDENT") },
                 { "DOCY", given_.StoredDocyId },
                 { "KIND", given_.DocType },
                 { "NOTE", given_.Note } })
      .toInt();
}

int DeliverySaver::RowOfRequest() const {
  return Value(
             QString(R"(
               select max(d.ID) from DORUCOVANI d
                where d.UIDENT = :IDENT and d.ID_ZADOSTI = :REQUEST and upper(d.TYPSOUBORU) = :KIND
                  and d.DATUMODESLANI is null and %1 and %2)")
                 .arg(OwnDocuments("d"), NotCancelled("d")),
             { { "IDENT", OfPerson("IDENT") }, { "REQUEST", given_.RequestId }, { "KIND", given_.DocType.toUpper() } })
      .toInt();
}

// A given RowId wins, then comes the row of stored content, then that of the request or the
// general search, and the hint is last. A result of 0 makes Save insert a new row. With mustReuse
// a new row is not wanted, so a missing document is refused instead.
int DeliverySaver::FindRow() const {
  static const QStringList answersRequest{ "VYZVOO", "VYZVOPR", "ROZHUP", "ROZHMO", "ROZHNT" };
  const bool mustReuse = given_.ReuseUndispatched && given_.Slot == DocumentSlot::Main && !given_.StoredDocyId;
  if (given_.RowId) {
    if (mustReuse && !LinkedDocument(given_.RowId, given_.Slot))
      throw Refused("Uchazeč nemá neodeslanou písmenost typu " + given_.DocType);
    return given_.RowId;
  }
  int row = 0;
  if (given_.StoredDocyId) {
    row = RowOfStoredDocument();
  } else if (!given_.ForceNew) {
    const bool ofRequest =
        given_.Prefix == 'U' && !given_.RequestId.isEmpty() && answersRequest.contains(given_.DocType.toUpper());
    row = ofRequest ? RowOfRequest()
                    : VratIDzDorucovani({ .Prefix = given_.Prefix,
                                          .Ident = OfPerson("IDENT"),
                                          .DocType = given_.DocType,
                                          .Note = given_.Note,
                                          .FileName = given_.SourceFileName,
                                          .RowId = given_.RowIdHint,
                                          .NewestFirst = given_.ReuseUndispatched });
    // A row without content in this slot does not count as found.
    if (row && !LinkedDocument(row, given_.Slot)) row = 0;
    if (!row && mustReuse) throw Refused("Uchazeč nemá neodeslanou písemnost typu " + given_.DocType);
  }
  return row ? row : given_.RowIdHint;
}

QVariantMap DeliverySaver::Columns() const {
  QVariantMap columns{
    { "KDO", CurrentUserId },         { "SDRUZENY", given_.Combined },     { "POSLATMAIL", given_.SendMail },
    { "REKTORATNI", SideOfWriter() }, { "POCETSTRANO", given_.PageCount }, { "IMPORTFILENAME", given_.ImportFileName }
  };
  const bool applicant = given_.Prefix == 'U';
  // Only values that are not empty are added, so an update leaves the stored ones alone where
  // nothing was given. The columns above are written every time, even when empty. The request has
  // a different column for an applicant than for a student.
  for (const auto& [column, value] : std::initializer_list<std::pair<const char*, QString>>{
           { "CJ", given_.Cj },
           { "PID", given_.Pid },
           { "SPSLSEND", given_.SpslSend },
           { "POZNAMKA", given_.Note },
           { "POPLATEKID", given_.FeeId },
           { applicant ? "ID_ZADOSTI" : "ID_SPREZKUMY", given_.RequestId },
           { "KLADNEROZH", given_.PositiveDecision },
           { "SPSLPODID", given_.FilingId },
           { "SPSLPODZDROJ", given_.FilingSource },
           { "SIDENT", applicant ? OfPerson("SIDENT") : QString() } }) {
    if (!value.isEmpty()) columns[column] = value;
  }
  const QString signers = given_.SignRef + given_.SignDek + given_.SignZas;
  // The three are written together or not at all. "1", "" and "3" join to "13" and all three are
  // stored, the empty one included; a single character that is not a digit leaves all three out.
  if (!signers.isEmpty() && std::ranges::all_of(signers, [](QChar letter) { return letter.isDigit(); })) {
    columns.insert(
        { { "EPKPODPISREF", given_.SignRef }, { "EPKPODPISDEK", given_.SignDek }, { "EPKPODPISZAS", given_.SignZas } });
  }
  return columns;
}

int DeliverySaver::Insert(const QByteArray& file) const {
  // A second document is only an addition to an existing row and cannot start one.
  if (given_.Slot == DocumentSlot::Second) throw Refused("Druhý dokument nelze uložit, písemnost nebyla nalezena.");
  QVariantMap columns = Columns();
  columns.insert(
      { { "OIDENT", OfPerson("OIDENT") },
        { given_.Prefix + QString("IDENT"), OfPerson("IDENT") },
        { "TYPSOUBORU", given_.DocType },
        { "DOCYID", given_.StoredDocyId ? given_.StoredDocyId : InsertStoredDocument(given_.DocType, file) } });
  // QVariantMap keeps its keys sorted, so both lists come in the same order and names match
  // values: "CJ, DOCYID" goes with ":CJ, :DOCYID". KDY is the database's own time and has no
  // variable.
  return InsertDocumentRow("insert into DORUCOVANI (KDY, " + columns.keys().join(", ") +
                               ") values (sysdate, :" + columns.keys().join(", :") + ")",
                           columns, "ID");
}

void DeliverySaver::Update(int row, const QByteArray& file) const {
  const int linked = LinkedDocument(row, given_.Slot);
  // Content that is already stored is only linked, and only when the row does not point to it yet.
  if (given_.StoredDocyId) {
    if (linked != given_.StoredDocyId) LinkDeliveryDocument(row, given_.Slot, given_.StoredDocyId);
  } else if (!file.isEmpty()) {
    // An export of the former one, which comes back signed, is known by the key of its content.
    if (given_.Slot == DocumentSlot::Main)
      LinkDeliveryDocument(row, given_.Slot, InsertStoredDocument(given_.DocType, file));
    else
      WriteDeliveryDocument(row, given_.Slot, file);
    // The second document belongs to the one that was replaced.
    if (given_.Slot == DocumentSlot::Main && !given_.RowIdHint && LinkedDocument(row, DocumentSlot::Second))
      LinkDeliveryDocument(row, DocumentSlot::Second, 0);
  }
  QVariantMap columns = Columns();
  QString changes = "KDY = sysdate";
  for (const QString& column : columns.keys()) changes += ", " + column + " = :" + column;
  // Another file is not out of date as the former one may have been.
  if (!columns.contains("KLADNEROZH")) changes += ", KLADNEROZH = " + VerdictAnew("DORUCOVANI");
  if (IsAdmissionDecision(given_.DocType) && !file.isEmpty() && given_.Slot == DocumentSlot::Main)
    changes += ", POZNAMKA = null";  // the day and the figures that the former file names
  // Added after the list of changes has been built, so that ID serves the condition and is not
  // itself set.
  columns["ID"] = row;
  // No changed row means that it is gone. The exception leaves Save before its Commit, so the
  // content stored above is not committed without a row.
  if (Change("update DORUCOVANI set " + changes + " where ID = :ID", columns, "chyba update DORUCOVANI") == 0)
    throw Error(QString("Písemnost s ID %1 neexistuje.").arg(row));
}

int DeliverySaver::Save() {
  if (!given_.PersonRow || OfPerson("IDENT").isEmpty()) throw Refused("Neznámý recordset");
  // Done before the transaction, so that a slow conversion does not hold the table lock and an
  // unusable file fails before anything is written. The lock itself is needed only when a row has
  // to be searched for.
  const QByteArray file = ArchiveFile();
  DbTransaction together;
  // Two users may store the same document for the same person at once: the second one finds the row of the first.
  if (!given_.RowId) Change("lock table DORUCOVANI in share row exclusive mode");
  int row = FindRow();
  if (row)
    Update(row, file);
  else
    row = Insert(file);
  // Runs after both an insert and an update, because only now is the row's ID certain; the same
  // transaction keeps the request from pointing to a row that was not stored.
  if (given_.Prefix == 'U' && !given_.RequestId.isEmpty())
    Change("update UZADOSTI set IDPISEMNOSTZ = :ROW_ID where ID = :ID",
           { { "ROW_ID", row }, { "ID", given_.RequestId } });
  together.Commit();
  return row;
}

// An Error does not leave this function: it comes back as ErrorText, without the heading that the
// message may have. A caller that turns ShowErrors off has to look there.
SavedDelivery SaveDeliveryRecord(const DeliveryToSave& delivery) {
  try {
    return { DeliverySaver(delivery).Save() };
  } catch (const Error& error) {
    const QString head = "PDF\r" + delivery.PdfFile + "\r" + "se nepodařilo uložit do databáze: ";
    if (delivery.ShowErrors) ShowMsg(dynamic_cast<const Refused*>(&error) ? error.Text : head + error.Text);
    return { .ErrorText = error.Text };
  }
}
