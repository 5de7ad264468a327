/*
 * Draws the whole rail in a real browser over a scripted host and drives it by mouse, keyboard and
 * a change of records. It is one long walk: each step starts from the focus or the order of rows
 * that the step before has left, so steps can't be moved about freely. Both ways of opening
 * something write to one list, which shows their order too.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../../core/kit/look.css';
import { I18nProvider } from '../../../core/words/provider.tsx';
import { ADA, ago, BEN, CHIARA, receivedAsk } from '../scripted/records.ts';
import { scriptedHost } from '../scripted/scripted-host.ts';
import { ScriptedThread } from '../scripted/scripted-thread.tsx';
import { threadsOf } from '../view-model/threads.ts';
import { ThreadRail } from './thread-rail.tsx';

test('one press of Tab reaches the list, the arrows its rows; devices are told of where nothing else shows them', async () => {
  // Zoe has no thread here, so her warning becomes a button above the rows.
  const warning = { userId: 'zoe', deviceId: 'd', pinnedCode: '', currentCode: '1' };
  // The person has a thread of their own, so this notice belongs to that row and not above it. The
  // row shows it only when standalone is true.
  const phone = {
    userId: ADA.userId,
    deviceId: 'p',
    own: true,
    needsConfirm: true,
    name: 'Phone',
    safetyCode: '',
  };
  const host = scriptedHost({
    received: [receivedAsk('a', 'the plan')],
    keyWarnings: [warning],
    deviceNotices: [phone],
  });
  const opened: string[] = [];
  // Ben's thread is the current one, which makes his row the one that Tab reaches.
  const rail = (standalone: boolean) => (
    <I18nProvider>
      <ScriptedThread host={host}>
        {({ tm }) => (
          <ThreadRail
            threads={threadsOf(tm.state, { now: Date.now(), connections: [] })}
            current={`person:${BEN.userId}`}
            tm={tm}
            host={host}
            standalone={standalone}
            sentName={() => undefined}
            onOpen={(key) => opened.push(key)}
            onOpenYou={(section) => opened.push(section)}
          />
        )}
      </ScriptedThread>
    </I18nProvider>
  );
  const screen = await render(rail(false));
  await page.getByRole('button', { name: 'Check a new safety code' }).click();
  await userEvent.keyboard('{Tab}');
  await expect
    .element(page.getByRole('button', { name: /^Ben Okafor.*the plan.*Waits for you: 1/ }))
    .toHaveFocus();
  // The click before has already noted "devices". The arrow then leads from Ben to Chiara, and End
  // to the last row, the person's own.
  await userEvent.keyboard('{ArrowDown}{Enter}{End}{Enter}');
  expect(opened).toEqual(['devices', 'person:chiara', 'self']);
  // Whoever has asked last glides to the top.
  const chiara = page.getByRole('button', { name: /^Chiara/ }).element();
  // Her new ask puts Chiara among those who wait, with the latest time. Rows are keyed by thread,
  // so the element taken beforehand is the one that moves; the short interval is there to catch
  // the animation while it runs.
  const requester = { ...CHIARA, avatarUrl: null, devices: [] };
  host.change({ received: [receivedAsk('b', 'the lease', { requester, createdAt: ago(0) })] });
  await expect.poll(() => chiara.getAnimations().length, { interval: 20 }).toBeGreaterThan(0);
  await expect.element(page.getByText('Is Phone yours?')).not.toBeInTheDocument();
  await screen.rerender(rail(true));
  await expect.element(page.getByText('Is Phone yours?')).toBeVisible();
});
