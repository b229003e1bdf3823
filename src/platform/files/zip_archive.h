// Zip archives: registers that are downloaded packed, and the files of the office programs. Archives come from
// outside, so that nothing in them is believed before it is checked, and nothing is unpacked beyond a limit.
#pragma once

class ZipReader {
 public:
  static ZipReader Open(const QString& path);
  explicit ZipReader(const QByteArray& bytes);  // Error when it is no archive
  QStringList Names() const;                    // of files, as the archive has them: never use one as a path
  bool Contains(const QString& name) const;
  // In any case; deflate, also the 64-bit kind, and stored.
  QByteArray Read(const QString& name, qint64 limit = 256 << 20) const;

 private:
  struct Entry {
    QString Name = {};
    int Method = 0, Flags = 0;
    quint32 Crc = 0;
    quint64 Packed = 0, Size = 0, Header = 0;
  };
  const Entry* Find(const QString& name) const;

  QByteArray bytes_;
  std::vector<Entry> entries_;
};

class ZipWriter {
 public:
  void Add(const QString& name, const QByteArray& bytes);
  QByteArray Finish();

 private:
  QByteArray bytes_, directory_;
  int count_ = 0;
};
