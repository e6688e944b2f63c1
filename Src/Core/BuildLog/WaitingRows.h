#pragma once

#include "Core/BuildLog/SQLite.h"

#include <tuple>
#include <vector>

namespace Orvane {

// New rows of a table, which wait to be written: several at once take less work than each by itself.
//
//   struct TNote {
//     static constexpr const char* Table = "Notes (NoteID, Words)";
//     auto Values() const { return std::tie(NoteID, Words); }
//     int64_t NoteID;
//     Bytes Words;
//   };
template <class Row>
class TWaitingRows {
public:
  explicit TWaitingRows(TSQLite& database) : FDatabase(database) { FRows.reserve(AtOnce); }

  // Writes the others first when there are enough of them. All that wait may still be changed.
  void Add(Row row) {
    if (FRows.size() == AtOnce) {
      Insert<AtOnce>(FRows.data());
      FRows.clear();
    }
    FRows.push_back(std::move(row));
  }
  // When a row can't be written, it waits on, and so do those behind it.
  void Write() {
    while (!IsEmpty()) WriteFirst();
  }
  void WriteFirst() {
    Insert<1>(FRows.data());
    DropFirst();
  }
  void DropFirst() { FRows.erase(FRows.begin()); }

  bool IsEmpty() const { return FRows.empty(); }
  Row& First() { return FRows.front(); }
  Row& operator[](size_t place) { return FRows[place]; }

private:
  static constexpr size_t AtOnce = 8;
  static constexpr size_t Columns = std::tuple_size_v<decltype(std::declval<const Row&>().Values())>;

  // With "OR FAIL", the rows before one that can't be written stay. To take them back, the database would have
  // to copy each page before it changes it.
  static Bytes InsertStatement(size_t count) {
    Bytes places = "(?";
    for (size_t column = 1; column < Columns; column++) places += ", ?";
    places += ")";
    Bytes sql = Bytes("INSERT OR FAIL INTO ") + Row::Table + " VALUES " + places;
    while (--count > 0) sql += ", " + places;
    return sql;
  }
  template <size_t count> void Insert(const Row* rows) {
    static const Bytes sql = InsertStatement(count);
    TSQLiteQuery& insert = FDatabase.Prepared(sql.c_str()).Open();
    int place = 0;
    for (const Row* row = rows; row != rows + count; row++)
      std::apply([&](const auto&... values) { (insert.Change(++place, values), ...); }, row->Values());
    insert.Next();
  }

  TSQLite& FDatabase;
  std::vector<Row> FRows;
};

}  // namespace Orvane
