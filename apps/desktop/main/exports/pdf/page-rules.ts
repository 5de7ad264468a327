// The style sheet that gives a page its paper. What a page itself says about paper beats all print options, and the
// styles of documents and decks do say something: so these rules come after them, and name every page anew.
//
// What stands in the margins of a document changes from page to page. Each part is a list of texts, one for each page,
// which the browser writes by its count of the pages:
//
//   @counter-style lx-0-1 { system: fixed 1; symbols: "" "Page ii of iv" "Page iii of iv" "Page iv of iv" }
//   @page lx-0 { @bottom-center { content: counter(page, lx-0-1) } }
import { docPageLabel } from '#shared/documents/page-label.ts';
import {
  type DocPages,
  type DocTabPages,
  type MarginPart,
  PAGE_SIGN,
  PAGES_SIGN,
  PICTURE_SIGN,
  SHEET_ATTR,
} from '#shared/exports/printed-document.ts';
import { qrSvgString } from '#shared/exports/qr-svg.ts';
import { PX_PER_IN } from './paper.ts';
import type { PdfPlan } from './pdf-plan.ts';

/** Where a tab begins, and how many pages it has. */
export interface TabPages {
  first: number;
  count: number;
}

export const QR_BOTTOM_MARGIN_IN = 1;
const QR_SIZE = 0.7 * 96;
/** For a document whose pages nobody has counted. */
const MANY = 2000;

const TEXT_LAYOUT = 'white-space:pre-wrap;overflow-wrap:break-word';

/** One sheet for each slide. */
export function deckPageRules(plan: PdfPlan, qrUrl?: string): string {
  const bottom = plan.qrBottomMarginIn ?? plan.marginIn;
  const margin = `${plan.marginIn}in ${plan.marginIn}in ${bottom}in`;
  return `${pageRule('lx-slide', plan.deckPaper!, margin, qrUrl ? qrBox('right', qrUrl) : '')}
@media print{html,body{background:none!important;margin:0!important;padding:0!important}
body,body *{page:lx-slide!important}
[data-lumivex-slide]{break-inside:avoid!important;break-before:auto!important;break-after:page!important;print-color-adjust:exact}
[data-lumivex-slide]:last-of-type{break-after:auto!important}}`;
}

/** A page that says nothing about paper gets only its ground, to the edge of the sheet, and the code. */
export function otherPageRules(ground: string, qrUrl?: string): string {
  const margin = qrUrl ? `margin-bottom:${QR_BOTTOM_MARGIN_IN}in;` : '';
  if (!ground && !margin) return '';
  return `@page{${ground && `background:${ground};`}${margin}${qrUrl ? qrBox('right', qrUrl) : ''}}`;
}

/** `cover` is the band of art over the first page, as a picture's address, with its height in pixels. */
export function documentPageRules(
  plan: PdfPlan,
  pages: DocPages,
  counted: readonly TabPages[] | null,
  { qrUrl, cover }: { qrUrl?: string; cover?: { src: string; height: number } } = {},
): string {
  const { w, h } = plan.paper!;
  const paper = plan.docLandscape ? { w: h, h: w } : { w, h };
  const topOf = ({ more }: DocTabPages) => plan.marginIn + more.top / PX_PER_IN;
  const bottomOf = ({ more }: DocTabPages) =>
    Math.max(plan.marginIn + more.bottom / PX_PER_IN, qrUrl ? QR_BOTTOM_MARGIN_IN : 0);
  const ground = pages.paper && `background-color:${pages.paper};`;
  const offsets = offsetsOf(pages.tabs, counted);
  const tabs = pages.tabs.map((tab, at) => {
    const name = `lx-${at}`;
    const place = counted?.[at] ?? { first: 1, count: MANY };
    const boxes = tab.parts.map((part, number) =>
      marginBox(`${name}-${number}`, part, textsOf(part, tab, offsets[at]!, place.count), place.first),
    );
    const codeAt = qrUrl && freePlace(tab.parts);
    const code = codeAt ? qrBox(codeAt, qrUrl!) : '';
    const beside = besideEdges(
      [...tab.parts, ...(codeAt ? [{ side: 'bottom', at: codeAt }] : [])],
      plan.marginIn,
    );
    const more = ground + boxes.map(({ box }) => box).join('') + code + beside;
    return `${boxes.map(({ style }) => style).join('')}
${pageRule(name, paper, `${topOf(tab)}in 0 ${bottomOf(tab)}in`, more)}
@media print{[${SHEET_ATTR}="${at}"]{page:${name}!important;width:${paper.w}in!important;padding:0 ${plan.marginIn}in!important}}`;
  });
  const onCover = cover ? coverRules(cover, paper.w, topOf(pages.tabs[0]!)) + headsOnCover(pages) : '';
  return [...tabs, onCover, withoutFirstFooter(pages.tabs[0]!), DOCUMENT_ON_PAPER].join('\n');
}

/**
 * The margins are the sheet's own now, and its heads stand in them. The invisible end of a tab, which is there for pictures with
 * text around them, would come on an empty page when only the space after the last line doesn't fit. Contents tell pages, also those of
 * a text that has none on the screen.
 */
const DOCUMENT_ON_PAPER = `@media print{
html,body,[data-lx-doc]:not([${SHEET_ATTR}]){background:none!important;margin:0!important;padding:0!important;border:0!important;width:auto!important;max-width:none!important;min-height:0!important}
[${SHEET_ATTR}]{box-sizing:border-box!important;background:none!important;margin:0!important;border:0!important;max-width:none!important;min-height:0!important;box-shadow:none!important}
[${SHEET_ATTR}]:not(:has([data-lx-flow^=wrap],[style*=float]))::after{display:none!important}
[data-lx-doc-tab] :is(caption,thead tr,tr:first-child,dt){break-after:avoid}
[data-lx-doc-mode=paged] [data-lx-doc-tab] :not(thead,tr,[data-lx-doc-columns] *){break-inside:auto!important}
[data-lx-doc-mode=paged] hr[data-lx-break=page]{margin-top:-20pt!important}
[data-lx-doc-mode=paged] hr[data-lx-break=page]:not(:has(~:not([data-lx-doc-footer]))){break-after:auto!important}
[data-lx-toc] [data-lx-field="page-of"]{display:flex}
}`;

function pageRule(name: string, { w, h }: { w: number; h: number }, margin: string, more: string): string {
  return `@page ${name}{size:${w}in ${h}in;margin:${margin};${more}}`;
}

/** Keeps heads and feet as far from the edges of the paper as the text is. */
function besideEdges(parts: readonly { side: string; at: string }[], marginIn: number): string {
  return parts
    .map(({ side, at }) => {
      if (at === 'right-corner') return `@${side}-${at}{width:${marginIn}in;margin-left:-${marginIn}in}`;
      const isAlone = parts.filter((other) => other.side === side).length === 1;
      const from = (edge: string) => (isAlone || at === edge ? marginIn : 0);
      return `@${side}-${at}{margin:0 ${from('right')}in 0 ${from('left')}in}`;
    })
    .join('');
}

/** A sheet's ground begins at its text, and is painted to its edges. */
function coverRules({ src, height }: { src: string; height: number }, width: number, marginIn: number): string {
  const below = Math.max(0, height - marginIn * PX_PER_IN);
  return `@page lx-0:first{background-image:url("${src}");background-size:${width}in ${height}px;background-position:0 -${marginIn}in;background-repeat:no-repeat}
@media print{[${SHEET_ATTR}="0"]::before{height:${below}px!important;margin-inline:0!important;margin-top:0!important;background:none!important}}`;
}

/** Any art or picture may lie behind them: each has paper of its own. */
function headsOnCover({ tabs, paper }: DocPages): string {
  const heads = tabs[0]!.parts.filter(({ side }) => side === 'top');
  const look = `background:${paper || '#fff'};height:fit-content;margin-block:auto;padding:3px 10px;border-radius:6px`;
  return `@page lx-0:first{${heads.map(({ at }) => `@top-${at}{${look}}`).join('')}}`;
}

/** Its words are left out by the count of pages. Pictures can't be, but on the very first page. */
function withoutFirstFooter({ parts, firstIsBare }: DocTabPages): string {
  const feet = parts.filter(({ side, pictures }) => firstIsBare && side === 'bottom' && pictures.length);
  return feet.map(({ at }) => `@page lx-0:first{@bottom-${at}{content:none}}`).join('');
}

/** How many pages come before each tab in its numbering. */
function offsetsOf(tabs: readonly DocTabPages[], counted: readonly TabPages[] | null): number[] {
  let before = 0;
  return tabs.map(({ restarts }, at) => {
    const offset = restarts ? 0 : before;
    before = offset + (counted?.[at]?.count ?? 0);
    return offset;
  });
}

/** The number that is written on a page. */
export function pageLabels(pages: DocPages, counted: readonly TabPages[]): (page: number) => string {
  const offsets = offsetsOf(pages.tabs, counted);
  return (page) => {
    const at = Math.max(
      0,
      counted.findLastIndex(({ first }) => first <= page),
    );
    return docPageLabel(offsets[at]! + page - (counted[at]?.first ?? 1) + 1, pages.tabs[at]?.format);
  };
}

function textsOf(part: MarginPart, tab: DocTabPages, offset: number, count: number): string[] {
  const hasNumber = part.text.includes(PAGE_SIGN) || part.text.includes(PAGES_SIGN);
  const isBareFirst = part.side === 'bottom' && tab.firstIsBare;
  if (!hasNumber && !isBareFirst) return [part.text];
  const total = docPageLabel(offset + count, tab.format);
  return Array.from({ length: count }, (_, at) =>
    at === 0 && isBareFirst
      ? ''
      : part.text
          .replaceAll(PAGE_SIGN, docPageLabel(offset + at + 1, tab.format))
          .replaceAll(PAGES_SIGN, total),
  );
}

function marginBox(
  name: string,
  { side, at, css, pictures }: MarginPart,
  texts: string[],
  first: number,
): { style: string; box: string } {
  const pieces = texts.map((text) => text.split(PICTURE_SIGN));
  let style = '';
  const content = [undefined, ...pictures].map((picture, piece) => {
    const words = pieces.map((said) => cssString(said[piece] ?? ''));
    const isSame = words.every((one) => one === words[0]);
    const counter = `${name}-${piece}`;
    if (!isSame) style += `@counter-style ${counter}{system:fixed ${first};symbols:${words.join(' ')}}`;
    const shown = isSame ? words[0] : `counter(page, ${counter})`;
    return picture ? `image-set(url("${picture}") 2x) ${shown}` : shown;
  });
  return { style, box: `@${side}-${at}{content:${content.join(' ')};text-align:${at};${css};${TEXT_LAYOUT}}` };
}

function qrBox(at: string, url: string): string {
  const picture = `data:image/svg+xml,${encodeURIComponent(qrSvgString(url, QR_SIZE))}`;
  return `@bottom-${at}{content:url("${picture}");vertical-align:middle}`;
}

/** Beside what a footer says. */
function freePlace(parts: readonly MarginPart[]): string {
  const isFree = (place: string) => !parts.some(({ side, at }) => side === 'bottom' && at === place);
  return ['right', 'left', 'center'].find(isFree) ?? 'right-corner';
}

function cssString(text: string): string {
  const safe = text.replace(/["\\<\p{Cc}]/gu, (sign) => `\\${sign.codePointAt(0)!.toString(16)} `);
  return `"${safe}"`;
}
