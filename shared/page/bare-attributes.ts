// Attributes whose values have no quotes, as minifiers write them: `<img src=a.png>`. Only tags have some: what a script says of
// `x.src=photo` is none. Read as browsers read them, in one pass.

export interface BareAttribute {
  /** As written. */
  name: string;
  value: string;
  /** Where the value begins. */
  at: number;
}

/** Those with one of these names, given in small letters. */
export function bareAttributes(html: string, names: ReadonlySet<string>): BareAttribute[] {
  const found: BareAttribute[] = [];
  let at = 0;
  const take = (pattern: RegExp): RegExpExecArray | null => {
    pattern.lastIndex = at;
    const match = pattern.exec(html);
    if (match) at = pattern.lastIndex;
    return match;
  };
  for (let tag = take(TAG); tag; tag = take(TAG)) {
    const [, element] = tag;
    if (element === undefined) {
      if (!take(COMMENT_END)) return found;
      continue;
    }
    for (let attribute = take(ATTRIBUTE); attribute; attribute = take(ATTRIBUTE)) {
      const [, name = '', equals] = attribute;
      if (equals === undefined) continue;
      const quote = html[at];
      if (quote === '"' || quote === "'") {
        at = html.indexOf(quote, at + 1) + 1;
        if (at === 0) return found;
        continue;
      }
      const start = at;
      const value = take(VALUE)?.[0];
      if (value && names.has(name.toLowerCase())) found.push({ name, value, at: start });
    }
    const end = TEXT_ENDS[element.toLowerCase()];
    if (end && !take(end)) return found;
  }
  return found;
}

/** `change` answers the new value, which gets quotes and must hold none, or null to leave one as it is. */
export function rewriteBareAttributes(
  html: string,
  names: ReadonlySet<string>,
  change: (value: string, name: string) => string | null,
): string {
  let written = '';
  let done = 0;
  for (const { name, value, at } of bareAttributes(html, names)) {
    const next = change(value, name);
    if (next === null) continue;
    written += `${html.slice(done, at)}"${next}"`;
    done = at + value.length;
  }
  return written + html.slice(done);
}

const TAG = /<(?:!--|([a-z][^\s/>]*))/gi;
/** `<!-->` is one, too. */
const COMMENT_END = /(?<=<!--)-?>|--!?>/g;
const ATTRIBUTE = /[\s/]*([^\s/>][^\s/>=]*)(?:\s*(=)\s*)?/y;
const VALUE = /[^\s>]+/y;

/** What stands in these elements is text up to their end. */
const TEXT_ENDS: Readonly<Record<string, RegExp>> = {
  script: /<\/script/gi,
  style: /<\/style/gi,
  textarea: /<\/textarea/gi,
  title: /<\/title/gi,
  iframe: /<\/iframe/gi,
  noframes: /<\/noframes/gi,
};
