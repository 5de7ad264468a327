// Signing in by phone: the service texts a code to a number, and lets in whoever types it.
import type { AuthError } from '#shared/telemetry/auth-flow.ts';
import { sessionHeaders } from '../../core/analytics/visit.ts';
import { payloadOf } from '../codes/auth-outcome.ts';
import { type CodeChecked, postSignIn, readCodeSignIn } from '../codes/code-requests.ts';

export interface PhoneConfig {
  enabled: boolean;
  /** Whose numbers are taken, each as two capital letters. */
  countries: string[];
  /** One of them. */
  defaultCountry: string;
}

/** Signing in by phone isn't offered. */
export const PHONE_OFF: PhoneConfig = { enabled: false, countries: [], defaultCountry: '' };

/** What can't be read offers nothing. */
export function readPhoneConfig(config: unknown): PhoneConfig {
  const given = Object(config) as Partial<Record<keyof PhoneConfig, unknown>>;
  const listed = Array.isArray(given.countries) ? given.countries : [];
  const countries = listed.filter((code) => typeof code === 'string' && /^[A-Z]{2}$/.test(code));
  if (given.enabled !== true || countries.length === 0) return PHONE_OFF;
  const wished = countries.find((code) => code === given.defaultCountry);
  return { enabled: true, countries, defaultCountry: wished ?? countries[0] };
}

/** Never rejects. */
export async function fetchPhoneConfig(apiRoot: string): Promise<PhoneConfig> {
  try {
    const response = await fetch(`${apiRoot}/auth/phone/config`, { credentials: 'include' });
    return readPhoneConfig(response.ok && (await response.json()));
  } catch {
    return PHONE_OFF;
  }
}

export type PhoneCodeSent =
  /** `e164` is the number as the service knows it; later requests name it so. */
  | { ok: true; e164: string }
  /** Names the text that says why. */
  | { ok: false; problem: string };

/** Never rejects. */
export async function sendPhoneCode(
  apiRoot: string,
  phone: string,
  country: string,
  locale: string,
  token: string | null = null,
): Promise<PhoneCodeSent> {
  const body = { phone: phone.trim(), country, locale };
  const answer = await postSignIn(apiRoot, 'POST /auth/phone/start', body, token).catch(() => null);
  if (!answer?.status) return { ok: false, problem: 'phoneSignIn.errors.network' };
  const { ok, data } = answer;
  if (ok && typeof data.phone === 'string') return { ok: true, e164: data.phone };
  const reasons = [data.error, data.code, payloadOf(data).error];
  const known = reasons.find((reason) => typeof reason === 'string' && Object.hasOwn(SEND_PROBLEMS, reason));
  return { ok: false, problem: SEND_PROBLEMS[known as string] ?? 'phoneSignIn.errors.sendFailed' };
}

export interface PhoneCodeInput {
  /** As `sendPhoneCode` answered it. */
  phone: string;
  country: string;
  code: string;
  acceptedTerms: true;
  signupIntent?: string;
  campaign?: Record<string, string> | null;
  acquisition?: object | null;
  locale?: string;
}

/** Rejects without an answer. */
export async function signInWithPhoneCode(
  apiRoot: string,
  input: PhoneCodeInput,
  token: string | null = null,
): Promise<CodeChecked> {
  const { signupIntent, campaign, acquisition, locale, ...needed } = input;
  const body = {
    ...needed,
    ...(signupIntent && { signupIntent }),
    ...(campaign && { campaign }),
    ...(acquisition && { acquisition }),
    ...(locale && { locale }),
  };
  const route = 'POST /auth/phone/verify';
  return readCodeSignIn(await postSignIn(apiRoot, route, body, token, 'include', sessionHeaders()));
}

/** The funnel's word for what the form for a number reports. */
export function phoneFunnelError(error: string): AuthError {
  if (error === 'invalid_phone' || error === 'invalid') return 'invalid_phone';
  if (error === 'network') return 'network';
  return error === 'sendFailed' ? 'server' : 'other';
}

const SEND_PROBLEMS: Record<string, string> = {
  InvalidPhone: 'phoneSignIn.errors.invalid',
  CountryNotSupported: 'phoneSignIn.errors.country',
  TextsStopped: 'phoneSignIn.errors.stopped',
  CannotTextNumber: 'phoneSignIn.errors.cannotText',
  INVITATION_REQUIRED: 'phoneSignIn.errors.invitation',
};
