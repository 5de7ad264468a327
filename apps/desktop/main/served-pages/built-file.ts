// A file that was built, as a browser gets it from the desktop program and from a service alike.
import { stat } from 'node:fs/promises';
import { join } from 'node:path';
import type { LocalApiAnswer } from '../local-api/answers.ts';
import { fileAnswer } from '../local-api/file-answer.ts';

/** Null when there is no such file. Whoever asks has made sure that `path` leads to none outside the folder. */
export async function builtFileAnswer(
  folder: string,
  path: string,
  header: (name: string) => string | null,
): Promise<LocalApiAnswer | null> {
  const file = join(folder, ...path.split('/'));
  const facts = await stat(file).catch(() => null);
  if (!facts?.isFile()) return null;
  const answer = await fileAnswer({ path: file, name: path, facts }, header);
  // The names of what the build puts there change with its content.
  if (path.startsWith('assets/')) answer.headers['Cache-Control'] = 'max-age=31536000, immutable';
  delete answer.headers['Content-Security-Policy'];
  return answer;
}
