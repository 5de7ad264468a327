/** Carries out what the shell's explainer studio asks of the open explainer: all of a command, or nothing of it. */

import type { FrameToHost } from '#shared/frame/frame-channels.ts';
import { applyMotionOps } from '#shared/motion/dom/apply-operations.ts';
import { motionRoot } from '#shared/motion/dom/motion-page.ts';
import { copySceneOp } from '#shared/motion/dom/scene-copy.ts';
import type { MotionOp } from '#shared/motion/scene-operations.ts';
import type { MotionStudioEntry } from '#shared/page/edit-operation.ts';

export interface MotionCommand {
  /** Comes back with the answer. */
  seq: number;
  cmd: 'copy' | 'ops';
  /** The scene to copy. */
  id?: string;
  /**
   * Unknown because the type promises nothing about what was sent: run checks only that it is a
   * list with something in it and leaves the rest to applyMotionOps.
   */
  ops?: unknown;
  /** What the undo step is called. */
  label?: string;
}

export interface MotionCommandDeps {
  readOnly: boolean;
  stripIds(el: Element): void;
  stampIds(el: Element): void;
  /** Tells the shell what was done, so that its copy follows. */
  report(ops: MotionOp[]): void;
  pushUndo(entry: MotionStudioEntry): void;
  reply(answer: FrameToHost['motion:applied']): void;
  warn(...words: unknown[]): void;
}

/**
 * Replies after the work is done, so the undo step and the report come before the answer with the
 * same seq.
 */
export function runMotionCommand(command: MotionCommand, deps: MotionCommandDeps, doc = document): void {
  deps.reply({ seq: command.seq, ...run(command, deps, doc) });
}

type Answer = { ok: true; ops: number } | { ok: false; reason: string };

function run(command: MotionCommand, deps: MotionCommandDeps, doc: Document): Answer {
  const { cmd, label } = command;
  if (deps.readOnly) return { ok: false, reason: 'readonly' };
  if (!motionRoot(doc)) return { ok: false, reason: 'no_root' };
  // A copy becomes a list of one operation, so both commands share the path below. Any other cmd
  // gets an empty list and ends as no_ops.
  const ops = cmd === 'copy' ? copyOf(command.id ?? '', deps, doc) : cmd === 'ops' ? command.ops : [];
  if (!ops) return { ok: false, reason: cmd === 'copy' ? 'copy_missing' : 'no_ops' };
  if (!Array.isArray(ops) || !ops.length) return { ok: false, reason: 'no_ops' };
  const applied = applyMotionOps(doc, ops);
  if (!applied.ok) {
    deps.warn('[motion-studio] command refused', { cmd, reason: applied.reason, ops: ops.length });
    return { ok: false, reason: applied.reason };
  }
  // An empty inverse means there is nothing to take back: the command succeeds with 0, without an
  // undo step or a report.
  if (!applied.inverse.length) return { ok: true, ops: 0 };
  deps.pushUndo({
    type: 'motionStudio',
    timestamp: Date.now(),
    label: label || 'Video edit',
    forward: ops,
    inverse: applied.inverse,
  });
  deps.report(ops);
  return { ok: true, ops: ops.length };
}

function copyOf(id: string, deps: MotionCommandDeps, doc: Document): MotionOp[] | null {
  // The root is there because run has looked for it first. In the callback the ids are stripped
  // before stamping; the other way round, the new ones would be stripped too.
  const copy = copySceneOp(motionRoot(doc)!, id, (card) => {
    deps.stripIds(card);
    deps.stampIds(card);
  });
  return copy && [copy];
}
