// Asks the service what kind of business a request is about.
import { apiFetch, NO_ANSWER } from '../core/service/api-client.ts';
import { statusOf } from '../core/service/network-error.ts';

export interface IntentDetection {
  /** Such as "booking", or "other". */
  vertical: string;
  /** From 0 to 1. */
  confidence: number;
  /** Such as "ask-user" or "continue-as-generic". */
  suggestedAction: string;
  reason: string;
}

/** From this confidence on, the workflow of the vertical starts by itself. */
export const INTENT_AUTO_START_THRESHOLD = 0.8;
/** From this confidence on, the person may be asked whether it should. */
export const INTENT_ASK_USER_THRESHOLD = 0.5;

/** What the person has asked for waits so long at most. */
const ANSWERS_WITHIN_MS = 2500;

/** Never rejects: without an answer, the request is about nothing in particular. */
export async function intentDetect(request: {
  prompt: string;
  surface: string;
  workspaceId: string;
}): Promise<IntentDetection> {
  try {
    return await apiFetch('POST', '/workflows/intent-detect', request, {
      noRetry: true,
      silent: true,
      timeoutMs: ANSWERS_WITHIN_MS,
    });
  } catch (error) {
    const status = statusOf(error) ?? NO_ANSWER;
    const reason = status === NO_ANSWER ? (error as Error).message : `http ${status}`;
    return { vertical: 'other', confidence: 0, suggestedAction: 'continue-as-generic', reason };
  }
}
