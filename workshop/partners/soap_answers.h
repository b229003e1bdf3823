// What the stand-ins for SOAP services share: reading a request, and the envelope of an answer or a fault.
#pragma once
#include "partner.h"
#include "platform/web/xml_element.h"

QString TextAt(const XmlElement* element, std::initializer_list<const char*> path);  // empty when it is not there
QString Tagged(const QString& name, const QString& markup);
QString Elements(const QString& prefix, const QMap<QString, QString>& values, const QStringList& names);

// `work` gets the body's one element and answers the markup of the answer's body. An Error becomes a fault.
struct SoapCall {
  const XmlElement* Header;
  const XmlElement& Operation;
  void RequireAccount(const QString& user, const QString& password) const;  // in the security header
};
PartnerAnswer AnswerSoap(const PartnerRequest& request, const std::function<QString(const SoapCall& call)>& work);
