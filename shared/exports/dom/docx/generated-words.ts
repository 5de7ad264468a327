// The words that style sheets write before and behind elements: signs, and numbers that count themselves. They are on the
// page, but in none of its texts.
import { docPageLabel } from '../../../documents/page-label.ts';

/**
 * The keys are the elements themselves, not their pseudo-elements, and an element is missing where
 * nothing but white space would be written. Other steps rely on that: a formula looks for its
 * number in "after", and a note takes its own mark out of "before".
 */
export interface GeneratedWords {
  before: Map<Element, string>;
  after: Map<Element, string>;
}

/**
 * One pass in document order is needed, because a counter's value depends on everything that came
 * before it. What counts outside the root is not known here.
 */
export function generatedWords(root: Element): GeneratedWords {
  const words: GeneratedWords = { before: new Map(), after: new Map() };
  const counters = new Map<string, Scope[]>();

  // Reset, increment and set must stay in this order, so that an element that both resets and
  // increments starts at 0 and shows 1. A second reset in the same scope starts the number again,
  // while one deeper down opens a nested number.
  function count(style: CSSStyleDeclaration, scope: Element | null): void {
    for (const [name, value] of counts(style.counterReset, 0)) {
      const scopes = counters.get(name) ?? [];
      counters.set(name, scopes);
      if (scopes.at(-1)?.scope === scope) scopes.at(-1)!.value = value;
      else scopes.push({ scope, value });
    }
    for (const [name, by] of counts(style.counterIncrement, 1)) current(name, scope).value += by;
    for (const [name, value] of counts(style.counterSet, 0)) current(name, scope).value = value;
  }

  // A counter that nobody has reset begins at 0 where it is first used, and ends with that scope.
  function current(name: string, scope: Element | null): Scope {
    const scopes = counters.get(name) ?? [];
    counters.set(name, scopes);
    if (!scopes.length) scopes.push({ scope, value: 0 });
    return scopes.at(-1)!;
  }

  function read(element: Element, side: 'before' | 'after'): void {
    const style = getComputedStyle(element, `::${side}`);
    if (style.content === 'none' || style.content === 'normal' || style.display === 'none') return;
    // Counting comes before the text is written, so that a sign shows its own increment. It also
    // comes before the test for hidden signs, which still count.
    count(style, element);
    const isShown = style.visibility !== 'hidden' && Number(style.opacity) !== 0;
    const text = isShown ? written(style.content, element, counters) : '';
    // A sign at the side of its words stands apart from them.
    const gap = side === 'before' ? style.marginRight : style.marginLeft;
    const isApart = text.trim() && (style.display !== 'inline' || Number.parseFloat(gap) >= 2);
    if (text.trim()) words[side].set(element, isApart ? (side === 'before' ? `${text} ` : ` ${text}`) : text);
  }

  function enter(element: Element): void {
    const style = getComputedStyle(element);
    if (style.display === 'none') return;
    count(style, element.parentElement);
    read(element, 'before');
    for (const child of element.children) enter(child);
    read(element, 'after');
    // Numbers opened by the children end here, after the words behind the element, which may still
    // show them.
    for (const scopes of counters.values()) while (scopes.at(-1)?.scope === element) scopes.pop();
  }

  enter(root);
  return words;
}

interface Scope {
  scope: Element | null;
  value: number;
}

/**
 * With 1 as the default, "section 2 item" gives section 2 and item 1.
 */
function counts(text: string, otherwise: number): [name: string, value: number][] {
  if (!text || text === 'none') return [];
  return [...text.matchAll(/([^\s\d-][^\s]*|--?[^\s\d][^\s]*)(?:\s+(-?\d+))?/g)].map(([, name, value]) => [
    name!,
    value === undefined ? otherwise : Number(value),
  ]);
}

/**
 * Quoted strings are tried first, so a slash inside one is text, and only a slash outside begins
 * the alternative text, which runs to the end.
 */
const PIECE =
  /"((?:[^"\\]|\\.)*)"|counters?\(\s*([^\s,)]+)\s*(?:,\s*"((?:[^"\\]|\\.)*)")?\s*(?:,\s*([\w-]+))?\s*\)|attr\(\s*([\w-]+)\s*\)|(open|close)-quote|\/.*$/g;

function written(content: string, element: Element, counters: Map<string, Scope[]>): string {
  let text = '';
  for (const [piece, plain, counter, between, style, attribute, quote] of content.matchAll(PIECE)) {
    if (piece.startsWith('/')) break;
    if (plain !== undefined) text += plain.replace(/\\(.)/g, '$1');
    else if (attribute) text += element.getAttribute(attribute) ?? '';
    else if (quote) text += quote === 'open' ? '“' : '”';
    else if (counter) {
      // The scopes run from the outermost to the innermost. With 2 and 3 in them, counters() with
      // "." between writes "2.3", and counter() writes only "3". A name that was never counted
      // reads as 0.
      const scopes = counters.get(counter) ?? [{ scope: null, value: 0 }];
      const values = piece.startsWith('counters') ? scopes : scopes.slice(-1);
      text += values.map(({ value }) => counted(value, style)).join(between ?? '');
    }
  }
  // The letters of icon fonts mean nothing in other fonts.
  return text.replace(/[\ue000-\uf8ff]/g, '');
}

/**
 * Styles without a case of their own fall back to plain digits; 7 with a leading zero becomes
 * "07".
 */
function counted(value: number, style = 'decimal'): string {
  if (style === 'decimal-leading-zero') return String(value).padStart(2, '0');
  const [, upper, kind] = /^(upper|lower)-(roman|alpha|latin)$/.exec(style) ?? [];
  if (!kind) return String(value);
  const label = docPageLabel(value, kind === 'roman' ? 'roman' : 'alpha');
  return upper === 'upper' ? label.toUpperCase() : label;
}
