// Two sources of a page, line by line: what is new, what is gone, and long unchanged stretches folded away.
import { stripVolatileEditorAttrs } from '#shared/page/editor-marks.ts';

export type DiffLine = { type: 'same' | 'add' | 'remove'; line: string } | { type: 'gap'; count: number };

export function computeDiff(older: string, newer: string): DiffLine[] {
  const before = stripVolatileEditorAttrs(older).split('\n');
  const after = stripVolatileEditorAttrs(newer).split('\n');
  /** Where a line stands last in the older source: it is still to come as long as that is ahead. */
  const lastPlace = new Map(before.map((line, place) => [line, place]));
  const lines: DiffLine[] = [];
  let [old, now] = [0, 0];
  while (old < before.length || now < after.length) {
    const [was, is] = [before[old], after[now]];
    if (was !== undefined && was === is) {
      lines.push({ type: 'same', line: is });
      old++;
      now++;
    } else if (is !== undefined && (was === undefined || (lastPlace.get(is) ?? -1) < old)) {
      lines.push({ type: 'add', line: is });
      now++;
    } else {
      lines.push({ type: 'remove', line: was! });
      old++;
    }
  }
  return lines;
}

/** Keeps `context` unchanged lines around every change; each run of others becomes one gap. */
export function collapseContext(lines: readonly DiffLine[], context = 3): DiffLine[] {
  const isNear = new Uint8Array(lines.length);
  lines.forEach((line, place) => {
    if (line.type !== 'same') isNear.fill(1, Math.max(0, place - context), place + context + 1);
  });
  const folded: DiffLine[] = [];
  lines.forEach((line, place) => {
    const last = folded.at(-1);
    if (isNear[place]) folded.push(line);
    else if (last?.type === 'gap') last.count++;
    else folded.push({ type: 'gap', count: 1 });
  });
  return folded;
}
