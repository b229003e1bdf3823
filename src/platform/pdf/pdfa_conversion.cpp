#include "platform/pdf/pdfa_conversion.h"

#include <sys/resource.h>

#include <QProcess>
#include <QTemporaryDir>

#include "platform/files/file_bytes.h"
#include "platform/pdf/archive_marking.h"
#include "platform/pdf/foreign_file.h"
#include "platform/pdf/pdf_signature.h"

static constexpr int kLongestSeconds = 60;

QString PdfALevel(const QByteArray& file) {
  const auto declares = [&](const QByteArray& property, const char value) {
    return file.contains("<pdfaid:" + property + '>' + value) ||
           file.contains("pdfaid:" + property + "=\"" + value + '"');
  };
  QString level = "Standardní PDF";
  for (const char part : { '3', '1', '2' }) {
    if (!declares("part", part)) continue;
    level = QString("PDF/A-") + part;
    break;
  }
  for (const char conformance : { 'A', 'B' }) {
    if (declares("conformance", conformance)) return level + conformance;
  }
  return level;
}

// Embeds the fonts and turns all colours into RGB. The file comes from outside: its converter gets limited time, memory
// and output.
static bool Rewrite(const QString& folder) {
  QProcess converter;
  converter.setWorkingDirectory(folder);
  converter.setChildProcessModifier([] {
    const auto limit = [](auto what, rlim_t most) {
      const rlimit both{ most, most };
      setrlimit(what, &both);
    };
    limit(RLIMIT_CPU, kLongestSeconds);
    limit(RLIMIT_AS, rlim_t(4) << 30);
    limit(RLIMIT_FSIZE, rlim_t(1) << 30);
  });
  converter.setStandardOutputFile(QProcess::nullDevice());
  converter.setStandardErrorFile(QProcess::nullDevice());
  converter.start("gs", { "-dSAFER", "-dBATCH", "-dNOPAUSE", "-dQUIET", "-sDEVICE=pdfwrite", "-dPDFA=3",
                          "-dPDFACompatibilityPolicy=1", "-sColorConversionStrategy=RGB", "-dPDFSTOPONERROR",
                          "-sOutputFile=converted.pdf", "given.pdf" });
  if (!converter.waitForFinished(kLongestSeconds * 1000)) {
    converter.kill();
    converter.waitForFinished();
    return false;
  }
  return converter.exitStatus() == QProcess::NormalExit && converter.exitCode() == 0;
}

// An archive keeps only the notes that are printed, and the converter drops the others.
static void PrintVisibleNotes(QPDF& document) {
  for (QPDFPageObjectHelper& page : QPDFPageDocumentHelper(document).getAllPages()) {
    for (QPDFAnnotationObjectHelper& note : page.getAnnotations()) {
      if (note.getFlags() & (an_invisible | an_hidden | an_no_view)) continue;
      note.getObjectHandle().replaceKey("/F", QPDFObjectHandle::newInteger(note.getFlags() | an_print));
    }
  }
}

// Returns nothing when the converter refuses the file or loses pages.
static QByteArray Converted(const QByteArray& file, size_t pages) {
  const QTemporaryDir folder;
  if (!folder.isValid()) return {};
  SaveFile(folder.filePath("given.pdf"), file);
  if (!Rewrite(folder.path())) return {};
  QPDF document;
  ReadForeignDocument(document, LoadFile(folder.filePath("converted.pdf")));
  if (document.getAllPages().size() != pages) return {};
  MarkAsArchive(document);  // the converter's own mark is not found by everybody
  return WriteDocument(document);
}

bool ConvertToPdfA(const QString& path) {
  try {
    // The converter runs what looks like PostScript as a program, so it gets only what our own writer wrote.
    QPDF document;
    ReadForeignDocument(document, LoadFile(path));
    const size_t pages = document.getAllPages().size();
    if (pages == 0 || HasSignature(document)) return false;
    PrintVisibleNotes(document);
    const QByteArray rewritten = WriteDocument(document);
    QByteArray result = Converted(rewritten, pages);
    if (result.isEmpty()) {  // it stumbles over the bookmarks of some sound files, and takes their bare pages
      PdfDocument whole = PdfDocument::Read(rewritten), bare;
      bare.AppendPages(whole);
      result = Converted(bare.Bytes(), pages);
    }
    if (!result.isEmpty()) SaveFile(path, result);
    return !result.isEmpty();
  } catch (const std::exception&) {
    return false;
  }
}
