// Why a file was found, and where it lies, in one short line: "Says “offer” · Clients · yesterday".

import type { FindRow, WhyEntry } from '#shared/asks/records/find-row.ts';
import { wordList } from '../../../core/words/lists.ts';
import type { Translate } from '../../../core/words/translate.ts';
import { peopleReason } from '../../settings/photo-people/people-reason.ts';
import { isolated } from '../../thread/answers/isolated.ts';
import { dateLabel, sentDay } from './date-label.ts';
import { matchRanges } from './match-marks.ts';

type Near = NonNullable<FindRow['near']>;

export type WhyPart =
  | { k: 'near'; r: Near }
  | { k: 'said'; text: string }
  | { k: 'heard'; group: string }
  | { k: 'seen'; labels: readonly string[] }
  | { k: 'text' | 'name' | 'content'; terms: readonly string[] }
  | { k: 'within' | 'partName'; name: string }
  | { k: 'teeth' | 'people'; n: number }
  | { k: 'place'; place: string; takenAt?: string }
  | { k: 'where'; folder: string; modifiedAt?: string };

/** Before the place, which is always there. */
const MAX = 3;
const MOST_TERMS = 3;
const MOST_TAGS = 2;
const NAME_CHARS = 60;
const SOUNDS: ReadonlySet<string> = new Set(['music', 'speech', 'laughter', 'applause', 'animals', 'traffic']);

/**
 * Parts are added in order of weight, because the end cuts them to `MAX`. A row with near, said,
 * labels and a place gives near, said, seen and where; the place falls away.
 */
export function whyParts(row: FindRow): WhyPart[] {
  const { near, av, why = [], look, folder = '', shotAt, modifiedAt } = row;
  const parts: WhyPart[] = [];
  if (near) parts.push({ k: 'near', r: near });
  // Spoken words go before a mere sound, so a file has one of the two at most.
  if (av?.said?.text) parts.push({ k: 'said', text: av.said.text });
  else if (av?.heard) parts.push({ k: 'heard', group: av.heard.group });
  const isHeard = parts.some(({ k }) => k === 'said' || k === 'heard');
  const labels = why.find(({ k }) => k === 'shows')?.labels ?? [];
  if (labels.length > 0) parts.push({ k: 'seen', labels: labels.slice(0, MOST_TERMS) });
  // "shows" entries yield nothing here; their labels were taken above.
  parts.push(...why.flatMap(partsOf));
  const tags = look?.tags ?? [];
  // Tags stand in for labels, and stay out when something said or heard already explains the file.
  if (labels.length === 0 && !isHeard && tags.length > 0) {
    parts.push({ k: 'seen', labels: tags.slice(0, MOST_TAGS) });
  }
  if (av?.place) parts.push({ k: 'place', place: av.place, ...(av.takenAt && { takenAt: av.takenAt }) });
  // The place is added after the cut and is therefore the last part in every case, even with an
  // empty folder. `whyLine` counts on that. The day a picture was taken goes before the day of its
  // last change.
  return [...parts.slice(0, MAX), { k: 'where', folder, modifiedAt: shotAt ?? modifiedAt }];
}

/**
 * Turns one entry into none, one or two parts. Entries with nothing to name are dropped, so that
 * they don't use up one of the few places.
 */
function partsOf({ k, terms = [], name, teeth, n = 0 }: WhyEntry): WhyPart[] {
  const few = terms.slice(0, MOST_TERMS);
  switch (k) {
    case 'image-text':
      return few.length > 0 ? [{ k: 'text', terms: few }] : [];
    case 'name':
      return few.length > 0 ? [{ k, terms: few }] : [];
    case 'content':
      // Kept even without terms, unlike the two above: `whyPartRaw` then says that the meaning
      // matched.
      return [{ k, terms: few }];
    case 'within':
      return named(k, shownName(name, true));
    case 'part':
      return [
        ...(teeth ? [{ k: 'teeth', n: teeth } as const] : []),
        ...named('partName', shownName(name, false)),
      ];
    case 'people':
      return n > 0 ? [{ k, n }] : [];
    default:
      return [];
  }
}

function named(k: 'within' | 'partName', name: string): WhyPart[] {
  return name ? [{ k, name }] : [];
}

/** Of a file, the name without its folders. One that is hidden or endless says nothing. */
function shownName(name = '', isFile: boolean): string {
  // "a/b/offer.pdf" becomes "offer.pdf", with either kind of slash. The name of a part keeps its
  // slashes, as they needn't separate folders there.
  const shown = (isFile ? name.split(/[\\/]/).at(-1)! : name).trim();
  // An empty string makes `named` leave the part out.
  return shown.startsWith('.') || shown.length > NAME_CHARS ? '' : shown;
}

/** Words of its name are marked there, unless it was found by others that sound alike. */
export function withoutMarked(row: FindRow, ask: string): FindRow {
  // With no mark in the name, its entry has to stay, or nothing would tell why the file was found.
  // Otherwise a copy is returned and the row itself isn't changed.
  if (matchRanges(row.name, ask).length === 0) return row;
  return { ...row, why: row.why?.filter(({ k }) => k !== 'name') };
}

/**
 * Joins one reason and the place. People on the row go before the first part, and an empty half is
 * filtered out, so no lone dot is left over.
 */
export function whyLine(t: Translate, locale: string, row: FindRow): string {
  const parts = whyParts(row);
  const where = whyPartRaw(t, locale, parts.at(-1)!);
  // A single part is the place itself, which would otherwise be said twice.
  const first = parts.length > 1 ? whyPartRaw(t, locale, parts[0]!) : '';
  const reason = row.people ? peopleReason(t, locale, row.people) : first;
  return [reason, where].filter(Boolean).join(' · ');
}

/** As it stands at the end of that line. */
export function whyDate(locale: string, { shotAt, modifiedAt }: FindRow): string {
  return dateLabel(shotAt ?? modifiedAt, locale);
}

export function whyPartRaw(t: Translate, locale: string, part: WhyPart): string {
  const say = (key: string, words: Record<string, string> = {}) => t(`teammate.w3.summon.why.${key}`, words);
  switch (part.k) {
    case 'near':
      return nearWords(t, part.r);
    case 'said':
      return say('said', { text: part.text });
    case 'heard':
      return soundWords(t, part.group);
    case 'seen':
      return say('seen', { things: wordList(part.labels, locale) });
    case 'text':
    case 'name':
      return say(part.k, { words: wordList(part.terms, locale) });
    case 'content':
      return part.terms.length > 0 ? say('content', { words: wordList(part.terms, locale) }) : say('meaning');
    case 'within':
      return say('within', { file: part.name });
    case 'partName':
      return say('partName', { name: part.name });
    case 'teeth':
      return say('teeth', { count: String(part.n) });
    case 'people':
      return say(part.n === 1 ? 'peopleOne' : 'people', { n: String(part.n) });
    case 'place':
      // The day alone, with no "yesterday" as in the case below. Without `takenAt` it is empty and
      // the place stands by itself.
      return withDate(part.place, sentDay(part.takenAt, locale));
    case 'where':
      return withDate(part.folder, dateLabel(part.modifiedAt, locale));
  }
}

export function nearWords(
  t: Translate,
  { via, code = '', with: name = '', folder = '', name: holder }: Near,
): string {
  // For "holder", the name is the holder's own, or the one in `with` if that is missing; the other
  // ways use `with`.
  const words = { code: code.toUpperCase(), folder, name: via === 'holder' ? (holder ?? name) : name };
  return t(`teammate.w3.summon.why.near.${via}`, words);
}

export function soundWords(t: Translate, group: string): string {
  // A group without words of its own falls back to "other", so that no unknown key is looked up.
  return t(`teammate.w3.summon.why.sound.${SOUNDS.has(group) ? group : 'other'}`);
}

function withDate(place: string, date: string): string {
  // With one of them empty, the other is returned as it is, without a dot; both empty gives an
  // empty string.
  if (!place || !date) return place || date;
  return `${isolated(place)} · ${isolated(date)}`;
}
