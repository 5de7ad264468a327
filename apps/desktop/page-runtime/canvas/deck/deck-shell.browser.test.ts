/*
 * Tries the deck shell in a real browser, with the text session, undo history and prompts at work
 * together. Before each test a new page is opened with the deck switch on, and most tests then
 * build their slides with openDeck, which writes the body and lets the shell look at it again.
 * What the host would ask is sent through the page's hear, while typing goes through real keys or
 * execCommand. Selection, editing element and undo history are module state, so a test that writes
 * works on the same state as the code it checks. Reactions that come later than the call are
 * polled for.
 */
import { beforeEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { setDeckShellOn, setDocShellOn } from '../../core/frame/frame-state.ts';
import { performRedo, performUndo, undoManager } from '../../core/history/undo-history.ts';
import { extractKeyStyles } from '../../core/identity/key-styles.ts';
import { commitMultiEdit } from '../../core/multi-selection/multi-edit.ts';
import { provideCanvas } from '../../core/neighbours/canvas.ts';
import { stripTransientEditorChrome } from '../../core/operations/clean-markup.ts';
import { opOuterHTML } from '../../core/operations/outer-markup.ts';
import { selectedElement } from '../../core/selection/selected-element.ts';
import { clickOn } from '../../core/test-frame.ts';
import { returnCaret } from '../../editing/caret/caret-return.ts';
import { editingElement } from '../../editing/session/editing-state.ts';
import { startTextEditing, stopTextEditing } from '../../editing/session/text-session.ts';
import { openPage, type WrittenPage } from '../../editing/written-page.ts';
import { takeOut } from '../container-steps.ts';
import { deckGoTo, refreshDeckShell, resolveDeckShell, stagePartOf } from '../deck-shell.ts';
import { boxTextHost, deckTextBodyFor } from './box-text.ts';
import { hydrateNewSlide, installPlaceholders } from './placeholders.ts';
import { sizeForContract, slideTextSize } from './slide-units.ts';
import { endDeckThemePreview, previewDeckTheme } from './theme.ts';

/**
 * Opened anew before each test; its hear stands in for a message from the host.
 */
let page: WrittenPage;
beforeEach(() => {
  page = openPage('');
  setDeckShellOn(true);
});
// The prompts are installed once, while the module loads, so they are at work in all the tests;
// beforeEach opens a page again but doesn't install them again.
openPage('');
installPlaceholders();

/** Opens a deck with these slides, 800 px wide. "[…]" is a box at 10% from the top, "[30% …]" one at 30%. */
function openDeck(...slides: string[]): HTMLElement[] {
  // The match is lazy and ends at the first "]", so a box can't hold that character. "[30%
  // <p></p>]" gives top 30 with the paragraph as content, and "[x]" leaves the first group
  // undefined, which the default turns into 10. Text outside brackets goes into the slide as it
  // is, and an empty string makes a slide without boxes.
  const boxes = (text: string) =>
    text.replace(
      /\[(?:(\d+)% )?(.*?)\]/g,
      (_, top = 10, inner) => `<div data-lumivex-box style="position:absolute;top:${top}%">${inner}</div>`,
    );
  // The fixed 800 px matter to the tests of sizes: one hundredth of the slide's width is 8 px.
  document.body.innerHTML = `<main data-lx-visual="presentation@v1">${slides
    .map(
      (slide) =>
        `<section data-lumivex-slide data-lumivex-canvas style="position:relative;width:800px;height:450px;font-size:16px">${boxes(slide)}</section>`,
    )
    .join('')}</main>`;
  // The sections are new nodes, so the shell has to look at the page again before one of them can
  // be on stage.
  refreshDeckShell();
  return [...document.querySelectorAll<HTMLElement>('section')];
}

// The caret is put behind "one", at offset 3. The dispatched blur only tells of a loss of focus,
// while the later blur() really moves it away. After the preview, returnCaret must bring back the
// same editing element and the same offset, so a preview may neither end the session nor lose the
// place.
test('who looks at the colours of a deck goes on writing in the same box', () => {
  const [first] = openDeck('[<p>one two</p>]');
  const text = deckTextBodyFor(first!.querySelector('p')!);
  startTextEditing(text);
  getSelection()!.collapse(first!.querySelector('p')!.firstChild, 3);
  text.dispatchEvent(new FocusEvent('blur'));
  previewDeckTheme({ centre: 200, delta: 40, width: 60 });
  endDeckThemePreview();
  (document.activeElement as HTMLElement).blur();
  returnCaret();
  expect(editingElement).toBe(text);
  expect(getSelection()!.anchorOffset).toBe(3);
  stopTextEditing();
});

// The expected heights fit a body box that reaches down to 92% of the slide: one at 30% gets 62%,
// one at 10% gets 82%. At 80% that would leave 12%, and 20% is expected instead. Pictures, frames,
// icons and coloured spans count as content though they have no words, so the rows with an empty
// result must show no prompt.
test.each([
  ['[<h1></h1>]', 'title: Click to add a title'],
  ['[<p></p>][30% <p></p>]', 'title: Click to add a title, body 62%: Click to add text'],
  ['[Words][80% <ul><li></li><li></li><li></li></ul>]', 'body 20%: Click to add text'],
  ['[<ul><li></li></ul>]', 'body 82%: Click to add text'],
  ['[<p><img></p>][<figure></figure><p></p>][<p>x</p>]', ''],
  [
    '[<p><iframe></iframe></p>][<p><i class="icon"></i></p>][<h2><span style="background: red"></span></h2>]',
    '',
  ],
  [
    '[<ul><li><i class="icon"></i></li></ul>][<p><b class="x"><i><br></i></b></p>]',
    'body 82%: Click to add text',
  ],
])('%s asks for %s', (slide, prompts) => {
  const [first] = openDeck(slide);
  // A title carries no inline height here, so join leaves a trailing space that trim takes off:
  // "title: …" beside "body 62%: …".
  const boxes = [...first!.querySelectorAll<HTMLElement>('[data-lxp-ph]')].map(
    (box) => `${[box.getAttribute('data-lxp-ph'), box.style.height].join(' ').trim()}: ${box.textContent}`,
  );
  expect(boxes.join(', ')).toBe(prompts);
  // Prompts live in the open page alone. Once cleaned, the markup may hold neither their words nor
  // the attributes that mark them.
  expect(stripTransientEditorChrome(opOuterHTML(first!))).not.toMatch(/Click|lxp/);
});

// The first two boxes hold a non-breaking space and have a fill or a border; they must be left
// alone. The third is filled as well, but its paragraph is really empty, so the fill by itself
// doesn't keep a prompt away.
test('a coloured shape from another program asks for nothing', () => {
  const shape = (look: string) => `<div data-lumivex-box style="${look}"><p>&nbsp;</p></div>`;
  const [slide] = openDeck(
    `${shape('background:#123456')}${shape('border:1cqw solid red')}${shape('background:red').replace('&nbsp;', '')}`,
  );
  expect([...slide!.children].map((box) => box.textContent)).toEqual(['\u00a0', '\u00a0', 'Click to add text']);
});

test('one click on a prompt begins to write, undo leaves nothing of it, and the prompt comes back', async () => {
  const [slide] = openDeck('[<h1></h1>]');
  // Writing may give elements an id, which undo need not take back; the ids are cut out so that
  // the comparison is about content.
  const saved = () =>
    stripTransientEditorChrome(opOuterHTML(slide!)).replace(/ data-lumivex-ele-id="[^"]*"/g, '');
  // Taken while the prompt is showing. As saved() strips it, this is the markup of an empty
  // heading, and undo has to arrive at exactly that.
  const before = saved();
  await userEvent.click(slide!.querySelector('h1')!);
  await expect.poll(() => document.querySelector('[contenteditable="true"]')?.textContent).toBe('');
  await userEvent.keyboard('Harvest');
  expect(saved()).toContain('Harvest');
  stopTextEditing();
  // Slow typing is several steps.
  while (undoManager.undoStack.length) undoManager.undo();
  expect(saved()).toBe(before);
  // The prompt is expected back once focus has left the heading, and is polled for because it need
  // not come at once.
  (document.activeElement as HTMLElement).blur();
  await expect.poll(() => slide!.textContent).toBe('Click to add a title');
});

// "Trams for" has 9 characters, so the caret stands at its end when the pause begins. The 30 ms
// let anything that the click has put off run; if that moved the caret, " Tartu" would land in the
// wrong place. The browser may write a space at the edge of a text as a non-breaking one, hence
// the replacement before comparing.
test('keys that come before the click is done with keep their order', async () => {
  const [slide] = openDeck('[<h1></h1>]');
  const title = slide!.querySelector('h1')!;
  clickOn(title);
  startTextEditing(title);
  getSelection()!.collapse(title, 0);
  document.execCommand('insertText', false, 'Trams for');
  getSelection()!.collapse(title.firstChild, 9);
  await new Promise((done) => setTimeout(done, 30));
  document.execCommand('insertText', false, ' Tartu');
  expect(title.textContent!.replace('\u00A0', ' ')).toBe('Trams for Tartu');
});

// The first Enter parts "OneTwo" at offset 3 into "One" and "Two", the second leaves an empty
// paragraph between them, and x goes in front of "Two". The lines are read from the box, since the
// session starts in a single paragraph and new ones appear beside it.
test('Enter in a text box begins a paragraph, and undo joins them again', async () => {
  const [slide] = openDeck('[<p>OneTwo</p>]');
  const box = slide!.firstElementChild!;
  const lines = () => [...box.querySelectorAll('p')].map((line) => line.textContent);
  const line = box.querySelector('p')!;
  startTextEditing(line);
  getSelection()!.collapse(line.firstChild, 3);
  await userEvent.keyboard('{Enter}{Enter}x');
  expect(lines()).toEqual(['One', '', 'xTwo']);
  stopTextEditing();
  while (undoManager.undoStack.length) undoManager.undo();
  expect(lines()).toEqual(['OneTwo']);
});

test.each([
  // Behind words, Tab parts them from the next ones; a row moves further in.
  ['<h1>One</h1>', 'One x'],
  ['<p>One</p>', 'One x'],
  ['<ul><li>One</li></ul>', 'Onex'],
])('Tab stays in %s', async (words, written) => {
  const [slide] = openDeck(`[${words}]`);
  const line = slide!.querySelector<HTMLElement>('h1, p, li')!;
  // For the list this is the whole box, for the heading and the paragraph the line itself, so Tab
  // is tried in both kinds of text body.
  startTextEditing(deckTextBodyFor(line));
  getSelection()!.selectAllChildren(line);
  getSelection()!.collapseToEnd();
  await userEvent.keyboard('{Tab}x');
  expect(line.textContent).toBe(written);
});

test('Escape leaves the words of a shape for the shape, and Delete takes it away whole', async () => {
  const [slide] = openDeck('');
  slide!.innerHTML =
    '<div data-lumivex-box data-lx-shape="rectangle" style="position:absolute"><div data-lx-shape-text>Pier</div></div>';
  const shape = slide!.firstElementChild as HTMLElement;
  startTextEditing(shape.firstElementChild as HTMLElement);
  await userEvent.keyboard('{Escape}');
  expect(selectedElement).toBe(shape);
  // The delete command comes while the words are being written in. It must take the shape around
  // them, so the slide is left with no child rather than with an empty shape.
  startTextEditing(shape.firstElementChild as HTMLElement);
  page.hear('toolbar:action', { command: 'deleteSingleElement' });
  expect(slide!.childElementCount).toBe(0);
});

test('what somebody else writes takes the place of a prompt, and the other prompts stay', async () => {
  openDeck('[<h1 data-lumivex-ele-id="t"></h1>][30% <p data-lumivex-ele-id="p"></p>]');
  const title = document.querySelector('h1')!;
  // Setting outerHTML puts a new node in place, as a change from elsewhere does, and leaves
  // `title` pointing at one that is off the page. Two prompts were showing; one must remain.
  title.outerHTML = '<h1 data-lumivex-ele-id="t">Harvest</h1>';
  await expect.poll(() => document.querySelectorAll('[data-lxp-ph]').length).toBe(1);
  expect(document.querySelector('section')!.textContent).toBe('HarvestClick to add text');
});

// Both boxes show the word "Click", but in the heading it belongs to the prompt. The replace
// message has no query of its own and works on what the highlight before it has found.
test('prompts are neither found nor replaced', () => {
  openDeck('[<h1></h1>][30% <p>Click here</p>]');
  page.hear('find:highlight', { query: 'Click' });
  page.hear('find:replaceAll', { replacement: 'Press' });
  expect(document.querySelector('h1')!.textContent).toBe('Click to add a title');
  expect(document.querySelector('p')!.textContent).toBe('Press here');
});

// Three cases in turn: a marked deck with the switch off, the switch on with no slide, and an
// older deck with both. The document shell's switch doesn't stand in for the deck's. No refresh is
// called between them, so resolveDeckShell has to read the page as it is now.
test('a shell needs its switch, and an older deck needs slides', () => {
  openDeck('[x]');
  setDeckShellOn(false);
  setDocShellOn(true);
  expect(resolveDeckShell()).toBeNull();
  setDeckShellOn(true);
  document.body.innerHTML = '<div data-lumivex-presentation></div>';
  expect(resolveDeckShell()).toBeNull();
  document.body.innerHTML = '<div data-lumivex-presentation><section data-lumivex-slide></section></div>';
  expect(resolveDeckShell()?.root.localName).toBe('div');
});

test('only the slide on stage is shown, and nothing beside the slides', () => {
  document.body.innerHTML =
    '<header>Site</header><div><nav>Menu</nav><main data-lx-visual="presentation@v1"><i>mark</i><div><p>Note</p>' +
    '<section data-lumivex-slide data-lumivex-canvas>One</section></div>' +
    '<section data-lumivex-slide data-lumivex-canvas>Two</section></main></div>';
  refreshDeckShell();
  // An element that isn't laid out has an offsetWidth of 0. The mark, a direct child of the deck,
  // stays; the note that shares a wrapper with slide One goes, as do the header and the menu
  // outside.
  const seen = [...document.body.querySelectorAll<HTMLElement>('header, nav, i, p, section')].filter(
    (el) => el.offsetWidth,
  );
  expect(seen.map((el) => el.textContent)).toEqual(['mark', 'One']);
  expect(stripTransientEditorChrome(document.body.outerHTML)).not.toContain('lxp');
});

// Slide 1 is the one with a role. A section added after 3 or after 0 takes its look, so the search
// goes both ways. Without a role after 1, slides 0 and 2 are equally near and the earlier one
// wins. No slide is a cover, so that one takes the look of slide 2, which it follows.
test('a new slide looks like the nearest one of its role', () => {
  const slides = openDeck('[a]', '[b]', '[c]', '[d]');
  for (const [at, slide] of slides.entries()) slide.className = `look-${at}`;
  slides[1]!.setAttribute('data-slide-role', 'section');
  const lookOf = (role: string, after: number) => {
    const added = document.createElement('section');
    if (role) added.setAttribute('data-slide-role', role);
    hydrateNewSlide(added, slides[after]!, slides);
    return added.className;
  };
  expect([lookOf('section', 3), lookOf('', 1), lookOf('section', 0), lookOf('cover', 2)]).toEqual([
    'look-1',
    'look-0',
    'look-1',
    'look-2',
  ]);
});

test('lengths become parts of the slide’s width', () => {
  const [slide] = openDeck('[<p style="font-size:20px">x</p>]', '[<h2 style="font-size:60px">x</h2>]', '');
  const text = slide!.querySelector('p')!;
  // 24 px of 800 are 3cqw, whatever the case of the unit or a space behind it; relative lengths
  // and keywords pass through unchanged.
  expect(['24px', '24PX ', '2em', 'large'].map((length) => sizeForContract(text, length))).toEqual([
    '3cqw',
    '3cqw',
    '2em',
    'large',
  ]);
  // The mark is set by hand because slides off the stage are hidden and their text couldn't be
  // measured. 20 px of 800 give 2.50cqw. The heading's 60 px are 7.5cqw, and 66% of that, 4.95cqw,
  // is expected for text. The empty slide gets 2.6cqw.
  const sizes = [...document.querySelectorAll<HTMLElement>('section')].map((each) => {
    each.setAttribute('data-lxp-on-stage', '1');
    return slideTextSize(each);
  });
  expect(sizes).toEqual(['2.50cqw', '4.95cqw', '2.60cqw'.replace('0c', 'c')]);
});

test('a size that is chosen for words on a slide is the same part of it at every zoom, and is told so', () => {
  const [slide] = openDeck('[<p>one two</p>]');
  // Makes the slide the container that cqw is measured against; otherwise the written size would
  // follow some other width.
  slide!.style.containerType = 'inline-size';
  const line = slide!.querySelector('p')!;
  startTextEditing(line);
  getSelection()!.setBaseAndExtent(line.firstChild!, 0, line.firstChild!, 3);
  // The 32px chosen here become 2.5cqw, which is their share of a width of 1280, not of the 800 px
  // on screen. In the same way 64px are 5cqw, drawn as 40 px here, and still have to be reported
  // as 64px.
  page.hear('toolbar:action', { command: 'fontSize', value: '32px' });
  expect(line.querySelector('span')!.getAttribute('style')).toMatch(/^font-size: 2.5cqw;?$/);
  getSelection()!.selectAllChildren(line);
  page.hear('toolbar:action', { command: 'fontSize', value: '64px' });
  expect(extractKeyStyles(line.parentElement!).fontSize).toBe('64px');
});

test('the lines of a box are written in together; its look is that of its only text', () => {
  const [slide] = openDeck(
    '[<h2>a</h2><p> </p>][<ul><li>b</li><li>c</li></ul>][<p>d <b>e</b></p>][<img><p>f</p><p>g</p>]',
  );
  // The blank paragraph counts for writing but not for looks: the first box is written in whole,
  // yet its text host is the heading. The list has two rows with words, hence no single host. The
  // picture in the last box keeps its paragraphs apart, so the pressed one is its own body.
  const [title, list, line, picture] = [...slide!.querySelectorAll<HTMLElement>('[data-lumivex-box]')];
  const bodyOf = (el: Element) => deckTextBodyFor(el as HTMLElement);
  expect(bodyOf(title!.firstElementChild!)).toBe(title);
  expect(bodyOf(list!.querySelector('li')!)).toBe(list);
  expect(bodyOf(line!.querySelector('b')!)).toBe(line!.firstElementChild);
  expect(bodyOf(picture!.querySelector('p')!)).toBe(picture!.querySelector('p'));
  expect([title, list, line].map((box) => boxTextHost(box!)?.localName)).toEqual(['h2', undefined, 'p']);
});

test('a box looks like its lines, where all of them look the same', () => {
  const [slide] = openDeck(
    '[<p><b>a</b></p><ul><li><b>b</b><ul><li><b><i>c</i></b></li></ul></li></ul>][<p><mark>a</mark></p>]',
  );
  const [lines, marked] = slide!.querySelectorAll('[data-lumivex-box]');
  // All three lines are bold, so the box is. One of them is italic, which isn't enough for the
  // box. The yellow below is the browser's own colour for a mark element.
  expect(extractKeyStyles(lines!)).toMatchObject({ fontWeight: '700', fontStyle: 'normal', highlight: '' });
  expect(extractKeyStyles(marked!).highlight).toBe('rgb(255, 255, 0)');
});

// The inner section is a slide too, so the count is outer 0, inner 1, other 2. Going to 0 or 1
// must show the inner slide and the paragraph beside it alike, as hiding the outer one would hide
// the inner with it.
test('slides within a slide are seen with it, whichever of them is on stage', () => {
  const [outer, other] = openDeck('', '[<p>b</p>]');
  outer!.innerHTML = '<section data-lumivex-slide data-lumivex-canvas><h2>Within</h2></section><p>Beside</p>';
  const seen = (index: number) => {
    deckGoTo(index);
    return [...outer!.children, other!].map((el) => el.checkVisibility());
  };
  expect([0, 1, 2].map(seen)).toEqual([
    [true, true, false],
    [true, true, false],
    [false, false, true],
  ]);
});

test('what is taken back on another slide is seen, also a whole one', () => {
  // Core code gets at the canvas through what is provided here, so the undo below runs with the
  // shell's functions in place.
  provideCanvas({ refreshDeckShell, resolveDeckShell, stagePartOf });
  const slides = openDeck('[<p>one</p>]', '[<p>two</p>]', '[<p>three</p>]');
  const seen = () => document.querySelector('[data-lxp-on-stage]')!.textContent;
  startTextEditing(slides[0]!.querySelector('p')!);
  document.execCommand('insertText', false, 'x');
  deckGoTo(2);
  // The history now holds typing on the first slide and the removal of the second, while the third
  // was on stage. The first undo must show the returned slide, the next one the slide with the
  // typing. Redo is checked for "x" alone, as its place in the word doesn't matter.
  commitMultiEdit([takeOut(slides[1]!)], 'Delete slide', [document.querySelector('main')!], []);
  performUndo();
  expect(seen()).toBe('two');
  performUndo();
  expect(seen()).toBe('one');
  performRedo();
  expect(seen()).toContain('x');
});

test.each([
  ['goes on looking at it', null, 'two'],
  ['stays on another one in which they have pressed meanwhile', 'pointerdown', 'three'],
  ['stays on another one in which they write by now', 'input', 'three'],
])('whoever looks at a slide that somebody else moves %s', (_, act, then) => {
  const slides = openDeck('[<p>one</p>]', '[<p>two</p>]', '[<p>three</p>]');
  // The ids go along into the clone made below, so the slide can be known again though its node is
  // a new one.
  for (const [at, slide] of slides.entries()) slide.dataset.lumivexEleId = `s${at}`;
  deckGoTo(1);
  const moved = slides[1]!.cloneNode(true) as HTMLElement;
  // The clone is taken while its slide is on stage and would otherwise come back with the mark
  // already set, which would spoil the check.
  moved.removeAttribute('data-lxp-on-stage');
  const seen = () => document.querySelector('[data-lxp-on-stage]')!.textContent;
  slides[1]!.remove();
  refreshDeckShell();
  expect(seen()).toBe('three');
  // The event bubbles, so a listener further up hears of it too. It falls between removal and
  // return, which is when a press or typing decides that the person stays where they are.
  if (act) slides[2]!.dispatchEvent(new Event(act, { bubbles: true }));
  slides[0]!.before(moved);
  refreshDeckShell();
  expect(seen()).toBe(then);
});
