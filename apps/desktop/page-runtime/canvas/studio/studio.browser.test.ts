/*
 * Runs the explainer studio and the film embed in a real browser, through the same messages and
 * toolbar actions that the page gets. Most explainer tests build a small board of three scenes,
 * send a motion:op message and compare markup, answers and undo with the bytes they started from.
 * The others check what the cleaners of drawings, icons and cards let through, which film payloads
 * are taken, and where a film stands on a slide. The studio is installed once and shared, while
 * openExplainer gives a test its own fresh page.
 */
import { beforeAll, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { CANVAS_COMMANDS } from '#shared/frame/canvas-commands.ts';
import { applyMotionOps } from '#shared/motion/dom/apply-operations.ts';
import { cleanArtSvg, cleanIconBody, parseCard } from '#shared/motion/dom/clean-pieces.ts';
import { freshSceneId } from '#shared/motion/dom/scene-copy.ts';
import { readMotionEmbedPayload } from '#shared/motion/embed-payload.ts';
import type { MotionOp } from '#shared/motion/scene-operations.ts';
import { noteDocumentApplied } from '../../core/collaboration/report-stamp.ts';
import { performUndo, undoManager } from '../../core/history/undo-history.ts';
import { applyToolbarAction } from '../../editing/toolbar/dispatcher.ts';
import { openPage, type WrittenPage } from '../../editing/written-page.ts';
import { buildMotionEmbed, placeInSlideBox } from './embed.ts';
import { installStudio } from './start-studio.ts';

// A page is opened first so that the studio has one to join. It is installed a single time, as its
// commands and message handlers stay registered from test to test.
beforeAll(() => {
  openPage('');
  installStudio();
});

/**
 * Written just as the browser serializes it, so that markup can be compared byte for byte.
 */
const ART = '<svg viewBox="0 0 10 10"><path d="M0 0"></path></svg>';
const DATA = {
  title: 'Tides',
  scenes: [
    { id: 'intro', title: 'Why', clips: { a: 1 }, hold: 2 },
    // Spelled in another way than browsers do.
    { id: 'moon', title: 'The moon', visual: { kind: 'diagram', svg: ART.replace('></path>', '/>') } },
    { id: 'end', title: 'So' },
  ],
};

/**
 * The index counts from 0 in the text path but from 1 in the number shown: card 0 is numbered 1
 * and its title has the path scenes.0.title.
 */
const card = (id: string, index: number, title: string, art = '') =>
  `<li data-lxm-scene="${id}" data-lumivex-ele-id="c-${id}"><b class="lxm-sb-n">${index + 1}</b>` +
  `<p data-lxm-text="scenes.${index}.title" data-lumivex-ele-id="t-${id}">${title}</p><i data-lxm-art="${id}">${art}</i></li>`;

/**
 * Writes the board straight into the body, with "<" escaped in the JSON so that the drawing in it
 * can't be read as markup by the script element. The root's markup is returned as written, the
 * state that an undo has to reach again.
 */
function openExplainer(): { page: WrittenPage; root: HTMLElement; written: string } {
  const page = openPage('');
  document.body.innerHTML = `<main data-lxm-root data-lumivex-ele-id="root"><script type="application/json" data-lxm-data>
${JSON.stringify(DATA, null, 2).replaceAll('<', '\\u003c')}
</script><span class="lxm-doc-count">3</span><ol class="lxm-sb">
  ${card('intro', 0, 'Why')}
  ${card('moon', 1, 'The moon', ART)}
  ${card('end', 2, 'So')}
</ol></main>`;
  // Drops what opening the page has posted, so a test finds only the messages its own operations
  // cause.
  page.posted.length = 0;
  const root = document.querySelector<HTMLElement>('main')!;
  return { page, root, written: root.outerHTML };
}

/** "1 intro: Why | 2 moon: The moon" */
const board = (root: ParentNode) =>
  [...root.querySelectorAll('li')]
    .map(
      (li) =>
        `${li.querySelector('b')!.textContent} ${li.dataset.lxmScene}: ${li.querySelector('p')!.textContent}`,
    )
    .join(' | ');

/**
 * The card comes with an empty number and a click handler. It goes before moon, yet its title is
 * scenes.3: the index in a path needn't match the place on the board, where it is numbered 2.
 */
const INSERT: MotionOp = {
  t: 'insert',
  html: '<li data-lxm-scene="new" onclick="x()"><b class="lxm-sb-n"></b><p data-lxm-text="scenes.3.title">New</p></li>',
  before: 'moon',
  scene: { id: 'new', title: 'New' },
};

// One row for a kind of operation or an edge of it, such as the last scene or a move to the end.
// An empty third column means that the operation doesn't change what board prints, so only the
// markup is compared.
test.each<[string, MotionOp, string]>([
  ['insert', INSERT, '1 intro: Why | 2 new: New | 3 moon: The moon | 4 end: So'],
  ['remove', { t: 'remove', id: 'intro' }, '1 moon: The moon | 2 end: So'],
  ['remove the last', { t: 'remove', id: 'end' }, '1 intro: Why | 2 moon: The moon'],
  ['move', { t: 'move', id: 'end', before: 'intro' }, '1 end: So | 2 intro: Why | 3 moon: The moon'],
  ['move to the end', { t: 'move', id: 'intro', before: null }, '1 moon: The moon | 2 end: So | 3 intro: Why'],
  [
    'text',
    { t: 'text', path: 'scenes.1.title', value: 'Luna <3' },
    '1 intro: Why | 2 moon: Luna <3 | 3 end: So',
  ],
  ['set', { t: 'set', path: 'scenes.0.hold', value: null }, ''],
  ['root', { t: 'root', key: 'theme', value: 'night' }, ''],
  ['voice', { t: 'root', key: 'narration', value: 'off' }, ''],
  ['clips', { t: 'clips', id: 'intro', for: null }, ''],
  ['icon', { t: 'icon', id: 'moon', body: '<circle r="4"/>' }, ''],
  ['art', { t: 'art', id: 'end', svg: ART, model3d: { parts: [] } }, ''],
  ['visual', { t: 'visual', id: 'end', visual: { kind: 'diagram', svg: ART } }, ''],
  ['no art', { t: 'art', id: 'moon', svg: null, model3d: null }, ''],
  [
    'director',
    { t: 'director', director: { src: 'x', acts: [{ id: 'a1', scenes: ['moon'], T: { sun: 'Sun' } }] } },
    '',
  ],
])('%s: the copy of the shell follows, and the way back gives the first bytes', (_, op, shown) => {
  const { page, root, written } = openExplainer();
  // Taken before the operation, it plays the part of a second copy of the page that learns of the
  // change only through the report.
  const copy = new DOMParser().parseFromString(document.documentElement.outerHTML, 'text/html');
  page.hear('motion:op', { seq: 7, cmd: 'ops', ops: [op] });
  expect(page.posted.at(-1)).toEqual({ channel: 'motion:applied', payload: { seq: 7, ok: true, ops: 1 } });
  // Guards against an operation that answers ok and does nothing, which would make the comparisons
  // below pass for no reason.
  expect(root.outerHTML).not.toBe(written);
  if (shown) expect(board(root)).toBe(shown);
  const report = page.posted.find(({ channel }) => channel === 'content-changed')!.payload;
  // The reported operations alone must bring the copy to the same markup as the live page,
  // renumbered cards included.
  expect(applyMotionOps(copy, report.motionOps).ok).toBe(true);
  expect(copy.querySelector('main')!.outerHTML).toBe(root.outerHTML);
  const after = root.outerHTML;
  // Undo must restore even the unusual spelling in the data, so the inverse can't simply write the
  // drawing as the browser would. The redo then has to match the first run exactly.
  undoManager.undo();
  expect(root.outerHTML).toBe(written);
  undoManager.redo();
  expect(root.outerHTML).toBe(after);
});

// In the first two rows the undo must do nothing: the same title was overwritten, or a scene was
// removed and both remaining cards keep their words. In the third the change was elsewhere, so
// "Luna" goes back to "The moon" and "Theirs" stays.
test.each<[string, MotionOp, string]>([
  [
    'the same words',
    { t: 'text', path: 'scenes.1.title', value: 'Theirs' },
    '1 intro: Why | 2 moon: Theirs | 3 end: So',
  ],
  ['which scenes there are', { t: 'remove', id: 'intro' }, '1 moon: Luna | 2 end: So'],
  [
    'other words',
    { t: 'text', path: 'scenes.2.title', value: 'Theirs' },
    '1 intro: Why | 2 moon: The moon | 3 end: Theirs',
  ],
])('an undo leaves what others have changed since: %s', (_, theirs, shown) => {
  const { page, root } = openExplainer();
  const mine = { t: 'text', path: 'scenes.1.title', value: 'Luna' };
  page.hear('motion:op', { seq: 1, cmd: 'ops', ops: [mine] });
  // Applied directly to the document and not sent as a message, so it makes no undo step of its
  // own, just like a change that comes from somebody else.
  applyMotionOps(document, [theirs]);
  noteDocumentApplied(1, null);
  undoManager.undo();
  expect(board(root)).toBe(shown);
});

test('one operation that fails takes all of them back', () => {
  const { page, root, written } = openExplainer();
  // The spy still calls the real push, so the undo further down works while the calls are counted.
  const steps = vi.spyOn(undoManager, 'push');
  const answer = (ops: unknown) => {
    page.hear('motion:op', { seq: 1, cmd: 'ops', ops });
    // Gives the reason of a refusal, or else the number of operations that took effect.
    return page.posted.at(-1)!.payload.reason ?? page.posted.at(-1)!.payload.ops;
  };
  const hold = (value: number) => ({ t: 'set', path: 'scenes.0.hold', value });
  // The first two operations would succeed alone; the third names a scene that doesn't exist. The
  // comparison with written below shows that the insert and the removal were taken back as well.
  expect(answer([INSERT, { t: 'remove', id: 'moon' }, { t: 'remove', id: 'nobody' }])).toBe('no_scene');
  expect(answer([{ t: 'art', id: 'moon', svg: '<p>no</p>', model3d: null }])).toBe('bad_value');
  // A path may not lead into an object's prototype, and in the next case a name that every plain
  // object inherits must not pass for a kind of operation.
  expect(answer([{ t: 'set', path: 'scenes.0.__proto__.x', value: 1 }])).toBe('bad_value');
  expect(answer([{ t: 'constructor' }])).toBe('bad_op');
  // One more than the limit: 65 operations are refused whole, while the 64 further down are taken.
  expect(answer(Array(65).fill(hold(3)))).toBe('no_ops');
  // The hold is 2 already, so nothing changes: the answer counts 0 and no undo step may be pushed.
  expect(answer([hold(2)])).toBe(0);
  expect(root.outerHTML).toBe(written);
  expect(steps).not.toHaveBeenCalled();
  // The hold runs from 3 to 66 in one message. A single undo has to bring it back to 2, so the 64
  // operations make one step.
  expect(answer(Array.from({ length: 64 }, (_, index) => hold(index + 3)))).toBe(64);
  undoManager.undo();
  expect(root.outerHTML).toBe(written);
  // The undo history is shared by the tests, so the spy must not stay on it.
  steps.mockRestore();
});

test('a copy stands behind its scene, with texts, drawings and ids of its own', () => {
  const { page, root } = openExplainer();
  page.hear('motion:op', { seq: 1, cmd: 'copy', id: 'moon' });
  expect(board(root)).toBe('1 intro: Why | 2 moon: The moon | 3 moon-2: The moon | 4 end: So');
  const copy = root.querySelector('[data-lxm-scene="moon-2"]')!;
  // The copy stands third, but its title has the path scenes.3, the first index that the three
  // scenes left free. Text and drawing must both point to the copy and not to moon.
  expect(copy.querySelector('[data-lxm-text="scenes.3.title"] + [data-lxm-art="moon-2"]')).not.toBeNull();
  const ids = [...root.querySelectorAll('[data-lumivex-ele-id]')].map((el) =>
    el.getAttribute('data-lumivex-ele-id'),
  );
  // A set drops duplicates, so equal counts mean that no id of moon was carried over into its
  // copy.
  expect(new Set(ids).size).toBe(ids.length);
  // The ending -9 is cut off first. Then moon and moon-2 are taken, which leaves moon-3.
  expect(freshSceneId(root, 'moon-9')).toBe('moon-3');
});

test('drawings, icons and cards lose what doesn’t belong on a page', () => {
  // Wraps the content in an svg; the second argument is there to try a viewBox that doesn't hold
  // four numbers.
  const art = (inside: string, view = '0 0 1 1') => cleanArtSvg(`<svg viewBox="${view}">${inside}</svg>`);
  // A reference within the drawing stays. One that leads elsewhere loses its attribute, but the
  // element remains, while a script goes altogether.
  expect(art('<script>x</script><g onload="x"><use href="#a"/><use href="https://x.org/#a"/></g>')).toBe(
    '<svg viewBox="0 0 1 1"><g><use href="#a"></use><use></use></g></svg>',
  );
  expect(art('<path fill="url(#a)" stroke="url(//x.org)" style="fill:url(&quot;https://x.org&quot;)"/>')).toBe(
    '<svg viewBox="0 0 1 1"><path fill="url(#a)"></path></svg>',
  );
  // These are refused whole instead of being mended: one viewBox has three numbers, and the other
  // string has none and a second element after the svg.
  expect([art('', '0 0 1'), cleanArtSvg('<svg></svg><p>')]).toEqual([null, null]);
  // The stray element in the path, the handler, the url fill and the loose text are dropped one by
  // one. An a element beside the shapes, as in the next case, turns the whole body down.
  expect(cleanIconBody('<path d="M0 0" fill="url(#a)" onclick="x"><x/></path> x <circle r="2"/>')).toBe(
    '<path d="M0 0"/><circle r="2"/>',
  );
  expect(cleanIconBody('<circle r="2"/><a/>')).toBeNull();
  // Traces of editing, such as the class and contenteditable, must go as well as handlers and
  // scripts, or they would be saved with the card.
  const made = parseCard(
    '<li data-lxm-scene="a" onclick="x" class="editing-active" contenteditable><script></script></li>',
    document,
  );
  expect(made!.outerHTML).toBe('<li data-lxm-scene="a"></li>');
  expect(parseCard('<li data-lxm-scene="a b"></li>', document)).toBeNull();
});

/**
 * A payload that is taken as it stands; the tests change one part of it at a time. The lang is no
 * language tag, and the caption test below relies on it giving way to "en".
 */
const PAYLOAD = {
  refs: { src: 'media/t.mp4' },
  key8: 'ab12cd34',
  explainerPath: 'a/Tides.html',
  lang: '?',
  title: 'T',
};

// Each refused row differs from the good payload in a single value, so that value must be the
// cause.
test.each([
  [{}, true],
  [{ refs: { src: 'media/t.webm' } }, false],
  [{ refs: { src: 'javascript:x.mp4' } }, false],
  [{ refs: { src: 'a.mp4', poster: 'a.png' } }, false],
  [{ explainerPath: 'a/"x.html' }, false],
  [{ explainerPath: 'a/x.txt' }, false],
  [{ key8: 'x' }, false],
])('the film %o is taken: %s', (change, isTaken) => {
  expect(readMotionEmbedPayload(JSON.stringify({ ...PAYLOAD, ...change })) !== null).toBe(isTaken);
});

// The box takes 40% each way. At 160 by 90 the slide has the film's shape and the film fills the
// box. At 120 by 90 it is 48 px wide and 27 px high, which is 30% of 90, and so starts 5% lower.
test.each([
  [160, 90, '30%', '30%', '40%', '40%'],
  [120, 90, '30%', '35%', '40%', '30%'],
])('on a slide of %i by %i a film stands at %s, %s and is %s by %s large', (width, height, ...place) => {
  // The div has no position of its own, so its style does nothing to the layout; the percentages
  // are read from the style as written.
  document.body.innerHTML = `<section style="width:${width}px;height:${height}px"><div style="left:30%;top:30%;width:40%;height:40%"></div></section>`;
  const payload = readMotionEmbedPayload(
    JSON.stringify({ ...PAYLOAD, refs: { src: 'a.mp4', track: 'a.vtt' } }),
  )!;
  const figure = buildMotionEmbed(document, payload);
  expect(figure.querySelector('track')!.label).toBe('en');
  expect(placeInSlideBox(figure, document.querySelector('div')!)).toBe(true);
  const { left, top, width: wide, height: high } = figure.style;
  expect([left, top, wide, high]).toEqual(place);
});

test('a newer film can come in the middle of a sentence, and an undo takes back the film alone', async () => {
  const old = '<figure class="lx-motion-embed" data-lumivex-ele-id="film"><video></video></figure>';
  const page = openPage(`<p>a^</p>${old}`);
  // Typing leaves a text session open with the caret after "abc", the state in which the film has
  // to arrive without ending or swallowing it.
  await userEvent.keyboard('bc');
  const value = JSON.stringify({ ...PAYLOAD, refs: { src: 'a.mp4' }, targetEleId: 'film' });
  applyToolbarAction({ command: CANVAS_COMMANDS.insertMotionVideo, value });
  expect(page.tab.querySelector('video')!.getAttribute('src')).toBe('a.mp4');
  // One undo must bring back the old video, which had no src, and leave the typed letters, so
  // typing and film have to be separate steps.
  performUndo();
  expect([page.tab.textContent, page.tab.querySelector('video')!.getAttribute('src')]).toEqual(['abc', null]);
});
