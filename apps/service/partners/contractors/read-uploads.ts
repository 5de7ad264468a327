// The files with which a contractor delivers a task.
import type { TaskFile } from '#shared/service/partners/contractors.ts';
import type { Person } from '../../accounts/people.ts';
import { refusal } from '../../serving/refusal.ts';
import type { KeptPaper, StoredFiles } from '../stored-files.ts';

const MOST_FILES = 30;

/** Those that are there already, and the person's own. What they are, the files themselves say. */
export function readUploads(
  person: Person,
  given: unknown,
  before: readonly TaskFile[],
  files: StoredFiles,
): TaskFile[] | Response {
  if (!Array.isArray(given) || given.length > MOST_FILES)
    return refusal(400, `A task has at most ${MOST_FILES} files.`);
  const keys = given.map((file) => Object(file).key as unknown);
  const known = keys.map((key) => before.find((file) => file.key === key) ?? taskFile(files.own(person, key)));
  return known.every((file) => file !== null)
    ? known
    : refusal(400, 'One of the files isn’t there any more: choose it again.');
}

export function taskFile(file: KeptPaper | null): TaskFile | null {
  if (!file) return null;
  const { key, name, type } = file;
  return { key, name, kind: type.startsWith('video/') ? 'video' : 'screenshot', contentType: type };
}
