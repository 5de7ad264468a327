/** Joins the explainer studio to the frame: its commands, their undo, and the films that are put into pages. */

import { CANVAS_COMMANDS } from '#shared/frame/canvas-commands.ts';
import { applyMotionOps } from '#shared/motion/dom/apply-operations.ts';
import { motionRoot } from '#shared/motion/dom/motion-page.ts';
import type { MotionOp } from '#shared/motion/scene-operations.ts';
import { replacing } from '../../core/collaboration/unheard-operations.ts';
import { sendContentChanged } from '../../core/frame/content-report.ts';
import { drawsItself } from '../../core/frame/drawing-scripts.ts';
import { frameLog } from '../../core/frame/frame-log.ts';
import { __EDITOR_READONLY } from '../../core/frame/frame-state.ts';
import { onHostMessage, postToHost } from '../../core/frame/host-link.ts';
import { provideToHistory } from '../../core/history/layers.ts';
import { undoManager } from '../../core/history/undo-history.ts';
import {
  assignIdsToDescendants,
  getOrAssignElementId,
  stripElementIds,
} from '../../core/identity/element-ids.ts';
import { buildCssSelector } from '../../core/identity/element-selectors.ts';
import { tellOperation } from '../../core/operations/emit-operation.ts';
import { opOuterHTML } from '../../core/operations/outer-markup.ts';
import { registerToolbarCommands } from '../../editing/toolbar/dispatcher.ts';
import { runMotionCommand } from './command.ts';
import { insertMotionVideo } from './embed.ts';

/**
 * Three ways lead in: the toolbar command inserts a film, a motion:op message changes the
 * explainer, and the history hands back operations to undo or redo. The last two share a path:
 * holdShown, then the change, then report.
 */
export function installStudio(): void {
  registerToolbarCommands({ [CANVAS_COMMANDS.insertMotionVideo]: insertMotionVideo });
  provideToHistory({
    applyMotionOps(ops, written) {
      // Asked before anything is touched: if somebody has since written over these values, the
      // undo is refused rather than wiping out their words.
      if (!isStill(written as MotionOp[])) return false;
      // Has to come before the change, since report compares with what was held here.
      holdShown();
      const applied = applyMotionOps(document, ops);
      if (applied.ok) report(ops as MotionOp[]);
      return applied.ok && applied.inverse.length > 0;
    },
  });
  onHostMessage('motion:op', (command) => {
    holdShown();
    runMotionCommand(command, {
      readOnly: __EDITOR_READONLY,
      stripIds: stripElementIds,
      // Ids go on the element itself as well as on what lies in it, so a new card and its texts
      // can be found one by one.
      stampIds(el) {
        getOrAssignElementId(el);
        assignIdsToDescendants(el);
      },
      report,
      pushUndo: (entry) => undoManager.push(entry),
      reply: (answer) => postToHost('motion:applied', answer),
      warn: frameLog.warn,
    });
  });
}

/** Where scripts of the page draw, too, what the explainer held before a change tells what is the person's. */
let shownBefore = '';

/**
 * An empty string means that no script draws or that there is no explainer, and report chooses its
 * form of message by it. Setting it each time also clears what an earlier change left.
 */
function holdShown(): void {
  const root = drawsItself() ? motionRoot(document) : null;
  shownBefore = root ? opOuterHTML(root) : '';
}

/** Whether the explainer still says what these operations gave it to say: then they change nothing any more. */
function isStill(written: MotionOp[]): boolean {
  // Only operations that write a value can be tried again. A second insert, remove or move would
  // change the scenes themselves.
  const values = written.filter(({ t }) => t !== 'insert' && t !== 'remove' && t !== 'move');
  if (!values.length) return true;
  const before = motionRoot(document)?.outerHTML;
  // A trial on the live page: write the values again, compare, take them back. If "Luna" was
  // written and the title now says "Theirs", the markup differs, the answer is false, and the
  // inverse restores "Theirs".
  const again = applyMotionOps(document, values);
  const isSame = again.ok && motionRoot(document)?.outerHTML === before;
  if (again.inverse.length) applyMotionOps(document, again.inverse);
  return isSame;
}

/**
 * With held markup, the whole root is told as a replacement; otherwise the operations themselves
 * go out, and a copy of the page can replay them.
 */
function report(ops: MotionOp[]): void {
  const root = motionRoot(document);
  if (!root) return;
  if (shownBefore) tellOperation(replacing(root, opOuterHTML(root), shownBefore));
  else sendContentChanged(buildCssSelector(root), { motionOps: ops });
}
