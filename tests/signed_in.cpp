// In every test house REFERENT is signed in for the windows, too.
#include "platform/data/session.h"
#include "shell/session_state.h"
#include "test_house.h"

static const HouseStep signedIn([] {
  ProgramKind = 'S';
  CurrentLogin = CurrentDbUser = "REFERENT";
  CurrentUserId = "2";
  CurrentFaculty = "90010"; }, [] {
  ProgramKind = ' ';
  for (QString* value : { &CurrentLogin, &CurrentDbUser, &CurrentUserId, &CurrentFaculty }) value->clear(); });
