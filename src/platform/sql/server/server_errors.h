// What the server says in its own words becomes an Oracle error with number, text and kind. The link to a server
// throws through here.
#pragma once

struct pg_conn;
struct pg_result;

DbError ServerError(const pg_result* result, const QByteArray& sql);  // `sql`: the server's own text that failed
DbError ConnectError(const pg_conn* server);                          // of a connection that did not come about
