// The road from a sentence to a file, and from somebody's ask to one's answer, over a scripted host.
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../../core/kit/look.css';
import type { BlockedPerson } from '#shared/teammate/records/blocks.ts';
import { NoticeHost } from '../../../core/kit/notices/notice-host.tsx';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import {
  ago,
  CHIARA,
  candidate,
  opened,
  receivedAsk,
  sentAsk,
  sentTarget,
  target,
} from '../scripted/records.ts';
import { type Script, type ScriptedHost, scriptedHost } from '../scripted/scripted-host.ts';
import { openAskInThread } from './open-ask.ts';
import { TeammateThreadScreen } from './teammate-thread-screen.tsx';
import { type ThreadPlace, threadInMemory } from './thread-place.ts';

// Runs the whole screen in a real browser over a host that answers from a script. A test sets the
// first records through `show`, acts as the person would, and changes records with `host.change`
// as if news had come. It then looks at the page and, where something should reach the host, at
// `host.calls`. Session storage is emptied after each test, so that nothing kept there reaches the
// next one.
afterEach(() => sessionStorage.clear());

/**
 * `given` sets the records, `members` replaces single methods of the host. The width of 1000 shows
 * list and thread together; the last test passes 360 to get only one of them.
 */
async function show(
  given?: Partial<Script>,
  {
    members,
    place,
    width = 1000,
  }: { members?: Partial<TeammateHost>; place?: ThreadPlace; width?: number } = {},
): Promise<ScriptedHost> {
  const host = scriptedHost(given, members);
  // The window gets its size before the first render, so the screen never starts in the wrong
  // layout.
  await page.viewport(width, 700);
  await render(
    <div style={{ height: 680 }}>
      <TeammateThreadScreen host={host} place={place} />
      <NoticeHost />
    </div>,
  );
  // Handed back so that a test can change records later and read which calls were made.
  return host;
}

/**
 * Locators look up their element at each use, so `thread` and `need` also fit after another thread
 * has opened.
 */
const thread = () => page.getByTestId('teammate-thread');
const need = page.getByTestId('teammate-need');
/** So the files are listed at once, and not shown card by card. */
const OPTIONS = { decision: 'options' } as const;

test('a newcomer writes to whoever can answer, and saves what comes', async () => {
  const host = await show();
  await expect.element(thread()).toHaveAttribute('data-thread', 'person:ben');
  await need.fill('the signed lease from 2024');
  await userEvent.keyboard('{Enter}');
  await expect.element(thread()).toMatchTextContent(/the signed lease from 2024/);
  await expect.element(need).toHaveValue('');
  // Polled, because the call may be noted only after the field is already empty. Comparing the
  // whole list also proves that the ask went out once.
  await expect.poll(() => host.calls).toEqual([['ask', 'person', 'ben', 'the signed lease from 2024']]);

  // The scripted host has put the new ask into its own script. The answer is built on that record
  // and keeps its target's id, so it lands on the ask just written.
  const [ask] = host.script.sent;
  host.change({ sent: [{ ...ask!, status: 'DONE', targets: [sentTarget(ask!.targets[0]!.id)] }] });
  await page.getByTestId('teammate-arrival').getByRole('button', { name: 'Save' }).click();
  await expect.poll(() => host.calls.at(-1)).toEqual(['save', 'Lease.txt']);
});

test('each day of a thread has its name, unless all of it is of today', async () => {
  // 1440 minutes: the asks lie 4320, 1440 and 0 minutes back, one each for three days ago,
  // yesterday and today.
  const day = 24 * 60;
  const asks = [3, 1, 0].map((days) => sentAsk(`a${days}`, `ask ${days}`, { createdAt: ago(days * day) }));
  // Begins with today's ask alone. Its day equals the one from which the headings are counted, so
  // none is drawn.
  const host = await show({ sent: [asks[2]!] });
  await expect.element(thread()).toMatchTextContent(/ask 0/);
  const days = () => [...document.querySelectorAll('.tt-day')].map((one) => one.textContent);
  expect(days()).toEqual([]);
  host.change({ sent: asks });
  // With all three, each row's day differs from the one before, which also gives today a heading.
  // The first is left out, as its words depend on the date of the run.
  await expect.poll(() => days().slice(1)).toEqual(['Yesterday', 'Today']);
});

test('whoever is asked picks the file that goes', async () => {
  const ask = receivedAsk('lease', 'the signed lease');
  // Two files fit, so nothing is chosen beforehand and the send button has to wait for a pick.
  const rows = [candidate('a', 'Lease 2024.pdf'), candidate('b', 'Lease 2023.pdf')];
  // Offers are found by the target's id, which for the ask 'lease' is 'lease-target'.
  const host = await show({ received: [ask], offers: { 'lease-target': opened(ask, rows, OPTIONS) } });
  const send = page.getByTestId('teammate-send');
  await expect.element(send).toBeDisabled();
  await page.getByRole('radio', { name: /Lease 2024/ }).click();
  await send.click();
  await expect.element(page.getByTestId('teammate-sent')).toMatchTextContent(/Lease 2024.pdf/);
  await expect.element(page.getByTestId('teammate-dock')).not.toBeInTheDocument();
  // The decision names the target and the candidate's id, not the ask or the file name.
  expect(host.calls).toEqual([['decide', 'send', 'lease-target', 'a']]);
});

test('of several requests, the next one is a press away; each is picked for on its own', async () => {
  const [lease, plan] = [receivedAsk('lease', 'the lease'), receivedAsk('plan', 'the floor plan')];
  const offers = {
    'lease-target': opened(lease, [candidate('a', 'Lease.pdf'), candidate('b', 'Lease, old.pdf')], OPTIONS),
    'plan-target': opened(plan, [candidate('c', 'Plan.pdf'), candidate('d', 'Plan, old.pdf')], OPTIONS),
  };
  const host = await show({ received: [lease, plan], offers });
  // Picked but not sent: the rest of the test shows that this choice neither counts for the other
  // request nor gets lost.
  await page.getByRole('radio', { name: 'Lease', exact: true }).click();
  const dock = page.getByTestId('teammate-dock');
  // `\W?` lets one more character that isn't a letter, digit or underscore stand between the
  // quotation marks and the words.
  await expect.element(dock).toMatchTextContent(/For “\W?the lease\W?”/);
  await page.getByText('1 of 2').click();
  await expect.element(page.getByText('2 of 2')).toBeVisible();
  // The other one stands right above.
  await expect.element(dock).not.toMatchTextContent(/For “/);
  // Still disabled, although a file is picked for the lease: each request counts only its own
  // choice.
  await expect.element(page.getByTestId('teammate-send')).toBeDisabled();
  await page.getByRole('radio', { name: 'Plan', exact: true }).click();
  await page.getByTestId('teammate-send').click();
  // Back at the first one, what was picked for it is as it was left, and hasn't gone.
  await expect.element(page.getByRole('radio', { name: 'Lease', exact: true })).toBeChecked();
  // One call, for the plan alone. Sending it brought the lease back without deciding it.
  expect(host.calls).toEqual([['decide', 'send', 'plan-target', 'c']]);
});

test('what is begun in one thread stays there while another is open', async () => {
  await show();
  // Left unsent in Ben's thread, which is the one open at the start.
  await need.fill('the lea');
  await page.getByRole('button', { name: /^Chiara Conti/ }).click();
  await expect.element(need).toHaveValue('');
  await page.getByRole('button', { name: /^Ben Okafor/ }).click();
  await expect.element(need).toHaveValue('the lea');
});

/** Chiara's ask, in a team in which Ben's is the older one. */
const fromChiara = (id: string) => {
  // The requester is put together by hand from the id and name, with no devices. The ask's id also
  // makes its words: 'plan' reads "the plan".
  const { userId, displayName } = CHIARA;
  return receivedAsk(id, `the ${id}`, { requester: { userId, displayName, avatarUrl: null, devices: [] } });
};

test('a link leads to its ask, also from a notice while another thread is open', async () => {
  const [plan, lease] = [fromChiara('plan'), receivedAsk('lease', 'the lease', { createdAt: ago(1) })];
  const offers = {
    'plan-target': opened(plan, [candidate('a', 'Plan.pdf')]),
    'lease-target': opened(lease, [candidate('b', 'Lease.pdf')]),
  };
  // Only `askId` is replaced; the other methods still share one memory, so opening and reading the
  // thread work as usual.
  await show({ received: [lease, plan], offers }, { place: { ...threadInMemory(), askId: () => 'plan' } });
  await expect.element(thread()).toHaveAttribute('data-thread', 'person:chiara');
  // The second way in: the first ask came with the place as the screen opened, this one is named
  // while it stands.
  openAskInThread('lease');
  await expect.element(thread()).toHaveAttribute('data-thread', 'person:ben');
  // Once the ask is shown, nothing may be left waiting on the window, or it could be opened again.
  expect(window.__lxTeammateOpenAsk).toBeUndefined();
});

test('an ask that loads late leads nobody away from their sentence', async () => {
  const host = await show();
  // An unfinished sentence is what should hold the person in this thread.
  await need.fill('the signed le');
  // No record has this id, so the person is told that the request is gone and stays where they
  // are.
  openAskInThread('plan');
  await expect.element(page.getByText('That request isn’t there any more')).toBeVisible();
  // Named before its record exists. When that comes a line later, the screen offers a button
  // instead of switching threads, and only the press leads to Chiara.
  openAskInThread('late');
  host.change({ received: [fromChiara('late')] });
  await expect.element(page.getByRole('button', { name: 'Show it' })).toBeVisible();
  await expect.element(need).toHaveValue('the signed le');
  await page.getByRole('button', { name: 'Show it' }).click();
  await expect.element(thread()).toHaveAttribute('data-thread', 'person:chiara');
});

test('a link’s ask is found once the line is back, and nobody says before that it is gone', async () => {
  const plan = fromChiara('plan');
  // A failed fetch says nothing about whether the ask exists, so it mustn't be taken for an ask
  // that is gone.
  const askById = vi.fn().mockRejectedValue(new TypeError('Failed to fetch'));
  await show({}, { members: { askById }, place: { ...threadInMemory(), askId: () => 'plan' } });
  await expect.element(thread()).toHaveAttribute('data-thread', 'person:ben');
  await expect.element(page.getByText('That request isn’t there any more')).not.toBeInTheDocument();
  // From here on the look-up succeeds. The test does nothing else, so the screen has to ask again
  // by itself.
  askById.mockResolvedValue(plan);
  await expect.element(thread()).toHaveAttribute('data-thread', 'person:chiara');
});

test('people who arrive late don’t change the thread in which somebody writes', async () => {
  // Holds the list of people back until the test lets it go, so the screen first stands without
  // them.
  const people = Promise.withResolvers<void>();
  // Taken from a second host with the usual script, as the one under test is only made inside
  // `show`.
  const late = scriptedHost().script.people;
  await show({}, { members: { people: () => people.promise.then(() => late) } });
  await expect.element(thread()).toHaveAttribute('data-thread', 'self');
  // Nothing is typed: being in the field is enough to keep the thread.
  await need.click();
  people.resolve();
  // Waits until the people are on the page. Checked earlier, the thread would still be 'self'
  // simply because nobody had arrived.
  await expect.element(page.getByRole('button', { name: /^Ben Okafor/ })).toBeVisible();
  await expect.element(thread()).toHaveAttribute('data-thread', 'self');
});

test('whoever has left the team is asked for nothing, and nobody says that they can ask', async () => {
  const { requester } = fromChiara('plan');
  // Already declined, so it stays in the thread as history and waits for no answer.
  const gone = receivedAsk('plan', 'the plan', { requester, target: { status: 'DECLINED' } });
  // Declined by Chiara, which brings up the offer to ask in other words while she is still in the
  // team.
  const asked = sentAsk('lease', 'the lease', {
    status: 'DONE',
    targets: [target('t', { ownerId: CHIARA.userId, status: 'declined' })],
  });
  const host = await show({ received: [gone], sent: [asked] });
  await page.getByRole('button', { name: /^Chiara Conti/ }).click();
  const canAsk = () => document.querySelector('.tt-head small');
  // Has to be there first; only then does its absence further down show that leaving took it away.
  await expect.poll(canAsk).not.toBeNull();
  await expect.element(page.getByText('Ask in other words')).toBeVisible();
  // Only her entry among the people goes. The asks stay in the script, so the thread and its
  // history remain.
  host.change({ people: host.script.people.filter(({ userId }) => userId !== CHIARA.userId) });
  await expect.element(page.getByText(/^Chiara Conti isn’t in .+ any more/)).toBeVisible();
  await expect.element(page.getByText('the plan')).toBeVisible();
  await expect.element(need).not.toBeInTheDocument();
  expect(canAsk()).toBeNull();
  // What would write into the line is gone with it.
  await expect.element(page.getByText('Ask in other words')).not.toBeInTheDocument();
});

test('who asks from another team of the person’s has left none', async () => {
  const requester = { userId: 'emil', displayName: 'Emil Berg', avatarUrl: null, devices: [] };
  // Emil isn't among the people, just like somebody who has left, but his ask belongs to another
  // team, and that makes the difference.
  const other = receivedAsk('offer', 'the offer', { requester, workspaceId: 'other-team' });
  await show({ received: [other] });
  await page.getByRole('button', { name: /^Emil Berg/ }).click();
  // The words can stand in more than one place, and a locator that finds several elements would
  // fail here, hence `first`.
  await expect.element(page.getByText('the offer').first()).toBeVisible();
  expect(document.querySelector('[data-testid="teammate-left"]')).toBeNull();
});

test('in a narrow window there is the list or a thread, and a blocked person’s requests are gone', async () => {
  const plan = fromChiara('plan');
  // Shared by the three methods below: blocking fills it, the list reads it, unblocking empties
  // it. So the screen sees its own changes when it reads again.
  let blocked: BlockedPerson[] = [];
  const block = vi.fn(async (userId: string) => {
    blocked = [{ userId, displayName: '', avatarUrl: null, createdAt: '' }];
    return { reported: false };
  });
  const unblockPerson = async () => void (blocked = []);
  const members = { blockPerson: block, blockedPeople: async () => blocked, unblockPerson };
  await show({ received: [plan] }, { members, width: 360 });
  // With 360 pixels the list comes first, and no thread is opened until somebody is chosen.
  await expect.element(thread()).not.toBeInTheDocument();
  await page.getByRole('button', { name: /Chiara/ }).click();
  await expect.element(page.getByText('the plan')).toBeVisible();
  await page.getByTestId('teammate-person-menu').click();
  // Leads only to the sheet; the block itself follows from the button pressed next.
  await page.getByText('Block Chiara').click();
  await page.getByTestId('teammate-block').click();
  await expect.element(page.getByText('the plan')).not.toBeInTheDocument();
  expect(block.mock.calls).toEqual([['chiara', null]]);
  // The script has kept the ask all along, so unblocking brings back both the field and the
  // request.
  await page.getByTestId('teammate-blocked').getByRole('button', { name: 'Unblock' }).click();
  await expect.element(need).toBeVisible();
  await expect.element(page.getByText('the plan')).toBeVisible();
  await page.getByRole('button', { name: 'All requests' }).click();
  await expect.element(page.getByRole('button', { name: /Ben/ })).toBeVisible();
});
