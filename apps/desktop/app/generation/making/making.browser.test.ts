/*
 * Runs the private making of documents, decks, web pages and pictures in a browser, with the
 * service and the disk replaced by fakes held in memory. A test puts into `answers` what the
 * service gives back, calls `make`, and reads the outcome from its result, from `files` and from
 * the progress in `steps`. All three are renewed before each test, since the faked globals read
 * them at the moment of a call. Other tests call the layout functions directly and compare markup,
 * styles or measured heights.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import deckCss from '../../../page-runtime/page-styles/presentation/presentation-widget.css?raw';
import { blankPresentationHtml } from '../blank-create/blank-pages.ts';
import { lacksPack, offerPictureModel } from '../private-setup/offers.ts';
import { boundHeight, deckFromWords } from './deck-from-words.ts';
import type { PrivateMakeProgress, PrivateMakeRequest } from './extension.ts';
import { makePrivately } from './make-privately.ts';
import { placePagePicture } from './page-picture.ts';
import { band, shell, withHeroPicture } from './web-page.ts';

// With `spy` the real functions of the module still run, so only a test that overrides them, like
// the one about the missing model, sees anything else.
vi.mock('../private-setup/offers.ts', { spy: true });

/**
 * Keyed by the path after `/api/v1`. A value may be plain data, a function of the sent body, or a
 * finished Response. `isFull` is no path but a switch for the full disk.
 */
let answers: Record<string, unknown>;
/**
 * The whole disk, from path to content. A folder is an entry too, so an empty map means that not
 * even a folder was left.
 */
let files: Map<string, string>;
let steps: PrivateMakeProgress[];

beforeEach(() => {
  [answers, files, steps] = [{}, new Map(), []];
  vi.stubGlobal('fetch', async (address: string, { body }: RequestInit = {}) => {
    const path = String(address).replace(/^.*\/api\/v1/, '');
    const sent = body ? await new Response(body).json() : {};
    if (path === '/files') {
      const filePath = `${sent.folderPath}/${sent.fileName}`;
      // Refused before anything is stored, so a failed save leaves no entry of its own.
      if (answers.isFull) return Response.json({ error: 'full' }, { status: 507 });
      files.set(filePath, sent.content);
      return Response.json({ filePath });
    }
    const answer = path in answers ? answers[path] : undefined;
    const given = typeof answer === 'function' ? answer(sent) : answer;
    // A finished Response keeps its status and its stream. Its body can be read only once, so a
    // test that draws repeatedly has to give a function that makes a new one.
    if (given instanceof Response) return given;
    return given === undefined ? Response.json({}, { status: 404 }) : Response.json(given);
  });
  vi.stubGlobal('veskarune', {
    createFolder: async (parent: string, name: string) => {
      files.set(`${parent}/${name}`, 'folder');
      // The slash at the end is deliberate input for the saving code, which strips it: `ws/Boats/`
      // has to come out as `ws/Boats`.
      return { success: true, folderPath: `${parent}/${name}/` };
    },
    importFolder: async (path: string) => ({
      success: true,
      tree: [...files.keys()].filter((one) => one.startsWith(`${path}/`)),
    }),
    deleteItem: async (path: string) => files.delete(path),
    // The content serves as its own revision, so any change to the text makes a revision that was
    // read earlier stale.
    readFile: async (path: string) => ({ success: true, content: files.get(path), revision: files.get(path) }),
    writeFile: async (path: string, content: string, revision?: string) => {
      // A stale revision is refused, while a write without one overwrites whatever is there.
      if (revision !== undefined && revision !== files.get(path)) return { success: false };
      files.set(path, content);
      return { success: true };
    },
  });
});
afterEach(() => vi.unstubAllGlobals());

const OUTLINE = {
  lang: 'en',
  title: 'Boats',
  sections: [{ title: 'Big', holds: 'ships' }, { title: 'Small' }],
};
const plan = '/ai/doc-autocomplete/outline-start';

/**
 * Lays the given fields over a plain request for a document. The result is the saved place,
 * `blocked`, or null when nothing came of it.
 */
function make(request: Partial<PrivateMakeRequest>, signal?: AbortSignal) {
  const asked = { outputType: 'doc', request: 'about boats', title: '', ...request };
  const deps = { wsSlug: 'ws', locale: 'en', t: (key: string) => key, signal };
  return makePrivately(asked, deps, (step) => steps.push(step));
}

test('a document holds what was written, and a hint where nothing was', async () => {
  answers[plan] = { outline: OUTLINE };
  answers['/ai/create/doc-section'] = ({ index }: { index: number }) => ({
    blocks: index === 0 ? [{ type: 'ul', items: ['A & B'] }] : [],
  });
  const made = await make({});
  expect(made).toEqual({ path: 'ws/Boats/index.html', folderPath: 'ws/Boats', title: 'Boats' });
  const html = files.get('ws/Boats/index.html');
  expect(html).toContain('<h2>Big</h2>\n<ul><li>A &amp; B</li></ul>\n<h2>Small</h2>\n<p data-lx-placeholder');
  expect(steps.filter(({ step }) => step === 'writing')).toHaveLength(2);
});

test.each(['doc', 'presentation'])(
  'a %s to be written together comes with its headings alone',
  async (outputType) => {
    // Neither sections nor slides have an answer here, so these words can reach the page only by
    // way of the outline.
    answers[plan] = { outline: OUTLINE };
    const made = await make({ outputType, mode: 'cowrite' });
    // Null and `blocked` both lead to the path '', which has no file, so the checks below fail
    // instead of passing unnoticed.
    const html = files.get(made && made !== 'blocked' ? made.path : '');
    for (const text of ['Big', 'ships', 'Small']) expect(html).toContain(text);
  },
);

// Each row holds a name, the answers of the service and the changes to the request. They break off
// at different points, but all must end in null and an empty disk.
test.each([
  ['no plan', { [plan]: { outline: null } }, {}],
  ['no slides', { [plan]: { outline: OUTLINE }, '/ai/create/deck-slides': {} }, { outputType: 'presentation' }],
  [
    'no form, though there could be a page',
    {
      '/ai/create/capture-page': { page: { kind: 'page' } },
      '/ai/create/web-page': { page: { title: 'A', sections: [{ kind: 'text', text: 'b' }] } },
    },
    { outputType: 'webpage', intent: 'form' as const },
  ],
  [
    'no room on the disk',
    { isFull: true, [plan]: { outline: OUTLINE }, '/ai/create/doc-section': { blocks: [] } },
    {},
  ],
  [
    'no place for the answers',
    {
      '/ai/create/capture-page': { page: { kind: 'form', fields: [{ label: 'Name', type: 'text' }] } },
      '/capture-pages/wire': { html: '', wired: 0 },
    },
    { outputType: 'webpage' },
  ],
])('%s: nothing is left behind', async (_, given, request) => {
  Object.assign(answers, given);
  expect(await make(request)).toBeNull();
  expect([...files]).toEqual([]);
});

test('what a colleague has put into the new folder meanwhile stays when nothing can be saved', async () => {
  answers[plan] = { outline: OUTLINE };
  answers['/ai/create/doc-section'] = { blocks: [] };
  const { createFolder } = window.veskarune;
  // The colleague's file is slipped in while the folder is being made, before the save fails. The
  // clean-up then finds `Notes.html` in the tree and must keep the folder.
  window.veskarune.createFolder = async (parent, name, ...rest) => {
    files.set(`${parent}/${name}/Notes.html`, 'of a colleague');
    return createFolder(parent, name, ...rest);
  };
  answers.isFull = true;
  expect(await make({})).toBeNull();
  expect([...files.values()]).toContain('of a colleague');
  // The folder's entry and the note, and no page.
  expect(files.size).toBe(2);
});

test('a section that nobody could write takes none of the others along', async () => {
  answers[plan] = { outline: OUTLINE };
  answers['/ai/create/doc-section'] = ({ index }: { index: number }) =>
    index === 0 ? { blocks: [{ type: 'p', text: 'Ships.' }] } : Response.json({}, { status: 503 });
  await make({});
  expect(files.get('ws/Boats/index.html')).toMatch(/Ships\.[\s\S]*<h2>Small<\/h2>\n<p data-lx-placeholder/);
});

test('what is stopped while it is written is never saved', async () => {
  const stop = new AbortController();
  answers[plan] = { outline: OUTLINE };
  answers['/ai/create/doc-section'] = () => {
    // The stop comes while a section is being answered, before anything is saved. Saving checks
    // the signal ahead of making a folder, so the disk stays empty.
    stop.abort();
    return { blocks: [] };
  };
  // A stop is thrown on to the caller, unlike a failure, which answers null.
  await expect(make({}, stop.signal)).rejects.toThrow();
  expect(files.size).toBe(0);
});

const DRAW = '/ai/image/draw';
const PNG = { done: true, png: 'AAAA', seed: 2 ** 30, width: 1280, height: 512, alt: 'A boat' };

test('a web page has its picture under its name', async () => {
  // An answer without a page offers no form, so the making goes on to an ordinary web page.
  answers['/ai/create/capture-page'] = {};
  answers['/ai/create/web-page'] = {
    page: { title: 'Boats', sections: [{ kind: 'text', text: 'Big ones.' }] },
  };
  answers[DRAW] = new Response(
    `data: {"phase":"drawing","step":1,"steps":4}\n\ndata: ${JSON.stringify(PNG)}\n\n`,
  );
  answers['/media/upload'] = ({ key }: { key: string }) => ({ key });
  expect(await make({ outputType: 'webpage' })).toMatchObject({ path: 'ws/Boats/index.html' });
  // The picture has to follow the header directly, because that is where `withHeroPicture` inserts
  // it.
  expect(files.get('ws/Boats/index.html')).toMatch(/<\/header>\n<div class="lx-hero-picture">.*media\/boats-/);
  expect(steps).toContainEqual({ step: 'drawing', done: 1, total: 4 });
});

// A refusal is told apart from a failure: the one gives `blocked`, the other null. A drawn picture
// goes straight into `ws`, without a folder of its own.
test.each([
  ['drawn', PNG, { path: expect.stringMatching(/^ws\/a-gull-\w{4}\.png$/), folderPath: 'ws', title: 'A gull' }],
  ['refused', { done: true, error: 'refused' }, 'blocked'],
  ['failed', { done: true, error: 'failed' }, null],
])('a picture that is %s', async (_, end, result) => {
  answers[DRAW] = new Response(`data: ${JSON.stringify(end)}\n\n`);
  answers['/media/upload'] = ({ key }: { key: string }) => ({ key });
  expect(await make({ outputType: 'image', title: 'A gull', request: '' })).toEqual(result);
});

test('without a model that draws, one is offered, and the picture is drawn with it', async () => {
  const drawn = { done: true, png: btoa('x'), seed: 1, width: 1, height: 1, alt: 'A gull' };
  // A function, so that every drawing gets a stream that hasn't been read.
  answers[DRAW] = () => new Response(`data: ${JSON.stringify(drawn)}\n\n`);
  answers['/media/upload'] = ({ key }: { key: string }) => ({ key });
  // Both values are for one use each. Once they are spent, the real `lacksPack` answers again.
  vi.mocked(lacksPack).mockReturnValueOnce(true).mockReturnValueOnce(true);
  const offer = vi.mocked(offerPictureModel).mockResolvedValueOnce(false);
  expect(await make({ outputType: 'image', title: 'A gull' })).toBe('blocked');
  // The first offer was declined and ended in `blocked`. This one is accepted, and the same
  // request now yields a picture.
  offer.mockResolvedValueOnce(true);
  expect(await make({ outputType: 'image', title: 'A gull' })).toMatchObject({ title: 'A gull' });
});

test('a picture is put into the page as it is by then', async () => {
  files.set('ws/A/index.html', shell({ title: 'A', tagline: '', main: '<p>old</p>' }));
  const write = window.veskarune.writeFile;
  let isFirst = true;
  window.veskarune.writeFile = async (path, html, revision) => {
    // Changes the page between the reading and the first write. The revision handed over is then
    // stale, the write is refused, and `placePagePicture` must read again and put the figure into
    // the newer text.
    if (isFirst) files.set(path, files.get(path)!.replace('old', 'typed meanwhile'));
    isFirst = false;
    return write(path, html, revision);
  };
  answers['/media/upload'] = { key: 'ws/A/media/a.png' };
  const drawn = { png: 'AAAA', seed: 1, width: 2, height: 1, alt: 'A boat' };
  await placePagePicture('ws/A/index.html', 'ws/A', { name: 'a.png', drawn }, withHeroPicture);
  expect(files.get('ws/A/index.html')).toMatch(/<img src="media\/a.png"[\s\S]*typed meanwhile/);
});

// A list line joins title and text with a dash only when both are there, and an empty text adds no
// paragraph. `poem` is no known list, so its text becomes the content, escaped and split at the
// empty line.
test.each([
  ['list', [{ title: '', text: 'b' }], '<li>b</li>'],
  ['list', [{ title: 'a', text: 'b' }], '<li><strong>a</strong> — b</li>'],
  ['steps', [{ title: 'a', text: '' }], '<li><div><h3>a</h3></div></li>'],
  ['poem', [], '<div class="lx-prose">\n<p>x &lt; y</p>\n<p>z</p>\n</div>'],
])('a band of the kind "%s" with %j', (kind, items, markup) => {
  const html = band({ kind, heading: '', text: 'x < y\n\nz', items } as never);
  expect(html).toContain(`data-lx-band="${kind}"`);
  expect(html).toContain(markup);
});

// The rows fix the arithmetic: alone, a box at 60% gets 32% and so ends at 92%. With a neighbour
// at 65% it gets 8%, more than the gap of 5%. A neighbour only 0.5% lower doesn't limit it, so 10%
// gets 82%. A height that is set, or a missing top, leaves the style as it was.
test.each([
  ['top:60%', '', 'top:60%;height:32%'],
  ['top:60%; ', 'top:65%', 'top:60%;height:8%'],
  ['top:10%', 'top:10.5%', 'top:10%;height:82%'],
  ['top:60%;height:5%', '', 'top:60%;height:5%'],
  ['left:1%', '', 'left:1%'],
])('a text box "%s" above one at "%s" becomes "%s"', (style, other, bound) => {
  const slide = document.createElement('section');
  slide.innerHTML = `<div style="${style}"><p></p></div><div style="${other}"></div>`;
  boundHeight(slide, slide.querySelector('p')!);
  expect(slide.firstElementChild!.getAttribute('style')).toBe(bound);
});

test('on plain slides too, as many words as can come stay in their boxes', async () => {
  // The sentence has 31 characters with its space, so 20 of them make 620, enough for the 300 that
  // are asked for at most.
  const long = (letters: number) => 'Harbours keep their own hours. '.repeat(20).slice(0, letters);
  const texts = (count: number) => Array.from({ length: count }, () => long(300));
  const html = deckFromWords(blankPresentationHtml('A'), [
    { role: 'cover', title: long(120), kicker: long(40), texts: [long(140)] },
    { role: 'content', title: long(90), texts: texts(5) },
    { role: 'content', title: 'Short', texts: ['One'] },
    { role: 'closing', title: long(120), texts: texts(1) },
  ])!;
  const frame = document.createElement('iframe');
  Object.assign(frame, { width: 1000, height: 700 });
  document.body.append(frame);
  frame.contentDocument!.write(
    html.replace('</head>', `<style>${deckCss.replace(/@import.*/, '')}</style></head>`),
  );
  const boxes = [...frame.contentDocument!.querySelectorAll('[data-lumivex-box]')];
  // Without a fixed count the overflow check would also pass on a deck that has no boxes at all.
  expect(boxes).toHaveLength(8);
  // Text that spills over makes the scroll height exceed the visible height. Up to 6 pixels are
  // tolerated.
  const over = boxes.filter((box) => box.scrollHeight > box.clientHeight + 6);
  // Compared as strings, so that a failure shows which box overflows and by how much.
  expect(
    over.map((box) => `${box.scrollHeight} in ${box.clientHeight}: ${box.textContent!.slice(0, 30)}`),
  ).toEqual([]);
  const sizes = boxes.map((box) =>
    Number.parseFloat(getComputedStyle(box.querySelector('h1, h2, li, p')!).fontSize),
  );
  // Keeps the words from fitting merely because they were shrunk until nobody can read them.
  expect(Math.min(...sizes)).toBeGreaterThan(10);
  frame.remove();
});
