// Calls the web application for a request whose row the caller has committed to XPOMTAB under a one-time key.
#pragma once
struct TControl;

inline constexpr int kWebRequestTimeout = 600'000;  // milliseconds

QString OneTimeKey(const QString& subject);  // the subject's id, "_" and 15 random characters

// The row by which the web application knows a request for ours. Make it outside a transaction; its key ends with the
// object. Throws when the row cannot be written.
class WebHandOver {
 public:
  WebHandOver(const QString& name, const QString& key, const QString& parameters = {});
  ~WebHandOver();
  WebHandOver(const WebHandOver&) = delete;
  QString Answer() const;        // its PARAMETRY now, trimmed: the web application may write there
  void Keep() { kept_ = true; }  // the row stays, for whoever looks into a failure

 private:
  int id_ = 0;
  bool kept_ = false;
};

struct WebRequest {
  // 0 the document storage, 1 a first-instance decision, 2 a delivery receipt, 3 a text template, 4 facts about a
  // stored file, 5 and 8 an upload, 6 a deletion, 7 the thesis module.
  int Kind = 0;
  QString Key = {}, Redirect = {};
  QString FileName = {};     // takes the answer, or is uploaded; "-1" asks only for the size of the answer
  QString StorageType = {};  // of kind 8
  int CopyType = 0;          // only names the debug file
};
// A request that succeeded answers "OK", or the name of the file that took the answer; kinds 4, 5 and 8 answer with the
// web application's own text. Anything else is the text of a failure, or empty when the failure has been shown.
// A file is written only from a sound answer: not from an empty one or an error page, and a ".pdf" only from a whole
// PDF.
QString SendWebRequest(const WebRequest& request);

struct WebDownload {
  QString Name = {}, Redirect = {};  // of the request
  QString Id = {};                   // of what is stored; "-1" does nothing
  QString FileName = {};
};
bool DownloadViaWeb(const WebDownload& download);  // one stored file; a failure has been shown
qint64 SizeViaWeb(const WebDownload& download);    // its bytes; 0 when they are not known

bool IsWholePdf(const QByteArray& bytes);  // begins and ends as one

void TraceWebRequest(const QString& name, const QString& text);  // into the debug folder, for debug accounts
void LogToTextFile(const QString& name, const QString& line);    // "LOG_name.TXT" in the working folder; never fails
QString CopyTypeSuffix(int copyType);                            // 1 the master copy, 2 a duplicate

// Leads the user to a control before a message about it.
bool ShowAndFocus(TControl* control);  // shows it; false = it cannot take the focus
