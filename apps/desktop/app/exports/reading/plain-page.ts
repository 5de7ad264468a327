// A parsed page in the few elements that every format knows. What its stylesheets, forms and drawings say is written into
// it as words, and what only arranges things is opened up: below a tab then stand headings, paragraphs, lists, code, rules,
// tables, equations and figures with their pictures, and quotes that hold the same.
import { listNumber } from '#shared/exports/model/doc-model.ts';
import { codeOf } from './code-text.ts';
import { writeControls, writeSignatures } from './control-words.ts';
import { writeCountedWords } from './counted-words.ts';
import { describeObjects } from './drawn-objects.ts';
import { listFormatOf } from './inlines.ts';

/** `skip` selects what isn't written at all; `textWidth` is that of the paper, in pixels. */
export function plainPage(
  doc: Document,
  scopes: readonly Element[],
  skip: string,
  textWidth = USUAL_TEXT_WIDTH,
): void {
  for (const el of doc.querySelectorAll(skip)) el.remove();
  for (const el of doc.querySelectorAll<HTMLElement>('[style*="none"]')) {
    if (el.style.display === 'none') el.remove();
  }
  for (const picture of doc.images) writeSize(picture, textWidth);
  for (const link of doc.querySelectorAll('a[href]')) writeAddress(link);
  for (const aid of doc.querySelectorAll('rt')) writeReadingAid(aid);
  writeSignatures(doc);
  describeObjects(doc);
  writeCountedWords(doc);
  writeControls(doc);
  for (const scope of scopes) openUp(scope);
}

/** Browsers forgive what no address may hold, and those that lead nowhere. Other programs don't. */
function writeAddress(link: Element): void {
  const address = link.getAttribute('href')!.trim();
  const leadsNowhere = /^https?:/i.test(address) ? !URL.canParse(address) : /^(?:mailto|tel):$/i.test(address);
  if (leadsNowhere) {
    link.removeAttribute('href');
    return;
  }
  const encoded = address
    .replace(/%(?![\da-f]{2})|[\s"<>\\^`{|}]/gi, encodeURIComponent)
    .replace(/#.*/, (place) => `#${place.slice(1).replaceAll('#', '%23')}`);
  // Brackets may only stand around the number of a site.
  const [site = ''] = /^\w+:\/\/[^/?#]*/.exec(encoded) ?? [];
  link.setAttribute('href', site + encoded.slice(site.length).replace(/[[\]]/g, encodeURIComponent));
}

/** How signs are read stands above them on the page, and behind them in a line. Some authors have written the brackets. */
function writeReadingAid(aid: Element): void {
  if (aid.textContent?.trim() && !aid.parentElement?.querySelector('rp')) {
    aid.prepend('(');
    aid.append(')');
  }
}

/** Of letter paper with an inch of margin. */
const USUAL_TEXT_WIDTH = 624;

/** The size that somebody has pulled a picture to stands in its style. */
function writeSize(picture: HTMLImageElement, textWidth: number): void {
  const around = textWidth / (picture.closest('tr')?.cells.length || 1);
  for (const side of ['width', 'height'] as const) {
    const [, number, unit] = /^([\d.]+)(px|%)$/.exec(picture.style[side]) ?? [];
    if (unit === 'px') picture.setAttribute(side, number!);
    else if (unit && side === 'width') picture.setAttribute(side, String((Number(number) / 100) * around));
  }
}

function isList({ nodeName }: Node): boolean {
  return nodeName === 'UL' || nodeName === 'OL';
}

/** A block that is written as it is. */
const WHOLE = 'h1, h2, h3, h4, h5, h6, p, pre, ul, ol, table, hr, [data-lx-equation="block"]';
const BLOCKS =
  `${WHOLE}, address, article, aside, blockquote, center, dd, details, dialog, div, dl, dt, fieldset, figcaption, figure, ` +
  'footer, form, header, hgroup, legend, li, main, menu, nav, search, section, summary, tr';

function openUp(parent: Element): void {
  let line: Element | null = null;
  for (const node of [...parent.childNodes]) {
    if (node instanceof Element && isBlock(node)) {
      line = null;
      openBlock(node);
    } else if (line) line.append(node);
    else if (node instanceof Element || (node instanceof Text && node.data.trim())) {
      line = parent.ownerDocument.createElement('p');
      node.before(line);
      line.append(node);
    } else node.remove();
  }
  for (const paragraph of parent.querySelectorAll(':scope > p')) inLines(paragraph);
}

function openBlock(el: Element): void {
  if (el.matches('blockquote')) openUp(el);
  else if (isList(el)) openList(el);
  else if (el.matches('table')) openTable(el as HTMLTableElement);
  else if (el.matches('figure') && isPicture(el)) inLines(el.querySelector('figcaption'));
  else if (el.matches('pre, hr, p, [data-lx-equation="block"]')) return;
  else if (el.matches(WHOLE)) inLines(el);
  else {
    if (el.matches('summary, dt, legend')) embolden(el);
    openUp(el);
    passOnAlignment(el as HTMLElement);
    el.replaceWith(...el.childNodes);
  }
}

/** A figure of pictures alone, perhaps with a caption. */
function isPicture(figure: Element): boolean {
  if (!figure.querySelector('img')) return false;
  const copy = figure.cloneNode(true) as Element;
  for (const caption of copy.querySelectorAll('figcaption')) caption.remove();
  return !copy.textContent?.trim() && !copy.querySelector('hr, math');
}

/** A list holds nothing but rows, and a row's lists come last in it. */
function openList(list: Element): void {
  for (const node of [...list.childNodes]) {
    if (node instanceof Element && node.localName === 'li') continue;
    if (
      !node.textContent?.trim() &&
      !(node instanceof Element && (node.matches('img') || node.querySelector('img')))
    ) {
      node.remove();
      continue;
    }
    // Some editors put the deeper rows between the rows.
    const row = isList(node) ? (node as Element).previousElementSibling : null;
    if (row) row.append(node);
    else {
      const own = list.ownerDocument.createElement('li');
      node.replaceWith(own);
      own.append(node);
    }
  }
  for (const row of list.children) {
    const inner = [...row.children].filter(isList);
    for (const each of inner) {
      openList(each);
      // What stood above and below it are two lines.
      each.replaceWith(list.ownerDocument.createElement('div'));
    }
    inLines(row);
    row.append(...inner);
  }
}

/** The caption of a table goes before it. */
function openTable(table: HTMLTableElement): void {
  const { caption } = table;
  if (caption?.textContent?.trim()) {
    const line = table.ownerDocument.createElement('p');
    table.before(line);
    line.append(...caption.childNodes);
    inLines(line);
  }
  caption?.remove();
  for (const row of table.rows) for (const cell of row.cells) inLines(cell);
}

/** What stands in blocks inside the element becomes lines of it. The last break of a line shows nothing and goes. */
function inLines(host: Element | null): void {
  if (!host || (!host.querySelector('br') && !host.querySelector(BLOCKS))) return;
  const lines: Node[][] = [[]];
  const read = (parent: Element): void => {
    for (const node of parent.childNodes) {
      if (!(node instanceof Element)) lines.at(-1)!.push(node);
      else if (node.matches('[data-lx-equation="block"]')) lines.push([node], []);
      else if (node.localName === 'pre') lines.push(...codeLines(node), []);
      else if (isBlock(node)) {
        lines.push(node.localName === 'li' ? [markOf(node)] : []);
        read(node);
        lines.push([]);
      } else
        lines.at(-1)!.push(node, ...(node.matches('td, th') ? [host.ownerDocument.createTextNode(' ')] : []));
    }
  };
  read(host);
  // Whoever leaves a line empty in a cell wants the next one beside that of the neighbouring cell.
  const keepsEmpty = host.matches('td, th');
  const shown = lines
    .filter((line) => line.some(isSeen))
    .map(withoutLastBreak)
    .filter((line) => keepsEmpty || line.some(isSeen));
  host.replaceChildren(
    ...shown.flatMap((line, at) => (at ? [host.ownerDocument.createElement('br'), ...line] : line)),
  );
}

function withoutLastBreak(line: Node[]): Node[] {
  const last = line.findLastIndex(isSeen);
  return line[last] && isBreak(line[last]) ? line.toSpliced(last, 1) : line;
}

/** In bold text, the next line is bold before it has words. */
function isBreak(node: Node): boolean {
  const isEmpty =
    node instanceof Element && node.matches('b, strong, i, em, span') && !node.textContent?.trim();
  return (
    node.nodeName === 'BR' ||
    (isEmpty && node.querySelectorAll('*').length === 1 && node.querySelector('br') !== null)
  );
}

function isSeen(node: Node): boolean {
  return node instanceof Element ? true : Boolean(node.textContent?.trim());
}

function codeLines(block: Element): Element[][] {
  return codeOf(block)
    .split('\n')
    .map((text) => {
      const line = block.ownerDocument.createElement('code');
      line.textContent = text;
      return [line];
    });
}

function markOf(row: Element): Text {
  const list = row.parentElement!;
  const number = (Number.parseInt(list.getAttribute('start') ?? '', 10) || 1) + [...list.children].indexOf(row);
  const isChecked = row.hasAttribute('data-lx-checked');
  const mark = list.matches('[data-lx-list="check"]')
    ? isChecked
      ? '☑'
      : '☐'
    : list.localName === 'ol'
      ? `${listNumber(number, listFormatOf(list))}.`
      : '•';
  return row.ownerDocument.createTextNode(`${mark} `);
}

/** Elements that stand in a line elsewhere are blocks when they hold some. */
function isBlock(el: Element): boolean {
  return el.matches(BLOCKS) || (el.localName !== 'math' && el.querySelector(BLOCKS) !== null);
}

function embolden(el: Element): void {
  if (el.querySelector(BLOCKS)) return;
  const bold = el.ownerDocument.createElement('strong');
  bold.append(...el.childNodes);
  el.append(bold);
}

function passOnAlignment({ style, children }: HTMLElement): void {
  if (!style?.textAlign) return;
  for (const child of children as HTMLCollectionOf<HTMLElement>) child.style.textAlign ||= style.textAlign;
}
