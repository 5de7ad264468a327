import { createRoot, type Root } from 'react-dom/client';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { FileContentViewer } from './file-content-viewer.tsx';
import { HtmlPreviewRenderer } from './renderers/html-preview-renderer.tsx';

let root: Root;
let host: HTMLElement;

beforeEach(() => {
  host = document.body.appendChild(document.createElement('div'));
  host.style.cssText = 'display: grid; width: 800px; height: 600px';
  root = createRoot(host);
});

afterEach(() => {
  root.unmount();
  host.remove();
  vi.unstubAllGlobals();
});

/** The service reads no tables, and gives every file these bytes. */
function serve(content: string): void {
  vi.stubGlobal('fetch', async (address: string) =>
    address.includes('/sheet-rows/') ? new Response(null, { status: 404 }) : new Response(content),
  );
}

function show(filePath: string): void {
  root.render(<FileContentViewer filePath={filePath} canEdit={false} back={{ place: 'Data', go() {} }} />);
}

test('the last row of a long table is drawn at the end of the scroll, and few others', async () => {
  serve(`n,word\n${Array.from({ length: 400_000 }, (_, row) => `r${row + 1},x`).join('\n')}`);
  show('ws/Data/long.csv');
  const table = await vi.waitFor(() => host.querySelector('.fv-table')!.closest('section')!, { timeout: 5000 });
  await vi.waitFor(() => expect(table.textContent).toContain('r1x'));
  table.scrollTo(0, 1e9);
  await vi.waitFor(() => expect(table.textContent).toContain('r400000x'));
  const last = [...table.querySelectorAll('tbody tr')].at(-1)!.getBoundingClientRect();
  expect(Math.abs(last.bottom - table.getBoundingClientRect().bottom)).toBeLessThan(20);
  expect(table.querySelectorAll('tr').length).toBeLessThan(80);
});

test.each([
  ['empty.csv', '', 'There is nothing in this file.'],
  ['empty.txt', ' \n', 'There is nothing in this file.'],
  ['broken.pdf', 'no pdf', "This file can't be shown here."],
  ['book.zip', 'PK', 'No preview for this file type yet'],
])('%s says what the matter is', async (name, content, text) => {
  serve(content);
  show(`ws/Data/${name}`);
  await vi.waitFor(() => expect(host.querySelector('.fv-card')?.textContent).toContain(text));
});

test('a page is previewed without its element ids, and away from the app', async () => {
  serve('<p data-lumivex-ele-id="a1">One</p><p class="x" data-lumivex-ele-id="a2">Two</p>');
  const spec = { kind: 'page', renderer: 'editor', source: 'bytes' } as const;
  root.render(
    <HtmlPreviewRenderer filePath="ws/a.html" fileName="a.html" spec={spec} zoom={1} onZoom={() => {}} />,
  );
  await vi.waitFor(() => {
    const frame = host.querySelector('iframe');
    expect(frame?.srcdoc).toBe('<p>One</p><p class="x">Two</p>');
    expect(frame?.sandbox.contains('allow-same-origin')).toBe(false);
  });
});
