#include "Core/BuildContext/RegisterBuildContextTypes.h"

#include "Core/BuildContext/HalyardContext.h"
#include "Core/Utils/CoreIoC.h"

namespace Orvane {

void RegisterBuildContextTypes() {
  TCoreIoCRegister::RegisterType<TPMHalyardContext>(TLifetime::Singleton);
  DescribeClasses<TPMHalyardContext, TPMHalyardContextBuildRepos, TPMHalyardContextBuildRepo,
                  TPMHalyardContextAgentProperties, TPMHalyardContextAgentProperty,
                  TPMHalyardContextVariables, TPMHalyardContextVariable>();
  DescribeClasses<TPMHalyardContextBuild, TPMHalyardContextProject, TPMHalyardContextVersion,
                  TPMHalyardContextVersionDotNet, TPMHalyardContextVersionWindows>();
  DescribeClasses<TPMHalyardContextChangeSets, TPMHalyardContextChangeSet, TPMHalyardContextFiles,
                  TPMHalyardContextFile, TPMHalyardContextIssues, TPMHalyardContextIssue,
                  TPMHalyardContextBranch, TPMHalyardContextRepository, TPMHalyardContextUser>();
}

}  // namespace Orvane
