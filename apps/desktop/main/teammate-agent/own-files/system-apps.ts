// The programs that can open a kind of file, as a Linux desktop knows them.
import { execFile } from 'node:child_process';
import { readFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import type { FileApp } from '#shared/teammate/records/mine.ts';

export interface SystemApps {
  /** The usual one first. */
  forType(type: string): Promise<FileApp[]>;
  open(path: string, appId: string): Promise<void>;
}

const run = promisify(execFile);
/**
 * Picks only the ids out of what gio prints, so the sentences around them may be in any language.
 */
const ID = /[\w.+-]+\.desktop\b/g;
const TIMEOUT_MS = 5000;

export function systemApps(env: NodeJS.ProcessEnv = process.env): SystemApps {
  const { XDG_DATA_HOME, XDG_DATA_DIRS } = env;
  // An empty variable counts like an unset one, hence || and not ??. The person's own folder comes
  // first, so their entry wins over one of the same id for the whole system.
  const places = [
    XDG_DATA_HOME || join(homedir(), '.local/share'),
    ...(XDG_DATA_DIRS || '/usr/local/share:/usr/share').split(':').filter(Boolean),
  ].map((place) => join(place, 'applications'));

  // A file that can't be read counts as missing, and the next place is tried.
  async function entryOf(id: string): Promise<{ path: string; text: string } | null> {
    for (const place of places) {
      const path = join(place, id);
      const text = await readFile(path, 'utf8').catch(() => null);
      if (text !== null) return { path, text };
    }
    return null;
  }

  return {
    async forType(type) {
      const told = await run('gio', ['mime', type], { env, timeout: TIMEOUT_MS }).catch(() => null);
      // If gio is missing, fails or takes longer than five seconds, this is empty and so is the
      // answer. The set keeps the first position of an id: the default, printed first and again
      // among the registered ones, stays at index 0.
      const ids = [...new Set(told?.stdout.match(ID))];
      const apps = await Promise.all(
        ids.map(async (id, at): Promise<FileApp[]> => {
          // "Name[de]=" doesn't match, since the equals sign has to follow at once. A program
          // without an entry or a name gives an empty list, which flat() removes.
          const name = /^Name=(.+)$/m.exec((await entryOf(id))?.text ?? '')?.[1];
          return name ? [{ id, name: name.trim(), icon: null, isDefault: at === 0 }] : [];
        }),
      );
      return apps.flat();
    },
    async open(path, appId) {
      const entry = await entryOf(appId);
      if (!entry) throw new Error('No such program');
      await run('gio', ['launch', entry.path, path], { env, timeout: TIMEOUT_MS });
    },
  };
}
