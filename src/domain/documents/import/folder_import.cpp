// The import from a folder, in which the name of each PDF says whose it is:
//   TYPE-row_D-content_S-person_anything.PDF   as a document was exported; it can come back into its row
//   TYPE_S-person_anything.PDF
// "#K" or "#Z" behind the type marks a decision as positive or negative.
#include <QDir>
#include <QRegularExpression>

#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "domain/documents/bulk/document_deletion_and_export.h"
#include "domain/documents/delivery/delivery_files.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/documents/dispatch/outdated_letters.h"
#include "domain/documents/dispatch/outgoing_document.h"
#include "domain/documents/import/import_steps.h"
#include "platform/files/file_bytes.h"
#include "shell/message_window.h"
#include "shell/role_reach.h"

namespace {

struct NamedFile {
  QString Path = {};
  QString Marker = {};  // K, Z or none
  bool Long = false;
  int Content = 0;  // DOCY.DOCID in a long name
};

// By the key of the person.
QMultiMap<QString, NamedFile> FilesOf(const QString& folder, const QString& type) {
  const QRegularExpression name("^" + QRegularExpression::escape(type) + "(?:#([KZ]))?(-[^_]*_D-([^_]*))?_" +
                                    AgendaLetter() + "-(\\d+)_.*\\.PDF$",
                                QRegularExpression::CaseInsensitiveOption);
  QMultiMap<QString, NamedFile> files;
  for (const QFileInfo& file : QDir(folder).entryInfoList(QDir::Files | QDir::Hidden, QDir::Name | QDir::Reversed)) {
    const QRegularExpressionMatch parts = name.match(file.fileName());
    if (parts.hasMatch())
      files.insert(parts.captured(4),
                   { file.filePath(), parts.captured(1).toUpper(), parts.hasCaptured(2), parts.captured(3).toInt() });
  }
  return files;
}

// Of one form of the name: the unmarked files, or else those marked "K", or else the rest.
QList<NamedFile> Taken(const QList<NamedFile>& files, bool longForm) {
  for (const char* marker : { "", "K", "Z" }) {
    QList<NamedFile> taken;
    std::ranges::copy_if(files, std::back_inserter(taken),
                         [&](const NamedFile& file) { return file.Long == longForm && file.Marker == marker; });
    if (!taken.isEmpty()) return taken;
  }
  return {};
}

class FolderRun : public ImportRun {
 public:
  FolderRun(const FolderImport& import, const ImportChoices& choices)
      : ImportRun(choices), import_(import), files_(FilesOf(import.Folder, choices.Type)) {}

  void Run() {
    Report << "Zahájen import souboru ze složky: " + import_.Folder << "";
    bool missed = false;
    try {
      AskAboutRepeated();
      for (int done = 0; done < import_.Idents.size(); ++done) {
        if (Choices.Progress) Choices.Progress(done, int(import_.Idents.size()));
        DocumentPerson person(import_.Idents[done]);
        if (const QString why = WhyLeftOut(person.Ident); !why.isEmpty()) {
          Note(person, why);
          continue;
        }
        if (!ImportPerson(person)) {
          Note(person, QString(Choices.Replace ? "PRO STUDENTA/UCHAZEČE " : "") +
                           "NEBYL PROVEDEN IMPORT SOUBORU TYPU " + Choices.Type);
          missed = true;
        } else if (!import_.Cancellation) {
          WriteDecisionDate(person);
        }
      }
      if (const QStringList unused = UnusedFiles(); !unused.isEmpty())
        Report << ""
               << "NEPOUŽITÉ SOUBORY: " + unused.join(", ");
      // With a mistyped number, somebody has another's letter.
      if (missed && !together_.isEmpty())
        Report << ""
               << "VÍC SOUBORŮ JEDNÉ OSOBY, OVĚŘTE, ŽE VŠECHNY PATŘÍ JÍ: " + together_.join("; ");
      // Among many without a file nobody would see that it has reached another one.
      if (missed && !stored_.isEmpty())
        Report << "" << QString("ULOŽENÉ SOUBORY (%1), OVĚŘTE JMÉNA: ").arg(stored_.size()) + stored_.join("; ");
      Close(2);
    } catch (const ImportBreak& stop) {
      Report << stop.Line << ""
             << "Import byl ukončen";
    } catch (const Error& error) {
      Report << error.Text << ""
             << "Import byl ukončen";
    }
  }

 private:
  void AskAboutRepeated() {
    QMultiMap<QString, QString> names;
    for (const QString& ident : import_.Idents) {
      for (const NamedFile& file : files_.values(ident))
        if (!file.Long) names.insert(ident, QFileInfo(file.Path).fileName());
    }
    AskAboutStored(names, import_.DeleteUnsent ? "and DATUMODESLANI is not null" : "");
    AskAboutOld(names, import_.DeleteUnsent && Choices.Multi);
    AskAboutReserved(names);
  }

  // True when something was stored.
  bool ImportPerson(DocumentPerson& person) {
    if (IsSpslActive() && person.FileElsewhere()) return false;
    if (!Choices.Replace && !Choices.Multi && !HasReserved(person) && HasLiveDocument(person, Choices.Type)) {
      Note(person, "SOUBOR TYPU " + Choices.Type + " JIŽ BYL DŘÍVE PŘIDÁN");
      return false;
    }
    const QList<NamedFile> files = files_.values(person.Ident);
    bool stored = false;
    QStringList names;
    unsentDeleted_ = false;
    try {
      for (const NamedFile& file : Taken(files, true)) stored |= ImportFile(person, file);
      if (import_.Cancellation && UndeliveredNotices(person) >= 2) return stored;  // a short name would not say which
      QList<QByteArray> contents;
      for (const NamedFile& file : Taken(files, false)) {
        if (stored && !Choices.Replace && !Choices.Multi) break;  // a person has it only once
        if (IsLeftOut(person, file.Path)) continue;
        if (files.size() > 1) {  // one may be a second download of another
          const QByteArray bytes = LoadFile(file.Path);
          if (contents.contains(bytes)) continue;
          contents << bytes;
        }
        const bool done = ImportFile(person, file);
        if (done) names << QFileInfo(file.Path).fileName();
        stored |= done;
        if (done && Choices.Replace) break;
      }
    } catch (const Error& error) {
      Note(person, error.Text);
    }
    if (names.size() > 1) together_ << names.join(", ");
    return stored;
  }

  // Of the type, also those whose names say nothing that could be understood, as "Kopie - ROZS_S-1_a.pdf".
  QStringList UnusedFiles() const {
    const QRegularExpression type(
        "(?<![^\\W_])" + QRegularExpression::escape(Choices.Type) + "(?![^\\W_])",
        QRegularExpression::CaseInsensitiveOption | QRegularExpression::UseUnicodePropertiesOption);
    QStringList names = QDir(import_.Folder).entryList({ "*.pdf" }, QDir::Files | QDir::Hidden, QDir::Name);
    names.removeIf([&](const QString& name) { return used_.contains(name) || !name.contains(type); });
    return names;
  }

  static int UndeliveredNotices(DocumentPerson& person) {
    return Value(
               "select count(*) from DORUCOVANI where TYPSOUBORU = 'STORNO' and DOCYID is not null and DATUMDORUCENI is null and " +
                   QString(person.Kind) + "IDENT = :IDENT",
               { { "IDENT", person.Ident } })
        .toInt();
  }

  struct Target {
    ExportedDocument Document;
    int Content = 0;
  };

  // The undispatched document that the file would replace. A short name means the person's newest one of the type.
  std::optional<Target> TargetOf(DocumentPerson& person, const NamedFile& file) const {
    Target target{ { .Kind = person.Kind,
                     .DocType = Choices.Type,
                     .NameOverride = file.Path,
                     .CheckOnly = true,
                     .ByNote = file.Long },
                   file.Content };
    if (!file.Long) {
      const bool call = IsCallDocument(Choices.Type);
      QueryRows newest = Rows(
          "select ID, POZNAMKA, DOCYID from DORUCOVANI d where TYPSOUBORU = :TYP and " + QString(person.Kind) +
              "IDENT = :IDENT and " + OwnDocuments("d") + " and " + NotCancelled("d") +
              (call
                   ? " and POZNAMKA in (select to_char(SVID) from STUD2VYZVA where SVSIDENT = :IDENT and nvl(SVSTAV, '-') <> 'S')"
               : Choices.Type == "STORNO" ? " and DOCYID is not null"
                                          : "") +
              " order by ID desc",
          { { "TYP", Choices.Type }, { "IDENT", person.Ident } });
      if (newest.Empty() || newest["DOCYID"].IsNull()) return {};
      target.Content = newest["DOCYID"].AsInt();
      target.Document.NameOverride = ExportFileName(
          { Choices.Type, newest[call ? "POZNAMKA" : "ID"].Text(), newest["DOCYID"].Text(), person.Ident });
    }
    const QString refusal = ReplaceExportedDocument(target.Document);
    if (!refusal.isEmpty() && !file.Long) throw Error("SELHALA NAHRADA PDF SOUBORU: " + refusal);
    if (!refusal.isEmpty() || RowOf(person, target) == 0) return {};
    return target;
  }

  int RowOf(DocumentPerson& person, const Target& target) const {
    return Value(
               "select max(ID) from DORUCOVANI where DOCYID = :DOCY and TYPSOUBORU = :TYP and DATUMODESLANI is null and " +
                   QString(person.Kind) + "IDENT = :IDENT",
               { { "DOCY", target.Content }, { "TYP", Choices.Type }, { "IDENT", person.Ident } })
        .toInt();
  }

  // An export takes the documents that have left, too. What comes back of them is no new letter.
  bool HasLeft(DocumentPerson& person, const NamedFile& file) const {
    return file.Long && !Value("select 1 from DORUCOVANI where DOCYID = :DOCY and TYPSOUBORU = :TYP and " +
                                   QString(person.Kind) + "IDENT = :IDENT and DATUMODESLANI is not null",
                               { { "DOCY", file.Content }, { "TYP", Choices.Type }, { "IDENT", person.Ident } })
                             .isNull();
  }

  static QString MadeAnew(const QFileInfo& exported) {
    return "PÍSEMNOST BYLA OD EXPORTU SOUBORU " + exported.fileName() + " VYHOTOVENA ZNOVU";
  }

  // Its row has another content, though the file may have been signed since. The newer export may lie beside it.
  bool IsOfFormerLetter(DocumentPerson& person, const NamedFile& file) const {
    const auto name = file.Long ? ReadExportName(file.Path) : std::nullopt;
    return name &&
           !Value(QString("select 1 from DORUCOVANI d where %1 = :ID and TYPSOUBORU = :TYP and DOCYID <> :DOCY"
                          " and DATUMODESLANI is null and %2IDENT = :IDENT and ")
                          .arg(IsCallDocument(Choices.Type) ? "POZNAMKA" : "ID", person.Kind) +
                      NotCancelled("d"),
                  { { "ID", name->Id }, { "TYP", Choices.Type }, { "DOCY", file.Content }, { "IDENT", person.Ident } })
                .isNull();
  }

  // Deleted or cancelled since its export. Whoever wants it again as a new letter gives the file a short name.
  static bool WasTakenBack(const NamedFile& file) { return file.Long && file.Content > 0; }

  bool DeletesUnsent(const NamedFile& file) const {
    return !file.Long && !Choices.Replace && import_.DeleteUnsent && !unsentDeleted_;
  }

  // The name of a scan does not say about which fee, request, scholarship or examination it is, nor what a notice
  // cancels.
  void RequireOneMatter(DocumentPerson& person) const {
    const int matters = Value(QString(R"(
          select count(distinct POPLATEKID || '-' || ID_ZADOSTI || '-' || ID_SPREZKUMY || '-' ||
                                (select min(STIPID) from STIP where IDROZH = d.ID) || '-' ||
                                decode(TYPSOUBORU, 'STORNO', to_char(d.ID), 'PROT', POZNAMKA, 'ZKPOTV', POZNAMKA))
            from DORUCOVANI d
           where TYPSOUBORU = :TYP and %1IDENT = :IDENT and DATUMODESLANI is null and DOCYID is not null
             and (:SINCE is null or KDY >= :SINCE) and %2 and %3)")
                                  .arg(QChar(person.Kind))
                                  .arg(OwnDocuments("d"), NotCancelled("d")),
                              { { "TYP", Choices.Type }, { "IDENT", person.Ident }, { "SINCE", KeepsBefore } })
                            .toInt();
    if (matters > 1)
      throw Error(
          QString("MÁ NEODESLANÉ PÍSEMNOSTI V RŮZNÝCH VĚCECH, ") +
          (Choices.Replace ? "NAHRAĎTE JEDNOTLIVĚ TU, KTERÉ SE SOUBOR TÝKÁ" : "TU NEPOTŘEBNOU VYMAŽTE JEDNOTLIVĚ"));
  }

  // It may have been signed since, which only adds to it.
  static bool IsExported(const Target& target, const NamedFile& file) {
    const QByteArray stored = ReadStoredDocument(target.Content);
    return !stored.isEmpty() && LoadFile(file.Path).startsWith(stored);
  }

  // An exported letter comes back signed, and says what it said then. Meanwhile it may have been made anew, or be no
  // longer true.
  void RequireCurrent(int row, const Target& target, const NamedFile& file) const {
    const QFileInfo exported(file.Path);
    if (!Value("select 1 from DORUCOVANI where ID = :ID and KDY > :SAVED and nvl(IMPORTFILENAME, '-') <> :NAME",
               { { "ID", row }, { "SAVED", exported.lastModified() }, { "NAME", exported.fileName() } })
             .isNull())
      throw Error(MadeAnew(exported));
    if (!IsExported(target, file)) return;
    if (const QString changed = WhyOutdated(ReadOutgoingDocument(row)); !changed.isEmpty())
      throw Error("PÍSEMNOST UŽ NEODPOVÍDÁ SKUTEČNOSTI: " + changed);
  }

  // False: the file is passed over.
  bool ImportFile(DocumentPerson& person, const NamedFile& file) {
    const auto tidy = qScopeGuard([this] { Discard(); });
    if (IsOfFormerLetter(person, file)) {
      Note(person, MadeAnew(QFileInfo(file.Path)));
      return false;
    }
    std::optional<Target> target = Choices.Replace || file.Long ? TargetOf(person, file) : std::nullopt;
    if (target.has_value() != Choices.Replace || HasLeft(person, file)) return false;
    if (!target && WasTakenBack(file)) {
      Note(person,
           "PÍSEMNOST SOUBORU " + QFileInfo(file.Path).fileName() + " BYLA OD EXPORTU VYMAZÁNA NEBO STORNOVÁNA");
      return false;
    }
    if (target && file.Long) RequireCurrent(RowOf(person, *target), *target, file);
    if (DeletesUnsent(file) || (target && !file.Long)) RequireOneMatter(person);
    QString work = Prepare(file.Path);
    if (person.ServiceActive() && TooLarge(work)) return false;
    std::optional<NumberedRow> numbered;
    int made = 0;
    const auto dropped = qScopeGuard([&] {
      if (made) Attempt([&] { DropIfEmpty(made); });
    });
    if (IsSpslActive() && !IsCallDocument(Choices.Type) && person.FileRequired()) {
      const bool unchanged = StaysAsSigned(work);
      const bool overSignature = !unchanged && EndangersSignature(work) && AskAboutSignature();
      const QString failure = "SELHAL NAČTENÍ ČJ ZE SPSL: ";
      if (target) numbered = UndispatchedRow(person, "and DOCYID = " + QString::number(target->Content));
      if (!numbered && target && Choices.Type != "STORNO")  // a notice may have none
        throw Error(failure + "nahrazovaná písemnost nemá číslo jednací");
      if (!numbered && !target) {
        numbered = NewRow(person, failure);
        made = numbered->Id;
      }
      work = numbered ? WithBarcode(work, *numbered, overSignature) : file.Long ? WithImportDate(work) : work;
    } else if (file.Long) {
      work = WithImportDate(work);
    }
    work = Signed(work, person);
    const int row =
        target ? Replace(person, *target, file, work, numbered.has_value()) : Add(person, file, work, numbered);
    // Not before the new document is there to take their place.
    if (DeletesUnsent(file) &&
        !DeleteUndispatchedOfType(person.Ident, Choices.Type, &person.Row, unsentDeleted_, KeepsBefore, row)) {
      GiveBackDocument(row);
      return false;
    }
    const QString name = QFileInfo(file.Path).fileName();
    used_ << name;
    stored_ << name + " - " + person.Name();
    LinkMatter(file.Path, row);
    if (Choices.Type == "ROZH") {
      // An exported decision has no marker in its name, and comes back as what it was.
      const QString otherwise = target && file.Long ? "KLADNEROZH" : "null";
      Change("update DORUCOVANI set KLADNEROZH = decode(:ZNAK, 'K', 'A', 'Z', 'N', " + otherwise + ") where ID = :ID",
             { { "ZNAK", file.Marker }, { "ID", row } },
             "Písemnost byla uložena, ale nepodařilo se zapsat, zda je rozhodnutí kladné");
    }
    return true;
  }

  int Replace(DocumentPerson& person, Target target, const NamedFile& file, const QString& work, bool numbered) const {
    const int row = RowOf(person, target);
    target.Document.CheckOnly = false;
    target.Document.FilePath = work;
    // A call got its number when it was made, and the service may hold what it said then.
    const bool known = numbered || UndispatchedRow(person, "and ID = " + QString::number(row));
    target.Document.SpslSend = known ? "A" : "";
    target.Document.Another = !IsExported(target, file);
    target.Document.ImportFileName = QFileInfo(file.Path).fileName();
    const QString refusal = ReplaceExportedDocument(target.Document);
    if (!refusal.isEmpty()) throw Error("SELHALA NAHRADA PDF SOUBORU: " + refusal);
    return row;
  }

  int Add(DocumentPerson& person, const NamedFile& file, const QString& work,
          const std::optional<NumberedRow>& numbered) {
    const bool notAdmitted = person.Kind == 'U' && Choices.Type == "ROZH" && person.Text("PRIJAT") != "A";
    DeliveryToSave delivery{ .PdfFile = work,
                             .ForceNew = true,
                             .SendMail = Choices.Replace || notAdmitted ? "N" : "A" };
    if (numbered) {
      delivery.RowId = numbered->Id;
      delivery.Cj = numbered->Cj;
      delivery.Pid = numbered->Pid;
      delivery.SpslSend = "A";
    }
    return IsCallDocument(Choices.Type) ? StoreCall(person, file.Path, delivery) : Store(person, file.Path, delivery);
  }

  const FolderImport import_;
  const QMultiMap<QString, NamedFile> files_;
  bool unsentDeleted_ = false;  // of the person at hand
  QSet<QString> used_;          // names of files
  QStringList stored_;          // the same with the persons who got them
  QStringList together_;        // those that one person got
};

}  // namespace

QSet<QString> PersonsOfFiles(const QString& folder, const QString& type) {
  const QStringList persons = FilesOf(folder, type).keys();
  return { persons.begin(), persons.end() };
}

QStringList ImportDleDir(const FolderImport& import, const ImportChoices& choices) {
  FolderRun run(import, choices);
  run.Run();
  return run.Report;
}
