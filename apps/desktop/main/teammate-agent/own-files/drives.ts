// The drives that are plugged into the computer. A new one is offered to be searched; what is known of its files stays when it
// is pulled out, and they can be had again once it is back.
import { setTimeout } from 'node:timers/promises';
import type { FilePlace } from '#shared/asks/records/find-row.ts';
import { errCode } from '#shared/crypto/err-code.ts';
import type { DriveAnswer, DriveFacts, DriveReading } from '#shared/teammate/records/drive-facts.ts';
import { contains } from '#shared/teammate/rules/rule-path.ts';
import { Hearers } from '../../../platform/hearers.ts';
import type { Off } from '../../../platform/host.ts';
import type { AgentCore } from '../agent-core.ts';
import { TimeLeft } from '../search/reading/time-left.ts';
import type { OwnFolders } from './own-folders.ts';

export interface MountedDrive {
  path: string;
  name: string;
  /** A camera's card, not a disk. */
  card: boolean;
  encrypted: boolean;
}

export interface OwnDrives {
  /** For an answer of the search. Those that came back are told once. */
  facts(): DriveFacts | undefined;
  /** To the drive that `facts` has offered. */
  answer(answer: DriveAnswer): Promise<void>;
  /** Null for the computer's own disk. */
  placeOf(path: string): FilePlace | null;
  /** A searched drive was plugged in or pulled out, or there is a new one. */
  onChange(hear: () => void): Off;
  look(): Promise<void>;
}

/** What the person has said of their drives; those that are searched, by their folders. */
interface Kept {
  searched: Pick<MountedDrive, 'path' | 'name'>[];
  never: string[];
  always: { cards: boolean; disks: boolean };
}

const LOOK_MS = 5000;
const FIRST_LOOK_MS = 2000;
/** Whoever leaves a drive locked doesn't want to hear of it with each search. */
const LOCKED_MS = 3 * 60_000;

export async function openDrives(core: AgentCore, folders: OwnFolders): Promise<OwnDrives> {
  const kept = await core.store<Kept>('own-drives', {
    searched: [],
    never: [],
    always: { cards: false, disks: false },
  });
  const changed = new Hearers<[]>();
  const timesLeft = new Map<string, TimeLeft>();
  /** Put off until they are plugged in again. */
  const later = new Set<string>();
  let mounted: readonly MountedDrive[] = [];
  let back: string[] = [];
  let offered: MountedDrive | null = null;
  let isStarted = false;
  /** The locked ones, and since when they are plugged in. */
  let locked = new Map<string, number>();

  const isHere = (path: string) => mounted.some((drive) => drive.path === path);
  const isSearched = (path: string) => folders.list().some((folder) => contains(folder.path, path));
  const driveOf = (path: string) =>
    kept.value.searched.find((drive) => contains(drive.path, path)) ??
    mounted.find((drive) => contains(drive.path, path));

  async function search(drive: MountedDrive): Promise<void> {
    const { path, name } = drive;
    const others = kept.value.searched.filter((one) => one.path !== path);
    kept.value.searched = [...others, { path, name }];
    await kept.keep();
    await folders.add(path);
  }

  async function look(): Promise<void> {
    const now = (await core.desk.drives?.()) ?? [];
    const stillLocked = (await core.desk.lockedDrives?.().catch(() => [])) ?? [];
    locked = new Map(stillLocked.map((name) => [name, locked.get(name) ?? Date.now()]));
    const came = now.filter(({ path }) => !isHere(path));
    const went = mounted.filter(({ path }) => !now.some((one) => one.path === path));
    mounted = now;
    for (const { path } of went) later.delete(path);
    if (offered && !isHere(offered.path)) offered = null;
    const { always, searched } = kept.value;
    for (const drive of came) {
      // A folder on it may have been added by itself.
      if (folders.list().some(({ path }) => contains(drive.path, path))) {
        if (!searched.some(({ path }) => path === drive.path)) {
          kept.value.searched = [...kept.value.searched, { path: drive.path, name: drive.name }];
          await kept.keep();
        }
        if (isStarted) back.push(drive.name);
      } else if (drive.card ? always.cards : always.disks) {
        await search(drive).catch((error) =>
          core.log.warn('[mine] a drive is not searched', { code: errCode(error) }),
        );
      }
    }
    back = back.filter((name) => now.some((drive) => drive.name === name));
    if (came.length === 0 && went.length === 0 && isStarted) return;
    folders.noteAway((path) => {
      const drive = driveOf(path);
      return drive && !isHere(drive.path) ? drive.name : undefined;
    });
    changed.tell();
  }

  function offers(): MountedDrive[] {
    // One that was searched, and is no more, was taken out by the person.
    const { never, searched } = kept.value;
    const known = new Set([...never, ...later, ...searched.map(({ path }) => path)]);
    return mounted.filter(({ path }) => !known.has(path) && !isSearched(path));
  }

  function readings(): DriveReading[] {
    return folders.list().flatMap(({ path, indexing, indexed, total }) => {
      const drive = driveOf(path);
      if (!drive || !isHere(drive.path) || !indexing || total === 0) {
        timesLeft.delete(path);
        return [];
      }
      const timeLeft = timesLeft.get(path) ?? new TimeLeft();
      timesLeft.set(path, timeLeft);
      const leftMs = timeLeft.of(indexed, total);
      const pct = Math.floor((indexed / total) * 100);
      return [{ drive: drive.name, pct, ...(leftMs !== undefined && { leftMin: Math.ceil(leftMs / 60_000) }) }];
    });
  }

  // A drive that answers nothing holds up nobody.
  await Promise.race([look(), setTimeout(FIRST_LOOK_MS, undefined, { ref: false })]);
  isStarted = true;
  const timer = setInterval(() => void look().catch(() => {}), LOOK_MS).unref();
  core.ended.addEventListener('abort', () => clearInterval(timer));

  return {
    look,
    onChange: (hear) => changed.add(hear),
    placeOf(path) {
      const drive = driveOf(path);
      return drive ? { drive: drive.name, ...(!isHere(drive.path) && { away: true }) } : null;
    },
    facts() {
      const open = offers();
      // The same one as long as it isn't answered: its answer names no drive.
      offered = open.find(({ path }) => path === offered?.path) ?? open[0] ?? null;
      const reading = readings();
      const news = [...locked].flatMap(([name, since]) => (Date.now() - since < LOCKED_MS ? [name] : []));
      const facts: DriveFacts = {
        ...(offered && {
          offer: { name: offered.name, card: offered.card, encrypted: offered.encrypted },
          more: open.length - 1,
        }),
        ...(back.length > 0 && { back }),
        ...(news.length > 0 && { locked: news }),
        ...(reading.length > 0 && { reading }),
      };
      back = [];
      return Object.keys(facts).length > 0 ? facts : undefined;
    },
    async answer(answer) {
      const drive = offered;
      if (!drive || !isHere(drive.path)) return;
      offered = null;
      const { value } = kept;
      if (answer === 'later') later.add(drive.path);
      else if (answer === 'never') value.never = [...value.never, drive.path];
      else if (answer === 'always') value.always = { ...value.always, [drive.card ? 'cards' : 'disks']: true };
      if (answer === 'never') await kept.keep();
      if (answer === 'search') await search(drive);
      if (answer !== 'always') return;
      await kept.keep();
      // Those that wait behind it are meant, too.
      for (const one of [drive, ...offers().filter(({ card }) => card === drive.card)]) await search(one);
    },
  };
}
