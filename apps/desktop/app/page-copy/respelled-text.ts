// Writes a changed text so that the words on both sides of the change keep the author's spelling: whoever types beside
// `caf&eacute;` or a bare "&" leaves those as they are.
import { inertTemplate, referencesRead } from '#shared/page/dom/inert-markup.ts';
import { markupOf } from '#shared/page/dom/one-element.ts';
import { attributeSpans } from '#shared/page/markup-tags.ts';
import { TYPED_BACKSLASH } from '#shared/text/escape-html.ts';

/** `raw` is how the text was written, `now` what it says today. New lines end as `lineEnd` says; `spell` writes what is new. */
export function respelled(raw: string, now: string, lineEnd = '\n', spell = escapedText): string {
  const specials = specialsIn(raw);
  let from = 0;
  let said = 0;
  for (let next = 0; from < raw.length; ) {
    const special = specials[next]?.start === from ? specials[next++]! : null;
    const says = special?.says ?? raw[from]!;
    if (!now.startsWith(says, said)) break;
    from = special?.end ?? from + 1;
    said += says.length;
  }
  let to = raw.length;
  let end = now.length;
  for (let next = specials.length - 1; to > from; ) {
    const special = specials[next]?.end === to ? specials[next--]! : null;
    const says = special?.says ?? raw[to - 1]!;
    if (end - says.length < said || !now.endsWith(says, end)) break;
    to = special?.start ?? to - 1;
    end -= says.length;
  }
  const typed = spell(now.slice(said, end)).replaceAll('\n', lineEnd) + raw.slice(to);
  const open = /[<&][^\s<>&;]*$/.exec(raw.slice(0, from))?.[0];
  if (!open || !readsOtherwise(open, typed)) return raw.slice(0, from) + typed;
  return raw.slice(0, from - open.length) + escapedText(referencesRead(open)) + typed;
}

/**
 * A start tag that says what the element says now. Attributes that nobody changed keep the author's spelling and their
 * place: one that is changed and changed back leaves no trace.
 */
export function respelledTag(raw: string, el: Element): string {
  const nameEnd = /^<[^\s/>]+/.exec(raw)![0].length;
  const before = readTag(`i${raw.slice(nameEnd)}`, el);
  // Names in drawings and formulas have capitals, which the text may lack.
  const left = new Map(el.getAttributeNames().map((name) => [name.toLowerCase(), name]));
  let tag = raw.slice(0, nameEnd);
  let at = nameEnd;
  for (const { name: written, start, end } of attributeSpans(raw, nameEnd)) {
    at = end;
    const name = left.get(written.toLowerCase());
    if (name === undefined) continue;
    left.delete(written.toLowerCase());
    if (el.getAttribute(name) === before.getAttribute(name)) tag += raw.slice(start, end);
    else tag += raw.slice(start).match(/^[\s/]*/)![0] + attributeMarkup(el, name);
  }
  for (const name of left.values()) tag += ` ${attributeMarkup(el, name)}`;
  return tag + raw.slice(at);
}

/** An element with the tag's attributes, as a parser reads them where `place` stands. */
function readTag(tag: string, { namespaceURI }: Element): Element {
  const around = namespaceURI === SVG ? '<svg>' : namespaceURI === MATHML ? '<math>' : '';
  // HTML's own elements would leave the drawing.
  const { content } = inertTemplate(around ? `${around}<x${tag.slice(1)}` : `<${tag}`);
  const outer = content.firstElementChild!;
  return around ? outer.firstElementChild! : outer;
}

const SVG = 'http://www.w3.org/2000/svg';
const MATHML = 'http://www.w3.org/1998/Math/MathML';

function attributeMarkup(el: Element, name: string): string {
  const holder = el.ownerDocument.createElementNS(el.namespaceURI, 'i');
  holder.setAttribute(name, el.getAttribute(name)!);
  return withoutSigns(markupOf(holder).slice('<i '.length, -'></i>'.length));
}

/** Older browsers write the ">" of a value as it is. Whoever joins two people's changes would take it for the end of the tag. */
export function withoutSigns(attributes: string): string {
  return attributes.replaceAll('>', '&gt;');
}

export function escapedText(text: string): string {
  return text.replace(/[&<>\u00a0\r]/g, (c) => ESCAPED[c]!);
}

/** What somebody types isn't TeX: pages are served with their formulas drawn, which are known by their bare backslashes. */
export function typedText(text: string): string {
  return escapedText(text).replaceAll('\\', TYPED_BACKSLASH);
}

/** In these, no formulas are looked for. In some, a reference would be read as it stands. */
const NO_FORMULAS =
  'pre, code, math, kbd, samp, svg, select, script, style, textarea, title, noscript, xmp, iframe, template';

export function spellingIn(parent: Element | null): (text: string) => string {
  return parent?.closest(NO_FORMULAS) ? escapedText : typedText;
}

/** The element's markup, with all words as typed for which `isTyped` holds. */
export function typedMarkup(el: Element, isTyped: (text: Text) => boolean): string {
  if (!el.textContent?.includes('\\') || el.closest(NO_FORMULAS)) return markupOf(el);
  const typed = textsIn(el).map((text) => text.data.includes('\\') && isTyped(text));
  const copy = el.cloneNode(true) as Element;
  for (const [i, text] of textsIn(copy).entries())
    if (typed[i] && !text.parentElement?.closest(NO_FORMULAS))
      text.data = text.data.replaceAll('\\', NO_LETTER);
  return markupOf(copy).replaceAll(NO_LETTER, TYPED_BACKSLASH);
}

/** No text that was read from markup has it. */
const NO_LETTER = '\0';

function textsIn(el: Element): Text[] {
  const walker = el.ownerDocument.createTreeWalker(el, NodeFilter.SHOW_TEXT);
  const texts: Text[] = [];
  while (walker.nextNode()) texts.push(walker.currentNode as Text);
  return texts;
}

/** A part of the text that says something else than it is written. */
interface Special {
  start: number;
  end: number;
  says: string;
}

/** Character references, line ends, and tags that begin or close nothing. */
function specialsIn(raw: string): Special[] {
  return [...raw.matchAll(/&#?\w+;?|\r\n?|<(?:\/|body\b)[^>]*>/gi)].flatMap(({ 0: written, index: start }) => {
    const says = written[0] === '&' ? referencesRead(written) : written[0] === '\r' ? '\n' : '';
    return says === written ? [] : { start, end: start + written.length, says };
  });
}

/** Whether a bare "&" or "<" would become something else by what now follows it. */
function readsOtherwise(open: string, next: string): boolean {
  if (open[0] === '<') return /^<[a-z!/?]/i.test(open + next);
  const reference = /^&#?\w*;?/.exec(open + next)![0];
  return referencesRead(reference) !== referencesRead(open) + reference.slice(open.length);
}

const ESCAPED: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '\u00a0': '&nbsp;',
  '\r': '&#13;',
};
