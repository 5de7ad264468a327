/*
 * Checks which prompts a job is told are already on offer from the other jobs.
 */
import { expect, test } from 'vitest';
import type { PageIntelItem, PageIntelJobId } from '#shared/documents/intelligence/items.ts';
import { offeredBeside } from './watch-page.ts';

test('a job hears of up to three requests that the others offer, and not of its own', () => {
  const items = (job: PageIntelJobId, ...prompts: string[]): [PageIntelJobId, PageIntelItem[]] => [
    job,
    prompts.map((prompt) => ({
      id: prompt,
      job,
      type: 'change',
      title: prompt,
      change: { kind: 'ai-edit', prompt },
    })),
  ];
  const found = new Map([items('next-step', 'Add a table'), items('look', 'A', 'B'), items('start', 'C', 'D')]);
  // Map order decides who gets in: the asker's own prompt is dropped, A, B and C fill the three
  // places, and D is cut off.
  expect(offeredBeside('next-step', found)).toEqual({ fixed: ['A', 'B', 'C'] });
  expect(offeredBeside('look', new Map([items('look', 'A')]))).toEqual({});
});
