// The sign-ins that the program really tells of, for those who have agreed to it. They stay in memory.
import {
  AUTH_FLOW_ATTEMPT_PATTERN,
  AUTH_FLOW_MODES,
  AUTH_FLOW_STEPS,
  type AuthMode,
  type AuthStep,
} from '#shared/telemetry/auth-flow.ts';
import { labelOr, UNKNOWN } from '#shared/telemetry/labels.ts';
import type { HistoryPerson } from '../history/events.ts';
import type { Doer, SignInAttempt } from '../history/product-events.ts';

const MOST = 1000;
const MOST_STEPS = 40;
/** The account is there some moments before its attempt is over: the person types the code from a mail. */
const WITHIN_MS = 3600_000;
const LONGEST_WAIT_MS = 3600_000;
/** So much may a visitor's clock be wrong. */
const CLOCK_MS = 60_000;

export class ReceivedSignIns {
  /** By id, the newest last. */
  readonly #attempts = new Map<string, SignInAttempt>();

  /** Nothing but events of sign-ins counts. `person` asks. */
  take(event: unknown, sender: Doer, person: string | null): void {
    const { name, surface, properties, context, ts } = Object(event) as Record<string, unknown>;
    const told = Object(properties) as Record<string, unknown>;
    const { attempt: id, mode, step } = told;
    const isKnown = isWord(AUTH_FLOW_MODES, mode) && isWord(AUTH_FLOW_STEPS, step);
    if (name !== 'auth_flow' || !isKnown || typeof id !== 'string' || !AUTH_FLOW_ATTEMPT_PATTERN.test(id))
      return;

    const now = Date.now();
    // It may have waited for the person's yes, and no clock of a visitor's is to be trusted far.
    const at = Number.isFinite(ts) ? Math.min(now, Math.max(now - LONGEST_WAIT_MS, ts as number)) : now;
    const before = this.#attempts.get(id);
    const { deviceType, os } = Object(context) as Record<string, unknown>;
    // What the last events don't tell any more, the first one did.
    const word = (
      value: unknown,
      field: 'method' | 'inapp' | 'from' | 'autofill',
      otherwise: string = UNKNOWN,
    ) => labelOr(value === undefined ? before?.[field] : String(value), otherwise);
    const attempt: SignInAttempt = {
      id,
      ...sender,
      person: person ?? before?.person ?? null,
      at,
      startedAt: before?.startedAt ?? at,
      // People change from one to the other.
      mode: mode as AuthMode,
      isCompleted: before?.isCompleted === true || step === 'completed',
      steps: [...(before?.steps ?? []), step as AuthStep].slice(0, MOST_STEPS),
      errors: [...(before?.errors ?? []), ...(told.error ? [labelOr(told.error, UNKNOWN)] : [])].slice(
        0,
        MOST_STEPS,
      ),
      entry: labelOr(told.entry, UNKNOWN),
      source: labelOr(told.source, UNKNOWN),
      surface: labelOr(surface, UNKNOWN),
      method: word(told.method, 'method', 'none'),
      device: labelOr(deviceType, UNKNOWN),
      os: labelOr(os, UNKNOWN),
      inapp: word(told.inapp, 'inapp'),
      from: word(told.from, 'from'),
      autofill: told.autofill === undefined ? (before?.autofill ?? UNKNOWN) : told.autofill ? 'yes' : 'no',
    };
    this.#attempts.set(id, attempt);
    const [oldest] = this.#attempts.keys();
    if (this.#attempts.size > MOST) this.#attempts.delete(oldest!);
  }

  /** Their account is deleted, and whatever named them goes with it. */
  forget(person: string): void {
    for (const one of this.#attempts.values()) if (one.person === person) this.#attempts.delete(one.id);
  }

  /**
   * Each of these accounts has one finished attempt of the mode "signup": the one that was told, or else one of which nothing is
   * known. Whoever had an account has signed in, whatever the screen was called; who is in sends the end with their session.
   */
  all(accounts: readonly HistoryPerson[]): SignInAttempt[] {
    const told = [...this.#attempts.values()];
    const signups = new Map(
      accounts.map((account) => {
        const own = told.find((one) => one.person === account.id && one.isCompleted && isOf(one, account));
        return [own?.id ?? account.id, signUpOf(account, own)];
      }),
    );
    const others = told
      .filter(({ id }) => !signups.has(id))
      .map(
        (one): SignInAttempt =>
          one.isCompleted ? { ...one, mode: 'signin', isCompleted: one.person !== null } : one,
      );
    return [...signups.values(), ...others];
  }
}

function isOf({ startedAt, at }: SignInAttempt, { signedUpAt }: HistoryPerson): boolean {
  return startedAt <= signedUpAt + CLOCK_MS && signedUpAt <= at + CLOCK_MS && at - signedUpAt < WITHIN_MS;
}

function signUpOf({ id, kind, country, signedUpAt }: HistoryPerson, told?: SignInAttempt): SignInAttempt {
  return {
    ...(told ?? { ...NOTHING_KNOWN, id, startedAt: signedUpAt }),
    person: id,
    by: kind,
    country,
    at: signedUpAt,
    mode: 'signup',
    isCompleted: true,
  };
}

const NOTHING_KNOWN = {
  steps: [],
  errors: [],
  entry: UNKNOWN,
  source: UNKNOWN,
  surface: UNKNOWN,
  method: UNKNOWN,
  device: UNKNOWN,
  os: UNKNOWN,
  inapp: UNKNOWN,
  from: UNKNOWN,
  autofill: UNKNOWN,
};

function isWord(words: readonly string[], word: unknown): boolean {
  return typeof word === 'string' && words.includes(word);
}
