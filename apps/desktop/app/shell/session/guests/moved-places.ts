// Where a guest's pages lie once the guest is an account: its name may have given the workspace another address. What was
// asked for before still knows the old one.
import type { SlugRename } from '../../../core/account/announcements.ts';

let renamed: readonly SlugRename[] = [];

/** The path as it is now. */
export function placeNow(path: string): string {
  return renamed.reduce((at, { oldSlug, newSlug }) => {
    return at === oldSlug || at.startsWith(`${oldSlug}/`) ? newSlug + at.slice(oldSlug.length) : at;
  }, path);
}

export function rememberRenames(renames: readonly SlugRename[]): void {
  renamed = [...renamed, ...renames];
}
