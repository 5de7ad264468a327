/*
 * Runs the retention sheet's parts in a real browser, since timeouts, scrolling and layout decide
 * the outcome. The loading test replaces fetch with a queue of prepared answers and drives a small
 * component through failure, Retry and success. The others render one part at a time and compare
 * its text, mostly by rendering it again with new props, so the order of the steps within a test
 * matters.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import '../../../core/kit/look.css';
import { CollectionBadge, ExperimentName } from './experiments.tsx';
import { ScrollBox } from './scroll-box.tsx';
import { Loaded } from './section.tsx';
import { DayOne } from './takeaways.tsx';
import { useEndpoint } from './use-endpoint.ts';

// Unmounting comes first: a component that is still there must not reach the real fetch once the
// stub is gone.
afterEach(async () => {
  await cleanup();
  vi.unstubAllGlobals();
});

/**
 * Joins the hook and the wrapper as a sheet would. The 60 is the time limit in milliseconds, kept
 * short so that the test can wait it out.
 */
function People() {
  const endpoint = useEndpoint<{ people: number }>('/api/v1/sys-admin/retention/leaks?days=90', 60);
  return <Loaded from={endpoint}>{({ people }) => <p>{people} people</p>}</Loaded>;
}

test('an answer that takes too long is given up, and Retry asks again', async () => {
  // One entry for each request, in order. The first never settles by itself: it fails only when
  // the caller aborts its signal, and so proves that the time limit really cancels the request.
  const answers = [
    (signal: AbortSignal) =>
      new Promise<Response>((_, fail) => signal.addEventListener('abort', () => fail(signal.reason))),
    async () => new Response('', { status: 500 }),
    async () => Response.json({ people: 12 }),
    async () => new Response('<p>', { status: 200 }),
  ];
  // Each call takes the next answer off the queue, so a request more than expected would shift all
  // later steps.
  vi.stubGlobal('fetch', (_: string, { signal }: { signal: AbortSignal }) => answers.shift()!(signal));
  await render(<People />);
  const alert = page.getByRole('alert');
  const retry = page.getByRole('button', { name: 'Retry' });
  // 60 ms are told as 0.06s, and the path appears without its /api/v1/sys-admin prefix.
  await expect
    .element(alert)
    .toHaveTextContent('Took too long. /retention/leaks?days=90 — no response within 0.06s. Retry');
  await retry.click();
  await expect.element(alert).toHaveTextContent('Could not load. /retention/leaks?days=90 — HTTP 500. Retry');
  await retry.click();
  await expect.element(page.getByText('12 people')).toBeVisible();
});

/**
 * The counts are fixed and don't follow the percentages: 19 of 200 would be 9.5%, so a text with
 * 9.9% shows that the given percentage is used and not worked out again.
 */
const curve = (first: number | null, next: number | null, eligible = 200) => [
  { day: 0, retentionPct: first, retained: 190, eligible },
  { day: 1, retentionPct: next, retained: 19, eligible },
];

// 9.9 and 10 lie on either side of the line between the cliff and the calmer wording. 99 eligible
// people are too few for any text. A first day with a null rate reads as 0%, but a curve without
// that day says nothing, as does one whose next day is null.
test.each([
  [
    curve(95, 9.9),
    /^The cliff is on day one: 95% do something on signup day and only 9.9% come back the next \(19 of 200\)/,
  ],
  [curve(null, 9.9), /: 0% do something/],
  [curve(95, 10), /^10% of the 200 measurable signups returned on day one/],
  [curve(95, 9.9, 99), /^$/],
  [curve(95, null), /^$/],
  [curve(95, 5).slice(1), /^$/],
])('the first day is judged where it can be (%#)', async (overall, text) => {
  const { container } = await render(<DayOne overall={overall} />);
  expect(container.textContent).toMatch(text);
});

// Undefined and false have to differ: the one renders nothing, the other says that it is off. A
// name without its experiment falls back to the id and has no dot.
test('an experiment says whether it collects, and nothing while nobody knows', async () => {
  const { container, rerender } = await render(<CollectionBadge active={undefined} />);
  expect(container.textContent).toBe('');
  await rerender(<CollectionBadge active={false} />);
  expect(container.textContent).toBe('Not collecting');
  await rerender(<CollectionBadge active />);
  expect(container.textContent).toBe('Collecting');
  await rerender(<ExperimentName id="new-intro" of={undefined} />);
  expect([container.textContent, container.querySelector('i')]).toEqual(['new-intro', null]);
});

// Content of 500 in a box of 200 leaves 300 to scroll, so a scrollLeft of 300 is exactly the end,
// where the hint has to go.
test('a box says that there is more until it is scrolled to its end', async () => {
  const wide = (width: number) => (
    <div style={{ width: 200 }}>
      <ScrollBox hint="More to the right">
        {(isScrolled) => <div style={{ width }}>{isScrolled ? 'scrolled' : 'not scrolled'}</div>}
      </ScrollBox>
    </div>
  );
  const { container, rerender } = await render(wide(500));
  const hint = page.getByText('More to the right');
  await expect.element(hint).toBeVisible();
  container.querySelector('.rt-scroll > div')!.scrollLeft = 300;
  await expect.element(hint).not.toBeInTheDocument();
  expect(container.textContent).toBe('scrolled');
  // Narrower content leaves nothing to scroll, so the browser sets the position back to 0, and the
  // box has to notice that without the user scrolling.
  await rerender(wide(200));
  expect(container.textContent).toBe('not scrolled');
});
