// Whether a page holds what somebody else has written. Its scripts are then strangers', and what it says may be meant for them. That is
// noted when the page comes, when somebody else first writes in it, or when it first loads a script of theirs, and so are the files that
// belong to it: those that came along, or that it has shown until then. The notes go wherever the page goes, and into all that is made of
// it. Nothing that stands in a page makes a file its own.
import { hash, randomUUID } from 'node:crypto';
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { afterMove, isHtmlName, isInside } from '#shared/files/drive-path.ts';
import { parentRel } from '#shared/files/local-key.ts';
import type { LocalStore } from '../workspace/local-store.ts';
import { ALL_IN, TOGETHER } from '../workspace/page-versions.ts';
import { digestOf, digestsOf } from './digests.ts';
import { firstSight, whatCame } from './first-sight.ts';
import { liesAround } from './lies-around.ts';
import { isPageOrText, isScript, quotedIn, shownIn } from './named-files.ts';
import { type ShareRecord, ShareRecords } from './records.ts';
import { runsAsMarkup } from './runs-as-markup.ts';

/** The folder in which copies land. It stays a stranger's, also when nothing is known of its share any more. */
export const COPIES = 'Private copies';

/** Of what has come as a file, such as out of a mail: anybody may have written it. */
const AS_A_FILE = 'file';
/** Of what somebody else has written, with a word that those pages have which came together. */
const STRANGERS = 'from others ';
/** Of what a colleague has written, with their id. */
const BY = 'by ';
/**
 * Of a page in which somebody else has written who was given nothing of what lies around it. What was noted before doesn't count any more, and
 * no folders do: it has single files.
 */
const ALONE = 'alone';
/** Of a folder at the workspace's top: somebody else has written a script in there. */
const SCRIPTS_IN = 'scripts of others';

/** It came from somebody, or others may change it and send it back. `known`: the shares, where somebody has read them already. */
export async function isWrittenByOthers(
  store: LocalStore,
  rel: string,
  known?: readonly ShareRecord[],
): Promise<boolean> {
  const shares = known ?? (await new ShareRecords(store).all());
  const isOthersAt = async (place: string): Promise<boolean> => {
    const isOthers = ({ itemRel, side, recipients, movedPages = {} }: ShareRecord) =>
      [itemRel, ...Object.values(movedPages)].some((item) => isInside(place, item)) &&
      (side === 'received' || recipients.some(({ role }) => role === 'edit'));
    return isInside(place, COPIES) || shares.some(isOthers) || hasCome(store, place, shares);
  };
  return (await Promise.all(placesOf(store, rel).map(isOthersAt))).includes(true);
}

/** What tells whose a page is may still be on its way to where that is now. */
function placesOf(store: LocalStore, rel: string): string[] {
  const move = store.begunMoves.around(rel);
  return move && isInside(rel, move.to) ? [afterMove(rel, move.to, move.from), rel] : [rel];
}

/** Whether somebody has written in a page who was given nothing of what lies around it: then neither is the page. */
export async function isAlone(store: LocalStore, page: string): Promise<boolean> {
  const notes = await Promise.all(placesOf(store, page).map((place) => store.versions.origin(place)));
  return notes.flat().includes(ALONE);
}

/**
 * The same of a page that opens, or whether a script of somebody else may come to run in it: what hears the room is settled before it loads
 * any, and by then nobody knows what it will load. That lies in the same folder at the workspace's top.
 */
export async function mayRunOthers(store: LocalStore, page: string): Promise<boolean> {
  if (await isWrittenByOthers(store, page)) return true;
  const top = topFolder(page);
  return top !== '' && (await store.versions.origin(top)).includes(SCRIPTS_IN);
}

function topFolder(rel: string): string {
  return rel.slice(0, Math.max(0, rel.indexOf('/')));
}

/** The item that a page of somebody else came with; null for the person's own. */
export function itemReceivedAt(shares: readonly ShareRecord[], rel: string): string | null {
  const received = shares.find(({ side, itemRel }) => side === 'received' && isInside(rel, itemRel));
  return received?.itemRel ?? (isInside(rel, COPIES) ? parentRel(rel) : null);
}

/** Whether somebody has sent the page, or the one that it was made of. */
export async function hasCome(
  store: LocalStore,
  page: string,
  shares?: readonly ShareRecord[],
): Promise<boolean> {
  return isStrangers(await originOf(store, page, shares));
}

/** It was uploaded, perhaps by whoever has written it. */
export async function mayBeOwn(store: LocalStore, page: string): Promise<boolean> {
  const origin = await originOf(store, page);
  return origin.includes(AS_A_FILE) && !hasAuthors(origin);
}

/** What is noted of where the page came from. What has come as a file like any other is looked at here for the first time. */
export async function originOf(
  store: LocalStore,
  page: string,
  shares?: readonly ShareRecord[],
): Promise<string[]> {
  const noted = await store.versions.origin(page);
  const [first, ...more] = noted.filter((note) => !note.startsWith(BY));
  // Earlier versions of the program noted no more of an upload, and showed all that it names.
  if (first === AS_A_FILE && more.length === 0) await noteFiles(store, page, await shownIn(store, page));
  else if (isStrangers(noted)) return noted;
  else {
    const came = await firstSight(store, page, shares ?? (await new ShareRecords(store).all()));
    if (!came.length) return noted;
    await store.versions.noteOrigin(page, [newNote(), ...came]);
  }
  return store.versions.origin(page);
}

/** These pages have come together from somebody else, with all that lies in `item`. */
export async function noteStrangers(store: LocalStore, pages: readonly string[], item?: string): Promise<void> {
  const note = newNote();
  // All of them first: a film takes long to be read.
  await store.versions.noteOrigins(pages, [note]);
  if (item !== undefined) for (const page of pages) await noteShown(store, page, item);
}

/** `arrival` names what has come as files at once, such as a site with its folders: each of its pages gets all of that. */
export async function noteUpload(
  store: LocalStore,
  file: string,
  arrival?: string,
  isOwn = false,
): Promise<void> {
  const note = TOGETHER + (arrival ?? randomUUID());
  if (arrival !== undefined && !(await isTogether([note], { store, rel: file }))) {
    await store.versions.noteOrigin(file, [note]);
    // What is put into a folder that has come along belongs to them, too.
    const folder = parentRel(file);
    if (folder && (await holdsOnly(store, folder, note))) await store.versions.noteOrigin(folder, [note]);
  }
  if (isPageOrText(file) && !isOwn) await store.versions.noteOrigin(file, [AS_A_FILE, note]);
}

async function holdsOnly(store: LocalStore, folder: string, note: string): Promise<boolean> {
  const isOther = async (rel: string) => !(await store.versions.origin(rel)).includes(note);
  const known = others.get(store) ?? others.set(store, new Map()).get(store)!;
  const last = known.get(folder);
  if (last && existsSync(join(store.root, last)) && (await isOther(last))) return false;
  for (const { path } of await store.list(folder, 1)) {
    const rel = store.relOf(path);
    if (!(await isOther(rel))) continue;
    known.set(folder, rel);
    return false;
  }
  return true;
}

/** Of folders into which something was uploaded, what else was found there: hundreds of photos come one by one. */
const others = new WeakMap<LocalStore, Map<string, string>>();

/**
 * Somebody else is about to write in a page that stands here, or has it written by what they send: its scripts are theirs from then on. What
 * it has shown until now goes on showing. Of a file that they have just made, `isNew`, nobody has chosen what it shows. `within` is what they
 * have anyway: a folder belongs to the page, too, and where it is the page itself, what lies around that does so no more.
 */
export async function noteOtherWriter(
  store: LocalStore,
  file: string,
  { isNew = false, within }: { isNew?: boolean; within?: string | undefined } = {},
): Promise<void> {
  if (within === file) return leaveAlone(store, file, { isNew });
  const origin = await originOf(store, file);
  if (hasAuthors(origin)) return;
  const shown = isNew || isStrangers(origin) ? [] : await shownByOwn(store, file);
  await giveAway(store, file, shown, within ? [await noteOfFolder(store, within)] : []);
}

/** From now on the page has what it, or its own scripts, have named until now, as far as it had that, and `more` by its notes. */
async function leaveAlone(
  store: LocalStore,
  page: string,
  { isNew = false, more = [] }: { isNew?: boolean; more?: readonly string[] },
): Promise<void> {
  const origin = await originOf(store, page);
  if (origin.includes(ALONE)) return;
  const had: string[] = [];
  for (const file of isNew ? [] : await namedByOwn(store, page))
    if (!isStrangers(origin) || liesAround(page, file) || (await belongsTo(origin, { store, rel: file })))
      had.push(file);
  await giveAway(store, page, had, more, [ALONE]);
}

/** By a note at the file, or by what it holds. */
async function belongsTo(origin: readonly string[], file: Place): Promise<boolean> {
  if (await isTogether(origin, file)) return true;
  return origin.includes(await digestOf(file.store, file.rel).catch(() => ''));
}

/** Of the notes of a page, those by which files belong to it now. */
export function stillCounting(origin: readonly string[]): readonly string[] {
  return origin.slice(Math.max(0, origin.indexOf(ALONE)));
}

/**
 * The same of somebody who works in the workspace: what they write is like the person's own. `within` is what was shared with
 * them beside that, such as a private folder.
 */
export async function noteColleague(
  store: LocalStore,
  file: string,
  person: string,
  within?: string,
): Promise<void> {
  if (!store.isClosedTo || !isPageOrText(file) || !(await store.fileAt(file).catch(() => null))) return;
  const note = BY + person;
  if ((await store.versions.origin(file)).includes(note)) return;
  await store.versions.noteOrigin(file, [note, ...(within ? [await noteOfFolder(store, within)] : [])]);
}

/** The ids of colleagues who have written in a page and don't see where it lies by now. */
export async function distantWriters(store: LocalStore, page: string): Promise<string[]> {
  return writersWithout(await store.versions.origin(page), { store, rel: page });
}

/** What such a page finds: what lies around it, and what they see as well. */
export async function seenByWriters(store: LocalStore, page: string): Promise<(file: string) => boolean> {
  const distant = await distantWriters(store, page);
  return (file) =>
    isInside(file, parentRel(page)) || !distant.some((person) => store.isClosedTo?.(person, file));
}

function writersWithout(origin: readonly string[], { store, rel }: Place): string[] {
  const writers = origin.filter((note) => note.startsWith(BY)).map((note) => note.slice(BY.length));
  return writers.filter((person) => store.isClosedTo?.(person, rel));
}

export interface Place {
  store: LocalStore;
  rel: string;
}

/**
 * To be awaited before a page gets a file: by whichever way it loads a script, that runs in it, and whoever has written that has the page from
 * then on. So does what runs in a text, as the page's own script may show that as markup. `isTheirs` says so of a file whose writers aren't
 * those of the page. Answers whether the page may find less from now on.
 */
export async function noteLoaded(page: Place, file: Place, isTheirs = false): Promise<boolean> {
  if (isHtmlName(file.rel) || !isPageOrText(file.rel)) return false;
  const shares = await new ShareRecords(file.store).all();
  const origin = await originOf(file.store, file.rel, shares);
  const isOthers = isTheirs || hasAuthors(origin) || itemReceivedAt(shares, file.rel) !== null;
  const colleagues = writersWithout(origin, page).map((person) => BY + person);
  if (!isOthers && colleagues.length === 0) return false;
  const comesAlone = origin.includes(ALONE);
  const isNoted = comesAlone ? isAlone(page.store, page.rel) : hasCome(page.store, page.rel);
  if ((await isNoted) || !(await mayRunIn(file))) return false;
  if (!isOthers) {
    await page.store.versions.noteOrigin(page.rel, colleagues);
    return true;
  }
  const itself = await noteTogether(file.store, [file.rel]);
  if (comesAlone) {
    await leaveAlone(page.store, page.rel, { more: [itself] });
    return true;
  }
  const shown = await shownByOwn(page.store, page.rel);
  const beside = origin.filter((note) => note.startsWith(ALL_IN));
  await giveAway(page.store, page.rel, shown, [...beside, itself]);
  return true;
}

async function mayRunIn({ store, rel }: Place): Promise<boolean> {
  // One that is too large to be read may hold anything.
  return isScript(rel) || store.read(rel).then(runsAsMarkup, () => true);
}

/** What somebody’s own page shows, and its styles do, as far as nobody else has written in these. */
async function shownByOwn(store: LocalStore, page: string): Promise<string[]> {
  const shown = new Set(await shownIn(store, page));
  // This also goes through what it adds.
  for (const file of shown)
    if (/\.css$/i.test(file) && !isStrangers(await store.versions.origin(file)))
      for (const one of await shownIn(store, file)) shown.add(one);
  return [...shown];
}

/** The same, and what its scripts load. */
async function namedByOwn(store: LocalStore, page: string): Promise<ReadonlySet<string>> {
  const named = new Set(await shownByOwn(store, page));
  const texts = new Set([page, ...[...named].filter(isScript)]);
  // This also goes through the scripts that it adds.
  for (const text of texts)
    for (const file of await quotedIn(store, page, text)) {
      named.add(file);
      if (isScript(file)) texts.add(file);
    }
  return named;
}

/** All at once: whoever asks in between would get half of it. */
async function giveAway(
  store: LocalStore,
  page: string,
  shown: readonly string[],
  more: readonly string[],
  first: readonly string[] = [],
): Promise<void> {
  if (isScript(page) && topFolder(page)) await store.versions.noteOrigin(topFolder(page), [SCRIPTS_IN]);
  const files = [await noteTogether(store, shown), ...(await digestsOf(store, shown))];
  await store.versions.noteOrigin(page, [...first, newNote(), ...files, ...more]);
}

/** Answers the note by which they belong to a page. */
async function noteTogether(store: LocalStore, files: readonly string[]): Promise<string> {
  const note = TOGETHER + randomUUID();
  const there: string[] = [];
  // Behind a link, or "in" another file, is none.
  for (const file of new Set(files)) if (await store.exists(file).catch(() => false)) there.push(file);
  await store.versions.noteOrigins(there, [note]);
  return note;
}

/** The same for all that lies in a folder. Many pages have that. */
async function noteOfFolder(store: LocalStore, folder: string): Promise<string> {
  const known = (await store.versions.origin(folder)).find((note) => note.startsWith(ALL_IN));
  const note = known ?? ALL_IN + randomUUID();
  if (!known) await store.versions.noteOrigin(folder, [note]);
  return note;
}

/** Whether a file belongs to the page with these notes by one that stands at it, or at a folder around it. */
export async function isTogether(origin: readonly string[], { store, rel }: Place): Promise<boolean> {
  const own = new Set(stillCounting(origin).filter((note) => note.startsWith(TOGETHER)));
  const isAmong = async (place: string) => (await store.versions.origin(place)).some((note) => own.has(note));
  if (origin.includes(ALONE)) return isAmong(rel);
  for (let place = rel; place && own.size; place = parentRel(place)) if (await isAmong(place)) return true;
  return false;
}

/** A page was written anew on its way here: whose it is, is known from what it said `before`. */
export async function noteIfCame(store: LocalStore, page: string, before: Uint8Array): Promise<void> {
  const digest = hash('sha256', before);
  const cameWith = await whatCame(store, await new ShareRecords(store).all());
  if (cameWith(digest)) await store.versions.noteOrigin(page, [newNote(), digest]);
}

const newNote = () => STRANGERS + randomUUID();
/** Somebody else has written it, and not only perhaps. */
const hasAuthors = (origin: readonly string[]) => origin.some((note) => note.startsWith(STRANGERS));
const isStrangers = (origin: readonly string[]) => origin.includes(AS_A_FILE) || hasAuthors(origin);

/** What lies in the item that a page came with belongs to it, and so do copies of what it shows of that. */
export async function noteShown(store: LocalStore, page: string, item: string): Promise<void> {
  const shown = (await shownIn(store, page)).filter((file) => isInside(file, item));
  const around = item === page ? [] : [await noteOfFolder(store, item)];
  await store.versions.noteOrigin(page, [...around, ...(await digestsOf(store, shown))]);
}

/** From now on these files belong to the page, wherever they are. Where it is the person's own, every file does. */
export async function noteFiles(store: LocalStore, page: string, files: readonly string[]): Promise<void> {
  const note = await noteTogether(store, files);
  await store.versions.noteOrigin(page, [note, ...(await digestsOf(store, files))]);
}

/** Whether two pages have come together. */
export async function cameTogether(store: LocalStore, page: string, other: string): Promise<boolean> {
  const origin = stillCounting(await originOf(store, page));
  return (await originOf(store, other)).some((note) => note.startsWith(STRANGERS) && origin.includes(note));
}

/**
 * Whether a page could be the one that lay elsewhere, and is gone there. What somebody has sent is none of the person's own, and within a
 * private copy none of another one.
 */
export async function mayHaveComeFrom(store: LocalStore, page: string, before: string): Promise<boolean> {
  const shares = await new ShareRecords(store).all();
  const received = itemReceivedAt(shares, page);
  if (received !== null) return isInside(before, received);
  if (!(await hasCome(store, page, shares))) return true;
  return itemReceivedAt(shares, before) !== null || hasCome(store, before, shares);
}
