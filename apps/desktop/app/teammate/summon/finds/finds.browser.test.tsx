import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../../core/kit/look.css';
import { SummonPanel } from '../panel/summon-panel.tsx';
import { scriptedMine } from '../scripted/scripted-mine.ts';

test('a found file is told to the finds, and can be pinned from its menu', async () => {
  const { host, mine, done } = scriptedMine();
  let pinned: string[] = [];
  const state = () => ({ available: true, on: true, recent: 0, pinned });
  mine.finds = {
    state: async () => state(),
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
  await expect
    .poll(() => done.at(-1), { timeout: 5000 })
    .toEqual(['recent', ['lease-hafenstra-e-12-signed-pdf', 'lease-draft-docx']]);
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
