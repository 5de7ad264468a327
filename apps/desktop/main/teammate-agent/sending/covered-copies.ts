// A PDF whose private numbers the person has covered goes in place of the file itself: to the one ask for which it was made.
// It holds pictures of the pages and nothing else. As long as it waits, the file itself never goes for that ask.
import { createHash } from 'node:crypto';
import { readdir, readFile, rm, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { type PicturePage, writePicturePdf } from '#shared/asks/blackout/picture-pdf.ts';
import { isId } from '#shared/teammate/patterns.ts';
import { atomicWrite, codeOf } from '../../files/atomic-write.ts';
import type { AgentCore, KeptFile } from '../agent-core.ts';
import { AgentError } from '../agent-error.ts';
import type { Verbs } from '../areas.ts';
import { hashOf } from '../hash-of.ts';

/** Longer than any ask lives. */
const KEPT_MS = 30 * 24 * 3600_000;

/** What the window hands over for a page, one after another. */
export interface CoveredPage {
  targetId: string;
  ref: string;
  /** From 0: the first begins a copy. */
  at: number;
  /** In base64. */
  jpeg: string;
  widthPt: number;
  heightPt: number;
}

/** A copy was kept, and is on the disk as it was made. */
export interface CoveredProof {
  proof: 'read-back';
  pages: number;
  bytes: number;
}

/** One that waits for its ask. */
interface WaitingCopy {
  targetId: string;
  ref: string;
  /** Of the file whose pages it shows. */
  sha256: string;
  at: number;
}

interface WaitingCopies {
  copies: WaitingCopy[];
}

const lists = new WeakMap<AgentCore, Promise<KeptFile<WaitingCopies>>>();

function waitingCopies(core: AgentCore): Promise<KeptFile<WaitingCopies>> {
  let list = lists.get(core);
  if (!list) {
    list = core.store<WaitingCopies>('covered-copies', { copies: [] });
    lists.set(core, list);
    list.catch(() => lists.delete(core));
  }
  return list;
}

async function keepWaiting(core: AgentCore, isLeft: (copy: WaitingCopy) => boolean, more: WaitingCopy[] = []) {
  const list = await waitingCopies(core);
  const left = list.value.copies.filter(isLeft);
  if (left.length === list.value.copies.length && !more.length) return;
  list.value.copies = [...left, ...more];
  await list.keep();
}

/**
 * Null when the file itself goes: nothing waits for that ask, or what was hidden is gone from it. `ownSha256` is that of the file.
 * Fails when the copy that waits is gone, or shows pages that the file no longer has.
 */
export async function coveredCopy(
  core: AgentCore,
  targetId: string,
  {
    ref,
    path: own,
    isHarmless,
    isAboutPerson,
  }: { ref: string; path: string; isHarmless?: boolean; isAboutPerson?: boolean },
): Promise<{ path: string; sizeBytes: number; ownSha256: string } | null> {
  const path = await pathOf(core, targetId, ref);
  const { copies } = (await waitingCopies(core)).value;
  const waiting = copies.find((copy) => copy.targetId === targetId && copy.ref === ref);
  const facts = await stat(path).catch((error) => {
    // Whatever else is wrong, the file itself must not go in its place.
    if (codeOf(error) !== 'ENOENT') throw new AgentError('unreadable', 409);
    if (waiting) throw new AgentError('gone', 409);
    return null;
  });
  if (!facts) return null;
  const ownSha256 = await hashOf(own).catch(() => {
    throw new AgentError('unreadable', 409);
  });
  if (waiting && waiting.sha256 !== ownSha256) {
    // Nothing is left in it that was to be hidden.
    if (isHarmless && !isAboutPerson) return null;
    throw new AgentError('changed', 409);
  }
  return { path, sizeBytes: facts.size, ownSha256 };
}

/** Once everything has gone. Those of asks that were never answered go, too, in time. */
export async function forgetCopies(core: AgentCore, targetId: string): Promise<void> {
  await keepWaiting(core, (copy) => copy.targetId !== targetId && Date.now() - copy.at <= KEPT_MS);
  const folder = await core.folder('covered');
  for (const name of await readdir(folder)) {
    const path = join(folder, name);
    // Those of another ask that was sent at the same time go meanwhile.
    const facts = await stat(path).catch(() => null);
    const isOver = name.startsWith(`${targetId}.`) || (facts && Date.now() - facts.mtimeMs > KEPT_MS);
    if (isOver) await rm(path, { force: true });
  }
}

export function coveringVerbs(core: AgentCore): Verbs {
  let making: { path: string; pages: PicturePage[] } | null = null;

  return {
    async page(argument): Promise<void> {
      const { at, jpeg, widthPt, heightPt } = Object(argument) as CoveredPage;
      const path = await placeIn(core, argument);
      if (at === 0) making = { path, pages: [] };
      if (making?.path !== path || making.pages.length !== at || typeof jpeg !== 'string') {
        throw new AgentError('BAD_PAGE', 400);
      }
      making.pages.push({ jpeg: Buffer.from(jpeg, 'base64'), widthPt, heightPt });
    },

    /**
     * `sha256` is that of the file as the pages show it. Fails with "BLACKOUT_LEAK" when the disk holds anything but the
     * pictures.
     */
    async stage(argument): Promise<CoveredProof> {
      const path = await placeIn(core, argument);
      const pages = making?.path === path ? making.pages : [];
      making = null;
      if (!pages.length) throw new AgentError('BAD_PAGE', 400);
      const { targetId, ref, sha256 } = argument as { targetId: string; ref: string; sha256?: unknown };
      const file = await core.search.read(ref);
      if (!file) throw new AgentError('FILE_GONE', 404);
      const shown = typeof sha256 === 'string' ? sha256 : await file.sha256();
      const bytes = writePicturePdf(pages);
      await atomicWrite(path, bytes, { mode: 0o600 });
      if (!(await readFile(path)).equals(bytes)) {
        await rm(path, { force: true });
        throw new AgentError('BLACKOUT_LEAK', 500);
      }
      const isOther = (copy: WaitingCopy) => copy.targetId !== targetId || copy.ref !== ref;
      await keepWaiting(core, isOther, [{ targetId, ref, sha256: shown, at: Date.now() }]);
      return { proof: 'read-back', pages: pages.length, bytes: bytes.length };
    },

    async drop(argument): Promise<void> {
      const path = await placeIn(core, argument);
      if (making?.path === path) making = null;
      await rm(path, { force: true });
      const { targetId, ref } = argument as CoveredPage;
      await keepWaiting(core, (copy) => copy.targetId !== targetId || copy.ref !== ref);
    },
  };
}

async function placeIn(core: AgentCore, argument: unknown): Promise<string> {
  const { targetId, ref } = Object(argument) as Partial<CoveredPage>;
  if (!isId(targetId) || typeof ref !== 'string') throw new AgentError('BAD_REQUEST', 400);
  return pathOf(core, targetId, ref);
}

function pathOf(core: AgentCore, targetId: string, ref: string): Promise<string> {
  return placeForCopy(core, targetId, ref, 'pdf');
}

/** For what goes to one ask in place of a file; `forgetCopies` removes it. */
export async function placeForCopy(
  core: AgentCore,
  targetId: string,
  ref: string,
  ending: 'pdf' | 'html',
): Promise<string> {
  const name = createHash('sha256').update(ref).digest('hex');
  return join(await core.folder('covered'), `${targetId}.${name}.${ending}`);
}
