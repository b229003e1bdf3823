// The values that the bodies of messages fill in by themselves: who acts, for which organisation, under which mark.
#pragma once
#include "domain/services/records_service/soap_text.h"

// Actors in their full form, "number|unit".
QString SpslUser();
QString SpslReferent(const QString& ident);  // of the study or application, where the faculty lets referents act
QString ResolveProvedlKdo(const QString& actor);

QString FacultyIdOrg(const QString& faculty = CurrentFaculty);
// The organisation that counts for the record: its institute may have one of its own. The ident may begin with a
// letter.
QString ResolveIdOrg(const QString& idOrg, const QString& ident = {}, bool forceInstitute = false);
bool IsSpecialInstitute(const QString& institute);
QString StudentSubjectType(const QString& studyType);  // C, I or J

QString DispatchDefaultSource();
QString GetDeliverySpslSource(const QString& given, const QString& filingRecord, const QString& otherwise);

// The file-plan mark of a type of documents or attachments; rigorous procedures may have their own.
QString FilePlanMark(const QString& documentType, const QString& ident);
soap::Text FilePlanLines(const QString& mark);

struct ContactData;
// The person and the postal address of an addressee whose subject is known as `subject` ("S123").
soap::Text SubjectLines(const ContactData& contact, const QString& subject);
soap::Text PostalAddressLines(const ContactData& contact, const QString& subject);

soap::Text FirstInFile();                   // the place and state of a document that is put into a file
QString SourceOfKind(const QString& kind);  // GetZdrojTyp of a number given as text; anything else counts as -1
