// One sign-in, from the moment its screen opens until the person is in: which method they chose, and what went wrong on
// the way. It carries known words only, never what was typed.
import {
  AUTH_FLOW_ATTEMPT_PATTERN,
  AUTH_FLOW_ENTRIES,
  AUTH_FLOW_MODES,
  AUTH_FLOW_SURFACES,
  type AuthError,
  type AuthMode,
  type AuthStep,
} from '#shared/telemetry/auth-flow.ts';
import { detectInAppBrowser } from '../account/browser-handoff.ts';
import { track } from '../analytics/track.ts';
import { authFromClass } from './entry.ts';
import { visitSource } from './visit-source.ts';

export interface AuthStepFields {
  /** "email", "phone", or a provider's id. Later steps carry it on. */
  method?: string;
  error?: AuthError;
  autofill?: boolean;
  /** The kind of page that they were on. */
  from?: string;
  /** The app whose own browser this is; "none" for a real one. */
  inapp?: string;
}

export interface AuthAttemptRecord {
  id: string;
  /** "modal" for a dialog over a page. */
  surface: string;
  mode: AuthMode;
  entry: string;
}

/** What is kept of an attempt while the person is on a provider's page. */
export interface LeavingRecord extends AuthAttemptRecord {
  method: string;
}

/** In local storage: it outlives the way to another site and back. */
export const LEAVING = 'lx_oauth_leaving';

function whereFrom(surface: string): AuthStepFields {
  const { app } = detectInAppBrowser(navigator.userAgent);
  return { from: authFromClass(surface, location, document.referrer), inapp: app ?? 'none' };
}

export class AuthAttempt {
  readonly record: AuthAttemptRecord;
  /** The person is in. */
  done = false;
  /** Another page goes on with it. */
  held = false;
  #method: string | undefined;

  constructor(opened: Omit<AuthAttemptRecord, 'id'> & { id?: string }) {
    this.record = { ...opened, id: opened.id ?? crypto.randomUUID() };
    if (!opened.id) this.step('shown', whereFrom(opened.surface));
  }

  /** Goes on with the attempt that left for a provider's page. */
  static resume({ id, surface, mode, entry }: LeavingRecord): AuthAttempt {
    return new AuthAttempt({ id, surface, mode, entry });
  }

  step(step: AuthStep, fields: AuthStepFields = {}): void {
    const { id, surface, mode, entry } = this.record;
    if (step === 'completed') this.done = true;
    this.#method = fields.method ?? this.#method;
    const method = this.#method && { method: this.#method };
    track('auth_flow', {
      surface,
      properties: { attempt: id, step, mode, entry, source: visitSource(), ...fields, ...method },
    });
  }

  switchTo(mode: AuthMode): void {
    this.record.mode = mode;
  }

  handOff(): AuthAttemptRecord {
    this.held = true;
    return this.record;
  }

  close(): void {
    if (!this.done && !this.held) this.step('closed');
  }

  /** Lets the service tie a provider's answer to the attempt, and another browser go on with it. */
  get oauthStartQuery(): string {
    const { id, entry, surface, mode } = this.record;
    return new URLSearchParams({
      flowAttempt: id,
      flowEntry: entry,
      flowSurface: surface,
      flowMode: mode,
    }).toString();
  }
}

/** Of an address that carries an `oauthStartQuery`; null unless each of its words is known. */
export function attemptInQuery(query: URLSearchParams): AuthAttemptRecord | null {
  const [id, entry, surface, mode] = ['flowAttempt', 'flowEntry', 'flowSurface', 'flowMode'].map(
    (name) => query.get(name) ?? '',
  ) as [string, string, string, string];
  const isKnown =
    AUTH_FLOW_ATTEMPT_PATTERN.test(id) &&
    AUTH_FLOW_ENTRIES.includes(entry) &&
    AUTH_FLOW_SURFACES.some((known) => known === surface) &&
    AUTH_FLOW_MODES.some((known) => known === mode);
  return isKnown ? { id, entry, surface, mode: mode as AuthMode } : null;
}

/** The funnel's word for a refusal; no status: the request never got an answer. */
export function authErrorFromStatus(status: number | null | undefined): AuthError {
  if (!status) return 'network';
  if (status === 401 || status === 403) return 'invalid_credentials';
  if (status === 409) return 'email_taken';
  if (status === 429) return 'rate_limited';
  return status >= 500 ? 'server' : 'other';
}

/** The same for a refused code. */
export function codeErrorFromStatus(status: number): AuthError {
  if (status === 429) return 'rate_limited';
  return status >= 500 ? 'server' : 'invalid_code';
}

/** Before a sign-in leaves for a provider's page. */
export function rememberOAuthLeaving(attempt: AuthAttempt, method: string): void {
  attempt.held = true;
  try {
    localStorage.setItem(LEAVING, JSON.stringify({ ...attempt.record, method }));
  } catch {
    // The way back is not counted.
  }
}
