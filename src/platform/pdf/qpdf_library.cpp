/*
 * Reads a PDF from bytes and writes one into memory, in a plain layout whose bytes can be searched
 * afterwards.
 */
#include "platform/pdf/qpdf_library.h"

void ReadDocument(QPDF& document, const QByteArray& bytes) {
  document.setSuppressWarnings(true);
  document.processInputSource(std::make_shared<BufferInputSource>("PDF", bytes.toStdString()));
}

QByteArray WriteDocument(QPDF& document) {
  QPDFWriter writer(document);
  writer.setOutputMemory();
  writer.setMinimumPDFVersion("1.7");
  // PDF/A forbids encryption, so a document read from an encrypted file is written without it.
  writer.setPreserveEncryption(false);
  writer.setObjectStreamMode(qpdf_o_disable);  // signatures and marks are looked for in the plain file
  writer.setStreamDataMode(qpdf_s_preserve);
  writer.setNewlineBeforeEndstream(true);
  writer.write();
  const std::shared_ptr<Buffer> bytes = writer.getBufferSharedPointer();
  return QByteArray(reinterpret_cast<const char*>(bytes->getBuffer()), static_cast<qsizetype>(bytes->getSize()));
}
