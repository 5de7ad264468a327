// What the service's answers to a sign-in, a sign-up or a code mean to the screens. Reading never fails: an answer that
// says nothing known is an "error" without words.
import { isRecord } from '#shared/values/is-record.ts';

export type AuthOutcome =
  | { kind: 'ok'; token: string; user: Record<string, unknown>; body: Record<string, unknown> }
  /** The account is there; its address waits for the code that was sent to it. */
  | { kind: 'email-not-verified'; email: string | null; verifyToken: string | null }
  | { kind: 'invitation-required' }
  | { kind: 'email-taken' }
  /** Without a message, the screen has its own words. */
  | { kind: 'error'; status: number | null; message: string | null };

/** Why a code was refused: a text of ours, else the service's own words, else neither. */
export type VerifyFailure = { key: string; message?: undefined } | { key: null; message: string | null };

/** Of the JSON answer to a sign-in or a sign-up; null when there was none. */
export function readAuthResult(answer: unknown): AuthOutcome {
  const body = recordOf(answer);
  const { token, user } = body;
  if (typeof token === 'string' && token && isRecord(user)) return { kind: 'ok', token, user, body };
  return classify(answer, numberOf(body.statusCode), null);
}

/** Of a refusal. */
export function classify(
  body: unknown,
  status: number | null,
  fallbackMessage: string | null,
): Exclude<AuthOutcome, { kind: 'ok' }> {
  const outer = recordOf(body);
  const payload = payloadOf(body);
  if (payload.error === 'EmailNotVerified') {
    const { email, emailVerifyToken } = payload;
    return { kind: 'email-not-verified', email: textOf(email), verifyToken: textOf(emailVerifyToken) || null };
  }
  const code = payload.code ?? outer.errorCode ?? outer.code;
  const known = status ?? numberOf(outer.statusCode);
  const message = messageOf(payload, fallbackMessage);
  const says = (words: string) => message?.toLowerCase().includes(words) ?? false;
  if (code === 'INVITATION_REQUIRED' || (known === 403 && says('invitation')))
    return { kind: 'invitation-required' };
  if (payload.error === 'EmailTaken') return { kind: 'email-taken' };
  if (known === 409 || outer.error === 'Conflict') {
    return says('unable to create account with this email')
      ? { kind: 'email-taken' }
      : { kind: 'error', status: known, message: null };
  }
  if (payload.error === 'SignupIncomplete') return { kind: 'error', status: known, message: null };
  return { kind: 'error', status: known, message };
}

/** Of a request that was thrown: an `ApiError` holds the service's answer, anything else never got one. */
export function readAuthError(error: unknown): Exclude<AuthOutcome, { kind: 'ok' }> {
  const { status, data, message } = recordOf(error);
  // What the client says of an answer without words is meant for developers.
  const words = isRecord(data) && typeof data.message === 'string' ? textOf(message) : null;
  return classify(data, numberOf(status) || null, words);
}

export function readVerifyFailure(status: number | null, body: unknown): VerifyFailure {
  const payload = payloadOf(body);
  const message = messageOf(payload, null);
  const key = CODE_PROBLEMS[textOf(payload.error) ?? ''] ?? keyInWords(message);
  if (key) return { key };
  return status === 404 ? { key: 'auth.verifyCodeStale' } : { key: null, message };
}

/** The fields of a refusal. They may lie in its `message`, as an object or as its JSON text. */
export function payloadOf(body: unknown): Record<string, unknown> {
  const outer = recordOf(body);
  const { message } = outer;
  if (isRecord(message)) return message;
  if (typeof message !== 'string' || !message.trimStart().startsWith('{')) return outer;
  try {
    const inner: unknown = JSON.parse(message);
    return isRecord(inner) ? inner : outer;
  } catch {
    return outer;
  }
}

/** What it says to people. Several complaints are one text. */
export function messageOf(payload: Record<string, unknown>, fallback: string | null): string | null {
  const { message } = payload;
  const text = Array.isArray(message) ? message.filter((line) => typeof line === 'string').join(' ') : message;
  return textOf(text) || fallback;
}

const CODE_PROBLEMS: Partial<Record<string, string>> = {
  WrongCode: 'auth.verifyWrongCode',
  CodeExpired: 'auth.verifyCodeExpired',
  TooManyAttempts: 'auth.verifyTooManyTries',
  ConfirmEmail: 'auth.verifyUseOtherWay',
};

function keyInWords(message: string | null): string | null {
  if (/expired/i.test(message ?? '')) return 'auth.verifyCodeExpired';
  return /too many/i.test(message ?? '') ? 'auth.verifyTooManyTries' : null;
}

function recordOf(value: unknown): Record<string, unknown> {
  return isRecord(value) ? value : {};
}

function textOf(value: unknown): string | null {
  return typeof value === 'string' ? value : null;
}

function numberOf(value: unknown): number | null {
  return typeof value === 'number' ? value : null;
}
