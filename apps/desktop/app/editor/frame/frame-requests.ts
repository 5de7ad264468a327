// Questions to the frame that wait for its answer. Each settles once: by the answer, or by the end of its time.

export interface FrameRequests {
  /** `ask` sends the question; when it throws, the request fails with that. */
  open<T>(id: string, timeoutMs: number, timeoutText: string, ask: () => void): Promise<T>;
  /** An answer to a request that is no longer open is ignored. */
  resolve(id: string, value?: unknown): void;
  reject(id: string, error: Error): void;
}

export function createFrameRequests(): FrameRequests {
  const pending = new Map<string, { resolve(value: unknown): void; reject(error: Error): void }>();
  const end = (id: string) => {
    const waiting = pending.get(id);
    pending.delete(id);
    return waiting;
  };
  return {
    open: <T>(id: string, timeoutMs: number, timeoutText: string, ask: () => void) =>
      new Promise<T>((resolve, reject) => {
        const timer = setTimeout(() => end(id)?.reject(new Error(timeoutText)), timeoutMs);
        pending.set(id, {
          resolve: (value) => {
            clearTimeout(timer);
            resolve(value as T);
          },
          reject: (error) => {
            clearTimeout(timer);
            reject(error);
          },
        });
        try {
          ask();
        } catch (error) {
          end(id)?.reject(error as Error);
        }
      }),
    resolve: (id, value) => end(id)?.resolve(value),
    reject: (id, error) => end(id)?.reject(error),
  };
}

export function requestId(kind: 'ctx' | 'al'): string {
  return `${kind}-${Date.now()}-${Math.random().toString(36).slice(2)}`;
}

/** One AI session has one lock request open at a time. */
export function lockRequestId(sessionId: string): string {
  return `lock-${sessionId}`;
}

/** Settles the auto-loop request that the frame answers. */
export function resolveAutoLoop(
  requests: FrameRequests | null | undefined,
  answer: { requestId?: string; result?: unknown; error?: string } | null | undefined,
): void {
  if (!requests || !answer?.requestId) return;
  if (answer.error) requests.reject(answer.requestId, new Error(answer.error));
  else requests.resolve(answer.requestId, answer.result);
}
