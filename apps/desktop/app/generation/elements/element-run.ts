// The making of an element for a placeholder of the open page, as this window follows it.
import type { PendingState } from '#shared/page/making/pending-block.ts';
import type { SendToFrame } from '../../editor/frame/frame-target.ts';
import type { HtmlViewerHandle } from '../../editor/frame/html-viewer-handle.ts';

/** How the job id of a run begins that only this window knows: after a reload it is gone. */
export const DEVICE_PREFIX = 'device-';

export interface ElementRun {
  pendingId: string;
  jobId: string;
  startedAt: number;
  landed: boolean;
  /** Its placeholder was found in the page: another window has asked for it, and may still follow it. */
  isFound?: boolean;
  /** What the landed element is marked with: the placeholder's own id. */
  ele?: ElementMark;
  /** Ends a run of this computer. */
  stop?: AbortController;
  /** How far it is, for a frame that was loaded anew meanwhile. */
  phase?: string;
  /** Is ready, and waits for an editor to land in. */
  made?: string;
}

export interface ElementMark {
  attr: string;
  id: string;
}

/** The runs of a page by their placeholders, and the ways to its frame. */
export interface ElementRuns {
  runs: Map<string, ElementRun>;
  viewer(): HtmlViewerHandle | null;
  sendToFrame: SendToFrame;
  /** How many windows come first with what all that have the page open could do. */
  windowsBefore?(): number;
  /** Whether a placeholder of the page still waits for what the job makes. */
  isAwaited?(jobId: string): boolean;
  /** Puts an explainer film into its placeholder as soon as it is ready. */
  trackVideoInsert?(explainerId: string, options: { block: true }): void;
}

export function tell({ sendToFrame }: ElementRuns, pendingId: string, state: PendingState): void {
  sendToFrame('element-create:state', { pendingId, state });
}
