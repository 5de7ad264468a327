/*
 * Drives the whole panel in a browser by key and click, against a scripted host. Each test mounts
 * it through show() and reads the outcome in two places: the rows on the screen, and done, the
 * list of calls that reached the host, each with its name first. Answers arrive later than the
 * keys that caused them, so whatever depends on one is polled. What the panel stores locally is
 * cleared after each test, so none starts with the memory of another.
 */
import { afterEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../../core/kit/look.css';
import { NoticeHost } from '../../../core/kit/notices/notice-host.tsx';
import { SAMPLE_ROWS, sampleRow } from '../scripted/sample-rows.ts';
import { type ScriptedMine, scriptedMine } from '../scripted/scripted-mine.ts';
import { SummonPanel } from './summon-panel.tsx';

afterEach(() => localStorage.clear());

/**
 * Nothing here focuses the line. The tests type straight away, which works only because the panel
 * takes the keyboard when it opens.
 */
async function show(scripted = scriptedMine()): Promise<ScriptedMine & { closed: unknown[] }> {
  // A close that gives no reason is kept as null, so that it still counts as one entry; Escape
  // gives "esc".
  const closed: unknown[] = [];
  await page.viewport(900, 700);
  await render(
    <div style={{ height: 680, position: 'relative' }}>
      <SummonPanel host={scripted.host} open onClose={(how) => closed.push(how ?? null)} />
      <NoticeHost />
    </div>,
  );
  return { ...scripted, closed };
}

const input = page.getByTestId('summon-input');
const rows = () =>
  page
    .getByRole('option')
    .elements()
    .map((row) => row.querySelector('strong')!.textContent);
const chosen = () => document.querySelector('[aria-selected="true"] strong')?.textContent ?? null;

test('a few letters and Enter open the file', async () => {
  const { done, closed } = await show();
  // Nothing is typed yet: these rows stand there unasked, which is why none of them is chosen.
  await expect.poll(rows).toHaveLength(12);
  expect(chosen()).toBeNull();
  await userEvent.keyboard('lease');
  await expect.poll(rows).toEqual(['Lease Hafenstraße 12, signed.pdf', 'Lease draft.docx']);
  // The answer to typed letters chooses its first row by itself, so one step down lands on the
  // second.
  await userEvent.keyboard('{ArrowDown}');
  expect(chosen()).toBe('Lease draft.docx');
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => done.at(-1)).toEqual(['view', 'lease-draft-docx']);
  expect(closed).toEqual([null]);
});

test('Enter opens nothing that was not chosen when it was pressed', async () => {
  const { done, hold } = await show();
  await userEvent.keyboard('lease');
  await expect.poll(rows).toHaveLength(2);
  // Answers are held from here on, so the Enter below meets rows that still belong to "lease".
  const answerAll = hold();
  await userEvent.keyboard(' draft{Enter}');
  await expect.poll(() => done.at(-1)?.[1]).toBe('lease draft');
  answerAll();
  // Another file is first now.
  await expect.poll(chosen).toBe('Lease draft.docx');
  // Looked at only after the late answer has chosen its row: an Enter that had been saved up for
  // it would have had its chance to open something.
  expect(done.filter(([what]) => what === 'view')).toEqual([]);
});

test('a refined answer leaves the chosen file chosen, wherever it stands now', async () => {
  const { host, done } = await show();
  await userEvent.keyboard('lease');
  await expect.poll(() => done.at(-1)?.[1]).toBe('lease');
  await expect.poll(rows).toHaveLength(2);
  // Lets a frame and the task after it pass, so the first answer is painted before the next one
  // comes.
  await new Promise((painted) => requestAnimationFrame(() => setTimeout(painted)));
  // The third entry of a search call is its number, which a result must carry to count as its
  // answer.
  const [, , seq] = done.at(-1) as [string, string, number];
  // A new file goes in front, so the chosen one is no longer first.
  const refined = [sampleRow('Lease 2026.pdf', 'Flat'), ...SAMPLE_ROWS.slice(0, 2)];
  const result = { seq, rows: refined, complete: true, ms: 90, stage: 'refined' as const };
  // An empty answer to the search before. If it were taken, the choice would be lost with the
  // rows, and the refined answer would choose "Lease 2026.pdf".
  host.tell({ type: 'mine-results', result: { ...result, seq: seq - 1, rows: [] } });
  host.tell({ type: 'mine-results', result });
  await expect.poll(rows).toHaveLength(3);
  expect(chosen()).toBe('Lease Hafenstraße 12, signed.pdf');
});

test('Escape takes back one thing at a time', async () => {
  const { closed } = await show();
  await userEvent.keyboard('lease');
  await expect.poll(rows).toHaveLength(2);
  // The arrow has to come first: a blank right after a letter would be typed into the line.
  await userEvent.keyboard('{ArrowDown} ');
  await expect.element(page.getByTestId('summon-preview')).toMatchTextContent(/Lease draft/);
  await userEvent.keyboard('{ArrowUp}');
  await expect.element(page.getByTestId('summon-preview')).toMatchTextContent(/Lease Hafenstraße/);
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByTestId('summon-preview')).not.toBeInTheDocument();
  await expect.element(input).toHaveValue('lease');
  await userEvent.keyboard('{Escape}');
  await expect.element(input).toHaveValue('');
  // Two Escapes so far, one for the preview and one for the text. Only the third has nothing left
  // to take back.
  expect(closed).toEqual([]);
  await userEvent.keyboard('{Escape}');
  expect(closed).toEqual(['esc']);
});

test('what was repaired can be searched as it was typed, until another letter is', async () => {
  const { done, more } = await show();
  // Set before typing, so that the answer to "leese" already tells of the repair.
  more.spell = { shown: 'lease' };
  // The last search, whatever was called after it, without its name: text, number and options
  // remain.
  const asked = () => done.findLast(([what]) => what === 'search')?.slice(1);
  await userEvent.keyboard('leese');
  await page.getByRole('button', { name: 'Search for leese instead' }).click();
  await expect.poll(asked).toEqual(['leese', expect.any(Number), { asTyped: true }]);
  await expect.element(page.getByTestId('summon-spell')).toMatchTextContent('Showing leese, as typed');
  await userEvent.click(input);
  await userEvent.keyboard('s');
  // The options no longer hold asTyped, so the wish was for "leese" alone.
  await expect.poll(asked).toEqual(['leeses', expect.any(Number), { typed: true }]);
});

test('who has only their workspace searched can add the usual folders, once', async () => {
  const { done } = await show();
  await page.getByRole('button', { name: 'Documents' }).click();
  await expect.poll(() => done.find(([what]) => what === 'add')).toEqual(['add', '/home/ada/Documents']);
  await expect.element(page.getByRole('button', { name: 'Documents' })).not.toBeInTheDocument();
  await expect.element(page.getByRole('button', { name: 'Pictures' })).toBeInTheDocument();
  await expect.element(page.getByTestId('summon-input')).toHaveFocus();

  // What isn't found may lie in one that isn't searched yet.
  await userEvent.keyboard('giraffe');
  await page.getByRole('button', { name: 'Pictures' }).click();
  // One search comes from typing and one from adding the folder, so 2 means that the same text was
  // asked again without another letter.
  const searches = () => done.filter(([what, text]) => what === 'search' && text === 'giraffe').length;
  await expect.poll(searches).toBe(2);
  await expect.element(page.getByTestId('summon-input')).toHaveFocus();
});
