// What the phone knows of one photo or video. Nothing that it answers is trusted to have this form.
import type { PhoneMediaItem } from '../native/photo-records.ts';

export interface PhoneMediaInfo {
  id: string;
  kind: 'photo' | 'video';
  takenAt: number | null;
  bytes: number | null;
  /**
   * Left out when it isn't known, where the other fields say null.
   */
  duration?: number;
  width: number;
  height: number;
  place: string | null;
  camera: string | null;
  lens: string | null;
  name: string | null;
  format: string | null;
  where: 'device' | 'cloud';
  albums: string[];
  favorite: boolean;
  screenshot: boolean;
}

const MOST_LETTERS = 200;
/**
 * Counted after unusable names are dropped, so those take no places.
 */
const MOST_ALBUMS = 6;

/**
 * Only a missing or non-string id makes the whole answer useless. Any other field that has the
 * wrong form falls back on its own to null, 0, false, an empty list or the commoner of two values.
 */
export function readInfo(answer: unknown): PhoneMediaInfo | null {
  if (typeof answer !== 'object' || answer === null) return null;
  const told = answer as Record<string, unknown>;
  if (typeof told.id !== 'string') return null;
  const duration = numberIn(told.duration);
  return {
    id: told.id,
    kind: told.kind === 'video' ? 'video' : 'photo',
    takenAt: numberIn(told.takenAt),
    bytes: numberIn(told.bytes),
    ...(duration !== null && { duration }),
    width: Math.max(0, numberIn(told.width) ?? 0),
    height: Math.max(0, numberIn(told.height) ?? 0),
    place: textIn(told.place),
    camera: textIn(told.camera),
    lens: textIn(told.lens),
    name: textIn(told.name),
    format: textIn(told.format),
    where: told.where === 'cloud' ? 'cloud' : 'device',
    albums: Array.isArray(told.albums)
      ? told.albums.flatMap((album) => textIn(album) ?? []).slice(0, MOST_ALBUMS)
      : [],
    favorite: told.favorite === true,
    screenshot: told.screenshot === true,
  };
}

/**
 * Text beyond this is cut off, and the item then no longer counts as wholly read, even if the
 * phone says so.
 */
const LONGEST_TEXT = 20_000;

/** What isn't told of an item counts against showing it. */
export function readItem(answer: unknown): PhoneMediaItem | null {
  // `Object` turns null and undefined into an empty object, so they fail the check of the id below
  // instead of throwing here.
  const told = Object(answer) as Record<string, unknown>;
  if (typeof told.id !== 'string') return null;
  const text = typeof told.text === 'string' ? told.text : '';
  const { countedFrames, labels } = told;
  return {
    id: told.id,
    kind: told.kind === 'video' ? 'video' : 'photo',
    text: text.slice(0, LONGEST_TEXT),
    isTextWhole: told.isTextWhole === true && text.length <= LONGEST_TEXT,
    faces: numberIn(told.faces),
    countedFrames: Array.isArray(countedFrames) ? countedFrames.filter((at) => numberIn(at) !== null) : [],
    labels: Array.isArray(labels) ? labels.flatMap((label) => textIn(label) ?? []) : [],
    screenshot: told.screenshot === true,
    takenAt: numberIn(told.takenAt),
  };
}

function numberIn(value: unknown): number | null {
  // Takes no numbers written as text: "3" gives null, and so do NaN and the infinities.
  return typeof value === 'number' && Number.isFinite(value) ? value : null;
}

function textIn(value: unknown): string | null {
  // Trimmed before it is cut, so leading spaces use up none of the letters. Text of nothing but
  // spaces ends up empty, which `||` turns into null.
  return (typeof value === 'string' && value.trim().slice(0, MOST_LETTERS)) || null;
}
