// Pictures of a Word file.
import type { Element } from 'domhandler';
import { escapeHtml } from '../../text/escape-html.ts';
import { attr, childrenOf, type DocxArchive, type DocxLink, type DocxPart, first, textOf } from './archive.ts';
import { type Cut, drawnPictures } from './drawn-pictures.ts';
import { turnedCss } from './turned-pictures.ts';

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

/** The markup of a drawing, with each of its pictures; empty when none can be shown. */
export function renderDrawing(
  drawing: Element,
  addressOf: (id: string) => string | null,
  { canFloat = false } = {},
): string {
  const flow = (canFloat && flowAround(drawing)) || '';
  return drawnPictures(drawing)
    .map(({ id, alt, width, height, turn, cut }) => {
      const address = id && addressOf(id);
      if (!address) return '';
      const named = [`src="${escapeHtml(address)}"`, `alt="${escapeHtml(alt)}"`];
      const place = turn ? turnedCss({ width, height }, turn) : ['max-width:100%'];
      if (cut && width && height) return croppedPicture(named, { width, height }, cut, flow, place);
      const written = [
        ...named,
        width && `width="${width}"`,
        height && `height="${height}"`,
        `style="${[...place, 'height:auto'].join(';')}"`,
        flow,
      ];
      return `<img ${written.filter(Boolean).join(' ')}>`;
    })
    .join('');
}

/** The whole picture in a box that shows the part that was left, as the page's own tool writes it. */
function croppedPicture(
  named: readonly string[],
  { width, height }: { width: number; height: number },
  { left, top, right, bottom }: Cut,
  flow: string,
  place: readonly string[],
): string {
  const [whole, high] = [width / (1 - left - right), height / (1 - top - bottom)];
  const percent = (length: number) => `${Number(((length / width) * 100).toFixed(4))}%`;
  const box = [
    'display:inline-block',
    ...place,
    'overflow:hidden',
    `width:${width}px`,
    `aspect-ratio:${width} / ${height}`,
  ];
  const inside = [
    'display:block',
    'max-width:none',
    `width:${percent(whole)}`,
    'height:auto',
    `aspect-ratio:${Math.round(whole)} / ${Math.round(high)}`,
    `margin:${percent(-top * high)} 0 0 ${percent(-left * whole)}`,
  ];
  return (
    `<span data-lx-crop${flow && ` ${flow}`} style="${box.join(';')}">` +
    `<img ${named.join(' ')} width="${Math.round(whole)}" height="${Math.round(high)}" data-lx-crop-style="${[...place, 'height:auto'].join(';')}" style="${inside.join(';')}"></span>`
  );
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
