// Reads Oracle SQL into the tree of syntax.h. The statement cache calls ParseSql; the block interpreter reads the types
// of variables in the middle of a block.
#pragma once
#include "platform/sql/lexer.h"
#include "platform/sql/syntax.h"

// One whole statement; a semicolon may close it. Throws DbError with Oracle's number and text and the place.
Statement ParseSql(const QString& sql);

Definition ParseStoredTable(const QString& sql);  // columns and keys of a table as the engine keeps its text

// A part of a longer text. `position` is the index of the first token and comes back behind the last one used;
// what follows there is the caller's matter.
ExprPtr ParseExpression(const TokenList& tokens, int& position);  // also a condition
SqlType ParseType(const TokenList& tokens, int& position);
SqlType ParseType(const QString& text);  // what Expr::Text of a CAST says
