// Asks this computer's own model one thing, and gives its whole reply.
import { closeCutJson } from '#shared/device-ai/first-json.ts';
import type { DeviceTaskTools } from '../routes/task-tools.ts';
import type { SessionPriority, SessionRole } from '../sessions/session-types.ts';
import { runJob } from './run-job.ts';

export interface ModelQuestion {
  role: SessionRole;
  /** What tells the model its task. It stays the same from one question to the next, so that it is read once. */
  system: string;
  task: string;
  maxTokens: number;
  temperature?: number;
  /** The form that the answer has to have. */
  schema?: object;
  owner: number;
  /** Whose session it is, where several of a role and owner go side by side. */
  key?: string;
  priority?: SessionPriority;
  signal?: AbortSignal;
  /** Called with all that has been written so far. */
  onText?: (text: string) => void;
}

export type AskFault = 'busy' | 'too_large' | 'cut' | 'cancelled' | 'device';

export class AskFailure extends Error {
  override name = 'AskFailure';
  readonly code: AskFault;
  /** What had been written. */
  readonly text: string;
  constructor(code: AskFault, text = '') {
    super(code);
    this.code = code;
    this.text = text;
  }
}

/** Fails with an `AskFailure`. */
export async function askModel(
  { manager, pool, prompts }: Pick<DeviceTaskTools, 'manager' | 'pool' | 'prompts'>,
  question: ModelQuestion,
): Promise<string> {
  const { role, owner, key = role, priority = 'fg', task, maxTokens, temperature, schema, signal } = question;
  if (signal?.aborted) throw new AskFailure('cancelled');
  const variant = prompts.variantOf(question.system);
  const session = await pool.get({ role, variant, key, priority, owner });
  if (!session) throw new AskFailure('busy');
  let text = '';
  const done = await runJob(
    manager,
    session,
    {
      rev: { stable: session.stable.rev, window: session.window.rev },
      task,
      maxTokens,
      temperature,
      schema,
    },
    (piece) => {
      text += piece;
      question.onText?.(text);
    },
    signal,
    () => {
      text = '';
    },
  );
  if ('rejected' in done) {
    pool.unclaim(session);
    throw new AskFailure(done.rejected === 'too_large' ? 'too_large' : 'busy');
  }
  if (done.status === 'cancelled') throw new AskFailure('cancelled');
  if (done.status === 'error') throw new AskFailure(done.error === 'too_large' ? 'too_large' : 'device');
  if (done.cut) throw new AskFailure('cut', text);
  return text;
}

/** For an answer that lists things: those that were told before it was cut off count. */
export function wholeEntries(error: unknown): string {
  if (!(error instanceof AskFailure) || error.code !== 'cut') throw error;
  return closeCutJson(error.text);
}
