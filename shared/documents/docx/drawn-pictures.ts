// The pictures that a drawing of a Word file shows: one, or each of those that were grouped. Files of older programs write the same in
// another way.
import type { Element } from 'domhandler';
import { attr, childrenOf, first, isSet, nameOf, within } from './archive.ts';
import { type Turn, turnOf } from './turned-pictures.ts';
import { isWatermark } from './watermark.ts';

export interface DrawnPicture {
  /** Of its relationship. */
  id: string | undefined;
  alt: string;
  /** Upright, in pixels; 0 isn't known. */
  width: number;
  height: number;
  turn: Turn | null;
  cut: Cut | null;
}

/** What somebody has cut off the picture, as shares of its sides. */
export interface Cut {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

export function drawnPictures(drawing: Element): DrawnPicture[] {
  const [fill] = ownParts(drawing, 'blip');
  if (!fill) return [...legacyPictures(drawing)];
  const [about] = ownParts(drawing, 'docPr');
  // A canvas can hold groups, too.
  const [group] = [...ownParts(drawing, 'wpc'), ...ownParts(drawing, 'wgp')];
  const grouped = group ? [...groupedPictures(group)] : [];
  if (grouped.length > 0) {
    // What is said of the whole group is said once.
    const [one, ...others] = grouped;
    return [{ ...one!, alt: one!.alt || altOf(about) }, ...others];
  }
  const [extent] = ownParts(drawing, 'extent');
  const [frame] = ownParts(drawing, 'xfrm');
  const turn = turnIn(frame);
  // Some programs write the room that a turned picture takes around it.
  const size = sizeOf((turn?.degrees && first(frame, 'ext')) || extent);
  return [{ id: idOf(fill), alt: altOf(about), ...size, turn, cut: cutIn(drawing) }];
}

const EMU_PER_PIXEL = 9525;

/** What stands in a text box is written with its words. */
const ownParts = (drawing: Element, name: string) => within(drawing, name, ['txbxContent']);

const idOf = (fill: Element | undefined) => attr(fill, 'embed') ?? attr(fill, 'link');
const altOf = (about: Element | undefined) => attr(about, 'descr') || attr(about, 'name') || '';

function cutIn(drawing: Element): Cut | null {
  const [told] = ownParts(drawing, 'srcRect');
  return cutOf(['l', 't', 'r', 'b'].map((side) => (Number(attr(told, side)) || 0) / 100_000));
}

/** Null where nothing of the picture would be left, too. */
function cutOf(shares: readonly number[]): Cut | null {
  const [left = 0, top = 0, right = 0, bottom = 0] = shares.map((share) => Math.max(0, share));
  const isCut = left + top + right + bottom > 0.002 && left + right < 0.99 && top + bottom < 0.99;
  return isCut ? { left, top, right, bottom } : null;
}

interface Size {
  width: number;
  height: number;
}

const AS_IT_IS: Size = { width: 1, height: 1 };

function sizeOf(extent: Element | undefined, scale: Size = AS_IT_IS): Size {
  const side = (name: string, by: number) =>
    Math.round(((Number(attr(extent, name)) || 0) * by) / EMU_PER_PIXEL) || 0;
  return { width: side('cx', scale.width), height: side('cy', scale.height) };
}

function turnIn(frame: Element | undefined, around = 0): Turn | null {
  return turnOf({
    degrees: (Number(attr(frame, 'rot')) || 0) / 60_000 + around,
    isMirrored: isSet(frame, 'flipH'),
    isUpsideDown: isSet(frame, 'flipV'),
  });
}

/** A group counts in lengths of its own. `around` is how far the groups around it are turned. */
function* groupedPictures(group: Element, scale: Size = AS_IT_IS, around = 0): Generator<DrawnPicture> {
  const frame = first(group, 'grpSpPr', 'xfrm');
  const [size, inside] = [first(frame, 'ext'), first(frame, 'chExt')];
  const ratio = (side: string) => (Number(attr(size, side)) || 1) / (Number(attr(inside, side)) || 1);
  const own = { width: scale.width * ratio('cx'), height: scale.height * ratio('cy') };
  const turned = around + (Number(attr(frame, 'rot')) || 0) / 60_000;
  for (const part of partsOf(group)) {
    if (/^(?:wgp|grpSp)$/.test(nameOf(part))) yield* groupedPictures(part, own, turned);
    else {
      const [fill] = ownParts(part, 'blip');
      if (!fill) continue;
      const [about] = ownParts(part, 'cNvPr');
      const [place] = ownParts(part, 'xfrm');
      const size = sizeOf(first(place, 'ext'), own);
      const alt = attr(about, 'descr') ?? '';
      yield { id: idOf(fill), alt, ...size, turn: turnIn(place, turned), cut: cutIn(part) };
    }
  }
}

/** Some parts are there a second time, for older programs: what was drawn with a pen is a picture only there. */
function partsOf(group: Element): Element[] {
  return childrenOf(group).flatMap((part) => {
    if (nameOf(part) !== 'AlternateContent') return [part];
    const versions = ['Choice', 'Fallback'].flatMap((version) => first(part, version) ?? []);
    return childrenOf(versions.find((version) => !ownParts(version, 'blip').next().done));
  });
}

/** `unit` is what a length without a unit stands for: groups have their own. */
function* legacyPictures(parent: Element, unit: Size = AS_IT_IS): Generator<DrawnPicture> {
  for (const shape of childrenOf(parent)) {
    const data = first(shape, 'imagedata');
    const style = attr(shape, 'style') ?? '';
    const size = {
      width: lengthIn(style, 'width', unit.width),
      height: lengthIn(style, 'height', unit.height),
    };
    if (data && !isWatermark(shape)) {
      const alt = attr(shape, 'alt') ?? attr(data, 'title') ?? '';
      const cut = cutOf(['left', 'top', 'right', 'bottom'].map((side) => fraction(attr(data, `crop${side}`))));
      yield { id: attr(data, 'id'), alt, ...rounded(size), turn: legacyTurn(style), cut };
    } else if (nameOf(shape) === 'group') {
      const [across, down] = (attr(shape, 'coordsize') ?? '').split(',').map(Number);
      const own = { width: size.width / (across || 1000), height: size.height / (down || 1000) };
      yield* legacyPictures(shape, own);
    }
  }
}

const rounded = ({ width, height }: Size) => ({ width: Math.round(width), height: Math.round(height) });

const PIXELS: Record<string, number> = { pt: 4 / 3, in: 96, cm: 96 / 2.54, mm: 9.6 / 2.54, pc: 16, px: 1 };

/** As "0.25", or in 65536ths as "16384f". */
function fraction(said = ''): number {
  return (Number.parseFloat(said) || 0) / (said.endsWith('f') ? 65_536 : 1);
}

function lengthIn(style: string, name: string, unit: number): number {
  const [, length, given = ''] = new RegExp(`(?:^|;)\\s*${name}:\\s*([\\d.]+)([a-z%]*)`, 'i').exec(style) ?? [];
  return (Number(length) || 0) * (given ? (PIXELS[given.toLowerCase()] ?? 0) : unit);
}

function legacyTurn(style: string): Turn | null {
  // "fd" counts in 65536ths of a degree.
  const [, angle, unit] = /(?:^|;)\s*rotation:\s*(-?[\d.]+)(fd)?/i.exec(style) ?? [];
  const flip = /(?:^|;)\s*flip:\s*([xy ]+)/i.exec(style)?.[1] ?? '';
  return turnOf({
    degrees: (Number(angle) || 0) / (unit ? 65_536 : 1),
    isMirrored: flip.includes('x'),
    isUpsideDown: flip.includes('y'),
  });
}
