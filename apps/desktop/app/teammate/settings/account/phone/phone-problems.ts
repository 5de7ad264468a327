// Why a number wasn't linked, as the keys of what people are told.
import { payloadOf } from '../../../../accounts/codes/auth-outcome.ts';

const OFFLINE = 'teammateStandalone.signin.offline';

const START_PROBLEMS: Readonly<Record<string, string>> = {
  InvalidPhone: 'teammateStandalone.phone.errInvalid',
  SameNumber: 'teammateStandalone.phone.errSame',
  CountryNotSupported: 'teammateStandalone.phone.errCountry',
  CannotTextNumber: 'teammateStandalone.phone.errCannotText',
  TextsStopped: 'teammateStandalone.phone.errCannotText',
  SendFailed: 'teammateStandalone.phone.errSend',
};

/** Of the code that should have been sent. `status` is 0 where nobody answered. */
export function startProblem(status: number, data: unknown): string {
  if (status === 0) return OFFLINE;
  const { error } = Object(data) as { error?: unknown };
  const isKnown = typeof error === 'string' && Object.hasOwn(START_PROBLEMS, error);
  return isKnown ? START_PROBLEMS[error]! : 'teammateStandalone.err.generic';
}

/** Of the code that was typed. The reason may lie inside the answer's message. */
export function verifyProblem(status: number, data: unknown): string {
  if (status === 0) return OFFLINE;
  const { error, attemptsRemaining } = { ...Object(data), ...saidInside(data) };
  if (error === 'ConfirmEmail') return 'teammateStandalone.phone.errUseEmail';
  if (error === 'NumberInUse') return 'teammateStandalone.phone.errInUse';
  if (error === 'TooManyAttempts' || attemptsRemaining === 0) return 'teammateStandalone.signin.tooMany';
  if (error === 'CodeExpired') return 'teammateStandalone.signin.expired';
  return 'teammateStandalone.phone.errWrong';
}

function saidInside(data: unknown): { error?: string; attemptsRemaining?: number } {
  const inner = payloadOf(data);
  if (inner === data) return {};
  const { error, attemptsRemaining } = inner;
  return {
    ...(typeof error === 'string' && error && { error }),
    ...(typeof attemptsRemaining === 'number' && { attemptsRemaining }),
  };
}
