/*
 * Draws a small screen over hosts made in memory and follows one ask through it. Sending fails and
 * leaves the ask in the sent list; another host then gets a model of its own, and a fresh mount
 * brings the waiting ask back.
 */
import { StrictMode } from 'react';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import type { TeammateHost } from '../hosts/teammate-host.ts';
import { useTeammate } from './use-teammate.ts';

const hostOf = (name: string) =>
  ({
    caps: {},
    subscribe: () => () => {},
    workspaces: async () => [{ id: name, name, kind: 'STANDARD', enabled: true }],
    ensureDevice: async () => ({ id: 'here', name: 'Browser', platform: 'web' }),
    // Sending fails with code OFFLINE, which the screen then shows as outbox "connection".
    ask: () => Promise.reject(Object.assign(new Error('offline'), { code: 'OFFLINE' })),
    people: async () => [],
    sent: async () => [],
    received: async () => [],
    myDevices: async () => [],
    keyWarnings: () => [],
    deviceNotices: () => [],
  }) as unknown as TeammateHost;

function Screen({ host }: { host: TeammateHost }) {
  const { state, actions } = useTeammate(host, { me: { userId: 'ada', displayName: 'Ada' } });
  return (
    <button type="button" onClick={() => void actions.ask({ scope: 'team', text: 'the lease' })}>
      {[state.phase, state.workspaceId, ...state.sent.map(({ text, outbox }) => `${text} ${outbox}`)].join(
        ', ',
      )}
    </button>
  );
}

/**
 * In development, StrictMode runs effects twice, so the model is started, stopped and started
 * again, and must survive that.
 */
const draw = (host: TeammateHost) => (
  <StrictMode>
    <Screen host={host} />
  </StrictMode>
);

test('a screen shows its host, and a reload what still waits to be sent', async () => {
  const first = await render(draw(hostOf('one')));
  await expect.element(first.getByText('ready, one')).toBeVisible();
  await first.getByRole('button').click();
  await expect.element(first.getByText('ready, one, the lease connection')).toBeVisible();
  await first.rerender(draw(hostOf('two')));
  await expect.element(first.getByText('ready, two')).toBeVisible();
  await first.unmount();

  // This new host's sent list is empty, so the ask can only come from what was kept outside host
  // and model.
  const again = await render(draw(hostOf('one')));
  await expect.element(again.getByText('ready, one, the lease connection')).toBeVisible();
});
