// The stand-in for the records service that a faculty hosts itself: it numbers documents, and keeps each file as the
// element that it was given.
#pragma once
#include "partner.h"
#include "platform/web/xml_element.h"

class FacultyRecordsStandIn {
 public:
  static constexpr const char* kAccounts = "zkouska;Heslo<1>;provoz;Heslo<2>";  // as in the settings
  static constexpr const char* kPrefixes = "BBM.SPS.TP.;BBM.SPS.P.;BBM.SPS.TG.;BBM.SPS.G.";

  QStringList Files() const;              // each as "title|reference"
  void Refuse(const QString& operation);  // from now on; an empty name ends that

 private:
  PartnerAnswer Answer(const PartnerRequest& request);
  QString Work(const XmlElement& operation);
  std::vector<XmlDocument>::iterator Find(const XmlElement& identifiers);

  mutable std::mutex guard_;
  std::vector<XmlDocument> files_;
  int documents_ = 0;
  QString refused_;

 public:
  Partner Server{ [this](const PartnerRequest& request) { return Answer(request); } };
};
