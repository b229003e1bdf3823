// Runs anonymous PL/SQL blocks: variables, conditions, loops, cursors, collections, dynamic statements and error
// handlers. The connection calls it for every statement that begins with DECLARE or BEGIN.
#pragma once
#include "platform/sql/connection.h"

// Binds of the block read and write params; an error in the block leaves what was written to the caller's transaction.
void RunBlock(Connection& database, const QString& block, ParamList& params);
