/*
 * Opens small documents in a real browser page, works on them with keys, toolbar commands and host
 * messages, and reads the resulting markup. The features are installed once, and openPage then
 * gives each test its own content: one ^ in the markup is the caret, two are the ends of a
 * selection. Tests act through getSelection, the keyboard, act or page.hear, and look at tab for
 * the content or at posted for what the shell was told. What follows a change later is awaited
 * with waitFor, or with fake timers where the waiting itself is tested. Module state such as
 * isAlone outlives a page, so a test that announces other people takes them back at its end.
 */
import { beforeAll, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import type { SignatureSheetRequest } from '#shared/frame/doc-ui-message.ts';
import { chromeElement } from '../../core/frame/runtime-chrome.ts';
import { performUndo } from '../../core/history/undo-history.ts';
import { deleteMultiElements } from '../../core/multi-selection/multi-copy.ts';
import { setMultiSelectedElements } from '../../core/multi-selection/multi-selection.ts';
import { selectElementForEdit } from '../../core/selection/element-selection.ts';
import { copied, paste } from '../../editing/clipboard/test-clipboard.ts';
import { buildSignatureBlock } from '../../editing/document-tools/signing.ts';
import { changeAsStep } from '../../editing/session/text-session.ts';
import { applyToolbarAction } from '../../editing/toolbar/dispatcher.ts';
import { openPage, type WrittenPage } from '../../editing/written-page.ts';
import { installWriting } from '../writing/install-writing.ts';
import { docFragmentTarget, docLinkDestination } from './anchors.ts';
import { buildDocToc } from './contents.ts';
import { fillPageOfFields } from './fields.ts';
import { installReferences } from './install-references.ts';

// The installs run once for all tests and need a page to be open, so an empty one comes first.
// Later calls of openPage only change the content under what is already installed.
beforeAll(() => {
  openPage('');
  installReferences();
  installWriting();
});

/**
 * Commands take the same way as those of the shell, as a toolbar:action message. Many tests look
 * at the page on the very next line, so they rely on the command being done when this returns.
 */
const act = (page: WrittenPage, command: string, value?: string) =>
  page.hear('toolbar:action', { command, value });

/** "a¹ b² | ¹ ²" stands for two marks and their notes, by their keys. */
function notes(tab: Element): string {
  // Keys come in document order, so comparing the two halves also tells whether the notes stand in
  // the order of their marks.
  const keys = (attribute: string) =>
    [...tab.querySelectorAll(`[${attribute}]`)].map((el) => el.getAttribute(attribute));
  // Arrays in a template are joined by commas: two marks with their notes give "a,b | a,b", and a
  // page without any gives " | ".
  return `${keys('data-lx-fn')} | ${keys('data-lx-fn-note')}`;
}

/**
 * The caret stands right behind the second mark. Tests that want it elsewhere first take this ^
 * out, since a second one would make a selection. A replace with a string changes the first match
 * only, so '</sup></p>' reaches just the line "one".
 */
const NOTED =
  '<p>one<sup data-lx-fn="a"></sup></p><p>two<sup data-lx-fn="b"></sup>^</p>' +
  '<section data-lx-footnotes><p data-lx-fn-note="a">A</p><p data-lx-fn-note="b">B</p></section>';

test('a deleted mark takes its note along, and one undo brings both back', async () => {
  const { tab } = openPage(NOTED);
  // One Backspace takes the mark b. Its note has to go within the same step of the history,
  // because performUndo is called just once below.
  await userEvent.keyboard('{Backspace}');
  expect(notes(tab)).toBe('a | a');
  performUndo();
  expect(notes(tab)).toBe('a,b | a,b');
  // Keys alone would also match if the note came back empty, so its words are looked at too.
  expect(tab.querySelector('[data-lx-fn-note="b"]')?.textContent).toBe('B');
});

test('a named place stays when the links around it are taken away', () => {
  const page = openPage('<p>^a <a href="#x">link</a> <a data-lx-anchor="" id="q"></a> b^</p>');
  act(page, 'unlink');
  // The link has no id, so one that was left over would show here as an empty string beside q.
  expect([...page.tab.querySelectorAll('a')].map(({ id }) => id)).toEqual(['q']);
});

test.each([1, 40])(
  'footnotes stay when the formats of %s lines are cleared, or their words raised or lowered',
  (count) => {
    const line = (key: number) => `<p>x <b>y</b><sup data-lx-fn="n${key}" contenteditable="false"></sup>z</p>`;
    const note = (key: number) => `<p data-lx-fn-note="n${key}">N</p>`;
    const all = (part: (key: number) => string) =>
      Array.from({ length: count }, (_, key) => part(key)).join('');
    const page = openPage(`${all(line)}<section data-lx-footnotes>${all(note)}</section>`);
    const { tab } = page;
    const before = notes(tab);
    const last = tab.querySelectorAll(':scope > p')[count - 1]!;
    // The words are raised, raised again, lowered and then cleared. The marks are sup elements
    // themselves, so each of these commands could take them for formatted words.
    for (const command of ['superscript', 'superscript', 'subscript', 'removeFormat']) {
      // Chosen anew for each command, as the one before may have left another selection. It
      // reaches from the start of the first line to behind the last child of the last, with all
      // marks inside.
      getSelection()!.setBaseAndExtent(tab.firstElementChild!, 0, last, last.childNodes.length);
      act(page, command);
      // The command is part of the compared value so that a failure names it. Counting sup
      // elements adds what notes() can't tell: a key that moved to another element would still be
      // listed there.
      expect([command, notes(tab), tab.querySelectorAll('sup[data-lx-fn]').length]).toEqual([
        command,
        before,
        count,
      ]);
    }
    expect(tab.querySelector('b, strong, sub')).toBeNull();
    // Also when only the words behind a mark are chosen.
    getSelection()!.selectAllChildren(last);
    // The last child is the text z, directly behind the mark. A selection that starts at this edge
    // can easily be widened to take in the mark.
    getSelection()!.setBaseAndExtent(last.lastChild!, 0, last.lastChild!, 1);
    act(page, 'removeFormat');
    expect(notes(tab)).toBe(before);
  },
);

test.each([
  ['a footnote', NOTED.replace('^', '').replace('</sup></p>', '</sup> m^</p>')],
  ['a suggested word', '<p>x <ins data-lx-suggestion="s">new</ins> m^</p>'],
])('the next letter can be raised in a line with %s', async (_, line) => {
  // With nothing selected, the command holds for the next letter typed. The mark, or the suggested
  // word, stands in the same line before the caret and must not stop that.
  const page = openPage(line);
  act(page, 'superscript');
  await userEvent.keyboard('2');
  // The footnote's mark is a sup as well and is left out by its key. The exact "2" also shows that
  // the m before it was not raised.
  expect(page.tab.querySelector('sup:not([data-lx-fn])')?.textContent).toBe('2');
});

test.each(['one', 'several'])(
  'when %s of the blocks is deleted, their notes go along, and one undo brings all back',
  (how) => {
    const page = openPage(`<h2>Title</h2>${NOTED}`);
    const { tab } = page;
    // Index 1 is the line "two" with the mark b. The heading has no mark, so both ways of deleting
    // must end with the same notes, a and its own.
    const [title, second] = [tab.querySelector('h2')!, tab.querySelectorAll('p')[1]!];
    if (how === 'several') {
      setMultiSelectedElements([title, second]);
      deleteMultiElements();
    } else {
      selectElementForEdit(second);
      act(page, 'deleteSingleElement');
    }
    expect(notes(tab)).toBe('a | a');
    performUndo();
    expect(notes(tab)).toBe('a,b | a,b');
    expect(tab.querySelector('[data-lx-fn-note="b"]')?.textContent).toBe('B');
  },
);

test.each(['copy', 'cut'] as const)(
  'a footnote that is %s arrives in another document with its words',
  (way) => {
    // The ^ put before "two" pairs with the one already behind the mark, so word and mark are both
    // chosen. Bold words in the note show whether its formats travel too.
    const source = openPage(NOTED.replace('two', '^two').replace('>B<', '><b>B</b>, p. 3<'));
    const clipboard = copied(way);
    expect(notes(source.tab)).toBe(way === 'cut' ? 'a | a' : 'a,b | a,b');
    // There, the same note says something else.
    const { tab } = openPage(`<p>^</p>${NOTED.replace('^', '')}`);
    // This document already has a note with the key b. Were the key kept, the pasted mark would
    // share the words "B"; instead it has to bring its own note, which comes first as its mark
    // stands in the first line.
    paste(clipboard);
    const told = [...tab.querySelectorAll('[data-lx-fn-note]')].map((note) => note.innerHTML);
    // Elements may get attributes of their own on arrival. From the first data- attribute on, they
    // are cut out of each tag so that only words and formats are compared.
    expect(told.map((words) => words.replace(/ data-[^>]*/, ''))).toEqual(['<b>B</b>, p. 3', 'A', 'B']);
    // The whole markup is searched, so the attribute may not stay behind on the mark, on the note
    // or anywhere else in the tab.
    expect(tab.innerHTML).not.toContain('data-lx-fn-words');
  },
);

test('so does one whose paragraph is cut from its menu', async () => {
  // The menu writes through navigator.clipboard.write instead of a clipboard event, so the call is
  // caught here and answered as done.
  const write = vi.spyOn(navigator.clipboard, 'write').mockResolvedValue();
  const source = openPage(NOTED.replace('^', ''));
  // The value is the selector of the element to cut, here the second paragraph, which holds the
  // mark b.
  act(source, 'cutElement', '[data-lx-doc-tab] > p:nth-child(2)');
  expect(notes(source.tab)).toBe('a | a');
  // The first argument of the last call is a list of clipboard items, and the first item's HTML is
  // a blob. It is read before mockRestore, which also clears the recorded calls.
  const html = await (await write.mock.lastCall![0][0]!.getType('text/html')).text();
  write.mockRestore();
  // Again the key b is taken here, by a note that says "Other". The order B, A, Other then proves
  // that neither note took the words of the other.
  const { tab } = openPage(`<p>x^</p>${NOTED.replace('^', '').replace('>B<', '>Other<')}`);
  paste({ html });
  const told = [...tab.querySelectorAll('[data-lx-fn-note]')].map((note) => note.textContent);
  expect(told).toEqual(['B', 'A', 'Other']);
});

/**
 * Builds both ends of a pair that link to each other. For note 1, an empty way gives the mark in
 * the text, named _ftnref1 and leading to _ftn1; "ref" gives the sign at the note, named _ftn1 and
 * leading to _ftnref1.
 */
const officeSign = (way: string, at: number) =>
  `<a style='mso-footnote-id:ftn${at}' href="#_ftn${way}${at}" name="_ftn${way ? '' : 'ref'}${at}" title=""><span class=MsoFootnoteReference><span style='mso-special-character:footnote'><![if !supportFootnotes]><span style='font-size:11.0pt'>[${at}]</span><![endif]></span></span></a>`;
/**
 * The words are put in as raw markup, so they may close the paragraph and open another. That is
 * how the first note below gets its second line.
 */
const officeNote = (at: number, words: string) =>
  `<div style='mso-element:footnote' id=ftn${at}><p class=MsoFootnoteText>${officeSign('ref', at)} ${words}<o:p></o:p></p></div>`;

// The three sources differ in tags, classes and names, but in each the mark leads to the note and
// the note leads back. All must end as the same two notes and the same sentence.
test.each([
  [
    'a word processor',
    `<p class=MsoNormal>Tides${officeSign('', 1)} and winds${officeSign('', 2)}.<o:p></o:p></p>
<div style='mso-element:footnote-list'><![if !supportFootnotes]><br clear=all><hr align=left size=1 width="33%"><![endif]>
${officeNote(1, '<i>Twice</i> a day.</p><p class=MsoFootnoteText>Mostly.')}
${officeNote(2, 'From the west.')}</div>`,
  ],
  [
    'another one',
    `<p>Tides<a class="sdfootnoteanc" name="sdfootnote1anc" href="#sdfootnote1sym"><sup>1</sup></a> and winds<a class="sdfootnoteanc" name="sdfootnote2anc" href="#sdfootnote2sym"><sup>2</sup></a>.</p>
<div id="sdfootnote1"><p class="sdfootnote"><a class="sdfootnotesym" name="sdfootnote1sym" href="#sdfootnote1anc">1</a><i>Twice</i> a day.</p><p>Mostly.</p></div>
<div id="sdfootnote2"><p class="sdfootnote"><a class="sdfootnotesym" name="sdfootnote2sym" href="#sdfootnote2anc">2</a>From the west.</p></div>`,
  ],
  [
    'an online document',
    `<p>Tides<sup><a href="#ftnt1" id="ftnt_ref1">[1]</a></sup> and winds<sup><a href="#ftnt2" id="ftnt_ref2">[2]</a></sup>.</p><hr>
<div><p><a href="#ftnt_ref1" id="ftnt1">[1]</a>&nbsp;<i>Twice</i> a day.<br>Mostly.</p></div><div><p><a href="#ftnt_ref2" id="ftnt2">[2]</a>&nbsp;From the west.</p></div>`,
  ],
])('footnotes of %s are footnotes here', (_, html) => {
  const { tab } = openPage('<p>^<br></p>');
  paste({ html });
  const marks = [...tab.querySelectorAll('sup')];
  // A mark holds no text of its own, so the "1" or "[1]" of the source must be gone. It can't be
  // edited from within either.
  expect(marks.map((mark) => [mark.textContent, mark.contentEditable])).toEqual([
    ['', 'false'],
    ['', 'false'],
  ]);
  // The keys are made while pasting and can't be known beforehand, so they are read from the marks
  // and then expected at the notes in the same order.
  const keys = marks.map((mark) => mark.getAttribute('data-lx-fn'));
  expect(notes(tab)).toBe(`${keys} | ${keys}`);
  const told = [...tab.querySelectorAll('[data-lx-fn-note]')].map((note) => note.innerHTML);
  // A second paragraph and a line break in the source both become a br, because a note is one
  // element that holds lines. The sign and the space behind it are gone.
  expect(told.map((words) => words.replace(/ data-[^>]*/, ''))).toEqual([
    '<i>Twice</i> a day.<br>Mostly.',
    'From the west.',
  ]);
  // With notes and marks taken out, just the sentence may be left. This would show separator
  // lines, empty boxes or line ends that came along from the source.
  for (const part of tab.querySelectorAll('[data-lx-footnotes], sup')) part.remove();
  expect(tab.innerHTML.replace(/ data-lumivex[^>]*/g, '')).toBe('<p>Tides and winds.</p>');
  performUndo();
  expect(tab.textContent).toBe('');
});

test.each(['<pre>npm start</pre>', '<ul><li>npm start<ul><li>twice</li></ul></li></ul>'])(
  'a note that holds more than lines of words stays below the text, with all that it says: %s',
  (more) => {
    const { tab } = openPage('<p>^<br></p>');
    // Mark and note use the same builder with id and goal swapped: r1 leads to n1, and n1 back to
    // r1. By its links alone this is a footnote; what the note holds makes the difference.
    const sign = (id: string, goal: string) => `<sup><a id="${id}" href="#${goal}">1</a></sup>`;
    paste({ html: `<p>Begin it${sign('r1', 'n1')}.</p><div>${sign('n1', 'r1')} Like this: ${more}</div>` });
    // Both halves are empty: no mark was made without its note, which would have left the block's
    // words without a reader's way to them.
    expect(notes(tab)).toBe(' | ');
    expect(tab.textContent).toContain('npm start');
  },
);

test('headings that lead back to the contents are no notes', () => {
  const { tab } = openPage('<p>^<br></p>');
  // The entry t1 and the heading c1 lead to each other just as a mark and its note do. The "[1]"
  // looks like a mark, but its goal is not in the pasted words.
  paste({
    html: '<p><a name="t1" href="#c1">Ships</a></p><h2><a name="c1" href="#t1">Ships</a></h2><p>See <a href="#n">[1]</a></p>',
  });
  expect(notes(tab)).toBe(' | ');
  expect(tab.textContent).toBe('ShipsShipsSee [1]');
});

test.each([
  ['pasted paragraphs', () => void paste({ html: '<p>Ann</p><p>2020</p>' }), 'Ann<br>2020'],
  [
    'a pasted list in a list',
    () => void paste({ html: '<ul><li>Ann<ul><li>2020</li></ul></li></ul>' }),
    'Ann<br>2020',
  ],
  ['pasted code', () => void paste({ html: '<p>Ann</p><pre>a\nb</pre>' }), 'Ann<br>a<br>b'],
  ['the sign of a list', () => userEvent.keyboard('- x'), '- x'],
  ['the command for a list', () => applyToolbarAction({ command: 'insertUnorderedList' }), '<br>'],
])('a footnote stays one with %s in it', async (_, write, words) => {
  // The note b is left empty with the caret in it, so what is written becomes its whole content
  // and can be compared exactly.
  const { tab } = openPage(NOTED.replace('^', '').replace('>B<', '>^<br><'));
  // Typing gives a promise, while pasting and the command give nothing to wait for; await takes
  // both.
  await write();
  expect(notes(tab)).toBe('a,b | a,b');
  // Every direct child of the notes is listed, not just those with a key, so a paragraph or list
  // that slipped in between would show as a further entry.
  expect([...tab.querySelectorAll('[data-lx-footnotes] > *')].map((note) => note.innerHTML)).toEqual([
    'A',
    words,
  ]);
});

test.each(['{Delete}', '{Enter}'])(
  '%s over the last note and the footer leaves both in their places',
  async (key) => {
    // The two ^ stand between the letters of "BB" and "FF", so the selection begins in the note
    // and ends in the footer.
    const { tab } = openPage(
      `${NOTED.replace('^', '').replace('>B<', '>B^B<')}<footer data-lx-doc-footer=""><p>F^F</p></footer>`,
    );
    // The key removes the chosen B and F, and the x shows where the caret is then: behind the B
    // that stayed in the note. With Enter, too, no new line or note may come of it.
    await userEvent.keyboard(`${key}x`);
    expect(notes(tab)).toBe('a,b | a,b');
    expect(tab.querySelector('[data-lx-fn-note="b"]')!.textContent).toBe('Bx');
    expect(tab.querySelector('footer')!.textContent).toBe('F');
  },
);

test('a footnote that was pasted into the header has one note, however many pages there are', async () => {
  const mark = '<sup data-lx-fn="a"></sup>';
  // The second box repeats the header for another page, with a copy of the same mark and key. Were
  // it counted as content, the one key would stand for two marks and could get a second note.
  const { tab } = openPage(
    `<header data-lx-doc-header>Head${mark}</header><p>one^</p>` +
      `<div data-veskarune-overlay="doc-running" data-lxp-running="header" contenteditable="false">Head${mark}</div>` +
      '<section data-lx-footnotes><p data-lx-fn-note="a">A</p></section>',
  );
  // Letters, a new line and a paste each give the notes an occasion to be brought in line with the
  // marks, and so to be doubled.
  await userEvent.keyboard('x{Enter}y');
  paste({ html: '<p>z</p>' });
  expect(tab.querySelectorAll('[data-lx-fn-note]').length).toBe(1);
});

test('no key takes the notes away, or joins two of them', async () => {
  const { tab } = openPage(NOTED.replace('</sup>^</p>', '</sup>x^</p>'));
  // The caret stands at the end of the last line before the notes, where Delete would normally
  // pull up what follows. Three presses show that repeating it doesn't help either.
  await userEvent.keyboard('{Delete}{Delete}{Delete}');
  expect(notes(tab)).toBe('a,b | a,b');
  for (const note of tab.querySelectorAll('[data-lx-fn-note]')) {
    getSelection()!.collapse(note.firstChild, 0);
    await userEvent.keyboard('{Backspace}');
    // Each note is one letter long, so offset 0 above is its start and offset 1 its end: the two
    // places where a key could join it with a neighbour.
    getSelection()!.collapse(note.firstChild, 1);
    await userEvent.keyboard('{Delete}');
  }
  expect([...tab.querySelectorAll('p')].map((line) => line.textContent)).toEqual(['one', 'twox', 'A', 'B']);
});

test('the last note takes its place along, and a new one stands where its mark does', async () => {
  const page = openPage(
    '<p>one^</p><p>two<sup data-lx-fn="b"></sup></p><section data-lx-footnotes><p data-lx-fn-note="b">B</p></section>',
  );
  // The caret moves into the new note, as the words typed next show by landing there. Its mark
  // stands before the one of b, so the note goes first instead of being added at the end.
  act(page, 'insertFootnote');
  await userEvent.keyboard('first');
  expect([...page.tab.querySelectorAll('[data-lx-fn-note]')].map((note) => note.textContent)).toEqual([
    'first',
    'B',
  ]);
  for (const mark of page.tab.querySelectorAll('sup')) mark.remove();
  // Marks removed by script cause no input event, so one is sent by hand to have the notes looked
  // at again. With the last mark gone, the section around the notes goes too.
  page.tab.dispatchEvent(new InputEvent('input', { bubbles: true, inputType: 'deleteContentBackward' }));
  expect(page.tab.querySelector('section')).toBeNull();
});

test('notes stay where they are while somebody writes, also where a page ends among them', async () => {
  const { tab } = openPage(NOTED);
  const [first, second] = tab.querySelectorAll('[data-lx-fn-note]');
  // Puts the end of a page between the two notes. It is not a note, so it must not make their
  // order look wrong.
  first!.after(chromeElement('div', 'doc-page-gap'));
  const moves = new MutationObserver(() => {});
  moves.observe(first!.parentElement!, { childList: true });
  await userEvent.keyboard('x');
  // takeRecords hands over what is still queued, so the observer's own callback can be empty.
  // Taking a note out and putting it back in the same place would leave records here too.
  expect(moves.takeRecords()).toEqual([]);
  // One that has to move passes the end of the page.
  tab.querySelector('p')!.before(tab.querySelectorAll('p')[1]!);
  await userEvent.keyboard('y');
  expect(notes(tab)).toBe('b,a | b,a');
  // The order has changed by moving the note itself. A copy made in its place would leave this
  // element outside the page, and a caret in it would be lost.
  expect(second!.isConnected).toBe(true);
});

test('contents list the headings of their tab, and keep the entries that are still right', () => {
  // The h3 holds just a space and must give no entry. The h2 has no id, so it needs one before an
  // entry can lead to it.
  const { tab } = openPage('<nav data-lx-toc></nav><h1 id="in">Intro</h1><h3> </h3><h2>Scope</h2>');
  const nav = tab.querySelector('nav')!;
  // The answer tells whether anything was changed; further down, false stands for contents that
  // were right already.
  expect(buildDocToc(nav, tab)).toBe(true);
  const [intro, scope] = nav.children;
  // The level is written only where it isn't the first: none for the h1, "2" for the h2.
  expect([intro, scope].map((entry) => [entry!.getAttribute('data-lx-toc-level'), entry!.textContent])).toEqual(
    [
      [null, 'Intro'],
      ['2', 'Scope'],
    ],
  );
  expect(docFragmentTarget(scope!)).toBe(tab.querySelector('h2'));
  fillPageOfFields();
  expect(intro!.textContent).toBe('Intro1');
  // Page numbers are put into the entries after they are built, so "Intro1" still has to count as
  // right for the heading "Intro". Otherwise each look would write the contents anew.
  expect(buildDocToc(nav, tab)).toBe(false);
  tab.querySelector('h2')!.textContent = 'Aim';
  expect(buildDocToc(nav, tab)).toBe(true);
  // Compared as an element, not by its words: when one heading changes, the entries of the others
  // stay the same nodes.
  expect(nav.firstElementChild).toBe(intro);
  // On a phone, nobody would tell its page again.
  expect(nav.lastElementChild!.textContent).toBe('Aim1');
  for (const heading of tab.querySelectorAll('h1, h2')) heading.remove();
  buildDocToc(nav, tab);
  expect(nav.textContent).toBe('Add headings to build a table of contents');
  // The hint for empty contents may have been written in another language. Its words are not held
  // against the own ones, or windows in two languages would keep replacing each other's.
  nav.querySelector('a')!.textContent = 'Ajoutez des titres pour créer une table des matières';
  expect(buildDocToc(nav, tab)).toBe(false);
});

test('contents that came empty with the page list its headings', async () => {
  const { tab, posted } = openPage('<nav data-lx-toc data-lumivex-ele-id="toc"></nav><h1 id="in">Intro</h1>');
  await vi.waitFor(() => expect(tab.querySelector('nav a')?.textContent).toMatch(/^Intro/));
  // The shell is told as well, with the id of the contents, so the list that was filled in is not
  // just shown in this window.
  expect(posted).toContainEqual(
    expect.objectContaining({ channel: 'operation', payload: expect.objectContaining({ elementId: 'toc' }) }),
  );
});

test('contents follow a heading that is typed in, and its undo', async () => {
  const page = openPage('<p>x</p><h2>Scope^</h2>');
  act(page, 'insertContents');
  const heading = page.tab.querySelector('h2')!;
  // Inserting the contents has moved the caret. The heading holds one text, so offset 1 is the end
  // of "Scope", where the s is typed.
  getSelection()!.collapse(heading, 1);
  const contents = () => page.tab.querySelector('nav')?.textContent;
  expect(contents()).toMatch(/^Scope/);
  await userEvent.keyboard('s');
  await vi.waitFor(() => expect(contents()).toMatch(/^Scopes/));
  expect(page.posted.some(({ payload }) => payload.newInnerHTML?.toString().includes('Scopes'))).toBe(true);
  performUndo();
  // The s is ruled out explicitly, as "Scopes" would match the plain beginning too and the wait
  // would end before the undo had reached the contents.
  await vi.waitFor(() => expect(contents()).toMatch(/^Scope(?!s)/));
});

test('contents follow headings in which words are replaced, and don’t tell what is only suggested', async () => {
  const mark = 'data-lx-suggestion="s" data-lx-suggestion-by="Ben"';
  const page = openPage(
    `<p>x^</p><h2>Apollo<br>in May</h2><h2><del ${mark}>Old</del><ins ${mark}>New</ins> aim</h2>`,
  );
  act(page, 'insertContents');
  // Reads only the first node of each entry, which leaves out the page number behind the words.
  const contents = () => [...page.tab.querySelectorAll('nav a')].map((entry) => entry.firstChild!.textContent);
  // A line break in a heading becomes a space in its entry. While the suggestion is open, the
  // words to be deleted still count and the new ones don't, hence "Old aim".
  expect(contents()).toEqual(['Apollo in May', 'Old aim']);
  page.hear('find:highlight', { query: 'Apollo' });
  page.hear('find:replaceAll', { replacement: 'Zeus' });
  await vi.waitFor(() => expect(contents()).toEqual(['Zeus in May', 'Old aim']));
  // An empty list of ids stands for all suggestions. Accepting changes which words of the heading
  // count, so the entry has to follow although nobody typed.
  act(page, 'docResolveSuggestions', '{"ids":[],"accept":true}');
  await vi.waitFor(() => expect(contents()).toEqual(['Zeus in May', 'New aim']));
  // Takes back the accepting alone. "Zeus" stays, because the replacing was a step of its own
  // before it.
  performUndo();
  await vi.waitFor(() => expect(contents()).toEqual(['Zeus in May', 'Old aim']));
});

test.each([
  // One goes on in a line of one's own below the contents, and in the table itself.
  ['insertContents', undefined, 'p nav p p'],
  ['insertTable', '2x2', 'p table p'],
])('%s takes the place of the empty line, and gives it back', (command, value, after) => {
  // The caret is in the empty line between the two others. That line is used up by what is
  // inserted, and one undo has to bring it back rather than just remove the insertion.
  const page = openPage('<p>one</p><p>^<br></p><p>two</p>');
  const names = () => [...page.tab.children].map(({ localName }) => localName).join(' ');
  act(page, command, value);
  expect(names()).toBe(after);
  performUndo();
  expect(names()).toBe('p p p');
});

test.each([
  ['insertTable', 'a note', 'p p table p section footer'],
  ['insertContents', 'a note', 'p p nav p section footer'],
  ['insertTable', 'nowhere', 'p p table p section footer'],
  ['insertContents', 'nowhere', 'p p nav p section footer'],
  ['insertContents', 'the footer', 'p p section nav p footer'],
])('%s with the caret in %s stays in the text', (command, place, after) => {
  // The text ends with the line "two", followed by notes and footer. From a note or without a
  // selection, the new block goes behind that line; from the footer, it goes directly before the
  // footer. Each time an empty line follows it.
  const page = openPage(`${NOTED.replace('^', '')}<footer data-lx-doc-footer=""><p>F</p></footer>`);
  const { tab } = page;
  if (place === 'nowhere') getSelection()!.removeAllRanges();
  else
    getSelection()!.collapse(tab.querySelector(place === 'a note' ? '[data-lx-fn-note="b"]' : 'footer p'), 0);
  act(page, command, command === 'insertTable' ? '2x2' : undefined);
  expect([...tab.children].map(({ localName }) => localName).join(' ')).toBe(after);
});

test('contents in which two people’s windows have listed a new heading at once list it once', async () => {
  const { tab } = openPage('<nav data-lx-toc><a href="#in">Intro</a></nav><h1 id="in">Intro</h1><p>x^</p>');
  const contents = tab.querySelector('nav')!;
  // When both windows add an entry and their changes are merged, the same goal is listed twice.
  // The copy is put in directly, as such a merge would, without any command.
  contents.firstElementChild!.after(contents.firstElementChild!.cloneNode(true));
  await vi.waitFor(() => expect(contents.children).toHaveLength(1));
});

test('contents that a page’s end parts are not listed anew for it', async () => {
  const { tab, posted } = openPage(
    '<nav data-lx-toc><a href="#in">Intro</a><a href="#out">Outro</a></nav><h1 id="in">Intro</h1><h1 id="out">Outro</h1><p>x^</p>',
  );
  const ends = [chromeElement('div', 'fill'), chromeElement('div', 'gap')];
  // Only the timeouts are faked. Promises and mutation observers keep running for real, so the
  // change below is still noticed.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  tab.querySelector('nav a')!.after(...ends);
  // Lets the observers have their turn first, so that a timeout they may set exists before the
  // clock is moved on.
  await Promise.resolve();
  vi.advanceTimersByTime(1000);
  vi.useRealTimers();
  // Contents written anew would have thrown these two out. That they are still there, and that no
  // operation was posted, shows that they were not taken for wrong entries.
  expect(ends.every((end) => end.isConnected)).toBe(true);
  expect(buildDocToc(tab.querySelector('nav')!, tab)).toBe(false);
  expect(posted.filter(({ channel }) => channel === 'operation')).toEqual([]);
});

test.each([
  ['Vyr', [], 'IntroScope'],
  ['a colleague', [{ elementId: 'in', color: 'red', displayName: 'Ada' }], 'Intro'],
])('a heading that %s has written is listed by one window', async (_who, others, listed) => {
  const page = openPage('<nav data-lx-toc><a href="#in">Intro</a></nav><h1 id="in">Intro</h1><p>x^</p>');
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  // With an empty list, isAlone is true and arriving changes are handled like one's own. With Ada
  // in it, the same change counts as hers and her window is given time to list it.
  page.hear('collab:cursors', others);
  page.tab.insertAdjacentHTML('beforeend', '<h1>Scope</h1>');
  // Sent after the insertion on purpose: isArriving holds just until the next microtask, and an
  // observer told of the insertion is queued before that one and still finds it set.
  page.hear('set-content', '', { seq: 1 });
  await Promise.resolve();
  // The wait for others lasts from 2000 to just under 4000 ms, so after 1000 ms Ada's heading is
  // still unlisted here, while one that came from Vyr already is.
  vi.advanceTimersByTime(1000);
  vi.useRealTimers();
  // isAlone is kept across pages. Without this, the tests that follow would still count Ada as
  // present.
  page.hear('collab:cursors', []);
  expect(page.tab.querySelector('nav')!.textContent!.replace(/\d/g, '')).toBe(listed);
});

test('contents that come back find headings again that came back without their name', async () => {
  const { tab } = openPage('<nav data-lx-toc></nav><p>x^</p><h2 id="scope">Scope</h2>');
  const [nav, heading] = [tab.querySelector('nav')!, tab.querySelector('h2')!];
  // Builds the entry while the heading still has its id, so the entry leads to "scope". Then the
  // id is taken away, and the entry's words are all that is left to find the heading by.
  buildDocToc(nav, tab);
  nav.remove();
  heading.removeAttribute('id');
  tab.prepend(nav);
  await vi.waitFor(() => expect(docFragmentTarget(nav.firstElementChild!)?.id).toBeTruthy());
});

test('fields tell numbers counted by kind and tab, and pages by the gaps before them', () => {
  const figure = (id: string, kind = 'figure') =>
    `<figure id="${id}"><figcaption data-lx-caption="${kind}">c</figcaption></figure>`;
  const field = (kind: string, id: string) => `<b data-lx-field="${kind}" data-lx-ref="${id}">?</b>`;
  const { tab } = openPage(
    `${figure('f1')}${figure('t1', 'table')}<div data-lxp-page-gap></div><div data-lxp-page-gap></div>${figure('f2')}` +
      `<p>${field('number-of', 'f2')}${field('number-of', 't1')}${field('number-of', 'gone')}` +
      `${field('page-of', 'f2')}${field('page-of', 'f1')}${field('page-of', 'gone')}</p>`,
  );
  fillPageOfFields();
  // f1 is figure 1, t1 is table 1 and f2 is figure 2, as each kind is counted for itself. Two gaps
  // come before f2, which puts it on page 3, and f1 is on page 1. A goal that isn't there gives an
  // empty field, not the old "?".
  expect([...tab.querySelectorAll('b')].map((each) => each.textContent)).toEqual(['2', '1', '', '3', '1', '']);
});

// The first goal has to be decoded, the second can't be, since a lone percent sign is no valid
// encoding and decoding it throws. The third would break a selector if put in unescaped. An empty
// goal matches nothing, even where an id is empty too.
test.each([
  ['#two%20words', 'two words', 'Goal'],
  ['#100%', '100%', 'Goal'],
  ['#a"]b', 'a"]b', 'Goal'],
  ['#', '', null],
  ['#other', 'one', null],
])('a link to %s', (href, id, name) => {
  const { tab } = openPage('<p>Goal</p><p><a>link</a></p>');
  tab.querySelector('p')!.id = id;
  const link = tab.querySelector('a')!;
  link.setAttribute('href', href);
  expect(docLinkDestination(link)).toBe(name);
});

test('a long text names its place by its beginning, a bookmark by its label', () => {
  // The paragraph has 70 letters, of which the name keeps 60 and an ellipsis. The bookmark is
  // empty, so without its label it would have no words to be named by.
  const { tab } = openPage(
    `<p id="p">${'x'.repeat(70)}</p><p><a id="b" data-lx-anchor data-lx-anchor-label="Here"></a><a href="#p">1</a><a href="#b">2</a></p>`,
  );
  const names = [...tab.querySelectorAll('a[href]')].map(docLinkDestination);
  expect(names).toEqual([`${'x'.repeat(60)}…`, 'Here']);
});

test('the words around a reference and a mark can part at the end of a line', async () => {
  const page = openPage('<p id="goal">x</p><p>see^</p>');
  // A space typed at the end of a line is usually kept by the browser as a non-breaking one, which
  // would tie the word to the reference that follows.
  await userEvent.keyboard(' ');
  act(page, 'insertReference', '{"kind":"page-of","id":"goal"}');
  await userEvent.keyboard(' for more');
  // The comparison is exact, so a non-breaking space left on either side of the number would fail
  // it.
  expect(page.tab.lastElementChild!.textContent).toBe('see 1 for more');
});

test.each([
  ['<a href="#x"><img alt=""></a>'],
  ['<span data-lx-crop="" style="width: 50px"><img alt="" style="width: 200%"></span>'],
])('a caption stands below all of %s', (picture) => {
  const page = openPage(`<p>a^</p><p>${picture}</p>`);
  // The image is chosen, but it lies within a link or a cropping frame. The figure has to go
  // around that outer element, or the caption would end up inside the link or be cut off by the
  // frame.
  selectElementForEdit(page.tab.querySelector('img')!);
  act(page, 'insertCaption');
  // The figure also takes the place of the paragraph that held the picture.
  expect(page.shown()).toMatch(/^<p>a<\/p><figure>/);
  expect(page.shown()).toContain(`<figure>${picture}<figcaption data-lx-caption="figure">`);
});

test('the first notes of two people stand together as soon as somebody writes on', async () => {
  // In the replacement, $& stands for the matched text. So the section is closed before the note b
  // and a second one opened for it, as when two people each add their first note at once.
  const parted = NOTED.replace('<p data-lx-fn-note="b">', '</section><section data-lx-footnotes>$&');
  const { tab } = openPage(parted);
  await userEvent.keyboard('x');
  expect(tab.querySelectorAll('section')).toHaveLength(1);
  expect(tab.querySelector('section')!.textContent).toBe('AB');
  expect(notes(tab)).toBe('a,b | a,b');
});

test.each([false, true])(
  'Enter in a note begins a line of it, and no further note (suggesting: %s)',
  async (on) => {
    const page = openPage(NOTED.replace('^', '').replace('>A<', '>A^<'));
    act(page, 'docSuggesting', JSON.stringify({ on, by: 'Ada' }));
    await userEvent.keyboard('{Enter}more');
    // Suggesting is ended before the checks, so that it doesn't reach into later tests.
    act(page, 'docSuggesting', '{}');
    // While suggesting, the new words are wrapped in an ins; both ways the break has to stand
    // inside the same note.
    expect(page.tab.querySelector('section')!.innerHTML).toMatch(/A<br>(?:<ins[^>]*>)?more</);
    expect(notes(page.tab)).toBe('a,b | a,b');
  },
);

test('whoever takes back pasted words with notes writes on in the text', async () => {
  const line = '<p>three</p>';
  const { tab } = openPage(NOTED.replace('^', '').replace('<section', `${line}<section`));
  const [first, , last] = tab.querySelectorAll('p');
  // From the start of "one" to the start of "three": both lines with their marks are copied, and
  // "three" itself is not.
  getSelection()!.setBaseAndExtent(first!, 0, last!, 0);
  const clipboard = copied('copy');
  // "three" has five letters, so the caret is at its end and Enter opens a fourth line for the
  // paste.
  getSelection()!.collapse(last!.firstChild, 5);
  await userEvent.keyboard('{Enter}');
  paste(clipboard);
  // The pasted notes get keys that can't be foretold, so just the growing list is checked, to be
  // sure that there is something to take back.
  expect(notes(tab).length).toBeGreaterThan('a,b | a,b'.length);
  performUndo();
  await userEvent.keyboard('x');
  expect(tab.querySelector('[data-lx-footnotes]')!.textContent).toBe('AB');
  // Index 3 is the line that Enter opened. The x has to land there and not in the notes, which the
  // undo has changed as well.
  expect(tab.querySelectorAll(':scope > p')[3]!.textContent).toBe('x');
});

test('whoever takes back a footnote writes on where its mark stood', async () => {
  const page = openPage('<p>Tides ^and winds</p><p>last</p>');
  act(page, 'insertFootnote');
  // Inserting had moved the caret into the new note, which this removes. It must return to between
  // "Tides " and "and"; the exact list of children also shows that no section for notes is left.
  performUndo();
  await userEvent.keyboard('x');
  expect(Array.from(page.tab.children, ({ textContent }) => textContent)).toEqual(['Tides xand winds', 'last']);
});

test('words that are pasted into a note bring no marks of notes along', () => {
  const page = openPage(NOTED.replace('^', ''));
  getSelection()!.selectAllChildren(page.tab.querySelector('p')!);
  const clipboard = copied('copy');
  getSelection()!.selectAllChildren(page.tab.querySelector('[data-lx-fn-note="b"]')!);
  getSelection()!.collapseToEnd();
  paste(clipboard);
  // The first line was copied with its mark a. Behind the "B" just its word "one" arrives, for a
  // mark within a note would ask for a note of its own.
  expect(page.tab.querySelector('[data-lx-fn-note="b"]')!.innerHTML).toBe('Bone');
});

test.each(['data-lx-caption="figure"', 'class="legend"'])(
  'Enter in a caption goes on below what it belongs to (%s)',
  async (kind) => {
    const { shown } = openPage(
      `<figure><img alt=""><figcaption ${kind}>Sea^</figcaption></figure><p>after</p>`,
    );
    await userEvent.keyboard('{Enter}');
    // The caret is in a new empty line between the figure and "after", so the caption is neither
    // split nor given a second line.
    expect(shown()).toContain('Sea</figcaption></figure><p>^<br></p><p>after</p>');
  },
);

test.each([
  ['that no longer match', '<a href="#rent">Lease</a>', '<h2 id="rent">Rent</h2>'],
  ['in another language that list nothing', '<a>Agrega encabezados</a>', ''],
])('contents %s are put right before somebody signs, and not by signing', async (_what, entry, heading) => {
  const signature = buildSignatureBlock(document, 'Tenant', 'Signature').outerHTML;
  const { tab, posted } = openPage(`<nav data-lx-toc>${entry}</nav>${heading}<p>We agree.</p>${signature}`);
  const contents = tab.querySelector('nav')!;
  const fingerprint = async () => {
    // Emptied first, as the poll below would otherwise find the answer to an earlier click and
    // compare it with itself.
    posted.length = 0;
    tab.querySelector('figure')!.click();
    const sheet = () => posted.find(({ channel }) => channel === 'doc:ui')?.payload.signature;
    await expect.poll(sheet).toBeTruthy();
    return (sheet() as SignatureSheetRequest).fingerprint;
  };
  const signed = await fingerprint();
  // There is nothing left to change once the sheet is asked for. Were the contents put right
  // later, the fingerprint would no longer fit what was signed.
  expect(buildDocToc(contents, tab)).toBe(false);
  // Signing writes this id into the block. It must not count for the fingerprint, or each
  // signature would break itself.
  tab.querySelector('figure')!.setAttribute('data-lx-signature-id', 'record-1');
  expect(await fingerprint()).toBe(signed);
  // The contents do count: an entry with other words changes the fingerprint, though the list
  // could be built anew from the headings.
  contents.insertAdjacentHTML('beforeend', '<a href="#rent">The tenant also pays 50,000.</a>');
  expect(await fingerprint()).not.toBe(signed);
});

test.each([
  ['<p>see ^</p>', 'see Figure 2.'],
  ['<p>as figure ^</p>', 'as figure 2.'],
])('a reference to a figure says that it is one, unless the text does: %s', async (line, expected) => {
  const figure = (id: string) =>
    `<figure id="${id}"><img alt=""><figcaption data-lx-caption="figure">x</figcaption></figure>`;
  const page = openPage(`${figure('a')}${figure('b')}${line}`);
  // b is the second figure, hence the 2. The word "Figure" comes along unless the text before the
  // caret ends with it already, whatever its capitals.
  act(page, 'insertReference', '{"kind":"number-of","id":"b"}');
  await userEvent.keyboard('.');
  expect(page.tab.lastElementChild!.textContent).toBe(expected);
});

const FIGURE = (id: string) =>
  `<figure id="${id}" data-lumivex-ele-id="${id}"><figcaption data-lx-caption="figure">${id}</figcaption></figure>`;
/**
 * The 9 is wrong in all these tests, so a right number proves that the field was filled in here,
 * and a 9 that it was left alone.
 */
const NUMBER_OF = (id: string) =>
  `<span data-lx-field="number-of" data-lx-ref="${id}" contenteditable="false" data-lumivex-ele-id="of-${id}">9</span>`;
const numbersIn = (tab: Element) =>
  [...tab.querySelectorAll('[data-lx-field="number-of"]')].map((each) => each.textContent).join();

test('references follow a figure that is moved, and its undo, and the shell hears of each', async () => {
  const page = openPage(`${FIGURE('a')}${FIGURE('b')}<p>see ${NUMBER_OF('a')} and ${NUMBER_OF('b')}^</p>`);
  const { tab, posted } = page;
  // Keeps the operations on the fields alone, as "id content", since other changes such as the
  // moved figure are posted too.
  const told = () =>
    posted.flatMap(({ channel, payload }) =>
      channel === 'operation' && String(payload.elementId).startsWith('of-')
        ? [`${payload.elementId} ${payload.newInnerHTML}`]
        : [],
    );
  await vi.waitFor(() => expect(numbersIn(tab)).toBe('1,2'));
  // Drops what was posted for the first numbering, so that the next check sees exactly what the
  // move has caused.
  posted.length = 0;
  changeAsStep('Move', () => tab.prepend(tab.querySelector('#b')!));
  await vi.waitFor(() => expect(numbersIn(tab)).toBe('2,1'));
  expect(told()).toEqual(['of-a 2', 'of-b 1']);
  await userEvent.keyboard('.');
  // The typed full stop is the newest step and goes first; the second undo takes back the move.
  // Renumbering must not be a step in between, or the figures would still be swapped.
  performUndo();
  performUndo();
  await vi.waitFor(() => expect(numbersIn(tab)).toBe('1,2'));
  expect(told().slice(-2)).toEqual(['of-a 1', 'of-b 2']);
  expect(tab.lastElementChild!.textContent).toBe('see 1 and 2');
});

test('a figure that a colleague has moved is numbered by their window', async () => {
  const page = openPage(`${FIGURE('a')}${FIGURE('b')}<p>${NUMBER_OF('a')}^</p>`);
  await vi.waitFor(() => expect(numbersIn(page.tab)).toBe('1'));
  page.hear('collab:cursors', [{ elementId: 'a', color: 'red', displayName: 'Ada' }]);
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  page.tab.prepend(page.tab.querySelector('#b')!);
  page.hear('set-content', '', { seq: 1 });
  await Promise.resolve();
  vi.advanceTimersByTime(1000);
  // Even when the fields are filled for another reason during the wait, the number stays as it is,
  // because the colleague's window is expected to send it.
  fillPageOfFields();
  expect(numbersIn(page.tab)).toBe('1');
  // They may have left before they did.
  vi.advanceTimersByTime(4000);
  vi.useRealTimers();
  page.hear('collab:cursors', []);
  expect(numbersIn(page.tab)).toBe('2');
});

test('a pasted section is numbered as it stands here; what it says of a figure that didn’t come along are words', async () => {
  const { tab } = openPage(`${FIGURE('a')}<p>x^</p>`);
  paste({ html: `<p>see ${NUMBER_OF('far')} and ${NUMBER_OF('new')}</p>${FIGURE('new')}`, own: 'lines' });
  // The pasted figure stands behind a, so it is number 2. A single number in the list also shows
  // that the reference to "far" is no field any more, and its 9 stays as plain text.
  await vi.waitFor(() => expect(numbersIn(tab)).toBe('2'));
  expect(tab.textContent).toContain('see 9 and 2');
});

test('a line that goes with an accepted suggestion takes its note along, and one undo brings both back', async () => {
  const gone = `<del data-lx-suggestion="s" data-lx-suggestion-by="Ben">`;
  // All words of the first line are suggested for deletion, with the mark a behind them. The caret
  // is moved to the other line, so it doesn't stand in the one that goes.
  const page = openPage(NOTED.replace('one', `${gone}one</del>`).replace('^', '').replace('<p>two', '<p>^two'));
  act(page, 'docResolveSuggestions', '{"ids":[],"accept":true}');
  // No key was pressed, so the note has to be taken along by the command itself, within the step
  // that the single undo below takes back.
  expect(notes(page.tab)).toBe('b | b');
  performUndo();
  expect(notes(page.tab)).toBe('a,b | a,b');
  expect(page.tab.querySelector('del')?.textContent).toBe('one');
});
