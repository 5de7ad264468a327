/*
 * Renders the rows with a scripted host, presses the switch for found files, and checks both what
 * the switch shows and what the host has kept.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../../core/kit/look.css';
import { scriptedMine } from '../../summon/scripted/scripted-mine.ts';
import { ScriptedSettings } from '../scripted/scripted-settings.tsx';
import { ShortcutRows } from './shortcut-rows.tsx';

test('a person turns off that found files are kept', async () => {
  const { host, mine } = scriptedMine();
  const state = { available: true, on: true, recent: 3, pinned: [] };
  mine.finds = {
    state: async () => state,
    recent: async () => 0,
    pin: async () => state,
    // Changes the one shared object and returns it: the row takes `on` from the answer, and the
    // test reads the same object afterwards.
    set: async (on) => Object.assign(state, { on }),
  };
  await render(<ScriptedSettings host={host}>{(ctx) => <ShortcutRows ctx={ctx} />}</ScriptedSettings>);
  await page.getByTestId('keep-finds').click();
  await expect.element(page.getByTestId('keep-finds')).not.toBeChecked();
  expect(state.on).toBe(false);
});
