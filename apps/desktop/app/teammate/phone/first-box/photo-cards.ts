// On a phone, the first box shows the phone's own pictures and videos. Whoever or whatever private may be in one, its card
// shows nothing of it.
import type { CardKind, FirstBoxCard, FirstBoxReason } from '#shared/teammate/records/understood.ts';
import { cutWhole } from '#shared/text/cut-whole.ts';
import { oneLine } from '#shared/text/one-line.ts';
import type { PhoneMediaItem } from '../native/photo-records.ts';

export interface CardContext {
  privateText(text: string): boolean;
  /** The person reads English. */
  englishLabels: boolean;
  name(kind: string, takenAt: number | null): { name: string; folder: string };
}

/** Less is a sign or a logo. */
export const WORDS_MIN = 12;
const MOST_QUOTED = 96;
const MOST_LABELS = 3;

export function cardOf(item: PhoneMediaItem, context: CardContext): FirstBoxCard {
  const { id, faces, labels, takenAt } = item;
  const kind: CardKind = item.kind === 'video' ? 'video' : 'picture';
  const text = oneLine(item.text);
  const isUncounted = kind === 'video' && !item.countedFrames?.length;
  if (faces !== 0 || !item.isTextWhole || isUncounted || context.privateText(text)) {
    return { id, kind, private: true };
  }
  const named = context.name(item.screenshot ? 'screenshot' : item.kind, takenAt);
  if (text.length >= WORDS_MIN) return { id, ...named, kind, why: 'image-text', seen: quoted(text) };
  const seen = context.englishLabels ? labels.slice(0, MOST_LABELS).join(', ') : '';
  return { id, ...named, kind, why: 'shows', seen };
}

function quoted(text: string): string {
  return text.length > MOST_QUOTED ? `${cutWhole(text, MOST_QUOTED - 1).trimEnd()}…` : text;
}

const REASONS: Readonly<Record<string, readonly FirstBoxReason[]>> = {
  text: ['image-text'],
  seen: ['shows'],
  said: ['said', 'shows'],
  heard: ['heard', 'shows'],
};

/** Each once, in the order in which they were first met. */
export function whyOf(reasons: readonly string[]): FirstBoxReason[] {
  const all = reasons.flatMap((reason) =>
    Object.hasOwn(REASONS, reason) ? REASONS[reason]! : ['name' as const],
  );
  return [...new Set(all)];
}

const MOST_SPANS = 8;
const LETTER = /[\p{L}\p{N}]/u;

/** Where words of the snippet begin as the ask's words do. None where folding moves the letters. */
export function spansOf(snippet: string, ask: string): [start: number, end: number][] {
  const text = folded(snippet);
  if (text.length !== snippet.length) return [];
  const words = folded(ask)
    .split(/[^\p{L}\p{N}]+/u)
    .filter((word) => word.length > 1);
  const spans: [start: number, end: number][] = [];
  for (const word of words) {
    for (
      let at = text.indexOf(word);
      at >= 0 && spans.length < MOST_SPANS;
      at = text.indexOf(word, at + word.length)
    ) {
      if (!LETTER.test(text.slice(0, at).at(-1) ?? '')) spans.push([at, at + word.length]);
    }
  }
  spans.sort(([one], [other]) => one - other);
  return spans.filter(([start], at) => at === 0 || start >= spans[at - 1]![1]);
}

function folded(text: string): string {
  return text.normalize('NFD').replace(/\p{M}/gu, '').toLowerCase();
}

/** The day, and its year when that isn't this one. Empty where there is none. */
export function dayOf(time: number | null | undefined, locale: string): string {
  if (!time) return '';
  const date = new Date(time);
  const year = date.getFullYear() === new Date().getFullYear() ? undefined : 'numeric';
  try {
    return new Intl.DateTimeFormat(locale, { month: 'short', day: 'numeric', year }).format(date);
  } catch {
    return '';
  }
}
