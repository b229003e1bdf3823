// Text files that others read: a told code page, told line ends, and one state of failure for a whole run, so that
// a full disk is reported once. Exports, protocols and logs are written through it.
#pragma once

class QFile;

struct TextForm {
  int CodePage = 1250;
  QString LineEnd = "\r\n";
  bool ByteOrderMark = false;  // of UTF-8, at the start of a new file
  bool Append = false;         // an existing file is extended
};

class TextWriter {
 public:
  explicit TextWriter(const QString& path, const TextForm& form = {});  // Error when the file cannot be created
  ~TextWriter();                                                        // closes; a failure then goes unseen
  bool Write(const QString& text);                                      // without a line end, at once on the disk
  bool WriteLine(const QString& text);
  bool Failed() const { return failed_; }  // from the first failure on nothing is written any more
  bool Close();                            // false when anything written has not reached the file

 private:
  bool Put(const QString& text, bool atOnce);

  std::unique_ptr<QFile> file_;
  TextForm form_;
  bool failed_ = false;
};
