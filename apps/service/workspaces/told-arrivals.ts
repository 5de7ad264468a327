// Whoever works in a workspace sees what others bring into it. A folder that is uploaded comes as many files, of which each window
// needn't hear one by one.
import { segmentsOf } from '#shared/files/drive-path.ts';

/** Tells of the first item in a top folder at once, and of those that follow within `quietMs` by naming the last one. */
export function tellingOfArrivals(
  tell: (filePath: string) => void,
  quietMs = 1000,
): (filePath: string) => void {
  /** By top folder, what has come since it was last told of. */
  const latest = new Map<string, string | null>();
  const arrived = (filePath: string): void => {
    const top = segmentsOf(filePath).slice(0, 2).join('/');
    if (latest.has(top)) {
      latest.set(top, filePath);
      return;
    }
    latest.set(top, null);
    tell(filePath);
    setTimeout(() => {
      const last = latest.get(top);
      latest.delete(top);
      if (last) arrived(last);
    }, quietMs).unref();
  };
  return arrived;
}
