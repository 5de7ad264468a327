import { realpath } from 'node:fs/promises';
import { contains, normalizeRulePath } from '#shared/teammate/rules/rule-path.ts';

/** No link on the way leads out of the folder. */
export async function liesIn(path: string, folder: string): Promise<boolean> {
  try {
    const [file, root] = await Promise.all([realpath(path), realpath(folder)]);
    return contains(normalizeRulePath(root), normalizeRulePath(file));
  } catch {
    return false;
  }
}
