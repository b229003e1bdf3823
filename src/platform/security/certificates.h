// Certificates that sign documents: from a key file, from the user's folder of key files and from the token.
#pragma once

struct SigningKey;  // security/signing_key.h

class Certificate {
 public:
  explicit Certificate(std::shared_ptr<const SigningKey> key) : key_(std::move(key)) {}
  static Certificate FromKeyFile(const QString& path, const QString& password);  // the one that belongs to the key
  QString Owner() const;                                                         // name as people read it
  QString Issuer() const;
  QString Provider() const;   // who keeps the key: the token's maker, or "Soubor" for a key file
  QString Container() const;  // name of the key there, or the key file's name
  QDateTime ValidFrom() const;
  QDateTime ValidTo() const;
  // Detached PKCS#7 with SHA-256, CAdES attributes and the issuers' certificates. Error when it has expired.
  QByteArray Sign(const QByteArray& bytes) const;
  int SignatureRoom() const;  // bytes that hold any of its signatures

 private:
  std::shared_ptr<const SigningKey> key_;
};

// The key files of a folder that open with the password that is told for their name; no password skips the file.
using PasswordOf = std::function<std::optional<QString>(const QString& fileName)>;
std::vector<Certificate> CertificatesInFolder(const QString& folder, const PasswordOf& passwordOf);
