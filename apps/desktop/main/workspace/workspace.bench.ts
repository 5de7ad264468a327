// What the workspace store costs beside the bare file system: saving a page, and listing a large folder.
import { closeSync, fsync, openSync, renameSync, writeFileSync } from 'node:fs';
import { lstat, mkdir, mkdtemp, readdir, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { promisify } from 'node:util';
import { LocalApi } from '../local-api/local-api.ts';
import { LocalStore } from './local-store.ts';

/**
 * `ours` and `reference` are medians in milliseconds, and `aim.times` is the ratio between them
 * that is aimed at. The first two entries share one run of `savePage`, so their numbers can be
 * compared.
 */
export const measures = [
  {
    name: 'save a page of 200 KB, against a plain write with a flush',
    async run() {
      const { ours, plain, bare } = await savePage();
      const note = `the bare steps of a safe replacement take ${(bare / plain).toFixed(2)} times as long`;
      return { ours, reference: plain, aim: { times: 1.5 }, note };
    },
  },
  {
    name: 'save a page of 200 KB, against the bare steps of a safe replacement',
    async run() {
      const { ours, bare } = await savePage();
      const note = 'the rest finds the place, and looks whether another program has written';
      return { ours, reference: bare, aim: { times: 1.15 }, note };
    },
  },
  { name: 'list 20,000 pages again, against reading the folder and its file facts', run: listFolder },
];

/**
 * The promise is kept, not its result, so a second call joins a run that is still going on.
 */
let saved: Promise<Record<'ours' | 'plain' | 'bare', number>> | undefined;

/** All ways in turns, as the disk has better and worse moments. */
function savePage() {
  saved ??= inWorkspace(async (store) => {
    // 23 bytes a line, times 8700, makes 200,100 bytes.
    const text = '<p>A line of text.</p>\n'.repeat(8700);
    // Through bytes and back, so that no side pays for putting the text together.
    const page = (n: number): string => Buffer.from(`<!doctype html><title>${n}</title>${text}`).toString();
    // Besides giving the first revision, this makes the folder `Notes`, which `replaceBarely`
    // needs to be there.
    let revision = await store.write('Notes/page.html', page(0));
    const ways = {
      async ours(html: string) {
        // Each save hands over the revision of the last one, as a save with an outdated one would
        // be a conflict.
        revision = await store.write('Notes/page.html', html, revision);
      },
      // Without the flush, the time would end when the system has the text in memory, and the
      // comparison would be with something far cheaper.
      plain: (html: string) => writeFile(join(store.root, 'plain.html'), html, { flush: true }),
      bare: (html: string) => replaceBarely(join(store.root, 'Notes'), 'bare.html', html),
    };
    const times = { ours: [] as number[], plain: [] as number[], bare: [] as number[] };
    for (let n = 1; n <= 150; n++) {
      const html = page(n);
      // Nor does any always follow the same one.
      const turns = ['ours', 'plain', 'bare'] as const;
      // Odd rounds go ours, plain, bare, and even ones the other way round: 75 of each.
      for (const way of n % 2 ? turns : turns.toReversed()) {
        // None pays for what another leaves to be cleared away.
        await setTimeout(3);
        times[way].push(await timed(() => ways[way](html)));
      }
    }
    return { ours: median(times.ours), plain: median(times.plain), bare: median(times.bare) };
  });
  return saved;
}

/** What the system itself has to do, so that a power cut leaves the old file or the new one. */
async function replaceBarely(folder: string, name: string, html: string): Promise<void> {
  // In the same folder as its target, so that the rename stays within one file system and replaces
  // the old file in one step.
  const file = openSync(join(folder, `${name}.tmp`), 'w');
  writeFileSync(file, html);
  // Has to come before the rename: else the name could point to a file whose content never reached
  // the disk.
  await flush(file);
  closeSync(file);
  renameSync(join(folder, `${name}.tmp`), join(folder, name));
  // The rename is a change to the folder, which needs a flush of its own to outlast a power cut.
  const place = openSync(folder, 'r');
  await flush(place);
  closeSync(place);
}

const flush = promisify(fsync);

async function listFolder() {
  return inWorkspace(async (store) => {
    const folder = join(store.root, 'Many');
    await mkdir(folder);
    // One after the other, so that there aren't thousands of files open at once.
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
    // Not measured: the measure is about listing again, so whatever only the first time costs
    // stays out.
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
    // The `await` matters: without it the folder would be deleted while `run` is still at work in
    // it.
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
  // Sorts the given array itself. Of 7 values it takes index 3, the middle one; of 150, index 75,
  // the upper of the two in the middle. The array mustn't be empty.
  return values.sort((a, b) => a - b)[values.length >> 1]!;
}
