/*
 * Mounts KeyNotes in a real browser with a bridge that reports a clash as soon as it is listened
 * to, then picks the shortcut that is offered. The settings button is there because the note needs
 * a visible target to stand beside and draws nothing without one.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../../../core/kit/look.css';
import { scriptedHost } from '../../../thread/scripted/scripted-host.ts';
import { ScriptedThread } from '../../../thread/scripted/scripted-thread.tsx';
import { remembered } from '../remembered.ts';
import { KeyNotes } from './key-notes.tsx';

afterEach(() => {
  delete window.lxTeammateSummon;
  remembered.set(null);
});

test('a shortcut that another program has taken is changed where it is said', async () => {
  const setKey = vi.fn(async () => ({ key: 'Control+Shift+K', os: 'linux' }));
  window.lxTeammateSummon = {
    state: () => ({ key: 'Alt+Space', os: 'linux' }),
    setKey,
    onEvent(hear) {
      // Alt+Space is the clashing shortcut itself, so readShortcutClash drops it and one choice is
      // left, Control+Shift+K.
      hear({ type: 'key-clash', accel: 'Alt+Space', by: 'app', free: ['Alt+Space', 'Control+Shift+K'] });
      return () => {};
    },
  };
  // With null in the store KeyNotes renders nothing.
  remembered.set({});
  await render(
    <ScriptedThread host={scriptedHost()}>
      {(env) => (
        <div>
          <button type="button" data-testid="teammate-settings-open">
            Settings
          </button>
          <KeyNotes env={env} />
        </div>
      )}
    </ScriptedThread>,
  );
  await expect.element(page.getByText('Another program uses Alt+Space')).toBeVisible();
  await page.getByRole('button', { name: 'Use Ctrl+Shift+K' }).click();
  expect(setKey).toHaveBeenCalledWith('Control+Shift+K');
  await expect.element(page.getByText('Another program uses Alt+Space')).not.toBeInTheDocument();
});
