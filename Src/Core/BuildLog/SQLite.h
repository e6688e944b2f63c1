#pragma once

#include "Runtime/DateTime.h"
#include "Runtime/Exceptions.h"

#include <memory>
#include <optional>
#include <unordered_map>

struct sqlite3;
struct sqlite3_stmt;

namespace Orvane {

// An error of the database.
class ESQLiteError : public Exception {
public:
  ESQLiteError(int code, const Text& message) : Exception(message), FCode(code) {}
  int Code() const { return FCode; }  // SQLITE_FULL and its like
  bool IsDamage() const;              // the file is broken, or no database at all

private:
  int FCode;
};

// A statement with its values and rows. It is compiled once and may be opened any number of times.
//
//   TSQLiteQuery query(database, "SELECT LogID, ItemName FROM PMLog WHERE BuildID = ?");
//   for (query.Open(buildID); query.Next();) Show(query.GetInt(0), query.GetText(1));
class TSQLiteQuery {
public:
  TSQLiteQuery(sqlite3* database, BytesView sql);

  // The values of the "?" in their order: numbers, enumerations, dates and texts; an empty optional is NULL. Texts
  // in UTF-8 aren't copied: they must last until the query is closed.
  template <class... Values> TSQLiteQuery& Open(const Values&... values) {
    Close();
    int index = 0;
    (Bind(++index, values), ...);
    return *this;
  }
  // Another value for a "?", which count from 1; before the first Next.
  template <class T> void Change(int index, const T& value) { Bind(index, value); }
  bool Next();   // false behind the last row
  void Close();  // an open query keeps the database from ending its transaction

  // Columns count from 0. NULL is 0 and the empty text.
  bool IsNull(int column) const;
  int64_t GetInt(int column) const;
  double GetDouble(int column) const;
  Text GetText(int column) const;
  template <class T> T Get(int column) const { return T(GetInt(column)); }

private:
  template <class T> void Bind(int index, const T& value) {
    if constexpr (std::is_convertible_v<T, TextView>) BindText(index, value);
    else if constexpr (std::is_convertible_v<T, BytesView>) BindUtf8(index, value);
    else if constexpr (std::is_integral_v<T> || std::is_enum_v<T>) BindInt(index, int64_t(value));
    else BindDouble(index, value);
  }
  template <class T> void Bind(int index, const std::optional<T>& value) {
    if (value) Bind(index, *value);
    else BindNull(index);
  }
  void BindText(int index, TextView value);
  void BindUtf8(int index, BytesView value);
  void BindInt(int index, int64_t value);
  void BindDouble(int index, double value);
  void BindNull(int index);
  [[noreturn]] void Raise() const;

  struct Finalizer { void operator()(sqlite3_stmt* statement) const; };
  std::unique_ptr<sqlite3_stmt, Finalizer> FStatement;
  std::vector<Bytes> FTexts;  // what is bound, by index
  bool FIsOpen = false;
};

// A connection to a database file, for one thread at a time. What it writes outlives the death of the process as
// soon as it is committed, and those who read the file meanwhile never wait for it, nor it for them.
class TSQLite {
public:
  enum class Access { Read, Write };  // writing makes a file that is missing
  TSQLite(const Text& fileName, Access access);

  operator sqlite3*() const { return FDatabase.get(); }

  // Compiled at the first use and kept: `sql` is a literal.
  TSQLiteQuery& Prepared(const char* sql);
  // Runs a statement that gives no rows, and tells how many it has changed.
  template <class... Values> int64_t Run(const char* sql, const Values&... values) {
    TSQLiteQuery& query = Prepared(sql).Open(values...);
    while (query.Next()) continue;
    return CountChanges();
  }
  // The first column of the first row, if there is one.
  template <class... Values> std::optional<int64_t> FindInt(const char* sql, const Values&... values) {
    TSQLiteQuery& query = Prepared(sql).Open(values...);
    std::optional<int64_t> found;
    if (query.Next() && !query.IsNull(0)) found = query.GetInt(0);
    query.Close();
    return found;
  }
  int64_t GetLastInsertID() const;

  void Begin() { Run("BEGIN IMMEDIATE"); }
  void Commit() { Run("COMMIT"); }
  void Rollback();  // never fails
  bool IsInTransaction() const;
  bool IsFileGone() const;      // somebody has deleted it: only this connection still has what was in it
  bool IsJournalEmpty() const;  // what is committed stands there until the file takes it over

private:
  void Open(const Bytes& uri, Access access);
  int64_t CountChanges() const;

  struct Closer { void operator()(sqlite3* database) const; };
  std::unique_ptr<sqlite3, Closer> FDatabase;
  std::unordered_map<const char*, TSQLiteQuery> FPrepared;  // by their literals; ends before the database
};

// All that is done in its scope is done as a whole, or not at all.
class TSQLiteTransaction {
public:
  explicit TSQLiteTransaction(TSQLite& database) : FDatabase(database) { FDatabase.Begin(); }
  TSQLiteTransaction(const TSQLiteTransaction&) = delete;
  ~TSQLiteTransaction() { FDatabase.Rollback(); }
  void Commit() { FDatabase.Commit(); }

private:
  TSQLite& FDatabase;
};

// All that is read in its scope is as it was at the beginning, whatever others write.
class TSQLiteView {
public:
  explicit TSQLiteView(TSQLite& database) : FDatabase(database), FIsOwn(!database.IsInTransaction()) {
    if (FIsOwn) FDatabase.Run("BEGIN");
  }
  TSQLiteView(const TSQLiteView&) = delete;
  ~TSQLiteView() {
    if (FIsOwn) FDatabase.Rollback();
  }

private:
  TSQLite& FDatabase;
  const bool FIsOwn;  // a transaction that is under way is a view, too
};

// A journal begins with a wait for the disk: after a power failure, its new rows must not be mixed up with those
// that it had before. An empty one had none, and a small transaction in this scope begins it without the wait.
class TSQLiteHaste {
public:
  explicit TSQLiteHaste(TSQLite& database);
  TSQLiteHaste(const TSQLiteHaste&) = delete;
  ~TSQLiteHaste();

private:
  TSQLite& FDatabase;
  const bool FIsSafe;
};

}  // namespace Orvane
