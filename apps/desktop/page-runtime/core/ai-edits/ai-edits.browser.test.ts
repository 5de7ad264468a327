/*
 * Drives AI edits the way the shell does, in a real page: messages go in through `tell`, the
 * frame's answers gather in `told`, and the tests then look at the document, the selection and the
 * undo history. The handlers are hooked up once, while locks, page, history and answers are set
 * back before each test. An edit usually runs as lock, apply, then done or cancel; edits of
 * selected words go without a lock. The last table calls the sanitizer directly.
 */
import { beforeAll, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import type { AiEditLock, AiTextRange } from '#shared/frame/ai-edit.ts';
import { elementIdOf } from '#shared/page/dom/id-marks.ts';
import { highlightCommented } from '../comments/comment-marks.ts';
import { replaceHost } from '../frame/host-link.ts';
import { watchRemovals } from '../history/removed-place.ts';
import { undoManager } from '../history/undo-history.ts';
import { getOrAssignElementId } from '../identity/element-ids.ts';
import { canvas } from '../neighbours/canvas.ts';
import { stripTransientEditorChrome } from '../operations/clean-markup.ts';
import { sanitizeAIHtml } from './ai-html.ts';
import { aiEditLocks, installAiLocks, isElementLockedByAI, releaseAILockBySession } from './ai-locks.ts';
import { installElementEdits } from './element-edit.ts';
import { installRangeEdits } from './range-edit.ts';
import { captureAiTextRange, rangeFromTextOffsets } from './text-offsets.ts';

/** What the frame has told the shell, as "channel" or "channel: detail". */
let told: string[] = [];
/**
 * Plays the shell: what is passed here reaches the handlers as a message from outside. It is set
 * anew before each test, together with the host that listens for the answers.
 */
let tell: (channel: string, ...args: unknown[]) => void;

/**
 * The elements carry their ids from the start, so a page that has been edited and put back can be
 * compared with this string character by character. The text of #a is "one two three", split over
 * three nodes, and the offsets in the tests below count through it.
 */
const PAGE =
  '<main data-lumivex-ele-id="m"><p id="a" data-lumivex-ele-id="a">one <b data-lumivex-ele-id="b">two</b> three</p><p data-lumivex-ele-id="c">four</p></main>';

beforeAll(() => {
  installAiLocks();
  installElementEdits();
  installRangeEdits();
  watchRemovals();
});

beforeEach(() => {
  const hear = replaceHost((channel, [payload]) => {
    const { why, lockedBy, selector } = (payload ?? {}) as {
      why?: string;
      lockedBy?: AiEditLock;
      selector?: string;
    };
    // The first detail present wins: the reason of a refusal, then the session that holds a
    // conflicting lock, then the selector. A conflict therefore reads "ai-lock-conflict: 0",
    // naming the holder and not the one who asked.
    told.push([channel, why ?? lockedBy?.sessionId ?? selector].filter(Boolean).join(': '));
  });
  tell = (channel, ...args) => hear(channel, args);
  // Releasing a lock posts "ai-lock-released" to the host that was just put in, which is why
  // `told` is emptied last. A lock left over from an earlier test would otherwise turn down the
  // next request for #a.
  for (const { sessionId } of [...aiEditLocks.values()]) releaseAILockBySession(sessionId);
  document.body.innerHTML = PAGE;
  undoManager.undoStack = [];
  undoManager.redoStack = [];
  told = [];
});

/**
 * Takes the runtime's own marks out first, so that lock frames and the like don't count as a
 * change of the page.
 */
const page = () => stripTransientEditorChrome(document.body.innerHTML);
const at = (selector: string) => document.querySelector<HTMLElement>(selector)!;

describe('locks', () => {
  test.each<[string, string[], string]>([
    // Selectors locked in this order by sessions 0, 1, …, and what the last one hears.
    ['an element', ['#a'], 'ai-lock-acquired: #a'],
    ['its sibling too', ['#a', 'p + p'], 'ai-lock-acquired: p + p'],
    ['the same selector again', ['#a', '#a'], 'ai-lock-conflict: 0'],
    ['something inside', ['#a', '#a > b'], 'ai-lock-conflict: 0'],
    ['something around', ['#a > b', 'p + p', 'main'], 'ai-lock-conflict: 0'],
    ['an element of a locked page', ['body', '#a'], 'ai-lock-conflict: 0'],
    ['the page while something is locked', ['#a', 'p + p', 'body'], 'ai-lock-conflict: 0'],
    ['beside one that finds nothing', ['#gone', '#a'], 'ai-lock-acquired: #a'],
  ])('%s', (_what, selectors, answer) => {
    // The position in the list serves as session id. Where several locks stand in the way, the
    // earliest is named: "main" lies around both #a > b and p + p, and hears of 0. A selector that
    // finds nothing is still locked, but gets in the way of no element.
    for (const [n, selector] of selectors.entries())
      tell('acquire-ai-lock', { selector, sessionId: String(n) });
    expect(told.at(-1)).toBe(answer);
  });

  test('hold everything inside, are seen, and leave nothing behind', () => {
    tell('acquire-ai-lock', { selector: '#a', sessionId: 's' });
    expect(isElementLockedByAI(at('#a > b'))).toBe(true);
    expect(isElementLockedByAI(at('p + p'))).toBe(false);
    expect(getComputedStyle(at('#a')).outlineStyle).toBe('dashed');
    expect(at('[data-lock-session]').title).toBe('AI Edit in progress');
    // The lock's outline and its label are in the document at this point; they vanish only through
    // the cleaning in `page`, so what would be saved is unchanged.
    expect(page()).toBe(PAGE);
    tell('apply-ai-edit-done', { sessionId: 's' });
    expect(told.at(-1)).toBe('ai-lock-released: #a');
    expect(document.querySelector('[data-lock-session]')).toBeNull();
    expect(isElementLockedByAI(at('#a > b'))).toBe(false);
  });
});

describe('an edit of an element', () => {
  test('a new version of a slide keeps the notes that nobody sees on it, or brings its own', () => {
    // Without notes the whole inner div is left out, not just emptied: an empty one could pass for
    // notes that the new version brings along.
    const slide = (words: string, notes = '') =>
      `<section data-lumivex-slide data-lumivex-ele-id="s"><h2>${words}</h2>${notes && `<div data-lumivex-notes hidden>${notes}</div>`}</section>`;
    document.body.innerHTML = slide('Old', 'Smile');
    const edit = (newHtml: string) =>
      tell('apply-ai-edit', { cssSelector: 'section', newHtml, sessionId: 'n' });
    tell('acquire-ai-lock', { selector: 'section', sessionId: 'n' });
    edit(slide('New'));
    // `textContent` also counts what is hidden, so the notes show up here right behind the
    // heading. The second edit must end with "Lächeln" alone, neither losing the notes nor keeping
    // both.
    expect(at('section').textContent).toBe('NewSmile');
    expect(at('section > [data-lumivex-notes]').hidden).toBe(true);
    edit(slide('Neu', 'Lächeln'));
    expect(at('section').textContent).toBe('NeuLächeln');
    tell('apply-ai-edit-done', { sessionId: 'n' });
  });

  // Stops before the edit is done, so each test chooses its own ending. Called twice, the second
  // request for the lock is refused, since a conflict is found even with the same session; the
  // edit still lands under the lock already held.
  const run = (newHtml: string) => {
    tell('acquire-ai-lock', { selector: '#a', sessionId: 's' });
    tell('apply-ai-edit', { cssSelector: '#a', newHtml, sessionId: 's' });
  };

  test.each([
    ['a new version', '<p id="a">new</p>', 'new'],
    ['a new version under its element id', '<h2 data-lumivex-ele-id="a">new</h2>', 'new'],
    ['a new version without any id', '<p>new</p>', 'new'],
    ['content', 'plain <i>words</i>', 'plain words'],
  ])('lands %s, becomes one undo step, and keeps its ids', (_what, html, text) => {
    run(html);
    tell('apply-ai-edit-done', { sessionId: 's' });
    // Looked up by its position, because the edit may have put another element there, even one
    // with another tag, as the h2 shows. Both the element id and the plain id must carry over,
    // whichever of them the new markup lacks.
    const edited = at('main').firstElementChild!;
    expect(edited.textContent).toBe(text);
    expect([elementIdOf(edited), edited.id]).toEqual(['a', 'a']);
    expect(undoManager.undoStack.map(({ type }) => type)).toEqual(['aiEdit']);
    undoManager.undo();
    expect(page()).toBe(PAGE);
    undoManager.redo();
    expect(at('main').firstElementChild!.textContent).toBe(text);
  });

  test.each([
    ['it all', 'a', 'a', 'new'],
    ['it among others', 'a', 'c', 'newfour'],
    ['a part of it', 'b', 'b', ''],
  ])(
    'that lands where the person has selected %s leaves the new words selected, if all are',
    (_what, from, to, now) => {
      const [first, last] = [from, to].map((id) => at(`[data-lumivex-ele-id="${id}"]`));
      getSelection()!.setBaseAndExtent(first!, 0, last!, last!.childNodes.length);
      run('<p>new</p>');
      // A selection puts line breaks between paragraphs, which are dropped before comparing. With
      // only the bold word selected, nothing stays selected, since that was just a part of what
      // was replaced.
      expect(getSelection()!.toString().replaceAll('\n', '')).toBe(now);
      tell('apply-ai-edit-done', { sessionId: 's' });
    },
  );

  test('that is cancelled leaves the page as it was, with what it put beside the element', () => {
    run('<p id="a">first try</p>');
    run('<p id="a">second try</p><p>and more</p>');
    // The edited paragraph, the one added beside it, and "four". Cancelling has to go back past
    // both tries and remove the added node, yet it leaves the lock in place and no undo step
    // behind.
    expect(at('main').children.length).toBe(3);
    tell('cancel-ai-edit', { sessionId: 's' });
    expect(page()).toBe(PAGE);
    expect(undoManager.undoStack).toEqual([]);
    expect(isElementLockedByAI(at('#a'))).toBe(true);
  });

  test.each([
    ['puts back what nobody has touched since', '', 'one two three'],
    ['leaves what the person has written since', ' and mine', 'new and mine'],
  ])('that fell silent and is cancelled late %s', (_what, written, text) => {
    // The clock is faked before the edit starts, so that the timer waiting for a sign of life is
    // faked too. After 120 seconds of silence the lock is gone, but a late cancel still finds the
    // edit.
    vi.useFakeTimers();
    run('<p id="a">new</p>');
    vi.advanceTimersByTime(120_000);
    vi.useRealTimers();
    expect(isElementLockedByAI(at('#a'))).toBe(false);
    // Appending an empty string leaves the markup as it was, so the edit counts as untouched and
    // is taken back. With " and mine" the person's words would be lost, so the cancel changes
    // nothing.
    at('#a').append(written);
    tell('cancel-ai-edit', { sessionId: 's' });
    expect(at('#a').textContent).toBe(text);
  });

  test('of several elements is cancelled through undo', () => {
    const edits = [
      { selector: '#a', newHtml: '<p id="a">x</p>' },
      { selector: 'p + p', newHtml: '<p>y</p>' },
    ];
    tell('apply-ai-edit-multi', { edits, sessionId: 's' });
    expect(at('main').textContent).toBe('xy');
    tell('cancel-ai-edit', { sessionId: 's' });
    expect(page()).toBe(PAGE);
  });
});

describe('an edit of selected words', () => {
  // Selects from one point to another, then captures the selection as a range relative to #a, as
  // offsets into its text. Answers null where the selection can't be used. Earlier ranges are
  // removed first, because a browser may ignore a second one.
  const select = (from: Node, start: number, to: Node, end: number) => {
    const range = document.createRange();
    range.setStart(from, start);
    range.setEnd(to, end);
    getSelection()!.removeAllRanges();
    getSelection()!.addRange(range);
    const hostOf = (node: Node) => (node instanceof Element ? node : node.parentElement);
    return captureAiTextRange(
      at('#a'),
      getSelection(),
      hostOf,
      getOrAssignElementId,
      stripTransientEditorChrome,
    );
  };
  // Two characters into "one " and two into "two": offsets 2 to 6, "e tw", across the border of
  // the bold word.
  const words = () => select(at('#a').firstChild!, 2, at('b').firstChild!, 2)!;

  test('lands on them alone, is selected, and undone in one step', () => {
    const range = words();
    expect(range).toMatchObject({ hostId: 'a', start: 2, end: 6, text: 'e tw' });
    tell('apply-ai-range-edit', {
      sessionId: 's',
      range,
      html: '<em onclick="x()">E</em><script>x()</script>',
    });
    // "on" before the range, the new "E", and "o three" after it. The script element and the click
    // handler are gone.
    expect(at('#a').textContent).toBe('onEo three');
    expect(at('em').hasAttribute('onclick')).toBe(false);
    expect(getSelection()!.toString()).toBe('E');
    undoManager.undo();
    expect(page()).toBe(PAGE);
  });

  test.each([
    ['2', 'one 2 three'],
    ['<b>2</b> ', 'one 2 three'],
  ])('that were selected with the spaces around them keeps these: %j', (html, text) => {
    at('#a').innerHTML = 'one two three';
    const line = at('#a').firstChild!;
    // Characters 3 to 8 are " two ", with a space at both ends. The answer may lack both or bring
    // one; in either case exactly one space must stand on each side.
    tell('apply-ai-range-edit', { sessionId: 's', range: select(line, 3, line, 8), html });
    expect(at('#a').textContent).toBe(text);
  });

  test('leaves nothing of a link or bold word that it takes the place of', () => {
    const [line, bold, rest] = at('#a').childNodes;
    // Ends one character into " three", so "two " is taken with the space outside the bold
    // element. The old bold element must not remain around the new one, or empty beside it.
    const place = select(bold!.firstChild!, 0, rest!, 1);
    tell('apply-ai-range-edit', { sessionId: 's', range: place, html: '<b>2</b>' });
    expect(at('#a').innerHTML.replace(/ data[^>]*/g, '')).toBe('one <b>2</b> three');
    expect(line!.textContent).toBe('one ');
  });

  test('never puts a link that begins the line, and was selected with the space behind it, into itself', () => {
    const link = (words: string) => `<a data-lumivex-ele-id="l" href="#c">${words}</a>`;
    at('#a').innerHTML = `${link('two')} three`;
    const [old, rest] = at('#a').childNodes;
    const range = select(old!.firstChild!, 0, rest!, 1);
    tell('apply-ai-range-edit', { sessionId: 's', range, html: link('2') });
    expect(at('#a').textContent).toBe('2 three');
    // The new link has the same element id as the old one. A count of two would mean that it had
    // landed inside the old link or next to it.
    expect(document.querySelectorAll('#a a')).toHaveLength(1);
  });

  test.each([
    ['two ', '2', 'one <b id>2</b> three'],
    ['two ', '<b data-lumivex-ele-id="b">2</b>', 'one <b id>2</b> three'],
    ['two ', '<b>2</b>', 'one <b id>2</b> three'],
    ['one two', 'First, 2', '<span id>First, 2</span> three'],
  ])('keeps the comment on a bold word, and makes no others bold: %j becomes %j', (old, html, line) => {
    const bold = at('b');
    // The bold word counts as commented on, so its element id must outlive the edit. If the
    // selection is that word, the bold element keeps the id; if it reaches beyond, as in "one
    // two", a plain span takes the id over, and "First" doesn't turn bold.
    highlightCommented([getOrAssignElementId(bold)]);
    onTestFinished(() => highlightCommented([]));
    const range =
      old === 'two '
        ? select(bold.firstChild!, 0, bold.nextSibling!, 1)
        : select(bold.previousSibling!, 0, bold.firstChild!, 3);
    tell('apply-ai-range-edit', { sessionId: 's', range, html });
    expect(at('#a').innerHTML.replaceAll('data-lumivex-ele-id="b"', 'id')).toBe(line);
  });

  // Each case spoils one thing in an otherwise good range. "e to" is as long as "e tw", so the
  // offsets still fit and only comparing the words can tell that the text has changed.
  test.each<[string, (range: AiTextRange) => AiTextRange | undefined]>([
    ['no-range', () => undefined],
    ['host-gone', (range) => ({ ...range, hostId: 'gone' })],
    ['text-changed', (range) => ({ ...range, text: 'e to' })],
  ])('is missed: %s', (why, changed) => {
    tell('apply-ai-range-edit', { sessionId: 's', range: changed(words()), html: 'x' });
    expect(told).toEqual([`apply-ai-edit:range-missed: ${why}`]);
    expect(page()).toBe(PAGE);
  });

  // The whole text, child nodes 0 to 3, is no part of it, and the single character from 3 to 4 is
  // just a space. Neither gives a range.
  test('needs a part of the text', () => {
    expect(select(at('#a'), 0, at('#a'), 3)).toBeNull();
    expect(select(at('#a').firstChild!, 3, at('#a').firstChild!, 4)).toBeNull();
  });

  // Offset 4 is both the end of "one " and the start of "two". The text has 13 characters, so an
  // end at 99 finds no place, and a range from 4 to 4 is empty.
  test('on the border of two texts begins in the earlier one', () => {
    const range = rangeFromTextOffsets(at('#a'), 4, 7)!;
    expect([range.startContainer, range.startOffset]).toEqual([at('#a').firstChild, 4]);
    expect(rangeFromTextOffsets(at('#a'), 4, 99)).toBeNull();
    expect(rangeFromTextOffsets(at('#a'), 4, 4)).toBeNull();
  });
});

test('an element is too large for its box only where it still is once it has arrived', async () => {
  const edit = async (height: number) => {
    document.body.innerHTML = `<div data-box style="height: 100px; overflow: hidden"><figure id="f" style="margin: 0"></figure></div>`;
    vi.spyOn(canvas, 'coordinateOwnerFor').mockReturnValue(at('[data-box]'));
    tell('acquire-ai-lock', { selector: '#f', sessionId: 's' });
    const newHtml = `<figure id="f" style="margin: 0; height: ${height}px"></figure>`;
    tell('apply-ai-edit', { cssSelector: '#f', newHtml, sessionId: 's' });
    tell('apply-ai-edit-done', { sessionId: 's' });
    // While it moves, a figure of 100 px reaches up to 10 px below its box and would seem too
    // large. The check has to wait for the movement to end; the 50 ms after it leave time for the
    // report.
    const move = at('#f').animate([{ transform: 'translateY(10px)' }, {}], 200);
    await move.finished;
    await new Promise((resolve) => setTimeout(resolve, 50));
    return told.includes('apply-ai-edit:overflow');
  };
  // The figure that fits has to go first: `told` isn't emptied between the two, so a report from
  // the larger one would count for both.
  expect([await edit(100), await edit(110)]).toEqual([false, true]);
  vi.restoreAllMocks();
});

// Pairs of markup and what is left of it. The tab inside "javascript:" is passed over when the
// scheme is read, and the link stays with a harmless address. The sanitizer's rules let
// `contenteditable` through, so in the last pair it is the cleaning of editor marks afterwards
// that removes it.
test.each([
  ['<img src="x" onerror="a()">', '<img src="x">'],
  ['<a href="java\tscript:a()">a</a>', '<a href="#blocked">a</a>'],
  [
    '<iframe src="https://a.b/c" srcdoc="<script>a()</script>"></iframe>',
    '<iframe src="https://a.b/c"></iframe>',
  ],
  ['<object data="a"></object><p>b</p>', '<p>b</p>'],
  [
    '<math><semantics><mi>x</mi><annotation encoding="application/x-tex">x</annotation></semantics></math>',
    '<math><semantics><mi>x</mi><annotation encoding="application/x-tex">x</annotation></semantics></math>',
  ],
  [
    '<svg><a><animate attributeName="href" values="javascript:a()"></animate>b</a></svg>',
    '<svg><a>b</a></svg>',
  ],
  ['<p data-lxp-x="" contenteditable="true">a</p>', '<p>a</p>'],
])('makes safe: %s', (html, safe) => {
  expect(sanitizeAIHtml(html)).toBe(safe);
});
