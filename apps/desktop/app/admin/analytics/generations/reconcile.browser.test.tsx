/*
 * Checks the sentence that Reconcile renders as one run of text, across its bold parts: without
 * edits, with a single one, and with many.
 */
import { afterEach, expect, test } from 'vitest';
import { cleanup, render } from 'vitest-browser-react';
import type { GenerationStats } from '#shared/service/admin/analytics/generations.ts';
import { Reconcile } from './reconcile.tsx';

afterEach(cleanup);

const REST =
  'everyone counted here spent on AI in the last 7 days — whether or not they generated anything. The other';

// Generations cost 3 here. Of 5 in all that leaves $2.00; of 2 in all it would leave -1, which has
// to read $0.
test.each([
  [0, 5, `Generations cost $3.00 of the $5.00 ${REST} $2.00 is`],
  [1, 5, `Generations (with 1 AI edit of existing work, $1.50) cost $3.00 of the $5.00 ${REST} $2.00 is`],
  [1200, 2, `Generations (with 1,200 AI edits of existing work, $1.50) cost $3.00 of the $2.00 ${REST} $0 is`],
])('%i edits, $%i in all', async (made, allAiUsd, text) => {
  // Only the fields that the sentence is made from, hence the cast.
  const d = {
    window: { days: 7 },
    totals: { costUsd: 3, allAiUsd },
    kinds: [{ kind: 'edit', made, costUsd: 1.5 }],
  } as GenerationStats;
  const { container } = await render(<Reconcile d={d} />);
  expect(container.textContent).toContain(text);
});
