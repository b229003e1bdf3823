// Certificates that sign documents: from a key file, from the user's folder of key files and from the token.
#pragma once

class Certificate {
 public:
  static Certificate FromKeyFile(const QString& path, const QString& password);  // the one that belongs to the key
  QString Owner() const;                                                         // name as people read it
  QString Issuer() const;
  QString Provider() const;   // what keeps the key: "SOFTWARE" for files, the maker's name for tokens
  QString Container() const;  // file name or label of the key
  QDateTime ValidFrom() const;
  QDateTime ValidTo() const;
  QByteArray Sign(const QByteArray& bytes) const;  // detached PKCS#7, SHA-256, signed attributes

 private:
  struct Key;
  std::shared_ptr<const Key> key_;
};
