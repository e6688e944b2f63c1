#pragma once

#include "Runtime/Object.h"
#include "Runtime/Text.h"

namespace Orvane {

// A list of texts, each of which may carry an object; also a table of lines "name=value".
class TStrings : public TObject {
public:
  enum class Duplicates { Ignore, Accept, Error };  // for sorted lists only
  struct Item {
    Text String;
    Ref<TObject> Object;
  };

  TStrings() = default;
  TStrings(std::initializer_list<TextView> strings);

  int GetCount() const { return int(FItems.size()); }
  bool IsEmpty() const { return FItems.empty(); }
  const Text& operator[](int index) const { return Checked(index).String; }
  const Text& Get(int index) const { return Checked(index).String; }
  void Set(int index, Text value);
  const Ref<TObject>& GetObject(int index) const { return Checked(index).Object; }
  void SetObject(int index, Ref<TObject> object) { Checked(index).Object = std::move(object); }

  int Add(Text value) { return AddObject(std::move(value), nullptr); }
  virtual int AddObject(Text value, Ref<TObject> object);
  void AddStrings(const TStrings& other);
  void Insert(int index, Text value) { InsertObject(index, std::move(value), nullptr); }
  void InsertObject(int index, Text value, Ref<TObject> object);
  void Delete(int index);
  void Clear() { FItems.clear(); }
  void Exchange(int a, int b);
  void Move(int from, int to);
  void SetItems(std::vector<Item> items);  // in place of those that there are
  void Assign(const TStrings& other);  // with its objects, but not its settings

  int IndexOf(TextView value) const;  // -1 when it isn't there, as for all of these
  int IndexOfName(TextView name) const;
  int IndexOfObject(const TObject* object) const;
  bool Contains(TextView value) const { return IndexOf(value) >= 0; }
  bool ContainsName(TextView name) const { return IndexOfName(name) >= 0; }
  void EnsureInList(TextView value) {
    if (!Contains(value)) Add(Text(value));
  }
  bool Find(TextView value, int& index) const;  // in a sorted list; else the place where it belongs
  void Sort();

  Text GetName(int index) const;  // before the first "="; empty when there is none
  Text GetValueFromIndex(int index) const;
  Text GetValue(TextView name) const;
  void SetValue(TextView name, TextView value);  // an empty value removes the line

  // All lines, each with a line break behind it.
  virtual Text GetText() const;
  virtual void SetText(TextView text);
  // Items between commas; those with blanks, commas or quotes stand in double quotes.
  Text GetCommaText() const { return GetDelimitedText(u',', false); }
  void SetCommaText(TextView text) { SetDelimitedText(text, u',', false); }
  Text GetDelimitedText(char16_t delimiter, bool strict) const;  // strict: blanks don't separate
  void SetDelimitedText(TextView text, char16_t delimiter, bool strict);

  bool GetSorted() const { return FSorted; }
  void SetSorted(bool sorted);
  Duplicates GetDuplicates() const { return FDuplicates; }
  void SetDuplicates(Duplicates duplicates) { FDuplicates = duplicates; }
  bool GetCaseSensitive() const { return FCaseSensitive; }
  void SetCaseSensitive(bool sensitive);
  const Text& GetLineBreak() const { return FLineBreak; }
  void SetLineBreak(Text lineBreak) { FLineBreak = std::move(lineBreak); }

  std::vector<Text> Texts() const;  // without the objects
  std::vector<Item>::const_iterator begin() const { return FItems.begin(); }
  std::vector<Item>::const_iterator end() const { return FItems.end(); }

protected:
  virtual int CompareStrings(TextView a, TextView b) const;

private:
  Item& Checked(int index) { return const_cast<Item&>(std::as_const(*this).Checked(index)); }
  const Item& Checked(int index) const;

  std::vector<Item> FItems;
  Text FLineBreak{CrLf};
  Duplicates FDuplicates = Duplicates::Ignore;
  bool FSorted = false;
  bool FCaseSensitive = false;
};

}  // namespace Orvane
