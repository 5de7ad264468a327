// Attributes of a single start tag, read and written as text.

/** Pairs of property and value. */
export type Declarations = readonly (readonly [property: string, value: string])[];

/** The tag with the declarations that its style lacks. */
export function withStyle(tag: string, declarations: Declarations): string {
  const style = attributeIn(tag, 'style');
  const missing = declarations.filter(([property]) => !hasProperty(style ?? '', property));
  if (!missing.length) return tag;
  const added = missing.map(([property, value]) => `${property}:${value}`).join(';');
  if (style === null) return tag.replace(/\s*(\/?>)$/, (_, end: string) => ` style="${added}"${end}`);
  const before = style.trim();
  const all = `${before}${before && !before.endsWith(';') ? ';' : ''}${added}`.replaceAll('"', '&quot;');
  return withAttribute(tag, 'style', all);
}

/** The written value of the tag's first attribute of that name, or null. */
export function attributeIn(tag: string, name: string): string | null {
  const found = attributePattern(name).exec(tag);
  return found ? (found[2] ?? found[3] ?? '') : null;
}

/** Replaces a value that is there, or adds the attribute at the end. */
export function withAttribute(tag: string, name: string, value: string): string {
  const pattern = attributePattern(name);
  return pattern.test(tag)
    ? tag.replace(pattern, (_whole: string, space: string) => `${space}${name}="${value}"`)
    : tag.replace(/\s*(\/?>)$/, (_, end: string) => ` ${name}="${value}"${end}`);
}

function hasProperty(style: string, property: string): boolean {
  return new RegExp(`(?:^|;)\\s*${property}\\s*:`, 'i').test(style);
}

function attributePattern(name: string): RegExp {
  return new RegExp(`(\\s)${name}\\s*=\\s*(?:"([^"]*)"|'([^']*)')`, 'i');
}
