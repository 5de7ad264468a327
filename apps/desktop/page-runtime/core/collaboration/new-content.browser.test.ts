/*
 * Runs the page side of collaboration in a real browser document and checks what happens to the
 * live elements when the shell sends a newer version of the page. Most tests go one way: they fill
 * the body from a short outline, put the person into an element, change words there, send a
 * set-content message and then compare the body, the caret and the reports that went to the shell.
 * The element being typed in, the recorded reports and the running message number are shared by
 * the tests, and the first two are reset around each of them. The last part paints the names of
 * collaborators and checks long tables, where it counts that existing rows and cells remain the
 * same nodes.
 */
import { afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import type { ContentReport } from '#shared/frame/content-report.ts';
import {
  FRAME_APPLIED_SEQ_KEY,
  type FrameReportStamp,
  HOST_APPLIED_SEQ_KEY,
} from '#shared/frame/report-stamp.ts';
import { EDITING_CLASS, OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { computeMinimalEdit } from '#shared/text/text-merge.ts';
import { postToHost, replaceHost } from '../frame/host-link.ts';
import { watchTypingPauses } from '../history/cut-typing.ts';
import { clearMultiSelection, setMultiSelectedElements } from '../multi-selection/multi-selection.ts';
import { multiSelectedElements } from '../multi-selection/selected-elements.ts';
import { provideTextEditing } from '../neighbours/text-editing.ts';
import { selectedElement, setSelectedElement } from '../selection/selected-element.ts';
import { caretTextOffset, placeCaretAtTextOffset } from './caret-places.ts';
import { noteTypingStart } from './kept-typing.ts';
import { paintLockBadges } from './lock-badges.ts';
import { installNewContent } from './new-content.ts';
import { noteChangedElement } from './own-changes.ts';
import { installRemoteCursors, paintRemoteCursors, REMOTE_CURSOR_ATTR } from './remote-cursors.ts';
import { hostKnownInner, remoteGeneration, stampReport } from './report-stamp.ts';

let posted: { channel: string; payload: ContentReport }[] = [];
let editing: HTMLElement | null = null;
/**
 * Goes up with each message and is not set back between tests, because the frame remembers the
 * last number it has taken in for as long as the window lives.
 */
let seq = 0;
let tell: (channel: string, args: unknown[]) => void;
let appliedAtStart: unknown;

beforeAll(() => {
  installNewContent();
  // Read before any test has sent a message. By the time the test that expects 0 runs, others have
  // already sent theirs, so reading it there would come too late.
  appliedAtStart = Reflect.get(window, FRAME_APPLIED_SEQ_KEY);
});
beforeEach(() => {
  // A function is handed over, not the element, so that a test can assign `editing` at any later
  // moment and the code under test sees the change.
  provideTextEditing({ editingElement: () => editing });
  posted = [];
  // One call gives both directions: what the page posts is collected in `posted`, and the function
  // that comes back delivers messages as if the shell had sent them.
  tell = replaceHost((channel, [payload]) => posted.push({ channel, payload } as never));
});
afterEach(() => {
  // The body is not emptied here, so a test that needs a page has to fill it first.
  editing = null;
  setSelectedElement(null);
  clearMultiSelection(true);
});

/** Elements are written as `p#a one`, nested by indentation; the number sign gives the element id. */
function markup(outline: string): string {
  // Blank lines are dropped, so an outline may begin with a line break, as the longer template
  // strings do.
  const lines = outline.split('\n').filter((line) => line.trim());
  const depthOf = (line: string) => line.search(/\S/);
  // Reads the siblings that stand at one depth and answers their markup with the index of the
  // first line it has not used. With `ul#list`, two indented `li` lines and then `span#clock`, the
  // inner call starts at 1 and answers 3, and the outer loop goes on with the clock.
  const build = (from: number, depth: number): [string, number] => {
    let html = '';
    let at = from;
    while (at < lines.length && depthOf(lines[at]!) === depth) {
      // For `p#a one` this gives the tag p, the id a and the text one. The text goes into the
      // markup as it is, so an outline can also carry tags of its own, as the one with the fitted
      // box does.
      const [, tag, id, text] = /^\s*(\w+)(?:#(\w+))?\s?(.*)$/.exec(lines[at]!)!;
      const next = lines[at + 1];
      const [inner, after] = next && depthOf(next) > depth ? build(at + 1, depthOf(next)) : ['', at + 1];
      html += `<${tag}${id ? ` data-lumivex-ele-id="${id}"` : ''}>${text}${inner}</${tag}>`;
      at = after;
    }
    return [html, at];
  };
  // The first line sets the outermost depth, so a whole outline may be indented. A later line that
  // is less indented than the first would end the loop and be lost.
  return build(0, depthOf(lines[0]!))[0];
}

const show = (outline: string) => {
  document.body.innerHTML = markup(outline);
};
/**
 * The number is raised before it is sent, so afterwards `seq` is that of the message just
 * delivered. `ack` names the last report that the shell had taken in when it wrote this version;
 * without it nothing is acknowledged.
 */
const arrive = (outline: string, ack?: string) =>
  tell('set-content', [`<!doctype html><title>t</title><body>${markup(outline)}</body>`, { seq: ++seq, ack }]);
const at = (id: string) => document.querySelector<HTMLElement>(`[data-lumivex-ele-id="${id}"]`)!;
/**
 * Has to come before the words are changed: the content at this moment is noted as the start of
 * the typing, and what a test adds afterwards counts as the person's own, not yet heard by the
 * shell.
 */
const typeIn = (id: string) => {
  editing = at(id);
  editing.contentEditable = 'true';
  editing.focus();
  noteTypingStart(editing);
};

describe('what a script has drawn', () => {
  // A script element without the overlay mark makes the page count as one whose scripts draw. It
  // is empty, as the tests do the drawing themselves, and it is taken out again so that later
  // tests do not have a drawing page because of it.
  const script = document.createElement('script');
  beforeEach(() => document.head.append(script));
  afterEach(() => script.remove());

  /** The file as it was and as a colleague makes it, and what the page's scripts have made of it meanwhile. */
  const swap = (was: string, next: string, live: string) => {
    const text = (outline: string) => `<!doctype html><body>${markup(outline)}</body>`;
    document.body.innerHTML = markup(live);
    // The edit leads from the new text back to the old one, so the page gets both versions from
    // one message. What is in the live body but in neither of them can then be told to be drawn.
    const toBefore = computeMinimalEdit(text(next), text(was));
    tell('set-content', [text(next), { seq: ++seq, toBefore }]);
  };

  // The expected body is the newer version with the drawn parts still in it. In the third case the
  // list takes its drawn item along to the top, while `p#b`, which was in the file and is missing
  // from the newer version, goes.
  test.each<[what: string, was: string, next: string, live: string, shown: string]>([
    [
      'a filled list, and a clock, beside the change',
      'p#a one\nul#list\nspan#clock',
      'p#a one more\nul#list\nspan#clock',
      'p#a one\nul#list\n  li#x red\n  li blue\nspan#clock 12:30',
      'p#a one more\nul#list\n  li#x red\n  li blue\nspan#clock 12:30',
    ],
    [
      'elements of its own around the change',
      'div#d\n  p#a one\n  p#b two',
      'div#d\n  p#a one more\n  p#b two',
      'b#bar drawn\ndiv#d\n  p#a one\n  i#mark drawn\n  p#b two\n  p#foot drawn',
      'b#bar drawn\ndiv#d\n  p#a one more\n  i#mark drawn\n  p#b two\n  p#foot drawn',
    ],
    [
      'what a colleague moved, deleted and added is followed all the same',
      'p#a one\np#b two\nul#list\np#c three',
      'ul#list\np#a one\np#n new\np#c three',
      'p#a one\np#b two\nul#list\n  li drawn\np#c three',
      'ul#list\n  li drawn\np#a one\np#n new\np#c three',
    ],
  ])('stays: %s', (_, was, next, live, shown) => {
    swap(was, next, live);
    expect(document.body.innerHTML).toBe(markup(shown));
  });

  test('stays around the words that are being typed', () => {
    const was = 'div#d\n  p#a one\n  ul#list\np#b two';
    document.body.innerHTML = markup(was);
    typeIn('a');
    const next = was.replace('two', 'two more');
    const text = (outline: string) => `<!doctype html><body>${markup(outline)}</body>`;
    // Two things now differ from the file: an item drawn by a script and an exclamation mark typed
    // by the person. The newer version has neither, and both have to outlast it while `p#b` still
    // gets its new words.
    at('list').innerHTML = '<li>drawn</li>';
    at('a').append('!');
    tell('set-content', [text(next), { seq: ++seq, toBefore: computeMinimalEdit(text(next), text(was)) }]);
    expect([at('a').textContent, at('list').textContent, at('b').textContent]).toEqual([
      'one!',
      'drawn',
      'two more',
    ]);
  });
});

describe('a newer version of the page', () => {
  // The first flag says whether the page has the focus while the person types, the second whether
  // it has it when the newer version comes. Only the change from true to false lets the deletion
  // through whole; a page that was without the focus all along keeps the word.
  test.each([
    ['is in the middle of a word keeps it', true, true, 'in May June'],
    ['writes it through the shell, which still has the keyboard, keeps it, too', false, false, 'in May June'],
    ['has gone to the history to take it has it as it was', true, false, 'in May'],
  ])('whoever %s', (_, wasHere, isHere, shown) => {
    const text = (words: string) => `<!doctype html><body>${markup(`p#a ${words}`)}</body>`;
    const [was, next] = [text('in May or in June'), text('in May')];
    const hasFocus = vi.spyOn(document, 'hasFocus').mockReturnValue(wasHere);
    watchTypingPauses();
    for (const script of document.scripts) script.setAttribute(OVERLAY_ATTR, '');
    show('p#a in May or in June');
    typeIn('a');
    // Offset 17 is the end of `in May or in June`, so the caret touches June. The newer version
    // takes out everything after May, and of that just this word is kept, which gives `in May
    // June`.
    getSelection()!.collapse(at('a').firstChild, 17);
    // Moving the caret or changing nodes from a script fires no input event, so the one that marks
    // the person as typing has to be sent by hand.
    at('a').dispatchEvent(new InputEvent('input', { bubbles: true }));
    hasFocus.mockReturnValue(isHere);
    tell('set-content', [next, { seq: ++seq, toBefore: computeMinimalEdit(next, was) }]);
    expect(at('a').textContent).toBe(shown);
    vi.restoreAllMocks();
  });

  test('knows a part that the person has just moved, in which others have written: it stands there once', () => {
    const [was, next] = ['one', 'one more'].map((one) => `main#m\n  p#a ${one}\n  p#b two\n  p#c three`);
    const text = (outline: string) => `<!doctype html><body>${markup(outline)}</body>`;
    // Those of the test's own page would count as the document's, which draw in it.
    for (const script of document.scripts) script.setAttribute(OVERLAY_ATTR, '');
    show(was!);
    // The person's order is now b, c, a, while the newer version still has a in front, with more
    // words. The result has to join both: a stands last, with the words `one more`, and no second
    // copy of it is left at the old place.
    at('c').after(at('a'));
    noteChangedElement(at('m'));
    tell('set-content', [text(next!), { seq: ++seq, toBefore: computeMinimalEdit(text(next!), text(was!)) }]);
    expect(document.body.innerHTML).toBe(markup('main#m\n  p#b two\n  p#c three\n  p#a one more'));
  });

  test.each([
    // Its start tag is gone for a moment: the end tag makes an empty paragraph, which has the same id in its place.
    [
      'stand outside of it now',
      ['<p data-lumivex-ele-id="a">two</p>', 'two<p data-lumivex-ele-id="a"></p>'],
      ['one', 'two!'],
    ],
    [
      'are gone, and a colleague has put back theirs',
      ['<p data-lumivex-ele-id="a">two</p>', '', '<p data-lumivex-ele-id="a">six</p>'],
      ['one', 'six', 'two!'],
    ],
  ])('whoever is writing in a paragraph whose words %s has each word once', (_, versions, words) => {
    const [was, ...later] = versions.map(
      (version) =>
        `<!doctype html><body><main data-lumivex-ele-id="m"><p data-lumivex-ele-id="k">one</p>${version}</main></body>`,
    );
    vi.spyOn(document, 'hasFocus').mockReturnValue(true);
    watchTypingPauses();
    for (const script of document.scripts) script.setAttribute(OVERLAY_ATTR, '');
    show('main#m\n  p#k one\n  p#a two');
    typeIn('a');
    at('a').append('!');
    getSelection()!.collapse(at('a').lastChild, 1);
    at('a').dispatchEvent(new InputEvent('input', { bubbles: true }));
    // Each version is sent with the edit back to the one before it, so the second message builds
    // on the first and not on the page as it was at the start.
    later.reduce((before, next) => {
      tell('set-content', [next, { seq: ++seq, toBefore: computeMinimalEdit(next, before) }]);
      return next;
    }, was!);
    const ids = Array.from(at('m').querySelectorAll('p'), (p) => p.dataset.lumivexEleId);
    // Tags become blanks so that words of neighbouring elements do not run together. The words are
    // sorted because the test is about each being there once, not about their order.
    expect(
      at('m')
        .innerHTML.replace(/<[^>]*>/g, ' ')
        .match(/\S+/g)!
        .sort(),
    ).toEqual(words);
    // No two paragraphs may share an id, or later changes could be put into the wrong one. Those
    // without an id count as equal here, so at most one of them would pass.
    expect(new Set(ids).size).toBe(ids.length);
    vi.restoreAllMocks();
  });

  test('a letter that others put into one line is not taken for one in a line that reads alike', () => {
    for (const script of document.scripts) script.setAttribute(OVERLAY_ATTR, '');
    show('p#a s\np#b ss');
    typeIn('b');
    at('b').textContent = 'sst';
    const html = `<!doctype html><title>t</title><body>${markup('p#a ss\np#b ss')}</body>`;
    const place = html.indexOf('ss<');
    // Taking one character out at `place` turns the first line from `ss` back into `s`. Both lines
    // read `ss` in the newer version, so the words alone do not tell which of them has grown.
    const toBefore = { index: place, deleteCount: 1, insert: '' };
    // The stretches that both versions have in common: all before `place`, and all from `place` in
    // the old text, which is one further on in the new. The one character left out between them is
    // the letter that was put in, and it belongs to the first line.
    const kept = [
      { was: 0, is: 0, length: place },
      { was: place, is: place + 1, length: html.length - place - 1 },
    ];
    tell('set-content', [html, { seq: ++seq, toBefore, kept }]);
    expect([at('a').textContent, at('b').textContent]).toEqual(['ss', 'sst']);
  });

  test('moves the parts around the one with the caret', () => {
    show('main#m\n  div#d\n    p#a one\n  div#e\n    p#b two\n  div#f\n    p#c three, and a long one');
    typeIn('b');
    getSelection()!.collapse(at('b').firstChild, 2);
    const b = at('b');
    noteChangedElement(at('m'));
    const next = 'main#m\n  div#f\n    p#c three, and a long one\n  div#d\n    p#a one\n  div#e\n    p#b two';
    arrive(next);
    // An element that is taken out of the document loses the focus, even if it is put back at
    // once. So the node, the focus and the offset are checked together, although `div#f` has come
    // from behind the caret to the front.
    expect([at('b'), document.activeElement, caretTextOffset(b)]).toEqual([b, b, 2]);
    expect(document.body.textContent).toBe('three, and a long oneonetwo');
  });

  test('leaves the element that is typed in, what is unchanged, and the chrome', () => {
    show(`
      main#m
        p#a one
        p#b two
        p#c three`);
    document.body.insertAdjacentHTML('beforeend', '<i data-veskarune-overlay="toast">!</i>');
    const [a, b] = [at('a'), at('b')];
    typeIn('b');
    getSelection()!.collapse(b.firstChild, 2);
    arrive(`
      h1#t new
      main#m
        p#a one
        p#b two and
        p#c other`);
    // Both are the same nodes as before: one is unchanged, the other holds the caret and has only
    // received the word `and`. The overlay is in no version of the file and still stands at the
    // end.
    expect([at('a'), at('b')]).toEqual([a, b]);
    expect(document.body.textContent).toBe('newonetwo andother!');
    expect([document.activeElement, caretTextOffset(b)]).toEqual([b, 2]);
    // The person has typed nothing, so the page now equals what the shell sent and there is
    // nothing to report.
    expect(posted).toEqual([]);
  });

  test.each([
    ['at another depth', 'section#s\n  main#m\n    p#a one more'],
    ['under another kind of element', 'article#m\n  p#a one more'],
  ])('takes its place also when the element is %s, and the typing goes along', (_where, next) => {
    show('main#m\n  p#a one');
    typeIn('a');
    at('a').append(' mine');
    arrive(next);
    // Both sides have added something after `one`: the person's words come first, then the
    // colleague's. The result differs from what the shell sent, which is why exactly one report
    // goes out.
    expect(at('a').textContent).toBe('one mine more');
    expect(at('a')).toBe(editing);
    expect(document.activeElement).toBe(editing);
    expect(posted.map(({ payload }) => payload.selector)).toHaveLength(1);
  });

  test('leaves the caret in its word when others put the part that holds it elsewhere', () => {
    show('main#m\n  div#d\n    p#a one two');
    typeIn('a');
    getSelection()!.collapse(at('a').firstChild, 5);
    // `div#d` gets a new parent here. Offset 5 lies behind the t of `two`, and the caret must be
    // there afterwards, in the same element.
    arrive('main#m\n  div#e\n    div#d\n      p#a one two');
    expect([at('a'), caretTextOffset(at('a'))]).toEqual([editing, 5]);
  });

  test('without the element: unsent words bring it back, a deletion of what was known stands', () => {
    show('main#m\n  p#a one\n  p#b two\n  p#c three');
    typeIn('b');
    at('b').append(' mine');
    arrive('main#m\n  p#a one\n  p#c three');
    expect(document.body.textContent).toBe('onetwo minethree');
    // The shell had not heard of ` mine`, so the missing paragraph comes back and is reported.
    // After that report the words are known, and when the next version lacks the paragraph again,
    // that is a deletion and is followed.
    expect(posted.map(({ channel }) => channel)).toEqual(['operation']);
    arrive('main#m\n  p#a one\n  p#c three');
    expect(document.body.textContent).toBe('onethree');
  });

  test.each([
    ['nothing', null],
    ['another element', 'b'],
    ['the same element again', 'a'],
  ])('keeps words whose report the shell has dropped, when %s is typed in by now', (_what, next) => {
    // Looks the report up when it is called, as the one that matters is posted only while the
    // newer versions arrive.
    const lastReport = () => (posted.at(-1)!.payload as unknown as FrameReportStamp).collab.reportId;
    show('p#a one\np#b two');
    typeIn('a');
    at('a').append(' heard');
    // The first report holds `one heard` and is the one acknowledged below. The second also holds
    // `dropped`, but its id is never used, just as if the shell had not taken it in.
    const ack = stampReport(editing).collab.reportId;
    at('a').append(' dropped');
    stampReport(editing);
    editing = null;
    if (next) typeIn(next);

    arrive('p#a their one heard\np#b two', ack);
    // This one, too, has left the shell before it heard of the words again.
    arrive('p#a all their one heard\np#b two', ack);
    expect(at('a').textContent).toBe('all their one heard dropped');
    expect(JSON.stringify(posted.at(-1))).toContain('all their one heard dropped');
    // This version acknowledges the last report and contains all the words. They must not be put
    // in a second time, and the change in `p#b` comes through as usual.
    arrive('p#a all their one heard dropped\np#b two more', lastReport());
    expect(document.body.textContent).toBe('all their one heard droppedtwo more');
  });

  test('leaves the wrapper that fits a text into its box', () => {
    show('div#box <div data-lxp-fit="" style="transform-origin:0 0">one <b>two</b></div>');
    typeIn('box');
    getSelection()!.collapse(document.querySelector('b')!.firstChild, 3);
    // The wrapper is in the page alone, not in the file. The incoming words have to go inside it,
    // and the caret at the end of `two` moves on with them to offset 11.
    const wrapper = at('box').firstElementChild!;
    arrive('div#box one and <b>two</b>');
    expect(wrapper.outerHTML).toBe(
      '<div data-lxp-fit="" style="transform-origin:0 0">one and <b>two</b></div>',
    );
    expect(caretTextOffset(at('box'))).toBe('one and two'.length);
    expect(posted).toEqual([]);
  });

  test('is taken in by the frame itself, as the shell can see from the start', () => {
    expect(appliedAtStart).toBe(0);
  });

  test('counts as seen in every later report', () => {
    show('p#a one');
    arrive('p#a two');
    expect(stampReport(null).collab.seen).toBe(seq);
    const generation = remoteGeneration();
    arrive('p#a three');
    expect(remoteGeneration()).toBe(generation + 1);
    const shared = window as unknown as Record<string, unknown>;
    // The shell leaves the number of the last version it has applied itself on the window. One
    // that is ahead of the page's own counts as seen; a value that is not a number is passed over,
    // and the page's own stands again.
    shared[HOST_APPLIED_SEQ_KEY] = seq + 5;
    expect(stampReport(null).collab.seen).toBe(seq + 5);
    shared[HOST_APPLIED_SEQ_KEY] = 'x';
    expect(stampReport(null).collab.seen).toBe(seq);
  });

  // The id decides first. If it is gone, the element at the same place is taken, provided that it
  // has the same tag: a paragraph there is selected, a heading is not.
  test.each([
    ['by its element id, wherever it is', 'p#a one\nsection#s\n  p#b two', 'two'],
    ['by its place, when it is of the same kind', 'p#a one\np#c other', 'other'],
    ['nowhere else', 'p#a one\nh1#c other', undefined],
  ])('finds a selected element again %s', (_how, next, text) => {
    show('p#a one\np#b two');
    setSelectedElement(at('b'));
    arrive(next);
    expect(selectedElement?.textContent).toBe(text);
  });

  test('keeps of several selected elements those that are still there', () => {
    show('p#a one\np#b two\np#c three');
    setMultiSelectedElements(['a', 'b'].map(at));
    // The heading still has the id a but is no longer a paragraph, so it drops out. `p#b` stays
    // selected although it has a new parent and new words.
    arrive('h1#a one\nsection#s\n  p#b two!');
    expect(multiSelectedElements).toEqual([at('b')]);
  });
});

test('the shell is known to hold what the last report it took in said, for fifty reports', async () => {
  show('p#a 0');
  typeIn('a');
  const ids: string[] = [];
  for (let n = 1; n <= 51; n++) {
    at('a').textContent = String(n);
    ids.push(stampReport(editing).collab.reportId);
    await null;
  }
  // With 51 reports and room for fifty, the first is forgotten. The second still gives `2`, while
  // the first no longer gives `1` but `0`, the content from when the typing began.
  expect(hostKnownInner(editing!, ids[50])).toBe('51');
  expect(hostKnownInner(editing!, ids[1])).toBe('2');
  expect(hostKnownInner(editing!, ids[0])).toBe('0');
  // The payload is handed over without a report id, so the one found in it must have been added on
  // the way to the shell.
  postToHost('operation', { type: 'setText', newText: 'x', timestamp: 0 });
  expect(posted[0]!.payload).toHaveProperty('collab.reportId', expect.stringMatching(/:\d+$/));
});

test('a caret offset on the border of two texts is the end of the first, past the end the end of the last', () => {
  document.body.innerHTML = '<p>ab<b>cd</b></p>';
  const [p, texts] = [
    document.querySelector('p')!,
    [document.querySelector('p')!.firstChild, document.querySelector('b')!.firstChild],
  ];
  const place = (offset: number) => {
    placeCaretAtTextOffset(p, offset);
    return [texts.indexOf(getSelection()!.focusNode as ChildNode), getSelection()!.focusOffset];
  };
  // Offset 2 could be the end of `ab` or the start of `cd`, and the first is taken. Offset 3 is
  // one character into `cd`, and 9 is cut down to its end, 2.
  expect([2, 3, 9].map(place)).toEqual([
    [0, 2],
    [1, 1],
    [1, 2],
  ]);
});

test('collaborators are shown where they are, in colours only, and leave nothing behind', () => {
  show('p#a one\np#b two');
  // The second value is not a colour by itself and the third is missing. The second name is shown
  // in the default colour and its value changes nothing else on the page. The third person is in
  // an element that does not exist, so just two names appear.
  const colours = ['red', 'red;} body {display:none', undefined];
  const cursors = ['a', 'b', 'gone'].map((elementId, n) => ({
    elementId,
    color: colours[n]!,
    displayName: `P${n}`,
  }));
  const clean = document.body.innerHTML;
  paintRemoteCursors(cursors);
  const flags = [...document.querySelectorAll('.veska-rune-remote-cursor')];
  expect(flags.map((flag) => [flag.textContent, getComputedStyle(flag).backgroundColor])).toEqual([
    ['P0', 'rgb(255, 0, 0)'],
    ['P1', 'rgb(18, 150, 166)'],
  ]);
  expect(getComputedStyle(at('a')).outlineColor).toBe('rgb(255, 0, 0)');
  paintLockBadges([{ elementId: 'b', displayName: 'Ada' }]);
  expect(at('b').textContent).toBe('two Ada');
  paintRemoteCursors([]);
  paintLockBadges([]);
  // The whole markup is compared, so attributes set on the elements for the ring or the badge have
  // to be gone as well.
  expect(document.body.innerHTML).toBe(clean);
});

test('a collaborator’s name follows their paragraph when others write above it, and goes with it', async () => {
  installRemoteCursors();
  show('p#a one\np#b two');
  paintRemoteCursors([{ elementId: 'b', color: 'red', displayName: 'Ada' }]);
  const flag = document.querySelector<HTMLElement>('.veska-rune-remote-cursor')!;
  const top = flag.offsetTop;
  at('a').insertAdjacentHTML('beforebegin', '<p style="height: 90px">new</p>');
  // The name is moved some time after the page has changed and not within the same call, so the
  // check is repeated until it holds.
  await expect.poll(() => flag.offsetTop).toBeGreaterThan(top + 80);
  // As when another slide is shown.
  for (const display of ['none', '']) {
    at('b').style.display = display;
    await expect.poll(() => flag.style.display).toBe(display);
    // A hidden element loses the cursor attribute together with its name, and has both again once
    // it is shown, without another call to paint.
    expect(at('b').hasAttribute(REMOTE_CURSOR_ATTR)).toBe(display === '');
  }
  at('b').remove();
  await expect.poll(() => flag.style.display).toBe('none');
  paintRemoteCursors([]);
});

test('whoever moves lets the names of the others stand, and is shown on a new line or heading as soon as that is there', async () => {
  installRemoteCursors();
  show('p#a one\np#b two\np#c three');
  const cursors = (...ids: string[]) =>
    ids.map((elementId, n) => ({ elementId, color: 'red', displayName: `P${n}` }));
  const flags = () => [...document.querySelectorAll<HTMLElement>('.veska-rune-remote-cursor')];
  paintRemoteCursors(cursors('a', 'a', 'b'));
  const before = flags();
  paintRemoteCursors(cursors('a', 'a', 'c'));
  // The first two people have not moved, so their names have to be the very same nodes as before
  // and not new ones that look alike.
  expect(flags().slice(0, 2)).toEqual(before.slice(0, 2));
  expect(flags().map((flag) => flag.textContent)).toEqual(['P0', 'P1', 'P2']);
  expect(getComputedStyle(at('b')).outlineStyle).toBe('none');
  // The element is replaced by one of another kind with the same id. The ring has to appear on the
  // new one although nothing is painted anew from here.
  at('c').outerHTML = '<h2 data-lumivex-ele-id="c">three</h2>';
  await expect.poll(() => getComputedStyle(at('c')).outlineColor).toBe('rgb(255, 0, 0)');
  paintRemoteCursors(cursors('a', 'a', 'new'));
  // There is no element with the id `new` yet, so the third name is absent. It appears when the
  // paragraph is put in, which shows that the place is remembered until then.
  expect(flags()).toEqual(before.slice(0, 2));
  at('a').insertAdjacentHTML('afterend', '<p data-lumivex-ele-id="new">four</p>');
  await expect.poll(() => flags().length).toBe(3);
  paintRemoteCursors([]);
});

test('who is in an empty cell of a sheet draws no ring around all of it', () => {
  document.body.innerHTML =
    '<section data-lx-sheet><table data-lumivex-ele-id="t"><tbody><tr data-lumivex-ele-id="r"><td>1</td></tr></tbody></table></section>';
  paintRemoteCursors(['t', 'r'].map((elementId) => ({ elementId, color: 'red', displayName: elementId })));
  // Both the table and one of its rows are named, but inside a sheet the table as a whole gets no
  // name. The row does.
  expect([...document.querySelectorAll('.veska-rune-remote-cursor')].map((flag) => flag.textContent)).toEqual([
    'r',
  ]);
  paintRemoteCursors([]);
});

test('a collaborator’s name covers no words where there is room beside them', () => {
  show('h1#a A title\np#b two');
  document.body.style.cssText = 'margin: 40px; font: 20px/1 monospace';
  for (const line of document.body.children) (line as HTMLElement).style.margin = '0';
  paintRemoteCursors([{ elementId: 'b', color: 'red', displayName: 'Ada' }]);
  const flag = document.querySelector('.veska-rune-remote-cursor')!.getBoundingClientRect();
  const title = document.createRange();
  // The words are measured and not the heading itself, whose box reaches across the whole width,
  // so that nothing could lie to the right of it.
  title.selectNodeContents(at('a'));
  expect(flag.left).toBeGreaterThan(title.getBoundingClientRect().right);
  paintRemoteCursors([]);
  document.body.removeAttribute('style');
});

test('of a long sheet only the rows that differ change, and only these are cleaned to be compared', () => {
  const sheet = (rows: readonly string[], spare: string) => {
    const cells = rows.map((text) => `<tr><td>${text}</td>${spare}</tr>`);
    return `<table data-lumivex-ele-id="t"><tbody>${cells.join('')}</tbody></table>`;
  };
  const texts = Array.from({ length: 2000 }, (_, row) => `row ${row}`);
  document.body.innerHTML = sheet(texts, '<td data-lxp-padcol=""></td>');
  const body = document.querySelector('tbody')!;
  const rows = [...body.rows];
  const next = [...texts.with(7, 'another'), 'new'];
  // Cleaning takes an element to do it in.
  const making = vi.spyOn(document, 'createElement');
  // The file has no spare column, while each row on the screen has one. The rows therefore differ
  // in their markup from the start, and the comparison must see past that without cleaning all
  // 2000 of them.
  tell('set-content', [`<!doctype html><title>t</title><body>${sheet(next, '')}</body>`, { seq: ++seq }]);
  expect(making.mock.calls.length).toBeLessThan(50);
  making.mockRestore();
  expect(Array.from(body.rows, (row) => row.cells[0]!.textContent)).toEqual(next);
  // Even the row with the changed word is still the same node, and each old row has kept its spare
  // cell next to its own.
  expect(rows.every((row, at) => row === body.rows[at] && row.cells.length === 2)).toBe(true);
});

// The numbers say where each cell stood before, with -1 for a new one. When `ab` becomes `abx`,
// the last is -1 and not 2, so the spare cell at the end of the row is not used for the new
// column.
test.each([
  ['puts in', 'ab', 'axb', [0, -1, 1]],
  ['puts in at the end', 'ab', 'abx', [0, 1, -1]],
  ['takes out', 'axyb', 'ab', [0, 3]],
])(
  'where somebody %s columns of a long sheet, whose cells have no ids, each cell stays in its own',
  (_, from, to, places) => {
    const sheet = (columns: string, spare = '') => {
      const cells = (row: number) =>
        [...columns].map((name) => `<td>${name === 'x' ? '' : name + row}</td>`).join('');
      const rows = [1, 2].map((row) => `<tr data-lumivex-ele-id="r${row}">${cells(row)}${spare}</tr>`);
      return `<table data-lumivex-ele-id="t"><tbody>${rows.join('')}</tbody></table>`;
    };
    document.body.innerHTML = sheet(from, '<td data-lxp-padcol=""></td>');
    const row = document.querySelector('tr')!;
    const cells = [...row.cells];
    tell('set-content', [`<!doctype html><title>t</title><body>${sheet(to)}</body>`, { seq: ++seq }]);
    // Cuts off the spare cell, which still stands at the end of the row.
    const now = [...row.cells].slice(0, to.length);
    expect(now.map((cell) => cell.textContent)).toEqual(
      [...to].map((name) => (name === 'x' ? '' : `${name}1`)),
    );
    expect(now.map((cell) => cells.indexOf(cell))).toEqual(places);
  },
);

test('the rows of a sheet that somebody has sorted go to their new places as they are', () => {
  const sheet = (names: readonly number[]) => {
    const rows = names.map((name) => `<tr data-lumivex-ele-id="r${name}"><td>${name}</td></tr>`);
    return `<table data-lumivex-ele-id="t"><tbody>${rows.join('')}</tbody></table>`;
  };
  document.body.innerHTML = sheet([3, 1, 4, 2]);
  const body = document.querySelector('tbody')!;
  const [three, one, four, two] = body.rows;
  tell('set-content', [`<!doctype html><title>t</title><body>${sheet([1, 2, 3, 4])}</body>`, { seq: ++seq }]);
  // The ids of the rows tell which is which, so sorting moves the nodes and does not write new
  // words into rows that stay where they are.
  expect([one, two, three, four].every((row, at) => row === body.rows[at])).toBe(true);
  expect(body.textContent).toBe('1234');
});

test.each(['anna', ''])(
  'whoever types "%s" in a row below a long sheet stays there while a newer version lacks the rows that colleagues have begun',
  (typed) => {
    const sheet = (names: readonly string[]) => {
      const rows = names.map((name) => `<tr data-lumivex-ele-id="${name}"><td>${name}</td><td></td></tr>`);
      return `<table data-lumivex-ele-id="t"><tbody>${rows.join('')}\n</tbody></table>`;
    };
    const spare = '<tr data-lxp-pad=""><td></td><td></td></tr>';
    document.body.innerHTML = sheet(['old', 'ben', 'cleo']).replace('\n', `\n${spare}`);
    const cell = document.querySelector('table')!.rows[2]!.cells[1]!;
    // The cell is marked by its class as the one being typed in, while `editing` stays null. In
    // the case without words the entering mark is missing as well, and the cell has to be kept all
    // the same.
    cell.className = EDITING_CLASS;
    if (typed) cell.setAttribute('data-lxp-entering', '');
    cell.textContent = typed;
    const shown = () =>
      Array.from(document.querySelector('table')!.rows, (row) =>
        Array.from(row.cells, (one) => one.textContent),
      );
    for (const names of [['old'], ['old', 'ben'], ['old', 'ben', 'cleo']]) {
      tell('set-content', [`<!doctype html><title>t</title><body>${sheet(names)}</body>`, { seq: ++seq }]);
      // The sheet shows four rows throughout. For `old` and `ben` they read old, ben, an empty
      // name beside the typed words, and an empty row: the name cleo is not in that version, but
      // its row must hold its place because the person is in it.
      const others = [0, 1, 2, 3].map((at) => names[at] ?? '');
      expect(shown()).toEqual(others.map((name, at) => [name, at === 2 ? typed : '']));
      expect(document.querySelector('table')!.rows[2]!.cells[1]).toBe(cell);
    }
  },
);
