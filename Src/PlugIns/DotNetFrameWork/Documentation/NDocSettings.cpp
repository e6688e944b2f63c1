#include "PlugIns/DotNetFrameWork/Documentation/NDoc.h"

// The settings that each documenter knows.
namespace Orvane::DotNet {
namespace {

constexpr TextView CommonSettings =
    u"ShowMissingSummaries ShowMissingRemarks ShowMissingParams ShowMissingReturns ShowMissingValues "
    u"DocumentInternals DocumentProtected DocumentPrivates DocumentProtectedInternalAsProtected "
    u"DocumentEmptyNamespaces IncludeAssemblyVersion CopyrightText CopyrightHref ReferencesPath "
    u"SkipNamespacesWithoutSummaries UseNamespaceDocSummaries AutoPropertyBackerSummaries "
    u"AutoDocumentConstructors DocumentAttributes ShowTypeIdInAttributes DocumentedAttributes "
    u"GetExternalSummaries EditorBrowsableFilter UseNDocXmlFile";
constexpr TextView InheritanceSettings =
    u"DocumentInheritedMembers DocumentInheritedFrameworkMembers DocumentExplicitInterfaceImplementations "
    u"DocumentSealedProtected";
constexpr TextView OutputSettings =
    u"FeedbackEmailAddress Preliminary SdkDocVersion SdkDocLanguage DocumentInheritedAttributes "
    u"IncludeDefaultThreadSafety StaticMembersDefaultToSafe InstanceMembersDefaultToSafe CleanIntermediates";

}  // namespace

std::span<const TPMNDocAction::TDocumenterType> TPMNDocAction::Documenters() {
  using T = TPMNDocAction;
  static const TDocumenterType documenters[] = {
      {u"HtmlHelp2", u"HtmlHelp2Props", &T::FHtmlHelp2Props,
       {u"CharacterSet LangID DeleteCHM AugmentXmlDataIslands RegisterTitleWithNamespace "
        u"ParentCollectionNamespace RegisterTitleAsCollection OutputDirectory HtmlHelpName IncludeFavorites "
        u"Title SplitTOCs DefaulTOC IncludeHierarchy ShowVisualBasic RootPageContainsNamespaces "
        u"SortTOCByNamespace OutputTarget HeaderHtml FooterHtml FilesToInclude LinkToSdkDocVersion",
        CommonSettings}},
      {u"JavaDoc", u"JavaDocProps", &T::FJavaDocProps,
       {u"OutputDirectory HtmlHelpName IncludeFavorites Title SplitTOCs DefaulTOC IncludeHierarchy "
        u"ShowVisualBasic RootPageContainsNamespaces SortTOCByNamespace OutputTarget HeaderHtml FooterHtml "
        u"FilesToInclude LinkToSdkDocVersion",
        CommonSettings, InheritanceSettings, OutputSettings}},
      {u"LaTeX", u"LaTeXProps", &T::FLaTeXProps,
       {u"Title OutputDirectory", CommonSettings,
        u"TextFileFullName TexFileBaseName LatexCompiler TexFileFullPath", InheritanceSettings,
        u"AssemblyVersionInfo", OutputSettings}},
      {u"LinearHtml", u"LinearHtmlProps", &T::FLinearHtmlProps,
       {u"IncludeTypeMemberDetails OutputDirectory MethodParametersInTable TypeIncludeRegexp "
        u"NamespaceExcludeRegexp Title IncludeHierarchy SortTOCByNamespace HeaderHtml FooterHtml "
        u"FilesToInclude",
        CommonSettings,
        u"DocumentExplicitInterfaceImplementations DocumentSealedProtected AssemblyVersionInfo SdkDocVersion "
        u"SdkDocLanguage DocumentInheritedAttributes IncludeDefaultThreadSafety StaticMembersDefaultToSafe "
        u"InstanceMembersDefaultToSafe CleanIntermediates"}},
      {u"MSDN", u"MSDNProps", &T::FMSDNProps,
       {u"OutputDirectory TextFileFullName TexFileBaseName LatexCompiler TexFileFullPath", CommonSettings,
        u"HtmlHelpName Title ShowVisualBasic OutputTarget SdkLinksOnWeb IncludeFavorites RootPageTOCName "
        u"RootPageFileName RootPageContainsNamespaces BinaryTOC HeaderHtml FooterHtml FilesToInclude "
        u"AdditionalContentResourceDirectory ExtensibilityStylesheet LangID",
        InheritanceSettings, u"AssemblyVersionInfo", OutputSettings}},
      {u"MSDN_2003", u"MSDN2003Props", &T::FMSDN2003Props,
       {u"OutputDirectory HtmlHelpName Title OutputTarget SdkLinksOnWeb IncludeFavorites RootPageTOCName "
        u"RootPageFileName RootPageContainsNamespaces BinaryTOC HeaderHtml FooterHtml FilesToInclude "
        u"AdditionalContentResourceDirectory ExtensibilityStylesheet LangID ShowMissingSummaries "
        u"ShowMissingRemarks ShowMissingParams ShowMissingReturns ShowMissingValues DocumentInheritedMembers "
        u"DocumentInheritedFrameworkMembers DocumentExplicitInterfaceImplementations DocumentInternals "
        u"DocumentProtected DocumentSealedProtected DocumentPrivates DocumentProtectedInternalAsProtected "
        u"DocumentEmptyNamespaces SkipNamespacesWithoutSummaries EditorBrowsableFilter AssemblyVersionInfo "
        u"CopyrightText CopyrightHref FeedbackEmailAddress UseNamespaceDocSummaries "
        u"AutoPropertyBackerSummaries AutoDocumentConstructors Preliminary SdkDocVersion SdkDocLanguage "
        u"DocumentAttributes DocumentInheritedAttributes ShowTypeIdInAttributes DocumentedAttributes "
        u"IncludeDefaultThreadSafety StaticMembersDefaultToSafe InstanceMembersDefaultToSafe UseNDocXmlFile "
        u"CleanIntermediates"}},
      {u"XML", u"XMLProps", &T::FXMLProps,
       {u"OutputFile", CommonSettings, InheritanceSettings, u"AssemblyVersionInfo", OutputSettings}},
      {u"VS.NET_2003", u"VSDotNet2003Props", &T::FVSDotNet2003Props,
       {u"OutputDirectory HtmlHelpName Title IncludeHierarchy RegisterTitleWithNamespace CollectionNamespace "
        u"RegisterTitleAsCollection GenerateCollectionFiles PlugInNamespace CollectionTOCStyle "
        u"LinkToSdkDocVersion CharacterSet LangID BuildSeparateIndexFile DocSetList Version "
        u"CreateFullTextIndex IncludeDefaultStopWordList UseHelpNamespaceMappingFile HeaderHtml FooterHtml "
        u"OmitSyntaxSection IntroductionPage AboutPageInfo EmptyIndexTermPage NavFailPage AboutPageIconPage "
        u"AdditionalContentResourceDirectory ExtensibilityStylesheet ShowMissingSummaries ShowMissingRemarks "
        u"ShowMissingParams ShowMissingReturns ShowMissingValues DocumentExplicitInterfaceImplementations "
        u"DocumentInternals DocumentProtected DocumentSealedProtected DocumentPrivates "
        u"DocumentProtectedInternalAsProtected DocumentEmptyNamespaces SkipNamespacesWithoutSummaries "
        u"EditorBrowsableFilter IncludeAssemblyVersion CopyrightText CopyrightHref ReferencesPath "
        u"FeedbackEmailAddress UseNamespaceDocSummaries AutoPropertyBackerSummaries AutoDocumentConstructors "
        u"GetExternalSummaries Preliminary UseNDocXmlFile CleanIntermediates DocumentAttributes "
        u"ShowTypeIdInAttributes DocumentedAttributes InheritPlatformSupport DefaultOSSupport "
        u"SupportCompactFrameworkByDefault SupportMONOFrameworkByDefault AdditionalFrameworkList "
        u"AdditionalOSList AssemblyVersionInfo DocumentInheritedAttributes DocumentInheritedFrameworkMembers "
        u"DocumentInheritedMembers IncludeDefaultThreadSafety InstanceMembersDefaultToSafe SdkDocLanguage "
        u"SdkDocVersion StaticMembersDefaultToSafe"}},
  };
  return documenters;
}

}  // namespace Orvane::DotNet
