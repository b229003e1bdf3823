// The client of the university's service that seals PDF documents and validates their signatures. Nothing here throws
// or shows a message. The requests and answers are logged beside the file.
#pragma once

struct SealAnswer {
  bool Done = false;
  QString Message = {};  // why not
  QString OutFile = {};  // the sealed file
  explicit operator bool() const { return Done; }
};
// Converts the file in place to PDF/A-3b, has it sealed and the seal validated. The result may replace the file;
// without a name it stands beside it. After a failure nothing is written under that name.
SealAnswer SealPdf(const QString& fileName, const QString& outFile = {});
SealAnswer VerifyPdfSeal(const QString& fileName);  // it carries a valid signature or seal
bool IsSealValidationSetUp();
