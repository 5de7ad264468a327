/*
 * Pastes markup onto a two-slide deck in a real browser page and reads the result back from inline
 * styles and attributes. Some tests hand markup straight to pasteOnDeckSlide, others go through
 * the paste key or clipboard events, which first have to settle whether boxes, words, a table, a
 * picture or a whole slide came. Selection, undo stack and deck shell are shared module state, so
 * a test builds its deck before it pastes. After an undo the section is looked up again instead of
 * trusting the element held before.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { highlightCommented } from '../../core/comments/comment-marks.ts';
import { setDeckShellOn } from '../../core/frame/frame-state.ts';
import { chromeElement } from '../../core/frame/runtime-chrome.ts';
import { undoManager } from '../../core/history/undo-history.ts';
import { keepCopies } from '../../core/multi-selection/multi-copy.ts';
import { setMultiSelectedElements } from '../../core/multi-selection/multi-selection.ts';
import { multiSelectedElements } from '../../core/multi-selection/selected-elements.ts';
import { stripTransientEditorChrome } from '../../core/operations/clean-markup.ts';
import { deselectElement } from '../../core/selection/element-selection.ts';
import { selectedElement } from '../../core/selection/selected-element.ts';
import { MEDIA_COMMANDS } from '../../documents/media/media-commands.ts';
import { stopTextEditing } from '../../editing/session/text-session.ts';
import { registerToolbarCommands } from '../../editing/toolbar/dispatcher.ts';
import { hostObjectKey } from '../../editing/toolbar/object-keys.ts';
import { openPage } from '../../editing/written-page.ts';
import { refreshDeckShell } from '../deck-shell.ts';
import { installInserting } from '../inserting/start-inserting.ts';
import { installBoxClipboard } from './box-clipboard.ts';
import { pasteOnDeckSlide, shiftBox } from './slide-paste.ts';

// Only the upload is replaced; the module's other exports stay real. The address is made from the
// file name alone, so "race.mp4" becomes "media/1-race.mp4" and the tests can name the result
// exactly.
vi.mock(import('../../editing/pictures/media-upload.ts'), async (original) => ({
  ...(await original()),
  __uploadMediaFile: async ({ name }: File) => `media/1-${name}`,
}));
afterEach(() => vi.unstubAllGlobals());

/**
 * The place is "left top", split at the space. The id is also the text, which is how places()
 * tells boxes apart, and extra attributes in "more" need their own leading space.
 */
const box = (id: string, place: string, more = '') =>
  `<div data-lumivex-box data-lumivex-ele-id="${id}"${more} style="position:absolute;left:${place.split(' ')[0]};top:${place.split(' ')[1]};width:9%">${id}</div>`;

/** Two slides; the first one is on stage. */
function openDeck(first: string, second = ''): HTMLElement[] {
  openPage('');
  setDeckShellOn(true);
  const slide = (boxes: string, id: string) =>
    `<section data-lumivex-slide data-lumivex-canvas data-lumivex-ele-id="${id}" style="position:relative;width:800px;height:450px">${boxes}</section>`;
  document.body.innerHTML = `<main data-lx-visual="presentation@v1">${slide(first, 's1')}${slide(second, 's2')}</main>`;
  // This comes after the body was replaced, because the slide to paste on is looked up through the
  // shell when nothing is selected.
  refreshDeckShell();
  return [...document.querySelectorAll<HTMLElement>('section')];
}

/** Where the slide's boxes stand, and what they say. */
const places = (slide: Element) =>
  [...slide.querySelectorAll<HTMLElement>('[data-lumivex-box]')].map(
    (el) => `${el.textContent} ${Number.parseFloat(el.style.left)} ${Number.parseFloat(el.style.top)}`,
  );

// A selected element decides the target slide before the stage does, so a test has to start
// without one.
beforeEach(() => deselectElement());

test('a copy stands where the original does not, one step further each time, and at most 25', () => {
  const [slide] = openDeck(box('a', '10% 20%'), '');
  // The original holds 10/20, so the first copy takes one step of 2 and lands at 12/22. Copy 25 is
  // 25 steps away, at 60/70. The search stops there, and copies 26 and 27 land on the same spot.
  for (let time = 0; time < 27; time++) expect(pasteOnDeckSlide([box('a', '10% 20%')])).toBe(true);
  const all = places(slide!);
  expect([all[1], all[2], all[25], all[26], all[27]]).toEqual([
    'a 12 22',
    'a 14 24',
    'a 60 70',
    'a 60 70',
    'a 60 70',
  ]);
  // Each paste is an undo step of its own: of 28 boxes, one goes.
  undoManager.undo();
  expect(places(document.querySelector('section')!)).toHaveLength(27);
});

test('copies cover what stands on the slide, also after somebody has restacked its boxes', () => {
  const restacked = (id: string, height: number) =>
    box(id, '10% 20%').replace('width', `z-index:${height};width`);
  const [slide] = openDeck(restacked('a', 1) + restacked('b', 3) + restacked('c', 2));
  const heights = (of: Element) =>
    [...of.querySelectorAll<HTMLElement>('[data-lumivex-box]')]
      .map((el) => `${el.textContent}${el.style.zIndex}`)
      .join(' ');
  // The copies are appended in the order given, b before a, but keep their heights relative to
  // each other. Both go above 3, the highest on the slide, so a gets 4 and b gets 5, while the
  // originals stay untouched.
  pasteOnDeckSlide([restacked('b', 3), restacked('a', 1)]);
  expect(heights(slide!)).toBe('a1 b3 c2 b5 a4');
  // Where no box has a z-index, none is written: coming later in the slide is enough to lie on
  // top.
  const [plain] = openDeck(box('d', '10% 20%'));
  pasteOnDeckSlide([box('e', '40% 20%')]);
  expect(heights(plain!)).toBe('d e');
});

test('what was copied elsewhere since comes instead of boxes; words get a box of their own, in one step', () => {
  installBoxClipboard();
  const [slide] = openDeck(box('a', '10% 20%'));
  stopTextEditing();
  const paste = (texts: Record<string, string>) => hostObjectKey('paste', { texts, files: [] });
  // The kept copies are recognised by this text. When it comes back from the clipboard the boxes
  // are pasted; any other text means that something else was copied since.
  const own = keepCopies([slide!.firstElementChild!]);
  paste({ 'text/plain': own });
  expect(places(slide!)).toEqual(['a 10 20', 'a 12 22']);
  paste({ 'text/plain': 'From a mail\nto Ben' });
  const words = () => document.querySelector('section')!.lastElementChild!;
  // Ids and other data attributes are cut out, so that only the paragraphs are compared, one for
  // each line of the text.
  expect([...words().children].map((line) => line.outerHTML.replace(/ data-[\w-]+="\w+"/g, ''))).toEqual([
    '<p>From a mail</p>',
    '<p>to Ben</p>',
  ]);
  // A single undo has to remove the new box together with its words.
  undoManager.undo();
  expect(places(document.querySelector('section')!)).toEqual(['a 10 20', 'a 12 22']);
  deselectElement();
  // Markup that holds a box wins over the plain text beside it. Its place is free, so it stays at
  // 30/40.
  paste({ 'text/html': box('b', '30% 40%'), 'text/plain': 'b' });
  expect(places(document.querySelector('section')!)).toEqual(['a 10 20', 'a 12 22', 'b 30 40']);
});

test('a table is as wide as the slide’s title, and begins where all of its rows are on the slide', () => {
  installBoxClipboard();
  const [slide] = openDeck('');
  stopTextEditing();
  const paste = (rows: number) => {
    const row = '<tr><td style="font: 40px Times; width: 1264px">Total</td></tr>';
    hostObjectKey('paste', { texts: { 'text/html': `<table>${row.repeat(rows)}</table>` }, files: [] });
    const { left, top, width } = (slide!.lastElementChild as HTMLElement).style;
    return [left, top, width].map(Number.parseFloat);
  };
  // With the page's own styles gone and cells fixed at 40 px, the height of a table follows from
  // its number of rows.
  for (const el of document.querySelectorAll('style')) el.remove();
  const look = document.createElement('style');
  look.textContent = 'td { height: 40px; padding: 0; }';
  document.head.append(look);
  // The style sheet sits in the head, which openDeck does not rebuild, so it would otherwise reach
  // the tests that follow.
  onTestFinished(() => look.remove());
  const [left, few, width] = paste(2);
  // 6 percent on the left and 88 in width leave 6 on the right; the 1264 px written in the cell
  // count for nothing.
  expect([left, few, width]).toEqual([6, 30, 88]);
  // Nine rows need at least 360 of the slide's 450 px. Begun at 30 percent, which is 135 px, they
  // would end below the slide, so this table has to start higher.
  const [, many] = paste(9);
  // It has the look of the slides, not that of its site.
  expect(slide!.querySelector('td[style]')).toBeNull();
  const { bottom } = slide!.lastElementChild!.getBoundingClientRect();
  expect(many).toBeLessThan(few!);
  expect(bottom).toBeLessThan(slide!.getBoundingClientRect().bottom);
});

test('what shows a film or picture of another presentation brings it along, and one of the web stays there', async () => {
  const [slide] = openDeck('');
  const types: Record<string, string> = { mp4: 'video/mp4', jpg: 'image/jpeg' };
  // The content type follows from the ending of the address, since the body is only a placeholder
  // letter.
  vi.stubGlobal('fetch', async (address: string) => {
    return new Response('x', { headers: { 'content-type': types[address.split('.').at(-1)!]! } });
  });
  const film = (src: string) =>
    `<div data-lumivex-box><video src="${src}" poster="../Old/media/a b.jpg"></video></div>`;
  // Four cases: a film and poster from another presentation, a film on the web whose poster is
  // still fetched, a box that is itself the video with a poster already in this deck's folder, and
  // a picture named only in a style.
  pasteOnDeckSlide([
    film('../Old/media/heart.1a.mp4'),
    film('https://x.test/media/b.mp4'),
    '<video data-lumivex-box src="../Old/media/race.mp4" poster="media/own.jpg"></video>',
    `<div data-lumivex-box style="color: red; background-image: url('../Old/media/sky.jpg')">Sky</div>`,
  ]);
  const named = () =>
    [...slide!.querySelectorAll('video')].map((el) => [el.getAttribute('src'), el.getAttribute('poster')]);
  // Fetching and uploading go on after the paste has returned, so the addresses change later and
  // have to be polled.
  await expect.poll(named).toEqual([
    ['media/1-heart.1a.mp4', 'media/1-a-b.jpg'],
    ['https://x.test/media/b.mp4', 'media/1-a-b.jpg'],
    ['media/1-race.mp4', 'media/own.jpg'],
  ]);
  const sky = () => slide!.lastElementChild!.getAttribute('style');
  // The dots beside the address accept whichever quotation mark the style is written with. The
  // colour in front must survive the rewrite.
  await expect.poll(sky).toMatch(/^color: red; background-image: url\(.media\/1-sky\.jpg.\)/);
});

test('a picture that was copied from a document gets a box of its own, and a file beside the presentation', async () => {
  installBoxClipboard();
  installInserting();
  registerToolbarCommands(MEDIA_COMMANDS);
  const [slide] = openDeck('');
  stopTextEditing();
  // Encoding is needed because the drawing contains double quotes, which would end the src
  // attribute.
  const src = `data:image/svg+xml,${encodeURIComponent('<svg xmlns="http://www.w3.org/2000/svg" width="40" height="20"/>')}`;
  hostObjectKey('paste', { texts: { 'text/html': `<img src="${src}" alt="A stall">` }, files: [] });
  const picture = () => slide!.querySelector('[data-lumivex-box] > img');
  await expect.poll(() => picture()?.getAttribute('src')).toBe('media/1-pasted.svg');
  expect(picture()!.getAttribute('alt')).toBe('A stall');
});

test('a slide that was copied beside the deck comes behind the one on stage, not as words on it', () => {
  installBoxClipboard();
  const [slide] = openDeck(box('a', '10% 20%'), box('b', '30% 40%'));
  stopTextEditing();
  hostObjectKey('paste', { texts: { 'text/html': slide!.outerHTML, 'text/plain': 'a' }, files: [] });
  const deck = () => [...document.querySelectorAll('section')].map(places);
  // The copy stands between the two old slides, and its box keeps its place because it is alone
  // there.
  expect(deck()).toEqual([['a 10 20'], ['a 10 20'], ['b 30 40']]);
  undoManager.undo();
  expect(deck()).toEqual([['a 10 20'], ['b 30 40']]);
});

test('on another slide it keeps its place; whole slides and empty markup are no boxes', () => {
  const [, second] = openDeck(box('a', '10% 20%'));
  // Moves the stage to the second slide by hand; the shell is refreshed afterwards so that it
  // takes notice.
  second!.setAttribute('data-lxp-on-stage', '1');
  document.querySelector('section')!.removeAttribute('data-lxp-on-stage');
  refreshDeckShell();
  // A whole slide is refused and blank markup has no element to read, so no copy is left, the
  // answer is false and no undo step appears.
  expect(pasteOnDeckSlide(['<section data-lumivex-slide>x</section>', ' '])).toBe(false);
  expect(undoManager.undoStack).toHaveLength(0);
  expect(pasteOnDeckSlide(['<section data-lumivex-slide>x</section>', box('a', '10% 20%')])).toBe(true);
  // Only boxes on the target slide count as taking a place. The one at 10/20 on the first slide
  // does not push this copy on.
  expect(places(second!)).toEqual(['a 10 20']);
  expect(selectedElement).toBe(second!.firstElementChild);
  expect(undoManager.undoStack.at(-1)).toMatchObject({ label: 'Paste element' });
});

test('a box that was cut is still what its comments lead to where it is pasted, and a copy of it is not', () => {
  const [slide] = openDeck(box('a', '10% 20%'));
  highlightCommented(['a']);
  // With the original gone from the page, the first paste may take its id back. The second finds
  // "a" standing there again and needs a new one.
  slide!.replaceChildren();
  for (let time = 0; time < 2; time++) pasteOnDeckSlide([box('a', '10% 20%')]);
  const [cut, copy] = [...slide!.children].map((el) => el.getAttribute('data-lumivex-ele-id'));
  expect(cut).toBe('a');
  expect(copy).not.toBe('a');
  // The commented ids outlive the page, so they are cleared for the tests that follow.
  highlightCommented([]);
});

test('copies are joined by a copied line and make a group of their own', () => {
  const group = ' data-lx-group="g_1234567"';
  // One end is tied to "a", which is copied too, the other to "z", which is not.
  const line =
    '<div data-lumivex-box data-lx-line="line" data-lx-line-from="19 20" data-lx-line-to="50 20" data-lx-line-from-el="a" data-lx-line-from-site="e" data-lx-line-to-el="z" data-lx-line-to-site="w" style="left:19%;top:20%"><svg><marker id="m"></marker><path marker-end="url(#m)"/></svg></div>';
  const markups = [box('a', '10% 20%', group), box('b', '50% 20%', group), line];
  const [slide] = openDeck(markups.join(''));
  pasteOnDeckSlide(markups.map(stripTransientEditorChrome));
  // The first three children are the originals.
  const [a, b, copiedLine] = [...slide!.children].slice(3) as HTMLElement[];
  expect(multiSelectedElements).toEqual([a, b, copiedLine]);
  expect(undoManager.undoStack.at(-1)).toMatchObject({ label: 'Paste 3 elements' });
  expect(copiedLine!.getAttribute('data-lx-line-from-el')).toBe(a!.getAttribute('data-lumivex-ele-id'));
  // "z" has no copy to point to, so this end is released instead of staying tied to something
  // outside the paste.
  expect(copiedLine!.hasAttribute('data-lx-line-to-el')).toBe(false);
  // The step is found for the first box and used for all three: 19/20 becomes 21/22, in line with
  // the boxes.
  expect(copiedLine!.getAttribute('data-lx-line-from')).toBe('21 22');
  // The marker's id and the reference to it have to change together, or the copied arrow would
  // draw the original's marker.
  const marker = copiedLine!.querySelector('marker')!.id;
  expect([marker === 'm', copiedLine!.querySelector('path')!.getAttribute('marker-end')]).toEqual([
    false,
    `url(#${marker})`,
  ]);
  expect(a!.getAttribute('data-lx-group')).toBe(b!.getAttribute('data-lx-group'));
  expect(a!.getAttribute('data-lx-group')).not.toBe('g_1234567');
  const ids = [...document.querySelectorAll('[data-lumivex-ele-id]')].map((el) =>
    el.getAttribute('data-lumivex-ele-id'),
  );
  expect(new Set(ids).size).toBe(ids.length);
});

// Two steps of percent turn 12.5% into 14.500%, and pixels move by ten for each, so 3px becomes
// 23px. A side without a number stays as written. The attribute is compared as text, so the
// spacing has to survive too.
test.each([
  ['left:12.5%; top: 3px', 'left:14.500%; top: 23px'],
  ['left:auto;top:1em', 'left:auto;top:21px'],
])('%s moves by two to %s', (before, after) => {
  const el = document.createElement('div');
  el.setAttribute('style', before);
  shiftBox(el, 2);
  expect(el.getAttribute('style')).toBe(after);
});

test('boxes are copied and pasted also while the browser takes a tool for the place of the caret', () => {
  installBoxClipboard();
  const [slide] = openDeck(box('a', '10% 20%') + box('b', '30% 20%'));
  stopTextEditing();
  getSelection()?.removeAllRanges();
  const tool = document.body.appendChild(chromeElement('div', 'container'));
  // Both events carry the same object, so the paste reads exactly what the copy wrote.
  const clipboardData = new DataTransfer();
  const say = (type: string) =>
    tool.dispatchEvent(new ClipboardEvent(type, { clipboardData, bubbles: true, cancelable: true }));
  setMultiSelectedElements([...slide!.children]);
  say('copy');
  expect(clipboardData.getData('text/plain')).toBe('a\nb');
  say('paste');
  expect(places(slide!)).toEqual(['a 10 20', 'b 30 20', 'a 12 22', 'b 32 22']);
});
