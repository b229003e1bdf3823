// Gathers the documents or receipts of all listed persons into one PDF or into a folder.
#pragma once

class Dataset;
struct OutgoingDocument;

enum class DownloadOf { Undelivered, Delivered, Receipts };
struct BulkDownload {
  QString Codes = {};  // of the document types, separated by commas
  DownloadOf What = DownloadOf::Undelivered;
  bool Warn = true;  // about a long list
};
void BulkDownloadDocuments(Dataset& list, const BulkDownload& download);

// Why a stored document that nobody has dispatched should be looked at before it is posted by hand; empty = it is
// right.
QString DoubtAboutPosting(const OutgoingDocument& document, const QDate& made);
