// What a person does with rules: says one, settles what is open, stops it and takes that back; and what they are offered.
import { afterEach, beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../../core/kit/look.css';
import { useStore } from '../../../core/store.ts';
import { sampleFolder } from '../../summon/folders/sample-folders.ts';
import { threadExtVersion } from '../../thread/extensions/registry.ts';
import { COMPUTER, candidate, receivedAsk, WORKSPACE } from '../../thread/scripted/records.ts';
import type { ScriptedHost } from '../../thread/scripted/scripted-host.ts';
import type { ThreadEnv } from '../../thread/thread-env.ts';
import type { TeammateThread } from '../../thread/view-model/thread.ts';
import { allowSampleRules } from '../client/rules-client.ts';
import { noteRememberable } from '../remember/remember-store.ts';
import { interceptAsk } from '../said/intercept.ts';
import { createFakeEngine, type FakeEngine } from '../sample/engine.ts';
import { rulesHost, ScriptedRules } from '../scripted/scripted-rules.tsx';
import { withoutAskingSheet } from '../sheet/sheet-store.ts';
import { ThreadItem } from './thread-item.tsx';
import { threadItems } from './thread-items.ts';

// What the sample says of "today" happened up to two hours ago: by day, it was today.
const noon = () => new Date().setHours(12, 0, 0, 0);

let engine: FakeEngine;
beforeEach(() => {
  engine = createFakeEngine({ seed: 'full', now: noon });
  allowSampleRules(() => engine);
});
afterEach(() => {
  withoutAskingSheet.close();
  allowSampleRules(null);
  localStorage.clear();
});

function Items({ env }: { env: ThreadEnv }) {
  useStore(threadExtVersion);
  return threadItems(env.th, { now: Date.now() }).map((item) => (
    <ThreadItem key={item.key} item={item} env={env} />
  ));
}

async function show(host: ScriptedHost, thread = 'self') {
  await page.viewport(900, 900);
  return render(
    <ScriptedRules host={host} thread={thread}>
      {(env) => <Items env={env} />}
    </ScriptedRules>,
  );
}

const say = (text: string) => interceptAsk({ threadKey: 'self', kind: 'self', text });
const saved = () => engine.state.rules.map(({ words }) => words);

test('a rule is said, confirmed, stopped, and on again', async () => {
  await show(rulesHost());
  await expect.element(page.getByTestId('suggestion').first()).toBeVisible();
  say('Chiara can have contracts from Leases without asking');
  const card = page.getByTestId('rule-card');
  await expect.element(card.getByText('Chiara can get contracts from Leases without asking')).toBeVisible();
  await card.getByRole('button', { name: 'Change', exact: true }).click();
  const most = card.getByLabelText('Files a day, at most');
  await expect.element(most).toHaveValue(20);
  await most.click();
  await userEvent.keyboard('{End}{Backspace}{Backspace}5');
  await expect.element(most).toHaveValue(5);
  await card.getByRole('button', { name: 'Yes, from now on' }).click();
  await card.getByRole('button', { name: /^Stop/ }).click();
  const made = () => engine.state.rules[0]!;
  await expect.poll(() => made().on).toBe(false);
  expect(made().grant).toMatchObject({
    folder: '/home/ada/Leases',
    to: { kind: 'person', userId: 'chiara' },
  });
  await card.getByRole('button', { name: 'Undo' }).click();
  await expect.poll(() => made().on).toBe(true);
});

test('a folder that is picked for one that nobody knows still holds only what was named', async () => {
  await show(rulesHost());
  await expect.element(page.getByTestId('suggestion').first()).toBeVisible();
  say('Chiara can have contracts from Bills without asking');
  const card = page.getByTestId('rule-card');
  await expect.element(card.getByText('Chiara can get certain files without asking')).toBeVisible();
  await card.getByRole('button', { name: 'Leases' }).click();
  await expect.element(card.getByText('Chiara can get contracts from Leases without asking')).toBeVisible();
});

test('what was changed of a rule is there again when its card is', async () => {
  const { unmount } = await show(rulesHost());
  say('Chiara can have invoices from Leases without asking');
  const card = page.getByTestId('rule-card').last();
  const most = card.getByLabelText('Files a day, at most');
  await card.getByRole('button', { name: 'Change', exact: true }).click();
  await most.fill('7');
  await unmount();
  await show(rulesHost());
  await card.getByRole('button', { name: 'Change', exact: true }).click();
  await expect.element(most).toHaveValue(7);
  await card.getByTestId('rule-drop').click();
});

test('what is left open is settled first', async () => {
  await show(rulesHost());
  await expect.element(page.getByTestId('suggestion').first()).toBeVisible();
  const before = saved();
  say('Ben can have my files without asking unless it’s from May');
  const card = page.getByTestId('rule-card').last();
  const yes = card.getByRole('button', { name: 'Yes, from now on' });
  await expect.element(yes).toBeDisabled();
  await card.getByTestId('rule-differently').fill('Ben can have contracts without asking');
  await card.getByRole('button', { name: 'Read' }).click();
  await expect.element(card.getByText('Ben can get contracts without asking', { exact: true })).toBeVisible();
  await yes.click();
  await expect.poll(saved).toEqual(['Ben can have contracts without asking', ...before]);
});

test('a confirmation that half failed makes nothing twice', async () => {
  await show(rulesHost());
  const remember = engine.remember;
  engine.remember = () => Promise.reject(new Error('away'));
  say('Ben can have receipts without asking, and Chiara can have contracts from Leases without asking');
  const card = page.getByTestId('rule-card').last();
  await card.getByRole('button', { name: 'Yes, from now on' }).click();
  await expect.element(card.getByRole('alert')).toBeVisible();
  engine.remember = remember;
  await card.getByRole('button', { name: 'Yes, from now on' }).click();
  await expect.poll(() => engine.state.rules.filter(({ grant }) => grant).length).toBe(2);
  expect(engine.state.rules.filter(({ what }) => what.topics.includes('receipts'))).toHaveLength(1);
});

const lease = candidate('a', 'Lease 2026.pdf', {
  remember: { folder: 'Leases', folderRoot: '/home/ada/Leases', team: false, family: 'lease' },
});
const asked = (id: string) => receivedAsk(id, 'the lease', { target: { status: 'SENT' } });

test('a file that was sent by hand could go by itself: to this person, and of this kind', async () => {
  const ask = asked('one');
  await show(rulesHost({ received: [ask] }), 'person:ben');
  noteRememberable(ask, lease, COMPUTER);
  const offer = page.getByTestId('remember-offer');
  await expect.element(offer).toMatchTextContent(/can Ben get leases from Leases without asking\?/);
  const remember = engine.remember;
  engine.remember = () => Promise.resolve(null);
  await offer.getByTestId('remember-yes').click();
  await expect.element(offer.getByRole('alert')).toBeVisible();
  engine.remember = remember;
  await offer.getByTestId('remember-yes').click();
  await expect.element(page.getByTestId('remember-made')).toMatchTextContent(/Ben can get leases from Leases/);
  expect(engine.state.rules[0]!.grant).toMatchObject({
    to: { kind: 'person', userId: 'ben', workspaceId: WORKSPACE },
    family: 'lease',
  });
});

test('by keyboard, more than that is chosen', async () => {
  const ask = asked('more');
  await show(rulesHost({ received: [ask] }), 'person:ben');
  noteRememberable(ask, lease, COMPUTER);
  const offer = page.getByTestId('remember-offer');
  await expect.element(offer).toBeVisible();
  (offer.getByRole('button', { name: 'leases' }).element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}{ArrowDown}{Enter}');
  await expect.element(offer).toMatchTextContent(/everything in Leases without asking, also what comes later/);
  expect(document.activeElement?.textContent).toBe('everything');
  await userEvent.keyboard('{Tab}{Enter}');
  await expect
    .element(page.getByTestId('remember-made'))
    .toMatchTextContent(/Ben can get everything from Leases/);
});

test('whoever says no isn’t asked about the same again', async () => {
  const [first, second] = [asked('two'), asked('three')];
  await show(rulesHost({ received: [first, second] }), 'person:ben');
  noteRememberable(first, lease, COMPUTER);
  await page.getByTestId('remember-no').click();
  noteRememberable(second, lease, COMPUTER);
  await expect.element(page.getByTestId('remember-offer')).not.toBeInTheDocument();
});

test('nobody is asked for more where a file couldn’t be sent, or has just gone wrongly by itself', async () => {
  const failed = receivedAsk('four', 'the lease', { target: { status: 'OFFERED' } });
  const refused = receivedAsk('refused', 'the lease', { target: { status: 'DECLINED' } });
  await show(rulesHost({ received: [failed, refused, asked('five')] }), 'person:ben');
  noteRememberable(failed, lease, COMPUTER);
  noteRememberable(refused, lease, COMPUTER);
  const thread = { key: 'person:ben', kind: 'person', sent: [], received: [failed, refused] };
  expect(threadItems(thread as unknown as TeammateThread, { now: Date.now() })).toEqual([]);
  await expect.element(page.getByTestId('remember-offer')).not.toBeInTheDocument();
  noteRememberable(asked('five'), lease, COMPUTER);
  await expect.element(page.getByTestId('remember-offer')).toBeVisible();
  const [sent] = engine.state.autoSent;
  engine.state.autoSent = [{ ...sent!, requesterId: 'ben' }];
  await engine.wrong(sent!.targetId);
  await expect.element(page.getByTestId('remember-offer')).not.toBeInTheDocument();
});

test('the sheet lists what goes, and what waits for the team until it is let go', async () => {
  const offers = sampleFolder('Offers', { autoTeams: [WORKSPACE] });
  const host = rulesHost({ autoSend: false, folders: [offers] });
  await show(host);
  withoutAskingSheet.open('g-leases');
  const sheet = page.getByTestId('without-asking');
  await expect.element(sheet.getByText(/Harbour Studio lets nothing go/)).toBeVisible();
  await expect.element(sheet.getByTestId('rules-today')).toMatchTextContent(/by itself|by themselves/);
  await expect.poll(() => document.activeElement?.closest('[data-testid="grant-row"]')).not.toBeNull();
  await sheet.getByRole('button', { name: 'Let them go' }).click();
  await expect.poll(() => host.calls.at(-1)).toEqual(['setTeamAutoSend', WORKSPACE, true]);
  await expect.element(sheet.getByText('Harbour Studio lets files go without asking now.')).toBeVisible();
  await sheet.getByTestId('grant-row').getByRole('button', { name: /^Stop/ }).click();
  await expect.element(sheet.getByTestId('grant-row')).toMatchTextContent(/Stopped/);
  await sheet.getByTestId('switch-row').getByRole('button', { name: 'Stop: Everything in Offers' }).click();
  await expect.poll(() => host.calls.at(-1)).toEqual(['updateFolder', offers.path, { autoTeams: [] }]);
  await expect.element(sheet.getByTestId('switch-row')).not.toBeInTheDocument();
  await sheet.getByTestId('keep-row').getByRole('button', { name: /^Stop/ }).first().click();
  await expect.poll(() => engine.state.rules.filter(({ on }) => on).length).toBe(2);
});
