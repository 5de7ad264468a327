/**
 * Sites set words apart by the way in which they lay out their elements: "Street 5" and "12345 Town" have a line each, a
 * name and its price stand at two ends of one. Without that look they would be one word. Here they are parted by what a
 * text has for it: a line break, or a blank.
 */
import { INNER_BLOCKS } from '../session/text-hosts.ts';

/** Must run while the elements still have the styles that they came with. */
export function partWordsSeenApart(root: ParentNode): void {
  for (const el of root.querySelectorAll<HTMLElement>('[style*="display" i]')) {
    const { display, flexDirection } = el.style;
    // Only what is seen looks for what is beside it: otherwise each of thousands of empty elements would pass all others.
    if (!display || !isSeen(el) || el.closest(IN_ONE_PIECE)) continue;
    if (el.closest('pre')) {
      if (LINE.test(display)) endCodeLine(el);
      continue;
    }
    if (!el.matches(BLOCKS)) {
      const gap = LINE.test(display) ? 'line' : BESIDE_OTHERS.test(display) ? 'blank' : null;
      for (const side of gap ? SIDES : []) {
        const other = neighbour(el, side);
        // One word may go on in such an element: "un" and "believable".
        const isLabel = other instanceof HTMLElement && !(isPhrase(el) && isPhrase(other));
        if (gap === 'line' || isLabel) part(el, side, other, gap!);
      }
    }
    if (!/flex|grid/.test(display)) continue;
    for (const child of [...el.childNodes].filter(isSeen)) {
      const other = neighbour(child, 'previousSibling');
      if (other?.parentNode === el)
        part(child, 'previousSibling', other, flexDirection.startsWith('column') ? 'line' : 'blank');
    }
  }
}

type Gap = 'line' | 'blank';
type Side = 'previousSibling' | 'nextSibling';

const SIDES: readonly Side[] = ['previousSibling', 'nextSibling'];
const LINE = /^(?:block|flex|grid|table|table-row|list-item|flow-root)$/;
const BESIDE_OTHERS = /^(?:inline-(?:block|flex|grid|table)|table-cell)$/;
const IN_ONE_PIECE = ':not(pre) > code, math, svg, [data-lx-equation]';
/** They have lines of their own, whatever their style. */
const BLOCKS = `${INNER_BLOCKS}, li, td, th, tr, thead, tbody, tfoot, caption, dt, dd, figcaption, summary, main, header, footer, aside, nav, address, center, hgroup`;

/** Some sites have an element for each line of a program, and no other sign of its end. */
function endCodeLine(line: Element): void {
  const next = line.nextSibling;
  if (next && !line.textContent.endsWith('\n') && !/^\s*\n/.test(next.textContent ?? '')) line.after('\n');
}

/** The words that are seen beside a node in its line, also beyond the end of a link or a mark around it. */
function neighbour(node: Node, side: Side): Node | null {
  for (let at: Node | null = node; at; at = at.parentNode) {
    if (at !== node && (!(at instanceof Element) || at.matches(BLOCKS))) return null;
    for (let beside = at[side]; beside; beside = beside[side]) {
      if (beside instanceof HTMLBRElement) return null;
      if (isSeen(beside)) return beside;
    }
  }
  return null;
}

/** Whether words stand beside it in its line that belong to no button. */
export function standsAmongWords(el: Element): boolean {
  if (!isSeen(el)) return false;
  return SIDES.some((side) => {
    const other = neighbour(el, side);
    return (
      other !== null && isInLine(other) && !(other instanceof Element && other.matches('button, :has(button)'))
    );
  });
}

function part(node: Node, side: Side, other: Node | null, gap: Gap): void {
  if (!other || !isInLine(node) || !isInLine(other)) return;
  const [before, behind] = side === 'previousSibling' ? [other, node] : [node, other];
  if (gap === 'blank') {
    const isParted = /\s$/.test(before.textContent!) || /^\s/.test(behind.textContent!);
    if (isParted || isBlankBetween(node, side, other) || isOneWord(wordsIn(before), wordsIn(behind))) return;
  }
  const parting = gap === 'line' ? document.createElement('br') : new Text(' ');
  other.parentNode!.insertBefore(parting, other === behind ? other : other.nextSibling);
}

/** `other` is the neighbour of the node. */
function isBlankBetween(node: Node, side: Side, other: Node): boolean {
  for (let at = node; ; at = at.parentNode!)
    for (let beside = at[side]; beside; beside = beside[side]) {
      if (beside === other) return false;
      if (/\s/.test(beside.textContent ?? '')) return true;
    }
}

/** Where words have no blanks between them, sites keep those of a phrase on one line in this way. Labels have more of a look. */
function isPhrase({ style, textContent }: HTMLElement): boolean {
  return style.length === 1 && WITHOUT_BLANKS.test(textContent);
}

const WITHOUT_BLANKS = /^[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Thai}\p{P}ー]+$/u;

/** Some headlines are made of single letters. */
function isOneWord(before: string, behind: string): boolean {
  return /^[.,;:!?)\]…]/.test(behind) || [before, behind].every((words) => /^\p{L}$/u.test(words));
}

function isInLine(node: Node): boolean {
  return !(node instanceof Element) || (!node.matches(BLOCKS) && !node.querySelector(BLOCKS));
}

function isSeen(node: Node): boolean {
  const isHidden =
    node instanceof HTMLElement && (node.hasAttribute('hidden') || node.style.display === 'none');
  return !isHidden && wordsIn(node) !== '';
}

function wordsIn(node: Node): string {
  return node instanceof Comment ? '' : (node.textContent ?? '').trim();
}
