<?xml version="1.0" encoding="UTF-8"?>
<!-- A build as one list: all its steps are in view, and what each has said opens at a click. -->
<xsl:stylesheet version="1.0" xmlns:xsl="http://www.w3.org/1999/XSL/Transform">
  <xsl:import href="LogReport.xsl"/>

  <xsl:template match="actionlist | action">
    <xsl:call-template name="step">
      <xsl:with-param name="isOpen" select="(@status = 6 or @status = $cutOff) and
                                             not(.//action[@status = 6 or @status = $cutOff])"/>
      <xsl:with-param name="depth" select="count(ancestor::actionlist | ancestor::action)"/>
    </xsl:call-template>
    <xsl:apply-templates select="actionlist | action"/>
  </xsl:template>
</xsl:stylesheet>
