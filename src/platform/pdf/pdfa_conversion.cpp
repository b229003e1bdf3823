#include "platform/pdf/pdfa_conversion.h"

#include <sys/resource.h>

#include <QFile>
#include <QProcess>
#include <QTemporaryDir>

#include "platform/files/file_bytes.h"
#include "platform/pdf/archive_marking.h"
#include "platform/pdf/pdf_document.h"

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

bool ConvertToPdfA(const QString& path) {
  const QTemporaryDir folder;
  const QString converted = folder.filePath("converted.pdf");
  if (!folder.isValid() || !QFile::copy(path, folder.filePath("given.pdf")) || !Rewrite(folder.path())) return false;
  try {
    if (PdfDocument::Load(converted).PageCount() != PdfDocument::Load(path).PageCount()) return false;
    QPDF document;
    ReadDocument(document, LoadFile(converted));
    MarkAsArchive(document);  // the converter's own mark is not found by everybody
    SaveFile(path, WriteDocument(document));
    return true;
  } catch (const std::exception&) {
    return false;
  }
}
