// The database as a stored function sees it from inside the server: it can ask, and nothing more.
#pragma once
#include "platform/sql/connection.h"

Connection& RoutineConnection();
