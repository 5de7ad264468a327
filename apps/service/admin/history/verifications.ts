// Saved pages that the service has looked through by itself, and what has come of it. In a few hours there is one of each kind.
import { chancesOf } from './chance-of.ts';
import { DAY_MS, eventDays } from './event-days.ts';
import type { AiCall } from './events.ts';
import { costUsdOf } from './prices.ts';

/** How the look through a saved page ends: "changed" is a proven repair that came too late, "unsaid" one that stayed unwritten. */
export type VerificationEnd =
  | 'clean'
  | 'flaky'
  | 'untold'
  | 'solved'
  | 'partly'
  | 'waits'
  | 'changed'
  | 'unsaid'
  | 'unproven'
  | 'failed'
  | 'lost'
  | 'stopped';

export interface Verification {
  id: string;
  at: number;
  startedAt: number;
  endedAt: number;
  workspaceId: string;
  filePath: string;
  mode: 'shadow' | 'repair';
  end: VerificationEnd;
  /** All prompts and replies were kept. */
  isCaptured: boolean;
  /** One for each round of repairs. */
  calls: readonly AiCall[];
}

const SECOND_MS = 1000;
const MINUTE_MS = 60 * SECOND_MS;
const EVERY_MS = 12 * MINUTE_MS;

/** By the workspace's id, as its address can change. */
const PAGES: readonly (readonly [workspaceId: string, filePath: string])[] = [
  ['ws-ada', 'Reading list/index.html'],
  ['ws-ben', 'For everybody/Why the moon changes/index.html'],
  ['ws-harbour', 'Spring fair/Opening hours/index.html'],
  ['ws-chiara', 'For everybody/The price list/index.html'],
  ['ws-dana', 'For everybody/Learn to swim/index.html'],
  ['ws-emil', 'For everybody/Night trains/index.html'],
  ['ws-ada', 'Summer menu/index.html'],
];

interface Course {
  end: VerificationEnd;
  /** How often a model was asked for a repair. */
  rounds?: number;
  isShadow?: true;
  isCaptured?: true;
}

/** One after the other: most pages have nothing wrong. */
const COURSES: readonly Course[] = [
  { end: 'clean' },
  { end: 'solved', rounds: 1, isCaptured: true },
  { end: 'clean' },
  { end: 'unproven', rounds: 3 },
  { end: 'clean' },
  { end: 'waits', rounds: 1 },
  { end: 'flaky' },
  { end: 'partly', rounds: 2, isCaptured: true },
  { end: 'clean' },
  { end: 'failed' },
  { end: 'solved', rounds: 1, isShadow: true },
  { end: 'clean' },
  { end: 'changed', rounds: 2 },
  { end: 'clean' },
  { end: 'stopped', rounds: 1 },
  { end: 'clean' },
  { end: 'unsaid', rounds: 1 },
  { end: 'untold' },
  { end: 'lost' },
  { end: 'clean' },
];

export const verifications = eventDays<Verification>((day) =>
  Array.from({ length: DAY_MS / EVERY_MS }, (_, index) => {
    const next = chancesOf('verification', day.date, index);
    const { end, rounds = 0, isShadow = false, isCaptured = false } = COURSES[index % COURSES.length]!;
    const at = Math.floor(day.from + index * EVERY_MS + next() * MINUTE_MS);
    const id = `${hexOf(next())}-${day.date}-${index}`;
    const [workspaceId, filePath] = PAGES[Math.floor(next() * PAGES.length)]!;
    return {
      ...course({ id, at, rounds, lasts: 2 + next() * 2 }, next),
      workspaceId,
      filePath,
      mode: isShadow ? 'shadow' : 'repair',
      end,
      isCaptured,
    };
  }),
);

export interface Begun {
  id: string;
  at: number;
  rounds: number;
  /** For each round, and for the look before them; in minutes. */
  lasts: number;
}

/** When it is at work, and what it asks of models meanwhile. */
export function course({ id, at, rounds, lasts }: Begun, next: () => number) {
  const startedAt = at + Math.floor((2 + next() * 10) * SECOND_MS);
  const step = Math.floor(lasts * MINUTE_MS);
  const calls = Array.from({ length: rounds }, (_, index): AiCall => {
    const vendor = next() < 0.7 ? 'anthropic' : 'openai';
    const [tokensIn, tokensOut] = [Math.floor(6000 + next() * 9000), Math.floor(300 + next() * 1500)];
    return {
      id: `${id}-call-${index}`,
      at: startedAt + step * (index + 1),
      person: null,
      generation: null,
      callId: 'page.verify-repair',
      vendor,
      outcome: 'success',
      fellBack: false,
      ms: Math.min(Math.floor(tokensOut * (8 + next() * 8)), Math.floor(step / 2)),
      tokensIn,
      tokensOut,
      costUsd: costUsdOf(vendor, tokensIn, tokensOut),
    };
  });
  return { id, at, startedAt, endedAt: startedAt + step * (rounds + 1), calls };
}

const hexOf = (chance: number): string =>
  Math.floor(chance * 2 ** 32)
    .toString(16)
    .padStart(8, '0');
