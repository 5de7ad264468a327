// Why a file that came can't be had here, in words.
import { firstOf } from '../../people/names.ts';
import type { ThreadEnv } from '../../thread-env.ts';

/** Nobody has confirmed that it comes from whom it was asked. */
const UNCONFIRMED: ReadonlySet<string> = new Set(['KEY_CHANGED', 'WRONG_ASK', 'wrong-ask']);

const KEYS: Readonly<Record<string, string>> = {
  'not-for-this-device': 'teammate.file.otherDevice',
  NOT_FOR_THIS_DEVICE: 'teammate.file.otherDevice',
  download: 'teammate.file.downloadFailed',
  GONE: 'teammate.thread.gone',
  STOPPED: 'teammate.thread.gone',
  'too-big': 'teammate.transfer.browserCantHold',
  RECEIVER_DISK_FULL: 'teammate.transfer.noRoomHereShort',
};

export function errorLine({ t }: Pick<ThreadEnv, 't'>, reason: string, ownerName: string): string {
  if (Object.hasOwn(KEYS, reason)) return t(KEYS[reason]!);
  const name = firstOf(ownerName);
  return t(UNCONFIRMED.has(reason) ? 'teammate.file.unverifiedAsk' : 'teammate.file.damagedAsk', { name });
}
