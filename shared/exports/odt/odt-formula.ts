// Office programs turn MathML into a text of their own, in which a sign between two things needs both of them. What that text
// has no words for is lost, or is read as something else. So some things are said another way.
import type { MathMLNode } from '../../math/mathml-tree.ts';
import { plainMathML, writtenMathML } from '../written-mathml.ts';

/** The formula for an OpenDocument file. */
export function odtFormula(mathml: string): string {
  const math = plainMathML(mathml);
  return math ? writtenMathML(readable(math)) : mathml;
}

function readable(node: MathMLNode): MathMLNode {
  const kids = node.kids.map(readable);
  const same = { ...node, kids };
  switch (node.tag) {
    case 'mrow':
    case 'mstyle':
      return { ...node, kids: withNeighbours(withPairs(kids)) };
    case 'mtd':
      return { ...node, kids: kids.length === 1 ? kids.map(alone) : withNeighbours(kids) };
    case 'msub':
    case 'msup':
    case 'msubsup':
      return { ...node, kids: kids.map((kid, at) => (at ? alone(kid) : kid)) };
    case 'mfrac':
      // Without a line it is one above the other, as in a binomial.
      if (Number.parseFloat(node.attrs.linethickness ?? '1') === 0)
        return element('mtable', ...kids.map((kid) => element('mtr', element('mtd', kid))));
      // A product of fractions would be read as one fraction below another.
      return element('mrow', element('mrow'), same);
    case 'munder':
    case 'mover':
    case 'munderover':
      return aboveAndBelow(same);
    case 'menclose':
      return underLine(same);
    case 'mi':
    case 'mo':
      return isSaidOtherwise(node) ? { ...same, tag: 'mtext' } : same;
    case '#text':
      // Words are put in quotes, and it would hide the last one.
      return { ...node, text: node.text.replace(/\\$/, '∖') };
    default:
      return same;
  }
}

function withNeighbours(kids: readonly MathMLNode[]): MathMLNode[] {
  const seen = kids.filter(({ tag, attrs, kids }) => tag !== 'mo' || kids.length || attrs.fence === 'true');
  return seen.flatMap((kid, at) => {
    if (!isSign(kid)) return [kid];
    const isFirst = at === 0 || isSign(seen[at - 1]!);
    return [...(isFirst ? [element('mrow')] : []), kid, ...(at === seen.length - 1 ? [element('mrow')] : [])];
  });
}

/** One that may stand between two things, perhaps with words of its own above or below. */
function isSign({ tag, attrs, kids }: MathMLNode): boolean {
  if (/^m(?:under|over|underover|sub|sup|subsup)$/.test(tag)) return kids[0] !== undefined && isSign(kids[0]);
  return tag === 'mo' && !attrs.form && attrs.fence !== 'true';
}

/** A sign that is all there is, such as that of a limit from above. */
function alone(node: MathMLNode): MathMLNode {
  return node.tag === 'mo' ? element('mrow', element('mrow'), node, element('mrow')) : node;
}

function aboveAndBelow({ tag, kids: [base, ...others] }: MathMLNode): MathMLNode {
  const sign = others[0]?.kids[0]?.text ?? '';
  // The words of a brace stand at its term, too, when it goes.
  if (BRACE.test(sign)) return base!;
  const marked = ACCENTS[sign] && withMark(base!, ACCENTS[sign]);
  // With any attribute, what stands above is read as an accent, and lost.
  return marked || element(tag, base!, ...others.map(withoutRoom));
}

/** The words on an arrow are made wider by an empty place beside them. */
function withoutRoom(node: MathMLNode): MathMLNode {
  const [words, room] = node.kids;
  return /^m(?:under|over)$/.test(node.tag) && room?.tag === 'mspace' ? words! : node;
}

/** Brackets of which the other one is missing, or is of another kind as in [0, 1), are only signs. */
function withPairs(kids: readonly MathMLNode[]): MathMLNode[] {
  const alone = new Set<MathMLNode>();
  const open: MathMLNode[] = [];
  const signOf = ({ tag, kids: [text] }: MathMLNode) => (tag === 'mo' && text?.text) || '';
  for (const kid of isPair(kids) ? kids.slice(1, -1) : kids) {
    if (/^[([{]$/.test(signOf(kid))) open.push(kid);
    else if (/^[)\]}]$/.test(signOf(kid))) {
      if (PAIRS.includes(signOf(open.at(-1) ?? kid) + signOf(kid))) open.pop();
      else alone.add(kid);
    }
  }
  for (const kid of open) alone.add(kid);
  return kids.map((kid) => (alone.has(kid) ? { ...kid, tag: 'mtext', attrs: {} } : kid));
}

/** These grow with what is between them, and may be of any kind. */
function isPair(kids: readonly MathMLNode[]): boolean {
  const ends = [kids[0], kids.at(-1)];
  return kids.length > 1 && ends.every((end) => end?.attrs.fence === 'true' && end.attrs.stretchy === 'true');
}

const PAIRS = ['()', '[]', '{}'];

/** A bar would be read as "or", and a word such as "in" or "abs" as a sign. */
function isSaidOtherwise({ attrs, kids }: MathMLNode): boolean {
  return attrs.fence !== 'true' && /^(?:[|∣\\&#_^]|\p{L}[\p{L}\s]+)$/u.test(kids[0]?.text ?? '');
}

/** A letter with its mark. */
function withMark({ tag, kids: [letter] }: MathMLNode, mark: string): MathMLNode | undefined {
  const isLetter = tag === 'mi' && /^\p{L}$/u.test(letter?.text ?? '');
  return isLetter ? element('mi', words((letter!.text + mark).normalize())) : undefined;
}

/** Lines above and below a term are words, too: as many dashes as it has signs. */
function underLine({ attrs, kids }: MathMLNode): MathMLNode {
  const place = { top: 'mover', bottom: 'munder' }[attrs.notation ?? ''];
  const term = element('mrow', ...kids);
  if (!place) return term;
  return element(place, term, element('mtext', words('—'.repeat(Math.max(1, signsIn(term))))));
}

function signsIn({ text, kids }: MathMLNode): number {
  return kids.reduce((sum, kid) => sum + signsIn(kid), text.trim().length);
}

function words(text: string): MathMLNode {
  return { ...element('#text'), text };
}

function element(tag: string, ...kids: MathMLNode[]): MathMLNode {
  return { tag, attrs: {}, kids, text: '' };
}

const BRACE = /^[⏞⏟⏜⏝⎴⎵]$/;
const ACCENTS: Readonly<Record<string, string>> = {
  ˆ: '\u0302',
  '‾': '\u0304',
  '~': '\u0303',
  '˙': '\u0307',
  '¨': '\u0308',
};
