// Files that are dragged over the window. A place that takes drops itself has the first say. Pages take none: as long as files are over the
// window, their frames let them pass. Who takes them comes after the first screen; until then they are refused.
import { onFrameReport } from '../../editor/reports/frame-reports.ts';

export interface FileTaker {
  /** Where they would go now; undefined where nothing may be dropped. */
  destination(): string | undefined;
  take(drop: DataTransfer, folder: string): void;
}

let taker: FileTaker | null = null;

export function takeDroppedFiles(next: FileTaker, signal: AbortSignal): void {
  taker = next;
  signal.addEventListener('abort', () => {
    taker = null;
  });
}

export function installDraggedFiles(signal: AbortSignal): void {
  // A picture of the app's own that is dragged carries a file, too.
  let beganInside = false;
  const filesIn = ({ dataTransfer }: DragEvent) =>
    !beganInside && dataTransfer?.types.includes('Files') ? dataTransfer : null;
  const on = (
    name: 'dragstart' | 'dragend' | 'dragenter' | 'dragover' | 'drop',
    hear: (event: DragEvent) => void,
  ) => window.addEventListener(name, hear, { signal });

  on('dragstart', ({ defaultPrevented }) => (beganInside = !defaultPrevented));
  on('dragend', () => (beganInside = false));
  const endHearing = onFrameReport('files:over', () => !beganInside && passFrames());
  signal.addEventListener('abort', endHearing);
  on('dragenter', (event) => void (filesIn(event) && passFrames()));
  on('dragover', (event) => {
    const drag = filesIn(event);
    if (drag) passFrames();
    if (event.defaultPrevented || !drag) return;
    // Also where it is refused: left to the browser, the file would be shown in place of the program.
    event.preventDefault();
    drag.dropEffect = taker?.destination() ? 'copy' : 'none';
  });
  on('drop', (event) => {
    const drop = filesIn(event);
    beganInside = false;
    if (!drop || event.defaultPrevented) return;
    event.preventDefault();
    const folder = taker?.destination();
    if (folder) taker!.take(drop, folder);
  });
}

let passing: ReturnType<typeof setTimeout> | undefined;
/** Browsers tell several times a second that something is still dragged. */
const OVER_MS = 1000;

/** Left to the browser, a file that is dropped on a page would be shown in place of it. */
function passFrames(): void {
  const mark = (isOver: boolean) => document.documentElement.toggleAttribute('data-files-over', isOver);
  mark(true);
  clearTimeout(passing);
  passing = setTimeout(mark, OVER_MS, false);
}
