// Sends files to several people, one person after another, and to each of them only what they don't have yet.
import type { Recipient } from '../../people/recipients.ts';

/** The refs that each recipient has, by their key. */
export type Delivered = Map<string, Set<string>>;

export interface SealedOutcome {
  /** Got every file. */
  reached: string[];
  /** Didn't get at least one. */
  missed: string[];
  /** Over all recipients. */
  failedFiles: number;
}

export interface SealSend {
  to: readonly Pick<Recipient, 'key' | 'name'>[];
  refs: readonly string[];
  done: Delivered;
  /** Fails by throwing. */
  send(ref: string, to: Pick<Recipient, 'key' | 'name'>): Promise<void>;
  concurrency?: number;
  onError?(error: unknown, ref: string): void;
}

export async function sealSend({
  to,
  refs,
  done,
  send,
  concurrency = 3,
  onError,
}: SealSend): Promise<SealedOutcome> {
  const outcome: SealedOutcome = { reached: [], missed: [], failedFiles: 0 };
  for (const recipient of to) {
    const have = done.get(recipient.key) ?? new Set();
    done.set(recipient.key, have);
    const left = [...new Set(refs)].filter((ref) => !have.has(ref));
    const workers = Math.min(Math.max(1, concurrency), left.length);
    let failed = 0;
    const work = async (): Promise<void> => {
      for (let ref = left.shift(); ref !== undefined; ref = left.shift()) {
        try {
          await send(ref, recipient);
          have.add(ref);
        } catch (error) {
          failed++;
          onError?.(error, ref);
        }
      }
    };
    await Promise.all(Array.from({ length: workers }, work));
    outcome.failedFiles += failed;
    (failed > 0 ? outcome.missed : outcome.reached).push(recipient.name);
  }
  return outcome;
}
