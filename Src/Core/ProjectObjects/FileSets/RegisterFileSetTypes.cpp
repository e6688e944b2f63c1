#include "Core/ProjectObjects/FileSets/RegisterFileSetTypes.h"

#include "Core/ProjectObjects/FileSets/FileSetList.h"
#include "Core/ProjectObjects/FileSets/FileSetService.h"
#include "Core/ProjectObjects/FileSets/Filters.h"
#include "Core/Serialization/SerializationRegistry.h"
#include "Core/Utils/CoreIoC.h"

namespace Orvane {

void RegisterFileSetTypes() {
  TSerializationRegistry::RegisterClasses<TPMFileSetObject, TPMFileSetPattern, TPMFileSetPatternList,
                                          TPMFileSetFilterList, TPMFileSetFilterContains,
                                          TPMFileSetFilterPathContains, TPMFileSetFilterAttribs,
                                          TPMFileSetFilterDate, TPMFileSetFilterSize>();
  DescribeClasses<TPMFileSetWrapperImpl, TPMFileSetListImpl, TPMFileSetServiceImpl>();

  TCoreIoCRegister::RegisterType<TPMFileSetDesignServices>(TLifetime::Singleton);
  TCoreIoCRegister::RegisterType<TPMFileSetFilterRegistry>(TLifetime::Singleton);

  auto filters = FileSetFilterRegistry();
  filters->RegisterFilter<TPMFileSetFilterContains>();
  filters->RegisterFilter<TPMFileSetFilterPathContains>();
  filters->RegisterFilter<TPMFileSetFilterAttribs>();
  filters->RegisterFilter<TPMFileSetFilterDate>();
  filters->RegisterFilter<TPMFileSetFilterSize>();
}

void RegisterFileSetConstants(const std::function<void(const Text& name, int value)>& registerConstant) {
  auto registerMembers = [&](const EnumInfo& members) {
    for (int i = 0; i < members.Count(); i++) registerConstant(members.NameOf(i), i);
  };
  registerMembers(EnumInfo::Of<TFileSetSepType>());
  registerMembers(EnumInfo::Of<TFileSetSorting>());
  registerMembers(EnumInfo::Of<TFilterWhen>());
  registerMembers(EnumInfo::Of<TFileDateAttrib>());
  registerMembers(EnumInfo::Of<TSizeCompare>());
  registerMembers(EnumInfo::Of<TFileSizeUnits>());
  // Only the quotes have other names in scripts than in files: "fsqtDouble".
  auto& quotes = EnumInfo::Of<TFileSetQuoteType>();
  for (int i = 0; i < quotes.Count(); i++) registerConstant(u"fs" + quotes.NameOf(i), i);
}

}  // namespace Orvane
