// Makes the steps of an edit without holding anybody up: what takes seconds, as a sheet of thousands of rows does, happens in a thread
// of its own.
import { type AskedThread, startThread } from '../../threads/asked-thread.ts';
import { EDIT_STEPS, type EditSteps } from './edit-steps.ts';

/** Shorter pages are done with sooner than a thread begins. */
const LONG_CHARS = 50_000;
/** One step follows the other. */
const REST_MS = 5000;

export async function editStep<Kind extends keyof EditSteps>(
  kind: Kind,
  task: EditSteps[Kind]['task'],
): Promise<EditSteps[Kind]['result']> {
  const here = () => EDIT_STEPS[kind](task);
  if (task[0].length < LONG_CHARS) return here();
  clearTimeout(ending);
  asked++;
  thread ??= startThread<EditSteps>(new URL('./edit-thread.ts', import.meta.url));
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

let thread: AskedThread<EditSteps> | null = null;
let asked = 0;
let ending: NodeJS.Timeout | undefined;

function endThread(): void {
  thread?.end();
  thread = null;
}
