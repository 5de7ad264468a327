// Somebody works on two computers that are tied to one folder of the cloud, where a colleague writes, too. They change, rename, move and delete,
// whole folders as well, also while one of them syncs; lines are cut, and the cloud is full. Every word that nobody has deleted, or given
// up when they were asked, still stands in a file that people see.
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { expect, test } from 'vitest';
import type { ConflictsAsked, MirrorResult } from '#shared/files/folder-sync.ts';
import type { CloudFolder } from '#shared/files/sync/cloud-folder.ts';
import { randomFrom, seedsToPlay, toldAgainBy } from '../../../../scripts/seeded-random.ts';
import { mirrorDown, mirrorUp, resolveConflict } from './mirror.ts';
import { standInService } from './stand-in-service.ts';

/**
 * Each ends in a slash, or is empty for the top, so that a name can simply be appended.
 */
const FOLDERS = ['', 'Fair/', 'Fair/old/', 'Café/', 'notes/'];
/**
 * Some names differ only in case, others only in how the é is composed. Depending on the disk,
 * such a pair is one file or two.
 */
const NAMES = ['index.html', 'Plan.html', 'plan.html', 'Café.html', 'Cafe\u0301.html', 'list.txt', 'pic.png'];

test.each(seedsToPlay(16))('no word is lost between two computers and the cloud (seed %i)', async (seed) => {
  const root = mkdtempSync(join(tmpdir(), 'lx-two-computers-'));
  try {
    const { lines, lost } = await story(seed, root);
    expect(lost, `${lines.join('\n')}\n${toldAgainBy(seed)}`).toEqual([]);
  } finally {
    // Runs when the expectation fails, too, so no folder stays behind.
    rmSync(root, { recursive: true });
  }
});

type Side = 'one' | 'other' | 'cloud';

/**
 * Follows single words, not files: each word is unique, and after every sync it must be visible on
 * one of the three sides or be given up. The story ends at the first loss, so its last lines show
 * the sync that caused it.
 */
async function story(seed: number, root: string): Promise<{ lines: string[]; lost: string[] }> {
  const numbers = randomFrom(seed);
  const random = () => numbers(1e6) / 1e6;
  const pick = <T>(list: readonly T[]): T => list[Math.floor(random() * list.length)]!;
  const sides = { one: join(root, 'one'), other: join(root, 'other'), cloud: join(root, 'cloud/Site') };
  for (const place of [...Object.values(sides), join(root, 'trash')]) mkdirSync(place, { recursive: true });
  const service = standInService(join(root, 'cloud'), join(root, 'trash'));
  service.hasTags = seed % 2 === 0;
  const lines: string[] = [];
  const written = new Set<string>();
  const givenUp = new Set<string>();

  let count = 0;
  // The trash is not one of the sides. A word that a mirror moves here and that stands nowhere
  // else is therefore lost, unless someone gave it up. The counter is shared with the deletions in
  // `change`, which keeps the names apart.
  const toTrash = async (path: string) => renameSync(path, join(root, `trash/here-${++count}`));
  const giveUp = (path: string) => {
    for (const word of wordsIn(path)) givenUp.add(word);
  };
  const place = () => pick(FOLDERS) + pick(NAMES);

  // Adds a word to what the file already holds, so "w0;" may become "w0;w3;" and a bad overwrite
  // loses the older words as well.
  function write(side: Side, name: string): void {
    const path = join(sides[side], name);
    const word = `w${written.size};`;
    const before = existsSync(path) ? readFileSync(path, 'utf8') : '';
    mkdirSync(dirname(path), { recursive: true });
    // Prepared outside the three sides and moved in whole, so a sync sees neither a half-written
    // text nor this helper file.
    writeFileSync(join(root, 'next'), before + word);
    renameSync(join(root, 'next'), path);
    written.add(word);
    lines.push(`${side} writes ${word} in ${name}`);
  }

  // Below 0.6 it writes, below 0.8 it renames a file, below 0.9 a folder, and above that it
  // deletes. A file rename that isn't possible falls through to the folder rename. Nothing here
  // waits, so a sync can't come in between.
  function change(side: Side): void {
    const base = sides[side];
    // Undefined when there are no files yet, in spite of the type; the uses below allow for that.
    const file = pick(namesBelow(base, 'file'));
    const [what, to] = [random(), place()];
    const isFree = !existsSync(join(base, to));
    if (what < 0.6) {
      write(side, what < 0.3 && isFree ? to : (file ?? to));
    } else if (file && what < 0.8 && isFree) {
      mkdirSync(dirname(join(base, to)), { recursive: true });
      renameSync(join(base, file), join(base, to));
      lines.push(`${side} renames ${file} to ${to}`);
    } else {
      // 0.85 renames a folder, 0.91 deletes one and 0.95 deletes a file.
      const item = what < 0.93 ? pick(namesBelow(base, 'folder')) : file;
      const next = pick(['Market', 'Fair', 'notes']);
      if (!item) return;
      // The new name is at the top level, so "Fair/old" may move out of "Fair" to become "Market".
      if (what < 0.9 && !existsSync(join(base, next))) {
        renameSync(join(base, item), join(base, next));
        lines.push(`${side} renames ${item} to ${next}`);
      } else if (what >= 0.9) {
        // Has to come before the move, because it reads the words from the files at this path.
        giveUp(join(base, item));
        renameSync(join(base, item), join(root, `trash/${++count}`));
        lines.push(`${side} deletes ${item}`);
      }
    }
  }

  async function sync(side: 'one' | 'other'): Promise<void> {
    const way = pick(['up', 'down']);
    // With 5, the sixth request fails and so do all after it, those of settling conflicts
    // included, since they go through the same `cloud`.
    const cutAt = random() < 0.25 ? Math.floor(random() * 30) : Infinity;
    const isFull = random() < 0.1;
    let requests = 0;
    const cloud: CloudFolder = {
      ...service,
      path: 'team/Site',
      token: 't',
      async fetch(address, init) {
        if (++requests > cutAt) throw new Error('The line is cut');
        // The change is made before the request is served, so the sync may be acting on a listing
        // that no longer holds.
        if (random() < 0.06) change(pick(['one', 'other', 'cloud']));
        // Or the colleague writes in the very file that is asked for.
        const name = decodeURIComponent(String(address)).split(/\/Site\/|\?/)[1];
        // Only a file that exists is written to. That also passes over addresses where the part
        // after the split is a query and not a name.
        if (name && random() < 0.06 && existsSync(join(sides.cloud, name))) write('cloud', name);
        // A full cloud refuses these POST requests with 507 and still answers all others.
        const isNew = init?.method === 'POST' && /v1\/(?:uploads|files)/.test(String(address));
        return isFull && isNew ? new Response('', { status: 507 }) : service.fetch(address, init);
      },
    };
    const tie = { cloudPath: cloud.path, localPath: sides[side] };
    // Each computer keeps its own records from round to round.
    const data = join(root, `data of ${side}`);
    const asked: ConflictsAsked = new Map();
    const run = way === 'up' ? mirrorUp(tie, cloud, data, asked) : mirrorDown(tie, cloud, data, toTrash, asked);
    // A folder that gets another name can't be listed.
    const result = await run.catch((error): MirrorResult | string => String(error));
    lines.push(`${side} ${way}: ${JSON.stringify(result)}`);
    for (const key of typeof result === 'string' ? [] : result.conflicts) {
      const choice = pick(['keep-local', 'keep-cloud', null] as const);
      if (!choice) continue;
      // The words of both versions are given up before settling, as either may go. Names are
      // compared in composed form, so a file whose é is stored in two parts still matches its key.
      for (const base of [sides[side], sides.cloud])
        for (const name of namesBelow(base, 'file')) if (name.normalize() === key) giveUp(join(base, name));
      // Settling may fail, for instance on a cut line or when there is no local file to keep; that
      // doesn't end the story.
      await resolveConflict(tie, key, choice, { cloud, userData: data, asked }).catch(() => false);
      lines.push(`  ${key}: ${choice}`);
    }
  }

  for (let round = 0; round < 16; round++) {
    for (let changes = Math.floor(random() * 4); changes >= 0; changes--)
      change(pick(['one', 'other', 'cloud']));
    await sync(pick(['one', 'other']));
    // One visible copy on any side is enough for a word to be safe from the count of losses.
    const seen = new Set(Object.values(sides).flatMap(wordsIn));
    const lost = [...written].filter((word) => !seen.has(word) && !givenUp.has(word));
    if (lost.length) return { lines, lost };
  }
  return { lines, lost: [] };
}

/** Of a file, or of all that people see in a folder. */
function wordsIn(path: string): string[] {
  // `match` gives null for a file without words, hence the empty list.
  if (statSync(path).isFile()) return readFileSync(path, 'utf8').match(/w\d+;/g) ?? [];
  return namesBelow(path, 'file').flatMap((name) => wordsIn(join(path, name)));
}

/**
 * Paths are relative to `base`. Those with a part that starts with a dot are left out, so a word
 * that stands only in a hidden file isn't seen.
 */
function namesBelow(base: string, kind: 'file' | 'folder'): string[] {
  const entries = readdirSync(base, { recursive: true, withFileTypes: true });
  return entries
    .filter((entry) => entry.isDirectory() === (kind === 'folder'))
    .map((entry) => join(entry.parentPath, entry.name).slice(base.length + 1))
    .filter((name) => !/(?:^|\/)\./.test(name));
}
