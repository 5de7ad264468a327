// Answers that the AI has graded: a run for each hour, and three seats for each answer of it.
import { chancesOf, pick } from './chance-of.ts';
import { dayAt, eventDays } from './event-days.ts';
import type { AiCall } from './events.ts';
import { costUsdOf } from './prices.ts';
import { troubleAt } from './troubles.ts';

export interface GradedAnswer {
  id: string;
  /** From 0 to 1: how close its seats come to each other. */
  agreement: number;
  /** The call of each seat. They are asked one after the other. */
  seats: readonly AiCall[];
}

export interface Grading {
  id: string;
  at: number;
  quiz: string;
  answers: readonly GradedAnswer[];
}

const SECOND_MS = 1000;
const MINUTE_MS = 60 * SECOND_MS;
const HOUR_MS = 60 * MINUTE_MS;
/** From its first call to its last. */
const LASTS_MS = 57 * MINUTE_MS;
export const PANEL = ['anthropic', 'openai', 'google'] as const;

const QUIZZES = [
  'Tides and the moon',
  'Fractions',
  'The water cycle',
  'Old harbours',
  'First aid',
  'Volcanoes',
];
const ANSWERS = [
  [2, 1],
  [4, 3],
  [6, 3],
  [8, 1],
] as const;
/** Now and then a teacher has it graded when nobody has answered yet. */
const EMPTY_EACH = 5;

export const gradings = eventDays<Grading>((day) =>
  Array.from({ length: 24 }, (_, hour): Grading[] => {
    const next = chancesOf('grading', day.date, hour);
    const id = `grading-${day.date}-${hour}`;
    const at = Math.floor(day.from + hour * HOUR_MS + next() * MINUTE_MS);
    const quiz = QUIZZES[Math.floor(next() * QUIZZES.length)]!;
    const count = pick(ANSWERS, next());
    const answers = Array.from({ length: count }, (_, index): GradedAnswer => {
      const step = LASTS_MS / (count * PANEL.length - 1);
      const answer = `${id}-${index + 1}`;
      const seats = PANEL.map((vendor, seat) => {
        const begins = at + 5 * SECOND_MS + (index * PANEL.length + seat) * step;
        return seatCall(`${answer}-${seat + 1}`, Math.floor(begins), vendor, next);
      });
      return { id: answer, agreement: 1 - next() ** 2 * 0.8, seats };
    });
    const none = { id: `${id}-none`, at: at + MINUTE_MS, quiz, answers: [] };
    return [{ id, at, quiz, answers }, ...(hour % EMPTY_EACH === 0 ? [none] : [])];
  }).flat(),
);

function seatCall(id: string, at: number, vendor: string, next: () => number): AiCall {
  const trouble = troubleAt(dayAt(at), at, ['vendor']);
  const isHit = trouble !== undefined && next() < 0.6;
  const [tokensIn, tokensOut] = [Math.floor(900 + next() * 1500), isHit ? 0 : Math.floor(80 + next() * 200)];
  return {
    id,
    at,
    person: null,
    generation: null,
    callId: 'grading.seat',
    vendor,
    outcome: !isHit ? 'success' : trouble.signature.includes('429') ? 'rate_limit' : 'error',
    fellBack: false,
    ms: Math.floor((15 + next() * 45) * SECOND_MS),
    tokensIn,
    tokensOut,
    costUsd: costUsdOf(vendor, tokensIn, tokensOut),
    ...(isHit && { trouble: trouble.id }),
  };
}
