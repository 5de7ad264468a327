// What the shell's own AI work is doing. At most one run writes it at a time; the empty text shows nothing.
import { createStore } from '../store.ts';

export interface AiRunStatus {
  active: boolean;
  status: string;
  /** Percent, set by runs that create pages. */
  progress?: number;
  errorKind?: string;
  /** The element that an element run works on. */
  cssSelector?: string;
  /** Sends the same request once more. */
  retry?: () => void;
  /** Opens the person's request again, to be changed. */
  editRequest?: () => void;
}

export const aiRunning = createStore<AiRunStatus>({ active: false, status: '' });

/** The page that the run writes, and whether it streams into that page's frame right now. */
export const aiTarget = createStore<{ path: string | null; streaming: boolean }>({
  path: null,
  streaming: false,
});

/** An AI run is writing this page at this moment. */
export function genActive(filePath: string): boolean {
  const target = aiTarget.get();
  return aiRunning.get().active && target.streaming && target.path === filePath;
}
