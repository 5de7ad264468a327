// What the teammate's hosts tell its screens by themselves.
import type { FolderRule } from './folder-rule.ts';
import type { MineResult } from './mine.ts';
import type { SealedOffer } from './offers.ts';
import type { OwnFolder, PlaceStatus } from './own-folders.ts';
import type { OwnSendStatus } from './own-sends.ts';

export interface TransferProgress {
  targetId: string;
  /** Empty before the service has given one. */
  deliveryId: string;
  phase: 'sending' | 'paused' | 'waiting-network';
  bytesDone: number;
  bytesTotal: number;
  rateBps: number;
  etaSeconds: number | null;
  resumable: boolean;
}

/** How the computer's own program stands. */
export interface AgentStatus {
  signedIn: boolean;
  /** "local" as long as there is no service. */
  userId: string;
  displayName: string;
  starting: boolean;
  paused: boolean;
  connected: boolean;
  /** It can be started with this computer. */
  canStartAtLogin?: boolean;
  /** What is still to be read of the shared folders' files. */
  reading?: ReadingPass[];
}

export interface ReadingPass {
  /** What is read: "text". */
  pass: string;
  total: number;
  done: number;
  paused?: 'battery' | 'thermal' | 'idle-wait';
  etaMs?: number;
}

export type TeammateHostEvent =
  | { type: 'connection'; connected: boolean }
  | { type: 'resync'; reason: 'gap' | 'ready' | 'reconnect' }
  | { type: 'ask'; askId: string; targetId: string; workspaceId: string; text?: string }
  | {
      type: 'update';
      askId: string;
      targetId?: string;
      status: string;
      sealed?: SealedOffer;
      rev?: number;
      deliveryId?: string;
      /** The person hasn't asked: somebody sends them a file. */
      gift?: true;
    }
  | { type: 'choice'; askId: string; targetId: string }
  | { type: 'transfer-progress'; progress: TransferProgress }
  /** A page goes without these files that it shows: they are too large. */
  | { type: 'sent-without'; targetId: string; name: string; files: string[] }
  | { type: 'mine-results'; result: MineResult }
  | { type: 'mine-send-status'; status: OwnSendStatus }
  | { type: 'mine-place-status'; status: PlaceStatus }
  | { type: 'mine-folders'; folders: OwnFolder[] }
  | { type: 'folders'; folders: FolderRule[] }
  | { type: 'status'; status: AgentStatus }
  | { type: 'key-changed'; userId: string; deviceId: string }
  | { type: 'device-added'; userId: string; deviceId: string }
  | { type: 'received'; file: { askId: string }; who: string | null }
  /** With `deliveryId`: of the file that this computer fetches by itself. */
  | { type: 'receive-problem'; reason: string; needBytes?: number; ended?: boolean; deliveryId?: string };
