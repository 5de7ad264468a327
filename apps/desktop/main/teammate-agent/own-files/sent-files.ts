// What the person has sent: which file, to whom, and what has become of it here. While they want it, the bytes themselves are
// kept for a while, so that they can look at just what went.
import { randomUUID } from 'node:crypto';
import { constants } from 'node:fs';
import { access, copyFile, mkdir, readdir, rm, stat } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import type { MineAnswers } from '#shared/shell/mine-verbs.ts';
import { isId } from '#shared/teammate/patterns.ts';
import type { SentFile, SentState } from '#shared/teammate/records/own-sends.ts';
import type { AgentCore } from '../agent-core.ts';
import { AgentError } from '../agent-error.ts';
import { hashOf } from '../hash-of.ts';
import { isLeftAlone } from '../receiving/what-runs.ts';
import { placeOf } from './open-file.ts';

export interface SentFiles {
  state(): SentState;
  set(patch: Partial<SentState>): Promise<SentState>;
  /** The newest last. */
  prints(): readonly SentPrint[];
  /** The bytes that went; null when they weren't kept. */
  copyOf(print: SentPrint): Promise<string | null>;
}

/**
 * `path` is where the file lay when it was sent and isn't updated later, so looks at it compare
 * the hash too.
 */
export interface SentPrint {
  id: string;
  ref: string;
  path: string;
  name: string;
  sha256: string;
  /** Of what went in its place, such as a copy with covered numbers. */
  went?: string;
  toUserId: string;
  toName: string;
  at: string;
}

const KEPT_MS = 30 * 24 * 3600_000;
const MOST_PRINTS = 2000;

export async function openSentFiles(core: AgentCore): Promise<SentFiles> {
  const { store, log } = core;
  const kept = await store<SentState & { prints: SentPrint[] }>('sent-files', { on: false, prints: [] });
  const copies = () => core.folder('sent-copies');
  // Each print has a folder named by its id, so sends of files with the same name don't overwrite
  // each other, and a copy keeps its name.
  const placeFor = async ({ id, name }: SentPrint) => join(await copies(), id, name);

  /** The file may have been changed since it went: then what went is gone. */
  async function keepCopy(print: SentPrint, went: { path: string; sha256: string }): Promise<void> {
    const place = await placeFor(print);
    await mkdir(dirname(place), { recursive: true, mode: 0o700 });
    await copyFile(went.path, place, constants.COPYFILE_FICLONE);
    // The copy is hashed, not the source, so a change during the copying is caught too. The
    // print's whole folder goes, and `copyOf` then answers null.
    if ((await hashOf(place)) !== went.sha256) await rm(dirname(place), { recursive: true, force: true });
  }

  async function forgetOld(): Promise<void> {
    const folder = await copies();
    for (const name of await readdir(folder)) {
      const place = join(folder, name);
      // The age is that of the print's folder, whose time was set when the copy was put into it.
      // The print itself stays in the list.
      if (Date.now() - (await stat(place)).mtimeMs > KEPT_MS) await rm(place, { recursive: true, force: true });
    }
  }

  core.afterSend.add(async ({ ask, ref, path, name, sha256, instead }) => {
    const { userId: toUserId, displayName: toName } = ask.requester;
    const at = new Date().toISOString();
    const file = { ref, path, name, sha256, ...(instead && { went: instead.sha256 }) };
    const print: SentPrint = { id: randomUUID(), ...file, toUserId, toName, at };
    const { prints } = kept.value;
    prints.push(print);
    // Below the limit the count is negative and `splice` removes nothing; with 2001 prints it
    // removes 1, the oldest. A dropped print's copy stays until `forgetOld` finds it too old.
    prints.splice(0, prints.length - MOST_PRINTS);
    await kept.keep();
    // The print is stored first, so a copy that fails still leaves the send on record.
    if (kept.value.on) await keepCopy(print, instead ?? print);
    await forgetOld();
  });
  forgetOld().catch(() => log.warn('[mine] old copies not removed', {}));

  return {
    state: () => ({ on: kept.value.on }),
    async set({ on }) {
      if (typeof on === 'boolean') kept.value.on = on;
      await kept.keep();
      // Turning it off removes the kept bytes at once, while the prints stay. A patch without a
      // boolean leaves the setting as it was.
      if (!kept.value.on) await rm(await copies(), { recursive: true, force: true });
      return { on: kept.value.on };
    },
    prints: () => kept.value.prints,
    async copyOf(print) {
      const place = await placeFor(print);
      return access(place).then(
        () => place,
        () => null,
      );
    },
  };
}

type SentVerb = 'sent.state' | 'sent.set' | 'sent.find' | 'sent.open' | 'sent.versions';

export function sentFileVerbs({ ownFiles, search, desk }: AgentCore): MineAnswers<SentVerb> {
  const { sent } = ownFiles;

  // Looks for the file in three steps and stops at the first that answers: at its `ref`, where
  // other bytes mean "changed" and no copy is sought; among copies with the same hash, as "moved";
  // then at the old path, as "same" or "gone".
  async function factsOf(print: SentPrint): Promise<SentFile> {
    const { id, ref, name, at: sentAt, toName: to, sha256 } = print;
    const kept = (await sent.copyOf(print)) !== null;
    const versions = versionsOf(print).length;
    const facts = { id, ref, name, sentAt, to, kept, versions, ...(print.went && { isOther: true as const }) };
    const here = await ownFiles.read(ref).catch(() => null);
    if (here) return { ...facts, status: (await here.sha256()) === sha256 ? 'same' : 'changed' };
    for (const copy of await search.own.copies(sha256)) {
      const moved = await ownFiles.read(copy.ref).catch(() => null);
      // The search may know an older state than the disk has, so a copy counts only if its hash
      // still matches.
      if (!moved || (await moved.sha256()) !== sha256) continue;
      const now = { nowName: moved.name, nowFolder: placeOf(moved.path, desk.home) };
      return { ...facts, ref: copy.ref, status: 'moved', ...now };
    }
    // A look elsewhere has found it where the person's own search doesn't look.
    return { ...facts, status: (await isStillThere(print)) ? 'same' : 'gone' };
  }

  async function isStillThere({ path, sha256 }: SentPrint): Promise<boolean> {
    return (await hashOf(path).catch(() => null)) === sha256;
  }

  /** The last send of each state of the file, the newest first. */
  function versionsOf({ path }: SentPrint): SentPrint[] {
    const sends = sent.prints().filter((one) => one.path === path);
    // Setting a key again replaces the print but keeps the key's first place in the `Map`, hence
    // the sort. Sends of states A, B and A again leave the third send, then the second. The times
    // are ISO strings in UTC, which sort as text.
    return [...new Map(sends.map((one) => [one.went ?? one.sha256, one])).values()].sort((a, b) =>
      b.at.localeCompare(a.at),
    );
  }

  return {
    'sent.state': () => sent.state(),
    'sent.set': (patch) => sent.set(Object(patch)),
    async 'sent.find'(ask) {
      const prints = sent.prints();
      const found = typeof ask === 'string' ? await search.own.sentBefore(ask, prints) : null;
      if (!found) return null;
      const byId = new Map(prints.map((print) => [print.id, print]));
      return Promise.all(found.map((id) => factsOf(byId.get(id)!)));
    },
    async 'sent.versions'(id) {
      const print = sent.prints().find((one) => one.id === id);
      if (!print) throw new AgentError('FILE_GONE', 404);
      const facts = await Promise.all(versionsOf(print).map(factsOf));
      return facts.map(({ id: one, sentAt, to, kept, status, isOther }) => {
        // An unchanged file stands for what went only when nothing else went in its place;
        // otherwise the version is here only as a kept copy.
        const isSame = !isOther && (status === 'same' || status === 'moved');
        return { id: one, sentAt, to, isHere: kept || isSame };
      });
    },
    async 'sent.open'(id) {
      const print = isId(id) ? sent.prints().find((one) => one.id === id) : undefined;
      const copy = print && (await sent.copyOf(print));
      const now = print && !copy ? await factsOf(print) : null;
      // The file itself never stands for its covered copy.
      const isSame = !now?.isOther && (now?.status === 'same' || now?.status === 'moved');
      const known = isSame ? await search.own.pathOf(now.ref) : null;
      // The kept copy comes first, then the path that the search knows, then the path of the send,
      // which is hashed once more before it is used.
      const path = copy ?? known ?? (isSame && (await isStillThere(print!)) ? print!.path : null);
      if (!path) throw new AgentError('FILE_GONE', 404);
      // Names that `isLeftAlone` picks are shown in their folder and not opened.
      await (isLeftAlone(print!.name) ? desk.showInFolder(path) : desk.open(path));
    },
  };
}
