// A screen that signs people in owns one attempt, from the moment it opens until it goes away.
import { useEffect, useRef, useState } from 'react';
import type { AuthMode, AuthStep } from '#shared/telemetry/auth-flow.ts';
import { AuthAttempt, type AuthAttemptRecord, type AuthStepFields } from '../../core/sign-in/auth-attempt.ts';

export interface AuthAttemptHandle {
  step(step: AuthStep, fields?: AuthStepFields): void;
  /** Another page goes on with it. */
  handOff(): AuthAttemptRecord | undefined;
  current(): AuthAttempt | undefined;
}

/** `entry` counts as it was when the screen opened; a change of the mode stays in the same attempt. */
export function useAuthAttempt(surface: string, mode: AuthMode, entry: string): AuthAttemptHandle {
  const attempt = useRef<AuthAttempt>(undefined);
  const [first] = useState({ mode, entry });
  useEffect(() => {
    const opened = new AuthAttempt(takeCarried() ?? { surface, ...first });
    attempt.current = opened;
    return () => {
      attempt.current = undefined;
      opened.close();
    };
  }, [surface, first]);
  useEffect(() => attempt.current?.switchTo(mode), [mode]);
  const [handle] = useState<AuthAttemptHandle>(() => ({
    step: (step, fields) => attempt.current?.step(step, fields),
    handOff: () => attempt.current?.handOff(),
    current: () => attempt.current,
  }));
  return handle;
}

/** The next screen of this tab goes on with an attempt that began in another browser. */
export function carryAttempt(record: AuthAttemptRecord): void {
  try {
    sessionStorage.setItem(CARRIED, JSON.stringify(record));
  } catch {
    // It counts as two.
  }
}

/** Whether a browser filled a field in by itself. Typing and pasting say what they are. */
export function looksAutofilled(inputType: string | undefined, before: string, now: string): boolean {
  return now !== '' && now !== before && (!inputType || inputType === 'insertReplacementText');
}

const CARRIED = 'lx_auth_attempt';

function takeCarried(): AuthAttemptRecord | null {
  try {
    const record = JSON.parse(sessionStorage.getItem(CARRIED) ?? 'null');
    sessionStorage.removeItem(CARRIED);
    return record;
  } catch {
    return null;
  }
}
