// What has become of the things that the AI made: how clean the pages were and how much of them has stayed, and who has watched an
// explainer.
import { chancesOf, pick } from '../chance-of.ts';
import { DAY_MS, eventDays } from '../event-days.ts';
import type { Generation } from '../events.ts';
import { generations } from '../generations.ts';
import type { CheckedPage, Evaluation, Explainer, ExplainerPlay } from '../product-events.ts';
import { addedTo } from '../prompt-versions.ts';
import { doerOf, isSampled } from './doer.ts';

const MINUTE_MS = 60_000;
const HOUR_MS = 60 * MINUTE_MS;
/**
 * Other kinds, such as pictures and explainers, never become a checked page.
 */
const PAGES: ReadonlySet<string> = new Set(['page', 'deck', 'doc', 'sheet', 'form', 'project']);

export const checkedPages = eventDays<CheckedPage>((day) =>
  generations
    .on(day)
    .filter(({ kind, status }) => PAGES.has(kind) && status === 'COMPLETED')
    .map(checkedPage),
);

function checkedPage({ id, at, person, kind, contentType, endedAt }: Generation): CheckedPage {
  const next = chancesOf('checked', id);
  const model = pick(MODELS, next());
  const callId = 'chat.file-create';
  const isClean = next() < (model === 'vyr-large' ? 0.88 : 0.71);
  const elements = 12 + Math.floor(next() * 60);
  // 38 in 100 pages are left as they were. Squaring keeps most of the other changes small.
  const changed = next() < 0.38 ? 0 : next() ** 2;
  // The parts add up to 1 and each is rounded down, so `kept` can't fall below zero and takes what
  // rounding leaves. With 40 elements and 0.25 changed, 6 are reworded, 1 is moved and 2 are
  // deleted; 31 are kept, which is 0.775.
  const [reworded, moved, deleted] = [0.6, 0.12, 0.28].map((part) => Math.floor(elements * changed * part));
  const kept = elements - reworded! - moved! - deleted!;
  // The first edit hangs on `changed`, not on the counts, so a small page can have one and still
  // survive whole. A draw of 0.5 puts it 0.0625 × 3 days, or 4.5 hours, after the end.
  return {
    id,
    at,
    ...doerOf(person),
    callId,
    model,
    promptHash: addedTo({ callId, at })?.hash ?? '',
    isClean,
    isRepaired: isClean ? null : next() < 0.83,
    fixClass: isClean ? null : pick(FIXES, next()),
    subject: pick(SUBJECTS, next()),
    contentType: contentType ?? kind,
    gradeBand: pick(BANDS, next()),
    chars: Math.floor(2500 + next() ** 2 * 60_000),
    firstEditAt: changed > 0 ? endedAt + Math.floor(next() ** 4 * 3 * DAY_MS) : null,
    survived: kept / elements,
    fates: { kept, reworded: reworded!, moved: moved!, deleted: deleted! },
  };
}

/**
 * Unlike the pages, those that failed or were stopped stay in, with null for all that could have
 * come after.
 */
export const explainers = eventDays<Explainer>((day) =>
  generations
    .on(day)
    .filter(({ kind }) => kind === 'explainer')
    .map(explainer),
);

function explainer({ id, at, person, status, startedAt, endedAt }: Generation): Explainer {
  const next = chancesOf('explainer', id);
  const isMade = status === 'COMPLETED';
  const soon = (share: number, hours: number): number | null => {
    // Both draws are made before either is looked at, so each call uses up two and one fate never
    // shifts the next.
    const [does, part] = [next() < share, next()];
    return isMade && does ? Math.floor(endedAt + part * hours * HOUR_MS) : null;
  };
  // Each is drawn for itself, with its share and the hours within which it happens. One can be
  // published without having been opened.
  const fate = {
    openedAt: soon(0.86, 0.3),
    editedAt: soon(0.31, 2),
    publishedAt: soon(0.22, 20),
    exportedAt: soon(0.17, 6),
    insertedAt: soon(0.12, 4),
  };
  // The length is the first whose limit lies above the time it took: 35 seconds exactly is already
  // "short". The last limit is infinite, so one is always found.
  return {
    id,
    at,
    ...doerOf(person),
    finishedAt: isMade ? endedAt : null,
    ...fate,
    // A longer one takes longer to make.
    length: LENGTHS.find(([most]) => endedAt - startedAt < most)![1],
    voice: pick(VOICES, chancesOf('voice', id)()),
    plays: playsOf(id, fate),
    isSampled: isSampled(person),
  };
}

/** It is watched where it can be found, and hardly by everybody to its end. */
function playsOf(
  id: string,
  { openedAt, publishedAt, insertedAt }: Pick<Explainer, 'openedAt' | 'publishedAt' | 'insertedAt'>,
): ExplainerPlay[] {
  const next = chancesOf('plays', id);
  // No plays without a start, and otherwise fewer than `most`: 4 gives three at the highest.
  // `seen` is cut off at 1, which draws from about 0.62 reach, so some 38 in 100 watch to the end.
  const watched = (surface: ExplainerPlay['surface'], since: number | null, most: number, days: number) =>
    Array.from({ length: since === null ? 0 : Math.floor(next() * most) }, () => ({
      at: Math.floor(since! + next() * days * DAY_MS),
      surface,
      seen: Math.min(1, 1.4 * next() ** 0.7),
    }));
  // They are grouped by surface, not in order of time.
  return [
    ...watched('app', openedAt, 4, 0.2),
    ...watched('site', publishedAt, 14, 9),
    ...watched('page', insertedAt, 7, 6),
  ];
}

/** They run each night. */
export const evaluations = eventDays<Evaluation>((day) =>
  EVALUATED.map((name, index) => {
    // The name is part of the draw, so renaming a check in `EVALUATED` changes all its results.
    const next = chancesOf('evaluation', day.date, name);
    const errored = next() < 0.03;
    // One that couldn't be carried out never counts as passed.
    const passed = !errored && next() < 0.86;
    // They start two hours into the day, four minutes apart, so the fourth comes at 2:12.
    const at = day.from + 2 * HOUR_MS + index * 4 * MINUTE_MS;
    // A passed one can have needed a repair, too: 20 in 100 do, against 70 of the others.
    return { at, name, passed, errored, fixClass: next() < (passed ? 0.2 : 0.7) ? pick(FIXES, next()) : null };
  }),
);
const EVALUATED = [
  'a lesson with a quiz',
  'a pitch of ten slides',
  'a report with charts',
  'a form with steps',
];

/** By how long it takes to make them. */
const LENGTHS = [
  [35_000, 'brief'],
  [60_000, 'short'],
  [105_000, 'standard'],
  [130_000, 'long'],
  [142_000, 'extended'],
  [Number.POSITIVE_INFINITY, 'full'],
] as const;
const VOICES = [
  ['warm-female', 56],
  ['warm-male', 31],
  ['none', 13],
] as const;

/**
 * The name matters beyond the figures: `checkedPage` compares it to give "vyr-large" more clean
 * pages.
 */
const MODELS = [
  ['vyr-large', 58],
  ['vyr-small', 42],
] as const;
const FIXES = [
  ['structure', 36],
  ['links', 24],
  ['contrast', 19],
  ['scripts', 13],
  ['media', 8],
] as const;
const SUBJECTS = [
  ['language', 27],
  ['science', 21],
  ['math', 20],
  ['social', 14],
  ['other', 18],
] as const;
const BANDS = [
  ['adult', 44],
  ['high', 22],
  ['middle', 20],
  ['primary', 14],
] as const;
