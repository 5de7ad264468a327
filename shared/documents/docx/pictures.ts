// Pictures of a Word file.
import type { Element } from 'domhandler';
import { escapeHtml } from '../../text/escape-html.ts';
import { attr, type DocxArchive, within } from './archive.ts';

/** Keeps a picture and answers the address by which the page shows it. */
export type KeepPicture = (name: string, bytes: Uint8Array) => string;

/** What a browser can show. */
const SHOWN = /\.(?:png|jpe?g|gif|webp|bmp|svg)$/i;

/** Addresses by relationship id. A linked picture is only taken from the web, never from a disk. */
export function pictureAddresses(
  { links, bytes }: DocxArchive,
  keep: KeepPicture,
): (id: string) => string | null {
  const known = new Map<string, string | null>();
  return (id) => {
    if (!known.has(id)) known.set(id, addressOf(id));
    return known.get(id)!;
  };

  function addressOf(id: string): string | null {
    const link = links.get(id);
    if (!link) return null;
    if (link.isOutside) return /^https?:\/\//i.test(link.target) ? link.target : null;
    const content = SHOWN.test(link.target) ? bytes(link.target) : undefined;
    return content ? keep(link.target.split('/').at(-1)!, content) : null;
  }
}

/** The markup of a drawing; empty when its picture can't be shown. */
export function renderDrawing(drawing: Element, addressOf: (id: string) => string | null): string {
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
  ];
  return `<img ${written.filter(Boolean).join(' ')}>`;
}

const EMU_PER_PIXEL = 9525;
