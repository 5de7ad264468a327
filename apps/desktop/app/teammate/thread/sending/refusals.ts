// Why a file that the person sent unasked didn't go.

export type RefusalReason =
  | 'gone'
  | 'drive-away'
  | 'changed'
  | 'blocked'
  | 'locked'
  | 'too-large'
  | 'unreadable'
  | 'over-limit'
  | 'too-big-for-receiver'
  | 'not-accepting'
  | 'no-devices'
  | 'not-a-teammate'
  | 'gifts-off'
  | 'rate-limited'
  | 'key-changed'
  | 'unreachable';

/**
 * Several codes may share a reason: FILE_GONE, FILE_MOVED and UNKNOWN_REF all become `gone`. Not
 * every reason has a code here; one such as `changed` can still be given to `failKey` directly.
 */
const REASONS: Readonly<Record<string, RefusalReason>> = {
  NOT_A_TEAMMATE: 'not-a-teammate',
  NO_DEVICES: 'no-devices',
  KEY_CHANGED: 'key-changed',
  TOO_BIG: 'too-large',
  FILE_GONE: 'gone',
  FILE_MOVED: 'gone',
  UNKNOWN_REF: 'gone',
  DRIVE_OFFLINE: 'drive-away',
  LOCKED: 'locked',
  NOT_ALLOWED: 'blocked',
  OUTSIDE_SHARED_FOLDER: 'blocked',
};

/**
 * The type asks for a text for every reason, so a new reason doesn't compile until it has its key
 * here.
 */
const KEYS: Readonly<Record<RefusalReason, string>> = {
  gone: 'teammate.mine.send.fail.gone',
  'drive-away': 'teammate.mine.send.fail.driveAway',
  changed: 'teammate.mine.send.fail.changed',
  blocked: 'teammate.mine.send.fail.blocked',
  locked: 'teammate.w3.sources.error.locked',
  'too-large': 'teammate.mine.send.fail.tooBig',
  unreadable: 'teammate.mine.send.fail.unreadable',
  'over-limit': 'teammate.mine.send.fail.overLimit',
  'too-big-for-receiver': 'teammate.mine.send.fail.noRoom',
  'not-accepting': 'teammate.mine.send.fail.notAccepting',
  'no-devices': 'teammate.mine.send.fail.noDevices',
  'not-a-teammate': 'teammate.mine.send.fail.notATeammate',
  'gifts-off': 'teammate.mine.send.fail.giftsOff',
  'rate-limited': 'teammate.mine.send.fail.rateLimited',
  'key-changed': 'teammate.mine.send.fail.keyChanged',
  unreachable: 'teammate.mine.send.fail.unreachable',
};

/** `code`: the service's. */
export function refusalReason(code: string): RefusalReason {
  // Looks at the table's own keys: a code such as `constructor` would otherwise find what every
  // object inherits. What isn't listed counts as `unreachable`.
  return Object.hasOwn(REASONS, code) ? REASONS[code]! : 'unreachable';
}

/** The text for it, which may name the receiver: {name}. */
export function failKey(reason: string): string {
  // Takes any string, so a reason it doesn't know gets the words for `unreachable`. From code to
  // text: FILE_MOVED gives `gone`, and that gives `teammate.mine.send.fail.gone`.
  return Object.hasOwn(KEYS, reason) ? KEYS[reason as RefusalReason] : KEYS.unreachable;
}
