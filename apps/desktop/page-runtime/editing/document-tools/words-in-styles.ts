/**
 * Words that a page's own styles show beside its text, as `p::after { content: "…" }` does. People read them as a part of it. Signs, such
 * as those of list items, and numbers that are counted say nothing.
 */
import { OVERLAY_ATTR, STRIPPED_ON_SAVE } from '#shared/page/editor-marks.ts';

/**
 * Empty for most pages. It is the same in every window, however wide that is, and whatever the program shows over the page. `disguised` are
 * the page's own elements that only look like the program's.
 */
export function wordsInStyles(page: Document, disguised: readonly Element[] = []): string {
  const styles = [...page.styleSheets].filter(isOwn).flatMap(stylesOf);
  const marked = `[${OVERLAY_ATTR}]`;
  const having = (name: string) => [
    ...page.querySelectorAll<HTMLElement>(`[${name}]:not(head *, ${marked}, ${marked} *)`),
    ...(disguised as readonly HTMLElement[]).filter((el) => el.hasAttribute(name)),
  ];
  for (const el of having('style')) styles.push(el.style);
  const said: string[] = [];
  const known = new Set<string>();
  const read = (value: string): void => {
    for (const [, , written] of value.matchAll(STRING)) {
      const words = written!.replace(
        ESCAPED,
        (_all, code, sign) => sign ?? String.fromCodePoint(parseInt(code, 16)),
      );
      if (/[\p{L}\p{N}]/u.test(words)) said.push(words);
    }
    for (const [, from, name] of value.matchAll(TAKEN_FROM)) {
      if (known.has(name!)) continue;
      known.add(name!);
      if (from === 'var') for (const style of styles) read(style.getPropertyValue(name!));
      else for (const el of having(name!)) said.push(el.getAttribute(name!)!);
    }
  };
  for (const style of styles) for (const property of SHOWN) read(style.getPropertyValue(property));
  // The program's own styles name figures and tables by these.
  read('var(--lx-word-figure) var(--lx-word-table)');
  return said.join('\n');
}

const SHOWN = ['content', 'list-style-type', 'quotes'];
const STRING = /(["'])((?:\\[\s\S]|(?!\1)[^\\])*)\1/g;
const ESCAPED = /\\(?:([\da-f]{1,5})\s?|([\s\S]))/gi;
const TAKEN_FROM = /\b(attr|var)\(\s*([\w-]+)/g;

function isOwn({ href, ownerNode }: CSSStyleSheet): boolean {
  return (
    !(ownerNode as Element).closest(STRIPPED_ON_SAVE) &&
    !(href && new URL(href).pathname.startsWith('/static/'))
  );
}

function stylesOf(sheet: CSSStyleSheet): CSSStyleDeclaration[] {
  const found: CSSStyleDeclaration[] = [];
  const read = (rules: Iterable<CSSRule>) => {
    for (const rule of rules) {
      if ('style' in rule) found.push(rule.style as CSSStyleDeclaration);
      if ('cssRules' in rule) read(rule.cssRules as CSSRuleList);
      if (rule instanceof CSSImportRule && rule.styleSheet) found.push(...stylesOf(rule.styleSheet));
    }
  };
  try {
    read(sheet.cssRules);
  } catch {
    // Of another origin.
  }
  return found;
}
