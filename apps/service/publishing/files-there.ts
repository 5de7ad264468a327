// Which of the files that a page names are there. It may name hundreds of thousands that aren't.
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { setImmediate } from 'node:timers/promises';

const AT_ONCE = 1000;

/** `paths` lie below `root`. Everybody else is answered in between. */
export async function filesThere(root: string, paths: readonly string[]): Promise<string[]> {
  const there: string[] = [];
  for (let from = 0; from < paths.length; from += AT_ONCE) {
    if (from > 0) await setImmediate();
    there.push(...paths.slice(from, from + AT_ONCE).filter((path) => existsSync(join(root, path))));
  }
  return there;
}
