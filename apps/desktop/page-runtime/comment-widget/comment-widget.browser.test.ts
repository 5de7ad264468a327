/*
 * Tries the comment tools in a real browser page: finding commented words again, keeping threads
 * in a store, showing them in a list or beside their words, and writing new ones. Most tests put
 * markup into the body, feed a store with a made-up request function and read the outcome from the
 * DOM, polling where the tools draw or answer later. Document, selection and viewport outlive a
 * single test, so several tests put back what they changed on the root element, and those that
 * select by brackets first set the id counter to zero.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openToolPopover } from '../core/tool-kit/tool-popover.ts';
import { defineToolCss, TOOL_ROOT_ATTR } from '../core/tool-kit/tool-styles.ts';
import { createComposer } from './composer.ts';
import { createPlacedPopovers } from './near-element.ts';
import { createCommentPanel, PANEL_ATTR, PANEL_ROOM } from './panel.ts';
import { installSelectionPill } from './selection-pill.ts';
import { bareBlocks, describeText, findMoved, findText } from './text-anchor.ts';
import { markWords } from './text-marks.ts';
import { createThreadCard } from './thread-card.ts';
import { createThreadStore } from './thread-store.ts';
import { type CommentNote, type CommentThread, inPageOrder } from './threads.ts';
import { WIDGET_CSS } from './widget-look.ts';

const ID = 'data-lumivex-ele-id';
/**
 * Keeps the order of the ids. One that no element bears would come out as null in spite of the
 * assertion.
 */
const byIds = (ids: (string | null)[]) => ids.map((id) => document.querySelector(`[${ID}="${id}"]`)!);

/** The page's text with the selection between brackets; its paragraphs get the ids 1, 2 and so on. */
function select(marked: string): Range {
  // The brackets become empty elements, so that the range can be set from nodes and not from
  // counted offsets. They stay in the page and part the text around them, and each paragraph gets
  // a line break and spaces before it, as in written markup.
  document.body.innerHTML = marked
    .replace(/\[/, '<i id="from"></i>')
    .replace(/\]/, '<i id="to"></i>')
    .replace(/<p>/g, () => `\n  <p ${ID}="${++count}">`);
  const range = document.createRange();
  range.setStartAfter(document.getElementById('from')!);
  range.setEndBefore(document.getElementById('to')!);
  return range;
}
/**
 * It goes on counting from one call to the next. A test that relies on the id "1" must set it to 0
 * before it selects.
 */
let count = 0;

// A word that stands there three times, a part of a word inside other markup, and words that run
// over two paragraphs with a line break in the second.
test.each([
  ['<p>one [two] three</p>', 'two'],
  ['<p>two, then [two] and two</p>', 'two'],
  ['<p>a <b>bo[ld]</b> word</p>', 'ld'],
  ['<p>the [end</p><p>of one,\n  and the] start</p>', 'end of one, and the'],
])('the words of %s are found again', (marked, text) => {
  count = 0;
  const range = select(marked);
  // The text is given separately because the range over two paragraphs also holds the line breaks
  // and spaces between them.
  const place = describeText(range, text)!;
  // This moves all that follows in the first paragraph, so an offset that was counted from its
  // start no longer fits.
  document.body.querySelector('p')!.prepend('Written since. ');
  // Words within one element may have no list of ids, and then the single id is used.
  const found = findText(byIds(place.anchorElementIds ?? [place.anchorElementId]), place)!;
  expect(place.anchorText).toBe(text);
  expect(found.toString().replace(/\s+/g, '')).toBe(text.replace(/\s+/g, ''));
  // Two ranges can begin at the same spot and still name different nodes there, so the text
  // between their starts is compared. A place found further on would leave the words before it in
  // the gap.
  const gap = document.createRange();
  gap.setStart(range.startContainer, range.startOffset);
  gap.setEnd(found.startContainer, found.startOffset);
  expect(gap.toString()).toBe('');
});

test('words are coloured wherever they stand, until comments are hidden', () => {
  count = 0;
  const range = select('<p>one <b>[two]</b></p>');
  // Such a highlight adds no element to the page, so its colour can only be read from the
  // pseudo-element's style.
  const colour = () =>
    getComputedStyle(document.querySelector('b')!, '::highlight(lx-commented)').backgroundColor;
  markWords([range], 'commented');
  expect(colour()).toBe('rgba(233, 178, 45, 0.28)');
  document.documentElement.setAttribute('data-lxp-comment-view', 'hide');
  expect(colour()).toBe('rgba(0, 0, 0, 0)');
  // The root element is not replaced with the body, so the attribute would hide the colours in
  // later tests, too.
  document.documentElement.removeAttribute('data-lxp-comment-view');
});

// Each case gives the new lines and the index of the one that should be found. Null stands where a
// guess could be wrong: with only "words" left, or with "three words of it" there twice.
test.each([
  ['its line was parted', ['One two', 'three words of it'], 1],
  ['its line was joined to another', ['Above. One two three words of it', 'x'], 0],
  ['it was put somewhere else', ['', 'x', 'One two three words of it'], 2],
  ['it is gone, and only its last word stands elsewhere', ['One two', 'words'], null],
  ['two places may be meant', ['One two', 'three words of it', 'three words of it'], null],
])('words are followed: %s', (_, lines, to) => {
  count = 0;
  const place = describeText(select('<p>One two [three words] of it</p>'))!;
  // No new line bears the old id, so only the words and what stood around them can lead to the
  // right one.
  document.body.innerHTML = lines.map((line, i) => `<p ${ID}="l${i}">${line}</p>`).join('');
  const holder = findMoved(bareBlocks(document.body.children), place);
  // Without a holder the left side is undefined, which is why null is turned into undefined here.
  expect(holder?.getAttribute(ID)).toBe(to === null ? undefined : `l${to}`);
});

test('words that are gone are not found', () => {
  count = 0;
  const place = describeText(select('<p>one [two]</p>'))!;
  // The paragraph stays and keeps its id, so the element is still found and only the words are
  // missing.
  document.querySelector('p')!.textContent = 'one';
  expect(findText(byIds(['1']), place)).toBeNull();
});

test('words that were selected before one could comment get the button, too', async () => {
  count = 0;
  // A selection that already has a range ignores addRange, so what an earlier test left must go
  // first.
  getSelection()!.removeAllRanges();
  getSelection()!.addRange(select('<p>one [two]</p>'));
  const pill = document.createElement('div');
  // Stands in for the real popover: the button is in the document exactly while it is open, so
  // isConnected tells whether it is shown.
  const openPopover = () => {
    document.body.append(pill);
    return { el: pill, place() {}, close: () => pill.remove() };
  };
  const runtime = { openPopover, selectionInThing: () => false } as never;
  let mayComment = false;
  const lookAgain = installSelectionPill(runtime, { mayComment: () => mayComment, comment() {} });
  // That something does not appear cannot be polled for, so the test gives the button time to come
  // before it looks.
  await new Promise((done) => setTimeout(done, 300));
  expect(pill.isConnected).toBe(false);
  mayComment = true;
  // The selection has not changed since, so no event would bring the button now. Only this call
  // does.
  lookAgain();
  await expect.poll(() => pill.isConnected).toBe(true);
});

test('the button beside selected words lies neither below the tools at the foot of the page nor on the comments', async () => {
  count = 0;
  const root = document.documentElement;
  // This runs after a failure as well, so that neither the reserved room nor the panel's attribute
  // reaches the next test.
  onTestFinished(() => {
    root.removeAttribute('style');
    root.removeAttribute(PANEL_ATTR);
  });
  // No panel is opened here. The attribute alone says that one stands at the right, and the
  // variable keeps 80px at the foot free.
  root.setAttribute('style', '--lx-stage-reserve-b: 80px');
  root.setAttribute(PANEL_ATTR, 'right');
  await page.viewport(1000, 600);
  const words = select('<p>one [two]</p>');
  // In a window 600 high the line now begins at 560 or lower, below the 520 at which the button
  // has to end. It can't simply stand beside the words.
  document.querySelector('p')!.style.marginTop = '560px';
  getSelection()!.removeAllRanges();
  getSelection()!.addRange(words);
  const runtime = { openPopover: openToolPopover, selectionInThing: () => false } as never;
  installSelectionPill(runtime, { mayComment: () => true, comment() {} });
  // Looked up anew at each poll. Until the button is there, the height is undefined and the poll
  // goes on.
  const pill = () => document.querySelector('.lxk-cm-pill')?.getBoundingClientRect();
  await expect.poll(() => pill()?.height).toBeGreaterThan(0);
  expect(pill()!.bottom).toBeLessThanOrEqual(600 - 80);
  expect(pill()!.right).toBeLessThanOrEqual(1000 - PANEL_ROOM);
});

/**
 * The id serves as the time of writing, too, so threads with lower ids count as older.
 */
const thread = (id: string, anchor: string | null, more: Partial<CommentThread> = {}) =>
  ({ id, anchorElementId: anchor, anchorElementIds: null, createdAt: id, ...more }) as CommentThread;

test('threads stand in the order of the page', () => {
  const threads = [
    thread('1', 'low'),
    thread('2', null),
    thread('3', 'high'),
    thread('4', 'low'),
    thread('5', 'high', { isDetached: true }),
    thread('6', null, { anchorElementIds: ['low', 'high'] }),
  ];
  // "high" stands at 10 and "low" at 900. Threads 3 and 6 come first, as 6 takes the higher of its
  // two places, then 1 and 4. Last come 2, which has no anchor, and 5, which is detached although
  // its anchor has a place. Within each group the older goes first.
  const order = inPageOrder(threads, (id) => (id === 'high' ? 10 : 900));
  expect(order.map(({ id }) => id).join('')).toBe('361425');
});

test('comments are gone through by key: one that is done leaves the keyboard to the next', async () => {
  const may = { resolve: true, reopen: true, reply: true };
  // Anchor text and body repeat the id, so the text of the focused element tells which thread has
  // the keyboard.
  const data = ['1', '2'].map((id) =>
    thread(id, id, { anchorText: id, body: id, resolved: false, permissions: may } as never),
  );
  const store = createThreadStore(async (method) => {
    // Plays the server: a change takes the first thread off the list, and every answer brings what
    // is left.
    if (method === 'PATCH') data.shift();
    return { ok: true, status: 200, data: { comments: data } };
  });
  const onLeave = vi.fn();
  const panel = createCommentPanel({
    store,
    onLeave,
    // Number is enough to place the threads, as their ids are "1" and "2".
    onClose() {},
    onPick() {},
    placeOf: Number,
    selectedElement: () => null,
  });
  panel.setOpen(true);
  await store.refresh();
  panel.takeKeyboard();
  expect(document.activeElement!.textContent).toBe('1');
  // Data shrinks only on a PATCH, so the keyboard reaches the second thread only if Enter has
  // pressed a button that sends one.
  await userEvent.keyboard('{Tab}{Enter}');
  await expect.poll(() => document.activeElement!.textContent).toBe('2');
  await userEvent.keyboard('{Escape}');
  expect(onLeave).toHaveBeenCalledOnce();
  panel.setOpen(false);
});

// The word is both the place where the answer is written and the id of the thread.
test.each(['list', 'place'])(
  'who answers a comment in the %s writes on when a colleague resolves it',
  async (where) => {
    const may = { resolve: true, reopen: true, reply: true };
    // The request function reads this at each call, so setting it later is what a colleague's
    // change looks like at the next refresh.
    let resolved = false;
    const store = createThreadStore(async () => ({
      ok: true,
      status: 200,
      data: { comments: [thread(where, '1', { body: 'Really?', resolved, permissions: may } as never)] },
    }));
    document.body.innerHTML = `<p ${ID}="1">Words</p>`;
    await store.refresh();
    const parts = { store, onPick() {}, selectedElement: () => null };
    const panel = createCommentPanel({ ...parts, onLeave() {}, onClose() {}, placeOf: Number });
    if (where === 'list') {
      panel.setOpen(true);
      panel.activate(where);
    } else
      createPlacedPopovers({ openPopover: openToolPopover } as never, parts).read(
        '1',
        document.querySelector('p')!,
      );
    const field = document.querySelector('textarea')!;
    field.focus();
    await userEvent.keyboard('Yes');
    // From here on the store hears that the thread is resolved, while the field still has the
    // keyboard and half an answer.
    resolved = true;
    await store.refresh();
    await userEvent.keyboard(', really');
    expect([field.isConnected, field.value]).toEqual([true, 'Yes, really']);
    // Once nobody writes in the field, the next refresh may take the resolved thread away.
    field.blur();
    await store.refresh();
    await expect.poll(() => field.isConnected).toBe(false);
    panel.setOpen(false);
  },
);

test('whoever writes a comment goes on while a colleague changes its words, and never in the text', async () => {
  const may = { resolve: true, reopen: true, reply: true };
  let data = [thread('1', '1', { body: 'Really?', resolved: false, permissions: may } as never)];
  const store = createThreadStore(async () => ({ ok: true, status: 200, data: { comments: data } }));
  await store.refresh();
  // The page itself can be edited, so keys that the field loses could land in the paragraph. That
  // is why its text is compared, too.
  document.body.innerHTML = `<div contenteditable="true"><p ${ID}="1">one two</p></div>`;
  const line = document.querySelector('p')!;
  const parts = { store, onPick() {}, selectedElement: () => null };
  const popovers = createPlacedPopovers({ openPopover: openToolPopover } as never, parts);
  const openField = () => document.querySelector<HTMLTextAreaElement>(':not([inert]) > * textarea');
  const words = document.createRange();
  words.selectNodeContents(line.firstChild!);
  popovers.write({ anchorElementId: '1' } as never, words);
  await userEvent.keyboard('Wh');
  // This removes the very text node that the range was set on, so the open field must not depend
  // on it.
  line.innerHTML = '<b>one</b>';
  await userEvent.keyboard('y?');
  expect([openField()?.value, line.textContent]).toEqual(['Why?', 'one']);
  await userEvent.keyboard('{Escape}');

  popovers.read('1', line);
  document.querySelector<HTMLElement>('.lxk-cm-thread:not([inert] *) textarea')!.focus();
  await userEvent.keyboard('Be');
  // Now the whole thread is gone while its answer is being typed. Its card has to go, and the keys
  // that follow must not be written into the line.
  data = [];
  await store.refresh();
  await userEvent.keyboard('cause');
  expect([document.querySelector('.lxk-cm-thread:not([inert] *)'), line.textContent]).toEqual([null, 'one']);
});

test('without a connection, a comment fails without the browser’s own words', async () => {
  const store = createThreadStore(async () => {
    // What fetch throws when there is no connection. Its wording comes from the browser and fits
    // no reader.
    throw new TypeError('Failed to fetch');
  });
  // The pattern matches only a message without any text, so the caller can tell that it has to
  // find words of its own.
  await expect(store.create('Which one?', {} as never)).rejects.toThrow(/^$/);
});

test('where comments are turned off, the list says so, and what was said can still be read', async () => {
  let commentsWorkspaceEnabled = false;
  const may = { resolve: true, reopen: true, reply: false };
  const comments = [thread('1', '1', { body: 'Nice', resolved: false, permissions: may } as never)];
  const store = createThreadStore(async () => ({
    ok: true,
    status: 200,
    data: { comments, commentsWorkspaceEnabled },
  }));
  const panel = createCommentPanel({
    store,
    onLeave() {},
    onClose() {},
    onPick() {},
    placeOf: Number,
    selectedElement: () => null,
  });
  panel.setOpen(true);
  await store.refresh();
  // Panels of earlier tests may still be in the document. The one made last is the last of them.
  const list = [...document.querySelectorAll('.lxk-cm-panel')].at(-1)!;
  const isToldOff = () => !list.querySelector<HTMLElement>('.lxk-cm-off')!.hidden;
  expect([isToldOff(), list.textContent]).toEqual([true, expect.stringContaining('Nice')]);
  // The request function puts the current value into each answer, so the note goes with the next
  // refresh and not at once.
  commentsWorkspaceEnabled = true;
  await store.refresh();
  expect(isToldOff()).toBe(false);
  panel.setOpen(false);
});

test('a page makes room for the list once, however often it hears that this is open', () => {
  const store = createThreadStore(async () => ({ ok: true, status: 200, data: [] }));
  const none = { onLeave() {}, onClose() {}, onPick() {}, placeOf: Number, selectedElement: () => null };
  const panel = createCommentPanel({ store, ...none });
  // The resize event is taken as the sign that the page was laid out anew. As the listener is
  // removed right after the loop, only events sent during the calls are counted.
  const laidOut = vi.fn();
  addEventListener('resize', laidOut);
  for (let times = 0; times < 3; times++) panel.setOpen(true);
  removeEventListener('resize', laidOut);
  expect(laidOut).toHaveBeenCalledOnce();
  panel.setOpen(false);
});

test('what was read last stands, also when an older answer comes later', async () => {
  // Keeps the end of each request open, so that the test decides the order of the answers. Null
  // stands for a request that failed.
  const answers: ((ids: string[] | null) => void)[] = [];
  const store = createThreadStore(
    () =>
      new Promise((resolve) => {
        answers.push((ids) =>
          resolve({ ok: ids !== null, status: 0, data: { comments: ids?.map((id) => thread(id, null)) } }),
        );
      }),
  );
  // Three requests are under way. The last is answered first, then the oldest, then the middle one
  // with a failure. Neither late answer may replace the list "new" or turn the state into an
  // error.
  const read = [store.refresh(), store.refresh(), store.refresh()];
  answers[2]!(['new']);
  answers[0]!(['old']);
  answers[1]!(null);
  await Promise.all(read);
  expect([store.state, store.threads.map(({ id }) => id)]).toEqual(['ready', ['new']]);
});

test('what is typed while a comment is being sent stays for the next one, and nothing is sent twice', async () => {
  // Sending stays under way until the test resolves this, which leaves time to type and to press
  // again.
  const sending = Promise.withResolvers<void>();
  const onSend = vi.fn(() => sending.promise);
  const composer = createComposer({ placeholder: 'Write', sendLabel: 'Send', draftKey: 'b', onSend });
  document.body.replaceChildren(composer.el);
  const field = composer.el.querySelector('textarea')!;
  const send = composer.el.querySelector<HTMLElement>('.lxk-primary')!;
  await userEvent.type(field, 'First.');
  await userEvent.click(send);
  // The press has taken the keyboard from nobody.
  await userEvent.keyboard(' And more');
  // The first comment is still being sent, so this press must not send anything.
  send.click();
  sending.resolve();
  // "First. And more" loses what was sent, and the space that was left in front goes with it.
  await expect.poll(() => field.value).toBe('And more');
  expect(onSend).toHaveBeenCalledOnce();
});

test.each([true, false])(
  'after a comment is sent, one goes on where one writes by then: elsewhere %s',
  async (isElsewhere) => {
    const sending = Promise.withResolvers<void>();
    // Only what writing a comment needs: create, which ends when the test says so, and an empty
    // list.
    const store = { isClosed: false, threads: [], create: () => sending.promise } as never;
    const runtime = { openPopover: openToolPopover } as never;
    const popovers = createPlacedPopovers(runtime, { store, onPick() {}, selectedElement: () => null });
    document.body.innerHTML = '<div contenteditable="true"><p>one two</p><p>three</p></div>';
    const [about, other] = Array.from(document.querySelectorAll('p'), (line) => line.firstChild as Text);
    const words = document.createRange();
    words.setStart(about!, 0);
    // Selects "one", so the caret belongs at offset 3 once the comment is sent.
    words.setEnd(about!, 3);
    popovers.write({ anchorElementId: '1' } as never, words);
    await userEvent.keyboard('Why?');
    document.querySelector<HTMLElement>('.lxk-primary')!.click();
    // By then the writer has put the caret into the other line, and the closing field must not
    // fetch it back.
    if (isElsewhere) {
      document.querySelector<HTMLElement>('[contenteditable]')!.focus();
      getSelection()!.collapse(other!, 2);
    }
    sending.resolve();
    await expect.poll(() => document.querySelector('textarea')).toBeNull();
    const { anchorNode, anchorOffset, isCollapsed } = getSelection()!;
    // Elsewhere it is offset 2 in "three", otherwise offset 3 in "one two", right behind the
    // commented word. Either way nothing is left selected.
    expect([anchorNode, anchorOffset, isCollapsed]).toEqual([
      isElsewhere ? other : about,
      isElsewhere ? 2 : 3,
      true,
    ]);
  },
);

test('a comment that is changed while it is being sent stays open, and whole', async () => {
  const sending = Promise.withResolvers<void>();
  const onSend = vi.fn(() => sending.promise);
  const onSent = vi.fn();
  const names = { placeholder: 'Write', sendLabel: 'Save', draftKey: 'c' };
  const composer = createComposer({ ...names, text: 'On Monday', onSend, onSent });
  document.body.replaceChildren(composer.el);
  const field = composer.el.querySelector('textarea')!;
  const send = composer.el.querySelector<HTMLButtonElement>('.lxk-primary')!;
  send.click();
  // No input event is sent for this, so the composer has to look at the field itself when the
  // sending ends.
  field.value += ', at nine';
  sending.resolve();
  await expect.poll(() => send.disabled).toBe(false);
  // The first sending has succeeded, yet the words have changed since. Calling onSent here could
  // close the field and lose ", at nine".
  expect([field.value, onSent.mock.calls.length]).toEqual(['On Monday, at nine', 0]);
  send.click();
  await expect.poll(() => onSent.mock.calls.length).toBe(1);
  // The second press sends the whole text, not only what was added.
  expect(onSend).toHaveBeenLastCalledWith('On Monday, at nine');
});

test('words that could not be sent are still there, also after the field was closed', async () => {
  // The first attempt fails and the second succeeds, in this order.
  const onSend = vi
    .fn()
    .mockRejectedValueOnce(new Error('Sign in to comment'))
    .mockResolvedValueOnce(undefined);
  // Each call makes a new composer under the same key and puts it in place of the old one, as when
  // the field is closed and opened again.
  const open = () => {
    const composer = createComposer({ placeholder: 'Write', sendLabel: 'Send', draftKey: 'a', onSend });
    document.body.replaceChildren(composer.el);
    return composer.el.querySelector('textarea')!;
  };
  const send = () => document.querySelector<HTMLElement>('.lxk-primary')!.click();
  const field = open();
  field.value = 'My words';
  // Setting the value by script sends no event, so the one that typing would bring is sent by
  // hand.
  field.dispatchEvent(new Event('input'));
  send();
  await expect.poll(() => document.querySelector('[role="alert"]')!.textContent).toBe('Sign in to comment');
  // This is a new field, so its words can only come from the draft that was kept.
  expect(open().value).toBe('My words');
  send();
  // The field is asked for anew, because the one from the beginning is no longer in the document.
  await expect.poll(() => document.querySelector('textarea')!.value).toBe('');
  // Opened once more, the field is empty, so the draft went with the sending and not only the
  // shown words.
  expect(open().value).toBe('');
});

test('an answer that was begun elsewhere goes on in every field for it, and is gone from all once it is sent', async () => {
  const onSend = vi.fn(async () => {});
  const names = { placeholder: 'Reply', sendLabel: 'Reply', draftKey: 'reply 1', onSend };
  // Both have the same draft key, as the list and the place in the text have for one thread.
  const composers = [createComposer(names), createComposer(names)] as const;
  document.body.replaceChildren(...composers.map(({ el }) => el));
  const [inList, atPlace] = composers.map(({ el }) => el.querySelector('textarea')!);
  atPlace!.value = 'I agree';
  atPlace!.dispatchEvent(new Event('input'));
  // The first field does not change by itself in this test. It takes over the common draft when it
  // is told to catch up.
  composers[0].catchUp();
  expect(inList!.value).toBe('I agree');
  composers[1].el.querySelector<HTMLElement>('.lxk-primary')!.click();
  await expect.poll(() => atPlace!.value).toBe('');
  // The same call also has to take the sent words away, or they could be sent a second time from
  // here.
  composers[0].catchUp();
  expect(inList!.value).toBe('');
});

test('a comment has its place again when what was deleted has come back', async () => {
  const there = new Set(['here']);
  // The answer calls both detached. The store's second function overrules that by what is on the
  // page.
  const comments = ['here', 'gone'].map((anchor) => thread(anchor, anchor, { isDetached: true }));
  const store = createThreadStore(
    async () => ({ ok: true, status: 200, data: { comments } }),
    (all) => all.map((one) => ({ ...one, isDetached: !there.has(one.id) })),
  );
  await store.refresh();
  expect(store.threads.map(({ isDetached }) => isDetached)).toEqual([false, true]);
  there.add('gone');
  // Nothing is requested again: the threads that the store already holds go through the placing
  // function once more.
  store.placeAnew();
  expect(store.threads.map(({ isDetached }) => isDetached)).toEqual([false, false]);
});

test('whoever deletes a comment with replies is told that these go, too', () => {
  const note = (id: string): CommentNote => ({
    id,
    body: id,
    user: { id: 'u', displayName: 'Ana', avatarUrl: null },
    createdAt: '2026-01-01T00:00:00Z',
    updatedAt: '2026-01-01T00:00:00Z',
    permissions: { resolve: true, reopen: true, edit: false, delete: true, reply: false, react: false },
    reactions: [],
  });
  const store = createThreadStore(
    async () => ({ ok: true, status: 200, data: {} }),
    (all) => [...all],
  );
  const asked = (replies: CommentNote[]) => {
    // What thread() gives comes second and so replaces the id and the time of the note.
    const about = { ...note('first'), ...thread('first', 'a'), resolved: false, isDetached: false, replies };
    const card = createThreadCard(about, { store, onPick() {}, selectedElement: () => null });
    // Labels appear as their keys here. The buttons are collected before any press, since a press
    // changes the text that they are found by.
    const buttons = [...card.el.querySelectorAll('button')].filter(
      (one) => one.textContent === 'comments.delete',
    );
    // One press only asks back and deletes nothing yet, so the new label is what the person is
    // asked.
    for (const button of buttons) button.click();
    return buttons.map((button) => button.textContent);
  };
  expect(asked([])).toEqual(['comments.deleteSure']);
  // The thread's own button comes first and warns of the replies. The reply has one, too, which
  // asks as for a single comment.
  expect(asked([note('reply')])).toEqual(['comments.deleteWithReplies', 'comments.deleteSure']);
});

test('where there is no mouse, what can be pressed is seen', () => {
  defineToolCss('comments', WIDGET_CSS);
  const style = document.getElementById('lx-tool-css-comments') as HTMLStyleElement;
  onTestFinished(() => style.remove());
  document.body.innerHTML = `<div ${TOOL_ROOT_ATTR} style="margin-top: 300px"><article class="lxk-cm-thread">
    <div class="lxk-cm-top"><button class="lxk-btn">Resolve</button></div>
    <div class="lxk-cm-note"><div class="lxk-cm-actions"><button class="lxk-btn" data-quiet>Delete</button></div></div>
  </article></div>`;
  const [resolve, remove] = document.querySelectorAll('button');
  const seen = () => [resolve, remove].map((one) => getComputedStyle(one!).opacity);
  expect(seen()).toEqual(['0', '0']);
  // The browser of the test has a mouse, and that can't be changed from here. So the rules for
  // "hover: none" are made to hold and the other hover rules are switched off, as on a touch
  // screen.
  for (const rule of style.sheet!.cssRules)
    if (rule instanceof CSSMediaRule && rule.conditionText.includes('hover'))
      rule.media.mediaText = rule.conditionText.includes('hover: none') ? 'all' : 'not all';
  expect(seen()).toEqual(['1', '1']);
  // An active thread has a look of its own, which must not hide the buttons again.
  document.querySelector('article')!.setAttribute('data-active', '');
  expect(seen()).toEqual(['1', '1']);
});

test('on a wide page each comment stands beside its words, also while the page is scrolled', async () => {
  // Kept so that the window can be given back in its old size at the end.
  const [width, height] = [innerWidth, innerHeight];
  await page.viewport(1200, 700);
  // The first two stand only 10px apart, less than a card is high, so their cards would overlap.
  // The others are far off, with a wide gap between 1800 and 4000.
  document.body.innerHTML = [200, 210, 1800, 4000]
    .map((top, at) => `<p id="w${at}" style="position: absolute; top: ${top}px">words</p>`)
    .join('');
  // The paragraphs are taken out of the flow, so the body needs a height of its own to be scrolled
  // this far.
  document.body.style.height = '5000px';
  defineToolCss('comments', WIDGET_CSS);
  const topOf = (el: Element) => Math.round(el.getBoundingClientRect().top);
  const data = [0, 1, 2, 3].map((at) => ({ ...thread(`w${at}`, `w${at}`), body: 'b', permissions: {} }));
  const store = createThreadStore(async () => ({ ok: true, status: 200, data: { comments: data } }));
  const panel = createCommentPanel({
    store,
    onLeave() {},
    onClose() {},
    onPick() {},
    // The place is measured in the window and not in the page, so it changes with scrolling.
    placeOf: (id) => topOf(document.getElementById(id)!),
    selectedElement: () => null,
  });
  panel.setOpen(true);
  await store.refresh();
  const cards = () => [...document.querySelectorAll('.lxk-cm-list > article')];
  // How far a card stands below its words, rounded to whole pixels. 0 means right beside them.
  const away = (at: number) => topOf(cards()[at]!) - topOf(document.getElementById(`w${at}`)!);
  await expect.poll(() => away(0)).toBe(0);
  // Right below the first.
  expect(topOf(cards()[1]!)).toBeGreaterThanOrEqual(Math.round(cards()[0]!.getBoundingClientRect().bottom));
  const list = document.querySelector('.lxk-cm-list')!;
  // Were the list as high as all its cards, it could not be scrolled, and the cards could not go
  // along with the page.
  expect(list.clientHeight).toBeLessThan(700);
  // The third words now stand at 300 in the window, well in sight.
  scrollTo(0, 1500);
  await expect.poll(() => away(2)).toBe(0);
  // Nothing is commented on here: the nearest is in sight all the same.
  scrollTo(0, 3000);
  // The window shows 3000 to 3700, between the words at 1800 and those at 4000, so any card in
  // sight was kept there at an edge.
  await expect.poll(() => cards().some((card) => topOf(card) > 0 && topOf(card) < 700)).toBe(true);
  // Below 1000px the page makes no room for the list, so the cards have to lose the margins that
  // held them beside their words.
  await page.viewport(800, 700);
  await expect.poll(() => (cards()[2] as HTMLElement).style.marginTop).toBe('');
  panel.setOpen(false);
  document.getElementById('lx-tool-css-comments')!.remove();
  document.body.removeAttribute('style');
  await page.viewport(width, height);
});

test('in a low window, a long thread leaves the room at the foot to the notices', async () => {
  const [width, height] = [innerWidth, innerHeight];
  await page.viewport(683, 320);
  defineToolCss('comments', WIDGET_CSS);
  document.documentElement.style.setProperty('--lx-stage-reserve-b', '60px');
  onTestFinished(async () => {
    document.getElementById('lx-tool-css-comments')?.remove();
    document.documentElement.removeAttribute('style');
    await page.viewport(width, height);
  });
  // 640 characters, so that the thread would be higher than this low window has room for.
  const about = thread('1', '1', { body: 'Really? '.repeat(80), resolved: false, permissions: {} } as never);
  const store = createThreadStore(async () => ({ ok: true, status: 200, data: { comments: [about] } }));
  await store.refresh();
  document.body.innerHTML = `<p ${ID}="1">Words</p>`;
  const parts = { store, onPick() {}, selectedElement: () => null };
  createPlacedPopovers({ openPopover: openToolPopover } as never, parts).read(
    '1',
    document.querySelector('p')!,
  );
  const pop = () => document.querySelector('.lxk-cm-pop:not([inert])')!.getBoundingClientRect();
  // It has to end at 188 or higher. A popover that is inert is passed over, as it is no longer the
  // open one.
  await expect.poll(() => pop().bottom).toBeLessThanOrEqual(320 - 60 - 72);
  // Keeping clear of the foot must not be bought by squeezing the thread until nothing can be
  // read.
  expect(pop().height).toBeGreaterThan(100);
});
