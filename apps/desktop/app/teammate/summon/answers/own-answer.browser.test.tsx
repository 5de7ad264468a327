// Questions to one's own files, in the panel.
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../../core/kit/look.css';
import type { ChatAnswer } from '#shared/teammate/records/chat-answer.ts';
import { SummonPanel } from '../panel/summon-panel.tsx';
import { sampleRow } from '../scripted/sample-rows.ts';
import { type ScriptedMine, scriptedMine } from '../scripted/scripted-mine.ts';

const PASSPORT = sampleRow('Passport.pdf', 'Papers');

/**
 * Draws the panel on a scripted host and types the question. What the panel asks of the host is
 * noted in `done`, which the tests read. `complete` false stands for files that are still being
 * read.
 */
async function ask(
  answer: Partial<ChatAnswer>,
  complete = true,
): Promise<ScriptedMine & { reopen(): Promise<void> }> {
  const scripted = scriptedMine([PASSPORT]);
  scripted.more = { complete };
  scripted.mine.chat = {
    // The test's own fields come last and so replace those of the passport.
    ask: async (line) => {
      scripted.done.push(['ask', line]);
      return { kind: 'value', value: 'C01X00T47', fieldId: 'passport.number', rows: [PASSPORT], ...answer };
    },
  };
  await page.viewport(900, 700);
  // `closedAt` is 0 at first, so nothing is held back.
  const panel = (closedAt = 0) => (
    <div style={{ height: 680, position: 'relative' }}>
      <SummonPanel host={scripted.host} open concealBefore={closedAt} onClose={() => {}} />
    </div>
  );
  const { rerender } = await render(panel());
  await userEvent.keyboard('what is my passport number');
  // Draws the same panel with the present moment as the time it was closed, which makes the answer
  // already given an earlier one.
  return Object.assign(scripted, { reopen: () => rerender(panel(Date.now())) });
}

const told = page.getByTestId('own-answer');

// The value has nine characters: seven dots and the last two. After reopening it must be covered
// again although it had been shown, and its file can be opened without uncovering it.
test('a sensitive value is covered until it is pressed, and its file is one press away', async () => {
  const { done, reopen } = await ask({ masked: true });
  await expect.element(told).toMatchTextContent(/the passport number is •••••••47/);
  // On a slow machine, half a question may have been asked before.
  expect(done.findLast(([what]) => what === 'ask')).toEqual(['ask', 'what is my passport number']);
  await told.getByRole('button', { name: 'Show it' }).click();
  await expect.element(told).toMatchTextContent(/C01X00T47/);
  await reopen();
  await expect.element(told).toMatchTextContent(/the passport number is •••••••47/);
  await told.getByRole('button', { name: 'Open Passport.pdf' }).click();
  await expect.poll(() => done.at(-1)).toEqual(['view', PASSPORT.ref]);
});

// Having parts, the answer is drawn as a list and not as one value. Both amounts are equal, so
// only the ref "Feb" proves that the right file was opened.
test('amounts from several files are added up, each with its file', async () => {
  const parts = ['Jan', 'Feb'].map((month) => ({
    ref: month,
    name: `${month}.pdf`,
    value: '€ 40',
    date: '2026-01-31',
  }));
  const { done } = await ask({ value: '€ 80', parts, sum: true, grade: 'stated' });
  await expect.element(told).toMatchTextContent(/2 amounts make € 80/);
  await told.getByRole('button', { name: 'Open Feb.pdf' }).click();
  await expect.poll(() => done.at(-1)).toEqual(['view', 'Feb']);
});

// The first answer is "none", which draws nothing; results that are complete must make the panel
// ask again by itself, with no further typing.
test('a file that is still being read answers as soon as it is', async () => {
  const { mine, host, done } = await ask({ kind: 'none' }, false);
  // Waits for the question to be asked; before that, an empty panel would prove nothing.
  await expect.poll(() => done.some(([what]) => what === 'ask')).toBe(true);
  expect(told.elements()).toHaveLength(0);
  mine.chat = { ask: async () => ({ kind: 'value', value: 'now', rows: [] }) };
  // The results carry the number of the newest search, as typing may have started several.
  const seq = done.findLast(([what]) => what === 'search')![2] as number;
  host.tell({ type: 'mine-results', result: { seq, stage: 'refined', rows: [], complete: true, ms: 1 } });
  await expect.element(told).toMatchTextContent(/now/);
});
