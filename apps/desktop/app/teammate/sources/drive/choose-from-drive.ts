// The person chooses files of their Drive in a window of its own. That window and the page's worker meet under a name that is
// used once; which ask the files are for, the window never learns.
import { errCode } from '#shared/crypto/err-code.ts';
import { driveStatus } from './drive-status.ts';

/** A method's name and its arguments. */
export type SourcesCall = (method: string, ...given: unknown[]) => Promise<unknown>;

export type DriveOutcome =
  | { state: 'not-configured' | 'blocked' }
  /** How many files were taken, and how many left out. */
  | { state: 'ready'; fetched: number; skipped: number }
  | { state: 'cancelled'; code?: string };

export interface DriveChoice {
  enabled?: boolean;
  pickerPath?: string;
  open?(address: string, name: string, features: string): unknown;
}

export async function chooseFromDrive(
  targetId: string,
  call: SourcesCall,
  options: DriveChoice = {},
): Promise<DriveOutcome> {
  const {
    enabled = driveStatus().enabled,
    pickerPath = '/w3/drive-picker.html',
    open = (...given) => window.open(...given),
  } = options;
  if (!enabled) return { state: 'not-configured' };
  const nonce = newDriveNonce();
  if (!open(`${pickerPath}#n=${nonce}`, 'lx-drive-picker', 'popup,width=760,height=640')) {
    return { state: 'blocked' };
  }
  const reply = Object(await call('sources.drivePick', targetId, nonce).catch(refused)) as DriveReply;
  if (reply.state === 'ready') {
    const { fetched, skipped } = reply.result ?? {};
    return { state: 'ready', fetched: fetched ?? 0, skipped: skipped?.length ?? 0 };
  }
  return { state: 'cancelled', ...(reply.code && { code: reply.code }) };
}

const refused = (error: unknown): DriveReply => ({ state: 'cancelled', code: errCode(error) });

/** What the worker answers. */
export interface DriveReply {
  state: 'ready' | 'cancelled';
  result?: { fetched?: number; skipped?: string[] };
  code?: string;
}

/** Nobody can guess 128 random bits. */
export function newDriveNonce(): string {
  return crypto.getRandomValues(new Uint8Array(16)).toHex();
}
