// Runs one generation on a borrowed session and answers when it has ended.
import type {
  GenerateOptions,
  JobDone,
  PooledSession,
  Rejection,
  SessionManaging,
  ToolCall,
  ToolResult,
} from '../sessions/session-types.ts';

export type JobResult = JobDone | Rejection;

type Manager = Pick<SessionManaging, 'generate' | 'cancel' | 'toolResult'>;

/** `onToken` may end the job early. `onRetract`: what came so far was no answer. */
export function runJob(
  manager: Manager,
  session: PooledSession,
  options: GenerateOptions,
  onToken: (text: string, cancel: () => void) => void = () => {},
  signal?: AbortSignal,
  onRetract?: () => void,
): Promise<JobResult> {
  return run(manager, session, options, { onToken, onRetract }, signal);
}

export interface ToolJobHandlers {
  onToken(text: string): void;
  /** What came so far was no answer. */
  onRetract?(): void;
  onToolCall(call: ToolCall): Promise<ToolResult>;
}

/** The same for a model that may call tools. One that fails doesn't fail the job. */
export function runToolJob(
  manager: Manager,
  session: PooledSession,
  options: GenerateOptions,
  handlers: ToolJobHandlers,
  signal?: AbortSignal,
): Promise<JobResult> {
  return run(
    manager,
    session,
    options,
    {
      onToken: (text) => handlers.onToken(text),
      onRetract: () => handlers.onRetract?.(),
      onToolCall: (call) => handlers.onToolCall(call),
    },
    signal,
  );
}

interface Handlers {
  onToken(text: string, cancel: () => void): void;
  onRetract?(): void;
  onToolCall?(call: ToolCall): Promise<ToolResult>;
}

function run(
  manager: Manager,
  session: PooledSession,
  options: GenerateOptions,
  { onToken, onRetract, onToolCall }: Handlers,
  signal?: AbortSignal,
): Promise<JobResult> {
  const { promise, resolve } = Promise.withResolvers<JobResult>();
  let jobId: string | null = null;
  let hasEnded = false;
  const cancel = () => {
    // The manager needs an id, so nothing is sent before `generate` has returned one, nor after
    // the end.
    if (jobId !== null && !hasEnded) manager.cancel(jobId);
  };
  const generate = () =>
    manager.generate(session.id, options, {
      token(text) {
        if (!hasEnded) onToken(text, cancel);
      },
      retract() {
        if (!hasEnded) onRetract?.();
      },
      toolCall(call) {
        // `runJob` passes no tool handler, so a model that calls a tool there has its job
        // cancelled.
        if (!onToolCall) return cancel();
        void onToolCall(call)
          .catch((error): ToolResult => {
            // A tool that rejects with the exact message `aborted` is told to the model as
            // cancelled, any other failure as `tool_failed`.
            const isAborted = error instanceof Error && error.message === 'aborted';
            return { ok: false, error: isAborted ? 'cancelled' : 'tool_failed' };
          })
          .then((result) => {
            // A tool may outlast its job; its late result is dropped.
            if (jobId !== null && !hasEnded) manager.toolResult(jobId, call.callId, result);
          });
      },
      done(done) {
        if (hasEnded) return;
        hasEnded = true;
        // Another job may have taken the session over.
        if (session.cancelRunning === cancel) Object.assign(session, { busy: false, cancelRunning: undefined });
        // `once` removes the listener only when it fires, so a job that ends by itself has to take
        // it off a signal that may live longer.
        signal?.removeEventListener('abort', cancel);
        resolve(done);
      },
    });

  let started = generate();
  // The job that holds the session is cancelled and the start is tried once more; a second
  // rejection goes to the caller as a value.
  if (typeof started !== 'string' && started.rejected === 'busy' && session.cancelRunning) {
    session.cancelRunning();
    started = generate();
  }
  if (typeof started !== 'string') return Promise.resolve(started);
  jobId = started;
  // `done` may already have run inside `generate`; marking the session busy then would leave it
  // so, as this job clears it nowhere else.
  if (!hasEnded) Object.assign(session, { busy: true, claimedAt: undefined, cancelRunning: cancel });
  // A signal that has already aborted fires no further event, so it is checked by hand. The
  // promise still settles only through `done`.
  if (signal?.aborted) cancel();
  else signal?.addEventListener('abort', cancel, { once: true });
  return promise;
}
