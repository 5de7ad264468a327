// Where a file lies in a package. Whatever is checked here can be placed below any folder.
import { nameProblem } from '#shared/files/local-key.ts';

/** Whether a path stays below the folder under which it is placed, on every computer. */
export function safePackagePath(path: unknown): path is string {
  return (
    typeof path === 'string' &&
    path.length <= PATH_MAX &&
    path.split('/').every((segment) => nameProblem(segment) === null)
  );
}

/** A name's length has two bytes, and a character up to three. */
const PATH_MAX = 21_000;
