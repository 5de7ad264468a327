// What the workspace store costs beside the bare file system: saving a page, and listing a large folder.
import { lstat, mkdir, mkdtemp, readdir, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { LocalApi } from '../local-api/local-api.ts';
import { LocalStore } from './local-store.ts';

export const measures = [
  { name: 'save a page of 200 KB, against a plain write with a flush', run: savePage },
  { name: 'list 20,000 pages again, against reading the folder and its file facts', run: listFolder },
];

async function savePage() {
  return inWorkspace(async (store) => {
    const text = '<p>A line of text.</p>\n'.repeat(8700);
    // Through bytes and back, so that neither side pays for putting the text together.
    const page = (n: number): string => Buffer.from(`<!doctype html><title>${n}</title>${text}`).toString();
    const plain = join(store.root, 'plain.html');
    let revision = await store.write('Notes/page.html', page(0));
    const ours: number[] = [];
    const reference: number[] = [];
    for (let n = 1; n <= 100; n++) {
      const html = page(n);
      ours.push(await timed(async () => (revision = await store.write('Notes/page.html', html, revision))));
      reference.push(await timed(() => writeFile(plain, html, { flush: true })));
    }
    return { ours: median(ours), reference: median(reference), aim: { times: 2 } };
  });
}

async function listFolder() {
  return inWorkspace(async (store) => {
    const folder = join(store.root, 'Many');
    await mkdir(folder);
    for (let n = 0; n < 20_000; n++)
      await writeFile(join(folder, `Page ${n}.html`), `<!doctype html><p>${n}</p>`);
    const identity = () => ({ user: null, cloudWorkspaces: [], localName: '', seenAnnouncements: [] });
    const api = new LocalApi({ store, identity, preloadPath: '', staticRoot: '' });
    const body = new TextEncoder().encode(JSON.stringify({ path: '~local/Many' }));
    const url = new URL('http://localhost/api/v1/folders/import');
    const list = () => api.handle({ method: 'POST', url, body });
    const read = async () => {
      const names = await readdir(folder);
      return Promise.all(names.map((name) => lstat(join(folder, name))));
    };
    await list();
    const ours: number[] = [];
    const reference: number[] = [];
    for (let n = 0; n < 7; n++) {
      reference.push(await timed(read));
      ours.push(await timed(list));
    }
    return { ours: median(ours), reference: median(reference), aim: { times: 2 } };
  });
}

async function inWorkspace<T>(run: (store: LocalStore) => Promise<T>): Promise<T> {
  const root = await mkdtemp(join(tmpdir(), 'lumivex-bench-'));
  try {
    return await run(new LocalStore(root, { moveToTrash: (path) => rm(path, { recursive: true }) }));
  } finally {
    await rm(root, { recursive: true });
  }
}

async function timed(step: () => Promise<unknown>): Promise<number> {
  const start = performance.now();
  await step();
  return performance.now() - start;
}

function median(values: number[]): number {
  return values.sort((a, b) => a - b)[values.length >> 1]!;
}
