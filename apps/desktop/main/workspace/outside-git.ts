// People keep their folders in git. What the program keeps in its hidden folder there is none of that: git would publish it, and
// going back to an earlier state would take away comments and answers that have come since.
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';

const told = new Set<string>();

/** For a hidden folder that is there. What somebody has written into its `.gitignore` stays. Never fails. */
export function keepOutsideGit(folder: string): void {
  if (told.has(folder)) return;
  try {
    writeFileSync(join(folder, '.gitignore'), '*\n', { flag: 'wx' });
  } catch {}
  told.add(folder);
}
