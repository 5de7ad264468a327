/** The lines of a grid where the browser has laid them out. Line 1 is the first, as in a style sheet. */

export interface GridGeometry {
  /** Pixels from the grid's first line: 0, then the end of each track. The gap behind a track belongs to the next one. */
  cols: number[];
  rows: number[];
  /** From one line to the next where the grid has no tracks yet; 0 without any tracks. */
  colPitch: number;
  rowPitch: number;
  colGap: number;
  rowGap: number;
}

export function gridLineOffsets(container: Element): GridGeometry {
  const own = getComputedStyle(container);
  const colGap = Number.parseFloat(own.columnGap) || 0;
  const rowGap = Number.parseFloat(own.rowGap) || 0;
  const [cols, colPitch] = linesOf(own.gridTemplateColumns, colGap);
  const [rows, rowPitch] = linesOf(own.gridTemplateRows, rowGap);
  return { cols, rows, colPitch, rowPitch, colGap, rowGap };
}

/** The line nearest to an offset, also one beyond the last track. */
export function nearestGridLine(lines: readonly number[], offset: number, pitch: number): number {
  const last = lines.at(-1);
  if (last === undefined) return 1;
  if (offset > last && pitch > 0) return lines.length + Math.round((offset - last) / pitch);
  let nearest = 0;
  for (const [i, line] of lines.entries())
    if (Math.abs(line - offset) < Math.abs(lines[nearest]! - offset)) nearest = i;
  return nearest + 1;
}

/** Where the first lines cross, in the window. */
export function gridOrigin(container: Element): { x: number; y: number } {
  const { left, top } = container.getBoundingClientRect();
  const own = getComputedStyle(container);
  const inset = (side: 'Left' | 'Top') =>
    (Number.parseFloat(own[`padding${side}`]) || 0) + (Number.parseFloat(own[`border${side}Width`]) || 0);
  return { x: left + inset('Left'), y: top + inset('Top') };
}

function linesOf(tracks: string, gap: number): [lines: number[], pitch: number] {
  const sizes = tracks.split(/\s+/).filter((track) => /^[\d.]+px$/.test(track));
  const lines = [0];
  let end = -gap;
  for (const size of sizes) {
    end += gap + Number.parseFloat(size);
    lines.push(end);
  }
  return [lines, sizes.length ? Number.parseFloat(sizes.at(-1)!) + gap : 0];
}
