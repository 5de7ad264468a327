// The pieces of the first steps: what a person may press, and when.
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { Rungs } from './rungs.tsx';
import { Ask } from './steps/ask.tsx';
import { Failed, Reading } from './steps/reading.tsx';
import { Waiting } from './waiting.tsx';

// Each test reads document.body as a whole, so what an earlier one rendered has to be gone.
afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

// The field takes the focus when it mounts, so the keys reach it without a click. Two blanks and
// Enter trim to nothing, and onStart isn't called.
test('a company is named once, and never by blanks', async () => {
  const start = vi.fn();
  const { rerender } = await render(<Ask busy={false} onStart={start} />);
  await userEvent.keyboard('  {Enter}');
  await expect.element(page.getByRole('button', { name: 'Begin' })).toBeDisabled();
  // The two blanks are still in the field, which now holds "  acme.com ". What is handed on is
  // trimmed, what stands in the field is not.
  await userEvent.keyboard('acme.com {Enter}');
  expect(start.mock.calls).toEqual([['acme.com']]);
  // The mock answers undefined, which counts as no company, so the draft is not marked as saved
  // and the text stays. With busy set, another Enter starts nothing.
  await rerender(<Ask busy onStart={start} />);
  await userEvent.keyboard('{Enter}');
  expect(start).toHaveBeenCalledTimes(1);
  await expect.element(page.getByLabelText('Your company')).toHaveValue('  acme.com ');
});

test('the wait counts, and leads out of a lost answer after ninety seconds', async () => {
  const props = { stages: ['One', 'Two', 'Three'], at: 1, escape: <button type="button">Out</button> };
  const text = () => document.body.textContent;
  const now = Date.now();
  // 61 seconds are 1:01: the minutes are rounded down, and the rest is padded to two digits.
  const { rerender } = await render(<Waiting {...props} slow={false} since={now - 61_000} />);
  expect(text()).toContain('1:01 elapsed. It reads, then hands it');
  // With at = 1 the first stage is done, the second is the current step, and the third carries
  // neither mark.
  expect([...document.querySelectorAll('li')].map((li) => li.ariaCurrent ?? li.dataset.done)).toEqual([
    'true',
    'step',
    undefined,
  ]);
  // Ninety seconds sharp are not enough, as the way out needs more than that. The clock is read
  // anew here: counted from the older now, the time the test has taken so far could round up to
  // 91.
  await rerender(<Waiting {...props} slow since={Date.now() - 90_000} />);
  expect(text()).toContain('1:30 elapsed. This browser lost the answer');
  expect(text()).not.toContain('Out');
  // Ten minutes alone don't open the way out while the answer isn't lost. It takes both, as the 95
  // seconds with slow show next.
  await rerender(<Waiting {...props} slow={false} since={now - 600_000} />);
  expect(text()).not.toContain('Out');
  await rerender(<Waiting {...props} slow since={now - 95_000} />);
  expect(text()).toContain('Out');
});

test('whoever doesn’t want to wait for a reading describes the company in their own words', async () => {
  const described = vi.fn(async () => true);
  const props = { about: 'a', busy: false, subject: null, onRun() {}, onDescribeManually: described };
  // Without a subject the sentence falls back to "your company".
  const { rerender } = await render(<Failed {...props} />);
  expect(document.body.textContent).toContain('a claim about your company — you can tell it yourself instead,');
  await page.getByRole('button', { name: 'Describe it yourself' }).click();
  const use = page.getByRole('button', { name: 'Use this as the record' });
  await expect.element(use).toBeDisabled();
  // The blanks in front and the line break at the end are trimmed off before the text is handed
  // on.
  await page.getByLabelText('Describe your company').fill('  It bakes.\n');
  await use.click();
  expect(described.mock.calls).toEqual([['It bakes.']]);
  const reading = { ...props, companyName: 'acme.com', slow: false, onGiveUp() {} };
  // Before a reading the title goes by companyName. While one runs, the subject comes first and
  // companyName only stands in for it.
  await rerender(<Reading {...reading} thinking={null} />);
  await expect.element(page.getByRole('heading')).toHaveTextContent('Nothing is on record about acme.com yet');
  await rerender(<Reading {...reading} subject="acme" thinking="analyze" />);
  await expect.element(page.getByRole('heading')).toHaveTextContent('Reading acme');
});

// Each row has the two signals, the spoken name, the number of filled rungs, and the labels from
// the lowest rung up. The top rung says Kelvora even when no signal stands there.
test.each([
  ['WEAK', 'MODERATE', 'Weak to Moderate, rung 4 of 6', 4, 'Weak Moderate Kelvora'],
  [undefined, 'MODERATE', 'Moderate, rung 4 of 6', 4, 'Moderate Kelvora'],
  ['STRONG', 'STRONG', 'Strong to Strong, rung 5 of 6', 5, 'Strong Kelvora'],
  ['KELVORA', 'WEAK', 'Kelvora to Weak, rung 2 of 6', 2, 'Weak Kelvora'],
] as const)('the ladder from %s to %s', async (from, to, name, filled, labels) => {
  await render(<Rungs from={from} to={to} />);
  const ladder = document.querySelector('[role="img"]')!;
  expect(ladder.ariaLabel).toBe(name);
  expect(ladder.querySelectorAll('[data-filled]')).toHaveLength(filled);
  // A former rung is marked only if there was one and it differs from the present one, so Strong
  // to Strong marks none.
  expect(ladder.querySelectorAll('[data-was]')).toHaveLength(from && from !== to ? 1 : 0);
  // Rungs without a label have an empty small; the empty array drops those, so that no double
  // blanks get into the joined text.
  expect([...ladder.querySelectorAll('small')].flatMap((one) => one.textContent || []).join(' ')).toBe(labels);
});
