// Handlers of the main window answer records: a failure is an answer with words, never a rejected call.
import type { Result } from '#shared/shell/channels.ts';

export type Failure = { success: false; error?: string; canceled?: true };

export const CANCELED: Failure = { success: false, canceled: true };

export function failed(error: string): Failure {
  return { success: false, error };
}

/** Answers with `success`, or with the message of what went wrong. */
export async function answered<T extends object>(work: () => Promise<T>): Promise<Result<T> | Failure> {
  try {
    return { success: true, ...(await work()) };
  } catch (error) {
    return failed(error instanceof Error ? error.message : String(error));
  }
}
