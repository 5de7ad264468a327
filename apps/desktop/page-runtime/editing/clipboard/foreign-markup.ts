/**
 * Brings what other programs put on the clipboard into the markup that pages are written in. Lines become paragraphs,
 * written lists become lists, and code becomes a code block. The colour of a program's ordinary text, the place of words
 * in a cell and the like are nobody's choice and go; what the author chose is left to `keepAuthorStyle`.
 */
import { FOOTNOTE_ATTR } from '#shared/documents/document-markup.ts';
import { SUGGESTION_ATTRS } from '#shared/documents/suggestion-marks.ts';
import { codeText } from '../code/code-text.ts';
import { normalizeListNesting } from '../lists/list-rows.ts';
import { INNER_BLOCKS, isBlank } from '../session/text-hosts.ts';
import { keepListLooks } from './list-looks.ts';
import { raiseFiguresInCells } from './raised-figures.ts';
import { partWordsSeenApart, standsAmongWords } from './seen-apart.ts';
import { choosesColor, dropUnchosenStyle } from './unchosen-style.ts';
import { rebuildWrittenLists } from './written-lists.ts';

/** Style rules that came with the markup, by class name. Spreadsheets keep the look of their cells there. */
export type ClassStyles = ReadonlyMap<string, CSSStyleDeclaration>;

/** `html` is the text as it was on the clipboard. */
export function classStylesOf(html: string): ClassStyles {
  const styles = new Map<string, CSSStyleDeclaration>();
  if (!/<td[^>]*\sclass=/i.test(html)) return styles;
  for (const [, css = ''] of html.matchAll(/<style[^>]*>([\s\S]*?)<\/style>/gi)) {
    // The sheet is never put to use, so nothing that it names is loaded.
    const sheet = new CSSStyleSheet();
    sheet.replaceSync(css.replace(/<!--|-->/g, ''));
    for (const rule of sheet.cssRules) {
      const name = rule instanceof CSSStyleRule && /^(?:td)?\.([\w-]+)$/.exec(rule.selectorText)?.[1];
      if (name) styles.set(name, rule.style);
    }
  }
  return styles;
}

/** The fragment must be clean already, and the equations in it made. */
export function settleForeignMarkup(root: DocumentFragment, classStyles: ClassStyles): void {
  keepListLooks(root);
  rebuildWrittenLists(root);
  writeShownBreaks(root);
  partWordsSeenApart(root);
  const isKept = equationTest(root);
  for (const el of root.querySelectorAll<HTMLElement>('*')) {
    if (!root.contains(el) || isKept(el)) continue;
    if (isCode(el)) el.replaceWith(codeBlock(el));
    else if (isUnseen(el)) el.remove();
    // In chats, names are buttons. "Share" and "Copy" stand by themselves, and belong to their site.
    else if (el.localName === 'button')
      el.replaceWith(...(standsAmongWords(el) ? [` ${el.textContent.trim()} `] : []));
    else settleElement(el, classStyles);
  }
  // Asking each of thousands of marks takes a while, and most texts have none around a block.
  const areBlocksMarked = root.querySelector(`:is(${MARKS}) :is(${INNER_BLOCKS}, li)`) !== null;
  const marks = `:is(${MARKS}):has(${INNER_BLOCKS}, li)`;
  for (const mark of areBlocksMarked ? root.querySelectorAll<HTMLElement>(marks) : []) {
    if (!isKept(mark) && !mark.closest(DRAWN_OR_OBJECT)) markEachLine(mark);
  }
  for (const el of [...root.querySelectorAll<HTMLElement>(CONTAINERS)].reverse()) {
    if (!isKept(el)) settleContainer(el, root);
  }
  for (const list of root.querySelectorAll('ul, ol')) {
    undoEmpty(gatherRuns(list, 'li, ul, ol', () => list.ownerDocument.createElement('li')));
  }
  normalizeListNesting(root as ParentNode as Element);
  for (const line of root.querySelectorAll<HTMLElement>('li > p, td > p, th > p')) {
    if (!isOnlyLine(line)) continue;
    const cell = line.parentElement!;
    // A column of numbers keeps to its side.
    if (cell.localName !== 'li' && line.style.textAlign) cell.style.textAlign = line.style.textAlign;
    line.replaceWith(...line.childNodes);
  }
  raiseFiguresInCells(root);
  collapseSpaces(root);
  for (const br of root.querySelectorAll('br:last-child')) {
    if (!br.nextSibling && br.previousSibling && br.parentElement?.matches(HOLDS_LINES)) br.remove();
  }
}

/** Chats and the like show a text with the line breaks that were typed in it. */
function writeShownBreaks(root: DocumentFragment): void {
  const styled = '[style*="white-space" i]';
  for (const el of root.querySelectorAll<HTMLElement>(styled)) {
    if (!SHOWS_BREAKS.test(el.getAttribute('style')!)) continue;
    const texts = el.ownerDocument.createTreeWalker(el, NodeFilter.SHOW_TEXT);
    const broken: Text[] = [];
    while (texts.nextNode()) {
      const text = texts.currentNode as Text;
      if (/\S/.test(text.data) && text.data.includes('\n') && text.parentElement!.closest(styled) === el)
        broken.push(text);
    }
    for (const text of broken) {
      if (text.parentElement!.closest('pre, math') || isInCode(text, root)) continue;
      const lines = text.data.split(/\r?\n/);
      text.replaceWith(
        ...lines.flatMap((line, at) => (at ? [el.ownerDocument.createElement('br'), line] : [line])),
      );
    }
  }
}

const SHOWS_BREAKS = /white-space(?:-collapse)?\s*:\s*(?:pre|break-spaces|preserve)(?!-spaces|serve-spaces)/i;

function isInCode(text: Text, root: Node): boolean {
  for (let at = text.parentElement; at && at !== root; at = at.parentElement) if (isCode(at)) return true;
  return false;
}

/** Tells the elements of equations, which are never changed. Most content has none, and then nothing is asked of it. */
export function equationTest(root: DocumentFragment): (el: Element) => boolean {
  const hasEquations = root.querySelector(EQUATION) !== null;
  return (el) => hasEquations && el.closest(EQUATION) !== null;
}

const EQUATION = '[data-lx-equation], math';
const NOT_CONTENT =
  'input, select, textarea, dialog, datalist, colgroup, br.Apple-interchange-newline, [hidden], [aria-hidden="true"]';

/** Elements of a line that only say how it looked, or nothing that a page keeps. */
const UNWRAPPED = new Set(
  'form fieldset label picture font tt big nobr abbr acronym bdo bdi wbr ins time data output'.split(' '),
);
const CONTAINERS =
  'div:not([data-lx-object]), section, article, main, header, footer, aside, nav, address, center, hgroup';

/** What says something about words, and can stand around whole blocks elsewhere. */
const MARKS = 'a, b, strong, i, em, u, s, mark, small, sub, sup, code, cite, q, span';

const DRAWN_OR_OBJECT = 'svg, [data-lx-object]';
const SEEN = 'img, svg, video, audio, iframe';

/** What says something about the content itself. */
const MEANINGFUL = new Set(
  (
    'style href src alt title colspan rowspan start reversed value dir controls poster cite open sandbox allow ' +
    'allowfullscreen scope'
  ).split(' '),
);
const SIZED = 'img, video, iframe, svg, svg *';

function isUnseen(el: HTMLElement): boolean {
  if (el.matches(NOT_CONTENT) || (el.hasAttribute('style') && el.style?.display === 'none')) return true;
  if (el.localName !== 'img') return false;
  // A picture of one point tells its sender that a mail was opened.
  const { width, height } = el.style;
  return (
    ['width', 'height'].some((side) => /^[01]$/.test(el.getAttribute(side) ?? '')) ||
    [width, height].every((side) => /^[01](?:px)?$/.test(side))
  );
}

function settleElement(el: HTMLElement, classStyles: ClassStyles): void {
  if (el.matches(`svg, svg *, sup[${FOOTNOTE_ATTR}], [${SUGGESTION_ATTRS.id}]`)) return;
  // One program wraps all that is copied from it in bold that is not bold, and sites have labels and icons in upright italics.
  const isMarkInName =
    (el.matches('b, strong') && /^(?:normal|400)$/.test(el.style.fontWeight)) ||
    (el.matches('i, em') && el.style.fontStyle === 'normal');
  takePresentation(el, classStyles);
  if (el.localName === 'img') keepWidth(el);
  dropUnchosenStyle(el);
  if (isMarkInName || (el.localName === 'a' && !el.hasAttribute('href'))) {
    el.replaceWith(...el.childNodes);
    return;
  }
  if (el.localName === 'del') {
    rename(el, 's');
    return;
  }
  const raised = el.localName === 'span' && { super: 'sup', sub: 'sub' }[el.style.verticalAlign];
  if (raised) {
    el.style.verticalAlign = '';
    const mark = el.ownerDocument.createElement(raised);
    mark.append(...el.childNodes);
    el.append(mark);
  }
  if (UNWRAPPED.has(el.localName)) {
    if (el.localName === 'font' && el.style.length) rename(el, 'span');
    else el.replaceWith(...el.childNodes);
    return;
  }
  for (const name of el.getAttributeNames()) {
    const isSize = (name === 'width' || name === 'height') && el.matches(SIZED);
    if (!MEANINGFUL.has(name) && !isSize && !name.startsWith('data-lx-')) el.removeAttribute(name);
  }
}

/** The styles of its site may have made it smaller than its file. Its height follows. */
function keepWidth(picture: HTMLElement): void {
  const width = /^([\d.]+)px$/.exec(picture.style.width)?.[1];
  if (!width || Number(width) < 2) return;
  picture.setAttribute('width', String(Math.round(Number(width))));
  picture.removeAttribute('height');
}

/** Looks that older markup gives by attributes, and spreadsheets by classes. */
function takePresentation(el: HTMLElement, classStyles: ClassStyles): void {
  const { style } = el;
  const own = el.matches('td, th') ? classStyles.get(el.classList[0] ?? '') : undefined;
  if (own) {
    for (const property of ['color', 'background-color', 'font-weight', 'font-style', 'text-decoration-line']) {
      const value = own.getPropertyValue(property);
      if (value && !style.getPropertyValue(property)) style.setProperty(property, value);
    }
  }
  const align = el.getAttribute('align') ?? own?.textAlign;
  if (align && !style.textAlign && !el.matches('img, table')) style.textAlign = align;
  const ground = el.getAttribute('bgcolor');
  if (ground) style.backgroundColor ||= ground;
  const ink = el.localName === 'font' && el.getAttribute('color');
  if (ink && choosesColor(ink)) style.color ||= ink;
}

/** A row or a cell with one line keeps its words directly, before the lists that stand in it. */
function isOnlyLine(line: Element): boolean {
  for (const node of line.parentNode!.childNodes) {
    const isNested = node instanceof Element && node.matches('ul, ol') && node !== line.previousElementSibling;
    if (node !== line && !isNested && (node instanceof Element || node.textContent?.trim())) return false;
  }
  return true;
}

/** Mail programs and editors write each line as a division of its own. */
function settleContainer(el: HTMLElement, root: DocumentFragment): void {
  if (el.querySelector(INNER_BLOCKS)) {
    wrapLooseLines(el);
    el.replaceWith(...el.childNodes);
  } else if (isBlank(el) && !el.querySelector(`br, ${SEEN}`)) {
    el.replaceWith(' ');
  } else if (el.localName !== 'div' || !standsAlone(el, root)) {
    rename(el, 'p');
  }
}

/** Puts words that stand beside blocks into paragraphs. */
export function wrapLooseLines(parent: ParentNode & Node): void {
  gatherRuns(parent, INNER_BLOCKS, () => parent.ownerDocument!.createElement('p'));
}

/** What stands between the elements of one kind gets an element of its own. Answers these. */
function gatherRuns(parent: ParentNode & Node, between: string, make: () => HTMLElement): HTMLElement[] {
  const runs: HTMLElement[] = [];
  let run: HTMLElement | null = null;
  for (const node of [...parent.childNodes]) {
    if (node instanceof Element && node.matches(between)) {
      run = null;
    } else if (run || node instanceof Element || node.textContent?.trim()) {
      if (!run) {
        run = make();
        runs.push(run);
        parent.insertBefore(run, node);
      }
      run.append(node);
    }
  }
  return runs;
}

/** A line break alone is no row, and no link. */
function undoEmpty(runs: readonly HTMLElement[]): void {
  for (const run of runs) if (isBlank(run) && !run.querySelector(SEEN)) run.replaceWith(...run.childNodes);
}

/** Sites put a link around a heading and its lines. In a page, no line stands in a link: each has its own. */
function markEachLine(mark: HTMLElement): void {
  const lines = `${HOLDS_LINES}, ${CONTAINERS}, summary, :has(${INNER_BLOCKS})`;
  const parts = mark.attributes.length || mark.localName !== 'span' ? mark.querySelectorAll(lines) : null;
  for (const part of parts ? [mark, ...parts] : []) {
    if (part !== mark && part.closest(`pre, ${DRAWN_OR_OBJECT}`)) continue;
    undoEmpty(gatherRuns(part, lines, () => mark.cloneNode() as HTMLElement));
  }
  mark.replaceWith(...mark.childNodes);
}

/** Nothing else was pasted, or nothing else stands in the same cell or row. */
function standsAlone(el: Element, root: Node): boolean {
  for (let at: Element | null = el; at; at = at.parentElement) {
    const parent: ParentNode | null = at.parentNode;
    for (const node of [...(parent?.childNodes ?? [])] as Node[]) {
      if (node !== at && (node instanceof Element || node.textContent?.trim())) return false;
    }
    if (parent === root || !at.parentElement?.matches(CONTAINERS)) return true;
  }
  return true;
}

function rename(el: HTMLElement, tag: string): void {
  const renamed = el.ownerDocument.createElement(tag);
  const style = el.getAttribute('style');
  if (style) renamed.setAttribute('style', style);
  renamed.append(...el.childNodes);
  el.replaceWith(renamed);
}

/** Program text: in a block of its own, or as code editors copy it. */
function isCode(el: HTMLElement): boolean {
  if (el.localName !== 'div') return el.localName === 'pre';
  return el.style.whiteSpace === 'pre' && /mono|consolas|courier|menlo/i.test(el.style.fontFamily);
}

function codeBlock(el: HTMLElement): Node {
  for (const line of el.querySelectorAll(':scope > div')) line.after('\n');
  const text = codeText(el).replace(/\n+$/, '');
  if (!text.includes('\n') && el.localName !== 'pre') return new Text(text);
  const block = el.ownerDocument.createElement('pre');
  const code = el.ownerDocument.createElement('code');
  code.textContent = text;
  block.append(code);
  return block;
}

/** Markup is wrapped at a column of its source; in the page a line ends where there is no more room. */
function collapseSpaces(root: DocumentFragment): void {
  const texts = root.ownerDocument.createTreeWalker(root, NodeFilter.SHOW_TEXT);
  const gaps: Text[] = [];
  while (texts.nextNode()) {
    const text = texts.currentNode as Text;
    const parent = text.parentElement;
    if (parent?.closest('pre, math')) continue;
    const isInBlock = !parent || parent.matches(HOLDS_LINES);
    let data = text.data.replace(/[\t\n\f\r ]+/g, ' ');
    if (parent?.matches('table, thead, tbody, tfoot, tr, ul, ol')) data = '';
    if (isInBlock && endsLine(text.previousSibling)) data = data.replace(/^ /, '');
    if (isInBlock && endsLine(text.nextSibling)) data = data.replace(/ $/, '');
    if (!data) gaps.push(text);
    else if (data !== text.data) text.data = data;
  }
  for (const gap of gaps) gap.remove();
}

const HOLDS_LINES = `${INNER_BLOCKS}, li, td, th, tr, tbody, thead, tfoot, dt, dd, figcaption, caption`;

function endsLine(sibling: Node | null): boolean {
  return !sibling || (sibling instanceof Element && sibling.matches(`${INNER_BLOCKS}, br`));
}
