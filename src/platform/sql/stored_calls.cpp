/*
 * Carries a call from SQL to a C++ routine and back. ArgumentsOf reads the arguments by the
 * declared types, the routine's body runs, and AnswerValue hands the result to the engine by the
 * type the QVariant really has. All of this happens inside Refusing, so a failure in reading or
 * answering is translated like one in the body.
 */
#include "platform/sql/stored_calls.h"

#include "platform/sql/date_formats.h"
#include "platform/sql/ora_errors.h"

// A text that already starts with ORA- keeps its own number; any other is reported as error 20000.
DbError Refusal(const std::exception& error) {
  const QString text = QString::fromUtf8(error.what());
  return text.startsWith("ORA-") ? DbError(text) : OraError(20000, -1, text);
}

QVariant ArgumentOf(FunctionCall& call, int i, DataType type) {
  if (call.IsNull(i)) return {};
  if (type == DataType::Number) return call.IsInteger(i) ? QVariant(call.Integer(i)) : QVariant(call.Number(i));
  if (type == DataType::Blob) return QByteArray(call.Raw(i).data(), qsizetype(call.Raw(i).size()));
  if (type == DataType::Date) return DateOfCell(QByteArray::fromStdString(StoredDate(ParseDate(call.Raw(i)))));
  return QString::fromUtf8(call.Text(i).data(), qsizetype(call.Text(i).size()));
}

static void AnswerValue(FunctionCall& call, const QVariant& value, DataType type) {
  // Returning without an answer leaves the function's result NULL.
  if (value.isNull()) return;
  switch (value.typeId()) {
    case QMetaType::QDateTime:
    case QMetaType::QDate:
      return call.Answer(CellOfDate(value.toDateTime()).toStdString());
    case QMetaType::QByteArray:
      return call.AnswerBytes({ value.toByteArray().constData(), size_t(value.toByteArray().size()) });
    case QMetaType::QString: {
      const std::string text = value.toString().toStdString();
      // A NUMBER function may return its result as text; it is answered as a number so that SQL
      // compares it as one.
      return type == DataType::Number && !text.empty() ? call.Answer(TextToNumber(text)) : call.Answer(text);
    }
    case QMetaType::Double:
      return call.Answer(value.toDouble());
    default:
      return call.Answer(value.toLongLong());
  }
}

// Missing optional arguments are still read, with an index beyond Count, and must come out as NULL
// there. So the list always has one entry for each declared parameter.
QVariantList ArgumentsOf(const Routine& routine, FunctionCall& call) {
  if (call.Count() > int(routine.Params.size())) ThrowOra(6553, -1, routine.Name);
  QVariantList arguments;
  for (const RoutineParam& param : routine.Params) {
    const int i = int(arguments.size());
    if (i >= call.Count() && !param.Optional) ThrowOra(6553, -1, routine.Name);
    arguments.append(ArgumentOf(call, i, param.Type));
  }
  return arguments;
}

template <class Body>
static void Refusing(const Body& body) {
  try {
    body();
  } catch (const std::exception& error) {
    // Throwing from inside the handler is fine here: the Abort handler below belongs to the same
    // try and does not see it.
    throw Refusal(error);
  } catch (const Abort&) {
    ThrowOra(1013);
  }
}

void CallStoredFunction(const Routine& routine, Connection& database, FunctionCall& call) {
  Refusing([&] { AnswerValue(call, routine.Value(database, ArgumentsOf(routine, call)), routine.Result); });
}

std::shared_ptr<RowSet> CallStoredTable(const Routine& routine, Connection& database, const QVariantList& arguments) {
  auto rows = std::make_shared<RowSet>();
  rows->Columns = routine.Columns;
  Refusing([&] { routine.Rows(database, arguments, *rows); });
  return rows;
}
