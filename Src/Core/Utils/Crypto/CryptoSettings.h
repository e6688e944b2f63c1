#pragma once

#include "Runtime/Text.h"

namespace Orvane {

// The keys that the system itself uses. Existing projects and options were enciphered with these values; a
// host that has its own sets them at its start, before anything is read.
struct CryptoSettings {
  Text BlowfishKey = u"Q@!gbnwerXo8y";
  Text AES256Key = u"m#PvoQzyTL^b*HRW&2Xc7!uGkpqe4NBF";
  Text VariableModifierKey = u"hzw7rtk2nyps@ojcme9";  // of values that Set Variable enciphers
  Text ImpersonationKey = u"t8!Wq#v2Zr$6";     // of the passwords with which actions run programs
  Text ProjectZipPassword = u"v7#RkT!m2xWq9";  // of zipped projects that have an edit password
  Text ActionPackageKey = u"Jd4$uT9wKz!p6Rv@m3Xq8b";  // of packages of actions that are handed out enciphered
  Text PackagePasswordKey = u"qpzt7rmk2vhc8xd";         // of the passwords that projects give such packages

  static CryptoSettings& Current();
};

}  // namespace Orvane
