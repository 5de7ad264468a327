// The area "share": hands found files to other programs of this computer.
import { randomUUID } from 'node:crypto';
import { constants } from 'node:fs';
import { copyFile, mkdir, readdir, rm, stat } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import type { HandOffAnswer, ShareRoad } from '#shared/shell/summon-bridge.ts';
import type { AgentCore } from '../agent-core.ts';
import { AgentError } from '../agent-error.ts';
import type { Verbs } from '../areas.ts';
import { shownName } from '../search/walk-folder.ts';
import { writeWholePage } from '../sending/whole-page.ts';

/** More than that, no mail takes. */
const MOST_MAILED = 20;
const MOST_COPIED = 500;
const SUBJECT_CHARS = 200;
/** Until then, the mail may still be a draft. */
const KEPT_MS = 30 * 24 * 3600_000;

/** They end a path, or a whole field of the mail, where all paths are handed over in one text. */
const PARTS_MAIL = /[',\\]/;

function mailedName(name: string): string {
  return name.replaceAll("'", '’').replace(/[,\\]/g, '');
}

export function shareVerbs(core: AgentCore): Verbs {
  const { desk, ownFiles } = core;

  async function pathsOf(refs: unknown, most: number): Promise<string[]> {
    if (!Array.isArray(refs) || refs.length === 0 || refs.length > most) throw new AgentError('BAD_SEND', 400);
    const files = await Promise.all(refs.map((ref) => ownFiles.read(ref)));
    return files.map((file) => {
      if (!file) throw new AgentError('FILE_GONE', 404);
      return file.path;
    });
  }

  /**
   * A page shows its pictures also to whoever gets nothing else: a copy that holds them is mailed. So is a copy of a file whose path
   * has one of those signs by which the system's tool tells all that it is given apart.
   */
  async function toMail(paths: readonly string[]): Promise<{ path: string; leftOut: string[] }[]> {
    const folder = await core.folder('mailed');
    for (const name of await readdir(folder)) {
      const place = join(folder, name);
      if (Date.now() - (await stat(place)).mtimeMs > KEPT_MS) await rm(place, { recursive: true, force: true });
    }
    return Promise.all(
      paths.map(async (path) => {
        const place = join(folder, randomUUID(), mailedName(shownName(path)));
        const page = await writeWholePage(core, { path, sha256: '' }, { place, isSeen: true });
        if (page) return { path: place, leftOut: page.leftOut };
        if (!PARTS_MAIL.test(path)) return { path, leftOut: [] };
        await mkdir(dirname(place), { recursive: true, mode: 0o700 });
        await copyFile(path, place, constants.COPYFILE_FICLONE);
        return { path: place, leftOut: [] };
      }),
    );
  }

  return {
    services: async (): Promise<ShareRoad[]> => ((await desk.share?.canMail()) ? ['mail'] : []),
    async 'hand-off'(given): Promise<HandOffAnswer> {
      const { via, refs, subject } = Object(given) as { via?: unknown; refs?: unknown; subject?: unknown };
      if (via !== 'mail' || !(await desk.share?.canMail())) return { ok: false };
      if (Array.isArray(refs) && refs.length > MOST_MAILED) return { ok: false, tooMany: MOST_MAILED };
      const about = typeof subject === 'string' ? subject.slice(0, SUBJECT_CHARS) : '';
      const paths = await pathsOf(refs, MOST_MAILED);
      const mailed = await toMail(paths);
      await desk.share!.mail(
        mailed.map(({ path }) => path),
        about,
      );
      const without = mailed.flatMap(({ leftOut }, at) =>
        leftOut.length > 0 ? [{ name: shownName(paths[at]!), files: leftOut }] : [],
      );
      return { ok: true, ...(without.length > 0 && { without }) };
    },
    async copy(refs): Promise<boolean> {
      return (await desk.share?.copy(await pathsOf(refs, MOST_COPIED))) ?? false;
    },
  };
}
