// A folder gets another name while its build waits for somebody. Both names lead to what waits there: a window may not have heard of the new one.
import { afterMove, isInside } from '#shared/files/drive-path.ts';

export function keepUnderBothNames<T>(kept: Map<string, T>, from: string, to: string): void {
  for (const [path, value] of [...kept]) if (isInside(path, from)) kept.set(afterMove(path, from, to), value);
}
