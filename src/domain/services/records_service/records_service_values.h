// Who speaks to the records service, and the default metadata of what is handed over to it.
#pragma once

enum class SpslLogin {
  UserName,
  Password,
  ActingUser,
  TimeStamp,
  Referent,  // of a study or an application
  FeeReferent
};
struct SpslLoginQuery {
  SpslLogin Kind = SpslLogin::UserName;
  bool Test = false;  // the test accounts
  int Ident = 0;      // study or application
  bool Application = false;
  bool Full = false;  // with the identifier of the referent's unit
};
QString GetSpslLoginValue(const SpslLoginQuery& query);
QString GetDebugSpslUserId();
QString SpslActorWithUnit(const QString& personalNo);  // "number|unit" for a referent of the faculty who has a unit

struct SpslMetadataQuery {
  QString Item = {};  // "SSUIDNO" or "OSB_ID"
  QString Unit = {}, Kind = {}, Default = {};
};
QString GetSpslMetadataValue(const SpslMetadataQuery& query);

struct SpslRetentionQuery {
  QString Item = {};  // "SpisovyZnak", "SkartacniZnak" or "SkartacniLhuta"
  QString Kind = {}, Value = {};
  bool LifelongLearning = false;
};
QString GetSpslRetentionDefault(const SpslRetentionQuery& query);

QString GetReferentSpisId(const QString& referent, const QString& otherwise);
