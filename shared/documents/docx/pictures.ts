// Pictures of a Word file.
import type { Element } from 'domhandler';
import { escapeHtml } from '../../text/escape-html.ts';
import {
  attr,
  childrenOf,
  type DocxArchive,
  type DocxLink,
  type DocxPart,
  first,
  textOf,
  within,
} from './archive.ts';

/** Keeps a picture and answers the address by which the page shows it. */
export type KeepPicture = (name: string, bytes: Uint8Array) => string;

/** What a browser can show. */
const SHOWN = /\.(?:png|jpe?g|gif|webp|bmp|svg)$/i;

/** Drawings of older programs, mostly, in the text or as a logo above or below it. */
export function hasUnshownPictures(archive: DocxArchive): boolean {
  const inside = (part: DocxPart) => [...part.links.values()].filter(({ isOutside }) => !isOutside);
  const own = inside(archive.main());
  const heads = own.filter(({ kind }) => kind === 'header' || kind === 'footer');
  return [...own, ...heads.flatMap(({ target }) => inside(archive.part(target)))].some(
    ({ kind, target }) => kind === 'image' && !SHOWN.test(target),
  );
}

/**
 * For a part, its addresses by relationship id. A linked picture is only taken from the web, never from a disk. One that
 * several parts show is kept once.
 */
export function pictureAddresses(
  { bytes }: DocxArchive,
  keep: KeepPicture,
): (part: DocxPart) => (id: string) => string | null {
  const known = new Map<string, string | null>();
  return ({ links }) =>
    (id) => {
      const link = links.get(id);
      if (!link) return null;
      if (!known.has(link.target)) known.set(link.target, addressOf(link));
      return known.get(link.target)!;
    };

  function addressOf(link: DocxLink): string | null {
    if (link.isOutside) return /^https?:\/\//i.test(link.target) ? link.target : null;
    const content = SHOWN.test(link.target) ? bytes(link.target) : undefined;
    return content ? keep(link.target.split('/').at(-1)!, content) : null;
  }
}

/** The markup of a drawing; empty when its picture can't be shown. */
export function renderDrawing(
  drawing: Element,
  addressOf: (id: string) => string | null,
  { canFloat = false } = {},
): string {
  const [fill] = within(drawing, 'blip');
  const [legacy] = within(drawing, 'imagedata');
  const id = attr(fill, 'embed') ?? attr(fill, 'link') ?? attr(legacy, 'id');
  const address = id && addressOf(id);
  if (!address) return '';
  const [extent] = within(drawing, 'extent');
  const [about] = within(drawing, 'docPr');
  const size = (['cx', 'cy'] as const).map(
    (side) => Math.round(Number(attr(extent, side)) / EMU_PER_PIXEL) || 0,
  );
  const written = [
    `src="${escapeHtml(address)}"`,
    `alt="${escapeHtml(attr(about, 'descr') || attr(about, 'name') || '')}"`,
    size[0] && `width="${size[0]}"`,
    size[1] && `height="${size[1]}"`,
    'style="max-width:100%;height:auto"',
    canFloat && flowAround(drawing),
  ];
  return `<img ${written.filter(Boolean).join(' ')}>`;
}

/** Where the words of the paragraph stand beside the picture: the side that it is on. */
function flowAround(drawing: Element): string {
  const [anchor] = childrenOf(drawing, 'anchor');
  if (!['wrapSquare', 'wrapTight', 'wrapThrough'].some((name) => first(anchor, name))) return '';
  const [side, offset] = ['align', 'posOffset'].map((name) => {
    const told = first(anchor, 'positionH', name);
    return told ? textOf(told).trim() : '';
  });
  if (side === 'center') return '';
  const middle = Number(offset) + Number(attr(first(anchor, 'extent'), 'cx')) / 2;
  const isRight = side ? /right|outside/.test(side) : middle > HALF_TEXT;
  return `data-lx-flow="wrap-${isRight ? 'right' : 'left'}"`;
}

/** Half of what is between the margins of most paper. */
const HALF_TEXT = 3_000_000;
const EMU_PER_PIXEL = 9525;
