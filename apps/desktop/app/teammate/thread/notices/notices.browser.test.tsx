/*
 * Renders the notices above a thread in a browser against a scripted host, and checks what a
 * person sees and which host calls follow from a press. The helper takes starting records, host
 * methods to replace and a thread key, since that key decides which device and key notices are
 * drawn. Calls are compared as whole lists in order, so an extra call fails a test as much as a
 * missing one. One test mounts the full thread screen instead, because it measures where the
 * notices end in the window.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { AgentSettings } from '#shared/shell/teammate-agent.ts';
import type { FolderRule } from '#shared/teammate/records/folder-rule.ts';
import '../../../core/kit/look.css';
import { I18nProvider } from '../../../core/words/provider.tsx';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { TeammateThreadScreen } from '../screen/teammate-thread-screen.tsx';
import { threadInMemory } from '../screen/thread-place.ts';
import { ADA, BEN } from '../scripted/records.ts';
import { type Script, scriptedHost } from '../scripted/scripted-host.ts';
import { ScriptedThread } from '../scripted/scripted-thread.tsx';
import { sortedNotices } from './device-notices.tsx';
import { ThreadNotices } from './thread-notices.tsx';

/**
 * `script` holds the records the host starts with, and `members` replaces single host methods. The
 * thread defaults to `self`, where reading progress and the person's own devices are shown;
 * another key hides own devices that need no answer.
 */
async function notices(script: Partial<Script>, members: Partial<TeammateHost> = {}, thread = 'self') {
  const said: string[] = [];
  const host = scriptedHost(script, members);
  const screen = await render(
    <I18nProvider>
      <ScriptedThread host={host} thread={thread} env={{ say: (text) => void said.push(text) }}>
        {(env) => <ThreadNotices env={env} />}
      </ScriptedThread>
    </I18nProvider>,
  );
  return { host, screen, said, press: (name: RegExp) => screen.getByRole('button', { name }).click() };
}

/**
 * Its granted team is what makes the notice about automatic sending appear: a folder without one
 * leaves that notice out, even with its flag on.
 */
const PLANS: FolderRule = {
  path: '/plans',
  name: 'Plans',
  mode: 'ask',
  audience: 'team',
  workspaceIds: ['ws'],
  autoTeams: ['ws'],
  indexed: 1,
  total: 1,
  indexing: false,
  lastIndexedAt: null,
  error: null,
};
/**
 * Both flags have to be exactly `true`, since the notices treat an absent setting as nothing to
 * tell.
 */
const settings = async () => ({ autoSendNotice: true, ownReachNotice: true }) as AgentSettings;

// No devices are scripted here, yet the notice about own devices shows: the scripted host starts
// with more than one that isn't revoked.
test('what is told once goes at a press, and stays while that can’t be kept', async () => {
  let fails = true;
  const set: unknown[] = [];
  const { host, screen, press } = await notices(
    { folders: [PLANS] },
    {
      settings,
      async setSettings(patch) {
        // Recorded before the throw, so the failed attempt counts too. That is why
        // `autoSendNotice` stands twice in the list below: once refused, once kept.
        set.push(patch);
        if (fails) throw new Error('not now');
      },
    },
  );
  // The sheet opens although saving fails, because opening comes before the save. The notice must
  // then still be there for a second press.
  await press(/^Show the folders$/);
  await expect.element(screen.getByTestId('teammate-auto-notice')).toBeVisible();
  fails = false;
  await screen.getByTestId('teammate-auto-notice').getByRole('button', { name: 'All right' }).click();
  await expect.element(screen.getByTestId('teammate-auto-notice')).not.toBeInTheDocument();
  await press(/^Show my devices$/);
  await expect.element(screen.getByTestId('teammate-own-reach-notice')).not.toBeInTheDocument();
  expect(set).toEqual([{ autoSendNotice: false }, { autoSendNotice: false }, { ownReachNotice: false }]);
  expect(host.calls).toEqual([
    ['openSheet', 'share'],
    ['openYou', 'devices'],
  ]);
});

test('nothing is told that isn’t so yet', async () => {
  // With no devices the count can't exceed one, and no scripted folder grants a team, so both
  // flags are on and still neither notice shows.
  const { screen } = await notices({ devices: [] }, { settings });
  await expect.element(screen.getByRole('status')).not.toBeInTheDocument();
});

/**
 * The tests spread this record and change single fields. As it stands, `own` with `needsConfirm`
 * makes it show in every thread.
 */
const phone = {
  userId: ADA.userId,
  deviceId: 'phone',
  own: true,
  needsConfirm: true,
  name: 'Phone',
  safetyCode: '12 34',
};

test('a device that calls itself the person’s own waits for their answer', async () => {
  const { host, screen, said, press } = await notices({ deviceNotices: [phone] });
  await expect.element(screen.getByText('Is Phone yours?')).toBeVisible();
  await expect.element(screen.getByRole('img', { name: '12 34' })).toBeVisible();
  await press(/sign it out/);
  expect(said).toEqual([expect.stringMatching(/signed out/)]);
  // The scripted host leaves its notice in place after the rejection, so the same one can be
  // answered again.
  await press(/Yes, it’s mine/);
  expect(host.calls).toEqual([
    ['rejectDevice', 'phone'],
    ['confirmDevice', 'phone'],
  ]);
  // Given in reverse, so that an unsorted list would read `dcba`. Waiting for an answer comes
  // first even for a device that isn't the person's own, then a standing notice, then own devices,
  // then the rest.
  const order = sortedNotices([
    { ...phone, deviceId: 'd', own: false, needsConfirm: false },
    { ...phone, deviceId: 'c', needsConfirm: false },
    { ...phone, deviceId: 'b', own: false, needsConfirm: false, standing: true },
    { ...phone, deviceId: 'a', own: false },
  ]);
  expect(order.map(({ deviceId }) => deviceId).join('')).toBe('abcd');
});

test.each([
  [700, 500],
  [360, 640],
])(
  'in a window of %d × %d, several notices leave the line in sight, and can all be read',
  async (width, height) => {
    const names = ['Phone', 'Laptop', 'Browser', 'Tablet'];
    const host = scriptedHost({ deviceNotices: names.map((name) => ({ ...phone, deviceId: name, name })) });
    await page.viewport(width, height);
    // The fixed box gives the screen exactly the window's size, without which the bottom edge
    // measured below would mean little.
    const screen = await render(
      <div style={{ position: 'fixed', inset: 0 }}>
        <TeammateThreadScreen host={host} place={threadInMemory('person:ben')} />
      </div>,
    );
    const need = screen.getByTestId('teammate-need');
    // Asks only that it is in the document: the last of four notices may be scrolled out of sight.
    await expect.element(screen.getByText('Is Tablet yours?')).toBeInTheDocument();
    expect(need.element().getBoundingClientRect().bottom).toBeLessThanOrEqual(height);
    // Each of the four notices has such a button, and the last belongs to Tablet. The click has to
    // reach it by scrolling, which shows that the list can be read to its end.
    const last = screen.getByRole('button', { name: /Yes, it’s mine/ }).last();
    await last.click();
    await expect.poll(() => host.calls).toEqual([['confirmDevice', 'Tablet']]);
  },
);

test('a colleague’s new key is accepted in their thread, by the code that was shown', async () => {
  const warning = { userId: BEN.userId, deviceId: 'ben-mac', pinnedCode: '1', currentCode: '56 78' };
  // The phone is the person's own and needs no answer, so in Ben's thread both device lists filter
  // it out.
  const { host, screen, press } = await notices(
    { keyWarnings: [warning], deviceNotices: [{ ...phone, needsConfirm: false }] },
    {},
    'person:ben',
  );
  await expect.element(screen.getByText(/^Ben Okafor’s device has/)).toBeVisible();
  await expect.element(screen.getByText(/Phone/)).not.toBeInTheDocument();
  await press(/codes match/);
  expect(host.calls).toEqual([['trustKey', 'ben-mac']]);
});

test('a computer that still reads its files says how far it is', async () => {
  const status = { signedIn: true, ...ADA, starting: false, paused: false, connected: true };
  const { host, screen } = await notices(
    {},
    { agentStatus: async () => ({ ...status, reading: [{ pass: 'text', total: 80, done: 20 }] }) },
  );
  // 20 of 80 done gives 0.25.
  await expect.element(screen.getByRole('progressbar')).toHaveAttribute('value', '0.25');
  // This status carries no `reading`, which counts as nothing left to read and removes the bar.
  host.tell({ type: 'status', status });
  await expect.element(screen.getByRole('progressbar')).not.toBeInTheDocument();
});
