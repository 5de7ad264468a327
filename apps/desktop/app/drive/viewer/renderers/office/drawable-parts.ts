// Parts of a Word file, written as the library that draws them can read them. It passes over the words of newer text boxes and
// of short fields, gives the letters of a style without a name to everything, and numbers all pages as the last one was saved.
import { textOf } from '../../read-file.ts';
import type { PackageParts } from './unpack.ts';

export function drawableParts(parts: PackageParts): PackageParts {
  return Object.fromEntries(
    Object.entries(parts).map(([path, bytes]) => [
      path,
      /^word\/[^/]+\.xml$/i.test(path) ? drawable(bytes) : bytes,
    ]),
  );
}

/** Changes what has been drawn: each page has its own number, and frames are seen, where they belong. */
export function mendDrawn(drawn: readonly Node[]): void {
  const pages = drawn.flatMap((node) =>
    node instanceof Element ? [...node.querySelectorAll<HTMLElement>('section.docx')] : [],
  );
  for (const [at, page] of pages.entries()) {
    const words = document.createTreeWalker(page, NodeFilter.SHOW_TEXT);
    for (let text = words.nextNode() as Text | null; text; text = words.nextNode() as Text | null) {
      if (NUMBERS.test(text.data))
        text.data = text.data.replaceAll(PAGE, String(at + 1)).replaceAll(PAGES, String(pages.length));
    }
    for (const held of page.querySelectorAll(':is(rect, ellipse) > foreignObject'))
      held.parentElement!.after(held);
    for (const frame of page.querySelectorAll<SVGElement>('svg[style*="mso-position"]'))
      placeFrame(frame, page);
  }
}

/** It may be measured from the edge of the page, or from that of the text, and not from the paragraph that holds it. */
function placeFrame(frame: SVGElement, page: HTMLElement): void {
  const written = frame.getAttribute('style')!;
  const from = (axis: string, edge: string): string | undefined => {
    const [, of] = new RegExp(`mso-position-${axis}-relative: *(page|margin)`).exec(written) ?? [];
    return of && (of === 'page' ? '0' : edge);
  };
  const [left, top] = [from('horizontal', page.style.paddingLeft), from('vertical', page.style.paddingTop)];
  if (left) frame.style.left = left;
  if (top) frame.style.top = top;
}

/** Stand for the numbers until then. No text has these signs. */
const [PAGE, PAGES] = ['\ufdd0', '\ufdd1'];
const NUMBERS = new RegExp(`[${PAGE}${PAGES}]`);

const NEEDS_CHANGE =
  /relativeFrom="page"|txbxContent|fldSimple|>\s*(?:PAGE|NUMPAGES)\b|<(?:\w+:)?styles\b|"separate"\s*\/><(?:\w+:)?t\b/;

function drawable(bytes: Uint8Array<ArrayBuffer>): Uint8Array<ArrayBuffer> {
  const markup = textOf({ bytes, isCut: false });
  if (!NEEDS_CHANGE.test(markup)) return bytes;
  const part = new DOMParser().parseFromString(markup, 'text/xml');
  if (part.querySelector('parsererror')) return bytes;
  for (const style of part.querySelectorAll('*|styles > *|style'))
    if (!attribute(style, 'type') && !attribute(style, 'styleId')) style.remove();
  for (const field of part.querySelectorAll('*|fldSimple')) openShortField(field);
  markNumbers(part);
  takeOutMarks(part);
  placeOnPage(part);
  takeOutBoxes(part);
  return new TextEncoder().encode(new XMLSerializer().serializeToString(part.documentElement));
}

/** What is placed from the edge of the page, as the band of a letter, is drawn from that of the text: its first line is where that begins. */
function placeOnPage(part: Document): void {
  const margins = part.querySelector('*|pgMar');
  const first = part.querySelector('*|body > *|p:first-child');
  if (!margins || !first) return;
  for (const [axis, side] of [
    ['positionH', 'left'],
    ['positionV', 'top'],
  ] as const) {
    for (const offset of first.querySelectorAll(`*|${axis}[relativeFrom="page"] > *|posOffset`))
      offset.textContent = String(Number(offset.textContent) - Number(attribute(margins, side)) * EMU_PER_TWIP);
  }
}

const EMU_PER_TWIP = 635;

function attribute(element: Element, name: string): string {
  return [...element.attributes].find(({ localName }) => localName === name)?.value ?? '';
}

function numberIn(instruction: string): string | undefined {
  const [, name] = /^\s*(PAGE|NUMPAGES)\b/i.exec(instruction) ?? [];
  return name && (name.toUpperCase() === 'PAGE' ? PAGE : PAGES);
}

/** What it shows stands in the text. */
function openShortField(field: Element): void {
  const number = numberIn(attribute(field, 'instr'));
  const [first, ...rest] = field.querySelectorAll('*|t');
  if (number && first) {
    first.textContent = number;
    for (const text of rest) text.textContent = '';
  }
  field.replaceWith(...field.childNodes);
}

/** A long field has marks around its instruction and around what it shows, which can lie in any number of runs. */
function markNumbers(part: Document): void {
  const open: { says: string; shows: Element[] }[] = [];
  for (const element of part.querySelectorAll('*|fldChar, *|instrText, *|t')) {
    const field = open.at(-1);
    const mark = attribute(element, 'fldCharType');
    if (mark === 'begin') open.push({ says: '', shows: [] });
    else if (!field) continue;
    else if (element.localName === 'instrText') field.says += element.textContent;
    else if (element.localName === 't') field.shows.push(element);
    else if (mark === 'end') {
      open.pop();
      const number = numberIn(field.says);
      if (number) showNumber(number, field.shows, element);
    }
  }
}

/** What a field shows isn't drawn where it stands in one run with them. */
function takeOutMarks(part: Document): void {
  for (const text of part.querySelectorAll('*|fldChar ~ *|t'))
    for (const mark of [...text.parentElement!.children])
      if (/^(?:fldChar|instrText)$/.test(mark.localName)) mark.remove();
}

/** In a run of its own: what stands in one run with a mark isn't drawn. */
function showNumber(number: string, shown: readonly Element[], end: Element): void {
  const last = end.parentElement!;
  const like = shown[0]?.parentElement ?? last;
  for (const text of shown) text.textContent = '';
  const run = like.cloneNode(false) as Element;
  const look = [...like.children].find(({ localName }) => localName === 'rPr');
  if (look) run.append(look.cloneNode(true));
  const text = end.ownerDocument.createElementNS(like.namespaceURI, like.nodeName.replace(/r$/, 't'));
  text.textContent = number;
  run.append(text);
  last.after(run);
}

/**
 * Text boxes that nothing is drawn of, because they have no older form, stand as paragraphs behind the one that holds them. The last comes
 * first: it stays behind the others.
 */
function takeOutBoxes(part: Document): void {
  for (const held of [...part.querySelectorAll('*|r > :is(*|AlternateContent, *|drawing, *|pict)')].reverse()) {
    const older = [...held.children].find(({ localName }) => localName === 'Fallback');
    const shown = older?.firstElementChild ? older : held;
    for (const group of shown.querySelectorAll('*|pict > *|group')) openGroup(group);
    const boxes = [...shown.querySelectorAll(BOX)].filter((box) => {
      const outer = box.parentElement!.closest(BOX);
      return !(outer && shown.contains(outer)) && !isDrawn(box);
    });
    held.closest('*|p')?.after(...boxes.flatMap((box) => [...box.childNodes]));
  }
}

const BOX = '*|txbxContent';

/** The text boxes of a group stand alone, each where the group has it. */
function openGroup(group: Element): void {
  const style = styleOf(group);
  const [left, top, width, height] = ['margin-left', 'margin-top', 'width', 'height'].map((name) =>
    inPoints(style.get(name)),
  ) as [number, number, number, number];
  if (!width || !height) return;
  const around = ['position', 'mso-position-horizontal-relative', 'mso-position-vertical-relative'];
  const shared = around.flatMap((name) => (style.has(name) ? [`${name}:${style.get(name)}`] : []));
  const frames = boxesIn(group, { left, top, width, height }).map(([frame, place]) => {
    const own = [
      `margin-left:${place.left}pt`,
      `margin-top:${place.top}pt`,
      `width:${place.width}pt`,
      `height:${place.height}pt`,
    ];
    frame.setAttribute('style', [...shared, ...own].join(';'));
    return frame;
  });
  if (frames.length) group.replaceWith(...frames);
}

interface Place {
  left: number;
  top: number;
  width: number;
  height: number;
}

/** A group has a measure of its own, in which its parts are placed. */
function boxesIn(group: Element, at: Place): [Element, Place][] {
  const pair = (name: string) => attribute(group, name).split(',').map(Number) as [number, number?];
  const [wide = 0, high = 0] = pair('coordsize');
  const [first = 0, upper = 0] = pair('coordorigin');
  const [across, down] = [at.width / (wide || 1000), at.height / (high || 1000)];
  return [...group.children].flatMap((part): [Element, Place][] => {
    const style = styleOf(part);
    const measure = (name: string) => Number.parseFloat(style.get(name) ?? '') || 0;
    const place = {
      left: at.left + (measure('left') - first) * across,
      top: at.top + (measure('top') - upper) * down,
      width: measure('width') * across,
      height: measure('height') * down,
    };
    if (part.localName === 'group') return boxesIn(part, place);
    return part.querySelector(BOX) ? [[part, place]] : [];
  });
}

function styleOf(element: Element): Map<string, string> {
  const said = attribute(element, 'style').split(';');
  return new Map(said.map((one) => one.split(':').map((word) => word.trim()) as [string, string]));
}

const POINTS: Record<string, number> = { pt: 1, in: 72, cm: 72 / 2.54, mm: 72 / 25.4, px: 0.75, pc: 12 };

function inPoints(length = ''): number {
  const [, number = '0', unit = 'px'] = /^(-?[\d.]+)([a-z]+)?$/.exec(length) ?? [];
  return Number(number) * (POINTS[unit] ?? 1);
}

/** A frame of the older form, straight in the text. */
function isDrawn(box: Element): boolean {
  const frame = box.parentElement?.parentElement;
  return /^(?:shape|rect|oval)$/.test(frame?.localName ?? '') && frame?.parentElement?.localName === 'pict';
}
