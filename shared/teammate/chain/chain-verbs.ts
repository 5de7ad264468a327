// What a window asks of the computer's own program about the person's devices: the verbs of "w3:chain:…".
import type { ConfirmedKind } from '../records/trust.ts';
import type { ActivityNote, ChainDevice, ChainShown, JoiningDevice, JoinState, Voucher } from './chain-ui.ts';

export const CHAIN_AREA = 'chain';

type Answer<Call extends keyof Voucher> = Awaited<ReturnType<Voucher[Call]>>;

/** Each takes one argument. */
export interface ChainVerbs {
  view(): ChainShown;
  activity(): ActivityNote[];
  remove(device: { deviceId: string; keep: readonly string[] }): void;
  addedBy(deviceId: string): ChainDevice[];
  startOver(): void;
  rejectReset(): void;

  /** Answers the id of the pairing in which this computer joins. */
  joinByCode(): string;
  joinCode(pairingId: string): string | null;
  joinConfirm(pairingId: string): JoinState;

  showQr(): Answer<'showQr'>;
  scannedBy(pairingId: string): JoiningDevice | null;
  read(text: string): JoiningDevice | null;
  joining(): Answer<'joining'>;
  pick(pairingId: string): boolean;
  codeOf(pairingId: string): Answer<'codeOf'>;
  /** One whose own code was read, or that has scanned this computer's, or whose six digits were the same. */
  add(device: { pairingId: string; answer: ConfirmedKind }): void;
}
