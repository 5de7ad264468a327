// The words of a parsed page as runs with marks, as the writers of other formats read them.
import type {
  DocEquation,
  DocInline,
  DocList,
  DocListFormat,
  DocMarks,
  DocPicture,
} from '#shared/exports/model/doc-model.ts';
import { isOutsideAddress } from '#shared/files/outside-address.ts';
import { mathmlToLinear } from '#shared/math/mathml-linear.ts';

/** What never reaches a reader: the editor's own elements, the layout of the moment, and what isn't shown. */
export const SKIP =
  '[data-veskarune-overlay], [data-lxp-page-gap], [data-lxp-page-fill], [data-lxp-running], script, style, template, ' +
  'noscript, [hidden], nav[data-lx-doc-nav], [data-lx-doc-header], [data-lx-doc-footer]';

/** Adds the runs of a node to `out`, under the marks in force. */
export function inlinesOf(node: Node, marks: DocMarks = {}, out: DocInline[] = []): DocInline[] {
  if (node.nodeType === Node.TEXT_NODE) {
    // Space between elements comes through as a run of one space, since it may part two words.
    // Trimming is left to trimRuns, which knows where the line begins and ends.
    const text = marks.u ? seenSpace(node.nodeValue ?? '') : foldSpace(node.nodeValue ?? '');
    if (text) out.push({ text, ...marks });
    return out;
  }
  if (node.nodeType !== Node.ELEMENT_NODE) return out;
  const el = node as Element;
  if (el.matches(SKIP)) return out;
  const tag = el.localName;
  if (tag === 'br') out.push({ br: true });
  else if (tag === 'img') {
    const img = pictureOf(el);
    if (img) out.push({ img });
  } else if (tag === 'math' || el.hasAttribute('data-lx-equation')) {
    const math = equationOf(el);
    if (math) out.push({ math });
  } else {
    // Marks only add up on the way down: a child with a normal font weight inside bold text stays
    // bold. Of nested outside links, the inner address wins.
    const inner = { ...marks, ...marksOf(el) };
    for (const child of el.childNodes) inlinesOf(child, inner, out);
  }
  return out;
}

/** Nothing for an equation without its formula. */
export function equationOf(el: Element, display = false): DocEquation | undefined {
  const found = el.localName === 'math' ? el : el.querySelector('math');
  if (!found) return undefined;
  // A copy, because the display attribute is changed to match what the caller asks for and the
  // page must stay as it is.
  const math = found.cloneNode(true) as Element;
  if (display) math.setAttribute('display', 'block');
  else math.removeAttribute('display');
  // If the formula can't be serialized or put into linear form, the equation is left out and the
  // rest of the page is still read.
  try {
    const written = new XMLSerializer().serializeToString(math);
    const mathml = written.slice(0, 200).includes('xmlns=')
      ? written
      : written.replace(/^<math/, `<math xmlns="${MATHML_NS}"`);
    const tex = el.getAttribute('data-lx-tex')?.trim() ?? '';
    return { mathml, tex, linear: mathmlToLinear(mathml), display };
  } catch {
    return undefined;
  }
}

/** Nothing for a picture without an address, or with one that runs a script. */
export function pictureOf(el: Element): DocPicture | undefined {
  const src = el.getAttribute('src');
  if (!src || /^javascript:/i.test(src)) return undefined;
  const width = pixels(el.getAttribute('width'));
  const height = pixels(el.getAttribute('height'));
  // A size that is missing, unreadable or rounds to zero is left out altogether, not written as 0.
  return { src, alt: el.getAttribute('alt') ?? '', ...(width && { width }), ...(height && { height }) };
}

/** Without the space around them. */
export function trimRuns(runs: readonly DocInline[]): DocInline[] {
  const trimmed = [...runs];
  const first = trimmed[0];
  // An underlined run loses only its plain spaces, as no-break spaces in it are part of the line
  // that is shown. Other runs lose both kinds.
  if (first && 'text' in first)
    trimmed[0] = { ...first, text: first.u ? first.text.replace(/^ +/, '') : first.text.trimStart() };
  // Read after the first run has been replaced, so that a single run is trimmed at both ends.
  const last = trimmed.at(-1);
  if (last && 'text' in last)
    trimmed[trimmed.length - 1] = {
      ...last,
      text: last.u ? last.text.replace(/ +$/, '') : last.text.trimEnd(),
    };
  return trimmed.filter((run) => !('text' in run) || run.text);
}

/** A `ul` or `ol` with the lists that stand directly in its items. */
export function listOf(el: Element): DocList {
  const check = el.getAttribute('data-lx-list') === 'check';
  const format = el.localName === 'ol' && !check ? listFormatOf(el) : undefined;
  const items = [...el.children].filter((child) => child.localName === 'li' && !child.matches(SKIP));
  // Lists directly in an item are kept out of its inlines and read as its children instead;
  // otherwise their words would come twice. Anything but a whole number other than 0 as the start
  // counts as 1.
  return {
    kind: 'list',
    ordered: el.localName === 'ol',
    check,
    start: Number.parseInt(el.getAttribute('start') ?? '', 10) || 1,
    ...(format && { format }),
    items: items.map((item) => ({
      inlines: trimRuns(
        [...item.childNodes].filter((node) => !isList(node)).flatMap((node) => inlinesOf(node)),
      ),
      ...(check && { checked: item.hasAttribute('data-lx-checked') }),
      children: [...item.children].filter(isList).map(listOf),
    })),
  };
}

/** Undefined for figures. */
export function listFormatOf(list: Element): DocListFormat | undefined {
  // The inline style comes first, then the editor's attribute, then the type attribute, whose
  // letter case matters. The first one present decides, even if it names no known format: a style
  // of "disc" gives undefined whatever the type says.
  const written =
    (list as HTMLElement).style?.listStyleType ||
    (list.getAttribute('data-lx-list-format') ?? TYPES[list.getAttribute('type') ?? '']);
  // CSS has two names for letters, so "lower-latin" is found as "lower-alpha".
  return FORMATS.find((format) => format === written?.replace('latin', 'alpha'));
}

const FORMATS: readonly DocListFormat[] = ['lower-alpha', 'upper-alpha', 'lower-roman', 'upper-roman'];
const TYPES: Record<string, DocListFormat> = {
  a: 'lower-alpha',
  A: 'upper-alpha',
  i: 'lower-roman',
  I: 'upper-roman',
};

const MATHML_NS = 'http://www.w3.org/1998/Math/MathML';

const MARK_OF: Record<string, keyof Omit<DocMarks, 'href'>> = {
  strong: 'b',
  b: 'b',
  em: 'i',
  i: 'i',
  u: 'u',
  ins: 'u',
  s: 's',
  strike: 's',
  del: 's',
  sup: 'sup',
  sub: 'sub',
  code: 'code',
  kbd: 'code',
};

/**
 * Marks come from the tag and from the inline style; what a stylesheet or class does is not seen
 * here.
 */
function marksOf(el: Element): DocMarks {
  const marks: DocMarks = {};
  const mark = MARK_OF[el.localName];
  if (mark) marks[mark] = true;
  const href = el.localName === 'a' ? el.getAttribute('href') : null;
  // The words of other links stay, without an address.
  if (href && isOutsideAddress(href)) marks.href = href;
  const style = el.getAttribute('style')?.toLowerCase();
  if (!style) return marks;
  // Weights from 600 count as bold: 700 sets the mark, 500 doesn't.
  if (/(?:^|[;\s])font-weight\s*:\s*(?:bold|[6-9]00)/.test(style)) marks.b = true;
  if (/(?:^|[;\s])font-style\s*:\s*italic/.test(style)) marks.i = true;
  // Takes in the longer property names too, such as text-decoration-line. One declaration may set
  // both marks, as "underline line-through" does.
  const [line = ''] = /text-decoration[a-z-]*\s*:[^;]*/.exec(style) ?? [];
  if (line.includes('underline')) marks.u = true;
  if (line.includes('line-through')) marks.s = true;
  return marks;
}

function isList(node: Node): node is Element {
  return node instanceof Element && (node.localName === 'ul' || node.localName === 'ol');
}

/** Underlined, wide spaces are a line to write on. */
function seenSpace(text: string): string {
  // No-break spaces are not in this set, so five of them in a row stay five.
  return text.replace(/[ \t\r\n\f]+/g, ' ');
}

function foldSpace(text: string): string {
  // A run of spaces with a no-break space in it becomes one no-break space, so that the words
  // beside it still stay together.
  return text.replace(/\s+/g, (spaces) => (spaces.includes('\u00a0') ? '\u00a0' : ' '));
}

function pixels(text: string | null): number | undefined {
  // Units are dropped: "120.6px" gives 121. Without a number the result is NaN, which the next
  // line turns into undefined.
  const number = Math.round(Number.parseFloat(text ?? ''));
  return Number.isFinite(number) && number > 0 ? number : undefined;
}
