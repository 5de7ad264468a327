// The studio's line to the frame that holds the explainer's page: the frame makes every change, with its undo, and the shell's
// copy follows.
import type { FrameToHost } from '#shared/frame/frame-channels.ts';
import type { MotionOp } from '#shared/motion/scene-operations.ts';
import { editorFrame, toEditorFrame } from '../../editor/frame/frame-target.ts';
import { onFrameReport } from '../../editor/reports/frame-reports.ts';

export type PageCommand =
  { cmd: 'ops'; ops: MotionOp[]; label: string } | { cmd: 'copy'; id: string; label: string };

export type PageAnswer = Pick<FrameToHost['motion:applied'], 'ok' | 'reason'>;

const ANSWER_MS = 8000;
/** A page that is still loading takes its changes once it is there. */
const START_MS = 20_000;

let lastSeq = 0;

/** Answers once the page has made the change, or refused it. */
export async function changePage(command: PageCommand): Promise<PageAnswer> {
  if (!editorFrame()?.isReady && !(await frameStarts())) return { ok: false, reason: 'no_frame' };
  const seq = ++lastSeq;
  return new Promise((resolve) => {
    const end = (answer: PageAnswer) => {
      clearTimeout(timer);
      stop();
      resolve(answer);
    };
    const timer = setTimeout(() => end({ ok: false, reason: 'no_answer' }), ANSWER_MS);
    const stop = onFrameReport('motion:applied', (answer) => answer.seq === seq && end(answer));
    toEditorFrame('motion:op', { seq, ...command });
  });
}

export function takeBack(direction: 'undo' | 'redo'): void {
  toEditorFrame(direction === 'undo' ? 'toolbar:undo' : 'toolbar:redo');
}

function frameStarts(): Promise<boolean> {
  return new Promise((resolve) => {
    const end = (isHere: boolean) => {
      clearTimeout(timer);
      stop();
      resolve(isHere);
    };
    const timer = setTimeout(() => end(false), START_MS);
    // The frame counts as ready once all who listen have heard of it.
    const stop = onFrameReport('frame:ready', () => setTimeout(() => end(true)));
  });
}
