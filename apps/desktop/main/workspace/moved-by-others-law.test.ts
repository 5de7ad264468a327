// Other programs rename, move and change pages and bring them back from the system's trash, while the program does the same. Whatever
// comes first, a page keeps what belongs to it, and has nothing of another one.
import {
  appendFileSync,
  existsSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { expect, test } from 'vitest';
import { afterMove } from '#shared/files/drive-path.ts';
import { whenFollowed } from '../local-api/when-followed.ts';
import { LocalStore } from './local-store.ts';

const FIRST = Number(process.env.VITE_SEED ?? 1);
/**
 * With VITE_SEED set, just that one story runs, so a failure can be played again; without it,
 * seeds 1 to 60.
 */
const LAST = process.env.VITE_SEED ? FIRST : 60;
/** Most of the time the disk would be waited for: one in memory is quicker. */
const DISK = existsSync('/dev/shm') ? '/dev/shm' : tmpdir();
/**
 * One letter each: `rel.slice(2)` below makes `x.html` of `A/x.html`. Three folders and two names
 * give six places, so pages often meet where another one was.
 */
const FOLDERS = ['A', 'B', 'C'];
const NAMES = ['x.html', 'y.html'];

test('pages keep what belongs to them, whoever moves them', async () => {
  for (let seed = FIRST; seed <= LAST; seed++) {
    const told = await story(seed);
    expect(told.wrong, `VITE_SEED=${seed}\n${told.steps.join('\n')}`).toEqual([]);
  }
}, 120_000);

/**
 * The same seed draws the same steps. A page is known by its first word, such as `page3`, which
 * stays in the file wherever it goes; what the store has for its path is compared with that.
 */
async function story(seed: number): Promise<{ wrong: string[]; steps: string[] }> {
  const home = mkdtempSync(join(DISK, 'lx-moved-'));
  const at = (rel: string) => join(home, 'work', rel);
  const isThere = (rel: string) => existsSync(at(rel));
  const random = numbersOf(seed);
  // Of an empty list this gives undefined, whatever the type says: the loop asks for `!page`
  // because of it.
  const pick = <T>(all: readonly T[]): T => all[Math.floor(random() * all.length)]!;
  const [steps, wrong]: [string[], string[]] = [[], []];
  /** What was said of each page: its own first word. */
  const said = new Map<string, string>();
  // By word, not by path: no move touches it, so it tells what `said` should have.
  const commented = new Set<string>();
  /** How often each page was kept. */
  const kept = new Map<string, number>();
  const trash: { path: string; rel: string }[] = [];
  let pages = 0;
  let time = 1e12;

  function open(): LocalStore {
    const moveToTrash = async (path: string) => {
      // A step is noted before it is run, so the number of steps gives each deletion a name of its
      // own.
      const place = join(home, `trash ${steps.length}`);
      renameSync(path, place);
      trash.push({ path: place, rel: path.slice(at('').length + 1) });
    };
    const store = new LocalStore(at(''), { moveToTrash, isOpenToOthers: true, now: () => (time += 1000) });
    const moved = (from: string, to: string) => {
      // Copied first, as clearing the map would lose the entries that are put back under their new
      // paths.
      const all = [...said];
      said.clear();
      for (const [rel, word] of all) said.set(afterMove(rel, from, to), word);
    };
    store.belongings.add({ name: 'said', moved });
    return store;
  }
  let store = open();
  await store.ensureRoot();

  async function look(page: string, comments: boolean): Promise<void> {
    const rel = await whenFollowed(store, page);
    const word = readFileSync(at(rel), 'utf8').split(' ')[0]!;
    const found = said.get(rel);
    if (found !== (commented.has(word) ? word : undefined)) wrong.push(`${rel} is ${word}, and has ${found}`);
    const times = await store.versions.times(rel);
    const was = await Promise.all(
      times.map(async (one) => `${Buffer.from(await store.versions.read(rel, one))}`),
    );
    // A page kept twice should read `page3,page3`: just the word is kept, never the whole text.
    const versions = Array.from({ length: kept.get(word) ?? 0 }, () => word);
    if (`${was}` !== `${versions}`) wrong.push(`${rel} is ${word}, and was ${was}, not ${versions}`);
    if (!comments) return;
    said.set(rel, word);
    commented.add(word);
    await store.versions.keepAlways(rel, Buffer.from(word), time);
    kept.set(word, versions.length + 1);
  }
  /** By the program, or by another one. */
  async function move(rel: string, to: string): Promise<void> {
    const isOurs = random() < 0.4;
    // A folder can take another's name only while that one is gone. Moving something to its own
    // place ends here too, as it is there already.
    if (!isThere(rel) || isThere(to) || !isThere(dirname(to))) return;
    steps.push(`${isOurs ? 'we' : 'others'} move ${rel} to ${to}`);
    if (isOurs) await store.relocate(rel, to);
    else renameSync(at(rel), at(to));
  }
  async function remove(rel: string): Promise<void> {
    if (!isThere(rel)) return;
    steps.push(`we delete ${rel}`);
    await store.trash(rel);
  }
  const listed = () =>
    FOLDERS.filter(isThere).flatMap((folder) => readdirSync(at(folder)).map((name) => `${folder}/${name}`));
  const somewhere = () => `${pick(FOLDERS)}/${pick(NAMES)}`;

  for (let step = 0; step < 25 && wrong.length === 0; step++) {
    const page = pick(listed());
    const what = random();
    // Without any page, as at the first step, one is made whatever was drawn.
    if (what < 0.2 || !page) {
      const rel = somewhere();
      if (isThere(rel)) continue;
      steps.push(`we make ${rel}, page ${++pages}`);
      await store.createFile(dirname(rel), rel.slice(2), { content: `page${pages} ` });
      await look(rel, random() < 0.7);
    } else if (what < 0.4) {
      steps.push(`we look at ${page}`);
      await look(page, random() < 0.7);
    } else if (what < 0.6) await move(page, somewhere());
    else if (what < 0.75) await move(pick(FOLDERS), pick(FOLDERS));
    else if (what < 0.8) {
      steps.push(`others write in ${page}`);
      // The text begins with the word and a space, so `page3 more` is still page3.
      appendFileSync(at(page), 'more');
    } else if (what < 0.84) {
      const to = somewhere();
      // A page is replaced in place only where `said` has its word at this very path; otherwise it
      // moves away and a new one takes its name.
      const before = readFileSync(at(page), 'utf8');
      // One that is moved and replaced before anybody looks is known by nothing.
      const isNew = random() < 0.6 || said.get(page) !== before.split(' ')[0];
      if (isNew && (isThere(to) || !isThere(dirname(to)))) continue;
      const text = isNew ? `page${++pages} ` : `${before}more`;
      steps.push(
        isNew ? `others move ${page} to ${to}, and put page ${pages} there` : `others replace ${page}`,
      );
      writeFileSync(at('next'), text);
      // Has to come before the next rename, which would else overwrite the old page.
      if (isNew) renameSync(at(page), at(to));
      renameSync(at('next'), at(page));
      if (!isNew) await look(page, false);
    } else if (what < 0.92) await remove(random() < 0.6 ? page : pick(FOLDERS));
    else if (what < 0.97 && trash.length > 0) {
      // Out of the list even if its place proves taken below: then it stays in the trash for good.
      const { path, rel } = trash.splice(Math.floor(random() * trash.length), 1)[0]!;
      const to = random() < 0.5 ? rel : rel.includes('/') ? somewhere() : pick(FOLDERS);
      if (isThere(to) || !isThere(dirname(to))) continue;
      steps.push(`${rel} comes back as ${to}`);
      renameSync(path, at(to));
    } else {
      steps.push('the program starts anew');
      await store.allWhole();
      // `said`, `commented`, `kept` and the trash outlive the store, so the new one is held to
      // what the earlier one was told.
      store = open();
    }
  }
  // Without comments, looking adds nothing, so one page's check can't alter the next one's.
  if (wrong.length === 0) for (const page of listed()) await look(page, false);
  await store.allWhole();
  rmSync(home, { recursive: true });
  return { wrong, steps };
}

function numbersOf(seed: number): () => number {
  let state = (seed * 2654435761) % 2 ** 32;
  return () => {
    // The product stays below 2 ** 53, so no digit is rounded away. The state stays below 2 ** 32,
    // so the result is under 1 and `pick` never reaches past the end.
    state = (state * 1664525 + 1013904223) % 2 ** 32;
    return state / 2 ** 32;
  };
}
