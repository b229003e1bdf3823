/*
 * Chooses the address to which a message for a records service goes, and the codes by which its
 * answer counts as a success. LoadSpslConfig builds a test and a production address from the
 * settings, either those of a faculty's own service or those of the central one, and
 * GetSpslEndpoint picks one of the two by IsSpslTestMode. Nothing is kept between calls, so a
 * change of faculty, setting or test flag counts from the next call on. An address that is not set
 * passes through with an empty Url and the name of its setting.
 */
#include "domain/services/records_service/endpoints.h"

#include "common/command_line.h"
#include "platform/data/session.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"
#include "shell/records_service_use.h"

// The setting holds four prefixes: test and production of the first faculty, then of the second.
static SpslConfig FacultyConfig(bool second) {
  const OrganisationSettings& settings = Settings();
  // A setting with fewer than four parts gives empty prefixes, since value() returns an empty
  // string past the end.
  const QStringList prefixes = settings.FacultyRecordsPrefixes.split(';');
  SpslConfig config{ .FacultyHosted = true, .SuccessCode = "00000" };
  if (second) {
    config.Test = { settings.FacultyRecordsTestAddressG, "FacultyRecordsTestAddressG", prefixes.value(2) };
    config.Production = { settings.FacultyRecordsAddressG, "FacultyRecordsAddressG", prefixes.value(3) };
  } else {
    config.Test = { settings.FacultyRecordsAddressP, "FacultyRecordsAddressP", prefixes.value(0) };
    config.Production = { settings.FacultyRecordsAddressP, "FacultyRecordsAddressP", prefixes.value(1) };
  }
  return config;
}

static SpslAddress CentralTestBase() {
  // The switch is asked first, so it wins over whatever the server name says.
  if (IsCommandLineSwitch("VSPSL")) return { Settings().SpslDevelopmentBase, "SpslDevelopmentBase" };
  const QString server = MainSession().Server.toUpper();
  if (server.contains("TESTFAK") || server.contains("TSTSTUD"))
    return { Settings().SpslTrainingBase, "SpslTrainingBase" };
  return { Settings().SpslTestBase, "SpslTestBase" };
}

static SpslAddress WithPath(SpslAddress base, int interfaceKind) {
  // The slash goes before the test for emptiness: a base of "/" alone counts as not set and does
  // not become a path without a host.
  if (base.Url.endsWith('/')) base.Url.chop(1);
  if (base.Url.isEmpty()) return base;
  base.Url +=
      interfaceKind == kStudentInterface ? "/ost/posta/plugins/vq/interface/student/" : "/ost/posta/interface/BP/";
  return base;
}

SpslConfig LoadSpslConfig(int interfaceKind) {
  const bool second = SameCode(Settings().FacultyCodeG, CurrentFaculty);
  const bool first = SameCode(Settings().FacultyCodeP, CurrentFaculty);
  // Once the central service is active, both faculties fall through to it. If both codes match the
  // current faculty, the first one wins.
  if ((first || second) && !IsSpslActive()) return FacultyConfig(!first);
  return { .Test = WithPath(CentralTestBase(), interfaceKind),
           .Production = WithPath({ Settings().SpslProductionBase, "SpslProductionBase" }, interfaceKind),
           .SuccessCode = "0000",
           .AcceptedCode = "1000" };
}

SpslAddress GetSpslEndpoint(int interfaceKind) {
  const SpslConfig config = LoadSpslConfig(interfaceKind);
  return IsSpslTestMode() ? config.Test : config.Production;
}

// The test host counts from the first message on: nothing of a test database may reach the real service.
bool IsSpslTestMode() { return SpslTestFlag || IsRestrictedMode || ParJenTest || IsTestDbHost; }

SpslLogin ResolveActorKind(SpslLogin kind) {
  return kind == SpslLogin::Referent && !GetFacultyParams().pmZpracovatelESSRef ? SpslLogin::ActingUser : kind;
}
