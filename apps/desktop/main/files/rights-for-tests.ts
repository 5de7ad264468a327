// For tests of what the system keeps from a person. An administrator may everything, so they go on as "nobody", who must reach
// the temporary folder: on a machine within another one, the way there can be closed.
import { statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname } from 'node:path';

export const RIGHTS_HOLD = process.platform !== 'win32' && (process.getuid?.() !== 0 || isOpenToAll(tmpdir()));

function isOpenToAll(folder: string): boolean {
  const above = dirname(folder);
  return (statSync(folder).mode & 0o001) !== 0 && (above === folder || isOpenToAll(above));
}
