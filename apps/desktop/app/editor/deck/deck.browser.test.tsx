// A deck read from its page's text, drawn small, and worked on in its rail.
import { cloneElement } from 'react';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { cleanup, render } from 'vitest-browser-react';
import { unpackSlideNotes } from '#shared/page/dom/slide-notes.ts';
import '../../core/kit/look.css';
import { currentNotices } from '../../core/kit/notices/notices.ts';
import { I18nContext } from '../../core/words/provider.tsx';
import { DeckRail } from './deck-rail.tsx';
import { parseDeck, slideCommentCounts, slidesFromClip } from './parsed-deck.ts';
import { clipboardHtml, copiedSlide, copySlide } from './slide-clipboard.ts';
import { fetchSheet, forIsolatedScope, resolveUrls } from './slide-styles.ts';
import { boxLines, slideTextFits, slideWords } from './slide-text.ts';
import { drawSlide, Thumb } from './slide-thumb.tsx';

// Wider than 767 pixels, so the rail is a column beside the page and not a row below it.
beforeEach(() => page.viewport(1000, 700));
afterEach(() => {
  cleanup();
  vi.restoreAllMocks();
});

/**
 * Answers the first element of the markup, which isn't in the document yet: whoever needs its
 * layout has to append it.
 */
const element = (html: string): HTMLElement => {
  const holder = document.createElement('div');
  holder.innerHTML = html;
  return holder.firstElementChild as HTMLElement;
};

/**
 * Four slides, as the one within s2 counts too: index 2 is the inner one and index 3 is s3. The id
 * h1 stands in two slides on purpose. Every outer slide has a line of its own, which lets tests
 * cut one out by its line, and "h2{" is the place where tests put further styles in.
 */
const DECK = `<!doctype html><html lang="en" data-lxp-playing><head><link rel="stylesheet" href="/a.css"><style>h2{color:red}</style></head>
<body class="b" data-lxp-x="1"><div data-lumivex-presentation data-lxp-way="on" class="w">
<section data-lumivex-slide class="plain" data-lumivex-ele-id="s1"><div data-lumivex-box><h2 data-lumivex-ele-id="h1">One</h2></div></section>
<section data-lumivex-slide class="dark" data-lumivex-ele-id="s2"><h2 data-lumivex-ele-id="h2">Two</h2><i data-lumivex-ele-id="h1"></i><section data-lumivex-slide>inner</section></section>
<section data-lumivex-slide class="plain" data-lx-skip data-lumivex-ele-id="s3"><h2>Three</h2></section>
</div></body></html>`;

test('a deck comes with what stands around its slides, without the state of a running page', () => {
  const deck = parseDeck(DECK);
  expect(deck.head.split('\n')).toEqual([
    '<link rel="stylesheet" href="/a.css">',
    '<style>h2{color:red}</style>',
  ]);
  expect(deck.slides).toHaveLength(4);
  // The wrapper comes without its slides and without the data-lxp attribute; the same kind of
  // attribute is dropped from html and body below.
  expect(deck.wrapper!.outerHTML).toBe('<div data-lumivex-presentation="" class="w"></div>');
  expect([deck.htmlAttrs, deck.bodyAttrs]).toEqual([[['lang', 'en']], [['class', 'b']]]);
  expect(parseDeck('no page at all').slides).toEqual([]);
  // Two comments on h1 both count for the first slide that holds the id, not for s2, which repeats
  // it. An id that is nowhere in the deck is passed over.
  expect(slideCommentCounts(deck.slides, ['h1', 'h1', 'h2', 'gone'])).toEqual([2, 1, 0, 0]);
});

// Both ways are refused, writing and reading. Neither may throw: reading answers an empty text,
// and each leaves one notice, in the order of the calls.
test('the person hears of it when the browser keeps the clipboard from the menu of a slide', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  vi.spyOn(navigator.clipboard, 'write').mockRejectedValue(new Error('denied'));
  vi.spyOn(navigator.clipboard, 'read').mockRejectedValue(new Error('denied'));
  await copySlide(parseDeck(DECK).slides[0], 'https://a.test/');
  expect(await clipboardHtml()).toBe('');
  expect(currentNotices().toasts.map(({ message }) => message)).toEqual([
    expect.stringContaining('nothing was changed'),
    expect.stringMatching(/V to paste/),
  ]);
});

test('only outer slides are taken from the clipboard', () => {
  expect(parseDeck(slidesFromClip(DECK)!).slides).toHaveLength(4);
  // Four again: had the inner slide also been taken on its own, beside its copy within s2, there
  // would be five.
  expect(slidesFromClip(DECK)!.match(/<section/g)).toHaveLength(4);
  // The name of the attribute in plain text makes no slide.
  expect(slidesFromClip('<p>data-lumivex-slide</p>')).toBeNull();
  expect(slidesFromClip('')).toBeNull();
});

// The note travels in the copied markup where it is no text, and unpackSlideNotes makes it an
// element again. Its double quotes must survive the way there and back.
test('who pastes a slide into a mail doesn’t show what the speaker has noted; another deck gets it', () => {
  const slide = element(
    '<section data-lumivex-slide><p>Costs</p><div data-lumivex-notes hidden>Don’t say "why"</div></section>',
  );
  const copied = element(copiedSlide(slide, location.href));
  expect([copied.textContent, slideWords(slide)]).toEqual(['Costs', 'Costs']);
  unpackSlideNotes(copied);
  expect(copied.outerHTML.replaceAll('=""', '')).toBe(slide.outerHTML.replaceAll('=""', ''));
});

// A block or a line break ends a line, while inline elements such as b don't. Runs of spaces
// become one, an empty item gives no line, and drawings and hidden parts are left out.
test.each([
  ['<div><h2>A  title</h2><ul><li>one<br>two</li><li> </li></ul></div>', ['A title', 'one', 'two']],
  ['<div>plain <b>words</b><svg><text>no</text></svg><i aria-hidden="true">no</i></div>', ['plain words']],
])('the lines of %s', (html, lines) => expect(boxLines(element(html))).toEqual(lines));

/** Each box is "left top width height" on a slide of 200 by 100. */
test.each([
  [['0 0 100 20', '65 0 100 20'], true],
  [['0 0 100 20', '64 0 100 20'], false],
  [['0 0 100 20', '0 18 100 20'], true],
  [['0 60 100 42'], true],
  [['0 60 100 42.5'], false],
])('boxes at %o fit: %s', (boxes, fits) => {
  // Fixed to the corner of the window, so that nothing else on the page moves the slide. The cases
  // stand close to the limits: side by side, an overlap of 35 pixels fits and one of 36 doesn't;
  // at the bottom, a box may reach 102 pixels on a slide of 100, but not 102.5.
  const holder = element(
    `<div style="position:fixed;inset:0 auto auto 0"><div data-lumivex-slide style="position:relative;width:200px;height:100px">${boxes
      .map((box) => {
        const [left, top, width, height] = box.split(' ');
        return `<p data-lumivex-box style="position:absolute;margin:0;overflow:hidden;left:${left}px;top:${top}px;width:${width}px;height:${height}px">x</p>`;
      })
      .join('')}</div></div>`,
  );
  // Boxes have a place and a size only in the document.
  document.body.append(holder);
  expect(slideTextFits(holder)).toBe(fits);
  holder.remove();
});

// Lines are 12 pixels high and begin at 40. Five end at 100, exactly at the slide's lower edge,
// though the box itself ends at 90; six end at 112. The empty line after them must not count, or
// five would already be too many.
test('words that go on below their box, and out of the slide, don’t fit', () => {
  const holder = element(
    `<div style="position:fixed;inset:0 auto auto 0"><div data-lumivex-slide style="position:relative;width:200px;height:100px">
    <div data-lumivex-box style="position:absolute;top:40px;height:50px;font:10px/12px Arial"></div></div></div>`,
  );
  document.body.append(holder);
  const fitsWith = (lines: number) => {
    holder.querySelector('[data-lumivex-box]')!.innerHTML = `${'<div>Nile</div>'.repeat(lines)}<div><br></div>`;
    return slideTextFits(holder);
  };
  expect([fitsWith(5), fitsWith(6)]).toEqual([true, false]);
  holder.remove();
});

test('addresses are made whole, and those that are stay', () => {
  const root = element(
    `<div style="background:url('a.png')"><img src=" b.png " srcset="c.png 1x, d.png 2x"><img src="data:,x"><svg><use href="#id"></use></svg></div>`,
  );
  const before = root.outerHTML;
  // Without an address to start from, nothing is touched.
  resolveUrls(root, null);
  expect(root.outerHTML).toBe(before);
  resolveUrls(root, 'http://x.test/p/index.html');
  const [picture, whole] = root.querySelectorAll('img');
  expect(root.getAttribute('style')).toContain("url('http://x.test/p/a.png')");
  // The spaces around the address are gone as well.
  expect(picture!.getAttribute('src')).toBe('http://x.test/p/b.png');
  expect(picture!.getAttribute('srcset')).toBe('http://x.test/p/c.png 1x, http://x.test/p/d.png 2x');
  // A data address is whole already, and "#id" points into the same document; with the page's
  // address before it, it would no longer do so.
  expect([whole!.getAttribute('src'), root.querySelector('use')!.getAttribute('href')]).toEqual([
    'data:,x',
    '#id',
  ]);
});

// Two askers at the same time share one request, so two calls are counted for the two sheets. The
// second sheet is refused for its content type, although its request succeeds.
test('a stylesheet is asked for once, and only styles count', async () => {
  const answers: Record<string, Response> = {
    '/deck/a.css': new Response(':root{--x:url(i.png)}', { headers: { 'content-type': 'text/css' } }),
    '/deck/b.css': new Response('no', { headers: { 'content-type': 'text/plain' } }),
  };
  const asked = vi.spyOn(window, 'fetch').mockImplementation(async (address) => answers[String(address)]!);
  const [first, again] = await Promise.all([fetchSheet('/deck/a.css'), fetchSheet('/deck/a.css')]);
  // The root selector is widened so that it also matches within a thumbnail, and the picture is
  // looked for beside the sheet, not beside the page.
  expect(first).toBe(`:is(html, .lx-root){--x:url(${location.origin}/deck/i.png)}`);
  expect(again).toBe(first);
  expect(await fetchSheet('/deck/b.css')).toBeNull();
  expect(asked).toHaveBeenCalledTimes(2);
  // The units are counted on a stage of 1280 by 720, not on the window of this test: 50vw is 640
  // pixels and 10.5vh is 75.6. What follows a "#" is no length and stays.
  expect(forIsolatedScope('a{width:50vw;height:10.5vh;x:#1vh}')).toBe('a{width:640px;height:75.6px;x:#1vh}');
});

test('what is marked as a deck or a slide and isn’t one of the elements that may be drawn is drawn as a division', () => {
  // The script carries a mark of a deck and the frame that of a slide. The script stands before
  // the main element and is taken as the wrapper in its place.
  const scripts =
    '<script data-lx-visual class="w" src="data:,window.ran=1"></script><iframe data-lumivex-slide></iframe>';
  const deck = parseDeck(`<!doctype html><body>${scripts}<main data-lumivex-presentation></main>`);
  const host = document.body.appendChild(document.createElement('div'));
  drawSlide(host.attachShadow({ mode: 'open' }), deck, deck.slides[0]!, deck.head, location.href);
  const drawn = host.shadowRoot!.querySelector('body')!.innerHTML;
  host.remove();
  // Both are divisions now. The class is kept, the script's address isn't.
  expect(drawn).toBe(
    '<div data-lx-visual="" class="w" data-lx-thumb="deck"><div data-lumivex-slide="" data-lx-thumb="slide"></div></div>',
  );
});

test('a deck’s styles keep to its thumbnails', async () => {
  // A deck that tries to stretch the element its shadow root hangs on over the whole window.
  const cover = ':host{position:fixed!important;inset:0!important;width:auto!important;height:auto!important}';
  const deck = parseDeck(DECK.replace('h2{', `${cover} h2{`));
  await render(<Thumb deck={deck} index={0} width={160} styles={deck.head} baseUrl="" />);
  const thumb = document.querySelector('.dk-thumb')!;
  // Waits until the deck's rule has arrived, which the changed position shows. Without this the
  // width below could be measured too early and prove nothing.
  await expect.poll(() => getComputedStyle(thumb).position).toBe('fixed');
  expect(thumb.getBoundingClientRect().width).toBe(160);
});

// The slide is drawn large and scaled down, so its left edge has to meet that of the thumbnail
// whatever the direction of the page.
test('a slide fills its thumbnail also where people read from right to left', async () => {
  document.documentElement.dir = 'rtl';
  onTestFinished(() => document.documentElement.removeAttribute('dir'));
  const deck = parseDeck(DECK);
  await render(<Thumb deck={deck} index={0} width={160} styles={deck.head} baseUrl="" />);
  const thumb = document.querySelector('.dk-thumb')!;
  const slide = () => thumb.shadowRoot?.querySelector('[data-lx-thumb="slide"]')?.getBoundingClientRect();
  await expect.poll(() => slide()?.left).toBe(thumb.getBoundingClientRect().left);
});

// The picture is 160 by 90. A slide of 4 / 3 is limited by the height: 90 high and 120 wide, with
// the 40 pixels left over shared as 20 on each side. One of 2 / 1 is limited by the width: 80
// high, with 5 above and below.
test.each([
  ['4 / 3', [20, 0, 120, 90]],
  ['16 / 9', [0, 0, 160, 90]],
  ['2 / 1', [0, 5, 160, 80]],
])('a slide of %s is shown whole', async (shape, place) => {
  const deck = parseDeck(DECK.replace('h2{', `[data-lumivex-slide]{aspect-ratio:${shape}} h2{`));
  await render(<Thumb deck={deck} index={0} width={160} styles={deck.head} baseUrl="" />);
  const thumb = document.querySelector('.dk-thumb')!;
  const around = thumb.getBoundingClientRect();
  const shown = () => {
    const slide = thumb.shadowRoot?.querySelector('[data-lx-thumb="slide"]')?.getBoundingClientRect();
    return (
      slide && [slide.left - around.left, slide.top - around.top, slide.width, slide.height].map(Math.round)
    );
  };
  await expect.poll(shown).toEqual(place);
});

test('a slide is drawn in its deck’s fonts', async () => {
  // The second name is Inter with its first letter written as a CSS escape, so that a mere
  // comparison of the text would not notice it.
  const faces = ['Deckhand', '"\\49nter"'].map(
    (name) => `@font-face{font-family:${name};src:url(data:font/woff2,x)}`,
  );
  await render(
    <DeckRail
      {...RAIL}
      content={DECK.replace('h2{', () => `${faces.join('')} h2{`)}
      onOp={() => {}}
      onPresent={() => {}}
    />,
  );
  // Looked up in the document's own list, because a font face that is declared only within a
  // shadow root isn't loaded for it.
  const families = () => [...document.fonts].map(({ family }) => family);
  await expect.poll(families).toContain('Deckhand');
  // The shell's own letters stay as they are.
  expect(families()).not.toContain('Inter');
  const slide = document.querySelector('.dk-thumb')!.shadowRoot!.querySelector('h2')!;
  expect(getComputedStyle(slide).color).toBe('rgb(255, 0, 0)');
  // The deck's colour stays within the thumbnail.
  expect(getComputedStyle(document.body).color).not.toBe('rgb(255, 0, 0)');
});

/**
 * The address has the form from which the deck's path in the drive is read, here w/d.html. The
 * slide on stage is the first one unless a test says otherwise.
 */
const RAIL = { baseUrl: `${location.origin}/api/v1/preview/w/d.html`, active: 0, canEdit: true };
/**
 * Gives the spy at once and the rendering as a promise, which each test awaits itself. What is
 * passed in replaces the defaults, as it is spread last.
 */
const rail = (more: object = {}) => {
  const onOp = vi.fn();
  return {
    onOp,
    shown: render(<DeckRail {...RAIL} content={DECK} onOp={onOp} onPresent={() => {}} {...more} />),
  };
};
const focused = () => document.activeElement?.textContent;

test('the button for a new slide says all of its words, also where they are long', async () => {
  // Any other text is its own key; only the label of the button is made long. The button for
  // designs is offered too, so the label has less room.
  const t = (key: string) => (key === 'deck.add' ? 'Nieuwe dia erbij' : key);
  const words = { locale: 'fr', t, setLocale() {}, applyUserLocale() {} };
  await render(
    <I18nContext value={words}>
      <DeckRail {...RAIL} content={DECK} onOp={() => {}} onPresent={() => {}} onApplyTemplate={vi.fn()} />
    </I18nContext>,
  );
  const said = document.querySelector('.dk-add > span')!;
  expect(said.textContent).toBe('Nieuwe dia erbij');
  // Text that is cut off would be wider than the space that shows it.
  expect(said.scrollWidth).toBeLessThanOrEqual(said.clientWidth);
});

// The page never answers here, so the rail keeps its first deck and its active slide throughout.
test('the slide menu is worked by keys and gives the focus back', async () => {
  const { onOp, shown } = rail();
  await shown;
  const first = document.querySelector<HTMLElement>('[data-slide="0"]')!;
  first.focus();
  await userEvent.keyboard('{Shift>}{F10}{/Shift}');
  await expect.poll(focused).toBe('New slide below');
  await userEvent.keyboard('{ArrowUp}');
  // From the first entry, the arrow up goes round to the last.
  expect(focused()).toBe('Delete');
  // Round again to the first entry, then on to the second.
  await userEvent.keyboard('{ArrowDown}{ArrowDown}');
  expect(focused()).toBe('Duplicate');
  // Tab closes the menu and brings the focus back to the tile that it was opened from.
  await userEvent.keyboard('{Tab}');
  await expect.poll(() => document.activeElement).toBe(first);
  expect(document.querySelector('[role="menu"]')).toBeNull();
  await userEvent.keyboard('{ArrowDown}');
  await userEvent.keyboard('{Delete}');
  // Delete is meant for the slide that the arrow has gone to, although the stage still shows the
  // first.
  expect(onOp.mock.calls).toEqual([
    ['goto', 1, undefined, 's2'],
    ['delete', 1, undefined, 's2'],
  ]);
});

// The deck isn't rendered anew, so s1 stands at 0 for the rail all the time. The second move
// therefore still starts at 0 but aims at 2, one further than the first, and Delete names the
// slide by its present index. The arrow up then asks for slide 1, one before the place aimed at.
test('a slide is moved on by the next key also while the page doesn’t show it there yet', async () => {
  const { onOp, shown } = rail();
  await shown;
  document.querySelector<HTMLElement>('[data-slide="0"]')!.focus();
  await userEvent.keyboard('{Alt>}{ArrowDown}{ArrowDown}{/Alt}{Delete}{ArrowUp}{Delete}');
  expect(onOp.mock.calls).toEqual([
    ['move', 0, 1, 's1'],
    ['move', 0, 2, 's1'],
    ['delete', 0, undefined, 's1'],
    ['goto', 1, undefined, 's2'],
    ['delete', 1, undefined, 's2'],
  ]);
});

test('the keyboard goes along with the slide on stage, and waits for no late answer', async () => {
  const onOp = vi.fn();
  const deck = (ids: string) => {
    // One slide for each letter, with the letter as its id.
    const slides = Array.from(
      ids,
      (id) => `<section data-lumivex-slide data-lumivex-ele-id="${id}"></section>`,
    );
    return <DeckRail {...RAIL} {...{ onOp, content: slides.join('') }} onPresent={() => {}} />;
  };
  const screen = await render(deck('abcd'));
  // Stands for an answer of the page: these slides, with that one on stage.
  const show = (ids: string, active: number) => screen.rerender(cloneElement(deck(ids), { active }));
  const at = () => document.activeElement?.getAttribute('data-slide');
  document.querySelector<HTMLElement>('[data-slide="0"]')!.focus();
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{ArrowDown}');
  await show('abcd', 1);
  // The page is only at slide 1, while the keys have gone on to 3. Its late answer must not pull
  // the keyboard back.
  expect(at()).toBe('3');
  await show('abcd', 3);
  // Somebody puts a slide in before it.
  await show('xabcd', 4);
  await userEvent.keyboard('{Delete}');
  // The focused slide d has moved from 3 to 4, and the key follows the slide and not the old
  // index.
  expect(onOp).toHaveBeenLastCalledWith('delete', 4, undefined, 'd');
  // Its tile goes, with the keyboard.
  await show('xabc', 3);
  // The focused tile is gone, so the focus goes to the slide that is on stage now instead of being
  // lost.
  expect(at()).toBe('3');
  // Once the person has left the slides, a change on stage must not fetch the keyboard back. The
  // search button has no slide number, hence the null below.
  screen.getByTestId('deck-search').element().focus();
  await show('xabc', 0);
  expect(at()).toBeNull();
  // The tile went before its slide was on stage, and the person is elsewhere since.
  document.querySelector<HTMLElement>('[data-slide="0"]')!.focus();
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{ArrowDown}');
  // Only three slides are left, so the tile at 3 that had the focus is gone, while the stage is
  // still at 0.
  await show('xab', 0);
  screen.getByTestId('deck-search').element().focus();
  // A slide at 3 is there again and on stage, which would be a reason to focus it had the person
  // not moved on.
  await show('xabc', 3);
  expect(at()).toBeNull();
});

test('a slide’s menu stays with its slide while others delete some, and closes with it', async () => {
  const { onOp, shown } = rail();
  const screen = await shown;
  // Takes out the whole line of each slide named, so it works for the outer slides only.
  const without = (...slides: string[]) =>
    slides.reduce((deck, id) => deck.replace(new RegExp(`<section[^>]*"${id}">.*\\n`), ''), DECK);
  const show = (content: string) =>
    screen.rerender(<DeckRail {...RAIL} content={content} onOp={onOp} onPresent={() => {}} />);
  // The tile at 3 is s3, as the inner slide of s2 has the one at 2.
  await userEvent.click(document.querySelector('[data-slide="3"]')!, { button: 'right' });
  await show(without('s1'));
  await screen.getByRole('menuitem', { name: 'Delete' }).click();
  // Without s1, s3 has moved up to 2. The menu holds on to the slide's key and finds the new index
  // by it.
  expect(onOp).toHaveBeenLastCalledWith('delete', 2, undefined, 's3');
  await userEvent.click(document.querySelector('[data-slide="2"]')!, { button: 'right' });
  // Now the menu's own slide is gone, and there is nothing left that it could be about.
  await show(without('s1', 's3'));
  await expect.poll(() => document.querySelector('[role="menu"]')).toBeNull();
});

test('a dragged slide lands where it is dropped, also when others have deleted one meanwhile', async () => {
  const { onOp, shown } = rail();
  const screen = await shown;
  const dataTransfer = new DataTransfer();
  // The share tells how far down the tile the pointer is: 0.2 lies in the upper half, which means
  // before the slide, and 0.8 in the lower half, which means after it.
  const send = (type: string, index: number, share: number) => {
    const tile = document.querySelector(`[data-slide="${index}"]`)!;
    // Measured on the list item around the tile, anew for each event, as tiles move when the deck
    // changes.
    const { top, height } = tile.closest('li')!.getBoundingClientRect();
    const clientY = top + height * share;
    tile.dispatchEvent(new DragEvent(type, { bubbles: true, cancelable: true, dataTransfer, clientY }));
  };
  send('dragstart', 0, 0.5);
  // Before slide 1 is where slide 0 already lies, so nothing is sent.
  send('drop', 1, 0.2);
  expect(onOp).not.toHaveBeenCalled();
  send('dragstart', 0, 0.5);
  send('drop', 1, 0.8);
  // After slide 1 is index 1, counted once the dragged slide has been taken from its old place.
  expect(onOp).toHaveBeenLastCalledWith('move', 0, 1, 's1');
  send('dragstart', 3, 0.5);
  const others = DECK.replace(/<section[^>]*"s1">.*\n/, '');
  await screen.rerender(<DeckRail {...RAIL} content={others} onOp={onOp} onPresent={() => {}} />);
  send('drop', 0, 0.2);
  // The drag began at 3, but s1 was deleted meanwhile, so s3 is moved from 2.
  expect(onOp).toHaveBeenLastCalledWith('move', 2, 0, 's3');
});

// Here the boxes are compared: neither the icon nor the label may stick out of the button in a
// narrow rail.
test('a long label stays within its button', async () => {
  await rail().shown;
  document.querySelector<HTMLElement>('.dk-rail')!.style.width = '222px';
  const button = document.querySelector('.dk-add')!;
  button.querySelector('span')!.textContent = 'Nieuwe dia erbij';
  // The first box is the button's own, the others are those of its children.
  const [outer, ...inner] = [button, ...button.children].map((el) => el.getBoundingClientRect());
  for (const { left, right } of inner) {
    expect(left).toBeGreaterThanOrEqual(outer!.left);
    expect(right).toBeLessThanOrEqual(outer!.right);
  }
});

test('a new slide gets a layout, and a slide another one’s look', async () => {
  const { onOp, shown } = rail();
  const screen = await shown;
  await screen.getByText('New slide').click();
  await userEvent.click(document.querySelector('[data-layout="section"]')!);
  // The new slide goes behind the one on stage, to index 1. The id is that of the slide standing
  // there so far, s2.
  expect(onOp).toHaveBeenLastCalledWith('add', 1, 'section', 's2');
  await userEvent.click(document.querySelector('[data-slide="0"]')!, { button: 'right' });
  await screen.getByRole('menuitem', { name: 'Look' }).click();
  // The look that the slide already has is marked; here it is the class of s1.
  expect(document.querySelector('[data-look="plain"]')!.getAttribute('aria-current')).toBe('true');
  await userEvent.click(document.querySelector('[data-look="dark"]')!);
  expect(onOp).toHaveBeenLastCalledWith('restyle', 0, 'dark', 's1');
  // With the choice made, the picker closes and the focus returns to the tile it was opened for.
  await expect.poll(() => document.activeElement?.getAttribute('data-slide')).toBe('0');
  expect(document.querySelector('[data-testid="look-picker"]')).toBeNull();
});

test('slides are found by their words; hidden ones say so', async () => {
  const screen = await rail().shown;
  // The fourth tile is s3, which is marked to be skipped.
  expect(document.querySelector('[data-slide="3"]')!.getAttribute('aria-label')).toContain('hidden');
  await screen.getByTestId('deck-search').click();
  // Typed without a click into the field: opening the search has to put the focus there.
  await userEvent.keyboard('three');
  await expect.poll(() => document.querySelectorAll('[data-slide]').length).toBe(1);
});

// Only slides 1 and 3 match, while slide 0 is on stage and has no tile. The tab stop then passes
// to the first one found, or the list couldn't be reached with Tab.
test('after a search, keys go from one found slide to the next', async () => {
  const slide = (words: string) => `<section data-lumivex-slide><h2>${words}</h2></section>`;
  const { onOp, shown } = rail({
    content: ['Plan', 'Harbour', 'Fees', 'Harbour at night'].map(slide).join(''),
  });
  const screen = await shown;
  await screen.getByTestId('deck-search').click();
  await userEvent.keyboard('harbour');
  await expect.poll(() => document.querySelectorAll('[data-slide]').length).toBe(2);
  const at = () => document.activeElement?.getAttribute('data-slide');
  // The slide on stage isn't among them.
  expect(document.querySelector<HTMLElement>('[data-slide="1"]')!.tabIndex).toBe(0);
  document.querySelector<HTMLElement>('[data-slide="1"]')!.focus();
  await userEvent.keyboard('{ArrowDown}');
  // The arrow skips slide 2, which isn't shown. Only the first two arguments are compared.
  expect([at(), onOp.mock.lastCall?.slice(0, 2)]).toEqual(['3', ['goto', 3]]);
  await userEvent.keyboard('{Home}');
  expect(at()).toBe('1');
  await userEvent.keyboard('{ArrowUp}');
  // Before the first slide found there is no other, so the focus stays.
  expect(at()).toBe('1');
});

// The search by content finds nothing, so the hit can only come from the list of files. A deck
// called index.html goes by the name of its folder, and the picture in that folder is no hit
// although its name fits too.
test('another deck is found by the name of its folder, whatever it says', async () => {
  vi.spyOn(window, 'fetch').mockImplementation(async (address) =>
    Response.json(String(address).includes('/search') ? { results: [] } : { content: DECK }),
  );
  const files = () => ['w/Tides/index.html', 'w/Plan/index.html', 'w/Tides/media/tide.png'];
  const screen = await render(
    <DeckRail {...RAIL} content={DECK} files={files} onOp={() => {}} onPresent={() => {}} />,
  );
  await screen.getByRole('button', { name: 'Slides from another presentation' }).click();
  await userEvent.keyboard('tide');
  await expect.poll(() => document.querySelector('.dk-hits')!.textContent).toBe('Tides');
});

// Twelve files fit by their name but turn out to be no decks when they are read. They must not use
// up the places that the one real deck, found by its content, needs.
test('documents that are called so keep no deck away that says it', async () => {
  vi.spyOn(window, 'fetch').mockImplementation(async (address) =>
    Response.json(
      String(address).includes('/search')
        ? [{ path: 'w/Plan/index.html' }]
        : { content: String(address).includes('Plan') ? DECK : '<p>no deck</p>' },
    ),
  );
  const files = () => Array.from({ length: 12 }, (_, at) => `w/Tide ${at}.html`);
  const screen = await render(
    <DeckRail {...RAIL} content={DECK} files={files} onOp={() => {}} onPresent={() => {}} />,
  );
  await screen.getByRole('button', { name: 'Slides from another presentation' }).click();
  await userEvent.keyboard('tide');
  await expect.poll(() => document.querySelector('.dk-hits')?.textContent).toBe('Plan');
});

// Every request fails here. The person has to be told so, as an empty result would claim that
// there are no decks.
test('a workspace that can’t be searched for decks is not taken for one without any', async () => {
  vi.spyOn(window, 'fetch').mockImplementation(async () => Response.json({}, { status: 500 }));
  const screen = await rail().shown;
  await screen.getByRole('button', { name: 'Slides from another presentation' }).click();
  await userEvent.keyboard('talk');
  await expect
    .element(screen.getByRole('alert'))
    .toHaveTextContent('The presentations can’t be read at the moment. Try again soon.');
  await expect.element(screen.getByText('No presentation found')).not.toBeInTheDocument();
});

test('slides are imported from another deck of the workspace', async () => {
  // Of the four, one is left to offer: w/d.html is the open deck itself, w/doc.html holds no
  // slides, and v/x.html lies in another workspace.
  const files: Record<string, string> = {
    'w/e.html': DECK,
    'w/d.html': DECK,
    'w/doc.html': '<p>no deck</p>',
    'v/x.html': DECK,
  };
  vi.spyOn(window, 'fetch').mockImplementation(async (address) => {
    const path = decodeURIComponent(String(address).split('/api/v1')[1] ?? '');
    if (path.startsWith('/search')) return Response.json(Object.keys(files).map((file) => ({ path: file })));
    // Seven is the length of "/files/", so what remains is the key in the table above.
    if (path.startsWith('/files/')) return Response.json({ content: files[path.slice(7)] });
    return new Response('', { status: 404 });
  });
  const { onOp, shown } = rail();
  const screen = await shown;
  await screen.getByRole('button', { name: 'Slides from another presentation' }).click();
  await userEvent.keyboard('talk');
  await expect.poll(() => document.querySelectorAll('.dk-hits button').length).toBe(1);
  await userEvent.click(document.querySelector('.dk-hits button')!);
  // The fourth slide is s3, as the inner one is counted here as well.
  await screen.getByRole('dialog').getByRole('button', { name: 'Slide 4' }).click();
  await screen.getByText('Add 1').click();
  // Pasted behind the slide on stage, at index 1, where s2 stands until then. The pattern allows
  // no line break, so exactly the one chosen slide is handed over.
  expect(onOp).toHaveBeenLastCalledWith(
    'paste',
    1,
    expect.stringMatching(/^<section.*Three<\/h2><\/section>$/),
    's2',
  );
});
