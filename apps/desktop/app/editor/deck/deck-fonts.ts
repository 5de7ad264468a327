// Fonts are known to a whole window or not at all: a slide that is drawn apart from the shell's styles can't bring its own.
// So the window that draws it learns them.
import { FONT_HOST } from '#shared/documents/design-styles.ts';

const FONT_FACE = /@font-face\s*\{[^{}]*\}/gi;

/** Each font is added once and stays. None takes the name of a font that the shell writes in. */
export function learnFonts(doc: Document, css: readonly string[], links: readonly HTMLLinkElement[]): void {
  for (const { href } of links) {
    if (!FONT_HOST.test(href) || isKnown(doc, href)) continue;
    const link = doc.createElement('link');
    link.rel = 'stylesheet';
    link.href = href;
    add(doc, link, href);
  }
  const faces = othersFaces(css.flatMap((text) => text.match(FONT_FACE) ?? []).join('\n'));
  if (!faces || isKnown(doc, faces)) return;
  const style = doc.createElement('style');
  style.textContent = faces;
  add(doc, style, faces);
}

/** A deck that brought letters for the shell's texts could change them, and would hear which ones are shown. */
function othersFaces(css: string): string {
  if (!css) return '';
  const look = getComputedStyle(document.documentElement);
  const own = SHELL_FONTS.flatMap((name) => look.getPropertyValue(name).split(',').map(plainName));
  const sheet = new CSSStyleSheet();
  sheet.replaceSync(css);
  return [...sheet.cssRules]
    .filter((rule) => !own.includes(plainName((rule as CSSFontFaceRule).style.getPropertyValue('font-family'))))
    .map(({ cssText }) => cssText)
    .join('\n');
}

function plainName(family: string): string {
  return family.replace(/["']/g, '').trim().toLowerCase();
}

const SHELL_FONTS = ['--ds-font', '--ds-font-serif', '--ds-font-code'];

const MARK = 'data-lx-deck-fonts';
const known = new WeakMap<Document, Set<string>>();

function isKnown(doc: Document, fonts: string): boolean {
  return known.get(doc)?.has(fonts) ?? false;
}

function add(doc: Document, el: HTMLElement, fonts: string): void {
  el.setAttribute(MARK, '');
  doc.head.append(el);
  known.set(doc, (known.get(doc) ?? new Set()).add(fonts));
}
