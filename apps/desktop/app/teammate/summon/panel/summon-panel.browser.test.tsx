import { afterEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../../core/kit/look.css';
import { NoticeHost } from '../../../core/kit/notices/notice-host.tsx';
import { type ScriptedMine, scriptedMine } from '../scripted/scripted-mine.ts';
import { SummonPanel } from './summon-panel.tsx';

afterEach(() => localStorage.clear());

async function show(scripted = scriptedMine()): Promise<ScriptedMine & { closed: unknown[] }> {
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

const rows = () =>
  page
    .getByRole('option')
    .elements()
    .map((row) => row.querySelector('strong')!.textContent);
const chosen = () => document.querySelector('[aria-selected="true"] strong')?.textContent ?? null;

test('a few letters and Enter open the file', async () => {
  const { done, closed } = await show();
  await expect.poll(rows).toHaveLength(12);
  expect(chosen()).toBeNull();
  await userEvent.keyboard('lease');
  await expect.poll(rows).toEqual(['Lease Hafenstraße 12, signed.pdf', 'Lease draft.docx']);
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
  const answerAll = hold();
  await userEvent.keyboard(' draft{Enter}');
  await expect.poll(() => done.at(-1)?.[1]).toBe('lease draft');
  answerAll();
  // Another file is first now.
  await expect.poll(chosen).toBe('Lease draft.docx');
  expect(done.filter(([what]) => what === 'view')).toEqual([]);
});
