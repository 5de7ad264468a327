// How long the staff wait for their sections: for what is asked first, when the past has to be worked out, and afterwards.
import type { Figures, Measure } from '#shared/measure.ts';
import { type AnswerTimes, answerTimes, slowestOf } from './test-times.ts';

const ASKED = [
  'agentic-test/sessions',
  'grading',
  'jobs',
  'command-center/overview',
  'command-center/issue-groups?window=7d&limit=8',
  'command-center/people/ben',
  'tickets',
  'moderation',
  'gen-queue',
  'analytics/gen-runs?days=7',
  'ai-calls?days=7',
  'gallery/curated',
  'platform-flags/ai-result-cache',
  'logs',
  'page-verify/jobs',
  'page-verify/summary?days=7',
  'prompt-augmentation?days=7',
  'utilization',
];

export const measures: Measure[] = [
  { name: 'The slowest first answer to staff (ms)', run: () => slowest('first', 1000) },
  { name: 'The slowest later answer to staff (ms)', run: () => slowest('later', 50) },
];

async function slowest(which: keyof AnswerTimes, under: number): Promise<Figures> {
  measured ??= answerTimes(ASKED);
  return slowestOf(ASKED, (await measured)[which], under);
}

let measured: Promise<AnswerTimes> | undefined;
