// Takes a settled page apart into slides: the words that can be edited, the boxes that move, and the picture that lies
// behind them.

import type { ElementRect } from '#shared/exports/capture-routines.ts';
import { planBands } from '#shared/exports/deck/bands.ts';
import {
  type Band,
  type DeckMotion,
  LIFTED_ATTR,
  type LiftedItem,
  type PageBox,
  SLIDE_SELECTOR,
} from '#shared/exports/deck/composition.ts';
import { CANVAS_H_PX, CANVAS_W_PX } from '#shared/exports/deck/slide-size.ts';
import { oneLine } from '#shared/text/one-line.ts';
import type { ExportLog } from '../window/export-log.ts';
import type { ExportSurface } from '../window/export-window.ts';
import { SETTLE_MS } from '../window/settle.ts';
import type { CapturedBand, CapturedBox, CapturedDeck } from './captured-deck.ts';
import { edgeColours } from './png-alpha.ts';
import { readBoxesApart, readComposition, readMotion } from './read-capture.ts';

export interface CaptureOptions {
  isFullyTransparent: (png: Uint8Array) => boolean;
  log: ExportLog;
  /** Hears how many slides of a long page are missing. */
  leftOut?: (lacks: { slides: number }) => void;
}

const MAX_TEXTS = 5000;
const PICTURE_SCALE = 2;
/** In pixels. */
const TALL_PAGE = 15_000;
const LONGEST_NAME = 120;
const NO_HEADING = 7;
/** Larger pictures are photographs, which another format holds in a tenth of the space. */
const LARGE_PNG = 700_000;

/** Every slide becomes as large as its sheet, and other pages are made ready to be cut. */
export async function applyDeckExportLayout(surface: ExportSurface, log: ExportLog): Promise<void> {
  // The viewport takes the slide's size before the slides are laid out, and the wait comes last,
  // so that the new layout can settle before anything is photographed.
  await surface.setViewport(CANVAS_W_PX, CANVAS_H_PX);
  const slides = await surface.evaluate('layOutSlides', { width: CANVAS_W_PX, height: CANVAS_H_PX });
  if (log.isLevelEnabled('debug')) log.debug(`[page-export] deck layout: ${Number(slides)} slide(s)`);
  await surface.wait(SETTLE_MS);
}

/** Null when there is nothing to see. */
export async function captureComposedDeck(
  surface: ExportSurface,
  { isFullyTransparent, log, leftOut }: CaptureOptions,
): Promise<CapturedDeck | null> {
  // The page's scripts can forge what it answers, so the three answers go through readers before
  // use. A composition whose measures can't be read rejects the whole capture; a single broken
  // item is only dropped.
  const composition = readComposition(await surface.evaluate('extractComposition', { maxTexts: MAX_TEXTS }));
  const { title, lang, docWidth, deckBands, beyond } = composition;
  const motion = readMotion(
    await surface.evaluate('collectDeckMotion', { container: SLIDE_SELECTOR, txAttr: LIFTED_ATTR }),
  );
  const boxes = readBoxesApart(await surface.evaluate('boxesApart'));
  const planned = planBands(composition);
  // Two kinds of missing slides are added up: deck bands that the plan had no room for, and the
  // height beyond the captured part, where a begun slide counts as a whole one.
  const lacks = Math.max(deckBands.length - planned.length, 0) + Math.ceil(beyond / CANVAS_H_PX);
  if (lacks > 0) leftOut?.({ slides: lacks });

  // The browser would paint the whole page for each of its pictures.
  const isScrolled = deckBands.length > 0 || composition.docHeight > TALL_PAGE;
  if (isScrolled) await surface.evaluate('holdBars');
  const photograph: Photograph = async (clip, look) => {
    // The page answers with a scroll position, and that one is used rather than the one asked for,
    // to judge whether the clip lies wholly in the viewport.
    const top = isScrolled ? Number(await surface.evaluate('scrollDownTo', Math.floor(clip.y))) : 0;
    const inView = isScrolled && isWithin(clip, { x: 0, y: top, width: CANVAS_W_PX, height: CANVAS_H_PX });
    return surface.screenshotClip(clip, { scale: PICTURE_SCALE, inView, ...look });
  };
  const pictureOf = async (clip: ElementRect) => {
    const png = await photograph(clip, { clear: true });
    return isFullyTransparent(png) ? null : png;
  };

  // The order matters: the bands' pictures are taken in this state, before the loop below shows
  // boxes one by one. Otherwise the ground would be photographed in the state of some box.
  await surface.evaluate('showForPicture', 'behind');
  const bands: CapturedBand[] = [];
  for (const [at, band] of planned.entries()) {
    const clip = { x: 0, y: band.top, width: docWidth, height: band.height };
    const png = await pictureOf(clip);
    const ground = png && band.height < CANVAS_H_PX ? edgeColours(png) : null;
    // The middle of a box decides its band, so a box across a border lands on one slide. With
    // bands 0–700 and 700–1400, a box at 690 with height 20 has its middle at 700 and belongs to
    // the second.
    const items = composition.items.filter(({ box }) => isOn(band, box.y + box.h / 2));
    const name = nameOf(items);
    // The larger picture may be photographed a second time inside this call, which is why it must
    // happen while the page still shows only what lies behind.
    bands.push({
      ...band,
      picture: png && (await smaller(photograph, clip, png)),
      items,
      boxes: [],
      motion: deckBands.length ? (motion.slides[at] ?? null) : null,
      txToBox: boxesOf(items, motion),
      linkedPictures: composition.linkedPictures?.filter(({ box }) => isOn(band, box.y + box.h / 2)) ?? [],
      ...(name && { name }),
      ...(ground && { ground }),
    });
  }

  const animOf = new Map(motion.slides.flatMap((slide) => slide.boxes.map(({ k, anim }) => [k, anim])));
  for (const { k, layer, isBlank, ...box } of boxes) {
    const band = bands.find((one) => isOn(one, box.y + box.h / 2));
    const isSeen = !isBlank && box.w >= 1 && box.h >= 1;
    // A box that can't be seen is kept only if it has an animation, and then without a picture. A
    // box whose middle is on no band is dropped.
    if (!band || (!isSeen && !animOf.has(k))) continue;
    if (isSeen) await surface.evaluate('showForPicture', { box: k });
    const picture = isSeen ? await pictureOf({ x: box.x, y: box.y, width: box.w, height: box.h }) : null;
    band.boxes.push({ k, anim: animOf.get(k) ?? '', box, picture, layer } satisfies CapturedBox);
  }
  await surface.evaluate('showForPicture', 'all');
  // This needs the finished list of boxes. A description goes to the last box with a picture that
  // holds the middle of what is described, else to the slide itself; several are joined, as in
  // `Logo; Map`.
  for (const { says, box } of composition.describedPictures ?? []) {
    const [x, y] = [box.x + box.w / 2, box.y + box.h / 2];
    const band = bands.find((one) => isOn(one, y));
    const holder = band?.boxes.findLast((one) => one.picture && holds(one.box, x, y)) ?? band;
    if (holder) holder.description = holder.description ? `${holder.description}; ${says}` : says;
  }

  log.debug(`[page-export] deck: ${composition.items.length} text(s), ${boxes.length} box(es) apart`);
  // No bands at all count as empty too, since `every` is true for an empty list.
  const isEmpty = bands.every(({ picture, items, boxes }) => !picture && !items.length && !boxes.length);
  return isEmpty ? null : { title, lang, width: docWidth, bands };
}

type Photograph = (
  clip: ElementRect,
  look: Parameters<ExportSurface['screenshotClip']>[1],
) => Promise<Uint8Array>;

function isWithin(clip: ElementRect, shown: ElementRect): boolean {
  const isBetween = (from: number, size: number, first: number, room: number) =>
    from >= first && from + size <= first + room;
  return (
    isBetween(clip.x, clip.width, shown.x, shown.width) && isBetween(clip.y, clip.height, shown.y, shown.height)
  );
}

function holds(box: PageBox, x: number, y: number): boolean {
  return x >= box.x && x <= box.x + box.w && y >= box.y && y <= box.y + box.h;
}

/**
 * The lower edge is left out, unlike in `holds`, so that a point on the border of two adjoining
 * bands belongs to just one of them.
 */
function isOn({ top, height }: Band, y: number): boolean {
  return y >= top && y < top + height;
}

function boxesOf(items: readonly LiftedItem[], { txToBox }: DeckMotion): Record<string, number> {
  // Texts without an entry are left out of the record, so it holds no undefined values.
  return Object.fromEntries(items.flatMap(({ id }) => (id in txToBox ? [[id, txToBox[id]!]] : [])));
}

/** A photograph is kept as JPEG. Nothing shows through a whole slide. */
async function smaller(photograph: Photograph, clip: ElementRect, png: Uint8Array): Promise<Uint8Array> {
  // A small PNG saves the second photograph. Beyond the limit, JPEG must take less than half the
  // space: for a PNG of 900,000 bytes, 400,000 will do and 460,000 won't.
  if (png.length < LARGE_PNG) return png;
  const jpeg = await photograph(clip, { type: 'jpeg' });
  return jpeg.length < png.length / 2 ? jpeg : png;
}

/** Its foremost heading; without any, a line that is larger than most, or stands out otherwise. */
function nameOf(items: readonly LiftedItem[]): string {
  // Only the first paragraph of a text speaks for it, with its largest run as the size; it counts
  // as bold only if every run is. The reader must have left at least one paragraph.
  const lines = items.flatMap((item) => {
    if (item.kind !== 'text') return [];
    const { runs } = item.paragraphs[0]!;
    const text = oneLine(runs.map((run) => run.text).join(''));
    const size = Math.max(...runs.map((run) => run.size));
    return [{ text, size, isBold: runs.every((run) => run.bold), level: item.heading ?? NO_HEADING }];
  });
  // Sizes within 2% count as equal: 20.3 is not larger than 20, but 20.5 is.
  const isLarger = (one: { size: number }, other: { size: number }) => one.size > other.size * 1.02;
  // The heading level decides first, then the size. The sort is stable, so among equals the
  // earlier item gives the name.
  const [name] = lines
    .filter(({ text }) => text && text.length <= LONGEST_NAME)
    .sort(
      (one, other) => one.level - other.level || Number(isLarger(other, one)) - Number(isLarger(one, other)),
    );
  if (!name) return '';
  // Counts the lines that are at least about as large as the candidate, itself included. Of the
  // sizes 10, 40, 40 and 9, two of four are, which is not more than half, so the first 40 stands
  // out; with 16 and 16 neither does.
  const isLikeMost = lines.filter((line) => !isLarger(name, line)).length > lines.length / 2;
  const standsOut = name.level < NO_HEADING || lines.length === 1 || name.isBold || !isLikeMost;
  return standsOut ? name.text : '';
}
