// What the records service answered: its status, the values in it, and the row of WLOG that a failure leaves.
// Elements are found by their names without regard to case and prefix.
#pragma once

class XmlDocument;
class XmlElement;

struct SpslAnswer {
  bool Ok = false;          // the work is done
  QString Status = "9999";  // the service's code; this one until an answer was read
  QString ErrorText = {};   // the service's text, also beside a success, or why there is no answer
  QByteArray Body = {};
  std::shared_ptr<const XmlDocument> Xml = {};  // null when the body is no XML
  bool LineFailed = false;                      // no whole answer came; at the central service that has been shown
  explicit operator bool() const { return Ok; }
};

// Reads the body and its status; Ok is for the caller to judge. What is no XML has the status "Error".
SpslAnswer ParseSpslStatus(const QByteArray& body, const QString& defaultCode = {});

XmlElement* FindChildNode(const XmlElement* node, const QString& name);  // null without one, and without a node
XmlElement* ChildAt(const XmlElement* node, size_t index);               // from 0; null likewise
QString ChildText(const XmlElement* node, const QString& name);          // empty likewise
// The element at the path below the SOAP body. Of links to files, that one counts whose description holds the text.
XmlElement* FindSoapElement(const SpslAnswer& answer, const QStringList& path, const QString& fileDescription = {});
QString ReadSoapValue(const SpslAnswer& answer, const QStringList& path, const QString& name);  // empty = not there

struct SpslFailure {
  QString ErrorText = {};
  QString ErrorMessage = {};  // for the details; empty = ErrorText
  QString Method = {}, Request = {}, Response = {};
  QDateTime LogDate = {};  // null = the database's time
  QString Sident = {};
  int Level = 400;
  QString Mark = "[SPSL]";  // heads the message
};
void LogSpslErrorToWlog(const SpslFailure& failure);  // masks passwords; a row that cannot be written is shown

QString MaskPasswords(const QString& request);
QString WithoutEncodedFile(const QString& request,
                           qsizetype longerThan = 0);  // a placeholder stands for an uploaded file
