/*
 * Lets PostgreSQL call C++ functions and lets those functions query the server in turn. A call
 * comes in through Enter, its arguments are unpacked inside InServer and become SqlValues, the
 * function that SiteOf found runs, and DatumOf turns the answer into the server's form. The server
 * reports errors by jumps and C++ by exceptions; InServer turns the one into the other, Enter
 * turns them back, and `failure` carries the error between them. BackendQuery goes the other way:
 * it has a query planned once through SPI and copies the answer of a run into a RowSet.
 */
#include "platform/sql/extension/backend.h"

#include <QVarLengthArray>

#include <charconv>

#include "platform/sql/date_formats.h"
#include "platform/sql/number_text.h"
#include "platform/sql/server/server_values.h"

// clang-format off
extern "C" {
#include <postgres.h>
#include <access/xact.h>
#include <catalog/pg_type.h>
#include <commands/dbcommands.h>
#include <executor/spi.h>
#include <funcapi.h>
#include <mb/pg_wchar.h>
#include <miscadmin.h>
#include <utils/builtins.h>
#include <utils/guc.h>
#include <utils/lsyscache.h>
#include <utils/numeric.h>
#include <utils/timestamp.h>

PG_MODULE_MAGIC;
PG_FUNCTION_INFO_V1(vantero_scalar);
PG_FUNCTION_INFO_V1(vantero_table);
void _PG_init();
}
// clang-format on

namespace {

// While this is set, InServer skips its call and throws the same message again, until Enter gives
// the error back to the server and clears it.
ErrorData* failure = nullptr;  // what the server has refused since the extension was entered
char* pretendedUser = nullptr;
char* pretendedNow = nullptr;

// Every call into the server goes through here. An error leaves `call` by a jump, so it makes no object that has a
// destructor and throws nothing itself.
template <class Call>
void InServer(const Call& call) {
  if (!failure) {
    MemoryContext const context = CurrentMemoryContext;
    PG_TRY();
    call();
    PG_CATCH();
    // CopyErrorData must not work in the server's error context, which FlushErrorState empties. In
    // the transaction's context the copy lives long enough for Enter to raise it.
    MemoryContextSwitchTo(CurTransactionContext);
    failure = CopyErrorData();
    FlushErrorState();
    MemoryContextSwitchTo(context);
    PG_END_TRY();
  }
  // Thrown after PG_END_TRY, when the server's own stack of handlers is restored; an exception out
  // of the block above would leave it pointing into a dead frame.
  if (failure) throw DbError(QString::fromUtf8(failure->message));
}

// ---- values

constexpr int kFirstDay = 730119;  // the server counts from 1.1.2000, DatabaseDate from 1.1.0001

// A value of the server's, unpacked inside InServer so far that the rest needs no further call.
struct Unpacked {
  Oid Type;  // InvalidOid for NULL
  const char* Bytes;
  size_t Length;
  int64 Whole;  // an integer, or the microseconds of a time
};

// Folds the types into a few kinds: int4 becomes INT8OID, varchar TEXTOID, float8 NUMERICOID with
// its digits as text, and a type without a case here becomes its output text. It must run inside
// InServer, as detoasting and output functions can raise errors. Bytes points into the server's
// memory and owns nothing.
Unpacked Unpack(Datum value, bool isNull, Oid type) {
  if (isNull) return { InvalidOid, nullptr, 0, 0 };
  switch (type) {
    case INT4OID:
      return { INT8OID, nullptr, 0, DatumGetInt32(value) };
    case INT8OID:
    case TIMESTAMPOID:
      return { type, nullptr, 0, DatumGetInt64(value) };
    case TEXTOID:
    case VARCHAROID:
    case BYTEAOID: {
      // A packed value may keep a short header, so start and length must come from the ANY macros,
      // which handle both forms.
      const varlena* bytes = PG_DETOAST_DATUM_PACKED(value);
      return { type == BYTEAOID ? type : TEXTOID, VARDATA_ANY(bytes), VARSIZE_ANY_EXHDR(bytes), 0 };
    }
    case NUMERICOID: {
      const char* text = DatumGetCString(DirectFunctionCall1(numeric_out, value));
      return { NUMERICOID, text, strlen(text), 0 };
    }
    default: {
      Oid output = InvalidOid;
      bool varies = false;
      getTypeOutputInfo(type, &output, &varies);
      const char* text = OidOutputFunctionCall(output, value);
      return { type == FLOAT8OID ? Oid(NUMERICOID) : Oid(TEXTOID), text, strlen(text), 0 };
    }
  }
}

// Moves the count from 2000 to the year 1: 86,401,000,000 microseconds are 86,401 seconds, which
// gives day 730120 and second 1, or 2.1.2000 00:00:01. Times before 1.1.0001 are held at day 0.
std::string DateText(int64 microseconds) {
  const int64 seconds = std::max<int64>(0, microseconds / USECS_PER_SEC + int64(kFirstDay) * SECS_PER_DAY);
  return StoredDate({ int(seconds / SECS_PER_DAY), int(seconds % SECS_PER_DAY) });
}

// The text of a date is written into `date`, which must outlive the value.
SqlValue ValueOf(const Unpacked& value, std::string& date) {
  const std::string_view text(value.Bytes, value.Length);
  switch (value.Type) {
    case InvalidOid:
      return {};
    case INT8OID:
      return { .What = SqlValue::Integer, .Whole = value.Whole };
    case TIMESTAMPOID:
      return { .What = SqlValue::Text, .Raw = date = DateText(value.Whole) };
    case NUMERICOID:
      return NumberOfServer(text);
    default:
      return { .What = value.Type == BYTEAOID ? SqlValue::Bytes : SqlValue::Text, .Raw = text };
  }
}

// An Integer carries no text, so from_chars reads nothing and `whole` keeps value.Whole. The text
// "42" is read to its end and takes the same short way; "4.5" stops at the point and goes through
// a double and numeric_in, as does a whole number too long for 64 bits.
Datum NumberDatum(const SqlValue& value) {
  Datum datum = 0;
  qint64 whole = value.Whole;
  const char* end = value.Raw.data() + value.Raw.size();
  const auto read = std::from_chars(value.Raw.data(), end, whole);
  if (value.What == SqlValue::Integer || (read.ec == std::errc() && read.ptr == end)) {
    InServer([&] { datum = NumericGetDatum(int64_to_numeric(whole)); });
    return datum;
  }
  // Made outside InServer, because a jump would skip the destructor of the QByteArray.
  const QByteArray text = NumberText(value.What == SqlValue::Real ? value.Number : TextToNumber(value.Raw));
  const char* digits = text.constData();
  InServer([&] { datum = DirectFunctionCall3(numeric_in, CStringGetDatum(digits), 0, Int32GetDatum(-1)); });
  return datum;
}

// Nothing for NULL. The server's texts cannot hold the character 0, so that is left out.
std::optional<Datum> DatumOf(const SqlValue& value, Oid type) {
  if (value.What == SqlValue::Null) return {};
  if (type == NUMERICOID) return NumberDatum(value);
  if (type == TIMESTAMPOID) {
    const DatabaseDate date = ParseDate(value.Raw);
    // The reverse of DateText: day 730120 and second 1 give (1 * 86400 + 1) * 1000000 =
    // 86,401,000,000.
    return Int64GetDatum((int64(date.Day - kFirstDay) * SECS_PER_DAY + date.Second) * USECS_PER_SEC);
  }
  std::string own;
  std::string_view bytes = value.Raw;
  if (value.What == SqlValue::Integer) bytes = own = std::to_string(value.Whole);
  if (value.What == SqlValue::Real) bytes = own = NumberText(value.Number).toStdString();
  if (type != BYTEAOID && bytes.find('\0') != std::string_view::npos) {
    own = std::string(bytes);
    std::erase(own, '\0');
    bytes = own;
  }
  // Empty counts as NULL, for bytes as well as texts. The test stands after the removal above, so
  // a text of nothing but zero characters becomes NULL too.
  if (bytes.empty()) return {};
  Datum datum = 0;
  InServer([&] {
    // cstring_to_text_with_len copies without looking at the encoding, so broken characters are
    // refused here; `false` makes the check raise an error instead of returning one.
    if (type != BYTEAOID) pg_verifymbstr(bytes.data(), int(bytes.size()), false);
    // bytea has the same layout as text, so one call builds both.
    datum = PointerGetDatum(cstring_to_text_with_len(bytes.data(), int(bytes.size())));
  });
  return datum;
}

std::optional<Datum> DatumOf(QByteArrayView cell, Oid type) {
  if (cell.isEmpty()) return {};
  return DatumOf({ .What = SqlValue::Text, .Raw = { cell.data(), size_t(cell.size()) } }, type);
}

// ---- calls from SQL

struct CallSite {  // what is known of one place in a statement after its first call; the server frees it
  const ServerFunction* Function;
  Oid Result;
  // Only the first nargs entries are filled. Domains are already replaced by their base types, as
  // the switch in Unpack knows no domains.
  Oid Arguments[FUNC_MAX_ARGS];
};

const CallSite& SiteOf(FunctionCallInfo call) {
  FmgrInfo* info = call->flinfo;
  if (info->fn_extra) return *static_cast<CallSite*>(info->fn_extra);
  CallSite* site = nullptr;
  const char* name = nullptr;
  InServer([&] {
    // fn_mcxt lives as long as fn_extra is used. The current context may be emptied between two
    // rows and would leave a dangling pointer.
    site = static_cast<CallSite*>(MemoryContextAlloc(info->fn_mcxt, sizeof(CallSite)));
    name = get_func_name(info->fn_oid);
    site->Result = get_func_rettype(info->fn_oid);
    for (int i = 0; i < call->nargs; ++i) site->Arguments[i] = getBaseType(get_fn_expr_argtype(info, i));
  });
  site->Function = &FindServerFunction(QString::fromUtf8(name));
  // Stored last: if the name is unknown and the lookup throws, no half-filled site is found by a
  // later call.
  info->fn_extra = site;
  return *site;
}

class Arguments {
 public:
  // dates_ gets its full size at once. If it grew, short strings would move together with their
  // characters, and the values that look at them would dangle.
  Arguments(FunctionCallInfo call, const CallSite& site) : dates_(call->nargs) {
    Unpacked given[FUNC_MAX_ARGS];
    InServer([&] {
      for (int i = 0; i < call->nargs; ++i) {
        given[i] = Unpack(call->args[i].value, call->args[i].isnull, site.Arguments[i]);
      }
    });
    for (int i = 0; i < call->nargs; ++i) values_.append(ValueOf(given[i], dates_[i]));
  }
  std::span<const SqlValue> Values() const { return { values_.data(), size_t(values_.size()) }; }

 private:
  QVarLengthArray<std::string, 8> dates_;
  QVarLengthArray<SqlValue, 8> values_;
};

// `call` looks into `arguments`, and its result may look into either, so DatumOf has to copy the
// result into server memory before both go out of scope.
Datum Scalar(FunctionCallInfo info) {
  const CallSite& site = SiteOf(info);
  const Arguments arguments(info, site);
  FunctionCall call(arguments.Values(), BackendSession());
  site.Function->Scalar(call);
  const std::optional<Datum> result = DatumOf(call.Result(), site.Result);
  info->isnull = !result;
  return result.value_or(0);
}

Datum Table(FunctionCallInfo info) {
  const CallSite& site = SiteOf(info);
  const Arguments arguments(info, site);
  FunctionCall call(arguments.Values(), BackendSession());
  const std::shared_ptr<RowSet> rows = site.Function->Table(call);
  // Creates setResult and setDesc, which may be read only after this; the columns are those that
  // the calling statement expects.
  InServer([&] { InitMaterializedSRF(info, MAT_SRF_USE_EXPECTED_DESC); });
  const auto* result = reinterpret_cast<ReturnSetInfo*>(info->resultinfo);
  const int count = result->setDesc->natts;
  // Cells are matched to columns by position alone, so the loops below rely on equal counts.
  if (count != int(rows->Columns.size())) throw Error("the declaration of a table function is out of date");
  QVarLengthArray<Datum, 32> values(count);
  QVarLengthArray<bool, 32> nulls(count);
  for (int row = 0; row < rows->Count(); ++row) {
    for (int i = 0; i < count; ++i) {
      const std::optional<Datum> value = DatumOf(rows->Cell(row, i), TupleDescAttr(result->setDesc, i)->atttypid);
      values[i] = value.value_or(0);
      nulls[i] = !value;
    }
    // The store copies the row, which is why both arrays can be used again for the next one.
    InServer([&] { tuplestore_putvalues(result->setResult, result->setDesc, values.data(), nulls.data()); });
  }
  return 0;
}

// No exception may leave: a process that crashes ends the connections of everybody. Errors are raised only here, where
// all C++ frames are gone.
Datum Enter(FunctionCallInfo info, Datum (*body)(FunctionCallInfo)) {
  // Static, as the text has to outlive the exception it was copied from and the jump of ereport
  // must leave nothing to destroy.
  static char refusal[2048];
  Datum result = 0;
  bool refused = true;
  try {
    result = body(info);
    refused = false;
  } catch (const std::exception& error) {
    const char* text = error.what();
    // Cuts at the border of a character, after at most 2047 bytes; the added 1 is room for the
    // closing zero.
    strlcpy(refusal, text, size_t(pg_mbcliplen(text, int(strlen(text)), sizeof refusal - 1)) + 1);
  } catch (...) {
    strlcpy(refusal, "ORA-01013: user requested cancel of current operation", sizeof refusal);
  }
  // Comes first, and even if the body caught the DbError and returned normally, so the server's
  // error keeps its own code and the statement fails. It is cleared beforehand because
  // ReThrowError does not return.
  if (failure) ReThrowError(std::exchange(failure, nullptr));
  if (refused) ereport(ERROR, errcode(ERRCODE_RAISE_EXCEPTION), errmsg_internal("%s", refusal));
  return result;
}

// A NULL arrives with no bytes and becomes an empty cell, the same as an empty text.
void AddCell(RowSet& rows, const Unpacked& cell) {
  const QByteArrayView bytes(cell.Bytes, qsizetype(cell.Length));
  if (cell.Type == INT8OID) return rows.AddCell(QByteArray::number(qint64(cell.Whole)));
  if (cell.Type == TIMESTAMPOID) return rows.AddCell(QByteArray::fromStdString(DateText(cell.Whole)));
  cell.Type == NUMERICOID ? AddServerNumber(rows, bytes) : rows.AddCell(bytes);
}

}  // namespace

Datum vantero_scalar(PG_FUNCTION_ARGS) { return Enter(fcinfo, Scalar); }
Datum vantero_table(PG_FUNCTION_ARGS) { return Enter(fcinfo, Table); }

// Tools and tests say who they are and what time it is; the server allows that to its administrators only.
void _PG_init() {
  DefineCustomStringVariable("vantero.login", "What USER answers.", nullptr, &pretendedUser, "", PGC_SUSET, 0, nullptr,
                             nullptr, nullptr);
  DefineCustomStringVariable("vantero.now", "What SYSDATE answers.", nullptr, &pretendedNow, "", PGC_SUSET, 0, nullptr,
                             nullptr, nullptr);
}

// The start of the client's statement serves as the key of the kept answer, so user and time stay
// the same for all rows of a statement. A setting changed meanwhile is seen with the next one.
const FunctionContext& BackendSession() {
  static FunctionContext session;
  static TimestampTz known = 0;
  const TimestampTz start = GetCurrentStatementStartTimestamp();
  if (start == known) return session;
  const char* user = pretendedUser;
  const char* database = nullptr;
  Timestamp now = 0;
  InServer([&] {
    // The session's user, not the current one, which changes inside a SECURITY DEFINER function.
    if (!*user) user = GetUserNameFromId(GetSessionUserId(), false);
    database = get_database_name(MyDatabaseId);
    now = DatumGetTimestamp(DirectFunctionCall1(timestamptz_timestamp, TimestampTzGetDatum(start)));
  });
  session.User = QString::fromUtf8(user).toUpper();
  session.Database = QString::fromUtf8(database);
  session.Now = *pretendedNow ? QByteArray(pretendedNow) : QByteArray::fromStdString(DateText(now));
  // Set last, so that after a failure above the next statement does not take the old session for
  // its own.
  known = start;
  return session;
}

BackendQuery::BackendQuery(const QByteArray& sql, const std::vector<DataType>& binds) : binds_(binds) {
  std::vector<Oid> types;
  for (const DataType type : binds) types.push_back(ServerTypeNumber(type));
  InServer([&] {
    SPI_connect();
    SPIPlanPtr plan = SPI_prepare(sql.constData(), int(types.size()), types.data());
    // SPI_finish frees what SPI has allocated; SPI_keepplan moves the plan out of its reach, so
    // that plan_ stays valid across statements.
    if (!plan || SPI_keepplan(plan) != 0) elog(ERROR, "a query cannot be prepared");
    plan_ = plan;
    SPI_finish();
  });
}

BackendQuery::~BackendQuery() { SPI_freeplan(static_cast<SPIPlanPtr>(plan_)); }

std::shared_ptr<RowSet> BackendQuery::Run(const std::vector<QByteArray>& values) const {
  // SPI_connect also switches to a memory context of its own, so the datums and cells made below
  // are freed by SPI_finish.
  InServer([] { SPI_connect(); });
  // After a failure the server itself cleans up, with the statement.
  const auto finish = qScopeGuard([] { failure ? 0 : SPI_finish(); });
  QVarLengthArray<Datum, 16> datums;
  QVarLengthArray<char, 16> nulls;
  for (size_t i = 0; i < values.size(); ++i) {
    const QByteArray bytes = binds_[i] == DataType::Blob ? BytesOfServer(values[i]) : values[i];
    const std::optional<Datum> datum = DatumOf(bytes, ServerTypeNumber(binds_[i]));
    datums.append(datum.value_or(0));
    // SPI reads 'n' as NULL and a blank as a value; the 0 in datums is then ignored.
    nulls.append(datum ? ' ' : 'n');
  }

  Unpacked* cells = nullptr;
  size_t count = 0;
  int columns = 0;
  InServer([&] {
    // `true` runs the query read-only, on the snapshot of the calling statement; 0 sets no limit
    // to the rows.
    const int code = SPI_execute_plan(static_cast<SPIPlanPtr>(plan_), datums.data(), nulls.data(), true, 0);
    if (code != SPI_OK_SELECT) elog(ERROR, "a query cannot be run: %s", SPI_result_code_string(code));
    TupleDesc description = SPI_tuptable->tupdesc;
    columns = description->natts;
    count = SPI_processed;
    // An ordinary allocation ends at 1 GB, which a large answer can exceed.
    cells = static_cast<Unpacked*>(palloc_extended(count * size_t(columns) * sizeof(Unpacked), MCXT_ALLOC_HUGE));
    for (int i = 0; i < columns && count > 0; ++i) {
      const Oid declared = TupleDescAttr(description, i)->atttypid;
      // Numbers below FirstNormalObjectId belong to the server's own objects; types created later
      // may be domains and are looked up.
      const Oid type = declared < FirstNormalObjectId ? declared : getBaseType(declared);
      for (size_t row = 0; row < count; ++row) {
        bool isNull = false;
        const Datum value = SPI_getbinval(SPI_tuptable->vals[row], description, i + 1, &isNull);
        // Filled column by column but laid out row by row: with 3 columns, row 2 and column 1 land
        // in cell 7. The loop that calls AddCell walks the cells in just this order.
        cells[row * size_t(columns) + size_t(i)] = Unpack(value, isNull, type);
      }
    }
  });

  auto rows = std::make_shared<RowSet>();
  rows->Columns.resize(size_t(columns));
  for (size_t row = 0; row < count; ++row) {
    for (int i = 0; i < columns; ++i) AddCell(*rows, *cells++);
    rows->EndRow();
  }
  return rows;
}
