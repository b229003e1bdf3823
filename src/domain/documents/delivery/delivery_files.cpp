/*
 * Gets the PDF of a delivery row, writes it to a file for saving or viewing, lists a person's
 * documents and puts an edited export back in its row. SaveDeliveryFile relies on ReadDeliveryPdf,
 * which asks the web application when the row has a storage ID and the database when not, and it
 * turns Error and Abort into a message or silence. ReplaceExportedDocument goes the other way: the
 * name of the file leads through ExportedRows to candidate rows, and only one that is neither
 * dispatched nor in storage is written.
 */
#include "domain/documents/delivery/delivery_files.h"

#include <QFile>

#include "common/private_folder.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "domain/documents/delivery/code_list_texts.h"
#include "domain/documents/delivery/delivery_record.h"
#include "domain/documents/delivery/document_person.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/filters/filter_slots.h"
#include "domain/letters/print_page_state.h"
#include "domain/requests/review_request_rules.h"
#include "domain/services/web_application/web_requests.h"
#include "platform/desktop/open_file.h"
#include "platform/files/file_bytes.h"
#include "shell/message_window.h"
#include "shell/records_service_use.h"

static QByteArray FetchFromWeb(const DeliveryPdf& pdf, const QString& storageId) {
  const bool receipt = pdf.Which == DeliveryPart::Receipt, notice = pdf.Which == DeliveryPart::Cancellation;
  if (WebAppUrl.isEmpty()) {
    throw Error(QString("V Parametrech není nadefinována cesta k webu Tevor, není možné podat žádost o ztažení ") +
                (receipt  ? "doručenky."
                 : notice ? "storna."
                          : "dokumentu."));
  }
  const QString subject = receipt ? "dorucenky" : notice ? "storna" : "dorucovani";
  QString redirect = receipt ? "stahni_dorucenku" : notice ? "stahni_storno" : "stahni_dorucovani";
  // Only the document itself has a second slot; for a receipt or a notice the slot has no effect
  // on the request.
  if (pdf.Which == DeliveryPart::Document && pdf.Slot == DocumentSlot::Second) redirect += "&doc=2";
  // The hand-over and the request below must carry the same key, so it is made once. For a
  // cancellation notice it is made from the storage ID with "_S" added.
  const QString key = OneTimeKey(storageId + (notice ? "_S" : ""));
  const WebHandOver request("Stazeni_" + subject, key, QString::number(pdf.DeliveryId));
  const WorkFile file;
  // Success is recognised by the answer being the very path that was asked for. Anything else ends
  // in Abort, which SaveDeliveryFile passes over without a message.
  if (SendWebRequest({ .Kind = receipt ? 2 : 0, .Key = key, .Redirect = redirect, .FileName = file.Path }) != file.Path)
    throw Abort();
  return LoadFile(file.Path);
}

// A storage ID takes precedence over content in the database. A receipt has no database column to
// fall back on, so without a storage ID its result is empty. For a cancellation the document
// columns are read, as the row is the notice's own.
QByteArray ReadDeliveryPdf(const DeliveryPdf& pdf) {
  const QString slot = SlotSuffix(pdf.Slot);
  QueryRows row = Rows("select * from DORUCOVANI where ID = :ID", { { "ID", pdf.DeliveryId } });
  const bool receipt = pdf.Which == DeliveryPart::Receipt;
  const QString storageId = row[receipt ? "DORUCENKYID" : "ULOZISTEID" + slot].Text();
  if (!storageId.isEmpty()) return FetchFromWeb(pdf, storageId);
  return receipt ? QByteArray() : ReadStoredDocument(row["DOCYID" + slot].AsInt());
}

void ViewPdfFile(const QString& fileName) {
  try {
    OpenDocument(fileName);
  } catch (const Error&) {
    ShowMsg("Program nenalezl aplikaci, ve které by šlo soubor prohlédnout a proto Vám umožní tento soubor si uložit.");
    SaveTempFileAs(fileName);
  }
}

static QString AskForTarget() {
  TSaveDialog dialog;
  dialog.Filter = "*.pdf|*.pdf";
  dialog.InitialDir = LastSaveFolder;
  dialog.AskOverwrite = false;  // asked here, of the name with its ending
  if (!dialog.Execute()) return {};
  const QString name = dialog.FileName + (dialog.FileName.contains(".PDF", Qt::CaseInsensitive) ? "" : ".pdf");
  // Any answer other than mrYes gives an empty name, which SaveDeliveryFile treats like a
  // cancelled dialog.
  const bool kept = QFile::exists(name) &&
                    ShowMessageDlgCz({ .Caption = "Info",
                                       .Text = "Soubor \r" + name + "\r" + "již existuje. Přejete si ho nahradit?",
                                       .Default = mrNo }) != mrYes;
  return kept ? QString() : name;
}

QString SaveDeliveryFile(DeliveryFileMode mode, const DeliveryPdf& pdf) {
  using enum DeliveryFileMode;
  // The target is asked for first, so that a user who cancels does not wait for a fetch from the
  // web.
  const QString fileName = mode == SaveAs ? AskForTarget() : PrivateFileName();
  if (fileName.isEmpty()) return {};
  // Empty for Quiet and Temporary, which therefore stay silent when the row has no document. An
  // Error is still shown for Temporary; trimming the message then removes the line break that
  // would stand before it.
  const QString failed = mode == SaveAs ? "Soubor se nepodařilo uložit"
                         : mode == View ? "Soubor se nepodařilo připravit"
                                        : "";
  try {
    const QByteArray bytes = ReadDeliveryPdf(pdf);
    if (bytes.isEmpty()) {
      if (!failed.isEmpty()) ShowMsg(failed);
      return {};
    }
    SaveFile(fileName, bytes);
  } catch (const Error& error) {
    if (mode != Quiet) ShowMsg((failed + "\r" + error.Text).trimmed());
    return {};
  } catch (const Abort&) {
    return {};
  }
  if (mode == SaveAs) ShowMsg("Uloženo");
  if (mode == View) ViewPdfFile(fileName);
  return fileName;
}

void OpenDeliveryList(QChar kind, const QString& ident, const QString& currentId, Query& list) {
  // The appeals program also knows archived applications, and has neither a filter nor a sort of documents.
  const bool appeals = RunningProgram == 'O';
  // Archived applications matter only for a person listed by UIDENT. The chosen table supplies the
  // CJPRIHLASKA column and does not limit which documents are listed.
  const QString applications = appeals && kind == 'U' ? PickTableHavingIdent("PRIHLASKA", "AUCHA", ident) : "PRIHLASKA";
  const Dataset::Hold hold(list);
  list.Close();
  // The inner query reads PISEMNOSTI but is named DORUCOVANI outside, so that a filter written for
  // that table fits its columns, and "1 = 1" lets conditions be appended. The kind completes the
  // owner column: 'S' makes p.SIDENT, 'U' makes p.UIDENT.
  list.SetSql(QString(R"(
    select * from (
      select p.UIDENT, p.SIDENT, p.ID, p.NAZEV, p.PJ ZALOZIL, p.KDY DKDY, p.SVID, p.KDY, p.DATUMDORUCENI,
             p.DATUMPRECTENI, p.DOCYID || p.ULOZISTEID PDFDOCY,
             (select 'A' from DOCY where DOCID = p.DOCYID and DOCUMENT is not null) DOCUMENT,
             p.KOD TYPSOUBORU, p.DOCYID, p.ULOZISTEID, p.ULOZISTETYP, p.DATUMODESLANI, p.MAILID, p.DORUCENKYID,
             p.SVIDDORUCSTORNO, p.STORNO, p.STAV, p.PRAVNIMOC, p.DATUMPRAVNIMOCI, p.DATUMVZDANI, p.SVSTAV,
             p.STORNOODESLANO, p.STORNODORUCENO, p.STORNOPRECTENO, p.SVDUVOD, p.SVADUVOD, p.SVDNYVYJADRENI, p.SVCJ,
             p.SVOPATRENI, p.SVDZAPISU, p.SVHODINYOD, p.SVHODINYDO, p.SVPOZNAMKA, p.SVTEXT, p.PISID, p.SVPID,
             p.SVDZAPISUDO, p.SVZAPISMISTO, p.SVZAPISMISTOEN, t.HROMDORUC, t.VZDANIPO, t.PROGRAM, nvl(p.CJ, p.SVCJ) CJ,
             p.SPSLSEND, p.SPSLVYPRAVENI, p.SPSLVYPRAVENO, nvl(p.REKTORATNI, 'N') REKTORATNI, p.SDRUZENY,
             p.POCETSTRANO, p.IMPORTFILENAME, p.DOCYID2 || p.ULOZISTEID2 DOCYID2, p.ULOZISTEID2, p.ULOZISTETYP2,
             (select 'A' from DOCY where DOCID = p.DOCYID2 and DOCUMENT is not null) DOCUMENT2,
             p.DATUMVYPRAVENI, p.SPSLPV, p.KLADNEROZH, p.ID_ZADOSTI, p.DATUMNEDORUCENI, p.DUVODNEDORUCENI,
             p.SPSLVYPRAVENIIDENT, (select max(r.UCJ) from %1 r where r.UIDENT = p.UIDENT) CJPRIHLASKA, p.DATUMREZCJ,
             p.ID_SPREZKUMY
        from PISEMNOSTI p
        left join TPISEMNOSTI t on t.KOD = p.KOD
       where p.%2IDENT = :IDENT) DORUCOVANI
     where 1 = 1)")
                  .arg(applications, kind),
              { { "IDENT", ident } });
  if (!appeals) AddFilterToQuery(list, tbDORUCOVANI);
  // A sort that the user has set replaces this default order; adding both would give the statement
  // two "order by" clauses.
  if (appeals || CurrentFilters[tbDORUCOVANI].AktualniSQLTrideni.isEmpty()) list.Sql << "order by DKDY, PISID";
  if (ExecQuery(list, { .Caption = "Přílohy nelze otevřít" }) && !currentId.isEmpty())
    list.Locate({ "ID" }, { currentId });
}

// Returns the condition on DORUCOVANI d that finds the rows which the name of an exported file means.
static QString ExportedRows(const ExportedDocument& exported, int id) {
  const QString ofPerson = " and d." + QString(exported.Kind) + "IDENT = :IDENT";
  const QString byNote = "d.POZNAMKA = to_char(:ID)";
  if (exported.DocType != "STORNO") {
    // The number in the name of a student's call is the key of the call, which the delivery row
    // keeps as text in POZNAMKA. For 812 the row with the note '812' is sought, not the one with
    // ID 812. For other documents the number is the row's ID.
    if (exported.Kind != 'S' || !IsCallDocument(exported.DocType)) return "d.ID = :ID" + ofPerson;
    return byNote + ofPerson + " and d.TYPSOUBORU in (" + QuoteList(exported.DocType) + ") and " + CallInForce("d");
  }
  // Here the number is the ID of the cancelled call's delivery row, and the notice is reached
  // through the call. Row 500 with the note '812' leads to STUD2VYZVA with SVID 812, and its
  // SVIDDORUCSTORNO, say 530, is the row to replace.
  if (exported.Kind == 'S' &&
      IsCallDocument(Value("select TYPSOUBORU from DORUCOVANI where ID = :ID", { { "ID", id } }).toString())) {
    return R"(d.ID in (select s.SVIDDORUCSTORNO from DORUCOVANI c, STUD2VYZVA s
                        where c.ID = :ID and s.SVSIDENT = c.SIDENT and to_char(s.SVID) = c.POZNAMKA))" +
           ofPerson;
  }
  // A bulk export names the notice itself, that of one person the document that it cancels.
  return (exported.ByNote ? "(" + byNote + " or d.ID = :ID) and d.TYPSOUBORU = 'STORNO'" : "d.ID = :ID") + ofPerson;
}

QString ReplaceExportedDocument(const ExportedDocument& exported) {
  const auto name = ReadExportName(exported.NameOverride.isEmpty() ? exported.FilePath : exported.NameOverride);
  if (!name) return "Neznámy formát souboru";
  const bool student = exported.Kind == 'S';
  QueryRows rows = Rows("select d.* from DORUCOVANI d where " + ExportedRows(exported, name->Id.toInt()) + " and " +
                            OwnDocuments("d") + " order by ID",
                        { { "ID", name->Id.toInt() }, { "IDENT", name->Ident } });
  if (rows.Empty()) {
    return student && (exported.DocType == "STORNO" || IsCallDocument(exported.DocType))
               ? "Nenalezena platná STORNO písemnost pro výzvu s ID = " + name->Id
               : "Nenalezena písmenost v DORUCOVANI s ID = " + name->Id;
  }
  int id = 0;
  // The content key from the name must still be the row's current one, so an export made before
  // the document was changed is not accepted. If several rows fit, the one with the highest ID is
  // taken, because they come in that order.
  for (Dataset& row : rows) {
    if (row["ULOZISTEID"].IsNull() && row["DATUMODESLANI"].IsNull() && row["DOCYID"].AsInt() == name->DocyId.toInt())
      id = row["ID"].AsInt();
  }
  if (!id) {
    return student
               ? "Písemnost SVID = " + name->Id + " je již odeslána, nebo stornována - nahrazení neprovedeno"
               : "Písemnost s DORUCOVANI.ID = " + name->Id + " je již odeslána, nebo vymazáná - nahrazení neprovedeno";
  }
  // A mere check ends here: the row has been found and can be replaced, but the file itself has
  // not been opened.
  if (exported.CheckOnly) return {};

  const bool toSend = !exported.SpslSend.isEmpty() && IsSpslActive(CurrentFaculty, true);
  QString failure = "Nepodařilo se nahradit soubor v DB";
  try {
    const QByteArray file = LoadFile(exported.FilePath);
    // The mark is sought in the first 1024 bytes and not just at the start, because some PDF files
    // have other bytes before it.
    if (!file.left(1024).contains("%PDF")) throw Error("Soubor není platný dokument PDF.");
    DbTransaction together;
    WriteDeliveryDocument(id, DocumentSlot::Main, file);
    // The text follows the progress, so that the caller learns whether storing the file or
    // recording the change went wrong.
    failure = "Nepodařilo se zaznamenat změnu souboru v DB";
    if (exported.Another) LinkDeliveryDocument(id, DocumentSlot::Second, 0);
    const QString another =
        exported.Another
            ? ",\n KLADNEROZH = " + VerdictAnew("DORUCOVANI") +
                  ", POZNAMKA = case when TYPSOUBORU in ('ROZH', 'ROZHD', 'ROZH2') then null else POZNAMKA end"
            : "";
    // An empty SPSLSEND or file name reaches Oracle as NULL, and nvl then keeps the stored value.
    Change(R"(
      update DORUCOVANI
         set KDO = :WHO, KDY = sysdate, SPSLSEND = nvl(:SEND, SPSLSEND), IMPORTFILENAME = nvl(:NAME, IMPORTFILENAME))" +
               another + " where ID = :ID",
           { { "WHO", CurrentUserId },
             { "SEND", toSend ? exported.SpslSend : QString() },
             { "NAME", exported.ImportFileName },
             { "ID", id } },
           "chyba update DORUCOVANI");
    together.Commit();
    return {};
  } catch (const Error& error) {
    return failure + ": " + error.Text;
  }
}
