// Two people change the same folder, one on this disk and one in the cloud, while syncs run and are disturbed. Whatever
// either of them wrote and didn't replace or remove themselves must still be somewhere.
import { afterEach, expect, test, vi } from 'vitest';
import {
  performBrowserMirrorDown,
  performBrowserMirrorUp,
  performBrowserSync,
  setupBrowserSync,
} from './browser-sync.ts';
import { deleteLocalFile, moveLocalFile, pathsBelow } from './local-files.ts';
import { standInCloud } from './stand-in-cloud.ts';
import { readLocalFile, writeLocalFile } from './test-folder.ts';

/**
 * Two of the names share the leaf b.txt at different depths, so a rename can also carry a file
 * into another folder or out of one.
 */
const NAMES = ['a.html', 'notes/b.txt', 'notes/old/b.txt', 'pics/c.png', 'd.png'];
const SEEDS = Array.from({ length: 8 }, (_, index) => index + 1);
const RUNS = { up: performBrowserMirrorUp, down: performBrowserMirrorDown, both: performBrowserSync };

afterEach(() => vi.unstubAllGlobals());

test.each(SEEDS)('nothing that anyone wrote is lost (seed %i)', async (seed) => {
  const { lines, faults } = await playStory(seed);
  expect(faults, lines.join('\n')).toEqual([]);
});

async function playStory(seed: number) {
  // Each choice of the story draws from this one sequence, so a failing seed can be played again.
  // An added or dropped draw shifts all later ones and turns every seed into another story.
  const random = randomFrom(seed);
  const pick = <T>(list: readonly T[]): T => list[Math.floor(random() * list.length)]!;
  const root = await navigator.storage.getDirectory();
  const folder = await root.getDirectoryHandle(`lost-${seed}-${Date.now()}`, { create: true });
  const cloudPath = `team/Site ${seed}`;
  const cloud = standInCloud(cloudPath);
  // Stubbed before the tie is made, so that setup already meets the cloud in memory.
  vi.stubGlobal('fetch', cloud.fetch);
  await setupBrowserSync(cloudPath, folder);

  const lines: string[] = [];
  const faults: string[] = [];
  /** What each person last wrote under each name. */
  const wrote = { here: new Map<string, string>(), cloud: new Map<string, string>() };
  /** Everything that was ever seen on each side. */
  const held = { here: new Set<string>(), cloud: new Set<string>() };
  let version = 0;

  // Does nothing when the source is missing or the target exists, since overwriting would replace
  // a text without noting it. The same name drawn twice counts as taken.
  async function rename(side: 'here' | 'cloud', name: string, to: string): Promise<void> {
    const text = side === 'here' ? await readLocalFile(folder, name) : cloud.files.get(name);
    const isTaken = side === 'here' ? (await readLocalFile(folder, to)) !== null : cloud.files.has(to);
    if (text == null || isTaken) return;
    lines.push(`${side} renames ${name} to ${to}`);
    if (side === 'here') await moveLocalFile(folder, name, to);
    else if (cloud.files.delete(name)) cloud.files.set(to, text);
    // Only a text that this side wrote itself moves along. One that merely arrived by a sync isn't
    // in the map, and stays out of it.
    if (wrote[side].delete(name)) wrote[side].set(to, text);
  }

  // A quarter of the calls rename. Of the rest, 30% remove and 70% write.
  async function change(side: 'here' | 'cloud', name = pick(NAMES)): Promise<void> {
    if (random() < 0.25) return rename(side, name, pick(NAMES));
    const isRemoved = random() < 0.3;
    // The dots count all changes of the story, not those of one name, so no two writes share a
    // text: the third change, to d.png, writes "d.png ...". The checks can therefore follow a text
    // wherever it goes.
    const text = `${name} ${'.'.repeat(++version)}`;
    lines.push(`${side} ${isRemoved ? 'removes' : 'writes'} ${isRemoved ? name : text}`);
    if (side === 'here') {
      // Noted before it is overwritten: a text that arrived during a run and is replaced by the
      // person here in the same run did reach this side, and would otherwise count as lost. The
      // empty string for a missing file matches no written text.
      held.here.add((await readLocalFile(folder, name)) ?? '');
      await (isRemoved ? deleteLocalFile(folder, name) : writeLocalFile(folder, name, text));
    } else {
      held.cloud.add(cloud.files.get(name) ?? '');
      if (isRemoved) cloud.files.delete(name);
      else cloud.files.set(name, text);
    }
    // Who removes a file no longer expects its text anywhere.
    if (isRemoved) wrote[side].delete(name);
    else wrote[side].set(name, text);
  }

  for (let round = 0; round < 8; round++) {
    // One to four changes: a draw of 0.6 gives 2, and the loop runs for 2, 1 and 0.
    for (let changes = Math.floor(random() * 4); changes >= 0; changes--) await change(pick(['here', 'cloud']));
    const direction = pick(['up', 'down', 'both'] as const);
    const isCalm = random() < 0.5;
    cloud.answer = async (request) => {
      // The blank before the name keeps a request for notes/old/b.txt from matching a shorter
      // path.
      const name = NAMES.find((one) => request.endsWith(` ${one}`));
      if (isCalm || !name || random() > 0.15) return undefined;
      // Somebody writes the very file that is being copied, or the line breaks for a moment.
      if (random() < 0.7) await change(pick(['here', 'cloud']), name);
      else if (request.startsWith('POST files')) return new Response('', { status: 500 });
      // Without an answer of its own, the request goes on to the cloud, which then finds the files
      // as the change has left them.
      return undefined;
    };
    const before = { here: await contentsOf(folder), cloud: new Map(cloud.files) };
    const result = await RUNS[direction](cloudPath);
    lines.push(`${direction}: ${JSON.stringify(result)}`);

    const now = { here: await contentsOf(folder), cloud: new Map(cloud.files) };
    // Must come before the check below, which looks only into the other side's set. Sets only
    // grow, so a text that once reached the other side counts as delivered even when it is
    // replaced there later.
    for (const side of ['here', 'cloud'] as const) for (const text of now[side].values()) held[side].add(text);
    for (const [side, other] of [
      ['here', 'cloud'],
      ['cloud', 'here'],
    ] as const)
      for (const text of wrote[side].values())
        if (![...now[side].values()].includes(text) && !held[other].has(text) && !cloud.trash.has(text))
          faults.push(`${text} of ${side} is lost`);

    // Disturbed runs and runs with errors are held to the loss check alone.
    if (!isCalm || result.errors.length > 0) continue;
    // A run without trouble in which nobody interfered did what it is for.
    const [source, target] = direction === 'down' ? [now.cloud, now.here] : [now.here, now.cloud];
    // For "both" this asks that the cloud has everything that lies here.
    for (const [name, text] of source) if (target.get(name) !== text) faults.push(`${name} was not copied`);
    // A run in both directions may put a file under another name, but on each side either its name
    // or its text must remain.
    if (direction === 'both')
      for (const [name, text] of [...before.here, ...before.cloud])
        for (const files of [now.here, now.cloud])
          if (!files.has(name) && ![...files.values()].includes(text)) faults.push(`${name} was removed`);
  }
  await root.removeEntry(folder.name, { recursive: true });
  return { lines, faults };
}

/**
 * Listed files are read without a check for null, so nothing may remove any meanwhile. Both calls
 * lie outside a run.
 */
async function contentsOf(folder: FileSystemDirectoryHandle): Promise<Map<string, string>> {
  const paths = await pathsBelow(folder, 'file');
  return new Map(
    await Promise.all(paths.map(async (path) => [path, (await readLocalFile(folder, path))!] as const)),
  );
}

/** The same numbers for the same seed. */
function randomFrom(seed: number): () => number {
  let state = seed * 2_654_435_761;
  return () => {
    // Keeps the state within 32 bits, as the bit operations below expect.
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    // The unsigned value is at most 4294967295, so the quotient stays below 1 and pick never
    // reaches past the end of its list.
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 4_294_967_296;
  };
}
