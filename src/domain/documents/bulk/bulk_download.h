// Gathers the documents or receipts of all listed persons into one PDF or into a folder.
#pragma once

class Dataset;

enum class DownloadOf { Undelivered, Delivered, Receipts };
struct BulkDownload {
  QString Codes = {};  // of the document types, separated by commas
  DownloadOf What = DownloadOf::Undelivered;
  bool Warn = true;  // about a long list
};
void BulkDownloadDocuments(Dataset& list, const BulkDownload& download);
