// The sheet that shares a page, the bar over it and the review of what came back, over a scripted main process.
import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import '../../core/kit/look.css';
import type { PrivateShareBridge, PrivateShareStatus, ReviewData } from '#shared/shell/private-share.ts';
import { currentNotices, dismissToast } from '../../core/kit/notices/notices.ts';
import { REOPEN_FILE_EVENT } from '../../core/window-events.ts';
import { PrivateCopyBar } from './copy-bar.tsx';
import { PrivateShareHost } from './share-sheet.tsx';

// Toasts are kept outside the rendered tree, so unmounting doesn't remove them. Without this a
// later test that reads the last toast could find one of an earlier test.
afterEach(async () => {
  for (const { id } of currentNotices().toasts) dismissToast(id);
  await cleanup();
});

const KEY = '~local/Plan.html';
/**
 * A page that can be sent: it has one page, so there is no obstacle, and two kept answers, so the
 * sheet shows the switch for including them.
 */
const preparation = {
  ok: true as const,
  title: 'Plan',
  root: 'Plan.html',
  files: 1,
  bytes: 10,
  pages: 1,
  pictures: 0,
  dependencies: [{ kind: 'answers-kept' as const, count: 2 }],
};
/**
 * A page sent to Ben, who has sent one reply. Its shareId and packageId are what apply has to be
 * called with further down.
 */
const status: PrivateShareStatus = {
  outdated: false,
  stopped: false,
  shareId: 's',
  side: 'sent',
  title: 'Plan',
  itemKey: KEY,
  myRole: null,
  owner: { userId: 'ada', name: 'Ada' },
  recipients: [{ name: 'Ben', role: 'edit' }],
  pendingReplies: [{ shareId: 's', packageId: 'p', from: 'Ben', role: 'edit', at: 0, comments: 0 }],
};

/**
 * By default the page can be prepared, nobody is found and nothing is shared yet; a test overrides
 * what it is about. The cast hides that the other methods are absent, so a test has to script each
 * further one that its path calls.
 */
function sharing(answers: Partial<PrivateShareBridge>) {
  return {
    prepare: async () => preparation,
    lookup: async () => [],
    status: async () => null,
    ...answers,
  } as PrivateShareBridge;
}

// Goes through send four ways: with nobody chosen, with an address still in the field, after a
// refusal, and to the end.
test('the address that is still being typed counts, and whoever was chosen stays after a failure', async () => {
  const answers = [
    { ok: false, error: 'no-devices' },
    { ok: true, sentTo: ['Ben'], invited: [] },
  ];
  // Each call uses up one answer, so the first attempt is refused and the second succeeds. A third
  // would get undefined.
  const send = vi.fn(async () => answers.shift()!);
  const props = { itemKey: KEY, name: 'Plan', myEmail: 'ada@x.test', onSignIn() {}, onClose() {} };
  const screen = await render(
    <PrivateShareHost {...props} sharing={sharing({ send })} readState={async () => 'ready'} />,
  );
  const press = screen.getByRole('button', { name: 'Send', exact: true });
  await press.click();
  expect(send).not.toHaveBeenCalled();
  // The press with nobody in the list moves the focus to the field. This has to be awaited,
  // because the keyboard below types into whatever has the focus.
  await expect.poll(() => document.activeElement?.outerHTML.slice(0, 200)).toMatch('<input');
  // The comma ends the first address, which is one's own and is dropped in spite of its capitals.
  // Nothing ends the second, so it is still in the field when Send is pressed.
  await userEvent.keyboard('ADA@x.test, ben@x.test');
  await screen.getByRole('switch').click();
  await press.click();
  await expect.element(screen.getByText(/keys of their devices have changed/)).toBeVisible();
  // Nothing is typed again here: Ben went into the list on the first attempt and stayed there when
  // it was refused.
  await press.click();
  await expect.element(screen.getByText(/^Sent to Ben/)).toBeVisible();
  // 'edit' is the role the sheet starts with, and includeAnswers comes from the switch. Both
  // attempts must carry the same request.
  const request = { key: KEY, people: [{ email: 'ben@x.test', role: 'edit' }], includeAnswers: true };
  expect(send.mock.calls).toEqual([[request], [request]]);
});

test('nobody is left out because their address was mistyped', async () => {
  const send = vi.fn(async () => ({ ok: true, sentTo: ['Ben'], invited: [] }));
  const props = { itemKey: KEY, name: 'Plan', myEmail: 'ada@x.test', onSignIn() {}, onClose() {} };
  const screen = await render(
    <PrivateShareHost {...props} sharing={sharing({ send })} readState={async () => 'ready'} />,
  );
  // The space ends Ben's address, which moves to the list, while 'eva@x' stays in the field. So
  // there is somebody to send to, and still nothing may go out.
  await screen.getByRole('textbox').fill('ben@x.test eva@x');
  await screen.getByRole('button', { name: 'Send', exact: true }).click();
  await expect.element(screen.getByText('That is no email address yet.')).toBeVisible();
  await expect.element(screen.getByRole('textbox')).toHaveValue('eva@x');
  expect(send).not.toHaveBeenCalled();
});

test('whoever types more people than can get it is told who isn’t among them', async () => {
  const send = vi.fn(async () => ({ ok: true, sentTo: ['Ben'], invited: [] }));
  const props = { itemKey: KEY, name: 'Plan', myEmail: 'ada@x.test', onSignIn() {}, onClose() {} };
  const screen = await render(
    <PrivateShareHost {...props} sharing={sharing({ send })} readState={async () => 'ready'} />,
  );
  // One more than the list holds: p0 to p19 fill the 20 places and p20 is left over.
  const typed = Array.from({ length: 21 }, (_, at) => `p${at}@x.test`).join(' ');
  // The space at the end completes one's own address too. It takes no place and isn't named among
  // those left out either.
  await screen.getByRole('textbox').fill(`${typed} ADA@x.test `);
  await expect
    .element(screen.getByRole('alert'))
    .toHaveTextContent('20 people can get it at a time. Not in the list: p20@x.test');
  // With no separator after it, this address is read only when Send is pressed. The list is full
  // by then, so the message names it in place of p20 and nothing is sent.
  await screen.getByRole('textbox').fill('late@x.test');
  await screen.getByRole('button', { name: 'Send', exact: true }).click();
  await expect
    .element(screen.getByRole('alert'))
    .toHaveTextContent('20 people can get it at a time. Not in the list: late@x.test');
  expect(send).not.toHaveBeenCalled();
});

test('whoever shares a page with comments is told that these go along', async () => {
  const props = { itemKey: KEY, name: 'Plan', myEmail: null, onSignIn() {}, onClose() {} };
  // Only the count of comments is added to the usual preparation; the notice depends on nothing
  // else.
  const commented = sharing({ prepare: async () => ({ ...preparation, comments: 3 }) });
  const screen = await render(
    <PrivateShareHost {...props} sharing={commented} readState={async () => 'ready'} />,
  );
  await expect.element(screen.getByText('The comments on it go along: 3')).toBeVisible();
});

// prepare refuses with the same error in both cases. What the sheet says must therefore come from
// readState, which is asked after the refusal.
test.each([
  ['signed-out', 'Go to sign in'],
  ['no-keys', 'Done'],
] as const)('when it is %s the sheet says what to do', async (state, button) => {
  const props = { itemKey: KEY, name: 'Plan', myEmail: null, onSignIn() {}, onClose() {} };
  const refused = sharing({ prepare: async () => ({ ok: false, error: 'signed-out' }) });
  const screen = await render(<PrivateShareHost {...props} sharing={refused} readState={async () => state} />);
  await expect.element(screen.getByRole('button', { name: button })).toBeVisible();
});

// Two ways to the same end: in the first prepare refuses, in the second it succeeds but counts no
// pages. Either way Send is disabled while the list is still empty.
test.each([
  ['too much', { ok: false as const, error: 'too-large' }, /more than 200 MB/],
  ['no page', { ...preparation, pages: 0 }, /no page in this folder/],
])('what can’t be sent for having %s is refused before people are chosen', async (_, answer, words) => {
  const props = { itemKey: KEY, name: 'Films', myEmail: null, onSignIn() {}, onClose() {} };
  const refused = sharing({ prepare: async () => answer });
  const screen = await render(
    <PrivateShareHost {...props} sharing={refused} readState={async () => 'ready'} />,
  );
  await expect.element(screen.getByText(words)).toBeVisible();
  await expect.element(screen.getByRole('button', { name: 'Send', exact: true })).toBeDisabled();
});

const ID = 'data-lumivex-ele-id';
/**
 * Each version gives its two paragraphs the same ids, a and b, so that the versions differ only in
 * their words.
 */
const page = (first: string, second: string) =>
  `<!doctype html><html><head><title>Plan</title></head><body><p ${ID}="a">${first}</p><p ${ID}="b">${second}</p></body></html>`;

/**
 * What Ben returns, with one case of each sort: the first paragraph is changed by him alone, the
 * second by both sides, New.html and sea.png are new, and old.png is gone from his copy.
 */
function reply(role: ReviewData['role']): ReviewData {
  const base = page('One', 'Two');
  // If this markup ever ran in the window, the broken picture would set wasRun. The test that
  // takes this paragraph checks at its end that it didn't.
  const theirs = page('One<img src="x" onerror="window.wasRun = true">, again', 'Two, theirs');
  return {
    role,
    from: 'Ben',
    newComments: 1,
    newAnswers: 0,
    pages: [
      { path: 'Plan.html', base, mine: page('One', 'Two, mine'), theirs },
      { path: 'New.html', base: null, mine: null, theirs: '<p>Quite new</p>' },
    ],
    base: { 'Plan.html': '1', 'old.png': '1' },
    mine: { 'Plan.html': '2', 'old.png': '1' },
    theirs: { 'Plan.html': '3', 'New.html': '4', 'sea.png': '5' },
  };
}

/**
 * Draws the bar over a page with one pending reply, opens the review and waits until its contents
 * are there. The role decides what the review offers; apply is left to the test.
 */
async function openReview(role: ReviewData['role'], apply: PrivateShareBridge['apply']) {
  const reopened = vi.fn();
  // Listening starts before the bar is drawn, so a reopening can't be missed. The detail is
  // recorded because it says which page is to be opened again.
  window.addEventListener(REOPEN_FILE_EVENT, (event) => reopened((event as CustomEvent).detail), {
    once: true,
  });
  const review = vi.fn(async () => reply(role));
  const bar = sharing({ status: async () => status, review, apply });
  const screen = await render(<PrivateCopyBar fileKey={KEY} saved="" discussions={0} sharing={bar} />);
  await screen.getByRole('button', { name: 'Look at it' }).click();
  await expect.element(screen.getByText(/^One new comment/)).toBeVisible();
  return { screen, reopened, review };
}

test('only what is ticked is taken, conflicts are not ticked, and the page is opened again', async () => {
  // The first attempt is refused because the page has changed, the second goes through.
  const answers = [{ ok: false, error: 'changed' }, { ok: true }];
  const apply = vi.fn(async (_: Parameters<PrivateShareBridge['apply']>[0]) => answers.shift()!);
  const { screen, reopened, review } = await openReview('edit', apply);
  await expect.element(screen.getByText('Quite new')).toBeVisible();
  const boxes = screen.getByRole('checkbox').elements() as HTMLInputElement[];
  // The second box is the paragraph that both sides changed. It starts without a tick, so one's
  // own words stay unless Ben's are chosen.
  expect(boxes.map(({ checked }) => checked)).toEqual([true, false, true, true, true]);
  // Takes the tick away from the removed picture. It must still be away after the refusal, since
  // the request below names only sea.png.
  await screen.getByRole('checkbox', { name: /old.png/ }).click();
  const accept = screen.getByRole('button', { name: 'Take what is ticked' });
  await accept.click();
  await expect.element(screen.getByText(/changed meanwhile/)).toBeVisible();
  // Once for opening and once more after 'changed': the review is read anew before it can be
  // accepted again.
  expect(review).toHaveBeenCalledTimes(2);
  // Nobody can write in the old page any more while the new one comes.
  const isCovered = vi.fn(() => Boolean(document.querySelector('[data-testid="private-review"]')));
  // The answer has to be taken inside the event, at the moment the page is told to reopen; looking
  // afterwards would say nothing about that moment.
  window.addEventListener(REOPEN_FILE_EVENT, isCovered, { once: true });
  await accept.click();
  await expect.poll(() => reopened.mock.calls).toEqual([[{ key: KEY }]]);
  expect(isCovered).toHaveReturnedWith(true);
  // The last call is the one that succeeded. The pages are set apart, because their text is
  // checked in pieces and not as a whole.
  const { pages, ...request } = apply.mock.lastCall![0];
  expect(request).toEqual({ shareId: 's', packageId: 'p', decision: 'accept', takeFiles: ['sea.png'] });
  expect(Object.keys(pages!)).toEqual(['Plan.html', 'New.html']);
  // The merged page has Ben's first paragraph, which was ticked, and one's own second, where the
  // conflict was left without a tick.
  expect(pages!['Plan.html']).toContain(', again');
  expect(pages!['Plan.html']).toContain('Two, mine');
  expect('wasRun' in window).toBe(false);
});

test('with nothing ticked there is nothing to take, and what came can’t be lost by it', async () => {
  // With no new comments and no new answers, the ticked boxes are all there is to take.
  const review = async () => ({ ...reply('edit'), newComments: 0 });
  const bar = sharing({ status: async () => status, review });
  const screen = await render(<PrivateCopyBar fileKey={KEY} saved="" discussions={0} sharing={bar} />);
  await screen.getByRole('button', { name: 'Look at it' }).click();
  const accept = screen.getByRole('button', { name: 'Take what is ticked' });
  await expect.element(accept).toBeEnabled();
  // The ticked boxes are collected once, before the first click. Each is then clicked exactly
  // once, although the clicks change which boxes are ticked.
  for (const box of screen.getByRole('checkbox', { checked: true }).elements()) (box as HTMLElement).click();
  await expect.element(accept).toBeDisabled();
});

test('from somebody who may comment only comments are taken; what is discarded leaves the page alone', async () => {
  const apply = vi.fn(async () => ({ ok: true }));
  const first = await openReview('comment', apply);
  // The reply carries changed pages here as well, but with the role 'comment' none of them is
  // offered.
  expect(first.screen.getByRole('checkbox').elements()).toHaveLength(0);
  await first.screen.getByRole('button', { name: 'Add the comments' }).click();
  await expect.poll(() => first.reopened.mock.calls.length).toBe(1);
  expect(currentNotices().toasts.at(-1)?.message).toBe('The comments are on your page');
  // The first bar has to go before the second is drawn, or the buttons would be found twice.
  await cleanup();
  const second = await openReview('edit', apply);
  await second.screen.getByRole('button', { name: 'Discard' }).click();
  await expect.poll(() => currentNotices().toasts.at(-1)?.message).toMatch(/^Discarded/);
  // That something doesn't happen can't be polled for. The pause gives a reopening time to show
  // itself before the test says there was none.
  await new Promise((resolve) => setTimeout(resolve, 400));
  expect(second.reopened).not.toHaveBeenCalled();
});

test('whoever sends a copy back after its owner has stopped sharing is told that, and not of the connection', async () => {
  // The other side of a share: a copy that came from somebody else, may be edited and has no
  // replies waiting.
  const received = { ...status, side: 'received', myRole: 'edit', pendingReplies: [] };
  const reply = async () => ({ ok: false, error: 'stopped' });
  const bar = sharing({ status: async () => received, reply });
  const screen = await render(<PrivateCopyBar fileKey={KEY} saved="" discussions={0} sharing={bar} />);
  await screen.getByRole('button', { name: 'Send back' }).click();
  // The bar and the dialog each have a button of this name, so the one in the dialog is looked for
  // by its test id.
  await screen.getByTestId('private-copy-send-back').getByRole('button', { name: 'Send back' }).click();
  await expect.poll(() => currentNotices().toasts.at(-1)?.message).toMatch(/no longer shared/);
});

test('whoever sends back a copy with answers to its forms sees that these stay, and can send them along', async () => {
  const received = { ...status, side: 'received', myRole: 'edit', pendingReplies: [] };
  const reply = vi.fn(async () => ({ ok: true }));
  const bar = sharing({ status: async () => received, reply });
  const screen = await render(<PrivateCopyBar fileKey={KEY} saved="" discussions={0} sharing={bar} />);
  await screen.getByRole('button', { name: 'Send back' }).click();
  await expect.element(screen.getByText('They stay on this computer.')).toBeVisible();
  // Without this press the answers stay behind, as the text above says. With it the request has
  // includeAnswers set to true.
  await screen.getByRole('switch').click();
  await screen.getByTestId('private-copy-send-back').getByRole('button', { name: 'Send back' }).click();
  await expect.poll(() => reply.mock.calls).toEqual([[{ key: KEY, includeAnswers: true }]]);
});

// Here one page has both sides at once: it was received from its owner and then shared on with
// Ben. The bar has to show both, the received side being under 'other'.
test('a copy that was shared on can still be sent back, and stopping says what would be lost', async () => {
  const received = { ...status, side: 'received', myRole: 'edit', pendingReplies: [] };
  const reply = vi.fn(async () => ({ ok: true }));
  const stop = vi.fn(async () => ({ ok: true }));
  // What Ben has sent back arrives after the bar was drawn.
  const answers = [{ ...status, pendingReplies: [], other: received }];
  // The first reading has no replies, later ones have Ben's. The warning can therefore only appear
  // if the status is read again after the bar was drawn.
  const bar = sharing({ status: async () => answers.shift() ?? { ...status, other: received }, reply, stop });
  const screen = await render(<PrivateCopyBar fileKey={KEY} saved="" discussions={0} sharing={bar} />);
  await expect.element(screen.getByText('Shared privately with Ben')).toBeVisible();
  await expect.element(screen.getByRole('button', { name: 'Send back' })).toBeVisible();
  await screen.getByRole('button', { name: 'Stop sharing' }).click();
  // The question is searched as text, so the test depends on its words and not on how it is built.
  const ask = () => currentNotices().questions;
  await expect.poll(() => JSON.stringify(ask())).toMatch(/What Ben sent back is deleted/);
  // Nobody has answered the question yet, so nothing may have been stopped.
  expect(stop).not.toHaveBeenCalled();
});
