// The server process as the extension sees it. Only backend.cpp includes the server's headers, whose names clash with
// ours and whose errors jump over C++ frames; everything that passes here is plain values and exceptions.
#pragma once
#include "platform/sql/function_call.h"
#include "platform/sql/row_set.h"

// A function that SQL can call: one of the two is set.
struct ServerFunction {
  std::function<void(FunctionCall& call)> Scalar = {};
  std::function<std::shared_ptr<RowSet>(FunctionCall& call)> Table = {};
};

// The function that is declared under this name; it lives as long as the process. backend.cpp asks functions.cpp.
const ServerFunction& FindServerFunction(const QString& name);

// The user and the time of the running statement.
const FunctionContext& BackendSession();

// A query that the server has planned and keeps. Once one has failed, all refuse to run until the statement that called
// the extension has ended with that error: a routine cannot swallow it.
class BackendQuery {
 public:
  BackendQuery(const QByteArray& sql, const std::vector<DataType>& binds);
  ~BackendQuery();
  BackendQuery(const BackendQuery&) = delete;

  // The values are texts as a client would send them. The answer has all columns of the query, without their names.
  std::shared_ptr<RowSet> Run(const std::vector<QByteArray>& values) const;

 private:
  void* plan_ = nullptr;
  std::vector<DataType> binds_;
};
