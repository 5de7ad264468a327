// Asking others from the panel, and sending them what it has found.
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../../core/kit/look.css';
import { NoticeHost } from '../../../core/kit/notices/notice-host.tsx';
import type { AskInput } from '../../hosts/teammate-host.ts';
import { BEN, CHIARA, person, sentAsk, target } from '../../thread/scripted/records.ts';
import { sampleRow } from '../scripted/sample-rows.ts';
import { type ScriptedMine, scriptedMine } from '../scripted/scripted-mine.ts';
import { SummonPanel } from './summon-panel.tsx';

// Storage outlasts a single test in the same page, so what one leaves there would reach the next.
afterEach(() => localStorage.clear());

/** Ben and Chiara are in different teams. */
function twoTeams(ask: (input: AskInput) => void, rows = [sampleRow('Lease.pdf', 'Flat')]): ScriptedMine {
  // The callback runs first, and since this function is async, a throw in it becomes a rejected
  // ask. Tests use that to play a failing connection. An ask without toUserId counts as Ada's own.
  const asked = async (input: AskInput) => {
    ask(input);
    const ownerId = input.toUserId ?? 'ada';
    const side = target(`${ownerId}-target`, { ownerId, ownerName: ownerId });
    return sentAsk(`to-${ownerId}`, input.text, { scope: input.scope, targets: [side] });
  };
  const me = person('ada', 'Ada Lindqvist', { isMe: true });
  return scriptedMine(rows, {
    workspaces: async () => [
      { id: 'studio', name: 'Studio', kind: 'STANDARD', enabled: true },
      { id: 'firm', name: 'Firm', kind: 'STANDARD', enabled: true },
    ],
    // Ada is in both teams, Ben only in the studio and Chiara in the other, so asking both takes
    // one ask per team.
    people: async (workspaceId) => [me, workspaceId === 'studio' ? BEN : CHIARA],
    ask: asked,
  });
}

async function show(scripted: ScriptedMine) {
  await page.viewport(900, 700);
  const screen = await render(
    <div style={{ height: 680, position: 'relative' }}>
      <SummonPanel host={scripted.host} open onClose={() => {}} />
    </div>,
  );
  // The tests type with userEvent.keyboard, which writes to whatever has the focus. Typing before
  // the input has it would lose the first letters.
  await expect.poll(() => document.activeElement?.getAttribute('data-testid')).toBe('summon-input');
  return screen;
}

const input = page.getByTestId('summon-input');
/**
 * Reads the chips anew at each call and gives an empty list when there are none, so it can be
 * polled.
 */
const whom = () =>
  page
    .getByTestId('summon-to')
    .elements()
    .map((one) => one.textContent);

// The first Enter asks Ben, then fails at Chiara; the second must ask Chiara alone.
test('a press that fails halfway goes on with those who weren’t asked, under the same key', async () => {
  const asks: AskInput[] = [];
  let isDown = true;
  await show(
    twoTeams((one) => {
      // Noted before the throw, so failed attempts are counted too.
      asks.push(one);
      if (isDown && one.toUserId === CHIARA.userId) throw Object.assign(new Error('down'), { status: 503 });
    }),
  );
  await userEvent.keyboard('@ben @ch');
  await expect.element(page.getByRole('option')).toMatchTextContent(/Chiara Conti/);
  await userEvent.keyboard('{Enter}signed offer');
  // The text of a chip is the letters of its avatar run together with the name: "CC" and "Chiara".
  await expect.poll(whom).toEqual(['BOBen', 'CCChiara']);
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText(/^That didn’t go out/)).toBeInTheDocument();
  // The words stay in the line after a failure, which is what lets a bare Enter try again.
  await expect.element(input).toHaveValue('signed offer');
  isDown = false;
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByTestId('summon-answers')).toMatchTextContent(/signed offer/);
  await expect.element(input).toHaveValue('');
  // The answers stay within reach.
  await userEvent.keyboard('{Escape}{Escape}');
  await expect.poll(whom).toEqual([]);
  await page.getByTestId('summon-earlier').click();
  await expect.element(page.getByTestId('summon-answers')).toBeInTheDocument();
  // Three asks from two presses: Ben and Chiara in the first, Chiara once more in the second. A
  // second entry for Ben would mean he was asked twice.
  expect(asks.map(({ toUserId, workspaceId }) => [toUserId, workspaceId])).toEqual([
    ['ben', 'studio'],
    ['chiara', 'firm'],
    ['chiara', 'firm'],
  ]);
  // The repeated ask keeps its request id, so it can be recognised as the same one and not as a
  // new one.
  expect(asks[2]!.clientRequestId).toBe(asks[1]!.clientRequestId);
});

test('whoever opens the panel without a connection can name people as soon as there is one', async () => {
  const scripted = twoTeams(() => {});
  const { workspaces } = scripted.host;
  scripted.host.workspaces = () => Promise.reject(new TypeError('Failed to fetch'));
  await show(scripted);
  await userEvent.keyboard('@ch');
  // Put back before the event is told, because a reload set off by the event would otherwise fail
  // again.
  scripted.host.workspaces = workspaces;
  scripted.host.tell({ type: 'connection', connected: true });
  await expect.element(page.getByRole('option')).toMatchTextContent(/Chiara Conti/);
});

test('a found file goes to those who stand in the line, and a second press only to whom it missed', async () => {
  const rows = [
    sampleRow('Offer.pdf', 'Clients'),
    sampleRow('Offer with salaries.pdf', 'Clients', { sensitive: ['salary'] }),
  ];
  const scripted = twoTeams(() => {}, rows);
  const sent: string[] = [];
  let isDown = true;
  // The throw comes before the push, so the list holds only what went through.
  scripted.mine.send = async ({ ref, to, clientRequestId }) => {
    const { userId } = to as { userId: string };
    if (isDown && userId === 'chiara') throw new Error('down');
    sent.push(`${ref} ${userId}`);
    // A send that resolves settles nothing by itself: useDirectSend waits for a status with a
    // final stage, and without this one the line would stay at "sending".
    scripted.host.tell({ type: 'mine-send-status', status: { clientRequestId, stage: 'sent' } });
  };
  await show(scripted);
  await userEvent.keyboard('@ben @chiara offer');
  // Results come in after the typing, so the row's button has to be waited for.
  const press = async (ref: string) =>
    userEvent.click(await vi.waitUntil(() => document.querySelector(`[data-ref="${ref}"] .sm-row-send`)));
  await press('offer-with-salaries-pdf');
  await expect.element(page.getByText(/private details/)).toBeInTheDocument();
  await page.getByTestId('summon-send-review').click();
  await expect.element(page.getByRole('button', { name: 'Send to Ben and Chiara' })).toBeVisible();
  await userEvent.keyboard('{Escape}');
  // A row with private details stops at the look that is needed first, before mine.send is called.
  // Escape from there must send nothing either.
  expect(sent).toEqual([]);
  await press('offer-pdf');
  await expect.element(page.getByText(/^Sent to Ben, but not to Chiara/)).toBeInTheDocument();
  isDown = false;
  // By key, it is sent from below the list.
  await userEvent.click(input);
  await userEvent.keyboard('{ArrowDown}{ArrowUp}');
  await page.getByRole('button', { name: 'Send it to Ben and Chiara' }).click();
  await expect.element(page.getByText('Sent to Ben and Chiara.')).toBeInTheDocument();
  // Ben is remembered as having this version of the file, so the second press makes an order for
  // Chiara only. The message still names both, as both stand in the line.
  expect(sent).toEqual(['offer-pdf ben', 'offer-pdf chiara']);
  // They have the old one.
  rows[0]!.modifiedAt = new Date().toISOString();
  // The words are changed so that the panel searches again and gets the row with its new time.
  // What people have is remembered by ref and modifiedAt together, so nobody has this version.
  await userEvent.fill(input, 'offer ');
  await userEvent.fill(input, 'offer p');
  await press('offer-pdf');
  // Two sends from before and two for the changed file, one each to Ben and Chiara.
  await expect.poll(() => sent).toHaveLength(4);
});

test('nobody is told to press again for those who can’t get a file', async () => {
  const scripted = twoTeams(() => {}, [sampleRow('Offer.pdf', 'Clients')]);
  scripted.mine.send = async ({ clientRequestId }) => {
    // A "sent" status that names missed people gives the line "most", not "some", because no
    // request failed. Chiara's name comes from the status alone; she isn't in the line.
    const status = { clientRequestId, stage: 'sent', missed: ['Chiara'] } as const;
    scripted.host.tell({ type: 'mine-send-status', status });
  };
  await show(scripted);
  await userEvent.keyboard('@ben offer');
  await userEvent.click(
    await vi.waitUntil(() => document.querySelector('[data-ref="offer-pdf"] .sm-row-send')),
  );
  await expect.element(page.getByText('Sent to Ben. It didn’t reach Chiara.')).toBeInTheDocument();
});

// A send that is holding keeps its round open, so the second file joins the first and one notice
// speaks for both.
test('a second file can be sent while the first is on its way; whoever closes the panel can still take both back', async () => {
  const scripted = twoTeams(() => {}, [sampleRow('Offer.pdf', 'Clients'), sampleRow('Offer 2.pdf', 'Clients')]);
  const ids: string[] = [];
  const undone: string[] = [];
  const tell = (clientRequestId: string, stage: 'holding' | 'failed' | 'stopped') =>
    scripted.host.tell({ type: 'mine-send-status', status: { clientRequestId, stage } });
  scripted.mine.send = async ({ clientRequestId }) => {
    ids.push(clientRequestId);
    tell(clientRequestId, 'holding');
  };
  scripted.mine.undo = async (id) => {
    undone.push(id);
    tell(id, 'stopped');
    return true;
  };
  const screen = await show(scripted);
  await userEvent.keyboard('@ben offer');
  const press = async (ref: string) =>
    userEvent.click(await vi.waitUntil(() => document.querySelector(`[data-ref="${ref}"] .sm-row-send`)));
  await press('offer-pdf');
  await press('offer-2-pdf');
  await expect.poll(() => ids).toHaveLength(2);
  // This takes the panel off the screen. Its cleanup hands the files still on their way to
  // followUnseen, which needs NoticeHost to show anything.
  await screen.rerender(<NoticeHost />);
  await expect.element(page.getByText('2 files go to Ben in a moment')).toBeInTheDocument();
  // It is offered for five seconds only.
  (page.getByRole('button', { name: 'Undo' }).element() as HTMLElement).click();
  // Checked without waiting: one press must have called undo for both requests, in the order they
  // were sent.
  expect(undone).toEqual(ids);
});

// Two ways to find a drive gone are played: first the list already says so, then only the send
// finds out.
test('a file on a drive that is away goes once that is back, unless something else was typed since', async () => {
  const row = sampleRow('Offer.pdf', 'STICK', { drive: 'STICK', away: true });
  const scripted = twoTeams(() => {}, [row]);
  const { host, mine, done, more } = scripted;
  const sent: unknown[] = [];
  let isThere = true;
  // Throws the code that useDirectSend reads as a missing drive. Nothing is noted for such an
  // attempt.
  mine.send = async ({ ref, to }) => {
    if (!isThere) throw Object.assign(new Error('away'), { code: 'DRIVE_OFFLINE' });
    sent.push([ref, to]);
  };
  const comesBack = async () => {
    more.drives = { back: ['STICK'] };
    // The last search is run again with its own words and number, so that the result belongs to
    // what now stands in the input.
    const [, words, seq] = done.findLast(([what]) => what === 'search')!;
    const result = await mine.search(words as string, seq as number);
    host.tell({ type: 'mine-results', result: { ...result, stage: 'refined' } });
    await expect.element(page.getByText('STICK is connected again.')).toBeVisible();
    // Cleared so that later searches don't report the drive as back once more.
    more.drives = {};
  };
  const press = async () =>
    userEvent.click(await vi.waitUntil(() => document.querySelector('[data-ref="offer-pdf"] .sm-row-send')));
  const waits = page.getByText(/isn’t connected. Once it is, Ben will get it.$/);
  await show(scripted);
  await userEvent.keyboard('@ben offer');
  await press();
  await expect.element(waits).toBeVisible();
  await userEvent.fill(input, 'offer p');
  await expect.element(waits).not.toBeInTheDocument();
  await comesBack();
  // Typing took the waiting line away, and a kept press acts only while its own line is still
  // shown.
  expect(sent).toEqual([]);
  // It was pulled out after the files were found.
  row.away = isThere = false;
  await userEvent.fill(input, 'offer');
  await press();
  await expect.element(waits).toBeVisible();
  isThere = true;
  await comesBack();
  // Exactly one entry: the kept press from the first half stays dead, and the attempt that failed
  // was never noted.
  await expect.poll(() => sent).toEqual([['offer-pdf', { userId: 'ben' }]]);
});

test('a face below the line is whom the words go to', async () => {
  const asks: AskInput[] = [];
  await show(twoTeams((one) => asks.push(one)));
  await page.getByRole('group', { name: 'Ask or send to' }).getByRole('button', { name: 'Ben' }).click();
  await userEvent.keyboard('signed offer{Enter}');
  await expect.poll(() => asks).toMatchObject([{ toUserId: 'ben', text: 'signed offer' }]);
});

// The only target has declined, which closes the ask with nobody left and brings up the button.
test('when nobody had it, the same can be asked of somebody else', async () => {
  const scripted = twoTeams(() => {});
  scripted.host.ask = async ({ text }) =>
    sentAsk('a', text, { status: 'DECLINED', targets: [target('t', { ownerId: 'ben', status: 'declined' })] });
  await show(scripted);
  await userEvent.keyboard('@ben signed offer{Enter}');
  await page.getByRole('button', { name: 'Ask someone else' }).click();
  // The words are kept and an "@" is added, which opens the list of people at once. Ben's chip is
  // gone, so he isn't asked again.
  await expect.element(input).toHaveValue('signed offer @');
  await expect.element(page.getByRole('option', { name: /Chiara/ })).toBeVisible();
  expect(whom()).toEqual([]);
});

test('where no files can be searched, the words go to the person’s own computers', async () => {
  const asks: AskInput[] = [];
  const scripted = twoTeams((one) => asks.push(one));
  // Removed before the panel is shown, so it never has a search of files to offer.
  delete scripted.host.mine;
  await show(scripted);
  await userEvent.keyboard('lease');
  await expect.element(page.getByRole('button', { name: 'Ask my computers' })).toBeInTheDocument();
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByTestId('summon-answers')).toBeInTheDocument();
  // No person is named, so the ask goes out with the scope "self".
  expect(asks).toMatchObject([{ scope: 'self', text: 'lease' }]);
});

test('whoever finds nothing and has nobody to ask is led to inviting somebody', async () => {
  const me = person('ada', 'Ada Lindqvist', { isMe: true });
  // No rows and nobody but Ada, so neither a file nor a person can be offered.
  const { host } = scriptedMine([], { people: async () => [me] });
  const onInvite = vi.fn();
  const screen = await render(<SummonPanel host={host} open onClose={() => {}} onInvite={onInvite} />);
  // Filling addresses the input itself, so unlike typing it needn't wait for the focus.
  await input.fill('the lease');
  await page.getByRole('button', { name: 'Invite somebody who has it' }).click();
  expect(onInvite).toHaveBeenCalled();
  // Where the person can't invite, there is no door.
  await screen.rerender(<SummonPanel host={host} open onClose={() => {}} />);
  await expect.element(page.getByTestId('summon-invite')).not.toBeInTheDocument();
});
