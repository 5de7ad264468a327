// What people have made by the AI.
import { chancesOf, pick } from './chance-of.ts';
import { DAY_MS, eventDays, inOrder } from './event-days.ts';
import type { Generation, Trouble } from './events.ts';
import { doerOf } from './product/doer.ts';
import { troubleAt, troubles } from './troubles.ts';
import { visits } from './visits.ts';

const SECOND_MS = 1000;
/**
 * A failed run has used up all of these. Any other has needed one, or two in about one case of
 * eleven.
 */
const MOST_ATTEMPTS = 3;
const TITLES =
  'Plan|Offer|Team update|Budget|Lesson|Invitation|Report|Product page|Quiz|Notes|Menu|Portfolio'.split('|');
const OWN_FAULTS = [
  'PAGE_INVALID: the page has no closing tag',
  'EMPTY_REPLY: the model has written nothing',
  'TOO_LONG: the reply was cut off',
];

/** With the trouble that makes most of them fail. */
const HIT: readonly Trouble['hits'][] = ['vendor', 'release'];
/** Each is tried so often that what is over within this time hardly ever makes one fail. */
const SHORT_MS = 600 * SECOND_MS;
/** Whoever fails tries again: so many more are asked for while a vendor is in trouble for longer. */
const TRIED_AGAIN = 3;

/**
 * Runs come from two places: up to three from each visit, and some more while a vendor is in
 * trouble. The tables of shares stand further down, which works because they are read only when a
 * day is asked for, after the module has loaded.
 */
export const generations = eventDays<Generation>((day) => {
  const there = visits.on(day);
  const usual = there.flatMap((visit) => {
    const next = chancesOf('generations', visit.id);
    const times = Array.from({ length: Math.floor(next() * 4) }, () => next());
    // The times are drawn unsorted, so the index in an id says nothing about which run came first;
    // inOrder settles that at the end.
    return times.map((part, index) => {
      const at = Math.floor(visit.at + part * (visit.endedAt - visit.at));
      return generation(`gen-${visit.id.slice('visit-'.length)}-${index}`, visit.person, at, next);
    });
  });
  const again = troubles.on(day).flatMap((trouble) => {
    if (trouble.hits !== 'vendor' || isShort(trouble)) return [];
    const next = chancesOf('again', trouble.id);
    // Only those whose visit had begun when the trouble did, so nobody tries again before they
    // have come.
    const others = there.filter(({ at }) => at <= trouble.from);
    // With nobody there the length is 0, which also keeps the pick from an empty list below from
    // being reached.
    return Array.from({ length: others.length && TRIED_AGAIN }, (_, index) => {
      const at = Math.floor(trouble.from + next() * (trouble.to - trouble.from));
      const { person } = others[Math.floor(next() * others.length)]!;
      return generation(`gen-${trouble.id}-${index}`, person, at, next);
    });
  });
  // A visit or a trouble may reach beyond midnight, but a day holds only what was asked for in it.
  // The end of a run may still lie in the next day.
  return inOrder([...usual, ...again].filter(({ at }) => at < day.from + DAY_MS));

  function generation(id: string, person: string, at: number, next: () => number): Generation {
    const trouble = troubleAt(day, at, HIT);
    // Troubles of the database don't count here, as HIT leaves them out. Of a hundred runs 2 fail
    // as a rule, 4 in a short trouble and 52 in a long one.
    const status = pick(!trouble ? USUALLY : isShort(trouble) ? IN_SHORT_TROUBLE : IN_TROUBLE, next());
    const startedAt = at + Math.floor((1 + next() * 6) * SECOND_MS);
    const hasFailed = status === 'FAILED';
    // Worked out for each run, but kept only for those that fail. In a trouble its signature takes
    // the place of the run's own fault.
    const fault = trouble?.signature ?? OWN_FAULTS[Math.floor(next() * OWN_FAULTS.length)]!;
    const title = TITLES[Math.floor(next() * TITLES.length)]!;
    return {
      id,
      at,
      ...doerOf(person),
      startedAt,
      endedAt: startedAt + Math.floor((20 + next() * 130) * SECOND_MS),
      status,
      pagePath: `${person}/${title}/index.html`,
      ...askedFor(id),
      attempts: hasFailed ? MOST_ATTEMPTS : 1 + Math.floor(next() * 1.1),
      maxAttempts: MOST_ATTEMPTS,
      ...(hasFailed && { lastError: fault }),
      ...(hasFailed && trouble && { trouble: trouble.id }),
    };
  }
});

/**
 * A trouble of exactly ten minutes counts as long.
 */
function isShort({ from, to }: Trouble): boolean {
  return to - from < SHORT_MS;
}

/** What it makes, where it was asked for, and what it is about. */
function askedFor(id: string): Pick<Generation, 'kind' | 'door' | 'contentType'> {
  // A stream of its own, seeded by the id alone: more draws in `generation` leave door and kind as
  // they are, while another form of id changes them all.
  const next = chancesOf('asked for', id);
  const door = pick(DOORS, next());
  const kind = door === 'editor' ? 'edit' : pick(door === 'chat_file' ? CHAT_FILES : KINDS, next());
  // Edits and files made in chat aren't in LABELLED, so their content type stays null; of the
  // labelled kinds about one in seven has none either.
  const isLabelled = LABELLED.has(kind) && next() < 0.86;
  return { kind, door, contentType: isLabelled ? pick(CONTENT_TYPES, next()) : null };
}

const DOORS = [
  ['editor', 42],
  ['app', 27],
  ['chat', 6],
  ['feed', 8],
  ['chat_file', 6],
  ['drive', 5],
  ['link', 3],
  ['course', 1],
  ['unknown', 2],
] as const;
const KINDS = [
  ['page', 24],
  ['deck', 22],
  ['doc', 19],
  ['image', 9],
  ['sheet', 7],
  ['form', 7],
  ['explainer', 6],
  ['project', 4],
  ['infographic', 2],
] as const;
const CHAT_FILES = [
  ['chat_doc', 46],
  ['chat_image', 28],
  ['chat_sheet', 18],
  ['chat_pdf', 8],
] as const;
/** The AI says of these what they are about. */
const LABELLED: ReadonlySet<string> = new Set(['page', 'deck', 'doc', 'form', 'project']);
const CONTENT_TYPES = [
  ['lesson', 19],
  ['report', 14],
  ['pitch', 11],
  ['landing_page', 10],
  ['quiz', 8],
  ['plan', 8],
  ['event', 6],
  ['portfolio', 5],
  ['newsletter', 5],
  ['manual', 4],
  ['survey', 4],
  ['menu', 3],
  ['story', 2],
  ['other', 1],
] as const;

/**
 * pick takes the shares off in this order: a chance of 0.96 leaves 96, less 95 is 1, less 2 is
 * below zero, so the run has failed.
 */
const USUALLY = [
  ['COMPLETED', 95],
  ['FAILED', 2],
  ['CANCELLED', 3],
] as const;
const IN_SHORT_TROUBLE = [
  ['COMPLETED', 93],
  ['FAILED', 4],
  ['CANCELLED', 3],
] as const;
const IN_TROUBLE = [
  ['COMPLETED', 46],
  ['FAILED', 52],
  ['CANCELLED', 2],
] as const;
