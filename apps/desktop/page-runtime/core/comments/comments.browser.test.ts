/*
 * Runs the comment runtime in a real page: openFrame supplies the markup, hear plays a message
 * from the shell, and posted reads what the frame sends back. The modules are installed once for
 * all tests, so they share the recorded requests, the connected widget and the view of the marks.
 * The access test has to run before those that use frame.w, because it creates that object and
 * connects it. Later tests swap single methods on it and then look at which of them the runtime
 * calls.
 */
import { expect, test, vi } from 'vitest';
import { ELEMENT_ID_ATTR } from '#shared/page/element-id.ts';
import { openFrame } from '../test-frame.ts';
import type { CommentAccess } from './comment-widget.ts';
import type { CommentWidget } from './loaded-widget.ts';

// Requests end here, made as the browser would make them.
const requests: Request[] = [];
// This has to be in place before the imports below: service-access.ts copies globalThis.fetch into
// a constant as it loads, so a later replacement would go unnoticed. Wrapping the arguments in a
// Request also makes each address absolute.
globalThis.fetch = async (...asked) => {
  requests.push(new Request(...asked));
  return Response.json({ comments: [] });
};
/**
 * Loaded dynamically because static imports would run before the assignment above.
 */
const { commentOnPressed, commentOnSelected, installCommentKey } = await import('./comment-commands.ts');
const { installCommentMarks } = await import('./comment-marks.ts');
const { installCommentPlaces } = await import('./comment-places.ts');
const targets = await import('./comment-targets.ts');
const { installCommentWidget, widgetBase } = await import('./comment-widget.ts');
installCommentWidget();
installCommentKey();
installCommentPlaces();
installCommentMarks();

/**
 * Turns `<p #a>` into a paragraph whose id and element id are both "a". Markup with a plain
 * id="at" therefore has no element id, which some tables below depend on.
 */
const page = (html: string) => openFrame(html.replace(/#(\w+)/g, `id="$1" ${ELEMENT_ID_ATTR}="$1"`));
/**
 * The offset counts characters in a text node, but children in an element.
 */
const caretIn = (node: Node, offset: number) => getSelection()!.collapse(node, offset);

/**
 * The widget's script runs in this same window: it reads `w` as a bare name, and its assignment to
 * `access` becomes a window property that the tests can wait for.
 */
interface WithWidget extends Window {
  w: CommentWidget;
  access?: CommentAccess | null;
  lxConnectComments(widget: CommentWidget): CommentAccess | null;
}
const frame = window as unknown as WithWidget;
/** A widget whose script is written into its own address; what the runtime adds to it is a comment there. */
const WIDGET = 'data:text/javascript,access=lxConnectComments(w);//';

test.each([
  ['/api/v1', ''],
  ['https://x.org/lumivex/api/v2/', 'https://x.org/lumivex'],
  ['https://x.org/', 'https://x.org'],
])('the widget of %s lies below "%s"', (apiBase, base) => {
  // What stands before the /api/ part is kept, so a service under /lumivex keeps that folder. An
  // address without that part loses just its closing slash.
  expect(widgetBase(apiBase)).toBe(base);
});

test('only the widget gets an access, and gets it once', async () => {
  const { hear, posted } = openFrame('<p>page</p>');
  const text = vi.fn(() => true);
  frame.w = { commentOnText: text, commentOnElements: vi.fn(), openThreadsOf: vi.fn(), takeKeyboard: vi.fn() };
  // Later properties win, so a test names only what differs from the usual message.
  const mount = (more: object) =>
    hear('mount-comment-widget', { apiBase: WIDGET, internalPageId: 'p/1', scope: '', ...more });
  mount({ internalPageId: '' });
  // Without a page id nothing is mounted, and even the right widget object gets no access yet.
  expect(document.querySelector('script[data-veskarune-comment-widget]')).toBeNull();
  expect(frame.lxConnectComments(frame.w)).toBeNull();
  const discussion = { comments: [{ id: 'c1' }], isOpen: false };
  mount({ strings: { a: 'b' }, panelOpen: true, discussion });
  mount({});
  const loaders = document.querySelectorAll('script[data-veskarune-comment-widget="1"]');
  // Two mounts for the same page leave one loader, still with the strings and open panel of the
  // first. The blank scope has become "workspace".
  expect([...loaders].map((loader) => ({ ...(loader as HTMLElement).dataset }))).toEqual([
    {
      veskaruneCommentWidget: '1',
      veskaruneOverlay: 'comment-widget',
      qzApi: WIDGET,
      qzScope: 'workspace',
      qzInternalPageId: 'p/1',
      qzStrings: '{"a":"b"}',
      qzPanelOpen: '1',
    },
  ]);
  // The script loads asynchronously and asks for the access itself, so the test has to wait for
  // it.
  await expect.poll(() => frame.access).toBeTruthy();
  // The access is handed out a single time; asking again with the same object yields null.
  expect(frame.lxConnectComments(frame.w)).toBeNull();

  // What the shell has read isn't asked again, but only once.
  const read = async () => [(await frame.access!.ask('GET', '')).data, requests.length];
  // Counted before the first read. That read is answered from the discussion in the mount message,
  // so the count stays; the second read goes to the service and adds one.
  const before = requests.length;
  expect(await read()).toEqual([{ comments: [{ id: 'c1' }], commentsWorkspaceEnabled: false }, before]);
  expect((await read())[1]).toBe(before + 1);

  // The shell sends what the person changes, and the widget itself what it finds.
  const resolving = frame.access!.ask('PATCH', '/c1/resolve', { resolved: true });
  // The change travels as a message to the shell, and its id ties the later answer to the waiting
  // promise.
  const change = posted('comment:change').at(-1)!;
  expect(change).toMatchObject({ method: 'PATCH', path: '/c1/resolve', body: { resolved: true } });
  // A refusal is an answer too: the promise resolves with status 403 instead of rejecting.
  hear('comment:changed', { id: change.id, ok: false, status: 403, data: null });
  expect(await resolving).toEqual({ ok: false, status: 403, data: null });
  // The count hasn't moved since the second read, so the change made no request from the frame.
  expect(requests).toHaveLength(before + 1);
  // A path that climbs out of the page's comments throws at once, before a promise exists.
  expect(() => frame.access!.ask('GET', '/../../admin')).toThrow();

  // A colleague has renamed the page.
  mount({ internalPageId: 'p/2' });
  // The access obtained for p/1 now addresses p/2, so the page id is looked up per request. Its
  // slash is encoded, or it would split the path.
  await frame.access!.ask('POST', '/reconcile', { presentElementIds: [] });
  expect(requests.at(-1)!.url).toMatch(/\/pages\/p%2F2\/comments\/reconcile$/);
});

test('the panel follows the shell, also before the widget is there', () => {
  const { hear, at } = openFrame('<script data-veskarune-comment-widget="1"></script>');
  const loader = at('[data-veskarune-comment-widget]');
  const heard = vi.fn();
  addEventListener('veskarune:set-comment-panel-open', (event) => heard((event as CustomEvent).detail));
  // The state goes both onto the loader and out as an event. Closing removes the attribute instead
  // of writing "0".
  hear('comment:set-panel-open', true);
  expect(loader.getAttribute('data-qz-panel-open')).toBe('1');
  hear('comment:set-panel-open', false);
  expect(loader.hasAttribute('data-qz-panel-open')).toBe(false);
  expect(heard.mock.calls).toEqual([[true], [false]]);
});

test.each([
  ['<span data-lx-equation #eq><i id="at">x</i></span>', 'eq'],
  ['<div data-lx-object #ob><p id="at">x</p></div>', undefined],
  ['<div data-lx-object #ob><svg><g id="at"></g></svg></div>', 'ob'],
  ['<div data-lx-object id="at"></div>', 'at'],
  ['<p id="at">x</p>', undefined],
])('%s is commented on as %s', (html, thing) => {
  const { at } = page(html);
  // Text inside an object has no anchor of its own, while a drawing inside it leads to the whole
  // object. The optional chaining turns a missing anchor into the undefined of the table.
  expect(targets.commentAnchorFor(at('#at'))?.id).toBe(thing);
});

test.each([
  ['a |well-known fact', 'well-known'],
  ['a well-kn|own fact', 'well-known'],
  ['l’été|, dit-il', 'l’été'],
  ['two  |  gaps', null],
])('the word at the caret in "%s"', (text, word) => {
  // The bar marks the caret and is taken out of the text, so its index is the offset: 9 in "a
  // well-kn|own fact". Hyphens and apostrophes belong to the word, and a caret at its very edge
  // still counts.
  const { at } = page(`<p>${text.replace('|', '')}</p>`);
  caretIn(at('p').firstChild!, text.indexOf('|'));
  expect(targets.selectWordAtCaret(document)).toBe(word !== null);
  expect(getSelection()!.toString()).toBe(word ?? '');
});

test('a comment is about the selected elements, else about the block with the caret', () => {
  const { at } = page(
    '<section data-lx-doc-tab #tab><p #a>one</p><p #b>two</p><p #c><img #img> text</p></section>',
  );
  const ids = (selected: Element[]) => targets.targetsFor(document, selected).map((el) => el.id);
  caretIn(at('#b').firstChild!, 1);
  expect(ids([])).toEqual(['b']);
  // A whole tab is no target, so the block with the caret is taken as if nothing were selected.
  expect(ids([at('#tab')])).toEqual(['b']);
  // A repeated element counts once, while an image stays beside the paragraph that contains it.
  expect(ids([at('#c'), at('#img'), at('#img')])).toEqual(['c', 'img']);
  // The section has three children, so offset 3 lies behind the last one and falls back to it;
  // offset 0 takes the first.
  caretIn(at('#tab'), 3);
  expect(ids([])).toEqual(['c']);
  caretIn(at('#tab'), 0);
  expect(ids([])).toEqual(['a']);
});

test.each([
  ['m', 'KeyM', false, 1],
  // A Mac writes this with the key.
  ['µ', 'KeyM', false, 1],
  ['µ', 'KeyM', true, 0],
])('the key of the menu opens a comment: %s (AltGr: %s)', (key, code, modifierAltGraph, times) => {
  const { at } = page('<p #a>one two</p>');
  const text = vi.fn(() => true);
  // The methods are replaced on the object that was connected earlier, since a new object would
  // not be known to the runtime.
  Object.assign(frame.w, { commentOnText: text });
  // Windows reports AltGr as Ctrl and Alt together, so only the AltGraph modifier tells a typed µ
  // from the shortcut.
  const keys = { key, code, modifierAltGraph, ctrlKey: true, altKey: true, bubbles: true };
  at('#a').dispatchEvent(new KeyboardEvent('keydown', keys));
  expect(text).toHaveBeenCalledTimes(times);
});

test('with a bare caret, its word is offered first, and its block when nobody takes the word', async () => {
  const { at } = page('<p #a>one two</p><p #b>  </p>');
  const assign = vi.fn((el: Element) => el.id);
  const text = vi.fn(() => false);
  Object.assign(frame.w, { commentOnText: text, commentOnElements: vi.fn() });
  // Offset 5 lies between "t" and "w", so the word is "two".
  caretIn(at('#a').firstChild!, 5);
  expect(commentOnSelected(document, [], assign)).toBe(true);
  expect(getSelection()!.toString()).toBe('two');
  // The call has already answered true; the word is offered repeatedly, and the block follows only
  // after more than five refusals, with the selection collapsed again.
  await vi.waitFor(() => expect(frame.w.commentOnElements).toHaveBeenCalledWith([at('#a')]));
  expect(text.mock.calls.length).toBeGreaterThan(5);
  expect(getSelection()!.isCollapsed).toBe(true);
  // This block holds nothing but spaces, so there is no word to offer and the widget gets the
  // element at once.
  expect(commentOnPressed(document, at('#b'), assign)).toBe(true);
  expect(frame.w.commentOnElements).toHaveBeenLastCalledWith([at('#b')]);
  expect(assign).toHaveBeenLastCalledWith(at('#b'));
});

test.each([
  ['<span data-lx-equation><i id="at">x</i></span>', true],
  ['<div data-lx-object data-lx-viz><svg><text id="at">x</text></svg></div>', true],
  ['<div data-lx-object><svg><text id="at">x</text></svg></div>', false],
  ['<div data-lx-object data-lx-viz><p id="at">x</p></div>', false],
])('a selection in %s lies in a thing: %s', (html, answer) => {
  const { at } = page(html);
  getSelection()!.selectAllChildren(at('#at'));
  // Drawn text counts only inside an object marked data-lx-viz, and ordinary paragraphs there
  // don't count.
  expect(targets.selectionInThing(document)).toBe(answer);
});

test('the shell is told where elements are, in the order it asked, and which are in view', async () => {
  const { hear, posted } = page(
    `<p #a class="x" title="t"> one\n two </p><p #b style="margin-top:200vh">${'long '.repeat(30)}</p>`,
  );
  hear('comment:get-element-positions', ['b', 'gone', 'a']);
  const [positions] = posted('comment:element-positions');
  // A missing element keeps its place in the answer with an infinite top: above 500, yet not
  // finite.
  expect(positions!.map(({ elementId, top }) => [elementId, top > 500, Number.isFinite(top)])).toEqual([
    ['b', true, true],
    ['gone', true, false],
    ['a', false, true],
  ]);
  // The text has 150 characters and is cut to 60.
  expect(positions![0]!.textPreview).toHaveLength(60);
  expect(positions![2]).toMatchObject({ tagName: 'p', textPreview: 'one two', attrs: { id: 'a', class: 'x' } });
  // Three scroll events in a row lead to one report.
  for (let i = 0; i < 3; i++) dispatchEvent(new Event('scroll'));
  await expect.poll(() => posted('comment:viewport-elements')).toEqual([['a']]);
});

test('in a long text, the same lines are told as by a look at each', async () => {
  const lines = Array.from({ length: 400 }, (_, i) => `<p #p${i}${i % 7 ? '' : ' hidden'}>line ${i}</p>`);
  const { posted } = page(`<section data-lx-doc-tab>${lines.join('')}</section>`);
  scrollTo(0, document.documentElement.scrollHeight / 2);
  const inView = [...document.querySelectorAll('p')].filter((line) => {
    const { top, bottom, height } = line.getBoundingClientRect();
    return height > 0 && bottom >= 0 && top <= innerHeight;
  });
  // Takes the latest report, as scrolling can cause several, and drops hidden lines, which the
  // runtime may name.
  const told = () =>
    posted('comment:viewport-elements')
      .at(-1)
      ?.filter((id) => !document.getElementById(id)?.hidden);
  await expect.poll(told).toEqual(inView.map(({ id }) => id));
  // The window is shared, so the next test has to start at the top again.
  scrollTo(0, 0);
});

test('marks stand over the commented elements and follow them', async () => {
  const { hear, at } = page('<p #a>one</p><p #b>two</p>');
  hear('comment:highlight', ['a', 'gone', 'b']);
  const borders = [...document.querySelectorAll<HTMLElement>('[data-veskarune-overlay="comment-border"]')];
  const badge = document.querySelector<HTMLElement>('[data-comment-badge-id="b"]')!;
  const box = at('#b').getBoundingClientRect();
  // Borders stand in the order asked, and the missing element keeps a hidden one.
  expect(borders.map(({ hidden }) => hidden)).toEqual([false, true, false]);
  expect(borders[2]!.getBoundingClientRect()).toEqual(box);
  // With a right edge at 600 and a top at 40, the badge stands at 568px and 19px.
  expect([badge.style.left, badge.style.top]).toEqual([`${box.right - 32}px`, `${box.top - 21}px`]);
  badge.click();
  expect(frame.w.openThreadsOf).toHaveBeenCalledWith('b');
  // The first paragraph grows without a scroll or message, which pushes the second down; its
  // border has to follow.
  at('#a').style.height = '100px';
  await expect.poll(() => borders[2]!.getBoundingClientRect().top).toBe(at('#b').getBoundingClientRect().top);
  hear('comment:set-view', 'minimize');
  expect([borders[0]!.checkVisibility(), badge.checkVisibility()]).toEqual([false, true]);
  hear('comment:set-view', 'hide');
  expect(badge.checkVisibility()).toBe(false);
  hear('comment:highlight', []);
  expect(document.querySelector('[data-comment-badge-id]')).toBeNull();
  // The view outlasts an emptied list of marks, so it is put back by hand.
  hear('comment:set-view', 'expand');
});

test('a commented element is selected as by a click; one that is gone is not', () => {
  const { hear, posted } = page('<p #a>one</p>');
  hear('comment:select-element', 'gone');
  hear('comment:select-element', 'a');
  // Two requests, one message: the missing element is passed over silently.
  expect(posted('element-selected')).toHaveLength(1);
  expect(posted('element-selected')[0]).toMatchObject({ tagName: 'p', veskaruneId: 'a', isStatic: true });
});
