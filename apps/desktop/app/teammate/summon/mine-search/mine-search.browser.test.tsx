/*
 * Drives the search of the person's own thread in a real browser, from typed letters to opened,
 * asked and sent files. `show` renders it on a scripted host, and a test may change that host
 * beforehand or through the object it gets back. What the host was asked to do is read from
 * `done`, while `host.tell` plays the messages that come in by themselves. Searching and sending
 * go on after a key press returns, so most checks poll until the page or `done` has caught up.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../../core/kit/look.css';
import { NoticeHost } from '../../../core/kit/notices/notice-host.tsx';
import { fillDraft, setDraft } from '../../thread/composer/drafts.ts';
import { type ConnectionsClient, NO_CONNECTIONS } from '../../thread/connections/connections-client.ts';
import { person } from '../../thread/scripted/records.ts';
import { ScriptedThread } from '../../thread/scripted/scripted-thread.tsx';
import { sampleRow } from '../scripted/sample-rows.ts';
import { type ScriptedMine, scriptedMine } from '../scripted/scripted-mine.ts';
import { MineSearch } from './mine-search.tsx';

// The draft and the local storage outlive a rendered page. A text left for `self` would otherwise
// stand in the next test's line.
afterEach(() => {
  localStorage.clear();
  setDraft('self', '');
});

/**
 * `change` runs before the first render, so the components see the altered host from the start.
 * Tests that need a change later make it on the returned object.
 */
async function show(change?: (scripted: ScriptedMine) => void, conn = NO_CONNECTIONS): Promise<ScriptedMine> {
  const scripted = scriptedMine();
  change?.(scripted);
  await page.viewport(900, 700);
  await render(
    <div style={{ height: 680 }}>
      <ScriptedThread host={scripted.host} thread="self" conn={conn}>
        {(env) => <MineSearch env={env} />}
      </ScriptedThread>
      <NoticeHost />
    </div>,
  );
  return scripted;
}

const input = page.getByTestId('mine-input');
/**
 * Reads the page anew at each call, so it can be handed to `expect.poll`. The order is that of the
 * rows on the page, which the checks compare too.
 */
const names = () => [...document.querySelectorAll('.ms li strong')].map((name) => name.textContent);
const LEASES = ['Lease Hafenstraße 12, signed.pdf', 'Lease draft.docx'];

test('letters find files, an arrow and Enter open one', async () => {
  const { done } = await show();
  await input.click();
  await userEvent.keyboard('lease');
  await expect.poll(names).toEqual(LEASES);
  // The first arrow leads from the field to the best row, the second to the one below. Enter
  // therefore opens the second of `LEASES`.
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{Enter}');
  await expect.poll(() => done.at(-1)).toEqual(['view', 'lease-draft-docx']);
  await page.getByRole('button', { name: 'Empty the line' }).click();
  await expect.poll(names).toEqual([]);
});

test('a file on a drive that is away opens once that is back', async () => {
  const { host, mine, more, done } = await show();
  more.rows = [sampleRow('Offer.pdf', 'STICK', { drive: 'STICK', away: true })];
  const { view } = mine;
  // The code on the error is what tells a drive that is away from any other failure. The working
  // `view` is kept aside and put back once the drive has returned.
  mine.view = async () => Promise.reject(Object.assign(new Error('away'), { code: 'DRIVE_OFFLINE' }));
  await input.fill('offer');
  await page.getByRole('button', { name: /^Offer.pdf/ }).click();
  await expect.element(page.getByText('Offer.pdf opens once STICK is connected.')).toBeVisible();
  mine.view = view;
  more.drives = { back: ['STICK'] };
  // A search is noted with its sequence number in third place. The refined result is made with
  // that same number, so it counts as the answer to the line that stands there now.
  const [, , seq] = done.findLast(([what]) => what === 'search')!;
  const result = await mine.search('offer', seq as number);
  host.tell({ type: 'mine-results', result: { ...result, stage: 'refined' } });
  // Nobody presses again: the result that names the drive as back is enough to open the file that
  // was waiting.
  await expect.poll(() => done.at(-1)).toEqual(['view', 'offer-pdf']);
});

test('where folders can’t be shown, a press on one searches in it', async () => {
  await show(({ mine }) => {
    mine.revealable = false;
  });
  await input.fill('lease draft');
  await page.getByRole('button', { name: /^Search in/ }).click();
  // Only the folder's last name goes into the line, not its whole path.
  await expect.element(input).toHaveValue('Flat');
});

test('a question that can’t be answered now comes back into the line', async () => {
  const question = 'what is my passport number';
  await show(({ mine }) => {
    // A failed ask has to bring the words back, because `submit` empties the line before it asks.
    mine.chat = { ask: () => Promise.reject(new Error('gone')) };
  });
  await input.fill(question);
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('That didn’t work. Try again.')).toBeVisible();
  await expect.element(input).toHaveValue(question);
});

test('only the answer to the last letter is shown; a failure leaves that one', async () => {
  const scripted = await show();
  // Holds the answers back until `letGo` is called, so that both searches are under way at once.
  // The wait for each count makes sure the first was really sent before the second is typed.
  const letGo = scripted.hold();
  await input.fill('plan');
  await expect.poll(() => scripted.done.length).toBe(1);
  await input.fill('lease');
  await expect.poll(() => scripted.done.length).toBe(2);
  letGo();
  await expect.poll(names).toEqual(LEASES);
  // From here each search fails. Enter on the same line keeps the rows it had, but a changed line
  // must not show rows that belong to the old one.
  scripted.mine.search = () => Promise.reject(new Error('gone'));
  await userEvent.keyboard('{Enter}');
  await expect.poll(names).toEqual(LEASES);
  await input.fill('lease d');
  await expect.poll(names).toEqual([]);
});

test('somebody who is named gets the file after a question, and not before', async () => {
  const { done, host } = await show();
  await input.fill('send lease to Ben');
  await expect.poll(names).toEqual(LEASES);
  await page.getByRole('button', { name: /^Lease draft/ }).click();
  await expect.poll(() => done.at(-1)).toEqual(['view', 'lease-draft-docx']);
  // Opening the file sent nothing. The letter `s` on the opened row brings up the question, and
  // only the press on its button sends.
  await userEvent.keyboard('s');
  await page.getByTestId('mine-send-go').click();
  await expect.poll(() => done.at(-1)?.[0]).toBe('send');
  const [, order] = done.at(-1) as [string, { ref: string; to: object; clientRequestId: string }];
  expect([order.ref, order.to]).toEqual(['lease-draft-docx', { userId: 'ben' }]);
  await expect.element(page.getByRole('button', { name: /Undo/ })).toHaveFocus();
  const { clientRequestId } = order;
  // The status has to carry the id of the order that was sent, since that is how the line knows
  // which sending it is about.
  host.tell({ type: 'mine-send-status', status: { clientRequestId, stage: 'sent' } });
  await expect.element(page.getByText('Sent to Ben')).toBeVisible();
});

test('whoever types a new search beside a file sends nothing', async () => {
  const { done } = await show();
  await input.fill('send lease to Ben');
  await page.getByRole('button', { name: /^Lease draft/ }).click();
  // The first letter, `s`, is also the key that asks about sending. The rest of the word and the
  // Enter reach the page while the question stands there, and must not confirm it.
  await userEvent.keyboard('salary 2024{Enter}');
  await expect.element(page.getByText('Send it to Ben?')).toBeVisible();
  expect(done.some(([what]) => what === 'send')).toBe(false);
  // The question doesn't hold the keyboard by itself, but one Tab leads into it.
  await userEvent.tab();
  expect(document.activeElement?.closest('[data-testid="mine-send-line"]')).not.toBeNull();
});

test('who gets it is found by a few letters, also among clients', async () => {
  const emil = { userId: 'emil', displayName: 'Emil Haas', avatarUrl: null };
  // One device that is no browser makes this person able to receive, so Enter in the picker may
  // choose them.
  const phone = { id: 'd', kind: 'client', platform: 'ios', name: '', publicKey: '' } as const;
  const conn: ConnectionsClient = {
    ...NO_CONNECTIONS,
    available: true,
    list: [
      {
        id: 'haas',
        side: 'firm',
        status: 'ACTIVE',
        firm: { workspaceId: 'studio', name: 'Harbour Studio' },
        person: { ...emil, devices: [phone] },
        label: null,
        role: null,
        createdAt: '',
      },
    ],
  };
  const { done } = await show(undefined, conn);
  await input.fill('lease');
  await expect.poll(names).toEqual(LEASES);
  await page.getByRole('button', { name: 'Send Lease draft.docx' }).click();
  await expect.element(page.getByRole('button', { name: /^Ben/ })).toBeVisible();
  // `haa` fits the last name in Emil Haas and drops Ben. The first Enter picks the only one left
  // and asks, the second confirms. The order then goes through `studio`, the workspace of the
  // connection.
  await userEvent.keyboard('haa');
  await expect.poll(() => page.getByRole('button', { name: /^Ben/ }).elements()).toEqual([]);
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('Send it to Emil?')).toBeVisible();
  await userEvent.keyboard('{Enter}');
  await expect
    .poll(() => done.at(-1))
    .toMatchObject(['send', { to: { userId: 'emil' }, workspaceId: 'studio' }]);
});

test('another team’s people, who couldn’t be read, are there after the next connection', async () => {
  // Only the people of the added firm fail to load. Those of the other teams still come from the
  // scripted host, so Ben must be there regardless.
  const firms = vi.fn().mockRejectedValue(new TypeError('Failed to fetch'));
  const { host } = await show((scripted) => {
    const { workspaces, people } = scripted.host;
    const firm = { id: 'firm', name: 'Firm', kind: 'STANDARD', enabled: true } as const;
    scripted.host.workspaces = async () => [...(await workspaces()), firm];
    scripted.host.people = (team) => (team === 'firm' ? firms() : people(team));
  });
  await input.fill('lease');
  await page.getByRole('button', { name: 'Send Lease draft.docx' }).click();
  await expect.element(page.getByRole('button', { name: /^Ben/ })).toBeVisible();
  expect(page.getByRole('button', { name: /^Emil/ }).elements()).toEqual([]);
  host.tell({ type: 'connection', connected: false });
  // The second read has to have been made while the mock still fails. Emil can then only come from
  // a read after the connection is back.
  await expect.poll(() => firms.mock.calls.length).toBe(2);
  firms.mockResolvedValue([person('emil', 'Emil Berg')]);
  host.tell({ type: 'connection', connected: true });
  await expect.element(page.getByRole('button', { name: /^Emil/ })).toBeVisible();
});

test('a private file asks once more', async () => {
  const { done } = await show(({ mine }) => {
    const search = mine.search;
    mine.search = async (...given) => {
      const answer = await search(...given);
      // The mark on the rows is what makes a file count as private here. It is added to each
      // answer, as a later search would otherwise bring the rows back without it.
      return { ...answer, rows: answer.rows.map((row) => ({ ...row, partial: true as const })) };
    };
  });
  await input.fill('lease');
  await page.getByRole('button', { name: 'Send Lease draft.docx' }).click();
  await page.getByRole('button', { name: /^Ben/ }).click();
  const go = page.getByTestId('mine-send-go');
  // A press in the moment in which the warning appears: nobody has read it yet.
  let presses = 0;
  // The callback runs right after the change to the page, sooner than a person could press. It
  // disconnects before it clicks, so the click's own changes can't set off another one.
  const warned = new MutationObserver(() => {
    if (!document.querySelector('[role="alert"]')) return;
    warned.disconnect();
    presses++;
    (go.element() as HTMLElement).click();
  });
  // Watches `role` alone: the warning is expected as a changed attribute, not as a new element.
  warned.observe(document.body, { attributeFilter: ['role'], subtree: true });
  await go.click();
  await expect.element(page.getByRole('alert')).toMatchTextContent(/private/);
  // The button takes presses again only once the mark is gone. The early press must have happened,
  // yet sent nothing; the next one sends with `confirmed`.
  await expect.poll(() => go.element().ariaDisabled).toBeNull();
  expect(presses).toBe(1);
  expect(done.some(([what]) => what === 'send')).toBe(false);
  await go.click();
  await expect.poll(() => done.at(-1)).toMatchObject(['send', { confirmed: true }]);
});

test('a text that is offered from elsewhere is searched for', async () => {
  await show();
  await expect.element(input).toHaveFocus();
  // The text comes in by way of the field that `MineSearch` offers under the key `self`, not
  // through typing.
  fillDraft('self', 'lease');
  await expect.poll(names).toEqual(LEASES);
});

test('what is taken back before the computer has taken it doesn’t go either', async () => {
  let take = (): void => {};
  const said: string[] = [];
  await show(({ mine }) => {
    // The send stays open until the test calls `take`, which notes `taken` and then resolves. That
    // leaves time to press Undo in between.
    mine.send = () => new Promise((resolve) => (take = () => resolve(void said.push('taken'))));
    // `push` gives the new length, so this notes the call and answers true in one go.
    mine.undo = async () => said.push('undone') > 0;
  });
  await input.fill('lease');
  await page.getByRole('button', { name: 'Send Lease draft.docx' }).click();
  await page.getByRole('button', { name: /^Ben/ }).click();
  await page.getByTestId('mine-send-go').click();
  await page.getByRole('button', { name: /Undo/ }).click();
  // The press on Undo has to wait for the send: an undo that came first would find nothing to take
  // back. Hence the order `taken`, `undone` below.
  expect(said).toEqual([]);
  take();
  await expect.poll(() => said).toEqual(['taken', 'undone']);
  await expect.element(page.getByTestId('mine-send-line')).not.toBeInTheDocument();
});
