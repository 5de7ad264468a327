// Several files at once, and what can be done with them.
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../../core/kit/look.css';
import type { ShareBridge } from '#shared/shell/summon-bridge.ts';
import { SummonPanel } from '../panel/summon-panel.tsx';
import { sampleRow } from '../scripted/sample-rows.ts';
import { type ScriptedMine, scriptedMine } from '../scripted/scripted-mine.ts';

/**
 * Draws the panel with four files and waits for the last one, so that a test doesn't press keys on
 * a half-filled list. The scripted host, the share bridge and `onClose` write to the same `done`,
 * which therefore shows the order of calls across them.
 */
async function show(): Promise<ScriptedMine> {
  const scripted = scriptedMine(
    ['A.pdf', 'B.pdf', 'C.pdf', 'D.pdf'].map((name, days) => sampleRow(name, 'Flat', { days })),
  );
  const { mine, done } = scripted;
  mine.appsFor = async () => [{ id: 'draw', name: 'Drawing', icon: null, isDefault: true }];
  mine.openWith = async (...given) => void done.push(['openWith', ...given]);
  const share = {
    services: async () => [],
    memory: async () => ({}),
    contacts: { status: async () => 'denied', find: async () => [], decline: async () => {} },
    // `push` returns the new length, which is above 0, so this notes the copy and answers true in
    // one go.
    copy: async (refs: unknown) => done.push(['copy', refs]) > 0,
  } as unknown as ShareBridge;
  await page.viewport(900, 700);
  await render(
    <div style={{ height: 680, position: 'relative' }}>
      <SummonPanel host={scripted.host} open share={share} onClose={() => done.push(['close'])} />
    </div>,
  );
  await expect.element(row('D.pdf')).toBeInTheDocument();
  return scripted;
}

/**
 * Tied to the start of the name alone, so whatever else a row says after the file name doesn't
 * matter.
 */
const row = (name: string) => page.getByRole('option', { name: new RegExp(`^${name}`) });
const menu = () => page.getByRole('menu').first();
const items = () =>
  page
    .getByRole('menuitem')
    .elements()
    .map((item) => item.textContent);
/**
 * Read from the page rather than from state, in the order in which the rows stand there.
 */
const picked = () =>
  [...document.querySelectorAll('[aria-selected="true"] strong')].map((name) => name.textContent).join(' ');

test('files that are picked with Control and Shift open together', async () => {
  const { done } = await show();
  await row('A.pdf').click({ modifiers: ['Control'] });
  await row('C.pdf').click({ modifiers: ['Shift'] });
  // Shift has picked the run from A to C; Control takes B out of it again.
  await row('B.pdf').click({ modifiers: ['Control'] });
  expect(picked()).toBe('A.pdf C.pdf');
  // C is among the picked files, so the menu is for both. "Open with", "Preview" and "Send" are
  // missing because they take one file.
  await row('C.pdf').click({ button: 'right' });
  await expect.poll(items).toEqual(['Open 2 files', 'Show in folder', 'Copy 2 files']);
  // The arrow up lands on the last row, Copy.
  await userEvent.keyboard('{ArrowUp}{Enter}');
  await expect.poll(() => done.at(-1)).toEqual(['copy', ['a-pdf', 'c-pdf']]);
  // The line has the keyboard again.
  await expect.poll(() => document.activeElement?.getAttribute('data-testid')).toBe('summon-input');
  // With the menu gone, Enter opens both picked files and then closes the panel.
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => done.slice(-3)).toEqual([['view', 'a-pdf'], ['view', 'c-pdf'], ['close']]);
});

test('by key, the chosen row has its menu, and another program opens the file', async () => {
  const { done } = await show();
  await userEvent.keyboard('{ArrowDown}{Shift>}{ArrowDown}{/Shift}');
  expect(picked()).toBe('A.pdf B.pdf');
  // An arrow without Shift drops the run and leaves C alone, so the menu offers the rows for one
  // file.
  await userEvent.keyboard('{ArrowDown}{Shift>}{F10}{/Shift}');
  await expect.poll(items).toEqual(['Open', 'Open with', 'Show in folder', 'Preview', 'Copy', 'Send']);
  // Tab is swallowed by the menu and mustn't move the focus. The arrows then go down to "Open
  // with" and into its list of programs.
  await userEvent.keyboard('{Tab}{ArrowDown}{ArrowRight}');
  await expect.element(page.getByRole('menuitem', { name: /Drawing/ })).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => done.slice(-2)).toEqual([['openWith', 'c-pdf', 'draw'], ['close']]);
  // `onClose` just takes a note here, so the panel is still there for a second menu.
  await userEvent.keyboard('{Shift>}{F10}{/Shift}');
  await expect.element(menu()).toBeInTheDocument();
  await userEvent.keyboard('{Escape}');
  await expect.poll(() => page.getByRole('menu').elements()).toHaveLength(0);
  // The one close came from opening with Drawing; Escape closed the menu and not the panel.
  expect(done.filter(([what]) => what === 'close')).toHaveLength(1);
});
