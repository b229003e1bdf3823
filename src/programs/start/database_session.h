// The programs' one session with the database and what goes with it: who may connect and when, the report of a lost
// connection, the log of database errors, a sign of life every quarter of an hour and the check of the lowest version.
#pragma once
#include "platform/data/session.h"
#include "platform/ui/containers.h"

struct TConn {
  Session& DB = MainSession();
  TTimer tmRefresh{ "tmRefresh", nullptr }, TimerVerze{ "TimerVerze", nullptr };
  bool TestovatRegistry = true;  // compare the character set with this computer's settings; not for the guest account
  TConn();
  ~TConn();  // disconnects
  TConn(const TConn&) = delete;
};
inline std::unique_ptr<TConn> Conn;  // made by the program's start before anything else

inline QString PendingExitMessage;  // why the program must end: the login shows it and gives up

void GetDBMSOutputLines(QStringList& lines, bool append);  // what stored code has printed
