// Why a decision to send something didn't get through, in words that say what to do next.
import { classifyNetworkError, statusOf } from '../../../../core/service/network-error.ts';

/** "failed" is one that nobody has expected. */
export type SendFailureKind =
  | 'key-changed'
  | 'several'
  | 'no-computer'
  | 'changed'
  | 'gone'
  | 'blocked'
  | 'unlock'
  | 'update'
  | 'offline'
  | 'failed';

/**
 * The keys are matched exactly, case included, against a failure's `data.error`, `code` and `name`
 * alike.
 */
const CODES: Readonly<Record<string, SendFailureKind>> = {
  KEY_CHANGED: 'key-changed',
  KEY_CHANGED_AGAIN: 'key-changed',
  SEVERAL_COMPUTERS: 'several',
  NoComputers: 'no-computer',
  unreachable: 'no-computer',
  changed: 'changed',
  gone: 'gone',
  FILE_GONE: 'gone',
  blocked: 'blocked',
  'uv-required': 'unlock',
  NotAllowedError: 'unlock',
  NEEDS_UPDATE: 'update',
};

const KEYS: Readonly<Record<SendFailureKind, string>> = {
  'key-changed': 'teammate.send.keyChanged',
  several: 'teammate.send.several',
  'no-computer': 'teammate.send.noComputer',
  changed: 'teammate.send.changed',
  gone: 'teammate.send.gone',
  blocked: 'teammate.send.blocked',
  unlock: 'teammate.send.unlock',
  update: 'teammate.send.update',
  offline: 'teammate.send.offline',
  failed: 'teammate.requests.decideFailed',
};

/**
 * A known word decides before the network is considered: a 409 with "NoComputers" is
 * "no-computer", whatever its status says.
 */
export function sendFailureOf(failure: unknown): SendFailureKind {
  // `Object()` turns null and undefined into an empty object, so destructuring can't throw for any
  // thrown value.
  const { code, name, data } = Object(failure) as { code?: unknown; name?: unknown; data?: unknown };
  const told = (Object(data) as { error?: unknown }).error;
  // The service's own word goes first, then `code`, then `name`. Unknown or non-string values are
  // passed over: a closed system question is a `DOMException` with a numeric `code`, so its name
  // "NotAllowedError" is what counts and gives "unlock".
  const known = [told, code, name].find((word) => typeof word === 'string' && Object.hasOwn(CODES, word));
  if (known) return CODES[known as string]!;
  // Reached only without a known word; status 0 is enough to count as offline.
  const isCutOff =
    statusOf(failure) === 0 || ['offline', 'refused'].includes(classifyNetworkError(failure).kind);
  return isCutOff ? 'offline' : 'failed';
}

/** The text for it. */
export function sendFailureKey(failure: unknown): string {
  return KEYS[sendFailureOf(failure)];
}
