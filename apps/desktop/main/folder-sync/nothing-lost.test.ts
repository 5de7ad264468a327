// Two people change the same folder, one here and one in the cloud, while mirrors run, are disturbed and are killed.
// Whatever either of them wrote and didn't replace or remove themselves must still be somewhere.
//
// VITE_SEED=7 plays only that story, and prints it.
import { existsSync, renameSync } from 'node:fs';
import { mkdir, mkdtemp, readdir, readFile, rename, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { mirrorDown, mirrorUp } from './mirror.ts';
import { standInService } from './stand-in-service.ts';

/**
 * Two of the names differ only in case, so on a disk that ignores case they meet in one file. The
 * list is short, so that both sides often touch the same file.
 */
const NAMES = ['a.html', 'A.html', 'notes/a.html', 'notes/b.txt', 'notes/old/b.txt', 'pics/c.png', 'd.png'];
/**
 * Without the variable this is NaN, which is falsy, so the seeds 1 to 20 are played.
 */
const chosen = Number(process.env.VITE_SEED);
const seeds = chosen ? [chosen] : Array.from({ length: 20 }, (_, index) => index + 1);

let root: string;
beforeAll(async () => void (root = await mkdtemp(join(tmpdir(), 'lx-nothing-lost-'))));
afterAll(() => rm(root, { recursive: true }));

test.each(seeds)('nothing that anyone wrote is lost (seed %i)', async (seed) => {
  const story = await playStory(seed);
  if (chosen) console.log(story.lines.join('\n'));
  expect(story.lost, story.lines.join('\n')).toEqual([]);
  expect(story.untrue, story.lines.join('\n')).toEqual([]);
});

type Side = 'here' | 'cloud';

/**
 * Plays eight rounds of changes and one mirror, drawing every choice from the seed. After each
 * mirror, killed or not, it looks for texts that are gone. What a run copied is judged only after
 * a calm one.
 */
async function playStory(seed: number) {
  const random = randomFrom(seed);
  const pick = <T>(list: readonly T[]): T => list[Math.floor(random() * list.length)]!;
  const folder = join(root, String(seed));
  const places = { here: join(folder, 'here'), cloud: join(folder, 'cloud/Site') };
  for (const place of [...Object.values(places), join(folder, 'trash')])
    await mkdir(place, { recursive: true });

  // The number keeps two removed files of the same name from replacing each other in the trash.
  let trashed = 0;
  const moveToTrash = (path: string) => rename(path, join(folder, `trash/here-${++trashed}`));
  const lines: string[] = [];
  const lost: string[] = [];
  const untrue: string[] = [];
  /** What each person last wrote under each name. */
  const wrote = { here: new Map<string, string>(), cloud: new Map<string, string>() };
  /** Everything that was ever seen on each side. */
  const held = { here: new Set<string>(), cloud: new Set<string>() };
  // Makes each text unique, so that finding a text proves that this very write survived.
  let version = 0;

  // Removes, renames or writes one file as the person on that side would, and keeps `wrote` in
  // step. Without a name it draws one.
  async function change(side: Side, name = pick(NAMES)): Promise<void> {
    const path = join(places[side], name);
    // What the file holds now may have come from the other side. Noting it before it is replaced
    // or removed shows that this person had it, so its end here is no loss.
    held[side].add(await readFile(path, 'utf8').catch(() => ''));
    if (random() < 0.3) {
      await rm(path, { force: true });
      wrote[side].delete(name);
      lines.push(`${side} removes ${name}`);
      return;
    }
    const free = pick(NAMES);
    // When `free` is the same name as `name`, it counts as taken and the rename is skipped.
    const [isThere, isTaken] = [path, join(places[side], free)].map(existsSync);
    if (isThere && !isTaken && random() < 0.4) {
      await mkdir(dirname(join(places[side], free)), { recursive: true });
      renameSync(path, join(places[side], free));
      // There is no text when the file came by a mirror; then the person has nothing of their own
      // to carry to the new name.
      const text = wrote[side].get(name);
      wrote[side].delete(name);
      if (text) wrote[side].set(free, text);
      lines.push(`${side} renames ${name} to ${free}`);
      return;
    }
    const text = `${name} ${++version}`;
    await mkdir(dirname(path), { recursive: true });
    // Written beside the file and then renamed over it, so that a mirror reading at this moment
    // doesn't find half a text.
    await writeFile(`${path}~`, text);
    await rename(`${path}~`, path);
    wrote[side].set(name, text);
    held[side].add(text);
    lines.push(`${side} writes ${text}`);
  }

  for (let round = 0; round < 8; round++) {
    // Counts down through zero, so a draw of 0 makes one change and a draw of 3 makes four.
    for (let changes = Math.floor(random() * 4); changes >= 0; changes--) await change(pick(['here', 'cloud']));
    const direction = pick(['up', 'down'] as const);
    const isCalm = random() < 0.5;
    // With 3, three requests are answered and the fourth hangs; with 0, the first one does.
    // Infinity lets the run finish.
    const killedAt = !isCalm && random() < 0.5 ? Math.floor(random() * 25) : Infinity;
    const before = await contentsOf(places.here);

    // Each run has a service of its own: the requests of a killed one are never answered.
    const service = standInService(join(folder, 'cloud'), join(folder, 'trash'));
    service.hasTags = seed % 2 === 0;
    const killed = Promise.withResolvers<'killed'>();
    // A request past the limit gets a promise that never settles, so nothing after it in the run
    // happens, as if the program had died there. Otherwise a change may come first, to the file
    // after "/Site/" in the request or, if there is none, to a drawn name.
    service.answer = async (request) => {
      if (service.requests.length > killedAt) {
        killed.resolve('killed');
        return new Promise(() => {});
      }
      // Somebody writes the very file that is being copied.
      if (!isCalm && random() < 0.15) await change(pick(['here', 'cloud']), request.split('/Site/')[1]);
      return undefined;
    };
    const tie = { cloudPath: 'team/Site', localPath: places.here };
    // The copy's `fetch` still counts in `service.requests` and reads `service.answer`, so the
    // kill works through it.
    const cloud = { ...service, path: tie.cloudPath, token: 't' };
    // The same for all rounds, so a run starts from the records that earlier runs, killed ones
    // too, left behind.
    const data = join(folder, 'data');
    const run = direction === 'up' ? mirrorUp(tie, cloud, data) : mirrorDown(tie, cloud, data, moveToTrash);
    const result = await Promise.race([run, killed.promise]);
    lines.push(`mirror ${direction}: ${JSON.stringify(result)}`);

    const now = { here: await contentsOf(places.here), cloud: await contentsOf(places.cloud) };
    // This has to come before the search for losses, which asks whether the other side ever held a
    // text.
    for (const side of ['here', 'cloud'] as const) for (const text of now[side].values()) held[side].add(text);
    const inTrash = new Set((await contentsOf(join(folder, 'trash'))).values());
    // A text is lost when its own side no longer has it, the other side never held it and the
    // trash doesn't have it. If "a.html 3" was written here and a mirror down replaced it before
    // it reached the cloud, it is reported.
    for (const [side, other] of [
      ['here', 'cloud'],
      ['cloud', 'here'],
    ] as const)
      for (const text of wrote[side].values())
        if (![...now[side].values()].includes(text) && !held[other].has(text) && !inTrash.has(text))
          lost.push(`${text} of ${side}`);

    if (!isCalm || result === 'killed' || result.errors.length > 0) continue;
    // A run without trouble in which nobody interfered did what it is for.
    const [source, target] = direction === 'up' ? [now.here, now.cloud] : [now.cloud, now.here];
    // Looks one way only: names that the target has beyond the source are not reported.
    for (const [name, text] of source) if (target.get(name) !== text) untrue.push(`${name} was not copied`);
    // Entries can be compared as text because `contentsOf` sorts them.
    if (direction === 'up' && JSON.stringify([...before]) !== JSON.stringify([...now.here]))
      untrue.push('the source was changed');
  }
  return { lines, lost, untrue };
}

/** By path, in the order of the paths. What is left behind for people to see shows here too. */
async function contentsOf(folder: string): Promise<Map<string, string>> {
  const entries = await readdir(folder, { recursive: true, withFileTypes: true });
  const paths = entries.filter((entry) => entry.isFile()).map((entry) => join(entry.parentPath, entry.name));
  // Drops paths with a part that starts with a dot, so a text left only in a hidden file counts as
  // gone.
  const seen = paths.map((path) => path.slice(folder.length + 1)).filter((path) => !/(?:^|\/)\./.test(path));
  return new Map(
    await Promise.all(
      seen.sort().map(async (path) => [path, await readFile(join(folder, path), 'utf8')] as const),
    ),
  );
}

/** The same numbers for the same seed. */
function randomFrom(seed: number): () => number {
  // Grows past 32 bits for most seeds; the `| 0` in the first step wraps it.
  let state = seed * 2_654_435_761;
  return () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    // Unsigned and divided by 2^32, the result is at least 0 and below 1, so `pick` can't reach
    // past the end of a list.
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 4_294_967_296;
  };
}
