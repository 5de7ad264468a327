// What single signs of a formula mean for how it is built.
import type { MathMLNode } from '#shared/math/mathml-tree.ts';

/** The text of a sign or a word, without what only programs see. */
export function textOf({ tag, text, kids }: MathMLNode): string {
  if (tag === '#text') return text.replace(/[\u2061-\u2064\u200b\u2060]/g, '');
  // A struck sign is one sign: some programs would draw the stroke beside it.
  const whole = kids
    .map(textOf)
    .join('')
    .replace(/.\u0338/gu, (struck) => struck.normalize());
  return tag === 'mtext' || tag === 'ms' ? whole.replace(/[ \t\n\r]+/g, ' ') : whole.trim();
}

/** Undefined for what is no bracket. A bracket can be empty: the other one then stands alone. */
export function bracketSide(node: MathMLNode): 'open' | 'close' | undefined {
  if (node.tag !== 'mo') return undefined;
  const { form, fence } = node.attrs;
  const sign = textOf(node);
  if (form === 'infix') return undefined;
  if (!form)
    return OPENING.includes(sign) && sign ? 'open' : CLOSING.includes(sign) && sign ? 'close' : undefined;
  if (fence !== 'true' && !(OPENING + CLOSING + BARS).includes(sign)) return undefined;
  return form === 'prefix' ? 'open' : 'close';
}

const OPENING = '([{⟨⌈⌊⟦⟮⎰';
const CLOSING = ')]}⟩⌉⌋⟧⟯⎱';
const BARS = '|‖∣∥';

/**
 * Sums, products and integrals: they grow, and hold what they run over. Other signs of that size, as for the union of many
 * sets, stand with their limits like any other: not every office program knows them as operators.
 */
export function isLargeOperator(node: MathMLNode | undefined): boolean {
  return node?.tag === 'mo' && /^[∑∏∐∫-∰]$/.test(textOf(node));
}

/** Where what a large operator runs over ends. */
export function endsTerm(node: MathMLNode): boolean {
  return node.tag === 'mo' && /^[=≠≈≡≅∼≃∝≤≥≪≫<>∈∉⊂⊆→⇒⇔⟹⟺+\-−±∓,;]$/.test(textOf(node));
}

/** The accent that stands over letters, for a sign that a page writes above them. */
export function accentOf(node: MathMLNode | undefined): string | undefined {
  const sign = node?.tag === 'mo' ? textOf(node) : '';
  return Object.hasOwn(ACCENTS, sign) ? ACCENTS[sign] : undefined;
}

const ACCENTS: Readonly<Record<string, string>> = {
  '`': '\u0300',
  '´': '\u0301',
  ˆ: '\u0302',
  '^': '\u0302',
  '~': '\u0303',
  '˜': '\u0303',
  '˘': '\u0306',
  '˙': '\u0307',
  '.': '\u0307',
  '¨': '\u0308',
  '˚': '\u030a',
  ˇ: '\u030c',
  '→': '\u20d7',
  '⇀': '\u20d1',
  '…': '\u20db',
};

/** Lines, braces and arrows that are as long as what they stand over or under. */
export function isStretched(node: MathMLNode | undefined): boolean {
  return node?.tag === 'mo' && /^[⏞⏟⏜⏝⎴⎵←↔↼~]$/.test(textOf(node));
}

export function isBar(node: MathMLNode | undefined): boolean {
  return node?.tag === 'mo' && /^[‾¯_―]$/.test(textOf(node));
}

/** What an arrow with words on it is drawn as; undefined for other signs. */
export function longArrow(node: MathMLNode | undefined): string | undefined {
  const sign = node?.tag === 'mo' ? textOf(node) : '';
  return Object.hasOwn(LONG_ARROWS, sign) ? LONG_ARROWS[sign] : undefined;
}

const LONG_ARROWS: Readonly<Record<string, string>> = {
  '→': '⟶',
  '←': '⟵',
  '↔': '⟷',
  '⇒': '⟹',
  '⇐': '⟸',
  '⇔': '⟺',
};
