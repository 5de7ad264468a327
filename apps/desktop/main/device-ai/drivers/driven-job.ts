// What the loops share that drive a job on a page with this computer's own model: the job is told every two seconds that
// somebody still works on it, and the model stops writing when the job has ended.
import { DEVICE_ELEMENT_ERRORS } from '#shared/page/making/element-job.ts';

export interface DriverTools {
  /** Takes a step at the workspace's API, by its path below "/api/v1", and gives the answer's JSON. A refusal fails it. */
  post(path: string, body: object): Promise<unknown>;
  generate: Generate;
}

/** Gives the model's whole reply. It fails with one of `DEVICE_ELEMENT_ERRORS` as the error's `code`. */
export type Generate = (ask: ModelAsk) => Promise<string>;

export interface ModelAsk {
  /** The name of the template that tells the model its task. */
  prompt: string;
  vars: Readonly<Record<string, unknown>>;
  user: string;
  /** The form that the answer has to have. */
  schema?: object;
  signal: AbortSignal;
  /** Called with all that has been written so far. */
  onText?: (text: string) => void;
}

export interface DrivenJob {
  jobId: string;
  /** Settles when nothing more is done for the job. It never fails: what went wrong is in the job's state. */
  ended: Promise<void>;
}

const REPORTED_EVERY_MS = 2000;

/** Runs the model while the job runs. `report` answers whether it still does. */
export async function writtenFor(
  report: () => Promise<unknown>,
  generate: (signal: AbortSignal) => Promise<string>,
): Promise<{ reply: string } | { error: string }> {
  const stop = new AbortController();
  const timer = setInterval(async () => {
    const answer = await report().catch(() => null);
    if ((answer as { running?: boolean } | null)?.running === false) stop.abort();
  }, REPORTED_EVERY_MS);
  try {
    return { reply: await generate(stop.signal) };
  } catch (error) {
    const code = (error as { code?: unknown } | null)?.code;
    return { error: stop.signal.aborted ? 'cancelled' : (knownCode(code) ?? 'device') };
  } finally {
    clearInterval(timer);
  }
}

function knownCode(code: unknown): string | undefined {
  return DEVICE_ELEMENT_ERRORS.find((known) => known === code);
}
