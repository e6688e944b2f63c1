/*
 * Checks property sets, both the built-in version sets and those that packages define at run time.
 * The registry creates a set from its type name; its values are then set and read as text, by
 * scripts or through a file. The later tests cover what a set accepts, how it is stored, and how
 * services list sets by type and find them by name or position. User types and the designer
 * service are registered globally, so the tests share them unless they are taken back.
 */
#include "Core/ProjectObjects/ProjectObjectDesignService.h"
#include "Core/ProjectObjects/PropertySetTypeRegistry.h"
#include "Core/ProjectObjects/VersionPropertySets.h"
#include "Core/Utils/Values/PropertyText.h"

#include "Samples.h"

using namespace Orvane;
using testing::ElementsAre;

namespace {

using enum TPMUserActionPropertyType;

// Gives null for a type that the registry doesn't know.
Ref<TPMPropertySetObject> NewSet(TextView type, const Text& name = {}) {
  auto set = PropertySetTypeRegistry()->CreatePropertySet(type);
  if (set) set->SetName(name);
  return set;
}

// Six properties of six types, all but Sources with a default. Their order matters, since the
// property list and the stored values are expected in the order of this definition.
TPropertySetDef PathsType() {
  return {u"My Build.Paths",
          {{u"Output", ptString, u"bin"},
           {u"Sources", ptStrings},
           {u"Depth", ptInteger, u"3"},
           {u"Strict", ptBoolean, u"True"},
           {u"Since", ptDateTime, u"2024-02-01"},
           {u"Ratio", ptDouble, u"0.5"}}};
}

// Records each value a set writes as name, type and text, in the order of the calls, so that a
// test can compare the whole output.
struct StoredValues : ICustomPropertyWriter {
  void WriteProperty(const Text& name, TCustomPropType type, const Text& value, bool) override {
    Values.push_back(Concat({name, u":", EnumInfo::Of<TCustomPropType>().NameOf(int(type)), u"=", value}));
  }
  std::vector<Text> Values;
};

}  // namespace

TEST_F(ProjectObjects, AWin32SetShowsItsNumbersAsProductVersionWhileTheyAreLinked) {
  auto set = NewSet(u"win32 version info");
  set->Reset();  // the first run begins
  EXPECT_EQ(set->GetPropertyAsString(u"ProductVersion"), u"0.0.0.0");
  set->SetPropertyAsString(u"MajorVersion", u"3");
  // While linked, the product version is put together from the major, minor, release and build
  // numbers. With 3 and 17 set and the others still 0, that gives 3.0.0.17.
  set->SetPropertyAsString(u"buildversion", u"17");
  EXPECT_EQ(set->ToString(), u"3.0.0.17");
  EXPECT_EQ(set->GetPropertyAsString(u"PRODUCTVERSION"), u"3.0.0.17");
  set->SetPropertyAsString(u"LinkProductVersion", u"False");
  // The linked text was only computed, not stored. Once the link is off, the set shows its own
  // product version, which is still empty.
  EXPECT_EQ(set->GetPropertyAsString(u"ProductVersion"), u"");
  set->SetPropertyAsString(u"ProductVersion", u"2024 R2");
  EXPECT_EQ(set->GetPropertyAsString(u"ProductVersion"), u"2024 R2");

  set->SetPropertyAsString(u"SpecialBuildDetails", u"For the fair");
  set->SetPropertyAsString(u"CompanyName", u"Us");
  set->SetName(u"Version");
  // A reset clears what was set, such as the company, but keeps the special build details and the
  // name by which the set is found.
  set->Reset();
  EXPECT_EQ(set->GetPropertyAsString(u"CompanyName"), u"");
  EXPECT_EQ(set->GetPropertyAsString(u"SpecialBuildDetails"), u"For the fair");
  EXPECT_EQ(set->GetName(), u"Version");
  // Switching the link off once more shows the stored text. It is empty, so the reset has dropped
  // "2024 R2" as well.
  set->SetPropertyAsString(u"LinkProductVersion", u"False");
  EXPECT_EQ(set->GetPropertyAsString(u"ProductVersion"), u"");
}

TEST_F(ProjectObjects, TheFileVersionOfAnAssemblyFollowsWhileLinked) {
  auto set = NewSet(u".Net Assembly Info");
  set->SetPropertyAsString(u"MajorVersion", u"2");
  set->SetPropertyAsString(u"RevisionVersion", u"9");
  // Until here the file numbers followed the assembly's, giving 2 and 9. From now on they stand
  // still, so the 5 below reaches the assembly version only.
  set->SetPropertyAsString(u"LinkFileVersion", u"False");
  set->SetPropertyAsString(u"MajorVersion", u"5");
  EXPECT_EQ(set->ToString(), u"5.0.0.9");
  EXPECT_EQ(set->GetPropertyAsString(u"FileMajorVersion"), u"2");
  EXPECT_EQ(set->GetPropertyAsString(u"FileRevisionVersion"), u"9");
}

TEST_F(ProjectObjects, FilesAlwaysHoldTheNumbersOfAVersion) {
  auto set = NewSet(u"Win32 Version Numbers", u"Version");
  std::vector<Text> stored;
  // Only the name was given a value, yet the four numbers have to be stored as well. The switches
  // for linking and automatic updates keep their defaults and are left out.
  for (auto* property : set->GetClass().Properties())
    if (property->MustStore(*set)) stored.push_back(property->Name());
  EXPECT_EQ(GetSerializeName(*set), u"propertyset.win32.numbers");
  EXPECT_THAT(stored,
              ElementsAre(u"BuildVersion", u"MajorVersion", u"MinorVersion", u"Name", u"ReleaseVersion"));
}

TEST_F(ProjectObjects, ExcludedPropertiesAreNotThere) {
  auto set = NewSet(u"Win32 Version Numbers");
  EXPECT_EQ(set->GetPropertyListEx(true), u"BuildVersion,MajorVersion,MinorVersion,Name,ReleaseVersion");
  // Excluding a property, in any case, removes it altogether: it isn't listed, HasProperty denies
  // it and reading it throws. Hiding only takes it off the list, so Name is still there below.
  set->GetExcludedProperties().Add(u"MAJORVERSION");
  set->HideProperty(u"Name");
  EXPECT_EQ(set->GetPropertyList(),
            u"AutoUpdateFileVersionString,AutoUpdateProductVersionString,BuildVersion,"
            u"LinkProductVersion,MinorVersion,ReleaseVersion");
  EXPECT_FALSE(set->HasProperty(u"MajorVersion"));
  EXPECT_TRUE(set->HasProperty(u"Name"));
  EXPECT_EQ(ErrorOf<EPropertySetException>([&] { set->GetPropertyAsString(u"MajorVersion"); }),
            u"Property MajorVersion is excluded from this property set.");
  // An unknown property reads as empty text unless the second argument asks for an exception.
  EXPECT_EQ(set->GetPropertyAsString(u"Colour"), u"");
  EXPECT_EQ(ErrorOf<EPropertySetException>([&] { set->GetPropertyAsString(u"Colour", true); }),
            u"Object does not have a property named : Colour");
}

TEST_F(ProjectObjects, PropertySetsTellWhatTheyAccept) {
  PropertySetTypeRegistry()->RegisterUserPropertySet(PathsType());
  // Accepts is the expected answer and TypeName the type reported with it. The type is reported
  // for refused values too, and is empty only where the set has no such property. Empty text
  // passes for booleans as well as strings, and 2024-13-01 fails because there is no month 13.
  struct {
    TextView Type;
    const char16_t *Name, *Value;
    bool Accepts;
    TextView TypeName;
  } cases[] = {
      {u"Win32 Version Info", u"MajorVersion", u"12", true, u"Integer"},
      {u"Win32 Version Info", u"MajorVersion", u"1.2", false, u"Integer"},
      {u"Win32 Version Info", u"FileFlagDebug", u"", true, u"Boolean"},
      {u"Win32 Version Info", u"FileFlagDebug", u"perhaps", false, u"Boolean"},
      {u"Win32 Version Info", u"CompanyName", u"", true, u"String"},
      {u"Win32 Version Info", u"Colour", u"1", false, u""},
      {u"My Build.Paths", u"Sources", u"a\r\nb", true, u"String"},
      {u"My Build.Paths", u"Depth", u"x", false, u"Integer"},
      {u"My Build.Paths", u"Strict", u"", true, u"Boolean"},
      {u"My Build.Paths", u"Since", u"2024-13-01", false, u"DateTime"},
      {u"My Build.Paths", u"Ratio", u"1.5", true, u"Float"},
      {u"My Build.Paths", u"MajorVersion", u"1", false, u""},
  };
  for (auto& each : cases) {
    // Starts with a text that no case expects, so an empty type name proves that the call has
    // written it.
    Text typeName = u"?";
    EXPECT_EQ(NewSet(each.Type)->CanAcceptValue(each.Name, each.Value, typeName), each.Accepts)
        << ToUtf8(each.Name);
    EXPECT_EQ(typeName, each.TypeName) << ToUtf8(each.Name);
  }
}

TEST_F(ProjectObjects, PackagesDefinePropertySets) {
  auto registry = PropertySetTypeRegistry();
  registry->RegisterUserPropertySet(PathsType());
  // The same name in other case doesn't replace the first definition: the registry still lists "My
  // Build.Paths", and a new set has all six properties rather than none.
  registry->RegisterUserPropertySet({u"MY BUILD.PATHS", {}});
  EXPECT_FALSE(registry->CreatePropertySet(u"My Paths"));
  EXPECT_THAT(registry->GetPropertySetTypes(),
              ElementsAre(u"Win32 Version Numbers", u"Win32 Version Info", u".Net Assembly Numbers",
                          u".Net Assembly Info", u"My Build.Paths"));

  auto set = NewSet(u"My Build.Paths", u"Paths");
  set->SetPropertyAsString(u"Depth", u"5");
  EXPECT_EQ(set->GetPropertyList(), u"Output,Sources,Depth,Strict,Since,Ratio");
  EXPECT_EQ(set->GetMemberNames().size(), 6u);  // what editors offer behind its name
  // The third argument turns an unknown name into an error, which mentions the set by its own
  // name, "Paths", and not by its type.
  EXPECT_EQ(ErrorOf([&] { set->SetPropertyAsString(u"Colour", u"red", true); }),
            u"Property :Colour not found on PropertySet : Paths");

  // Through a file and back.
  EXPECT_EQ(GetSerializeName(*set), u"propertyset.mybuildpaths");
  StoredValues file;
  dynamic_cast<ICustomPropertyObject&>(*set).WriteProperties(file);
  // Defaults are written along with the changed Depth, and so is the empty Sources. Strict is
  // declared as a boolean but stored as a string, which code that reads such files has to expect.
  EXPECT_THAT(file.Values,
              ElementsAre(u"Output:ptString=bin", u"Sources:ptStrings=", u"Depth:ptInteger=5",
                          u"Strict:ptString=True", u"Since:ptDateTime=2024-02-01", u"Ratio:ptDouble=0.5"));
  // The class is found by its name in the file, but the definition comes from
  // CustomPropertySetTypeName, so that is set before the values. It matches in any case, and the
  // set then reports the registered spelling.
  auto read = Cast<TPMPropertySetObject>(TSerializationRegistry::FindClass(u"propertyset.mybuildpaths")->Create());
  SetPropAsString(*read, &read->GetClass().PropertyNamed(u"CustomPropertySetTypeName"), u"my build.paths");
  // A value that doesn't fit its type is refused with False.
  EXPECT_FALSE(dynamic_cast<ICustomPropertyObject&>(*read).UpdateProperty(u"Depth", u"deep"));
  EXPECT_TRUE(dynamic_cast<ICustomPropertyObject&>(*read).UpdateProperty(u"Depth", u"5"));
  // A property that the definition no longer has causes no exception, so a file written with an
  // older definition can still be read.
  dynamic_cast<ICustomPropertyObject&>(*read).UpdateProperty(u"NoLongerThere", u"5");
  EXPECT_EQ(read->TypeName(), u"My Build.Paths");
  EXPECT_EQ(read->GetPropertyAsString(u"Depth"), u"5");
  // Output wasn't among the updates, so its default shows through.
  EXPECT_EQ(read->GetPropertyAsString(u"Output"), u"bin");
}

TEST_F(ProjectObjects, ScriptsUseEveryPropertySetAlike) {
  PropertySetTypeRegistry()->RegisterUserPropertySet(PathsType());
  // Runs the same script calls on a built-in set and on one defined by a package, as scripts
  // shouldn't notice the difference.
  for (auto [type, number] :
       {std::pair(u"Win32 Version Info", u"MajorVersion"), {u"My Build.Paths", u"Depth"}}) {
    auto set = NewSet(type);
    // Depth and MajorVersion can be used like members of the object, here with a number, and also
    // by name through the text methods below.
    set->Put(set->GetIDOfName(number), 7);
    EXPECT_EQ(Call(set, number).ToInt(), 7);
    Call(set, u"SetPropertyAsString", {number, u"8"});
    EXPECT_EQ(Call(set, u"GetPropertyAsStringForScripting", {number}).ToText(), u"8");
    EXPECT_FALSE(Call(set, u"hasproperty", {u"Colour"}).ToBool());
    EXPECT_EQ(Call(set, u"TypeName").ToText(), type);
    // For scripts an unknown property is an error even without a second argument, whereas the same
    // call from C++ gives empty text.
    EXPECT_THROW(Call(set, u"GetPropertyAsString", {u"Colour"}), EPropertySetException);
    EXPECT_THROW(Call(set, u"GetPropertyAsString"), EArgumentException);
    EXPECT_EQ(set->GetIDOfName(u"Colour"), IScriptObject::UnknownName);
  }
}

TEST_F(ProjectObjects, TheServiceFindsPropertySetsByTypeNameAndPosition) {
  auto project = Make<TSampleProject>();
  project->FObjects->AddObject(NewSet(u".Net Assembly Info", u"Shared"));
  auto objects = Make<TPMProjectObjectList>();
  objects->AddObject(NewSet(u"Win32 Version Info", u"Info"));
  objects->AddObject(NewSet(u".Net Assembly Numbers", u"Assembly"));
  objects->AddObject(NewSet(u"Win32 Version Numbers", u"Numbers"));
  auto run =
      Make<TPMPropertySetServiceImpl>(objects, Make<TPMProjectObjectServiceImpl>(objects, project));

  // The list holds the sets of the run only; "Shared" belongs to the project and is missing here.
  EXPECT_THAT(NamesOf(*run->GetPropertySetList({})), ElementsAre(u"Info", u"Assembly", u"Numbers"));
  EXPECT_THAT(NamesOf(*run->GetPropertySetList(GetWin32PropertySetsStrs())),
              ElementsAre(u"Info", u"Numbers"));
  // Positions go on into the project: the run's own sets take 0 to 2, so the project's first one
  // is 3.
  EXPECT_EQ(run->GetPropertySetIndex(u"SHARED"), 3);
  EXPECT_EQ(run->GetPropertySetByIndex(3), run->GetPropertySetByName(u"shared"));
  EXPECT_EQ(run->GetPropertySetIndex(u"Missing"), -1);
  EXPECT_FALSE(run->GetPropertySetByName(u"Missing"));
  // The service answers a position outside 0 to 3 with null, while the list it hands out throws.
  EXPECT_FALSE(run->GetPropertySetByIndex(-1));
  EXPECT_FALSE(run->GetPropertySetByIndex(4));
  EXPECT_THROW(run->GetPropertySetList({})->GetItem(-1), EListError);

  auto designed = PropertySetDesignService();
  // The design service reads from the global designer service and gives an empty list as long as
  // none is set. It is taken back at the end so that no later test finds this project.
  EXPECT_EQ(designed->GetPropertySetList({})->GetCount(), 0);
  auto designer = Make<TPMProjectObjectDesignServiceImpl>();
  designer->SetProject(project);
  SetPMProjectObjectDesignServices(designer);
  EXPECT_THAT(NamesOf(*designed->GetPropertySetList(GetDotNetPropertySetStrs())), ElementsAre(u"Shared"));
  SetPMProjectObjectDesignServices(nullptr);
}
