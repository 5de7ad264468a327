// The font files that a page doesn't load, because they are written out in its styles.

/** Their addresses, which are the files themselves. */
export function writtenFonts(): string[] {
  const fonts = new Set<string>();
  const read = (sheet: CSSStyleSheet | null) => {
    try {
      readRules(sheet?.cssRules);
    } catch {
      // Of another origin.
    }
  };
  const readRules = (rules: CSSRuleList | undefined) => {
    for (const rule of rules ?? []) {
      if (rule instanceof CSSFontFaceRule) {
        const source = rule.style.getPropertyValue('src');
        for (const [, , address] of source.matchAll(/url\((["']?)(data:.*?)\1\)/g)) fonts.add(address!);
      } else if (rule instanceof CSSImportRule) read(rule.styleSheet);
      else if ('cssRules' in rule) readRules(rule.cssRules as CSSRuleList);
    }
  };
  for (const sheet of [...document.styleSheets, ...document.adoptedStyleSheets]) read(sheet);
  return [...fonts];
}
