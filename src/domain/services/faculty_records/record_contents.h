// What the requests to a faculty's records service carry: the application, a call to the person, and the file, filled
// from the row of a study or a web application.
#pragma once
#include "domain/services/faculty_records/metadata_xml.h"

class Dataset;

struct RecordContents {
  Dataset& Row;
  QString Prefix;                 // of its columns: "S" or "U"
  QString IdPrefix;               // of the sources of identifiers
  bool LifelongLearning = false;  // counts when the row does not say

  // With a reference number the service makes no new one. The PID is that of a document which is there already.
  void FillApplicationDocument(const MetadataView& document, const QString& reference, const QString& pid) const;
  void FillCallDocument(const MetadataView& document, const QString& name, const QString& fileReference) const;
  struct File {
    QString Title = {}, Description = {}, FileReference = {};
    QString Reference = {}, Pid = {};  // of the application inside
  };
  void FillIfisSpis(const MetadataView& spis, const File& file) const;

  QString Of(const QString& column) const;

 private:
  void FillIdentifier(const MetadataView& identifier, const QString& kind, const QString& value) const;
  QString Unit() const;
  void AddOwners(const MetadataView& record) const;
  void SetRetention(const MetadataView& record, const QString& mark = {}) const;
  void FillFaculty(const MetadataView& party) const;
  void FillAddressEnd(const MetadataView& address) const;
  void FillApplicationExtraData(const MetadataView& details, const QString& reference) const;
  QString AddressSuffix() const;
};
