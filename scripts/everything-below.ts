// For tests of what a service may know: all that its files say.
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';

export function everythingBelow(path: string): string {
  const files = readdirSync(path, { recursive: true, withFileTypes: true }).filter((entry) => entry.isFile());
  return files.map((entry) => readFileSync(join(entry.parentPath, entry.name), 'latin1')).join('\n');
}
