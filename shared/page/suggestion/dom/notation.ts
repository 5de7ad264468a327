// The words of a page with their marks, in the notation of suggestions.
import { mathRun, runsMd, safeHref } from '../inline-runs.ts';
import { DEFAULT_HIGHLIGHT, type InlineRun, mergeRuns } from '../lines.ts';

/** `skip` names elements that are left out with all they hold. */
export function notationOf(el: Element, skip: (el: Element) => boolean = () => false): string {
  // collect() looks for equations among children only, so an element that is itself one is
  // answered here.
  if (el.hasAttribute('data-lx-equation')) {
    const tex = texOf(el);
    if (!tex) return '';
    return el.getAttribute('data-lx-equation') === 'block' ? `\\[${tex}\\]` : `\\(${tex}\\)`;
  }
  const runs: InlineRun[] = [];
  collect(el, {}, skip, runs);
  // Line breaks and indents of the markup count as one space, as a browser shows them; no-break
  // spaces aren't matched.
  for (const run of runs) run.text = run.text.replace(/[ \t\n]+/g, ' ');
  // Without merging, two bold neighbours "a" and "b" would be written as **a****b** instead of
  // **ab**.
  return runsMd(mergeRuns(runs)).trim();
}

/** A colour in one spelling; empty for one that can't be seen. */
export function cssColor(colour: string): string {
  const value = colour.trim().toLowerCase();
  // rgb(255, 0, 10) becomes #ff000a. Names, hex colours and whatever else doesn't match come back
  // trimmed and in lower case.
  const found = /^rgba?\(\s*(\d+)[\s,]+(\d+)[\s,]+(\d+)(?:\s*[\s,/]\s*([\d.]+)%?)?\s*\)$/.exec(value);
  if (!found) return value;
  // Only an alpha of zero counts as unseen; any other is dropped, so rgba(255, 0, 0, 0.5) gives
  // #ff0000.
  if (found[4] !== undefined && Number(found[4]) === 0) return '';
  return `#${found
    .slice(1, 4)
    .map((part) => Math.min(255, Number(part)).toString(16).padStart(2, '0'))
    .join('')}`;
}

/** What stands behind a text without being a highlight. */
const NOT_A_HIGHLIGHT =
  /^(?:transparent|none|inherit|initial|unset|revert|currentcolor|white|#fff(?:fff)?|var\(.*)$/;

type Marks = Omit<InlineRun, 'text' | 'math'>;

function collect(el: Element, marks: Marks, skip: (el: Element) => boolean, runs: InlineRun[]): void {
  for (const node of el.childNodes) {
    if (node.nodeType === Node.TEXT_NODE) {
      const text = (node as Text).data.replaceAll('\u200B', '');
      if (text) runs.push({ ...marks, text });
    }
    if (node.nodeType !== Node.ELEMENT_NODE || skip(node as Element)) continue;
    const child = node as HTMLElement;
    if (child.hasAttribute('data-lx-equation')) {
      const tex = texOf(child);
      const isBlock = child.getAttribute('data-lx-equation') === 'block';
      // A block keeps the run's `math` and changes only its text, which is what runsMd writes out.
      if (tex) runs.push({ ...mathRun(tex, marks), ...(isBlock ? { text: `\\[${tex}\\]` } : {}) });
    } else if (child.localName === 'br') runs.push({ ...marks, text: ' ' });
    else collect(child, { ...marks, ...marksOf(child) }, skip, runs);
  }
}

function marksOf(el: HTMLElement): Marks {
  // Children are cast without a check, and an element that isn't HTML may lack a style, hence the
  // optional reads.
  const { style, localName: tag } = el;
  const marks: Marks = {};
  if (tag === 'strong' || tag === 'b' || /^(?:bold|[6-9]00)$/.test(style?.fontWeight ?? '')) marks.b = true;
  if (tag === 'em' || tag === 'i' || style?.fontStyle === 'italic') marks.i = true;
  const line = `${style?.textDecoration ?? ''} ${style?.textDecorationLine ?? ''}`;
  if (tag === 's' || tag === 'strike' || tag === 'del' || line.includes('line-through')) marks.s = true;
  if (tag === 'u' || line.includes('underline')) marks.u = true;
  // A refused address loses the link but not its words, which are still collected.
  const href = tag === 'a' ? safeHref(el.getAttribute('href') ?? '') : null;
  if (href) marks.href = href;
  const color = cssColor(style?.color ?? '');
  if (color) marks.color = color;
  // A background set on a mark element comes before the default highlight.
  const bg = cssColor(style?.backgroundColor || (tag === 'mark' ? DEFAULT_HIGHLIGHT : ''));
  if (bg && !NOT_A_HIGHLIGHT.test(bg)) marks.bg = bg;
  return marks;
}

function texOf(equation: Element): string {
  return (equation.getAttribute('data-lx-tex') ?? '').trim();
}
