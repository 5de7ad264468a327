// The steps of an edit, for pages of any length. A sheet of thousands of rows takes seconds to read and work out: that happens in a
// thread of its own, and holds nobody up.
import { type AskedThread, startThread } from '../../threads/asked-thread.ts';
import { settleDocumentOffline } from '../settle/settle-document.ts';
import { besideWriters } from './beside-writers.ts';
import type { EditTasks } from './edit-thread.ts';
import { editedPageOf } from './edited-page.ts';

type Steps = {
  [Kind in keyof EditTasks]: (task: EditTasks[Kind]['task']) => Promise<EditTasks[Kind]['result']>;
};

const HERE: Steps = {
  edit: (task) => editedPageOf(...task),
  join: (task) => besideWriters(...task),
  settle: (task) => settleDocumentOffline(...task),
};

/** Shorter pages are done with sooner than a thread begins. */
const LONG_CHARS = 50_000;
/** One step follows the other. */
const REST_MS = 5000;

export async function editStep<Kind extends keyof EditTasks>(
  kind: Kind,
  task: EditTasks[Kind]['task'],
): Promise<EditTasks[Kind]['result']> {
  const here = () => HERE[kind](task);
  if (task[0].length < LONG_CHARS) return here();
  clearTimeout(ending);
  asked++;
  thread ??= startThread<EditTasks>(new URL('./edit-thread.ts', import.meta.url));
  const own = thread;
  try {
    return await own.ask(kind, task);
  } catch {
    // Without a thread, the edit is made all the same.
    if (thread === own) endThread();
    return here();
  } finally {
    asked--;
    if (!asked) ending = setTimeout(endThread, REST_MS).unref();
  }
}

let thread: AskedThread<EditTasks> | null = null;
let asked = 0;
let ending: NodeJS.Timeout | undefined;

function endThread(): void {
  thread?.end();
  thread = null;
}
