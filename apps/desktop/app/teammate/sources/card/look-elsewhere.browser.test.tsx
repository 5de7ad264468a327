/*
 * Plays the card that looks elsewhere in a real browser, inside a rendered thread screen, against
 * a scripted agent behind `window.teammateW3`. Each test scripts the agent before it opens the
 * card, since the card reads the view and asks for places as it appears. From then on the agent's
 * one `view` variable carries the look from nothing to looking, done and ended, and the card
 * follows it by asking again. What the card asked for is recorded in `calls`, which several tests
 * compare at the end.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { LookHit, LookOffer, LookView } from '#shared/teammate/records/elsewhere.ts';
import '../../../core/kit/look.css';
import { registerExtension } from '../../thread/extensions/registry.ts';
import { TeammateThreadScreen } from '../../thread/screen/teammate-thread-screen.tsx';
import { COMPUTER, device, opened, receivedAsk } from '../../thread/scripted/records.ts';
import { scriptedHost } from '../../thread/scripted/scripted-host.ts';
import { sourcesExtItems } from './after-look.ts';
import { SourcesDockPanel } from './dock-panel.tsx';
import { RegistryItem } from './registry-item.tsx';

const ASK = receivedAsk('lease', 'the signed lease');
const TARGET = ASK.target.id;

/**
 * `more` is spread last, so it can replace a default. `isSure` and `isPrivate` are absent unless
 * given.
 */
const hit = (ref: string, name: string, more: Partial<LookHit> = {}): LookHit => ({
  ref,
  name,
  folder: 'Documents/Rent',
  size: 84_000,
  mtimeMs: Date.UTC(2024, 4, 3, 12),
  kind: 'pdf',
  ...more,
});
/**
 * Surely meant, so the card picks it without a press once a view carries the flag.
 */
const LEASE = hit('lease', 'Lease 2024.pdf', { isSure: true });
const BANK = hit('bank', 'Bank details.pdf', { isPrivate: true });

/**
 * Rent is chosen first: its 3 likely files beat the 0.5 that an uncounted folder such as Documents
 * stands for. Documents comes right after it, one arrow key away.
 */
const OFFER: LookOffer = {
  state: 'offer',
  suggestions: [
    { id: 'rent', kind: 'folder', name: 'Rent', parent: 'Flat', likely: 3 },
    { id: 'docs', kind: 'folder', name: 'Documents', hint: 'systemAsks' },
    { id: 'pick', kind: 'pick', name: '' },
    { id: 'all', kind: 'computer', name: '' },
  ],
};

/** The computer's program, as far as a look needs it. */
function scriptedAgent(found: readonly LookHit[], offer = OFFER, more: Partial<LookView> = {}) {
  // Reads of the view are left out, as their number depends on timing.
  const calls: [verb: string, given: unknown][] = [];
  let view: LookView | null = null;
  const answers: Record<string, (given: { ref?: string; confirmed?: true; reason?: string }) => unknown> = {
    suggest: () => offer,
    grant() {
      // Any view blocks a second grant, even an ended one, until `end` or `share` clears it. The
      // card answers this code by reading the view that is there.
      if (view) throw new Error('Error: [teammate-agent] NOT_OFFERED (403)');
      // The first view holds one hit at most and drops `isSure`, so nothing is picked yet. The
      // flag arrives with the next view.
      view = { state: 'looking', hits: found.slice(0, 1).map(({ isSure: _, ...one }) => one), files: 1200 };
      return view;
    },
    view() {
      // Hands out the view as it stood and only then moves on: after a grant the first read still
      // says looking, the second says done. `more` comes last, so a `state` in it can keep the
      // look going.
      const now = view;
      if (view?.state === 'looking')
        view = { state: 'done', hits: [...found], files: 12_340, ms: 3210, ...more };
      return now;
    },
    send({ ref, confirmed }) {
      // Thrown before the view changes, so the look stays as it was and the same file can be sent
      // again. It goes by the ref, not by `isPrivate`.
      if (ref === 'bank' && !confirmed) throw new Error('Error: [teammate-agent] NEEDS_CONFIRM (409)');
      view = { state: 'ended', hits: [], ended: 'sent', shareOffer: true, shareName: 'Rent' };
    },
    // Only a stop keeps the hits. Any other reason forgets the look, and a new grant is possible.
    end: ({ reason }) => (view = reason === 'stop' && view ? { ...view, state: 'done' } : null),
    share: () => (view = null),
  };
  window.teammateW3 = {
    // Being async, it turns a throw from an answer into a rejected promise.
    async invoke(channel, given) {
      // The verb is the third part: `w3:sources:grant` gives `grant`.
      const [, , verb = ''] = channel.split(':');
      if (verb !== 'view') calls.push([verb, given]);
      // `Object` turns a missing argument into an empty object, which the answers can take apart.
      // An unknown verb and an answer without a value both give null.
      return answers[verb]?.(Object(given)) ?? null;
    },
    // The listener is never called, so the card learns of progress only by asking.
    on: () => () => {},
  };
  return calls;
}

async function openCard() {
  const host = scriptedHost(
    { received: [ASK], offers: { [TARGET]: opened(ASK, []) }, devices: [device(COMPUTER, 'Ada’s computer')] },
    { ensureDevice: async () => ({ id: COMPUTER, name: '', platform: '' }) },
  );
  await page.viewport(1000, 700);
  await render(<TeammateThreadScreen host={host} />);
  await page.getByTestId('teammate-unshared-folder').click();
  return host.calls;
}

/**
 * Locators look for their element each time they are used, so they can be made before anything is
 * rendered.
 */
const card = page.getByTestId('tm-src-card');
const places = page.getByTestId('tm-src-place');
const files = page.getByTestId('tm-src-hit');
const send = page.getByTestId('teammate-send');

let off = () => {};
beforeEach(() => {
  off = registerExtension('sources', {
    threadItems: sourcesExtItems,
    ThreadItem: RegistryItem,
    slots: { elsewhere: SourcesDockPanel },
  });
});
// Without this the next test would start with the extension still registered and the previous
// agent in place.
afterEach(() => {
  off();
  delete window.teammateW3;
});

test('a folder is looked in, its file goes, and the folder can be shared', async () => {
  const calls = scriptedAgent([LEASE, hit('old', 'Lease 2019.pdf')]);
  await openCard();
  await expect.element(places.first().getByRole('radio')).toBeChecked();
  await expect.element(places.first()).toMatchTextContent(/Rent.*in Flat.*3 may fit/);
  // By keys alone, from here to the file.
  await expect.element(places.first().getByRole('radio')).toHaveFocus();
  // Arrow keys move a radio group only from the focused radio, hence the check before. The choice
  // goes from Rent to Documents, which the grant below confirms with `docs`.
  await userEvent.keyboard('{ArrowDown}');
  await page.getByRole('button', { name: 'Look in Documents' }).click();
  await expect.element(card).toHaveAttribute('data-phase', 'found');
  // Only the second read has these numbers: 3210 ms is shown as 3.2 s.
  await expect.element(card).toMatchTextContent(/12,340 files in 3.2 s/);
  await expect.element(files.first().getByRole('radio')).toBeChecked();
  await send.click();
  // The folder's name is the scripted `shareName`, not the place that was looked in, which was
  // Documents.
  await expect
    .element(page.getByRole('heading', { name: /Let Harbour Studio ask for files in “Rent”/ }))
    .toBeVisible();
  await page.getByTestId('tm-src-share').click();
  await expect.element(page.getByRole('heading', { name: /can ask for files in “Rent” now/ })).toBeVisible();
  await page.getByRole('button', { name: 'Done' }).click();
  await expect.element(card).not.toBeInTheDocument();
  // The number and order of calls must match, while each object may hold more fields than are
  // named here.
  expect(calls).toMatchObject([
    ['suggest', { targetId: TARGET, text: 'the signed lease' }],
    ['grant', { targetId: TARGET, suggestionId: 'docs' }],
    ['send', { targetId: TARGET, ref: 'lease' }],
    ['share', { targetId: TARGET }],
    ['end', { reason: 'closed' }],
  ]);
});

test('a private file is asked about, and the yes counts for no other', async () => {
  const calls = scriptedAgent([BANK, hit('old', 'Bank letter.pdf')]);
  await openCard();
  await page.getByTestId('tm-src-look').click();
  // Nobody has picked one yet.
  await expect.element(send).toBeDisabled();
  await files.first().click();
  // A second press, before anybody could read what stands there now.
  const hasty = new MutationObserver(() => {
    const button = send.query() as HTMLElement | null;
    if (button?.textContent !== 'Send it all the same') return;
    hasty.disconnect();
    button.click();
  });
  // `characterData` is needed in case the label changes inside a text node that stays.
  hasty.observe(document.body, { childList: true, characterData: true, subtree: true });
  await send.click();
  await expect.element(page.getByTestId('tm-src-error')).toMatchTextContent(/Send it to Ben all the same/);
  await expect.element(send).toHaveTextContent('Send it all the same');
  // Picking another file clears the error, and the earlier question with it. Back on the first
  // file, the question has to be asked anew.
  await files.nth(1).click();
  await expect.element(send).toHaveTextContent('Send to Ben');
  await files.first().click();
  await send.click();
  await send.click();
  // One refused, one refused again after the file was picked anew, and one confirmed. The hasty
  // press adds none.
  await expect.poll(() => calls.filter(([verb]) => verb === 'send').length).toBe(3);
  expect(calls.at(-1)).toEqual(['send', { targetId: TARGET, ref: 'bank', confirmed: true }]);
});

test('a look that is stopped keeps what it has found', async () => {
  // With this state in every later view the look never finishes by itself; only the stop makes it
  // done.
  const calls = scriptedAgent([LEASE], OFFER, { state: 'looking' });
  await openCard();
  await page.getByTestId('tm-src-look').click();
  await expect.element(files.first()).toBeVisible();
  await page.getByRole('button', { name: 'Stop' }).click();
  await expect.element(card).toHaveAttribute('data-phase', 'found');
  // Picked by hand, because a look stopped early may still hold the hit without `isSure`.
  await files.first().click();
  await send.click();
  expect(calls.at(-1)).toEqual(['send', { targetId: TARGET, ref: 'lease' }]);
});

test('a look that couldn’t be stopped is followed to its end', async () => {
  // Shared with the agent, which spreads it anew at each step, so changing it later changes the
  // views to come.
  const more: Partial<LookView> = { state: 'looking' };
  scriptedAgent([LEASE], OFFER, more);
  const agent = window.teammateW3!;
  window.teammateW3 = {
    ...agent,
    async invoke(channel, given) {
      if (channel !== 'w3:sources:end') return agent.invoke(channel, given);
      // The look finishes although the stop fails. The error leaves the phase at looking, so the
      // card keeps asking until it reads done.
      more.state = 'done';
      throw new Error('Error: [teammate-agent] OFFLINE (503)');
    },
  };
  await openCard();
  await page.getByTestId('tm-src-look').click();
  await page.getByRole('button', { name: 'Stop' }).click();
  await expect.element(card).toHaveAttribute('data-phase', 'found');
});

test('a look that is left goes on, and one that found nothing can begin elsewhere', async () => {
  const calls = scriptedAgent([]);
  await openCard();
  await page.getByTestId('tm-src-look').click();
  await expect.element(card).toHaveAttribute('data-phase', 'nothing');
  await page.getByText('Chiara Conti').first().click();
  await expect.element(card).not.toBeInTheDocument();
  await page.getByText('Ben Okafor').first().click();
  await page.getByTestId('teammate-unshared-folder').click();
  await expect.element(card).toHaveAttribute('data-phase', 'nothing');
  await page.getByRole('button', { name: 'Look somewhere else' }).click();
  await expect.element(places.first()).toBeVisible();
  // No `end` when the thread was left and no `suggest` on coming back: the kept view was shown
  // again. The last two come from looking somewhere else.
  expect(calls.map(([verb]) => verb)).toEqual(['suggest', 'grant', 'end', 'suggest']);
});

test('a look that another window has begun is shown here, too', async () => {
  scriptedAgent([LEASE]);
  await openCard();
  // The offer must be there first. A grant made earlier would be found while the card opens, and
  // the refused second grant would go untested.
  await expect.element(places.first()).toBeVisible();
  await window.teammateW3!.invoke('w3:sources:grant', {});
  await page.getByTestId('tm-src-look').click();
  await expect.element(card).toHaveAttribute('data-phase', 'found');
});

test.each([
  ['all', 'That folder can’t be read'],
  ['rest', 'Not found so far'],
] as const)('nobody says that it isn’t there when it wasn’t read (%s)', async (unread, title) => {
  scriptedAgent([], OFFER, { unread });
  await openCard();
  await page.getByTestId('tm-src-look').click();
  await expect.element(card.getByRole('heading', { name: title })).toBeVisible();
});

test('what this computer hasn’t searched for leads back, with a word on it', async () => {
  // This state has no phase of its own, so the reducer hides the card.
  scriptedAgent([], { state: 'none', suggestions: [] });
  await openCard();
  await expect.element(card).not.toBeInTheDocument();
  await expect.element(page.getByTestId('teammate-unshared-folder')).toBeVisible();
});
