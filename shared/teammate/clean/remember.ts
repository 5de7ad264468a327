/*
 * Turns an unknown value into a folder hint, or into nothing when the name or root is missing or
 * matches `UNSAFE`.
 */
import { objectIn } from '../../values/given.ts';
import { UNSAFE } from '../patterns.ts';
import type { RememberHint } from '../records/offers.ts';
import { cutText } from './values.ts';

/** The folder that a rule could remember. */
export function sanitizeRemember(raw: unknown): RememberHint | undefined {
  const { folder, folderRoot, team, family, covered, adminOff } = objectIn(raw);
  const [name, root] = [cutText(folder, 120), cutText(folderRoot, 1024)];
  if (!name.trim() || !root || UNSAFE.test(name) || UNSAFE.test(root)) return undefined;
  return {
    folder: name,
    folderRoot: root,
    team: team === true,
    ...(isWord(family, /^[a-z\d-]{1,40}$/) && { family }),
    ...(isWord(covered, /^[\w:.-]{1,80}$/) && { covered }),
    ...(adminOff === true && { adminOff }),
  };
}

/**
 * The type comes first, since `test` would turn a number such as 12 into text and accept it.
 */
function isWord(value: unknown, form: RegExp): value is string {
  return typeof value === 'string' && form.test(value);
}
