// Invitation codes as people type and paste them: twelve letters and digits, without those that look alike.
import { askGate } from '../gate-request.ts';

export const CODE_LENGTH = 12;
/** In the tab's session store: "1" once a code was accepted. */
export const GATE_PASSED_KEY = 'lx_gate_passed';

const ALPHABET = '23456789ABCDEFGHJKLMNPQRSTVWXYZ';

export type RedeemError = 'invalid' | 'used' | 'rateLimit' | 'generic';

/** Keeps the characters of a code, in capitals, and no more than there are in one. A Japanese keyboard may write them wide. */
export function canonicalise(typed: string): string {
  return [...typed.normalize('NFKC').toUpperCase()]
    .filter((letter) => ALPHABET.includes(letter))
    .slice(0, CODE_LENGTH)
    .join('');
}

/** In groups of four. */
export function groupedCode(code: string): string {
  return (code.match(/.{1,4}/g) ?? []).join('-');
}

/** Null when the service lets this browser in. */
export async function redeem(code: string): Promise<RedeemError | null> {
  if (code.length !== CODE_LENGTH) return 'invalid';
  try {
    const answer = await askGate('POST', '/invitations/redeem', { body: { code }, credentials: 'include' });
    return answer.ok ? null : errorOf(answer.status, answer.data);
  } catch {
    return 'generic';
  }
}

export function errorOf(status: number, body: unknown): RedeemError {
  const { code, error, message } = (body ?? {}) as Record<string, { code?: unknown } | string | undefined>;
  const codes = [code, (error as { code?: unknown })?.code, (message as { code?: unknown })?.code];
  const given = codes.find((word) => typeof word === 'string');
  if (status === 429) return 'rateLimit';
  if (status === 410 || given === 'CODE_USED') return 'used';
  return given === 'INVALID_CODE' ? 'invalid' : 'generic';
}
