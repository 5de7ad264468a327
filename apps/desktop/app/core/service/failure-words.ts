// What the person reads when something that they wanted has failed. Whoever acts or asks for them brings the words.
import { createLogger } from '../log/logger.ts';
import { errText, statusOf } from './network-error.ts';

/** The words themselves, or a function that finds them for this failure, such as `refusalOf`. */
export type FailureWords = string | ((failure: unknown) => string);

const log = createLogger('service');

/** Also notes the failure for us: which thing, and its status. */
export function sayFailure(words: FailureWords, failure: unknown, what: string, happened = 'failed'): string {
  log.warn(`[${what}] ${happened}`, statusOf(failure) ?? errText(failure, 'no reason given').slice(0, 80));
  return typeof words === 'string' ? words : words(failure);
}

/** A request that was given up isn't a failure. */
export function isGivenUp(failure: unknown): boolean {
  return (failure as { name?: unknown } | null)?.name === 'AbortError';
}
