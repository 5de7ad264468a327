// What the staff do with a workspace's pages on the web, over its files alone.
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { openWorkspace, type Workspace } from '../workspaces/sample-workspaces.ts';
import { sitesOf } from './published-sites.ts';
import { answerOnSite } from './site-host.ts';

/**
 * Both are set anew before each test, so no test sees the files or sites of another.
 */
let folder: string;
let workspace: Workspace;
const facts = {
  id: 'ws-quay',
  slug: 'quay',
  name: 'Quay',
  kind: 'STANDARD' as const,
  roles: { ben: 'OWNER' as const },
};

beforeEach(async () => {
  folder = mkdtempSync(join(tmpdir(), 'lx-taken-down-'));
  workspace = await openWorkspace(folder, facts);
  // This `mkdirSync` isn't recursive: `openWorkspace` must have made the folder `quay` in the new,
  // empty one by now, or it throws.
  mkdirSync(join(folder, 'quay/Fair'));
  for (const page of ['index.html', 'Fair/index.html', 'Fair/prices.html'])
    writeFileSync(join(folder, 'quay', page), `<p>Lanterns cost $5</p><p>${page}</p>`);
});
afterEach(() => rmSync(folder, { recursive: true, force: true }));

async function visit(path: string): Promise<number> {
  const asked = new Request(`http://quay.sites.localhost${path}`);
  return (await answerOnSite([workspace], asked, async () => new Response()))!.status;
}

test('everything goes at once: sites, single pages, what only a link leads to, and the home page', async () => {
  const sites = sitesOf(workspace);
  await sites.publishFolder('Fair', { visibility: 'public' });
  const { token } = await sites.publishFile('Fair', 'prices.html', { visibility: 'unlisted' });
  const addresses = ['/', '/Fair/', `/_/${token}/Fair/prices.html`];
  expect(await Promise.all(addresses.map(visit))).toEqual([200, 200, 200]);
  // The two are the folder `Fair` and the single page. The home page isn't counted: it was on the
  // web without being published here, so the time set next has to take it off.
  expect(await sites.unpublishAll()).toBe(2);
  workspace.publicUnpublishedAt = new Date().toISOString();
  expect(await Promise.all(addresses.map(visit))).toEqual([404, 404, 404]);
  workspace.publicUnpublishedAt = null;
  expect(await visit('/')).toBe(200);
});

test('a page is changed in each copy that people see, and its draft stays', async () => {
  const sites = sitesOf(workspace);
  await sites.publishFolder('Fair', {});
  const { token } = await sites.publishFolder('', { visibility: 'unlisted' });
  // The draft is changed after both sites were published. Were the live change made from the
  // draft, there would be no `$5` to find.
  const draft = join(folder, 'quay/Fair/prices.html');
  writeFileSync(draft, '<p>Lanterns cost $9</p>');
  // A function's result is put in as it stands, while the plain string `$$6` would come out as
  // `$6`. Null means that there is nothing to change, so the second call, finding no `$5` in any
  // copy, gives false.
  const change = (html: string) => (html.includes('$5') ? html.replace('$5', () => '$$6') : null);
  expect(await sites.changeLive('Fair/prices.html', change)).toBe(true);
  expect(await sites.changeLive('Fair/prices.html', change)).toBe(false);
  for (const seenWith of [null, token]) {
    const live = sites.find('Fair/prices.html', seenWith)!;
    expect(readFileSync(live.path, 'utf8')).toBe('<p>Lanterns cost $$6</p><p>Fair/prices.html</p>');
  }
  expect(readFileSync(draft, 'utf8')).toBe('<p>Lanterns cost $9</p>');
});
