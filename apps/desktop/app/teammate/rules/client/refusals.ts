// How a call to whatever keeps the rules can fail, and what the screens do then.
import { restoreBridgeError } from '../../hosts/bridge-errors.ts';

export class RulesError extends Error {
  override name = 'RulesError';
  readonly code: string;

  constructor(code: string) {
    super(`[ruleux] ${code}`);
    this.code = code;
  }
}

/** Nothing here keeps rules. */
export function unavailableError(): RulesError {
  return new RulesError('RULES_UNAVAILABLE');
}

/** It is there, and knows no such verb. */
export function isMissingVerb(error: unknown): boolean {
  return codeOf(error) === 'UNKNOWN_VERB';
}

const NOBODY = ['RULES_UNAVAILABLE', 'NO_KEYS', 'NOT_HERE', 'SIGNED_OUT', 'OFFLINE', 'DENIED'];

/** Nothing that keeps rules has answered. */
export function isRefusal(error: unknown): boolean {
  return NOBODY.includes(codeOf(error));
}

export function codeOf(error: unknown): string {
  const { code } = Object(restoreBridgeError(error)) as { code?: unknown };
  return typeof code === 'string' ? code : '';
}
