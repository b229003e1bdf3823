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

struct WebDownload {
  QString Name = {}, Redirect = {};  // of the request and of the web application's page
  QString Id = {};                   // of the stored item
  QString FileName = {};
};
bool DownloadViaWeb(const WebDownload& download);               // the file is there afterwards
std::optional<qint64> SizeViaWeb(const WebDownload& download);  // asks only for its size
