// The structure of a PL/SQL block: declarations, steps and handlers. Expressions and SQL statements stay ranges of
// tokens; the interpreter hands them to the database when it reaches them.
#pragma once
#include "platform/sql/lexer.h"

struct TokenRange {
  int First = 0, Last = 0;  // the last one is not part of it
  bool IsEmpty() const { return First >= Last; }
};

struct BlockDeclaration {
  enum Kind {
    Variable,
    NewType,  // of collections
    Cursor,
    Exception,
    ExceptionNumber
  } What = Variable;  // PRAGMA EXCEPTION_INIT(Name, Value)
  QString Name = {};
  TokenRange Type = {};                       // of a variable
  TokenRange Value = {};                      // its first value, a cursor's query
  std::vector<BlockDeclaration> Params = {};  // of a cursor
};

struct BlockStep;

struct BlockBranch {
  TokenRange Condition = {};  // none = ELSE
  QStringList Exceptions = {};
  std::vector<BlockStep> Steps = {};
};

struct BlockStep {
  enum Kind {
    Block,     // Declarations, Branches[0], then one handler a branch
    If,        // the branches in their order
    Case,      // the same; Value is the operand if there is one
    Loop,      // LOOP and WHILE: Branches[0]
    ForRange,  // Name from Value to More
    ForRows,   // Name over the query or cursor in Value
    Exit,      // also CONTINUE; condition in Value
    Continue,
    Return,
    Nothing,
    Raise,    // Value: the exception, if there is one
    Assign,   // Value := More
    Select,   // Value without its INTO; More = the targets
    Write,    // INSERT, UPDATE, DELETE, LOCK TABLE …
    Execute,  // Value; INTO More; USING Using
    Open,     // Name; Value = arguments, More = the query or text of OPEN … FOR; USING Using
    Fetch,    // Name; INTO More; LIMIT Value
    Close,
    Commit,
    Rollback,
    Call  // Value: a procedure or a method of a collection
  } What = Nothing;
  int First = 0;  // its first token
  QString Name = {}, Label = {};
  TokenRange Value = {}, More = {}, Using = {};
  TokenRange Cut = {};  // INTO … of a SELECT, left out when it runs
  bool Reverse = false, Bulk = false;
  std::vector<BlockDeclaration> Declarations = {};
  std::vector<BlockBranch> Branches = {};
};

BlockStep ParseBlock(const TokenList& tokens);  // ORA-06550 with the place of what is wrong

// ORA-06550 with the token's line and column.
[[noreturn]] void ThrowPls(const TokenList& tokens, int token, const QString& text);
