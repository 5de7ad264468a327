// How long each step takes from a key to its painted rows. Kept only where somebody measures: `localStorage["lx.latency"]`.

/** The marks of one keystroke, in milliseconds of the performance clock. */
export type Marks = Record<string, number>;

export interface ThumbMarks {
  key: string;
  mount: number;
  back?: number;
  got?: 0 | 1;
  hit?: 1;
  loaded?: number;
  painted?: number;
}

export const LAT_ON = isMeasured();

declare global {
  interface Window {
    /** By surface and keystroke, for whoever measures. */
    __lxLatency?: { [surface: string]: { [seq: number]: Marks } };
    __lxThumbs?: ThumbMarks[];
  }
}

export const latNow = (): number => performance.now();

export function latMark(surface: string, seq: number, name: string): void {
  if (LAT_ON) marksOf(surface, seq)[name] = latNow();
}

/** Takes over marks that were made elsewhere. */
export function latMerge(surface: string, seq: number, marks: Marks | undefined, prefix: string): void {
  if (!LAT_ON) return;
  for (const [name, at] of Object.entries(marks ?? {})) marksOf(surface, seq)[prefix + name] = at;
}

export function latOf(surface: string, seq: number): Marks | undefined {
  return LAT_ON ? marksOf(surface, seq) : undefined;
}

/** Marks the next frame, and the first moment after it: the picture is out then. */
export function latPaint(surface: string, seq: number, prefix = ''): void {
  if (!LAT_ON || typeof requestAnimationFrame === 'undefined') return;
  requestAnimationFrame(() => {
    latMark(surface, seq, `${prefix}raf`);
    afterFrame(() => latMark(surface, seq, `${prefix}painted`));
  });
}

export function latThumbMount(key: string): ThumbMarks | undefined {
  if (!LAT_ON) return undefined;
  const record: ThumbMarks = { key, mount: latNow() };
  (window.__lxThumbs ??= []).push(record);
  return record;
}

export function latThumbLoaded(record: ThumbMarks | undefined): void {
  if (!record || record.loaded !== undefined) return;
  record.loaded = latNow();
  requestAnimationFrame(() =>
    afterFrame(() => {
      record.painted = latNow();
    }),
  );
}

function afterFrame(task: () => void): void {
  const { port1, port2 } = new MessageChannel();
  port1.onmessage = () => {
    task();
    port1.close();
  };
  port2.postMessage(null);
}

function marksOf(surface: string, seq: number): Marks {
  const marks = ((window.__lxLatency ??= {})[surface] ??= {});
  return (marks[seq] ??= {});
}

function isMeasured(): boolean {
  try {
    return localStorage.getItem('lx.latency') === '1';
  } catch {
    return false;
  }
}
