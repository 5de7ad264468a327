/*
 * Renders docks in a real browser against a scripted host and checks what the person sees and what
 * the host is told. Some tests mount a single Dock through show, which returns one running list of
 * host calls and screen events; others mount the whole thread screen, where focus, a change of
 * thread and the next ask matter. Most expectations poll, as answers come asynchronously, and they
 * compare the list in full, so that an extra call or a wrong order fails too. Session storage and
 * a registered extension are shared between tests and are reset after each one.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import type { OfferAnswer, OfferCandidate, OfferPlaintext } from '#shared/teammate/records/offers.ts';
import '../../../core/kit/look.css';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { registerExtension } from '../extensions/registry.ts';
import { TeammateThreadScreen } from '../screen/teammate-thread-screen.tsx';
import { candidate, HERE, opened, receivedAsk } from '../scripted/records.ts';
import { scriptedHost } from '../scripted/scripted-host.ts';
import { ScriptedThread } from '../scripted/scripted-thread.tsx';
import type { DockShape } from '../view-model/dock.ts';
import { Dock } from './dock.tsx';

const ASK = receivedAsk('lease', 'the signed lease');
const TARGET = ASK.target.id;
const LEASE = candidate('a', 'Lease.pdf');
const OLD = candidate('b', 'Lease, old.pdf', { score: 0.4 });

const send = page.getByTestId('teammate-send');
const option = (name: string) => page.getByRole('radio', { name, exact: true });

interface Shown {
  rows?: OfferCandidate[];
  offer?: Partial<OfferPlaintext>;
  shape?: DockShape;
  /**
   * Replaces methods of the scripted host. A method given here isn't written to the list of calls,
   * so a test that brings its own decide sees no 'decide' entry and asks the mock instead.
   */
  members?: Partial<TeammateHost>;
  received?: (typeof ASK)[];
  keyBlocked?: boolean;
}

/** Everything that the dock tells the host and the screen, in order. */
async function show({
  rows = [LEASE],
  offer,
  shape = 'choose',
  members,
  received = [ASK],
  keyBlocked = false,
}: Shown) {
  // Each received ask gets the same rows and the same changes to its offer.
  const offers = Object.fromEntries(received.map((ask) => [ask.target.id, opened(ask, rows, offer)]));
  // An answer sheet is shown without any offer, so none is given to the host.
  const host = scriptedHost({ received, offers: shape === 'answer-sheet' ? {} : offers }, members);
  // Screen events go into the host's own list, which keeps their order relative to the host's
  // calls: 'decided' before 'fold', for example.
  const note =
    (name: string) =>
    (...given: unknown[]) =>
      void host.calls.push([name, ...given]);
  const told = { say: note('say'), decided: note('decided') };
  await render(
    <ScriptedThread host={host} env={told}>
      {(env) => {
        // Without an opened offer Dock would show PlainDock first, so nothing is mounted until the
        // offer is there. An answer sheet has no offer and would wait for ever.
        if (shape !== 'answer-sheet' && env.tm.state.offers[TARGET]?.state !== 'opened') return null;
        return <Dock shape={shape} r={ASK} env={env} isNew keyBlocked={keyBlocked} onFold={note('fold')} />;
      }}
    </ScriptedThread>,
  );
  // This is the live array, not a copy: later presses add to it, which is why tests poll it.
  return host.calls;
}

/**
 * Only the first call fails. What later calls give is chained on by the test, as in
 * failing(code).mockResolvedValue('done').
 */
const failing = (code: string) => vi.fn().mockRejectedValueOnce(Object.assign(new Error(code), { code }));

/**
 * Does nothing until a test registers an extension and puts the function that removes it here.
 */
let off = () => {};
afterEach(() => {
  off();
  sessionStorage.clear();
});

// The dock still folds on a stale answer, but the note is undefined, since this file isn't what
// was sent.
test('a file that was answered for elsewhere is told of, and noted without a name', async () => {
  const calls = await show({ members: { decide: async () => 'stale' } });
  await send.click();
  await expect
    .poll(() => calls)
    .toEqual([
      ['say', 'This was already answered on another device.'],
      ['decided', TARGET, 'send', undefined],
      ['fold', TARGET],
    ]);
});

test('what couldn’t be sent can be sent again, and its person hears why', async () => {
  const decide = failing('KEY_CHANGED').mockResolvedValue('done');
  const calls = await show({ members: { decide } });
  await send.click();
  // A failure is said and nothing more: no 'decided' and no 'fold', so the dock stays for the
  // second press.
  await expect.poll(() => calls).toEqual([['say', expect.stringMatching(/new safety code/)]]);
  await expect.element(page.getByTestId('teammate-dock')).not.toHaveAttribute('data-leaving');
  await send.click();
  await expect
    .poll(() => calls.slice(1))
    .toEqual([
      ['decided', TARGET, 'send', { title: 'Lease.pdf', ref: 'a' }],
      ['fold', TARGET],
    ]);
});

test('whoever let such files go without asking hears why this one waits', async () => {
  await show({ offer: { held: 'first-contact' } });
  await expect
    .element(page.getByText(/would have gone by itself, but \S+ asks from a new device/))
    .toBeVisible();
});

// Starting from Lease, one step down picks the second of three rows. Two steps up pass the first
// and come round to the last, Plan.
test('by keyboard: down to the other file, several of them, and away', async () => {
  const calls = await show({ shape: 'options', rows: [LEASE, OLD, candidate('c', 'Plan.pdf')] });
  await option('Lease').click();
  await userEvent.keyboard('{ArrowDown}');
  await expect.element(option('Lease, old')).toBeChecked();
  await userEvent.keyboard('{ArrowUp}{ArrowUp}');
  await expect.element(option('Plan')).toHaveFocus();
  const otherWords = page.getByRole('button', { name: 'Use other words' });
  await otherWords.click();
  // Escape closes just the field for words and gives the focus back to its button. The full list
  // of calls at the end shows that it didn't fold the dock.
  await userEvent.keyboard('{Escape}');
  await expect.element(otherWords).toHaveFocus();
  await page.getByRole('button', { name: 'Send several' }).click();
  await page.getByRole('checkbox', { name: 'Lease', exact: true }).click();
  // Plan was the single choice and is carried over as a tick when several are turned on, so
  // ticking Lease makes two. The refs go in the order of the rows, a before c, not in the order of
  // ticking.
  await expect.element(send).toHaveTextContent('Send 2 files to Ben');
  await send.click();
  await expect
    .poll(() => calls)
    .toEqual([
      ['decideMany', TARGET, ['a', 'c'], 'option'],
      ['decided', TARGET, 'send', { title: '2 files: Lease.pdf, Plan.pdf' }],
      ['fold', TARGET],
    ]);
});

test('from the cards to the whole list, where the card’s file is picked', async () => {
  const calls = await show({ rows: [LEASE, OLD] });
  await expect.element(page.getByTestId('teammate-review-card')).toBeVisible();
  // The key does what the button for the whole list does. The dock then takes the keyboard, so the
  // card's file is both picked and focused.
  await userEvent.keyboard('l');
  await expect.element(option('Lease')).toBeChecked();
  await expect.element(option('Lease')).toHaveFocus();
  await page.getByRole('button', { name: 'Don’t send' }).click();
  await expect.poll(() => calls.at(0)).toEqual(['decide', 'decline', TARGET]);
});

// The first dock is 'choose' in both cases; only the second one takes the shape under test. Both
// ways of sending must clear the time.
test.each(['choose', 'notfound'] as const)(
  'a time that was given to a file which then didn’t go holds back no other (%s)',
  async (shape) => {
    // One mock serves both docks: its single failure is used up by the first, and the second one's
    // send succeeds.
    const decide = failing('unreachable').mockResolvedValue('done');
    const members = { decide };
    const calls = await show({ rows: [LEASE, OLD], members });
    await page.getByRole('group', { name: 'Send later' }).getByRole('button').first().click();
    await expect.poll(() => calls.at(-1)?.[0]).toBe('say');
    // Takes down the first dock but leaves session storage alone, as a person would who comes back
    // in the same session.
    await cleanup();
    const next = await show({ shape, rows: [LEASE, OLD], members });
    if (shape === 'choose') await userEvent.keyboard('l');
    await option('Lease, old').click();
    await send.click();
    await expect.poll(() => next.at(-1)?.[0]).toBe('fold');
    // The null is the point: the send without a time has to overwrite the one set before the
    // failed attempt.
    expect(next).toContainEqual(['schedule', TARGET, null]);
  },
);

test('the newest of the same person’s asks for a file gets it, the others are closed one by one', async () => {
  // The first gets a time one hour ago (-1 × 3,600,000 ms) and the second one an hour ahead, so
  // the second is the newest whatever the order of the list.
  const [older, newer] = ['older', 'newer'].map((id, at) =>
    receivedAsk(id, 'the signed lease', {
      createdAt: new Date(Date.now() + (at ? 1 : -1) * 3_600_000).toISOString(),
    }),
  ) as [typeof ASK, typeof ASK];
  off = registerExtension('test', { repeatAsks: () => [older, newer] });
  // The answers follow the order of the calls: sending to newer succeeds, closing older fails,
  // closing the ask in the dock succeeds.
  const decide = vi
    .fn()
    .mockResolvedValueOnce('done')
    .mockRejectedValueOnce(new Error('gone'))
    .mockResolvedValue('done');
  const calls = await show({ received: [ASK, older, newer], members: { decide } });
  await send.click();
  // Older is missing here because its closing failed. The dock folds for its own target although
  // the file went to another one.
  await expect
    .poll(() => calls)
    .toEqual([
      ['decided', 'newer-target', 'send', { title: 'Lease.pdf', ref: 'a' }],
      ['decided', TARGET, 'decline'],
      ['fold', TARGET],
    ]);
  // The mock shows what the list of calls can't: older was tried, and its failure didn't stop the
  // one after it.
  expect(decide.mock.calls.map(([{ id }, decision]) => [id, decision])).toEqual([
    ['newer', 'send'],
    ['older', 'decline'],
    ['lease', 'decline'],
  ]);
});

test('where nothing fits, a file goes only when it is picked, and a second press takes it back', async () => {
  const calls = await show({ shape: 'notfound', rows: [LEASE, OLD], offer: { decision: 'none' } });
  await expect.element(send).toBeDisabled();
  await option('Lease').click();
  // The second press on the same row takes the pick back, so the button is disabled again.
  await option('Lease').click();
  await expect.element(send).toBeDisabled();
  await option('Lease, old').click();
  await send.click();
  await expect
    .poll(() => calls)
    .toEqual([
      ['decide', 'send', TARGET, 'b'],
      ['decided', TARGET, 'send', { title: 'Lease, old.pdf', ref: 'b' }],
      ['fold', TARGET],
    ]);
});

// Sixty rows are far more than fit in sight. Fewer than 40 reads at first, and more after
// scrolling to the last row, show that reading follows what is visible.
test('of a long list only the files that are in sight are read', async () => {
  const candidateFile = vi.fn(async () => null);
  const rows = Array.from({ length: 60 }, (_, at) => candidate(`r${at}`, `Lease ${at}.pdf`));
  await show({ shape: 'options', rows, members: { candidateFile } });
  await expect.poll(() => candidateFile.mock.calls.length).toBeGreaterThan(0);
  // The count is taken once, before scrolling, as the mark that the later count must pass.
  const first = candidateFile.mock.calls.length;
  expect(first).toBeLessThan(40);
  option('Lease 59').element().scrollIntoView();
  await expect.poll(() => candidateFile.mock.calls.length).toBeGreaterThan(first);
});

test('the second press of a double click sends nothing of the next request', async () => {
  const next = receivedAsk('plan', 'the floor plan');
  const offers = { [TARGET]: opened(ASK, [LEASE]), 'plan-target': opened(next, [candidate('c', 'Plan.pdf')]) };
  const host = scriptedHost({ received: [ASK, next], offers });
  await page.viewport(1000, 700);
  await render(<TeammateThreadScreen host={host} />);
  // At once when the next dock stands there: a busy computer would let the time of a double click pass.
  const pressed = vi.fn();
  // Plan is in the second ask only, so its option shows that the next dock has come. The observer
  // is disconnected before it presses, otherwise changes caused by the press could set it off
  // again.
  const appeared = new MutationObserver(() => {
    if (!option('Plan').elements().length) return;
    appeared.disconnect();
    // A detail of 2 marks the second press of a double click. dispatchEvent returns false when a
    // handler has prevented the event, and that is what is recorded.
    pressed(
      send.element().dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true, detail: 2 })),
    );
  });
  appeared.observe(document.body, { childList: true, subtree: true });
  await send.click();
  await expect.poll(() => pressed.mock.calls).toEqual([[false]]);
  await expect.element(send).not.toHaveAttribute('aria-busy');
  // Looked at only after the button is no longer busy. A single entry means that Plan wasn't sent
  // along with Lease.
  expect(host.calls).toEqual([['decide', 'send', TARGET, 'a']]);
});

test('the second press of a double click does nothing with what has come in place of the first', async () => {
  await page.viewport(390, 700);
  const calls = await show({ shape: 'options', rows: [LEASE, OLD, candidate('c', 'Plan.pdf')] });
  // "It isn’t here" moves there.
  await userEvent.dblClick(page.getByRole('button', { name: 'Send several' }));
  // The first press has turned the options into checkboxes; the empty list shows that the second
  // one answered nothing.
  await expect.element(page.getByRole('checkbox', { name: 'Lease', exact: true })).toBeVisible();
  expect(calls).toEqual([]);
});

// June is unticked once and has to stay so through three changes: another thread and back, the
// screen taken down and put up again, and finally the sending itself.
test('a file that was left out stays here, also after a look at another thread and when the offer is read anew', async () => {
  const rows = ['May', 'June', 'July'].map((month) =>
    candidate(month, `${month}.pdf`, { group: month, preselect: true }),
  );
  const many = { ...ASK, parsed: { ...ASK.parsed, shape: 'set' as const } };
  const offers = { [TARGET]: opened(many, rows, { decision: 'set' }) };
  const host = scriptedHost({ received: [many], offers });
  await page.viewport(1000, 700);
  const screen = await render(<TeammateThreadScreen host={host} />);
  const june = page.getByRole('checkbox', { name: 'June', exact: true });
  await june.click();
  await expect.element(june).not.toBeChecked();
  await page.getByText('Chiara Conti').first().click();
  await expect.element(june).not.toBeInTheDocument();
  await page.getByText('Ben Okafor').first().click();
  await expect.element(june).not.toBeChecked();
  // The same host is used again, so only the screen starts from nothing and the pick has to come
  // from what was kept.
  await screen.unmount();
  const after = await render(<TeammateThreadScreen host={host} />);
  await expect.element(june).not.toBeChecked();
  await send.click();
  await expect.poll(() => host.calls).toEqual([['decideMany', TARGET, ['May', 'July'], 'item']]);
  // Once they couldn't go, nothing is picked in advance.
  await after.unmount();
  // The offer is the same as before; only the failed send on the target differs. That alone must
  // keep May from being ticked in advance.
  const sendFailed = { agentDeviceId: 'x', reason: 'gone' } as const;
  const again = { ...many, target: { ...many.target, sendFailed } };
  await render(<TeammateThreadScreen host={scriptedHost({ received: [again], offers })} />);
  await expect.element(june).toBeVisible();
  await expect.element(page.getByRole('checkbox', { name: 'May', exact: true })).not.toBeChecked();
});

test('whoever answers by key goes on writing below; an answer under way is not given twice', async () => {
  // Replaced as soon as decide is called, so the test holds the answer open and chooses when it
  // arrives. Calling it earlier would do nothing.
  let end = (_: 'done') => {};
  const decide = vi.fn(() => new Promise<'done'>((resolve) => (end = resolve)));
  const host = scriptedHost({ received: [ASK], offers: { [TARGET]: opened(ASK, [LEASE]) } }, { decide });
  await page.viewport(1000, 700);
  await render(<TeammateThreadScreen host={host} />);
  await expect.element(send).toBeEnabled();
  (send.element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  await page.getByText('Chiara Conti').first().click();
  await page.getByText('Ben Okafor').first().click();
  // Being busy has to outlast the change of thread, otherwise the second Enter would send the file
  // again.
  await expect.element(send).toHaveAttribute('aria-busy', 'true');
  (send.element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  end('done');
  await expect.element(send).not.toBeInTheDocument();
  // After the person's own answer the dock goes and the focus moves to the line below.
  await expect.element(page.getByTestId('teammate-need')).toHaveFocus();
  expect(decide).toHaveBeenCalledOnce();
});

test('after an answer by mouse, too, what is typed next stands in the line below', async () => {
  const host = scriptedHost({ received: [ASK], offers: { [TARGET]: opened(ASK, [LEASE, OLD]) } });
  await page.viewport(1000, 700);
  await render(<TeammateThreadScreen host={host} />);
  await page.getByRole('button', { name: 'Don’t send' }).click();
  await expect.element(page.getByTestId('teammate-dock')).not.toBeInTheDocument();
  await expect.element(page.getByTestId('teammate-need')).toHaveFocus();
});

// Here the dock goes through no act of the person's, unlike in the two tests before, so the focus
// must not move to the line below.
test('the rest of words for one’s own search doesn’t land in the line to the asker', async () => {
  const offers = { [TARGET]: opened(ASK, []) };
  const host = scriptedHost({ received: [ASK], offers }, { lookAgain: async () => ({ at: '' }) });
  await page.viewport(1000, 700);
  await render(<TeammateThreadScreen host={host} />);
  await page.getByRole('button', { name: 'Use other words' }).click();
  await expect.element(page.getByTestId('teammate-look-words')).toHaveFocus();
  await userEvent.keyboard('rental ');
  // Another device has decided.
  const target = { ...ASK.target, status: 'DECLINED' as const, decidedAt: new Date().toISOString() };
  // The new record has the same target, now declined, which takes the dock away while the person
  // is still typing.
  host.change({ received: [{ ...ASK, target }] });
  await expect.element(page.getByTestId('teammate-dock')).not.toBeInTheDocument();
  // These keys come after the field has gone. If the line below had taken the focus, 'agreement'
  // would stand in a message to the asker.
  await userEvent.keyboard('agreement');
  await expect.element(page.getByTestId('teammate-need')).toHaveValue('');
});

// A file is picked, so the blocked key is the only thing left that can disable the button.
test('nothing goes to a device whose new key isn’t accepted', async () => {
  await show({ shape: 'notfound', rows: [LEASE], keyBlocked: true });
  await option('Lease').click();
  await expect.element(send).toBeDisabled();
  await expect.element(page.getByText(/new safety code/)).toBeVisible();
});

/**
 * The span counts characters in context, with the end left out: 'EIN ' takes 0 to 3, and the ten
 * characters of the number take 4 to 13, hence [4, 14].
 */
const EIN: OfferAnswer = {
  aref: 'a1',
  fieldId: 'us.ein',
  value: '12-3456789',
  ref: 'a',
  sourceName: 'W-9.pdf',
  context: 'EIN 12-3456789',
  span: [4, 14],
  agreeing: 1,
};

test('a number goes as its owner has put it right, without its file’s name, and isn’t noted anywhere', async () => {
  const calls = await show({ shape: 'number', offer: { fieldAsk: { field: 'us.ein' }, answers: [EIN] } });
  await page.getByRole('button', { name: 'Correct it' }).click();
  // An emptied field disables sending, so a correction can't go out blank.
  const field = page.getByTestId('teammate-answer-edit');
  await field.fill('');
  await expect.element(send).toBeDisabled();
  await field.fill('98 7654321');
  await page.getByRole('switch').click();
  await send.click();
  // The space typed in '98 7654321' becomes the dash of '98-7654321'. The note names only the kind
  // of number: neither the value, nor a title, nor a ref.
  await expect
    .poll(() => calls)
    .toEqual([
      ['decide', 'send', TARGET, 'a', { aref: 'a1', edited: '98-7654321', hideName: true }],
      ['decided', TARGET, 'send', { number: 'the tax number (EIN)' }],
      ['fold', TARGET],
    ]);
});

test('the file in which a number stands can go in its place, and be looked at where it lies', async () => {
  const view = vi.fn(async () => {});
  const mine = { view, search: vi.fn(), thumbnail: vi.fn() };
  // The part before the colon tells which computer holds the file. Only this ref has the one of
  // this computer.
  const here = { ...EIN, ref: `${HERE}:w9` };
  const answers = [
    here,
    { ...EIN, aref: 'a2', value: '98-7654321', sourceName: 'Old W-9.pdf', ref: 'elsewhere:w9' },
  ];
  const calls = await show({
    shape: 'number',
    members: { mine },
    offer: { fieldAsk: { field: 'us.ein' }, answers },
  });
  // A file on another computer can't be opened from here, so its name is no button. That also
  // leaves a single match for 'W-9.pdf', which would fit inside the longer name too.
  await expect.element(page.getByRole('button', { name: 'Old W-9.pdf' })).not.toBeInTheDocument();
  await page.getByRole('button', { name: 'W-9.pdf' }).click();
  // The ref is handed over without its computer: 'w9'.
  expect(view).toHaveBeenCalledWith('w9');
  await page.getByRole('button', { name: 'Send a file instead' }).click();
  await send.click();
  // Now the file of the offer's row goes, and the call has no aref or edited value with it.
  await expect.poll(() => calls[0]).toEqual(['decide', 'send', TARGET, 'a']);
});

test('without a computer that searches, files are picked by hand; what was ended needs no words', async () => {
  const tooMany = Object.assign(new Error('wait'), {
    data: { error: 'TooManyNewDevices', retryAfterSeconds: 600 },
  });
  // Three presses, three results: stopped, refused for too many new devices, then sent. The mock
  // is shared by both docks, but the first one never presses send.
  const sendChosenFiles = failing('STOPPED').mockRejectedValueOnce(tooMany).mockResolvedValue(undefined);
  await show({ shape: 'answer-sheet', members: { sendChosenFiles } });
  const files = ['Lease.pdf', 'Plan.pdf'].map((name) => new File(['x'], name));
  const picker = document.querySelector<HTMLInputElement>('input[type="file"]')!;
  await userEvent.upload(picker, files);
  await expect.element(send).toHaveTextContent('Send 2 files to Ben');
  // The person looks at another thread, and comes back.
  await cleanup();
  const calls = await show({ shape: 'answer-sheet', members: { sendChosenFiles } });
  await expect.element(send).toHaveTextContent('Send 2 files to Ben');
  await send.click();
  await expect.poll(() => sendChosenFiles).toHaveBeenCalledOnce();
  await expect.element(send).not.toHaveAttribute('aria-busy');
  // Stopping was the person's own doing, so nothing is said, and the dock stays ready for another
  // press.
  expect(calls).toEqual([]);
  await send.click();
  // Emptying the list while reading it lets the last check start from nothing. The wait of 600
  // seconds is told as a time of day, not as a number of seconds.
  await expect
    .poll(() => calls.splice(0))
    .toEqual([['say', expect.stringMatching(/^Too many new devices .* at \d/)]]);
  await send.click();
  await expect
    .poll(() => calls)
    .toEqual([
      ['decided', TARGET, 'send', { title: '2 files: Lease.pdf, Plan.pdf' }],
      ['fold', TARGET],
    ]);
});
