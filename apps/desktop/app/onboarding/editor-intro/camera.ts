// The eye of the intro's scenes: it stands close to the page, and goes along with what happens there.
import type { Box } from '../scenes/measure.ts';
import type { IntroFeature, IntroInput, IntroKind } from './features.ts';

const introZoom = 1.6;

export type ShotTarget =
  'line' | 'blob' | 'slot' | 'ask' | 'slot2' | 'ask2' | 'pair' | 'quiz' | 'answer' | 'view' | 'console';

export interface Shot {
  /** The beat from which it looks there. */
  at: string;
  target: ShotTarget | null;
}

export interface Camera {
  zoom: number;
  shots: readonly Shot[];
}

/** A point (p, q) of the canvas is drawn at (x + s·p, y + s·q). */
export interface View {
  s: number;
  x: number;
  y: number;
}

/** A finger's scene scrolls the page instead. */
export function introCamera(feature: IntroFeature, input: IntroInput, _kind: IntroKind): Camera {
  if (input === 'touch') return { zoom: introZoom, shots: [START] };
  const shots = feature === 'suggest' ? SUGGEST : feature === 'blocks' ? BLOCKS : RESPONSES;
  return { zoom: introZoom, shots };
}

const START: Shot = { at: 'idle', target: null };

const SUGGEST: readonly Shot[] = [START, { at: 'press', target: 'line' }, { at: 'blob-1', target: 'blob' }];

const BLOCKS: readonly Shot[] = [
  START,
  { at: 'caret', target: 'slot' },
  { at: 'menu', target: 'ask' },
  { at: 'card', target: 'slot' },
  { at: 'v-caret', target: 'slot2' },
  { at: 'v-menu', target: 'ask2' },
  { at: 'v-card', target: 'slot2' },
  { at: 'v-land', target: 'pair' },
];

const RESPONSES: readonly Shot[] = [
  START,
  { at: 'caret', target: 'slot' },
  { at: 'menu', target: 'ask' },
  { at: 'card', target: 'slot' },
  { at: 'land', target: 'quiz' },
  { at: 'aim-preview', target: 'answer' },
  { at: 'count', target: 'view' },
  { at: 'console', target: 'console' },
];

type MaybeBox = Box | null | undefined;

/**
 * The view that shows the targets, each moving it as little as it must. It begins at `start`, or at the top over the home box.
 */
export function followCamera(
  w: number,
  h: number,
  zoom: number,
  home: MaybeBox,
  targets: readonly MaybeBox[],
  contentHeight = h,
  start: View | null = null,
  margin = 0.05,
): View {
  const z = Math.max(zoom, 1);
  if (!(w > 0 && h > 0)) return { s: z, x: 0, y: 0 };
  const across: Span = { size: w / z, most: Math.max(0, w - w / z), margin };
  const down: Span = { size: h / z, most: Math.max(0, Math.max(h, contentHeight) - h / z), margin };
  const middle = home && home.w > 0 ? home.x + home.w / 2 : w / 2;
  let left = clamped(start ? -start.x / z : middle - across.size / 2, across);
  let top = clamped(start ? -start.y / z : 0, down);
  for (const box of targets) {
    if (!box || !(box.w > 0 && box.h > 0)) continue;
    left = clamped(moved(left, across, box.x, box.w, false), across);
    top = clamped(moved(top, down, box.y, box.h, true), down);
  }
  return { s: Math.round(z * 1000) / 1000, x: whole(-left * z), y: whole(-top * z) };
}

/** One direction of the window: how much it shows, and how far it can go. */
interface Span {
  size: number;
  most: number;
  margin: number;
}

/** The least of the margin that a target may have and still be left where it is. */
const HAIRLINE = 0.015;

function moved(at: number, { size, margin }: Span, start: number, length: number, showsEnd: boolean): number {
  const end = start + length;
  const hairline = size * Math.min(margin, HAIRLINE);
  if (start >= at + hairline && end <= at + size - hairline) return at;
  const room = size * margin;
  if (showsEnd && length > size) return end + room - size;
  if (length + 2 * room > size) return start + length / 2 - size / 2;
  return start - room < at ? start - room : end + room - size;
}

function clamped(at: number, { most }: Span): number {
  return Math.min(Math.max(at, 0), most);
}

function whole(value: number): number {
  return Math.round(value) || 0;
}
