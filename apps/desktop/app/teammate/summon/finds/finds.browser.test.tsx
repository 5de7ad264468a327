/*
 * Drives the whole panel by keyboard and menu against a scripted host, and checks both what the
 * person sees and what the host was asked to do. `done` gathers the calls in their order, and
 * `host.tell` plays the events that the host would send later. Each test types "lease" and waits
 * for its two rows before it opens a menu, since the menu acts on the rows that are there.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../../core/kit/look.css';
import { currentNotices } from '../../../core/kit/notices/notices.ts';
import { SummonPanel } from '../panel/summon-panel.tsx';
import { scriptedMine } from '../scripted/scripted-mine.ts';

// Pinning has to work either way; only the telling of recent finds depends on the setting.
test.each([true, false])('with finds on: %s, a found file can be pinned from its menu', async (isOn) => {
  const { host, mine, done } = scriptedMine();
  let pinned: string[] = [];
  const state = () => ({ available: true, on: isOn, recent: 0, pinned });
  mine.finds = {
    state: async () => state(),
    // `push` gives the new length, and times zero that is a plain 0 as the answer.
    recent: async (refs) => done.push(['recent', refs]) * 0,
    async pin(ref, on) {
      pinned = on ? [ref] : [];
      return state();
    },
  };
  await page.viewport(900, 700);
  await render(
    <div style={{ height: 680, position: 'relative' }}>
      <SummonPanel host={host} open onClose={() => {}} />
    </div>,
  );
  await userEvent.keyboard('lease');
  // Whoever types slowly has found them before the last letter, and they aren't told of twice.
  const told = () => done.findLast(([what]) => what === 'recent');
  const found = ['lease-hafenstra-e-12-signed-pdf', 'lease-draft-docx'];
  await expect.poll(() => page.getByRole('option').elements().length).toBe(2);
  // Two files are few enough to count as found. With finds off this isn't looked at.
  if (isOn) await expect.poll(told).toEqual(['recent', found]);
  const toggle = async (name: string) => {
    await userEvent.keyboard('{Shift>}{F10}{/Shift}');
    await page.getByRole('menuitem', { name }).click();
  };
  await toggle('Pin to the first page');
  await expect.poll(() => pinned.length).toBe(1);
  await expect.element(page.getByRole('img', { name: 'Pinned' })).toBeVisible();
  await toggle('Unpin');
  await expect.poll(() => page.getByRole('img', { name: 'Pinned' }).elements().length).toBe(0);
});

// The same cut order comes twice: first while its line is on the screen, which is notice enough,
// then after the line has gone, when a toast has to tell it.
test('files that come only in part are told, also once another word was typed', async () => {
  const { host, mine } = scriptedMine();
  const status = { op: 'copy', folder: 'STICK', stage: 'running', done: 0, total: 2 } as const;
  let id = '';
  mine.place = async () => {
    // The orders are "x" and then "xx". With one id for both, the status of one couldn't be told
    // from that of the other.
    id += 'x';
    return { ...status, id };
  };
  await page.viewport(900, 700);
  await render(
    <div style={{ height: 680, position: 'relative' }}>
      <SummonPanel host={host} open onClose={() => {}} />
    </div>,
  );
  const told = () => currentNotices().toasts.map(({ message }) => message);
  await userEvent.keyboard('lease');
  await expect.poll(() => page.getByRole('option').elements().length).toBe(2);
  const copy = async () => {
    // Shift and the arrow take in the second row too, so the menu is about both files.
    await userEvent.keyboard('{Shift>}{ArrowDown}{F10}{/Shift}');
    await page.getByRole('menuitem', { name: 'Copy to a folder…' }).click();
    await expect.element(page.getByTestId('summon-placing')).toBeVisible();
  };
  // Reads `id` when it is called, and so always ends the latest order. "cut" with 1 of 2 done is
  // neither under way nor whole.
  const end = () => host.tell({ type: 'mine-place-status', status: { ...status, id, stage: 'cut', done: 1 } });
  await copy();
  end();
  expect(told()).toEqual([]);
  await copy();
  // One more letter changes the text, and the line goes with it while the order still runs.
  await userEvent.keyboard('s');
  await expect.poll(() => page.getByTestId('summon-placing').elements().length).toBe(0);
  end();
  expect(told()).toEqual([expect.stringContaining('STICK')]);
});

test('picked files are moved into a folder, which can be taken back', async () => {
  const { host, mine, done } = scriptedMine();
  const status = { id: 'order', op: 'move', folder: 'Archive', stage: 'checking', done: 0, total: 2 } as const;
  mine.place = async (order) => {
    done.push(['place', order]);
    return status;
  };
  // Notes the call and answers true, as the length after a push is above zero.
  mine.undo = async (id) => done.push(['undo', id]) > 0;
  await page.viewport(900, 700);
  await render(
    <div style={{ height: 680, position: 'relative' }}>
      <SummonPanel host={host} open onClose={() => {}} />
    </div>,
  );
  await userEvent.keyboard('lease');
  await expect.poll(() => page.getByRole('option').elements().length).toBe(2);
  await userEvent.keyboard('{Shift>}{ArrowDown}{F10}{/Shift}');
  await page.getByRole('menuitem', { name: 'Move to a folder…' }).click();
  const line = page.getByTestId('summon-placing');
  // Nothing is done yet at this stage, so there is no Undo; it comes with the first file that has
  // arrived.
  await expect.element(line.getByText('Moving to Archive: 0 of 2')).toBeVisible();
  expect(done.at(-1)).toMatchObject(['place', { op: 'move', refs: { length: 2 } }]);
  // The id must be that of the order, since the line passes over the status of another.
  host.tell({ type: 'mine-place-status', status: { ...status, stage: 'done', done: 2 } });
  await expect.element(line.getByText('2 moved to Archive')).toBeVisible();
  await line.getByRole('button', { name: 'Undo' }).click();
  await expect.poll(() => done.at(-1)).toEqual(['undo', 'order']);
  await userEvent.keyboard('s');
  await expect.poll(() => line.elements().length).toBe(0);
});
