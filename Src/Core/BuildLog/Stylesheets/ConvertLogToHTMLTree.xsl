<?xml version="1.0" encoding="UTF-8"?>
<!-- A build as a tree: each step opens and closes with all that is below it. What has failed is open. -->
<xsl:stylesheet version="1.0" xmlns:xsl="http://www.w3.org/1999/XSL/Transform">
  <xsl:import href="LogReport.xsl"/>

  <xsl:template match="actionlist | action">
    <xsl:call-template name="step">
      <xsl:with-param name="isOpen" select="self::actionlist or
                                             descendant-or-self::action[@status = 6 or @status = $cutOff]"/>
      <xsl:with-param name="steps" select="actionlist | action"/>
    </xsl:call-template>
  </xsl:template>
</xsl:stylesheet>
