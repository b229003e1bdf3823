// The one place for work copies of documents: a folder that only the user can read and that is removed when the program
// ends. Whoever fetches, stamps, signs or shows a document puts the file here.
#pragma once

QString PrivateFolder();  // ends with a separator
// Returns a path in the folder that no file has. Without a name it is "TMP_", 15 random characters and ".PDF".
QString PrivateFileName(const QString& name = {});

class WorkFile {  // a path in the private folder; the file is deleted at the end of the scope
 public:
  explicit WorkFile(const QString& name = {}) : Path(PrivateFileName(name)) {}
  ~WorkFile();
  WorkFile(const WorkFile&) = delete;
  const QString Path;
};
