// "Send the lease to Ben", Enter, Enter: the right file goes to the right person, or nothing does.
import { afterEach, beforeEach, expect, test } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../../../core/kit/look.css';
import type { ShareBridge } from '#shared/shell/summon-bridge.ts';
import type { MineHost } from '#shared/teammate/records/mine.ts';
import type { OwnSend, OwnSendStatus, UnsentFile } from '#shared/teammate/records/own-sends.ts';
import { session } from '../../../../core/session/session.ts';
import { localJournalStore, readAll, setJournal } from '../../../model/stores/send-journal.ts';
import { BEN, person } from '../../../thread/scripted/records.ts';
import { SummonPanel } from '../../panel/summon-panel.tsx';
import { sampleRow } from '../../scripted/sample-rows.ts';
import { type ScriptedMine, scriptedMine } from '../../scripted/scripted-mine.ts';

/**
 * Two files answer to “lease”, and the third is marked sensitive and so needs a second look. The
 * expected refs are the names in lower case with hyphens, as in lease-of-the-van-pdf.
 */
const ROWS = [
  sampleRow('Lease Harbour Street.pdf', 'Flat'),
  sampleRow('Lease of the van.pdf', 'Van'),
  sampleRow('Salaries.xlsx', 'Office', { sensitive: ['salary'] }),
];
let scripted: ScriptedMine;
/**
 * Orders that the fake send has accepted, in their order. A refused one never gets here, so an
 * empty list proves that nothing went.
 */
let sent: OwnSend[];
/**
 * Read when the panel asks for people, so a test has to set it before it calls show.
 */
let people = [BEN];

beforeEach(() => {
  sent = [];
  people = [BEN];
});
// The tests share one page, and what one of them has stored would otherwise meet the next.
afterEach(() => localStorage.clear());

/**
 * Replaces the fake’s send, undo and, if given, unsent before the panel is rendered, so that the
 * panel never meets the defaults. Without share there is no bridge to the system, and so no
 * contacts and no other ways to send.
 */
async function show(unsent?: MineHost['unsent'], share?: ShareBridge): Promise<void> {
  scripted = scriptedMine(ROWS, {
    workspaces: async () => [{ id: 'studio', name: 'Studio', kind: 'STANDARD', enabled: true }],
    people: async () => [person('ada', 'Ada Lindqvist', { isMe: true }), ...people],
  });
  scripted.mine.send = async (order) => {
    // Stands in for the check on the sending side: a salaries file is refused until the order is
    // confirmed. It throws before the order is recorded, so a first press leaves sent as it was.
    if (!order.confirmed && order.ref.startsWith('salaries'))
      throw Object.assign(new Error(), { code: 'NEEDS_CONFIRM' });
    // Has to come before the news, because tell speaks of the last order in this list.
    sent.push(order);
    // Holding is no final stage: the request counts as under way until a test tells of its end.
    tell('holding');
  };
  if (unsent) scripted.mine.unsent = unsent;
  scripted.mine.undo = async () => {
    tell('stopped');
    return true;
  };
  await page.viewport(900, 700);
  await render(
    <div style={{ height: 680, position: 'relative' }}>
      <SummonPanel host={scripted.host} open share={share} onClose={() => {}} />
    </div>,
  );
  // Keys go to whatever has the focus, so typing has to wait until the input has it.
  await expect.poll(() => document.activeElement?.getAttribute('data-testid')).toBe('summon-input');
}

/**
 * Speaks of the newest order alone and needs at least one. After a second send, news for the first
 * can no longer be told this way.
 */
function tell(stage: OwnSendStatus['stage']): void {
  const { clientRequestId } = sent.at(-1)!;
  scripted.host.tell({ type: 'mine-send-status', status: { clientRequestId, stage } });
}

/**
 * A locator looks for its element at each use, so these two can be made before anything is
 * rendered.
 */
const line = page.getByTestId('summon-input');
const card = page.getByTestId('summon-card');
/** A card or a question that has just come takes no press until somebody can have read it, and its button says so. */
const read = (testId: string) => expect.element(page.getByTestId(testId)).not.toHaveAttribute('aria-disabled');
/**
 * Enter that comes before the files opens a card which has to be read first, and the answer to the last letter ends a choice among those
 * that came before it.
 */
async function findLease(): Promise<void> {
  // An answered query isn’t yet a drawn list: first the search for “lease” must have been made,
  // then its two rows must be there, and then a frame must have passed so that the page has
  // settled before the next key.
  await expect.poll(() => scripted.done.some(([, query]) => query === 'lease')).toBe(true);
  await expect.poll(() => page.getByRole('option').elements().length).toBe(2);
  await new Promise((painted) => requestAnimationFrame(() => setTimeout(painted)));
}
/** Enter in the moment in which the warning appears: nobody has read it yet. */
function pressWithWarning(): Promise<void> {
  // Has to be called before the keys that raise the warning, and awaited after them. The observer
  // runs right after the change to the page, long before a polling check would notice it, which is
  // what makes the press too early.
  return new Promise((pressed) => {
    const warned = new MutationObserver(() => {
      if (!document.querySelector('[role="alert"]')) return;
      // One press is enough; going on would press again at each later change while the warning
      // stands.
      warned.disconnect();
      const { activeElement: place } = document;
      const key = new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true });
      // A keydown made by a script doesn’t set off a button as a real Enter does, so a focused
      // button is clicked instead. Elsewhere the event itself is sent and bubbles up to the
      // handlers.
      if (place instanceof HTMLButtonElement) place.click();
      else place!.dispatchEvent(key);
      pressed();
    });
    warned.observe(document.body, { childList: true, subtree: true });
  });
}
/**
 * The recipient is the first value in the order’s “to”, so { userId: 'ben' } with the ref plan
 * reads “plan ben”.
 */
const refs = () => sent.map(({ ref, to }) => `${ref} ${Object.values(to)[0]}`);

test('a sentence sends the file that its card shows, which can be taken back, and sent again', async () => {
  await show();
  await userEvent.keyboard('send the lease to Ben');
  // Plain words and gaps carry no mark, so the two marks are the parts of the sentence that were
  // understood as something.
  await expect.poll(() => document.querySelectorAll('.sm-mirror [data-k]').length).toBe(2);
  await findLease();
  await userEvent.keyboard('{Enter}');
  await expect.element(card).toBeVisible();
  await expect.element(card).toMatchTextContent(/Ben Okafor.*Lease Harbour Street\.pdf/);
  // The first Enter opens the card and must not send by itself.
  expect(sent).toEqual([]);
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('Ben Okafor: on its way…')).toBeInTheDocument();
  expect(refs()).toEqual(['lease-harbour-street-pdf ben']);
  await page.getByTestId('summon-undo').click();
  await expect.element(page.getByText('Ben Okafor: taken back')).toBeInTheDocument();
  // The next Enter is typed without a click, so it depends on the focus having come back from the
  // undo button to the line.
  await expect.element(line).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(card).toBeInTheDocument();
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => sent.length).toBe(2);
  // Goes to the second order, since the first was taken back.
  tell('sent');
  await expect.element(page.getByText('Ben Okafor: sent')).toBeInTheDocument();
  // Typing on makes it another sentence, and the message about the old one must go.
  await userEvent.keyboard(' now');
  await expect.element(page.getByText('Ben Okafor: sent')).not.toBeInTheDocument();
});

test('Enter that is pressed twice for want of an answer opens one card, which is gone once it has sent', async () => {
  // Holds the answers back: each question to the memory waits here until the test lets it through.
  const asked: (() => void)[] = [];
  const share = {
    memory: () => new Promise((answer) => asked.push(() => answer({}))),
    contacts: { status: async () => 'unavailable', find: async () => [] },
    services: async () => [],
  };
  await show(undefined, share as unknown as ShareBridge);
  await userEvent.keyboard('send the lease to Ben');
  await findLease();
  // Both presses fall into the time in which the memory hasn’t answered.
  await userEvent.keyboard('{Enter}{Enter}');
  // Answers the first question alone, so that any other stays open until the file has gone.
  asked.shift()!();
  await expect.element(card).toBeVisible();
  await userEvent.keyboard('{Enter}');
  await expect.poll(refs).toEqual(['lease-harbour-street-pdf ben']);
  for (const answer of asked) answer();
  // A late answer could open a second card after a while. Looking at once would pass too early, so
  // the test gives it half a second.
  await new Promise((resolve) => setTimeout(resolve, 500));
  await expect.element(card).not.toBeInTheDocument();
});

test('several files go to those who are picked by a few letters each', async () => {
  people = [BEN, person('chiara', 'Chiara Conti'), person('zoe', 'Zoë Ång')];
  await show();
  await userEvent.keyboard('lease');
  await findLease();
  await userEvent.keyboard('{ArrowDown}{ArrowUp}{Shift>}{ArrowDown}{/Shift}');
  await page.getByRole('button', { name: 'Send 2 files…' }).click();
  const whom = page.getByTestId('summon-recipient');
  await expect.element(whom).toHaveFocus();
  // Letters without their marks are enough: “ang” finds Zoë Ång.
  await userEvent.keyboard('ang{Enter}');
  // Here the beginning of a name will do, unlike in a sentence, where “be” would match nobody.
  await userEvent.keyboard('be{Enter}');
  await expect.element(page.getByRole('button', { name: 'Send to Ben and Zoë' })).toBeVisible();
  // Enter in the line above opens none of the files behind the list.
  await line.click();
  // With recipients chosen, this Enter leads back to their field. It must neither open a file nor
  // send; the next one sends.
  await userEvent.keyboard('{Enter}');
  await expect.element(whom).toHaveFocus();
  expect(scripted.done.some(([what]) => what === 'view')).toBe(false);
  await userEvent.keyboard('{Enter}');
  // Two files for two people make four orders. They are sorted because the order in which they go
  // isn’t what is tested.
  await expect
    .poll(() => refs().sort())
    .toEqual([
      'lease-harbour-street-pdf ben',
      'lease-harbour-street-pdf zoe',
      'lease-of-the-van-pdf ben',
      'lease-of-the-van-pdf zoe',
    ]);
  await expect.element(line).toHaveFocus();
});

test('all files are picked by one key, and of two Bens, letters and Enter pick neither', async () => {
  people = [BEN, person('ben2', 'Ben Smit')];
  await show();
  await expect.poll(() => page.getByRole('option').elements().length).toBe(3);
  await userEvent.keyboard('{Control>}a{/Control}');
  await page.getByRole('button', { name: 'Send 3 files…' }).click();
  // With one Ben, these keys would pick him and send. With two, neither press may decide between
  // them.
  await userEvent.keyboard('ben{Enter}{Enter}');
  await expect.element(page.getByText('Which ben?')).toBeVisible();
  expect(page.getByTestId('summon-sendto-go')).toBeDisabled();
  // The arrows single out the second Ben, and Enter then picks that row and nobody else.
  await userEvent.keyboard('{ArrowDown}{ArrowRight}{Enter}');
  await expect.element(page.getByRole('button', { name: 'Send to Ben Smit' })).toBeVisible();
  expect(sent).toEqual([]);
});

test('a private file is looked at twice, by keys alone', async () => {
  await show();
  await userEvent.keyboard('salaries');
  await expect.element(page.getByRole('option')).toMatchTextContent(/Salaries/);
  await userEvent.keyboard('{ArrowDown}{ContextMenu}');
  await page.getByRole('menuitem', { name: 'Send', exact: true }).click();
  // Set up before the keys, since the second Enter below already raises the warning.
  const pressed = pressWithWarning();
  // The first Enter picks Ben, the second asks to send and is met by the warning.
  await userEvent.keyboard('ben{Enter}{Enter}');
  await pressed;
  await expect.element(page.getByRole('alert')).toMatchTextContent(/private details/);
  // The early press has been let go by. From here on a press counts, so what follows tests the
  // repeated key and not the delay.
  await read('summon-sendto-go');
  // The key is still held down.
  const held = { type: 'keyDown', key: 'Enter', code: 'Enter', text: '\r', windowsVirtualKeyCode: 13 } as const;
  // Sent through the browser’s own protocol so that it arrives as a real repeat of a held key.
  // Such a repeat must not pass as a second decision.
  await cdp().send('Input.dispatchKeyEvent', { ...held, autoRepeat: true });
  expect(sent).toEqual([]);
  await userEvent.keyboard('{Enter}');
  // The fake accepts salaries only when confirmed, so its arrival shows that the confirmation was
  // passed on.
  await expect.poll(refs).toEqual(['salaries-xlsx ben']);
});

test('everything that was asked for goes, however little of it is on the screen', async () => {
  await show();
  const all = Array.from({ length: 250 }, (_, n) => sampleRow(`Lease ${n}.pdf`, 'Flat'));
  scripted.more = { allOf: true };
  const facts = { possible: 0, held: 0, possibleBytes: 0, kinds: { pdf: 250 }, complete: true, ms: 1 };
  scripted.mine.all = async () => ({ key: 'set', sure: 250, bytes: 9e6, ...facts });
  // Hands out real slices, so the whole set is complete only if the reader goes on until it has
  // all 250.
  scripted.mine.allPage = async (_key, _which, from, limit) => ({
    rows: all.slice(from, from + limit),
    total: 250,
  });
  await userEvent.keyboard('lease');
  await page.getByTestId('summon-whole').click();
  await page.getByTestId('summon-send-whole').click();
  await userEvent.keyboard('be{Enter}{Enter}');
  // Counts different pairs of file and recipient, so a file that went twice couldn’t hide one that
  // was left out.
  await expect.poll(() => new Set(refs()).size).toBe(250);
  const stopped: string[] = [];
  scripted.mine.stop = async (id) => void stopped.push(id);
  // Moves the last order alone to another stage; the other 249 are still holding. Stop has to
  // reach both kinds, as none of them is over.
  tell('sending');
  await page.getByTestId('summon-stop').click();
  expect(stopped).toHaveLength(250);
});

test('what is taken out of everything that was asked for stays', async () => {
  await show();
  const all = Array.from({ length: 12 }, (_, n) => sampleRow(`Lease ${n}.pdf`, 'Flat'));
  scripted.more = { allOf: true };
  const facts = { possible: 0, held: 0, possibleBytes: 0, kinds: { pdf: 12 }, complete: true, ms: 1 };
  scripted.mine.all = async () => ({ key: 'set', sure: 12, bytes: 9e6, ...facts });
  // Ignores the range that is asked for, since twelve files are given as one page.
  scripted.mine.allPage = async () => ({ rows: all, total: 12 });
  await userEvent.keyboard('lease');
  await page.getByTestId('summon-whole').click();
  // The dot in the second pattern matters: without it, Lease 10 and Lease 11 would match as well.
  const [first, second] = [/^Lease 0/, /^Lease 1\./].map((name) => page.getByRole('option', { name }));
  await expect.element(first!).toHaveAttribute('aria-selected', 'true');
  // Space takes out the first file, and after one step down, the second too.
  await userEvent.keyboard(' {ArrowDown} ');
  await expect.element(first!).toHaveAttribute('aria-selected', 'false');
  await expect.element(second!).toHaveAttribute('aria-selected', 'false');
  // Puts the second file back, so 12 less 1 leaves the 11 that the button names.
  await userEvent.keyboard(' ');
  await expect.element(second!).toHaveAttribute('aria-selected', 'true');
  await page.getByRole('button', { name: 'Send 11 files…' }).click();
  await userEvent.keyboard('be{Enter}{Enter}');
  await expect.poll(() => new Set(refs()).size).toBe(11);
  expect(refs()).not.toContain('lease-0-pdf ben');
});

test('of several files, the one that has failed goes once more by a press', async () => {
  await show();
  await userEvent.keyboard('lease');
  await findLease();
  await userEvent.keyboard('{ArrowDown}{ArrowUp}{Shift>}{ArrowDown}{/Shift}');
  await page.getByRole('button', { name: 'Send 2 files…' }).click();
  await userEvent.keyboard('be{Enter}{Enter}');
  await expect.poll(() => sent.length).toBe(2);
  const [first, last] = sent;
  // Unlike tell, speaks of the order it is given, so that the two files can end differently.
  const told = (order: OwnSend, stage: OwnSendStatus['stage']) =>
    scripted.host.tell({
      type: 'mine-send-status',
      status: { clientRequestId: order.clientRequestId, stage },
    });
  told(first!, 'sent');
  // One file is still going, and a retry is offered only once nothing is.
  expect(page.getByTestId('summon-send-again').elements()).toEqual([]);
  told(last!, 'failed');
  await page.getByTestId('summon-send-again').click();
  // The failed file goes again as a third order; the one that arrived isn’t repeated.
  await expect.poll(() => sent.map(({ ref }) => ref)).toEqual([first!.ref, last!.ref, last!.ref]);
  // The newest order is the retry, so this news completes the set.
  tell('sent');
  await expect.element(page.getByText('Ben: sent')).toBeInTheDocument();
});

test('Enter before the files waits for those of this very sentence; whoever types on has sent nothing', async () => {
  await show();
  await userEvent.keyboard('send the lease to Ben');
  await findLease();
  await userEvent.keyboard('{ArrowDown}{ArrowUp}{Shift>}{ArrowDown}{/Shift}{Enter}');
  // Rows that were picked in the list take the place of the single file that a sentence would send
  // by default.
  await expect.poll(() => card.element().querySelectorAll(':checked').length).toBe(2);
  await userEvent.fill(line, 'send the salaries to Be');
  await expect.element(page.getByRole('option')).toMatchTextContent(/Salaries/);
  // From here the fake holds its answers back, so the next Enter comes before the files do.
  const go = scripted.hold();
  await userEvent.fill(line, 'send the van to Ben');
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => scripted.done.some(([, query]) => query === 'van')).toBe(true);
  // The rows still known belong to the sentence about salaries. A card now would offer the wrong
  // file.
  expect(card.elements()).toEqual([]);
  go();
  await expect.element(card).toMatchTextContent(/Lease of the van/);
  // One more letter changes the recipient’s name, so the open card no longer fits the sentence and
  // has to close.
  await userEvent.keyboard(' O');
  await expect.poll(() => card.elements()).toEqual([]);
  expect(sent).toEqual([]);
});

test('a private file goes only after a second look, and of two Bens only the chosen one gets it', async () => {
  people = [BEN, person('ben2', 'Ben Smit')];
  await show();
  await userEvent.keyboard('send the salaries to Ben{Enter}');
  await expect.element(card).toMatchTextContent(/Which Ben/);
  // In the question between namesakes, Enter chooses nobody; a number does, and 2 stands for the
  // second one listed.
  await userEvent.keyboard('{Enter}');
  await userEvent.keyboard('2');
  await expect.element(card).toMatchTextContent(/Ben Smit.*Salaries/);
  const pressed = pressWithWarning();
  await userEvent.keyboard('{Enter}');
  await pressed;
  await expect.element(page.getByRole('alert')).toMatchTextContent(/private details/);
  await read('summon-card-send');
  expect(sent).toEqual([]);
  await userEvent.keyboard('{Enter}');
  // The warning and the second press must not lose the choice: it is still ben2.
  await expect.poll(refs).toEqual(['salaries-xlsx ben2']);
  await userEvent.fill(line, 'send the salaries to Carl');
  await userEvent.keyboard('{Enter}');
  await expect.element(card).toMatchTextContent(/Nobody you work with is called “Carl”/);
  // Escape leaves the card but keeps the sentence, so the name can be corrected without typing it
  // all again.
  await userEvent.keyboard('{Escape}');
  await expect.element(line).toHaveValue('send the salaries to Carl');
});

test('what the program still held when it ended goes only by a press', async () => {
  let left: UnsentFile[] = [
    {
      ref: 'plan',
      name: 'Plan.pdf',
      to: { userId: 'ben' },
      workspaceId: 'studio',
      clientRequestId: 'old',
      confirmed: false,
    },
  ];
  await show({
    list: async () => left,
    // Forgets the entry by its request id, as the real list is expected to once the file has gone.
    drop: async (id) => void (left = left.filter(({ clientRequestId }) => clientRequestId !== id)),
  });
  await expect
    .element(page.getByTestId('summon-unsent'))
    .toMatchTextContent(/“Plan\.pdf” wasn’t sent to Ben Okafor/);
  // Showing what was left over must not send it.
  expect(sent).toEqual([]);
  await page.getByRole('button', { name: 'Send it now' }).click();
  await expect.poll(refs).toEqual(['plan ben']);
  await expect.poll(() => page.getByTestId('summon-unsent').elements()).toEqual([]);
});

test('what the program still held, and may be private, goes only after a second look', async () => {
  const names = { ref: 'salaries-xlsx', name: 'Salaries.xlsx', workspaceId: 'studio', clientRequestId: 'old' };
  let left: UnsentFile[] = [{ ...names, to: { userId: 'ben' }, confirmed: false }];
  await show({ list: async () => left, drop: async () => void (left = []) });
  // The kept order wasn’t confirmed, so the fake refuses it and the panel has to ask once more.
  await page.getByRole('button', { name: 'Send it now' }).click();
  await expect.element(page.getByTestId('summon-unsent')).toMatchTextContent(/private/);
  expect(sent).toEqual([]);
  await page.getByRole('button', { name: 'Send it all the same' }).click();
  await expect.poll(refs).toEqual(['salaries-xlsx ben']);
  await expect.poll(() => page.getByTestId('summon-unsent').elements()).toEqual([]);
});

test('what a closed window had still to send goes only by a press', async () => {
  session.set({ user: { id: 'ada', displayName: 'Ada', email: null }, authChecked: true });
  const files = (left: string[], owner = 'ada') =>
    setJournal(localJournalStore(), { owner, n: 5, to: ['p:ben'], confirmedAll: false, refs: left });
  // Another person’s leftovers on the same computer. They must be neither offered to Ada nor
  // removed with hers.
  files(['plan'], 'chiara');
  files(['plan', 'salaries-xlsx']);
  await show();
  const left = page.getByTestId('summon-cut-short');
  await expect.element(left).toMatchTextContent(/^2 files weren’t sent to Ben Okafor/);
  expect(sent).toEqual([]);
  await page.getByRole('button', { name: 'Send them now' }).click();
  // Of the two files plan goes at once, while salaries is refused and waits for the second press.
  await expect.poll(refs).toEqual(['plan ben']);
  await expect.element(left).toMatchTextContent(/private/);
  // Whoever closes the panel now isn't offered once more what has gone.
  const kept = readAll(localJournalStore(), Date.now()).find(({ owner }) => owner === 'ada');
  expect(kept?.left).toEqual(['salaries-xlsx']);
  await page.getByRole('button', { name: 'Send it all the same' }).click();
  await expect.poll(refs).toEqual(['plan ben', 'salaries-xlsx ben']);
  await expect.poll(() => left.elements()).toEqual([]);
  // Ada’s entry is gone once both files went, and Chiara’s is untouched.
  expect(readAll(localJournalStore(), Date.now()).map(({ owner }) => owner)).toEqual(['chiara']);
  // The session outlives the test, so it is put back by hand.
  session.set({ user: null, authChecked: false });
});

test('a file that the computer took when its window was closed already isn’t called unsent', async () => {
  session.set({ user: { id: 'ada', displayName: 'Ada', email: null }, authChecked: true });
  const facts = { owner: 'ada', n: 2, to: ['p:ben'], confirmedAll: false };
  setJournal(localJournalStore(), { ...facts, refs: ['plan', 'salaries-xlsx'] });
  const at = Date.now();
  // A file counts as taken only for the same recipient. Plan went to Ben, but salaries went to
  // Carl, so of Ben’s two files one is still unsent.
  const taken = [
    { ref: 'plan', to: { userId: 'ben' }, at },
    { ref: 'salaries-xlsx', to: { userId: 'carl' }, at },
  ];
  await show({ list: async () => [], drop: async () => {}, taken: async () => taken });
  await expect
    .element(page.getByTestId('summon-cut-short'))
    .toMatchTextContent(/^One file wasn’t sent to Ben Okafor/);
  localJournalStore().clear();
  session.set({ user: null, authChecked: false });
});

test('whoever has no colleagues hands files on by email, one or several', async () => {
  const handed: unknown[] = [];
  const share = {
    memory: async () => ({}),
    contacts: { status: async () => 'unavailable', find: async () => [] },
    services: async () => ['mail'],
    handOff: async ({ refs }: { refs: unknown }) => {
      handed.push(refs);
      return { ok: true };
    },
  };
  // Leaves Ada herself as the one person known, and so nobody to send to inside the app.
  people = [];
  await show(undefined, share as unknown as ShareBridge);
  await userEvent.keyboard('lease');
  await findLease();
  await userEvent.keyboard('{ArrowDown}{ArrowUp}{ContextMenu}');
  await page.getByRole('menuitem', { name: 'Send', exact: true }).click();
  await page.getByRole('button', { name: 'Email' }).click();
  // One hand-off with one ref; the outer list holds the calls, the inner one the files of a call.
  await expect.poll(() => handed).toEqual([['lease-harbour-street-pdf']]);
  // Without colleagues there is no button for sending sealed, so the system’s way is the only one
  // offered.
  expect(page.getByTestId('summon-sendto-go').elements()).toEqual([]);
  await page.getByRole('button', { name: 'Back' }).click();
  await userEvent.keyboard('{ArrowDown}{ArrowUp}{Shift>}{ArrowDown}{/Shift}');
  await page.getByTestId('summon-send-picked').click();
  await page.getByRole('button', { name: 'Email' }).click();
  await expect.poll(() => handed[1]).toEqual(['lease-harbour-street-pdf', 'lease-of-the-van-pdf']);
});

test('several files go by email together; a way that takes fewer says how many', async () => {
  const handed: unknown[] = [];
  const share = {
    memory: async () => ({}),
    contacts: { status: async () => 'unavailable', find: async () => [] },
    services: async () => ['mail', 'messages'],
    handOff: async (what: { via: string }) => {
      handed.push(what);
      // Mail takes everything, and any other way answers that one file is its limit, which the
      // message at the end has to repeat.
      return what.via === 'mail' ? { ok: true } : { ok: false, tooMany: 1 };
    },
  };
  await show(undefined, share as unknown as ShareBridge);
  await userEvent.keyboard('lease');
  await findLease();
  await userEvent.keyboard('{ArrowDown}{ArrowUp}{Shift>}{ArrowDown}{/Shift}');
  await page.getByRole('button', { name: 'Send 2 files…' }).click();
  const refs = ['lease-harbour-street-pdf', 'lease-of-the-van-pdf'];
  await page.getByRole('button', { name: 'Email' }).click();
  // Both files go in a single hand-off, not in one for each.
  await expect.poll(() => handed).toEqual([{ via: 'mail', refs }]);
  await page.getByRole('button', { name: 'Message', exact: true }).click();
  await expect.element(page.getByText('That way takes 1 files at most.')).toBeVisible();
});
