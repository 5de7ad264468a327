// A PDF whose private numbers the person has covered goes in place of the file itself: to the one ask for which it was made.
// It holds pictures of the pages and nothing else.
import { createHash } from 'node:crypto';
import { readdir, readFile, rm, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { type PicturePage, writePicturePdf } from '#shared/asks/blackout/picture-pdf.ts';
import { isId } from '#shared/teammate/patterns.ts';
import { atomicWrite, codeOf } from '../../files/atomic-write.ts';
import type { AgentCore } from '../agent-core.ts';
import { AgentError } from '../agent-error.ts';
import type { Verbs } from '../areas.ts';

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

/** Null when the file itself goes. */
export async function coveredCopy(
  core: AgentCore,
  targetId: string,
  ref: string,
): Promise<{ path: string; sizeBytes: number } | null> {
  const path = await pathOf(core, targetId, ref);
  try {
    return { path, sizeBytes: (await stat(path)).size };
  } catch (error) {
    // Whatever else is wrong, the file itself must not go in its place.
    if (codeOf(error) === 'ENOENT') return null;
    throw new AgentError('unreadable', 409);
  }
}

/** Once everything has gone. Those of asks that were never answered go, too, in time. */
export async function forgetCopies(core: AgentCore, targetId: string): Promise<void> {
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

    /** Fails with "BLACKOUT_LEAK" when the disk holds anything but the pictures. */
    async stage(argument): Promise<CoveredProof> {
      const path = await placeIn(core, argument);
      const pages = making?.path === path ? making.pages : [];
      making = null;
      if (!pages.length) throw new AgentError('BAD_PAGE', 400);
      const bytes = writePicturePdf(pages);
      await atomicWrite(path, bytes, { mode: 0o600 });
      if (!(await readFile(path)).equals(bytes)) {
        await rm(path, { force: true });
        throw new AgentError('BLACKOUT_LEAK', 500);
      }
      return { proof: 'read-back', pages: pages.length, bytes: bytes.length };
    },

    async drop(argument): Promise<void> {
      const path = await placeIn(core, argument);
      if (making?.path === path) making = null;
      await rm(path, { force: true });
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
