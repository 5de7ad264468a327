import { afterEach, expect, test, vi } from 'vitest';
import { loadPreview } from './load.ts';
import { kitPalette } from './palette.ts';
import { drawnFace, personalisePreview, quietPlaceholderCopy, REEL_DRAWN_MESSAGE } from './personalise.ts';
import { previewCopy } from './sample-copy.ts';

afterEach(() => vi.unstubAllGlobals());

const COPY = previewCopy(
  (key, { title } = {}) => (title ? `All of ${title}` : `${key} one | two; three | four`),
  '',
);
const parsed = (html: string) => new DOMParser().parseFromString(html, 'text/html');

test.each([
  ['<h1>Old</h1>', 'Budget', 'Budget'],
  ['<h1>The <em>old</em> one</h1>', 'Budget', 'Budget'],
  ['<h1>The <em>old</em></h1>', 'Our school fair', 'Our school <em>fair</em>'],
  ['<h1>The <i><b class="x">old</b></i></h1>', 'What we do next year', 'What we do <b class="x">next year</b>'],
  ['<h1><em>Old</em> things</h1>', 'What we do next year', '<em>What we</em> do next year'],
  ['<h1>Old</h1>', '  <b>Fair</b>\n& more ', '&lt;b&gt;Fair&lt;/b&gt; &amp; more'],
])('%s is called "%s"', (heading, title, expected) => {
  const page = parsed(personalisePreview(heading, title));
  expect(page.querySelector('h1')?.innerHTML).toBe(expected);
});

test('a page that marks its words as samples gets neutral ones, any other goes quiet', () => {
  const body =
    '<h1>Old</h1><h2 data-lx-slot>Night</h2><p>Wind came from the sea and stayed for three days.</p><b>Your brand</b>';
  const filled = parsed(
    personalisePreview(`<!DOCTYPE html><body>${body}`, 'Fair', { copy: COPY, baseHref: 'https://x.test/' }),
  );
  expect(filled.querySelector('h2')?.textContent).toBe('templatePreview.headings one');
  expect(filled.querySelector('p')?.textContent).not.toContain('Wind');
  expect(filled.querySelector('b')?.textContent).toBe('Fair');
  expect(filled.querySelector('[data-lx-quiet]')).toBeNull();
  expect(filled.head.firstElementChild?.outerHTML).toBe('<base href="https://x.test/">');

  const quiet = parsed(personalisePreview(body.replace(' data-lx-slot', ''), 'Fair', { copy: COPY }));
  expect([...quiet.querySelectorAll('[data-lx-quiet]')].map(({ localName }) => localName)).toEqual(['h2', 'p']);
});

test('drawings, styles and what is kept are not quieted; what lies in a kept element is', () => {
  const page = parsed(
    '<style>a{}</style><svg><text>A</text></svg><div class="keep">Kept<i>quiet</i></div><p> </p>',
  );
  quietPlaceholderCopy(page, (element) => element.matches('.keep'));
  expect([...page.querySelectorAll('[data-lx-quiet]')].map(({ localName }) => localName)).toEqual(['i']);
});

test('a longer title is set smaller on a slide', () => {
  const slide = '<div data-lumivex-box style="--fit:0.8"><h1>Six weeks</h1></div>';
  const fitOf = (title: string) =>
    parsed(personalisePreview(slide, title)).querySelector<HTMLElement>('div')!.style.getPropertyValue('--fit');
  expect(Number(fitOf('What we have learned in six weeks'))).toBeLessThan(0.5);
  expect(fitOf('Weeks')).toBe('0.8');
});

test('a closed frame says when its page is painted, and runs none of its scripts', async () => {
  const frame = document.createElement('iframe');
  frame.setAttribute('sandbox', 'allow-scripts');
  frame.srcdoc = drawnFace(
    '<!doctype html><body onload="parent.postMessage(1, `*`)"><script>parent.postMessage(2, "*")</script><p>Hello</p></BODY></html>',
  );
  const said = new Promise<MessageEvent>((resolve) =>
    window.addEventListener('message', resolve, { once: true }),
  );
  document.body.append(frame);
  const { data, source } = await said;
  expect([data, source === frame.contentWindow]).toEqual([REEL_DRAWN_MESSAGE, true]);
  frame.remove();
});

test('a preview is fetched once, with its styles and plain letters in it; a failure is forgotten', async () => {
  const asked: string[] = [];
  const files: Record<string, string> = {
    '/preview':
      '<link rel="stylesheet" href="/static/doc/doc.css"><link rel="stylesheet" href="https://x.test/a.css"><p>Hi',
    '/static/doc/doc.css': '@import "../fonts.css";\nbody { font-family: "Inter"; background: url(paper.png) }',
    '/static/fonts.css': ['latin', 'greek']
      .map((part) => `@font-face { font-family: 'Inter'; src: url(fonts/inter-${part}-wght.woff2) }`)
      .join('\n'),
    '/static/fonts/inter-latin-wght.woff2': 'letters',
  };
  vi.stubGlobal('fetch', async (address: string) => {
    asked.push(address);
    return address in files ? new Response(files[address]) : new Response('', { status: 500 });
  });
  const [page, again] = await Promise.all([loadPreview('/preview'), loadPreview('/preview')]);
  expect(again).toBe(page);
  expect(asked).toEqual([
    '/preview',
    '/static/doc/doc.css',
    '/static/fonts.css',
    '/static/fonts/inter-latin-wght.woff2',
  ]);
  expect(page).toContain(`base64,${btoa('letters')}`);
  expect(page).toContain('url(/static/doc/paper.png)');
  expect(page).not.toContain('greek');
  expect(page).toContain('https://x.test/a.css');

  expect(await loadPreview('/gone')).toBeNull();
  files['/gone'] = '<p>Back';
  expect(await loadPreview('/gone')).toBe('<p>Back');
});

test.each([
  [
    '--Ink:#111; --paper:#FFF; --line:#abc; --sea:#0a5f66; --sun:#f0b429; --snow:#fefefe',
    '#fff #111 #0a5f66,#f0b429',
  ],
  ['--card-bg:#222222; --text-main:#eeeeee; --hot:#e0412f; --hot-2:#e0412f', '#222222 #eeeeee #e0412f'],
  ['--size: 4px', 'null null '],
])('the colours of a page with %s', (css, expected) => {
  const { bg, ink, swatches } = kitPalette(`<style>:root { ${css} }</style>`);
  expect(`${bg} ${ink} ${swatches}`).toBe(expected);
});
