// The paper that a Word file was written for, as settings of a document. A document has one paper: that on which most of the text stands.
import type { Element } from 'domhandler';
import { DOC_PAGE_SIZES } from '../../page/format/document-values.ts';
import {
  DOC_MODE_ATTR,
  LINE_NUMBERS_ATTR,
  PAGE_COLOR_ATTR,
  PAGE_MARGIN_ATTR,
  PAGE_NUMBER_FORMAT_ATTR,
  PAGE_ORIENTATION_ATTR,
  PAGE_SIZE_ATTR,
} from '../document-markup.ts';
import { DOC_PAGE_INCHES } from '../page-setup.ts';
import { attr, type DocxArchive, first, isOn, nameOf, textOf, unwrapped, within } from './archive.ts';

/** For the document's root. */
export function paperAttrs(archive: DocxArchive, body: Element): string {
  const section = mainSection(body);
  return sheetAttrs(section) + lineNumbers(section) + colour(archive);
}

/** For its tab: how the pages are counted, where that isn't in figures. */
export function pageNumberAttrs(body: Element): string {
  const format = attr(first(mainSection(body), 'pgNumType'), 'fmt') ?? '';
  const [, kind] = /^(?:lower|upper)(Roman|Letter)$/.exec(format) ?? [];
  return kind ? ` ${PAGE_NUMBER_FORMAT_ATTR}="${kind === 'Roman' ? 'roman' : 'alpha'}"` : '';
}

/** Some of the file's pages lie on their side, and others don't. */
export function hasTurnedPages(body: Element): boolean {
  const turned = Array.from(within(body, 'pgSz'), (page) => Number(attr(page, 'w')) > Number(attr(page, 'h')));
  return new Set(turned).size > 1;
}

function mainSection(body: Element): Element | undefined {
  let [main, most, here]: [Element | undefined, number, number] = [undefined, -1, 0];
  for (const el of unwrapped(body)) {
    here += textOf(el).length;
    const section = nameOf(el) === 'sectPr' ? el : first(el, 'pPr', 'sectPr');
    if (!section) continue;
    if (here > most) [main, most] = [section, here];
    here = 0;
  }
  return main;
}

function sheetAttrs(section: Element | undefined): string {
  const page = first(section, 'pgSz');
  const [width, height] = [Number(attr(page, 'w')), Number(attr(page, 'h'))];
  if (!width || !height) return '';
  const [short, long] = [Math.min(width, height), Math.max(width, height)];
  const isAbout = (twips: number, inches: number) => Math.abs(twips - inches * 1440) < 40;
  const size = DOC_PAGE_SIZES.find((name) => {
    const { w, h } = DOC_PAGE_INCHES[name];
    return isAbout(short, w) && isAbout(long, h);
  });
  // A document has one margin: that which keeps the width of the text.
  const sides = first(section, 'pgMar');
  const left = Number(attr(sides, 'left'));
  const margin = (left + Number(attr(sides, 'right') ?? left)) / 2;
  return [
    ` ${DOC_MODE_ATTR}="paged"`,
    size ? ` ${PAGE_SIZE_ATTR}="${size}"` : '',
    width > height ? ` ${PAGE_ORIENTATION_ATTR}="landscape"` : '',
    margin > 0 ? ` ${PAGE_MARGIN_ATTR}="${Math.round((margin / 1440) * 100) / 100}in"` : '',
  ].join('');
}

function lineNumbers(section: Element | undefined): string {
  const numbers = first(section, 'lnNumType');
  if (!numbers) return '';
  const isAnew = (attr(numbers, 'restart') ?? 'newPage') === 'newPage';
  return ` ${LINE_NUMBERS_ATTR}="${isAnew ? 'page' : 'continuous'}"`;
}

/** A file may hold a colour that its program doesn't show. */
function colour(archive: DocxArchive): string {
  const named = attr(first(archive.main().xml, 'document', 'background'), 'color') ?? '';
  const isShown = isOn(first(archive.main('settings').xml, 'settings', 'displayBackgroundShape'));
  if (!isShown || !/^[\da-f]{6}$/i.test(named) || /^f{6}$/i.test(named)) return '';
  const written = `#${named.toLowerCase()}`;
  return ` ${PAGE_COLOR_ATTR}="${written}" style="--lx-doc-paper:${written}"`;
}
