/** The rows of a document that somebody has to do, for the shell's list of them. */

import type { TaskRow } from '#shared/documents/tool-commands.ts';
import { OVERLAY_ATTR } from '#shared/page/editor-marks.ts';
import { oneLine } from '#shared/text/one-line.ts';
import { postToHost } from '../../core/frame/host-link.ts';
import { onAttributesChanged } from '../../core/hygiene/page-watch.ts';
import { DOC_TAB } from '../session/text-hosts.ts';
import type { ToolbarCommands } from '../toolbar/dispatcher.ts';

export const TASK_COMMANDS: ToolbarCommands = {
  docTasks() {
    isListed = true;
    report();
  },
};

/** A task that is done, or given to somebody else, is so in the list, too. */
export function installTasks(): void {
  onAttributesChanged(['data-lx-checked', 'data-lx-task', 'data-lx-assignee', 'data-lx-due'], () => {
    if (isListed) report();
  });
}

/** The shell has asked for them. */
let isListed = false;

function report(): void {
  postToHost('doc:ui', { tasks: docTasks() });
}

/** Those of all tabs, in document order. */
export function docTasks(): TaskRow[] {
  const rows = document.querySelectorAll(`${DOC_TAB} li[data-lx-task]:not([data-lx-task=""])`);
  return [...rows].map((row) => ({
    id: row.getAttribute('data-lx-task')!,
    text: taskText(row),
    assigneeId: row.getAttribute('data-lx-assignee') ?? '',
    assignee: row.querySelector(`:scope > ${CHIP}[data-lx-chip="person"]`)?.textContent?.trim() ?? '',
    due: row.getAttribute('data-lx-due') ?? '',
    done: row.hasAttribute('data-lx-checked'),
    tab: row.closest(DOC_TAB)?.getAttribute('data-lx-doc-tab-title')?.trim() ?? '',
  }));
}

const CHIP = '[data-lx-task-chip]';

/** Without the chips, and without the rows below it. */
function taskText(row: Element): string {
  const copy = row.cloneNode(true) as Element;
  for (const other of copy.querySelectorAll(`ul, ol, ${CHIP}, [${OVERLAY_ATTR}]`)) other.remove();
  return oneLine(copy.textContent ?? '');
}
