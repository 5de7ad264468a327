/*
 * Drives the settings sheet in a browser and looks at the keys that move between tabs, a switch
 * whose saving fails, and the tabs that are left when the context is alone. Each test renders the
 * scripted settings at one step, then finds what it needs by test id or role. Expectations on
 * elements are awaited, since they are retried until the page has caught up.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../../core/kit/look.css';
import type { AgentSettings } from '#shared/shell/teammate-agent.ts';
import { scriptedHost } from '../../thread/scripted/scripted-host.ts';
import { ScriptedSettings } from '../scripted/scripted-settings.tsx';

const tab = (name: string) => page.getByTestId(`settings-tab-${name}`);

test('the arrows lead from tab to tab, and Escape out of the settings', async () => {
  await render(<ScriptedSettings host={scriptedHost()} steps={['settings:folders']} />);
  await expect.element(tab('sharing')).toHaveAttribute('aria-selected', 'true');
  tab('sharing').element().focus();
  // Sharing is the first tab, as Home and one ArrowRight lead to devices below. So ArrowLeft wraps
  // round from it to account at the other end.
  await userEvent.keyboard('{ArrowLeft}');
  await expect.element(tab('account')).toHaveFocus();
  await userEvent.keyboard('{Home}{ArrowRight}');
  await expect.element(tab('devices')).toHaveAttribute('aria-selected', 'true');
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByTestId('teammate-sheet')).not.toBeInTheDocument();
});

test('a switch that can’t be changed goes back, and says why', async () => {
  // Held open by the test, so that the switch can be seen in its new position before the saving
  // fails and puts it back.
  const refused = Promise.withResolvers<void>();
  const host = scriptedHost(
    {},
    {
      settings: async () => ({ ownReach: 'home', ownUnlock: false }) as AgentSettings,
      setSettings: () => refused.promise,
    },
  );
  await render(<ScriptedSettings host={host} steps={['settings:devices']} />);
  const reach = page.getByTestId('own-reach');
  await expect.element(reach).toBeChecked();
  await reach.click();
  await expect.element(reach).not.toBeChecked();
  refused.reject(new Error('no line'));
  await expect.element(reach).toBeChecked();
  expect(host.calls).toContainEqual(['say', 'That couldn’t be saved. Try again.']);
});

test('only what works without a service is there on a computer that has none', async () => {
  await render(<ScriptedSettings host={scriptedHost()} ctx={{ alone: true }} steps={['settings:account']} />);
  // The step asks for account, which has no rows here, so the first tab opens in its place.
  await expect.element(tab('sharing')).toHaveAttribute('aria-selected', 'true');
  // These texts are read once, without a retry. The awaited line above makes sure that the sheet
  // is drawn by then.
  expect(
    page
      .getByRole('tab')
      .elements()
      .map((one) => one.textContent),
  ).toEqual(['Sharing', 'This device', 'Shortcuts']);
});
