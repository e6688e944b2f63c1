#pragma once

#include "Runtime/Text.h"

#include <optional>
#include <typeinfo>

namespace Orvane {

// The members of an enumeration by the names that files hold. An enumeration is described where it is declared,
// its members in order from 0:
//
//   enum class TExportFormat { efXML, efHTML, efText };
//   inline void Describe(EnumBuilder<TExportFormat>& e) { e.Members(u"efXML efHTML efText"); }
class EnumInfo {
public:
  template <class E> static const EnumInfo& Of();

  const Text& Name() const { return FName; }
  int Count() const { return int(FMembers.size()); }
  Text NameOf(int64_t ordinal) const;  // the number itself where there is no such member
  std::optional<int> Find(TextView name) const;  // ignoring case; a former name counts as its member

  // A name that members had in older files. Called while the system starts.
  void AddOldName(TextView oldName, TextView name) const;
  Text CurrentName(TextView name) const;  // `name` itself unless it is a former one

private:
  template <class E> friend class EnumBuilder;
  explicit EnumInfo(Text name) : FName(std::move(name)) {}
  static EnumInfo* Find(const std::type_info& type);
  static EnumInfo& Add(const std::type_info& type);

  Text FName;
  std::vector<Text> FMembers;
  mutable std::vector<std::pair<Text, Text>> FOldNames;
};

template <class E>
class EnumBuilder {
public:
  explicit EnumBuilder(EnumInfo& info) : FInfo(info) {}
  EnumBuilder& Members(TextView names) {  // with a blank between two
    FInfo.FMembers = Split(names, u' ');
    return *this;
  }

private:
  EnumInfo& FInfo;
};

inline void Describe(EnumBuilder<bool>& e) { e.Members(u"False True"); }

template <class E>
const EnumInfo& EnumInfo::Of() {
  static const EnumInfo& info = [] () -> const EnumInfo& {
    if (EnumInfo* known = Find(typeid(E))) return *known;  // another shared object was first
    EnumInfo& made = Add(typeid(E));
    EnumBuilder<E> builder(made);
    Describe(builder);
    return made;
  }();
  return info;
}

// Some members of an enumeration.
template <class E>
class TSet {
public:
  constexpr TSet() = default;
  constexpr TSet(std::initializer_list<E> members) {
    for (E member : members) FBits |= Bit(member);
  }
  static constexpr TSet FromBits(uint64_t bits) {
    TSet set;
    set.FBits = bits;
    return set;
  }

  constexpr bool Contains(E member) const { return FBits & Bit(member); }
  constexpr bool IsEmpty() const { return FBits == 0; }
  constexpr void Include(E member) { FBits |= Bit(member); }
  constexpr void Exclude(E member) { FBits &= ~Bit(member); }
  constexpr uint64_t Bits() const { return FBits; }

  friend constexpr TSet operator+(TSet a, TSet b) { return FromBits(a.FBits | b.FBits); }
  friend constexpr TSet operator-(TSet a, TSet b) { return FromBits(a.FBits & ~b.FBits); }
  friend constexpr TSet operator*(TSet a, TSet b) { return FromBits(a.FBits & b.FBits); }
  friend constexpr bool operator==(TSet a, TSet b) = default;

private:
  static constexpr uint64_t Bit(E member) { return uint64_t(1) << unsigned(member); }
  uint64_t FBits = 0;
};

// "[first,second]"; reading takes blanks and does without the brackets, and raises for a name that isn't a member.
Text SetToText(const EnumInfo& members, uint64_t bits);
uint64_t TextToSet(const EnumInfo& members, TextView text);

}  // namespace Orvane
