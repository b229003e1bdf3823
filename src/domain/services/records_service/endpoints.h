// Where the messages to a records service go. The university has a central service with two interfaces; two faculties
// host one of their own until the central one is in use for them.
#pragma once
#include "domain/services/records_service/records_service_values.h"

inline constexpr int kGeneralInterface = 1, kStudentInterface = 2;

struct SpslAddress {
  QString Url = {};       // empty = not set
  QString Setting = {};   // where it is set, for the message about that
  QString IdPrefix = {};  // of the sources of identifiers at a faculty's service
};
struct SpslConfig {
  bool FacultyHosted = false;
  SpslAddress Test = {}, Production = {};
  QString SuccessCode = {}, AcceptedCode = {};
};
SpslConfig LoadSpslConfig(int interfaceKind = kGeneralInterface);  // for the user's faculty, as things stand now
SpslAddress GetSpslEndpoint(int interfaceKind = kGeneralInterface);

inline bool SpslTestFlag = false;  // sends everything to the test instances; see TiFISFunct::SetTest
bool IsSpslTestMode();

// The referent acts only at a faculty that says so; elsewhere the user does.
SpslLogin ResolveActorKind(SpslLogin kind);

inline const QString kSoapNamespace = "http://schemas.xmlsoap.org/soap/envelope/";
inline const QString kErmsNamespace = "http://nsess.public.cz/erms/v_02_00";
inline const QString kFacultyInterfaceNamespace = "http://www.mvcr.cz/ess/v_1.0.0.0";
inline const QString kDataBoxNamespace = "http://isds.czechpoint.cz/v20";
inline const QString kWssBase = "http://docs.oasis-open.org/wss/2004/01/oasis-200401-wss-";
inline const QString kWsseNamespace = kWssBase + "wssecurity-secext-1.0.xsd";
inline const QString kWsuNamespace = kWssBase + "wssecurity-utility-1.0.xsd";
inline const QString kPasswordText = kWssBase + "username-token-profile-1.0#PasswordText";
inline const QString kBase64Binary = kWssBase + "soap-message-security-1.0#Base64Binary";
