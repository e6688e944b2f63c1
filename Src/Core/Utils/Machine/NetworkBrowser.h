#pragma once

#include "Runtime/Enumeration.h"
#include "Runtime/Exceptions.h"
#include "Runtime/Object.h"

namespace Orvane {

enum class TServerType {
  stWorkstation, stServer, stSQLServer, stDomainCtrl, stDomainBakCtrl, stTimeSource, stAFP, stNovell,
  stDomainMember, stPrintQServer, stDialinServer, stUnixServer, stNT, stWFW, stMFPN, stNTServer,
  stPotentialBrowser, stBackupBrowser, stMasterBrowser, stDomainMaster, stOSFServer, stVMSServer, stWindows,
  stDFS, stAlternateXport, stLocalListOnly, stDomainEnum
};
using TServerTypes = TSet<TServerType>;

struct TServerData {
  Text Name;
  Text Comment;
  int VerMajor = 0;
  int VerMinor = 0;
  TServerTypes ServerType;
  bool Connected = false;
};

// The computers of the Windows network. Nothing here can ask for them: it is as if there were none.
class TSPComputerList {
public:
  void Read() {}
  int GetCount() const { return 0; }
  TServerData GetItem(int) const { throw EListError(u"There is no such computer"); }
};

// Their names, for editors that let users pick a machine.
class TPMListComputers : public TObject {
public:
  void Refresh() { FComputers.Read(); }
  int GetCount() const { return FComputers.GetCount(); }  // 0 before the first Refresh
  Text GetItem(int index) const { return FComputers.GetItem(index).Name; }

private:
  TSPComputerList FComputers;
};
inline Ref<TPMListComputers> CreateComputerList() { return Make<TPMListComputers>(); }

}  // namespace Orvane
