// The scripts of an opened page ask for whatever they like. They get what belongs to the page, in the desktop program's two
// windows and in a plain browser alike.
import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Program, startProgram } from './program.ts';
import { type SampleService, startSampleService } from './sample-service.ts';
import { signInWithPassword } from './sign-in.ts';

/**
 * Writes a page whose script-side requests are tried out in three settings, and compares which of
 * them succeed with a table of what is expected. The form key comes from the app's own page; the
 * requests then run inside the frame of the opened page. Two programs are started: one is tied to
 * the sample service, the other has none and supplies the workspace on this computer. Files are
 * put straight on disk, either in that program's workspace or where the service keeps its own.
 */
let service: SampleService;
let program: Program;
let alone: Program;

beforeAll(async () => {
  service = await startSampleService();
  [program, alone] = await Promise.all([startProgram(service.origin), startProgram()]);
}, 120_000);
afterAll(async () => {
  await Promise.all([program?.end(), alone?.end()]);
  await service?.end();
});

const DOT = Buffer.from('R0lGODlhAQABAAAAACwAAAAAAQABAAA=', 'base64');
const OTHERS = ['Pictures/shown.gif', 'Pictures/secret.gif'];

// This table is built before beforeAll has run, when the programs are still unset. That is why its
// rows hold functions that open a page, not pages.
test.each([
  [
    'the main window',
    'harbour',
    async () => {
      const page = await program.open();
      await signInWithPassword(page, 'ada');
      await page.getByTestId('workspace-switcher').waitFor();
      return page;
    },
  ],
  ['the workspace on this computer', '~local', () => alone.open()],
  ['a plain browser', 'harbour', () => service.open('ada', '/app/')],
])(
  'in %s',
  async (_, slug, open) => {
    const isLocal = slug === '~local';
    // Takes the path as the app's addresses have it. On this computer the slug gives way to the
    // workspace folder, so "~local/Club/rows.csv" becomes "Club/rows.csv" in there.
    const put = (path: string, content: string | Buffer) => {
      const file = isLocal ? path.replace(slug, alone.workspace) : service.fileOf(path);
      mkdirSync(dirname(file), { recursive: true });
      writeFileSync(file, content);
    };
    const page = await open();
    const form = {
      pagePath: `${slug}/Club/Survey.html`,
      formId: 'f',
      title: 'Survey',
      fields: [{ name: 'mail' }],
    };
    put(form.pagePath, '<!doctype html><p>Survey');
    // Asked by the app's page, which gets a key. The same kind of request from within the frame is
    // expected to fail, as the last row of the table says.
    const { writeKey } = await page.evaluate(async (body) => {
      const headers = { 'Content-Type': 'application/json' };
      return (await fetch('/api/v1/form-keys', { method: 'POST', headers, body: JSON.stringify(body) })).json();
    }, form);
    for (const path of ['Club/photo.gif', 'Sent/photo.gif']) put(`${slug}/${path}`, DOT);
    for (const path of ['Club/rows.csv', 'Sent/rows.csv']) put(`${slug}/${path}`, 'a,b');
    if (!isLocal) for (const path of OTHERS) put(`ada/${path}`, DOT);
    // Names two things in its own text: the key of another form and a picture of Ada's workspace.
    // Naming the key is enough in a page of one's own; naming the picture is not.
    const asks = `<!doctype html><html><head><title>Asks</title></head><body><h1>Asks</h1><p data-key="${writeKey}">Text</p>
    <img src="/api/v1/media/raw/ada/${OTHERS[0]}" alt=""></body></html>`;
    // On this computer the page is tried a second time as a copy from Ben. There it loses the
    // workspace's picture, the table in "Sent" and the form's answers, but can still send an
    // answer to the form.
    const places = ['Sent/Asks.html', ...(isLocal ? ['Private copies/From Ben/Asks/Asks.html'] : [])];
    for (const place of places) {
      put(`${slug}/${place}`, asks);
      const isOwn = place === 'Sent/Asks.html';
      // Compares the whole record, so a request added in gotBy needs its line here under the very
      // same words. The place is shown when the comparison fails.
      expect(await gotBy(page, `${slug}/${place}`, slug, writeKey), place).toEqual({
        'a picture of the workspace': isOwn,
        'a table beside it': isOwn,
        'a table from elsewhere': false,
        'another page': false,
        'another page’s text': false,
        // Others write in this page, too, who may not see that one.
        'a picture of another workspace that it shows': false,
        'one that it doesn’t': false,
        'what can be inserted': !isLocal,
        'what another workspace has': false,
        'another form’s answers, by the key in its text': isOwn,
        'the lists of answers': false,
        'an answer to that form': true,
        'a key for a form': false,
      });
    }
  },
  120_000,
);

/** What a page gets of all that its script asks for. */
async function gotBy(page: Page, path: string, slug: string, key: string): Promise<Record<string, boolean>> {
  await page.goto(new URL(`/app/${encodeURI(path)}`, page.url()).href);
  const element = await page.locator('iframe[src*="mode=edit"]').elementHandle();
  const frame = (await element!.contentFrame())!;
  await frame.getByText('Asks').waitFor();
  const sources = (of: string) => `/ai/element-create/sources?pagePath=${encodeURIComponent(of)}`;
  const id = slug === '~local' ? 'local-' : 'page-';
  // The id is made from the path. On this computer the slug and its slash are cut off first, so
  // "~local/Sent/Asks.html" is encoded as "Sent/Asks.html"; elsewhere the workspace's name stays
  // in.
  const pageId = id + Buffer.from(slug === '~local' ? path.slice(slug.length + 1) : path).toString('base64url');
  // An entry with a body is sent as a POST, one without as a GET.
  const asked: Record<string, [path: string, body?: object]> = {
    'a picture of the workspace': [`/media/raw/${slug}/Club/photo.gif`],
    'a table beside it': [`/preview/${slug}/Sent/rows.csv`],
    'a table from elsewhere': [`/preview/${slug}/Club/rows.csv`],
    'another page': [`/preview/${slug}/Club/Survey.html`],
    'another page’s text': [`/files/${slug}/Club/Survey.html`],
    'a picture of another workspace that it shows': [`/media/raw/ada/${OTHERS[0]}`],
    'one that it doesn’t': [`/media/raw/ada/${OTHERS[1]}`],
    'what can be inserted': [sources(path)],
    'what another workspace has': [sources('ada/index.html')],
    'another form’s answers, by the key in its text': [`/ds/${key}`],
    'the lists of answers': [`/pages/${pageId}/responses`],
    'an answer to that form': [`/ds/${key}`, { data: { responses: { mail: 'a' } } }],
    'a key for a form': ['/form-keys', { pagePath: path, formId: 'x', title: '', fields: [] }],
  };
  // Runs in the frame, so the requests come from the opened page and not from the app around it.
  return frame.evaluate(async (all) => {
    const got: Record<string, boolean> = {};
    for (const [what, [path, body]] of Object.entries(all)) {
      const sent = {
        method: 'POST',
        body: JSON.stringify(body),
        headers: { 'Content-Type': 'application/json' },
      };
      // Without a body the second argument is undefined, which makes a plain GET. A status from
      // 200 to 299 counts as got. A request that rejects is not caught and fails the test.
      got[what] = (await fetch(`/api/v1${path}`, body && sent)).ok;
    }
    return got;
  }, asked);
}
